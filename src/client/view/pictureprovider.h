#pragma once

#include <private/qquickpixmapcache_p.h>

class QQmlNetworkAccessManagerFactory;

namespace velmo {

/// Serves "image://picture/ADDRESS", any picture that isn't the skin's own: photos, covers, what the
/// catalogue shows. The address is that of a file or of the web, percent-encoded. A picture of a few
/// kilobytes can have points enough to fill the memory, so its size is read first. Owned by the QML engine,
/// which asks on its image-loading thread.
class PictureProvider : public QQuickImageProviderWithOptions {
public:
    explicit PictureProvider(QQmlNetworkAccessManagerFactory &network);

    QQuickImageResponse *requestImageResponse(const QString &id, const QSize &requestedSize,
                                              const QQuickImageProviderOptions &options) override;

private:
    QQmlNetworkAccessManagerFactory &m_network;
};

} // namespace velmo
