#include <securestore/drm.h>

#include <support/testing.h>

#include <QSslCertificate>

namespace velmo::test {
namespace {

TEST(SecureStore, HoldsACertificateForTheAddressOfTheBox)
{
    constexpr auto kind = DrmCustomPrivateDataType_eCertificate;
    uint32_t size = 0;
    EXPECT_NE(DRM_CustomPrivate_GetData(kind, nullptr, &size), Drm_Success) << "before the store was opened";
    DRM_CustomPrivate_Init(nullptr);
    ASSERT_EQ(DRM_CustomPrivate_GetData(kind, nullptr, &size), Drm_Success);

    QByteArray text(size, 0);
    auto *buffer = reinterpret_cast<uint8_t *>(text.data());
    uint32_t tooSmall = size - 1;
    EXPECT_EQ(DRM_CustomPrivate_GetData(kind, buffer, &tooSmall), Drm_BufferTooSmall);
    ASSERT_EQ(DRM_CustomPrivate_GetData(kind, buffer, &size), Drm_Success);
    EXPECT_EQ(QSslCertificate(text).subjectInfo(QSslCertificate::CommonName).value(0),
              "Velmo Device HX7100/02005e100001 Certificate 1");
}

} // namespace
} // namespace velmo::test
