#pragma once

#include "engine/physics/Physics.h"
#include "weapons/MountableWeapon.h"
#include "weapons/missiles/MissileWeapon.h"

namespace Game {

// Sticks its missiles to the surface before or below the owner. Without one it throws them.
class PlantableWeapon : public MissileWeapon {
    REFLECTED(PlantableWeapon)

public:
    enum class PlantingDirection : std::uint8_t { Down = 0, Front = 1 };

    bool CanAttachMissile(const Character& owner) const { return FindSurface(owner).has_value(); }
    void PlaceMissile(AbstractMissile& missile, Character& owner, const MissileWeaponSettings& settings,
                      int throwIndex) override;

private:
    std::optional<Engine::RaycastHit> FindSurface(const Character& owner) const;

    bool _suppressMissileAttachment = false;
    int _plantingCastMask = 0;
    Engine::Vector3 _plantingCastOrigin; // in the owner's space
    float _plantingCastDistance = 0;
    PlantingDirection _plantingDirection = PlantingDirection::Down;
    float _jointBreakForceMultiplier = 20; // newtons for each kilogram, where it sticks weakly
};

// A launcher whose missiles drive themselves, each from the next one of its tubes.
class CommandoRPGWeapon : public MissileWeapon, public MountableWeapon {
    REFLECTED(CommandoRPGWeapon)

public:
    bool Mounted() const override { return _isMounted; }
    void SetMounted(bool value) override { _isMounted = value; }

protected:
    bool CheckCanAttack(const Character* owner) override;
    void MakeAttack(Character* owner, GameTime time) override;

private:
    std::vector<Engine::Vector3> _missilesStartOffsets; // one for each missile
    std::size_t _shotTurn = 0;
    bool _isMounted = false;
};

// Sets off a missile that was planted before.
class MissileDetonatorWeapon : public AbstractWeapon {
    REFLECTED(MissileDetonatorWeapon)

public:
    Engine::Ref<AbstractMissile> DetonationTarget;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
};

// The same, a moment after the button is pressed. It forgets the missile when it is made ready anew.
class DetonatorWeapon : public MissileDetonatorWeapon {
    REFLECTED(DetonatorWeapon)

public:
    void ResetAmmo(const Character* owner) override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;

private:
    Engine::Routine DetonateLater();

    float _detonationDelay = 0.2f; // seconds
};

} // namespace Game
