#pragma once

#include "core/text/Language.h"

#include <string_view>

namespace Game {

// That of a system in "de_AT" or "pt_BR"; English where the game doesn't speak it.
Meta::Language LanguageOfSystem(std::string_view locale);

} // namespace Game
