#pragma once

#include "shop/PurchaseData.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

class AvatarData;
class HeroData;
class StarterKit;
class WeaponData;
class WeaponSkinData;

enum class WeaponSlot : std::int32_t;

struct StarterKitPurchaseData : ProductPurchase<StarterKit> {
    std::string PurchasableName() const override; // what the player has chosen
    bool IsOwned() const override;                // any of that
};

// Sells a hero, a weapon or both that the player doesn't have yet, with looks to match. The player may choose among
// what there is; the server gives what he chose.
class StarterKit : public ProductPlacement {
    REFLECTED(StarterKit)

public:
    enum class KitType : std::uint8_t { HeroAndWeapon = 0, Weapon = 1, Hero = 2 };
    enum class WeaponType : std::uint8_t { None = 0, Primary = 1, Secondary = 2 };
    enum class RewardPoolType : std::uint8_t { Array = 0, ByRarity = 1 };

    struct WeaponSkinRewardPool {
        REFLECTED_RECORD(WeaponSkinRewardPool)

        Engine::Json ExportData() const;

        RewardPoolType type = RewardPoolType::Array;
        std::vector<Data::WeaponSkinId> weaponSkinIds;
        Meta::ItemRarity weaponSkinRarity = Meta::ItemRarity::Common;
    };
    struct AvatarRewardPool {
        REFLECTED_RECORD(AvatarRewardPool)

        Engine::Json ExportData() const;

        RewardPoolType type = RewardPoolType::Array;
        std::vector<Data::AvatarId> avatarIds;
        Meta::ItemRarity avatarRarity = Meta::ItemRarity::Common;
    };

    // One of the things that the player may choose of each kind; none for a kind that isn't part of it.
    struct Content {
        HeroData* hero = nullptr;
        WeaponData* weapon = nullptr;
        WeaponSkinData* weaponSkin = nullptr;
        AvatarData* avatar = nullptr;
    };

    bool Enabled() const override { return ProductPlacement::Enabled() && ShouldShow(); }
    const ProductPlacementModifier* GetModifier() const override { return OfferModifier(); }
    // Something is left to sell to the player.
    bool ShouldShow() const;
    bool IsRestrictionKitsPurchased() const;

    // What the player lacks. Of the pools the first with something left counts.
    std::vector<HeroData*> GetHeroes() const;
    std::vector<WeaponData*> GetWeaponsByGrade() const;
    std::vector<WeaponSkinData*> GetWeaponSkinDataFromPools() const;
    // Of these the ones that he may choose: for a weapon alone one that was drawn.
    std::vector<WeaponSkinData*> OfferedWeaponSkins() const;
    std::vector<AvatarData*> GetAvatarDataFromPools() const;

    // For cards, by chance. It stays as long as the player lacks it.
    const Content& ShownContent() const;
    Data::KitBundleViewTemplateId KitBundleViewTemplateId() const { return _kitBundleViewTemplateId; }
    // What a card says of the shown content.
    std::string GetDescription(bool isOnBanner) const;

    // What the next purchase brings; none for what isn't part of it.
    void SetRewards(Data::HeroId heroId, Data::WeaponId weaponId, Data::WeaponSkinId weaponSkinId,
                    Data::AvatarId avatarId);
    Data::HeroId HeroId() const { return _heroId; }
    Data::WeaponId WeaponId() const { return _weaponId; }
    Data::WeaponSkinId WeaponSkinId() const { return _weaponSkinId; }
    Data::AvatarId AvatarId() const { return _avatarId; }
    StarterKitPurchaseData GetPurchaseData() const;
    void Buy(const PurchaseOrder& order) const;
    Engine::Color GetPurchaseMessageColor() const;
    Engine::Json ExportData() const;

    KitType Type() const { return _kitType; }
    Game::WeaponSlot WeaponSlot() const { return static_cast<Game::WeaponSlot>(_weaponType); }
    const Price& BasePrice() const { return _basePrice; }
    const Price& SalePrice() const { return _salePrice; }
    // The old price is told only beside what is saved.
    SaleInfo GetSaleInfo() const;
    Meta::ItemRarity HeroRarity() const { return _heroRarity; }
    bool ShowHeroNameBackground() const { return _showHeroNameBackground; }
    bool ColorNameInRarityColor() const { return _colorNameInRarityColor; }
    bool EnableWeaponSkinOnContentView() const { return _enableWeaponSkinOnContentView; }
    Data::KitItemsListId AdditionalRewardsListId() const { return _additionalRewardsListId; }
    int KitsLenghtForUI() const { return _kitsLenghtForUI; }

    std::vector<Data::PPID> restrictionPPIDs; // who bought one of them isn't offered the kit
    bool showLimitedTimerInUI = false;

private:
    KitType _kitType = KitType::HeroAndWeapon;
    WeaponType _weaponType = WeaponType::Primary;
    Price _basePrice;
    Price _salePrice;
    int _purchasesLimit = 0; // for the server alone
    Meta::ItemRarity _heroRarity = Meta::ItemRarity::Common;
    bool _showHeroNameBackground = false;
    bool _colorNameInRarityColor = false;
    int _weaponGrade = 0;
    bool _isWeaponPremium = false;
    bool _enableWeaponSkinOnContentView = false;
    bool _offerOnlyFirstAvailableWeaponSkin = false;
    std::vector<WeaponSkinRewardPool> _weaponSkinRewardPools;
    std::vector<AvatarRewardPool> _avatarRewardPools;
    Data::KitItemsListId _additionalRewardsListId;
    int _kitsLenghtForUI = 0;
    Data::KitBundleViewTemplateId _kitBundleViewTemplateId; // for the shown content

    mutable Content _shownContent;
    Data::HeroId _heroId;
    Data::WeaponId _weaponId;
    Data::WeaponSkinId _weaponSkinId;
    Data::AvatarId _avatarId;
};

} // namespace Game
