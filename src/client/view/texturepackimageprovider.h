#pragma once

#include <QQuickImageProvider>

namespace velmo {

class TexturePackFileReader;

/// Serves "image://texture/NAME" from the skin's texture pack. Owned by the QML engine, which asks on the
/// GUI thread and on its image-loading thread.
class TexturePackImageProvider : public QQuickImageProvider {
public:
    explicit TexturePackImageProvider(TexturePackFileReader *reader);

    /// The image's first frame, always at its stored size.
    QImage requestImage(const QString &id, QSize *size, const QSize &requestedSize) override;

private:
    TexturePackFileReader *m_reader;
};

} // namespace velmo
