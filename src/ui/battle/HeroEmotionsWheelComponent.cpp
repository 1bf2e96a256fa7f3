/*
 * Lets the player send an emotion from a wheel in battle. The base class fills the wheel, places
 * it for the mode and sends what is clicked, but hides itself in every frame; ShownEmotionsWheel
 * replaces that update and adds the choice by key, mouse or stick. There a press opens the wheel,
 * the cursor highlights an item, and letting go sends it through the same handler as a click.
 * _opening tells whether the key is held or was only tapped, and Close resets it.
 */
#include "ui/battle/HeroEmotionsWheelComponent.h"

#include "account/Account.h"
#include "battle/BattleManager.h"
#include "battle/tutorial/TutorialLogic.h"
#include "characters/Character.h"
#include "characters/controllable/PoseControllables.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "content/battle/LevelData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "core/settings/LocalSettings.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "session/ClientManager.h"
#include "session/MatchInfo.h"
#include "ui/battle/ScreenInput.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/loadout/EmotionsWheel.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/TapButton.h"

#include <algorithm>
#include <cmath>

namespace Game::UI::GameScreenComponents {

namespace Action = MappedConstants::Action;

REFLECT(HeroEmotionsWheelComponent::GameModeSettings, Engine::NoBase, FIELD(mainButtonPosition),
        FIELD(emotionWheelPosition), FIELD(missionType))
REFLECT(HeroEmotionsWheelComponent, GameScreenComponent, FIELD(_actionsWheel), FIELD(_mainChatButtonGroup),
        FIELD(_mainChatButton), FIELD(_gameModeSettings))
REFLECT(ShownEmotionsWheel, HeroEmotionsWheelComponent, FIELD(_stickSign))

void HeroEmotionsWheelComponent::Init() {
    _mainChatButton->onPointerDown.Add(this, &HeroEmotionsWheelComponent::OnChatButtonPressed);
    _actionsWheel->OnItemClick.Add(this, &HeroEmotionsWheelComponent::OnActionsWheelItemClicked);
}

void HeroEmotionsWheelComponent::InitFromMatchInfo(const MatchInfo& info) {
    // A spectator has no part in the match, so there are no emotions of his to look up in it.
    if (!LocalSettings::Instance().IsSpectator)
        _actionsWheel->FillEmotions(info, Account::Instance().PlayerId());
}

void HeroEmotionsWheelComponent::OnScreenEnable(Character*) {
    // A match that this device alone decides has no document.
    if (!ClientManager::Instance()->CurrentMatchInfo())
        _actionsWheel->FillEmotions(Account::Instance());
    PlaceForMode();
    // Close is virtual, so in ShownEmotionsWheel this also forgets an opening left from the last
    // battle.
    Close(true);
}

void HeroEmotionsWheelComponent::PlaceForMode() const {
    const LevelData* level = BattleManager::Instance()->Level();
    // Without a level the entry for the undefined mode is looked for. If there is no entry, button
    // and wheel stay where they are.
    const auto place = std::ranges::find(_gameModeSettings, level ? level->missionType : MissionType::Undefined,
                                         &GameModeSettings::missionType);
    if (place == _gameModeSettings.end())
        return;
    _mainChatButtonGroup->GetComponent<Engine::RectTransform>()->SetAnchoredPosition(place->mainButtonPosition);
    _actionsWheel->GetComponent<Engine::RectTransform>()->SetAnchoredPosition(place->emotionWheelPosition);
}

void HeroEmotionsWheelComponent::LateUpdateComponent(Character*, bool) {
    // This class keeps button and wheel out of sight; ShownEmotionsWheel overrides the method
    // without calling it.
    _mainChatButtonGroup->Hide(Fade::None);
    Close(true);
}

void ShownEmotionsWheel::LateUpdateComponent(Character* target, bool immediately) {
    const Controllable* seat = target ? target->CurrentControllable() : nullptr;
    const BattleManager& battle = *BattleManager::Instance();
    const bool canSend = !TutorialLogic::Current() && battle.IsLocalPlayerAlive() && !battle.IsGameFinished &&
                         !LocalSettings::Instance().IsSpectator &&
                         !(seat && seat->HasProperty(Controllable::Property::HideEmotionsHud));
    const MappedInputManager& keys = *MappedInputManager::Instance();
    _mainChatButtonGroup->SetShown(canSend, FadeUnless(immediately));
    // Closes in the middle of a choice too, for instance when the player is eliminated with the
    // key held, so nothing is sent afterwards.
    if (!canSend)
        return Close(immediately);
    _actionsWheel->OfferTaunts(!seat || dynamic_cast<const EmotionControllable*>(seat));
    if (ScreenInput::HasSomethingToChoose()) { // the keys and the stick are meant for that
        // Only a choice by key is broken off. A wheel opened with the chat button takes clicks and
        // may stay.
        if (IsPicking())
            Close(false);
        return;
    }
    if (keys.GetButtonDown(Action::SendEmoji)) {
        // The second press after a tap closes the wheel without sending.
        if (_opening == Opening::Tapped)
            return Close(false);
        OpenByKey();
    }
    if (IsPicking())
        PickByKey();
}

void ShownEmotionsWheel::OpenByKey() {
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // Every opening counts as held at first; PickByKey makes it a tapped one when the key is let
    // go early.
    _opening = Opening::Held;
    _openedAt = Engine::Time::UnscaledTime();
    _radialCursor = {};
    const auto* signs = keys.ControllerType == Engine::ControllerType::Gamepad
                            ? GamepadSpriteCollection::Of(keys.ControllerName)
                            : nullptr;
    // The sign of the stick is shown to gamepads only, and null leaves it without a picture.
    _stickSign->Show(signs ? signs->GlyphFor(Action::SelectEmotionX) : nullptr);
    _actionsWheel->Show(false);
}

void ShownEmotionsWheel::PickByKey() {
    constexpr double tapTime = 0.3;
    const MappedInputManager& keys = *MappedInputManager::Instance();
    // Read before PickByCursor changes the highlight: in a tapped wheel the item is sent in the
    // frame in which the stick goes back to the middle, when nothing is highlighted any more.
    ActionsWheelItem* const before = _actionsWheel->HighlightedItem();
    PickByCursor();
    ActionsWheelItem* const picked = _actionsWheel->HighlightedItem();
    if (_opening == Opening::Tapped) {
        // Whoever takes the keyboard has no stick in his hands any more that could pick.
        if (keys.GetButtonDown(Action::Close) || keys.ControllerType != Engine::ControllerType::Gamepad)
            Close(false);
        else if (before && !picked)
            OnActionsWheelItemClicked(*before);
    } else if (!keys.GetButton(Action::SendEmoji)) {
        // A gamepad button let go after 0.2 seconds with nothing picked leaves the wheel open for
        // the stick; after 0.5 seconds it closes. With a keyboard it closes in both cases.
        if (picked)
            OnActionsWheelItemClicked(*picked);
        else if (keys.ControllerType == Engine::ControllerType::Gamepad &&
                 Engine::Time::UnscaledTime() - _openedAt < tapTime)
            _opening = Opening::Tapped;
        else
            Close(false);
    }
}

// A mouse moves the cursor on, a stick holds it where it points.
void ShownEmotionsWheel::PickByCursor() {
    constexpr float mouseSpeed = 0.3f, deadZone = 0.35f;
    constexpr double sameMoment = 0.2; // whoever lets go of stick and button means where he pointed
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const Engine::Vector2 moved = {keys.GetAxis(Action::SelectEmotionX), keys.GetAxis(Action::SelectEmotionY)};
    if (keys.ControllerType != Engine::ControllerType::Gamepad) {
        // Movements add up: a mouse movement of 2 to one side moves the cursor by 0.6, beyond the
        // dead zone of 0.35, and an item is highlighted.
        _radialCursor = _radialCursor + moved * mouseSpeed;
    } else if (std::hypot(moved.x, moved.y) >= deadZone) {
        _radialCursor = moved;
        _pointedAt = Engine::Time::UnscaledTime();
    } else if (_opening == Opening::Tapped || Engine::Time::UnscaledTime() - _pointedAt > sameMoment) {
        // A tapped wheel forgets the direction at once, since the return of the stick is what
        // sends. A held one keeps it for 0.2 seconds, so that letting go of the stick just before
        // the button still picks the item.
        _radialCursor = {};
    }
    const float length = std::hypot(_radialCursor.x, _radialCursor.y);
    // Without this limit a long mouse movement would have to be taken back entirely before the
    // cursor could point the other way.
    if (length > 1)
        _radialCursor = _radialCursor * (1 / length);
    _actionsWheel->Highlight(length < deadZone ? nullptr : FindPicked());
}

ActionsWheelItem* ShownEmotionsWheel::FindPicked() const {
    // The angle lies between -180 and 180: a cursor at (0, -1) gives 0, one at (-1, 0) gives 90
    // and one at (1, 0) gives -90. If the wheel has no item at -90, it is asked again for 270.
    const float angle = std::atan2(-_radialCursor.x, -_radialCursor.y) * Engine::Mathf::RadToDeg;
    ActionsWheelItem* item = _actionsWheel->GetItemByAngle(angle);
    return item ? item : _actionsWheel->GetItemByAngle(angle + 360); // the wheel begins at its top
}

void HeroEmotionsWheelComponent::OnChatButtonPressed(Engine::PointerEventData&) {
    if (_actionsWheel->IsShown())
        _actionsWheel->Hide(false);
    else
        _actionsWheel->Show(false);
}

void HeroEmotionsWheelComponent::OnActionsWheelItemClicked(ActionsWheelItem& item) {
    // The cast is not checked, so the wheel may hold only items of this type. An item without an
    // emotion sends nothing but still closes the wheel.
    const HeroEmotionData* emotion = static_cast<HeroEmotionActionsWheelItem&>(item).EmotionData();
    if (emotion)
        BattleManager::Instance()->SendHeroEmotionMessage(emotion->HeroEmotionId());
    Close(false);
}

bool HeroEmotionsWheelComponent::IsShown() const {
    return _actionsWheel->IsShown();
}

bool HeroEmotionsWheelComponent::GoBack() {
    // Asked before Close hides the wheel. The answer tells the screen whether this press has been
    // used up.
    const bool isOpen = IsShown();
    Close(false);
    return isOpen;
}

void HeroEmotionsWheelComponent::Close(bool immediately) {
    // A wheel that is already hidden gets no new fade, though the update may call this in every
    // frame. An immediate close is always carried out.
    if (_actionsWheel->IsShown() || immediately)
        _actionsWheel->Hide(immediately);
}

void ShownEmotionsWheel::Close(bool immediately) {
    // Reset even when the wheel is already hidden, or the next update would go on picking.
    _opening = Opening::None;
    HeroEmotionsWheelComponent::Close(immediately);
}

} // namespace Game::UI::GameScreenComponents
