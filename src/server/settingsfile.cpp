#include "settingsfile.h"

#include "displaymode.h"
#include "json.h"
#include "log.h"
#include "watchdog.h"

#include <fstream>
#include <sstream>

namespace velmo {

void loadSettingsFile()
{
    const std::ifstream file("/.velmo/settings2.json");
    if (!file) {
        wqLog(LOG_INFO, "Unable to open settings file, using defaults.");
        return;
    }
    std::ostringstream text;
    text << file.rdbuf();
    const Json settings(cJSON_Parse(text.str().c_str()));
    if (!settings) {
        wqLog(LOG_WARNING, "Error parsing settings file, using defaults.");
        return;
    }

    if (const cJSON *code = member(settings.get(), "resolution"); cJSON_IsNumber(code))
        g_settingsResolution = code->valueint;
    else
        wqLog(LOG_WARNING, "Error parsing resolution int value in settings file, using default");

    if (const cJSON *enabled = member(settings.get(), "hardwareWatchdogEnabled"); cJSON_IsBool(enabled))
        g_watchdogEnabled = cJSON_IsTrue(enabled);
    else
        wqLog(LOG_WARNING,
              "Error parsing hardwareWatchdogEnabled bool value in settings file, using default.");
}

} // namespace velmo
