#pragma once

#include <cstddef>
#include <string>

namespace Engine {

// The whole file, or its first bytes. False when it isn't there or can't be read. The game begins with a thousand small
// files, for each of which a stream would take longer to open than the file to read.
bool ReadFile(const std::string& file, std::string& bytes, std::size_t most = std::string::npos);

} // namespace Engine
