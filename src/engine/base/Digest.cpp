#include "engine/base/Digest.h"

#include <openssl/evp.h>
#include <zlib.h>

#include <stdexcept>

namespace Engine {

namespace {

template <std::size_t size>
std::array<std::uint8_t, size> DigestOf(std::string_view bytes, const EVP_MD* method) {
    std::array<std::uint8_t, size> digest;
    if (EVP_Digest(bytes.data(), bytes.size(), digest.data(), nullptr, method, nullptr) != 1)
        throw std::runtime_error("A digest is not available");
    return digest;
}

} // namespace

std::array<std::uint8_t, 16> Md5(std::string_view bytes) {
    return DigestOf<16>(bytes, EVP_md5());
}

std::array<std::uint8_t, 32> Sha256(std::string_view bytes) {
    return DigestOf<32>(bytes, EVP_sha256());
}

std::array<std::uint8_t, 4> Crc32(std::string_view bytes) {
    const auto sum = ::crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size());
    return {static_cast<std::uint8_t>(sum >> 24), static_cast<std::uint8_t>(sum >> 16),
            static_cast<std::uint8_t>(sum >> 8), static_cast<std::uint8_t>(sum)};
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
