#pragma once

#include "abilities/buffs/BuffApplicator.h"
#include "weapons/AbstractWeapon.h"

namespace Game {

// Fills a weapon slot and never fires.
class EmptyWeapon : public AbstractWeapon {
    REFLECTED(EmptyWeapon)

protected:
    void MakeAttack(Character*, GameTime) override {}
    bool CheckCanAttack(const Character*) override { return false; }
};

// A shot for its owner: a buff, and a hangover after it, which is worse after several shots in a row.
class AdrenalineWeapon : public AbstractWeapon {
    REFLECTED(AdrenalineWeapon)

public:
    bool HasDebuff() const { return _debuffId.IsValidValue(); }

protected:
    void MakeAttack(Character* owner, GameTime time) override;
    void OnSpawn(const Order& order, const Game::WeaponData& data) override;

private:
    Engine::Routine UseAdrenaline(Character* owner);
    float Apply(Character& owner, Data::BuffId id) const;
    bool IsStillOn(const Character& owner) const;

    float _delay = 0.2f; // seconds
    Data::BuffId _buffId;
    Data::BuffId _debuffId; // the hangover
    bool _standUpOnUse = false;
    // By the number of shots before it; the last one holds for all further ones.
    std::vector<float> _hangoverStackDurationMul;
    std::vector<float> _hangoverStackValueMul;

    std::uint8_t _hangoverStackCount = 0;
    BuffUpgrades _buffUpgrades;
    BuffUpgrade _hangoverDuration;
    BuffUpgrade _hangoverValue;
};

} // namespace Game
