/*
 * Fills arguments into format texts. Fill walks the format, and the two FormatList functions tell
 * it what each placeholder stands for: one writes numbers as for code, the other adds a language's
 * marks and plural forms. Numbers are first written with "." and ",", by AppendShortest or
 * AppendByPattern, and only then does InStyle exchange the marks. CheckFormat is the strict
 * counterpart: it throws for placeholders and single braces that Fill would leave as they stand.
 */
#include "engine/base/Format.h"

#include "engine/base/NumberStyle.h"
#include "engine/base/PluralForms.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>

namespace Engine {

namespace {

// Writes the fewest digits that read back as the same double.
void AppendShortest(std::string& out, double value, bool single) {
    if (std::isnan(value)) {
        out += "NaN";
        return;
    }
    if (std::isinf(value)) {
        out += value < 0 ? "-Infinity" : "Infinity";
        return;
    }
    char digits[64];
    if (single) { // what is behind the seventh digit is noise
        // 0.1f is 0.10000000149 as a double. Written with seven digits and read again it is the
        // double 0.1, whose shortest form is "0.1".
        const auto end = std::to_chars(digits, digits + sizeof digits, value, std::chars_format::general, 7).ptr;
        std::from_chars(digits, end, value);
    }
    const double size = std::abs(value);
    // Readers know "200000", not "2e+05".
    const auto form =
        size == 0 || (size >= 1e-5 && size < 1e15) ? std::chars_format::fixed : std::chars_format::general;
    out.append(digits, std::to_chars(digits, digits + sizeof digits, value, form).ptr);
}

// "0" is a digit that always shows, "#" one that shows when it carries something; a comma before the point groups by
// thousands; "%" multiplies by a hundred. Everything else stands for itself.
void AppendByPattern(std::string& out, double value, std::string_view pattern) {
    const auto isPlace = [](char c) {
        return c == '0' || c == '#';
    };
    // Splits the pattern into what stands before the number, its places, and the rest:
    // "$#,##0.00%" gives "$", "#,##0.00" and "%".
    std::size_t first = 0;
    while (first < pattern.size() && !isPlace(pattern[first]) && pattern[first] != '.')
        ++first;
    std::size_t last = first;
    while (last < pattern.size() && (isPlace(pattern[last]) || pattern[last] == '.' || pattern[last] == ','))
        ++last;
    const std::string_view places = pattern.substr(first, last - first);
    const std::size_t point = places.find('.');
    const std::string_view whole = places.substr(0, point);
    const std::string_view part = point == std::string_view::npos ? std::string_view() : places.substr(point + 1);

    // From the first "0" on each place counts, even a "#": "#,##0" asks for one digit, "0,000" for
    // four.
    std::size_t minimumWhole = 0;
    bool grouped = false;
    for (std::size_t i = 0; i < whole.size(); ++i) {
        if (whole[i] == ',')
            grouped = true;
        else if (whole[i] == '0' || minimumWhole > 0)
            ++minimumWhole;
    }
    // The last "0" decides, as all places before it must show too: "0#" asks for one digit, "#0"
    // for two.
    std::size_t minimumPart = 0;
    for (std::size_t i = 0; i < part.size(); ++i)
        if (part[i] == '0')
            minimumPart = i + 1;

    if (pattern.find('%') != std::string_view::npos)
        value *= 100;
    // Comes after the multiplication, which may itself overflow. The text around the places is
    // left out then.
    if (!std::isfinite(value)) {
        AppendShortest(out, value, false);
        return;
    }
    // Halves are rounded away from zero, as players expect of shown numbers.
    const double scale = std::pow(10.0, static_cast<double>(part.size()));
    // 1.005 * 100 comes out just below 100.5, so the tiny extra share is needed to reach 1.01.
    // From 9e15 on a double has hardly any room for halves, and the value is taken as it is.
    const double scaled = std::abs(value) * scale;
    const double rounded = scaled < 9e15 ? std::floor(scaled + 0.5 + scaled * 1e-15) / scale : std::abs(value);
    char text[400];
    const auto end =
        std::to_chars(text, text + sizeof text, rounded, std::chars_format::fixed, static_cast<int>(part.size())).ptr;
    std::string_view digits(text, static_cast<std::size_t>(end - text));
    const std::size_t dot = digits.find('.');
    std::string wholeDigits(digits.substr(0, dot));
    std::string partDigits(dot == std::string_view::npos ? std::string_view() : digits.substr(dot + 1));
    // Only zeros from "#" places go: 1.5 by "0.##" is "1.50" here and becomes "1.5".
    while (partDigits.size() > minimumPart && partDigits.back() == '0')
        partDigits.pop_back();
    // By "#.##" 0.5 shows as ".5", and 0 as nothing at all.
    if (wholeDigits == "0" && minimumWhole == 0)
        wholeDigits.clear();
    if (wholeDigits.size() < minimumWhole)
        wholeDigits.insert(0, minimumWhole - wholeDigits.size(), '0');
    // Goes from right to left, so that the places still to come do not move: "1234567" becomes
    // "1234,567", then "1,234,567". Zeros that were filled in are grouped as well.
    if (grouped)
        for (std::size_t i = wholeDigits.size(); i > 3;)
            wholeDigits.insert(i -= 3, 1, ',');

    // The rounded value decides, so -0.001 by "0.00" shows no minus. The sign goes before the
    // pattern's own text: -5 by "$0" is "-$5".
    if (value < 0 && rounded != 0)
        out += '-';
    out += pattern.substr(0, first);
    out += wholeDigits;
    if (!partDigits.empty())
        out += '.', out += partDigits;
    out += pattern.substr(last);
}

// What stands between a placeholder's braces: "1", "1,-8" or "1,8:0.##".
struct Placeholder {
    explicit Placeholder(std::string_view body) {
        // The colon is looked for first, so that a comma in the pattern, as in "0:#,##0", is not
        // taken for the one before the width. What is missing becomes an empty rest at the end.
        // The pattern points into the format and must not outlive it.
        const std::size_t colon = std::min(body.find(':'), body.size());
        pattern = body.substr(std::min(colon + 1, body.size()));
        const std::string_view head = body.substr(0, colon);
        const std::size_t comma = std::min(head.find(','), head.size());
        // The limit on the width bounds the blanks that one placeholder can add.
        isSound = Parse(head.substr(0, comma), index) &&
                  (comma == head.size() || Parse(head.substr(comma + 1), width)) && std::abs(width) <= 1000;
    }

    template <class T>
    static bool Parse(std::string_view text, T& number) {
        // The whole text must be the number. Blanks, a plus sign and an empty text fail, so "{}"
        // and "{ 0}" are not sound.
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        return error == std::errc() && end == text.data() + text.size();
    }

    std::size_t index = 0;
    int width = 0; // the least number of letters; below 0 the text stands on the left
    std::string_view pattern;
    bool isSound = false;
};

// Fills what was written since the start up to the width.
void Pad(std::string& out, std::size_t start, int width) {
    // Counts the bytes that begin a letter, so "é" in UTF-8 is one and not two.
    const auto letters = static_cast<int>(std::count_if(out.begin() + static_cast<std::ptrdiff_t>(start), out.end(),
                                                        [](char c) { return (c & 0xC0) != 0x80; }));
    if (const int missing = std::abs(width) - letters; missing > 0)
        out.insert(width > 0 ? start : out.size(), static_cast<std::size_t>(missing), ' ');
}

} // namespace

// Throws a FormatError at the first fault. It looks at index and width, not at what the pattern
// says.
void CheckFormat(std::string_view format, std::size_t argumentCount) {
    for (std::size_t i = 0; i < format.size(); ++i) {
        const char c = format[i];
        if (c != '{' && c != '}')
            continue;
        // A doubled brace stands for itself; its second half is skipped so that it does not count
        // as a single one.
        if (i + 1 < format.size() && format[i + 1] == c) {
            ++i;
            continue;
        }
        // A closing brace that gets here has no opening one, so it takes the same way as an
        // opening brace that is never closed.
        const std::size_t close = c == '{' ? format.find('}', i) : std::string_view::npos;
        if (close == std::string_view::npos)
            throw FormatError("A brace without its counterpart in the format \"" + std::string(format) + "\"");
        const Placeholder place(format.substr(i + 1, close - i - 1));
        if (!place.isSound || place.index >= argumentCount)
            throw FormatError("Nothing to fill in for \"" + std::string(format.substr(i, close - i + 1)) +
                              "\" in the format \"" + std::string(format) + "\"");
        i = close;
    }
}

// A text ignores the pattern. Integers lose exactness only with one, as they then pass through a
// double, which holds whole numbers exactly up to 2^53.
void FormatArgument::AppendTo(std::string& out, std::string_view pattern) const {
    switch (_kind) {
    case Kind::Text:
        out += _borrowed ? _text : std::string_view(_owned);
        return;
    case Kind::Integer:
        if (pattern.empty())
            out += std::to_string(_integer);
        else
            AppendByPattern(out, static_cast<double>(_integer), pattern);
        return;
    case Kind::Unsigned:
        if (pattern.empty())
            out += std::to_string(static_cast<std::uint64_t>(_integer));
        else
            AppendByPattern(out, static_cast<double>(static_cast<std::uint64_t>(_integer)), pattern);
        return;
    case Kind::Single:
    case Kind::Double:
        if (pattern.empty())
            AppendShortest(out, _real, _kind == Kind::Single);
        else
            AppendByPattern(out, _real, pattern);
        return;
    }
}

std::string FormatTexts(std::string_view format, const std::vector<std::string>& texts) {
    const std::vector<FormatArgument> arguments(texts.begin(), texts.end());
    return FormatList(format, arguments);
}

namespace {

// Calls with each placeholder, which appends what it stands for or returns false to leave it as it is.
template <class Append>
std::string Fill(std::string_view format, Append&& append) {
    std::string out;
    // Numbers that are shown anew in each frame fit into a string without memory of its own.
    if (format.size() > out.capacity())
        out.reserve(format.size() + 16);
    for (std::size_t i = 0; i < format.size(); ++i) {
        const char c = format[i];
        if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        // A single brace without its counterpart is written as it is.
        const std::size_t close = c == '{' ? format.find('}', i) : std::string_view::npos;
        if (close == std::string_view::npos) {
            out += c;
            continue;
        }
        const Placeholder place(format.substr(i + 1, close - i - 1));
        // Marks where the value begins, so that Pad counts and fills only this one. When append
        // returns false it must not have written anything, as the placeholder itself then follows.
        const std::size_t start = out.size();
        if (place.isSound && append(out, place))
            Pad(out, start, place.width);
        else
            out += format.substr(i, close - i + 1);
        // Goes on behind the placeholder in the format. What was filled in is not searched again,
        // so braces in an argument stay plain text.
        i = close;
    }
    return out;
}

// The number that a text begins with, whatever colours and marks it has.
double NumberIn(std::string_view text) {
    // In "<b>1,234</b> coins" the tag is skipped, the comma dropped, and the blank ends the
    // number: 1234. A blank before the first digit does not end it, and a text without digits
    // gives 0.
    std::string digits;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '<')
            i = std::min(text.find('>', i), text.size());
        else if (text[i] >= '0' && text[i] <= '9')
            digits += text[i];
        else if (!digits.empty() && text[i] == ' ')
            break;
    }
    return std::strtod(digits.c_str(), nullptr);
}

// Picks one of the forms between the "|" signs, counted from 0. Beyond the last one the last is
// taken: form 2 of "coin|coins" is "coins".
std::string_view FormIn(std::string_view forms, std::size_t wanted) {
    while (wanted-- > 0 && forms.find('|') != std::string_view::npos)
        forms.remove_prefix(forms.find('|') + 1);
    return forms.substr(0, forms.find('|'));
}

// Numbers are written as for code until here.
std::string InStyle(std::string_view number, const NumberStyle& style) {
    // One pass over the letters, since two replacements in turn would spoil each other where the
    // marks trade places: "1,234.5" can become "1.234,5".
    std::string out;
    for (const char c : number)
        if (c == '.')
            out += style.point;
        else if (c == ',')
            out += style.thousands;
        else
            out += c;
    return out;
}

} // namespace

// An index without an argument returns false, so the placeholder stays visible in the result.
std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments) {
    return Fill(format, [&](std::string& out, const Placeholder& place) {
        if (place.index >= arguments.size())
            return false;
        arguments[place.index].AppendTo(out, place.pattern);
        return true;
    });
}

std::string FormatList(std::string_view format, std::span<const StyledArgument> arguments, const NumberStyle& style) {
    return Fill(format, [&](std::string& out, const Placeholder& place) {
        if (place.index >= arguments.size())
            return false;
        const auto& [argument, isNumber] = arguments[place.index];
        // A pattern with "|" holds word forms: "{0} {0:coin|coins}" writes the number, then only
        // the word that fits it.
        const bool isWord = place.pattern.find('|') != std::string_view::npos;
        std::string value;
        // Word forms are no number pattern, so the value is then written without one. It still has
        // plain marks here, as strtod needs them below.
        argument.AppendTo(value, isWord ? std::string_view() : place.pattern);
        // The sign does not matter for the choice: -1 takes the same form as 1. A text argument
        // that is not a number keeps its own points and commas.
        if (isWord)
            out += FormIn(place.pattern,
                          PluralFormOf(style.language,
                                       std::abs(isNumber ? std::strtod(value.c_str(), nullptr) : NumberIn(value))));
        else
            out += isNumber ? InStyle(value, style) : value;
        return true;
    });
}

// Works on the digits themselves, so large values stay exact.
std::string GroupDigits(std::int64_t value, const NumberStyle& style) {
    std::string digits = std::to_string(value);
    const std::size_t first = value < 0 ? 1 : 0;
    auto group = static_cast<std::size_t>(style.firstGroup);
    // With groups of 3 and then 2, "12345678" becomes "12345,678", "123,45,678" and "1,23,45,678".
    // Counting from behind the minus keeps a mark from following it directly: -123 stays as it is.
    // The higher group must be above 0, or the place would stop moving.
    for (std::size_t i = digits.size(); i > first + group; group = static_cast<std::size_t>(style.higherGroup))
        digits.insert(i -= group, style.thousands);
    return digits;
}

} // namespace Engine
