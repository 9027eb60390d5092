#include <securestore/drm.h>

#include <atomic>
#include <cstring>
#include <fstream>
#include <iterator>
#include <string>

namespace {

std::atomic<bool> g_open{false};

std::string stored(const std::string &name)
{
    std::ifstream file("/etc/securestore/" + name, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

std::string stored(DrmCustomPrivateDataType_e kind)
{
    switch (kind) {
    case DrmCustomPrivateDataType_ePrivateKey:
    case DrmCustomPrivateDataType_eCloudPrivateKey:
        return stored("device.key");
    case DrmCustomPrivateDataType_eCertificate:
    case DrmCustomPrivateDataType_eCloudCertificate:
        return stored("device.crt");
    }
    return {};
}

} // namespace

DrmRC DRM_CustomPrivate_Init(const char *)
{
    g_open = true;
    return Drm_Success;
}

void DRM_CustomPrivate_UnInit()
{
    g_open = false;
}

DrmRC DRM_CustomPrivate_GetData(DrmCustomPrivateDataType_e kind, uint8_t *buffer, uint32_t *size)
{
    if (!g_open)
        return Drm_NotInitialized;
    const std::string text = stored(kind);
    if (text.empty() || !size)
        return Drm_Err;
    if (buffer && *size < text.size())
        return Drm_BufferTooSmall;
    if (buffer)
        std::copy(text.begin(), text.end(), buffer);
    *size = text.size();
    return Drm_Success;
}

DrmRC DRM_Netflix_Initialize(const char *)
{
    return stored("esn").empty() ? Drm_Err : Drm_Success;
}

DrmRC DRM_Netflix_GetEsn(char *buffer)
{
    const std::string file = stored("esn");
    const std::string esn = file.substr(0, file.find('\n'));
    if (esn.empty() || !buffer)
        return Drm_Err;
    std::memset(buffer, 0, DRM_NETFLIX_ESN_SIZE);
    esn.copy(buffer, DRM_NETFLIX_ESN_SIZE - 1);
    return Drm_Success;
}
