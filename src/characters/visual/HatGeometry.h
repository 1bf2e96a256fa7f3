#pragma once

#include "core/assets/AssetReferenceWrapper.h"
#include "core/frame/FastBehaviour.h"

#include <vector>

namespace Engine {
class Renderer;
}

namespace Game {

// The model of a hat on a character's head. Its texture comes later than the rest.
class HatGeometry : public Utils::FastBehaviour {
    REFLECTED(HatGeometry)

public:
    bool LoadingInProgress() const { return _isMainTextureLoading; }
    const std::vector<Engine::Renderer*>& Renderers() const { return _renderers; }
    void TryDispatchTexturesLoadedEvent();
    // Once the bones stand where they stay: the hair comes out from under the hat.
    void OnAnimatorOptimized();

    void Awake() override;
    void Start() override;
    void OnDestroy() override;

    // Whenever nothing is left to load, also after a failure.
    Engine::Event<> OnTexturesLoaded;

private:
    void OnReferenceSet(const Engine::AssetReference& reference);
    void OnLoaded(const Engine::AssetReference& reference, ResourceLoadingResult result, Engine::Texture* texture);

    Engine::AssetReference _mainTexture;
    Engine::SceneObject* _hairTemplate = nullptr;
    std::vector<Engine::Renderer*> _renderers;
    Addressables::AssetReferenceWrapper::Pointer _arwMainTexture;
    bool _isMainTextureLoading = false;
};

} // namespace Game
