#include "zuvadar.h"

int ZuvadAR_IsStarted()
{
    return 0;
}

void ZuvadAR_SetLogLevel(int) {}
