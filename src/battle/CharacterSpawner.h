#pragma once

#include "battle/BattlePlayer.h"
#include "content/loadout/CharacterSpawnData.h"
#include "engine/scene/Component.h"

namespace Game {

// A place in the level for one who takes part in the battle.
class CharacterSpawner : public Engine::Component {
    REFLECTED(CharacterSpawner)

public:
    using Gear = BattleManager::Player::Gear;

    struct Spawned {
        Game::Character* character = nullptr;
        AI::AbstractBehaviour* ai = nullptr;
    };

    bool IgnoresIncomeData() const { return _ignoreIncomeData; }

    // At this place, with this loadout unless the place has its own. The behaviour is a template. With the reset, the
    // character is put back to its place when the battle starts.
    Spawned Spawn(const Gear& gear, std::string_view playerId, bool isLocal, AI::AbstractBehaviour* ai,
                  bool resetPositionOnGameStart) const;

    struct Order {
        const Gear& gear;
        std::string_view playerId;
        bool isLocal = false;
        bool ignoreIncomeData = false;
        AI::AbstractBehaviour* ai = nullptr;
        TeamId teamId = TeamId::NONE;
        const CharacterSpawnData& spawnData;
        Engine::SceneObject* characterTemplate = nullptr;
        Engine::Vector3 positionRange;
        Engine::Vector3 position;
        Engine::Quaternion rotation;
    };
    static Spawned Spawn(const Order& order);

    TeamId teamId = TeamId::GANG;
    CharacterSpawnData spawnData;

private:
    Engine::SceneObject* _characterTemplate = nullptr;
    bool _ignoreIncomeData = false;
    AI::AbstractBehaviour* _ai = nullptr;
    Engine::Vector3 _positionRange; // the character stands up to so far from the place
};

} // namespace Game
