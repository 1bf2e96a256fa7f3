#pragma once

#include "battle/BattleManager.h"
#include "battle/events/BattleCollectibleItem.h"
#include "characters/CharacterRelations.h"
#include "content/events/GameplayEventHatKillConfirmData.h"
#include "engine/base/Function.h"
#include "engine/json/Json.h"

#include <map>
#include <optional>

namespace Game {

// What a collectible earned whoever picked it up.
struct BattleItemCollectInfo {
    int score = 0;
    float scoreMultiplier = 1;
    int finalScore = 0;
};

// The collectibles that an event brings into a match, and what everybody picked up.
class EventCollectibles {
public:
    using Drops = GameplayEventHatKillConfirmData::GameModeDropsModificaticationConfig;
    // By what it is, who dropped it and who has it now.
    using Rate =
        Engine::Function<BattleItemCollectInfo(Data::BattleCollectibleItemId, const Character&, const Character&)>;
    struct Pickups {
        int amount = 0;
        int flatScores = 0;
    };

    // On all devices, so that they share their objects. What is picked up counts where the match is decided.
    void Spawn(BattleCollectibleItem& itemTemplate, int count, Rate rate);

    CollectibleItemsPool& Pool() { return _pool; }
    std::optional<Engine::Vector3> FindNearest(const Engine::Vector3& place) const;
    Pickups Of(const BattleManager::Player& player) const;
    Pickups Of(TeamId team) const;
    // What the team's pickups bring each of its players; losers get so many percent of it.
    int ShareOf(TeamId team, TeamId winner, int defeatPercents) const;

    // What such a thing is worth to one who stands so to whoever dropped it.
    static std::optional<int> ScoreOf(const Drops& drops, Data::BattleCollectibleItemId id,
                                      CharacterRelationsType relation);
    // For analytics: the picked up things of both teams, and what so many points for these badges bring.
    void AddTeamPickups(Engine::Json& parameters) const;
    static int EventScoreOf(const std::map<Data::PatchId, int>& patches);

    // The badge says how many points it takes.
    static void Award(BattleManager::Player& player, Data::PatchId patch, int points);

private:
    void ProcessPickup(const BattleCollectibleItem& item, Character& collector);

    Rate _rate;
    CollectibleItemsPool _pool;
    std::map<const BattleManager::Player*, std::vector<BattleItemCollectInfo>> _collectInfo;
    bool _wasFirstBattleCollectibleItemCollected = false;
};

} // namespace Game
