#pragma once

#include "account/Account.h"
#include "meta/messages/ProgressionMessages.h"

namespace Game {

// Has the server give what the player earned in the battle pass.
void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure);

} // namespace Game
