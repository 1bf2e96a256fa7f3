#pragma once

#include "account/Account.h"
#include "account/KitReward.h"
#include "content/look/KitOpeningVisual.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"
#include "social/InboxMessage.h"

#include <algorithm>
#include <cstddef>
#include <memory>
#include <vector>

namespace Game::UI {

// An operation that brings rewards: they are shown in their box once the server has given them.
//
//     ClaimRewards(Operation<Meta::ClaimDailyRewardRequest>{}, visual,
//                  [](auto given, auto refused) { ClaimActions::Instance().ClaimDailyReward(given, refused); });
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

// Fetches several rewards by one press and gives them together. What is refused, as he got it on another device,
// doesn't keep the others from him. He is told only where nothing came.
template <class Claim, class Ask, class Given, class Refused>
void AskForEach(const std::vector<Claim>& claims, Ask ask, Given given, Refused refused) {
    struct Answers {
        std::size_t awaited = 0;
        std::vector<Account::Rewards> rewards; // of each claim
        Engine::Action<> refuse;
    };
    const auto answers = std::make_shared<Answers>(claims.size(), std::vector<Account::Rewards>(claims.size()));
    const auto count = [=] {
        if (--answers->awaited > 0)
            return;
        Account::Rewards all;
        for (const Account::Rewards& rewards : answers->rewards)
            for (const Meta::KitReward& reward : rewards)
                AddReward(all, reward);
        if (all.empty() && answers->refuse)
            answers->refuse();
        else
            given(all);
        InboxMessage::EndNotSeenRewards();
    };
    InboxMessage::BeginNotSeenRewards();
    for (std::size_t i = 0; i < claims.size(); ++i) {
        const auto take = [=](const Account::Rewards& rewards) {
            answers->rewards[i] = rewards;
            count();
        };
        const auto leave = [=](auto reason) {
            answers->refuse = [=] {
                refused(reason);
            };
            count();
        };
        ask(claims[i], take, leave);
    }
}

} // namespace Game::UI
