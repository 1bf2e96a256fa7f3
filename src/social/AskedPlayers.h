#pragma once

#include "engine/world/Time.h"

#include <map>
#include <string>

namespace Game {

// Whom the player has lately asked to come. Nobody tells of a refusal, so that after a while he can ask again.
class AskedPlayers {
public:
    bool Contains(const std::string& playerId) const {
        const auto found = _until.find(playerId);
        return found != _until.end() && Engine::Time::UtcNow() < found->second;
    }
    // In this run, however long ago.
    bool Knows(const std::string& playerId) const { return _until.contains(playerId); }
    void Add(const std::string& playerId) { _until[playerId] = Engine::Time::UtcNow() + secondsToAnswer; }
    void Forget(const std::string& playerId) { _until.erase(playerId); }
    void Clear() { _until.clear(); }

private:
    static constexpr double secondsToAnswer = 60;

    std::map<std::string, double> _until; // Unix seconds
};

} // namespace Game
