#pragma once

#include <cstdint>
#include <optional>
#include <string>

namespace Engine {

// The phone's own keyboard while a text is typed on it. The system changes the text; the game may put it right. The
// keyboard closes when the object ends.
class TouchKeyboard {
public:
    enum class Type : std::int32_t {
        Default = 0,
        AsciiCapable = 1,
        NumbersAndPunctuation = 2,
        NumberPad = 4,
        NamePhonePad = 6,
        EmailAddress = 7,
        ConsoleAccount = 8 // known to one console only
    };

    struct Settings {
        std::string text;
        TouchKeyboard::Type type = Type::Default;
        bool autocorrection = false;
        bool multiline = false;
        bool secure = false;
        bool hideInput = false; // without a line of text of its own
    };

    // In UTF-16 units.
    struct Selection {
        int start = 0, length = 0;
    };

    virtual ~TouchKeyboard() = default;

    virtual bool IsActive() const = 0;
    virtual void SetActive(bool isActive) = 0;
    virtual std::string Text() const = 0;
    virtual void SetText(const std::string& text) = 0;
    virtual bool IsDone() const = 0;
    virtual bool WasCanceled() const = 0;
    // None where the system doesn't tell.
    virtual std::optional<Selection> GetSelection() const { return {}; }
};

} // namespace Engine
