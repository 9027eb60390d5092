#pragma once

#include "application.h"

/// What ends or restarts the program or the box, and what the maker's server may ask of that kind.
/// GUI thread only; the reboots return when their shell commands have.
namespace velmo::SystemActions {

void rebootHost(Application::RebootCause cause);
void bootToRecovery();
/// False, without a reboot, when the marker of the upgrade can't be written.
bool initiateUpgrade();
/// Leaves the marker on which the system's start-up wipes the box, and ends the process.
[[noreturn]] void factoryReset();

/// Ends the process as it stands, once the files that are being written are complete. No destructor runs,
/// since other threads may still be at work.
[[noreturn]] void endProcess(int exitCode);

/// Hands the cause of the last reboot, if one was left, to the statistics and forgets it.
void reportLastRebootCause();
/// Makes the loggers follow the local settings.
void setLogLevel();

/// Carries out a "system:" message of the push channel; the parameters are JSON text.
void onServerNotificationSystem(const QString &action, const QString &parameters);

} // namespace velmo::SystemActions
