#pragma once

#include <string>
#include <string_view>

namespace Engine {

// One line of right-to-left text as it looks on the screen, for drawing from left to right: Arabic letters in the forms
// that join them, everything in the order of its places, numbers and Latin words still readable, brackets mirrored.
std::string ShapeRightToLeft(std::string_view line);

} // namespace Engine
