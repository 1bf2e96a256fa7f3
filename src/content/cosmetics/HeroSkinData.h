#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/battle/PickableItemType.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Color.h"
#include "meta/ItemRarity.h"

namespace Engine {
class Material;
class Renderer;
class SceneObject;
} // namespace Engine

namespace Game {

class CharacterAccessoryVisualBehaviour;
class MaterialAnimation;
class SpecialAnimationProps;

// What a hero's skin is made of.
class CharacterHeroSkinData : public Engine::ConfigAsset {
    REFLECTED(CharacterHeroSkinData)

public:
    enum class HeadType : std::uint8_t { Unidentified = 0, Male = 1, Female = 2 }; // decides on the hat's model

    // A rigid part that hangs on a bone.
    struct StaticAccessory {
        REFLECTED_RECORD(StaticAccessory)
        PickableItemType type = PickableItemType::None;
        Engine::Renderer* mesh = nullptr;
        std::string rootBoneName;
        Engine::Material* material = nullptr;
        Engine::AssetReference textureAssetReference;
    };
    // A part that bends with the body.
    struct SkinnedAccessory {
        REFLECTED_RECORD(SkinnedAccessory)
        PickableItemType type = PickableItemType::None;
        Engine::Renderer* mesh = nullptr;
        Engine::Material* material = nullptr;
        Engine::AssetReference textureAssetReference;
        CharacterAccessoryVisualBehaviour* VisualBehaviourTemplate() const { return _visualBehaviourTemplate; }

        CharacterAccessoryVisualBehaviour* _visualBehaviourTemplate = nullptr;
    };
    // What shows that the character carries something.
    struct PickableItemStaticVisual {
        REFLECTED_RECORD(PickableItemStaticVisual)
        StaticAccessory accessory;
    };
    struct PickableItemSkinnedVisual {
        REFLECTED_RECORD(PickableItemSkinnedVisual)
        SkinnedAccessory accessory;
    };
    struct Effect {
        REFLECTED_RECORD(Effect)
        Engine::SceneObject* objTemplate = nullptr;
        std::string rootBoneName;
    };

    bool HasBag() const;
    // Authoring check.
    static bool ValidateMaterial(const Engine::Material* material, std::string& message);

    bool isAnimated = false;
    Engine::Renderer* mesh = nullptr;
    Engine::Material* material = nullptr;
    HeadType headType = HeadType::Unidentified;
    Data::HatId defaultHatId;
    std::vector<StaticAccessory> staticAccessories;
    std::vector<SkinnedAccessory> skinnedAccessories;
    std::vector<PickableItemStaticVisual> staticPickableVisuals;
    std::vector<PickableItemSkinnedVisual> skinnedPickableVisuals;
    std::vector<Effect> effects;
    Engine::AssetReference textureAssetReference;
};

// A look for heroes.
class HeroSkinData : public Data::AbstractData {
    REFLECTED(HeroSkinData)

public:
    struct HeroPropsType {
        enum : std::uint8_t { Weapon = 1, IgnoreEquippedWeapon = 2 };
    };

    Data::HeroSkinId HeroSkinId() const { return Data::HeroSkinId(id); }
    bool HasBag() const { return asset && asset->HasBag(); }
    std::string GetFormatedName() const;
    // With the name of the first hero that may wear it.
    std::string GetFullFormatedName() const;

    // Authoring checks.
    bool ValidateSpriteReference(const Engine::AssetReference& reference) const;
    bool ValidateSpecialAnimationName(std::string_view animation) const {
        return !overrideLeaderPose || !animation.empty();
    }

    CharacterHeroSkinData* asset = nullptr;
    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    int requiredShards = 0;
    bool hideIfLocked = false;
    std::string name;
    Engine::AssetReference spriteReference;
    bool overrideLeaderPose = false; // previews play the special animation instead
    std::string specialAnimationName;
    std::vector<SpecialAnimationProps*> specialAnimationProps;
    std::uint8_t propTypeMask = 0;
    Data::WeaponId primaryWeaponId; // shown with the skin
    Data::WeaponSkinId primaryWeaponSkinId;
    Data::WeaponId secondaryWeaponId;
    Data::WeaponSkinId secondaryWeaponSkinId;
    Data::AbilityId abilityId;
    Data::HeroId heroId; // whose list a screen shows
};

class HeroSkinsDataCollection : public Data::DataCollection<HeroSkinsDataCollection> {
    REFLECTED(HeroSkinsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    // Stands for the skin selected for the hero of the active loadout.
    static constexpr int ACTIVE_IN_PRESET_SKIN_ID = 9336;

    HeroSkinData* GetItem(Data::HeroSkinId id) const {
        return AbstractDataCollection::GetItem<HeroSkinData>(id.Value());
    }
    const std::vector<HeroSkinData*>& GetItems() const { return GetItems<HeroSkinData>(); }

    Data::AbstractData* DefaultItem() const override;
};

enum class VisualBehaviourType : std::int32_t { Enemy = 0, Ally = 1, Player = 2, Spectator = 3, Zombie = 4 };

// How characters of one kind stand out.
struct VisualBehaviourSettings {
    REFLECTED_RECORD(VisualBehaviourSettings)

    VisualBehaviourType type = VisualBehaviourType::Enemy;
    Engine::Material* nonAnimatedSilhouetteMaterial = nullptr;
    Engine::Material* silhouetteMaterial = nullptr;
    Engine::Material* silhouetteWeaponMaterial = nullptr;
    Engine::Color defaultSilhouetteColor;
    float enableTime = 0;
    float disableTime = 0;
    float outlineExtrusionAmount = 0;
    float outlineExtrusionTime = 0;
    Engine::Color aimColor;
    float colorLerpTime = 0;
};

class CharacterVisualsConfig : public Utils::ConfigSingleton<CharacterVisualsConfig> {
    REFLECTED(CharacterVisualsConfig)

public:
    // Empty settings for a kind without entry.
    VisualBehaviourSettings GetSettings(VisualBehaviourType type) const;

    std::vector<VisualBehaviourSettings> visualBehaviourSettings;
    CharacterHeroSkinData::SkinnedAccessory vest; // in the colour of the team
    Engine::Renderer* hands = nullptr;            // of everybody, in the colours of his skin
    MaterialAnimation* invisibilityAnimation = nullptr;
    MaterialAnimation* smokeVisibilityAnimation = nullptr; // of one who is seen through smoke
};

} // namespace Game
