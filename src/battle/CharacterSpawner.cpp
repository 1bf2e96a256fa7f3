/*
 * Puts a character into the battle at a place in the level. The member Spawn gathers the fields of
 * its place into an Order, and the static Spawn carries it out: it creates the object, sets team,
 * name and loadout, hands over items, enters the object into the world and, on the host, adds a
 * behaviour. On request a routine waits for the start of the battle and puts the character back.
 */
#include "battle/CharacterSpawner.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "bots/AbstractBehaviour.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/PickableLogic.h"
#include "content/battle/BattleSettings.h"
#include "engine/base/Format.h"
#include "engine/base/Random.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

using Vexnet::NetworkEnviroment;

REFLECT(CharacterSpawner, Engine::Component, FIELD(teamId), FIELD(_characterTemplate), FIELD(_ignoreIncomeData),
        FIELD(spawnData), FIELD(_ai, Engine::MayBeMissing), FIELD(_positionRange))

CharacterSpawner::Spawned CharacterSpawner::Spawn(const Order& order) {
    Engine::Random& random = Engine::Random::Rules();
    const Engine::Vector3& range = order.positionRange;
    // Each axis is drawn on its own, so the range is half the size of a box around the place.
    // Position (10, 0, 5) with range (2, 0, 2) gives x from 8 to 12, y 0 and z from 3 to 7.
    const Engine::Vector3 position =
        order.position + Engine::Vector3(random.Range(-range.x, range.x), random.Range(-range.y, range.y),
                                         random.Range(-range.z, range.z));
    Engine::SceneObject& object = Engine::Instantiate(*order.characterTemplate, position, order.rotation);
    for (BattleEntity* entity : object.GetComponentsInChildren<BattleEntity>(true))
        entity->teamId = order.teamId;

    Spawned spawned{object.GetComponent<Character>()};
    CharacterLogic::BattleLogic& logic = *spawned.character->battleLogic;
    logic.playerName = order.spawnData.customName.empty() ? order.gear.name : order.spawnData.customName;
    // The place's own data comes first as a whole. The gear then replaces just weapons, hero and
    // abilities, so whatever else the place defines remains.
    logic.spawnData = order.spawnData;
    if (!order.ignoreIncomeData) {
        logic.spawnData.primaryWeapon = order.gear.primaryWeapon;
        logic.spawnData.secondaryWeapon = order.gear.secondaryWeapon;
        logic.spawnData.hero = order.gear.hero;
        logic.spawnData.firstAbility = order.gear.firstAbility;
        logic.spawnData.secondAbility = order.gear.secondAbility;
    }
    // Must follow the choice of loadout above, so that levels are converted whether they come from
    // the place or from the gear.
    for (int* level :
         {&logic.spawnData.primaryWeapon.level, &logic.spawnData.secondaryWeapon.level, &logic.spawnData.hero.level})
        *level = CharacterSpawnData::LevelInBattle(*level);
    if (!NetworkEnviroment::IsServer())
        logic.isLocal = order.isLocal;
    if (spawned.character->picker && NetworkEnviroment::IsHost())
        for (PickableItem* item : order.spawnData.items)
            spawned.character->picker->Pick(*item, true);
    // Comes after team, name, loadout and items are set, so the object does not enter the world
    // half filled.
    NetworkEnviroment::World().SpawnObject(object, order.characterTemplate, order.playerId);

    // The behaviour in the order is a template, and the character gets a copy. Away from the host
    // none is made, and spawned.ai stays null.
    if (AI::AbstractBehaviour* ai = NetworkEnviroment::IsHost() ? order.ai : nullptr) {
        spawned.ai = &Engine::Instantiate(*ai);
        spawned.ai->GetSceneObject().name = Engine::Format("AI({0})", spawned.character->name);
        spawned.ai->Character = spawned.character;
    }
    return spawned;
}

namespace {

// The rules have put everybody somewhere; he begins in his own place, with his face to the level.
Engine::Routine ResetOnGameStart(Engine::Ref<Character> character, Engine::Vector3 position,
                                 Engine::Quaternion rotation) {
    // This may wait for many frames. Hence the parameters are held by value, and the character by
    // a Ref that is checked again afterwards, as he may be gone by then.
    while (!BattleManager::Instance()->IsGameStarted)
        co_await Engine::NextFrame();
    // The player must be set by the time the battle starts. If he has meanwhile chosen another
    // preset than that of his active avatar, nothing is moved.
    if (!character || character->Player->activeAvatar != character->Player->activePreset)
        co_return;
    character->GetTransform().SetPositionAndRotation(position, rotation);
    character->input->ResetDirection();
    if (PhysicsBasedCharacterController* body = character->PBController())
        body->ForceStopMovement();
}

} // namespace

// A place that ignores income data also uses its own _ai, even if that is null, and the behaviour
// passed in is dropped.
CharacterSpawner::Spawned CharacterSpawner::Spawn(const Gear& gear, std::string_view playerId, bool isLocal,
                                                  AI::AbstractBehaviour* ai, bool resetPositionOnGameStart) const {
    const Spawned spawned = Spawn({.gear = gear,
                                   .playerId = playerId,
                                   .isLocal = isLocal,
                                   .ignoreIncomeData = _ignoreIncomeData,
                                   .ai = _ignoreIncomeData ? _ai : ai,
                                   .teamId = teamId,
                                   .spawnData = spawnData,
                                   .characterTemplate = BattleSettings::Instance().GetSpawnTemplate(_characterTemplate),
                                   .positionRange = _positionRange,
                                   .position = WorldPosition(),
                                   .rotation = GetTransform().Rotation()});
    // The position is read from the spawned character, so the reset leads back to the point drawn
    // within the range, not to the middle of the place.
    if (resetPositionOnGameStart)
        BattleManager::Instance()->StartRoutine(
            ResetOnGameStart(spawned.character, spawned.character->WorldPosition(), GetTransform().Rotation()));
    return spawned;
}

} // namespace Game
