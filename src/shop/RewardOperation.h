#pragma once

#include "account/Account.h"
#include "account/KitReward.h"
#include "content/look/KitOpeningVisual.h"
#include "guide/IScreens.h"
#include "guide/Operation.h"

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

} // namespace Game::UI
