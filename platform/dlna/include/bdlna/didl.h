#pragma once

/// The entries of a DIDL-Lite document, as a server's answer to Browse holds them. One thread at a time.
///
/// A text is null where the entry lacks it or the index is out of range, and is valid until the object is
/// filled again or destroyed.

#include <cstdint>
#include <string>

struct BDlna_Didl;

BDlna_Didl *BDlna_Didl_Create();
void BDlna_Didl_Destroy(BDlna_Didl *didl);

// By entry.

/// Still entity-encoded.
const char *BDlna_Didl_GetTitle(const BDlna_Didl *didl, unsigned entry);
const char *BDlna_Didl_GetId(const BDlna_Didl *didl, unsigned entry);
const char *BDlna_Didl_GetClass(const BDlna_Didl *didl, unsigned entry);
/// 0 for a container.
int BDlna_Didl_GetMediaType(const BDlna_Didl *didl, unsigned entry);
const char *BDlna_Didl_GetDate(const BDlna_Didl *didl, unsigned entry);
const char *BDlna_Didl_GetAlbumArtUri(const BDlna_Didl *didl, unsigned entry);
const char *BDlna_Didl_GetIcon(const BDlna_Didl *didl, unsigned entry);
unsigned BDlna_Didl_GetResourceCount(const BDlna_Didl *didl, unsigned entry);

// By resource of the first entry.

const char *BDlna_Didl_GetProtocolInfo(const BDlna_Didl *didl, unsigned resource);
/// "WIDTHxHEIGHT".
const char *BDlna_Didl_GetResolution(const BDlna_Didl *didl, unsigned resource);
const char *BDlna_Didl_GetContentUri(const BDlna_Didl *didl, unsigned resource);
/// The attribute "ocap:channelList".
const char *BDlna_Didl_GetChannelList(const BDlna_Didl *didl, unsigned resource);
/// Bytes; 0 when unknown.
std::uint64_t BDlna_Didl_GetSize(const BDlna_Didl *didl, unsigned resource);
/// Whole seconds; 0 when unknown.
unsigned BDlna_Didl_GetDuration(const BDlna_Didl *didl, unsigned resource);

struct BDlna_ProtocolInfo {
    /// The MIME type; empty where the text names none.
    std::string contentFormat;
    bool isImage = false;
    /// Whether the server would make this copy of another resource while it is read.
    bool isConverted = false;
};

/// Reads "protocol:network:content format:additional information".
void BDlna_Didl_ParseProtocolInfo(const char *text, BDlna_ProtocolInfo *info);
