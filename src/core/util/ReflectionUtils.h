#pragma once

#include "core/util/ReflectionPath.h"
#include "engine/reflect/Reflect.h"

#include <vector>

namespace Utils::Reflection {

// A value of any kind where it lies.
struct FieldValue {
    const Engine::Type* type = nullptr;
    void* value = nullptr;

    // None when the value is of another type.
    template <class T>
    T* As() const {
        return type == Engine::TypeOf<T>::value ? static_cast<T*>(value) : nullptr;
    }
};

// Finds, reads and writes fields by path, with the field lists of the declared types. Optional and owned values are
// passed through to what they hold. Mistakes in a path are thrown as std::invalid_argument, before anything is changed.
class ReflectionUtils {
public:
    // Every path that a type offers, each before the paths below it. Throws std::logic_error for a type that contains
    // itself.
    static std::vector<ReflectionPath> CollectFieldsPaths(const Engine::Type& type);

    // None when a name is unknown.
    static const Engine::Field* GetField(const Engine::Type& type, const ReflectionPath& fieldsPath);

    template <class TInstance>
    static FieldValue GetFieldValue(TInstance& instance, const ReflectionPath& fieldsPath) {
        return Find({Engine::TypeOf<TInstance>::value, &instance}, fieldsPath);
    }

    template <class TInstance>
    static void SetFieldValue(TInstance& instance, const ReflectionPath& fieldsPath, const FieldValue& value) {
        Assign(GetFieldValue(instance, fieldsPath), value);
    }
    // For an instance whose type is only known at run time.
    static FieldValue GetFieldValue(FieldValue instance, const ReflectionPath& fieldsPath) {
        return Find(instance, fieldsPath);
    }

    template <class TInstance, class T>
    static void SetFieldValue(TInstance& instance, const ReflectionPath& fieldsPath, T value) {
        SetFieldValue(instance, fieldsPath, FieldValue{Engine::TypeOf<T>::value, &value});
    }

private:
    static constexpr int _searchDepthLimit = 10;

    static void CollectBelow(const Engine::Type& type, std::vector<std::string>& names,
                             std::vector<ReflectionPath>& paths);
    static FieldValue Find(FieldValue from, const ReflectionPath& fieldsPath);
    static void Assign(const FieldValue& field, const FieldValue& value);
};

} // namespace Utils::Reflection
