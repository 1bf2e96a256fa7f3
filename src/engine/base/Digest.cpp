/*
 * Computes digests and turns bytes into hexadecimal or Base64 text, on top of OpenSSL and zlib.
 * The digests come as arrays of fixed size that ToHex and ToBase64 take as they are. Md5 and
 * Sha256 throw when the library gives no result, while FromBase64 answers a bad text with an empty
 * list.
 */
#include "engine/base/Digest.h"

#define OPENSSL_SUPPRESS_DEPRECATED // for MD5, whose newer form reads the library's configuration first
#include <openssl/evp.h>
#include <openssl/md5.h>
#include <openssl/sha.h>
#include <zlib.h>

#include <stdexcept>

namespace Engine {

namespace {

// Nothing is copied, and no zero is needed at the end, as the callers pass the size along.
const std::uint8_t* BytesOf(std::string_view text) {
    return reinterpret_cast<const std::uint8_t*>(text.data());
}

} // namespace

std::array<std::uint8_t, 16> Md5(std::string_view bytes) {
    std::array<std::uint8_t, 16> digest;
    if (!MD5(BytesOf(bytes), bytes.size(), digest.data()))
        throw std::runtime_error("A digest is not available");
    return digest;
}

std::array<std::uint8_t, 32> Sha256(std::string_view bytes) {
    std::array<std::uint8_t, 32> digest;
    if (!SHA256(BytesOf(bytes), bytes.size(), digest.data()))
        throw std::runtime_error("A digest is not available");
    return digest;
}

std::array<std::uint8_t, 4> Crc32(std::string_view bytes) {
    const auto sum = ::crc32_z(0, BytesOf(bytes), bytes.size());
    // Shifts fix the order whatever the machine's own is: CBF43926 becomes CB F4 39 26.
    return {static_cast<std::uint8_t>(sum >> 24), static_cast<std::uint8_t>(sum >> 16),
            static_cast<std::uint8_t>(sum >> 8), static_cast<std::uint8_t>(sum)};
}

std::string ToHex(std::span<const std::uint8_t> bytes, HexCase letters) {
    const char* digits = letters == HexCase::Upper ? "0123456789ABCDEF" : "0123456789abcdef";
    std::string text;
    for (const std::uint8_t byte : bytes) {
        // The high half comes first, so a byte of 10 gives "0a".
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::string ToBase64(std::span<const std::uint8_t> bytes) {
    // Each group of three bytes that is begun takes four letters: 4 bytes need 8. The resize then
    // cuts off the zero.
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // a zero is written behind the text
    text.resize(static_cast<std::size_t>(
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), static_cast<int>(bytes.size()))));
    return text;
}

std::vector<std::uint8_t> FromBase64(std::string_view text) {
    // The decoder writes three bytes for every four letters, filling included: "TQ==" first gives
    // 4D 00 00, of which one byte stays. An empty text gives an empty list too, so the result
    // alone does not tell it from a bad one.
    std::vector<std::uint8_t> bytes(text.size() / 4 * 3);
    if (text.size() % 4 != 0 || EVP_DecodeBlock(bytes.data(), BytesOf(text), static_cast<int>(text.size())) < 0)
        return {};
    // The filling at the end counts as zeros.
    while (!text.empty() && text.back() == '=') {
        bytes.pop_back();
        text.remove_suffix(1);
    }
    return bytes;
}

} // namespace Engine
