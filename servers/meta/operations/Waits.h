#pragma once

#include "servers/meta/data/ServedPlayer.h"

// What comes again after a time: daily rewards, free goods, offers and so on.
namespace Waits {

// From one moment to another, in Unix seconds. Where the clock goes back it was wrong, and he waits as before.
// True when more has changed than counts of seconds, which the next start does again.
bool Pass(ServedPlayer& player, double from, double to);

} // namespace Waits
