#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace Engine {
struct Type;
}

namespace Data {

class AbstractDataCollection;
class AbstractEnum;

// What a value may be, for a person to choose from: a label and the value.
using DropdownValues = std::vector<std::pair<std::string, int>>;

namespace Scheme {

// The width of a value on the meta protocol's wire.
enum class SerializedType : std::uint8_t { Byte = 0, UInt16 = 1, UInt32 = 2 };

// Where the records of a typed id are found.
class DataIdentifierScheme {
public:
    // The record's class may be given with its namespaces.
    DataIdentifierScheme(const Engine::Type& id, std::string_view dataType, std::string_view dataCollection)
        : _id(&id), _dataTypeName(dataType.substr(dataType.rfind(':') + 1)), _dataCollectionName(dataCollection) {}

    const Engine::Type& Id() const { return *_id; }
    std::string_view IdentifierName() const;                                    // "HeroId"
    std::string_view DataTypeName() const { return _dataTypeName; }             // "HeroData"
    std::string_view DataCollectionName() const { return _dataCollectionName; } // "HeroesDataCollection"
    Scheme::SerializedType SerializedType() const;

private:
    const Engine::Type* _id;
    std::string_view _dataTypeName;
    std::string_view _dataCollectionName;
};

// Where the members of an authored enumeration are found.
class EnumeratorScheme {
public:
    constexpr EnumeratorScheme(const Engine::Type& value, std::string_view source)
        : _value(&value), _enumeratorSourceName(source) {}

    const Engine::Type& Value() const { return *_value; }
    std::string_view EnumeratorName() const;                                        // "WeaponClass"
    std::string_view EnumeratorSourceName() const { return _enumeratorSourceName; } // "WeaponClassEnum"
    Scheme::SerializedType SerializedType() const;

private:
    const Engine::Type* _value;
    std::string_view _enumeratorSourceName;
};

} // namespace Scheme

// All ids and authored enumerations, for code that knows one by its type or name alone.
class IdentifiersScheme {
public:
    // By name. Constant once main runs.
    static std::span<const Scheme::DataIdentifierScheme> DataIdentifiers();
    // For DATA_ID_SOURCE; true.
    static bool Add(const Scheme::DataIdentifierScheme& row);
    static std::span<const Scheme::EnumeratorScheme> Enumerators();

    // None for a type without a row.
    static const Scheme::DataIdentifierScheme* GetDataIdentifierSchemeByType(const Engine::Type& idType);
    static const Scheme::EnumeratorScheme* GetEnumeratorSchemeByType(const Engine::Type& valueType);

    // None until the collection's class is built and its asset shipped.
    static AbstractDataCollection* GetCollectionByIdType(const Engine::Type& idType);
    static AbstractEnum* GetSourceByValueType(const Engine::Type& valueType);

    // False when a value of this type names nothing although what it would name is there to look in.
    static bool IsKnownValue(const Engine::Type& type, int value);

    // Empty for a type without a row and where there is nothing to look in.
    static DropdownValues GetValues(const Engine::Type& type);
};

} // namespace Data
