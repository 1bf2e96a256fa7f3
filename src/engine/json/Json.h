#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {

// A JSON value. Members keep their order. Reading a value as another kind gives the fallback, so that code can walk
// foreign documents without testing each step.
class Json {
public:
    enum class Kind : std::uint8_t { Null, Bool, Integer, Real, String, Array, Object };
    using Member = std::pair<std::string, Json>;

    Json() = default;
    Json(std::nullptr_t) {}
    Json(bool value) : _kind(Kind::Bool), _integer(value) {}
    Json(int value) : Json(static_cast<std::int64_t>(value)) {}
    Json(unsigned value) : Json(static_cast<std::int64_t>(value)) {}
    Json(std::int64_t value) : _kind(Kind::Integer), _integer(value) {}
    Json(std::uint64_t value) : Json(static_cast<std::int64_t>(value)) {}
    Json(double value) : _kind(Kind::Real), _real(value) {}
    Json(float value); // 0.1f as 0.1, not as 0.10000000149011612
    Json(std::string_view value) : _kind(Kind::String), _text(value) {}
    Json(const std::string& value) : Json(std::string_view(value)) {}
    Json(const char* value) : Json(std::string_view(value)) {}

    static Json Array() { return Json(Kind::Array); }
    static Json Object() { return Json(Kind::Object); }

    // Comments are allowed. On a fault the result is null and the error names the line.
    static Json Parse(std::string_view text, std::string* error = nullptr);
    std::string ToText(bool pretty = false) const;

    Kind GetKind() const { return _kind; }
    bool IsNull() const { return _kind == Kind::Null; }
    bool IsBool() const { return _kind == Kind::Bool; }
    bool IsNumber() const { return _kind == Kind::Integer || _kind == Kind::Real; }
    bool IsString() const { return _kind == Kind::String; }
    bool IsArray() const { return _kind == Kind::Array; }
    bool IsObject() const { return _kind == Kind::Object; }

    bool AsBool(bool fallback = false) const { return _kind == Kind::Bool ? _integer != 0 : fallback; }
    std::int64_t AsInt(std::int64_t fallback = 0) const;
    double AsDouble(double fallback = 0) const;
    const std::string& AsString() const { return _text; }

    // Array elements, or null beyond the end.
    std::size_t Size() const { return _kind == Kind::Object ? _members.size() : _items.size(); }
    const Json& operator[](std::size_t index) const;
    const std::vector<Json>& Items() const { return _items; }
    Json& Add(Json value);

    // Object members: null for a missing one.
    const Json& operator[](std::string_view key) const;
    const Json* Find(std::string_view key) const;
    const std::vector<Member>& Members() const { return _members; }
    Json& Set(std::string_view key, Json value);
    bool Remove(std::string_view key);

    // Where the value stood in the parsed text; 0 for values made by code.
    int Line() const { return _line; }

private:
    friend class JsonHandler;

    explicit Json(Kind kind) : _kind(kind) {}
    void Write(std::string& out, bool pretty, int depth) const;

    Kind _kind = Kind::Null;
    int _line = 0;
    union {
        std::int64_t _integer = 0;
        double _real;
    };
    std::string _text;
    std::vector<Json> _items;
    std::vector<Member> _members;
};

} // namespace Engine
