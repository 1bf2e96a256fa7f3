#pragma once

namespace Game {

class ClientManager;

// The cash of matches against bots that ended while the server couldn't be reached.
void ClaimUnpaidTrainings(ClientManager& session);

} // namespace Game
