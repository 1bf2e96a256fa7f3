/*
 * Registers the components that can be aimed at, and looks up their neighbours on the same object
 * only when first asked, keeping the pointer.
 */
#include "battle/BattleEntity.h"

#include "battle_net/sync/NetworkIdentity.h"
#include "characters/Health.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(BattleEntityBase, Engine::Component, FIELD(teamId), FIELD(aimTargets), FIELD(meleeTarget),
        FIELD(_meleeTargetRadius))
REFLECT(BattleEntity, BattleEntityBase, FIELD(isTarget), FIELD(aimAccuracyMultiplier))
REFLECT(BattleTarget, BattleEntityBase)

Vexnet::NetworkIdentity* BattleEntityBase::NetworkIdentity() const {
    // While nothing is found the pointer stays null, so the next call searches again.
    if (!_networkIdentity)
        _networkIdentity = GetComponent<Vexnet::NetworkIdentity>();
    return _networkIdentity;
}

Game::Health* BattleTarget::Health() const {
    if (!_health)
        _health = GetComponent<Game::Health>();
    return _health;
}

} // namespace Game
