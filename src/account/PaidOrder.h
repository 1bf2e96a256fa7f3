#pragma once

namespace Game::PaidOrder {

// What was paid for in the platform's store before the game was closed, and the server hasn't answered.
void AskAgain();

} // namespace Game::PaidOrder
