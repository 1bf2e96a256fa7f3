#pragma once

#include "account/Account.h"
#include "meta/messages/ProgressionMessages.h"

namespace Game {

// Has the server give what the player earned in a pass.
void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure);

void ClaimRewardPassReward(Data::RewardPassDataId pass, int rowId, int levelId, Account::Rewarded success,
                           Account::Refused<Meta::ClaimRewardPassRewardRequest> failure);

} // namespace Game
