/*
 * Builds a pool of mines ahead of time and throws them out around the owner on each use.
 * SpawnParts divides the ability's reserved network ids among the mines, and SetOwner passes them
 * to whoever holds the ability. Use starts the Drop routine, which turns the ability's own
 * transform step by step, and Throw reads each mine's start and direction from that transform.
 */
#include "abilities/concrete/MinedropAbility.h"

#include "abilities/concrete/AbilityUtils.h"
#include "battle/Room.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/Character.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"
#include "weapons/missiles/Mine.h"

namespace Game {

REFLECT(MinedropAbility, ChanceAbility, FIELD(_mineTemplate), FIELD(_interval), FIELD(_throwOffset), FIELD(_throwForce),
        FIELD(_distanceToEnemy))

DamageType MinedropAbility::DamageType() const {
    // Game:: is needed because inside the class DamageType names this method.
    return _mineTemplate ? _mineTemplate->Explodable()->DamageType() : Game::DamageType::None;
}

MissileFigures MinedropAbility::Missile() const {
    MissileFigures figures = ChanceAbility::Missile();
    figures.MissileExplodableRadius = _mineTemplate ? _mineTemplate->Explodable()->CastRadius() : 0;
    return figures;
}

void MinedropAbility::SetOwner(Character& owner) {
    // Empty until SpawnParts has run, so an earlier call does nothing here.
    for (const auto& mine : _mines)
        if (mine)
            mine->ApplyOwner(&owner);
}

// Also of one that lies in a box: whoever finds it is told of the mines at once, so all devices must know them by then.
void MinedropAbility::SpawnParts(Character* owner, Vexnet::NetworkIdentity& spawner, int&) {
    if (!_mineTemplate)
        return;
    const Vexnet::NetworkIdentity& identity = *NetworkIdentity();
    const bool isRecorded = identity.recordStatus != Vexnet::RecordStatus::None;
    Engine::Transform& root =
        Engine::SceneObject::Create(
            Engine::Format("{0}Pool({1})", _mineTemplate->GetSceneObject().name, GetSceneObject().name),
            isRecorded ? spawner.GetTransform().GetParent() : nullptr)
            .GetTransform();
    // Each mine takes one id for itself plus those it reserves for its parts. With 12 ids here and
    // 1 reserved per mine, idsOfOne is 2: six mines, at objectId + 1, + 3, + 5 and so on. A
    // remainder stays unused.
    const int idsOfOne = _mineTemplate->NetworkIdentity()->reservedIdsCount + 1;
    const int count = identity.reservedIdsCount / idsOfOne;
    for (int i = 0, id = identity.objectId + 1; i < count; ++i, id += idsOfOne)
        _mines.emplace_back(static_cast<Mine*>(
            &AbstractMissile::Make(*_mineTemplate, &root, owner, this, id, isRecorded ? &identity : nullptr)));
    if (owner)
        SetOwner(*owner);
}

void MinedropAbility::Use(Character& owner, float cooldownMult, const AbilityParamsInputModifier& input) {
    ChanceAbility::Use(owner, cooldownMult, input);
    StartRoutine(Drop(&owner));
}

Engine::Routine MinedropAbility::Drop(Engine::Ref<Character> owner) {
    GetTransform().SetRotation(owner->GetTransform().Rotation());
    // Six mines give steps of 60 degrees, starting where the owner faces.
    const Engine::Quaternion turn = Engine::Quaternion::Euler(0, 360 / static_cast<float>(_mines.size()), 0);
    // The owner is tested again after each wait, and his position is read anew, so the ring
    // follows him as he runs.
    for (std::size_t i = 0; i < _mines.size() && owner; ++i) {
        GetTransform().SetPosition(owner->WorldPosition());
        if (_mines[i])
            Throw(*_mines[i], *owner);
        GetTransform().SetRotation(GetTransform().Rotation() * turn);
        co_await Engine::Seconds(_interval);
    }
}

void MinedropAbility::Throw(Mine& mine, Character& owner) const {
    // Whoever stands at a wall doesn't drop it behind that.
    const Engine::Vector3& feet = owner.WorldPosition();
    const Engine::Vector3 start = GetTransform().TransformPoint(_throwOffset);
    const Engine::Vector3 above = Engine::Vector3::Up() * (start.y - feet.y);
    // The way is probed at foot height, from the owner to the spot below the throw point. If it is
    // blocked, the mine starts right above him at the same height.
    const bool isFree = Room::Upright(0.2f, 0.2f).IsWayFree(feet, start - above);
    mine.GetTransform().SetPositionAndRotation(isFree ? start : feet + above, {});
    mine.Launch();
    if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(mine.Rigidbody()))
        material->SetImpactDealer(ImpactDealer{&owner, DamageType()});
    // Comes after placing and launching, so the push acts on a mine already at its start.
    if (Engine::Rigidbody* body = mine.Rigidbody())
        body->AddForce(GetTransform().Forward() * _throwForce);
}

bool MinedropAbility::HasReasonForAI(const Character& owner) const {
    return AbilityUtils::DistanceToEnemy(owner, true) < _distanceToEnemy;
}

} // namespace Game
