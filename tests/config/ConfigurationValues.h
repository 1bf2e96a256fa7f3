/*
 * Flattens a record into a list of its patched values, so that tests can change them one by one.
 * FindValues walks the reflected type recursively and gives each value its type, its address and a
 * readable path.
 */
#pragma once

#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"

#include <cstddef>
#include <string>
#include <vector>

// A value somewhere in a configuration, for tests that change it.
struct ConfigurationValue {
    std::size_t Count() const { return type->holder->count(value); }
    std::byte* Items() const { return static_cast<std::byte*>(type->holder->get(value)); }

    const Engine::Type* type;
    // Points into the record itself. Changing the length of a list can leave the entries of its
    // items dangling.
    void* value;
    std::string path; // "levels[2].reward"
};

// All that patches carry of a record, in a fixed order: lists, then what is in them.
inline void FindValues(const Engine::Type& type, void* value, const std::string& path,
                       std::vector<ConfigurationValue>& found) {
    using Engine::Kind;
    // A class with a wire size counts as one value and isn't taken apart.
    if (type.kind == Kind::Class && type.wireSize == 0) {
        type.ForEachField([&](const Engine::Field& field) {
            if (!field.marks.Has(Engine::NoPatch))
                FindValues(*field.type, field.In(value), path + (path.empty() ? "" : ".") + std::string(field.name),
                           found);
        });
        return;
    }
    // An empty holder yields nothing. A polymorphic one is walked by its actual type, so that
    // fields of derived classes are found.
    if (type.kind == Kind::Owned || type.kind == Kind::Optional) {
        if (void* held = type.holder->get(value))
            FindValues(type.element->IsPolymorphic() ? static_cast<Engine::Reflected*>(held)->GetType() : *type.element,
                       held, path, found);
        return;
    }
    found.push_back({&type, value, path});
    if (type.kind == Kind::List)
        for (std::size_t i = 0; i < type.holder->count(value); ++i)
            FindValues(*type.element, static_cast<std::byte*>(type.holder->get(value)) + i * type.element->size,
                       Engine::Format("{0}[{1}]", path, i), found);
}
