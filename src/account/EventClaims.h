#pragma once

#include "account/Account.h"
#include "meta/messages/ProgressionMessages.h"

namespace Game {

// For a row of taunts that the player has danced.
void ClaimDanceReward(Data::GameplayEventId event, int comboId, Account::Rewarded success,
                      Account::Refused<Meta::ClaimGameplayEventRewardsRequest> failure);

// For a code that the player found.
void ClaimSecretQuestRewards(const std::string& secret, Account::Rewarded success,
                             Account::Refused<Meta::ClaimSecretQuestRewardsRequest> failure);

} // namespace Game
