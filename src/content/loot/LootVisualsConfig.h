/*
 * Declares the configuration that supplies a loot card with its background color, icon and name.
 * The records for grades, weapon classes and abilities each carry their own key next to the
 * visuals, and the lookups take an id, a loot record or a weapon. They hand the result back by
 * value, so a caller can adjust its card without changing the configuration.
 */
#pragma once

#include "content/loot/ILootData.h"
#include "content/loot/UniversalLootId.h"
#include "core/frame/ConfigSingleton.h"

namespace Game {

// The cards on which loot is shown.
class LootVisualsConfig : public Utils::ConfigSingleton<LootVisualsConfig> {
    REFLECTED(LootVisualsConfig)

public:
    struct LootUIData {
        REFLECTED_RECORD(LootUIData)

        Engine::Color backColor = Engine::Color::White();
        // Null unless assigned, so a card can arrive without a sprite here, above all when
        // useAssetReference selects spriteReference.
        Engine::Sprite* icon = nullptr;
        bool useAssetReference = false; // in place of the icon
        Engine::AssetReferenceAtlasedSprite spriteReference;
        std::string nameLocKey; // for weapons and abilities the finished text
    };
    struct WeaponGradeColor {
        REFLECTED_RECORD(WeaponGradeColor)

        int grade = 0;
        Engine::Color color = Engine::Color::White();
    };
    struct WeaponClassIcon {
        REFLECTED_RECORD(WeaponClassIcon)

        Data::WeaponClass weaponClass;
        Engine::Sprite* weaponIcon = nullptr;
        bool useAssetReference = false;
        Engine::AssetReferenceAtlasedSprite spriteReference;
    };
    struct AbilityVisuals {
        REFLECTED_RECORD(AbilityVisuals)

        Data::AbilityId abilityId;
        Engine::Color backColor = Engine::Color::White();
        Engine::Sprite* icon = nullptr;
        // Selects spriteReference in place of icon, as in LootUIData.
        bool useAssetReference = false;
        Engine::AssetReferenceAtlasedSprite spriteReference;
    };
    // How a found weapon compares with the one in hand.
    struct WeaponComparisonVisualSettings {
        REFLECTED_RECORD(WeaponComparisonVisualSettings)

        std::vector<int> gearScoreThresholds;
        Engine::Sprite* _arrowSprite = nullptr;
        Engine::Color moreColor = Engine::Color::White();
        Engine::Color lessColor = Engine::Color::White();
    };

    LootUIData GetLootVisuals(const UniversalLootId& id) const;
    LootUIData GetFixedLootUIVisuals(const Loot::ILootData& loot) const;
    LootUIData GetGearVisuals(const Loot::ILootData& loot) const;
    AbilityVisuals GetAbilityVisuals(Data::AbilityId id) const;
    WeaponClassIcon GetWeaponClassIcon(const WeaponData* weapon) const;
    Engine::Color GetWeaponGradeColor(const WeaponData* weapon) const;
    // Static, as the name comes from the spawn data handed in and not from the tables of this
    // object.
    static std::string GetWeaponName(const CharacterSpawnData::Weapon& weapon);
    // What it does, for whoever has never carried it.
    static std::string GetDescription(const Loot::ILootData& loot);
    static std::string FormatLevel(int level);
    // Returns a reference into this object, unlike the lookups above, so it must not be kept
    // longer than the configuration itself.
    const WeaponComparisonVisualSettings& WeaponComparisonVisual() const { return _weaponComparisonVisual; }

private:
    LootUIData _defaultData;
    // A plain list: its type neither sorts the entries nor stops two of them from carrying the
    // same grade.
    std::vector<WeaponGradeColor> _weaponGradeColors;
    std::vector<WeaponClassIcon> _weaponClassIcons;
    std::vector<AbilityVisuals> _abilityVisuals;
    WeaponComparisonVisualSettings _weaponComparisonVisual;
};

} // namespace Game
