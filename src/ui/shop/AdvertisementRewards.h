#pragma once

#include "config/ids/Ids.h"

namespace Game {
class Ads;
class RandomAdsKit;
} // namespace Game

// What the shop gives for advertisements.
namespace Game::UI::AdvertisementRewards {

// One step towards the kit, which pays a little itself.
void WatchFor(const RandomAdsKit& kit);
// Once the player has seen enough of them.
void Claim(const RandomAdsKit& kit);
void WatchFor(Ads& reward);
void WatchForShards(Data::HeroId hero);
// The player has such a hero, who can still grow. None are given for rarer ones.
bool AreShardsGiven(Data::HeroId hero);
// What must happen before the next ones; empty when they can be had now.
std::string WaitForShards();

} // namespace Game::UI::AdvertisementRewards
