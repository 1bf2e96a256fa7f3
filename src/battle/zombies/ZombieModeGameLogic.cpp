/*
 * Runs the match as a cycle of trips and waves, and gives every device its state through synced
 * values. InitOnServer picks the first wave and sends the elevator; its arrival starts the
 * routines that spawn the zombies. UpdateLogic publishes the state and, once the wave is cleared,
 * lets FinishFloor choose the next wave and send the elevator on. CommonInit must come before
 * InitOnServer, which already uses the loot manager. The counters of launching waves and groups
 * tell a pause between spawns from the end of a wave.
 */
#include "battle/zombies/ZombieModeGameLogic.h"

#include "analytics/ServerAnalytics.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/MatchResultHelper.h"
#include "battle/zombies/ZombieElevator.h"
#include "battle/zombies/ZombieLoot.h"
#include "battle_net/CheatCommand.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "bots/AbstractBehaviour.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/ModificatorsLogic.h"
#include "core/util/RandomUtils.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Scene.h"
#include "engine/world/Time.h"
#include "session/SyncTimestampVarComponent.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Engine::NextFrame;
using Engine::Until;
using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;
using ZombieMode::ZombieElevator;
using Activation = ZombieModeData::Subwave::ActivationType;

REFLECT(ZombieModeGameLogic, AbstractGameLogic, FIELD(_tsSync), FIELD(_questIntSync), FIELD(_spawnPoints),
        FIELD(_bossSpawnPoints), FIELD(_lootBoxes), FIELD(_spawnPositionRange))

ZombieModeGameLogic::ZombieModeGameLogic() = default;
// Defined here because the header only declares ZombieLootManager, and unique_ptr needs the whole
// type to delete it.
ZombieModeGameLogic::~ZombieModeGameLogic() = default;

// Goes by the characters of the battle, since the zombie manager is made only in InitOnServer.
std::vector<const Character*> ZombieModeGameLogic::FindZombies() {
    std::vector<const Character*> zombies;
    std::ranges::copy_if(BattleManager::Instance()->Characters(), std::back_inserter(zombies),
                         [](const Character* character) {
                             return character->Team() == TeamId::ZOMBIE &&
                                    character->battleLogic->sync.isActiveAvatar && !character->Health()->IsDead;
                         });
    return zombies;
}

int ZombieModeGameLogic::Wave() const {
    return IntSync().GetValue(WaveNumber);
}

// Wave() counts from 1, so with ten waves the last one is 10.
bool ZombieModeGameLogic::IsLastWave() const {
    return Wave() == std::ssize(_zombieModeData->waves);
}

bool ZombieModeGameLogic::WaveActive() const {
    return IntSync().GetValue(IsWaveActive) == 1;
}

ZombieModeGameLogic::TitleType ZombieModeGameLogic::WaveTitle() const {
    return static_cast<TitleType>(IntSync().GetValue(Title));
}

// This value shares its slot with the share of zombies left, so it means seconds only while no
// wave is active.
int ZombieModeGameLogic::TimeLeft() const {
    return IntSync().GetValue(LeftOrTime);
}

float ZombieModeGameLogic::ZombiesLeftPercent() const {
    return static_cast<float>(IntSync().GetValue(LeftOrTime)) / ZOMBIE_COUNT_SYNC_MAX;
}

// Small remainders are raised to 1: a synced 3 of 512 is 0.59 percent, which would be cut to 0.
int ZombieModeGameLogic::ZombiesLeftPercentInt() const {
    const float share = ZombiesLeftPercent();
    return share == 0 ? 0 : std::max(1, static_cast<int>(share * 100));
}

bool ZombieModeGameLogic::IsQuestFailed() const {
    return _questIntSync->GetValue(QuestFailed) == 1;
}

Data::ZombieQuestId ZombieModeGameLogic::CurrentQuestId() const {
    return Data::ZombieQuestId(_questIntSync->GetValue(QuestId));
}

GameTime ZombieModeGameLogic::CompleteQuestTS() const {
    return _tsSync->GetValue(0);
}

// The quest manager comes first, because the loot manager keeps a reference to it.
void ZombieModeGameLogic::CommonInit() {
    _questManager = std::make_unique<ZombieMode::ZombieQuestManager>();
    _lootManager = std::make_unique<ZombieMode::ZombieLootManager>(_lootBoxes, *_questManager);
}

LootHelperBase* ZombieModeGameLogic::LootManager() const {
    return _lootManager.get();
}

void ZombieModeGameLogic::SetSpawnedLoot(std::vector<std::unique_ptr<Loot::PlayerDropStorage>> storages) {
    _lootManager->SetSpawnedLoot(std::move(storages));
}

void ZombieModeGameLogic::InitOnServer() {
    const auto elevators = Engine::Scenes::FindObjects<ZombieElevator>();
    _elevator = elevators.front();
    _elevator->onFloorReached.Add(this, &ZombieModeGameLogic::OnFloorReached);
    _zombiesManager = std::make_unique<ZombieMode::ZombieManager>();
    // The shift is a multiple of the points on a side, so the pattern of doors turns by whole
    // sides.
    _spawnerIndexShift = RandomUtils::Next(4) * ZombieModeData::SPAWN_POINTS_ON_SIDE;
    _revertOrder = RandomUtils::NextBool();
    _lootManager->CloseBoxes();
    // SendElevator reads the wave that is chosen here.
    SetupWaveConfig();
    SendElevator(true);
}

void ZombieModeGameLogic::RegisterZombie(Data::ZombieDataId id, Character& character, AI::AbstractBehaviour* ai) {
    _zombiesManager->RegisterZombie(id, character, ai);
}

bool ZombieModeGameLogic::IsStanding() const {
    return _elevator->CurrentState() == ZombieElevator::State::Standing;
}

void ZombieModeGameLogic::SetupWaveConfig() {
    _completedWaveTime = NetworkEnviroment::Now();
    // After the last wave the index equals the number of waves and wraps to the first one. The
    // pointer stays valid, while GetWinner sees the match as won by the index itself.
    _currentWave = &_zombieModeData->waves[static_cast<std::size_t>(_currentWaveIndex) % _zombieModeData->waves.size()];
    IntSync().SetValue(Title, static_cast<int>(_currentWave->title));
    // The -1 keeps BossSpawned false until Spawn knows the real total.
    _totalBossWaveHealth = _currentWave->hasBoss ? -1 : 0;
    _totalZombiesInThisWave = 0;
    // In a boss wave the subwaves repeat, so there is no fixed number to count and the share left
    // is taken from health instead.
    if (!_currentWave->hasBoss)
        for (const ZombieModeData::Subwave& subwave : _currentWave->subwaves)
            for (const ZombieModeData::ZombieGroup& group : subwave.zombieGroups)
                _totalZombiesInThisWave += group.count;
    _zombiesLeftInThisWave = _totalZombiesInThisWave;
}

float ZombieModeGameLogic::SendElevator(bool isFirst) {
    _estimatedArrivalTime = _elevator->SetupElevatorAndGetEstimatedArrivalTime(
        {_currentWave->floorsToGo, _currentWave->elevatorSpeed, _currentWave->elevatorAcceleration}, isFirst);
    _waveStartTime = NetworkEnviroment::Now() + GameTime::Seconds(_estimatedArrivalTime);
    return _estimatedArrivalTime;
}

void ZombieModeGameLogic::OnFloorReached() {
    _lootManager->CloseBoxes();
    _questManager->OnFloorReached(*_currentWave);
    StartRoutine(_currentWave->hasBoss ? LaunchBossWave() : LaunchWave());
}

Engine::Routine ZombieModeGameLogic::LaunchSubwave(const ZombieModeData::Subwave& subwave) {
    // Living zombies alone are not enough to go by: a group between two packs may have nobody
    // alive and still not be done.
    if (subwave.activationType == Activation::OnPreviousSubWaveDeath)
        while (_zombiesManager->IsAnyZombieAlive() || _launchingGroupes > 0)
            co_await NextFrame();
    co_await Engine::Seconds(subwave.activationTimer);
    // The groups run side by side and are not waited for here; _launchingGroupes tells when they
    // are done.
    for (const ZombieModeData::ZombieGroup& group : subwave.zombieGroups)
        StartRoutine(LaunchGroup(group, false));
}

// The counter stays up during the timers between subwaves. Without it, a moment with nobody alive
// would pass for a cleared wave.
Engine::Routine ZombieModeGameLogic::LaunchWave() {
    ++_launchingWaves;
    for (const ZombieModeData::Subwave& subwave : _currentWave->subwaves)
        co_await LaunchSubwave(subwave);
    --_launchingWaves;
}

// The others come again and again for as long as a boss lives.
Engine::Routine ZombieModeGameLogic::LaunchBossWave() {
    StartRoutine(LaunchGroup(_currentWave->bossZombies, true));
    co_await NextFrame();
    while (!BossSpawned() || _bossWaveHealth > 0) {
        for (const ZombieModeData::Subwave& subwave : _currentWave->subwaves)
            co_await LaunchSubwave(subwave);
        // At least one frame passes in each round, so a wave without subwaves cannot loop forever
        // inside a single frame.
        do
            co_await NextFrame();
        while (_launchingGroupes > 0);
    }
}

// Spawns the group in packs, each from one spawner. With a count of 10 and both pack sizes at 4,
// the packs are 4, 4 and 2.
Engine::Routine ZombieModeGameLogic::LaunchGroup(const ZombieModeData::ZombieGroup& group, bool isBossGroup) {
    ++_launchingGroupes;
    for (int left = group.count; left > 0;) {
        const int pack = std::min(left, RandomUtils::Next(group.minPackSize, group.maxPackSize + 1));
        left -= pack;
        // Waits for room for the largest pack, even if the one drawn is smaller.
        while (!_zombiesManager->IsAbleToSpawnZombiePack(group.zombieId, group.maxPackSize))
            co_await NextFrame();
        const int spawner = ChooseSpawner(group);
        for (int i = 0; i < pack; ++i) {
            // Checked again for each zombie, because other groups may spawn while this one waits.
            while (!_zombiesManager->IsAbleToSpawn())
                co_await NextFrame();
            ZombieMode::ZombieManager::Mob* mob = nullptr;
            // The pool may still have nobody to give although the count allows it: a dead zombie
            // leaves the count at once but stays active until its entity is disabled.
            while (!(mob = _zombiesManager->GetZombieFromPool(group.zombieId)))
                co_await NextFrame();
            Spawn(group, *mob, spawner, isBossGroup);
        }
        // This wait follows the last pack too, so the group counts as launching, and a wave
        // without a boss is not cleared, until it is over.
        co_await Engine::Seconds(group.spawnCooldown);
    }
    --_launchingGroupes;
}

// Without random choice the spawners are taken in turn. The counter is shared by all groups and
// runs on from wave to wave: with spawners 2, 5 and 7 and the counter at 4, 4 % 3 = 1 gives 5.
int ZombieModeGameLogic::ChooseSpawner(const ZombieModeData::ZombieGroup& group) {
    const std::vector<int>& spawners = group.spawnersIndexes;
    if (spawners.empty())
        return 0;
    return group.randomSpawn ? RandomUtils::PickRandom(spawners)
                             : spawners[static_cast<std::size_t>(_spawnCounter++) % spawners.size()];
}

// Turns the index by the shift of this match and may mirror it. With 16 points, a shift of 4 and
// spawner 14, 18 % 16 gives 2, or 13 when reversed. The list of points must not be empty.
int ZombieModeGameLogic::ModifySpawnerIndex(int spawner, bool isBoss) const {
    const int count = static_cast<int>((isBoss ? _bossSpawnPoints : _spawnPoints).size());
    const int index = (spawner + _spawnerIndexShift) % count;
    return _revertOrder ? count - 1 - index : index;
}

// Bosses appear exactly at their point, others are scattered around it within the range to either
// side.
Engine::Vector3 ZombieModeGameLogic::GetPostitionForSpawn(int index, bool isBoss) const {
    const Engine::Transform& point = *(isBoss ? _bossSpawnPoints : _spawnPoints)[index];
    const auto offset = [](float range) {
        return RandomUtils::Next(-range, range);
    };
    const Engine::Vector3& range = _spawnPositionRange;
    return isBoss ? point.Position()
                  : point.Position() + Engine::Vector3(offset(range.x), offset(range.y), offset(range.z));
}

void ZombieModeGameLogic::Spawn(const ZombieModeData::ZombieGroup& group, ZombieMode::ZombieManager::Mob& mob,
                                int spawner, bool isBoss) {
    const int index = ModifySpawnerIndex(spawner, isBoss);
    if (!isBoss)
        _elevator->OpenSpawnerDoor(index);
    // This must come before the important flag is set, because ReviveAndReset clears it.
    _zombiesManager->ReviveAndReset(group, mob, GetPostitionForSpawn(index, isBoss));
    --_zombiesLeftInThisWave;
    mob.important = isBoss;
    if (!isBoss || BossSpawned())
        return;
    // Set at once, since a known total with a health of 0 would look like a beaten boss. The value
    // is read after the revival, when the group's multiplier is in force.
    _bossWaveHealth = mob.character->Health()->GetValue();
    // The first boss stands for all: two bosses with 5000 health each make 10000.
    _totalBossWaveHealth = _bossWaveHealth * group.count;
}

// The stopped routines never reach the lines that lower their counters, so these are reset by
// hand.
void ZombieModeGameLogic::StopWave() {
    StopAllRoutines();
    _launchingWaves = _launchingGroupes = _zombiesLeftInThisWave = 0;
    _zombiesManager->KillAllActiveZombies();
}

// A boss wave ends with its bosses, even if other zombies are still alive; FinishFloor then
// removes those.
bool ZombieModeGameLogic::IsWaveCleared() const {
    if (_currentWave->hasBoss)
        return BossSpawned() && _bossWaveHealth == 0;
    return !_zombiesManager->IsAnyZombieAlive() && _launchingWaves == 0 && _launchingGroupes == 0;
}

float ZombieModeGameLogic::ShareOfZombiesLeft() const {
    if (_currentWave->hasBoss)
        return BossSpawned() ? static_cast<float>(_bossWaveHealth) / static_cast<float>(_totalBossWaveHealth) : 1;
    // Avoids a division by zero in a wave without zombies.
    if (_totalZombiesInThisWave == 0)
        return 0;
    // Those not yet spawned count as well: 5 alive and 7 to come out of 20 give 0.6.
    return static_cast<float>(_zombiesManager->AliveZombiesCount() + _zombiesLeftInThisWave) /
           static_cast<float>(_totalZombiesInThisWave);
}

// The quest is updated before it is published, so the devices and FinishFloor get the result of
// this same update.
void ZombieModeGameLogic::SyncQuest() {
    _questManager->UpdateLogic(IsStanding());
    _questIntSync->SetValue(QuestFailed, _questManager->IsQuestFailed());
    _questIntSync->SetValue(QuestId, _questManager->CurrentQuestId().Value());
    _tsSync->SetValue(0, _questManager->CompleteTargetTS());
}

void ZombieModeGameLogic::UpdateLogic() {
    if (_estimatedArrivalTime > 0)
        _estimatedArrivalTime -= Engine::Time::DeltaTime();
    IntSync().SetValue(WaveNumber, _currentWaveIndex + 1);
    IntSync().SetValue(IsWaveActive, IsStanding());
    SyncQuest();
    // The share travels as a whole number: 0.6 becomes 307 of 512, which is read back as 59
    // percent. The seconds are held at 0, because the countdown can end slightly below it.
    IntSync().SetValue(LeftOrTime, IsStanding() ? static_cast<int>(ShareOfZombiesLeft() * ZOMBIE_COUNT_SYNC_MAX)
                                                : static_cast<int>(std::max(0.0f, _estimatedArrivalTime)));
    // The health is summed afresh in each update from the bosses that are still active. The share
    // published above therefore still rests on the previous sum.
    if (_currentWave->hasBoss)
        _bossWaveHealth = 0;
    _zombiesManager->UpdateLogic([this](const ZombieMode::ZombieManager::Mob& mob) {
        if (mob.important)
            _bossWaveHealth += mob.character->Health()->GetValue();
    });
    // Checked after the sum, so that a boss who has just died counts as beaten in this update.
    if (IsStanding() && IsWaveCleared())
        FinishFloor();
}

// The order matters: the new index selects the wave, the wave sets the trip, and the trip gives
// the arrival time that the boxes' timestamp is based on.
void ZombieModeGameLogic::FinishFloor() {
    // StopWave stops all routines and clears the count of zombies to come, so it must run before
    // the next wave is set up and LeaveFloor is started.
    if (_currentWave->hasBoss)
        StopWave();
    // Reported before the index and the start time change to those of the next wave.
    Utils::Analitycs::ServerAnalytics::OnZombieWaveCleared(_currentWaveIndex, NetworkEnviroment::Now() - _waveStartTime,
                                                           CurrentQuestId(), !IsQuestFailed());
    IntSync().SetValue(LeftOrTime, 0); // which is still seen when it was the last floor
    ++_currentWaveIndex;
    SetupWaveConfig();
    SendElevator(false);
    _lootManager->OnFloorCleared();
    StartRoutine(_elevator->LeaveFloor());
}

void ZombieModeGameLogic::UpdateAI() {
    AbstractGameLogic::UpdateAI();
    _zombiesManager->UpdateAI();
}

void ZombieModeGameLogic::UpdateCharactersUpdateTicks() {
    AbstractGameLogic::UpdateCharactersUpdateTicks();
    _zombiesManager->UpdateCharactersUpdateTicks();
}

// Injuries and damage count against the quest only while the platform stands. Healing also changes
// the value, so only a decrease is reported as damage.
void ZombieModeGameLogic::SetupOnHealthEvents(Player& player, int avatarIndex) {
    Health& health = *player.avatars[avatarIndex]->Health();
    health.onInjure.Add(this, [this](const Health::DeathInfo&) {
        if (IsStanding())
            _questManager->OnInjured();
    });
    health.onValueChanged.Add(this, [this](const Health::ChangeInfo& change) {
        if (IsStanding() && !change.increased)
            _questManager->OnDamage();
    });
}

void ZombieModeGameLogic::AddToResult(MatchResultsData& result) const {
    // The index counts from 0, so it equals the number of waves already done.
    result.CompletedWaves = CurrentWaveIndex();
    result.CompletedWaveTime = _completedWaveTime.InWholeSeconds();
    result.LastWavePercent = IsStanding() ? ZombiesLeftPercentInt() : 0; // on the way the last one is done
}

// The last wave is checked first: if it is cleared just as the time runs out, the players still
// win.
TeamId ZombieModeGameLogic::GetWinner(const Players& players) {
    if (_currentWaveIndex >= static_cast<int>(_zombieModeData->waves.size()))
        return TeamId::GANG;
    if (IsTimeOver())
        return TeamId::ZOMBIE;
    // Only a player's active avatar counts. Empty slots are passed over, and someone with no
    // active avatar does not keep the match going.
    const bool doesAnybodyStand = std::ranges::any_of(players, [](const auto& player) {
        const auto active = std::ranges::find_if(player->avatars, [](const Character* avatar) {
            return avatar && avatar->battleLogic->sync.isActiveAvatar;
        });
        return active != player->avatars.end() && (*active)->Health()->IsCapable();
    });
    return doesAnybodyStand ? TeamId::NONE : TeamId::ZOMBIE;
}

void ZombieModeGameLogic::OnCheatMessage(CheatCommand command, Character* character) {
    // The strength raises both bullet damage and health: MakeMeStronk sets the two to 3.
    const auto strengthen = [character](float speed, float strength, float incomingBuffDamage) {
        CharacterLogic::ModificatorsLogic& modificators = *character->modificators;
        modificators.speedMul = speed;
        modificators.bulletDamageMult = strength;
        modificators.ApplyCharacterModificatorsAfterLootPickup();
        character->Health()->SetMultiplier(strength);
        character->healthRegeneration->_regenerationTime /= 3;
        modificators.buffIncomingDamageMult = incomingBuffDamage;
    };
    AbstractGameLogic::OnCheatMessage(command, character);
    if (command == CheatCommand::EndZombieWave) {
        // Only the fight is stopped here; UpdateLogic moves on through FinishFloor once
        // IsWaveCleared holds.
        if (IsStanding()) {
            StopWave();
        } else {
            // On the way, the wave is swapped for the following one while the current trip goes on
            // unchanged.
            ++_currentWaveIndex;
            SetupWaveConfig();
        }
    } else if (command == CheatCommand::Win) {
        StopWave();
        // An index past the last wave is what GetWinner takes for a victory.
        _currentWaveIndex = static_cast<int>(_zombieModeData->waves.size());
    } else if (command == CheatCommand::Loose) {
        for (const auto& player : Battle().GetPlayers())
            player->ActiveAvatar()->Health()->SetValue(0, {});
    } else if (!character) {
        // The commands above work without a character; all those below need one.
        return;
    } else if (command == CheatCommand::RandomWeapon) {
        _lootManager->CheatGiveLoot(Loot::LootType::PrimaryWeapon, *character);
    } else if (command == CheatCommand::RandomAbility) {
        _lootManager->CheatGiveLoot(Loot::LootType::Ability, *character);
    } else if (command == CheatCommand::MakeMeStronk) {
        strengthen(1.3f, 3, 0.6f);
    } else if (command == CheatCommand::MakeMeImba) {
        strengthen(2, 10, 0.1f);
    } else if (command == CheatCommand::ReviveMe && character->Health()->IsInjured) {
        character->Health()->Cure();
    }
}

} // namespace Game
