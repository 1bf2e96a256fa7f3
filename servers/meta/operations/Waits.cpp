/*
 * Carries a player's countdowns, offers and other timed goods from one clock reading to another,
 * even when the clock jumps. Pass lets a step of up to an hour forward simply age the account. At
 * any other step it takes a snapshot with WaitsOf, swaps it for the one from the leap before, and
 * then ages the account, restores the older snapshot or leaves the account alone.
 */
#include "servers/meta/operations/Waits.h"

#include "meta/Countdowns.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedPlayer.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {

using Meta::Account;

std::vector<std::uint32_t*> CountdownsOf(Account& account) {
    // WaitsOf stores only the values and Restore pairs them by index, so both rely on this order.
    // Writing through these pointers changes the account itself.
    return {&account.secondsUntilPeriodicReward,      &account.secondsUntilDailyReward,
            &account.secondsUntilHeroShardsReward,    &account.secondsUntilRandomAdsKitReward,
            &account.zombieMode.secondsUntilFreePass, &account.zombieMode.secondsUntilRewardsUpdate,
            &account.periodicQuestChangeTimeout};
}

std::uint32_t Left(std::uint32_t seconds, double passed) {
    // Left(50, 80) gives 0, as casting a negative double to an unsigned type is undefined.
    return static_cast<std::uint32_t>(std::max(0.0, seconds - passed));
}

ServedProgress::Waits WaitsOf(Account& account, double now) {
    ServedProgress::Waits waits{.at = now,
                                .offers = account.offers,
                                .goods = account.goodsSets,
                                .piggyBank = account.activePiggyBank,
                                .marathonDay =
                                    account.activeMarathon ? account.activeMarathon->lastRewardClaimTime : 0};
    for (const std::uint32_t* countdown : CountdownsOf(account))
        waits.countdowns.push_back(*countdown);
    return waits;
}

// So long after they were remembered. What has begun in a wrong time says nothing when that was days ahead.
void Restore(Account& account, const ServedProgress::Waits& waits, double passed, bool wasDaysAhead) {
    const std::vector<std::uint32_t*> countdowns = CountdownsOf(account);
    for (std::size_t i = 0; i < std::min(countdowns.size(), waits.countdowns.size()); ++i) {
        // With 3000 left by memory and 5000 in the account, the wait stays 5000, unless the clock
        // was days ahead: then it is 3000.
        const std::uint32_t left = Left(waits.countdowns[i], passed);
        *countdowns[i] = wasDaysAhead ? left : std::max(*countdowns[i], left);
    }
    if (wasDaysAhead)
        account.offers.clear();
    for (Account::Offer offer : waits.offers) {
        offer.timeout = Left(offer.timeout, passed);
        if (offer.timeout > 0 && std::ranges::count(account.offers, offer.offerId, &Account::Offer::offerId) == 0)
            account.offers.push_back(offer);
    }
    // A bank that has been replaced or has progressed further since then is kept.
    if (auto& bank = account.activePiggyBank;
        bank && waits.piggyBank && bank->id == waits.piggyBank->id && bank->progress <= waits.piggyBank->progress)
        bank = waits.piggyBank;
    if (!wasDaysAhead)
        return;
    account.goodsSets = waits.goods;
    if (account.activeMarathon)
        account.activeMarathon->lastRewardClaimTime = waits.marathonDay;
}

} // namespace

// What he waited for is remembered at each leap, as only the next one shows which time was wrong: back at about the
// same moment, nothing has happened.
bool Waits::Pass(ServedPlayer& player, double from, double to) {
    constexpr double hour = 3'600, day = 86'400;
    if (to >= from && to - from <= hour) {
        Meta::Age(player.account, to - from);
        return false;
    }
    // Comes before Age and Restore, as both change what is remembered here.
    const ServedProgress::Waits earlier = std::exchange(player.progress.earlier, WaitsOf(player.account, from));
    const double since = to - earlier.at;
    // Leaving 1,000,000 for ten days later and coming back to 1,000,600 makes since 600, so a
    // remembered 3600 becomes 3000.
    if (earlier.at > 0 && since >= 0 && since < hour)
        Restore(player.account, earlier, since, true);
    else if (to > from)
        Meta::Age(player.account, to - from);
    else if (earlier.at > 0 && since > -day)
        Restore(player.account, earlier, std::max(0.0, since), from - to > day);
    return true;
}
