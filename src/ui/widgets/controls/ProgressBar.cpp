/*
 * Shows gains and losses on a bar whose level may run over into the next one or under into the one
 * before. SetDelta applies a change at once or starts the Change routine, and both carry on with
 * the rest after a full or empty bar. A gain reads and moves the inner image; a loss reads and
 * moves the outer one, empties the inner and marks the lost part in red. Init sets inner and outer
 * to the same level. Only the routine raises the events.
 */
#include "ui/widgets/controls/ProgressBar.h"

#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/images/CustomMeshUIElement.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

using Engine::Quaternion;
using Engine::UIImage;

REFLECT(ProgressBar, Engine::UIBehaviour, FIELD(_isRadial), FIELD(_barImageInner), FIELD(_barImageOuter),
        FIELD(_barImageRed), FIELD(_barGlowFX, Engine::MayBeMissing), FIELD(_separatorTemplate, Engine::MayBeMissing),
        FIELD(_rootRectTransform), FIELD(_applyInnerDeltaTime), FIELD(_innerDeltaTimeCurve))
REFLECT(ProgressBarWithClaimButton, Engine::Component, FIELD(_claimButtonCaptionLabel), FIELD(_claimButtonDummy),
        FIELD(_progressBarRoot), FIELD(_progressBarFill), FIELD(_progressBarLabel))

namespace {

// So near to the end of a level counts as there.
constexpr float Tolerance = 0.0001f;

} // namespace

void ProgressBar::Awake() {
    if (_barGlowFX)
        _barGlowFX->SetEnabled(false);
}

float ProgressBar::BarProgress() const {
    return _currentBar ? _currentBar->FillAmount() : 0;
}

void ProgressBar::Init(float startValue, bool refreshRedCircle, bool stopRoutines) {
    if (stopRoutines)
        StopAllRoutines();
    RemoveAllSeparators();
    _barImageInner->SetFillAmount(startValue);
    _barImageOuter->SetFillAmount(startValue);
    if (refreshRedCircle) {
        _barImageRed->SetFillAmount(0);
        PlaceLoss(startValue);
    }
    if (_barGlowFX) {
        StretchGlow(0);
        _barGlowFX->SetEnabled(false);
    }
}

void ProgressBar::PlaceLoss(float level) {
    Engine::RectTransform& loss = _barImageRed->GetRectTransform();
    // The red part starts at the old level: a radial one is turned by -90 degrees for a level of
    // 0.25. A straight one is turned half round to fill backwards, and at 0.75 of a width of 400
    // it is moved by -100.
    loss.GetTransform().SetLocalRotation(Quaternion::Euler(0, 0, _isRadial ? -360 * level : 180));
    if (!_isRadial)
        loss.SetAnchoredPosition({-_rootRectTransform->Size().x * (1 - level), 0});
}

void ProgressBar::StretchGlow(float scale) {
    if (!_barGlowFX)
        return;
    Engine::Transform& glow = _barGlowFX->GetTransform();
    glow.SetLocalScale({scale, glow.LocalScale().y, 1});
}

void ProgressBar::TryToSetActivateFadeGroup(bool isOn, bool immediately) {
    if (!_barGlowFX)
        return;
    constexpr float fadeTime = 0.2f;
    // Starts from the present value, so an interrupted fade goes on without a jump.
    const float from = _barGlowFX->MatFloatValue1(), to = isOn ? 2 : 0;
    // Stays enabled while it fades out, or the fade would not be seen.
    _barGlowFX->SetEnabled(!immediately || isOn);
    if (immediately)
        _barGlowFX->SetMatFloatValue1(to);
    else
        StartRoutine(Tween(fadeTime, TweenClock::Scaled, [this, from, to](float share) {
            _barGlowFX->SetMatFloatValue1(Engine::Mathf::Lerp(from, to, share));
        }));
}

void ProgressBar::AddSeparator(Engine::Vector2 anchoredPosition) {
    if (!_separatorTemplate)
        return;
    FadeGroup& separator = Engine::Instantiate(*_separatorTemplate, &_rootRectTransform->GetTransform());
    _separators.emplace_back(&separator);
    if (auto* rectangle = separator.GetComponent<Engine::RectTransform>())
        rectangle->SetAnchoredPosition(anchoredPosition);
    separator.Show(Fade::None);
}

void ProgressBar::RemoveAllSeparators() {
    for (const auto& separator : _separators)
        if (separator)
            Engine::Destroy(&separator->GetSceneObject());
    _separators.clear();
}

void ProgressBar::SetDelta(float delta, bool immediately, float time, bool stopOnMaxMin, float startDelay) {
    // Returns before anything is stopped, so a running change goes on.
    if (delta == 0)
        return;
    _barImageRed->SetEnabled(delta < 0);
    StopAllRoutines();
    // The routines just stopped may have left the glow half faded.
    TryToSetActivateFadeGroup(false, true);
    if (!immediately) {
        StartRoutine(Change(delta, time == 0 ? _applyInnerDeltaTime : time, stopOnMaxMin, startDelay));
        return;
    }
    // What goes beyond the level is applied to the next one.
    float rest = 0;
    // A rest just below 0 still counts as a gain. A level of 0.99995 counts as full and leaves
    // -0.00005, which as a loss would wind the emptied bar back to full.
    if (delta >= -Tolerance) {
        const float level = _barImageInner->FillAmount() + delta;
        if (level + Tolerance < 1) {
            _barImageInner->SetFillAmount(level);
            return;
        }
        // From 0.7 a gain of 0.5 reaches 1.2: the bar starts again at 0 and 0.2 is left for the
        // next round.
        Init(0, true, true);
        rest = level - 1;
    } else {
        const float before = _barImageOuter->FillAmount(), level = before + delta;
        _barImageRed->SetFillAmount(-delta);
        PlaceLoss(before);
        _barImageOuter->SetFillAmount(level);
        if (level >= 0) {
            _barImageInner->SetFillAmount(0);
            return;
        }
        // From 0.3 a loss of 0.5 reaches -0.2: the bar starts again at 1 and loses the other 0.2.
        Init(1, true, true);
        rest = level;
    }
    SetDelta(rest, true, time, stopOnMaxMin, startDelay);
}

Engine::Routine ProgressBar::Change(float delta, float time, bool stopOnMaxMin, float startDelay) {
    co_await Engine::Seconds(startDelay);
    const bool isGain = delta > 0;
    // Read after the delay, so it is the level at the time the change begins.
    const float start = isGain ? _barImageInner->FillAmount() : _barImageOuter->FillAmount();
    if (isGain) {
        TryToSetActivateFadeGroup(true, false);
        _currentBar = _barImageInner;
        // Marks where the gain began; Init removes the mark when the level is full.
        if (start != 0)
            AddSeparator({start * _rootRectTransform->Size().x, 0});
    } else if (delta < 0) {
        _barImageInner->SetFillAmount(0);
        _currentBar = _barImageRed;
        _barImageRed->SetFillAmount(0);
        PlaceLoss(start);
    } else {
        Finish();
        co_return;
    }
    for (float timer = 0; timer < time;) {
        co_await Engine::NextFrame();
        timer += Engine::Time::DeltaTime();
        const float shown = delta * _innerDeltaTimeCurve.Evaluate(timer / time), level = start + shown;
        // Set before the events are raised, so by then both hold what is still to come.
        _deltaValue = delta - shown;
        _deltaTime = time - timer;
        if (isGain) {
            _barImageInner->SetFillAmount(level);
            StretchGlow(_barImageInner->FillAmount());
            if (level + Tolerance < 1)
                continue;
            // Raised before Init empties the bar, so handlers still find it full.
            OnBarMax.Raise(*this);
            Init(0, true, false);
            TryToSetActivateFadeGroup(false, false);
        } else {
            _barImageRed->SetFillAmount(-shown);
            _barImageOuter->SetFillAmount(level);
            if (level > 0)
                continue;
            OnBarMin.Raise(*this);
            // With time left the bar goes on from full in the level below; otherwise it stays
            // empty.
            Init(timer < time ? 1 : 0, false, true);
        }
        // From 0.7 a gain of 0.5 goes on with 0.2001 in the time left. The added tolerance keeps
        // the rest of a gain that ended just short of 1 from turning into a loss. With
        // stopOnMaxMin the rest is dropped and Finish is not reached.
        if (!stopOnMaxMin)
            StartRoutine(Change(start + delta - (isGain ? 1 - Tolerance : 0), time - timer, false, 0));
        co_return;
    }
    Finish();
}

void ProgressBar::Finish() {
    // Without handlers the glow is left as it is, too.
    if (!OnBarFinish.HasHandlers())
        return;
    TryToSetActivateFadeGroup(false, false);
    OnBarFinish.Raise(*this);
}

void ProgressBarWithClaimButton::SetData(std::string_view captionLocalizationKey, int value, int maxValue) {
    // A maximum of 0 counts as full for a value of 0 or more, so it does not reach the division
    // below.
    const bool isFull = value >= maxValue;
    _claimButtonDummy->SetActive(isFull);
    _progressBarRoot->SetActive(!isFull);
    if (isFull) {
        _claimButtonCaptionLabel->SetText(std::string(captionLocalizationKey));
        return;
    }
    // Without the casts 3 of 10 would be divided as integers and give 0.
    _progressBarFill->SetFillAmount(static_cast<float>(value) / static_cast<float>(maxValue));
    _progressBarLabel->SetText(Engine::Format("{0} / {1}", value, maxValue));
}

void ProgressBarWithClaimButton::SetActive(bool enable) {
    SetObjectActive(enable);
}

} // namespace Game::UI
