#pragma once

#include "engine/base/Digest.h"

#include <string>

// What lets this player, and nobody else, into the battle with that secret.
inline std::string TicketFor(const std::string& playerId, const std::string& secret) {
    return Engine::ToHex(Engine::Sha256(secret + "\n" + playerId));
}
