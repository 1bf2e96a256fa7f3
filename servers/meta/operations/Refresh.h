#pragma once

#include "servers/meta/data/ServedPlayer.h"

namespace Progress {

// Gives him what has begun and takes away what is over, with the rewards that he had left.
void Refresh(ServedPlayer& player);
// One now and then of each that is sometimes free.
void GiveFreeGoods(ServedPlayer& player);
// One that is full can be bought for some days from then on. True when these begin or end here.
bool RefreshPiggyBank(ServedPlayer& player);

} // namespace Progress
