/*
 * Draws the tutorial's help: tips that can bring the game to a stop, pictures of keys and sticks,
 * and hands, indicators and tap effects at the buttons. TutorialUI registers with the current
 * TutorialLogic while its screen is enabled and is told which tips and pictures to show, but picks
 * the button to point at by itself in each late update. Tips run as routines on unscaled time,
 * because they change the time scale themselves. A new tip stops the routines of the one before
 * it.
 */
#include "ui/battle/TutorialUI.h"

#include "battle/tutorial/TutorialLogic.h"
#include "battle/tutorial/TutorialTips.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/text/TextsManager.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/SmallComponents.h"
#include "ui/battle/buttons/AbilityButton.h"
#include "ui/battle/buttons/ActionButtonKinds.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/battle/buttons/ButtonHint.h"
#include "ui/widgets/controls/FadeGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <array>

namespace Game::UI {

using Engine::Time;
using Engine::Mathf::Clamp01;

REFLECT(TutorialButtonIndicator, Engine::Component, FIELD(_startAtAwake), FIELD(_glow), FIELD(_fadeGroup),
        FIELD(_arrowRectTransform), FIELD(_arrowOffset), FIELD(_pulseTime), FIELD(_arrowSpeedCurve))
REFLECT(TutorialUI_Standalone, Engine::Component, FIELD(_movement), FIELD(_carDriver), FIELD(_direction),
        FIELD(_controllableAction), FIELD(_movementKeys), FIELD(_driverKeys), FIELD(_keyboardMouseImages),
        FIELD(_gamepadImages))

void TutorialButtonIndicator::Awake() {
    // This must come before ResetIndicator, whose Show(0) puts the arrow at the remembered start
    // and would otherwise move it away from its place in the scene.
    if (_arrowRectTransform)
        _arrowStartPosition = _arrowRectTransform->AnchoredPosition();
    ResetIndicator();
    if (_startAtAwake)
        SetActive(true, false);
}

// The glow takes the strength as it is, while the arrow's is clamped: a curve that overshoots to
// 1.2 still leaves the arrow at its full offset. Either part may be missing.
void TutorialButtonIndicator::Show(float strength) const {
    if (_glow) {
        Engine::Color color = _glow->GetColor();
        color.a = strength;
        _glow->SetColor(color);
    }
    if (_arrowRectTransform)
        _arrowRectTransform->SetAnchoredPosition(_arrowStartPosition + _arrowOffset * Clamp01(strength));
}

void TutorialButtonIndicator::SetActive(bool value, bool immediately) {
    // ShowHand calls this every frame, and without the early return the pulse would start from
    // zero each time.
    if (value == _enabled)
        return;
    _enabled = value;
    StopAllRoutines();
    if (value)
        StartRoutine(Pulse());
    else
        Show(0);
    _fadeGroup->SetShown(value, FadeUnless(immediately));
}

// Unlike SetActive(false), this has no early return, so it also hides an indicator that counts as
// off but was left visible in the scene.
void TutorialButtonIndicator::ResetIndicator() {
    StopAllRoutines();
    _enabled = false;
    Show(0);
    _fadeGroup->Hide(Fade::None);
}

Engine::Routine TutorialButtonIndicator::Pulse() {
    // Unscaled time keeps the indicator pulsing while a tip has stopped the game.
    for (double time = 0;; time += Time::UnscaledDeltaTime()) {
        // The way runs from 0 to 2 and is folded back at 1. With a pulse time of 0.4, 0.1 seconds
        // give 0.25, and 0.6 seconds give 1.5, which becomes 0.5 on the way back; at 0.8 it begins
        // again.
        const float way = Engine::Mathf::Repeat(static_cast<float>(time) / _pulseTime, 2);
        Show(_arrowSpeedCurve.Evaluate(way < 1 ? way : 2 - way));
        co_await Engine::NextFrame();
    }
}

void TutorialUI_Standalone::Start() {
    if (!MappedInputManager::Instance()->IsMouseConnected())
        return SetObjectActive(false); // fingers need no keys
    MappedInputManager::Instance()->currentControllerChange.Add({this, &TutorialUI_Standalone::OnControllerChange});
    MappedInputManager::Instance()->controlMappingChange.Add({this, &TutorialUI_Standalone::NameKeys});
    TextsManager::onLanguageUpdate().Add({this, &TutorialUI_Standalone::NameKeys});
    // The events tell only of later changes, so the labels and pictures are filled in once by
    // hand.
    NameKeys();
}

void TutorialUI_Standalone::OnDestroy() {
    // The language handler goes first, because the return below would skip it and leave a callback
    // into a destroyed component.
    TextsManager::onLanguageUpdate().Remove({this, &TutorialUI_Standalone::NameKeys});
    if (!MappedInputManager::HasInstance())
        return;
    MappedInputManager::Instance()->currentControllerChange.Remove({this, &TutorialUI_Standalone::OnControllerChange});
    MappedInputManager::Instance()->controlMappingChange.Remove({this, &TutorialUI_Standalone::NameKeys});
}

void TutorialUI_Standalone::NameKeys() {
    namespace Action = MappedConstants::Action;
    const auto nameOf = [](int action) { // there is little room on a key
        return MappedInputManager::NameOf(MappedInputManager::Instance()->GetButtonIdentifier(action));
    };
    constexpr std::array movement = {Action::MoveForward, Action::StrafeLeft, Action::MoveBackward,
                                     Action::StrafeRight};
    // The labels must be in the order of the array. Fewer labels are fine, but a fifth one would
    // make at() throw.
    for (std::size_t i = 0; i < _movementKeys.size(); ++i)
        _movementKeys[i]->SetText(nameOf(movement.at(i)));
    constexpr std::array driving = {Action::MoveForward, Action::MoveBackward};
    for (std::size_t i = 0; i < _driverKeys.size(); ++i)
        _driverKeys[i]->SetText(nameOf(driving.at(i)));
    // The pictures are brought up to date along with the names. The handler ignores the
    // controller's name, so an empty one will do.
    OnControllerChange(MappedInputManager::Instance()->ControllerType, {});
}

void TutorialUI_Standalone::OnControllerChange(Engine::ControllerType type, const std::string&) {
    const bool isGamepad = type == Engine::ControllerType::Gamepad;
    const bool isTouchUsed = MappedInputManager::Instance()->IsTouchUsed(); // fingers need no keys
    for (Engine::SceneObject* image : _keyboardMouseImages)
        image->SetActive(!isGamepad && !isTouchUsed);
    // If he does not walk with the stick, only the last picture is shown. back() is reached only
    // inside the loop, so an empty list does no harm.
    for (Engine::SceneObject* image : _gamepadImages) // the last one turns him, the others would be the wrong stick
        image->SetActive(isGamepad && !isTouchUsed && (image == _gamepadImages.back() || WalksWithStick()));
}

void TutorialUI_Standalone::ShowMovement(bool isEnabled) {
    _movement->SetShown(isEnabled);
}

void TutorialUI_Standalone::ShowDirection(bool isEnabled) {
    _direction->SetShown(isEnabled);
}

// The direction help follows the driver help both ways, so hiding this one also hides a direction
// help that was asked for separately.
void TutorialUI_Standalone::ShowCarDriver(bool isEnabled) {
    _carDriver->SetShown(isEnabled);
    ShowDirection(isEnabled);
}

void TutorialUI_Standalone::ShowControllableAction(bool isEnabled) {
    _controllableAction->SetShown(isEnabled);
}

void TutorialUI_Standalone::PlaceControllableAction(const Engine::Vector3& button) const {
    _controllableAction->GetTransform().SetPosition(button);
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(TutorialUI, GameScreenComponent, FIELD(_asyncImages), FIELD(_tipGroup), FIELD(_tipLabel), FIELD(_tipShowTime),
        FIELD(_tipHideTime), FIELD(_tutorialStartedFadeGroup), FIELD(_actionButtons), FIELD(_cameraStickHints),
        FIELD(_hands), FIELD(_indicators), FIELD(_buttonTapEffects), FIELD(_uiStandalone))

void TutorialUI::OnScreenEnable(Character*) {
    for (AsynchronousImage* image : _asyncImages)
        image->Load();
    HideHands();
    HideTipImmediately();
    _tutorialStartedFadeGroup->Hide(Fade::None);
    // DirectionHelp needs no entry of its own, since CarDriverHelp(false) hides it too.
    for (const auto hide : {&TutorialUI::MovementHelp, &TutorialUI::CarDriverHelp, &TutorialUI::ControllableActionHelp})
        (this->*hide)(false);
    ButtonHintController::Instance().ChangeMode(ButtonHint::TipElementMode::Tutorial);
    // The tutorial gets this screen last, when everything is at rest; anything it shows in answer
    // would otherwise be hidden again by the lines above.
    if (TutorialLogic* tutorial = TutorialLogic::Current())
        tutorial->SetUI(this);
}

void TutorialUI::OnScreenDisable() {
    for (AsynchronousImage* image : _asyncImages)
        image->Unload();
    // Routines stop before the time scale is set, or a running tip could change it again in the
    // next frame. The routine that would have let time run again is gone as well, so the scale is
    // set here by hand.
    StopAllRoutines();
    Time::SetTimeScale(1);
    HideHands();
    HideTipImmediately();
    _tutorialStartedFadeGroup->Hide(Fade::None);
    ButtonHintController::Instance().ChangeMode(ButtonHint::TipElementMode::Default);
    if (TutorialLogic* tutorial = TutorialLogic::Current())
        tutorial->SetUI(nullptr);
}

void TutorialUI::LateUpdateComponent(Character*, bool) {
    const TutorialLogic* tutorial = TutorialLogic::Current();
    if (!tutorial)
        return;
    // Enemies come nearer on his left. Only fingers need the room below it, for the stick.
    constexpr float aboveStick = 272, aboveHealth = 84;
    auto& tip = *_tipGroup->GetComponent<Engine::RectTransform>();
    const bool isTouchUsed = MappedInputManager::Instance()->IsTouchUsed();
    tip.SetAnchoredPosition({tip.AnchoredPosition().x, isTouchUsed ? aboveStick : aboveHealth});
    // The text is asked for anew each frame, so it can change or become empty while the tip is up.
    // Before and after that time the tip's routines alone show and hide the group.
    if (_isTipShown)
        _tipGroup->SetShown(!_tipText().empty()); // some things are only said to who has keys
    if (_tipGroup->Enabled()) {
        // The scale is exactly 0 only once ShowTipRoutine has finished slowing down, so the line
        // about waiting does not appear during the slowdown.
        const bool isStopped = Time::TimeScale() == 0; // he can't even turn before he has done it
        _tipLabel->SetText(_tipText() + (isStopped
                                             ? "\n<color=#FFC752FF><size=19>" +
                                                   TextsManager::GetText("tutorial_game_waits") + "</size></color>"
                                             : ""));
    }
    // The pictures of the keys stand above what is said of them, however many lines that takes.
    constexpr float gap = 10;
    auto& keys = *_uiStandalone->GetComponent<Engine::RectTransform>();
    // The tip's position counts as its lower edge and that of the keys as their middle. Without
    // touch, a tip 60 high and keys 100 high give 84 + 60 + 10 + 50 = 204.
    keys.SetAnchoredPosition(
        {keys.AnchoredPosition().x, tip.AnchoredPosition().y + tip.Size().y + gap + keys.Size().y / 2});
    _uiStandalone->PlaceControllableAction(ButtonAt(HandPosition::ControllableActionButton).WorldPosition());
    const TutorialState state = tutorial->State();
    // The first match wins, so only one button is pointed at: an ability that can be used, then
    // the machine gun, then the context button.
    if (ButtonAt(HandPosition::ActionButton).Enabled() && tutorial->CanUseAbility())
        ShowHand(HandType::Right, HandPosition::ActionButton);
    else if (ButtonAt(HandPosition::ControllableActionButton).Enabled() && state == TutorialState::FireMachineGun)
        ShowHand(HandType::Left, HandPosition::ControllableActionButton);
    else if (ButtonAt(HandPosition::ContextButton).Enabled())
        ShowHand(HandType::Right, HandPosition::ContextButton);
    else
        HideHands();
    _cameraStickHints->ShowForTutorial(state == TutorialState::RunToObjectives && isTouchUsed);
}

const ActionButton& TutorialUI::ButtonAt(HandPosition position) const {
    switch (position) {
    case HandPosition::ActionButton:
        // The single ability button stands in for the first one whenever it is enabled. The cast
        // gives both branches a common type.
        return _actionButtons->SingleAbilityButton().Enabled()
                   ? static_cast<const ActionButton&>(_actionButtons->SingleAbilityButton())
                   : _actionButtons->FirstAbilityButton();
    case HandPosition::ControllableActionButton:
        return _actionButtons->ControllableAbilityButton();
    default:
        return _actionButtons->ContextButton();
    }
}

void TutorialUI::ShowHand(HandType type, HandPosition position) {
    const bool isTouchUsed = MappedInputManager::Instance()->IsTouchUsed();
    for (std::size_t i = 0; i < _hands.size(); ++i) {
        _hands[i]->GetTransform().SetPosition(ButtonAt(position).WorldPosition());
        // Hands are for touch only, while the indicators below serve every kind of input. Both
        // lists are indexed by their enum, so their order in the scene data matters.
        _hands[i]->SetActive(i == static_cast<std::size_t>(type) && isTouchUsed);
    }
    for (std::size_t i = 0; i < _indicators.size(); ++i) {
        const bool isWanted = i == static_cast<std::size_t>(position);
        // Only the wanted indicator is moved; the one that is fading out stays at its old button
        // instead of jumping to the new one.
        if (isWanted)
            _indicators[i]->GetTransform().SetPosition(ButtonAt(position).WorldPosition());
        _indicators[i]->SetActive(isWanted, false);
    }
}

void TutorialUI::HideHands() {
    for (Engine::SceneObject* hand : _hands)
        hand->SetActive(false);
    for (TutorialButtonIndicator* indicator : _indicators)
        indicator->SetActive(false, false);
}

void TutorialUI::Tap(HandPosition position) {
    Engine::SceneObject& effect = *_buttonTapEffects[static_cast<std::size_t>(position)];
    // Switching it off first makes the effect come on anew, even if the last tap left it active.
    effect.SetActive(false);
    effect.SetActive(true); // what has never been active takes no other place than its own
    effect.GetTransform().SetPosition(ButtonAt(position).WorldPosition());
}

void TutorialUI::EnableCameraStick() {
    if (ScreenJoystick* stick = Screen().CameraStick())
        stick->SetIsEnabled(true);
}

void TutorialUI::SetStartTextActive(bool isActive) {
    _tutorialStartedFadeGroup->SetShown(isActive);
}

// IsTipEnabled holds from this call until the hiding has ended. IsTipShown holds only from the end
// of the showing until HideTip is called.
void TutorialUI::ShowTip(Text text, Engine::Action<> onShow, Engine::Action<> onHide, float delay, bool changeTime) {
    StopAllRoutines();
    _tipText = std::move(text);
    _isTipEnabled = true;
    _isTipShown = false;
    StartRoutine(ShowTipRoutine(std::move(onShow), std::move(onHide), delay, changeTime));
}

Engine::Routine TutorialUI::ShowTipRoutine(Engine::Action<> onShow, Engine::Action<> onHide, float delay,
                                           bool changeTime) {
    // A tip before this one may have slowed the game down.
    if (!changeTime)
        Time::SetTimeScale(1);
    if (delay > 0)
        co_await Engine::UnscaledSeconds(delay);
    // An empty text neither shows the group nor stops the game, yet the tip still counts as shown
    // and onShow runs, so the tutorial can go on.
    if (!_tipText().empty()) {
        _tipGroup->Show();
        for (float time = 0; time < _tipShowTime; time += static_cast<float>(Time::UnscaledDeltaTime())) {
            // With a show time of 0.5, the scale is 0.8 after 0.1 seconds and 0.5 after 0.25.
            if (changeTime)
                Time::SetTimeScale(std::max(0.0f, 1 - time / _tipShowTime));
            co_await Engine::NextFrame();
        }
        // The loop ends before its formula reaches 0, so the full stop is set here.
        if (changeTime)
            Time::SetTimeScale(0);
    }
    // The callback and the flag are set before onShow, which may itself call HideTip; set
    // afterwards, the flag would mark a tip as shown that is already going.
    _onTipHide = std::move(onHide);
    _isTipShown = true;
    onShow();
}

void TutorialUI::HideTip(bool changeTime) {
    // Cleared at once, or the next late update would show the group again while it fades out.
    _isTipShown = false;
    StartRoutine(HideTipRoutine(changeTime));
}

// changeTime should match that of ShowTip: after a tip that stopped the game, false leaves the
// scale at 0.
Engine::Routine TutorialUI::HideTipRoutine(bool changeTime) {
    _tipGroup->Hide();
    for (float time = 0; time < _tipHideTime; time += static_cast<float>(Time::UnscaledDeltaTime())) {
        if (changeTime)
            Time::SetTimeScale(time / _tipHideTime);
        co_await Engine::NextFrame();
    }
    if (changeTime)
        Time::SetTimeScale(1);
    // The member is emptied before the call, so the callback runs once at most, and a tip without
    // one is skipped.
    if (const Engine::Action<> onHide = std::exchange(_onTipHide, {}))
        onHide();
    _isTipEnabled = false;
}

// This neither stops routines nor sets the time scale nor runs onHide; OnScreenDisable does the
// first two itself before calling it.
void TutorialUI::HideTipImmediately() {
    _tipGroup->Hide(Fade::None);
    _isTipEnabled = _isTipShown = false;
}

} // namespace Game::UI::GameScreenComponents
