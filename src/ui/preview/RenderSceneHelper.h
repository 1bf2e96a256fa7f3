#pragma once

#include "engine/graphics/Lighting.h"
#include "engine/object/Ref.h"

#include <span>
#include <string>

namespace Engine {
class RenderTexture;
}

namespace Game::UI {

// Previews are shown and hidden by two layers: the capture camera sees the active one, the game's cameras neither.
class RenderSceneHelper {
public:
    static constexpr int ActiveLayer = 28;   // MeshToUIRendererActive
    static constexpr int InactiveLayer = 29; // MeshToUIRendererInactive
    static constexpr std::uint32_t ActiveLayerMask = 1u << ActiveLayer;

    // The text gets a line for each object that is gone.
    static void SetLayer(std::span<const Engine::Ref<Engine::SceneObject>> objects, int layer, std::string& errorText);
    // Every object below the root, itself first; inactive ones only when asked for.
    static std::vector<Engine::Ref<Engine::SceneObject>> CollectObjects(const Engine::SceneObject& root,
                                                                        bool includeInactive);
    static void UpdateLightsLayerAffection(std::span<Engine::Light* const> lights, std::uint32_t layerMask);
};

} // namespace Game::UI
