/*
 * Sets up a test world with a canvas that takes clicks, puts elements on it and plays the mouse.
 * Positions count from the middle of the parent or of the screen, so an element added to the root
 * at (50, 0) is hit by Press({50, 0}). Each mouse call is followed by one step of the world, in
 * which the event system can see it; a click is Press() and then Release().
 */
#pragma once

#include "engine/TestWorld.h"
#include "engine/input/Input.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Graphic.h"

#include <gtest/gtest.h>

// A screen of 1280 x 720 pixels with one canvas, a unit for each pixel.
class InterfaceFixture : public testing::Test {
protected:
    InterfaceFixture() {
        root.AddComponent<Engine::EventSystem>();
        root.AddComponent<Engine::Canvas>();
        root.AddComponent<Engine::GraphicRaycaster>();
        world.Step();
    }

    template <class T = Engine::RectTransform>
    T& Add(Engine::Vector2 position, Engine::Vector2 size, Engine::Component* parent = nullptr) {
        T& added = Engine::SceneObject::Create("Element", parent ? &parent->GetTransform() : &root.GetTransform())
                       .AddComponent<T>();
        auto& rectangle = *static_cast<Engine::Component&>(added).template GetComponent<Engine::RectTransform>();
        rectangle.SetSizeDelta(size);
        rectangle.SetAnchoredPosition(position);
        return added;
    }
    // The Graphic comes before T, so it is already on the object when T is added.
    template <class T>
    T& AddGraphic(Engine::Vector2 position, Engine::Vector2 size, Engine::Component* parent = nullptr) {
        Engine::RectTransform& rectangle = Add(position, size, parent);
        rectangle.GetSceneObject().AddComponent<Engine::Graphic>();
        return rectangle.GetSceneObject().AddComponent<T>();
    }

    // From the middle of the screen.
    void Press(Engine::Vector2 at) {
        Engine::Input::TellMouse(Middle + at);
        Engine::Input::TellMouseButton(0, true);
        world.Step();
    }
    void Release() {
        Engine::Input::TellMouseButton(0, false);
        world.Step();
    }
    void Move(Engine::Vector2 to) {
        Engine::Input::TellMouse(Middle + to);
        world.Step();
    }

    static constexpr Engine::Vector2 Middle{640, 360};

    // Has to stand before root: members are made in this order, and the canvas is created in the
    // world.
    TestWorld world;
    Engine::SceneObject& root = Engine::SceneObject::Create("Canvas");
};
