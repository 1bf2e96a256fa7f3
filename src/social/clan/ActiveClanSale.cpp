#include "social/clan/ActiveClanSale.h"

#include "account/PlayerPrefs.h"
#include "account/ShopActions.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanSaleData.h"

namespace Game {

REFLECT(ActiveClanSaleState, Engine::ConfigAsset)
REFLECT(ActiveClanSaleTimer, AbstractTimer, FIELD(_timerDelay))
REFLECT(ClanSaleKit, AbstractKit)
REFLECT(UI::ClanSaleAlert, AbstractAlert)
REFLECT(ClanSaleAlertGenerator, AbstractAlertGenerator, FIELD(_activeClanSaleState))

namespace {

// The ends of the sales that the player knows of: of the last one that could be started, and of the last running one.
constexpr std::string_view scheduledEndKey = "clan_sale_endtime";
constexpr std::string_view activeEndKey = "active_clan_sale_endtime";

} // namespace

void ActiveClanSaleState::Init(std::optional<Meta::ClanSaleState> state) {
    _currentState = std::move(state);
    OnChanged.Raise();
}

const Meta::ClanSaleState::ClanSale& ActiveClanSaleState::Sale() const {
    static const Meta::ClanSaleState::ClanSale none;
    return _currentState && _currentState->activeClanSale ? *_currentState->activeClanSale : none;
}

int ActiveClanSaleState::TimeLeft() const {
    return Meta::ServerTime::GetRemainingSeconds(EndTime());
}

std::int32_t ActiveClanSaleTimer::GetCurrentTime() const {
    return Meta::ServerTime::UtcNowTimestamp() - _timerDelay;
}

void ActiveClanSaleTimer::OnInit() {
    const auto update = [this] {
        EndTime = ActiveClanSaleState::Instance().EndTime();
    };
    ActiveClanSaleState::Instance().OnChanged.Add(this, update);
    update();
}

bool ClanSaleKit::Enabled() const {
    const ClanSaleData* sale = ActiveClanSaleData();
    return AbstractKit::Enabled() && !Clan::Instance().IsEmpty() && sale && sale->ShopPreviewClanSaleKit() &&
           sale->ShopPreviewClanSaleKit()->ProductPlacementId() == ProductPlacementId();
}

void ClanSaleKit::Buy(const PurchaseOrder& order) const {
    order.account.BuyClanSaleKit(*this, order);
}

const ClanSaleData* ClanSaleKit::ActiveClanSaleData() const {
    const ActiveClanSaleState& state = ActiveClanSaleState::Instance();
    return state.IsActive() ? ClanSaleDataCollection::Instance().GetItem(state.ActiveSaleId()) : nullptr;
}

void UI::ClanSaleAlert::Deactivate() const {
    const ActiveClanSaleState& state = ActiveClanSaleState::Instance();
    if (!state.IsActive())
        PlayerPrefs::SetInt(scheduledEndKey, ScheduleConfig::Instance().GetCurrentData<ClanSaleData>().second, false);
    PlayerPrefs::SetInt(activeEndKey, state.EndTime());
}

void ClanSaleAlertGenerator::OnInit() {
    ActiveClanSaleState::Instance().OnChanged.Add(this, [] { ForceGenerateAlerts(); });
    Clan::Instance().onChanged.Add(this, [] { ForceGenerateAlerts(); });
}

void ClanSaleAlertGenerator::GenerateAlerts() {
    if (Clan::Instance().IsEmpty())
        return;
    const ActiveClanSaleState& state = ActiveClanSaleState::Instance();
    const auto [scheduled, end] = ScheduleConfig::Instance().GetCurrentData<ClanSaleData>();
    const bool isNews = state.IsActive() ? PlayerPrefs::GetInt(activeEndKey) != state.EndTime()
                                         : scheduled && PlayerPrefs::GetInt(scheduledEndKey) != end &&
                                               Meta::ServerTime::UtcNowTimestamp() < end;
    if (isNews)
        UI::AlertManager::Generators().AddAlert<UI::ClanSaleAlert>();
}

} // namespace Game
