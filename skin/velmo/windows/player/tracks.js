.pragma library

// Languages under their own names, by the codes of ISO 639 that files and broadcasts carry.
const languages = [
    ["English", "en", "eng"], ["Español", "es", "spa"], ["Français", "fr", "fra", "fre"],
    ["Deutsch", "de", "deu", "ger"], ["Italiano", "it", "ita"], ["Português", "pt", "por"],
    ["Nederlands", "nl", "nld", "dut"], ["Polski", "pl", "pol"], ["Svenska", "sv", "swe"],
    ["Русский", "ru", "rus"], ["Türkçe", "tr", "tur"], ["Tiếng Việt", "vi", "vie"],
]

/// The code itself for a language that isn't listed; empty when the track names none.
function languageName(text) {
    const code = (text || "").trim().toLowerCase()
    const known = languages.find(language => language.includes(code))
    return known ? known[0] : code === "und" ? "" : code.toUpperCase()
}
