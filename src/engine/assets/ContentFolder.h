#pragma once

#include <string>
#include <string_view>

namespace Engine {

// What to tell whoever starts a program where the game's content isn't; empty when it is there.
std::string ContentFolderProblem(std::string_view folder = "content");

} // namespace Engine
