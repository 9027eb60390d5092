#pragma once

#include "playlist.h"

struct evp_cipher_ctx_st;

namespace velmo::hls {

/// Decrypts one AES-128-CBC segment as its bytes come.
class Decryptor {
public:
    Decryptor(const Block &key, const Segment &segment);

    std::string decrypt(std::string_view bytes);
    /// The last bytes, without their padding; nothing when that is wrong, as it is with another key.
    std::optional<std::string> finish();

private:
    std::unique_ptr<evp_cipher_ctx_st, void (*)(evp_cipher_ctx_st *)> m_cipher;
};

/// What stands in "data:...;base64,..."; nothing for any other address.
std::optional<std::string> inlineData(std::string_view uri);

} // namespace velmo::hls
