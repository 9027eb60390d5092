#include "pictureprovider.h"

#include "http/replies.h"

#include <QBuffer>
#include <QFile>
#include <QImageReader>
#include <QNetworkReply>
#include <QQmlNetworkAccessManagerFactory>
#include <QThreadStorage>
#include <QXmlStreamReader>
#include <QtMath>

#include <algorithm>

namespace velmo {

namespace {

/// In memory at once, of four bytes each.
constexpr qint64 mostPoints = 50'000'000;
/// Of a photo that is reduced while it is decoded, which takes a second for so many.
constexpr qint64 mostPointsOfPhoto = 200'000'000;
constexpr qint64 mostBytes = 100 << 20;
constexpr int mostBytesOfDrawing = 64 << 10;

qint64 pointsOf(const QSize &size)
{
    return qint64(size.width()) * size.height();
}

/// Whether a JPEG sends all its colours in one pass, as cameras write it. Of any other the decoder holds
/// every point until the end.
bool isBaselineJpeg(const QByteArray &bytes)
{
    const auto byte = [&](int at) { return at < bytes.size() ? uchar(bytes[at]) : 0; };
    int colours = 0;
    for (int at = 2; byte(at) == 0xFF; at += 2 + (byte(at + 2) << 8 | byte(at + 3))) {
        const int marker = byte(at + 1);
        if (marker == 0xDA)
            return colours != 0 && byte(at + 4) == colours;
        if (marker == 0xC0 || marker == 0xC1)
            colours = byte(at + 9);
        else if (marker != 0xC4 && marker != 0xDB && marker != 0xDD && marker != 0xFE && marker >> 4 != 0xE)
            return false;
    }
    return false;
}

/// Those that a baseline JPEG has in memory while it is decoded: the decoder reduces it to eighths.
qint64 pointsWhileReducing(const QSize &size, const QSize &scaled)
{
    const double scale =
        std::max(scaled.width() / double(size.width()), scaled.height() / double(size.height()));
    const int eighths = qBound(1, qCeil(8 * scale), 8);
    return pointsOf(size) * eighths * eighths / 64;
}

/// A drawing may hold pictures, whose size nobody would check, and so many strokes that it is never finished.
bool isPlainDrawing(const QByteArray &bytes)
{
    if (bytes.size() > mostBytesOfDrawing)
        return false;
    const auto hasDashes = [](const QStringRef &text) { return text.contains(QLatin1String("dasharray")); };
    QXmlStreamReader xml(bytes);
    while (!xml.atEnd()) {
        xml.readNext();
        if (xml.name() == "image" || xml.name() == "use" || hasDashes(xml.text()))
            return false;
        for (const QXmlStreamAttribute &attribute : xml.attributes()) {
            if (hasDashes(attribute.name()) || hasDashes(attribute.value()))
                return false;
        }
    }
    return !xml.hasError();
}

class Response : public QQuickImageResponse {
public:
    Response(const QSize &requestedSize, const QQuickImageProviderOptions &options)
        : m_requestedSize(requestedSize), m_options(options)
    {
    }

    void readFile(const QString &path)
    {
        QFile file(path);
        if (file.open(QIODevice::ReadOnly))
            decode(file.read(mostBytes));
        else
            m_error = file.errorString();
        // Nobody listens yet.
        QMetaObject::invokeMethod(this, &Response::finished, Qt::QueuedConnection);
    }

    void fetch(QNetworkAccessManager &network, const QUrl &url)
    {
        QNetworkRequest request(url);
        request.setAttribute(QNetworkRequest::RedirectPolicyAttribute,
                             QNetworkRequest::NoLessSafeRedirectPolicy);
        request.setMaximumRedirectsAllowed(maxRedirects);
        m_reply.reset(network.get(request));
        connect(m_reply.get(), &QNetworkReply::downloadProgress, this, [this](qint64 received) {
            if (received > mostBytes)
                m_reply->abort();
        });
        connect(m_reply.get(), &QNetworkReply::finished, this, [this] {
            if (m_reply->error() == QNetworkReply::NoError)
                decode(m_reply->readAll());
            else
                m_error = maskedErrorString(m_reply.get());
            emit finished();
        });
    }

    void cancel() override
    {
        if (m_reply)
            m_reply->abort();
    }

    QQuickTextureFactory *textureFactory() const override
    {
        return QQuickTextureFactory::textureFactoryForImage(m_image);
    }

    QString errorString() const override { return m_error; }

private:
    void decode(QByteArray bytes)
    {
        QBuffer file(&bytes);
        QImageReader reader(&file);
        const QByteArray format = reader.format();
        // An icon may hold a picture of any size, which is read whole to learn its size.
        const bool isSound = format != "ico" && (!format.startsWith("svg") || isPlainDrawing(bytes));
        const QSize size = isSound ? reader.size() : QSize();
        const int bytesOfPoint = isSound ? QImage::toPixelFormat(reader.imageFormat()).bitsPerPixel() / 8 : 0;
        const QSize scaled =
            QQuickImageProviderWithOptions::loadSize(size, m_requestedSize, format, m_options);
        const bool isReduced = scaled.isValid() && pointsOf(size) <= mostPointsOfPhoto && format == "jpeg" &&
                               isBaselineJpeg(bytes);
        const qint64 points = isReduced ? pointsWhileReducing(size, scaled) : pointsOf(size);
        if (size.isEmpty())
            m_error = "Not a picture that can be shown";
        else if (points * std::max(bytesOfPoint, 4) > mostPoints * 4)
            m_error =
                QString("A picture of %1 x %2 points is too large").arg(size.width()).arg(size.height());
        else
            read(reader, scaled);
    }

    void read(QImageReader &reader, const QSize &scaled)
    {
        reader.setAutoTransform(m_options.autoTransform() == QQuickImageProviderOptions::ApplyTransform);
        // One that is long and thin would grow beyond all bounds to fill a frame.
        if (scaled.isValid() && pointsOf(scaled) <= mostPoints)
            reader.setScaledSize(scaled);
        if (!reader.read(&m_image))
            m_error = reader.errorString();
    }

    const QSize m_requestedSize;
    const QQuickImageProviderOptions m_options;
    std::unique_ptr<QNetworkReply> m_reply;
    QImage m_image;
    QString m_error;
};

} // namespace

PictureProvider::PictureProvider(QQmlNetworkAccessManagerFactory &network)
    : QQuickImageProviderWithOptions(ImageResponse, ForceAsynchronousImageLoading), m_network(network)
{
}

QQuickImageResponse *PictureProvider::requestImageResponse(const QString &id, const QSize &requestedSize,
                                                           const QQuickImageProviderOptions &options)
{
    static QThreadStorage<QNetworkAccessManager *> managers;
    if (!managers.hasLocalData())
        managers.setLocalData(m_network.create(nullptr));

    const QUrl url(QUrl::fromPercentEncoding(id.toUtf8()));
    auto *response = new Response(requestedSize, options);
    if (isWebUrl(url))
        response->fetch(*managers.localData(), url);
    else
        response->readFile(url.toLocalFile());
    return response;
}

} // namespace velmo
