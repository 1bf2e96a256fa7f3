/*
 * Changes what a model's renderers show and puts it back later. ModelVisuals searches the
 * renderers once, keeps their materials in a second list with the same order, and restores both by
 * index. CacheDefaults therefore has to run before the first change to materials or layer.
 */
#include "core/effects/ModelVisuals.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Material.h"
#include "engine/scene/SceneObject.h"

namespace Game {

void RendererExtension::ReplaceMaterial(Engine::Renderer& renderer, Engine::Material& material,
                                        std::span<const std::string_view> keptProperties) {
    // A copy, taken before the material and the block change, because the kept properties are read
    // from it afterwards.
    const Engine::MaterialPropertyBlock old = renderer.CurrentProperties();
    renderer.sharedMaterial = &material;
    renderer.propertyBlock = material.properties;
    for (const std::string_view name : keptProperties)
        renderer.propertyBlock->TakeFrom(old, name);
}

const std::vector<Engine::Renderer*>& ModelVisuals::Renderers(const Engine::Component& model) {
    // A model without renderers is searched again on each call.
    if (_renderers.empty())
        _renderers = model.GetSceneObject().GetComponentsInChildren<Engine::Renderer>(true);
    return _renderers;
}

void ModelVisuals::CacheDefaults(const Engine::Component& model) {
    if (std::exchange(_cachedDefaultVisuals, true))
        return;
    for (const Engine::Renderer* renderer : Renderers(model))
        _defaultMaterials.push_back(renderer->sharedMaterial);
    _defaultLayer = model.GetSceneObject().GetLayer();
}

void ModelVisuals::RestoreDefaults(const Engine::Component& model) {
    for (std::size_t i = 0; i < _renderers.size(); ++i) {
        // The blocks go even if no defaults were remembered; materials and layer then stay as they
        // are.
        _renderers[i]->propertyBlock.reset();
        if (_cachedDefaultVisuals)
            _renderers[i]->sharedMaterial = _defaultMaterials[i];
    }
    if (_cachedDefaultVisuals)
        Utils::SceneObjectUtils::SetLayerRecursively(model.GetSceneObject(), _defaultLayer);
}

} // namespace Game
