/*
 * Handles preview objects and lights in bulk; CollectObjects gathers the kind of references that
 * SetLayer takes, so one list can serve repeated layer switches.
 */
#include "ui/preview/RenderSceneHelper.h"

#include "engine/base/Format.h"

namespace Game::UI {

using ObjectRef = Engine::Ref<Engine::SceneObject>;

void RenderSceneHelper::SetLayer(std::span<const ObjectRef> objects, int layer, std::string& errorText) {
    for (std::size_t i = 0; i < objects.size(); ++i) {
        // An empty reference doesn't stop the loop: it adds its index to the text, which keeps
        // what it already held, and the others still change layer.
        if (objects[i])
            objects[i]->SetLayer(layer);
        else
            errorText += Engine::Format("\n object at [{0}] is NULL", i);
    }
}

std::vector<ObjectRef> RenderSceneHelper::CollectObjects(const Engine::SceneObject& root, bool includeInactive) {
    std::vector<ObjectRef> objects;
    for (const Engine::Transform* transform : root.GetComponentsInChildren<Engine::Transform>(includeInactive))
        objects.push_back(&transform->GetSceneObject());
    return objects;
}

void RenderSceneHelper::UpdateLightsLayerAffection(std::span<Engine::Light* const> lights, std::uint32_t layerMask) {
    for (Engine::Light* light : lights)
        light->cullingMask = layerMask;
}

} // namespace Game::UI
