/*
 * Holds and edits the text of an input field as UTF-16 units. Changes made here end in SetUnits,
 * which cleans the value, cuts it to the limit, validates it, passes it to the system's keyboard,
 * keeps the selection inside the text, and then tells the listeners and redraws the label. Typed
 * letters come through Append and Insert, which replace the selection. The content type is a
 * preset over the line, input and keyboard types and the validation, and changing one of these by
 * hand usually turns it into Custom.
 */
#include "ui/widgets/input/CustomInputField.h"

#include "content/look/UIConfig.h"
#include "engine/base/Bytes.h"
#include "engine/base/Log.h"
#include "engine/device/SystemServices.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(CustomInputField, Engine::Selectable, FIELD(textComponent), FIELD(placeholder, Engine::MayBeMissing),
        FIELD(contentType), FIELD(lineType), FIELD(inputType), FIELD(keyboardType), FIELD(characterValidation),
        FIELD(characterLimit), FIELD(readOnly), FIELD(asteriskChar), FIELD(caretBlinkRate), FIELD(caretWidth),
        FIELD(customCaretColor), FIELD(caretColor), FIELD(selectionColor), FIELD(shouldHideMobileInput), FIELD(text))

namespace {

// Bounds what Insert can add even when characterLimit is 0. SetUnits itself applies characterLimit
// alone.
constexpr int k_MaxTextLength = 16382;

// With the invisible letters that choose an emoji's look or join it to the next one, and what stands for half of one.
void RemoveEmoji(std::u16string& text) {
    constexpr char16_t coloured = 0xFE0F, joiner = 0x200D, broken = 0xFFFD;
    std::erase_if(
        text, [](char16_t unit) { return (unit >= 0xD800 && unit <= 0xDFFF) || unit == coloured || unit == broken; });
    // Runs after the emoji are gone, so a joiner that stood between two of them is now judged by
    // whatever letter precedes the pair, or by 0 at the start. After U+0915 it stays, after a
    // Latin "a" it goes. Erasing leaves the position as it is, because the next unit has moved
    // there.
    for (std::size_t at = 0; (at = text.find(joiner, at)) != std::u16string::npos;) {
        const char16_t before = at == 0 ? u'\0' : text[at - 1];
        if (before >= 0x600 && before < 0x2000) // some scripts need it
            ++at;
        else
            text.erase(at, 1);
    }
}

void RemoveForbiddenSymbols(std::u16string& text) {
    for (const std::string& forbidden : UIConfig::Instance().forbiddenSymbols) {
        const std::u16string symbol = Engine::ToUtf16(forbidden);
        // An empty string is found at every position and erasing it removes nothing, so the loop
        // below would never end.
        if (symbol.empty())
            continue;
        for (std::size_t at = 0; (at = text.find(symbol, at)) != std::u16string::npos;)
            text.erase(at, symbol.size());
    }
}

// Arabic, Indian and Japanese keyboards have digits of their own. An ID or a code knows only the ordinary ones, while
// in a name they stay as they were typed.
void WriteNumberPlainly(std::u16string& text) {
    // Works on a copy, so the change is all or nothing: one letter that is neither digit nor blank
    // leaves the whole text as typed. U+0663 minus U+0660 is 3 and becomes "3".
    std::u16string number = text;
    for (char16_t& unit : number) {
        for (const char16_t zero : {u'\u0660', u'\u06F0', u'\u0966', u'\uFF10'})
            if (unit >= zero && unit <= zero + 9)
                unit = static_cast<char16_t>(u'0' + (unit - zero));
        if (unit != u' ' && (unit < u'0' || unit > u'9'))
            return;
    }
    text = std::move(number);
}

} // namespace

std::string CustomInputField::Text() const {
    return Engine::ToUtf8(_text);
}

void CustomInputField::SetText(std::string_view value) {
    SetUnits(Engine::ToUtf16(value));
}

void CustomInputField::Sanitize(std::u16string& value) const {
    std::erase(value, u'\0');
    std::erase(value, u'\r'); // elsewhere it stands before a line's end
    RemoveEmoji(value);
    RemoveForbiddenSymbols(value);
    if (MultiLine())
        return;
    std::erase_if(value, [](char16_t unit) { return unit == u'\n' || unit == u'\t'; });
    // The blanks of Japanese keyboards and of web pages are no others in a name, a code or an address.
    constexpr char16_t wide = 0x3000, unbroken = 0xA0;
    // Must come before the digits, since WriteNumberPlainly accepts the ordinary blank alone and
    // would take a wide one for a letter.
    std::ranges::replace_if(value, [](char16_t unit) { return unit == wide || unit == unbroken; }, u' ');
    WriteNumberPlainly(value);
}

void CustomInputField::SetUnits(std::u16string value) {
    // Compares the value before it is cleaned. One that differs only by what Sanitize removes
    // still goes on and raises onValueChanged.
    if (value == _text)
        return;
    Sanitize(value);
    // The cut comes before validation, so refused letters use up the limit: with a limit of 4 and
    // a check that takes digits alone, "a1b2c3" becomes "a1b2" and then "12".
    if (characterLimit > 0 && static_cast<int>(value.size()) > characterLimit)
        value.resize(static_cast<std::size_t>(characterLimit));
    if (Validates()) {
        _text.clear();
        // Each letter is judged against those accepted so far, as if typed at the end. The
        // validation may give back another letter, or 0 to leave it out.
        for (const char16_t letter : value)
            if (const char16_t taken = Validate(_text, Length(), letter))
                _text += taken;
    } else {
        _text = std::move(value);
    }
    if (_keyboard)
        _keyboard->SetText(Text());
    // The caret stays with the letters before it.
    if (_selection.anchor > Length())
        Select(Length(), Length());
    else
        Select(_selection.anchor, _selection.focus);
    SendOnValueChangedAndUpdateLabel();
}

bool CustomInputField::Validates() const {
    return onValidateInput || characterValidation != CharacterValidation::None;
}

char16_t CustomInputField::Validate(const std::u16string& value, int position, char16_t letter) const {
    // The field's own function goes first, even while the field is disabled; the built-in rules
    // are then skipped and each letter passes.
    if (onValidateInput)
        return onValidateInput(value, position, letter);
    if (!IsEnabled())
        return letter;
    return ValidateLetter(characterValidation, value, position, letter,
                          {SelectionAnchorPosition(), SelectionFocusPosition()});
}

void CustomInputField::SendOnValueChanged() {
    onValueChanged.Raise(Text());
}

void CustomInputField::SendOnValueChangedAndUpdateLabel() {
    // Listeners come before the label, so a text that one of them sets is already there when the
    // label is drawn.
    SendOnValueChanged();
    UpdateLabel();
}

void CustomInputField::SetContentType(ContentType value) {
    if (contentType == value)
        return;
    contentType = value;
    ApplyContentType();
}

void CustomInputField::ApplyContentType() {
    using enum CharacterValidation;
    struct Preset {
        bool isSingleLine;
        InputType input;
        KeyboardType keyboard;
        CharacterValidation validation;
    };
    // Indexed by the value of ContentType, so the rows must keep the order of that enum. Custom is
    // 9, just past the last row, and therefore changes none of the settings.
    static constexpr Preset presets[] = {
        {false, InputType::Standard, KeyboardType::Default, None},
        {false, InputType::AutoCorrect, KeyboardType::Default, None},
        {true, InputType::Standard, KeyboardType::NumberPad, Integer},
        {true, InputType::Standard, KeyboardType::NumbersAndPunctuation, Decimal},
        {true, InputType::Standard, KeyboardType::AsciiCapable, Alphanumeric},
        {true, InputType::Standard, KeyboardType::NamePhonePad, Name},
        {true, InputType::Standard, KeyboardType::EmailAddress, EmailAddress},
        {true, InputType::Password, KeyboardType::Default, None},
        {true, InputType::Password, KeyboardType::NumberPad, Integer},
    };
    if (const auto index = static_cast<std::size_t>(contentType); index < std::size(presets)) {
        const Preset& preset = presets[index];
        // A row with false doesn't make the field multi-line; it leaves the line type as chosen.
        if (preset.isSingleLine)
            lineType = LineType::SingleLine;
        // Written directly, because the setters would call SetToCustom and lose the content type
        // being applied.
        inputType = preset.input;
        keyboardType = preset.keyboard;
        characterValidation = preset.validation;
    }
    EnforceTextHOverflow();
}

void CustomInputField::SetToCustom() {
    SetContentType(ContentType::Custom);
}

void CustomInputField::EnforceTextHOverflow() {
    if (textComponent)
        textComponent->SetHorizontalOverflow(!MultiLine());
}

void CustomInputField::SetLineType(LineType value) {
    if (lineType == value)
        return;
    lineType = value;
    // These two presets leave the line type open, so they survive the change; for the others it
    // contradicts the preset.
    if (contentType != ContentType::Standard && contentType != ContentType::Autocorrected)
        SetToCustom();
    EnforceTextHOverflow();
}

void CustomInputField::SetInputType(InputType value) {
    // std::exchange gives the old value, so setting the same type again doesn't turn the preset
    // into Custom.
    if (std::exchange(inputType, value) != value)
        SetToCustom();
}

void CustomInputField::SetKeyboardType(KeyboardType value) {
    if (value == KeyboardType::ConsoleAccount)
        Engine::Log::Warning("This keyboard type applies to one console only; the default keyboard will be used");
    if (std::exchange(keyboardType, value) != value)
        SetToCustom();
}

void CustomInputField::SetCharacterValidation(CharacterValidation value) {
    if (std::exchange(characterValidation, value) != value)
        SetToCustom();
}

void CustomInputField::SetCharacterLimit(int value) {
    value = std::max(0, value);
    if (std::exchange(characterLimit, value) != value)
        UpdateLabel();
}

void CustomInputField::SetAsteriskChar(char16_t value) {
    if (std::exchange(asteriskChar, value) != value)
        UpdateLabel();
}

int CustomInputField::CompositionLength() {
    const std::string& composed = Engine::Input::CompositionText();
    // Counted in UTF-16 units like the positions it is added to; the UTF-8 size would be too
    // large, 3 for a single kana.
    return composed.empty() ? 0 : static_cast<int>(Engine::ToUtf16(composed).size());
}

void CustomInputField::Select(int anchor, int focus) {
    // Keeps both ends between 0 and the text's length, which the substr and erase calls rely on.
    _selection = {std::clamp(anchor, 0, Length()), std::clamp(focus, 0, Length())};
}

void CustomInputField::SetCaretPosition(int value) {
    if (CompositionLength() == 0)
        Select(value, value);
}

void CustomInputField::SetSelectionAnchorPosition(int value) {
    if (CompositionLength() == 0)
        Select(value, _selection.focus);
}

void CustomInputField::SetSelectionFocusPosition(int value) {
    if (CompositionLength() == 0)
        Select(_selection.anchor, value);
}

std::string CustomInputField::GetSelectedString() const {
    return Engine::ToUtf8(_text.substr(static_cast<std::size_t>(_selection.Start()),
                                       static_cast<std::size_t>(_selection.End() - _selection.Start())));
}

void CustomInputField::SelectAll() {
    // The selection runs backwards, which leaves the caret at the beginning. The label is not
    // redrawn here.
    Select(Length(), 0);
}

void CustomInputField::MoveTextStart(bool shift) {
    MoveTo(0, shift);
    UpdateLabel();
}

void CustomInputField::MoveTextEnd(bool shift) {
    MoveTo(Length(), shift);
    UpdateLabel();
}

void CustomInputField::Delete() {
    if (readOnly || _selection.IsEmpty())
        return;
    // Kept aside because SetUnits may move the selection. Deleting from 1 to 3 in "abcd" gives
    // "ad" with the caret at 1.
    const int start = _selection.Start();
    std::u16string rest = _text;
    rest.erase(static_cast<std::size_t>(start), static_cast<std::size_t>(_selection.End() - start));
    SetUnits(std::move(rest));
    Select(start, start);
}

void CustomInputField::Backspace() {
    if (readOnly)
        return;
    if (_selection.IsEmpty()) {
        if (_selection.anchor == 0)
            return;
        // Marks the letter before the caret, so that Delete serves both cases: in "abc" with the
        // caret at 2 it takes "b" and leaves the caret at 1.
        Select(_selection.anchor - 1, _selection.anchor);
    }
    Delete();
    // Delete places the caret after SetUnits has drawn the label, so it is drawn again.
    SendOnValueChangedAndUpdateLabel();
}

void CustomInputField::ForwardSpace() {
    if (readOnly)
        return;
    if (_selection.IsEmpty()) {
        if (_selection.anchor == Length())
            return;
        // Marks the letter behind the caret instead, so the caret stays where it was.
        Select(_selection.anchor, _selection.anchor + 1);
    }
    Delete();
    SendOnValueChangedAndUpdateLabel();
}

void CustomInputField::Append(std::string_view input) {
    if (readOnly || !InPlaceEditing())
        return;
    std::u16string letters = Engine::ToUtf16(input);
    std::erase_if(letters, [](char16_t letter) {
        return letter < u' ' && letter != u'\t' && letter != u'\n' && letter != u'\r';
    });
    // The label need not follow letter by letter.
    const bool wasUpdating = std::exchange(_isUpdatingLabel, true);
    if (Validates())
        for (const char16_t letter : letters)
            Append(letter);
    else if (!letters.empty())
        Insert(letters);
    // Restores the former value instead of false, so a call made during another update doesn't end
    // that one early.
    _isUpdatingLabel = wasUpdating;
    UpdateLabel();
}

void CustomInputField::Append(char16_t input) {
    if (readOnly || !InPlaceEditing())
        return;
    if (Validates())
        input = Validate(_text, _selection.Start(), input);
    if (input != 0)
        Insert({&input, 1});
}

void CustomInputField::Insert(std::u16string_view letters) {
    Delete();
    const auto place = static_cast<std::size_t>(_selection.anchor);
    const int before = Length();
    // Measured after Delete, so replaced letters make room for new ones.
    const int room = (characterLimit > 0 ? std::min(characterLimit, k_MaxTextLength) : k_MaxTextLength) - before;
    if (room <= 0)
        return;
    std::u16string longer = _text.substr(0, place).append(letters);
    // The new letters are cleaned together with those before them, since a joiner depends on its
    // neighbour.
    Sanitize(longer);
    // Cuts the new letters and not the end of the text. With a limit of 5, "xyz" put at 2 into
    // "abcd" has room for 1: "abxyz" becomes "abx", the rest makes it "abxcd", and the caret goes
    // to 3.
    longer.resize(std::min(longer.size(), place + static_cast<std::size_t>(room)));
    SetUnits(longer.append(_text, place));
    const int end = static_cast<int>(place) + std::max(0, Length() - before); // what isn't taken moves nothing
    Select(end, end);
    SendOnValueChanged();
}

bool CustomInputField::InPlaceEditing() const {
    return !Engine::SystemServices::Current().HasTouchKeyboard();
}

} // namespace Game::UI
