#include "filenamecodec.h"

#include <QTextCodec>

namespace velmo::FileNameCodec {
namespace {

/// The byte 0xE9 becomes U+EFE9.
constexpr ushort strayPage = 0xEF00;

bool isStray(QChar character)
{
    return (character.unicode() & 0xFF80) == (strayPage | 0x80);
}

/// Nothing unless the bytes are exactly the UTF-8 of a text that no other bytes stand for.
QString wellFormed(const QByteArray &bytes)
{
    const QString text = QString::fromUtf8(bytes.constData(), bytes.size());
    return text.toUtf8() == bytes && std::none_of(text.begin(), text.end(), isStray) ? text : QString();
}

class Codec : public QTextCodec {
public:
    QByteArray name() const override { return "x-file-names"; }
    int mibEnum() const override { return -106; }

protected:
    QString convertToUnicode(const char *data, int size, ConverterState *) const override
    {
        const QByteArray bytes = QByteArray::fromRawData(data, size);
        QString text = wellFormed(bytes);
        for (int at = text.isEmpty() ? 0 : size; at < size;) {
            const uchar lead = uchar(data[at]);
            const int length = lead < 0xC0 ? 1 : lead < 0xE0 ? 2 : lead < 0xF0 ? 3 : 4;
            const QString character = wellFormed(bytes.mid(at, length));
            text += character.isEmpty() ? QString(QChar(strayPage | lead)) : character;
            at += character.isEmpty() ? 1 : length;
        }
        return text;
    }

    QByteArray convertFromUnicode(const QChar *text, int size, ConverterState *) const override
    {
        QByteArray bytes;
        for (const QChar *const end = text + size; text != end;) {
            const QChar *stray = std::find_if(text, end, isStray);
            bytes += QStringView(text, stray).toUtf8();
            for (text = stray; text != end && isStray(*text); ++text)
                bytes += char(text->cell());
        }
        return bytes;
    }
};

} // namespace

void install()
{
    static Codec *const codec = new Codec; // Qt owns every codec.
    QTextCodec::setCodecForLocale(codec);
}

QString readable(QString name)
{
    std::transform(name.begin(), name.end(), name.begin(),
                   [](QChar character) { return isStray(character) ? QChar(character.cell()) : character; });
    return name;
}

} // namespace velmo::FileNameCodec
