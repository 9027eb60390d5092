#pragma once

/// The caption engine: it decodes one service of CEA-608 or CEA-708 and has the window library draw it. One
/// thread at a time may use a handle; calls answer 0 on success.

#include <captions/winlib.h>

#include <string>

using B_Dcc_Handle = struct B_Dcc *;

enum B_Dcc_Type : int { B_Dcc_Type_e608 = 1, B_Dcc_Type_e708 = 2 };

struct B_Dcc_Settings {
    /// Captions of a service that has fallen silent leave the screen after this time.
    unsigned timeoutMs = 16000;
};

/// The viewer's wishes. Colours have two bits each of red, green and blue; an opacity of 0 is solid.
struct B_Dcc_OverRides {
    uint32_t penSize, fontStyle, penStyle, edgeType;
    uint32_t foregroundColor, foregroundOpacity, backgroundColor, backgroundOpacity;
    uint32_t edgeColor, windowColor, windowOpacity;
};
constexpr uint32_t B_DCC_OVERRIDE_PEN_SIZE = 0x10000;
constexpr uint32_t B_DCC_OVERRIDE_FOREGROUND = 0x4000;
constexpr uint32_t B_DCC_OVERRIDE_BACKGROUND = 0x2000;

int B_Dcc_Open(B_Dcc_Handle *engine, BDCC_WINLIB_Handle winlib, const BDCC_WINLIB_Interface *interface);
int B_Dcc_Close(B_Dcc_Handle engine);
int B_Dcc_GetDefaultSettings(B_Dcc_Settings *settings);
int B_Dcc_SetSettings(B_Dcc_Handle engine, const B_Dcc_Settings *settings);

/// CC1 to CC4 of CEA-608, or the services 1 to 63 of CEA-708.
int B_Dcc_Init(B_Dcc_Handle engine, int service, B_Dcc_Type standard);
/// Each triplet is a cc_type and two bytes. Without any, it does what is due by the clock.
int B_Dcc_Process(B_Dcc_Handle engine, const uint8_t *triplets, unsigned count);
int B_Dcc_Override(B_Dcc_Handle engine, uint32_t mask, const B_Dcc_OverRides *overrides);

/// What is on the screen, in UTF-8 and a line for each row that isn't empty.
std::string B_Dcc_GetText(B_Dcc_Handle engine);
