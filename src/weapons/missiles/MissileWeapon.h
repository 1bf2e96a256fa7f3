#pragma once

#include "weapons/AbstractWeapon.h"

namespace Game {

class AbstractMissile;
class BattleEntity;

// Throws, launches or lays missiles. It has a fixed number of them and uses them in turn. Only where the match is
// decided anything is thrown.
class MissileWeapon : public AbstractWeapon {
    REFLECTED(MissileWeapon)

public:
    static constexpr float WALL_CHECK_CAST_DISTANCE = 1.5f;
    static constexpr float WALL_CHECK_THROW_OFFSET = 0.1f;

    // Whom it throws at: the nearest one, or the most hurt one.
    enum class SmartThrowAimType : std::uint8_t { Default = 0, MinHPPercent = 1 };

    struct PriorityMissile {
        Engine::Ref<AbstractMissile> missile;
        int priority = 0; // when it was last taken; the lowest comes next
    };

    const std::vector<PriorityMissile>& Missiles() const { return _missiles; }
    int ActiveMissilesLength() const;
    AbstractMissile* GetActiveMissile() const; // null when none is in use
    // Takes the one that rests the longest; when all are in use, the oldest ends its use. Null without missiles.
    AbstractMissile* GetNextMissile();
    void IgnoreCollider(const Engine::Collider& collider) const;

    // The whole throw, as a routine of the owner's.
    virtual Engine::Routine Throw(Character* owner, const MissileWeaponSettings* settings);
    virtual void PlaceMissile(AbstractMissile& missile, Character& owner, const MissileWeaponSettings& settings,
                              int throwIndex);

    // The speed in the transform's space with which a thing starting at this angle reaches the target; not a number
    // when it can't. The transform turns to the target.
    static Engine::Vector3 CalcVelocity(Engine::Transform& missile, const Engine::Vector3& target, float angle);
    // For abilities that limit what lies around: the oldest one goes.
    static void HandlePlantedMissilesOnThrow(AbstractMissile& missile, std::vector<AbstractMissile*>& plantedMissiles,
                                             int maxMissilesCount);

    Game::DamageType DamageType() const override;
    bool HasRoom(const Character& owner) const override;
    const AbstractMissile* MissileTemplate() const override { return _missileTemplate; }
    MissileFigures Missile() const override;

    void ApplyOwner(Character* owner, bool onSpawn) override;
    void OnEnable() override;

    Engine::Event<Character*, AbstractMissile*> OnThrow;
    Engine::Event<Character*> OnThrowFail;
    float ThrowForceMultiplier = 1;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;
    // The space in which the settings count: the owner's, or the weapon's own.
    const Engine::Transform& ThrowFrame(const Character& owner) const;
    // In that space.
    virtual Engine::Vector3 GetMissileForce(const MissileWeaponSettings& settings) { return settings.throwForce; }
    virtual void SetMissileRotation(AbstractMissile& missile, const Engine::Transform& throwFrame,
                                    const Engine::Vector3& force);
    // The next missile, awake and credited to the owner. Null without missiles.
    AbstractMissile* WakeNextMissile(Character& owner);
    void Credit(const AbstractMissile& missile, Character& owner) const;
    void SetMissilePositionWithWallCheck(const Character& owner, AbstractMissile& missile,
                                         const Engine::Vector3& position) const;
    void MakeMissiles(const Vexnet::NetworkIdentity& spawner, Character* owner, const AbstractAbility* abilityOwner);
    // Whom he would throw at; null when nobody is there.
    const Engine::Transform* GetAimTarget(const Character& owner) const;

private:
    PriorityMissile* FindRested(bool includeActive);
    bool CanThrow(const Character& owner) const;
    void SmartThrow(AbstractMissile& missile, const Character& owner, const Engine::Quaternion& spread) const;
    // Whether it begins a little beside the hand, so as not to meet something within the first metres.
    bool AvoidEdge(const Character& owner, AbstractMissile& missile, const Engine::Vector3& way) const;
    void SmartPlace(AbstractMissile& missile, const Character& owner) const;
    std::optional<Engine::Vector3> FindPlace(const Character& owner, const Engine::Transform& frame) const;
    void Launch(AbstractMissile& missile, const Engine::Vector3& target, float desiredVelocity,
                const Engine::Quaternion& spread) const;
    // The way on the ground that was given for this attack.
    Engine::Vector3 GivenDirection() const;
    const Engine::Transform* GetClosestTarget(const Character& owner, const std::vector<BattleEntity*>& entities) const;
    const Engine::Transform* GetMinHPPercentTarget(const Character& owner,
                                                   const std::vector<BattleEntity*>& entities) const;
    // The entity's first aim target that satisfies and can be seen, unless one before it lies outside the cone.
    template <class Condition>
    const Engine::Transform* FindVisible(const BattleEntity& entity, Condition condition) const;

    AbstractMissile* _missileTemplate = nullptr;
    bool _ignoreMissilesSelfCollision = true;
    bool _useSelfTransformToThrow = false; // otherwise the owner's space counts
    bool _cancelOnPositionShift = false;   // whoever moves before the missile leaves doesn't throw
    float _minimalCancellationPositionShift = 1;
    // Throws so that it comes down on a target.
    bool _useSmartThrow = false;
    float _maxLaunchRadius = 12;
    float _desiredVelocity = 10; // of the possible ways the one that comes nearest to this speed
    bool _useOnlyZForDesiredVelocity = true;
    float _minAngle = 3;
    float _maxAngle = 75;
    float _angleStep = 1;
    float _defaultTargetDistance = 10; // where it goes without a target
    bool _defaultThrowFromStartPoint = true;
    Utils::EllipticCone* _throwAimCone = nullptr;
    bool _throwAtEnemies = true;
    Engine::Vector3 _smartThrowAngularVelocity;
    SmartThrowAimType _smartThrowAimType = SmartThrowAimType::Default;
    bool _inheritOwnerVelocity = true;
    int _throwAimMask = 0; // what blocks the sight
    // Lays it on the ground instead.
    bool _useSmartPlace = false;
    float _maxPlaceRadius = 12;
    float _defaultPlaceDistance = 10;
    bool _useMissileTransformForPlacing = true;
    int _placeRaycastMask = 0;
    float _placeRadius = 0.2f; // the room that it needs there
    float _placeHeight = 0.2f;
    // Successive missiles fan out.
    bool _useSpread = false;
    float _spreadInDegrees = 30;
    Engine::Vector3 _spreadAxis = {0, 1, 0};
    bool _useMultiShot = false; // all at once

    std::vector<PriorityMissile> _missiles;
    int _counter = 0;
    Engine::Transform* _missilesRoot = nullptr;
    int _throwIndex = 0;
};

} // namespace Game
