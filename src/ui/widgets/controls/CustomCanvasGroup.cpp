/*
 * Fades a canvas group between its hidden and its shown opacity and raises an event when that is
 * done. SetActive stores the new state at once and then either starts Fade or goes straight to
 * Finish, where Fade ends as well. A new change stops a running fade, whose own event is then not
 * raised.
 */
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include "engine/base/Log.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "ui/widgets/Tween.h"

namespace Game::UI {

REFLECT(CustomCanvasGroup, Engine::Component, FIELD(_enabledAtAwake), FIELD(_minValue), FIELD(_maxValue),
        FIELD(_fadeTime), FIELD(_enableDelay), FIELD(_disableDelay), FIELD(_ignoreParentGroups), FIELD(_modifyRaycast))

void CustomCanvasGroup::Init() {
    // The accessors can come before Awake, so the first of them sets up the group and later calls
    // change nothing.
    if (_isInited)
        return;
    _isInited = true;
    _group = GetComponent<Engine::CanvasGroup>();
    if (!_group)
        _group = &GetSceneObject().AddComponent<Engine::CanvasGroup>();
    _group->ignoreParentGroups = _ignoreParentGroups;
    _enabled = _enabledAtAwake;
    _group->alpha = _enabled ? _maxValue : _minValue;
    TryModifyRaycast(_enabled);
}

void CustomCanvasGroup::TryModifyRaycast(bool blocks) {
    if (_modifyRaycast)
        SetBlocksRaycasts(blocks);
}

bool CustomCanvasGroup::BlocksRaycasts() {
    Init();
    return _group->blocksRaycasts;
}

void CustomCanvasGroup::SetBlocksRaycasts(bool blocks) {
    Init();
    _group->blocksRaycasts = blocks;
}

float CustomCanvasGroup::Alpha() {
    Init();
    return _group->alpha;
}

void CustomCanvasGroup::SetActive(bool isShown, bool immediately, bool check) {
    Init();
    // A repeated request leaves a running fade alone; without the check it starts over and raises
    // the event again.
    if (check && isShown == _enabled)
        return;
    _enabled = isShown;
    _fadeRoutine.Stop();
    // Touches change at the start of the fade, not at its end.
    TryModifyRaycast(isShown);
    // A delay alone is enough to need the routine, even with no fade time.
    const bool takesTime = _fadeTime > 0 || (isShown ? _enableDelay : _disableDelay) > 0;
    if (!immediately && takesTime && IsActiveAndEnabled()) {
        _isBusy = true;
        _fadeRoutine = StartRoutine(Fade(isShown));
    } else {
        Finish();
    }
}

Engine::Routine CustomCanvasGroup::Fade(bool isShowing) {
    if (const float delay = isShowing ? _enableDelay : _disableDelay; delay > 0)
        co_await Engine::Seconds(delay);
    const float from = isShowing ? _minValue : _maxValue, to = isShowing ? _maxValue : _minValue;
    co_await Tween(_fadeTime, TweenClock::Unscaled,
                   [this, from, to](float share) { _group->alpha = Engine::Mathf::Lerp(from, to, share); });
    // Cleared first, so that a handler calling SetActive doesn't stop the routine it is running
    // in.
    _fadeRoutine = {};
    Finish();
}

void CustomCanvasGroup::Finish() {
    _isBusy = false;
    if (_isApplicationQuitting)
        return;
    // Also sets the opacity when the fade time is 0 and Tween makes no call.
    _group->alpha = _enabled ? _maxValue : _minValue;
    // Copied, because a handler may change the state before the log names the event.
    const bool isShown = _enabled;
    const Engine::Event<>& event = isShown ? OnShown : OnHide;
    try {
        event.Raise();
    } catch (const std::exception& error) {
        Engine::Log::Error(isShown ? "CustomCanvasGroup OnShowed exception! OnShowed state: {0}\n{1}"
                                   : "CustomCanvasGroup OnHided exception! OnHided state: {0}\n{1}",
                           event.HasHandlers() ? "SET" : "NULL", error.what());
    }
}

void CustomCanvasGroup::OnDisable() {
    if (!_isBusy)
        return;
    // A fade cut short jumps to its end, so listeners still get their event.
    _fadeRoutine.Stop();
    Finish();
}

} // namespace Game::UI
