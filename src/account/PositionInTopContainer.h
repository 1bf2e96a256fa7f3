#pragma once

#include "engine/base/Function.h"
#include "meta/messages/LeaderboardMessages.h"

#include <optional>

namespace Game::UI {

// The player's place in the rating leaderboard, as it was last heard of.
class PositionInTopContainer {
public:
    static constexpr float UPDATE_PLACE_IN_RATING_TIMER = 180; // seconds for which an answer holds

    // From what is known, unless that is old, the rating has changed or the caller insists.
    static void GetPositionInRating(Engine::Action<int> success,
                                    Engine::Action<std::optional<Meta::GetTopPositionRequest::ResponseType>> failure,
                                    bool force);
    // Somebody has seen the leaderboard itself. 0 for a player who isn't in it.
    static void ForceUpdatePosition(int newPosition);
};

} // namespace Game::UI
