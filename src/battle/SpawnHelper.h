#pragma once

#include "battle/BattleManager.h"

namespace Game {

class ZombieModeData;
class ZombieModeGameLogic;

// Makes the characters of a match and the players to whom they belong. Every device of a match makes them in the same
// order, since that gives them their numbers.
class SpawnHelper {
public:
    SpawnHelper(std::vector<CharacterSpawner*>& spawners, int playersUpdatePeriod, int zombiesUpdatePeriod)
        : _spawners(spawners), _playersUpdatePeriod(playersUpdatePeriod), _zombiesUpdatePeriod(zombiesUpdatePeriod) {}

    // Puts this place first; the local player gets it.
    void Init(CharacterSpawner* offlineSpawner);
    // Each place gets the next player of its team, or a bot.
    BattleManager::Players SpawnCharacters(const BattleManager::Players& players, const MatchInfo& matchInfo);
    // The same characters where the match is only followed.
    void ClientSpawnCharacters(const MatchInfo& matchInfo);

private:
    void AddSceneCharacters(BattleManager::Players& result);
    // In a match against zombies: its season, whose loadout everybody gets.
    const ZombieModeData* PrepareZombieMode(const MatchInfo& matchInfo) const;
    void PutOwnLookFirst(const MatchInfo& matchInfo) const;
    void SpawnZombies(ZombieModeGameLogic& logic) const;
    // What each player can find in the boxes.
    static void SpawnLoot(ZombieModeGameLogic& logic, const ZombieModeData& season, const MatchInfo& matchInfo);
    void SpawnAvatars(CharacterSpawner& spawner, BattleManager::Player& player, int place, int& updateOffset);

    std::vector<CharacterSpawner*>& _spawners;
    int _playersUpdatePeriod;
    int _zombiesUpdatePeriod;
};

} // namespace Game
