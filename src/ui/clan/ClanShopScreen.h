#pragma once

#include "ui/clan/ClanShopCard.h"
#include "ui/framework/ListScreenTab.h"

namespace Game::UI {

// A page of the clan's shop.
class ClanKitsTab : public ListScreenTab {
    REFLECTED(ClanKitsTab)

public:
    void Enable(const EnableSate& state) override;
    void OnClanChanged() override;

protected:
    ClanKitsTab() = default;

    virtual std::vector<ClanShopCard> Cards() const = 0;
    std::vector<ScrollRecord> GetItemsData() override;

private:
    Engine::SceneObject* _shopIsEmptyGroup = nullptr;
};

// Upgrades of the clan.
class DefaultClanKitsTab : public ClanKitsTab {
    REFLECTED(DefaultClanKitsTab)

protected:
    std::vector<ClanShopCard> Cards() const override { return ClanShopCard::Upgrades(); }
};

// Looks for all members, others every day.
class DynamicClanKitsTab : public ClanKitsTab {
    REFLECTED(DynamicClanKitsTab)

protected:
    std::vector<ClanShopCard> Cards() const override;
};

// Rarer ones, while the schedule says so.
class EliteClanKitsTab : public ClanKitsTab {
    REFLECTED(EliteClanKitsTab)

protected:
    std::vector<ClanShopCard> Cards() const override;
};

// Where a clan spends what its missions brought.
class ClanShopScreen : public AbstractScreen {
    REFLECTED(ClanShopScreen)

public:
    static bool IsClanSaleTabActive();

    int DefaultTabIndex() const override;
    void BeforeEnable(EnableSate& state) override;
    void UpdateScreen() override;
    void OnDataChanged() override;
    bool CanBeReturnedTo() const override; // by who still has a clan

private:
    void UpdateToggles();

    Engine::SceneObject* _eliteShopToggle = nullptr;
    Engine::SceneObject* _clanSaleToggle = nullptr;
    Engine::UIText* _shopTimerLabel = nullptr;
    Engine::UIText* _eliteShopTimerLabel = nullptr;
    Engine::UIText* _clanSaleTimerLabel = nullptr;

    int _shownSecond = 0; // on the server's clock
};

} // namespace Game::UI
