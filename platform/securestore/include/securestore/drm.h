#pragma once

/// The device's secure storage. On a PC it is the folder /etc/securestore, which tools/make-identity fills.
/// Any thread may call; 0 means success.

#include <cstdint>

extern "C" {

enum DrmCustomPrivateDataType_e {
    /// What the box shows the recording service; on a PC, the same as below.
    DrmCustomPrivateDataType_eCloudCertificate = 1,
    DrmCustomPrivateDataType_eCloudPrivateKey = 4,
    DrmCustomPrivateDataType_eCertificate = 7,
    DrmCustomPrivateDataType_ePrivateKey = 10,
};

enum DrmRC { Drm_Success, Drm_Err, Drm_NotInitialized, Drm_BufferTooSmall };

DrmRC DRM_CustomPrivate_Init(const char *unused);
void DRM_CustomPrivate_UnInit();

/// Reads PEM text. With a null buffer it only tells the size; else *size is the buffer's size before the
/// call and the text's after it.
DrmRC DRM_CustomPrivate_GetData(DrmCustomPrivateDataType_e kind, uint8_t *buffer, uint32_t *size);

constexpr int DRM_NETFLIX_ESN_SIZE = 64;

DrmRC DRM_Netflix_Initialize(const char *unused);
/// Fills a buffer of DRM_NETFLIX_ESN_SIZE bytes with the device's identifier, padded with zero bytes.
DrmRC DRM_Netflix_GetEsn(char *buffer);
}
