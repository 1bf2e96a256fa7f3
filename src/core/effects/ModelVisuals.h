#pragma once

#include <span>
#include <string_view>
#include <vector>

namespace Engine {
class Component;
class Material;
class Renderer;
class SceneObject;
} // namespace Engine

namespace Game {

class RendererExtension {
public:
    // The renderer shows the material from now on. Of what it showed before, the named properties stay, where the
    // material has them too.
    static void ReplaceMaterial(Engine::Renderer& renderer, Engine::Material& material,
                                std::span<const std::string_view> keptProperties);
};

// The renderers of a model that is used again and again, and what they showed before anybody changed them.
class ModelVisuals {
public:
    // Those at and below the model as it is first asked for; also inactive ones.
    const std::vector<Engine::Renderer*>& Renderers(const Engine::Component& model);
    // Remembers materials and layer, the first time only.
    void CacheDefaults(const Engine::Component& model);
    void RestoreDefaults(const Engine::Component& model);

private:
    std::vector<Engine::Renderer*> _renderers;
    bool _cachedDefaultVisuals = false;
    std::vector<Engine::Material*> _defaultMaterials; // by renderer
    int _defaultLayer = 0;
};

} // namespace Game
