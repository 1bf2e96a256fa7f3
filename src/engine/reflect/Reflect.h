#pragma once

#include "engine/reflect/Reflected.h"

#include <cstddef>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

namespace Engine {

class Object;
template <class T>
class Ref;

enum class Kind : std::uint8_t {
    Bool,
    Int,       // signed, by size
    UInt,      // unsigned, by size
    Float,     // 4 or 8 bytes
    String,    // std::string
    Enum,      // element is its integer type
    List,      // std::vector of element
    Optional,  // std::optional of element
    Owned,     // std::unique_ptr to element, or to a class derived from it
    Reference, // a pointer or Ref to an engine object of class element, or of one derived from it
    Class,     // a class or record with fields
};

// What a field's type cannot say. Marks combine with |.
struct Marks {
    std::uint32_t bits = 0;
    // When given: the field is there only if this holds for the record.
    bool (*when)(const void* record) = nullptr;
    // Data patches carry a class's fields by ascending place, those of one place in their declared order.
    int patchPlace = 0;

    constexpr bool Has(Marks mark) const { return (bits & mark.bits) == mark.bits; }
    friend constexpr Marks operator|(Marks a, Marks b) {
        return {a.bits | b.bits, a.when ? a.when : b.when, a.patchPlace ? a.patchPlace : b.patchPlace};
    }
};

constexpr Marks PatchPlace(int place) {
    return {.patchPlace = place};
}
inline constexpr Marks NoPatch{1u << 0};   // left out of data patches
inline constexpr Marks NoContent{1u << 1}; // run-time state, never written in content files
// For a list of classes or references, not of values such as vectors: patches say of each element whether it is there.
inline constexpr Marks AsList{1u << 2};
// Bits 8 to 31 belong to the formats that use the lists (the meta protocol's forms and others).

struct Field {
    std::string_view name = {};
    const Type* type = nullptr;
    std::uint32_t offset = 0;
    Marks marks = {};

    void* In(void* record) const { return static_cast<std::byte*>(record) + offset; }
    const void* In(const void* record) const { return static_cast<const std::byte*>(record) + offset; }
};

// How to handle a list, an optional, an owned object or a reference without knowing its C++ type.
struct HolderCalls {
    std::size_t (*count)(const void*) = nullptr;   // List; 0 or 1 for the others
    void* (*resize)(void*, std::size_t) = nullptr; // List, Optional: new elements are fresh; gives the first one
    void* (*append)(void*) = nullptr;              // List: gives the fresh element at the new end
    void* (*get)(const void*) = nullptr;           // first element, the owned object, or the Object referred to
    // Owned takes over an object made by create of element or a derived class; Reference takes an Object. False, with
    // nothing changed, when the object is of another class.
    bool (*set)(void*, void*) = nullptr;
    // List, Owned: hands over what it holds, at the same place in memory, and is left with nothing.
    std::shared_ptr<void> (*take)(void*) = nullptr;
};

// The description of one C++ type: constant data, made once, read by everything that handles fields in general.
struct Type {
    std::string_view name = {}; // with namespaces: "Game::HeroData"
    Kind kind = Kind::Class;
    std::uint8_t wireSize = 0; // bytes on the meta protocol's wire where these differ from size
    std::uint32_t size = 0;
    const Type* element = nullptr;
    const HolderCalls* holder = nullptr;
    // Class
    const Type* base = nullptr;
    const Field* fields = nullptr;
    std::uint32_t fieldCount = 0;
    void* (*create)() = nullptr; // none for abstract classes
    void (*destroy)(void*) = nullptr;
    void (*afterRead)(void*) = nullptr;                  // the class's own AfterFieldsRead()
    bool (*readText)(void*, std::string_view) = nullptr; // the class's ReadText(), for its short form in content files
    const std::type_info* info = nullptr;
    bool polymorphic = false;
    // Enum
    std::string_view enumList = {};
    int enumFirst = 0;

    std::string_view SimpleName() const { return name.substr(name.rfind(':') + 1); }
    std::string FullName() const; // "Game.HeroData", as log lines and object names show it

    bool IsA(const Type& other) const {
        for (const Type* t = this; t; t = t->base)
            if (t == &other)
                return true;
        return false;
    }

    // Objects of the class know their own class, and may be of a derived one.
    bool IsPolymorphic() const { return polymorphic; }

    // False for an object of a class without a list of its own, which answers with its base class's.
    bool Describes(const Reflected& object) const { return info && *info == typeid(object); }

    // By name, own fields before inherited ones.
    const Field* FindField(std::string_view fieldName) const;

    // Calls with every field, those of the base classes first.
    template <class F>
    void ForEachField(F&& call) const {
        if (base)
            base->ForEachField(call);
        for (std::uint32_t i = 0; i < fieldCount; ++i)
            call(fields[i]);
    }

    // Enum: the name of a value, empty when it has none; the value of a name.
    std::string_view EnumName(std::int64_t value) const;
    std::optional<std::int64_t> EnumValue(std::string_view valueName) const;

    // Every class with a field list, by its full name with "::" between the parts.
    static const Type* Find(std::string_view className);
    static const std::vector<const Type*>& All(); // by name
};

namespace Detail {

template <class T>
constexpr std::string_view RawName() {
    return __PRETTY_FUNCTION__;
}

template <class E, E... Values>
constexpr std::string_view RawEnumList() {
    return __PRETTY_FUNCTION__;
}

template <class E, int First, int... I>
constexpr std::string_view EnumListOf(std::integer_sequence<int, I...>) {
    return RawEnumList<E, static_cast<E>(First + I)...>();
}

} // namespace Detail

// The full C++ name of a class, enumeration or template instance.
template <class T>
constexpr std::string_view NameOf() {
    constexpr std::string_view raw = Detail::RawName<T>();
    constexpr std::size_t start = raw.find("T = ") + 4;
    return raw.substr(start, raw.rfind(']') - start);
}

// The same with "." between the parts, as object names and log lines show it.
std::string DottedName(std::string_view name);

template <class T>
struct TypeOf {
    static constexpr const Type* value = &T::StaticType;
};

template <class T>
    requires std::is_arithmetic_v<T>
struct TypeOf<T> {
    static constexpr Type t{.name = NameOf<T>(),
                            .kind = std::is_same_v<T, bool>       ? Kind::Bool
                                    : std::is_floating_point_v<T> ? Kind::Float
                                    : std::is_signed_v<T>         ? Kind::Int
                                                                  : Kind::UInt,
                            .size = sizeof(T)};
    static constexpr const Type* value = &t;
};

template <class E>
    requires std::is_enum_v<E>
struct TypeOf<E> {
    static constexpr int first = std::is_signed_v<std::underlying_type_t<E>> ? -1 : 0;
    static constexpr Type t{.name = NameOf<E>(),
                            .kind = Kind::Enum,
                            .size = sizeof(E),
                            .element = TypeOf<std::underlying_type_t<E>>::value,
                            .enumList = Detail::EnumListOf<E, first>(std::make_integer_sequence<int, EnumReach<E>>()),
                            .enumFirst = first};
    static constexpr const Type* value = &t;
};

template <>
struct TypeOf<std::string> {
    static constexpr Type t{.name = "string", .kind = Kind::String, .size = sizeof(std::string)};
    static constexpr const Type* value = &t;
};

template <class T>
struct TypeOf<std::vector<T>> {
    static_assert(!std::is_same_v<T, bool>, "a list of flags is a std::vector<std::uint8_t>");
    using V = std::vector<T>;
    static constexpr HolderCalls calls{
        .count = [](const void* v) { return static_cast<const V*>(v)->size(); },
        .resize = [](void* v, std::size_t n) -> void* {
            V& list = *static_cast<V*>(v);
            list.clear();
            list.resize(n);
            return list.data();
        },
        .append = [](void* v) -> void* { return &static_cast<V*>(v)->emplace_back(); },
        .get = [](const void* v) -> void* { return const_cast<T*>(static_cast<const V*>(v)->data()); },
        .take = [](void* v) -> std::shared_ptr<void> {
            return std::make_shared<V>(std::exchange(*static_cast<V*>(v), V()));
        }};
    static constexpr Type t{
        .name = "list", .kind = Kind::List, .size = sizeof(V), .element = TypeOf<T>::value, .holder = &calls};
    static constexpr const Type* value = &t;
};

template <class T>
struct TypeOf<std::optional<T>> {
    using O = std::optional<T>;
    static constexpr HolderCalls calls{
        .count = [](const void* o) -> std::size_t { return static_cast<const O*>(o)->has_value(); },
        .resize = [](void* o, std::size_t n) -> void* {
            O& optional = *static_cast<O*>(o);
            optional.reset();
            // Without the T() this fails for a record nested in the class that holds the optional.
            return n == 0 ? nullptr : &optional.emplace(T());
        },
        .get = [](const void* o) -> void* {
            const O& optional = *static_cast<const O*>(o);
            return optional ? const_cast<T*>(&*optional) : nullptr;
        }};
    static constexpr Type t{
        .name = "optional", .kind = Kind::Optional, .size = sizeof(O), .element = TypeOf<T>::value, .holder = &calls};
    static constexpr const Type* value = &t;
};

template <class T>
struct TypeOf<std::unique_ptr<T>> {
    using P = std::unique_ptr<T>;
    static constexpr HolderCalls calls{
        .count = [](const void* p) -> std::size_t { return *static_cast<const P*>(p) != nullptr; },
        .get = [](const void* p) -> void* { return static_cast<const P*>(p)->get(); },
        .set =
            [](void* p, void* made) {
                if constexpr (std::is_base_of_v<Reflected, T>)
                    if (made && !static_cast<Reflected*>(made)->GetType().IsA(T::StaticType))
                        return false;
                static_cast<P*>(p)->reset(static_cast<T*>(made));
                return true;
            },
        .take = [](void* p) -> std::shared_ptr<void> {
            return std::move(*static_cast<P*>(p));
        }};
    static constexpr Type t{
        .name = "owned", .kind = Kind::Owned, .size = sizeof(P), .element = TypeOf<T>::value, .holder = &calls};
    static constexpr const Type* value = &t;
};

namespace Detail {

// Holder is T* or Ref<T>. An interface is referred to through the object that implements it.
template <class T, class Holder>
struct ReferenceType {
    static T* Plain(const Holder& holder) {
        if constexpr (std::is_pointer_v<Holder>)
            return holder;
        else
            return holder.Get();
    }
    static constexpr HolderCalls calls{
        .count = [](const void* p) -> std::size_t { return Plain(*static_cast<const Holder*>(p)) != nullptr; },
        .get = [](const void* p) -> void* {
            return const_cast<Object*>(dynamic_cast<const Object*>(Plain(*static_cast<const Holder*>(p))));
        },
        .set =
            [](void* p, void* object) {
                T* typed = object ? dynamic_cast<T*>(static_cast<Object*>(object)) : nullptr;
                if (object && !typed)
                    return false;
                *static_cast<Holder*>(p) = typed;
                return true;
            }};
    static constexpr const Type* Pointee() {
        if constexpr (requires { &T::StaticType; })
            return &T::StaticType;
        else
            return nullptr;
    }
    static constexpr Type t{
        .name = NameOf<T>(), .kind = Kind::Reference, .size = sizeof(Holder), .element = Pointee(), .holder = &calls};
};

} // namespace Detail

template <class T>
struct TypeOf<T*> {
    static constexpr const Type* value = &Detail::ReferenceType<T, T*>::t;
};

template <class T>
struct TypeOf<Ref<T>> {
    static constexpr const Type* value = &Detail::ReferenceType<T, Ref<T>>::t;
};

template <>
struct TypeOf<Reflected> {
    static constexpr const Type* value = nullptr;
};

// Stands for the base of a record without one.
struct NoBase {};
template <>
struct TypeOf<NoBase> {
    static constexpr const Type* value = nullptr;
};

// The name of an enumeration's value as the source has it; empty for a value without a name.
template <class E>
    requires std::is_enum_v<E>
std::string_view EnumName(E value) {
    return TypeOf<E>::value->EnumName(static_cast<std::int64_t>(value));
}

namespace Detail {

struct Registration {
    explicit Registration(const Type& type);
};

template <class C>
constexpr auto CreateCall() -> void* (*)() {
    // std::is_default_constructible remembers a "no" it gave while the class around C wasn't complete.
    if constexpr (std::is_abstract_v<C> || !requires { C(); })
        return nullptr;
    else if constexpr (std::is_base_of_v<Reflected, C>)
        return [] {
            return static_cast<void*>(static_cast<Reflected*>(new C));
        };
    else
        return [] {
            return static_cast<void*>(new C);
        };
}

template <class C>
constexpr auto AfterReadCall() -> void (*)(void*) {
    if constexpr (requires { static_cast<void (C::*)()>(&C::AfterFieldsRead); }) {
        // An inherited one runs with the base class's fields.
        if constexpr (std::is_same_v<decltype(&C::AfterFieldsRead), void (C::*)()>)
            return [](void* c) {
                static_cast<C*>(c)->AfterFieldsRead();
            };
    }
    return nullptr;
}

template <class C>
constexpr auto ReadTextCall() -> bool (*)(void*, std::string_view) {
    if constexpr (requires(C& c, std::string_view text) { c.ReadText(text); })
        return [](void* c, std::string_view text) {
            return static_cast<C*>(c)->ReadText(text);
        };
    return nullptr;
}

template <class C, class Base>
constexpr Type ClassType(const Field* fields, std::size_t count) {
    return {.name = NameOf<C>(),
            .kind = Kind::Class,
            .size = sizeof(C),
            .base = TypeOf<Base>::value,
            .fields = fields,
            .fieldCount = static_cast<std::uint32_t>(count),
            .create = CreateCall<C>(),
            .destroy = [](void* c) { delete static_cast<C*>(c); },
            .afterRead = AfterReadCall<C>(),
            .readText = ReadTextCall<C>(),
            .info = &typeid(C),
            .polymorphic = std::is_base_of_v<Reflected, C>};
}

} // namespace Detail
} // namespace Engine

// Lists a class's own fields in their declared order:
//     REFLECT(HeroData, Data::AbstractData, FIELD(level), FIELD(items, AsList), FIELD(cache, NoPatch))
// The base is the nearest class with a list of its own: Engine::NoBase for records, Engine::Reflected for the first
// class of a plain polymorphic family.
#define REFLECT(C, Base, ...)                                                                                          \
    const ::Engine::Field C::reflectedFields[] = {__VA_ARGS__ __VA_OPT__(, )::Engine::Field{}};                        \
    constinit const ::Engine::Type C::StaticType =                                                                     \
        ::Engine::Detail::ClassType<C, Base>(C::reflectedFields, std::size(C::reflectedFields) - 1);                   \
    static const ::Engine::Detail::Registration REFLECT_JOIN(registration, __COUNTER__){C::StaticType};

#define FIELD(member, ...)                                                                                             \
    ::Engine::Field {                                                                                                  \
        #member, ::Engine::TypeOf<decltype(Self::member)>::value, offsetof(Self, member), ::Engine::Marks {}           \
        __VA_OPT__(|) __VA_ARGS__                                                                                      \
    }

#define REFLECT_JOIN(a, b) REFLECT_JOIN2(a, b)
#define REFLECT_JOIN2(a, b) a##b
