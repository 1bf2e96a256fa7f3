#include "core/text/Percent.h"

#include "core/text/TextsManager.h"

#include <algorithm>

namespace Game {

std::string Percent(std::string_view number) {
    const std::size_t sign = std::min(number.find_first_not_of("+-"), number.size());
    return std::string(number.substr(0, sign)) + TextsManager::GetTextFormat("percent", number.substr(sign));
}

} // namespace Game
