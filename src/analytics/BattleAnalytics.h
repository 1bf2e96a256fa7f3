#pragma once

#include <string_view>
#include <vector>

namespace Game {
class IBattleManagerModule;
class LevelData;
struct MatchInfo;
enum class TutorialState;
} // namespace Game

namespace Meta {
struct MatchDoneEvent;
}

namespace Utils::Analitycs {

// Reports the matches of the player at this device: what he did in them, how fluently they ran and how well the battle
// server could be reached.
class BattleAnalytics {
public:
    using Modules = std::vector<Game::IBattleManagerModule*>;

    // The battle begins anew, or this is another one. Who comes back to a battle keeps his counts.
    static void Reset();
    static void TrackKill();
    static void TrackDeath();
    static void TrackAssist();
    static void TrackEventKill();
    static void TrackAbilityUsage();
    static int KillsCount();
    static int DeathsCount();
    static int DisconnectsCount();

    // What is known of the match before it begins, until its result is there.
    static void SetMatchInfo(const Game::MatchInfo& matchInfo);
    static void SetTraining(); // with nobody but bots, which no server arranged
    static void ClearMatchInfo();
    static void SetMatchmakingTime(float seconds);

    static void MatchStarted(const Game::LevelData* level, bool isOnline, int squadmatesAmount, const Modules& modules);
    // Forgets the match. Those that were arranged among friends or for a tournament aren't reported.
    static void MatchFinished(const Meta::MatchDoneEvent& match, bool proxy, bool isOnline, int squadmatesAmount,
                              const Modules& modules);
    // While new players play.
    static void TrackBattleAttributes(int measurement, int remainingTime, bool isOnline);

    // The player has come to this step. The last one is told as well when he leaves early.
    static void TutorialEvent(Game::TutorialState state);

    static void OnBattleConnect(bool proxy);
    static void OnBattleDisconnected(std::string_view reason, std::string_view operation, bool proxy);
    // Since the connection was lost, until there is a new one.
    static bool BattleDisconnected();

    // Measured from the start of a match on.
    static void SetFPS(float fps);
    static void SetLatency(float latency); // ms
};

} // namespace Utils::Analitycs
