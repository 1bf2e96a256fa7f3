/*
 * Turns a piece of loot into its effect on the character who takes it. A LootItem joins the
 * content data with a spawner, where the thing needs an object in the battle. GiveLoot lets the
 * spawner hand that object over first, then applies perks, weapon modificators, ammo or medpack
 * charges by type. IsInVainFor tells beforehand that taking it would bring nothing, so that a draw
 * can prefer other things.
 */
#include "battle/loot/LootItem.h"

#include "abilities/concrete/SelfAbilities.h"
#include "abilities/modificators/AbstractModificator.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/ModificatorsLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/loot/LootData.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>

namespace Game::Loot {

namespace {

void GivePerk(const Perk& perk, Character& character) {
    int freeNetworkId = 0;
    perk.ApplyModificators(character, ModificatorApplicability::OnStart, freeNetworkId);
    if (character.modificators)
        character.modificators->ApplyCharacterModificatorsAfterLootPickup();
}

bool HasAllReloads(const AbstractWeapon* weapon) {
    // A missing weapon and a reload count of -1 both pass as full, and GiveAmmo skips the same two
    // cases, so both functions agree on where ammo is of no use.
    return !weapon || weapon->syncData.reloadCount == -1 || weapon->syncData.reloadCount >= weapon->ReloadCountMax;
}

void GiveAmmo(const Character& character) {
    constexpr float share = 0.3f;
    for (AbstractWeapon* weapon : {character.weapon->PrimaryWeapon(), character.weapon->SecondaryWeapon()}) {
        if (!weapon || weapon->syncData.reloadCount == -1)
            continue;
        // At least one reload is given, even where the share rounds down to nothing: a maximum of
        // 3 gives 0.9, cut to 0 and raised to 1. A maximum of 8 gives 2, and a weapon with 7 left
        // then stops at 8.
        const int more = std::max(1, static_cast<int>(static_cast<float>(weapon->ReloadCountMax) * share));
        weapon->syncData.reloadCount = std::min(weapon->ReloadCountMax, weapon->syncData.reloadCount + more);
    }
}

MedPackAbility* MedpackOf(const Character& character) {
    // Either slot may be empty or hold another ability; if both hold a medpack, the first slot
    // wins.
    for (const CharacterLogic::AbilityLogic* slot : {character.firstAbility, character.secondAbility})
        if (auto* medpack = slot ? dynamic_cast<MedPackAbility*>(slot->Ability()) : nullptr)
            return medpack;
    return nullptr;
}

void GiveMedpack(const Character& character) {
    constexpr float share = 0.2f;
    if (MedPackAbility* medpack = MedpackOf(character))
        medpack->ReloadStack(share);
}

} // namespace

LootItem::LootItem(const ILootData& data) : _lootData(data) {
    // The data is kept by reference and also handed to the spawner as a pointer, so it must
    // outlive both.
    if (data.NeedSpawner())
        _lootSpawner = &Game::LootSpawner::Create(*ZombieModeConfig::Instance().lootSpawnerTemplate, data);
}

bool LootItem::IsInVainFor(const Character& character) const {
    if (LootType() == LootType::Ammo)
        return HasAllReloads(character.weapon->PrimaryWeapon()) && HasAllReloads(character.weapon->SecondaryWeapon());
    if (LootType() == LootType::Ability) {
        const AbstractAbility* carried = character.firstAbility->OriginalAbility();
        return carried && carried->Id() == _lootData.Ability().id;
    }
    // For the types not handled above other than Medpack this stays null, so weapons and perks
    // never count as in vain.
    const MedPackAbility* medpack = LootType() == LootType::Medpack ? MedpackOf(character) : nullptr;
    return medpack && medpack->syncData.currentCount >= medpack->StackCount();
}

void LootItem::GiveLoot(Character& character) {
    // A consumable keeps its flag and can be found again. Anything else is gone from here on, and
    // OfferAgain leaves it out of earlier offers.
    HasLoot = Consumable();
    if (_lootSpawner)
        _lootSpawner->GiveLoot(character);
    // Perks and weapon modificators are read from LootData alone; with another kind of ILootData
    // the record is null and those two cases do nothing.
    const auto* record = dynamic_cast<const LootData*>(&_lootData);
    switch (LootType()) {
    case LootType::Perk:
        if (record && record->perk)
            GivePerk(*record->perk, character);
        break;
    case LootType::WeaponModificators:
        if (AbstractWeapon* weapon = record ? character.weapon->PrimaryWeapon() : nullptr)
            weapon->Modificators().SetupModificatorsFromLoot(record->weaponModificators, &character);
        break;
    case LootType::Ammo:
        GiveAmmo(character);
        break;
    case LootType::Medpack:
        GiveMedpack(character);
        break;
    // What the spawner handed over above needs nothing more here.
    default:
        break;
    }
}

} // namespace Game::Loot
