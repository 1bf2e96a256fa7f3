#pragma once

#include "config/model/AbstractDataCollection.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"
#include "meta/messages/Rewards.h"

namespace Engine {
class SceneObject;
class Sprite;
} // namespace Engine

namespace Game::UI {

// What one element of a kit's picture shows.
enum class VisualElementType : std::uint8_t {
    Hero = 0,
    TwoHeroes = 1,
    Weapon = 2,
    WeaponSkin = 3,
    Ability = 4,
    Avatar = 5,
    Kit = 6,
    CurrencyKit = 7,
    TwoTaunts = 8,
    Taunt = 9,
    Hat = 10,
    CustomImage = 11,
    Intel = 12,
    Quellicon = 13,
    SceneObject = 14,
    HeroSkinPreview = 15,
    HeroSkin = 16,
    HeroInLaurel = 17,
    CollectibleWeapon = 18,
    RandomHat = 19,
    ValueDrawer = 20,
    AvatarFrame = 21
};

// Where a kit's picture is drawn.
enum class VisualDataType : std::uint8_t { Kit = 0, Offer = 1, Banner = 2, Reward = 3, SalePass = 4, SquareButton = 5 };

// Where an element stands in one of these places.
struct VisualElementSettings {
    REFLECTED_RECORD(VisualElementSettings)

    bool enabled = false;
    Engine::Vector2 position;
    bool flipByX = false;
    bool flipByY = false;
    Engine::Vector2 size; // of some elements the scale
    float angle = 0;      // degrees
    bool showKit = false; // money lies in a kit
};

// What a press on a kit's picture does.
class KitContentClickBehaviour : public Engine::ConfigAsset {
    REFLECTED(KitContentClickBehaviour)

public:
    virtual void PerformAction(Data::KitItemsListId list) const = 0;

protected:
    KitContentClickBehaviour() = default;
};

// How the content of a kit or a reward is laid out.
class KitBundleViewTemplate : public Data::AbstractData {
    REFLECTED(KitBundleViewTemplate)

public:
    // What an author looks at.
    enum class ViewMode : std::uint8_t {
        All = 0,
        ShopCard = 1,
        PopupOffer = 2,
        RecommendationBanner = 3,
        Reward = 4,
        SalePass = 5,
        SquareButton = 6
    };

    struct Element {
        REFLECTED_RECORD(Element)

        const VisualElementSettings& GetSettings(VisualDataType place) const;

        VisualElementType type = VisualElementType::Hero;
        bool useRandomWeaponSkin = false;
        bool _useKitSpriteReferences = false;
        Engine::Sprite* kitBaseSprite = nullptr;
        Engine::Sprite* kitContentSprite = nullptr;
        Engine::AssetReferenceAtlasedSprite _kitBaseSpriteReference;
        Engine::AssetReferenceAtlasedSprite _kitContentSpriteReference;
        VisualElementSettings settings;
        VisualElementSettings offerSettings;
        VisualElementSettings bannerSettings;
        VisualElementSettings rewardSettings;
        VisualElementSettings salePassSettings;
        VisualElementSettings squareButtonSettings;
        bool _useCustomSpriteReference = false;
        Engine::AssetReferenceAtlasedSprite _customSpriteReference;
        Engine::Sprite* customSprite = nullptr;
        Engine::Color customSpriteColor = Engine::Color::White();
        Engine::SceneObject* sceneObjectTemplate = nullptr;
        Meta::KitRewardType valueRewardType{}; // whose amount is written
        int valueFontSize = 0;
        bool useValueOutline = false;
        Engine::Color valueOutlineColor;
        float valueOutlineSize = 0;
    };

    Engine::Sprite* CustomOfferBackground() const { return _customOfferBackgroundSprite; }
    // Null where the card's own text does.
    const Engine::Component* DescriptionView(VisualDataType place) const;
    const UI::KitContentClickBehaviour* KitContentClickBehaviour() const { return _kitContentClickBehaviour; }

    // Authoring check: what is switched on is there.
    bool IsComplete() const {
        return (!_useCustomOfferBackground || _customOfferBackgroundSprite) &&
               (!_enableCustomDescription || _kitDescriptionTemplate || _offerDescriptionTemplate ||
                _bannerDescriptionTemplate);
    }

    // The first one is drawn in front.
    std::vector<Element> elements;

private:
    bool _useCustomOfferBackground = false;
    Engine::Sprite* _customOfferBackgroundSprite = nullptr;
    bool _enableCustomDescription = false;
    Engine::Component* _kitDescriptionTemplate = nullptr;
    Engine::Component* _offerDescriptionTemplate = nullptr;
    Engine::Component* _bannerDescriptionTemplate = nullptr;
    UI::KitContentClickBehaviour* _kitContentClickBehaviour = nullptr;
    ViewMode _viewMode = ViewMode::All;
};

} // namespace Game::UI

namespace Game {

class KitBundleViewTemplateCollection : public Data::DataCollection<KitBundleViewTemplateCollection> {
    REFLECTED(KitBundleViewTemplateCollection)

public:
    // The picture under every kit.
    const Engine::AssetReferenceAtlasedSprite& KitBaseSpriteReference() const { return _kitBaseSpriteReference; }

private:
    [[maybe_unused]] Engine::Sprite* kitBaseSprite = nullptr; // older than the reference; must stay empty
    Engine::AssetReferenceAtlasedSprite _kitBaseSpriteReference;
};

} // namespace Game
