#pragma once

namespace Meta {
struct MatchDoneEvent;
}

namespace Game {

struct MatchResultsData;

class TrainingResult {
public:
    // What the meta server would tell of a match of which it never hears. There are no rewards.
    static Meta::MatchDoneEvent ToMatchDoneEvent(const MatchResultsData& result);
};

} // namespace Game
