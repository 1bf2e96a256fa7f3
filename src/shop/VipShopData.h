#pragma once

#include "config/model/AbstractDataCollection.h"
#include "engine/assets/AssetReference.h"
#include "meta/Currency.h"
#include "progression/schedule/Schedule.h"
#include "shop/VipShopTree.h"

namespace Game {

class VipRewardsData;

namespace UI {
class CurrencyBonusViewData;
}

// How a VIP shop and its currency look.
class VipShopVisualData : public Engine::ConfigAsset {
    REFLECTED(VipShopVisualData)

public:
    Engine::AssetReferenceAtlasedSprite currencyImageSmallRef;
    Engine::AssetReferenceAtlasedSprite currencyImageBigRef;
    std::string currencySign;
    std::string remainedVipCovertedCurrencySign; // of what is given for what is left over
    std::string titleLocalizationKey;
    std::string currencyLocalizationKey;
    std::string notEnoughCurrencyLocalizationKey;
    std::vector<int> priceValues; // the labels of the price strip
};

// A shop for a time, with a currency of its own, which the player gets for what he spends elsewhere.
class VipShopData : public Data::AbstractData, public ISchedulable {
    REFLECTED(VipShopData)

public:
    class CurrencyConversion {
    public:
        REFLECTED_RECORD(CurrencyConversion)

        Meta::Currency Type() const { return _type; }
        double Value() const { return _value; } // for one of VIP currency
        int RewardLimit() const { return _rewardLimit; }
        Engine::Json ExportData() const;

    private:
        Meta::Currency _type = Meta::Currency::None;
        double _value = 0;
        int _rewardLimit = 0; // for the server alone
    };

    // The one that is on; an invalid one when there is none.
    static VipShopData& CurrentInstance();
    static int CurrentEndTimestamp();

    Data::AbstractData* Init() override { return this; }
    Data::VipShopId VipShopId() const { return Data::VipShopId(id); }
    bool IsValid() const { return id != 0; }
    // The player spent enough elsewhere for more of its currency.
    bool HasCurrencyToClaim() const;
    // Something waits there that costs nothing: such currency, or a reward of the tree.
    bool HasGift() const;
    // -1 while it isn't on.
    int GetCurrentEndTimestamp() const { return &CurrentInstance() == this ? CurrentEndTimestamp() : -1; }

    // The screen has the texts for refusals.
    struct ErrorResponseText; // in VipCurrencyRefusals.h
    void ClaimVipCurrencyReward(const std::vector<ErrorResponseText>& errorTexts,
                                const Engine::Action<>& onSuccess = {}) const;
    static void ShowNotEnoughCurrencyDialog();

    const VipShopVisualData* VisualData() const { return _visualData; }
    const std::string& NameLocalizationKey() const { return _nameLocalizationKey; }
    const Game::VipShopTree& VipShopTree() const { return _vipShopTree; }
    const Game::VipRewardsData* VipRewardsData() const { return _vipRewardsData; }
    const UI::CurrencyBonusViewData* CurrencyBonusViewData() const { return _currencyBonusViewData; }
    const CurrencyConversion& SpendingCurrencyToVipConversion() const { return _spendingCurrencyToVipConversion; }
    Engine::Json ExportData() const;

private:
    VipShopVisualData* _visualData = nullptr;
    std::string _nameLocalizationKey;
    Game::VipShopTree _vipShopTree;
    Game::VipRewardsData* _vipRewardsData = nullptr;
    UI::CurrencyBonusViewData* _currencyBonusViewData = nullptr;
    CurrencyConversion _spendingCurrencyToVipConversion;
    CurrencyConversion _earningRewardCurrencyFromRemainedVipCurrency; // for the server alone
};

class VipShopDataCollection : public Data::DataCollection<VipShopDataCollection> {
    REFLECTED(VipShopDataCollection)
};

} // namespace Game
