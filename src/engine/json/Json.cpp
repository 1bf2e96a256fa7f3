#include "engine/json/Json.h"

#include "engine/base/Format.h"

// The library's empty stack counts on from a null pointer, which is harmless but stops the sanitizer.
#pragma clang attribute push(__attribute__((no_sanitize("pointer-overflow"))), apply_to = function)
#include <rapidjson/error/en.h>
#include <rapidjson/memorystream.h>
#include <rapidjson/reader.h>
#pragma clang attribute pop

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>
#include <type_traits>

namespace Engine {

namespace {

const Json null{};

bool IsAscii(std::string_view text) {
    std::uint64_t all = 0, part = 0;
    for (; text.size() >= sizeof part; text.remove_prefix(sizeof part)) {
        std::memcpy(&part, text.data(), sizeof part);
        all |= part;
    }
    for (const char c : text)
        all |= static_cast<unsigned char>(c);
    return (all & 0x8080808080808080u) == 0;
}

// Counts lines while the parser goes forward.
class LineCounter {
public:
    explicit LineCounter(std::string_view text) : _text(text) {}

    int LineAt(std::size_t offset) {
        const std::string_view read = _text.substr(0, offset); // a text may be one long line
        for (; (_seen = read.find('\n', _seen)) < offset; ++_seen)
            ++_line;
        _seen = offset;
        return _line;
    }

private:
    std::string_view _text;
    std::size_t _seen = 0;
    int _line = 1;
};

} // namespace

// Builds the value while the text is read, each part where it stays.
class JsonHandler {
public:
    JsonHandler(rapidjson::MemoryStream& stream, LineCounter& lines) : _stream(stream), _lines(lines) {}

    bool Null() {
        Put(Json::Kind::Null);
        return true;
    }
    bool Bool(bool value) {
        Put(Json::Kind::Bool)._integer = value;
        return true;
    }
    bool Int(int) { return false; }
    bool Uint(unsigned) { return false; }
    bool Int64(std::int64_t) { return false; }
    bool Uint64(std::uint64_t) { return false; }
    bool Double(double) { return false; }
    // The library itself reads 0e52 as another number.
    bool RawNumber(const char* text, rapidjson::SizeType length, bool) {
        const char* const end = text + length;
        const auto read = [&](auto value) {
            const auto [last, error] = std::from_chars(text, end, value);
            if (last != end || error != std::errc())
                return false;
            if constexpr (std::is_same_v<decltype(value), double>)
                Put(Json::Kind::Real)._real = value;
            else
                Put(Json::Kind::Integer)._integer = static_cast<std::int64_t>(value);
            return true;
        };
        const bool isWhole = std::string_view(text, length).find_first_of(".eE") == std::string_view::npos;
        return (isWhole && (read(std::int64_t()) || read(std::uint64_t()))) || read(double());
    }
    bool String(const char* text, rapidjson::SizeType length, bool) {
        Put(Json::Kind::String)._text = Sound({text, length});
        return true;
    }
    bool Key(const char* text, rapidjson::SizeType length, bool) {
        _key = Sound({text, length});
        return true;
    }
    bool StartObject() { return Open(Json::Kind::Object); }
    bool StartArray() { return Open(Json::Kind::Array); }
    bool EndObject(rapidjson::SizeType) { return Close(); }
    bool EndArray(rapidjson::SizeType) { return Close(); }

    Json result;

private:
    // "\ude00" is half a letter, which no text may hold; it becomes U+FFFD.
    static std::string Sound(std::string text) {
        for (std::size_t at = 0; (at = text.find('\xED', at)) != std::string::npos; at += 3)
            if (static_cast<unsigned char>(text[at + 1]) >= 0xA0)
                text.replace(at, 3, "\uFFFD");
        return text;
    }

    bool Open(Json::Kind kind) {
        constexpr std::size_t deepest = 256; // nobody writes more, and each step costs stack later
        if (_open.size() == deepest)
            return false;
        _open.push_back(&Put(kind));
        return true;
    }

    bool Close() {
        _open.pop_back();
        return true;
    }

    Json& Put(Json::Kind kind) {
        Json& value = _open.empty() ? result : Add(*_open.back());
        value._kind = kind;
        value._line = _lines.LineAt(_stream.Tell());
        return value;
    }

    Json& Add(Json& parent) {
        constexpr std::size_t usual = 4; // growing from one on would move them again and again
        const auto add = [](auto& list) -> auto& {
            if (list.empty())
                list.reserve(usual);
            return list.emplace_back();
        };
        if (parent.IsArray())
            return add(parent._items);
        auto& [key, value] = add(parent._members);
        key = std::move(_key);
        return value;
    }

    rapidjson::MemoryStream& _stream;
    LineCounter& _lines;
    std::string _key;
    std::vector<Json*> _open; // each the last part of the one before, so that they stay in their places
};

Json::Json(float value) : Json(static_cast<double>(value)) {
    char digits[32];
    if (std::isfinite(value))
        std::from_chars(digits, std::to_chars(digits, digits + sizeof digits, value).ptr, _real);
}

Json Json::Parse(std::string_view text, std::string* error) {
    rapidjson::MemoryStream stream(text.data(), text.size());
    LineCounter lines(text);
    JsonHandler handler(stream, lines);
    rapidjson::Reader reader;
    // Iterative, so that a deeply nested text can't exhaust the stack.
    constexpr unsigned form = rapidjson::kParseCommentsFlag | rapidjson::kParseIterativeFlag |
                              rapidjson::kParseNumbersAsStringsFlag | rapidjson::kParseTrailingCommasFlag;
    // Plain letters need no check of their encoding.
    const auto outcome = IsAscii(text)
                             ? reader.Parse<form>(stream, handler)
                             : reader.Parse < form | rapidjson::kParseValidateEncodingFlag > (stream, handler);
    if (outcome)
        return std::move(handler.result);
    if (error)
        *error = Format("line {0}: {1}", LineCounter(text).LineAt(std::min(outcome.Offset(), text.size())),
                        rapidjson::GetParseError_En(outcome.Code()));
    return {};
}

std::int64_t Json::AsInt(std::int64_t fallback) const {
    if (_kind == Kind::Integer)
        return _integer;
    return _kind == Kind::Real && std::abs(_real) < 9e18 ? static_cast<std::int64_t>(_real) : fallback;
}

double Json::AsDouble(double fallback) const {
    return _kind == Kind::Real ? _real : _kind == Kind::Integer ? static_cast<double>(_integer) : fallback;
}

const Json& Json::operator[](std::size_t index) const {
    return index < _items.size() ? _items[index] : null;
}

Json& Json::Add(Json value) {
    _kind = Kind::Array;
    return _items.emplace_back(std::move(value));
}

const Json* Json::Find(std::string_view key) const {
    for (const Member& member : _members)
        if (member.first == key)
            return &member.second;
    return nullptr;
}

const Json& Json::operator[](std::string_view key) const {
    const Json* found = Find(key);
    return found ? *found : null;
}

Json& Json::Set(std::string_view key, Json value) {
    _kind = Kind::Object;
    for (Member& member : _members)
        if (member.first == key)
            return member.second = std::move(value);
    return _members.emplace_back(std::string(key), std::move(value)).second;
}

bool Json::Remove(std::string_view key) {
    return std::erase_if(_members, [key](const Member& member) { return member.first == key; }) > 0;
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
    switch (_kind) {
    case Kind::Null:
        out += "null";
        break;
    case Kind::Bool:
        out += _integer ? "true" : "false";
        break;
    case Kind::Integer:
        out += std::to_string(_integer);
        break;
    case Kind::Real:
        if (std::isfinite(_real)) {
            char digits[40];
            const std::string_view text(digits, std::to_chars(digits, digits + sizeof digits, _real).ptr);
            out += text;
            // What was a real number is to come back as one.
            if (text.find_first_of(".e") == std::string_view::npos)
                out += ".0";
        } else {
            out += "null";
        }
        break;
    case Kind::String:
        WriteText(out, _text);
        break;
    case Kind::Array:
        out += '[';
        for (std::size_t i = 0; i < _items.size(); ++i) {
            if (i > 0)
                out += ',';
            line(depth + 1);
            _items[i].Write(out, pretty, depth + 1);
        }
        if (!_items.empty())
            line(depth);
        out += ']';
        break;
    case Kind::Object:
        out += '{';
        for (std::size_t i = 0; i < _members.size(); ++i) {
            if (i > 0)
                out += ',';
            line(depth + 1);
            WriteText(out, _members[i].first);
            out += pretty ? ": " : ":";
            _members[i].second.Write(out, pretty, depth + 1);
        }
        if (!_members.empty())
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
