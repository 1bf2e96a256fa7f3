/*
 * Places a module's model on its weapon and dresses it in the weapon's material and textures.
 * ModelVisuals finds the renderers and remembers their first look, which comes back when the model
 * returns to the pool.
 */
#include "weapons/ModuleGeometry.h"

#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(ModuleGeometry, Utils::FastBehaviour)

void ModuleGeometry::Mount(const MountData& mountData) {
    CurrentMountData = mountData;
    GetTransform().SetLocalPosition(mountData._position);
    GetTransform().SetLocalRotation(Engine::Quaternion::Euler(mountData._eulerAngles));
}

void ModuleGeometry::ApplyMaterial(Engine::Material* material, std::span<const std::string_view> keptProperties) {
    if (!material) {
        Engine::Log::Error("Module material application failed: material is NULL");
        return;
    }
    // Has to come before the first replacement, or the borrowed material would be remembered as
    // the module's own and stay on it in the pool.
    _visuals.CacheDefaults(*this);
    for (Engine::Renderer* renderer : Renderers())
        RendererExtension::ReplaceMaterial(*renderer, *material, keptProperties);
}

void ModuleGeometry::ApplyTexture(std::string_view property, Engine::Texture* texture) {
    for (Engine::Renderer* renderer : Renderers())
        renderer->OverrideTexture(property, texture);
}

} // namespace Game
