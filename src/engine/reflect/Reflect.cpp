#include "engine/reflect/Reflect.h"

#include "engine/reflect/Needed.h"
#include "engine/reflect/TypeFamily.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <unordered_map>

namespace Engine {

namespace {

// Filled before main() and constant from then on.
struct Registry {
    std::vector<const Type*> all;
    std::unordered_map<std::string_view, const Type*> byName;
    std::vector<std::pair<std::string_view, const Type* (*)(std::string_view)>> families;
};

Registry& TheRegistry() {
    static Registry registry;
    return registry;
}

// "A::First" gives "First"; a value without a name reads "(A)2".
std::string_view NameInEntry(std::string_view entry) {
    entry.remove_prefix(entry.rfind(')') + 1);
    const bool isNumber = entry.front() == '-' || (entry.front() >= '0' && entry.front() <= '9');
    return isNumber ? std::string_view() : entry.substr(entry.rfind(':') + 1);
}

// The list reads "... Values = <A::None, A::First, (A)2>]": calls with each entry until one answers true.
template <class F>
void ForEachEnumEntry(std::string_view list, F&& call) {
    std::size_t at = list.find("Values = <") + 10;
    for (int i = 0; at < list.size(); ++i) {
        const std::size_t end = std::min(list.find(',', at), list.rfind(">]"));
        const std::string_view entry = list.substr(at, end - at);
        if (call(i, NameInEntry(entry)))
            return;
        if (list[end] == '>')
            return;
        at = end + 2;
    }
}

bool IsPositive(const Type& type, const void* value) {
    if (type.kind == Kind::Float)
        return (type.size == sizeof(float) ? *static_cast<const float*>(value) : *static_cast<const double*>(value)) >
               0;
    return type.size == sizeof(std::int64_t) ? *static_cast<const std::int64_t*>(value) > 0
                                             : *static_cast<const std::int32_t*>(value) > 0;
}

} // namespace

Detail::Registration::Registration(const Type& type) {
    Registry& registry = TheRegistry();
    if (!registry.byName.emplace(type.name, &type).second) {
        std::fprintf(stderr, "Two classes are called %.*s\n", static_cast<int>(type.name.size()), type.name.data());
        std::abort();
    }
    registry.all.push_back(&type);
}

std::string DottedName(std::string_view name) {
    std::string dotted;
    for (std::size_t i = 0; i < name.size(); ++i) {
        if (name.substr(i, 2) == "::")
            dotted += '.', ++i;
        else
            dotted += name[i];
    }
    return dotted;
}

std::string Type::FullName() const {
    return DottedName(name);
}

const Field* Type::FindField(std::string_view fieldName) const {
    for (const Type* t = this; t; t = t->base)
        for (std::uint32_t i = 0; i < t->fieldCount; ++i)
            if (t->fields[i].name == fieldName)
                return t->fields + i;
    return nullptr;
}

std::string_view Type::EnumName(std::int64_t value) const {
    std::string_view found;
    ForEachEnumEntry(enumList, [&](int i, std::string_view entry) {
        if (enumFirst + i == value)
            found = entry;
        return enumFirst + i >= value;
    });
    return found;
}

std::optional<std::int64_t> Type::EnumValue(std::string_view valueName) const {
    std::optional<std::int64_t> found;
    if (valueName.empty())
        return found;
    ForEachEnumEntry(enumList, [&](int i, std::string_view entry) {
        if (entry == valueName)
            found = enumFirst + i;
        return found.has_value();
    });
    return found;
}

const Type* Type::Find(std::string_view className) {
    const Registry& registry = TheRegistry();
    if (const auto found = registry.byName.find(className); found != registry.byName.end())
        return found->second;
    for (const auto& [prefix, find] : registry.families)
        if (className.starts_with(prefix))
            return find(className);
    return nullptr;
}

TypeFamily::TypeFamily(std::string_view prefix, const Type* (*find)(std::string_view className)) {
    TheRegistry().families.emplace_back(prefix, find);
}

const std::vector<const Type*>& Type::All() {
    static const std::vector<const Type*> all = [] {
        std::vector<const Type*> types = TheRegistry().all;
        std::ranges::sort(types, {}, &Type::name);
        return types;
    }();
    return all;
}

std::string_view FindLack(const Field& field, const void* record) {
    if (!field.marks.Has(Needed))
        return {};
    const Type& type = *field.type;
    const void* value = field.In(record);
    switch (type.kind) {
    case Kind::Int:
    case Kind::Float:
        return IsPositive(type, value) ? "" : "must be more than 0";
    case Kind::String:
        return static_cast<const std::string*>(value)->empty() ? "must not be empty" : "";
    case Kind::List:
        return type.holder->count(value) == 0 ? "must not be empty" : "";
    case Kind::Reference:
    case Kind::Owned:
        return type.holder->get(value) ? "" : "is missing";
    default:
        return NamesNothing(type, value) ? "is missing" : "";
    }
}

bool NamesNothing(const Type& type, const void* value) {
    if (type.kind == Kind::Reference || type.kind == Kind::Owned)
        return !type.holder->get(value);
    return type.kind == Kind::Class && type.wireSize != 0 && *static_cast<const std::int32_t*>(value) == 0;
}

} // namespace Engine
