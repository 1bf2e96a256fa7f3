#pragma once

#include <cstdint>

namespace Meta {

enum class ConnectionType : std::uint8_t { None = 0, Main = 1 };

} // namespace Meta
