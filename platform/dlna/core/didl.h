#pragma once

#include <bdlna/didl.h>

#include <optional>
#include <vector>

/// Plain values, so that they can leave the thread and outlive the document that they were read from.
struct BDlna_Didl {
    using Text = std::optional<std::string>;

    struct Resource {
        Text uri, protocolInfo, resolution, channelList, size, duration;
    };
    struct Entry {
        bool isItem = false;
        Text id, title, upnpClass, date, albumArtUri, icon, childCount;
        std::vector<Resource> resources;
    };

    /// Adds the entries of a document, or as many as can be made out where it isn't well-formed. False when
    /// it is no DIDL-Lite at all.
    bool append(const std::string &document);

    std::vector<Entry> entries;
};

namespace velmo::bdlna {

/// Reads "H:MM:SS", with or without a fraction; nothing for any other text.
std::optional<int> parseSeconds(const std::string &time);

} // namespace velmo::bdlna
