#pragma once

class QQmlPropertyMap;

/// All that QML knows under the name "VelmoRuntime": a module of types and a context property.
namespace velmo {

struct Managers;

constexpr char qmlRuntimeName[] = "VelmoRuntime";

void registerQmlTypes();
/// Puts the managers that QML may use into the map behind the context property.
void publishManagers(const Managers &managers, QQmlPropertyMap &map);

} // namespace velmo
