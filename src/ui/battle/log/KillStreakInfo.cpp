/*
 * Runs the banner for kills and assists as a small state machine. The battle's triggers call
 * OnKill and OnAssist, which pass an element to TryToShowKillStreakElement; by _infoState that one
 * starts the banner, swaps its content or makes it swell. The routines move on from state to state
 * and leave position and scale to Place and Scale, while LateUpdateComponent plays the pending
 * _sound, renews the position and hides the banner while an emotion is picked. Refresh stops all
 * of it and goes back to the start.
 */
#include "ui/battle/log/KillStreakInfo.h"

#include "battle/BattleEntity.h"
#include "battle/BattleTriggers.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>
#include <utility>

namespace Game::UI::GameScreenComponents {

// Fields marked MayBeMissing have a substitute or a test: an element without a sound uses the
// banner's _audioPlayer, and Place checks _heroChoice before it asks it anything.
REFLECT(KillStreakInfo::KillStreakElement, Engine::NoBase, FIELD(image), FIELD(backImage), FIELD(text),
        FIELD(sound, Engine::MayBeMissing))
REFLECT(KillStreakInfo, GameScreenLogPanel::GameScreenLogPanelComponent, FIELD(_customCanvasGroup),
        FIELD(_heroChoice, Engine::MayBeMissing), FIELD(_offsetAboveChoice), FIELD(_moveOffset), FIELD(_scaleOffset),
        FIELD(_image), FIELD(_imageBack), FIELD(_textLabel), FIELD(_showTime), FIELD(_timeIn), FIELD(_curveIn),
        FIELD(_timeOut), FIELD(_timeScaleIn), FIELD(_timeScaleOut), FIELD(_killsElements), FIELD(_assistElement),
        FIELD(_audioPlayer, Engine::MayBeMissing), FIELD(_textOffset), FIELD(_leftImageOffset))

void KillStreakInfo::Init() {
    // Place and Scale add their offsets to these two, so they have to be read before either has
    // moved the banner.
    _startPosition = RectTransform().AnchoredPosition();
    _startScale = GetTransform().LocalScale();
}

void KillStreakInfo::OnScreenEnable(Character*) {
    Refresh(true);
    const BattleManager& battle = *BattleManager::Instance();
    // Removing first keeps a second enabling from subscribing twice, which would handle each kill
    // and assist two times.
    battle.AssistTrigger()->OnTrigger.Remove(this, &KillStreakInfo::OnAssist);
    battle.AssistTrigger()->OnTrigger.Add(this, &KillStreakInfo::OnAssist);
    battle.KillTrigger()->OnTrigger.Remove(this, &KillStreakInfo::OnKill);
    battle.KillTrigger()->OnTrigger.Add(this, &KillStreakInfo::OnKill);
}

void KillStreakInfo::Refresh(bool immediately) {
    StopAllRoutines();
    _infoState = InfoState::Idle;
    _isGameOver = false;
    _customCanvasGroup->Hide(FadeUnless(immediately));
    Place(0);
    Scale(0);
}

void KillStreakInfo::LateUpdateComponent(Character*, bool) {
    if (_infoState == InfoState::Idle)
        return;
    // The exchange empties _sound, so a sound is started in one frame and not again in the next.
    Utils::AudioClipPlayer::PlayAny(std::exchange(_sound, nullptr));
    Place(_way);                                // he may fall or come back meanwhile
    if (_infoState != InfoState::Disappearance) // it would lie on the lowest emotion's name
        _customCanvasGroup->SetShown(!Screen().Emotions()->IsPicking());
}

void KillStreakInfo::OnGameOver() {
    Refresh(false);
    // Comes after Refresh, which sets the flag to false.
    _isGameOver = true;
}

void KillStreakInfo::OnAssist(Vexnet::AbstractTriggerMessage&) {
    if (!_isGameOver && !TutorialLogic::Current())
        TryToShowKillStreakElement(_assistElement);
}

void KillStreakInfo::OnKill(Vexnet::AbstractTriggerMessage& message) {
    const KillEvent& kill = static_cast<TriggerKillComponent::TriggerMessage&>(message).payload;
    const Character* killer = kill.damageDealer.character.Get();
    if (_isGameOver || TutorialLogic::Current() || kill.killstreak <= 0 || !kill.victim ||
        !CharacterRelationsTypeExtension::AreOnePlayer(killer, BattleManager::Instance()->LocalCharacter()))
        return;
    const TeamId victimTeam = kill.victim->Team();
    // Zombies and the killer's own team are no reason to celebrate.
    if (victimTeam == TeamId::ZOMBIE || victimTeam == killer->Team())
        return;
    const auto last = static_cast<int>(_killsElements.size()) - 1;
    // A streak of 1 takes element 0. With five elements a streak of 8 gives min(7, 4), the last
    // one. The list needs at least one element, or the index would be -1.
    TryToShowKillStreakElement(_killsElements[std::min(kill.killstreak - 1, last)]);
}

void KillStreakInfo::TryToShowKillStreakElement(const KillStreakElement& element) {
    switch (_infoState) {
    case InfoState::Appearance:
        // The slide goes on with the new content. A sound is replaced only by an element's own, so
        // the banner's usual one isn't started a second time.
        SetKillStreakElement(element);
        if (element.sound)
            _sound = element.sound;
        break;
    case InfoState::Idle:
    case InfoState::Disappearance:
        // A banner that is leaving starts its whole way again instead of turning round.
        StopAllRoutines();
        StartRoutine(Appearance(&element));
        break;
    case InfoState::Stay:
    case InfoState::Update:
        // The time to stay starts anew. If the first half of an update is cut off here, its
        // element is skipped, because the content is swapped only at the greatest size.
        StopAllRoutines();
        StartRoutine(UpdateInfo(&element));
        break;
    }
}

void KillStreakInfo::SetKillStreakElement(const KillStreakElement& element) {
    _textLabel->SetText(TextsManager::GetText(element.text));
    _image->SetSprite(element.image);
    _imageBack->SetSprite(element.backImage);
    Engine::RectTransform& label = _textLabel->GetRectTransform();
    // Measured after SetText, since the width follows from the new text. A width of 100 with the
    // default offsets puts the label at -80 and makes the banner 245 + 100 + 60 = 405 wide.
    const float width = Engine::LayoutUtility::GetPreferredSize(label, Engine::Axis::Horizontal);
    label.SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, width);
    label.SetAnchoredPosition({-width / 2 - _textOffset, label.AnchoredPosition().y});
    RectTransform().SetSizeWithCurrentAnchors(Engine::Axis::Horizontal, _leftImageOffset + width + 2 * _textOffset);
}

void KillStreakInfo::Place(float share) {
    // Remembered so that LateUpdateComponent can repeat the same share when _heroChoice is
    // switched on or off during the banner.
    _way = share;
    const bool isAboveChoice = _heroChoice && _heroChoice->Enabled();
    RectTransform().SetAnchoredPosition(_startPosition + _moveOffset * share +
                                        (isAboveChoice ? _offsetAboveChoice : Engine::Vector2()));
}

void KillStreakInfo::Scale(float share) {
    GetTransform().SetLocalScale(_startScale + _scaleOffset * share);
}

// The element is read while the routine runs, so it must outlive the call; the callers hand over
// members of this object.
Engine::Routine KillStreakInfo::Appearance(const KillStreakElement* element) {
    OnShowStarted.Raise(*this);
    _infoState = InfoState::Appearance;
    SetKillStreakElement(*element);
    Place(0);
    _customCanvasGroup->Show();
    _sound = element->sound ? element->sound : _audioPlayer;
    co_await Tween(_timeIn, TweenClock::Scaled, [this](float share) { Place(_curveIn.Evaluate(share)); });
    co_await StayAndLeave();
}

// The banner leaves, swells and shrinks in half the given times.
Engine::Routine KillStreakInfo::UpdateInfo(const KillStreakElement* element) {
    _infoState = InfoState::Update;
    _sound = element->sound ? element->sound : _audioPlayer;
    co_await Tween(_timeScaleIn / 2, TweenClock::Scaled, [this](float share) { Scale(share); });
    SetKillStreakElement(*element);
    co_await Tween(_timeScaleOut / 2, TweenClock::Scaled, [this](float share) { Scale(1 - share); });
    co_await StayAndLeave();
}

Engine::Routine KillStreakInfo::StayAndLeave() {
    _infoState = InfoState::Stay;
    co_await Engine::Seconds(_showTime);
    // Set before Hide, because in the states before it LateUpdateComponent calls SetShown and
    // would bring the banner back.
    _infoState = InfoState::Disappearance;
    _customCanvasGroup->Hide();
    co_await Tween(_timeOut / 2, TweenClock::Scaled, [this](float share) { Place(1 - share); });
    _infoState = InfoState::Idle;
    OnShowEnded.Raise(*this);
}

} // namespace Game::UI::GameScreenComponents
