#pragma once

#include "core/frame/Singletons.h"
#include "engine/base/Function.h"
#include "ui/preview/RenderSceneParams.h"
#include "ui/preview/RenderScenes.h"

namespace Engine {
class Camera;
class RenderTexture;
} // namespace Engine

namespace Game::UI {

// Draws models of the game into textures for the interface, with one camera and a scene for each kind of preview. Use
// it through capture wrappers and views.
class RenderCaptureManager : public Utils::Singleton<RenderCaptureManager> {
    REFLECTED(RenderCaptureManager)

public:
    struct SceneData {
        REFLECTED_RECORD(SceneData)

        ERenderSceneType _sceneType = ERenderSceneType::None;
        RenderSceneBase* _template = nullptr;
    };
    struct TextureSize {
        int width, height;
    };
    // Takes the seconds since the request, and the texture, which is the caller's to release: null after a failure.
    using RenderCallback = Engine::Function<void(float elapsedSeconds, Engine::RenderTexture* texture)>;

    // One picture of some models. It comes once they are loaded; at once where there is no such scene.
    template <class TDisplayData>
    void RequestStaticRender(ERenderSceneType sceneType, const RenderSceneLighting* lightingOverrideTemplate,
                             const std::vector<TDisplayData>& displayData, TextureSize textureSize,
                             RenderCallback callback, UsageContext usageContext);

    struct DynamicScene {
        Engine::RenderTexture* texture = nullptr; // none where it failed
        int renderSectionIndex = 0;
    };
    // Sets models up to be drawn by RequestDynamicRender, in every frame in which the texture is to change.
    template <class TDisplayData>
    DynamicScene PrepareDynamicScene(ERenderSceneType sceneType, const RenderSceneLighting* lightingOverrideTemplate,
                                     const std::vector<TDisplayData>& displayData, TextureSize textureSize,
                                     Engine::Function<void(int)> onSceneLoadedCompletely, UsageContext usageContext,
                                     const RenderSceneParams& sceneParams);
    void RequestDynamicRender(ERenderSceneType sceneType, Engine::RenderTexture* targetTexture, int renderSectionIndex);
    bool IsAnyDynamicSceneActive() const { return _activeDynamicSceneType != ERenderSceneType::None; }

    // Those of a scene that is loaded, if they are of that class.
    template <class T>
    T* GetSceneDisplayController(ERenderSceneType sceneType) const {
        RenderSceneBase* scene = GetScene(sceneType);
        return scene ? dynamic_cast<T*>(scene->SceneDisplay()) : nullptr;
    }
    template <class T>
    T* GetSceneInteractionsController(ERenderSceneType sceneType) const {
        RenderSceneBase* scene = GetScene(sceneType);
        return scene ? dynamic_cast<T*>(scene->SceneInteractions()) : nullptr;
    }

    void HideActiveDynamicScene() { HideScene(_activeDynamicSceneType); }
    void HideScene(ERenderSceneType sceneType);
    void ClearScene(ERenderSceneType sceneType, int renderSectionIndex);
    void ClearAllScenes();
    void DestroyScene(ERenderSceneType sceneType);
    // Gives a texture back, and takes it from the caller.
    static void ReleaseRenderTexture(Engine::RenderTexture*& texture);

    // Authoring check.
    static bool ValidateSceneTemplatesData(const std::vector<SceneData>& templates, std::string& message);

    void Awake() override;
    void Update() override;

    Engine::Event<> OnScreenResized; // once it keeps its new size; pictures that were drawn once are too coarse then

private:
    RenderSceneBase* GetScene(ERenderSceneType sceneType) const;
    // Makes it if need be. Null, with an error logged, where there is none for such models.
    template <class TScene>
    TScene* LoadScene(ERenderSceneType sceneType, std::string_view failure);
    RenderSceneBase* InstantiateScene(ERenderSceneType sceneType);
    void ActivateDynamicScene(ERenderSceneType sceneType, int renderSectionIndex);
    void Render(const RenderSceneBase& scene, Engine::RenderTexture& texture);

    Engine::Camera* _captureCamera = nullptr;
    Engine::Transform* _scenesRoot = nullptr;
    std::vector<SceneData> _sceneTemplates;

    std::map<ERenderSceneType, RenderSceneBase*> _loadedScenes;
    ERenderSceneType _activeDynamicSceneType = ERenderSceneType::None; // what the camera sees
    int _activeDynamicSceneRenderSectionIndex = -1;
    Engine::Vector2 _screenSize, _drawnScreenSize; // pixels
    double _resizedAt = 0;                         // unscaled time
};

} // namespace Game::UI
