#pragma once

#include <browserengine/opera.h>

#include <string>

namespace velmo::browser {

/// Hands the engine the font files that lie in the folder itself; throws StartFailure when it can't be read.
void scanFonts(const std::string &folder);

/// What pages get for "serif", "monospace" and the like, by the font set that the environment names.
GOGI_FontFamilies defaultFontFamilies();

} // namespace velmo::browser
