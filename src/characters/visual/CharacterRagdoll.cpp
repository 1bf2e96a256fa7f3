/*
 * Lets a second skeleton take over from a character who falls or dies. InitCharacter pairs its
 * bones with the character's and collects their bodies, so it has to come before ShowRagdoll,
 * which copies the pose, activates the object and passes on speed and force. From then on
 * OnUpdateEvent looks after the entrance, the blood and, on the host, the time until the body
 * vanishes, while OnFixedUpdateEvent chooses the physics layers there.
 * SyncCharacterRagdollComponent carries the local rotations of the joints to other devices.
 */
#include "characters/visual/CharacterRagdoll.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/Controllable.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/VisualLogic.h"
#include "core/effects/SurfaceMark.h"
#include "core/settings/LocalSettings.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/scene/MayBeMissing.h"
#include "weapons/damage/ColliderMaterial.h"

#include <algorithm>

namespace Game {

using Engine::Rigidbody;
using Engine::Transform;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(AbstractRagdoll, Utils::FastBehaviour, FIELD(_head), FIELD(_hips))
REFLECT(CharacterRagdoll, AbstractRagdoll, FIELD(spine2), FIELD(_lifeTime), FIELD(_bloodSplatterTemplate),
        FIELD(_layerMask), FIELD(_verticalOffset), FIELD(_resurrectControllableEntrance, Engine::MayBeMissing),
        FIELD(_gravityGunPullForceMult), FIELD(_gravityGunPushForceMult), FIELD(_battleEntity),
        FIELD(_healthChangedEffectRoot), FIELD(_ragdollLayer), FIELD(_livingLayer), FIELD(_defaultLayer),
        FIELD(_impact, Engine::MayBeMissing))
REFLECT(SyncCharacterRagdollComponent, Vexnet::AbstractSyncComponent, FIELD(_canTeleport),
        FIELD(_rotationDifferPrecision), FIELD(_bitsPerQuaternionFraction))

void AbstractRagdoll::SetActive(bool isActive) {
    SetObjectActive(isActive);
}

// Starts from empty lists, so the same ragdoll can be given to another character later.
void AbstractRagdoll::InitCharacter(Character& character) {
    _associatedCharacter = &character;
    _ragdollBones.clear();
    _ragdollMapping.clear();
    FillRagdollMappingAndBones(*character.visual->Hips(), *_hips);
}

// Pairs bones by name, going down both skeletons together. A bone that just one of them has is
// left out with everything below it. Parents are added before their children and the hips come
// first; TakePose needs that order, and the code that takes the first body for that of the hips
// relies on it.
void AbstractRagdoll::FillRagdollMappingAndBones(Transform& characterBone, Transform& bone) {
    _ragdollBones.push_back(&bone);
    _ragdollMapping[&bone] = &characterBone;
    for (Transform* characterChild : characterBone.Children())
        for (Transform* child : bone.Children())
            if (child->GetSceneObject().name == characterChild->GetSceneObject().name)
                FillRagdollMappingAndBones(*characterChild, *child);
}

void AbstractRagdoll::SetOtfit(Character& character) {
    const CharacterSpawnData::Hero& hero = character.battleLogic->spawnData.hero;
    _outfit = CharacterHeroSkin::Install(hero.skinId, hero.hatId, GetTransform(), _head, false);
    // Install gives nothing where no one watches, and then there is nothing to dress.
    if (!_outfit)
        return;
    if (character.Team() != TeamId::ZOMBIE)
        _outfit->WearVest();
    if (_outfit->hatGeometry)
        _outfit->hatGeometry->OnAnimatorOptimized();
}

void AbstractRagdoll::TakePose() {
    if (!_associatedCharacter)
        return;
    // The animator has to pose the character first, or the bones copied below could be those of an
    // earlier moment.
    _associatedCharacter->Animator()->Pose();
    for (Transform* bone : _ragdollBones) {
        const Transform& own = *_ragdollMapping[bone];
        // Positions are in the world. As parents come first, a bone that has been placed isn't
        // carried off by a parent that moves after it.
        bone->SetPositionAndRotation(own.Position(), own.Rotation());
    }
}

void AbstractRagdoll::OnDestroy() {
    CharacterHeroSkin::DestroyAndCleanup(_outfit.Get());
}

void CharacterRagdoll::Awake() {
    AddEvent(EventType::OnUpdate);
    // Bodies are simulated by the host, so the choice of layers in the fixed step is left to it.
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
    _colliderMaterials = GetSceneObject().GetComponentsInChildren<ColliderMaterial>(true);
    if (NetworkEnviroment::IsServer() || !_bloodSplatterTemplate)
        return;
    // Made once and used again for each fall; Reset hides it until the body lies still.
    _bloodSplatterInstance = &Engine::Instantiate(*_bloodSplatterTemplate);
    Reset();
}

void CharacterRagdoll::InitCharacter(Character& character) {
    AbstractRagdoll::InitCharacter(character);
    _ragdollRigidbodies.clear();
    // One entry per bone, empty where the bone has no body. That is why the loops over the bodies
    // check each of them.
    for (const Transform* bone : RagdollBones())
        _ragdollRigidbodies.push_back(bone->GetComponent<Rigidbody>());
    if (_battleEntity) {
        _battleEntity->SetEnabled(false);
        _battleEntity->teamId = character.Team();
        BattleManager::Instance()->RegisterBattleEntityToCharacterRelation(_battleEntity, &character);
    }
    GetTransform().SetLocalScale(character.GetTransform().LocalScale());
}

// Decides whose health is hurt when the body is hit. Null cuts the tie, so hits reach nobody.
void CharacterRagdoll::UpdateColliderMaterials(Character* character) {
    for (ColliderMaterial* material : _colliderMaterials) {
        material->SetHealth(character ? character->Health() : nullptr);
        material->character = character;
    }
}

void CharacterRagdoll::OnEnable() {
    FastBehaviour::OnEnable();
    // Raised while the object is alive in a running world; when the game quits, the listeners may
    // be gone already.
    if (!Engine::World::Current().IsQuitting())
        onEnabled.Raise();
    _timer = 0;
}

void CharacterRagdoll::OnDisable() {
    FastBehaviour::OnDisable();
    Reset();
    // What lies nowhere can't be hit.
    UpdateColliderMaterials(nullptr);
    if (!Engine::World::Current().IsQuitting())
        onDisabled.Raise();
    _timer = 0;
    _layer = -1; // somebody may have held it
}

void CharacterRagdoll::SetExtra(bool value) {
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->SetExtra(value);
}

void CharacterRagdoll::FallUnseen() {
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->movesUnseen = true;
}

// Makes the bodies movable and solid again after a resurrection and starts the wait for the blood
// anew. OnDisable calls it, so the next fall doesn't inherit a lock.
void CharacterRagdoll::Reset() {
    SetRessurectLock(false);
    _restTime = 0;
    if (_bloodSplatterInstance)
        _bloodSplatterInstance->SetObjectActive(false);
}

void CharacterRagdoll::UpdateRagdoll() {
    TakePose();
    // At once: a blast that throws the character pushes its bodies by where they are now.
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->Follow({rigidbody->WorldPosition(), rigidbody->GetTransform().Rotation()});
    // Wipes out what speed is left from an earlier fall; ShowRagdoll then sets that of the
    // character.
    SetBonesVelocity({}, {});
}

// The order matters: the pose is taken while the object may still be inactive, so it appears where
// the character stands. Activation restarts the timer in OnEnable. Speed is set after
// UpdateRagdoll, which has just cleared it, and the force comes on top.
void CharacterRagdoll::ShowRagdoll(const Vector3& force) {
    UpdateColliderMaterials(_associatedCharacter.Get());
    UpdateRagdoll();
    SetExtra(IsLeftAlone());
    const Vexnet::NetworkIdentity* identity = GetComponent<Vexnet::NetworkIdentity>();
    if (!NetworkEnviroment::IsOffline() || _resurrectControllableEntrance ||
        (identity && identity->recordStatus != Vexnet::RecordStatus::None))
        Engine::Physics::ShowExtras();
    SetActive(true);
    _isUpright = IsLeftAlone();
    // Tells other devices to jump to the new place instead of gliding there from where the body
    // lay before.
    Teleport();
    if (const PhysicsBasedCharacterController* body =
            _associatedCharacter ? _associatedCharacter->PBController() : nullptr)
        SetBonesVelocity(body->Velocity(), body->AngularVelocity());
    // Each body gets the whole force, not a share of it, so the push on the ragdoll grows with the
    // number of its bodies.
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->AddForce(force);
}

// Left to his weight alone, one of the dead would stand for a moment as if he lived. Where a body decides something, it
// falls by its weight.
void CharacterRagdoll::TipOver() {
    constexpr float turn = 5; // radians per second, around his hips
    // The flag is cleared before the other conditions are looked at, so there is one attempt for
    // each ShowRagdoll, even if it is refused. The caller has made sure that there is a first
    // body.
    if (!std::exchange(_isUpright, false) || _ragdollRigidbodies.front()->movesUnseen || !_associatedCharacter)
        return;
    const Vector3 backwards = _associatedCharacter->GetTransform().Right() * -turn;
    // The speed of a turn is the axis crossed with the distance from the hips. A head 0.6 metres
    // above them gets 5 * 0.6 = 3 metres per second backwards, feet 0.9 below them 4.5 forwards,
    // and the hips themselves nothing.
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->velocity += Vector3::Cross(backwards, rigidbody->WorldPosition() - _hips->Position());
}

// The bits are flipped rather than set: what counts for the receiver is the change, so true to
// false is as much a jump as false to true.
void CharacterRagdoll::Teleport() {
    if (auto* transform = _hips->GetComponent<Vexnet::SyncTransformComponent>())
        transform->ServerTeleporatationBit = !transform->ServerTeleporatationBit;
    if (auto* limbs = _hips->GetComponent<SyncCharacterRagdollComponent>())
        limbs->ServerTeleporatationBit = !limbs->ServerTeleporatationBit;
    _gravityAffectorsCount = 0;
    // Listeners are dropped after one call and have to add themselves again for the next jump.
    OnTeleport.Raise(this);
    OnTeleport.Clear();
}

// A car that hits him as he gets up would stop at it as at a rock.
void CharacterRagdoll::SetRessurectLock(bool value) {
    _ressurectLocked = value;
    SetRigidbodiesIsKinematic(value);
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->detectCollisions = !value;
}

void CharacterRagdoll::SetRigidbodiesIsKinematic(bool value) {
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody)
            rigidbody->isKinematic = value;
}

void CharacterRagdoll::SetBonesVelocity(const Vector3& velocity, const Vector3& angularVelocity) {
    for (const Engine::Ref<Rigidbody>& rigidbody : _ragdollRigidbodies)
        if (rigidbody) {
            rigidbody->velocity = velocity;
            rigidbody->angularVelocity = angularVelocity;
        }
}

// Shifts the whole ragdoll so that this one body arrives at the target. With a hand at 2 and a
// target at 5 the hips move by 3, and the bones below them follow.
void CharacterRagdoll::Move(const Rigidbody& rigidbody, const Vector3& targetPosition) {
    Move(targetPosition - rigidbody.WorldPosition());
}

void CharacterRagdoll::Move(const Vector3& delta) {
    _hips->SetPosition(_hips->Position() + delta);
}

Vector3 CharacterRagdoll::RessurectPosition() const {
    return _resurrectControllableEntrance ? _resurrectControllableEntrance->WorldPosition() : _hips->Position();
}

// A ragdoll without a character counts as one of the dead, so it vanishes in time as well.
bool CharacterRagdoll::IsLeftAlone() const {
    return !_associatedCharacter || _associatedCharacter->Health()->IsDead;
}

void CharacterRagdoll::OnUpdateEvent() {
    // While nobody sits inside, the entrance goes along with the hips, so it is found where the
    // body lies. Once somebody is in, it is left where it is.
    if (_resurrectControllableEntrance)
        if (const Controllable* controllable = _resurrectControllableEntrance->Controllable();
            controllable && !controllable->HasSomeoneInside())
            _resurrectControllableEntrance->GetTransform().SetPosition(_hips->Position());
    const bool isLeftAlone = IsLeftAlone();
    if (isLeftAlone && _bloodSplatterInstance && !_bloodSplatterInstance->IsActiveSelf())
        PlaceBloodSplatter();
    if (!NetworkEnviroment::IsHost()) {
        UpdateLayer();
        // The host does this when he falls and when he dies.
        Character* fallen = isLeftAlone ? nullptr : _associatedCharacter.Get();
        // Looks at the first material alone, since UpdateColliderMaterials gives them all the same
        // character. This saves writing them anew in each frame.
        if (!_colliderMaterials.empty() && _colliderMaterials.front()->character != fallen)
            UpdateColliderMaterials(fallen);
        return;
    }
    // Time runs for the dead only. For somebody who lives it is put back to 0, so a fallen
    // character isn't taken away however long he lies.
    _timer = isLeftAlone ? _timer + deltaTime : 0;
    if (_timer >= _lifeTime)
        SetActive(false);
}

// Once the body has come to rest. On other devices it also stands still until they are told how it falls.
void CharacterRagdoll::PlaceBloodSplatter() {
    constexpr float longEnough = 0.3f, least = 0.001f; // seconds, and metres in a frame
    if (!_ragdollRigidbodies.empty() && _ragdollRigidbodies.front() && _ragdollRigidbodies.front()->IsWaiting())
        return;
    const LocalSettings& settings = LocalSettings::Instance();
    if (!settings.CanShowBlood(false) || settings.HasOverrideDeathEffect(false))
        return;
    const Vector3 hips = _hips->Position();
    // The present place is stored in any case, so the next frame compares with this one. A body
    // that something pulls doesn't count as still, even if it hangs motionless.
    const bool isStill =
        Vector3::Distance(std::exchange(_hipsPrevPosition, hips), hips) < least && _gravityAffectorsCount == 0;
    // One frame of movement starts the count again. At 50 frames per second, 0.3 seconds are about
    // 15 still frames in a row.
    _restTime = isStill ? _restTime + deltaTime : 0;
    if (_restTime < longEnough)
        return;
    // Looks one metre down from the hips. If no ground is there, the splatter stays inactive and
    // OnUpdateEvent tries again in the next frame.
    const auto ground = Engine::Physics::Raycast(
        hips, -Vector3::Up(), 1, {static_cast<std::uint32_t>(_layerMask), Engine::TriggerQuery::Ignore});
    if (ground)
        _bloodSplatterInstance->LieOn(*ground, _verticalOffset, {});
}

// Writes to the bones only when the layer changes. OnDisable sets _layer to -1, so the first call
// after it goes through all the bones again.
void CharacterRagdoll::UpdateLayer() {
    const int layer = IsLeftAlone() ? _ragdollLayer : _livingLayer;
    if (layer == std::exchange(_layer, layer))
        return;
    for (const Transform* bone : RagdollBones())
        bone->GetSceneObject().SetLayer(_layer);
}

void CharacterRagdoll::OnFixedUpdateEvent() {
    constexpr float thrownSpeed = 0.5f;
    // Comes first, as _layer is what the hips go back to below.
    UpdateLayer();
    if (_ragdollRigidbodies.empty() || !_ragdollRigidbodies.front())
        return;
    TipOver();
    Engine::SceneObject& hips = _hips->GetSceneObject();
    // Once nothing pulls it any more, a body stays a missile while it is faster than 0.5. Let go
    // at 3 it has 9 against 0.25 and keeps the layer; at 0.4 it has 0.16 and loses it. It has to
    // be in that layer already, so a quick fall alone doesn't make it a missile.
    const bool isThrown = hips.GetLayer() == _defaultLayer &&
                          _ragdollRigidbodies.front()->velocity.SqrMagnitude() > thrownSpeed * thrownSpeed;
    // Only the hips change to this layer; the other bones keep the one that UpdateLayer gave them.
    const int layer = _gravityAffectorsCount > 0 || isThrown ? _defaultLayer : _layer;
    if (hips.GetLayer() != layer)
        hips.SetLayer(layer);
    const bool isMissile = layer == _defaultLayer;
    SetExtra(IsLeftAlone() && !isMissile);
    if (_impact)
        _impact->SetObjectActive(isMissile);
}

void SyncCharacterRagdollComponent::Prepare() {
    // The place in this list is the joint's number in the state and on the wire, so sender and
    // receiver need the same joints in the same order. Those beyond MAX_JOINTS are left out, which
    // keeps the indices within the state.
    for (const Engine::CharacterJoint* joint : GetSceneObject().GetComponentsInChildren<Engine::CharacterJoint>(true))
        if (_transforms.size() < RagdollState::MAX_JOINTS)
            _transforms.push_back(&joint->GetTransform());
    PreparePhysicsComponents(true);
}

void SyncCharacterRagdollComponent::Capture(RagdollState& state, Vexnet::SyncChanges& changes) {
    if (_canTeleport)
        changes.Take(0, state.teleporationBit, ServerTeleporatationBit);
    for (std::size_t i = 0; i < _transforms.size(); ++i) {
        const Engine::Quaternion& rotation = _transforms[i]->LocalRotation();
        // A joint is compared with what was last taken, not with the last frame, so slow turns add
        // up. With a precision of 2, a turn of 1.5 is held back, and after another 1.5 the
        // difference is 3 and it is taken.
        if (!changes.IsForced() && Vexnet::AngleBetween(state.rotations[i], rotation) <= _rotationDifferPrecision)
            continue;
        state.rotations[i] = rotation;
        // Number 0 belongs to the jump, so joint 0 is marked as 1. Fields has to count in the same
        // way.
        changes.Mark(static_cast<int>(i) + 1);
    }
}

void SyncCharacterRagdollComponent::Fields(Vexnet::SyncWire& wire, RagdollState& state) {
    if (_canTeleport)
        wire.Bool(state.teleporationBit);
    // Goes through the joints in the order of Capture. Those whose number is known already take up
    // no room.
    for (std::size_t i = 0; i < _transforms.size(); ++i)
        if (!wire.IsKnown(static_cast<int>(i) + 1))
            wire.Rotation(state.rotations[i], static_cast<unsigned>(_bitsPerQuaternionFraction));
}

void SyncCharacterRagdollComponent::Apply(RagdollState& fromState, RagdollState& toState, float t) {
    RagdollState *from = &fromState, *to = &toState;
    // Has to run before the loop, which turns the joints by whatever from, to and t are after it.
    if (_canTeleport)
        Vexnet::JumpOver(from, to, t);
    // The share is held between 0 and 1: when states come late and t reaches 1.3, the joints stop
    // at the last known rotation instead of turning beyond it.
    for (std::size_t i = 0; i < _transforms.size(); ++i)
        _transforms[i]->SetLocalRotation(
            Engine::Quaternion::Slerp(from->rotations[i], to->rotations[i], std::clamp(t, 0.0f, 1.0f)));
}

} // namespace Game
