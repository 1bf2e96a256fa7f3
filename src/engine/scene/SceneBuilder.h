#pragma once

#include "engine/scene/SceneObject.h"

#include <string_view>

namespace Engine {

class Scene;

// Puts trees of scene objects together while they sleep. What is built here belongs to nobody until it is woken, kept
// as a template or deleted.
struct SceneBuilder {
    static SceneObject& New(std::string_view name, Transform* parent = nullptr);
    static SceneObject& Copy(const SceneObject& original, Transform* parent = nullptr);
    static void SetSwitches(SceneObject& object, int layer, bool active);

    // The tree becomes a part of the scene, below the parent if there is one, and wakes if these are active.
    static void Wake(SceneObject& root, Scene& scene, Transform* parent = nullptr);

    // Gives up a tree that was never woken.
    static void Discard(SceneObject& root) { delete &root; }
};

} // namespace Engine
