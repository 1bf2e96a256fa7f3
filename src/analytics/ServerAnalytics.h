#pragma once

#include "battle/BattleManager.h"
#include "config/ids/Ids.h"
#include "engine/base/Function.h"

#include <string_view>

namespace Engine {
class Json;
}

namespace Utils::Analitycs {

// What a battle server reports of its matches: how they began, what everybody did, how they ended. Silent until Init,
// so on every client.
class ServerAnalytics {
public:
    using Receiver = Engine::Action<std::string_view, const Engine::Json&>;

    // Sends to the cloud, if the environment names one, unless somebody else is to hear it. Counts once.
    static void Init(Receiver receiver = {});
    static void Stop();

    static void SetMatchInfo(const Game::MatchInfo& info);
    static void SetFPS(float fps);
    static void OnMatchStart(const Game::BattleManager& battle);
    static void OnMatchFinish(const Game::BattleManager& battle);
    // The wave counts from 0.
    static void OnZombieWaveCleared(int wave, Game::GameTime completionTime, Data::ZombieQuestId questId,
                                    bool isQuestComplete);
};

} // namespace Utils::Analitycs
