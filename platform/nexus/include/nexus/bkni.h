#pragma once

/// The kernel interface: events, mutexes and sleep. Works without a board. Not for signal handlers.

#include <cstddef>

using BERR_Code = int;
constexpr BERR_Code BERR_SUCCESS = 0;
constexpr BERR_Code BERR_INVALID_PARAMETER = 2;
constexpr BERR_Code BERR_TIMEOUT = 5;

constexpr int BKNI_INFINITE = -1;

using BKNI_EventHandle = struct BKNI_EventObj *;

BERR_Code BKNI_CreateEvent(BKNI_EventHandle *event);
/// Whoever still waits for it gets BERR_INVALID_PARAMETER.
void BKNI_DestroyEvent(BKNI_EventHandle event);
void BKNI_SetEvent(BKNI_EventHandle event);
void BKNI_ResetEvent(BKNI_EventHandle event);
/// BERR_SUCCESS when the event is or becomes set, which also resets it; else BERR_TIMEOUT. 0 only tests.
BERR_Code BKNI_WaitForEvent(BKNI_EventHandle event, int milliseconds);

using BKNI_MutexHandle = struct BKNI_MutexObj *;

/// Not recursive.
BERR_Code BKNI_CreateMutex(BKNI_MutexHandle *mutex);
void BKNI_DestroyMutex(BKNI_MutexHandle mutex);
BERR_Code BKNI_AcquireMutex(BKNI_MutexHandle mutex);
void BKNI_ReleaseMutex(BKNI_MutexHandle mutex);

void BKNI_Sleep(unsigned milliseconds);
void *BKNI_Memset(void *memory, int value, size_t size);
void *BKNI_Memcpy(void *destination, const void *source, size_t size);
