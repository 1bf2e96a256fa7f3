/*
 * Turns a character into a ball that grows around him, rolls by physics and shrinks away again,
 * and lets a second character hang on to it by a spring joint. Show and Hide run the two scaling
 * routines, during which the body is kinematic and Stand places it; in between, Move pushes it
 * with the last input. Each fixed step ends by writing scale, visual pose and speed into syncData,
 * from which OnLateUpdateEvent sets the look, the occupant's visibility and the loop sound.
 * Initialize has to come before these, since leaving the ball calls the ability stored there. The
 * passenger seat publishes the id of whoever holds on, and the beam is drawn from that id alone.
 */
#include "characters/vehicles/RollingBall.h"

#include "abilities/buffs/BuffsLogic.h"
#include "abilities/concrete/AbilityUtils.h"
#include "abilities/concrete/TransformToBallAbility.h"
#include "battle/BattleEntity.h"
#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/MovementLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/VisualLogic.h"
#include "content/battle/BattleSettings.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/graphics/LineRenderer.h"
#include "engine/graphics/Material.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Joint.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Quaternion;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(RollingBallControllable, Controllable, FIELD(_visual), FIELD(_renderer), FIELD(_visualAlignSpeed),
        FIELD(_mainEntrance), FIELD(_battleEntity), FIELD(_colliderMaterial), FIELD(_rigidbody), FIELD(_collider),
        FIELD(_sphereRadius), FIELD(_speedGain), FIELD(_maxSpeed), FIELD(_dragXZ), FIELD(_downForce), FIELD(_useTime),
        FIELD(_buffId), FIELD(_showDelay), FIELD(_showDuration), FIELD(_showCurve), FIELD(_targetScale),
        FIELD(_hideDelay), FIELD(_hideDuration), FIELD(_hideCurve), FIELD(_normalColor), FIELD(_loopSound),
        FIELD(_velocityToLoopVolume), FIELD(_velocityToLoopPitch), FIELD(_volumeAndPitchChangeSpeed))
REFLECT(SyncRollingBallControllable, Vexnet::AbstractSyncComponent)
REFLECT(RollingBallPassengerSeat, Controllable, FIELD(_rollingBall), FIELD(_connectedAnchor), FIELD(_spring),
        FIELD(_damper), FIELD(_minDistance), FIELD(_maxDistance), FIELD(_breakForce), FIELD(_breakTorque),
        FIELD(_syncCharacterHelper), FIELD(_linkFX), FIELD(_linkFXRotationSpeed), FIELD(_linkEnd))

bool RollingBallControllable::SyncData::IsDifferent(const SyncData& other) const {
    return scale != other.scale || velocity != other.velocity || !(visualLocalPosition == other.visualLocalPosition) ||
           !(visualLocalRotation == other.visualLocalRotation);
}

// The order of the calls is the layout of the record, so both ends of the connection must run the
// same sequence.
void RollingBallControllable::SyncData::Fields(Vexnet::Wire& wire) {
    wire.Float(scale, 10, 0, 10);
    for (float* axis : {&visualLocalPosition.x, &visualLocalPosition.y, &visualLocalPosition.z})
        wire.Float(*axis, 10, -10, 10);
    wire.Rotation(visualLocalRotation, 15);
    wire.Float(velocity, 6, 0, 20);
}

// The blend goes straight into the syncable's syncData, where OnLateUpdateEvent picks it up. The
// values must stand in the order in which SyncData declares its fields. Only the position gets a
// clamped t.
void SyncRollingBallControllable::Apply(RollingBallControllable::SyncData& from, RollingBallControllable::SyncData& to,
                                        float t) {
    Record() = {Mathf::Lerp(from.scale, to.scale, t),
                Vector3::Lerp(from.visualLocalPosition, to.visualLocalPosition, Mathf::Clamp01(t)),
                Quaternion::Slerp(from.visualLocalRotation, to.visualLocalRotation, t),
                Mathf::Lerp(from.velocity, to.velocity, t)};
}

// dynamic_cast gives null for a null pointer as well as for another type, so a character on foot
// and one in the passenger seat both yield null.
RollingBallControllable* RollingBallControllable::Of(const Game::Character& character) {
    return dynamic_cast<RollingBallControllable*>(character.CurrentControllable());
}

// A ball without a Health of its own falls back to the character's, which must exist because it is
// dereferenced unchecked.
Game::Health& RollingBallControllable::ArmourOf(const Game::Character& character) {
    const RollingBallControllable* ball = Of(character);
    return ball && ball->Health() ? *ball->Health() : *character.Health();
}

const Vector3& RollingBallControllable::Velocity() const {
    return _rigidbody->velocity;
}

void RollingBallControllable::Initialize(int firstNetworkId, Game::Character* owner, TransformToBallAbility& ability) {
    // Inactive parts are numbered too, in the order in which the search finds them, so the
    // hierarchy must be the same wherever the ids have to match. With 40 as the first id, three
    // parts get 40, 41 and 42.
    for (Vexnet::NetworkIdentity* part : GetSceneObject().GetComponentsInChildren<Vexnet::NetworkIdentity>(true))
        part->objectId = firstNetworkId++;
    _associatedAbility = &ability;
    // Without an owner the entity keeps the team it had and no relation is registered.
    if (owner) {
        _battleEntity->teamId = owner->Team();
        BattleManager::Instance()->RegisterBattleEntityToCharacterRelation(_battleEntity, owner);
    }
    // The late update only serves what is seen and heard, so a server doesn't subscribe to it.
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnLateUpdate);
}

void RollingBallControllable::UpdateColor() {
    if (_renderer)
        _renderer->OverrideColor("_Color", _normalColor);
}

void RollingBallControllable::SetScale(float scale) {
    GetTransform().SetLocalScale({scale, scale, scale});
}

// The point lies one unit above the character's position, in the ball's local space, so that it
// can be used as a local position for _visual.
Vector3 RollingBallControllable::HipsOf(const Game::Character& character) const {
    return GetTransform().InverseTransformPoint(character.WorldPosition() + Vector3::Up());
}

void RollingBallControllable::SetRolling(bool value) {
    _isShown = value;
    _fallSpeed = 0;
    // Elsewhere only the flag and the fall speed change; the body's state is the host's business.
    if (!NetworkEnviroment::IsHost())
        return;
    // Speeds are cleared on both changes, so neither standing nor rolling starts with momentum
    // left from before.
    _rigidbody->velocity = _rigidbody->angularVelocity = {};
    _rigidbody->isKinematic = !value;
}

void RollingBallControllable::Show() {
    SetObjectActive(true);
    _collider->SetEnabled(true);
    // The body stays kinematic until ShowRoutine has brought the ball to full size.
    SetRolling(false);
    StartRoutine(ShowRoutine());
}

Engine::Routine RollingBallControllable::ShowRoutine() {
    // The scale is kept above zero here and below, because a transform scaled to zero can't be
    // inverted and HipsOf needs the inverse.
    SetScale(0.05f);
    co_await Engine::Seconds(_showDelay);
    // The occupant may leave during any wait, so he is looked for again after each one before
    // Character() is dereferenced. If he is gone, the routine ends without setting the ball
    // rolling.
    if (!HasSomeoneInside())
        co_return;
    _visual->SetLocalRotation(Quaternion::Euler(0, Character()->GetTransform().Rotation().Yaw(), 270));
    for (float time = 0; time < _showDuration; time += Engine::Time::FixedDeltaTime()) {
        if (!HasSomeoneInside())
            co_return;
        const float share = time / _showDuration;
        // With the default linear curve, 0.1 s out of 0.25 s is a share of 0.4: the scale is 2 *
        // 0.4 = 0.8 and the visual has gone 40% of the way from his hips to the centre of the
        // ball.
        SetScale(std::max(0.05f, _targetScale * _showCurve.Evaluate(share)));
        _visual->SetLocalPosition(Vector3::Lerp(HipsOf(*Character()), {}, share));
        co_await Engine::FixedStep();
    }
    // The loop stops before the share reaches 1, so the final values are set exactly here, and
    // only then do forces take over.
    SetScale(_targetScale);
    _visual->SetLocalPosition({});
    SetRolling(true);
}

void RollingBallControllable::Hide() {
    // Undoes the Hold of OnEnterStarted. It asks for LastCharacter because the seat may already be
    // empty.
    if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(_rigidbody))
        material->LetGo(LastCharacter());
    // The body becomes kinematic before it loses its collider; otherwise it would be free to drop
    // through the ground while it shrinks.
    SetRolling(false);
    _collider->SetEnabled(false);
    StartRoutine(HideRoutine());
}

Engine::Routine RollingBallControllable::HideRoutine() {
    if (_hideDelay > 0)
        co_await Engine::Seconds(_hideDelay);
    for (float time = 0; time < _hideDuration; time += Engine::Time::FixedDeltaTime()) {
        // By default the curve falls from 1 to 0, so 0.1 s out of 0.25 s gives 2 * 0.6 = 1.2.
        SetScale(std::max(0.01f, _targetScale * _hideCurve.Evaluate(time / _hideDuration)));
        if (LastCharacter()) // he runs on
            _visual->SetLocalPosition(Vector3::Lerp(_visual->LocalPosition(), HipsOf(*LastCharacter()), 0.1f));
        co_await Engine::FixedStep();
    }
    // The ability hears of the end while the object is still active. Deactivating comes last, as
    // it leads to the cleanup in OnDisable.
    _associatedAbility->ExitFinished();
    SetObjectActive(false);
}

void RollingBallControllable::OnEnable() {
    Controllable::OnEnable();
    _battleEntity->isTarget = true;
    if (!_loopSound || NetworkEnviroment::IsServer())
        return;
    _loopSource = _loopSound->Play();
    if (_loopSource)
        _loopSource->clip->volume = 0; // until it rolls
}

void RollingBallControllable::ShowOccupant(bool isShown) {
    // Whoever joins late may hear of him after the ball, so hiding is said again.
    if (isShown && !_isOccupantHidden)
        return;
    _isOccupantHidden = !isShown;
    // LastCharacter also reaches someone who has already left, so that he can be made visible
    // again.
    const Game::Character* occupant = LastCharacter();
    if (occupant && occupant->visual)
        occupant->visual->SetInside(!isShown);
}

void RollingBallControllable::OnDisable() {
    Controllable::OnDisable();
    // Without this, an occupant hidden by the closed ball would stay invisible after it is gone.
    ShowOccupant(true);
    _battleEntity->isTarget = false;
    if (NetworkEnviroment::IsHost()) {
        _rigidbody->velocity = _rigidbody->angularVelocity = {};
        syncData.velocity = 0;
    }
    if (_loopSound)
        _loopSound->Stop(0.1f);
    // OnLateUpdateEvent checks this pointer, so clearing it stops further changes to a sound that
    // is ending.
    _loopSource = nullptr;
}

void RollingBallControllable::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    // The same ball serves again and again, so whatever the last ride left behind is reset here:
    // exit request, speed, health and timer.
    _shouldExit = false;
    Controllable::OnEnterStarted(character, entrance);
    _rigidbody->velocity = _rigidbody->angularVelocity = {};
    // Otherwise the first step would count the way from the last ride's end as movement and spin
    // the visual by it.
    _prevPosition = WorldPosition();
    if (Health())
        Health()->Revive();
    _colliderMaterial->character = &character;
    if (RigidbodyMaterial* material = RigidbodyExtensions::GetMaterial(_rigidbody))
        material->Hold({&character, DamageType::Physics});
    _timer = 0;
    AbilityUtils::ApplyBuffs(character.buffLogic, {_buffId});
    _lastInput = {};
    // Until the host receives input, the ball rolls at half throttle the way the character faces.
    // Repeat brings the yaw into the range from 0 to 360, so -90 becomes 270.
    _lastInput.speed = 0.5f;
    _lastInput.direction = Mathf::Repeat(character.GetTransform().Rotation().Yaw(), 360);
}

void RollingBallControllable::ApplyInput(const PlayerInput& input) {
    if (NetworkEnviroment::IsHost())
        _lastInput = input;
}

void RollingBallControllable::ApplyActionInput(const PlayerActionInput& input) {
    // Presses made while the ball is still growing or already shrinking are dropped.
    if (!_isShown || !Character())
        return;
    const Game::Character& owner = *Character();
    const auto isOwn = [this](const CharacterLogic::AbilityLogic* slot) {
        return slot && slot->Ability() == _associatedAbility;
    };
    // A button counts only if its slot holds the ability that made this ball. The request sticks
    // once made, so a short press is enough, until OnExitFinished or the next entry clears it.
    _shouldExit |= (input.firstAbilityButton && isOwn(owner.firstAbility)) ||
                   (input.secondAbilityButton && isOwn(owner.secondAbility)) ||
                   (input.dashButton && owner.dash && owner.dash->Ability() == _associatedAbility);
}

bool RollingBallControllable::ShouldExit() const {
    // _timer advances only while the ball rolls, so the time spent growing doesn't count towards
    // _useTime.
    return _shouldExit || _timer > _useTime || (Health() && Health()->IsDead);
}

void RollingBallControllable::OnExitStarted() {
    _associatedAbility->ExitStarted();
}

void RollingBallControllable::OnExitFinished() {
    Controllable::OnExitFinished();
    if (LastCharacter() && LastCharacter()->buffLogic)
        LastCharacter()->buffLogic->RemoveBuff(BuffData::Family::Adrenaline);
    _shouldExit = false;
}

void RollingBallControllable::OnFixedUpdateEvent() {
    Controllable::OnFixedUpdateEvent();
    if (HasSomeoneInside()) {
        if (_isShown) {
            _timer += fixedDeltaTime;
            Move();
            // The body is turned back to one fixed rotation in each step; the rolling is shown by
            // _visual alone.
            _rigidbody->MoveRotation({});
            _rigidbody->AddForce(-Vector3::Up() * _downForce);
        } else {
            Stand();
        }
        // The way is measured from the position noted one step earlier, so the visual turns by
        // what the body really covered, not by what the input asked for.
        const Vector3 movement = WorldPosition() - _prevPosition;
        _prevPosition = WorldPosition();
        if (_isShown)
            Character()->GetTransform().SetRotation(Quaternion::Euler(0, _lastInput.direction, 0));
        RollVisual(movement);
    }
    // The second condition keeps the record going while the empty ball shrinks, so that clients
    // see it close.
    if (HasSomeoneInside() || !_isShown)
        UpdateSyncData();
}

void RollingBallControllable::Stand() {
    constexpr float occupantsMiddle = 0.5f; // above his feet, where the ball holds him
    // At full scale the height equals _sphereRadius. With the defaults a scale of 1.2 gives 1 *
    // 1.2 / 2 = 0.6, while 0.05 would give 0.025, so 0.5 is used.
    const float height = std::max(occupantsMiddle, _sphereRadius * GetTransform().LocalScale().x / _targetScale);
    Vector3 place = WorldPosition();
    // Forces don't move a kinematic body, so falling is worked out by hand. Gravity's y is
    // negative, hence _fallSpeed grows as a positive downward speed.
    _fallSpeed -= Engine::Physics::Gravity().y * fixedDeltaTime;
    const float step = _fallSpeed * fixedDeltaTime;
    // The ray reaches one fall step beyond the ball's height, so ground that would be passed in
    // this step is already found.
    const auto ground =
        Engine::Physics::Raycast(place, -Vector3::Up(), height + step,
                                 {static_cast<std::uint32_t>(BattleSettings::Instance().characterControllerCastLayer),
                                  Engine::TriggerQuery::Ignore});
    if (ground)
        _fallSpeed = 0;
    // On the ground the centre is set to the current height, which also lifts the ball as it
    // grows.
    place.y = ground ? ground->point.y + height : place.y - step;
    _rigidbody->MovePosition(place);
}

void RollingBallControllable::Move() {
    Vector3 flat{_rigidbody->velocity.x, 0, _rigidbody->velocity.z};
    const float speed = flat.Magnitude();
    // Limit first, then drag: with the defaults a speed of 15 is cut to 12 and leaves here as
    // 10.8. The vertical speed is kept out of both, so falling isn't slowed.
    if (speed > _maxSpeed)
        flat = flat * (_maxSpeed / speed);
    flat = flat * _dragXZ;
    _rigidbody->velocity = {flat.x, _rigidbody->velocity.y, flat.z};
    const Quaternion view = Quaternion::Euler(0, _lastInput.direction, 0);
    // The input is relative to the view, so it is turned by the yaw before it acts as a force. A
    // speed of 0.5 at the default gain gives 750 newtons forward.
    _rigidbody->AddForce(view * Vector3{_lastInput.strafe, 0, _lastInput.speed} * _speedGain);
}

void RollingBallControllable::RollVisual(const Vector3& movement) {
    const float length = movement.Magnitude();
    // Such a short way gives no dependable axis, and a zero vector has no direction to normalise.
    if (length <= 0.001f)
        return;
    const Vector3 axis = Vector3::Cross(Vector3::Up(), movement).Normalized();
    // Rolling without slipping turns a ball by way divided by radius, in radians: 0.1 on a radius
    // of 1 is about 5.7 degrees. The turn stands on the left so that it is applied after the
    // present rotation.
    const Quaternion rolled =
        Quaternion::AngleAxis(length * Mathf::RadToDeg / _sphereRadius, axis) * _visual->LocalRotation();
    // The ball turns its poles to the axis about which it rolls.
    const Vector3 up = rolled * Vector3::Up();
    const Quaternion aligned = Quaternion::FromToRotation(up, axis) * rolled;
    // The alignment is limited in degrees per second, so a change of course swings the poles round
    // gradually instead of snapping them.
    _visual->SetLocalRotation(Quaternion::RotateTowards(rolled, aligned, _visualAlignSpeed * fixedDeltaTime));
}

void RollingBallControllable::UpdateSyncData() {
    syncData = {GetTransform().LocalScale().x, _visual->LocalPosition(), _visual->LocalRotation(),
                _rigidbody->velocity.Magnitude()};
}

void RollingBallControllable::OnLateUpdateEvent() {
    if (NetworkEnviroment::IsClient()) {
        // Before the first record arrives the scale is 0, and the lower bound keeps the transform
        // usable.
        SetScale(std::max(0.01f, syncData.scale));
        _visual->SetLocalPosition(syncData.visualLocalPosition);
        _visual->SetLocalRotation(syncData.visualLocalRotation);
    }
    UpdateColor();
    // He disappears once the ball is nearly at scale 1, not at full size: with the default growth
    // to 2 in 0.25 s that is about 0.12 s in.
    ShowOccupant(syncData.scale < 0.99f);
    if (!_loopSource || !_loopSource->clip)
        return;
    const auto change = [this](float& value, const Engine::AnimationCurve& bySpeed) {
        // This is a share per frame, not per second: 1 jumps straight to the curve's value. At a
        // speed of 6 the default curves give a volume of 0.5 and a pitch of 0.95.
        value = Mathf::Lerp(value, bySpeed.Evaluate(syncData.velocity), _volumeAndPitchChangeSpeed);
    };
    change(_loopSource->clip->volume, _velocityToLoopVolume);
    change(_loopSource->clip->pitch, _velocityToLoopPitch);
}

void RollingBallPassengerSeat::Start() {
    Controllable::Start();
    if (NetworkEnviroment::IsServer())
        return;
    AddEvent(EventType::OnUpdate);
    _linkFX->SetEnabled(false);
}

void RollingBallPassengerSeat::ApplyActionInput(const PlayerActionInput& input) {
    _shouldExit |= input.contextButton;
}

bool RollingBallPassengerSeat::ShouldExit() const {
    // _joint is set at the very end of OnEnterStarted, so before that, and whenever the tether is
    // gone, the answer is yes.
    return _shouldExit || !_rollingBall->IsActiveInHierarchy() || !_joint;
}

void RollingBallPassengerSeat::OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) {
    _shouldExit = false;
    Controllable::OnEnterStarted(character, entrance);
    // Entering is finished at once, so the passenger counts as seated before the joint is made.
    character.controllable->OnEnterFinish();
    // Must be matched by the Remove in Untie, or the seat would still be called when he later
    // leaves something else.
    character.controllable->OnExitFromControllable.Add(this, &RollingBallPassengerSeat::OnExit);
    // The joint sits on the ball's body and pulls at the character's own, so he must have a
    // physics-based controller.
    auto& joint = _rollingBall->Rigidbody().GetSceneObject().AddComponent<Engine::SpringJoint>();
    joint.Connect(*character.PBController()->Rigidbody(), _connectedAnchor);
    joint.spring = _spring;
    joint.damper = _damper;
    joint.minDistance = _minDistance;
    joint.maxDistance = _maxDistance;
    joint.breakForce = _breakForce;
    joint.breakTorque = _breakTorque;
    _joint = &joint;
}

void RollingBallPassengerSeat::Untie(Game::Character* character) {
    if (character)
        character->controllable->OnExitFromControllable.Remove(this, &RollingBallPassengerSeat::OnExit);
    Engine::Destroy(_joint.Get());
    _joint = nullptr;
    _syncCharacterHelper->SetValue(0, -1); // the ball may be gone, and would begin with him the next time
}

void RollingBallPassengerSeat::OnExit() {
    Game::Character* character = Character();
    // Untie removes the exit handler first, so finishing the exit can't lead back into this
    // method.
    Untie(character);
    if (character)
        character->controllable->OnExitFinish();
}

void RollingBallPassengerSeat::OnCharacterDeath() {
    // Done before the base class handles the death, while Character() still gives the one whose
    // handler has to be removed.
    Untie(Character());
    Controllable::OnCharacterDeath();
}

void RollingBallPassengerSeat::OnFixedUpdateEvent() {
    Controllable::OnFixedUpdateEvent();
    // Set again in every step, so he stays crouched as long as he holds on, whatever else changes
    // the flag in between.
    if (Character())
        Character()->movement->sync.isCrouching = true;
    _syncCharacterHelper->SetValue(0, Character() ? Character()->NetworkIdentity()->objectId : -1);
}

void RollingBallPassengerSeat::OnUpdateEvent() {
    // The id comes from the synced value, not from Character(), so the beam depends only on what
    // was published. A negative id, or one the world doesn't know, must end as null and switches
    // the beam off.
    const int id = _syncCharacterHelper->GetValue(0);
    const auto* held = id < 0 ? nullptr : NetworkEnviroment::World().GetObject<Game::Character>(id);
    if (_linkFX->IsEnabled() != (held != nullptr))
        _linkFX->SetEnabled(held != nullptr);
    if (!held)
        return;
    const Vector3 way = _rollingBall->GetTransform().InverseTransformPoint(held->WorldPosition());
    Engine::Transform& beam = _linkFX->GetTransform();
    beam.SetRotation(Quaternion::RotateTowards(beam.Rotation(), Quaternion::LookRotation(way, GetTransform().Up()),
                                               _linkFXRotationSpeed * deltaTime));
    // The same anchor as the joint uses, so the drawn end meets the point where the pull acts.
    _linkEnd->SetPosition(held->GetTransform().TransformPoint(_connectedAnchor));
}

} // namespace Game
