#pragma once

#include "account/Rewards.h"
#include "content/look/RenderDisplayData.h"
#include "guide/PopupViewData.h"
#include "progression/schedule/Schedule.h"
#include "shop/products/ProductPlacement.h"

#include <memory>

namespace Game {

class AbstractTimer;
class PeriodicRewardTimer;
class SOAction;

class Kit;

namespace UI {

class AbstractPopupMessage;

// For a popup that shows rewards.
struct RewardPopupViewData : ParalaxPopupViewData {
    const std::vector<std::unique_ptr<Reward>>* rewards = nullptr;
    const Kit* kitToBuy = nullptr;
};

} // namespace UI

// A card that sells nothing itself: it shows rewards and leads to the place that gives them.
class DisplayOnlyProductPlacement : public ProductPlacement {
    REFLECTED(DisplayOnlyProductPlacement)

public:
    bool Enabled() const override;
    // As the place has where it leads.
    bool HasAlert() const override;

    const Reward::RewardDescription& RewardDescription() const { return _rewardDescription; }
    const std::string& BannerPriceLabelString() const { return _bannerPriceLabelString; }
    const Engine::Color& BannerBackImageColor() const { return _bannerBackImageColor; }
    SOAction* OnClickAction() const { return _onClickAction; }
    // Null for one that stays.
    AbstractTimer* Timer() const { return _timer; }

private:
    Reward::RewardDescription _rewardDescription;
    std::string _bannerPriceLabelString;
    Engine::Color _bannerBackImageColor;
    SOAction* _onClickAction = nullptr;
    AbstractTimer* _timer = nullptr;
    bool _disableIfListIsUseless = false;
};

// Comes with the player's first purchase for real money, while it is on.
class FirstPurchaseBonus : public ProductPlacement, public ISchedulable {
    REFLECTED(FirstPurchaseBonus)

public:
    bool Enabled() const override;
    Data::PPID FirstPurchaseBonusId() const { return ProductPlacementId(); }
    Engine::Json ExportData() const;

    UI::TextParams bonusValueCardDescriptionParams;
    Data::KitItemsListId itemsListId;
};

// The bonus that is on for the player, and until when.
class FirstPurchaseBonusInfo {
public:
    // None for who has already bought something, and while there is none.
    static std::optional<FirstPurchaseBonusInfo> Actualize();

    int EndTimeout() const; // seconds
    std::string GetRemainigTimeString() const;
    static std::string OfferDescription();
    // How much it brings; empty when that isn't money.
    std::string BonusValueString() const;

    FirstPurchaseBonus* firstPurchaseBonus = nullptr;

private:
    std::int32_t _endTimestamp = 0;
};

// Free, again and again. The account's latest snapshot names the next time.
class PeriodicReward : public ProductPlacement {
    REFLECTED(PeriodicReward)

public:
    // The last one as long as there is nothing to claim.
    int Priority() const override;
    bool HasAlert() const override;
    // Seconds until the next one; 0 for now.
    int TimeLeft() const;

private:
    PeriodicRewardTimer* _periodicRewardTimer = nullptr;
};

// Says that there is a new hero, until the player has him.
class HeroAnnouncement : public ProductPlacement {
    REFLECTED(HeroAnnouncement)

public:
    bool Enabled() const override { return ProductPlacement::Enabled() && ShouldShow(); }
    bool ShouldShow() const;
    const UI::RenderCharacterDisplayData& CharacterData() const { return _characterData; }

private:
    UI::RenderCharacterDisplayData _characterData;
};

// A popup that shows rewards and sells the kit with them, to who doesn't have it.
class RewardPopupData : public Data::AbstractData, public ISchedulable {
    REFLECTED(RewardPopupData)

public:
    Data::AbstractData* Init() override { return this; }
    bool ShowPopupMessage() const;
    Data::KitId KitToBuy() const { return _kitToBuy; }
    const UI::AbstractPopupMessage* PopupMessage() const { return _popupMessage; }
    const std::vector<std::unique_ptr<Reward>>& Rewards() const { return _rewards; }

private:
    std::vector<std::unique_ptr<Reward>> _rewards;
    Data::KitId _kitToBuy;
    UI::AbstractPopupMessage* _popupMessage = nullptr;
};

class RewardPopupDataCollection : public Data::DataCollection<RewardPopupDataCollection> {
    REFLECTED(RewardPopupDataCollection)
};

} // namespace Game
