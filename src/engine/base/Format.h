#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace Engine {

// A format asks for an argument that it doesn't get, or its braces don't match.
class FormatError : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

// Raises a FormatError unless the format can be filled with so many arguments. For formats that come from outside the
// code, where a mistake must not go unseen.
void CheckFormat(std::string_view format, std::size_t argumentCount);

// One argument of a formatted text.
class FormatArgument {
public:
    enum class Kind : std::uint8_t { Text, Integer, Unsigned, Single, Double };

    template <class T>
        requires std::is_arithmetic_v<T>
    FormatArgument(T value) {
        if constexpr (std::is_same_v<T, bool>)
            Set(value ? std::string_view("True") : std::string_view("False"));
        else if constexpr (std::is_same_v<T, char>)
            _owned.assign(1, value), _kind = Kind::Text;
        else if constexpr (std::is_same_v<T, float>)
            _kind = Kind::Single, _real = value;
        else if constexpr (std::is_floating_point_v<T>)
            _kind = Kind::Double, _real = value;
        else if constexpr (std::is_signed_v<T>)
            _kind = Kind::Integer, _integer = value;
        else
            _kind = Kind::Unsigned, _integer = static_cast<std::int64_t>(value);
    }
    FormatArgument(std::string_view value) { Set(value); }
    FormatArgument(const std::string& value) { Set(value); }
    FormatArgument(const char* value) { Set(value ? std::string_view(value) : std::string_view()); }

    // Anything that can say itself as text.
    template <class T>
        requires requires(const T& t) {
            { t.ToString() } -> std::convertible_to<std::string>;
        }
    FormatArgument(const T& value) : _owned(value.ToString()) {}

    // Writes the value by a pattern such as "00" or "0.##"; an empty pattern gives the shortest exact form.
    void AppendTo(std::string& out, std::string_view pattern) const;

private:
    void Set(std::string_view value) { _kind = Kind::Text, _text = value, _borrowed = true; }

    Kind _kind = Kind::Text;
    bool _borrowed = false;
    std::string_view _text;
    std::string _owned;
    union {
        std::int64_t _integer = 0;
        double _real;
    };
};

// Fills "{0}", "{1:00}" or "{2:0.##}" from the arguments; "{{" and "}}" stand for braces. The decimal point is "."
// whatever the device's language. A placeholder without an argument stays as it is.
std::string FormatList(std::string_view format, std::span<const FormatArgument> arguments);

template <class... Args>
std::string Format(std::string_view format, const Args&... args) {
    const FormatArgument arguments[] = {FormatArgument(args)..., FormatArgument(std::string_view())};
    return FormatList(format, {arguments, sizeof...(args)});
}

// The same with a list of texts.
std::string FormatTexts(std::string_view format, const std::vector<std::string>& texts);

} // namespace Engine
