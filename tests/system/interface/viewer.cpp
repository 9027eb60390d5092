/*
 * Runs the client against the simulated box and steers it by what it logs and shows. Keys go in
 * through tv::press; the client's output tells which page was opened last and where the focus is,
 * and a pixel tells that there is a picture at all. walks() builds on reaches() for the names in
 * brackets and on sees() for the page that must follow. Since the output belongs to one run of the
 * client, a restart clears this knowledge, and complaints are checked before it is lost.
 */
#include "viewer.h"

#include <QJsonDocument>
#include <QRegularExpression>

#include <csignal>

namespace velmo::test {

// Replaces the whole file, so it has to come before the client starts and before single settings
// are added. The argument is a piece of JSON without braces: "language": 111 gives
// {"ftuInitialState": 5, "language": 111}.
void Viewer::skipSetup(const QByteArray &more)
{
    writeFile("/.velmo/settings2.json",
              R"({"ftuInitialState": 5)" + (more.isEmpty() ? "" : ", " + more) + "}");
}

// The command is kept for restartClient(). --log-focus makes the client write the lines that
// focus() reads; without it reaches() would find no entry.
Viewer::Viewer(const QStringList &clientArguments, Network network)
    : m_command(QString("env --ignore-signal=HUP client --log-focus").split(' ') +
                (network == StandAlone ? QStringList("--standalone") : QStringList()) + clientArguments)
{
    m_client.emplace(m_command);
}

Viewer::~Viewer()
{
    if (m_client->isRunning()) {
        m_client->signal(SIGINT);
        // While it waits for a shell command it ignores that signal, as every caller of system() does.
        if (m_client->waitForExit(3s) != 0 && m_client->isRunning())
            m_client->signal(SIGINT);
        EXPECT_EQ(m_client->waitForExit(), 0) << "it does not end in good order from here";
    }
    expectNoComplaints();
}

testing::AssertionResult Viewer::sees(const QString &page)
{
    // Compares the last page alone, so a page that was shown earlier and left again does not
    // count.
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
        // Splits the keys into names in brackets and runs of plain keys: "Right [Wi-Fi] Select"
        // gives the key Right, the entry Wi-Fi and the key Select. The first group is empty for
        // plain keys, which tells the two apart.
        for (auto parts = QRegularExpression(R"(\[(.+?)\]|\w[^[]*)").globalMatch(keys); parts.hasNext();) {
            const QRegularExpressionMatch part = parts.next();
            if (part.capturedLength(1) == 0)
                tv::press(part.captured().trimmed());
            else if (auto reached = reaches(part.captured(1)); !reached)
                return reached;
        }
        if (auto seen = sees(page); !seen)
            return seen << " (keys: " << qPrintable(keys) << ")";
    }
    return testing::AssertionSuccess();
}

// Moves the focus to the entry with that name, row first and then column. With 3 columns, from
// entry 1 to entry 5, the row differs by 5/3 - 1/3 = 1, so Down leads to 4 and Right to 5. The
// place is worked out anew after every key.
testing::AssertionResult Viewer::reaches(const QString &name)
{
    QVariantMap now;
    const auto place = [&] { return now["entries"].toList().indexOf(name); };
    const auto await = [&](const std::function<bool()> &condition) {
        // Reads the focus afresh at each try; the lambdas around it work on this same variable.
        return waitUntil([&] { return now = focus(), place() >= 0 && condition(); });
    };
    // One key at a time, since entries may come and go meanwhile.
    for (bool moved = await([] { return true; }); moved;) {
        const int from = now["current"].toInt(), to = place(), columns = now["columns"].toInt();
        if (from == to)
            return testing::AssertionSuccess();
        const int rows = to / columns - from / columns;
        tv::press(rows > 0 ? "Down" : rows < 0 ? "Up" : to > from ? "Right" : "Left");
        // The next key waits until the focus has really moved. A key that moves nothing ends the
        // loop, and the failure lists the entries there were.
        moved = await([&] { return now["current"] != from; });
    }
    return testing::AssertionFailure()
           << qPrintable("can't reach " + name + " among " + now["entries"].toStringList().join(", "));
}

testing::AssertionResult Viewer::opensStick()
{
    if (auto seen = sees("home/HomePage"); !seen)
        return seen;
    if (auto walked = walks({{"[Media] Select", "media/MediaPage"}}); !walked)
        return walked;
    tv::press("Select");
    return testing::AssertionResult(m_client->waitForOutput("at depth 1"));
}

void Viewer::restartClient(int signal)
{
    m_client->signal(signal);
    m_client->waitForExit();
    // Has to come before the new client takes the place of the old one, whose output goes with it.
    expectNoComplaints();
    // The old client's hold on the screen must be gone, or its last picture could pass for the
    // first one of the new client.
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

QVariantMap Viewer::focus()
{
    const QString output = m_client->output();
    const int start = output.lastIndexOf("focus {");
    // A focus logged before the latest page belongs to the page before it. An empty map makes
    // reaches() wait for a newer one.
    if (start < output.lastIndexOf("\"showing "))
        return {};
    // Skips the six characters of "focus " and keeps the brace. The line is then cut after its
    // last brace, as the log may add something behind the JSON.
    const QString line = output.mid(start + 6).section('\n', 0, 0);
    return QJsonDocument::fromJson(line.left(line.lastIndexOf('}') + 1).toUtf8()).toVariant().toMap();
}

void Viewer::expectNoComplaints()
{
    // Picks the lines that name a place in a .qml or .js file, or that speak of QML. One that
    // contains m_excused is let through, but an empty m_excused excuses nothing.
    for (const QString &line :
         m_client->output().split('\n').filter(QRegularExpression(R"(\.(qml|js):\d|QML )")))
        EXPECT_TRUE(!m_excused.isEmpty() && line.contains(m_excused)) << qPrintable(line);
}

bool waitForSetting(const QString &file, const QString &key, const QVariant &value)
{
    // The file is read again at each try, since the client writes it at a time of its own. Dots in
    // the key lead into nested objects: "networkConfig.iface" looks for iface inside
    // networkConfig.
    return waitUntil([&] {
        json::Value node;
        json::Reader().parse(QString::fromUtf8(readFile("/.velmo/" + file)), node);
        for (const QString &name : key.split('.'))
            node = node.get(name);
        return node.toQVariant() == value;
    });
}

} // namespace velmo::test
