#pragma once

#include "account/Account.h"
#include "meta/messages/PassMessages.h"

namespace Game {

// Has the server give what the player earned in a pass.
void ClaimBattlePassReward(Data::BattlePassId pass, int levelId, bool isElite, Account::Rewarded success,
                           Account::Refused<Meta::ClaimBattlePassRewardRequest> failure);

void ClaimClanPassReward(Data::ClanPassId pass, int levelId, bool isElite, bool isExtraLevel, Account::Rewarded success,
                         Account::Refused<Meta::ClaimClanPassRewardRequest> failure);

void ClaimRewardPassReward(Data::RewardPassDataId pass, int rowId, int levelId, Account::Rewarded success,
                           Account::Refused<Meta::ClaimRewardPassRewardRequest> failure);

// The next day's.
void ClaimMarathonReward(Data::MarathonId marathon, Account::Rewarded success,
                         Account::Refused<Meta::ClaimMarathonRewardsRequest> failure);

} // namespace Game
