#pragma once

#include "guide/AlertGenerator.h"

namespace Game {

class HeroShardsAdsTimer;
class RandomAdsTimer;

// A gacha kit can be tried for free.
class GachaAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(GachaAlertGenerator)

public:
    static bool HasFreeTry();
    void GenerateAlerts() override;
};

// Hard currency is cheaper than usual.
class GoldSaleAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(GoldSaleAlertGenerator)

public:
    static bool HasGoldSale();
    void GenerateAlerts() override;
};

// The next kit for advertisements can be earned.
class RandomAdsAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(RandomAdsAlertGenerator)

public:
    void GenerateAlerts() override;

protected:
    void OnInit() override;

private:
    RandomAdsTimer* _randomAdsTimer = nullptr;
};

// Shards of heroes can be had for advertisements; told again after each match.
class HeroShardsAdsAlertGenerator : public AbstractAlertGenerator {
    REFLECTED(HeroShardsAdsAlertGenerator)

public:
    bool HeroShardsAdsIsAvailable() const;
    void GenerateAlerts() override;

protected:
    void OnInit() override;

private:
    HeroShardsAdsTimer* _heroShardsAdsTimer = nullptr;
};

} // namespace Game
