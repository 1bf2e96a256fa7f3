#pragma once

namespace Game {

class ClientManager;

// The way onto the training ground, which a new player sees before anything else, and away from it.
class Tutorial {
public:
    // By this player, to the end or until he left.
    static bool IsPassed();
    static void SetPassed();
    static void Enter(ClientManager& session);
    // Whoever fell begins anew.
    static void End(ClientManager& session);
};

} // namespace Game
