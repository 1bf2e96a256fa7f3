#pragma once

#include "battle/BattleManagerModule.h"
#include "content/events/GameplayEventHatKillConfirmData.h"

#include <map>
#include <set>

namespace Game {

// The base of the modules of such events, in which hats earn more: it knows which ones everybody wore.
class HatKillConfirmModule : public BattleManagerModuleBehaviour {
    REFLECTED(HatKillConfirmModule)

public:
    using Player = BattleManager::Player;
    using HatConfig = GameplayEventHatKillConfirmData::HatConfig;

    // Null in a match of another event.
    const GameplayEventHatKillConfirmData* EventConfig() const;

protected:
    // Null, and an error that says what failed, for a match of another event.
    static const GameplayEventHatKillConfirmData* FindEvent(const MatchInfo& matchInfo, std::string_view failure);
    void TrackHats(const Players& players);
    // Of those that he wore the one with the highest multiplier; null without any.
    const HatConfig* BestWornHat(const Player& player) const;
    // How many players of the team wore such hats, or premium ones alone.
    int CountHats(TeamId team, bool isPremium) const;
    // For analytics, under this name with the team's before it.
    using CountOfTeam = Engine::Function<int(TeamId)>;
    static void AddTeams(Parameters& parameters, std::string_view name, CountOfTeam count);
    static std::string_view NameOfHat(const HatConfig* hat);

private:
    void ProcessCharacterSpawn(const Character& character);

    std::map<const Player*, std::set<Data::HatId>> _playerEventHatSpawns;
};

} // namespace Game
