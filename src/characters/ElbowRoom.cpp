/*
 * Gathers the contacts of a physics step and decides in the fixed update whether something presses
 * the body. If so, Yield has Room look for a free place and Slide carries the body there over
 * several steps with its collisions off; if there is none, Suffer takes health. While nothing
 * presses, the last good footing is remembered: searches start from it and StepBack returns to it.
 * The contacts are dropped after each update, so every decision rests on fresh ones, and only the
 * two timers reach further back.
 */
#include "characters/ElbowRoom.h"

#include "battle/BattleManager.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/Character.h"
#include "characters/CollisionLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/controllable/Controllable.h"
#include "engine/physics/Collision.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>
#include <utility>

namespace Game {

using Engine::Vector3;

namespace {

// How long hanging or being pushed along must last before it counts as being pressed.
constexpr float patience = 0.5f; // seconds

} // namespace

REFLECT(ElbowRoom, Utils::FastBehaviour, FIELD(_radius), FIELD(_height), FIELD(_length))

void ElbowRoom::Awake() {
    // For a client's behaviour nothing is subscribed, so no contacts are gathered and nothing
    // slides.
    if (Vexnet::NetworkEnviroment::IsClientBehaviour(GetComponent<Vexnet::NetworkIdentity>()))
        return;
    _body = GetComponent<Engine::Rigidbody>();
    _character = GetComponent<Character>();
    _footing = WorldPosition();
    AddEvent(EventType::OnFixedUpdate);
    AddEvent(EventType::OnCollisionEnter);
    AddEvent(EventType::OnCollisionStay);
}

void ElbowRoom::OnDisable() {
    FastBehaviour::OnDisable();
    _touches.clear();
    // Disabled in the middle of a slide, the body would otherwise stay without collisions.
    StopSliding();
}

void ElbowRoom::Note(const Engine::Collision& collision) {
    // Separation is negative where bodies overlap: -0.08 becomes a depth of 0.08, which is deep,
    // while a gap gives a negative depth.
    for (const Engine::ContactPoint& contact : collision.contacts)
        _touches.push_back({contact.normal, -contact.separation, collision.rigidbody});
}

void ElbowRoom::OnFixedUpdateEvent() {
    constexpr float standing = 1;
    // A resting thing needs no checks, but its contacts must still go, or they would pile up.
    if (!_character && !_goal && _body->IsSleeping())
        return _touches.clear();
    // Both timers have to be brought up to date before FindPresser reads them.
    WatchHanging();
    WatchPushing();
    const BattleManager* battle = BattleManager::Instance();
    if (_goal) {
        Slide();
    } else if (Engine::Rigidbody* presser = FindPresser()) {
        Yield(*presser);
    } else if (!_character && battle && WorldPosition().y < battle->LowestHeigth()) {
        // What has dropped below the level returns to its footing. Characters are left out.
        _body->velocity = {};
        SetUpright(_footing);
    } else if (std::abs(_body->velocity.y) < standing && !IsTipped() &&
               std::ranges::none_of(_touches, &Touch::IsDeep)) {
        // Taken only while it is nearly still in height, upright and not deep in anything, so that
        // it stays a place worth going back to.
        _footing = _body->Position();
    }
    _touches.clear();
}

// Between a car that has come to rest and a wall, say.
void ElbowRoom::WatchHanging() {
    constexpr float still = 0.6f;
    const PhysicsBasedCharacterController* body = _character ? _character->PBController() : nullptr;
    const bool isHanging =
        body && body->IsEnabled() && !body->IsGrounded() && body->Velocity().SqrMagnitude() < still * still;
    // One step on the ground or in motion starts the count anew, unlike the pushed time, which
    // runs down slowly.
    _hangingTime = isHanging ? _hangingTime + fixedDeltaTime : 0;
}

// Between two pushes he is in the air.
void ElbowRoom::WatchPushing() {
    constexpr float running = 4;
    // The normal points away from the other body, so a large product means that it drives towards
    // him, not merely past.
    const bool isPushed = _character && std::ranges::any_of(_touches, [this](const Touch& touch) {
                              return touch.other && !touch.other->isKinematic &&
                                     Vector3::Dot(touch.other->velocity, touch.normal) > running &&
                                     CanPress(*touch.other);
                          });
    // After 0.3 s of pushing, 0.1 s in the air leaves 0.2, and a bit more than 0.3 s of further
    // pushing exceeds the patience.
    _pushedTime = std::max(0.0f, _pushedTime + (isPushed ? fixedDeltaTime : -fixedDeltaTime));
}

bool ElbowRoom::CanPress(const Engine::Rigidbody& other) const {
    constexpr float muchHeavier = 5;
    constexpr int levelLayer = 0; // people, alive or dead, and what they throw only push, unless they roll in a ball
    // For a body of 70 the other must weigh more than 350, unless it is kinematic, when its mass
    // does not matter.
    return (other.GetSceneObject().GetLayer() == levelLayer || other.GetComponent<Controllable>()) &&
           (other.isKinematic || other.mass > _body->mass * muchHeavier);
}

Engine::Rigidbody* ElbowRoom::FindPresser() const {
    constexpr float opposite = -0.4f, fromAbove = -0.6f;
    const bool isStanding = !_character || _character->PBController()->IsGrounded();
    const auto isHeld = [&](const Touch& touch) {
        // Held means deep in one thing while another pushes back from roughly the other side, with
        // more than about 114 degrees between the normals. Level geometry counts as null, so a car
        // and a wall hold him, but two contacts with the same car do not.
        return touch.IsDeep() && std::ranges::any_of(_touches, [&](const Touch& other) {
                   return other.other != touch.other && Vector3::Dot(other.normal, touch.normal) < opposite;
               });
    };
    Engine::Rigidbody* presser = nullptr;
    for (const Touch& touch : _touches) {
        // A normal that points down belongs to something overhead, which presses only somebody who
        // has ground under him.
        const bool isPressing = (isStanding && touch.normal.y < fromAbove) || isHeld(touch) ||
                                std::max(_hangingTime, _pushedTime) > patience;
        if (isPressing && touch.other && CanPress(*touch.other) &&
            (!presser || presser->isKinematic)) // a car rather than the gate behind him
            presser = touch.other.Get();
    }
    return presser;
}

Room ElbowRoom::NeededRoom() const {
    if (_length == 0) {
        Room room = Room::OfPerson();
        if (!_character)
            room = Room::Upright(_radius, _height);
        room.self = &GetSceneObject();
        return room;
    }
    Room room = Room::Upright(_radius, _height);
    // Only the yaw is used, so a tilt does not matter. A length of 4 with a radius of 0.5 puts the
    // ends 1.5 to either side of the middle, which leaves the radius beyond each.
    const Vector3 half =
        Engine::Quaternion::Euler(0, _body->Rotation().Yaw(), 0) * Vector3::Forward() * (_length / 2 - _radius);
    room.end = room.otherEnd = Vector3::Up() * (_height - _radius);
    room.end += half;
    room.otherEnd = room.otherEnd - half;
    room.self = &GetSceneObject();
    room.reach = _length + 1;
    return room;
}

// A car stands on its roof, too.
bool ElbowRoom::IsTipped() const {
    constexpr float upright = 0.95f;
    return _character && GetTransform().Up().y < upright;
}

void ElbowRoom::StepBack() {
    constexpr float farthestPush = 1.5f; // who is farther off has flown
    // Jumps at once instead of sliding, and only if something really occupies the present place.
    if (Vector3::Distance(WorldPosition(), _footing) < farthestPush && NeededRoom().WhatIsAt(WorldPosition()))
        GetTransform().SetPositionAndRotation(_footing, Engine::Quaternion::Euler(0, _body->Rotation().Yaw(), 0));
}

void ElbowRoom::Yield(Engine::Rigidbody& presser) {
    // An enemy's squeeze that fells him settles the matter, and no place is sought.
    if (_character && _character->collisionLogic && _character->collisionLogic->TryFallFromSqueeze(presser))
        return;
    Room room = NeededRoom();
    constexpr float sunk = 0.5f; // at most; and he may have floated
    const Vector3& place = _body->Position();
    std::vector<Vector3> wishes = {place};
    // The exchange clears the timer whatever it held, so after each yielding the pushing has to
    // last anew.
    if (std::exchange(_pushedTime, 0.0f) > patience) { // out of its way, to the nearer side
        constexpr float halfWay = 1.5f;
        const Vector3 aside = Vector3::Cross(Vector3::Up(), presser.velocity).Normalized();
        const float off = Vector3::Dot(place - presser.Position(), aside);
        const float side = off < 0 ? -halfWay : halfWay;
        // Measured from the line along which the presser moves. Standing 0.4 to one side, he moves
        // 1.1 further to reach 1.5, or failing that 1.9 back across to reach 1.5 on the other
        // side.
        wishes = {place + aside * (side - off), place - aside * (side + off)};
    }
    // The search starts at the footing, but at most half a metre above the body: with a footing at
    // height 3 and the body at 1 it starts at 1.5.
    const Vector3 from = {_footing.x, std::min(_footing.y, place.y + sunk), _footing.z};
    if (presser.isKinematic) // a gate or a barrier: on his side of it
        _goal = room.Find(from, wishes);
    if (!_goal) {
        // Only now is the presser named as left, after the search that kept to his side of a gate
        // has failed or did not apply.
        room.left = &presser.GetSceneObject();
        _goal = room.Find(from, wishes);
    }
    if (!_goal && !presser.isKinematic) { // out of a niche that a car fills: to behind it
        constexpr float beyond = 3;
        // Points from the body to the presser, so going on 3 past the presser's middle ends on its
        // far side.
        const Vector3 back = presser.Position() - place;
        _goal = room.Find(from, presser.Position() + Vector3(back.x, 0, back.z).Normalized() * beyond);
    }
    if (!_goal)
        return Suffer(presser);
    // With collisions on, what presses the body would hold it back on its way. StopSliding turns
    // them on again.
    _body->detectCollisions = false;
    if (!_character)
        SetUpright(_body->Position());
    Slide();
}

void ElbowRoom::SetUpright(const Vector3& place) {
    // Teleporting straightens the body but does not end its spin, which would tip it over again.
    _body->angularVelocity = {};
    _body->Teleport({place, Engine::Quaternion::Euler(0, _body->Rotation().Yaw(), 0)});
}

void ElbowRoom::Suffer(Engine::Rigidbody& presser) const {
    constexpr int stepsToDeath = 30;
    auto* health = GetComponent<Health>();
    if (!health || health->IsDead)
        return;
    const ImpactDealer dealer = RigidbodyExtensions::GetImpactDealer(&presser);
    if (_character && dealer.character && dealer.character->Team() == _character->Team())
        return;
    // A maximum of 100 loses 4 a call and is used up after 25; without the added 1 it would lose 3
    // and still have 10 left after 30. A maximum below 30 also loses something this way.
    const int loss = health->GetMaxValue() / stepsToDeath + 1;
    health->SetValue(health->GetValue() - loss, dealer);
}

void ElbowRoom::Slide() {
    constexpr float speed = 9; // metres per second
    constexpr float elsewhere = 8;
    // A disabled controller means that something else has charge of him, so the slide is given up.
    const bool isHeld = _character && !_character->PBController()->IsEnabled();
    if (isHeld || Vector3::Distance(_body->Position(), *_goal) > elsewhere) // somebody took it there meanwhile
        return StopSliding();
    // At a step of 0.02 s this is 0.18 metres.
    const Vector3 place = Vector3::MoveTowards(_body->Position(), *_goal, speed * fixedDeltaTime);
    // On the transform: what turns somebody later in this step, such as a taunt, would put his body back to it.
    GetTransform().SetPositionAndRotation(place, _body->Rotation());
    _body->velocity = {};
    // Relies on MoveTowards giving back the goal itself in the last step.
    if (place == *_goal)
        StopSliding();
}

void ElbowRoom::StopSliding() {
    // Only a slide turns collisions off, so without a goal there is nothing to restore. While his
    // controller is disabled they are left as they are.
    if (_goal && (!_character || _character->PBController()->IsEnabled()))
        _body->detectCollisions = true;
    _goal.reset();
}

} // namespace Game
