#pragma once

#include "subscodec.h"
#include "subsinput.h"

#include <memory>

namespace velmo {

/// Finds the input and the codec for a subtitle's address. There are none so far, for any address.
class SubsFactory {
public:
    static std::unique_ptr<SubsInput> createSubsInput(const QUrl &url);
    static std::unique_ptr<SubsCodec> createSubtitlesCodec(const QUrl &url);
};

} // namespace velmo
