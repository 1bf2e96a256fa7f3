/*
 * Makes the weapon or ability behind a piece of loot ahead of time and keeps it inactive until
 * GiveLoot hands it to a character. Create sets up the spawner object, and Awake starts a routine
 * that waits for the loot data and the network world before it calls SpawnLoot. Awake also raises
 * the world's preparation countdown by one, and the routine lowers it again after spawning.
 */
#include "battle/loot/LootSpawner.h"

#include "abilities/AbstractAbility.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/loot/UniversalLootId.h"
#include "engine/base/Log.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(LootSpawner, Engine::Component)

LootSpawner& LootSpawner::Create(Engine::SceneObject& spawnerTemplate, const Loot::ILootData& loot) {
    Engine::SceneObject& object = Engine::Instantiate(spawnerTemplate);
    LootSpawner& spawner = *object.GetComponent<LootSpawner>();
    // Awake may already have run inside Instantiate, when this was still null; its routine
    // therefore waits until the pointer is set.
    spawner._loot = &loot;
    NetworkEnviroment::World().SpawnObject(object, &spawnerTemplate, "");
    object.SetActive(false);
    return spawner;
}

void LootSpawner::Awake() {
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() + 1);
    // The routine runs on the BattleManager rather than on this component, whose object Create
    // switches off.
    BattleManager::Instance()->StartRoutine(SpawnWhenReady(this));
}

Engine::Routine LootSpawner::SpawnWhenReady(Engine::Ref<LootSpawner> spawner) {
    // One frame passes before the first check. The reference is tested first in each round, since
    // the spawner may be destroyed during the wait.
    do
        co_await Engine::NextFrame();
    while (spawner && (!spawner->_loot || !NetworkEnviroment::IsActive() || !NetworkEnviroment::World().IsActive()));
    if (!spawner)
        co_return;
    spawner->SpawnLoot();
    Vexnet::WorldState& world = NetworkEnviroment::World();
    world.SetCountdownUntilPreparation(world.CountdownUntilPreparation() - 1);
}

void LootSpawner::SpawnLoot() {
    auto& identity = *GetComponent<Vexnet::NetworkIdentity>();
    // The ids that follow the spawner's own go to what it spawns: with objectId 100 the first is
    // 101. Spawn moves the counter on past those it uses.
    int freeNetworkId = identity.objectId + 1;
    if (_loot->Type() == Loot::LootType::Ability) {
        spawnedAbility = AbstractAbility::Spawn(identity, _loot->Ability(), freeNetworkId, 0);
        if (spawnedAbility)
            spawnedAbility->SetObjectActive(false);
    } else {
        CharacterSpawnData::Weapon weapon = _loot->Weapon();
        // Only this copy gets the level used in battle; the loot data keeps its own, by which
        // PlayerDropStorage compares two offers of a weapon.
        weapon.level = CharacterSpawnData::LevelInBattle(weapon.level);
        spawnedWeapon = AbstractWeapon::Spawn({.spawningIdentity = &identity, .weapon = weapon}, freeNetworkId);
        if (spawnedWeapon)
            spawnedWeapon->SetObjectActive(false);
    }
    // The counter stands one past the last id used. With objectId 100 and 5 reserved ids it may
    // end at 106, after 101 to 105; at 107 six were needed, and this is logged.
    if (freeNetworkId > identity.objectId + 1 + identity.reservedIdsCount)
        Engine::Log::Error("The loot {0} needs {1} network ids, but its spawner has {2}", _loot->UniversalId().Name(),
                           freeNetworkId - identity.objectId - 1, identity.reservedIdsCount);
}

void LootSpawner::GiveLoot(Character& character) {
    if (BattleManager::Player::Stats* stats = character.Player ? character.Player->CurrentStats() : nullptr)
        ++stats->LootCount;
    if (spawnedWeapon) {
        // Any loot type other than PrimaryWeapon is passed on as not primary.
        character.weapon->PickUpWeapon(spawnedWeapon.Get(), _loot->Type() == Loot::LootType::PrimaryWeapon);
        spawnedWeapon->SetObjectActive(true);
    }
    if (spawnedAbility)
        character.firstAbility->ReplaceAbility(spawnedAbility.Get());
    SetObjectActive(false);
}

} // namespace Game
