/*
 * Shows the title of the result and lets it rise, then reveals how the rating changed. ShowVictory
 * or ShowDefeat only writes the words into one of two effects made in Awake and remembers it. The
 * rise starts when MatchScore::Hide raises its event, or by a direct call, and its routine
 * switches on the progress parts at the end. Cleanup brings everything back to the start, ready
 * for the next choice.
 */
#include "ui/battle/results/MatchResultAnimatedHeader.h"

#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/results/MatchScore.h"

#include <algorithm>

namespace Game::UI {

REFLECT(MatchResultAnimatedHeader, Engine::Component, FIELD(_fxBackground), FIELD(_animationTime),
        FIELD(_progressUpFx, Engine::MayBeMissing), FIELD(_progressDownFx, Engine::MayBeMissing),
        FIELD(_progressZeroFx, Engine::MayBeMissing), FIELD(_progressValueGroup, Engine::MayBeMissing),
        FIELD(_progressValueLabel, Engine::MayBeMissing), FIELD(_victoryResultTemplate), FIELD(_defeatResultTemplate),
        FIELD(_matchResultFxPositionY), FIELD(_victoryRatingProgressColor))

void MatchResultAnimatedHeader::Awake() {
    MatchScore::OnMatchResultEffectHidden().Add(this, &MatchResultAnimatedHeader::OnMatchResultEffectHidden);
    _victoryResultEffect = &InitResultSceneObject(*_victoryResultTemplate);
    _defeatResultEffect = &InitResultSceneObject(*_defeatResultTemplate);
    // Comes after both effects exist, as it hides them too.
    Cleanup();
}

Engine::SceneObject& MatchResultAnimatedHeader::InitResultSceneObject(const Engine::SceneObject& source) const {
    Engine::SceneObject& effect = Engine::Instantiate(source, _fxBackground);
    effect.GetTransform().SetLocalPosition({});
    return effect;
}

// Accepts null, because the progress parts may be missing and no progress effect may have been
// chosen.
void MatchResultAnimatedHeader::SetShown(Engine::SceneObject* part, bool isShown) {
    if (part)
        part->SetActive(isShown);
}

void MatchResultAnimatedHeader::Choose(Engine::SceneObject& effect, const std::string& title,
                                       const Engine::Color& color) {
    // An effect may build its title from several texts; all get the same words and colour.
    for (Engine::UIText* label : effect.GetComponentsInChildren<Engine::UIText>(true)) {
        label->SetText(title);
        label->SetColor(color);
    }
    _currentMatchResultEffect = &effect;
}

void MatchResultAnimatedHeader::ShowVictory() {
    Choose(*_victoryResultEffect, TextsManager::GetText("gamescreen_victory"), UIConfig::Instance().goldColor);
}

// A place above 0 is told in white, 0 means a plain defeat in orange. Both use the same effect.
void MatchResultAnimatedHeader::ShowDefeat(int place) {
    if (place > 0)
        Choose(*_defeatResultEffect, TextsManager::GetTextFormat("gamescreen_free_for_all_place", place),
               UIConfig::Instance().whiteColor);
    else
        Choose(*_defeatResultEffect, TextsManager::GetText("gamescreen_defeat"), UIConfig::Instance().orangeColor);
}

bool MatchResultAnimatedHeader::IsShown() const {
    return _fxBackground->IsActiveSelf();
}

void MatchResultAnimatedHeader::StartMatchResultUpAnimation() {
    // The event also comes when no title was chosen; then nothing happens.
    if (!_currentMatchResultEffect)
        return;
    SetShown(&_fxBackground->GetSceneObject(), true);
    _victoryResultEffect->SetActive(_currentMatchResultEffect == _victoryResultEffect);
    _defeatResultEffect->SetActive(_currentMatchResultEffect == _defeatResultEffect);
    // A second start replaces the first, or two routines would move the same title.
    StopAllRoutines();
    StartRoutine(AnimateMatchResultUpRoutine());
}

Engine::Routine MatchResultAnimatedHeader::AnimateMatchResultUpRoutine() {
    _isBusy = true;
    Engine::Transform& title = _currentMatchResultEffect->GetTransform();
    title.SetLocalPosition({});
    for (float timer = 0; timer < _animationTime;) {
        timer += Engine::Time::DeltaTime();
        // The share of time is capped at 1, so a late last frame can't overshoot. With the
        // defaults of 2 seconds and 3.6, the title is at 0.9 after half a second and ends at
        // exactly 3.6.
        title.SetLocalPosition({0, _matchResultFxPositionY * std::min(timer / _animationTime, 1.0f), 0});
        co_await Engine::NextFrame();
    }
    SetShown(_progressValueGroup, true);
    SetShown(_currentProgressEffect, true);
    _isBusy = false;
}

// Chosen by sign alone: 12 takes the rise, -12 the fall. It stays hidden here; the end of the
// routine or ShowProgressEffectEnd shows it.
void MatchResultAnimatedHeader::ShowProgressEffect(int delta) {
    _currentProgressEffect = delta > 0 ? _progressUpFx : delta < 0 ? _progressDownFx : _progressZeroFx;
    SetShown(_currentProgressEffect, false);
}

// Switching it off and on activates it anew. During the rise this is skipped, since the routine
// will show the effect itself.
void MatchResultAnimatedHeader::ShowProgressEffectEnd() const {
    if (_isBusy)
        return;
    SetShown(_currentProgressEffect, false);
    SetShown(_currentProgressEffect, true);
}

void MatchResultAnimatedHeader::SetProgressValue(int value) {
    // Spares the label a rewrite while the number stands still. It relies on _prevProgressValue
    // matching what the label shows, which SetProgressDefaultValue sets up with 0.
    if (value == _prevProgressValue || !_progressValueLabel)
        return;
    _prevProgressValue = value;
    const UIConfig& look = UIConfig::Instance();
    _progressValueLabel->SetText(std::to_string(value));
    _progressValueLabel->SetColor(value > 0   ? _victoryRatingProgressColor
                                  : value < 0 ? look.redColor
                                              : look.whiteColor);
}

void MatchResultAnimatedHeader::SetProgressDefaultValue() {
    _prevProgressValue = 0;
    if (!_progressValueLabel)
        return;
    _progressValueLabel->SetText("0");
    _progressValueLabel->SetColor(UIConfig::Instance().whiteColor);
}

// Switches off the titles' parent only, so the chosen title and the progress value are kept for
// afterwards.
void MatchResultAnimatedHeader::DisableEffectForKitOpening() {
    if (_currentMatchResultEffect)
        SetShown(&_fxBackground->GetSceneObject(), false);
}

void MatchResultAnimatedHeader::EnableEffectAfterKitOpening() {
    SetShown(&_fxBackground->GetSceneObject(), true);
}

// The routine is stopped first, or it could show the progress parts again later. As it then never
// reaches its own last line, _isBusy has to be reset here. Without a current effect, HasTitle is
// false and a new rise can't start.
void MatchResultAnimatedHeader::Cleanup() {
    StopAllRoutines();
    _isBusy = false;
    _currentMatchResultEffect = _currentProgressEffect = nullptr;
    for (Engine::SceneObject* part : {&_fxBackground->GetSceneObject(), _victoryResultEffect, _defeatResultEffect,
                                      _progressUpFx, _progressDownFx, _progressZeroFx, _progressValueGroup})
        SetShown(part, false);
    SetProgressDefaultValue();
}

} // namespace Game::UI
