/*
 * Runs crates through waiting, flying and landing on the host; elsewhere a crate only follows the
 * animator's flag and shows the burst. On the host one is grabbed from the pool and dropped
 * somewhere, DropRoutine moves it on while the game is started, a collision in the air lands it,
 * and LandRoutine returns it to the pool. Grabbing already takes it out, so whoever grabs a crate
 * has to drop it, or it doesn't come back. The pool and the drop points are lists kept per world.
 */
#include "battle/AirDrop.h"

#include "battle/BattleManager.h"
#include "battle/Room.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/PickableItem.h"
#include "content/battle/BattleSettings.h"
#include "core/frame/RoutinesHelper.h"
#include "core/util/RandomUtils.h"
#include "engine/animation/Animator.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/Time.h"
#include "weapons/Explodable.h"

#include <cmath>

namespace Game {

using Engine::Vector3;

REFLECT(AirDropLogic, Utils::FastBehaviour, FIELD(_autostartOnAwake), FIELD(_animator, Engine::MayBeMissing),
        FIELD(_boxParts), FIELD(_startDelay), FIELD(_pickable, Engine::MayBeMissing), FIELD(_forceVector),
        FIELD(_randomForce), FIELD(_explodable, Engine::MayBeMissing), FIELD(_delayAfterExplode),
        FIELD(_delayAfterDrop))
REFLECT(AirDropPoint, Engine::Component)

namespace {

// SetFired writes it on the host and OnUpdateEvent reads it elsewhere, so both have to use this
// name.
constexpr std::string_view firedParameter = "Fired";

// These lists own nothing. OnDestroy takes each crate or point out again, so that no dangling
// pointer stays behind.
const Engine::WorldLocal<std::vector<AirDropLogic*>> _freeInstances;
const Engine::WorldLocal<std::vector<AirDropPoint*>> _availablePoints;

} // namespace

bool AirDropLogic::HasFreeInstance() {
    return !_freeInstances->empty();
}

AirDropLogic* AirDropLogic::GrabFreeInstance() {
    if (_freeInstances->empty())
        return nullptr;
    // Crates return at the back, so the one that has waited longest goes first.
    AirDropLogic* first = _freeInstances->front();
    _freeInstances->erase(_freeInstances->begin());
    return first;
}

void AirDropLogic::Awake() {
    // Away from the host a crate gets neither a routine nor a place in the pool, so
    // HasFreeInstance finds none there.
    if (!Vexnet::NetworkEnviroment::IsHost()) {
        AddEvent(EventType::OnUpdate);
        return;
    }
    AddEvent(EventType::OnCollisionEnter);
    _selfBody = GetComponent<Engine::Rigidbody>();
    _selfCollider = GetComponent<Engine::Collider>();
    _initialPosition = WorldPosition();
    Reset();
    if (_autostartOnAwake) {
        // Inactive like those in the pool, but its countdown runs, and it joins them only after
        // its first landing.
        SetObjectActive(false);
        _state = State::Launching;
    } else {
        WaitInPool();
    }
    Utils::RoutinesHelper::Instance()->StartRoutine(DropRoutine(this));
}

void AirDropLogic::OnDestroy() {
    std::erase(*_freeInstances, this);
}

void AirDropLogic::WaitInPool() {
    _freeInstances->push_back(this);
    SetObjectActive(false);
}

void AirDropLogic::Drop(const Vector3& position) {
    _initialPosition = position;
    // Reset copies the delay into the timer, so it has to be 0 before. The first frame that counts
    // then brings the timer below zero and lets the crate go.
    _startDelay = 0;
    Reset();
    // Set after Reset, which leaves the state at Hanging.
    _state = State::Launching;
    SetObjectActive(true);
}

void AirDropLogic::Reset() {
    GetTransform().SetPosition(_initialPosition);
    SetFired(false);
    _state = State::Hanging;
    _selfCollider->SetTrigger(false);
    _selfBody->isKinematic = true;
    _currentTimer = _startDelay;
    if (_randomForce) {
        Engine::Random& random = Engine::Random::Rules();
        const float x = std::abs(_forceVector.x), z = std::abs(_forceVector.z);
        _forceVector = {random.Range(-x, x), 0, random.Range(-z, z)};
    }
    ShowBoxParts(true);
}

void AirDropLogic::SetFired(bool value) {
    if (_animator)
        _animator->SetBool(firedParameter, value);
}

void AirDropLogic::ShowBoxParts(bool isShown) {
    for (Engine::SceneObject* part : _boxParts)
        part->SetActive(isShown);
}

void AirDropLogic::Burst() {
    if (_explodable)
        _explodable->Explode(_explodable->WorldPosition(), _explodable->GetTransform().Rotation(), nullptr);
}

// It doesn't run on the crate, which is inactive while it waits.
Engine::Routine AirDropLogic::DropRoutine(Engine::Ref<AirDropLogic> crate) {
    // The Ref turns false once the crate is destroyed, and the routine ends.
    while (crate) {
        if (const BattleManager* battle = BattleManager::Instance(); battle && battle->IsGameStarted)
            crate->UpdateFlight();
        co_await Engine::NextFrame();
    }
}

void AirDropLogic::UpdateFlight() {
    const float frameTime = Engine::Time::DeltaTime();
    if (_state == State::InAir) {
        // Scales the wind by the target step over the real one: 0.02 over 0.01 doubles it.
        const float perStep = BattleSettings::Instance().TargetFixedDeltaTime() / Engine::Time::FixedDeltaTime();
        _selfBody->AddForce(_forceVector * (frameTime * perStep));
    } else if (_state == State::Launching && (_currentTimer -= frameTime) < 0) {
        // Until now the body was kinematic and didn't fall.
        _selfBody->isKinematic = false;
        _state = State::InAir;
        SetObjectActive(true);
    }
}

void AirDropLogic::OnCollisionEnterEvent(const Engine::Collision&) {
    if (_state == State::InAir)
        StartRoutine(LandRoutine());
}

Engine::Routine AirDropLogic::LandRoutine() {
    // Leaving InAir first keeps further collisions from starting a second landing.
    _state = State::Landed;
    Burst();
    SetFired(true);
    _selfBody->isKinematic = true;
    _selfCollider->SetTrigger(true);
    co_await Engine::Seconds(_delayAfterExplode);
    ShowBoxParts(false);
    if (_pickable) {
        // Let go before the crate returns to the pool, or the item would become inactive with it.
        _pickable->GetTransform().SetParent(nullptr);
        _pickable->Drop();
    }
    co_await Engine::Seconds(_delayAfterDrop);
    _startDelay = 0;
    Reset();
    // Comes last, since from here on GrabFreeInstance may hand the crate out again.
    WaitInPool();
}

void AirDropLogic::OnUpdateEvent() {
    const bool isFired = _animator && _animator->GetBool(firedParameter);
    // As _gotFire starts out true, an unfired crate counts as a change at first and shows its
    // parts, while one that had already burst before it was first seen causes no late explosion.
    if (isFired == _gotFire)
        return;
    _gotFire = isFired;
    ShowBoxParts(!isFired);
    if (!isFired)
        return;
    Burst();
    if (_pickable)
        _pickable->GetTransform().SetParent(nullptr);
}

void AirDropPoint::Awake() {
    _availablePoints->push_back(this);
}

void AirDropPoint::OnDestroy() {
    std::erase(*_availablePoints, this);
}

Vector3 AirDropPoint::RandomDropPosition() {
    if (_availablePoints->empty())
        return {};
    const Vector3& point = Utils::RandomUtils::PickRandom(*_availablePoints)->WorldPosition();
    return Room::Upright(0.5f, 1).Find(point, point).value_or(point); // somebody may have parked there
}

} // namespace Game
