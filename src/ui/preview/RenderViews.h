#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"
#include "ui/preview/RenderCaptureWrapper.h"

namespace Game {

class HeroData;
class WeaponData;

namespace UI {

class RenderSceneInteractionsCharacterRotate;
class TouchInputRegion;

// Shows models in an image that is as large as their picture.
class RenderViewBase : public Utils::FastBehaviour {
    REFLECTED(RenderViewBase)

public:
    UI::UsageContext UsageContext() const { return _usageContext; }
    // Before the first picture: later it can't change.
    void SetUsageContext(UI::UsageContext value);
    AsynchronousRawImage* View() const;

    template <class TDisplayData>
    void Prepare(ERenderSceneType sceneType, const TDisplayData& displayData,
                 const RenderSceneLighting* lightingOverrideTemplate = nullptr) {
        Prepare(sceneType, std::vector{displayData}, lightingOverrideTemplate);
    }
    // Each view shows some of these.
    virtual void Prepare(ERenderSceneType sceneType, const std::vector<RenderCharacterDisplayData>& characters,
                         const RenderSceneLighting* lightingOverrideTemplate = nullptr);
    virtual void Prepare(ERenderSceneType sceneType, const std::vector<RenderWeaponDisplayData>& weapons,
                         const RenderSceneLighting* lightingOverrideTemplate = nullptr);
    virtual void Prepare(ERenderSceneType sceneType, const std::vector<RenderHatDisplayData>& hats,
                         const RenderSceneLighting* lightingOverrideTemplate = nullptr);
    virtual void Prepare(ERenderSceneType sceneType, const std::vector<RenderModuleDisplayData>& modules,
                         const RenderSceneLighting* lightingOverrideTemplate = nullptr);
    virtual void Release() {}

protected:
    RenderViewBase() = default;

    // What a live scene was made for. The same once more leaves it as it is: heroes go on with what they do.
    template <class TDisplayData>
    struct Shown {
        bool operator==(const Shown&) const = default;

        ERenderSceneType sceneType = ERenderSceneType::None;
        std::vector<TDisplayData> displayData;
        const RenderSceneLighting* lighting = nullptr;
        int width = 0, height = 0;
    };

    virtual const RenderCaptureWrapper* Wrapper() const { return nullptr; }
    int Width() const;
    int Height() const;

private:
    void RefuseToPrepare(std::string_view displayData) const;

    UI::UsageContext _usageContext = UI::UsageContext::Default;
    mutable AsynchronousRawImage* _view = nullptr; // the one of its own object when not set
};

// A still picture of anything.
class StaticRenderView final : public RenderViewBase {
    REFLECTED(StaticRenderView)

public:
    using RenderViewBase::Prepare;
    void Prepare(ERenderSceneType sceneType, const std::vector<RenderCharacterDisplayData>& characters,
                 const RenderSceneLighting* lightingOverrideTemplate) override {
        Request(sceneType, characters, lightingOverrideTemplate);
    }
    void Prepare(ERenderSceneType sceneType, const std::vector<RenderWeaponDisplayData>& weapons,
                 const RenderSceneLighting* lightingOverrideTemplate) override {
        Request(sceneType, weapons, lightingOverrideTemplate);
    }
    void Prepare(ERenderSceneType sceneType, const std::vector<RenderHatDisplayData>& hats,
                 const RenderSceneLighting* lightingOverrideTemplate) override {
        Request(sceneType, hats, lightingOverrideTemplate);
    }
    void Prepare(ERenderSceneType sceneType, const std::vector<RenderModuleDisplayData>& modules,
                 const RenderSceneLighting* lightingOverrideTemplate) override {
        Request(sceneType, modules, lightingOverrideTemplate);
    }
    void Release() override;

protected:
    const RenderCaptureWrapper* Wrapper() const override { return _staticRenderCaptureWrapper.get(); }

private:
    template <class TDisplayData>
    void Request(ERenderSceneType sceneType, const std::vector<TDisplayData>& displayData,
                 const RenderSceneLighting* lightingOverrideTemplate);

    std::unique_ptr<StaticRenderCaptureWrapper> _staticRenderCaptureWrapper;
};

// Heroes: a still picture, or live ones, as the scene is. Where there is a region for it the player can turn the live
// ones.
class CharactersRenderView : public RenderViewBase {
    REFLECTED(CharactersRenderView)

public:
    using RenderViewBase::Prepare;
    void Prepare(ERenderSceneType sceneType, const std::vector<RenderCharacterDisplayData>& characters,
                 const RenderSceneLighting* lightingOverrideTemplate) override;
    void Release() override;

    // Has the live hero play another animation; null while there is none.
    CharactersRenderSceneDisplayController* DisplayController() const;

    void Awake() override { AddEvent(EventType::OnUpdate); }
    void OnUpdateEvent() override;

protected:
    const RenderCaptureWrapper* Wrapper() const override;

private:
    TouchInputRegion* _touchInputRegion = nullptr;
    std::unique_ptr<StaticRenderCaptureWrapper> _staticRenderCaptureWrapper;
    std::unique_ptr<DynamicCharactersRenderCaptureWrapper> _dynamicRenderCaptureWrapper;
    Engine::Ref<RenderSceneInteractionsCharacterRotate> _rotation;
    bool _isSceneDynamic = false;
    Shown<RenderCharacterDisplayData> _shown;
};

// Weapons. They are drawn once, or in every frame if one of them has a skin that moves.
class WeaponsRenderView : public RenderViewBase {
    REFLECTED(WeaponsRenderView)

public:
    using RenderViewBase::Prepare;
    void Prepare(ERenderSceneType sceneType, const std::vector<RenderWeaponDisplayData>& weapons,
                 const RenderSceneLighting* lightingOverrideTemplate) override;
    void Release() override;

    void Awake() override { AddEvent(EventType::OnUpdate); }
    void OnUpdateEvent() override;

    Engine::Event<> OnWeaponsRenderSceneLoaded;

protected:
    const RenderCaptureWrapper* Wrapper() const override { return _renderCaptureWrapper.get(); }

private:
    void ProcessWeaponsRenderSceneLoaded();

    std::unique_ptr<DynamicWeaponsRenderCaptureWrapper> _renderCaptureWrapper;
    bool _isAnySkinAnimated = false;
    Shown<RenderWeaponDisplayData> _shown;
};

} // namespace UI
} // namespace Game
