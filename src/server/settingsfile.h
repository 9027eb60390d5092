#pragma once

namespace velmo {

/// Takes `g_settingsResolution` and `g_watchdogEnabled` from the settings file that `client` keeps.
void loadSettingsFile();

} // namespace velmo
