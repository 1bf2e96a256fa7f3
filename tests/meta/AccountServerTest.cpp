#include "account/Account.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/ServedMenus.h"

using namespace Game;

namespace {

struct AccountServerTest : ServedMenus {};

TEST_F(AccountServerTest, WhatThePlayerBuysWearsAndClaimsIsKept) {
    Account& account = Account::Instance();
    EXPECT_EQ(account.SoftCurrency(), 10'000);
    const Data::HatId helmet(2);
    const Data::HeroId maren(2); // in no loadout: the heroes of these wear what the configuration says
    server.Give(server.Player(), {{.type = Meta::KitRewardType::Hero, .heroId = maren}});
    bool isBought = false;
    account.BuyHat(helmet, Meta::Currency::Soft, 1500, false, false, [&] { isBought = true; });
    Settle();
    EXPECT_TRUE(isBought);
    account.ChangeHat(maren, helmet);
    account.ClaimPeriodicReward();
    Settle();
    EXPECT_EQ(Served().heroes.back().hatId, helmet);
    EXPECT_EQ(account.SoftCurrency(), 10'000 - 1500 + 500);
    EXPECT_EQ(account.GetHero(maren).hatId, helmet);
}

} // namespace
