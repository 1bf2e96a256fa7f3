#include "ui/battle/displays/DanceBattleHud.h"

#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI::GameScreenComponents {

using ComboState = ComboTracker::State;

REFLECT(DanceComboElement, Engine::Component, FIELD(_backgroundImage), FIELD(_tauntIcon), FIELD(_questionMark),
        FIELD(_progressIndicatorImage), FIELD(_failedImage), FIELD(_completedImage), FIELD(_danceSuccessEffect),
        FIELD(_danceFailedEffect), FIELD(_canvasGroup))
REFLECT(DanceComboView, Engine::Component, FIELD(_root), FIELD(_canvasGroup), FIELD(_danceComboElementTemplate))
REFLECT(DanceBattleHud, GameScreenComponent, FIELD(_danceComboView), FIELD(_comboSuccessEffect), FIELD(_comboHideDelay),
        FIELD(_danceFinishedClip, Engine::MayBeMissing), FIELD(_danceFailedClip, Engine::MayBeMissing),
        FIELD(_comboCompleteClip, Engine::MayBeMissing))

void DanceComboElement::SetData(Data::HeroEmotionId taunt, bool isVisible, bool isCompleted) {
    const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(taunt);
    if (!emotion || !emotion->IsTaunt()) {
        Engine::Log::Error("Taunt data (id={0}) is null or isn't taunt!", taunt.Value());
        return;
    }
    _backgroundImage->SetColor(emotion->PrimaryIconColor());
    _tauntIcon->SetSprite(emotion->Icon());
    _tauntIcon->SetEnabled(isVisible);
    _questionMark->SetActive(!isVisible);
    _completedImage->SetEnabled(isCompleted);
    _failedImage->SetEnabled(false);
    _danceSuccessEffect->SetActive(false);
    _danceFailedEffect->SetActive(false);
    _progressIndicatorImage->SetFillAmount(0);
}

void DanceComboElement::SetProggress(float value) {
    _progressIndicatorImage->SetFillAmount(value);
    if (value >= 1)
        ShowSuccess();
}

void DanceComboElement::ShowSuccess() {
    _completedImage->SetEnabled(true);
    _danceSuccessEffect->SetActive(true);
}

void DanceComboElement::ShowFailed() {
    _failedImage->SetEnabled(true);
    _danceFailedEffect->SetActive(true);
}

void DanceComboElement::SetActive(bool isActive) {
    _canvasGroup->SetShown(isActive);
}

void DanceComboView::SetActive(bool isActive) {
    _canvasGroup->SetShown(isActive);
}

DanceComboElement* DanceComboView::ElementAt(int index) const {
    return index >= 0 && index < std::ssize(_comboElements) ? _comboElements[index] : nullptr;
}

void DanceComboView::SetData(const DanceCombo& combo, const ComboTracker& tracker) {
    while (_comboElements.size() < combo.taunts.size())
        _comboElements.push_back(&Engine::Instantiate(*_danceComboElementTemplate, &_root->GetTransform()));
    for (int i = 0; i < std::ssize(_comboElements); ++i) {
        DanceComboElement& element = *ElementAt(i);
        const bool isUsed = i < std::ssize(combo.taunts);
        element.SetObjectActive(isUsed);
        if (!isUsed)
            continue;
        const DanceCombo::ComboElement& taunt = combo.taunts[i];
        element.SetData(taunt.taunt, !taunt.isHidden || tracker.MaxDancedIndex() >= i,
                        tracker.ComboState() == ComboState::Completed || i < tracker.CurrentIndex());
        element.SetActive(i <= tracker.CurrentIndex());
    }
}

void DanceComboView::UpdateCurrentCombo(const ComboTracker& tracker, float timeLeftRatio) {
    const bool isOver = tracker.ComboState() == ComboState::Completed || tracker.ComboState() == ComboState::Failed;
    if (DanceComboElement* element = _canvasGroup->Enabled() ? ElementAt(tracker.CurrentIndex()) : nullptr)
        element->SetProggress(isOver ? 0 : Engine::Mathf::Clamp01(1 - timeLeftRatio));
}

void DanceComboView::ShowFailed(int index) {
    if (DanceComboElement* element = ElementAt(index))
        element->ShowFailed();
}

void DanceComboView::MakeRoom(bool isWheelShown) const {
    constexpr float besideTopmost = 48, speed = 12;
    const float width = Engine::LayoutUtility::GetPreferredSize(*_root, Engine::Axis::Horizontal);
    const float wanted = isWheelShown ? -besideTopmost - width / 2 : 0;
    const Engine::Vector2 place = _root->AnchoredPosition();
    _root->SetAnchoredPosition({Engine::Mathf::Lerp(place.x, wanted, Engine::Time::DeltaTime() * speed), place.y});
}

void DanceBattleHud::OnScreenEnable(Character*) {
    _danceFloorConfig = BattleManager::Instance()->MatchEventData.GetData<GameplayEventDanceFloorData>();
    _seen = {};
}

void DanceBattleHud::OnScreenDisable() {
    StopAllRoutines();
    _danceComboView->SetActive(false);
    _comboSuccessEffect->SetActive(false);
}

void DanceBattleHud::LateUpdateComponent(Character* target, bool) {
    if (_target != target) { // a spectator follows somebody else
        _target = target;
        _seen = {};
        _showingCompletedCombo = true;
        OnScreenDisable();
    }
    const auto* dancer = _danceFloorConfig && target ? target->GetComponent<CharacterLogic::DancerLogic>() : nullptr;
    if (!dancer)
        return;
    const ComboTracker& tracker = dancer->CurrentComboTracker();
    const Seen now{tracker.ComboId(), tracker.CurrentIndex(), tracker.MaxDancedIndex(), tracker.ComboState()};
    if (std::exchange(_seen, now) != now)
        ChangeCombo(tracker);
    const bool isOver = BattleManager::Instance()->IsGameFinished; // what was begun no longer counts
    if (target->Health()->IsDead || isOver)                        // he reads who did it, or who won
        _danceComboView->SetActive(false);
    if (isOver)
        return;
    _danceComboView->MakeRoom(Screen().Emotions()->IsShown());
    const float left = tracker.InProggress() ? std::max(0.0f, dancer->TimeLeftRatio()) : 0;
    _danceComboView->UpdateCurrentCombo(tracker, left);
    const bool isDanced = tracker.InProggress() && left == 0;
    if (isDanced && !_playedFinishedSound)
        Utils::AudioClipPlayer::PlayAny(_danceFinishedClip);
    _playedFinishedSound = isDanced;
}

void DanceBattleHud::ChangeCombo(const ComboTracker& tracker) {
    const DanceComboView::DanceCombo* combo = _danceFloorConfig->GetCombo(tracker.ComboId());
    if (!combo) {
        if (tracker.ComboId() != 0)
            Engine::Log::Error("Can't find combo id={0} in config", tracker.ComboId());
        return;
    }
    _danceComboView->SetData(*combo, tracker);
    if (!tracker.InProggress())
        return EndCombo(tracker);
    _showingCompletedCombo = false;
    _comboSuccessEffect->SetActive(false);
    StopAllRoutines();
    StartRoutine(ShowLater(true, 0));
}

void DanceBattleHud::EndCombo(const ComboTracker& tracker) {
    if (std::exchange(_showingCompletedCombo, true))
        return;
    if (tracker.ComboState() == ComboState::Completed) {
        Utils::AudioClipPlayer::PlayAny(_comboCompleteClip);
        _comboSuccessEffect->SetActive(true);
    } else if (tracker.ComboState() == ComboState::Failed) {
        Utils::AudioClipPlayer::PlayAny(_danceFailedClip);
        _danceComboView->ShowFailed(tracker.CurrentIndex());
    }
    StopAllRoutines();
    StartRoutine(ShowLater(false, _comboHideDelay));
}

Engine::Routine DanceBattleHud::ShowLater(bool isShown, float delay) {
    co_await Engine::Seconds(delay);
    _danceComboView->SetActive(isShown);
    _comboSuccessEffect->SetActive(false); // it goes with its combo
}

} // namespace Game::UI::GameScreenComponents
