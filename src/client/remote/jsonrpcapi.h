#pragma once

#include <QSharedPointer>

namespace velmo {

class IJsonRpcServer;

/// The methods by which phones steer the box: keys, the player, the text field. They run on the GUI thread.
/// Those of keys and player answer true also when nothing could happen; phones rely on it.
class JsonRPCAPI {
public:
    static void registerAPI(QSharedPointer<IJsonRpcServer> server);
};

} // namespace velmo
