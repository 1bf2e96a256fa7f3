#pragma once

#include <cstdint>
#include <string>

namespace Game::UI {

// Which letters an input field takes, one by one.
enum class CharacterValidation : std::int32_t {
    None = 0,
    Integer = 1,
    Decimal = 2,
    Alphanumeric = 3,
    Name = 4,
    EmailAddress = 5
};

// The caret, or both ends of a selection.
struct TextSelection {
    int anchor = 0; // where it began
    int focus = 0;  // moves with the player

    bool IsEmpty() const { return anchor == focus; }
    int Start() const { return anchor < focus ? anchor : focus; }
    int End() const { return anchor < focus ? focus : anchor; }
};

// The letter as it may be put into the text at that place; 0 when it may not.
char16_t ValidateLetter(CharacterValidation validation, const std::u16string& text, int position, char16_t letter,
                        const TextSelection& selection);

} // namespace Game::UI
