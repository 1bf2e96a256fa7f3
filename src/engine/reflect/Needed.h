#pragma once

#include "engine/reflect/Reflect.h"

namespace Engine {

// The mark of a field that nothing works without: a number above 0, a list with something in it, a text, or a reference
// or an id that is set. The content check names what lacks one.
inline constexpr Marks Needed{1u << 4};

// What is wrong with a field of the record, after its name, such as "must be more than 0"; empty when nothing is.
std::string_view FindLack(const Field& field, const void* record);

// Whether the value is a reference that isn't set, or the id of no record.
bool NamesNothing(const Type& type, const void* value);

} // namespace Engine
