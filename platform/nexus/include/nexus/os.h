#pragma once

/// The vendor's wrapper of the operating system. On a PC it has nothing to set up, and every other call
/// works before, between and after these two.

inline int B_Os_Init()
{
    return 0;
}

inline int B_Os_Uninit()
{
    return 0;
}
