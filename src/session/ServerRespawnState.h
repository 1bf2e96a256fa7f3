#pragma once

#include "battle/BattleManager.h"
#include "session/Choices.h"

namespace Game {

class HeroData;
class PresetSelectedMessage;
class UpdateRespawnStateMessage;

// Keeps a team from having the same hero twice, where the match is decided.
class ServerRespawnState {
public:
    // Moves players off loadouts that others have or that are closed to them.
    static void InitAndChangeActivePresets(const BattleManager::Players& players);
    static bool CanSelectPreset(const PresetSelectedMessage& message, std::string_view playerId);
    // After the choice took effect.
    static void HandleSelectPreset(const PresetSelectedMessage&, std::string_view playerId);
    // He still gets it when it becomes free before the match.
    static void HandleRefusedPreset(const PresetSelectedMessage& message, std::string_view playerId);
    // What he chose while he lived counts from now on, unless a mate plays that hero.
    static void HandleDeath(BattleManager::Player& player);
    static void HandleNewConnect(std::string_view playerId) { SendUpdateRespawnState(playerId); }
    static void SendUpdateRespawnStateForAll();
    static void SendUpdateRespawnState(std::string_view playerId);
    static RespawnState GetRespawnState(std::string_view playerId);

private:
    static BattleManager::Player* GetPlayer(std::string_view playerId);
};

// What this device knows of it.
class ClientRespawnState {
public:
    static void HandleUpdateRespawnStateMessage(const UpdateRespawnStateMessage& message);
    static void HandleOfflineUpdate(RespawnState state);
    static void Clear();
    static Data::HeroId GetLocalPlayerHero();
    // By somebody else.
    static bool IsHeroUsed(Data::HeroId hero);
    // Whom the player chose and somebody else of his team has; null when he plays whom he chose.
    static const HeroData* MissedHero();
    static bool& isHeroTold(); // in this match he knows with which hero he began
    static Engine::Event<>& onStateUpdate();
};

} // namespace Game
