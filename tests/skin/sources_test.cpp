// Rules that every file of the skin must keep, checked on its sources.

#include <support/program.h>

#include <QCoreApplication>
#include <QDirIterator>
#include <QDomDocument>
#include <QLibraryInfo>
#include <QRegularExpression>
#include <QTemporaryDir>

namespace velmo::test {
namespace {

QString skinFolder()
{
    // SKIN_SOURCES is a string literal that joins the slash before it. The path starts at the test
    // program's folder, so the current directory does not matter.
    return QCoreApplication::applicationDirPath() + "/" SKIN_SOURCES;
}

// Gives whole matches, not groups, with duplicates kept. Sorting makes two lists equal whatever
// the order in the texts: "%2 of %1" and "%1 / %2" both give %1, %2.
QStringList matchesOf(const QString &pattern, const QString &text)
{
    QStringList found;
    for (auto matches = QRegularExpression(pattern).globalMatch(text); matches.hasNext();)
        found << matches.next().captured();
    found.sort();
    return found;
}

/// The names of the QML files in which the pattern is found.
QString filesWith(const QString &pattern)
{
    QStringList names;
    for (QDirIterator files(skinFolder(), {"*.qml"}, QDir::Files, QDirIterator::Subdirectories);
         files.hasNext();) {
        // next() must come before fileName(), which names the entry that next() has just stepped
        // to.
        if (!matchesOf(pattern, readFile(files.next())).isEmpty())
            names << files.fileName();
    }
    // A directory is read in no fixed order, while the tests compare the joined names with one
    // string.
    names.sort();
    return names.join(' ');
}

TEST(Skin, EveryTextIsTranslatedWithItsPlaceholders)
{
    for (const QString name : {"lang.es_us.ts", "lang.fr_ca.ts"}) {
        // Updating a copy adds, as unfinished, the texts that the file lacks.
        const QTemporaryDir folder;
        const QString copy = folder.filePath(name);
        writeFile(copy, readFile(skinFolder() + "/translations/" + name));
        const QString lupdate = QLibraryInfo::location(QLibraryInfo::BinariesPath) + "/lupdate";
        ASSERT_EQ(run({lupdate, "-no-obsolete", skinFolder(), "-ts", copy}).status, 0);

        QDomDocument document;
        ASSERT_TRUE(document.setContent(readFile(copy)));
        const QDomNodeList messages = document.elementsByTagName("message");
        // Without this, a file with no messages would pass, as the loop would check nothing.
        ASSERT_GT(messages.size(), 100);
        for (int i = 0; i < messages.size(); ++i) {
            const QString source = messages.at(i).firstChildElement("source").text();
            const QDomElement translation = messages.at(i).firstChildElement("translation");
            SCOPED_TRACE(qPrintable(name + ": " + source));
            // lupdate marks a new text with type="unfinished"; a finished translation has no such
            // attribute.
            EXPECT_FALSE(translation.text().isEmpty() || translation.hasAttribute("type"))
                << "Run \"tools/build skin_texts\", then translate what it has added to "
                   "skin/velmo/translations.";
            // A translation may move placeholders but not drop or repeat them.
            EXPECT_EQ(matchesOf("%\\d", translation.text()), matchesOf("%\\d", source));
        }
    }
}

TEST(Skin, AllTextGoesThroughLabelWhichReadsNoMarkup)
{
    // Fails for a second file with a match, and also when Label.qml itself no longer has one.
    EXPECT_EQ(filesWith(R"(\b(Text|TextEdit) \{|textFormat)"), "Label.qml");
}

TEST(Skin, OnlyTheThemeHoldsColoursAndTypeSizes)
{
    // A size is found when a digit follows the colon, so "pixelSize: 24" counts and a size taken
    // from a named property does not.
    EXPECT_EQ(filesWith(R"("#[0-9A-Fa-f]{6}|\b(pixelSize|size): \d)"), "Theme.qml");
}

} // namespace
} // namespace velmo::test
