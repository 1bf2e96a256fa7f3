#pragma once

#include "engine/json/Json.h"

#include <string>
#include <string_view>

namespace Utils {

// A large document as a short text, such as for the preferences.
std::string PackJson(const Engine::Json& document);
// Null for a text that is damaged, or no such text.
Engine::Json UnpackJson(std::string_view text);

} // namespace Utils
