#include "battle/props/ScriptedProps.h"

#include "battle/BattleManager.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "battle_net/sync/components/TriggerComponents.h"
#include "core/audio/AudioClipPlayer.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/damage/RigidbodyMaterial.h"

#include <algorithm>
#include <cmath>

namespace Game {

namespace Mathf = Engine::Mathf;
using Engine::Vector3;
using Vexnet::NetworkEnviroment;

REFLECT(TankLogic::Event, Engine::NoBase, FIELD(timing), FIELD(enableObject), FIELD(enable))
REFLECT(TankLogic, Utils::FastBehaviour, FIELD(_startTime), FIELD(_animator), FIELD(_animationName),
        FIELD(_tankEngineAnimator, Engine::MayBeMissing), FIELD(_syncTankMaterial, Engine::MayBeMissing),
        FIELD(_tankVisual, Engine::MayBeMissing), FIELD(_tankMaterialEventIndex), FIELD(_tankMaterialChangeTime),
        FIELD(_leftWheelsSync, Engine::MayBeMissing), FIELD(_rightWheelSync, Engine::MayBeMissing), FIELD(_leftWheels),
        FIELD(_rightWheels), FIELD(_events))
REFLECT(TankCaterpillar, Utils::FastBehaviour, FIELD(_renderer), FIELD(_transform), FIELD(_pictures))
REFLECT(TrainLogic, Utils::FastBehaviour, FIELD(_startTime), FIELD(_moveTime), FIELD(_startPosition),
        FIELD(_finalPosition), FIELD(_train), FIELD(_audioPlayer), FIELD(_trigger),
        FIELD(_semaphoreAnimator, Engine::MayBeMissing), FIELD(_semaphoreStartTime), FIELD(_semaphoreLifeTime))

namespace {

// Seconds of game time; none before the battle has begun.
std::optional<float> BattleSeconds() {
    const BattleManager* battle = BattleManager::Instance();
    return battle && battle->IsGameStarted ? std::optional(NetworkEnviroment::Now().InSeconds()) : std::nullopt;
}

// Around the axle, of the whole turn: a pitch turns back at 90 degrees.
float RollOf(const Engine::Transform& wheel) {
    const Engine::Quaternion turn = wheel.LocalRotation();
    return Mathf::Repeat(2 * std::atan2(turn.x, turn.w) * Mathf::RadToDeg, 360);
}

void TurnWheels(const std::vector<Engine::Transform*>& wheels, float roll) {
    for (Engine::Transform* wheel : wheels)
        if (const float missing = Mathf::DeltaAngle(RollOf(*wheel), roll); std::abs(missing) > 0.01f)
            wheel->SetLocalRotation(wheel->LocalRotation() * Engine::Quaternion::Euler(missing, 0, 0));
}

} // namespace

// Nobody else is answerable for what it hits.
static void MoveByItself(const Engine::Component& machine) {
    for (RigidbodyMaterial* part : machine.GetSceneObject().GetComponentsInChildren<RigidbodyMaterial>(true))
        part->Hold({});
}

void TankLogic::Awake() {
    MoveByItself(*this);
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
    else
        _animator->SetEnabled(false);
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void TankLogic::OnFixedUpdateEvent() {
    const std::optional<float> now = BattleSeconds();
    if (!now)
        return;
    if (_tankEngineAnimator && !_tankEngineAnimator->IsEnabled())
        _tankEngineAnimator->SetEnabled(true);
    if (!_enabled && *now > _startTime) {
        _enabled = true;
        _animator->Play(_animationName);
    }
    if (_enabled)
        UpdateEvents(*now - _startTime);
    if (!NetworkEnviroment::IsServer())
        return;
    _animator->Pose(); // no picture is drawn here, but the clients see the wheels turn
    if (_leftWheelsSync && !_leftWheels.empty())
        _leftWheelsSync->SetValue(0, RollOf(*_leftWheels[0]));
    if (_rightWheelSync && !_rightWheels.empty())
        _rightWheelSync->SetValue(0, RollOf(*_rightWheels[0]));
}

void TankLogic::UpdateEvents(float now) {
    for (Event& event : _events) {
        if (event.active || now <= event.timing)
            continue;
        event.active = true;
        if (event.enableObject)
            event.enableObject->SetActive(event.enable);
    }
    const auto index = static_cast<std::size_t>(_tankMaterialEventIndex);
    if (_syncTankMaterial && index < _events.size() && _events[index].active)
        _syncTankMaterial->SetValue(0, Mathf::Lerp(1, 0.1f, (now - _events[index].timing) / _tankMaterialChangeTime));
}

void TankLogic::OnUpdateEvent() {
    if (_tankVisual && _syncTankMaterial && _syncTankMaterial->GetValue(0) < 1)
        Fade(_syncTankMaterial->GetValue(0));
    if (!NetworkEnviroment::IsClient())
        return;
    if (_leftWheelsSync)
        TurnWheels(_leftWheels, _leftWheelsSync->GetValue(0));
    if (_rightWheelSync)
        TurnWheels(_rightWheels, _rightWheelSync->GetValue(0));
}

void TankLogic::Fade(float shown) const {
    for (Engine::Renderer* renderer : _tankVisual->GetSceneObject().GetComponentsInChildren<Engine::Renderer>())
        renderer->OwnProperties().SetFloat("_AlphaPower", shown);
}

void TankCaterpillar::Awake() {
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void TankCaterpillar::OnUpdateEvent() {
    const auto count = static_cast<float>(_pictures.size());
    const float place = Mathf::Repeat(_transform->LocalPosition().y, 1) * count;
    _renderer->OverrideTexture("_Surface", _pictures[std::min(place, count - 1)]);
}

void TrainLogic::Awake() {
    MoveByItself(*this);
    _currentStartTime = _startTime;
    _trigger->OnTrigger.Add([this](Vexnet::AbstractTriggerMessage&) { _audioPlayer->Play(); });
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

void TrainLogic::OnFixedUpdateEvent() {
    const std::optional<float> now = BattleSeconds();
    if (!now)
        return;
    if (_isTrainGoing)
        Go();
    else if (*now > _currentStartTime)
        Depart();
    if (_semaphoreAnimator)
        UpdateSemaphore(*now);
}

void TrainLogic::Go() {
    const Engine::Transform* parent = _train->GetTransform().GetParent();
    _movementTimer = std::min(_movementTimer + fixedDeltaTime, _moveTime);
    const Vector3 place = Vector3::Lerp(_startPosition, _finalPosition, _movementTimer / _moveTime);
    _train->MovePosition(parent ? parent->TransformPoint(place) : place);
    if (_movementTimer < _moveTime)
        return;
    _movementTimer = 0;
    _isTrainGoing = false;
    _currentStartTime += _startTime;
}

void TrainLogic::Depart() {
    _trigger->Trigger();
    _train->GetTransform().SetLocalPosition(_startPosition);
    _isTrainGoing = true;
}

void TrainLogic::UpdateSemaphore(float now) {
    if (_isTrainGoing || _isSemaphore) {
        if (now <= _currentSemaphoreStartTime + _semaphoreLifeTime)
            return;
        _isSemaphore = false;
    } else if (now > _currentStartTime + _semaphoreStartTime) {
        _isSemaphore = true;
        _currentSemaphoreStartTime = now;
    } else {
        return;
    }
    _semaphoreAnimator->SetBool("isOn", _isSemaphore);
}

} // namespace Game
