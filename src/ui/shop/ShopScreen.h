#pragma once

#include "content/ShopTab.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ListScreenTab.h"

#include <optional>

namespace Engine {
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {
class ActiveClanSaleTimer;
class EventShopData;
class ProductPlacement;
} // namespace Game

namespace Game::UI {

class CustomCanvasGroup;
class CustomText;
class ShopScrollItemView;
class SpecialEventShopView;

// One page of the shop: the cards of what it sells. Those that are sold in quantities open beside their card.
class ShopScreenTab : public ListScreenTab {
    REFLECTED(ShopScreenTab)

public:
    ShopTab TabId() const { return _type; }
    // An event's tab only while there is something in it.
    bool CanShow() const;
    // The way there is seen: also to an event that has nothing left for the player, but something to say.
    bool IsOffered() const;
    // When it ends, in seconds; 0 for tabs that stay.
    int TimeLeft() const;
    // Something waits there, which the dot of the way to the shop tells.
    static bool HasNews(ShopTab tab);
    void UpdateAlert() const;
    // Those of a product that is sold in quantities.
    void OpenChoices(int product, int choice);

    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateTab() override;
    void OnDataChanged() override;
    // The product that the player was sent to opens as an offer, or else one that is meant for him.
    void OnScreenEnable() override;

protected:
    std::vector<ScrollRecord> GetItemsData() override;
    std::vector<ScrollRecord> GetActiveItemData(const ScrollRecord& itemData) override;
    int GetActiveItemDataIndexByOldData(const ScrollRecord& oldItemData) override;
    void OnItemClick(int dataIndex) override;

private:
    static ProductPlacement& ProductOf(const ScrollRecord& card);
    void Remember(int dataIndex); // so a return finds it
    // A column before the cards: what comes with the first purchase, or what an event's shop is about.
    void UpdateSpecialView();
    bool ShowFirstPurchaseBonus();
    bool ShowEventView();

    ShopTab _type = ShopTab::None;
    CustomCanvasGroup* _alertCanvasGroup = nullptr; // on its toggle
    Engine::RectTransform* _scrollItemsViewRoot = nullptr;
    Engine::RectTransform* _specialViewRoot = nullptr; // a column before the cards
    ShopScrollItemView* _specialView = nullptr;

    SpecialEventShopView* _eventView = nullptr; // of this shop
    const EventShopData* _shownEventShop = nullptr;

    const ProductPlacement* _recommendation = nullptr;
    int _usedIndex = -1; // of the card that was pressed last
    bool _beginsWithCards = false;
};

// Where everything is sold.
class ShopScreen : public AbstractScreen {
    REFLECTED(ShopScreen)

public:
    // The way to an event's tab.
    struct EventToggle {
        REFLECTED_RECORD(EventToggle)

        ShopScreenTab* tab = nullptr;
        Engine::SceneObject* toggle = nullptr;
        Engine::UIText* timerLabel = nullptr;
    };

    // The first tab of that type; -1 without one.
    int IndexOf(ShopTab tab) const;
    // An event's shop comes first.
    int DefaultTabIndex() const override;
    // Who came from the zombies' lobby goes back there to play.
    bool ShowPlayButton() const override;
    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void Enable(const EnableSate& state) override;
    void Disable() override { friendToGift.clear(); }
    void UpdateScreen() override;
    void OnDataChanged() override;
    void OnClanChanged() override { HandleDataChanged(); }
    // While it is open: the player is sent there. The data id names a product, the choice one of its quantities; -1 for
    // none.
    void ChangeTab(int tabIndex, int dataId, int choice);

    bool SkipOffer = false;   // the next time that it opens
    bool isForMoney = false;  // the player is sent to its next page for some, and begins with what brings it
    std::string friendToGift; // his id, when the player comes from that friend for a gift

private:
    void UpdateEventToggles();

    std::vector<EventToggle> _eventToggles;
    CustomText* _eventKitsLabel = nullptr;
    ActiveClanSaleTimer* _clanSaleTimer = nullptr; // a sale begins and ends while the player looks

    int _shownSecond = 0;      // on the server's clock
    bool _isStoreOpen = false; // the platform's: it tells its prices some time after the start
};

} // namespace Game::UI
