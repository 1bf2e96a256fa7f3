/*
 * Keeps small parts of the battle screen in step with the watched character and the match: the low
 * health effect, connection warning, drone battery, kill lines, kick countdown, driving and
 * healing hints, and an arrow in the world. The per-frame updates read the target afresh, since it
 * may be null or have changed, and push the result into fade groups, images, texts or the
 * animator. What must outlast a frame, such as the end of a hint or the next heartbeat, is held in
 * members that the enable and update calls share. Kill lines and the kick warning start from
 * events instead, and use what the frame updates stored or go on to fill in. The healing hint
 * doesn't place itself but asks the shared room for signs in each frame in which it shows.
 */
#include "ui/battle/SmallComponents.h"

#include "abilities/concrete/SelfAbilities.h"
#include "battle/BattleAfkWarden.h"
#include "battle/BattleEntity.h"
#include "battle/BattleTriggers.h"
#include "battle/tutorial/TutorialLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/input/MappedInputManager.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/RemoteControllable.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleSettings.h"
#include "content/heroes/HeroData.h"
#include "content/look/CensorshipManager.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/Switches.h"
#include "core/text/TextsManager.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/CustomMeshUIElement.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(ShownInState, Engine::StateMachineBehaviour, FIELD(_part))

void ShownInState::OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    SetShown(animator, true);
}

void ShownInState::OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo&, int) {
    SetShown(animator, false);
}

// With no _part set, the animator's own object is switched; otherwise _part is looked up below it.
// The result is dereferenced unchecked, so a part that is named must exist and carry a
// CustomCanvasGroup.
void ShownInState::SetShown(const Engine::Animator& animator, bool isShown) const {
    const Engine::Transform& place = animator.GetTransform();
    const Engine::Transform& shown = _part.empty() ? place : *place.Find(_part);
    shown.GetComponent<CustomCanvasGroup>()->SetShown(isShown);
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(LowHealthEffect, GameScreenComponent, FIELD(_animator), FIELD(_param), FIELD(_customMeshUIElement),
        FIELD(_defaultMaterial), FIELD(_censoredMaterial), FIELD(_strength), FIELD(_strengthByHealth),
        FIELD(_heartbeat, Engine::MayBeMissing), FIELD(_heartbeatPause))
REFLECT(BadConnectionUiElement, GameScreenComponent, FIELD(_badConnectionCanvasGroup))
REFLECT(RemoteBattery, GameScreenComponent, FIELD(_bodyImage), FIELD(_fillImage), FIELD(_customCanvasCroup))
REFLECT(PlayerVoice, GameScreenComponent, FIELD(_audioPlayer))
REFLECT(AfkNotificationUI, GameScreenComponent, FIELD(_countdownTimerSize), FIELD(_countdownTimerColor),
        FIELD(_txtMessage), FIELD(_fader))
REFLECT(CameraStickHints, GameScreenComponent, FIELD(_hintsFadeGroup), FIELD(_tutorialFadeGroup), FIELD(_timeToShow))
REFLECT(HealingHint, GameScreenComponent, FIELD(_fadeGroup), FIELD(_firstAbilityKey), FIELD(_secondAbilityKey))

void LowHealthEffect::OnScreenEnable(Character*) {
    // The last match may have ended with the player near his end.
    _animator->SetBool(_param, false);
    GetComponent<CustomCanvasGroup>()->Hide(Fade::None);
}

void LowHealthEffect::LateUpdateComponent(Character* target, bool) {
    const Health* health = target ? target->Health() : nullptr;
    // Second breath counts as low whatever the health value is. Death and the end of the match
    // switch the effect off even if the health is still low.
    const bool isLow = health && !health->IsDead && (health->IsLow() || health->IsSecondBreathActive()) &&
                       !BattleManager::Instance()->IsGameFinished;
    _animator->SetBool(_param, isLow);
    if (isLow) {
        // Both are cast before the division, so 30 of 120 gives 0.25 whatever number types the
        // getters return. The curve then turns that share into the opacity.
        const float left = static_cast<float>(health->GetValue()) / static_cast<float>(health->GetMaxValue());
        _strength->alpha = _strengthByHealth.Evaluate(left);
        // Chosen anew in each frame while health is low, so a change of the blood setting shows
        // during the match.
        const bool isBloody = LocalSettings::Instance().CanShowBlood(false) &&
                              !CensorshipManager::IsCensored(CensorshipManager::ContentType::Blood);
        _customMeshUIElement->SetOriginalMaterial(isBloody ? _defaultMaterial : _censoredMaterial);
        // The heartbeat is optional. With a pause of 1.2, a beat at second 10 allows the next at
        // 11.2; the time isn't reset on recovery, so falling low again at once doesn't add an
        // extra beat.
        if (const double now = Engine::Time::Now(); _heartbeat && now >= _nextHeartbeat) {
            _nextHeartbeat = now + _heartbeatPause;
            const auto* voice = _heartbeat->Play();
            if (voice && voice->clip)
                voice->clip->volume *= _strength->alpha;
        }
    }
}

void BadConnectionUiElement::LateUpdateComponent(Character*, bool) {
    constexpr double calm = 3; // seconds; a line that is just good enough would make it blink
    const double now = Engine::Time::Now();
    const bool isClient = Vexnet::NetworkEnviroment::IsClient();
    // Each bad frame moves the end on. If the line is last bad at second 10, the sign stays until
    // 13, even if the line is good again at 10.1.
    if (isClient && Vexnet::NetworkEnviroment::Info().BadConnection())
        _shownUntil = now + calm;
    _badConnectionCanvasGroup->SetShown(isClient && now < _shownUntil, FadeUnless(!isClient));
}

void RemoteBattery::LateUpdateComponent(Character* target, bool immediately) {
    // The cast gives null both for no controllable and for one that isn't remote, so people on
    // foot and in cars end up with no battery shown.
    const auto* remote = target ? dynamic_cast<const RemoteControllable*>(target->CurrentControllable()) : nullptr;
    const DrivenObject* driven = remote ? remote->DrivenObject() : nullptr;
    const bool isShown = driven && !driven->IsDead() && BattleManager::Instance()->IsLocalPlayerAlive();
    _customCanvasCroup->SetShown(isShown, FadeUnless(immediately));
    // Past this point driven is known to be set; the lines below use it unchecked.
    if (!isShown)
        return;
    const UIConfig& look = UIConfig::Instance();
    const bool isLow = driven->IsChargeLow();
    _fillImage->SetFillAmount(driven->ChargePercentLeft());
    _bodyImage->SetColor(isLow ? look.redColor : look.goldColor);
    _fillImage->SetColor(isLow ? look.redColor : look.whiteColor);
}

void PlayerVoice::OnScreenEnable(Character* target) {
    _lastTarget = target;
    _isGameOver = false;
    auto& onKill = BattleManager::Instance()->KillTrigger()->OnTrigger;
    // Removed before it is added, so that enabling the screen twice in a row doesn't make one kill
    // play two lines.
    onKill.Remove(this, &PlayerVoice::OnKill);
    onKill.Add(this, &PlayerVoice::OnKill);
}

void PlayerVoice::OnScreenDisable() {
    // The battle may already be gone when the screen closes, and its trigger with it.
    if (const BattleManager* battle = BattleManager::Instance())
        battle->KillTrigger()->OnTrigger.Remove(this, &PlayerVoice::OnKill);
}

void PlayerVoice::LateUpdateComponent(Character* target, bool) {
    // Kill events carry no target, so the latest one is kept here for CanPlay to compare teams
    // with.
    _lastTarget = target;
}

// True if the local player killed somebody who is neither a zombie nor on the team of the watched
// character. A victim without an entity, or a missing target before the game is over, is logged as
// an error and plays nothing.
bool PlayerVoice::CanPlay(const KillEvent& kill) const {
    const auto stateOf = [](const void* part) {
        return part ? "SET" : "NULL";
    };
    const Character* victim = kill.victim.Get();
    const BattleEntity* entity = victim ? victim->BattleEntity() : nullptr;
    if (!entity)
        Engine::Log::Error("Player voice playback failed:\n killMessage is SET\n victim is {0}\n BattleEntity is {1}\n",
                           stateOf(victim), stateOf(entity));
    else if (!_isGameOver && !_lastTarget)
        Engine::Log::Error("Player voice playback failed:\n _audioPlayer is {0}\n _lastTarget is NULL\n",
                           stateOf(_audioPlayer));
    if (!entity || _isGameOver || !_lastTarget)
        return false;
    const Character* killer = kill.damageDealer.character.Get();
    // The entity was found through the victim, so the victim is set here.
    const TeamId victimTeam = kill.victim->Team();
    return victimTeam != TeamId::ZOMBIE && victimTeam != _lastTarget->Team() && killer && killer->battleLogic &&
           killer->battleLogic->isLocal;
}

void PlayerVoice::OnKill(Vexnet::AbstractTriggerMessage& message) {
    // The cast isn't checked: this handler may only be added to the kill trigger, whose messages
    // have this type.
    const KillEvent& kill = static_cast<TriggerKillComponent::TriggerMessage&>(message).payload;
    if (!CanPlay(kill))
        return;
    // CanPlay has made sure that the killer and his battleLogic are set, so it must come first.
    const HeroData* hero = HeroIdExtensions::GetData(kill.damageDealer.character->battleLogic->spawnData.hero.id);
    // A hero's own line is used if he has one, but never in the tutorial, where the common player
    // speaks.
    const bool hasOwn = hero && hero->killCharacterAudioPlayer && !TutorialLogic::Current();
    (hasOwn ? hero->killCharacterAudioPlayer : _audioPlayer)->Play(0, 0, false);
}

void AfkNotificationUI::Init() {
    BattleAfkWarden::OnWarning().Add(this, &AfkNotificationUI::OnWarning);
}

// Only shows or hides the message; the countdown in it is written by LateUpdateComponent while the
// fader is enabled.
void AfkNotificationUI::OnWarning(bool isWarned) {
    if (!isWarned)
        return Hide(false);
    PopupMessages().CloseAll(false); // the settings would hide it
    _fader->Show();
}

void AfkNotificationUI::LateUpdateComponent(Character*, bool) {
    const BattleAfkWarden* warden = BattleAfkWarden::SpawnedInstance();
    if (!_fader->Enabled() || !warden || !warden->IsKickTimerActive())
        return;
    // The text for keys is taken only if neither touch nor a gamepad is in use; both of those
    // share the other text.
    const bool hasKeys = !MappedInputManager::Instance()->IsTouchUsed() && !CustomInputField::IsGamepadUsed();
    _txtMessage->SetText(TextsManager::GetTextFormat(hasKeys ? "dialog_message_kick_notification_afk_standalone"
                                                             : "dialog_message_kick_notification_afk",
                                                     Engine::Format("{0:00}", warden->GetKickTimeLeft()),
                                                     _countdownTimerSize, UIConfig::GetHexColor(_countdownTimerColor)));
}

void AfkNotificationUI::Hide(bool immediately) const {
    _fader->Hide(FadeUnless(immediately));
}

void CameraStickHints::OnScreenEnable(Character*) {
    _hintsFadeGroup->Hide(Fade::None);
    _tutorialFadeGroup->Hide(Fade::None);
    // So that a player who already sits at the wheel in the first frame counts as just having got
    // in.
    _isDriving = false;
}

void CameraStickHints::ShowForTutorial(bool isShown) const {
    _tutorialFadeGroup->SetShown(isShown);
}

void CameraStickHints::LateUpdateComponent(Character* target, bool immediately) {
    // The tutorial has its own way to tell it.
    if (!target || LocalSettings::Instance().IsSpectator || TutorialLogic::Current())
        return;
    const Controllable* seat = target->InsideControllable();
    const bool isDriving = seat && BattleManager::Instance()->IsLocalPlayerAlive() &&
                           BattleSettings::Instance().IsControllableDriverSeat(seat->Type());
    const double now = Engine::Time::Now();
    // Only getting in sets the end, so staying in doesn't prolong the hint. With _timeToShow at 5,
    // getting in at second 100 shows it until 105. With the car buttons on, the end is the present
    // moment and the hint doesn't appear.
    if (isDriving && !_isDriving)
        _endShowTime = Switches::CarButtons.IsOn() ? now : now + _timeToShow;
    _isDriving = isDriving;
    // The wheel of emotions opens above it.
    _hintsFadeGroup->SetShown(isDriving && now < _endShowTime && !Screen().Emotions()->IsShown(),
                              FadeUnless(immediately));
}

void CameraStickHints::OnScreenDisable() {
    _hintsFadeGroup->Hide(Fade::None);
    _tutorialFadeGroup->Hide(Fade::None);
}

void HealingHint::LateUpdateComponent(Character* target, bool immediately) {
    // Everything below that uses target relies on this being true, as isShown can't be true
    // without it.
    const bool isOwn = target && target->battleLogic->isLocal && !target->Health()->IsDead;
    const auto isHealingBy = [](const CharacterLogic::AbilityLogic* slot) {
        const auto* kit = slot ? dynamic_cast<const MedPackAbility*>(slot->Ability()) : nullptr;
        return kit && kit->syncData.isActive;
    };
    const bool isByFirst = isOwn && isHealingBy(target->firstAbility);
    // If both abilities are healing, the first wins and only its key is shown.
    const bool isShown = isByFirst || (isOwn && isHealingBy(target->secondAbility));
    _fadeGroup->SetShown(isShown, FadeUnless(immediately));
    if (!isShown)
        return;
    _firstAbilityKey->SetActive(isByFirst);
    _secondAbilityKey->SetActive(!isByFirst);
    // Below him, or beside him while the mode's message stands there.
    using enum SignRoom::Side;
    // Static because the request holds only a span of these, which is read after this function has
    // returned.
    static constexpr SignRoom::Spot spots[] = {{Here, {0, -20}}, {Right, {0, -80}}, {Left, {0, -80}}};
    constexpr Engine::Vector2 below{0, -208};
    auto& root = *_fadeGroup->GetComponent<Engine::RectTransform>();
    const Engine::Vector2 size = root.Size();
    // Asked again in each frame in which the hint shows. The reach is centred on the root: a size
    // of 200 by 60 gives -100, -30, 200, 60.
    Screen().Signs()->Ask(_sign, root,
                          {.worth = SignRoom::Worth::Message,
                           .place = below,
                           .reach = {-size.x / 2, -size.y / 2, size.x, size.y},
                           .spots = spots,
                           .subject = Screen().Signs()->Outline(*target)});
}

} // namespace Game::UI::GameScreenComponents

namespace Game {

REFLECT(MovementDirectionArrow, UI::GameScreenComponents::GameScreenComponent, FIELD(_arrowTemplate), FIELD(_zOffset),
        FIELD(_yOffset), FIELD(_alphaChangeSpeed), FIELD(_smooth), FIELD(_maxAlpha))

using Engine::Vector3;

namespace {

// And doesn't sit in a car or steer a drone.
bool Walks(const Character& character) {
    // Somebody without a controllable walks. So does somebody in one that shows the movement
    // stick, unless it is steered from afar.
    const Controllable* place = character.CurrentControllable();
    return !place || (place->HasProperty(Controllable::Property::ShowMovementStick) &&
                      !dynamic_cast<const RemoteControllable*>(place));
}

} // namespace

void MovementDirectionArrow::Init() {
    _arrow = &Engine::Instantiate(*_arrowTemplate);
    // The arrow is an object of its own, and _renderers points into it, so it has to outlive a
    // change of scene.
    Engine::Scenes::KeepAcrossLoads(*_arrow);
    _renderers = _arrow->GetComponentsInChildren<Engine::Renderer>(true);
    _arrow->SetActive(false);
}

// The one way to change the opacity, so that _alpha, the active state and the material agree. At
// zero the whole object is switched off.
void MovementDirectionArrow::SetAlpha(float alpha) {
    _alpha = alpha;
    _arrow->SetActive(alpha > 0);
    for (Engine::Renderer* renderer : _renderers)
        renderer->OwnProperties().SetFloat("_AlphaPower", alpha);
}

void MovementDirectionArrow::UpdateArrow(const Character* owner) {
    // Here the arrow goes at once, without the fade that follows when somebody merely stops.
    if (!owner || !Switches::BattleSigns.IsOn())
        return SetAlpha(0);
    const PlayerInput& input = owner->input->input;
    const bool isMoving = (input.strafe != 0 || input.speed != 0) && !owner->Health()->IsDead && Walks(*owner);
    const float change = Engine::Time::DeltaTime() * _alphaChangeSpeed;
    // At a speed of 2 and frames of 0.02 seconds a step is 0.04, so a _maxAlpha of 0.8 is reached
    // after 20 frames. Once it is faded out and nobody moves, nothing is touched.
    if (isMoving || _alpha > 0)
        SetAlpha(std::clamp(_alpha + (isMoving ? change : -change), 0.0f, _maxAlpha));
    if (_alpha <= 0)
        return;
    // Only while moving, so the fading arrow keeps its last direction. Each call covers the share
    // _smooth of the way left: with _zOffset 2 and _smooth 0.25, going straight on from zero gives
    // 0.5, then 0.875. Normalizing keeps diagonal steps at the same distance.
    if (isMoving)
        _point = _point + (Vector3{input.strafe, 0, input.speed}.Normalized() * _zOffset - _point) * _smooth;
    const Engine::Transform& place = owner->GetTransform();
    // _point is in the owner's own space, so the arrow turns along with him.
    const Vector3 ahead = place.TransformPoint(_point);
    // The lift is added to the position only; in the direction it would tilt the arrow upwards.
    _arrow->GetTransform().SetPositionAndRotation(ahead + Vector3::Up() * _yOffset,
                                                  Engine::Quaternion::LookRotation(ahead - place.Position()));
}

} // namespace Game
