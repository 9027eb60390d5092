#include "viewer.h"

#include <QRegularExpression>

#include <csignal>

namespace velmo::test {

void Viewer::skipSetup(const QByteArray &more)
{
    writeFile("/.velmo/settings2.json",
              R"({"ftuInitialState": 5)" + (more.isEmpty() ? "" : ", " + more) + "}");
}

Viewer::Viewer(const QStringList &clientArguments)
    : m_command(QStringList{"client", "--standalone"} + clientArguments)
{
    m_client.emplace(m_command);
}

Viewer::~Viewer()
{
    expectNoComplaints();
}

testing::AssertionResult Viewer::sees(const QString &page)
{
    if (waitUntil([&] { return pagesShown().endsWith(page); }))
        return testing::AssertionSuccess();
    return testing::AssertionFailure() << qPrintable("not " + page + " after " + pagesShown().join(", "));
}

testing::AssertionResult Viewer::walks(const QList<Step> &steps)
{
    // Keys that come before the first picture find no window.
    m_pictureSeen = m_pictureSeen || waitUntil([] { return tv::pixel(600, 130).value() > 0; });
    if (!m_pictureSeen)
        return testing::AssertionFailure() << "the screen stays black";
    for (const auto &[keys, page] : steps) {
        tv::press(keys);
        if (auto seen = sees(page); !seen)
            return seen << " (keys: " << qPrintable(keys) << ")";
    }
    return testing::AssertionSuccess();
}

testing::AssertionResult Viewer::opensStick()
{
    if (auto seen = sees("home/HomePage"); !seen)
        return seen;
    if (auto walked = walks({{"Right Right Right Select", "media/MediaPage"}}); !walked)
        return walked;
    tv::press("Select");
    return testing::AssertionResult(m_client->waitForOutput("at depth 1"));
}

void Viewer::restartClient()
{
    m_client->signal(SIGKILL);
    m_client->waitForExit();
    expectNoComplaints();
    EXPECT_TRUE(tv::waitForState("planes.0.held", false));
    m_pictureSeen = false;
    m_client.emplace(m_command);
}

QStringList Viewer::pagesShown()
{
    QStringList pages;
    for (auto lines = QRegularExpression("showing ([\\w/]+)").globalMatch(m_client->output());
         lines.hasNext();)
        pages << lines.next().captured(1);
    return pages;
}

void Viewer::expectNoComplaints()
{
    EXPECT_EQ(m_client->output().split('\n').filter(QRegularExpression(R"(\.(qml|js):\d|QML )")).join('\n'),
              "");
}

bool waitForSetting(const QString &file, const QString &key, const QVariant &value)
{
    return waitUntil([&] {
        json::Value node;
        json::Reader().parse(QString::fromUtf8(readFile("/.velmo/" + file)), node);
        for (const QString &name : key.split('.'))
            node = node.get(name);
        return node.toQVariant() == value;
    });
}

} // namespace velmo::test
