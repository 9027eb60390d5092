#include <support/logcapture.h>
#include <support/program.h>
#include <texturefile/fastlz.h>
#include <texturefile/texturepackfilereader.h>
#include <texturefile/texturepackwriter.h>

#include <QtEndian>

#include <random>

namespace velmo::test {
namespace {

/// The buffers are exactly as large as stated, so that a sanitizer sees every step beyond them.
QByteArray unpack(const QByteArray &block, int room)
{
    const std::vector<char> input(block.begin(), block.end());
    std::vector<char> output(static_cast<size_t>(room));
    const int length = fastlz_decompress(input.data(), block.size(), output.data(), room);
    return QByteArray(output.data(), length);
}

QByteArray noise(int size, unsigned seed)
{
    std::mt19937 random(seed);
    QByteArray bytes(size, 0);
    std::generate(bytes.begin(), bytes.end(), [&] { return char(random()); });
    return bytes;
}

TEST(FastLz, ReadsBlocksOfBothLevelsAndRefusesDamagedOnes)
{
    const struct {
        const char *name;
        const char *block;
        int room;
        QByteArray output;
    } cases[] = {
        {"literals", "02 616263", 3, "abc"},
        {"short match", "03 61626364 20 02", 7, "abcdbcd"},
        {"overlapping match", "01 6162 a0 01", 9, "ababababa"},
        {"level 1 has one length byte", "00 61 e0 ff 00", 265, QByteArray(265, 'a')},
        {"level 2 has many", "20 61 e0 ff ff 01 00", 521, QByteArray(521, 'a')},
        {"unknown level", "40 61", 9, ""},
        {"literals beyond the input", "05 6162", 9, ""},
        {"literals beyond the output", "02 616263", 2, ""},
        {"match before the start", "00 61 20 01", 9, ""},
        {"match beyond the output", "00 61 20 00", 3, ""},
        {"match cut off", "00 61 20", 9, ""},
        {"length cut off", "20 61 e0 ff", 999, ""},
    };
    for (const auto &c : cases)
        EXPECT_EQ(unpack(QByteArray::fromHex(c.block), c.room), c.output) << c.name;
}

TEST(FastLz, TheDistance8192GoesOnAtLevelTwoOnly)
{
    // "xyz", then 8189 or 8190 times "z", then three bytes from the very start.
    const QByteArray first =
        QByteArray::fromHex("02 78797a" + QByteArray("e0ff00").repeated(31) + "6000 3fff");
    EXPECT_EQ(unpack(first, 9000), "xyz" + QByteArray(8189, 'z') + "xyz");
    const QByteArray second =
        QByteArray::fromHex("22 78797a e0" + QByteArray("ff").repeated(32) + "15 00 3fff0001");
    EXPECT_EQ(unpack(second, 9000), "xyz" + QByteArray(8190, 'z') + "xyz");
}

TEST(FastLz, GivesBackWhatItPackedAndSurvivesAnyDamage)
{
    QList<QByteArray> inputs{"a", "abcabcabcabc", QByteArray(100000, 'x'), noise(3000, 1)};
    for (const int distance : {8191, 8192, 8193, 73727, 73728})
        inputs << noise(300, 2) + QByteArray(distance - 300, 0) + noise(300, 2);

    std::mt19937 random(3);
    for (const QByteArray &input : inputs) {
        const QByteArray block = fastlz_compress(input);
        EXPECT_TRUE(unpack(block, input.size()) == input) << input.size();
        for (int round = 0; round < 200; ++round) {
            QByteArray damaged = block.left(1 + int(random() % unsigned(block.size())));
            damaged[int(random() % unsigned(damaged.size()))] = char(random());
            EXPECT_LE(unpack(damaged, input.size()).size(), input.size());
        }
    }
    EXPECT_LT(fastlz_compress(QByteArray(100000, 'x')).size(), 500);
}

template <typename T>
QByteArray little(T number)
{
    number = qToLittleEndian(number);
    return QByteArray(reinterpret_cast<const char *>(&number), sizeof number);
}

/// A pack with one image of two pixels, put together by hand.
QByteArray handMadePack(const QByteArray &name, const QByteArray &data, quint64 offset = 321)
{
    return "XBTF2" + little(1) + name.leftJustified(256, '\0') + little(0) + little(1) + little(2) +
           little(1) + little(1024) + little<quint64>(quint64(data.size())) + little<quint64>(8) + little(0) +
           little(offset) + little(0) + little(0) + data;
}

bool open(TexturePackFileReader &reader, const QByteArray &content)
{
    writeFile("/tmp/pack.xbt", content);
    return reader.open("/tmp/pack.xbt");
}

QByteArray pixelsOf(TexturePackFileReader &reader, const QString &name)
{
    const TexturePackImageFrameInfo &frame = reader.find(name)->frames.at(0);
    QByteArray pixels(int(frame.unpackedSize), 0);
    return reader.load(frame, reinterpret_cast<uchar *>(pixels.data())) ? pixels : QByteArray();
}

TEST(TexturePack, OpensOnlyAWholeTable)
{
    const QByteArray good = handMadePack("a.png", "12345678");
    const struct {
        const char *name;
        QByteArray content;
        bool opens;
    } cases[] = {
        {"good", good, true},
        {"other magic", "Y" + good.mid(1), false},
        {"version 1", "XBTF1" + good.mid(5), false},
        {"no images", "XBTF2" + little(0), true},
        {"endless images", QByteArray(good).replace(5, 4, little(-1)), false},
        {"endless frames", QByteArray(good).replace(269, 4, little(-1)), false},
    };
    TexturePackFileReader reader;
    for (const auto &c : cases) {
        EXPECT_EQ(open(reader, c.content), c.opens) << c.name;
        EXPECT_EQ(reader.isOpen(), c.opens) << c.name;
    }
    for (int length = 0; length < 321; ++length)
        EXPECT_FALSE(open(reader, good.left(length))) << length;
}

TEST(TexturePack, FindsExactNames)
{
    TexturePackFileReader reader;
    ASSERT_TRUE(open(reader, handMadePack(QByteArray(256, 'n'), "12345678")));
    EXPECT_TRUE(reader.find(QString(255, 'n')));
    EXPECT_FALSE(reader.find(QString(255, 'N')));
}

TEST(TexturePack, LoadsOnlyFramesThatAreComplete)
{
    const struct {
        const char *name;
        QByteArray pack;
        QByteArray pixels;
        QString line;
    } cases[] = {
        {"raw though it would unpack", handMadePack("a", "\6abcdefg"), "\6abcdefg", ""},
        {"packed", handMadePack("a", QByteArray::fromHex("0061a000")), "aaaaaaaa", ""},
        {"a byte short", handMadePack("a", QByteArray::fromHex("00618000")), "",
         "does not match expected size"},
        {"too long", handMadePack("a", QByteArray::fromHex("0061c000")), "",
         "Error calling fastlz_decompress"},
        {"cut off", handMadePack("a", "12345678").chopped(1), "", ""},
        {"beyond all files", handMadePack("a", "12345678", ~0ull - 3), "", ""},
    };
    for (const auto &c : cases) {
        const LogCapture log;
        TexturePackFileReader reader;
        ASSERT_TRUE(open(reader, c.pack)) << c.name;
        EXPECT_EQ(pixelsOf(reader, "a"), c.pixels) << c.name;
        EXPECT_TRUE(log.contains(c.line)) << c.name;
    }
}

TEST(TexturePacker, PacksPicturesAndDrawingsAndRefusesBrokenOnes)
{
    writeFile("/tmp/in/icons/dot.svg", R"(<svg xmlns="http://www.w3.org/2000/svg" width="20" height="10">
        <rect width="20" height="10" fill="#00f"/></svg>)");
    QImage glass(1, 1, QImage::Format_ARGB32);
    glass.fill(qRgba(255, 0, 0, 128));
    ASSERT_TRUE(glass.save("/tmp/in/glass.png"));
    ASSERT_EQ(run({"texturepack", "/tmp/out/pack.xbt", "/tmp/in"}).status, 0);

    TexturePackFileReader reader;
    ASSERT_TRUE(reader.open("/tmp/out/pack.xbt"));
    ASSERT_TRUE(reader.find("icons/dot.png") && reader.find("glass.png"));
    EXPECT_EQ(pixelsOf(reader, "icons/dot.png"), QByteArray::fromHex("ff0000ff").repeated(200));
    EXPECT_EQ(pixelsOf(reader, "glass.png"), QByteArray::fromHex("00008080"));
    EXPECT_EQ(reader.find("glass.png")->frames[0].format, 1024u);
    EXPECT_EQ(reader.find("icons/dot.png")->frames[0].format, 0u);

    writeFile("/tmp/in/broken.png", "no picture");
    const Outcome broken = run({"texturepack", "/tmp/out/pack.xbt", "/tmp/in"});
    EXPECT_EQ(broken.status, 1);
    EXPECT_TRUE(broken.output.contains("broken.png"));
}

} // namespace
} // namespace velmo::test
