#pragma once

#include "meta/messages/MatchRecords.h"

#include <string>

namespace Game {

// Lets the player watch a running match, which he finds by an access code.
class SpectatorManager {
public:
    // For good: what came too late would otherwise wait for the next search.
    static void RegisterMetaServerEventHandlers();
    // Asks for the code.
    static void EnterSpectatorMode();

private:
    static void Search();
    static void AskForMatch();
    static void TellOfSearch();
    static bool IsAwaited(const std::string& code);
    static void StartSpectating(const Meta::MatchInfo& matchInfo, const Meta::MatchSession& matchSession);
    static void HandleFailure();
    static void Reset();

    static std::string& Secret();
};

} // namespace Game
