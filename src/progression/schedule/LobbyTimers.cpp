/*
 * Keeps the end times of the lobby's countdowns in step with the account and the schedule. Each
 * kind subscribes in OnInit() to the source of its end time and reads it once right away; later
 * changes arrive through the subscription. The handlers only set times, while readiness and its
 * event follow in the next Update().
 */
#include "progression/schedule/LobbyTimers.h"

#include "account/Account.h"
#include "core/util/MathUtils.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"
#include "progression/competitions/CompetitionData.h"
#include "progression/passes/RewardPassData.h"
#include "progression/schedule/ScheduleManager.h"
#include "shop/VipShopData.h"
#include "shop/products/RewardSquareData.h"

namespace Game {

REFLECT(AccountTimer, AbstractTimer)
REFLECT(RandomAdsTimer, AccountTimer)
REFLECT(HeroShardsAdsTimer, AccountTimer)
REFLECT(PeriodicRewardTimer, AccountTimer)
REFLECT(ZombieModeFreePassTimer, AccountTimer)
REFLECT(ActiveEventCompetitionTimer, AbstractTimer, FIELD(_participantType), FIELD(_timerDelay))
REFLECT(CurrentShedulableAbstractDataTimer, AbstractTimer)
REFLECT(CurrentRewardPassTimer, CurrentShedulableAbstractDataTimer)
REFLECT(CurrentRewardSquareTimer, CurrentShedulableAbstractDataTimer)
REFLECT(CurrentVipShopTimer, CurrentShedulableAbstractDataTimer)

namespace {

// The last of several; 0 when none is on.
template <class T>
std::int32_t EndOfCompetition(Meta::ParticipantType participants) {
    constexpr std::int32_t ignored = Schedule::EntryFilter::DateRange | Schedule::EntryFilter::MinRating;
    std::int32_t end = 0;
    // The static_cast below relies on GetCurrentEntries<T>() yielding only entries whose
    // schedulable is a T.
    for (const Schedule::Entry* entry : ScheduleConfig::Instance().GetCurrentEntries<T>(ignored))
        if (static_cast<const T*>(entry->Schedulable())->participantType == participants)
            end = entry->EndTimestamp();
    return end;
}

} // namespace

void AccountTimer::OnInit() {
    const auto update = [this] {
        EndTime = Utils::MathUtils::Whole<std::int32_t>(NextTime());
    };
    Account::OnChanged().Add(this, update);
    update();
}

double RandomAdsTimer::NextTime() const {
    return Account::Instance().NextRandomAdsKitRewardTime();
}

double HeroShardsAdsTimer::NextTime() const {
    return Account::Instance().NextHeroShardsAdsTime();
}

double PeriodicRewardTimer::NextTime() const {
    return Account::Instance().NextPeriodicRewardTime();
}

double ZombieModeFreePassTimer::NextTime() const {
    return Account::Instance().NextZombieModeFreePassTime();
}

std::int32_t ActiveEventCompetitionTimer::GetCurrentTime() const {
    // The delay puts the clock back, so readiness comes later: with an end of 1000 and a delay of
    // 60, TimeLeft reaches 0 at server time 1060.
    return Meta::ServerTime::UtcNowTimestamp() - _timerDelay;
}

void ActiveEventCompetitionTimer::OnInit() {
    ScheduleConfig::Instance().OnChanged.Add(this, &ActiveEventCompetitionTimer::Actualize);
    Actualize();
}

void ActiveEventCompetitionTimer::Actualize() {
    // Clan competitions have a data class of their own; every other participant type is looked up
    // among the LeaderboardCompetitionData entries.
    const std::int32_t end = _participantType == Meta::ParticipantType::Clan
                                 ? EndOfCompetition<ClanLeaderboardCompetitionData>(_participantType)
                                 : EndOfCompetition<LeaderboardCompetitionData>(_participantType);
    // 0 means that no competition was found. Keeping the former end lets the delayed countdown run
    // out even after the entry has gone.
    if (end != 0)
        EndTime = end;
}

std::int32_t CurrentShedulableAbstractDataTimer::GetCurrentTime() const {
    return Meta::ServerTime::UtcNowTimestamp();
}

template <class T>
void CurrentShedulableAbstractDataTimer::Follow() {
    const auto update = [this](const Schedule::Entry* entry) {
        // Without an entry the end is 0, so TimeLeft falls far below 1 and the next Update() makes
        // the timer ready.
        EndTime = entry ? entry->EndTimestamp() : 0;
        TimeLeft = EndTime - GetCurrentTime(); // whoever hears of the change next may ask for it
    };
    auto& entries = Managers::ScheduleManager::Instance()->GetManager<T>();
    entries.OnEntryUpdate.Add(this, update);
    update(entries.CurrentEntry());
}

void CurrentRewardPassTimer::OnInit() {
    Follow<RewardPassData>();
}

void CurrentRewardSquareTimer::OnInit() {
    Follow<RewardSquareData>();
}

void CurrentVipShopTimer::OnInit() {
    Follow<VipShopData>();
}

} // namespace Game
