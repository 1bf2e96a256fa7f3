/*
 * Keeps plus and minus out of the language's "percent" format and puts them in front of its
 * result.
 */
#include "core/text/Percent.h"

#include "core/text/TextsManager.h"
#include "engine/base/Format.h"

#include <algorithm>

namespace Game {

std::string Percent(std::string_view number) {
    const std::size_t sign = std::min(number.find_first_not_of("+-"), number.size());
    return std::string(number.substr(0, sign)) + TextsManager::GetTextFormat("percent", number.substr(sign));
}

std::string Percent(std::string_view number, int signSize) {
    const std::string whole = Percent(number);
    const std::string_view digits = number.substr(std::min(number.find_first_not_of("+-"), number.size()));
    // With "-5" and a result of "-%5", minus is 1, start is 2 and end is 3: "%" gets the size
    // tags, while "-" and "5" stay outside.
    const std::size_t start = whole.find(digits), end = start + digits.size();
    const auto sized = [signSize](std::string_view sign) {
        return sign.empty() ? std::string() : Engine::Format("<size={0}>{1}</size>", signSize, sign);
    };
    const std::size_t minus = number.size() - digits.size();
    return whole.substr(0, minus) + sized(std::string_view(whole).substr(minus, start - minus)) + std::string(digits) +
           sized(std::string_view(whole).substr(end));
}

} // namespace Game
