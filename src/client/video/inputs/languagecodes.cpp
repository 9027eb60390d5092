/*
 * Translates language codes in steps that can be chained: a packed number becomes letters, a
 * three-letter code becomes an English name, and that name leads to a two-letter code. The names
 * come from a system file, read once at the first lookup and then only read from memory. The
 * two-letter codes are compiled in. The two tables are joined by nothing but the exact spelling of
 * the name, so changing a name in either one can break the last step.
 */
#include "languagecodes.h"

#include <basekit/logger.h>

#include <QFile>
#include <QHash>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>

namespace velmo {

namespace {

// Searched from the top by name, so where a name occurs twice the upper row wins: "Hebrew" gives
// "he", not "iw". Keep the preferred code first.
constexpr struct {
    const char *code;
    const char *name;
} g_iso639_1[] = {
    {"cc", "Closed Caption"},
    {"aa", "Afar"},
    {"ab", "Abkhazian"},
    {"af", "Afrikaans"},
    {"am", "Amharic"},
    {"ar", "Arabic"},
    {"as", "Assamese"},
    {"ay", "Aymara"},
    {"az", "Azerbaijani"},
    {"ba", "Bashkir"},
    {"be", "Byelorussian"},
    {"bg", "Bulgarian"},
    {"bh", "Bihari"},
    {"bi", "Bislama"},
    {"bn", "Bengali; Bangla"},
    {"bo", "Tibetan"},
    {"br", "Breton"},
    {"ca", "Catalan"},
    {"co", "Corsican"},
    {"cs", "Czech"},
    {"cy", "Welsh"},
    {"da", "Dansk"},
    {"de", "Deutsch"},
    {"dz", "Bhutani"},
    {"el", "Greek"},
    {"en", "English"},
    {"eo", "Esperanto"},
    {"es", "Espanol"},
    {"et", "Estonian"},
    {"eu", "Basque"},
    {"fa", "Persian"},
    {"fi", "Finnish"},
    {"fj", "Fijian"},
    {"fo", "Faroese"},
    {"fr", "Francais"},
    {"fy", "Frisian"},
    {"ga", "Irish"},
    {"gd", "Scots Gaelic"},
    {"gl", "Galician"},
    {"gn", "Guarani"},
    {"gu", "Gujarati"},
    {"ha", "Hausa"},
    {"he", "Hebrew"},
    {"hi", "Hindi"},
    {"hr", "Hrvatski"},
    {"hu", "Hungarian"},
    {"hy", "Armenian"},
    {"ia", "Interlingua"},
    {"id", "Indonesian"},
    {"ie", "Interlingue"},
    {"ik", "Inupiak"},
    {"in", "Indonesian"},
    {"is", "Islenska"},
    {"it", "Italiano"},
    {"iu", "Inuktitut"},
    {"iw", "Hebrew"},
    {"ja", "Japanese"},
    {"ji", "Yiddish"},
    {"jw", "Javanese"},
    {"ka", "Georgian"},
    {"kk", "Kazakh"},
    {"kl", "Greenlandic"},
    {"km", "Cambodian"},
    {"kn", "Kannada"},
    {"ko", "Korean"},
    {"ks", "Kashmiri"},
    {"ku", "Kurdish"},
    {"ky", "Kirghiz"},
    {"la", "Latin"},
    {"ln", "Lingala"},
    {"lo", "Laothian"},
    {"lt", "Lithuanian"},
    {"lv", "Latvian, Lettish"},
    {"mg", "Malagasy"},
    {"mi", "Maori"},
    {"mk", "Macedonian"},
    {"ml", "Malayalam"},
    {"mn", "Mongolian"},
    {"mo", "Moldavian"},
    {"mr", "Marathi"},
    {"ms", "Malay"},
    {"mt", "Maltese"},
    {"my", "Burmese"},
    {"na", "Nauru"},
    {"ne", "Nepali"},
    {"nl", "Nederlands"},
    {"no", "Norsk"},
    {"oc", "Occitan"},
    {"om", "(Afan) Oromo"},
    {"or", "Oriya"},
    {"pa", "Punjabi"},
    {"pl", "Polish"},
    {"ps", "Pashto, Pushto"},
    {"pt", "Portugues"},
    {"qu", "Quechua"},
    {"rm", "Rhaeto-Romance"},
    {"rn", "Kirundi"},
    {"ro", "Romanian"},
    {"ru", "Russian"},
    {"rw", "Kinyarwanda"},
    {"sa", "Sanskrit"},
    {"sd", "Sindhi"},
    {"sg", "Sangho"},
    {"sh", "Serbo-Croatian"},
    {"si", "Singhalese"},
    {"sk", "Slovak"},
    {"sl", "Slovenian"},
    {"sm", "Samoan"},
    {"sn", "Shona"},
    {"so", "Somali"},
    {"sq", "Albanian"},
    {"sr", "Serbian"},
    {"ss", "Siswati"},
    {"st", "Sesotho"},
    {"su", "Sundanese"},
    {"sv", "Svenska"},
    {"sw", "Swahili"},
    {"ta", "Tamil"},
    {"te", "Telugu"},
    {"tg", "Tajik"},
    {"th", "Thai"},
    {"ti", "Tigrinya"},
    {"tk", "Turkmen"},
    {"tl", "Tagalog"},
    {"tn", "Setswana"},
    {"to", "Tonga"},
    {"tr", "Turkish"},
    {"ts", "Tsonga"},
    {"tt", "Tatar"},
    {"tw", "Twi"},
    {"ug", "Uighur"},
    {"uk", "Ukrainian"},
    {"ur", "Urdu"},
    {"uz", "Uzbek"},
    {"vi", "Vietnamese"},
    {"vo", "Volapuk"},
    {"wo", "Wolof"},
    {"xh", "Xhosa"},
    {"yi", "Yiddish"},
    {"yo", "Yoruba"},
    {"za", "Zhuang"},
    {"zh", "Chinese"},
    {"zu", "Zulu"},
};

/// The system's list, and the withdrawn codes that older streams still carry.
QHash<QString, QString> loadIso639_2()
{
    // These go in first, so an entry of the file with the same code would replace them. They are
    // also all that remains if the file can't be read, since parsing no data gives an empty array.
    QHash<QString, QString> names{{"scc", "Serbian"}, {"scr", "Croatian"}, {"mol", "Moldavian"}};
    QFile file("/usr/share/iso-codes/json/iso_639-2.json");
    if (!file.open(QIODevice::ReadOnly))
        logError() << "can't read the language names in" << file.fileName();
    for (const QJsonValue language : QJsonDocument::fromJson(file.readAll())["639-2"].toArray()) {
        // A language can have a second, bibliographic code; both then lead to the same name, and a
        // missing key is skipped.
        for (const char *key : {"alpha_3", "bibliographic"}) {
            // Of several names separated by semicolons only the first is kept: "Spanish;
            // Castilian" becomes "Spanish".
            if (language[key].isString())
                names.insert(language[key].toString(), language["name"].toString().section(';', 0, 0));
        }
    }
    return names;
}

} // namespace

// Takes bytes from the low end and puts each in front of the previous ones. For 0x656E67 and a
// count of 3 it meets "g", "n" and "e", which gives "eng". The remainder by 4 keeps the shift at
// 24 or less, as shifting 32 bits by 32 would be undefined; a count above 4 repeats the bytes.
QString codeToString(long code, int count)
{
    QByteArray letters;
    for (int index = 0; index < count; ++index)
        letters.prepend(char(quint32(code) >> (index % 4 * 8)));
    // Reading as a C string ends at the first zero byte: 0x656E00 with a count of 3 gives "en",
    // but 0x00656E gives an empty string.
    return QString::fromLatin1(letters.constData());
}

QString iso639_2toLanguage(const QString &code)
{
    // The language guarantees that one thread initializes this while others wait, and nothing
    // changes it later, so lookups need no lock. A failed load isn't retried.
    static const QHash<QString, QString> g_iso639_2 = loadIso639_2();
    // Anything after the third letter is ignored, and case matters.
    return g_iso639_2.value(code.left(3));
}

QString iso639_2toiso639_1(const QString &code)
{
    const QString name = iso639_2toLanguage(code);
    if (name.isEmpty())
        logWarning() << "no match for" << code;
    // An unknown code arrives here with an empty name, which matches no row. "mol" becomes
    // "Moldavian" and then "mo", while "scr" becomes "Croatian" and finds nothing, because the row
    // says "Hrvatski".
    for (const auto &language : g_iso639_1) {
        if (name == language.name)
            return language.code;
    }
    return {};
}

} // namespace velmo
