/*
 * On the host, UpdateLogic calls Use each time the impulse period has run out. Use fires the
 * trigger and passes the colliders found around the owner to Mark, which applies the buff and may
 * destroy a missile. The trigger's handler shows the effect, which exists only on the device of a
 * local owner, so marking and showing don't depend on each other.
 */
#include "abilities/concrete/MarkTargetAbillity.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "core/settings/Switches.h"
#include "core/util/RandomUtils.h"
#include "engine/graphics/Sprite.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/AbstractMissile.h"

#include <algorithm>

namespace Game {

using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(MarkTargetAbillity, AbstractAbility, FIELD(_markTargetBuffId), FIELD(_layerMask), FIELD(_overlapMethod),
        FIELD(_detectionHeight), FIELD(_detectRadius), FIELD(_impulseTime), FIELD(_useIcon),
        FIELD(_activationEffectTemplate), FIELD(_isEffectFollow), FIELD(_deactivationEnabled),
        FIELD(_deactivateOnlyUnmarked), FIELD(_deactivationProbability))

void MarkTargetAbillity::SetOwner(Character& owner) {
    // Sitting at the owner's origin makes WorldPosition() follow him, and the search is centred
    // there.
    GetTransform().SetParent(&owner.GetTransform());
    GetTransform().SetLocalPosition({});
    // An effect that already exists is kept, so setting the owner again makes no second one.
    if (!_activationEffectTemplate || _effectInstance || NetworkEnviroment::IsServer() || !owner.battleLogic->isLocal)
        return;
    Engine::SceneObject& effect =
        Engine::Instantiate(*_activationEffectTemplate, _isEffectFollow ? &GetTransform() : nullptr);
    effect.GetTransform().SetLocalScale(Vector3::One() * _detectRadius);
    effect.SetActive(false);
    _effectInstance = &effect;
}

void MarkTargetAbillity::SpawnParts(Character*, Vexnet::NetworkIdentity&, int&) {
    _trigger = GetComponent<Vexnet::TriggerEmptyComponent>();
    if (_trigger)
        _trigger->OnTrigger.Add(this, &MarkTargetAbillity::OnTrigger);
    // This is a point in time, not a span from now: with a period of 5 s and a spawn at 60 s, the
    // first host update already gives an impulse.
    _impulseTimeout = GameTime::Seconds(_impulseTime);
}

void MarkTargetAbillity::Modify(const Modifiers& modifiers) {
    AbstractAbility::Modify(modifiers);
    // An upgrade can only switch this on; a configured true stays true.
    _deactivationEnabled |= std::ranges::any_of(modifiers, [](const UpgradeModifier* modifier) {
        return modifier->type == UpgradeModifier::Type::EnableMissileDeactivationOnTargetMarking;
    });
}

void MarkTargetAbillity::UpdateLogic(Character& owner) {
    AbstractAbility::UpdateLogic(owner);
    const GameTime now = NetworkEnviroment::Now();
    if (!NetworkEnviroment::IsHost() || _impulseTimeout >= now)
        return;
    // The next impulse is counted from now, not from the missed deadline. If it was due at 10.0 s
    // and comes at 10.1 s with a period of 2 s, the next is due at 12.1 s, and a long gap is
    // followed by one impulse, not a burst.
    _impulseTimeout = now + GameTime::Seconds(_impulseTime);
    Use(owner, 1, {});
}

void MarkTargetAbillity::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    AbstractAbility::Use(owner, cooldownMult, input);
    if (_trigger)
        _trigger->Trigger();
    for (const Engine::Collider* collider : GetOverlappedColliders())
        Mark(*collider, owner);
}

void MarkTargetAbillity::Mark(const Engine::Collider& collider, Character& owner) const {
    constexpr auto mark = BuffData::Family::MarkTarget;
    auto* buffs = collider.GetSceneObject().GetComponentInParent<BuffsLogic>();
    // Whoever sits in something is found at the place where he can be hit.
    if (const ColliderMaterial* material = buffs ? nullptr : ColliderExtensions::GetMaterial(&collider);
        material && material->character)
        buffs = material->character->buffLogic;
    // Missiles without buffs leave here too, so they can't be destroyed below.
    if (!buffs)
        return;
    // This must be read before the buff is applied, or everything would look marked already. Mark
    // runs once per collider, so a second collider of the same target finds the mark set by the
    // first.
    const bool wasMarked = buffs->HasActiveBuff(mark);
    buffs->ApplyBuff(_markTargetBuffId, {&owner, Game::DamageType::None});
    // When only unmarked ones count, the new mark must also have taken hold; a buff that was
    // refused doesn't count.
    const bool isFound = !_deactivateOnlyUnmarked || (!wasMarked && buffs->HasActiveBuff(mark));
    auto* missile =
        _deactivationEnabled && isFound ? collider.GetSceneObject().GetComponentInParent<AbstractMissile>() : nullptr;
    // A missile without an owner is treated as hostile. The chance is drawn last, so only for
    // missiles that may be destroyed.
    if (missile && missile->CanBeDeactivatedByTargetMarking() &&
        (!missile->Owner() || missile->Owner()->Team() != owner.Team()) &&
        Utils::RandomUtils::Next(1.0f) < _deactivationProbability)
        missile->Destroy();
}

Engine::BriefList<Engine::Collider*> MarkTargetAbillity::GetOverlappedColliders() const {
    constexpr std::size_t most = 256;
    Engine::BriefList<Engine::Collider*> found(most);
    const Vector3& place = WorldPosition();
    const Engine::PhysicsFilter filter{static_cast<std::uint32_t>(_layerMask)};
    // The list offers room for 256 colliders and is then cut to the number the query returns. The
    // capsule's axis runs downwards: from a height of 10 with a detection height of 3 it ends at
    // 7.
    found.resize(_overlapMethod == Overlap::Sphere
                     ? Engine::Physics::OverlapSphere(place, _detectRadius, found, filter)
                     : Engine::Physics::OverlapCapsule(place, place - Vector3::Up() * _detectionHeight, _detectRadius,
                                                       found, filter));
    return found;
}

// It ends by itself.
void MarkTargetAbillity::EnableVisualEffect() {
    if (!_effectInstance || !Switches::BattleSigns.IsOn())
        return;
    // An effect without a parent would otherwise appear where it was last shown.
    _effectInstance->GetTransform().SetPosition(WorldPosition());
    _effectInstance->SetActive(true);
}

} // namespace Game
