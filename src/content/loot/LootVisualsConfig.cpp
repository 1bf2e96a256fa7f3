/*
 * Chooses the background colour, picture and text with which loot is shown. GetLootVisuals
 * resolves an id to loot data and takes one of two paths: gear is looked up in this config's
 * tables by ability id, weapon class and grade, while perks, weapon modificators and ammo bring
 * their look in their own authored record. What fits neither path gets the default data. The
 * content checks go through the same table lookups as the display, so an ability or weapon class
 * absent from the tables fails a check.
 */
#include "content/loot/LootVisualsConfig.h"

#include "abilities/AbstractAbility.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/abilities/AbilityData.h"
#include "content/look/UIConfig.h"
#include "content/loot/LootData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/graphics/Sprite.h"

#include <algorithm>

namespace Game {

using Engine::NoBase;

REFLECT(LootVisualsConfig::LootUIData, NoBase, FIELD(backColor), FIELD(icon), FIELD(useAssetReference),
        FIELD(spriteReference), FIELD(nameLocKey))
REFLECT(LootVisualsConfig::WeaponGradeColor, NoBase, FIELD(grade), FIELD(color))
REFLECT(LootVisualsConfig::WeaponClassIcon, NoBase, FIELD(weaponClass), FIELD(weaponIcon), FIELD(useAssetReference),
        FIELD(spriteReference))
REFLECT(LootVisualsConfig::AbilityVisuals, NoBase, FIELD(abilityId), FIELD(backColor), FIELD(icon),
        FIELD(useAssetReference), FIELD(spriteReference))
REFLECT(LootVisualsConfig::WeaponComparisonVisualSettings, NoBase, FIELD(gearScoreThresholds), FIELD(_arrowSprite),
        FIELD(moreColor), FIELD(lessColor))
REFLECT(LootVisualsConfig, Engine::ConfigAsset, FIELD(_defaultData), FIELD(_weaponGradeColors),
        FIELD(_weaponClassIcons), FIELD(_abilityVisuals), FIELD(_weaponComparisonVisual))

using LootUIData = LootVisualsConfig::LootUIData;
using Loot::LootType;

namespace {

// A card promises what its button will show. Abilities without a button may have any sign.
bool IsSignOf(const AbilityData* ability, const Engine::Sprite* sign) {
    const Engine::Sprite* button = ability && ability->asset ? ability->asset->GetActionButtonIcon() : nullptr;
    // Sprites are compared by address, so a separate sprite with the same picture counts as
    // another sign. A missing ability, asset or icon leaves no button to compare with, and any
    // sign passes.
    return !button || button == sign;
}

std::string DescriptionKey(const Loot::ILootData& loot) {
    // The loot interface has no description, so only an authored record can offer its own; other
    // loot goes straight to its ability or weapon.
    const auto* record = dynamic_cast<const LootData*>(&loot);
    if (record && !record->description.empty())
        return record->description;
    const AbilityData* ability = AbilityIdExtensions::GetData(loot.Ability().id);
    const WeaponData* weapon = WeaponIdExtensions::GetData(loot.Weapon().id);
    // An ability that is found settles the matter even if its description is empty; the weapon is
    // asked only when there is no ability.
    return ability ? ability->description : weapon ? weapon->description : std::string();
}

const Data::ContentCheck abilitiesCheck(+[](const LootVisualsConfig& config, std::string& message) {
    for (const AbilityData* ability :
         AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable)) {
        const LootVisualsConfig::AbilityVisuals look = config.GetAbilityVisuals(ability->AbilityId());
        // A miss comes back as a default record rather than null, so the validity of its id tells
        // whether the table has an entry.
        if (look.abilityId.IsValidValue() && IsSignOf(ability, look.icon))
            continue;
        message = Engine::Format(look.abilityId.IsValidValue() ? "ability {0} has another sign on its button"
                                                               : "ability {0} has no look",
                                 ability->id);
        return false;
    }
    return true;
});
const Data::ContentCheck weaponsCheck(+[](const LootVisualsConfig& config, std::string& message) {
    for (const WeaponData* weapon : WeaponsDataCollection::Instance().GetEquippableWeapons()) {
        const LootVisualsConfig::WeaponClassIcon look = config.GetWeaponClassIcon(weapon);
        // A class absent from the table yields an empty record, which has neither. A look with
        // useAssetReference passes without an icon, and its reference isn't examined here.
        if (!look.weaponIcon && !look.useAssetReference) {
            message = Engine::Format("weapon {0} is of a class without an icon", weapon->id);
            return false;
        }
    }
    return true;
});
// A record may leave its own description empty as long as its ability or weapon supplies one,
// because DescriptionKey falls back to those.
const Data::ContentCheck cardCheck(+[](const LootData& loot, std::string& message) {
    if (DescriptionKey(loot).empty())
        message = "a description is missing";
    else if (!IsSignOf(AbilityIdExtensions::GetData(loot.ability.id), loot.sprite))
        message = "the ability has another sign on its button";
    else
        return true;
    return false;
});

} // namespace

LootUIData LootVisualsConfig::GetLootVisuals(const UniversalLootId& id) const {
    const Loot::ILootData* loot = id.GetData();
    if (loot)
        return id.type == UniversalLootId::Type::MatchInfo ? GetGearVisuals(*loot) : GetFixedLootUIVisuals(*loot);
    // The failure is logged, yet the caller still gets something to show.
    Engine::Log::Error("Loot data id: {0} Type: {1} is null", id.id, Engine::EnumName(id.type));
    return _defaultData;
}

LootUIData LootVisualsConfig::GetFixedLootUIVisuals(const Loot::ILootData& loot) const {
    // Only an authored LootData has a fixed look; any other source of loot gets the default here.
    if (!dynamic_cast<const LootData*>(&loot))
        return _defaultData;
    const LootType type = loot.Type();
    // Abilities and weapons take their look from the tables. A medpack goes the same way and ends
    // with the default data, since GetGearVisuals handles only abilities and weapons.
    if (type != LootType::Perk && type != LootType::WeaponModificators && type != LootType::Ammo)
        return GetGearVisuals(loot);
    // Filled by position, so the order must follow the fields of LootUIData. The last value is a
    // text key here, whereas GetGearVisuals puts ready text in the same place.
    return {loot.BackColor(), loot.Sprite(), loot.UseAssetReference(), loot.SpriteReference(), loot.NameLocKey()};
}

LootUIData LootVisualsConfig::GetGearVisuals(const Loot::ILootData& loot) const {
    if (loot.Type() == LootType::Ability) {
        const CharacterSpawnData::Ability ability = loot.Ability();
        const AbilityVisuals look = GetAbilityVisuals(ability.id);
        int level = 0;
        // The level shown is the sum over all upgrades: two at levels 2 and 3 show as 5. A sum of
        // 0 leaves out the level line altogether.
        for (const auto& upgrade : ability.upgrades)
            level += upgrade.level;
        const AbilityData* data = AbilityIdExtensions::GetData(ability.id);
        return {look.backColor, look.icon, look.useAssetReference, look.spriteReference,
                (data ? data->GetFormatedName() : std::string()) + (level > 0 ? "\n" + FormatLevel(level) : "")};
    }
    if (loot.Type() == LootType::PrimaryWeapon || loot.Type() == LootType::SecondaryWeapon) {
        const CharacterSpawnData::Weapon weapon = loot.Weapon();
        const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
        const WeaponClassIcon look = GetWeaponClassIcon(data);
        // With an unknown weapon id the helpers cope with the missing data: the colour is white,
        // the look is empty and so is the name.
        return {GetWeaponGradeColor(data), look.weaponIcon, look.useAssetReference, look.spriteReference,
                GetWeaponName(weapon)};
    }
    return _defaultData;
}

LootVisualsConfig::AbilityVisuals LootVisualsConfig::GetAbilityVisuals(Data::AbilityId id) const {
    // The first entry with the id wins, so a later duplicate has no effect.
    const auto found = std::ranges::find(_abilityVisuals, id, &AbilityVisuals::abilityId);
    return found == _abilityVisuals.end() ? AbilityVisuals() : *found;
}

LootVisualsConfig::WeaponClassIcon LootVisualsConfig::GetWeaponClassIcon(const WeaponData* weapon) const {
    // Null is allowed and gives the same empty record as a class that isn't in the table, so
    // callers needn't test the weapon first.
    if (weapon)
        for (const WeaponClassIcon& icon : _weaponClassIcons)
            if (icon.weaponClass == weapon->classType)
                return icon;
    return {};
}

Engine::Color LootVisualsConfig::GetWeaponGradeColor(const WeaponData* weapon) const {
    if (weapon)
        for (const WeaponGradeColor& color : _weaponGradeColors)
            if (color.grade == weapon->grade)
                return color.color;
    // Reached for a null weapon and for a grade without an entry alike.
    return Engine::Color::White();
}

std::string LootVisualsConfig::GetWeaponName(const CharacterSpawnData::Weapon& weapon) {
    const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
    if (!data)
        return {};
    const CollectibleWeaponData* variant = CollectibleWeaponIdExtensions::GetData(weapon.collectibleWeaponId);
    // A collectible variant replaces only the first name; the last name still comes from the
    // weapon. First name "Iron", last name "Fox" and level 3 give "Iron Fox" with the level on a
    // second line.
    return (variant ? variant->GetFormattedName() : TextsManager::GetText(data->firstName)) + " " +
           TextsManager::GetText(data->lastName) + "\n" + FormatLevel(weapon.level);
}

std::string LootVisualsConfig::GetDescription(const Loot::ILootData& loot) {
    const std::string key = DescriptionKey(loot);
    // An empty key is returned as it is, so loot without a description gives empty text and no
    // text lookup is made.
    return key.empty() ? key : TextsManager::GetText(key);
}

std::string LootVisualsConfig::FormatLevel(int level) {
    // The result carries a colour tag, so it suits only a text field that reads such markup. For
    // level 3 the visible part is the translated word, a space and 3.
    return Engine::Format("<color={0}>{1} {2}</color>", UIConfig::Instance().AmbientLightColorHex(),
                          TextsManager::GetText("startscreen_level"), level);
}

} // namespace Game
