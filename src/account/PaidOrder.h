#pragma once

#include "meta/messages/Rewards.h"

#include <string>
#include <vector>

namespace Game::PaidOrder {

// Whether the account has what was paid for last in the platform's store. Only the answer was lost then.
bool IsHeard();

// What was paid for in the platform's store before the game was closed, and the server hasn't answered.
void AskAgain();

// Once the player sees what he got, or reads that he has it.
void Forget();

// What it has brought him who no longer waited for it. The message in his inbox goes once he sees it.
void ShowLater(const std::vector<Meta::KitReward>& rewards, const std::string& inboxMessageId = {});

// The server gives nothing for it: only support can help him, who must not get it twice.
void TellRefusal();

} // namespace Game::PaidOrder
