#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/object/Ref.h"
#include "engine/ui/UIBehaviour.h"

#include <string_view>
#include <vector>

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomMeshUIElement;
class FadeGroup;
class LocalizationText;

// Shows how far a level has come, and lets gains and losses run through as many levels as they reach. It lies flat or
// runs around a circle.
class ProgressBar : public Engine::UIBehaviour {
    REFLECTED(ProgressBar)

public:
    // Places and changes are shares of a full bar; a change may be larger than 1.
    void Init(float startValue, bool refreshRedCircle, bool stopRoutines);
    // In so many seconds, 0 for the usual ones; it may end where the level does.
    void SetDelta(float delta, bool immediately, float time, bool stopOnMaxMin, float startDelay);
    void Stop() { StopAllRoutines(); }

    void AddSeparator(Engine::Vector2 anchoredPosition);
    void RemoveAllSeparators();
    // The glow over a gain.
    void TryToSetActivateFadeGroup(bool enabled, bool immediately);

    // Of what moves now.
    float BarProgress() const;
    float DeltaValue() const { return _deltaValue; }
    float DeltaTime() const { return _deltaTime; }

    void Awake() override;

    // A gain filled the level, a loss emptied it, a change ended.
    Engine::Event<ProgressBar&> OnBarMax, OnBarMin, OnBarFinish;

private:
    Engine::Routine Change(float delta, float time, bool stopOnMaxMin, float startDelay);
    void Finish();
    void PlaceLoss(float level);
    void StretchGlow(float scale);

    bool _isRadial = false;
    Engine::UIImage* _barImageInner = nullptr; // the level with the gain
    Engine::UIImage* _barImageOuter = nullptr; // the level before the change
    Engine::UIImage* _barImageRed = nullptr;   // the loss, back from the level's end
    CustomMeshUIElement* _barGlowFX = nullptr;
    FadeGroup* _separatorTemplate = nullptr; // marks where a gain began
    Engine::RectTransform* _rootRectTransform = nullptr;
    float _applyInnerDeltaTime = 0;
    Engine::AnimationCurve _innerDeltaTimeCurve;

    Engine::UIImage* _currentBar = nullptr;
    float _deltaValue = 0; // not shown yet
    float _deltaTime = 0;  // seconds left
    std::vector<Engine::Ref<FadeGroup>> _separators;
};

// Fills up to a button that claims what was earned.
class ProgressBarWithClaimButton : public Engine::Component {
    REFLECTED(ProgressBarWithClaimButton)

public:
    void SetData(std::string_view captionLocalizationKey, int value, int maxValue);
    void SetActive(bool enable);

private:
    LocalizationText* _claimButtonCaptionLabel = nullptr;
    Engine::SceneObject* _claimButtonDummy = nullptr;
    Engine::SceneObject* _progressBarRoot = nullptr;
    Engine::UIImage* _progressBarFill = nullptr;
    Engine::UIText* _progressBarLabel = nullptr;
};

} // namespace Game::UI
