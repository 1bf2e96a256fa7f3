#pragma once

#include "battle/BattleManager.h"

namespace Engine {
class Json;
}

namespace Game {

// Whether a player only stood about.
struct AFKDetectionReport {
    explicit AFKDetectionReport(BattleManager::Player& player);
    void AddStats(Engine::Json& parameters) const;

    bool isPotentialAFK = false;
    float movementDelta = 0; // metres on foot
    bool controllableActivity = true;
};

// Whether a player was in the match for so little of it that a bot has played for him.
struct BotDetectionReport {
    explicit BotDetectionReport(const BattleManager::Player& player);
    void AddStats(Engine::Json& parameters) const;

    bool isPotentialBot = false;
    float playerPlaytime = 0; // seconds
    int playerPlaytimePercents = 0;
    int minRequiredPlaytimePercentsAsPlayer = 0;
    int reconnectsCount = 0;
    int botReconnectsTreshold = 0;
    GameTime gameDuration;
};

class FairPlayAnalizer {
public:
    // True when the player's result is fair play.
    static bool CheckReportsForFairPlay(const BotDetectionReport& botReport, const AFKDetectionReport& afkReport);
};

} // namespace Game
