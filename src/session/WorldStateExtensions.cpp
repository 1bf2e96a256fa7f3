/*
 * Names to the world state the component types of a battle, from entities and targets to
 * characters, items, control points and weapons. The template argument alone tells which type is
 * meant, so a further type needs a call of its own.
 */
#include "session/WorldStateExtensions.h"

#include "battle/BattleEntity.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/PickableItem.h"
#include "characters/controllable/Controllable.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

void WorldStateExtensions::PrepareComponents(Vexnet::WorldState& worldState) {
    worldState.PrepareComponents<BattleEntity>();
    worldState.PrepareComponents<BattleTarget>();
    worldState.PrepareComponents<Character>();
    worldState.PrepareComponents<Controllable>();
    worldState.PrepareComponents<PickableItem>();
    worldState.PrepareComponents<ControlPoint>();
    worldState.PrepareComponents<ScorebringerControlPoint>();
    worldState.PrepareComponents<AbstractWeapon>();
}

} // namespace Game
