#pragma once

#include "core/audio/AudioManager.h"
#include "engine/math/Gradient.h"
#include "weapons/ProjectileWeapon.h"

namespace Game {

// A beam that hurts its target as long as it is held there, and grows brighter meanwhile.
class LaserWeapon : public ProjectileWeapon {
    REFLECTED(LaserWeapon)

public:
    bool CanAttack(const Character* owner) override { return CheckCanAttack(owner); }
    float LaserBeamScale() const override;

    void OnEnable() override;
    void OnDisable() override;
    void OnLateUpdateEvent() override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;

private:
    float FiringPower() const; // 0 to 1
    void StopLoop(float delay);

    float _damagePerSecond = 1000;
    Engine::Gradient _colorGradient; // by the firing power, as the others
    float _defaultScale = 1;
    float _maxDamageScale = 3;
    Utils::AudioClipPlayer* _laserLoop = nullptr;
    float _defaultVolume = 0.2f;
    float _maxVolume = 0.2f;
    float _defaultPitch = 1;
    float _maxPitch = 2;

    float _damageBuffer = 0; // the part of a point that is still due
    Engine::Ref<Character> _attackOwner;
    Utils::AudioManager::Source* _laserLoopSource = nullptr;
};

} // namespace Game
