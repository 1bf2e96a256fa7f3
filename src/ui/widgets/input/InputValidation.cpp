/*
 * Decides letter by letter what may be typed into an input field. ValidateLetter picks the rule
 * for the kind of field and returns the letter, perhaps with its case changed, or 0 to refuse it.
 * The helpers judge by the text as it stands before the letter goes in and keep no state, so
 * putting the result into the text is left to the caller.
 */
#include "ui/widgets/input/InputValidation.h"

#include "engine/text/Letters.h"

#include <algorithm>

namespace Game::UI {

namespace {

// The dot and the at sign are left out because ValidateEmail limits them by rules of its own.
constexpr std::u16string_view kEmailSpecialCharacters = u"!#$%&'*+-/=?^_`{|}~";

bool IsDigit(char16_t letter) {
    return letter >= u'0' && letter <= u'9';
}

bool IsAlphanumeric(char16_t letter) {
    return IsDigit(letter) || (letter >= u'A' && letter <= u'Z') || (letter >= u'a' && letter <= u'z');
}

bool Has(const std::u16string& text, char16_t letter) {
    return text.find(letter) != std::u16string::npos;
}

char16_t ValidateNumber(bool isDecimal, const std::u16string& text, int position, char16_t letter,
                        const TextSelection& selection) {
    // Nothing goes before the dash, unless it is overwritten.
    const bool replacesDash = selection.Start() == 0 && !selection.IsEmpty();
    // With "-5" and the caret at 0, a 3 is refused, as it would give "3-5". If the dash is
    // selected the 3 is taken, since the dash is about to go.
    if (position == 0 && text.starts_with(u'-') && !replacesDash)
        return 0;
    const bool isTaken =
        IsDigit(letter) || (letter == u'-' && position == 0) || (letter == u'.' && isDecimal && !Has(text, u'.'));
    return isTaken ? letter : u'\0';
}

// Words begin with a capital; one space or apostrophe parts them.
char16_t ValidateName(const std::u16string& text, int position, char16_t letter) {
    const auto at = [&text](int index) {
        return index >= 0 && index < static_cast<int>(text.size()) ? text[index] : u'\0';
    };
    const auto isGap = [](char16_t neighbour) {
        return neighbour == u' ' || neighbour == u'\'';
    };
    const char16_t before = at(position - 1);
    // Case is corrected rather than refused: "aNNA" typed letter by letter becomes "Anna". After
    // an apostrophe the typed case stays, so both "D'Arc" and "D'arc" can be written.
    if (Engine::IsLetter(letter)) {
        if (position == 0 || before == u' ')
            return static_cast<char16_t>(Engine::ToUpper(letter));
        return before == u'\'' ? letter : static_cast<char16_t>(Engine::ToLower(letter));
    }
    // The letter goes in between two neighbours, so both count: a space typed at 3 in "Ann Lee" is
    // refused because one already stands there.
    const bool isParting = letter == u' ' || (letter == u'\'' && !Has(text, u'\''));
    return isParting && !isGap(before) && !isGap(at(position)) ? letter : u'\0';
}

char16_t ValidateEmail(const std::u16string& text, int position, char16_t letter) {
    if (IsAlphanumeric(letter) || kEmailSpecialCharacters.find(letter) != std::u16string_view::npos)
        return letter;
    if (letter == u'@')
        return Has(text, u'@') ? u'\0' : letter;
    if (letter != u'.' || text.empty())
        return letter == u'.' ? letter : u'\0';
    // Clamping lets a caret at the end see the last letter: in "a." position 2 becomes 1, so a
    // second dot is refused. The clamp needs a text that is not empty, which the check above
    // ensures.
    const auto isDot = [&text](int index) {
        return text[std::clamp(index, 0, static_cast<int>(text.size()) - 1)] == u'.';
    };
    return isDot(position) || isDot(position + 1) ? u'\0' : letter;
}

} // namespace

char16_t ValidateLetter(CharacterValidation validation, const std::u16string& text, int position, char16_t letter,
                        const TextSelection& selection) {
    switch (validation) {
    case CharacterValidation::None:
        return letter;
    case CharacterValidation::Integer:
    case CharacterValidation::Decimal:
        return ValidateNumber(validation == CharacterValidation::Decimal, text, position, letter, selection);
    case CharacterValidation::Alphanumeric:
        return IsAlphanumeric(letter) ? letter : u'\0';
    case CharacterValidation::Name:
        return ValidateName(text, position, letter);
    case CharacterValidation::EmailAddress:
        return ValidateEmail(text, position, letter);
    }
    return 0;
}

} // namespace Game::UI
