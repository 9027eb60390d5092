#include <basekit/crypto.h>
#include <basekit/memoryutils.h>
#include <basekit/qobjecthelper.h>
#include <basekit/versionutils.h>

#include <kvtree/json.h>
#include <support/testing.h>

#include <QDateTime>

#include <sys/sysinfo.h>

namespace velmo::test {

class Record : public QObject {
    Q_OBJECT
    Q_PROPERTY(int number MEMBER number)
    Q_PROPERTY(Colour colour MEMBER colour)
    Q_PROPERTY(QDateTime time MEMBER time)
    Q_PROPERTY(QVariant anything MEMBER anything)

public:
    enum Colour { Red, Green };
    Q_ENUM(Colour)

    int number = 0;
    Colour colour = Red;
    QDateTime time;
    QVariant anything;
};

TEST(QObjectHelper, PropertiesSurviveTheWayThroughJson)
{
    for (const QDateTime &time : {QDateTime::fromMSecsSinceEpoch(1234567), QDateTime()}) {
        Record original;
        original.number = -5;
        original.colour = Record::Green;
        original.time = time;
        original.anything = QVariantList{"a"};
        Record copy;
        copy.time = QDateTime::currentDateTime();

        const json::Value stored(QVariant(QObjectHelper::qobject2qvariant(&original)));
        QObjectHelper::qvariant2qobject(stored.toQVariant().toMap(), &copy);
        EXPECT_EQ(std::tie(copy.number, copy.colour, copy.time, copy.anything),
                  std::tie(original.number, original.colour, original.time, original.anything));
    }
}

TEST(QObjectHelper, ValuesAreConvertedOrSkipped)
{
    Record record;
    for (const QVariant &value :
         {QVariant("5"), QVariant("five"), QVariant(QVariantMap{{"a", 1}}), QVariant()}) {
        QObjectHelper::qvariant2qobject({{"number", value}, {"unknown", 1}}, &record);
        EXPECT_EQ(record.number, 5);
    }
    EXPECT_TRUE(record.dynamicPropertyNames().isEmpty());
}

TEST(VersionUtils, ComparesPartsAsNumbers)
{
    const std::tuple<QString, QString, int> cases[] = {{"1.2.10", "1.2.9", 1},
                                                       {"1.2", "1.2.0", -1},
                                                       {"1.02", "1.2", 0},
                                                       {"1.x", "1.0", 0},
                                                       {"2", "1.9.9", 1}};
    for (const auto &[first, second, order] : cases)
        EXPECT_EQ(VersionUtils::compare(first, second), order) << first.toStdString();
}

TEST(Crypto, MatchesRfc2202WithALongKey)
{
    EXPECT_EQ(
        Crypto::hmacSha1(QByteArray(80, '\xaa'), "Test Using Larger Than Block-Size Key - Hash Key First"),
        QByteArray::fromHex("aa4ae5e15272d00e95705637ce8a3b55ed402112").toBase64());
}

TEST(MemoryUtils, AgreesWithTheKernel)
{
    struct sysinfo system;
    sysinfo(&system);
    EXPECT_EQ(MemoryUtils::totalMemory(), system.totalram * system.mem_unit / 1024);
    EXPECT_THAT(MemoryUtils::cachedMemory(),
                testing::AllOf(testing::Gt(0u), testing::Lt(MemoryUtils::totalMemory())));
}

} // namespace velmo::test

#include "helpers_test.moc"
