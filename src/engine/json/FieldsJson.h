#pragma once

#include "engine/json/Json.h"
#include "engine/reflect/Reflect.h"

namespace Engine {

// A record's listed fields as an object, those of the base classes first; enumerations as numbers. References to other
// objects are null: they mean nothing outside this run.
Json ToJson(const Type& type, const void* value, std::string (*nameOf)(std::string_view fieldName) = nullptr);

// Reads back what ToJson wrote, perhaps in an earlier version: fields that are missing or of another form keep their
// values, unknown ones are passed over, however deep they stand.
void FromJson(const Json& json, const Type& type, void* value);

template <class T>
Json ToJson(const T& value, std::string (*nameOf)(std::string_view fieldName) = nullptr) {
    return ToJson(*TypeOf<T>::value, &value, nameOf);
}

template <class T>
void FromJson(const Json& json, T& value) {
    FromJson(json, *TypeOf<T>::value, &value);
}

} // namespace Engine
