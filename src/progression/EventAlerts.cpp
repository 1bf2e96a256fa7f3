/*
 * Decides what news the player has by testing the account, the schedule and stored preferences,
 * and adds an alert to the shared AlertManager for what it finds. Generators that belong to an
 * event pass one gate first, which demands an authenticated connection and that their event is the
 * current one; the others make their own checks. Where an alert defines Deactivate here, it
 * changes the same state that its generator reads, so the two must be kept in step.
 */
#include "progression/EventAlerts.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "meta/ServerConnection.h"
#include "progression/EventData.h"
#include "progression/passes/PassInfo.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/AbstractTimer.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/products/RewardSquareData.h"

#include <algorithm>

namespace Game {

using UI::AlertManager;

REFLECT(UI::EventScreenQuestsAlert, UI::AbstractAlert)
REFLECT(UI::EasterRewardAlert, UI::EventBannerAlert)
REFLECT(UI::RewardPassAlert, UI::AbstractAlert)
REFLECT(UI::RewardSquareAlert, UI::AbstractAlert)
REFLECT(UI::RewardSquareSpecialAlert, UI::AbstractAlert)
REFLECT(UI::PeriodicRewardAlert, UI::AbstractAlert)
REFLECT(UI::ZombieModePassesAlert, UI::AbstractAlert)
REFLECT(UI::SupportAlert, UI::AbstractAlert)
REFLECT(AbstractEventAlertGenerator, AbstractAlertGenerator, FIELD(_eventData))
REFLECT(UI::CurrencySpentRewardEventAlertGenerator, AbstractEventAlertGenerator)
REFLECT(EventScreenQuestsAlertGenerator, AbstractEventAlertGenerator, FIELD(_questPools))
REFLECT(EasterEventAlertGenerator, AbstractEventAlertGenerator)
REFLECT(DanceBattleAlertGenerator, AbstractEventAlertGenerator)
REFLECT(RewardPassAlertGenerator, AbstractEventAlertGenerator, FIELD(_rewardPassId))
REFLECT(RewardSquareAlertGenerator, AbstractAlertGenerator)
REFLECT(RewardSquareSpecialAlertGenerator, AbstractAlertGenerator)
REFLECT(PeriodicRewardAlertGenerator, AbstractAlertGenerator, FIELD(_periodicRewardTimer, Engine::NoPatch))
REFLECT(ZombieModePassesAlertGenerator, AbstractAlertGenerator, FIELD(_zombieModeFreePassTimer, Engine::NoPatch))
REFLECT(SupportAlertGenerator, AbstractAlertGenerator)
REFLECT(ChatAlertGenerator, AbstractAlertGenerator)

namespace {

constexpr std::string_view NUMBER_OF_TICKETS = "NUMBER_OF_TICKETS";

// A pool without data counts as having nothing ready.
bool HasReadyQuest(Data::QuestsPoolId id) {
    const QuestsPoolData* pool = QuestsPoolIdExtensions::GetData(id);
    return pool && std::ranges::any_of(pool->Quests(), [](const QuestData& quest) {
               return Account::Instance().IsReadyQuest(quest.id);
           });
}

// While the mode is off the count is 0. A generation in that time lowers the stored number to 0,
// so passes still held show as new when the mode returns.
int ActualPassesOfTickets() {
    return ZombieModeConfig::IsActive() ? Account::Instance().ZombieModePassesCount() : 0;
}

} // namespace

// The gate for event generators. Derived classes override GenerateEventAlerts instead, and may use
// _eventData there without a null test.
void AbstractEventAlertGenerator::GenerateAlerts() {
    const Meta::ServerConnection* connection = Meta::ServerConnection::Current();
    if (!connection || !connection->IsAuthed())
        return;
    if (!_eventData)
        Engine::Log::Error("Can't generate alerts. Event is null. {0}", *this);
    else if (IsEventOn())
        GenerateEventAlerts();
}

bool AbstractEventAlertGenerator::IsEventOn() const {
    // Compares addresses, so another event that is on at the same time does not pass unless the
    // schedule gives it as the current one.
    return _eventData == ScheduleConfig::Instance().GetCurrentInstance<EventData>();
}

void UI::CurrencySpentRewardEventAlertGenerator::GenerateEventAlerts() {
    if (Account::Instance().GetEvent(Data::EventId(_eventData->id)).HasCurrencyBonusToClaim())
        AlertManager::Generators().AddAlert<CurrencySpentRewardEventAlert>();
}

void EventScreenQuestsAlertGenerator::GenerateEventAlerts() {
    const int day = Account::Instance().GetEvent(_eventData->EventId()).day;
    // Each pool gets an alert of its own that carries its id. A finished quest in a pool that is
    // closed on this day raises none.
    for (const Data::QuestsPoolId pool : _questPools)
        if (_eventData->IsQuestsPoolAvailableOnDay(pool, day) && HasReadyQuest(pool))
            AlertManager::Generators().AddAlert<UI::EventScreenQuestsAlert>(pool);
}

bool EasterEventAlertGenerator::HasReward() const {
    constexpr std::size_t withoutReward = 1; // the pool that only counts
    const std::vector<Data::QuestsPoolId> pools = _eventData->QuestsPoolIds();
    // The pool to leave out is known only by its place: of three pools the first and third are
    // tested. Reordering the event's pools in content changes which one is skipped.
    for (std::size_t i = 0; i < pools.size(); ++i)
        if (i != withoutReward && HasReadyQuest(pools[i]))
            return true;
    return Account::Instance().GetEvent(_eventData->EventId()).HasCurrencyBonusToClaim();
}

void EasterEventAlertGenerator::GenerateEventAlerts() {
    if (HasReward())
        AlertManager::Generators().AddAlert<UI::EasterRewardAlert>(_eventData->EventId());
}

bool DanceBattleAlertGenerator::HasReadyBannerRewards() const {
    const auto* dance = dynamic_cast<const GameplayEventDanceFloorData*>(
        GameplayEventIdExtensions::GetData(_eventData->GameplayEventId()));
    // A gameplay event of another type makes the cast null, which ends the loop before its first
    // step and gives false.
    for (std::size_t day = 0; dance && day < dance->Days().size(); ++day)
        if (dance->HasReadyToClaimRewardsInDay(day))
            return true;
    return false;
}

void DanceBattleAlertGenerator::GenerateEventAlerts() {
    if (HasReadyBannerRewards())
        AlertManager::Generators().AddAlert<UI::DanceBattleRewardsAlert>(_eventData->EventId());
}

void RewardPassAlertGenerator::GenerateEventAlerts() {
    const RewardPassInfo* pass = Account::Instance().GetRewardPassInfo(_rewardPassId);
    if (pass && pass->HasReadyToClaimRewards())
        AlertManager::Generators().AddAlert<UI::RewardPassAlert>();
}

bool RewardSquareAlertGenerator::HasAlert() {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    // An invalid square has no progress to look up, and a null progress means no alert.
    const auto* progress =
        square.IsValid() ? Account::Instance().GetRewardSquare(square.RewardSquareDataId()) : nullptr;
    // A cell counts when it is unclaimed, free now and all that it depends on is claimed. If it
    // needs cells 1 and 2 and only 1 is claimed, it does not count; a cell without dependencies
    // passes that last test at once.
    return progress && std::ranges::any_of(square.RewardCells(), [&](const RewardSquareData::RewardSquareCell& cell) {
               return !progress->IsClaimed(cell.Id()) && cell.ActualPrice().IsFree() &&
                      std::ranges::all_of(cell.dependencyIds, [&](int id) { return progress->IsClaimed(id); });
           });
}

void RewardSquareAlertGenerator::GenerateAlerts() {
    if (HasAlert())
        AlertManager::Generators().AddAlert<UI::RewardSquareAlert>();
}

void RewardSquareSpecialAlertGenerator::GenerateAlerts() {
    const RewardSquareData& square = RewardSquareData::CurrentInstance();
    if (!square.IsValid() || !square.IsPassed())
        return;
    const Data::RewardPassDataId passId = square.RewardPassDataId();
    // The pass id is part of the key, so each pass gets a first alert of its own.
    const std::string key = Engine::Format("PREFS_REWARD_SQUARE_SPECIAL_{0}_FIRST_ALERT_SHOWN", passId.Value());
    const RewardPassInfo* pass = Account::Instance().GetRewardPassInfo(passId);
    // Until the alert has been seen once it shows regardless of rewards; after that only while the
    // pass has some to claim.
    if (!PlayerPrefs::HasKey(key) || (pass && pass->HasReadyToClaimRewards()))
        AlertManager::Generators().AddAlert<UI::RewardSquareSpecialAlert>(key);
}

// Only the key's presence is tested, so the stored 0 is enough to mark the alert as seen.
void UI::RewardSquareSpecialAlert::Deactivate() const {
    if (!PlayerPrefs::HasKey(prefsKey))
        PlayerPrefs::SetInt(prefsKey, 0);
}

void PeriodicRewardAlertGenerator::OnInit() {
    Follow(_periodicRewardTimer);
}

void PeriodicRewardAlertGenerator::GenerateAlerts() {
    if (_periodicRewardTimer && _periodicRewardTimer->IsReady)
        AlertManager::Generators().AddAlert<UI::PeriodicRewardAlert>();
}

void ZombieModePassesAlertGenerator::OnInit() {
    Follow(_zombieModeFreePassTimer);
}

void ZombieModePassesAlertGenerator::SaveActualNumberOfPasses() {
    PlayerPrefs::SetInt(NUMBER_OF_TICKETS, ActualPassesOfTickets());
}

// Compares with the number stored last. From 2 to 3 it alerts and leaves the 2 in place, so the
// alert comes back until it is deactivated. From 3 to 1 it stores the 1 silently; otherwise a
// later gain to 2 would go unnoticed.
void ZombieModePassesAlertGenerator::GenerateAlerts() {
    const int last = PlayerPrefs::GetInt(NUMBER_OF_TICKETS);
    if (last < ActualPassesOfTickets())
        AlertManager::Generators().AddAlert<UI::ZombieModePassesAlert>();
    else if (last > ActualPassesOfTickets())
        SaveActualNumberOfPasses();
}

// Storing the present count makes the generator's comparison equal, which keeps it quiet until
// another pass is gained.
void UI::ZombieModePassesAlert::Deactivate() const {
    ZombieModePassesAlertGenerator::SaveActualNumberOfPasses();
}

void SupportAlertGenerator::GenerateAlerts() {
    if (AlertGenerationConfig::Instance().CanShowSupportAlert)
        AlertManager::Generators().AddAlert<UI::SupportAlert>();
}

// Without this the next generation would add the alert again. A new ticket response sets the flag
// once more.
void UI::SupportAlert::Deactivate() const {
    AlertGenerationConfig::Instance().CanShowSupportAlert = false;
}

} // namespace Game
