#include "engine/base/Digest.h"

#include <openssl/evp.h>

#include <stdexcept>

namespace Engine {

std::array<std::uint8_t, 16> Md5(std::string_view bytes) {
    std::array<std::uint8_t, 16> digest;
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, EVP_md5(), nullptr) != 1)
        throw std::runtime_error("MD5 is not available");
    return digest;
}

std::string ToHex(std::span<const std::uint8_t> bytes, HexCase letters) {
    const char* digits = letters == HexCase::Upper ? "0123456789ABCDEF" : "0123456789abcdef";
    std::string text;
    for (const std::uint8_t byte : bytes) {
        text += digits[byte >> 4];
        text += digits[byte & 15];
    }
    return text;
}

std::string ToBase64(std::span<const std::uint8_t> bytes) {
    std::string text((bytes.size() + 2) / 3 * 4 + 1, '\0'); // a zero is written behind the text
    text.resize(static_cast<std::size_t>(
        EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()), bytes.data(), static_cast<int>(bytes.size()))));
    return text;
}

std::vector<std::uint8_t> FromBase64(std::string_view text) {
    std::vector<std::uint8_t> bytes(text.size() / 4 * 3);
    if (text.size() % 4 != 0 || EVP_DecodeBlock(bytes.data(), reinterpret_cast<const unsigned char*>(text.data()),
                                                static_cast<int>(text.size())) < 0)
        return {};
    // The filling at the end counts as zeros.
    while (!text.empty() && text.back() == '=') {
        bytes.pop_back();
        text.remove_suffix(1);
    }
    return bytes;
}

} // namespace Engine
