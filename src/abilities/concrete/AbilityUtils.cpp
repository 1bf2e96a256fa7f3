/*
 * Small stateless helpers that abilities share: they read a character's slots, movement, buffs and
 * surroundings, or act on its buffs, effects and explosions. Most of them tolerate missing parts
 * of a character and then give a neutral answer such as null, false or no action. Explode and
 * ListenOnClients belong together: the first runs the explosion where it is called and, on a
 * server, fires the trigger, while the second makes a client's copy explode at the pose that
 * arrives. For that, the client must have registered beforehand.
 */
#include "abilities/concrete/AbilityUtils.h"

#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/AbilityLogic.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/ControllerLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/PickableLogic.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Physics.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>
#include <cmath>

namespace Game {

using Engine::Vector3;
using Family = BuffData::Family;
using Vexnet::NetworkEnviroment;

CharacterLogic::AbilityLogic* AbilityUtils::OtherSlot(const Character& owner, const AbstractAbility& ability) {
    // Another one may lie over it meanwhile.
    return owner.firstAbility && owner.firstAbility->OriginalAbility() == &ability ? owner.secondAbility
                                                                                   : owner.firstAbility;
}

float AbilityUtils::MovementHeading(const Character& owner) {
    constexpr float standing = 0.01f;
    // His legs still carry him the old way for a moment when he turns to another one.
    float speed = owner.input->input.speed, strafe = owner.input->input.strafe;
    // Without input the animator's values are used, which may still show the movement that is
    // fading out.
    if (std::hypot(speed, strafe) < standing) {
        speed = owner.Animator()->GetFloat(owner.animatorLogic->speedParam.Id());
        strafe = owner.Animator()->GetFloat(owner.animatorLogic->strafeParam.Id());
    }
    // Asked again because the animator's values may be just as small, and the angle of such a
    // remainder would be noise. Speed 1 with strafe 1 adds 45 degrees to the direction, and speed
    // -1 alone adds 180. The sum isn't wrapped into a full circle.
    const bool isMoving = std::hypot(speed, strafe) >= standing;
    return owner.input->Direction() + (isMoving ? std::atan2(strafe, speed) * Engine::Mathf::RadToDeg : 0);
}

bool AbilityUtils::IsFell(const Character& character) {
    return character.fallLogic && character.fallLogic->IsFell();
}

float AbilityUtils::DistanceToEnemy(const Character& owner, bool countsFallen) {
    // Starting from Endless lets callers compare the result with a range without asking whether
    // there is an enemy. The owner drops out through its own team.
    float nearest = Engine::Physics::Endless;
    for (const Character* other : BattleManager::Instance()->Characters())
        if (other && other->Team() != owner.Team() && !other->Health()->IsDead && (countsFallen || !IsFell(*other)))
            nearest = std::min(nearest, Vector3::Distance(owner.WorldPosition(), other->WorldPosition()));
    return nearest;
}

bool AbilityUtils::IsAhead(const Character& owner, const Character& other, float minDistance, float maxDistance,
                           float maxAngle) {
    // In the owner's own space z points ahead and x to the side. The distance includes height,
    // while the angle ignores it. A place of (1, 0, 1) is about 1.41 away and 45 degrees off:
    // within a maxAngle of 60, but not of 30. Both distance limits are exclusive.
    const Vector3 place = owner.GetTransform().InverseTransformPoint(other.WorldPosition());
    const float distance = place.Magnitude();
    return distance > minDistance && distance < maxDistance &&
           std::abs(std::atan2(place.x, place.z) * Engine::Mathf::RadToDeg) < maxAngle;
}

bool AbilityUtils::CarriesMoneyCase(const Character& character) {
    return character.picker && character.picker->GetItem(PickableItemType::MoneyCase);
}

bool AbilityUtils::IsHidden(const Character& character) {
    const BuffsLogic* buffs = character.buffLogic;
    // HasActiveBuff only asks whether the family's list has entries, so a buff that has ended
    // counts until it is swept, for the mark as well as for the invisibility.
    return buffs && buffs->HasActiveBuff(Family::Invisibility) && !buffs->HasActiveBuff(Family::MarkTarget);
}

void AbilityUtils::SetBulletproof(const Character& character, bool value) {
    if (ColliderMaterial* body =
            character.controllerLogic ? character.controllerLogic->DamagerReceiverMaterial() : nullptr)
        body->SetReceiveBulletDamage(!value);
}

Engine::Transform* AbilityUtils::SpineBone(const Character& character, int index) {
    const std::vector<Engine::Transform*>& bones = character.weapon->WeaponSpineBones();
    // An index past the end falls back to the last bone: 5 with three bones gives bone 2. The
    // negative and empty cases must be sorted out first, since the unsigned cast and size() - 1
    // would otherwise wrap round to huge numbers.
    return index < 0 || bones.empty() ? nullptr : bones[std::min(static_cast<std::size_t>(index), bones.size() - 1)];
}

Engine::Ref<Engine::SceneObject> AbilityUtils::MakeHidden(const Engine::SceneObject* effectTemplate,
                                                          Engine::Transform* parent) {
    if (!effectTemplate)
        return {};
    Engine::SceneObject& effect = Engine::Instantiate(*effectTemplate, parent);
    effect.SetActive(false);
    return &effect;
}

bool AbilityUtils::ShowsAssets(const Character& character) {
    const Controllable* seat = character.CurrentControllable();
    // The avatar must be active and alive. A missing visual, seat or fall logic doesn't hide
    // anything; one that is there has to agree.
    return character.battleLogic->sync.isActiveAvatar && !character.Health()->IsDead &&
           (!character.visual || character.visual->IsVisualsActiveForced) &&
           (!seat || seat->HasProperty(Controllable::Property::ShowAbilityAssets)) &&
           (!character.fallLogic || character.fallLogic->CanDisplayAbilityAssetsOnCharacter());
}

void AbilityUtils::ApplyBuffs(BuffsLogic* buffs, const std::vector<Data::BuffId>& ids, const ImpactDealer& dealer) {
    if (buffs)
        for (const Data::BuffId id : ids)
            buffs->ApplyBuff(id, dealer);
}

void AbilityUtils::RemoveBuffs(BuffsLogic* buffs, const std::vector<Data::BuffId>& ids) {
    // Ids without data are skipped. Since whole families are emptied, this also takes away buffs
    // that came from elsewhere.
    for (const Data::BuffId id : ids)
        if (const BuffData* data = BuffIdExtensions::GetData(id); data && buffs)
            buffs->RemoveBuff(data->family);
}

void AbilityUtils::Explode(Explodable* explosion, TriggerExplodableComponent* trigger, const Vector3& position,
                           const Engine::Quaternion& rotation, Character& owner) {
    if (explosion)
        explosion->Explode(position, rotation, &owner);
    if (!trigger || !NetworkEnviroment::IsServer())
        return;
    // The pose is put in place before triggering, because listeners take position and rotation
    // from the message and have no other source for them.
    trigger->position = position;
    trigger->rotation = rotation;
    trigger->Trigger();
}

void AbilityUtils::ShowProgress(const Engine::SceneObject& ring, float share) {
    // The offset is a share of the whole: 0.25 of a wholeOffset of 2 gives 0.5. Parts without a
    // renderer are passed over, but their children are still visited.
    if (auto* area = ring.GetComponent<Engine::AreaRenderer>())
        area->offset = share * area->wholeOffset;
    for (const Engine::Transform* child : ring.GetTransform().Children())
        ShowProgress(child->GetSceneObject(), share);
}

void AbilityUtils::ListenOnClients(Explodable* explosion, TriggerExplodableComponent* trigger) {
    // Nothing is registered off the clients, since Explode runs the explosion directly where it is
    // called.
    if (!explosion || !trigger || !NetworkEnviroment::IsClient())
        return;
    trigger->OnTrigger.Add(explosion, [explosion](Vexnet::AbstractTriggerMessage& message) {
        // The cast holds because the listener sits on this component's own trigger. The owner
        // isn't part of the pose, so the explosion gets null for it here.
        const PoseEvent& pose = static_cast<TriggerExplodableComponent::TriggerMessage&>(message).payload;
        explosion->Explode(pose.position, pose.rotation, nullptr);
    });
}

} // namespace Game
