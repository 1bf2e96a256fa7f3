#pragma once

#include <string>
#include <string_view>

namespace Engine {

// One line with right-to-left text as it looks on the screen, for drawing from left to right: Arabic letters in the
// forms that join them, everything in the order of its places, numbers and Latin words still readable, brackets
// mirrored. A line may also begin at the left, such as an English one with an Arabic name.
std::string ShapeRightToLeft(std::string_view line, bool beginsAtLeft = false);

} // namespace Engine
