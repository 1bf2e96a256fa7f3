/*
 * Rewards the first opening of a loot box in a battle royale and shows an egg above the boxes that
 * nobody has unlocked yet. After loading it subscribes to the rules, and at the battle's start to
 * the boxes themselves. Openings that count add up by player in _playerEventScores, which turns
 * into awards when that player's match result is generated. The eggs and OnBoxScored run beside
 * this for display: they follow the closing of a box, work out the points anew and don't touch the
 * scores.
 */
#include "battle/events/EasterBattleRoyaleLogic.h"

#include "battle/BattlePlayer.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "config/model/ContentCheck.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(BattleRoyaleBoxEggDisplay, Utils::FastBehaviour, FIELD(_animator), FIELD(_idleAnimationStateName),
        FIELD(_fadeAnimationStateName), FIELD(_fadeAnimationDuration))
REFLECT(Easter2021BattleRoyaleLogic::LootBoxScores, Engine::NoBase, FIELD(_boxType), FIELD(_scoresAmount))
REFLECT(Easter2021BattleRoyaleLogic::MatchParticipationBonusConfig, Engine::NoBase, FIELD(_patchIdLootBoxOpen),
        FIELD(_patchIdHatPremiumBonus))
REFLECT(Easter2021BattleRoyaleLogic, Easter2021BattleLogic, FIELD(_boxEggDisplayTemplate), FIELD(_lootBoxScoresConfig),
        FIELD(_matchParticipationConfig))

void BattleRoyaleBoxEggDisplay::Show() {
    // A fade still under way would otherwise switch the egg off again after it was shown.
    StopAllRoutines();
    SetObjectActive(true);
    PlayAnimation(_idleAnimationStateName);
}

// An egg that isn't active in the hierarchy goes at once even when a fade was asked for, as there
// is nothing to see.
void BattleRoyaleBoxEggDisplay::Hide(bool immediately) {
    if (immediately || !IsActiveInHierarchy())
        SetObjectActive(false);
    else
        StartRoutine(Fade());
}

// The state name changes as soon as the fade begins, so IsShown() is already false while the
// object is still active. That keeps a second closing from hiding the egg, or announcing points,
// twice.
Engine::Routine BattleRoyaleBoxEggDisplay::Fade() {
    PlayAnimation(_fadeAnimationStateName);
    co_await Engine::Seconds(_fadeAnimationDuration);
    SetObjectActive(false);
}

// The state is remembered even while the egg is inactive; OnEnable() then catches up with it.
void BattleRoyaleBoxEggDisplay::PlayAnimation(const std::string& state) {
    _currentAnimationStateName = state;
    if (IsActiveInHierarchy())
        _animator->Play(state);
}

void BattleRoyaleBoxEggDisplay::OnEnable() {
    FastBehaviour::OnEnable();
    if (!_currentAnimationStateName.empty() && !_animator->GetCurrentState().IsName(_currentAnimationStateName))
        _animator->Play(_currentAnimationStateName);
}

int Easter2021BattleRoyaleLogic::GetLootBoxOpenScore(Data::BoxType type) const {
    const auto found = std::ranges::find(_lootBoxScoresConfig, type, &LootBoxScores::_boxType);
    return found == _lootBoxScoresConfig.end() ? 0 : found->_scoresAmount;
}

// Each entry also finds itself, so a count of 1 means that its type is unique. The message is
// filled in either way and has a meaning only when the result is false. An empty list passes.
bool Easter2021BattleRoyaleLogic::ValidateLootBoxScoresConfig(std::string& message) const {
    message = "Duplicate rarities detected";
    return std::ranges::all_of(_lootBoxScoresConfig, [this](const LootBoxScores& scores) {
        return std::ranges::count(_lootBoxScoresConfig, scores._boxType, &LootBoxScores::_boxType) == 1;
    });
}

void Easter2021BattleRoyaleLogic::ProcessMatchLoadingFinished(const MatchInfo&) {
    BattleManager& battle = *BattleManager::Instance();
    if (auto* rules = dynamic_cast<BattleRoyaleGameLogic*>(battle.GameLogic())) {
        rules->OnLootBoxOpened.Add(this, &Easter2021BattleRoyaleLogic::ProcessLootBoxOpened);
        rules->OnBattleRoyaleMatchResultGenerationStarted.Add(
            this, &Easter2021BattleRoyaleLogic::ProcessMatchResultGenerationStarted);
    } else {
        Engine::Log::Error("Easter2021 battle royale error: match loaded but no BR logic found");
    }
    // When the battle is already on, waiting for its start would be too late, so the handler is
    // called directly.
    if (battle.IsGameStarted)
        OnBattleStarted();
    else
        battle.OnGameStart.Add(this, &Easter2021BattleRoyaleLogic::OnBattleStarted);
}

void Easter2021BattleRoyaleLogic::OnBattleStarted() {
    BattleManager::Instance()->OnGameStart.Remove(this, &Easter2021BattleRoyaleLogic::OnBattleStarted);
    for (AbstractBox* box : Engine::Scenes::FindObjects<AbstractBox>(true)) {
        // The rules tell of the others.
        if (NetworkEnviroment::IsHost() && dynamic_cast<BattleRoyale::PostMortemBox*>(box))
            box->OnBoxOpened.Add(this, &Easter2021BattleRoyaleLogic::ProcessLootBoxOpened);
        if (NetworkEnviroment::IsServer())
            continue;
        // The egg goes when the box is closed again, not at the moment it opens.
        box->OnBoxClosed.Add(this, &Easter2021BattleRoyaleLogic::ProcessClientClosedLootbox);
        AddEggDisplay(*box);
    }
    if (!NetworkEnviroment::IsServer())
        StartRoutine(CheckEggDisplays());
}

// A box that was unlocked before gets its egg too, but hidden without a fade, so that
// _boxEggDisplays has an entry for each box handled here.
void Easter2021BattleRoyaleLogic::AddEggDisplay(const AbstractBox& box) {
    BattleRoyaleBoxEggDisplay& egg = Engine::Instantiate(*_boxEggDisplayTemplate, &box.GetTransform());
    _boxEggDisplays.emplace_back(&box, &egg);
    if (box.UnlocksAmount() < 1)
        egg.Show();
    else
        egg.Hide(true);
}

// By then it is known here which ones were opened before.
Engine::Routine Easter2021BattleRoyaleLogic::CheckEggDisplays() {
    co_await Engine::Seconds(1);
    for (const auto& [box, egg] : _boxEggDisplays)
        if (box->UnlocksAmount() < 1)
            egg->Show();
        else
            egg->Hide(true);
}

// The order of the conditions matters. An opening without loot doesn't mark the box, so a later
// one with loot can still score. A bot's opening with loot does mark it, and whoever comes next
// gets nothing.
void Easter2021BattleRoyaleLogic::ProcessLootBoxOpened(AbstractBox& box, bool hasLoot, Character* opener) {
    if (!opener)
        Engine::Log::Error("Easter2021 battle royale error: loot box opened but opener character is NULL");
    else if (hasLoot && _openedBoxes.insert(&box).second && opener->battleLogic && !opener->battleLogic->isBot)
        _playerEventScores[opener->PlayerId()] += GetLootBoxOpenScore(box.BoxType());
}

// Who falls over a box before it is open leaves the egg to the next one.
void Easter2021BattleRoyaleLogic::ProcessClientClosedLootbox(AbstractBox& box, Character* character) {
    const auto found = std::ranges::find(_boxEggDisplays, &box, &BoxEgg::first);
    if (found == _boxEggDisplays.end() || !found->second->IsShown() || box.UnlocksAmount() < 1)
        return;
    found->second->Hide(false);
    // Everybody sees the egg vanish, but only the player at this device is told of points. A box
    // worth 10 and a premium hat with multiplier 1.5 raise 15.
    if (!character || character != BattleManager::Instance()->LocalCharacter())
        return;
    const int points = GetLootBoxOpenScore(box.BoxType());
    if (points > 0)
        OnBoxScored.Raise(points + PremiumBonusOf(character->PlayerId(), points));
}

int Easter2021BattleRoyaleLogic::PremiumBonusOf(std::string_view playerId, int points) const {
    const HatConfig* hat = BestAccountHat(playerId);
    return hat && hat->IsPremium() ? BonusOf(hat, points) : 0;
}

// The bonus is taken from the sum of all boxes and rounded down once. With multiplier 1.5, three
// boxes of 1 point give 4 - 3 = 1, where each box alone would give 0.
void Easter2021BattleRoyaleLogic::ProcessMatchResultGenerationStarted(Player& player) {
    const auto found = _playerEventScores.find(player.id);
    if (player.isBot || found == _playerEventScores.end())
        return;
    EventCollectibles::Award(player, _matchParticipationConfig._patchIdLootBoxOpen, found->second);
    EventCollectibles::Award(player, _matchParticipationConfig._patchIdHatPremiumBonus,
                             PremiumBonusOf(player.id, found->second));
}

namespace {

// The unary plus turns the lambda into a plain function pointer. A config that lists a box type
// twice fails this check.
const Data::ContentCheck scoresCheck(+[](const Easter2021BattleRoyaleLogic& logic, std::string& message) {
    return logic.ValidateLootBoxScoresConfig(message);
});

} // namespace

} // namespace Game
