#pragma once

#include "engine/base/Digest.h"

#include <string>

// What lets this player, and nobody else, into the battle with that secret.
inline std::string TicketFor(const std::string& playerId, const std::string& secret) {
    constexpr std::size_t length = 32; // a spectator's stands behind his name, which has no room for more
    return Engine::ToHex(Engine::Sha256(secret + "\n" + playerId)).substr(0, length);
}
