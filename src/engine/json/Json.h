#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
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
    Json(bool value) : _value(value) {}
    Json(int value) : Json(static_cast<std::int64_t>(value)) {}
    Json(unsigned value) : Json(static_cast<std::int64_t>(value)) {}
    Json(std::int64_t value) : _value(value) {}
    Json(std::uint64_t value) : Json(static_cast<std::int64_t>(value)) {}
    Json(double value) : _value(value) {}
    Json(float value); // 0.1f as 0.1, not as 0.10000000149011612
    Json(std::string_view value) : _value(std::string(value)) {}
    Json(const std::string& value) : _value(value) {}
    Json(const char* value) : Json(std::string_view(value)) {}

    static Json Array();
    static Json Object();

    // Comments are allowed. On a fault the result is null and the error names the line.
    static Json Parse(std::string_view text, std::string* error = nullptr);
    std::string ToText(bool pretty = false) const;

    Kind GetKind() const { return static_cast<Kind>(_value.index()); }
    bool IsNull() const { return GetKind() == Kind::Null; }
    bool IsBool() const { return GetKind() == Kind::Bool; }
    bool IsNumber() const { return GetKind() == Kind::Integer || GetKind() == Kind::Real; }
    bool IsString() const { return GetKind() == Kind::String; }
    bool IsArray() const { return GetKind() == Kind::Array; }
    bool IsObject() const { return GetKind() == Kind::Object; }

    bool AsBool(bool fallback = false) const;
    std::int64_t AsInt(std::int64_t fallback = 0) const;
    double AsDouble(double fallback = 0) const;
    const std::string& AsString() const;

    // Array elements, or null beyond the end.
    std::size_t Size() const { return IsObject() ? Members().size() : Items().size(); }
    const Json& operator[](std::size_t index) const;
    const std::vector<Json>& Items() const;
    Json& Add(Json value);

    // Object members: null for a missing one.
    const Json& operator[](std::string_view key) const;
    const Json* Find(std::string_view key) const;
    const std::vector<Member>& Members() const;
    Json& Set(std::string_view key, Json value);
    bool Remove(std::string_view key);

    // Where the value stood in the parsed text; 0 for values made by code.
    int Line() const { return _line; }

private:
    friend class JsonParser;

    template <class T>
    T& Become();
    void Write(std::string& out, bool pretty, int depth) const;

    // In the order of Kind.
    std::variant<std::nullptr_t, bool, std::int64_t, double, std::string, std::vector<Json>, std::vector<Member>>
        _value;
    int _line = 0;
};

} // namespace Engine
