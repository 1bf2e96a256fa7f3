#include "engine/base/Format.h"

#include <charconv>
#include <cmath>

namespace Engine {

namespace {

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
    const auto end = single ? std::to_chars(digits, digits + sizeof digits, static_cast<float>(value)).ptr
                            : std::to_chars(digits, digits + sizeof digits, value).ptr;
    out.append(digits, end);
}

// "0" is a digit that always shows, "#" one that shows when it carries something; a comma before the point groups by
// thousands; "%" multiplies by a hundred. Everything else stands for itself.
void AppendByPattern(std::string& out, double value, std::string_view pattern) {
    const auto isPlace = [](char c) {
        return c == '0' || c == '#';
    };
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

    std::size_t minimumWhole = 0;
    bool grouped = false;
    for (std::size_t i = 0; i < whole.size(); ++i) {
        if (whole[i] == ',')
            grouped = true;
        else if (whole[i] == '0' || minimumWhole > 0)
            ++minimumWhole;
    }
    std::size_t minimumPart = 0;
    for (std::size_t i = 0; i < part.size(); ++i)
        if (part[i] == '0')
            minimumPart = i + 1;

    if (pattern.find('%') != std::string_view::npos)
        value *= 100;
    if (!std::isfinite(value)) {
        AppendShortest(out, value, false);
        return;
    }
    // Halves are rounded away from zero, as players expect of shown numbers.
    const double scale = std::pow(10.0, static_cast<double>(part.size()));
    const double scaled = std::abs(value) * scale;
    const double rounded = scaled < 9e15 ? std::floor(scaled + 0.5 + scaled * 1e-15) / scale : std::abs(value);
    char text[400];
    const auto end =
        std::to_chars(text, text + sizeof text, rounded, std::chars_format::fixed, static_cast<int>(part.size())).ptr;
    std::string_view digits(text, static_cast<std::size_t>(end - text));
    const std::size_t dot = digits.find('.');
    std::string wholeDigits(digits.substr(0, dot));
    std::string partDigits(dot == std::string_view::npos ? std::string_view() : digits.substr(dot + 1));
    while (partDigits.size() > minimumPart && partDigits.back() == '0')
        partDigits.pop_back();
    if (wholeDigits == "0" && minimumWhole == 0)
        wholeDigits.clear();
    if (wholeDigits.size() < minimumWhole)
        wholeDigits.insert(0, minimumWhole - wholeDigits.size(), '0');
    if (grouped)
        for (std::size_t i = wholeDigits.size(); i > 3;)
            wholeDigits.insert(i -= 3, 1, ',');

    if (value < 0 && rounded != 0)
        out += '-';
    out += pattern.substr(0, first);
    out += wholeDigits;
    if (!partDigits.empty())
        out += '.', out += partDigits;
    out += pattern.substr(last);
}

} // namespace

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

std::string FormatList(std::string_view format, std::initializer_list<FormatArgument> arguments) {
    std::string out;
    out.reserve(format.size() + 16);
    for (std::size_t i = 0; i < format.size(); ++i) {
        const char c = format[i];
        if ((c == '{' || c == '}') && i + 1 < format.size() && format[i + 1] == c) {
            out += c;
            ++i;
            continue;
        }
        const std::size_t close = c == '{' ? format.find('}', i) : std::string_view::npos;
        if (close == std::string_view::npos) {
            out += c;
            continue;
        }
        const std::string_view body = format.substr(i + 1, close - i - 1);
        const std::size_t colon = body.find(':');
        const std::string_view number = body.substr(0, colon);
        std::size_t index = 0;
        const auto [end, error] = std::from_chars(number.data(), number.data() + number.size(), index);
        if (error != std::errc() || end != number.data() + number.size() || index >= arguments.size()) {
            out += format.substr(i, close - i + 1);
        } else {
            const std::string_view pattern =
                colon == std::string_view::npos ? std::string_view() : body.substr(colon + 1);
            arguments.begin()[index].AppendTo(out, pattern);
        }
        i = close;
    }
    return out;
}

} // namespace Engine
