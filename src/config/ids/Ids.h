#pragma once

#include "config/ids/IdTable.h"
#include "config/ids/IdentifiersScheme.h"
#include "engine/reflect/Reflected.h"

#include <compare>
#include <cstddef>
#include <cstdint>
#include <string>
#include <type_traits>

namespace Game {

#define DECLARE(Id, Record, Collection) class Record;
DATA_IDS(DECLARE)
#undef DECLARE

namespace UI {
class KitBundleViewTemplate;
}

} // namespace Game

namespace Data {

class AbstractData;

struct AnyTypedValue {};

// What ids and authored enumerations share: one whole number, 0 for none, told apart by its type.
template <class T>
class TypedValue : public AnyTypedValue {
public:
    static const Engine::Type StaticType;
    static const Engine::Field reflectedFields[];
    using Self = TypedValue;

    constexpr TypedValue() = default;
    constexpr explicit TypedValue(int value) : _value(value) {}

    constexpr int Value() const { return _value; }
    constexpr bool IsValidValue() const { return _value != 0; }

    friend constexpr bool operator==(const T& a, const T& b) { return a.Value() == b.Value(); }
    friend constexpr std::strong_ordering operator<=>(const T& a, const T& b) { return a.Value() <=> b.Value(); }

private:
    std::int32_t _value = 0;
};

// The id of a configuration record. Finding the record is a question of its own: see IdExtensions.h.
template <class T>
class DataId : public TypedValue<T> {
public:
    using TypedValue<T>::TypedValue;

    // The collection in which this kind of id is looked up; none until its class is built and its asset shipped.
    static AbstractDataCollection* DataCollection();
    // True for 0 and for the id of any record in the collection.
    static bool Validate(int value);
    AbstractData* GetSource() const;
    // For tools: the records that the id may name.
    static DropdownValues GetValues() { return IdentifiersScheme::GetValues(T::StaticType); }

    std::string ToString() const { return std::to_string(this->Value()); }
};

#define DECLARE(Id, Record, Collection)                                                                                \
    struct Id : DataId<Id> {                                                                                           \
        using DataId::DataId;                                                                                          \
        using RecordType = Game::Record;                                                                               \
    };                                                                                                                 \
    extern template class TypedValue<Id>;                                                                              \
    extern template class DataId<Id>;
DATA_IDS(DECLARE)
#undef DECLARE

struct KitBundleViewTemplateId : DataId<KitBundleViewTemplateId> {
    using DataId::DataId;
    using RecordType = Game::UI::KitBundleViewTemplate;
};

// These name no records yet.
struct EventLeaderboardId : DataId<EventLeaderboardId> {
    using DataId::DataId;
};
struct PopupMessageId : DataId<PopupMessageId> {
    using DataId::DataId;
};
extern template class TypedValue<KitBundleViewTemplateId>;
extern template class DataId<KitBundleViewTemplateId>;
extern template class TypedValue<EventLeaderboardId>;
extern template class DataId<EventLeaderboardId>;
extern template class TypedValue<PopupMessageId>;
extern template class DataId<PopupMessageId>;

// A member of an enumeration that is written in an asset, the one called like the value with "Enum" behind it.
template <class T>
class EnumValue : public TypedValue<T> {
public:
    using TypedValue<T>::TypedValue;

    static AbstractEnum* Source();
    AbstractEnum* GetSource() const { return Source(); }
    static DropdownValues GetValues() { return IdentifiersScheme::GetValues(T::StaticType); }
    // True for 0 and for a member of the source.
    static bool Validate(int value);
    // "NONE" for 0; empty when the source has no such member.
    std::string GetName() const;
    std::string ToString() const;
};

#define DECLARE(Name, wireSize)                                                                                        \
    struct Name : EnumValue<Name> {                                                                                    \
        using EnumValue::EnumValue;                                                                                    \
    };                                                                                                                 \
    extern template class TypedValue<Name>;                                                                            \
    extern template class EnumValue<Name>;
DATA_ENUMS(DECLARE)
#undef DECLARE

} // namespace Data

template <class T>
    requires std::is_base_of_v<Data::AnyTypedValue, T>
struct std::hash<T> {
    std::size_t operator()(const T& value) const noexcept { return static_cast<std::size_t>(value.Value()); }
};
