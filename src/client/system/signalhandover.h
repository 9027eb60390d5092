#pragma once

#include <functional>

class QObject;

/// Carries SIGINT and SIGHUP from their handlers to the event loop.
namespace velmo::SignalHandover {

/// From now on neither signal ends the process; those that come are kept until somebody listens.
void install();

/// Has the receiver's thread call the function with each signal's number, for as long as the receiver lives.
void listen(QObject *receiver, std::function<void(int number)> function);

} // namespace velmo::SignalHandover
