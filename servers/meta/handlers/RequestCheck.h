#pragma once

#include "meta/Message.h"

#include <optional>

// What a client says, looked at in one place before a handler sees it. Where an id stands, there is such a record, each
// entry of a list stands there once, and each choice is one that there is. What he owns and may do is left to the
// handlers.
namespace RequestCheck {

// The result with which a request is refused that names a record which the server's configuration lacks: his may be
// another one. Throws for what no client says.
std::optional<int> FindRefusal(const Meta::AbstractRequest& request);

} // namespace RequestCheck
