#pragma once

#include "meta/messages/AccountSnapshot.h"

#include <algorithm>
#include <cstdint>

namespace Meta {

// All that counts down in a snapshot, in seconds.
template <class Call>
void ForEachCountdown(Account& account, Call call) {
    for (std::uint32_t* seconds :
         {&account.secondsUntilPeriodicReward, &account.secondsUntilDailyReward, &account.secondsUntilHeroShardsReward,
          &account.secondsUntilRandomAdsKitReward, &account.zombieMode.secondsUntilFreePass,
          &account.zombieMode.secondsUntilRewardsUpdate, &account.periodicQuestsTimeout,
          &account.periodicQuestChangeTimeout, &account.weeklyQuestsTimeout})
        call(*seconds);
    for (Account::Offer& offer : account.offers)
        call(offer.timeout);
    for (Account::Hat& hat : account.hats)
        call(hat.secondsUntilExpiredHat);
}

// So many seconds later.
inline void Age(Account& account, double seconds) {
    const auto passed = static_cast<std::uint32_t>(std::clamp(seconds, 0.0, 4e9));
    ForEachCountdown(account, [passed](std::uint32_t& left) { left -= std::min(left, passed); });
}

} // namespace Meta
