#pragma once

#include "engine/base/Function.h"
#include "meta/Answer.h"
#include "meta/messages/Rewards.h"

#include <vector>

namespace Game {

// What callbacks of the account's operations get (AccountActions.h).
struct AccountCallbacks {
    using Rewards = std::vector<Meta::KitReward>;
    using Done = Engine::Action<>;
    using Rewarded = Engine::Action<const Rewards&>;
    // With the server's reason; with none when no answer came.
    template <class Request>
    using Refused = Engine::Action<Meta::Refusal<Request>>;
    // For who needs the whole answer. It is null when none came.
    template <class Request>
    using Answered = Engine::Action<Meta::Answer<Request>>;
    template <class Request>
    using Unanswered = Engine::Action<Meta::AnswerIfAny<Request>>;
};

} // namespace Game
