#pragma once

namespace Game::PaidOrder {

// Whether the account has what was paid for last in the platform's store. Only the answer was lost then.
bool IsHeard();

// What was paid for in the platform's store before the game was closed, and the server hasn't answered.
void AskAgain();

// The server gives nothing for it: only support can help him, who must not get it twice.
void TellRefusal();

} // namespace Game::PaidOrder
