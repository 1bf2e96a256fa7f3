#pragma once

#include "characters/Health.h"
#include "content/battle/ZombieModeData.h"
#include "engine/base/Function.h"

#include <deque>
#include <unordered_map>
#include <vector>

namespace Game {
class Character;
class ZombieData;

namespace AI {
class AbstractBehaviour;
}
} // namespace Game

namespace Game::ZombieMode {

// The zombies of a match. All are made before it begins; a wave calls them to life and gives them back when they die.
// Exists where the match is decided.
class ZombieManager {
public:
    struct Mob {
        bool IsActive() const;

        Game::Character* character = nullptr;
        AI::AbstractBehaviour* ai = nullptr;
        const ZombieData* zombieData = nullptr;
        GameTime lastReviveTime{};
        GameTime lastSpeedUpdateTime{};
        bool important = false; // the wave lasts as long as such a one lives
    };

    ZombieManager();

    void RegisterZombie(Data::ZombieDataId id, Game::Character& character, AI::AbstractBehaviour* ai);

    bool IsAbleToSpawnZombiePack(Data::ZombieDataId id, int packSize) const;
    bool IsAbleToSpawn() const;
    bool IsAnyZombieAlive() const { return _aliveCount > 0; }
    int AliveZombiesCount() const { return _aliveCount; }
    // Null while all of them live.
    Mob* GetZombieFromPool(Data::ZombieDataId id);
    void ReviveAndReset(const ZombieModeData::ZombieGroup& group, Mob& mob, const Engine::Vector3& position);
    void KillAllActiveZombies();

    // Lets one zombie think.
    void UpdateAI();
    // Makes those faster who live long, and shows every living one to the call.
    void UpdateLogic(const Engine::Function<void(const Mob&)>& call);
    void UpdateCharactersUpdateTicks();

private:
    struct Kind {
        const ZombieData* data = nullptr;
        std::vector<Mob*> pool; // in the order in which they were made
        int alive = 0;
    };

    std::unordered_map<Data::ZombieDataId, Kind> _kinds;
    int _aliveCount = 0;
    int _aliveAiToUpdate = 0; // whose turn it is among the living
    std::deque<Mob> _mobs;
};

} // namespace Game::ZombieMode
