#pragma once

/// Sets the green front LED to a level of 0 to 100; fadeTime is 0. Host process only.
void NEXUS_LedCtrlGreen(unsigned level, unsigned fadeTime);
