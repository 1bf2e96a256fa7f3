#pragma once

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/Health.h"

#include <algorithm>
#include <array>

namespace Vexnet {
class SyncIntVarComponent;
}

namespace Game {

class AbstractWeapon;
class GameLogicEventMessage;
class HeroEmotionData;
class LootHelperBase;
struct MatchResultsData;
class Perk;
class PlayerPatchState;
class SelectPresetMessage;

// The rules of a match: what death costs and earns, where and when players come back, how the match ends and who has
// won. Each mode is a subclass.
class AbstractGameLogic : public Engine::Component {
    REFLECTED(AbstractGameLogic)

public:
    enum class Property : std::uint8_t { None = 0, GivePatches = 1, NeedAFKWarden = 2 };
    // How its end is told: by what everybody has reached together, by teams, by places, or to each as he falls.
    enum class Ending : std::uint8_t { Together, Teams, Places, LastOneLeft };
    // What bots go for.
    enum class Objective : std::uint8_t {
        Fight,
        MoneyCase,
        PriorityTarget,
        AttackedPoints, // only the gang can take them
        ContestedPoints,
        LootBoxes
    };
    using Player = BattleManager::Player;
    using Players = BattleManager::Players;

    virtual int PropertyMask() const { return 3; }
    bool HasProperty(Property property) const { return (static_cast<int>(property) & PropertyMask()) != 0; }
    virtual int GameDuration() const { return _gameDuration; }   // seconds
    virtual int OvertimeLimit() const { return _overtimeLimit; } // seconds
    virtual bool HasScores() const { return false; }
    virtual Objective GetObjective() const { return Objective::Fight; }
    // Whom this team hunts, where bots go for that.
    virtual Character* GetPriorityTarget(TeamId) const { return nullptr; }
    virtual Ending GetEnding() const { return Ending::Teams; }
    // Whoever dies is out, and nobody stands in for him.
    virtual bool HasOneLife() const { return false; }
    // Everybody starts where the rules put him, not at his spawner.
    virtual bool ChoosesStartPlaces() const { return false; }
    // Names over heads would give away who hides.
    virtual bool HidesNames() const { return false; }
    // Every hero of the match has it.
    virtual const Perk* SpecificPerk() const { return nullptr; }
    // Null in modes without loot.
    virtual LootHelperBase* LootManager() const { return nullptr; }
    virtual Engine::Transform* GetRespawnPoint(TeamId team) = 0;
    // Seconds; the second one with what is added for this player.
    virtual float RespawnDelay() const { return 0; }
    virtual float GetRespawnDelay(const Player&) const { return RespawnDelay(); }
    // Where clips are something to be found, a new weapon has only so many.
    virtual void LimitReloads(AbstractWeapon&) const {}
    // NONE while the match goes on.
    virtual TeamId GetWinner(const Players& players) = 0;
    // Below zero in modes that go on when the time is over.
    virtual GameTime GetRemainingTime() const { return std::max(GameTime(), TimeUntilEnd()); }
    // Not yet when a match ends in time.
    virtual bool ShouldDisplayTimerOvertimeLabel() const { return TimeUntilEnd() < GameTime::Seconds(-1); }
    virtual int GetTeamScore(TeamId) const { return 0; }
    // From 1; 0 where places aren't kept for the result, or not yet.
    virtual int GetPosition(const Player&) { return 0; }
    virtual void AddToResult(MatchResultsData&) const {}

    virtual void StartBattle();
    virtual void UpdateLogic() {}
    // Lets the bot think that has waited longest.
    virtual void UpdateAI();
    virtual void UpdateCharactersUpdateTicks();
    virtual void FinishBattle(TeamId winnerTeam);
    void SubscribeToCheats();
    void UnsubscribeFromCheats();

    // Follows the health of one of the player's characters.
    virtual void SetupOnHealthEvents(Player& player, int avatarIndex);
    virtual void OnPlayerReviveEvent(Player&) {}
    virtual void OnPlayerDeathEvent(Player& player, const Health::DeathInfo& info);
    virtual void OnPlayerDeathRoutineEnd(Player&) {}
    // His line was broken. While he is out he is told anew by whom, and for how long.
    void WelcomeBack(Player& player);
    // Before the server offers the dead player a choice.
    virtual void ModifySelectPresetMessageForPlayer(SelectPresetMessage&, Player&) {}
    // What the rules on the server tell everybody.
    virtual void HandleGameLogicEventMessage(const GameLogicEventMessage&) {}
    // Brings the player's chosen character into the field.
    void RespawnPlayer(Player* player, bool rebuildEnemies);

    // By team; null for an unknown one.
    const std::vector<Character*>* GetEnemies(TeamId team) const { return ListOf(_enemies, team); }
    const std::vector<BattleEntity*>* GetBEnemies(TeamId team) const { return ListOf(_bEnemies, team); }
    const std::vector<BattleTarget*>* GetEnemyTargets(TeamId team) const { return ListOf(_targets, team); }
    void RebuildEnemies();
    void RebuildTargets();
    void RemoveCharacter(const Character& character);

    // For the badges and the history.
    void TrackRevive(Player& player);
    void TrackHostileAction(const Character* character);
    void TrackDance(const Character& dancer, const HeroEmotionData& emotion);
    void TrackDamage(int amount, const Character& target, const ImpactDealer& dealer);
    void ChangeLowHealthStatus(const Character& character, bool isLow);
    void TrackAndLogKill(Character& target, const ImpactDealer& dealer);

    // Hands what is under way to logic that takes over.
    virtual void CopyTo(AbstractGameLogic& other) const;

protected:
    // Negative once the time that the match is set for is over.
    GameTime TimeUntilEnd() const { return GameTime::Seconds(GameDuration()) - Vexnet::NetworkEnviroment::Now(); }
    bool IsTimeOver() const { return TimeUntilEnd() < GameTime(); }
    Vexnet::SyncIntVarComponent& IntSync() const { return *_intSync; }
    BattleManager& Battle() const { return *BattleManager::Instance(); }
    bool HasCheatsSubscription() const { return _hasCheatsSubscription; }
    // Moves the point to what is below it.
    static void TryPutRespawnPointOnGround(Engine::Transform& point);
    // Of the one whose character it is. Every mode but the tutorial can be won and lost by it.
    virtual void OnCheatMessage(CheatCommand command, Character* character);

private:
    template <class T>
    using ByTeam = std::array<std::vector<T*>, static_cast<std::size_t>(TeamId::Count)>;
    template <class T>
    static const std::vector<T*>* ListOf(const ByTeam<T>& lists, TeamId team) {
        const auto index = static_cast<std::size_t>(team);
        return index < lists.size() ? &lists[index] : nullptr;
    }

    static void TakeChosenAvatar(Player& player);
    bool DoNotTrack() const;
    // Those of all players, until the next call.
    const std::vector<PlayerPatchState*>& PatchStates();
    Engine::Routine OnPlayerDeathRoutine(std::shared_ptr<Player> player, Character* killer);
    void PickBotPreset(Player& player);
    void OfferPresets(Player& player, Character* killer);

    Vexnet::SyncIntVarComponent* _intSync = nullptr;
    int _gameDuration = 90;
    int _overtimeLimit = 600;
    bool _hasCheatsSubscription = false;
    ByTeam<Character> _enemies;
    ByTeam<BattleEntity> _bEnemies;
    ByTeam<BattleTarget> _targets;
    std::vector<PlayerPatchState*> _patchStates;
};

} // namespace Game
