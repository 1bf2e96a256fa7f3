#pragma once

#include "config/ids/Ids.h"

#include <string>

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
void WatchFor(const Ads& reward);
void WatchForShards(Data::HeroId hero);
// The player has such a hero, who can still grow. None are given for rarer ones.
struct ShardsOffer {
    bool isThere = false;
    bool isReady = false;
    std::string whyNot; // when it isn't ready
};
ShardsOffer ShardsOfferFor(Data::HeroId hero);

} // namespace Game::UI::AdvertisementRewards
