#pragma once

#include "abilities/buffs/BuffApplicator.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/DamageSettings.h"

namespace Game {

class BattleEntityBase;

// A weapon for close combat. A strike lands a moment after it began, on everybody who is then in the cone.
class MeleeWeapon : public AbstractWeapon {
    REFLECTED(MeleeWeapon)

public:
    // For everybody whom it hurts. Modificators may change them until the next reset.
    std::vector<Data::BuffId>& CausedBuffs() { return _causedBuffs.List(); }
    // Whether a strike would land now.
    bool CheckCanAttackPublic(const Character* owner) { return CheckCanAttack(owner); }

    void Aim(const Engine::Vector3&) override {}
    void UpdateViewCones(const Character& owner, AbstractWeaponSettings& settings) override;
    void ResetModifiedValues() override;

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    bool CheckCanAttack(const Character* owner) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;

private:
    static Engine::Routine Strike(Engine::Ref<MeleeWeapon> weapon, Engine::Ref<Character> owner);
    void Hit(Character& owner, const Utils::EllipticCone& viewCone);
    bool IsInside(const Utils::EllipticCone& viewCone, const BattleEntityBase& target,
                  const Engine::Vector3& point) const;
    bool CanReach(const Character& owner, const Utils::EllipticCone& viewCone, const BattleEntityBase& target) const;

    DamageSettings _damageSettings;
    Utils::ResettableList<Data::BuffId> _causedBuffs;
    float _damageDelay = 0;     // seconds
    BuffUpgrades _buffUpgrades; // of its ability
};

} // namespace Game
