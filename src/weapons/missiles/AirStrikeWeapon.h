#pragma once

#include "weapons/missiles/MissileWeapon.h"

namespace Game {

// Marks on the ground where a missile will fall.
class AirStrikeTarget : public Utils::FastBehaviour {
    REFLECTED(AirStrikeTarget)

public:
    void RegisterObject(int networkId);
    void SetActive(bool isActive) { SetObjectActive(isActive); }
    bool EffectEnabled() const;
    void SetEffectEnabled(bool value);
    // As far as the missile hurts.
    void SetRadius(float radius) const;

    void Awake() override;
    void OnFixedUpdateEvent() override;

private:
    Engine::SceneObject* _effectRoot = nullptr;
    // How it looks for the ground, in its own space.
    Engine::Vector3 _castDir;
    float _castDistance = 0;
    Engine::Vector3 _castStartPos;
    int _castMask = 0;
    int _triggerMask = 0; // triggers on these layers are ground, too
};

// Lets missiles fall on a row of places before its owner, or anywhere in a space around the middle of the level.
class AirStrikeWeapon : public MissileWeapon {
    REFLECTED(AirStrikeWeapon)

public:
    int MissilesPerShot() const { return _missilesPerShot; }
    // Half the sides of that space.
    void SetupRange(float xRange, float zRange);
    void ApplyOwner(Character* owner, bool onSpawn) override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;

private:
    std::size_t IterateMissileIndex(std::size_t index) const { return (index + 1) % Missiles().size(); }
    void UpdateEffects();
    Engine::Vector3 DropPoint(const Character& owner, const MissileWeaponSettings& settings, int shot) const;
    void PrepareMissile(std::size_t index, Character& owner, const Engine::Vector3& place);
    Engine::Routine LaunchAirStrike(Character* owner, float delay, float windUp, std::size_t startingMissile);
    Engine::Routine PlaceTargetEffect(float delay, std::size_t startingMissile);

    AirStrikeTarget* _targetEffectTemplate = nullptr;
    float _distanceBetweenStrikes = 3;
    int _castMask = 0;
    int _borderMask = 0; // nothing falls behind these layers
    float _castDistance = 100;
    bool _randomDropPoint = false;
    int _missilesPerShot = 0;

    Engine::Ref<Character> _owner;
    std::vector<Engine::Ref<AirStrikeTarget>> _targetsEffects; // one for each missile
    std::size_t _lastUsedMissile = 0;
    bool _hideTargetEffectsFromEnemies = false;
    float _xRange = 0;
    float _zRange = 0;
};

} // namespace Game
