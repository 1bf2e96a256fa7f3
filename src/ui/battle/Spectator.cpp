/*
 * Gives a spectator a row of cards, one for each player he can follow, and works out which
 * character that is. When the screen opens for a spectator, the players are dealt out to the
 * cards. Clicks and keys only move an index, which PickTarget turns into a character. Each late
 * update first hands cards of the dead to waiting players and then redraws the cards for the
 * target it was given. Characters are held by Refs that may run empty, so they are tested before
 * use. A separate component names the one who is watched.
 */
#include "ui/battle/Spectator.h"

#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle/tutorial/TutorialTips.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/Health.h"
#include "characters/PickableLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "content/battle/MissionType.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/input/Input.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/displays/ObjectivePointers.h"
#include "ui/framework/OwnKeys.h"
#include "ui/social/MatesReady.h"
#include "ui/widgets/controls/FadeGroup.h"

#include <algorithm>
#include <array>
#include <utility>

namespace Game::UI::GameScreenComponents {

using Engine::Input;
using Engine::Key;

REFLECT(SpectatorPlayerElement, Engine::Component, FIELD(_button), FIELD(_targetName),
        FIELD(_keyLabel, Engine::MayBeMissing), FIELD(_targetNameMasked, Engine::MayBeMissing), FIELD(_targetIndicator),
        FIELD(_targetIndicatorMasked, Engine::MayBeMissing), FIELD(_healthBarValue), FIELD(_healthBarBack),
        FIELD(_healthBarGroup), FIELD(_bagIndicator), FIELD(_canvasGroup))
REFLECT(SpectatorController, GameScreenComponent, FIELD(_controlsRoot), FIELD(_elementTemplate), FIELD(_padding),
        FIELD(_cardsPerTeam), FIELD(_fixedCameraButton), FIELD(_fixedCameraIndicator), FIELD(_manualCameraIndicator),
        FIELD(_cameraKeyLabel))
REFLECT(SpectatorInfo, GameScreenComponent, FIELD(_fadeGroup), FIELD(_nameLabel), FIELD(_leaveLabel), FIELD(_yAlone))

void SpectatorPlayerElement::Awake() {
    _button->onClick.Add([this] { OnClick.Raise(); });
}

void SpectatorPlayerElement::SetKey(int digit) const {
    if (_keyLabel)
        _keyLabel->SetText(std::to_string(digit));
}

// The old choice is cleared first. Otherwise FindLastTarget would keep the former player's
// character whenever none of the new ones is the active avatar.
void SpectatorPlayerElement::SetTargets(const std::vector<Character*>& targets) {
    _targets.assign(targets.begin(), targets.end());
    _lastTarget = nullptr;
    FindLastTarget();
}

// Drops characters that are gone, then prefers the active avatar. If there is none, the earlier
// choice stays, so the card does not jump to another character between two lives. The first one
// left steps in only when the earlier choice is empty.
void SpectatorPlayerElement::FindLastTarget() {
    std::erase_if(_targets, [](const Engine::Ref<Character>& target) { return !target; });
    const auto active = std::ranges::find_if(
        _targets, [](const Engine::Ref<Character>& target) { return target->battleLogic->sync.isActiveAvatar; });
    if (active != _targets.end())
        _lastTarget = *active;
    else if (!_lastTarget && !_targets.empty())
        _lastTarget = _targets.front();
}

void SpectatorPlayerElement::UpdateView(const Character* cameraTarget) {
    FindLastTarget();
    SetObjectActive(HasTargets());
    // Past this point _lastTarget is set, because FindLastTarget finds one whenever any target is
    // left. The code below dereferences it without a test.
    if (!HasTargets())
        return;
    for (Engine::UIText* name : {_targetName, _targetNameMasked})
        if (name)
            name->SetText(ClansConfig::FixString(_lastTarget->battleLogic->Name));
    const TeamId team = _lastTarget->Team();
    const UIConfig& look = UIConfig::Instance();
    // For other teams the bar keeps the colour that it has.
    if (team == TeamId::GANG || team == TeamId::SWAT)
        _healthBarBack->SetColor(team == TeamId::GANG ? look.orangeColor : look.lightBlueColor);
    const MappedInputManager& input = *MappedInputManager::Instance();
    if (_keyLabel) // fingers and gamepads have no digits
        _keyLabel->SetObjectActive(!input.IsTouchUsed() && input.ControllerType != Engine::ControllerType::Gamepad);
    // Any character of the player counts, not just the one whose name and health the card shows.
    const bool isFollowed = std::ranges::any_of(
        _targets, [cameraTarget](const Engine::Ref<Character>& target) { return target.Get() == cameraTarget; });
    for (Engine::UIImage* indicator : {_targetIndicator, _targetIndicatorMasked})
        if (indicator)
            indicator->SetEnabled(isFollowed);
    _canvasGroup->alpha = isFollowed ? 1 : 0.7f;
    const Health& health = *_lastTarget->Health();
    _healthBarGroup->SetActive(!health.IsDead);
    // With 30 of 120 health the bar is filled to 0.25.
    _healthBarValue->SetFillAmount(static_cast<float>(health.GetValue()) / static_cast<float>(health.GetMaxValue()));
    _bagIndicator->SetEnabled(_lastTarget->picker && _lastTarget->picker->GetItem(PickableItemType::MoneyCase));
    // The cast gives null when the compass has no pointer of its own or one of another kind. The
    // indicator then keeps its sprite.
    const auto* carried =
        dynamic_cast<const MoneyCaseCompassPointer*>(GameScreen::Instance()->Compass()->CustomCompassPointer());
    if (carried)
        _bagIndicator->SetSprite(carried->Sign());
}

void SpectatorController::Init() {
    _fixedCameraButton->onClick.Add([this] { _isCameraFixed = !_isCameraFixed; });
}

void SpectatorController::OnScreenEnable(Character*) {
    if (!LocalSettings::Instance().IsSpectator)
        return;
    ShareOutPlayers();
}

void SpectatorController::MakeCards(int count) {
    // Destroys the old cards and resets the chosen index to -1, so a new row starts without a
    // choice.
    OnScreenDisable();
    for (int i = 0; i < count; ++i) {
        SpectatorPlayerElement& card = Engine::Instantiate(*_elementTemplate, &_controlsRoot->GetTransform());
        auto& place = *card.GetComponent<Engine::RectTransform>();
        // Spreads the cards evenly around the middle of the root. Four cards get -1.5, -0.5, 0.5
        // and 1.5; at a width of 100 and a padding of 10 they stand at -165, -55, 55 and 165.
        const float fromMiddle = static_cast<float>(i) - static_cast<float>(count - 1) / 2;
        place.SetAnchoredPosition({fromMiddle * (place.GetRect().width + _padding), 0});
        // The click stores a position in _controls, so the order of that list must not change
        // while the cards live.
        card.OnClick.Add([this, i] { _lastTargetIndex = i; });
        // The tenth card gets 0, in line with the order of the digits in PressedCard.
        card.SetKey((i + 1) % 10);
        _controls.push_back(&card);
    }
}

// The first players of each team, in the order of their characters. Where everybody fights for himself, or all fight
// together, the first ones of all.
void SpectatorController::ShareOutPlayers() {
    std::vector<std::vector<Character*>> players = BattleManager::Instance()->CharactersByPlayer();
    const auto countOf = [&](TeamId team) {
        return static_cast<int>(
            std::ranges::count_if(players, [team](const auto& player) { return player.front()->Team() == team; }));
    };
    const bool areAllies = BattleManager::Instance()->MissionType() == MissionType::ZombieMode;
    const int most = std::max(countOf(TeamId::SWAT), countOf(TeamId::GANG));
    const bool hasSides = most > 0 && !areAllies;
    constexpr int fewest = 3;
    // With sides, the larger team sets the size of both halves; without them, half of all players
    // does, rounded up. If _cardsPerTeam is 5, teams of 4 and 2 get 4 cards each, and 7 players
    // without sides also get 4 per half. The inner min keeps the lower bound from exceeding the
    // upper one, which std::clamp does not allow.
    const int perTeam = std::clamp(hasSides ? most : static_cast<int>(players.size() + 1) / 2,
                                   std::min(fewest, _cardsPerTeam), _cardsPerTeam);
    // Allies share one row without halves, so the count need not be even: three of them get three
    // cards.
    const int count = areAllies ? std::clamp(most, 1, 2 * _cardsPerTeam) : 2 * perTeam;
    // Cards are kept when their number still fits, and with them the chosen index.
    if (std::ssize(_controls) != count)
        MakeCards(count);
    // All cards must be empty before the dealing starts, since a free card is recognised by having
    // no targets.
    for (SpectatorPlayerElement* card : _controls)
        card->SetTargets({});
    _withoutCard.clear();
    for (std::vector<Character*>& player : players) {
        const TeamId team = player.front()->Team();
        if (team == TeamId::ZOMBIE || (hasSides && team != TeamId::GANG && team != TeamId::SWAT))
            continue;
        // With 4 cards per team, SWAT searches positions 0 to 3 and GANG 4 to 7. Without sides
        // everyone searches the whole row. Who finds no free card waits in _withoutCard, in the
        // same order.
        const auto first = _controls.begin() + (hasSides && team == TeamId::GANG ? perTeam : 0);
        const auto end = hasSides ? first + perTeam : _controls.end();
        const auto free = std::find_if(first, end, [](const auto* card) { return !card->HasTargets(); });
        if (free != end)
            (*free)->SetTargets(player);
        else
            _withoutCard.emplace_back(player.begin(), player.end());
    }
    // Chooses the first card whose player meets the condition and tells whether there was one. The
    // chain below thus stops at its first success, and if nobody fits, the index stays as it was.
    const auto follow = [this](auto isWanted) {
        const auto card = std::ranges::find_if(_controls, [&](const auto* other) {
            return other->HasTargets() && isWanted(other->LastTarget()->battleLogic->playerId);
        });
        if (card != _controls.end())
            _lastTargetIndex = static_cast<int>(card - _controls.begin());
        return card != _controls.end();
    };
    // His line was broken, and he goes on with the same one. At first he sees whom he came for.
    follow([this](const std::string& id) { return id == _lastPlayer; }) ||
        follow([](const std::string& id) { return Group::Instance().IsAlreadyMember(id); }) ||
        follow([](const std::string& id) { return Friends::Instance().IsAlreadyFriend(id); });
}

// Whoever is out for good leaves his card to somebody who has none, unless he is still looked at.
void SpectatorController::PassOnCards(const Character* followed) {
    // Where players come back to life, a dead one keeps his card.
    if (_withoutCard.empty() || !BattleManager::Instance()->GameLogic()->HasOneLife())
        return;
    for (SpectatorPlayerElement* card : _controls) {
        const Character* last = card->LastTarget();
        if (!last || last == followed || !last->Health()->IsDead)
            continue;
        // Those who died or vanished while waiting are dropped first, so a card does not pass from
        // one dead player to another.
        std::erase_if(_withoutCard,
                      [](const auto& player) { return !player.front() || player.front()->Health()->IsDead; });
        if (_withoutCard.empty())
            return;
        // SetTargets takes plain pointers, so Refs that have run empty are left out. The first
        // character was just found alive, so the list has at least one entry.
        std::vector<Character*> next;
        for (const Engine::Ref<Character>& character : _withoutCard.front())
            if (character)
                next.push_back(character.Get());
        card->SetTargets(next);
        _withoutCard.erase(_withoutCard.begin());
    }
}

void SpectatorController::OnScreenDisable() {
    _lastTargetIndex = -1; // the next match may have fewer players
    // The list is emptied before the cards are destroyed, so _controls does not keep pointers to
    // them.
    for (SpectatorPlayerElement* card : std::exchange(_controls, {}))
        Engine::Destroy(&card->GetSceneObject());
}

// Tries each card at most once. If nobody has one, the search ends after a full round instead of
// running on.
int SpectatorController::NextCard(int index, int step) const {
    const int count = static_cast<int>(_controls.size());
    for (int i = 0; i < count; ++i) {
        // Adding count keeps the left side of % from going negative: with 6 cards, a step of -1
        // from 0 leads to 5, and a step of 1 from -1 leads to 0.
        index = (index + step + count) % count;
        if (_controls[index]->HasTargets())
            break;
    }
    return index;
}

// The arrows go round.
int SpectatorController::PressedCard() const {
    // The place of a key in this list is the index of its card: 1 chooses index 0, and 0 chooses
    // index 9.
    constexpr std::array digits = {Key::Alpha1, Key::Alpha2, Key::Alpha3, Key::Alpha4, Key::Alpha5,
                                   Key::Alpha6, Key::Alpha7, Key::Alpha8, Key::Alpha9, Key::Alpha0};
    const int count = static_cast<int>(_controls.size());
    const MappedInputManager& keys = *MappedInputManager::Instance();
    if (keys.GetButtonDown(MappedConstants::Action::Left))
        return NextCard(_lastTargetIndex, -1);
    if (keys.GetButtonDown(MappedConstants::Action::Right))
        return NextCard(_lastTargetIndex, 1);
    const auto pressed = std::ranges::find_if(digits, [](Key digit) { return Input::GetKeyDown(digit); });
    const int chosen = static_cast<int>(pressed - digits.begin());
    // A digit whose card has nobody leaves the choice alone.
    return chosen < count && _controls[chosen]->HasTargets() ? chosen : _lastTargetIndex;
}

Character* SpectatorController::PickTarget() {
    if (_controls.empty()) {
        _lastTargetIndex = -1;
        return nullptr;
    }
    // Must come before the index is used below. The first card that somebody has is taken when
    // nothing was chosen yet.
    if (_lastTargetIndex < 0)
        _lastTargetIndex = NextCard(-1, 1);
    if (UseOwnKeys())
        _lastTargetIndex = PressedCard();
    Character* target = _controls[_lastTargetIndex]->LastTarget();
    // Remembered only while there is a target, so the name survives an empty card and
    // ShareOutPlayers can find the same player again.
    if (target)
        _lastPlayer = target->battleLogic->playerId;
    return target;
}

void SpectatorController::LateUpdateComponent(Character* target, bool) {
    const bool isSpectator = LocalSettings::Instance().IsSpectator;
    const bool hasKeys = isSpectator && UseOwnKeys();
    // Flips the same flag as the button on the screen.
    if (hasKeys && (Input::GetKeyDown(Key::Space) || Input::GetButtonDown(Engine::GamepadButton::South)))
        _isCameraFixed = !_isCameraFixed;
    _fixedCameraButton->SetObjectActive(isSpectator);
    _fixedCameraIndicator->SetEnabled(_isCameraFixed);
    _manualCameraIndicator->SetEnabled(!_isCameraFixed);
    const MappedInputManager& input = *MappedInputManager::Instance();
    const bool isOnGamepad = input.ControllerType == Engine::ControllerType::Gamepad;
    _cameraKeyLabel->SetObjectActive(!input.IsTouchUsed());
    _cameraKeyLabel->SetText(
        TextsManager::GetTextFormat("spectator_camera_key", isOnGamepad ? MappedInputManager::NameOfButton("A")
                                                                        : MappedInputManager::NameOf("Space")));
    // Runs before the redraw, so a card that changes hands shows its new player in this same
    // update.
    PassOnCards(target);
    for (SpectatorPlayerElement* card : _controls)
        card->UpdateView(target);
}

void SpectatorInfo::LateUpdateComponent(Character* target, bool immediately) {
    const BattleManager& battle = *BattleManager::Instance();
    // His own character does not count as watched, even when the camera stays on it after his
    // death.
    const bool isWatching = target && !battle.IsLocalPlayerAlive() && target != battle.LocalCharacter();
    const bool hasHint = !MappedInputManager::Instance()->IsTouchUsed();
    _leaveLabel->SetObjectActive(hasHint);
    _leaveLabel->SetText(TextsManager::GetTextFormat("gamescreen_leave_hint", ButtonOf(MappedConstants::Action::Menu)));
    _nameLabel->GetRectTransform().SetAnchoredPosition({0, hasHint ? 0 : _yAlone});
    _fadeGroup->SetShown(isWatching, FadeUnless(immediately));
    // Without a target or a name the old text stays, so the label does not go blank while the
    // group fades out.
    if (target && !target->battleLogic->playerName.empty())
        _nameLabel->SetText(NameInMatch(*target->battleLogic));
}

} // namespace Game::UI::GameScreenComponents
