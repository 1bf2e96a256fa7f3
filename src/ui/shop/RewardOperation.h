#pragma once

#include "account/Account.h"
#include "account/KitReward.h"
#include "content/look/KitOpeningVisual.h"
#include "guide/Operation.h"
#include "ui/framework/UIManager.h"

#include <memory>

namespace Game::UI {

// An operation that brings rewards: they are shown in their box once the server has given them.
//
//     ClaimRewards(Operation<Meta::ClaimDailyRewardRequest>{}, visual,
//                  [](auto given, auto refused) { AccountActions::Instance().ClaimDailyReward(given, refused); });
template <class Request, class Ask>
void ClaimRewards(Operation<Request> operation, const KitOpeningVisual& visual, Ask ask,
                  const RewardDoublerSettings* doubler = nullptr) {
    const auto rewards = std::make_shared<Account::Rewards>();
    operation.done = [before = operation.done, visual, rewards, doubler] {
        before();
        if (!rewards->empty())
            UIManager::Instance()->ActivateKitOpeningScreen(visual, KitRewardExtensions::Convert(*rewards), {},
                                                            doubler);
    };
    operation.Run([ask, rewards](auto done, auto refused) {
        ask(
            [=](const Account::Rewards& given) {
                *rewards = given;
                done();
            },
            refused);
    });
}

} // namespace Game::UI
