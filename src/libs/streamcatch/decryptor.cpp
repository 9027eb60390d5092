/*
 * Decrypts a segment piece by piece through one OpenSSL context, which carries the state between
 * calls: decrypt() takes the pieces in order, then finish() is called once. inlineData() decodes
 * base64 that stands in the address itself.
 */
#include "decryptor.h"

#include "text.h"

#include <openssl/evp.h>

namespace velmo::hls {

namespace {

unsigned char *bytesOf(std::string &text)
{
    return reinterpret_cast<unsigned char *>(text.data());
}

const unsigned char *bytesOf(std::string_view text)
{
    return reinterpret_cast<const unsigned char *>(text.data());
}

} // namespace

Decryptor::Decryptor(const Block &key, const Segment &segment)
    : m_cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free)
{
    // Without an IV in the playlist, the segment's number serves, big-endian at the end of the
    // block: 258 gives 1 and 2 as the last two bytes.
    Block number{};
    for (size_t i = 0; i < sizeof segment.sequence; ++i)
        number[number.size() - 1 - i] = uint8_t(uint64_t(segment.sequence) >> 8 * i);
    EVP_DecryptInit_ex(m_cipher.get(), EVP_aes_128_cbc(), nullptr, key.data(),
                       segment.key->iv.value_or(number).data());
}

std::string Decryptor::decrypt(std::string_view bytes)
{
    // OpenSSL may hand out bytes held back from the call before, hence the extra block.
    std::string clear(bytes.size() + sizeof(Block), '\0');
    int size = 0;
    EVP_DecryptUpdate(m_cipher.get(), bytesOf(clear), &size, bytesOf(bytes), int(bytes.size()));
    clear.resize(size);
    return clear;
}

std::optional<std::string> Decryptor::finish()
{
    std::string clear(sizeof(Block), '\0');
    int size = 0;
    if (!EVP_DecryptFinal_ex(m_cipher.get(), bytesOf(clear), &size))
        return std::nullopt;
    return clear.substr(0, size);
}

std::optional<std::string> inlineData(std::string_view uri)
{
    if (!takePrefix(uri, "data:") || takeUntil(uri, ',').find(";base64") == uri.npos)
        return std::nullopt;
    std::string data(uri.size(), '\0');
    const int size = EVP_DecodeBlock(bytesOf(data), bytesOf(uri), int(uri.size()));
    // EVP_DecodeBlock counts padding as data: "TQ==" gives 3 bytes, less 2 for the padding. Its -1
    // for bad input ends as an empty string.
    const int padding = int(uri.size() - 1 - uri.find_last_not_of('='));
    return data.substr(0, std::max(size - padding, 0));
}

} // namespace velmo::hls
