#pragma once

#include "abilities/modificators/AbstractModificator.h"
#include "characters/AbstractLogic.h"
#include "content/abilities/AbilityData.h"
#include "content/buffs/BuffData.h"

#include <unordered_map>

namespace Engine {
class SceneObject;
}

namespace Game::CharacterLogic {

// The numbers with which modificators change a character. Others read them where they count.
class ModificatorsLogic : public AbstractLogic {
    REFLECTED(ModificatorsLogic)

public:
    // What the hero's perk and talents add to an ability at a level; level 0 stands for every level.
    struct AbilityUpgrade {
        int operatorLevel = 0;
        std::vector<const AbilityData::UpgradeModifier*> modifiers;
    };

    bool HasBuffImmunity(BuffData::Family family) const;
    void SetBuffImmunity(BuffData::Family family, bool isImmune) { buffImmunity[family] = isImmune; }
    float GetDeactivateMineChance() const { return deactivateMineChance; }
    float GetAvoidMineChance() const; // while the character is invisible
    // How much such a thing hurts him.
    float IncomingShareOf(DamageType type) const;
    // How much of what comes from there reaches him; less through a shield.
    float IncomingShareFrom(const Engine::Vector3& place) const;
    // Takes what was picked up into account.
    void ApplyCharacterModificatorsAfterLootPickup();

    float speedMul = 1;
    float basicSpeed = 1;
    float basicCrouchSpeed = 1;
    float basicStrafe = 1;
    float basicCrouchStrafe = 1;
    float basicTurnSpeed = 1;
    float accuracyMult = 1;
    float meleeWeaponDamageMult = 1;
    float meleeIncomeDamageMult = 1;
    float meleeAngleMult = 1;
    float meleeRangeMult = 1;
    float avoidMeleeDamageChance = 0;
    float bulletDamageMult = 1;
    float dashCooldownMult = 1;
    float buffIncomingDamageMult = 1;
    float bulletIncomingDamageMult = 1;
    float explosionIncomingDamageMult = 1;
    float frontIncomingDamageMult = 1; // of bullets, beams and explosions; less behind a shield
    float reviveSpeedMul = 1;
    float weaponChangeSpeedMult = 1;
    float deactivateMineChance = 0;
    float avoidMineWhenInvisibleChance = 0;
    Engine::SceneObject* ragdollSubstituteEffect = nullptr;
    std::unordered_map<Data::WeaponClass, float> accuracyMults;
    std::unordered_map<BuffData::Family, bool> permanentBuffImmunity;
    std::unordered_map<BuffData::Family, bool> buffImmunity;
    std::unordered_map<DamageType, float> incomingDamageMults;
    std::unordered_map<BuffData::Family, std::vector<const BuffUpgrade*>> incomingBuffUpgrades;
    std::vector<Data::BuffId> bulletBuffs;
    std::vector<const AbstractWeaponModificator*> weaponModificators;
    std::unordered_map<Data::AbilityId, std::vector<AbilityUpgrade>> abilityUpgrades;
    std::vector<AbilityUpgrade> equippableAbilityUpgrades;
    int aimPenaltyLayerMask = 0;
    float defaultAimWaitTimeAdd = 0;
    std::unordered_map<Data::WeaponClass, float> aimWaitTimeAdd;
    std::unordered_map<Data::WeaponClass, float> randomFireAngleAdd;
    bool hasSmokeVisibility = false;
};

} // namespace Game::CharacterLogic
