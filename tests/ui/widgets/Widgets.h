#pragma once

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"

#include <gtest/gtest.h>

#include <type_traits>

// Sets a field as a template in the content would.
template <class T>
void SetField(Engine::Reflected& object, std::string_view name, const T& value) {
    const Engine::Field* field = object.GetType().FindField(name);
    ASSERT_TRUE(field) << name;
    void* place = field->In(&object);
    if constexpr (std::is_pointer_v<T>) {
        ASSERT_TRUE(field->type->holder->set(place, static_cast<Engine::Object*>(value))) << name;
    } else {
        ASSERT_EQ(field->type->size, sizeof(T)) << name;
        *static_cast<T*>(place) = value;
    }
}

// A sleeping object with the widget, which wakes when the object is activated.
template <class T>
T& MakeWidget(Engine::Component* parent = nullptr) {
    auto& object = Engine::SceneObject::Create("Widget", parent ? &parent->GetTransform() : nullptr);
    object.SetActive(false);
    object.AddComponent<Engine::RectTransform>();
    return object.AddComponent<T>();
}

template <class T>
T& Wake(T& widget) {
    static_cast<Engine::Component&>(widget).SetObjectActive(true);
    return widget;
}
