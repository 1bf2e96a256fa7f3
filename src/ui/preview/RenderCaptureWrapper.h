#pragma once

#include "engine/base/Function.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

namespace Game::UI {

// Binds a preview to the image that shows it, and owns the texture. A screen's element makes one and keeps it.
class RenderCaptureWrapper {
public:
    RenderCaptureWrapper(const RenderCaptureWrapper&) = delete;
    virtual ~RenderCaptureWrapper();

    UI::UsageContext UsageContext() const { return _usageContext; }
    Engine::RenderTexture* Texture() const { return _renderTexture; }
    virtual void Release();

protected:
    RenderCaptureWrapper(AsynchronousRawImage* targetImage, UI::UsageContext usageContext);

    // An outline around all that the picture shows: that of the first description that has one.
    template <class TDisplayData>
    void ApplySceneOutline(const std::vector<TDisplayData>& displayData);

    Engine::Ref<AsynchronousRawImage> _asynchronousTargetImage;
    Engine::RenderTexture* _renderTexture = nullptr;

private:
    void SetOutline(Engine::Material* material);

    UI::UsageContext _usageContext;
    Engine::Material* _outline = nullptr; // from the pool
};

// One picture for each request. An answer that comes after the next request, or after Release, is not shown.
class StaticRenderCaptureWrapper final : public RenderCaptureWrapper {
public:
    using Callback = Engine::Function<void(Engine::RenderTexture*)>;

    explicit StaticRenderCaptureWrapper(AsynchronousRawImage* targetImage,
                                        UI::UsageContext usageContext = UI::UsageContext::Default)
        : RenderCaptureWrapper(targetImage, usageContext) {}
    ~StaticRenderCaptureWrapper() override { StaticRenderCaptureWrapper::Release(); }

    template <class TDisplayData>
    void RequestStaticRender(ERenderSceneType sceneType, const std::vector<TDisplayData>& displayData, int textureWidth,
                             int textureHeight, const RenderSceneLighting* lightingOverrideTemplate = nullptr,
                             Callback callback = {});
    void Release() override;

private:
    void ProcessStaticRenderResponse(float elapsedSeconds, Engine::RenderTexture* texture);

    Engine::Action<> _draw;                  // what is shown, once more when the screen has another size
    std::shared_ptr<int> _lastRenderRequest; // answers know theirs
};

// A live preview. Its owner asks for it to be drawn in every frame in which it moves.
class DynamicRenderCaptureWrapper : public RenderCaptureWrapper {
public:
    ~DynamicRenderCaptureWrapper() override { DynamicRenderCaptureWrapper::Release(); }

    bool IsScenePrepared() const { return _renderSceneType != ERenderSceneType::None; }
    bool IsEnabled() const { return _isEnabled; }
    void SetEnabled(bool value);
    void RequestDynamicRender();
    void Release() override;

    // All of its textures are there.
    Engine::Event<> OnSceneLoaded;

protected:
    using RenderCaptureWrapper::RenderCaptureWrapper;

    template <class TDisplayData>
    void Prepare(ERenderSceneType sceneType, const std::vector<TDisplayData>& displayData, int textureWidth,
                 int textureHeight, const RenderSceneLighting* lightingOverrideTemplate,
                 const RenderSceneParams& sceneParams);

    ERenderSceneType _renderSceneType = ERenderSceneType::None;

private:
    int _renderSectionIndex = -1;
    float _scenePreparationRequestTime = 0;
    bool _isEnabled = false; // it was drawn, and is seen
};

class DynamicCharactersRenderCaptureWrapper final : public DynamicRenderCaptureWrapper {
public:
    explicit DynamicCharactersRenderCaptureWrapper(AsynchronousRawImage* targetImage,
                                                   UI::UsageContext usageContext = UI::UsageContext::Default)
        : DynamicRenderCaptureWrapper(targetImage, usageContext) {}

    void PrepareDynamicScene(ERenderSceneType sceneType, const std::vector<RenderCharacterDisplayData>& displayData,
                             int textureWidth, int textureHeight, const RenderSceneParams& sceneParams = {},
                             const RenderSceneLighting* lightingOverrideTemplate = nullptr);
    // Changes what the heroes do; none before they are prepared.
    CharactersRenderSceneDisplayController* RenderSceneCharacterDisplayController() const;
};

class DynamicWeaponsRenderCaptureWrapper final : public DynamicRenderCaptureWrapper {
public:
    explicit DynamicWeaponsRenderCaptureWrapper(AsynchronousRawImage* targetImage,
                                                UI::UsageContext usageContext = UI::UsageContext::Default)
        : DynamicRenderCaptureWrapper(targetImage, usageContext) {}

    void PrepareDynamicScene(ERenderSceneType sceneType, const std::vector<RenderWeaponDisplayData>& displayData,
                             int textureWidth, int textureHeight,
                             const RenderSceneLighting* lightingOverrideTemplate = nullptr);
};

} // namespace Game::UI
