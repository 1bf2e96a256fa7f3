#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Engine {

std::vector<std::uint8_t> Compress(const void* data, std::size_t size);

// None for damaged or incomplete data (the checksum is tested) and for more than the limit.
std::optional<std::vector<std::uint8_t>> Decompress(const void* data, std::size_t size, std::size_t limit);

} // namespace Engine
