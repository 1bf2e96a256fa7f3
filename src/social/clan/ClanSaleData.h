#pragma once

#include "account/Rewards.h"
#include "content/look/AnnouncementParagraph.h"
#include "progression/schedule/Schedule.h"
#include "shop/products/ProductPlacement.h"

namespace Game {

class ClanSaleKit;

namespace UI {
class AbstractPopupMessage;
}

// A sale that a clan can start. Each member may buy one of its kits, and the more members do, the better the kits get.
// How the running sale goes is known to ActiveClanSaleState.
class ClanSaleData : public Data::AbstractData, public ISchedulable {
    REFLECTED(ClanSaleData)

public:
    struct Milestone {
        REFLECTED_RECORD(Milestone)

        int id = 0;
        std::string name;
        int threshold = 0; // as many members must have bought
    };
    // What a milestone makes of one kit.
    struct MilestoneSettings {
        REFLECTED_RECORD(MilestoneSettings)

        int id = 0;                               // the milestone's
        std::string bonusString, fullDescription; // keys
        FixedReward reward;
    };
    struct Sale {
        REFLECTED_RECORD(Sale)

        // Null for an unknown milestone.
        const MilestoneSettings* GetMilestoneSettings(int milestoneId) const;

        Data::PPID clanSaleKitId;
        std::vector<MilestoneSettings> milestoneSettings;
        std::string defaultBonusString, defaultMilestoneFullDescription; // keys
    };
    // The last thing that was reached, and what comes next; null where there is none.
    template <class T>
    struct Reach {
        const T* reached = nullptr;
        const T* next = nullptr;
    };

    Data::ClanSaleId ClanSaleId() const { return Data::ClanSaleId(id); }
    int Duration() const { return _duration; } // seconds
    const std::vector<Milestone>& Milestones() const { return _milestones; }
    const std::string& DefaultMilestoneName() const { return _defaultMilestoneName; }
    const std::vector<Sale>& Sales() const { return _sales; }
    const FixedReward& GiftReward() const { return _giftReward; }
    const UI::TextParams& GiftRewardDescriptionParams() const { return _giftRewardDescriptionParams; }
    const std::string& TitleKey() const { return _titleKey; }
    const Engine::Color& SaleColor() const { return _saleColor; }
    const Engine::AssetReference& SaleImageReference() const { return _saleImageReference; }
    const Engine::AssetReference& PopupBackgroundReference() const { return _popupBackgroundReference; }
    const Engine::AssetReference& SaleViewActiveBackgroundReference() const {
        return _saleViewActiveBackgroundReference;
    }
    const Engine::AssetReference& SaleViewInActiveBackgroundReference() const {
        return _saleViewInActiveBackgroundReference;
    }
    const std::string& SaleSelectionDescriptionKey() const { return _saleSelectionDescriptionKey; }
    UI::AbstractPopupMessage* PopupMessageTemplate() const { return _popupMessageTemplate; }
    const std::vector<UI::AnnouncementParagraph>& Paragraphs() const { return _paragraphs; }
    ClanSaleKit* ShopPreviewClanSaleKit() const { return _shopPreviewClanSaleKit; }
    const std::string& ShopCardDescriptionKey() const { return _shopCardDescriptionKey; }
    const SaleIndicatorSettings& ShopPreviewSaleIndicatorSettings() const { return _shopPreviewSaleIndicatorSettings; }

    // With the clan's tag before it.
    std::string FullTitle() const;
    std::string LocalizedFullDescription() const;
    // More of them change nothing.
    int MaxParticipantsCount() const;
    // This sale is on in the player's clan.
    bool IsActive() const;
    int SalesLeft() const;
    // Whether the player may take part once more.
    bool CanPurchase() const;
    // Null for a kit that isn't on sale.
    const Sale* GetSale(Data::PPID kitId) const;
    Reach<Milestone> GetMilestones(int participants) const;
    // What the running sale makes of a kit.
    Reach<MilestoneSettings> GetMilestoneSettings(Data::PPID kitId) const;

private:
    int _maxSalesCount = 0; // of the clan, and of the player
    int _maxSaleParticipationCount = 0;
    int _duration = 0;
    std::vector<Milestone> _milestones;
    std::string _defaultMilestoneName; // while none is reached
    std::vector<Sale> _sales;
    FixedReward _giftReward; // for every member
    UI::TextParams _giftRewardDescriptionParams;
    std::string _titleKey;
    Engine::Color _clanTagColor;
    Engine::Color _saleColor;
    Engine::AssetReference _saleImageReference;
    Engine::AssetReference _popupBackgroundReference;
    Engine::AssetReference _saleViewActiveBackgroundReference;
    Engine::AssetReference _saleViewInActiveBackgroundReference;
    std::string _saleDescriptionKey;
    std::string _milestoneDescriptionKey;
    std::string _saleSelectionDescriptionKey;
    UI::AbstractPopupMessage* _popupMessageTemplate = nullptr;
    std::vector<UI::AnnouncementParagraph> _paragraphs;
    ClanSaleKit* _shopPreviewClanSaleKit = nullptr;
    std::string _shopCardDescriptionKey;
    SaleIndicatorSettings _shopPreviewSaleIndicatorSettings;

    // Only the server uses these.
    int _requestNotificationThreshold = 0;
    Data::PushDataId saleCreatedPushId, milestoneCompletedPushId, participantMilestoneCompletedPushId;
};

class ClanSaleDataCollection : public Data::DataCollection<ClanSaleDataCollection> {
    REFLECTED(ClanSaleDataCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<ClanSaleData*>& GetItems() const { return GetItems<ClanSaleData>(); }
    ClanSaleData* GetItem(Data::ClanSaleId id) const {
        return AbstractDataCollection::GetItem<ClanSaleData>(id.Value());
    }
};

} // namespace Game
