#pragma once

#include "content/look/KitBundleViewTemplate.h"
#include "content/look/RenderDisplayData.h"
#include "shop/ItemsList.h"

#include <optional>

namespace Game {
class AbstractKit;
class KitReward;
class Reward;
} // namespace Game

namespace Game::UI {

class AbstractVisualDataModifier;

// What the picture of a kit or a reward consists of, in one of the places where it is drawn.
struct VisualData {
    // What an element needs for its type; the rest is empty.
    struct Element {
        struct HeroData {
            Data::HeroId heroId;
            Data::HeroSkinId skinId;
            Data::HatId hatId;
            RenderCharacterDisplayOptions displayOptions;
            std::vector<UsageContextTransformSettings> renderTransformSettings;
        };
        struct AvatarFrameData {
            Data::AvatarFrameDataId id;
            int level = 0;
            int grade = 0;
        };
        struct ValueData {
            int valueFontSize = 0;
            bool useValueOutline = false;
            Engine::Color valueOutlineColor;
            float valueOutlineSize = 0;
            std::optional<Item> item; // whose amount is written
        };

        VisualElementType type{};
        VisualElementSettings settings;
        ERenderSceneType customStaticRenderSceneType{}; // in place of the usual one
        ERenderSceneType customDynamicRenderSceneType{};
        Engine::SceneObject* lightingOverrideTemplate = nullptr;
        Data::HeroSkinId heroSkinId;
        std::vector<HeroData> heroesData;
        Data::WeaponId weaponId; // of a finish, the one that it comes with
        Data::CollectibleWeaponId collectibleWeaponId;
        Data::WeaponSkinId weaponSkinId;
        Data::RenderEntityOutlinePresetId weaponOutlinePresetId;
        Data::AbilityId abilityId;
        Data::AvatarId avatarId;
        AvatarFrameData avatarFrameData;
        Data::HatId hatId;
        std::vector<Meta::ItemRarity> intelData;
        Data::KitItemsListId randomHatList;
        ValueData valueData;
        bool useRandomWeaponSkin = false;
        bool dynamicRenderer = false; // the hero moves
        Engine::Sprite* kitBaseSprite = nullptr;
        Engine::Sprite* kitContentSprite = nullptr;
        Engine::AssetReference kitBaseSpriteReference;
        Engine::AssetReference kitContentSpriteReference;
        Engine::Sprite* customSprite = nullptr;
        Engine::AssetReference customSpriteReference;
        Engine::Color customSpriteColor = Engine::Color::White();
        Engine::SceneObject* sceneObjectTemplate = nullptr;
    };

    Engine::Sprite* customOfferBackground = nullptr;
    const Engine::Component* descriptionView = nullptr; // a template; null where the card's own text does
    const KitContentClickBehaviour* clickBehaviour = nullptr;
    Data::KitItemsListId itemsListId;
    std::vector<Element> elements;
};

// In which context models are shown there.
UsageContext ToUsageContext(VisualDataType place);

// Puts what a list holds into the places that a look has for it, each thing once and in its order.
class KitItemsListParser {
public:
    // Empty without a list or a look. How heroes and weapons stand may depend on the product.
    static VisualData GetVisualData(Data::KitItemsListId listId, Data::KitBundleViewTemplateId templateId,
                                    VisualDataType place, Data::PPID productPlacementId = {},
                                    const AbstractVisualDataModifier* modifier = nullptr);
    static VisualData GetVisualData(const AbstractKit& kit, VisualDataType place);
    static VisualData GetVisualData(const Reward& reward, VisualDataType place);
    // Of one thing that was given.
    static VisualData GetVisualData(const KitReward& reward, Data::KitBundleViewTemplateId templateId,
                                    VisualDataType place);
    static VisualData GetVisualData(const ItemsList& list, const KitBundleViewTemplate& look, VisualDataType place,
                                    Data::PPID productPlacementId = {},
                                    const AbstractVisualDataModifier* modifier = nullptr);

    // Whoever isn't anybody can wear everything.
    static bool SkinIsFit(Data::HeroId heroId, Data::HeroSkinId skinId);
};

} // namespace Game::UI
