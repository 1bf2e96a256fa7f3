#include "battle/props/RocketsPlatform.h"

#include "battle/BattleManager.h"
#include "battle/points/AbstractActivationPoint.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/util/RandomUtils.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/base/Log.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "weapons/missiles/AbstractMissile.h"

#include <algorithm>

namespace Game::RocketsPlatform {

using Utils::RandomUtils;
using Vexnet::NetworkEnviroment;

REFLECT(Rocket, Utils::FastBehaviour, FIELD(_launchAnimation), FIELD(_warmUpEffect), FIELD(_warmUpAudioPlayer),
        FIELD(_burntGroundEffect), FIELD(_syncEffects))
REFLECT(Platform, Utils::FastBehaviour, FIELD(_controlPoint, Engine::MayBeMissing), FIELD(_minAngleLimit),
        FIELD(_maxAngleLimit), FIELD(_shouldRotateClockwise), FIELD(_maxAngularSpeed), FIELD(_acceleration),
        FIELD(_deceleration), FIELD(_minRotationTime), FIELD(_maxRotationTime), FIELD(_pauseTime), FIELD(_rockets),
        FIELD(_rocketLaunchDelay), FIELD(_rocketLaunchWarmUpTime), FIELD(_rocketLaunchDelayOnGameFinished),
        FIELD(_rocketLaunchWarmUpTimeOnGameFinished))
REFLECT(RocketPlatformNY2022, Platform, FIELD(_intSync))
REFLECT(PlatformSound, AbsractArenaObjectSound, FIELD(_platform))

namespace {

enum Effect { WarmUp = 0, Launched = 1 };

} // namespace

void Rocket::Awake() {
    _missiles = GetSceneObject().GetComponentsInChildren<AbstractMissile>(true);
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void Rocket::Launch(float delay, float warmUpTime) {
    StartRoutine(LaunchRoutine(delay, warmUpTime));
}

Engine::Routine Rocket::LaunchRoutine(float delay, float warmUpTime) {
    co_await Engine::Seconds(delay);
    _syncEffects->SetValue(WarmUp, true);
    co_await Engine::Seconds(warmUpTime);
    _syncEffects->SetValue(WarmUp, false);
    _syncEffects->SetValue(Launched, true);
    for (AbstractMissile* missile : _missiles)
        missile->Explode();
}

void Rocket::OnUpdateEvent() {
    const bool isWarmingUp = _syncEffects->GetValue(WarmUp);
    const bool wasWarmingUp = std::exchange(_isWarmingUp, isWarmingUp);
    if (wasWarmingUp != isWarmingUp) {
        _warmUpEffect->SetEmitting(isWarmingUp);
        if (isWarmingUp) {
            _warmUpEffect->Play();
            _warmUpAudioPlayer->Play();
        } else {
            _warmUpAudioPlayer->Stop();
        }
    }
    const bool isLaunched = _syncEffects->GetValue(Launched);
    if (isLaunched && !_burntGroundEffect->IsActiveSelf()) {
        _launchAnimation->Play();
        if (!wasWarmingUp) // it was gone before this device came
            _launchAnimation->SetTime(_launchAnimation->clip->length);
    }
    _burntGroundEffect->SetActive(isLaunched);
}

void Platform::Awake() {
    if (NetworkEnviroment::IsHost())
        AddEvent(EventType::OnFixedUpdate);
}

void Platform::SetState(PlatformState state) {
    _state = state;
    _timer = 0;
}

bool Platform::IsPointTaken() const {
    return _controlPoint && _controlPoint->syncData.state == AbstractActivationPoint::State::CapturedByAttackers;
}

void Platform::Accelerate(float change) {
    _angularSpeed = std::clamp(_angularSpeed + change * fixedDeltaTime, 0.0f, _maxAngularSpeed);
}

std::optional<float> Platform::AngleLeft() const {
    const float turn = GetTransform().LocalRotation().Yaw();
    const float angle = turn < 0 ? turn + 360 : turn;
    const bool wraps = _minAngleLimit > _maxAngleLimit;
    const bool isAboveMin = angle >= _minAngleLimit, isBelowMax = angle <= _maxAngleLimit;
    if (wraps ? !isAboveMin && !isBelowMax : !isAboveMin || !isBelowMax)
        return {};
    if (_shouldRotateClockwise)
        return _maxAngleLimit - angle + (wraps && isAboveMin ? 360 : 0);
    return angle - _minAngleLimit + (wraps && !isAboveMin ? 360 : 0);
}

void Platform::UpdateRotating() {
    Accelerate(_acceleration);
    if (!IsPointTaken()) {
        SetState(PlatformState::Idle);
        return;
    }
    if (_timer < _rotationTime)
        return;
    if (const std::optional<float> left = _rotationEndTime ? std::nullopt : AngleLeft())
        _rotationEndTime = _timer + RandomUtils::Next(0.0f, *left) / _maxAngularSpeed;
    if (_rotationEndTime && _timer >= *_rotationEndTime)
        SetState(PlatformState::Launching);
}

void Platform::OnFixedUpdateEvent() {
    switch (_state) {
    case PlatformState::Idle:
        Accelerate(-_deceleration);
        if (IsPointTaken()) {
            _rotationTime = RandomUtils::Next(_minRotationTime, _maxRotationTime);
            _rotationEndTime.reset();
            SetState(PlatformState::Rotating);
        }
        break;
    case PlatformState::Rotating:
        UpdateRotating();
        break;
    case PlatformState::Launching:
        Accelerate(-_deceleration);
        if (_angularSpeed == 0)
            ProcessRocketLaunch();
        break;
    case PlatformState::Pause:
        if (_timer >= _pauseTime) {
            SetState(_rockets.empty() ? PlatformState::Empty : PlatformState::Idle);
            _shouldRotateClockwise = !_shouldRotateClockwise;
        }
        break;
    case PlatformState::Empty:
        Accelerate(-_deceleration);
        break;
    }
    if (_state != PlatformState::Empty && BattleManager::Instance()->IsGameFinished)
        LaunchAll();
    _timer += fixedDeltaTime;
    if (_angularSpeed > 0)
        GetTransform().SetRotation(
            GetTransform().Rotation() *
            Engine::Quaternion::Euler(0, (_shouldRotateClockwise ? 1 : -1) * _angularSpeed * fixedDeltaTime, 0));
}

void Platform::LaunchAll() {
    for (Rocket* rocket : _rockets)
        rocket->Launch(_rocketLaunchDelayOnGameFinished, _rocketLaunchWarmUpTimeOnGameFinished);
    _rockets.clear();
    SetState(PlatformState::Empty);
}

void Platform::ProcessRocketLaunch() {
    const auto chosen = _rockets.begin() + RandomUtils::Next(static_cast<int>(_rockets.size()));
    (*chosen)->Launch(_rocketLaunchDelay, _rocketLaunchWarmUpTime);
    _rockets.erase(chosen);
    SetState(PlatformState::Pause);
}

int RocketPlatformNY2022::RocketsAmount() const {
    return _intSync->GetValue(0);
}

void RocketPlatformNY2022::ApplyEventSettings(int rocketsAmount, AbstractActivationPoint& point) {
    SetRocketsAmount(rocketsAmount);
    TellRocketsAmount();
    _controlPoint = &point;
    const Engine::Vector3& own = WorldPosition();
    const Engine::Vector3& other = point.WorldPosition();
    GetTransform().LookAt({2 * own.x - other.x, own.y, 2 * own.z - other.z});
}

void RocketPlatformNY2022::SetRocketsAmount(int amount) {
    if (amount < 0) {
        Engine::Log::Error("Rockets amount set failed: target amount ({0}) should be positive number!", amount);
        return;
    }
    if (amount > RocketsLeft()) {
        Engine::Log::Error("Rockets amount set failed: target amount ({0}) is more than current ({1})", amount,
                           RocketsLeft());
        return;
    }
    const auto kept = _rockets.end() - amount;
    for (auto rocket = _rockets.begin(); rocket != kept; ++rocket)
        (*rocket)->SetObjectActive(false);
    _rockets.erase(_rockets.begin(), kept);
}

void RocketPlatformNY2022::TellRocketsAmount() {
    if (NetworkEnviroment::IsHost())
        _intSync->SetValue(0, RocketsLeft());
}

void RocketPlatformNY2022::ForcedLaunch() {
    if (RocketsLeft() > 0)
        SetState(PlatformState::Launching);
}

void RocketPlatformNY2022::ProcessRocketLaunch() {
    Platform::ProcessRocketLaunch();
    TellRocketsAmount();
}

void PlatformSound::ServerUpdate() {
    _syncSound->SetValue(0, _platform->State() == Platform::PlatformState::Rotating);
}

} // namespace Game::RocketsPlatform
