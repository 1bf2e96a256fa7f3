#include "battle/events/HatKillConfirmModule.h"

#include "battle/BattlePlayer.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "engine/base/Log.h"
#include "progression/EventData.h"

#include <algorithm>

namespace Game {

REFLECT(HatKillConfirmModule, BattleManagerModuleBehaviour)

const GameplayEventHatKillConfirmData* HatKillConfirmModule::FindEvent(const MatchInfo& match,
                                                                       std::string_view failure) {
    const auto* event =
        dynamic_cast<const GameplayEventHatKillConfirmData*>(EventData::FindGameplayEvent(match.matchEventId));
    if (!event)
        Engine::Log::Error("{0}: no gameplay data of valid type found", failure);
    return event;
}

const GameplayEventHatKillConfirmData* HatKillConfirmModule::EventConfig() const {
    return BattleManager::Instance()->MatchEventData.GetData<GameplayEventHatKillConfirmData>();
}

void HatKillConfirmModule::TrackHats(const Players& players) {
    for (const auto& player : players)
        for (Character* character : player->avatars) {
            character->Health()->onRevive.Add(this, [this, character] { ProcessCharacterSpawn(*character); });
            if (character == player->ActiveAvatar())
                ProcessCharacterSpawn(*character);
        }
}

void HatKillConfirmModule::ProcessCharacterSpawn(const Character& character) {
    const Data::HatId hat = character.battleLogic->spawnData.hero.hatId;
    if (std::ranges::any_of(EventConfig()->EventHatsConfig(),
                            [hat](const HatConfig& config) { return config.HatId() == hat; }))
        _playerEventHatSpawns[character.Player].insert(hat);
}

const HatKillConfirmModule::HatConfig* HatKillConfirmModule::BestWornHat(const Player& player) const {
    const auto worn = _playerEventHatSpawns.find(&player);
    const HatConfig* best = nullptr;
    if (worn != _playerEventHatSpawns.end())
        for (const HatConfig& config : EventConfig()->EventHatsConfig())
            if (worn->second.contains(config.HatId()) &&
                config.PickupScoreMultiplier() > (best ? best->PickupScoreMultiplier() : 0))
                best = &config;
    return best;
}

std::string_view HatKillConfirmModule::NameOfHat(const HatConfig* hat) {
    return !hat ? "false" : hat->IsPremium() ? "premium" : "true";
}

int HatKillConfirmModule::CountHats(TeamId team, bool isPremium) const {
    return static_cast<int>(std::ranges::count_if(BattleManager::Instance()->GetPlayers(), [&](const auto& player) {
        const HatConfig* hat = player->teamId == team ? BestWornHat(*player) : nullptr;
        return hat && (hat->IsPremium() || !isPremium);
    }));
}

void HatKillConfirmModule::AddTeams(Parameters& parameters, std::string_view name, CountOfTeam count) {
    parameters.Set("gang" + std::string(name), count(TeamId::GANG));
    parameters.Set("swat" + std::string(name), count(TeamId::SWAT));
}

} // namespace Game
