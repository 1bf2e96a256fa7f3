#pragma once

#include "meta/messages/AccountCopy.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedTown.h"

#include <string_view>

namespace Accounts {

// Somebody new. Without a name he gets one until he chooses it himself.
ServedPlayer& Add(ServedTown& server, std::string_view name);
// The account as the player's client is told of it.
Meta::Account Told(const ServedPlayer& player);
// The next one that he is told of.
Meta::AccountCopy Renewed(ServedPlayer& player);

} // namespace Accounts
