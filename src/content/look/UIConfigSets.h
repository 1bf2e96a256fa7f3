/*
 * Plain records that pair a key of the game, such as a clan role, a rarity or a weapon class, with
 * the pictures, colours or text keys that stand for it on screen. They are nested types of
 * UIConfig defined outside it, so UIConfig.h has to come first, and code that touches their
 * members needs this header as well. The records only hold data. The sprites are raw pointers that
 * no record here frees.
 */
#pragma once

#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "engine/ui/Selectable.h"
#include "meta/messages/ClanRecords.h"

// The records of the interface configuration's tables.
namespace Game {

struct UIConfig::ClanMemberRoleSet {
    REFLECTED_RECORD(ClanMemberRoleSet)

    Meta::ClanMemberRole role{};
    Engine::Sprite* icon = nullptr;
    Engine::Color color = Engine::Color::White();
};

struct UIConfig::ClanMissionHeroStatusSet {
    REFLECTED_RECORD(ClanMissionHeroStatusSet)

    Engine::Sprite* sprite = nullptr;
    // Value-initialised, so a record left unfilled holds the state numbered 0.
    HeroData::MissionState missionState{};
    Engine::Color color = Engine::Color::White();
    std::string localizationKey;
    std::string actionLocalizationKey;
};

struct UIConfig::RarityColorBlock {
    REFLECTED_RECORD(RarityColorBlock)

    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    Engine::ColorBlock colorBlock;
};

struct UIConfig::EmotionTypeSet {
    REFLECTED_RECORD(EmotionTypeSet)

    HeroEmotionType type{};
    std::string localizationKey;
};

struct UIConfig::WeaponHUDImages {
    REFLECTED_RECORD(WeaponHUDImages)

    Engine::Sprite* weaponSprite = nullptr;
    Engine::Sprite* ammoSprite = nullptr;
    Engine::Sprite* battleLogSprite = nullptr;
};

struct UIConfig::WeaponHUDInfo {
    REFLECTED_RECORD(WeaponHUDInfo)

    Data::WeaponClass weaponClass;
    WeaponHUDImages images;
    std::string weaponClassName; // keys; this one is plural
    std::string weaponClassNameSingular;
};

struct UIConfig::AbilityClassInfo {
    REFLECTED_RECORD(AbilityClassInfo)

    Data::AbilityClass abilityClass;
    std::string nameLocalizationKey;
};

struct UIConfig::CurrencyPack {
    REFLECTED_RECORD(CurrencyPack)

    using Type = CurrencyPackType;
    class Element {
    public:
        REFLECTED_RECORD(Element)

        std::int32_t upperLimit = 0; // the greatest amount for which the picture stands

        // The reference lasts only as long as the element, so copy it if the vector may change
        // meanwhile.
        const Engine::AssetReferenceAtlasedSprite& SpriteReference() const { return _spriteReference; }
        const Engine::AssetReferenceAtlasedSprite& KitContentSpriteReference() const {
            return _kitContentSpriteReference;
        }

    private:
        Engine::AssetReferenceAtlasedSprite _spriteReference;
        Engine::AssetReferenceAtlasedSprite _kitContentSpriteReference;
    };

    Type type = Type::Soft;
    // The record doesn't sort them, so whoever fills the table keeps the order. With limits 100
    // and 500, an amount of 100 belongs to the first element and 101 to the second.
    std::vector<Element> elements; // by ascending limit
};

struct UIConfig::NotEnoughCurrencyAction {
    REFLECTED_RECORD(NotEnoughCurrencyAction)

    enum class ActionType : std::uint8_t { Buy = 0, Upgrade = 1, SpeedUpUnmount = 2 };

    ActionType actionType = ActionType::Buy;
    std::string localizationKey;
};

} // namespace Game
