#pragma once

#include "account/Account.h"
#include "account/KitReward.h"
#include "content/look/KitOpeningVisual.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"

#include <algorithm>
#include <vector>

namespace Game::UI {

// An operation that brings rewards: they are shown in their box once the server has given them.
//
//     ClaimRewards(Operation<Meta::ClaimDailyRewardRequest>{}, visual,
//                  [](auto given, auto refused) { AccountActions::Instance().ClaimDailyReward(given, refused); });
template <class Request, class Ask>
void ClaimRewards(const Operation<Request>& operation, const KitOpeningVisual& visual, Ask ask,
                  const RewardDoublerSettings* doubler = nullptr) {
    operation.Run([ask, visual, doubler](auto done, auto refused) {
        const auto given = [=](const Account::Rewards& rewards) {
            done();
            if (!rewards.empty())
                IScreens::Current()->ActivateKitOpeningScreen(visual, KitRewardExtensions::Convert(rewards), {},
                                                              doubler);
        };
        ask(given, refused);
    });
}

// Money of one kind becomes one sum, so that the cards of many rewards fit on the screen.
inline void AddReward(Account::Rewards& all, const Meta::KitReward& reward) {
    using enum Meta::KitRewardType;
    const bool isMoney = reward.type == SoftCurrency || reward.type == HardCurrency || reward.type == EventCurrency;
    const auto same = std::ranges::find_if(all, [&reward](const Meta::KitReward& other) {
        return other.type == reward.type && other.causeType == reward.causeType;
    });
    if (isMoney && same != all.end())
        same->amount += reward.amount;
    else
        all.push_back(reward);
}

// Fetches several rewards by one press: asks for one after the other and gives them together. What is refused, as he
// got it on another device, doesn't keep the next ones from him; without an answer it ends. He is told only where
// nothing came.
template <class Claim, class Ask, class Given, class Refused>
void AskForEach(std::vector<Claim> claims, Ask ask, Given given, Refused refused, const Account::Rewards& got = {}) {
    const Claim first = claims.front();
    claims.erase(claims.begin());
    const auto take = [=](const Account::Rewards& rewards) {
        Account::Rewards all = got;
        for (const Meta::KitReward& reward : rewards)
            AddReward(all, reward);
        if (claims.empty())
            given(all);
        else
            AskForEach(claims, ask, given, refused, all);
    };
    const auto end = [=](auto reason) {
        if (reason && !claims.empty())
            AskForEach(claims, ask, given, refused, got);
        else if (got.empty())
            refused(reason);
        else
            given(got);
    };
    ask(first, take, end);
}

} // namespace Game::UI
