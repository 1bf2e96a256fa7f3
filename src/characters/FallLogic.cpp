/*
 * Runs a character's fall and recovery as a state held in a synced variable. The host's fixed
 * update starts a fall when the character tips over, sinks the fallen one to the ground, follows
 * his ragdoll and, when the time is up, begins the standing up. That finds him a place, and a
 * routine then leads the ragdoll into the animation until he stands. Each change of the variable
 * comes to OnStateChanged, which switches what is seen and can be hit and raises the events. A
 * death breaks this off and sets the state back to Standing.
 */
#include "characters/FallLogic.h"

#include "abilities/concrete/FadeAbility.h"
#include "battle/BattleEntity.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "characters/Character.h"
#include "characters/ElbowRoom.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/BattleSettings.h"
#include "core/util/AngleUtils.h"
#include "engine/base/Log.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/world/Time.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace Game::CharacterLogic {

using Utils::AngleUtils;
using Vexnet::NetworkEnviroment;

REFLECT(FallLogic, AbstractLogic, FIELD(_intVarSync), FIELD(_canBeTargetedWhenFell), FIELD(_xzRotationFallThreshold),
        FIELD(_fallTimeFromXZRotation), FIELD(_standUpImmunityTime), FIELD(_animatedStandupSettings))

FallLogic::State FallLogic::CurrentState() const {
    // IsFell compares by order, so each state from Fallen upwards counts as down, the getting up
    // included.
    return static_cast<State>(_intVarSync->GetValue(0));
}

void FallLogic::SetState(State state) {
    _intVarSync->SetValue(0, static_cast<int>(state));
}

CharacterRagdoll* FallLogic::Ragdoll() const {
    return _c->visual ? _c->visual->Ragdoll() : nullptr;
}

void FallLogic::OnStart(int&) {
    _intVarSync->onValueChanged.Add(this, &FallLogic::OnStateChanged);
    if (!NetworkEnviroment::IsHost())
        return;
    AddEvent(EventType::OnFixedUpdate);
    // The capsule's scale is noted at the start, so that OnRevive can bring it back.
    if (_c->PBController())
        _initialCapsuleScale.Init(*_c->PBController()->Capsule());
}

void FallLogic::OnFixedUpdateEvent() {
    // Neither angle is larger than that between up and his own up. In a car that lies over it isn't he who tips.
    const float leastUp = std::cos(_xzRotationFallThreshold * Engine::Mathf::DegToRad);
    // A cheap test that spares most ticks the Euler angles. At a threshold of 50 degrees the
    // cosine is about 0.643, so anyone whose up has a y above 0.653 is passed over; the 0.01 keeps
    // rounding from dropping a borderline case.
    if (!IsFell() && !_c->CurrentControllable() && _c->GetTransform().Up().y <= leastUp + 0.01f) {
        const Engine::Vector3 angles = _c->GetTransform().Rotation().EulerAngles();
        if (std::abs(AngleUtils::Normalize180(angles.x)) >= _xzRotationFallThreshold ||
            std::abs(AngleUtils::Normalize180(angles.z)) >= _xzRotationFallThreshold)
            Fall({}, _fallTimeFromXZRotation);
    }
    // Fall may have been refused above, or may have succeeded just now, in which case the sinking
    // begins in this same tick.
    if (CurrentState() != State::Fallen)
        return;
    SinkToGround();
    FollowBody();
    if (Engine::Time::Now() > _fallTimeMark + _fallDuration && !_c->Health()->IsDead)
        AnimatedStandupStart();
}

// Nothing else moves the character while it is down, and it may have been hit in the air.
void FallLogic::SinkToGround() {
    const PhysicsBasedCharacterController* body = _c->PBController();
    if (!body)
        return;
    // Gravity's y is negative, so this makes the downward speed grow.
    _sinkSpeed -= Engine::Physics::Gravity().y * fixedDeltaTime;
    const Engine::Vector3 down = -Engine::Vector3::Up();
    const float middle = body->Capsule()->Center().y;
    float step = _sinkSpeed * fixedDeltaTime;
    const Engine::Vector3 feet = _c->WorldPosition();
    // The ray starts at the capsule's middle, so ground a little above the feet is found too. With
    // the middle at 0.9 and a step of 0.1 it reaches 1.0: a hit at 0.95 shortens the step to 0.05,
    // and one at 0.85 gives -0.05 and lifts him onto the ground.
    const auto ground =
        Engine::Physics::Raycast(feet - down * middle, down, middle + step,
                                 {static_cast<std::uint32_t>(BattleSettings::Instance().characterControllerCastLayer),
                                  Engine::TriggerQuery::Ignore});
    if (ground) {
        step = ground->distance - middle;
        _sinkSpeed = 0;
    }
    _c->GetTransform().SetPosition(feet + down * step);
}

void FallLogic::Fall(const Engine::Vector3& force, float duration) {
    const double now = Engine::Time::Now();
    // A fall during a fall is refused and doesn't prolong the first one. The last condition gives
    // the pause after getting up.
    if (IsFallingBlocked() || IsFell() || !_c->Health()->IsCapable() || _c->Health()->IsImmune() ||
        now - _standUpTime < _standUpImmunityTime)
        return;
    SetState(State::Fallen);
    _fallTimeMark = now;
    _fallDuration = duration;
    FadeAbility::EndFor(*_c);
    if (_c->controllable)
        _c->controllable->LeaveByFall();
    if (PhysicsBasedCharacterController* body = _c->PBController()) {
        // Read before the controller is disabled below. Falling at 4 he goes on sinking at 4; when
        // he was moving upwards he starts from 0.
        _sinkSpeed = std::max(0.0f, -body->Velocity().y);
        if (auto* elbows = _c->GetComponent<ElbowRoom>())
            elbows->StepBack();
        // From here SinkToGround moves him, until AnimatedStandupStart enables the controller
        // again.
        body->SetEnabled(false);
    }
    _bodyPassed = _c->WorldPosition();
    if (CharacterRagdoll* ragdoll = Ragdoll())
        ragdoll->ShowRagdoll(force);
}

Engine::Vector3 FallLogic::BodyPlace() const {
    const CharacterRagdoll* ragdoll = Ragdoll();
    if (!ragdoll || !ragdoll->IsActiveSelf())
        return _c->WorldPosition();
    // The hips give x and z, the lowest body gives the height: hips at 0.4 and a foot at 0.1 give
    // 0.1, so the place is where he touches the ground.
    Engine::Vector3 place = ragdoll->Hips()->Position();
    for (const Engine::Ref<Engine::Rigidbody>& body : ragdoll->Rigidbodies())
        if (body)
            place.y = std::min(place.y, body->WorldPosition().y);
    return place;
}

// It may fly over a low wall, or before a train that then stands between.
void FallLogic::FollowBody() {
    const Engine::Vector3 place = BodyPlace();
    // The place advances only from one reached freely, so a body flung over a wall leaves it on
    // the near side.
    if (Room::OfPerson(&_c->GetSceneObject()).IsWayFree(_bodyPassed, place))
        _bodyPassed = place;
}

// To where the body came.
void FallLogic::SyncCharacterPositionToRagdoll() {
    _c->GetTransform().SetPosition(BodyPlace());
}

// Not behind the wall into which he was thrown, nor below a car that stands over him.
void FallLogic::FindRoomToStand(const Engine::Vector3& fellAt) {
    // The character has already been moved to the body. From the place last reached freely, and
    // then from where he fell, room is sought at the body, a step beyond it, and at the starting
    // point itself. If all of that fails he stands up where he fell.
    const Engine::Vector3 place = _c->WorldPosition();
    Room room = Room::OfPerson(&_c->GetSceneObject());
    room.drop = 20;
    room.fallsOverEdges = true;
    // At the foot of what he fell from there is room a step farther off.
    const Engine::Vector3 step = Engine::Vector3(place.x - fellAt.x, 0, place.z - fellAt.z).Normalized() * 0.5f;
    std::optional<Engine::Vector3> found;
    for (Engine::Vector3 from : {_bodyPassed, fellAt}) {
        from.y = std::max(from.y, place.y);
        found = room.Find(from, std::array{place, place + step});
        if (!found) // something took his body far behind a wall
            found = room.Find(from, from);
        if (found)
            break;
    }
    _c->GetTransform().SetPosition(found.value_or(fellAt));
}

void FallLogic::AnimatedStandupStart() {
    if (CurrentState() != State::Fallen) {
        Engine::Log::Error("{0} execution failed: {1} is in wrong \"{2}\" state", "AnimatedStandupStart",
                           "CurrentState", Engine::EnumName(CurrentState()));
        return;
    }
    _c->weapon->SetWeapondDisplay(true, false);
    // StandUp makes the matching call with false at its end. A death stops that routine, so
    // OnDeath has to make the call itself.
    _c->weapon->SetCanUseWeapon(true);
    CharacterRagdoll* ragdoll = Ragdoll();
    if (ragdoll)
        ragdoll->SetRessurectLock(true);
    if (!_animatedStandupSettings.empty())
        _currentAnimatedStandupSettings = AnimatedStandupSettings::PickSettings(
            _animatedStandupSettings, ragdoll ? *ragdoll->Hips() : _c->GetTransform());
    // Taken before the next line moves the character, because FindRoomToStand needs it for its
    // direction and as the last resort.
    const Engine::Vector3 fellAt = _c->WorldPosition();
    SyncCharacterPositionToRagdoll();
    FindRoomToStand(fellAt);
    _c->Animator()->SetInteger(_c->animatorLogic->standUp.Id(), _currentAnimatedStandupSettings.animatorStateValue);
    if (_c->TriggerAnimator())
        _c->TriggerAnimator()->SetTrigger(_c->animatorLogic->standUpTrigger.Name());
    if (ragdoll)
        _bonesHelper.CreateStates(ragdoll->RagdollBones(), ragdoll->Mapping());
    // Has to be set before the routine starts, whose loop runs only in this state.
    SetState(State::PrepareToRiseUp);
    if (_c->PBController()) {
        _c->PBController()->SetEnabled(true);
        // It goes on as the body moved.
        const auto* hips = ragdoll ? ragdoll->Hips()->GetComponent<Engine::Rigidbody>() : nullptr;
        if (auto* body = _c->GetComponent<Engine::Rigidbody>(); body && hips)
            body->velocity = hips->velocity;
    }
    StopStandUpRoutine();
    _standUpRoutine = BattleManager::Instance()->StartRoutine(StandUp());
}

Engine::Routine FallLogic::StandUp() {
    co_await Engine::NextFrame();
    const float blendTime = _currentAnimatedStandupSettings.moveRagdollToAnimationTime;
    float time = 0;
    // With a blend of 0.5 and an animation of 1.5 seconds this runs for 2 seconds. The body is
    // halfway to the animation at 0.25 and wholly there at 0.5; the rest lets the animation play
    // out.
    while (CurrentState() == State::PrepareToRiseUp &&
           time < blendTime + _currentAnimatedStandupSettings.standupAnimationTime) {
        time += Engine::Time::DeltaTime();
        const CharacterRagdoll* ragdoll = Ragdoll();
        // The lock was set in AnimatedStandupStart. If it has been released meanwhile, the blend
        // is given up, but the steps after the loop still run.
        if (ragdoll && !ragdoll->RessurectLocked())
            break;
        if (ragdoll) {
            _c->Animator()->Pose();
            _bonesHelper.Lerp(blendTime > 0 ? time / blendTime : 1);
        }
        co_await Engine::NextFrame();
    }
    if (CurrentState() == State::PrepareToRiseUp)
        AnimatedStandupEnd();
    // This is the state that raises onStandUp; the RisingUp set just before raises nothing.
    SetState(State::Standing);
    _c->weapon->ShowSelectedWeapon();
    _c->weapon->SetCanUseWeapon(false);
}

void FallLogic::AnimatedStandupEnd() {
    _c->Animator()->SetInteger(_c->animatorLogic->standUp.Id(), 0);
    if (CharacterRagdoll* ragdoll = Ragdoll()) {
        ragdoll->SetRessurectLock(false);
        ragdoll->HideRagdoll();
    }
    // From this moment Fall refuses for _standUpImmunityTime.
    _standUpTime = Engine::Time::Now();
    SetState(State::RisingUp);
}

void FallLogic::OnStateChanged(int variable, int value) {
    if (variable != 0)
        return;
    const bool isAlive = !_c->Health()->IsDead;
    if (_c->visual && isAlive && !NetworkEnviroment::IsServer())
        _c->visual->SetVisualsActive(!IsFallingRagdollActive());
    // While he is down the ragdoll's battle entity stands in for his own, and the two are never
    // enabled together. A dead character has neither enabled.
    _c->BattleEntity()->SetEnabled(!IsFallingRagdollActive() && isAlive);
    if (const CharacterRagdoll* ragdoll = Ragdoll(); ragdoll && ragdoll->BattleEntity())
        ragdoll->BattleEntity()->SetEnabled(IsFallingRagdollActive() && isAlive);
    if (static_cast<State>(value) == State::Fallen)
        onFall.Raise();
    else if (static_cast<State>(value) == State::Standing)
        onStandUp.Raise();
}

void FallLogic::OnDeath(const Health::DeathInfo&) {
    if (!NetworkEnviroment::IsHost())
        return;
    // Asks for the state, so it must come before Standing is set below, or he would be left away
    // from his body.
    if (IsFallingRagdollActive())
        SyncCharacterPositionToRagdoll();
    // The weapon was put away for getting up.
    if (_standUpRoutine)
        _c->weapon->SetCanUseWeapon(false);
    StopStandUpRoutine();
    SetState(State::Standing);
}

void FallLogic::OnRevive() {
    if (NetworkEnviroment::IsHost() && _c->PBController())
        _initialCapsuleScale.ApplyTo(*_c->PBController()->Capsule());
}

} // namespace Game::CharacterLogic
