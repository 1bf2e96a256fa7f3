/*
 * Formats name and value through the "named_value" text, then cuts the spaces left at the end.
 */
#include "core/text/Named.h"

#include "core/text/TextsManager.h"

namespace Game {

std::string Named(std::string_view name, std::string_view value) {
    std::string text = TextsManager::GetTextFormat("named_value", name, value);
    text.erase(text.find_last_not_of(' ') + 1);
    return text;
}

} // namespace Game
