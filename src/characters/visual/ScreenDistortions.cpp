/*
 * Bends, slips and doubles the battle's picture by writing numbers into the current display's
 * effects. Each of the four camera components puts itself into current in Awake, where the static
 * calls from elsewhere find it. Explosion waves, drone and taser switch themselves on when asked,
 * write their values in their updates and put back zeros in OnDisable. The zone keeps a smoothed
 * value instead, to be fetched through Distortion. New waves are dropped while the drone's or the
 * taser's effect is on.
 */
#include "characters/visual/ScreenDistortions.h"

#include "battle_net/NetworkEnviroment.h"
#include "characters/visual/GameCamera.h"
#include "engine/base/Log.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/SceneView.h"
#include "engine/math/Mathf.h"
#include "engine/physics/Physics.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/Transform.h"
#include "engine/world/Time.h"

#include <algorithm>

namespace Mathf = Engine::Mathf;
using Vexnet::NetworkEnviroment;

REFLECT(ExplosionDistortion, Engine::Component, FIELD(_waveWidth), FIELD(_waveHeight), FIELD(_speed), FIELD(_minTime),
        FIELD(_maxTime), FIELD(_colorWaveFalloffCurve))
REFLECT(ExplosionDistortionEffect, Utils::FastBehaviour, FIELD(delay))
REFLECT(DroneDistortion::DistortionSettings, Engine::NoBase, FIELD(distort), FIELD(distortArea))
REFLECT(DroneDistortion, Utils::FastBehaviour, FIELD(_distortionSettingsMin), FIELD(_distortionSettingsMax),
        FIELD(_falloffSpeed))
REFLECT(BattleRoyaleZoneEffect, Utils::FastBehaviour, FIELD(_distortion), FIELD(_speed))
REFLECT(TaserDistortion, Utils::FastBehaviour, FIELD(_effectMin), FIELD(_effectMax), FIELD(_timeToMaxEffectMs))

namespace {

struct Current {
    Engine::Ref<ExplosionDistortion> explosions;
    Engine::Ref<DroneDistortion> drone;
    Engine::Ref<BattleRoyaleZoneEffect> zone;
    Engine::Ref<TaserDistortion> taser;
};

// The static calls have no object at hand and look for theirs here. A later Awake of the same type
// takes the place of an earlier one.
const Engine::WorldLocal<Current> current;

Engine::Display::Effects& Effects() {
    return Engine::Display::Current().effects;
}

// A wave bends all that is seen there, also a wall before it.
bool IsBehindWall(const Engine::Vector3& place) {
    constexpr std::uint32_t walls = 1;
    constexpr float own = 2; // metres around it, where what explodes may stand
    const Engine::Camera& camera = *Game::GameCamera::Current()->Camera();
    const Engine::Vector3 eye = camera.WorldPosition(), way = place - eye;
    // The ray stops short of the explosion: for one 10 metres away it is 8 metres long, so what it
    // stands on or in does not count as a wall.
    const auto hit = Engine::Physics::Raycast(eye, way, way.Magnitude() - own, {walls, Engine::TriggerQuery::Ignore});
    return hit && !camera.opening.Contains(hit->point, eye);
}

} // namespace

// The values follow the order in which Explosion declares its fields, so both must change
// together. The timer begins at newMinTime, not at 0.
void ExplosionDistortion::Explosion::Setup(const Engine::Vector3& worldPosition, float newSpeed, float newMinTime,
                                           float newMaxTime) {
    *this = {worldPosition, newMinTime, true, newSpeed, newMinTime, newMaxTime};
}

void ExplosionDistortion::Explosion::Update(float delta) {
    timer = std::clamp(timer + delta * speed, minTime, maxTime);
    enabled = timer < maxTime;
}

void ExplosionDistortion::Awake() {
    current->explosions = this;
    SetEnabled(false);
}

void ExplosionDistortion::AddExplostion(const Engine::Vector3& worldPosition) {
    if (ExplosionDistortion* instance = current->explosions.Get())
        instance->AddExplostionInternal(worldPosition);
    else
        Engine::Log::Error("Can't find instance of ExplosionDistortion");
}

void ExplosionDistortion::AddExplostionInternal(const Engine::Vector3& worldPosition) {
    if (!Engine::Display::Current().hasPostEffects || DroneDistortion::IsActive() || TaserDistortion::IsActive())
        return;
    if (Explosion* explosion = GetFreeExplosion()) {
        explosion->Setup(worldPosition, _speed, _minTime, _maxTime);
        SetEnabled(true);
    } else {
        Engine::Log::Warning("Out of free explosions, max concurrent explosions count: {0}", MAX_EXPLOSIONS_COUNT);
    }
}

// A slot is free again once Update has brought its timer to maxTime. With all of them taken, the
// new explosion gets no wave and the running ones go on.
ExplosionDistortion::Explosion* ExplosionDistortion::GetFreeExplosion() {
    const auto free = std::ranges::find(_explosions, false, &Explosion::enabled);
    return free == _explosions.end() ? nullptr : &*free;
}

float ExplosionDistortion::ColorWaveFalloff(const Explosion& explosion) const {
    if (!explosion.enabled)
        return 0;
    // The curve is read by the share of the run that has passed: between 0.2 and 0.9999, a timer
    // of 0.6 gives about 0.5. The lower bound keeps equal times from dividing by zero.
    const float span = std::max(explosion.maxTime - explosion.minTime, 0.0001f);
    return _colorWaveFalloffCurve.Evaluate(Mathf::Clamp01((explosion.timer - explosion.minTime) / span));
}

void ExplosionDistortion::LateUpdate() {
    constexpr float reach = 7; // metres
    for (std::size_t i = 0; i < MAX_EXPLOSIONS_COUNT; ++i) {
        Explosion& explosion = _explosions[i];
        if (explosion.enabled)
            explosion.Update(Engine::Time::DeltaTime());
        // The timer also makes the radius: by default it grows from 1.4 to 7 metres in about 0.8
        // seconds. A wave that ended just now is written once more, without height.
        Effects().waves[i] = {explosion.position, explosion.timer * reach, ColorWaveFalloff(explosion) * _waveHeight};
    }
    Effects().waveWidth = _waveWidth;
    if (std::ranges::none_of(_explosions, &Explosion::enabled))
        SetEnabled(false);
}

void ExplosionDistortion::OnDisable() {
    Effects().waves = {};
}

void ExplosionDistortionEffect::Awake() {
    if (!NetworkEnviroment::IsServer())
        AddEvent(EventType::OnUpdate);
}

void ExplosionDistortionEffect::OnEnable() {
    FastBehaviour::OnEnable();
    _timer = 0;
    _effectCreated = false;
}

void ExplosionDistortionEffect::OnUpdateEvent() {
    if (_effectCreated || !Game::GameCamera::Current())
        return;
    _timer += deltaTime;
    if (_timer <= delay)
        return;
    _timer = 0;
    // Set before the wall is looked for: a wave hidden at this moment is dropped, not tried again
    // when the view clears.
    _effectCreated = true;
    if (!IsBehindWall(WorldPosition()))
        ExplosionDistortion::AddExplostion(WorldPosition());
}

void DroneDistortion::Awake() {
    AddEvent(EventType::OnUpdate);
    current->drone = this;
    SetEnabled(false);
}

bool DroneDistortion::IsActive() {
    return current->drone && current->drone->IsEnabled();
}

void DroneDistortion::ApplyDistortion(float ammount) {
    if (DroneDistortion* instance = current->drone.Get())
        instance->ApplyDistortionInternal(ammount);
}

void DroneDistortion::ApplyDistortionInternal(float ammount) {
    if (ammount > 0)
        SetEnabled(true);
    // Each call starts the fade anew from its own amount, so a steady effect needs steady calls.
    // An amount of 0 does not switch it off here; the next update does.
    _ammount = Mathf::Clamp01(ammount);
    _enableTime = 0;
}

void DroneDistortion::OnUpdateEvent() {
    // With a fall-off of 0.5 seconds, 0.8 has sunk to 0.4 after 0.25. Time is added below, after
    // its use, so the first update shows the whole amount.
    _currentAmmount = Mathf::Lerp(_ammount, 0, _enableTime / _falloffSpeed);
    const auto mix = [this](float DistortionSettings::* value) {
        return Mathf::Lerp(_distortionSettingsMin.*value, _distortionSettingsMax.*value, _currentAmmount);
    };
    Effects().slip = mix(&DistortionSettings::distort);
    Effects().slippingLines = mix(&DistortionSettings::distortArea);
    _enableTime += deltaTime;
    if (_currentAmmount <= 0)
        SetEnabled(false);
}

void DroneDistortion::OnDisable() {
    FastBehaviour::OnDisable();
    _currentAmmount = 0;
    Effects().slip = Effects().slippingLines = 0;
}

void BattleRoyaleZoneEffect::Awake() {
    AddEvent(EventType::OnUpdate);
    current->zone = this;
}

void BattleRoyaleZoneEffect::SetEffectValue(float value) {
    BattleRoyaleZoneEffect* instance = current->zone.Get();
    if (!instance)
        return;
    instance->_distortionEffectValue = Mathf::Clamp01(value);
    // It stays on after the value is back at 0, until the smoothed one has faded. Another call
    // must then come to switch it off.
    instance->SetEnabled(value > 0 || instance->_materialValue > 0.001f);
}

float BattleRoyaleZoneEffect::Distortion() {
    const BattleRoyaleZoneEffect* instance = current->zone.Get();
    return instance && instance->_materialValue > 0.001f ? instance->_materialValue * instance->_distortion : 0;
}

void BattleRoyaleZoneEffect::OnUpdateEvent() {
    // It goes a part of the remaining way: at speed 5 and 0.02 seconds a tenth, so from 0 towards
    // 1 come 0.1, then 0.19. The clamp keeps a long frame from overshooting.
    _materialValue = Mathf::Lerp(_materialValue, _distortionEffectValue, Mathf::Clamp01(_speed * deltaTime));
}

void TaserDistortion::Awake() {
    AddEvent(EventType::OnUpdate);
    current->taser = this;
    SetEnabled(false);
}

bool TaserDistortion::IsActive() {
    return current->taser && current->taser->IsEnabled();
}

void TaserDistortion::ApplyBuff(const Game::BuffsLogic::Buff* buff) {
    if (TaserDistortion* instance = current->taser.Get())
        instance->ApplyBuffInternal(buff);
}

void TaserDistortion::ApplyBuffInternal(const Game::BuffsLogic::Buff* buff) {
    if (buff) {
        _begin = buff->lastApplyTime;
        _end = buff->endTime;
    }
    if (IsEnabled() != (buff != nullptr))
        SetEnabled(buff != nullptr);
}

void TaserDistortion::OnUpdateEvent() {
    const Game::GameTime now = NetworkEnviroment::Now(), rise = Game::GameTime::Milliseconds(_timeToMaxEffectMs);
    // By default, 150 ms after the start gives 0.5, and 75 ms before the end 0.25. While it rises
    // the greater value wins, so a buff applied anew does not make the picture jump back.
    _prevCoef = _end - now < rise ? Mathf::Clamp01((_end - now) / rise)
                                  : std::max(_prevCoef, std::min(1.0f, (now - _begin) / rise));
    Effects().doubling = Mathf::Lerp(_effectMin, _effectMax, _prevCoef);
}

void TaserDistortion::OnDisable() {
    FastBehaviour::OnDisable();
    _prevCoef = 0;
    Effects().doubling = 0;
}
