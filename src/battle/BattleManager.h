#pragma once

#include "battle_net/GameTime.h"
#include "config/ids/Ids.h"
#include "content/battle/TeamId.h"
#include "core/frame/Singletons.h"
#include "engine/base/Event.h"
#include "engine/object/Ref.h"

#include <bitset>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

namespace Engine {
class Rigidbody;
}

namespace Vexnet {
template <class T>
class MessageRef;
class TriggerEmptyComponent;
} // namespace Vexnet

namespace Game {

namespace AI {
struct AIContext;
}

class AbstractGameLogic;
class BattleEntity;
class BattleHistory;
class BattleTarget;
class BattleTracker;
class BattleUIHelper;
class Character;
class ISessionScreens;
class CharacterSpawner;
class GameLogicEventMessage;
class GameplayEventData;
class GameResultMessage;
class BattleManagerModuleBehaviour;
class IBattleManagerModule;
class LevelData;
class MatchResultHelper;
class SelectPresetMessage;
class SpawnHelper;
class TriggerKillComponent;
struct MatchInfo;
struct PlayerActionInput;
struct PlayerInput;
struct UniversalLootId;
enum class CheatCommand : int;
enum class MissionType : std::uint8_t;

// Holds one battle together: its players, characters, rules and modules. Each level has one, and the session drives it.
class BattleManager : public Utils::Singleton<BattleManager> {
    REFLECTED(BattleManager)

public:
    struct Player;
    using Players = std::vector<std::shared_ptr<Player>>;
    using TeamPlayers = std::vector<Player*>;

    // The rules that a live event adds to the match, if there are any.
    class BattleEventData {
    public:
        explicit BattleEventData(GameplayEventData* data = nullptr) : _data(data) {}

        GameplayEventData* Data() const { return _data; }
        bool HasData() const { return _data != nullptr; }
        // None when they are of another kind.
        template <class T>
        T* GetData() const {
            return dynamic_cast<T*>(_data);
        }
        template <class T>
        bool HasDataOfType() const {
            return GetData<T>() != nullptr;
        }

    private:
        GameplayEventData* _data;
    };

    BattleManager();
    ~BattleManager() override;

    // The road of a match, in this order. Who only follows the match makes its objects from the document.
    void SetLevelId(Data::LevelId levelId);
    void ProcessMapLoaded(const MatchInfo& matchInfo);
    void SpawnBattleObjects(const Players& players, const MatchInfo& matchInfo);
    void ClientSpawnBattleObjects(const MatchInfo& matchInfo);
    void SetupPlayers(std::shared_ptr<const MatchInfo> matchInfo);
    void ProcessMatchLoadingFinished(const MatchInfo& matchInfo);
    void StartBattle();
    void FinishBattle(const GameResultMessage& message);
    void FinishBattle(TeamId winnerTeam);

    // One frame of a battle that is decided on this device, with the local player's input.
    void UpdateOfflineBattle(const PlayerInput& input, const PlayerActionInput& actionInput);
    // The same where the match is only followed.
    void UpdateClientBattle();
    // The same on a battle server. Bots stand in for players who are not connected or have fallen silent.
    void UpdateServerBattle(const std::vector<std::string>& connectedPlayers);
    // What a player's device sent to the server. Movement takes effect with the next update, unless newer is known.
    void HandlePlayerInput(const PlayerInput& input, std::string_view playerId, GameTime inputTime);
    void HandlePlayerActionInput(const PlayerActionInput& input, std::string_view playerId);

    AbstractGameLogic* GameLogic() const { return _gameLogic.Get(); }
    const std::vector<CharacterSpawner*>& Spawners() const { return _spawners; }
    Data::LevelId LevelId() const { return _levelId; }
    LevelData* Level() const;
    Game::MissionType MissionType() const { return _missionType; }
    bool TestMode() const { return _testMode; }
    TriggerKillComponent* KillTrigger() const { return _killTrigger; }
    Vexnet::TriggerEmptyComponent* AssistTrigger() const { return _assistTrigger; }
    float LowestHeigth() const { return _lowestHeight; }
    // What the camera shows around the level.
    bool EnableSnow() const { return _enableSnow; }
    void SetEnableSnow(bool value) { _enableSnow = value; }
    bool EnableRain() const { return _enableRain; }
    void SetEnableRain(bool value) { _enableRain = value; }
    bool EnableSkyBox() const { return _enableSkyBox; }
    BattleHistory* History() const { return _history.get(); }
    BattleTracker* Tracker() const { return _tracker.get(); }
    Game::BattleUIHelper& BattleUIHelper() const { return *_battleUIHelper; }
    Game::MatchResultHelper* MatchResultHelper() const { return _matchResultHelper.get(); }
    const std::vector<IBattleManagerModule*>& ActiveModules() const { return _activeModules; }
    template <class T>
    T* GetModule() const {
        for (IBattleManagerModule* module : _activeModules)
            if (T* found = dynamic_cast<T*>(module))
                return found;
        return nullptr;
    }

    const Players& GetPlayers() const { return _players; }
    const std::vector<Character*>& Characters() const { return _characters; }
    // Those of each player, also where nobody keeps the players: on devices that follow a battle server.
    std::vector<std::vector<Character*>> CharactersByPlayer() const;
    static Player* GetPlayer(const Character* character);
    // A battle server that was started for a test, without a meta server.
    static bool IsOfflinePlaytest();
    Character* GetCharacter(std::string_view playerId) const;
    Character* GetCharacter(const BattleEntity* entity) const;
    // Null for a team without players.
    const TeamPlayers* GetTeamPlayers(TeamId team) const;
    // The avatar in play of the player at this device; null when there is none.
    Character* LocalCharacter() const;
    // Whose fight is seen here: the player's own, or that of whom he follows.
    Character* Viewer() const;
    bool HasActiveLocalCharacter() const;
    bool IsLocalPlayerAlive() const;

    // What a team fights: null for an unknown team. The lists are live.
    const std::vector<Character*>* GetEnemies(TeamId team) const;
    const std::vector<BattleEntity*>* GetBEnemies(TeamId team) const;
    const std::vector<BattleTarget*>* GetEnemyTargets(TeamId team) const;
    void RebuildEnemies();
    void RebuildTargets();

    GameTime RemainingTime() const;
    bool ShouldDisplayTimerOvertimeLabel() const;

    // The first registration of an entity counts.
    void RegisterBattleEntityToCharacterRelation(const BattleEntity* entity, Character* character);
    // One that is destroyed leaves all lists, and its bot goes with it.
    void RemoveCharacter(Character& character);
    void SwapGameLogic(AbstractGameLogic* newLogic);

    // Scales what bots do to the one human among them, by his rating.
    float GetDamageMultiplier(const Character* healthOwner, const Character* damageDealer) const;
    Player* GetHumanPlayer() const;
    // The preset of the local player's next life, offline.
    void ChangePreset(int presetIndex);
    void ModifyAIContext(AI::AIContext& context);

    // From the server to its clients.
    void SendSelectPresetMessage(Vexnet::MessageRef<SelectPresetMessage> message, std::string_view playerId);
    void SendGameModeEventMessage(const GameLogicEventMessage& message);
    void SendSelectLootMessage(GameTime lockTimestamp, std::vector<UniversalLootId> possibleLoot,
                               std::vector<UniversalLootId> currentLoot, std::string_view playerId,
                               std::string_view lootedPlayerId);

    // The local player's wish.
    void SendHeroEmotionMessage(Data::HeroEmotionId emotionId);
    void SelectLoot(const std::vector<UniversalLootId>& loot);
    // What a player chose, where the match is decided.
    void OnLootSelected(const std::vector<UniversalLootId>& loot, Player& player);
    // Nothing in release builds.
    void SendCheatCommand(CheatCommand command);
    void HandleCheatMessage(CheatCommand command, Character* character) { OnCheatMessage.Raise(command, character); }

    void Awake() override;
    void OnDestroy() override;

    Engine::Event<> OnGameStart;
    Engine::Event<> OnGameEnd;
    Engine::Event<> OnGameUpdate;
    Engine::Event<const Players&, const MatchInfo&> OnSpawnBattleObjects;
    Engine::Event<const MatchInfo&> OnClientSpawnBattleObjects;
    Engine::Event<Data::HeroEmotionId, Character*> OnHeroEmotionMessage;
    Engine::Event<CheatCommand, Character*> OnCheatMessage;

    // Whom the spectator at this device follows, or the player who has lost his only life.
    Engine::Ref<Character> SpectatorTarget;

    bool IsGameStarted = false;
    bool IsGameFinished = false;
    TeamId WinnerTeam = TeamId::GANG;
    GameTime FinishTime;
    bool UsedCheats = false;
    bool IsUpdateEnabled = true;
    Data::EventId MatchEventId;
    BattleEventData MatchEventData;

private:
    Engine::Routine Initialize();
    void EndPhysics();
    void KeepPhysicsLayers();
    void PrepareBattleManagerModules(const MatchInfo& matchInfo);
    void AddModules(const std::vector<BattleManagerModuleBehaviour*>& templates);
    void FillTeams();
    void UpdateRules();
    void UpdateServerPlayer(Player& player, bool isConnected);
    void MarkCheats(CheatCommand, Character*) { UsedCheats = true; }
    void CheckRBS();
    static ISessionScreens* Screens();

    bool _testMode = false;
    Data::LevelId _sceneLevelId;
    Data::GameplayEventId _sceneGameplayEventId;
    Engine::Ref<AbstractGameLogic> _gameLogic;
    std::vector<CharacterSpawner*> _spawners;
    CharacterSpawner* _offlineSpawner = nullptr; // the local player's place when the level is started by itself
    int _playersUpdatePeriod = 3;
    int _zombiesUpdatePeriod = 10;
    TriggerKillComponent* _killTrigger = nullptr;
    Vexnet::TriggerEmptyComponent* _assistTrigger = nullptr;
    float _lowestHeight = -1;
    bool _enableSnow = false;
    bool _enableRain = false;
    bool _enableSkyBox = false;

    std::vector<IBattleManagerModule*> _activeModules;
    std::vector<Character*> _characters;
    std::vector<Character*> _localCharacters;
    std::unique_ptr<BattleHistory> _history;
    std::unique_ptr<BattleTracker> _tracker;
    Players _players;
    std::unordered_map<TeamId, TeamPlayers> _teamPlayers;
    std::unique_ptr<SpawnHelper> _spawnHelper;
    std::unique_ptr<Game::MatchResultHelper> _matchResultHelper;
    std::unique_ptr<Game::BattleUIHelper> _battleUIHelper;
    Data::LevelId _levelId;
    Game::MissionType _missionType{};
    std::unordered_map<const BattleEntity*, Character*> _bEntityToCharacterMapping;
    std::vector<Engine::Ref<Engine::Rigidbody>> _rbs;
    bool _areBodiesKnown = false;
    std::bitset<32 * 32> _physicsLayersCollison; // which of them met before this battle
};

} // namespace Game
