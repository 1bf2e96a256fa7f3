/*
 * Runs the life of a missile that is built once and woken again for each use. Make gives it ids,
 * owner and upgrades and leaves it asleep; Launch wakes and resets it where it was placed. Where
 * the match is decided, the fixed step moves it with its holder, counts its time and sets off a
 * due explosion. ExplodeNow and Destroy put it to sleep and send its pose through trigger
 * components, whose messages replay the effect on clients. ApplyOwner hands a new owner on to
 * cloud, buffs and delayed effect, while explosions are given whoever owns it at that moment.
 */
#include "weapons/missiles/AbstractMissile.h"

#include "abilities/AbstractAbility.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/CatchUp.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncPoseComponents.h"
#include "characters/Character.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/physics/Collider.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/missiles/GasCloud.h"
#include "weapons/missiles/MissileVisuals.h"

namespace Game {

using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

// What is marked MayBeMissing is checked for null before use. The _explodable is not marked and is
// used unchecked, so a missile template must have one.
REFLECT(AbstractMissile, Utils::FastBehaviour, FIELD(_syncTransformComponent), FIELD(_buffsLogic, Engine::MayBeMissing),
        FIELD(_explodable), FIELD(_gasCloudTemplate, Engine::MayBeMissing), FIELD(_gasCloudOffset),
        FIELD(_destroyEffectExplodable, Engine::MayBeMissing), FIELD(_trailTemplate, Engine::MayBeMissing),
        FIELD(_activationCollider, Engine::MayBeMissing), FIELD(_onEnablePlayer, Engine::MayBeMissing),
        FIELD(_needPhisicsSetup), FIELD(_canBeCaptured), FIELD(_canBeDetectedByMissileDefense),
        FIELD(_hasMissileDefenseExplosionDelay), FIELD(_missileDefenseExplosionDelay),
        FIELD(_canBeDeactivatedByTargetMarking), FIELD(_explosionDelay),
        FIELD(_delayedExplosionEffectInstance, Engine::MayBeMissing))

namespace {

// The cast is unchecked: the message must come from a trigger of this very Component. Init keeps
// to that by pairing each handler with its own component.
template <class Component>
const PoseEvent& PoseOf(Vexnet::AbstractTriggerMessage& message) {
    return static_cast<typename Component::TriggerMessage&>(message).payload;
}

// Tells the clients, if there is a component for it.
template <class Component>
void Tell(const AbstractMissile& missile, const Vector3& position, const Quaternion& rotation) {
    Component* trigger =
        NetworkEnviroment::IsServerBehaviour(missile.NetworkIdentity()) ? missile.GetComponent<Component>() : nullptr;
    if (!trigger)
        return;
    trigger->position = position;
    trigger->rotation = rotation;
    trigger->Trigger();
}

} // namespace

// The template must carry a NetworkIdentity. Its objectId has to be set before OnSpawn, which
// counts the ids of the cloud and the delayed effect up from it. The object is awake just long
// enough to be registered and initialised.
AbstractMissile& AbstractMissile::Make(const AbstractMissile& missileTemplate, Engine::Transform* root,
                                       Character* owner, const AbstractAbility* abilityOwner, int objectId,
                                       const Vexnet::NetworkIdentity* recordedMaker) {
    AbstractMissile& missile = Engine::Instantiate(missileTemplate, root);
    Engine::SceneObject& object = missile.GetSceneObject();
    Vexnet::NetworkIdentity& identity = *missile.NetworkIdentity();
    if (recordedMaker)
        identity.FollowRecording(*recordedMaker, objectId);
    identity.objectId = objectId;
    // Waking runs OnEnable. Without this flag it would take the making for a throw, with sound and
    // trail.
    missile._isBeingMade = true;
    missile.OnSpawn(owner);
    // Before the explosion makes its effects, which the upgrades change.
    missile.SetAbilityOwner(abilityOwner);
    object.SetActive(true);
    NetworkEnviroment::World().RegisterObject(object);
    missile.Init();
    missile._isBeingMade = false;
    object.SetActive(false);
    return missile;
}

// Takes the cache field by reference, so that const getters can fill their mutable pointers. A
// component that isn't found is not remembered and is searched for again at the next call.
template <class T>
T* AbstractMissile::Find(T*& component) const {
    if (!component)
        component = GetComponent<T>();
    return component;
}

Vexnet::NetworkIdentity* AbstractMissile::NetworkIdentity() const {
    return Find(_networkIdentity);
}

Health* AbstractMissile::Health() const {
    return Find(_health);
}

Engine::Rigidbody* AbstractMissile::Rigidbody() const {
    return Find(_rigidbody);
}

// Searched anew at each call and on this object alone; colliders of children are left out, unlike
// in SetAbilityOwner.
std::vector<Engine::Collider*> AbstractMissile::Colliders() const {
    return GetSceneObject().GetComponents<Engine::Collider>();
}

bool AbstractMissile::IsClientBehaviour() const {
    return NetworkEnviroment::IsClientBehaviour(NetworkIdentity());
}

// A material has the last word: a trigger whose material can affect others counts as solid, and a
// solid collider whose material can't does not. Without a material whatever isn't a trigger is
// solid.
bool AbstractMissile::IsSolidForMissiles(const Engine::Collider& collider) {
    const ColliderMaterial* material = ColliderExtensions::GetMaterial(&collider);
    return material ? material->CanAffectOthers() : !collider.IsTrigger();
}

bool AbstractMissile::IsOfOwner(const Engine::Collider& collider) const {
    return _owner && collider.GetTransform().IsChildOf(_owner->GetTransform());
}

float AbstractMissile::ActivationRadius() const {
    return _activationCollider ? _activationCollider->Radius() : 0;
}

float AbstractMissile::ExplodableLogicRadius() const {
    return _explodable->LogicEffectRadius();
}

float AbstractMissile::ExplodableLogicDuration() const {
    return _explodable->LogicEffectDuration();
}

float AbstractMissile::GasCloudDuration() const {
    return _gasCloudTemplate ? _gasCloudTemplate->Duration() : 0;
}

float AbstractMissile::GasCloudRadius() const {
    return _gasCloudTemplate ? _gasCloudTemplate->Radius() : 0;
}

void AbstractMissile::Awake() {
    // Following a holder, the live time and the explosion countdown hang on the fixed step, so a
    // client runs none of them and waits for messages instead.
    AddEvent(IsClientBehaviour() ? EventType::OnUpdate : EventType::OnFixedUpdate);
    if (IsClientBehaviour() && _syncTransformComponent)
        _syncTransformComponent->onJump.Add([this] {
            if (IsActiveSelf()) // the server has used it again before anybody saw it gone
                WakeAnew();
        });
}

void AbstractMissile::OnSpawn(Character* owner) {
    _owner = owner;
    if (GetComponent<MissileVisualLogic>() && !NetworkEnviroment::IsServer())
        OnceBattleRuns(this, &AbstractMissile::InitVisualLogic);
    // Ids are handed out in this order: with objectId 40 the cloud gets 41 and the delayed effect
    // 42, or 41 if there is no cloud. Changing the order on one side alone would make the ids
    // disagree.
    int id = NetworkIdentity() ? NetworkIdentity()->objectId : 0;
    if (_gasCloudTemplate) {
        GasCloud& cloud = Engine::Instantiate(*_gasCloudTemplate);
        cloud.NetworkIdentity()->objectId = ++id;
        cloud.OnSpawn(owner);
        NetworkEnviroment::World().RegisterObject(cloud.GetSceneObject());
        _gasCloudInstance = &cloud;
    }
    if (_delayedExplosionEffectInstance && _delayedExplosionEffectInstance->NetworkIdentity())
        _delayedExplosionEffectInstance->NetworkIdentity()->objectId = ++id;
    if (_trailTemplate) {
        _trailInstance = &Engine::Instantiate(*_trailTemplate);
        _trailInstance->OnSpawn(*this);
    }
}

void AbstractMissile::InitVisualLogic() {
    GetComponent<MissileVisualLogic>()->Init(Owner());
}

// Scales from the present size, so a second call with the same ability would widen the colliders
// again. Make calls it once. Without an ability the explosion and the cloud are still told, and
// the colliders stay as they are.
void AbstractMissile::SetAbilityOwner(const AbstractAbility* abilityOwner) {
    _explodable->SetAbilityOwner(abilityOwner, true);
    if (_gasCloudInstance)
        _gasCloudInstance->SetAbilityOwner(abilityOwner);
    if (!abilityOwner)
        return;
    float mult = 1;
    // Several upgrades multiply: 1.2 and 1.5 give 1.8, which turns a trigger radius of 2 into 3.6.
    for (const AbilityData::UpgradeModifier* modifier : abilityOwner->UpgradeModifiers())
        if (modifier->type == AbilityData::UpgradeModifier::Type::MissileActivationRadiusMult)
            mult *= modifier->mult;
    for (Engine::Collider* collider : GetSceneObject().GetComponentsInChildren<Engine::Collider>(true)) {
        // Solid colliders keep their size, since they are the missile's body and not its reach.
        if (mult == 1 || !collider->IsTrigger())
            continue;
        if (auto* sphere = dynamic_cast<Engine::SphereCollider*>(collider)) {
            sphere->SetRadius(sphere->Radius() * mult);
        } else if (auto* box = dynamic_cast<Engine::BoxCollider*>(collider)) {
            // Height stays. The offset grows along with the box: at 1.5 a box of 2 by 1 by 4
            // becomes 3 by 1 by 6, and if it lay 2 ahead it now lies 3 ahead.
            const Vector3 wider = {mult, 1, mult};
            box->SetSize(Vector3::Scale(box->Size(), wider));
            box->GetTransform().SetLocalPosition(Vector3::Scale(box->GetTransform().LocalPosition(), wider));
        }
    }
}

// Also forgets the thrower, so the new owner is lasting. BeCaught has to set the thrower after
// this call.
void AbstractMissile::ApplyOwner(Character* owner) {
    // Compared before _owner is overwritten; the visuals are set up anew just when the owner
    // really changes.
    const bool isOthers = _owner.Get() != owner;
    _owner = owner;
    _thrower = nullptr;
    if (isOthers && GetComponent<MissileVisualLogic>() && !NetworkEnviroment::IsServer())
        OnceBattleRuns(this, &AbstractMissile::InitVisualLogic);
    if (_gasCloudInstance)
        _gasCloudInstance->ApplyOwner(owner);
    if (_buffsLogic) {
        _buffsLogic->SetOwner(owner);
        if (Health()) {
            // Removed first, so that repeated calls don't leave the handler in the list twice.
            Health()->onDeath.Remove(_buffsLogic, &BuffsLogic::OnDeath);
            Health()->onDeath.Add(_buffsLogic, &BuffsLogic::OnDeath);
        }
    }
    if (_delayedExplosionEffectInstance)
        _delayedExplosionEffectInstance->SetOwner(owner);
}

// The holder becomes owner for the rest of this use, and OnEnable gives the missile back at the
// next waking.
void AbstractMissile::BeCaught(Character& holder) {
    if (_owner.Get() == &holder)
        return;
    // Through several hands the first thrower is kept: if A throws, B catches and then C catches,
    // it goes back to A and not to B. Read before ApplyOwner clears it.
    const Engine::Ref<Character> thrower = _thrower ? _thrower : _owner;
    ApplyOwner(&holder);
    _thrower = thrower;
}

// A client just subscribes to the triggers, and that once. Elsewhere everything the last use left
// behind is reset: hold, time, countdown, motion and health.
void AbstractMissile::Init() {
    if (IsClientBehaviour()) {
        auto* explosion = GetComponent<TriggerExplodableComponent>();
        // The flag is set only when there is an explosion trigger; without one the destroy trigger
        // isn't subscribed to either.
        if (!explosion || std::exchange(_isSubscribed, true))
            return;
        explosion->OnTrigger.Add(this, &AbstractMissile::OnTrigger);
        if (auto* end = GetComponent<TriggerDestroyComponent>(); end && _destroyEffectExplodable)
            end->OnTrigger.Add(this, &AbstractMissile::OnDestroyTrigger);
        return;
    }
    LetGo();
    _liveTime = 0;
    // Destroy can end a use in the middle of its countdown. Left in place, the old time would set
    // off the next use early.
    _delayedExplosionTriggerTime.reset();
    if (Engine::Rigidbody* body = Rigidbody())
        body->velocity = body->angularVelocity = {};
    if (Game::Health* health = Health()) {
        health->Revive();
        health->onDeath.Remove(this, &AbstractMissile::OnDeath);
        health->onDeath.Add(this, &AbstractMissile::OnDeath);
    }
    _explodable->Init();
    if (_destroyEffectExplodable && !_destroyEffectExplodable->IsInited())
        _destroyEffectExplodable->Init();
}

void AbstractMissile::OnEnable() {
    FastBehaviour::OnEnable();
    // The argument is read before ApplyOwner clears _thrower. This comes before Init and any
    // explosion, so the new use already counts for the first thrower.
    if (_thrower)
        ApplyOwner(_thrower.Get());
    // On a server Init is not called from here but by Launch, after the waking.
    if (!_isBeingMade && !NetworkEnviroment::IsServer()) {
        Init();
        // What wakes during a catch-up was thrown earlier, so it appears without sound or trail.
        const bool isThrownNow = !Vexnet::CatchUp::IsRunning();
        if (_onEnablePlayer && isThrownNow)
            _onEnablePlayer->Play();
        if (_trailInstance && isThrownNow)
            _trailInstance->Show();
    }
    ShowDelayedExplosionEffect(false);
}

void AbstractMissile::OnDisable() {
    FastBehaviour::OnDisable();
    ShowDelayedExplosionEffect(false);
    LetGo();
}

void AbstractMissile::ShowDelayedExplosionEffect(bool isShown) {
    if (_delayedExplosionEffectInstance && NetworkEnviroment::IsHost())
        _delayedExplosionEffectInstance->SetObjectActive(isShown);
}

// Sets the world rotation back each frame, so that the effect doesn't tumble with the missile.
void AbstractMissile::OnUpdateEvent() {
    if (_delayedExplosionEffectInstance)
        _delayedExplosionEffectInstance->GetTransform().SetRotation({});
}

void AbstractMissile::OnFixedUpdateEvent() {
    FollowHolder();
    _liveTime += fixedDeltaTime;
    if (_buffsLogic)
        _buffsLogic->ServerUpdate(true);
    if (_delayedExplosionTriggerTime && NetworkEnviroment::Now() >= *_delayedExplosionTriggerTime) {
        // Cleared before the explosion, so that one countdown gives one explosion.
        _delayedExplosionTriggerTime.reset();
        ExplodeNow(_explosionParams);
    }
}

// With a delay of 2 seconds and a call at 10, it goes off in the first fixed step at or after 12.
// A position left out is taken then, so the blast is where the missile has got to, not where it
// was at the call.
void AbstractMissile::Explode(const std::optional<Vector3>& position, const std::optional<Quaternion>& rotation) {
    if (!HasExplosionDelay()) {
        ExplodeNow({position, rotation});
        return;
    }
    // The first call wins: later ones neither restart the countdown nor change its place.
    if (_delayedExplosionTriggerTime || !IsActiveInHierarchy())
        return;
    _delayedExplosionTriggerTime = NetworkEnviroment::Now() + GameTime::Seconds(_explosionDelay);
    _explosionParams = {position, rotation};
    ShowDelayedExplosionEffect(true);
}

// The missile sleeps before its blast. A call of Explode that the blast itself brings about then
// finds it inactive and, if it has a delay, starts no new countdown.
void AbstractMissile::ExplodeNow(const ExplosionParams& params) {
    SetObjectActive(false);
    const Vector3 position = params.position.value_or(WorldPosition());
    const Quaternion rotation = params.rotation.value_or(GetTransform().Rotation());
    _explodable->Explode(position, rotation, Owner());
    // The offset is added in world axes and does not turn with the missile.
    if (_gasCloudInstance)
        _gasCloudInstance->Enable(position + _gasCloudOffset, Owner());
    Tell<TriggerExplodableComponent>(*this, position, rotation);
}

void AbstractMissile::Destroy() {
    SetObjectActive(false);
    const Vector3 position = WorldPosition();
    const Quaternion rotation = GetTransform().Rotation();
    if (_destroyEffectExplodable)
        _destroyEffectExplodable->Explode(position, rotation, Owner());
    Tell<TriggerDestroyComponent>(*this, position, rotation);
}

void AbstractMissile::OnTrigger(Vexnet::AbstractTriggerMessage& message) {
    const PoseEvent& pose = PoseOf<TriggerExplodableComponent>(message);
    _explodable->Explode(pose.position, pose.rotation, Owner());
}

void AbstractMissile::OnDestroyTrigger(Vexnet::AbstractTriggerMessage& message) {
    const PoseEvent& pose = PoseOf<TriggerDestroyComponent>(message);
    _destroyEffectExplodable->Explode(pose.position, pose.rotation, Owner());
}

void AbstractMissile::SetupPhysics(RigidbodyConnectionMode mode) {
    if (_needPhisicsSetup)
        OnSetupPhysics(mode);
}

// None and WeakJoined leave it solid and moved by physics. Joined makes its colliders triggers but
// lets the body move freely; Fixed and Attached make it kinematic as well.
void AbstractMissile::OnSetupPhysics(RigidbodyConnectionMode mode) {
    using enum RigidbodyConnectionMode;
    if (Rigidbody())
        Rigidbody()->isKinematic = mode == Fixed || mode == Attached;
    for (Engine::Collider* collider : Colliders())
        collider->SetTrigger(mode != None && mode != WeakJoined);
}

// Needs a Rigidbody of its own. A new call replaces the old hold.
void AbstractMissile::HoldOnto(Engine::Rigidbody& holder, float breakForce) {
    Engine::Rigidbody& body = *Rigidbody();
    body.isKinematic = true;
    body.detectCollisions = false; // else it would push what holds it
    const Vector3 position = WorldPosition();
    // Kept relative to the holder: with an unturned holder at (10, 0, 0) and the missile at (12,
    // 1, 0) the offset is (2, 1, 0). When the holder has moved to (20, 0, 0), FollowHolder puts it
    // at (22, 1, 0).
    const Quaternion toHolder = holder.Rotation().Inverse();
    _hold = {&holder, toHolder * (position - holder.Position()), toHolder * GetTransform().Rotation(), breakForce,
             holder.VelocityAt(position)};
}

// Does nothing without a hold, so Init and OnDisable may call it freely.
void AbstractMissile::LetGo() {
    if (!_hold)
        return;
    _hold.reset();
    SetupPhysics(RigidbodyConnectionMode::None); // else it would fall through the ground
    // Set here too, because SetupPhysics does nothing for a missile that needs no physics setup.
    Rigidbody()->isKinematic = false;
    Rigidbody()->detectCollisions = true;
}

void AbstractMissile::FollowHolder() {
    if (!_hold)
        return;
    const Engine::Rigidbody* holder = _hold->holder.Get();
    if (!holder || !holder->IsActiveAndEnabled()) {
        LetGo();
        return;
    }
    const Vector3 position = holder->Position() + holder->Rotation() * _hold->position;
    const Vector3 velocity = holder->VelocityAt(position);
    // Compared with the last step alone, so a slow gain of speed doesn't add up to a break.
    const Vector3 before = std::exchange(_hold->velocity, velocity);
    // Impulse against impulse: at mass 2 a jolt of 3 metres per second makes 6. A force of 200
    // newtons over a step of 0.02 seconds allows 4, so it comes off.
    if ((velocity - before).Magnitude() * Rigidbody()->mass > _hold->breakForce * fixedDeltaTime) {
        LetGo();
        // It flies on as fast as the place moved before the jolt, as if the holder had been
        // stopped under it.
        Rigidbody()->velocity = before;
        return;
    }
    Rigidbody()->MovePosition(position);
    Rigidbody()->MoveRotation(holder->Rotation() * _hold->rotation);
}

void AbstractMissile::IgnoreCollider(const Engine::Collider& collider) const {
    for (const Engine::Collider* own : Colliders())
        Engine::Physics::IgnoreCollision(*own, collider);
}

void AbstractMissile::ApplyWeaponModificators(const WeaponModificators& modificators) {
    _explodable->ApplyWeaponModificators(modificators);
}

// Place it first: the waking, with its sound and trail, happens where it stands. WakeAnew runs
// before Init because OnEnable may still change the owner.
void AbstractMissile::Launch() {
    WakeAnew();
    Init();
    Teleport();
}

// Its start is seen and heard.
void AbstractMissile::WakeAnew() {
    // Switching on what is already on would not run OnEnable, so it goes off first.
    SetObjectActive(false);
    SetObjectActive(true);
}

void AbstractMissile::Teleport() {
    // Flipped instead of set, so each jump changes the value and nobody has to clear it.
    if (_syncTransformComponent)
        _syncTransformComponent->ServerTeleporatationBit = !_syncTransformComponent->ServerTeleporatationBit;
}

void AbstractMissile::ApplyExplosionRadiusMult(float mult) {
    _explodable->RadiusMult = mult;
}

} // namespace Game
