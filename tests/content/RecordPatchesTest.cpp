/*
 * Pins the bytes that records of weapons, heroes, levels and battle rules take in a data patch.
 * PatchOf makes a record from JSON and writes its fields; Bytes lists the same values in the order
 * in which the patch holds them, whatever order the JSON has. Lists start with their count, and
 * fields that the JSON leaves out still take their place with the value that a new record has.
 * Some JSON fields are missing from the expected bytes, which pins that they stay out of patches.
 * A TestWorld comes first in each test.
 */
#include "content/PatchAdvice.h"
#include "content/ReadRecord.h"
#include "content/abilities/AbilityData.h"
#include "content/battle/GameplayConfig.h"
#include "content/battle/LevelData.h"
#include "content/buffs/BuffData.h"
#include "content/cosmetics/HatData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/TestWorld.h"

#include <gtest/gtest.h>

using namespace Game;

namespace {

using Byte = std::uint8_t;
// A null object reference is this one byte and nothing after it.
constexpr bool None = false; // for a reference to an object

// A reference to an addressable asset: there, with its key and perhaps with a part.
std::string Asset(const char* key) {
    // The two flags say that the reference is there and that it has no part. One with a part is
    // spelled out in the checks: the sprite "a#b" becomes true, "a", true, "b".
    return Bytes(true, key, false);
}

TEST(RecordPatchesTest, WeaponsAndWhatBelongsToThem) {
    TestWorld world;
    // It needs a name: the advice is added to failures only while the object lives, and a
    // temporary would be gone before the first check.
    const PatchAdvice advice;
    // Widths matter as much as order here. The slot goes out as a four-byte 2, while the price
    // type and the module slot take one byte each. The recycle compensation is a double, hence
    // 1.5, but the numerical property holds floats, hence 1.5f. The blockers [12] and [13, 14]
    // become 1, 12 and 2, 13, 14.
    EXPECT_EQ(PatchOf<WeaponData>(R"({"id": 9, "isAuxiliary": true, "slot": "Secondary", "classType": 3, "grade": 4,
                  "leaderPose": 5, "geometryId": 6, "killReward": 7, "upgradeRecycleCompensation": 1.5,
                  "isPremium": true, "unlockDependency": 8, "additionalUnlockDependency": 9,
                  "gradeUnlockDependency": [10, 11], "buyRecommendationBlockers": [12],
                  "upgradeRecommendationBlockers": [13, 14], "upgrades": [[1, 2, 3, 4, 5, 6, 7]],
                  "_salePrice": {"type": "Hard", "_value": 15}, "_hideBuyLabel": true, "firstName": "a",
                  "lastName": "b", "description": "c", "recommendationDescription": "d",
                  "numericalProperties": [["e", 1.5, 2.5, false]], "powerPropertyName": "f",
                  "powerPropertyLocKey": "g", "isModulesEnabled": false, "slotUnlockDependencies": [[16, "Alloy"]]})"),
              Bytes(9, true, 2, 3, 4, 5, None, 6, 7, 1.5, true, 8, 9, 10, 11) + Bytes(1, 12, 2, 13, 14) +
                  Bytes(1, 1, 2, 3, 4, 5, 6, 7) + Bytes(Byte{2}, 0, 15, true, "a", "b", "c", "d") +
                  Bytes(1, "e", 1.5f, 2.5f, false, None, "f", "g", false, 1, 16, Byte{5}));
    // An addressable reference that the JSON doesn't set is still written as present, with an
    // empty key, unlike a null object reference. The weaponId 4 occurs nowhere in the bytes,
    // though the JSON sets it.
    EXPECT_EQ(PatchOf<WeaponSkinData>(R"({"id": 9, "rarity": "Rare", "isUnique": true, "_sprite": "a#b",
                  "_additionalMaterialTextures": [{"_shaderFieldName": "_MaskTex", "_textureReference": "c"}],
                  "name": "d", "requiredShards": 3, "hideIfLocked": true, "censoredType": "Skull",
                  "visualType": "Scaled", "weaponId": 4})"),
              Bytes(9, false, Byte{2}, true, true, "a", true, "b", 1, 2) + Asset("c") +
                  Bytes(None, None, "d", 3, true, Byte{2}) + Asset("") + Bytes(Byte{2}));
    // The 2 between the two override flags is the spine bone index that a new record has, as the
    // JSON gives only the one for the UI, 7. The render settings likewise bring their own six
    // zeros and three ones after the context 1003.
    EXPECT_EQ(PatchOf<WeaponGeometryData>(R"({"id": 9, "_type": 2, "forceUIOverrideAsset": true,
                  "modulesMountData": [["Alloy", [1, 2, 3], [4, 5, 6]]], "overrideLeaderPose": true, "leaderPose": 3,
                  "_overrideSpineBoneIndex": true, "_overrideSpineBoneIndexForUI": true, "_spineBoneIndexForUI": 7,
                  "_renderTransformSettings": [{"usageContext": 1003}]})"),
              Bytes(9, false, 2, true, None, None, 1, Byte{5}, 1.f, 2.f, 3.f, 4.f, 5.f, 6.f, None) +
                  Bytes(true, 3, true, 2, true, 7, 1, 1003, 0.f, 0.f, 0.f, 0.f, 0.f, 0.f, 1.f, 1.f, 1.f));
    // Null entries of a list are counted too: two null dependencies are the count 2 and two single
    // bytes.
    EXPECT_EQ(PatchOf<ModuleData>(R"({"id": 9, "rarity": "Epic", "slot": "Shutter", "slotIndex": 2, "gearScore": 5,
                  "nameLocalizationKey": "a", "modificators": [null], "dependencyModules": [null, null]})"),
              Bytes(9, false, Byte{3}, Byte{3}, 2, 5, None, "a", 1, None, 2, None, None));
    // Nested lists are written depth first, each with its own count: one slot of class 3 with the
    // byte 5 for Alloy, in it one Epic group, in that one null module. The price 4 follows only
    // when all of that is done.
    EXPECT_EQ(PatchOf<ModulesConfig>(R"({"weaponModuleSlots": [[3, "Alloy", [["Epic", [null]]]]],
                  "weaponModulePriceValueInIntels": 4, "_weaponModuleModificatorAffections": [["a", [null]]]})"),
              Bytes(1, 3, Byte{5}, 1, Byte{3}, 1, None, 4, 1, "a", 1, None));
    // The 0 before the texts belongs to a field that the JSON leaves out.
    EXPECT_EQ(PatchOf<CollectibleWeaponData>(R"({"id": 9, "classType": 1, "geometryId": 2, "nameLocalizationKey": "a",
                  "classLocalizationKey": "b", "standartClassLocalizationKey": "c"})"),
              Bytes(9, false, 1, 2, 0, "a", "b", "c"));
}

TEST(RecordPatchesTest, HeroesAndWhatBelongsToThem) {
    TestWorld world;
    const PatchAdvice advice;
    // The upgrade's four numbers follow the list's count, so 1, 1, 2, 3, 4 is one upgrade and not
    // five values. The ratingThreshold 7 and the image "h" occur nowhere in the bytes.
    EXPECT_EQ(PatchOf<HeroData>(R"({"id": 9, "_talentTree": 2, "rarity": "Legendary",
                  "excludeFromRandomItemListItems": true, "_canEquipTwoPrimaryWeapons": true,
                  "abilityType": "UniqueAbility", "uniqueAbilityIds": [3], "_unequippableAbilities": [4], "skins": [5],
                  "upgrades": [[1, 2, 3, 4]], "_baseHealth": 6, "playableType": 10, "_battleLogDisplayFlags": 3,
                  "name": "a", "description": "b", "_heroLevelFormatValues": [{"data": ["c", "d"]}],
                  "recommendationDescription": "e", "popupDescription": "f", "customAnimationName": "g",
                  "ratingThreshold": 7, "imageSpriteReference": "h"})"),
              Bytes(9, false, 2, Byte{6}, true, true, Byte{2}, 1, 3, 1, 4, 1, 5, 1, 1, 2, 3, 4, 6, None, Byte{10}) +
                  Bytes(Byte{3}, "a", "b", 1, 2, "c", "d", "e", None, "f", Byte{3}, "g"));
    // The upgrade is written whole before the ability's own texts: its level starts with the
    // modificators and ends with the prices and requirements 1, 2, 3, 4. The ability's price has
    // the same form as the weapon's sale price above, a type byte, a number left at 0 and the
    // value.
    EXPECT_EQ(PatchOf<AbilityData>(R"({"id": 9, "equipmentType": "IsEquippable", "classType": 1, "_abilityFamily": 2,
                  "rarity": "Rare", "baseGearScore": 3, "upgradeGearScore": 4, "minPlayerLevel": 5,
                  "notSuitableClassType": 6, "notSuitableCauseString": "a", "price": {"type": "Soft", "_value": 7},
                  "upgrades": [{"id": 8, "name": "b", "upgradeDescription": "c", "levels": [{"modificators":
                      [{"type": "CooldownMult", "addInt": 1, "mult": 0.5, "buffId": 2, "buffUpgradeString": "d",
                        "buffAbsoluteString": "e", "buffAbsoluteUpgradeString": "f", "buffUpgrades":
                        [{"type": "PeriodSet", "value": 1.5}]}],
                      "softPrice": 1, "hardPrice": 2, "minPlayerLevel": 3, "minPlayerRating": 4}]}],
                  "name": "g", "description": "h", "recommendationDescription": "i", "geometryId": 10})"),
              Bytes(9, false, Byte{2}, 1, 2, None, Byte{2}, 3, 4, 5, 6, "a", Byte{1}, 0, 7, 1, 8, "b", "c", 1, 1) +
                  Bytes(Byte{0}, Byte{14}, 1, None, 0.5f, 2, "d", "e", "f", 1, Byte{0}, Byte{5}, 1.5f) +
                  Bytes(1, 2, 3, 4, "g", "h", "i", 10));
    // The values 1 and 0 of the description modificator are read as flags, so after their count 2
    // they take one byte each.
    EXPECT_EQ(PatchOf<TalentTreeData>(R"({"id": 9, "_baseTreeId": 2, "_nodes": [{"_reuseNode": true, "_ownNode":
                  {"_nameKey": "a", "_rarity": "Epic", "_priceInIntels": 3, "_requiredOperatorLevel": 4, "_talents":
                  [{"_name": "b", "_descriptionKey": "c", "_descriptionModificators": [{"values": [1, 0]}],
                    "_modificators": [null], "spriteReference": "d"}]}}]})"),
              Bytes(9, false, 2, 1, true, "a", Byte{3}, 3, 4, 1, "b", "c", 1, true, 2, true, false, 1, None) +
                  Asset("d"));
    // The mask takes one byte, while the five ids after it, 4 to 8, take four each.
    EXPECT_EQ(PatchOf<HeroSkinData>(R"({"id": 9, "rarity": "Epic", "requiredShards": 2, "hideIfLocked": true,
                  "name": "a", "spriteReference": "b", "overrideLeaderPose": true, "specialAnimationName": "c",
                  "specialAnimationProps": [null], "propTypeMask": 3, "primaryWeaponId": 4, "primaryWeaponSkinId": 5,
                  "secondaryWeaponId": 6, "secondaryWeaponSkinId": 7, "abilityId": 8})"),
              Bytes(9, false, None, Byte{3}, 2, true, "a") + Asset("b") +
                  Bytes(true, "c", 1, None, Byte{3}, 4, 5, 6, 7, 8));
    // An accessory has the same layout inside a pickable visual as in the plain lists; there the
    // types and textures not given become the byte 0 and an empty key. The record's own texture
    // "f" occurs nowhere in the bytes.
    EXPECT_EQ(PatchOf<CharacterHeroSkinData>(R"({"isAnimated": true, "headType": "Female", "defaultHatId": 3,
                  "staticAccessories": [{"type": 3, "rootBoneName": "a", "textureAssetReference": "b"}],
                  "skinnedAccessories": [{"type": 2, "textureAssetReference": "c"}],
                  "staticPickableVisuals": [{"accessory": {"rootBoneName": "d"}}],
                  "skinnedPickableVisuals": [{"accessory": {"type": 2}}], "effects": [{"rootBoneName": "e"}],
                  "textureAssetReference": "f"})"),
              Bytes(true, None, None, Byte{2}, 3, 1, Byte{3}, None, "a", None) + Asset("b") +
                  Bytes(1, Byte{2}, None, None) + Asset("c") + Bytes(None, 1, Byte{0}, None, "d", None) + Asset("") +
                  Bytes(1, Byte{2}, None, None) + Asset("") + Bytes(None, 1, None, "e"));
    // Maps are written as a count and then key and value in turn. The head type is a one-byte key
    // and the hero id a four-byte one.
    EXPECT_EQ(PatchOf<HatData>(R"({"id": 9, "headTypeAssets": [["Male", null]], "heroSpecificAssets": [[2, null]],
                  "rarity": "Epic", "hideIfLocked": true, "isDefaultHat": true, "name": "a",
                  "_basePrice": {"type": "Soft", "_value": 3}, "_salePrice": {"type": "Hard", "_value": 4},
                  "excludedHeroes": [5]})"),
              Bytes(9, false, None, 1, Byte{1}, None, 1, 2, None, Byte{3}, true, true, "a", Byte{1}, 0, 3) +
                  Bytes(Byte{2}, 0, 4, 1, 5, 0));
    // The family is a four-byte number, both for the buff itself, 13, and in its relations, 2,
    // while the type takes one byte. The modification type None is 255 and not 0. The two 1.f
    // among the last floats are values that the JSON leaves out.
    EXPECT_EQ(PatchOf<BuffData>(R"({"id": 9, "family": "Shield", "type": "Status", "duration": 1.5,
                  "needToSyncDuration": true, "priority": 2, "description": "a", "visuals": ["Debuff", [1, 2, 3, 4]],
                  "applyOnlyOnEnemies": true, "restrictions": 65, "buffRelations": [["Gas", "HideInUI", 3]],
                  "canStack": true, "maxStackCount": 4, "modificationType": "None", "add": 2, "percentAdd": 3,
                  "set": 4, "periodicAbsoluteAdd": 5, "periodicPercentAdd": 6})"),
              Bytes(9, false, 13, Byte{3}, 1.5f, true, 2, "a", Byte{1}, 1.f, 2.f, 3.f, 4.f, true, Byte{65}) +
                  Bytes(1, 2, Byte{1}, 3, true, 4, Byte{255}, 1.f, 2.f, 3.f, 4.f, 1.f, 5.f, 6.f));
}

TEST(RecordPatchesTest, LevelsAndTheRulesOfBattles) {
    TestWorld world;
    const PatchAdvice advice;
    // All six goal texts have their place, so the four that aren't given stand as empty texts
    // between "d" and "e". The background "f", the pointPosition and the 13 players occur nowhere
    // in the bytes, and isDisabled doesn't either: the false after the id is written for the other
    // records too.
    EXPECT_EQ(PatchOf<LevelData>(R"({"id": 9, "isDisabled": true, "networkType": "Both", "missionType": "Control",
                  "sceneName": "a", "name": "b", "customCode": "c", "enabledInMatchmaker": true, "frequency": 2,
                  "haveCutScenes": true, "_battleModules": [null], "needFxTextureEmitters": true,
                  "usedInABTest": true, "abTestId": "CustomKit", "abTestGroup": "C",
                  "goals": {"swatGoalDescription1": "d", "gangGoalDescription3": "e"}, "mapBackground": "f",
                  "missionTypeName": "g", "tutorialHint": "h", "swatIconPosition": [1, 2], "gangIconPosition": [3, 4],
                  "bagIconPosition": [5, 6], "pointAPosition": [7, 8], "pointBPosition": [9, 10],
                  "pointPosition": [11, 12], "skybox": "Dark", "_maxPlayersCount": 13})"),
              Bytes(9, false, Byte{3}, Byte{4}, "a", "b", "c", true, 2.f, true, 1, None, true, true, Byte{10}) +
                  Bytes(Byte{2}, None, None, "d", "", "", "", "", "e", None, "g", "h") +
                  Bytes(1.f, 2.f, 3.f, 4.f, 5.f, 6.f, 7.f, 8.f, 9.f, 10.f, Byte{2}));
    // As it is made, with one damage type and one driver's seat.
    const std::string config =
        PatchOf<GameplayConfig>(R"({"projectileWeaponRaycastLayer": 1, "meleeWeaponRaycastLayer": 2,
            "clientPhysicsLayers": 3, "missileWeaponsWallCheckLayers": 4, "blindingFlashBlockesRaycastLayer": 5,
            "TransmittedDamageTypes": ["Mine"], "driverControllableTypes": [6], "_offlineMatchEventId": 7,
            "_offlineZombieModeId": 8, "_offlineBattleRoyaleId": 9})");
    // The -1 is a value that the JSON leaves out, between the layers 3 and 4.
    const std::string start = Bytes(5, 5.f, 1, 2, 3, -1, 4, 5, 0.017f, 15.f, 3.f, 3.f);
    // The one damage type is the count 1 and the byte 42; the driver's seat is the 1 and 6 near
    // the end, before the three offline ids.
    const std::string end =
        Bytes(None, true) +
        Bytes(300, 300, 8.f, 99, 100, 2, 1, 6, 8.f, 1.f, -3.f, 30, 0.f, 10.f, 0.f, 0.f, 0.f, 0.f, 2) +
        Bytes(8.f, 100, 2, 180, 60.f, 5.f, 2, 5.f, 9.f, 5.f, 10.f, 0.f, false, 1, Byte{42}, 0.04f, 3.5f, 60.f, 5.f) +
        Bytes(10000.f, 0.05f, 45.f, 100.f, 1, 6, 7, 8, 9);
    // The middle is checked by its length alone. Each byte is two characters, and two modes, a
    // four-byte count and two keys of 29 bytes make 64 bytes, so 128 characters.
    EXPECT_EQ(config.substr(0, start.size()), start);
    EXPECT_TRUE(config.ends_with(end)) << config << "\n" << end;
    // Between them the curve: two modes, the count and two keys.
    EXPECT_EQ(config.size() - start.size() - end.size(), 2 * (2 + 4 + 2 * (6 * 4 + 1 + 4)));
}

} // namespace
