#pragma once

/// The exported functions of the cloud recording library. Nothing starts the library yet.

extern "C" {

/// Not zero while the library runs.
int ZuvadAR_IsStarted();
/// 1 debug, 2 info, 4 errors only.
void ZuvadAR_SetLogLevel(int level);
}
