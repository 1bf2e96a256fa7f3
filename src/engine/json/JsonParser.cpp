/*
 * Parses JSON text into a Json tree in a single pass, without a token list between. Json::Parse
 * runs ReadDocument; ReadValue picks a reader by the next letter, and ReadParts comes back to
 * ReadValue for what is nested. They share one position, _next, which only moves forward, and the
 * line count that SkipSpace and SkipComment keep up. The first fault is noted by Fail, and its
 * false goes up through all callers, so the line reported is where reading stopped.
 */
#include "engine/base/Bytes.h"
#include "engine/base/Format.h"
#include "engine/json/Json.h"

#include <algorithm>
#include <charconv>

namespace Engine {

// Goes through a text once and reads each value into where it stays. The game reads a thousand files before the first
// picture, so this is a good part of its start.
class JsonParser {
public:
    // Keeps only pointers, so the text must outlive the parser.
    explicit JsonParser(std::string_view text) : _next(text.data()), _end(text.data() + text.size()) {}

    bool ReadDocument(Json& document) {
        SkipSpace();
        if (Peek() == '\0')
            return Fail("The document is empty.");
        if (!ReadValue(document))
            return false;
        SkipSpace();
        return Peek() == '\0' || Fail("The document root must not be followed by other values.");
    }

    std::string Problem() const { return Format("line {0}: {1}", _line, _problem); }

private:
    // Gives false so that callers can note a fault and return in one expression. Only the pointer
    // is kept, so the words must last as long as the parser, as literals do.
    bool Fail(const char* problem) {
        _problem = problem;
        return false;
    }

    // A zero byte in the text looks like its end, too.
    char Peek() const { return _next == _end ? '\0' : *_next; }
    bool Take(char expected) {
        if (Peek() != expected)
            return false;
        ++_next;
        return true;
    }
    bool Take(std::string_view expected) {
        if (!std::string_view(_next, _end).starts_with(expected))
            return false;
        _next += expected.size();
        return true;
    }

    // Lines end only here, as no text holds such a letter.
    void SkipSpace() {
        // The loop's own step passes the letter just looked at. That is why SkipComment stops on
        // the last letter of a comment and not behind it.
        for (;; ++_next) {
            while (_next != _end && *_next == ' ')
                ++_next;
            const char next = Peek();
            if (next == '\n')
                ++_line;
            else if (next != '\r' && next != '\t' && (next != '/' || !SkipComment()))
                return;
        }
    }

    // To its last letter. One without an end is left to whoever expects something else here.
    bool SkipComment() {
        const std::string_view left(_next, _end);
        if (left.starts_with("//")) {
            // Stops before the line end, so that SkipSpace counts it: for "//ab" and a line end,
            // find gives 4 and _next moves by 3, onto the b.
            _next += std::min(left.find('\n'), left.size()) - 1;
            return true;
        }
        const std::size_t end = left.starts_with("/*") ? left.find("*/", 2) : std::string_view::npos;
        if (end == std::string_view::npos)
            return false;
        // SkipSpace never sees the line ends inside such a comment, so they are counted here.
        _line += static_cast<int>(std::ranges::count(left.substr(0, end), '\n'));
        _next += end + 1;
        return true;
    }

    bool ReadValue(Json& json) {
        json._line = _line;
        switch (Peek()) {
        case '{':
            return ReadParts('}', json._value.emplace<std::vector<Json::Member>>());
        case '[':
            return ReadParts(']', json._value.emplace<std::vector<Json>>());
        case '"':
            return ReadText(json._value.emplace<std::string>());
        case 't':
            json._value = true;
            return Take("true") || Fail("Invalid value.");
        case 'f':
            json._value = false;
            return Take("false") || Fail("Invalid value.");
        case 'n':
            // Nothing is assigned, as json is freshly made by the caller and so null already.
            return Take("null") || Fail("Invalid value.");
        default:
            return ReadNumber(json);
        }
    }

    // The last part may have a comma behind it, too.
    template <class Part>
    bool ReadParts(char close, std::vector<Part>& parts) {
        constexpr int deepest = 256; // nobody writes more, and each step costs stack
        if (++_depth > deepest)
            return Fail("Too many values inside each other.");
        ++_next;
        // Looking for the end before each part lets both [] and [1,] through. [1 2] fails below,
        // as neither a comma nor the bracket follows the 1.
        for (SkipSpace(); !Take(close); SkipSpace()) {
            if (parts.empty())
                parts.reserve(4); // growing from one on would move them again and again
            // The part is read in place. The list doesn't grow again until this part is finished,
            // so the reference stays good while nested values are read.
            if (!ReadPart(parts.emplace_back()))
                return false;
            SkipSpace();
            if (!Take(',') && Peek() != close)
                return Fail(close == '}' ? "Missing a comma or '}' after an object member."
                                         : "Missing a comma or ']' after an array element.");
        }
        --_depth;
        return true;
    }

    bool ReadPart(Json& item) { return ReadValue(item); }
    bool ReadPart(Json::Member& member) {
        if (Peek() != '"')
            return Fail("Missing a name for object member.");
        if (!ReadText(member.first))
            return false;
        SkipSpace();
        if (!Take(':'))
            return Fail("Missing a colon after a name of object member.");
        SkipSpace();
        return ReadValue(member.second);
    }

    bool ReadText(std::string& text) {
        ++_next;
        // Gathers the bits of the unescaped bytes. Below 0x80 they were all ASCII, and the check
        // of the encoding, which goes over the text again, is left out.
        unsigned char all = 0;
        while (true) {
            const char* const start = _next;
            for (; _next != _end && *_next != '"' && *_next != '\\' && static_cast<unsigned char>(*_next) >= ' ';
                 ++_next)
                all |= static_cast<unsigned char>(*_next);
            text.append(start, _next);
            if (Take('"'))
                return all < 0x80 || ValidUtf8(text) == text || Fail("Invalid encoding in string.");
            // Neither a quotation mark nor a backslash means the end of the text or a control
            // letter, such as a raw line end.
            if (!Take('\\'))
                return Fail("Missing a closing quotation mark in string.");
            if (!ReadEscape(text))
                return false;
        }
    }

    // What follows a backslash.
    bool ReadEscape(std::string& text) {
        constexpr std::string_view names = "\"\\/bfnrt", letters = "\"\\/\b\f\n\r\t";
        // Both lists run in step: n is at 5 in names, and the line feed is at 5 in letters.
        if (const std::size_t known = names.find(Peek()); known != std::string_view::npos) {
            text += letters[known];
            ++_next;
            return true;
        }
        if (Peek() != 'u')
            return Fail("Invalid escape character in string.");
        std::u16string units; // letters beyond the first 65536 are written as two
        do {
            constexpr int digits = 4;
            ++_next;
            std::uint16_t unit = 0;
            const char* const end = _next + std::min<std::ptrdiff_t>(_end - _next, digits);
            // Reading stops early at a wrong digit or at the end of the text, so fewer than four
            // digits fail.
            if (std::from_chars(_next, end, unit, 16).ptr != _next + digits)
                return Fail("Incorrect hex digit after \\u escape in string.");
            units += static_cast<char16_t>(unit);
            _next += digits;
        } while (std::string_view(_next, _end).starts_with("\\u") && ++_next);
        text += ToUtf8(units);
        return true;
    }

    bool SkipDigits() {
        const char* const start = _next;
        while (_next != _end && *_next >= '0' && *_next <= '9')
            ++_next;
        return _next != start;
    }

    bool ReadNumber(Json& json) {
        const char* const start = _next;
        Take('-');
        // A leading 0 stands alone: of 012 only the 0 is read, and the 1 then fails in the caller
        // as something that may not follow.
        if (!Take('0') && !SkipDigits())
            return Fail("Invalid value.");
        const char* const whole = _next;
        constexpr std::ptrdiff_t few = 18; // digits that fit any whole number
        // The short way for most whole numbers. 18 digits stay below 10^18, so the sum can't
        // overflow; a minus counts among the 18, too. -42 gathers 4, then 42, and is negated at
        // the end.
        if (const char next = Peek(); next != '.' && next != 'e' && next != 'E' && whole - start <= few) {
            std::int64_t value = 0;
            for (const char* digit = start + (*start == '-'); digit != whole; ++digit)
                value = value * 10 + (*digit - '0');
            json._value = *start == '-' ? -value : value;
            return true;
        }
        if (Take('.') && !SkipDigits())
            return Fail("Miss fraction part in number.");
        if (Take('e') || Take('E')) {
            if (!Take('+'))
                Take('-');
            if (!SkipDigits())
                return Fail("Miss exponent in number.");
        }
        const auto read = [&](auto value) {
            return std::from_chars(start, _next, value).ec == std::errc() && (Put(json, value), true);
        };
        // Goes from narrow to wide: 18446744073709551616 is one too many for 64 bits and becomes a
        // double. What fits only the unsigned type is kept as a signed number with the same bits,
        // as Json's constructor does it.
        return (_next == whole && (read(std::int64_t()) || read(std::uint64_t()))) || read(double()) ||
               Fail("Number too big to be stored in double.");
    }
    static void Put(Json& json, std::int64_t value) { json._value = value; }
    static void Put(Json& json, std::uint64_t value) { json._value = static_cast<std::int64_t>(value); }
    static void Put(Json& json, double value) { json._value = value; }

    const char* _next;
    const char* _end;
    int _line = 1;
    int _depth = 0;
    const char* _problem = "";
};

Json Json::Parse(std::string_view text, std::string* error) {
    JsonParser parser(text);
    Json document;
    // On success error is left as it was. After a fault the half-read document is dropped.
    if (parser.ReadDocument(document))
        return document;
    if (error)
        *error = parser.Problem();
    return {};
}

} // namespace Engine
