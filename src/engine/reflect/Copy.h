#pragma once

#include "engine/reflect/Reflected.h"

#include <unordered_map>

namespace Engine {

class Object;

// What each object of an original became in its copy.
class ObjectMap {
public:
    void Add(const Object* original, Object* copy) { _copies.emplace(original, copy); }
    Object* Find(const Object* original) const {
        const auto found = _copies.find(original);
        return found == _copies.end() ? nullptr : found->second;
    }

private:
    std::unordered_map<const Object*, Object*> _copies;
};

// Copies all listed fields, those of the base classes first. Owned objects are copied deeply; references stay as they
// are, or follow the map where it knows them.
void CopyFields(const Type& type, const void* from, void* to, const ObjectMap* copies = nullptr);

// The same for one value of any kind.
void CopyValue(const Type& type, const void* from, void* to, const ObjectMap* copies = nullptr);

// Compares all listed fields by value; references are equal when they name the same object.
bool EqualFields(const Type& type, const void* a, const void* b);

} // namespace Engine
