#pragma once

#include "content/Price.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/look/IAlertableScrollItem.h"
#include "content/look/UsageContext.h"

namespace Game {

class HatGeometry;

// A hat, with a model for each kind of head.
class HatData : public Data::AbstractData, public UI::IAlertableScrollItem {
    REFLECTED(HatData)

public:
    struct HatAsset {
        REFLECTED_RECORD(HatAsset)
        CharacterHeroSkinData::HeadType headType = CharacterHeroSkinData::HeadType::Unidentified;
        HatGeometry* asset = nullptr;
    };
    struct HeroSpecificHatAsset {
        REFLECTED_RECORD(HeroSpecificHatAsset)
        Data::HeroId heroId;
        HatGeometry* asset = nullptr;
    };

    Data::HatId HatId() const { return Data::HatId(id); }
    const Price& BasePrice() const { return _basePrice; }
    const Price& SalePrice() const { return _salePrice; }
    bool IsTemporary() const;
    double ExpirationTime() const; // in seconds from now
    bool HasAlert() const override;
    std::string GetFormatedName() const;

    // The hero's own model, or else the head's, or else the default one.
    HatGeometry* GetAsset(CharacterHeroSkinData::HeadType headType, Data::HeroSkinId heroSkinId) const;
    TransformSettings GetRenderTransformSettings(UI::UsageContext usageContext) const;
    Engine::Json ExportData() const;

    // Authoring checks.
    bool ValidateHatName(std::string_view hatName) const { return isDefaultHat || !hatName.empty(); }
    bool ValidateHatAssets(std::string& message) const;

    HatGeometry* defaultAsset = nullptr;
    std::vector<HatAsset> headTypeAssets;
    std::vector<HeroSpecificHatAsset> heroSpecificAssets;
    Meta::ItemRarity rarity = Meta::ItemRarity::Common;
    bool hideIfLocked = false;
    bool isDefaultHat = false;
    std::string name;
    std::vector<Data::HeroId> excludedHeroes;
    Data::HeroId heroId; // whose list a screen shows

private:
    Price _basePrice;
    Price _salePrice;
    std::vector<UsageContextTransformSettings> _renderTransformSettings;
};

class HatsDataCollection : public Data::DataCollection<HatsDataCollection> {
    REFLECTED(HatsDataCollection)

public:
    using AbstractDataCollection::GetItems;

    // Stands for the hat selected for the hero of the active loadout.
    static constexpr int ACTIVE_IN_PRESET_HAT_ID = 11388;

    HatData* GetItem(Data::HatId id) const { return AbstractDataCollection::GetItem<HatData>(id.Value()); }
    const std::vector<HatData*>& GetItems() const { return GetItems<HatData>(); }
    const std::vector<HatData*>& GetItems(bool isDefaultHats) const {
        return _cacheByDefaultFlag.GetResult(*this, isDefaultHats);
    }
    // What players can own.
    Engine::Json ExportData() const;

private:
    mutable Data::Caches::AllByKey<HatsDataCollection, HatData, bool> _cacheByDefaultFlag{
        [](const HatData& hat, const auto& add) {
            add(hat.isDefaultHat);
        }};
};

} // namespace Game
