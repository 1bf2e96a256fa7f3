#pragma once

#include <memory>
#include <string_view>

namespace Engine {

class Object;

bool IsJpeg(std::string_view bytes);

// A photo from the web, as a texture. Null, with an error, when it is damaged or too large.
std::unique_ptr<Object> ReadJpeg(std::string_view path, std::string_view bytes);

} // namespace Engine
