/*
 * Fills the pages of the clan shop with cards and keeps its toggles and countdowns in step with
 * the server's clock. A tab builds its cards anew when its list is asked for, and shows a group of
 * its own when there are none. The screen decides by the schedule and a running sale which toggles
 * are there, and rewrites its timers when the second changes. _shownSecond ties the two together:
 * UpdateToggles resets it, so the next UpdateScreen makes its full pass at once.
 */
#include "ui/clan/ClanShopScreen.h"

#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/util/MathUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "meta/ServerTime.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanSaleData.h"
#include "ui/clan/ClanSaleTab.h"
#include "ui/framework/UIManager.h"

#include <algorithm>

namespace Game::UI {

REFLECT(ClanKitsTab, ListScreenTab, FIELD(_shopIsEmptyGroup))
REFLECT(DefaultClanKitsTab, ClanKitsTab)
REFLECT(DynamicClanKitsTab, ClanKitsTab)
REFLECT(EliteClanKitsTab, ClanKitsTab)
REFLECT(ClanShopScreen, AbstractScreen, FIELD(_eliteShopToggle), FIELD(_clanSaleToggle), FIELD(_shopTimerLabel),
        FIELD(_eliteShopTimerLabel), FIELD(_clanSaleTimerLabel))

namespace {

// The cheapest first. Without those that are shown by nothing but the clan's tag, and those whose thing there no longer
// is.
void Add(std::vector<ClanShopCard>& cards, const ClanShopItemData* item, bool isEliteItem) {
    if (!item || !item->Thing() || Clan::Instance().HasItem(item->GetNormalizedId(), item->type, item->weaponClass))
        return;
    ClanShopCard card = ClanShopCard::Of(*item, isEliteItem);
    // A card goes behind those of equal price, so equals keep the order in which they came: with
    // 100 and 300 there, another 100 lands between them.
    const auto place = std::ranges::upper_bound(cards, card.price, {}, &ClanShopCard::price);
    cards.insert(place, std::move(card));
}

} // namespace

void ClanKitsTab::Enable(const EnableSate& state) {
    HandleDataChanged();
}

void ClanKitsTab::OnClanChanged() {
    // AbstractScreen::HandleClanChanged tells hidden tabs too. They can skip it, since Enable
    // makes the same call when they open.
    if (Enabled())
        HandleDataChanged();
}

std::vector<ScrollRecord> ClanKitsTab::GetItemsData() {
    std::vector<ClanShopCard> cards;
    // Without a clan Cards isn't asked at all, so the list is empty and the group below is shown.
    if (!Clan::Instance().IsEmpty())
        cards = Cards();
    _shopIsEmptyGroup->SetActive(cards.empty());
    return ScrollRecord::ListOf(cards);
}

std::vector<ClanShopCard> DynamicClanKitsTab::Cards() const {
    std::vector<ClanShopCard> cards;
    for (const ClanShopItemData* item : Clan::Instance().GetClanShopItems())
        Add(cards, item, false);
    return cards;
}

std::vector<ClanShopCard> EliteClanKitsTab::Cards() const {
    std::vector<ClanShopCard> cards;
    if (const EliteClanShop* shop = EliteClanShop::CurrentInstance(); shop && shop->IsValid())
        for (const ClanShopItemData* item : shop->ClanShopItems())
            Add(cards, item, true);
    return cards;
}

bool ClanShopScreen::IsClanSaleTabActive() {
    // A sale that is running keeps the tab even when the schedule no longer has its entry.
    return ScheduleConfig::Instance().IsActive<ClanSaleData>() || ActiveClanSaleState::Instance().IsActive();
}

int ClanShopScreen::DefaultTabIndex() const {
    return IsClanSaleTabActive() ? GetTabIndex<ClanSaleTab>() : GetTabIndex<DefaultClanKitsTab>();
}

void ClanShopScreen::BeforeEnable(EnableSate& state) {
    UpdateToggles();
}

void ClanShopScreen::OnDataChanged() {
    UpdateToggles();
}

bool ClanShopScreen::CanBeReturnedTo() const {
    return !Clan::Instance().IsEmpty();
}

void ClanShopScreen::UpdateToggles() {
    _eliteShopToggle->SetActive(ScheduleConfig::Instance().IsActive<EliteClanShop>());
    _clanSaleToggle->SetActive(IsClanSaleTabActive());
    _shownSecond = 0;
}

void ClanShopScreen::UpdateScreen() {
    if (Clan::Instance().IsEmpty() && !UIManager::Instance()->IsBusy()) // he was excluded, perhaps while elsewhere
        return UIManager::Instance()->ActivateHomeScreen();
    const int now = Meta::ServerTime::UtcNowTimestamp();
    // The exchange comes second, so a hidden screen leaves _shownSecond as it is. While shown, the
    // rest runs only when the second differs from the last one.
    if (!IsEnabled() || std::exchange(_shownSecond, now) == now)
        return;
    const auto show = [](Engine::UIText& label, std::int32_t seconds) {
        label.SetText(Utils::TimeFormatter::Format(std::max(seconds, 0)));
    };
    const double untilNewItems = Clan::Instance().ShopExpirationTime() - Engine::Time::UtcNow();
    show(*_shopTimerLabel, Utils::MathUtils::Whole<std::int32_t>(untilNewItems));
    // Called again with each new second until the clan has a later expiration time.
    if (untilNewItems <= 0)
        Clan::Instance().GetMyClan(false);
    show(*_eliteShopTimerLabel, Meta::ServerTime::GetRemainingSeconds(EliteClanShop::CurrentEndTimestamp()));
    const ActiveClanSaleState& sale = ActiveClanSaleState::Instance();
    if (sale.IsActive())
        show(*_clanSaleTimerLabel, sale.TimeLeft());
    else {
        const auto* next = ScheduleConfig::Instance().GetCurrentInstance<ClanSaleData>();
        _clanSaleTimerLabel->SetText(
            TextsManager::GetText(next && next->SalesLeft() > 0 ? "clan_sale_can_start" : "clan_sale_not_running"));
    }
    // Whoever looks at a page that has ended sees the first one.
    const bool isGone = (!_clanSaleToggle->IsActiveSelf() && CurrentTabIndex() == GetTabIndex<ClanSaleTab>()) ||
                        (!_eliteShopToggle->IsActiveSelf() && CurrentTabIndex() == GetTabIndex<EliteClanKitsTab>());
    // isGone was worked out with the toggles as they were, so a sale that has just ended only
    // loses its toggle here. The next call finds that toggle hidden and leaves the page.
    if (_clanSaleToggle->IsActiveSelf() != IsClanSaleTabActive()) {
        UpdateToggles();
        Clan::Instance().GetClanSaleState();
    } else if (isGone)
        ToggleTab(GetTabIndex<DefaultClanKitsTab>());
}

} // namespace Game::UI
