#pragma once

/// The two tuners. Their handles come from NEXUS_Platform_GetConfiguration.

#include <nexus/types.h>

struct NEXUS_FrontendCapabilities {
    bool vsb = false;
    bool qam = false;
    bool ofdm = false;
    bool analog = false;
    bool satellite = false;
};

void NEXUS_Frontend_GetCapabilities(NEXUS_FrontendHandle frontend, NEXUS_FrontendCapabilities *capabilities);
