/*
 * Works out what the account's records can tell about themselves: time left, bonuses earned, what
 * is bought or claimed. The records hold plain data, so limits such as a bonus step or a capacity
 * are looked up by id at each call, and an id without data gives a neutral 0 or false.
 * SecondsUntil measures by Engine::Time, the other times by the server's clock.
 */
#include "account/AccountRecords.h"

#include "account/Rewards.h"
#include "config/ids/IdExtensions.h"
#include "core/util/MathUtils.h"
#include "engine/world/Time.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "shop/ItemsList.h"
#include "shop/products/CurrencyPacks.h"
#include "shop/products/GachaKitData.h"

#include <algorithm>

namespace Game {

namespace {

// What the player has to spend for each bonus; 0 when the event gives none.
int BonusStep(Data::EventId id) {
    const EventData* event = EventIdExtensions::GetData(id);
    return event ? event->PurchaseBonusStep() : 0;
}

} // namespace

int SecondsUntil(double unixTime) {
    return Utils::MathUtils::Whole<int>(unixTime - Engine::Time::UtcNow());
}

std::int64_t AccountRecords::Event::CurrencyBonusesToClaim() const {
    const int step = BonusStep(eventId);
    // With a step of 100, 350 spent and 100 claimed, 250 / 100 gives 2; the remaining 50 wait for
    // the next bonus.
    return step > 0 ? (bonusCurrencyProgress - bonusCurrencyClaimedProgress) / step : 0;
}

float AccountRecords::Event::PercentToNextCurrencyBonus() const {
    const int step = BonusStep(eventId);
    // Both sides are cast first, since whole numbers would divide to 0: 350 with a step of 100
    // leaves 50, so 0.5.
    return step > 0 ? static_cast<float>(bonusCurrencyProgress % step) / static_cast<float>(step) : 0;
}

int AccountRecords::Marathon::RewardRemainingTime() const {
    const MarathonData* data = MarathonIdExtensions::GetData(marathonId);
    return Meta::ServerTime::GetRemainingSeconds(static_cast<int>(lastRewardClaimTime) +
                                                 (data ? data->RewardClaimTimeout() : 0));
}

int AccountRecords::PiggyBank::SecondsRemaining() const {
    // Falls below 0 once the time has passed, unlike FreeGoods::TimeLeft, which stops at 0.
    return timestamp - Meta::ServerTime::UtcNowTimestamp();
}

bool AccountRecords::PiggyBank::IsReadyToBuy() const {
    const PiggyBankData* data = PiggyBankIdExtensions::GetData(piggyBankId);
    return data && progress >= data->Capacity();
}

bool AccountRecords::GachaKit::IsPurchased(const GachaReward& reward) const {
    return std::ranges::count(purchasedIds, reward.id) > 0 || ItemsList::IsUseless(reward.RewardListId());
}

bool AccountRecords::GachaKit::AllPurchased() const {
    const GachaKitData* data = GachaKitIdExtensions::GetData(gachaKitId);
    // A known kit without rewards counts as all purchased, an unknown one does not.
    return data &&
           std::ranges::all_of(data->rewards, [this](const GachaReward& reward) { return IsPurchased(reward); });
}

bool AccountRecords::RewardSquare::IsClaimed(int cellId) const {
    return std::ranges::count(purchasedCellIds, cellId) > 0;
}

int AccountRecords::RewardSquare::GetOverrideRewardId(int cellId) const {
    const auto found = std::ranges::find(overrideCells, cellId, &Cell::id);
    return found == overrideCells.end() ? -1 : found->rewardId;
}

int AccountRecords::GoodsSet::FreeGoods::TimeLeft() const {
    return static_cast<int>(std::max<std::int64_t>(0, nextUpateTime - Meta::ServerTime::UtcNowTimestamp()));
}

} // namespace Game
