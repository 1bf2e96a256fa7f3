#pragma once

#include "battle/loot/PlayerDropStorage.h"
#include "battle/rules/AbstractGameLogic.h"
#include "battle/zombies/ZombieManager.h"
#include "battle/zombies/ZombieQuestManager.h"

namespace Game {

class SyncTimestampVarComponent;

namespace ZombieMode {
class ZombieElevator;
class ZombieLootBox;
class ZombieLootManager;
} // namespace ZombieMode

// The players together against waves of zombies. A platform takes them down a shaft; at each floor a wave comes out of
// the doors around it, and when that is beaten it goes on. They win with the last wave, and lose when nobody stands any
// more or the time is over. The record of the season says what comes.
class ZombieModeGameLogic : public AbstractGameLogic {
    REFLECTED(ZombieModeGameLogic)

public:
    using TitleType = ZombieModeData::Wave::TitleType;

    ZombieModeGameLogic();
    ~ZombieModeGameLogic() override;

    // On every device, in this order; the second one where the match is decided.
    void SetupData(const ZombieModeData& data) { _zombieModeData = &data; }
    void CommonInit();
    void InitOnServer();
    void RegisterZombie(Data::ZombieDataId id, Character& character, AI::AbstractBehaviour* ai);
    void KillAllActiveZombies() { _zombiesManager->KillAllActiveZombies(); }
    void SetSpawnedLoot(std::vector<std::unique_ptr<Loot::PlayerDropStorage>> storages);

    // What everybody knows.
    int Wave() const; // from 1; 0 until the first state has come
    bool IsLastWave() const;
    bool WaveActive() const;
    TitleType WaveTitle() const;
    int TimeLeft() const;              // seconds to the next floor, between waves
    float ZombiesLeftPercent() const;  // a share, during a wave
    int ZombiesLeftPercentInt() const; // never 0 while there are any
    bool IsQuestFailed() const;
    Data::ZombieQuestId CurrentQuestId() const;
    GameTime CompleteQuestTS() const;
    const std::vector<ZombieMode::ZombieLootBox*>& LootBoxes() const { return _lootBoxes; }
    static std::vector<const Character*> FindZombies(); // who are there now

    // Where the match is decided.
    int CurrentWaveIndex() const { return _currentWaveIndex; }
    float EstimatedArrivalTime() const { return _estimatedArrivalTime; }
    int AliveZombiesCount() const { return _zombiesManager->AliveZombiesCount(); }
    bool BossSpawned() const { return _totalBossWaveHealth > 0; }

    int PropertyMask() const override { return static_cast<int>(Property::None); }
    LootHelperBase* LootManager() const override;
    void SetupOnHealthEvents(Player& player, int avatarIndex) override;
    // Nobody comes back by himself.
    Engine::Transform* GetRespawnPoint(TeamId) override { return nullptr; }
    Ending GetEnding() const override { return Ending::Together; }
    void AddToResult(MatchResultsData& result) const override;
    void UpdateAI() override;
    void UpdateCharactersUpdateTicks() override;
    void UpdateLogic() override;
    TeamId GetWinner(const Players& players) override;
    GameTime GetRemainingTime() const override { return TimeUntilEnd(); }

private:
    static constexpr int ZOMBIE_COUNT_SYNC_MAX = 512; // stands for all of them
    enum SyncedInt { WaveNumber, LeftOrTime, IsWaveActive, Title };
    enum SyncedQuestInt { QuestFailed, QuestId };

    bool IsStanding() const;
    void SetupWaveConfig();
    float SendElevator(bool isFirst);
    void OnFloorReached();
    Engine::Routine LaunchWave();
    Engine::Routine LaunchBossWave();
    Engine::Routine LaunchSubwave(const ZombieModeData::Subwave& subwave);
    Engine::Routine LaunchGroup(const ZombieModeData::ZombieGroup& group, bool isBossGroup);
    int ChooseSpawner(const ZombieModeData::ZombieGroup& group);
    void Spawn(const ZombieModeData::ZombieGroup& group, ZombieMode::ZombieManager::Mob& mob, int spawner, bool isBoss);
    int ModifySpawnerIndex(int spawner, bool isBoss) const;
    Engine::Vector3 GetPostitionForSpawn(int index, bool isBoss) const;
    void StopWave();
    bool IsWaveCleared() const;
    void FinishFloor();
    void SyncQuest();
    float ShareOfZombiesLeft() const;
    void OnCheatMessage(CheatCommand command, Character* character) override;

    SyncTimestampVarComponent* _tsSync = nullptr;
    Vexnet::SyncIntVarComponent* _questIntSync = nullptr;
    std::vector<Engine::Transform*> _spawnPoints; // before the doors
    std::vector<Engine::Transform*> _bossSpawnPoints;
    std::vector<ZombieMode::ZombieLootBox*> _lootBoxes; // the last one is the reward of the quest
    Engine::Vector3 _spawnPositionRange{1, 0, 1};

    ZombieMode::ZombieElevator* _elevator = nullptr;
    const ZombieModeData* _zombieModeData = nullptr;
    std::unique_ptr<ZombieMode::ZombieManager> _zombiesManager;
    std::unique_ptr<ZombieMode::ZombieQuestManager> _questManager;
    std::unique_ptr<ZombieMode::ZombieLootManager> _lootManager;
    const ZombieModeData::Wave* _currentWave = nullptr;
    int _currentWaveIndex = 0;
    GameTime _completedWaveTime;    // the end of the last wave
    GameTime _waveStartTime;        // when the platform is expected at its floor
    int _zombiesLeftInThisWave = 0; // not yet there
    int _totalZombiesInThisWave = 0;
    int _bossWaveHealth = 0;
    int _totalBossWaveHealth = 0; // -1 until the first boss is there
    int _spawnCounter = 0;
    int _launchingWaves = 0;
    int _launchingGroupes = 0;
    float _estimatedArrivalTime = 0; // seconds
    // In each match the doors are others.
    int _spawnerIndexShift = 0;
    bool _revertOrder = false;
};

} // namespace Game
