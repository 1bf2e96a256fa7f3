#pragma once

#include "core/assets/DisplayTargets.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"

namespace Engine {
class CanvasGroup;
}

namespace Game::UI {

// Shows and hides its object with a short fade of everything below it.
class CustomCanvasGroup : public Engine::Component, public Addressables::ICanvasGroup {
    REFLECTED(CustomCanvasGroup)

public:
    void SetActive(bool enabled, bool immediately, bool check) override;
    // Happens by itself, before the first change at the latest.
    void Init();
    // Lets touches through or not, if the group is to care for that.
    void TryModifyRaycast(bool blocks);

    bool Enabled() const { return _enabled; }
    bool IsBusy() const override { return _isBusy; }
    float FadeTime() const { return _fadeTime; }
    bool ModifyRaycast() const { return _modifyRaycast; }
    bool BlocksRaycasts();
    void SetBlocksRaycasts(bool blocks);
    float Alpha();

    void Awake() override { Init(); }
    void OnDisable() override;
    void OnApplicationQuit() override { _isApplicationQuitting = true; }

    // After the fade, or at once when there is none.
    Engine::Event<> OnShown, OnHide;

private:
    Engine::Routine Fade(bool isShowing);
    void Finish();

    bool _enabledAtAwake = false;
    float _minValue = 0, _maxValue = 1; // opacity while hidden and while shown
    float _fadeTime = 0.1f;             // seconds, whatever the time scale
    float _enableDelay = 0, _disableDelay = 0;
    bool _ignoreParentGroups = false;
    bool _modifyRaycast = false;

    Engine::CanvasGroup* _group = nullptr;
    bool _enabled = false;
    bool _isBusy = false;
    bool _isInited = false;
    bool _isApplicationQuitting = false;
    Engine::RoutineHandle _fadeRoutine;
};

} // namespace Game::UI
