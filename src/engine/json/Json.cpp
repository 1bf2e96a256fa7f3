/*
 * Holds a JSON value as a variant and writes it out as text. Reading never changes the kind: a
 * wrong kind, name or index gives a fallback or a shared empty value. Add and Set do change it,
 * through Become, so a null grows into an array or object on first use. ToText starts Write, which
 * calls itself for nested values and appends to one string.
 */
#include "engine/json/Json.h"

#include <algorithm>
#include <charconv>
#include <cmath>

namespace Engine {

namespace {

// Handed out by reference for missing members and elements, so that json["a"]["b"] can go on from
// a missing a.
const Json null{};

// What a value of another kind is read as.
template <class T>
const T nothing{};

template <class T, class Value>
const T& ValueAs(const Value& value) {
    const T* found = std::get_if<T>(&value);
    return found ? *found : nothing<T>;
}

} // namespace

// Writes the shortest digits that give this float and reads them as a double: 0.3f is stored as
// 0.3, not as 0.30000001192092896. Infinities and NaN keep the plain conversion.
Json::Json(float value) : Json(static_cast<double>(value)) {
    char digits[32];
    if (std::isfinite(value))
        std::from_chars(digits, std::to_chars(digits, digits + sizeof digits, value).ptr, std::get<double>(_value));
}

Json Json::Array() {
    Json json;
    json.Become<std::vector<Json>>();
    return json;
}

Json Json::Object() {
    Json json;
    json.Become<std::vector<Member>>();
    return json;
}

// Changes the kind unless it is that one already.
template <class T>
T& Json::Become() {
    T* const value = std::get_if<T>(&_value);
    return value ? *value : _value.emplace<T>();
}

bool Json::AsBool(bool fallback) const {
    return IsBool() ? std::get<bool>(_value) : fallback;
}

std::int64_t Json::AsInt(std::int64_t fallback) const {
    if (const auto* whole = std::get_if<std::int64_t>(&_value))
        return *whole;
    const auto* real = std::get_if<double>(&_value);
    // Cuts towards zero: 2.9 gives 2 and -2.9 gives -2. The bound lies just below 2^63, about
    // 9.22e18, from where on the cast is undefined. NaN fails the comparison and gives the
    // fallback, too.
    return real && std::abs(*real) < 9e18 ? static_cast<std::int64_t>(*real) : fallback;
}

double Json::AsDouble(double fallback) const {
    if (const auto* real = std::get_if<double>(&_value))
        return *real;
    const auto* whole = std::get_if<std::int64_t>(&_value);
    // Whole numbers beyond 2^53 may be rounded here.
    return whole ? static_cast<double>(*whole) : fallback;
}

const std::string& Json::AsString() const {
    return ValueAs<std::string>(_value);
}

const std::vector<Json>& Json::Items() const {
    return ValueAs<std::vector<Json>>(_value);
}

const std::vector<Json::Member>& Json::Members() const {
    return ValueAs<std::vector<Member>>(_value);
}

const Json& Json::operator[](std::size_t index) const {
    const std::vector<Json>& items = Items();
    return index < items.size() ? items[index] : null;
}

// A value of another kind is lost and becomes an array. The reference holds until the next Add,
// which may move the elements.
Json& Json::Add(Json value) {
    return Become<std::vector<Json>>().emplace_back(std::move(value));
}

// Takes the first match. The parser keeps repeated names, so in {"a":1,"a":2} this finds 1. Set
// changes that first one as well, while Remove takes out both.
const Json* Json::Find(std::string_view key) const {
    for (const Member& member : Members())
        if (member.first == key)
            return &member.second;
    return nullptr;
}

const Json& Json::operator[](std::string_view key) const {
    const Json* found = Find(key);
    return found ? *found : null;
}

Json& Json::Set(std::string_view key, Json value) {
    auto& members = Become<std::vector<Member>>();
    for (Member& member : members)
        if (member.first == key)
            return member.second = std::move(value);
    return members.emplace_back(std::string(key), std::move(value)).second;
}

bool Json::Remove(std::string_view key) {
    auto* members = std::get_if<std::vector<Member>>(&_value);
    return members && std::erase_if(*members, [key](const Member& member) { return member.first == key; }) > 0;
}

namespace {

void WriteText(std::string& out, std::string_view text) {
    out += '"';
    for (const char c : text) {
        switch (c) {
        case '"':
            out += "\\\"";
            break;
        case '\\':
            out += "\\\\";
            break;
        case '\n':
            out += "\\n";
            break;
        case '\r':
            out += "\\r";
            break;
        case '\t':
            out += "\\t";
            break;
        default:
            if (static_cast<unsigned char>(c) < 0x20) {
                constexpr char digits[] = "0123456789abcdef";
                out += "\\u00";
                out += digits[c >> 4];
                out += digits[c & 15];
            } else {
                out += c;
            }
        }
    }
    out += '"';
}

} // namespace

void Json::Write(std::string& out, bool pretty, int depth) const {
    const auto line = [&](int indent) {
        if (pretty)
            out += '\n', out.append(static_cast<std::size_t>(indent) * 4, ' ');
    };
    switch (GetKind()) {
    case Kind::Null:
        out += "null";
        break;
    case Kind::Bool:
        out += AsBool() ? "true" : "false";
        break;
    case Kind::Integer:
        out += std::to_string(AsInt());
        break;
    case Kind::Real:
        if (const double real = AsDouble(); std::isfinite(real)) {
            // These are the shortest digits that read back as the same double. 3.0 comes out as 3
            // and gets its ".0", without which the parser would make it an Integer; 1e+30 has its
            // e and stays.
            char digits[40];
            const std::string_view text(digits, std::to_chars(digits, digits + sizeof digits, real).ptr);
            out += text;
            // What was a real number is to come back as one.
            if (text.find_first_of(".e") == std::string_view::npos)
                out += ".0";
        } else {
            out += "null";
        }
        break;
    case Kind::String:
        WriteText(out, AsString());
        break;
    case Kind::Array:
        out += '[';
        for (const Json& item : Items()) {
            // Finds the first item by its address, which works because Items refers to the same
            // vector each time.
            if (&item != &Items().front())
                out += ',';
            line(depth + 1);
            item.Write(out, pretty, depth + 1);
        }
        // An empty array stays "[]" on one line even when pretty.
        if (Size() > 0)
            line(depth);
        out += ']';
        break;
    case Kind::Object:
        out += '{';
        for (const auto& [key, value] : Members()) {
            if (&value != &Members().front().second)
                out += ',';
            line(depth + 1);
            WriteText(out, key);
            out += pretty ? ": " : ":";
            value.Write(out, pretty, depth + 1);
        }
        if (Size() > 0)
            line(depth);
        out += '}';
        break;
    }
}

std::string Json::ToText(bool pretty) const {
    std::string out;
    Write(out, pretty, 0);
    return out;
}

} // namespace Engine
