#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

std::array<std::uint8_t, 16> Md5(std::string_view bytes);
// For what nobody may guess or forge.
std::array<std::uint8_t, 32> Sha256(std::string_view bytes);
// Fast, and finds damage; the highest byte first.
std::array<std::uint8_t, 4> Crc32(std::string_view bytes);

enum class HexCase : std::uint8_t { Lower, Upper };
std::string ToHex(std::span<const std::uint8_t> bytes, HexCase letters = HexCase::Lower);

// With "=" at the end where needed.
std::string ToBase64(std::span<const std::uint8_t> bytes);
// Empty for a text that is no Base64.
std::vector<std::uint8_t> FromBase64(std::string_view text);

} // namespace Engine
