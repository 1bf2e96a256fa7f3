#pragma once

#include "content/loot/ILootData.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

namespace Vexnet {
class NetworkIdentity;
}

namespace Game {

class AbstractAbility;
class AbstractWeapon;
class Character;

// Keeps a weapon or an ability hidden until somebody finds it. All devices make them before the match begins, since
// their numbers must agree.
class LootSpawner : public Engine::Component {
    REFLECTED(LootSpawner)

public:
    // Hidden, and known to everybody in the match.
    static LootSpawner& Create(Engine::SceneObject& spawnerTemplate, const Loot::ILootData& loot);

    void GiveLoot(Character& character);

    void Awake() override;

    Engine::Ref<AbstractWeapon> spawnedWeapon;
    Engine::Ref<AbstractAbility> spawnedAbility;

private:
    static Engine::Routine SpawnWhenReady(Engine::Ref<LootSpawner> spawner);
    void SpawnLoot();

    const Loot::ILootData* _loot = nullptr;
};

} // namespace Game
