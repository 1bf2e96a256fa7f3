/*
 * Brings the event's bunnies into the match as one AI player of the zombie team and sends them out
 * one after another. SpawnBunnies() creates them hidden, and each one's EasterBunnyLogic registers
 * it with the level's manager, which collects them in _availableBunnies. On the host the battle's
 * start activates one after a delay; its death puts it back into the list and starts the next
 * activation. The manager has to exist before the bunnies awake, or they aren't registered.
 */
#include "battle/events/EasterBunnies.h"

#include "analytics/BattleAnalytics.h"
#include "battle/BattleEntity.h"
#include "battle/CharacterSpawner.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "bots/EasterBunnyBehaviour.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "content/events/GameplayEventData.h"
#include "core/util/RandomUtils.h"
#include "engine/animation/Animator.h"
#include "engine/base/Log.h"
#include "progression/EventData.h"
#include "session/MatchInfo.h"

#include <algorithm>
#include <limits>

namespace Game {

using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;

REFLECT(CharacterLogic::EasterBunnyLogic, CharacterLogic::AbstractLogic)
REFLECT(EasterBunniesManager, Engine::Component, FIELD(_initialSpawnPoints), FIELD(_revivalSpawnPoints))

namespace {

// ActivateBunny() undoes these three steps, so a change here needs its counterpart there.
void Hide(Character& bunny) {
    bunny.battleLogic->sync.isActiveAvatar = false;
    bunny.BattleEntity()->SetEnabled(false);
    bunny.SetActive(false);
}

} // namespace

namespace CharacterLogic {

// SpawnBunnies() calls this on the host only, so elsewhere the AI's states don't drive these
// flags.
void EasterBunnyLogic::SetupLogic(AI::EasterBunnyBehaviour& ai) {
    _ai = &ai;
    SetFound(false);
    ai.OnStateChanged.Add(this, [this](AI::EasterBunnyBehaviour::State state) {
        using State = AI::EasterBunnyBehaviour::State;
        // Found is kept once the bunny has left Idle, even if it returns there; only death clears
        // it. Idle, then Retreat, then Idle gives: not trembling, not trembling as it runs,
        // trembling.
        SetFound(_isFound || state != State::Idle);
        _c->Animator()->SetBool(ANIM_PARAM_IS_TREMBLING, _isFound && state != State::Retreat);
    });
}

// Both flags change together, so that the entity's one stays the inverse of _isFound.
void EasterBunnyLogic::SetFound(bool isFound) {
    _isFound = isFound;
    _c->BattleEntity()->isLeftToPlayers = !isFound;
}

// The same character is revived later and has to start unfound and calm again.
void EasterBunnyLogic::OnDeath(const Health::DeathInfo&) {
    SetFound(false);
    _c->Animator()->SetBool(ANIM_PARAM_IS_TREMBLING, false);
}

void EasterBunnyLogic::OnAwake(Character& character) {
    AbstractLogic::OnAwake(character);
    if (EasterBunniesManager* manager = EasterBunniesManager::Instance())
        manager->RegisterBunny(character);
}

} // namespace CharacterLogic

std::shared_ptr<BattleManager::Player> EasterBunniesManager::SpawnBunnies(const MatchInfo& match) {
    const auto* event =
        dynamic_cast<const GameplayEventEasterBunniesData*>(EventData::FindGameplayEvent(match.matchEventId));
    // Online they are made in each level, as what follows is numbered by them.
    const bool canHide = Instance() != nullptr;
    // Offline, a level without a manager gets no bunnies at all. Online they are still created
    // there, but the function returns null at its end.
    if (!event || !event->CharacterTemplate() || (!canHide && NetworkEnviroment::IsOffline()))
        return nullptr;
    auto player = std::make_shared<BattleManager::Player>();
    player->id = "gaf_rknrc_ymo_298";
    player->teamId = TeamId::ZOMBIE;
    player->rating = 1;
    player->isBot = player->aiControlled = true;
    player->patchState = PlayerPatchState(player->id, player->teamId, {});
    player->stats.emplace_back();
    const BattleManager::Player::Gear noGear;
    for (int i = 0; i < GameplayEventEasterBunniesData::MaxSimultaneousBunniesAmount; ++i) {
        const CharacterSpawner::Spawned spawned =
            CharacterSpawner::Spawn({.gear = noGear,
                                     .ignoreIncomeData = true,
                                     .ai = event->AITemplate(),
                                     .teamId = TeamId::ZOMBIE,
                                     .spawnData = event->SpawnData(),
                                     .characterTemplate = event->CharacterTemplate(),
                                     .position = {100, 0, 0}});
        // One preset, one avatar and one AI are added in each round, so the same index means the
        // same bunny in all three lists.
        Character& bunny = *spawned.character;
        player->presets.emplace_back();
        player->avatars.push_back(&bunny);
        player->ai.push_back(spawned.ai);
        // Otherwise nobody keeps the player.
        bunny.Player = canHide && NetworkEnviroment::IsHost() ? player.get() : nullptr;
        bunny.battleLogic->isBot = true;
        bunny.battleLogic->playerIndex = -1;
        // Bunnies do no damage with melee or bullets. Both factors have to be 0 before the next
        // call passes them on to the weapons.
        bunny.modificators->meleeWeaponDamageMult = bunny.modificators->bulletDamageMult = 0;
        bunny.modificators->ApplyCharacterModificatorsAfterLootPickup(); // the weapons keep their own copy
        bunny.Health()->NeedImmuneOnRevive = false;
        auto* logic = bunny.AddLogic<CharacterLogic::EasterBunnyLogic>();
        if (auto* ai = dynamic_cast<AI::EasterBunnyBehaviour*>(spawned.ai); ai && NetworkEnviroment::IsHost())
            logic->SetupLogic(*ai);
        Hide(bunny);
    }
    return canHide ? player : nullptr; // whoever is in the match comes in at its start
}

// Host and non-server are checked separately, so a machine that is both respawns the bunny and
// also reports the kill. The list is filled on all machines, though only the host takes bunnies
// from it.
void EasterBunniesManager::RegisterBunny(Character& character) {
    if (NetworkEnviroment::IsHost())
        character.Health()->onDeath.Add(this,
                                        [this, &character](const Health::DeathInfo&) { ProcessBunnyDeath(character); });
    if (!NetworkEnviroment::IsServer())
        character.Health()->onDeath.Add(this, [](const Health::DeathInfo&) {
            // Deaths that arrive while catching up happened earlier and mustn't be reported as new
            // kills.
            if (!Vexnet::CatchUp::IsRunning())
                Utils::Analitycs::BattleAnalytics::TrackEventKill();
        });
    _availableBunnies.push_back(&character);
}

void EasterBunniesManager::Start() {
    if (!NetworkEnviroment::IsHost())
        return;
    if (BattleManager::Instance()->IsGameStarted)
        ProcessBattleStart();
    else
        BattleManager::Instance()->OnGameStart.Add(this, &EasterBunniesManager::ProcessBattleStart);
}

void EasterBunniesManager::ProcessBattleStart() {
    BattleManager::Instance()->OnGameStart.Remove(this, &EasterBunniesManager::ProcessBattleStart);
    // The battle's start brings everybody in.
    for (Character* bunny : _availableBunnies)
        Hide(*bunny);
    // Only one activation starts here and each death starts one more, so no more than one bunny is
    // out at a time. Without the event's data they all stay hidden.
    if (const auto* event = BattleManager::Instance()->MatchEventData.GetData<GameplayEventEasterBunniesData>())
        StartRoutine(ActivateBunny(event->InitialSpawnDelay(), false));
}

// A delay of 0 or less skips the wait. The bunny leaves the list while it is out and returns to it
// in ProcessBunnyDeath(), so it can't be chosen twice.
Engine::Routine EasterBunniesManager::ActivateBunny(float delay, bool isRevival) {
    if (delay > 0)
        co_await Engine::Seconds(delay);
    if (_availableBunnies.empty()) {
        Engine::Log::Error("Bunny activation failed: no available bunnies");
        co_return;
    }
    const auto chosen = _availableBunnies.begin() + RandomUtils::Next(static_cast<int>(_availableBunnies.size()));
    Character& bunny = **chosen;
    // The reference is to the character, not to the list's slot, and so stays valid after the
    // erase.
    _availableBunnies.erase(chosen);
    Engine::Transform& point = isRevival ? GetRevivalSpawnPoint() : GetInitialSpawnPoint();
    bunny.GetTransform().SetPosition(point.Position()); // which lies on the ground
    // Toggled rather than set, so that each of two moves in a row changes the synced value: false
    // to true, then true to false.
    if (Vexnet::SyncTransformComponent* sync = bunny.SyncTransform())
        sync->ServerTeleporatationBit = !sync->ServerTeleporatationBit;
    // The bunny is moved before it is switched on, so it doesn't show up at its old place first.
    bunny.SetActive(true);
    bunny.battleLogic->sync.isActiveAvatar = true;
    bunny.Health()->Revive();
    bunny.BattleEntity()->SetEnabled(true);
    BattleManager::Instance()->RebuildEnemies();
}

// The dead bunny goes back first, so the list has at least one entry for the next activation, and
// the same bunny may be chosen again.
void EasterBunniesManager::ProcessBunnyDeath(Character& character) {
    _availableBunnies.push_back(&character);
    const auto* event = BattleManager::Instance()->MatchEventData.GetData<GameplayEventEasterBunniesData>();
    StartRoutine(ActivateBunny(event ? event->RepawnDelay() : 0, true));
}

// The level needs at least one of these points, as revival falls back on them too.
Engine::Transform& EasterBunniesManager::GetInitialSpawnPoint() const {
    return *RandomUtils::PickRandom(_initialSpawnPoints);
}

// Takes for each point the distance to the nearest player who is active and capable, keeps the
// four points where it is largest and picks one at random. Distances of 30, 12, 25, 8 and 40 leave
// 40, 30, 25 and 12. Only the gang and SWAT teams count, so bunnies don't keep each other away.
Engine::Transform& EasterBunniesManager::GetRevivalSpawnPoint() const {
    constexpr std::ptrdiff_t farthest = 4;
    std::vector<std::pair<float, Engine::Transform*>> points;
    for (Engine::Transform* point : _revivalSpawnPoints) {
        float nearest = std::numeric_limits<float>::infinity();
        for (Character* other : BattleManager::Instance()->Characters())
            if ((other->Team() == TeamId::GANG || other->Team() == TeamId::SWAT) &&
                other->battleLogic->sync.isActiveAvatar && other->Health()->IsCapable())
                nearest = std::min(nearest, Engine::Vector3::Distance(other->WorldPosition(), point->Position()));
        // Whether anybody is there doesn't depend on the point, so the first one already decides
        // this.
        if (nearest == std::numeric_limits<float>::infinity())
            return GetInitialSpawnPoint(); // nobody is there
        points.emplace_back(nearest, point);
    }
    if (points.empty())
        return GetInitialSpawnPoint();
    std::ranges::sort(points, std::greater(), &std::pair<float, Engine::Transform*>::first);
    // With fewer than four points all of them stay in the draw.
    points.resize(static_cast<std::size_t>(std::min(std::ssize(points), farthest)));
    return *RandomUtils::PickRandom(points).second;
}

} // namespace Game
