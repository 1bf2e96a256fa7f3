/*
 * Follows requests to the server from the player's click to the dialog that reports the outcome.
 * The purchase in the clan shop is checked first without enough money, then through confirmation,
 * waiting and each kind of answer. The other tests cover leaving the game during a request and
 * asking without any server.
 */
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/SocialMessages.h"
#include "social/clan/ClanRequests.h"
#include "ui/ServedMenus.h"
#include "ui/social/FriendsScreen.h"

using namespace Game;

namespace {

TEST_F(Menus, AnOperationAsksWaitsAndSaysWhyItWasRefused) {
    Meta::Clan clan;
    clan.clanInfo.clanId = "a";
    // One less than the price of 400, so the purchase is refused before anything is asked.
    clan.clanCurrency = 399;
    clan.shopItems = {{.itemId = 2, .price = 400}};
    clan.missionsTimeout = 3600; // until then the menu has nothing to ask
    Clan::Instance().Init(clan, 1, true);
    ClanRequests::Instance().TryToBuyClanShopItem(2, false);
    Settle();
    EXPECT_THAT(Dialog(), testing::HasSubstr("NOT ENOUGH"));
    Click("OK");
    EXPECT_EQ(Dialog(), "");
    clan.clanCurrency = 400;
    ++clan.version;
    Clan::Instance().Init(clan, 1, true);

    using enum Meta::ClanBuyShopItemResultType;
    // Buys once and returns the dialog left at the end, empty if there is none. Without an answer
    // the request itself fails. Fail doubles as a probe before the click: it returns false as long
    // as no such request is waiting.
    const auto buy = [&](std::optional<Meta::ClanBuyShopItemResultType> answer) {
        ClanRequests::Instance().TryToBuyClanShopItem(2, false);
        Settle();
        EXPECT_THAT(Dialog(), testing::HasSubstr("400"));
        EXPECT_FALSE(server.Fail<Meta::BuyClanShopItemRequest>()) << "The player hasn't said yes";
        Click("Confirm");
        EXPECT_EQ(Dialog(), "One moment…");
        EXPECT_TRUE(answer ? server.Answer<Meta::BuyClanShopItemRequest>([&](auto& response) {
            response.result = *answer;
            response.clan = clan;
            response.membershipVersion = 1;
        }) != nullptr
                           : server.Fail<Meta::BuyClanShopItemRequest>());
        Settle();
        return Dialog();
    };
    EXPECT_EQ(buy(NotPermitted), "Only the clan’s leader can buy this.");
    EXPECT_EQ(buy(AlreadyPurchased), "Something went wrong. Please try again.");
    EXPECT_EQ(buy(Meta::ClanBuyShopItemResultType(3)), "Something went wrong. Please try again.") << "a newer reason";
    // Unlike a refusal, a failed request leaves open whether the server carried it out, so the
    // text has to say so.
    EXPECT_THAT(buy({}), testing::HasSubstr("You may have paid already"));
    Click("OK");
    EXPECT_EQ(buy(Success), "");
}

TEST_F(ServedMenus, TheGameCanBeLeftWhileTheServerIsAsked) {
    // The request gets no answer, so the waiting dialog is still open when the world quits.
    server.Stall<Meta::ListFriendsRequest>();
    Open<UI::FriendsScreen>();
    EXPECT_FALSE(Dialog().empty());
    world.world.Quit();
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(OfflineMenus, WhatNeedsAServerSaysThatThereIsNone) {
    ClanRequests::Instance().UpdateClan(Meta::UpdateClanRequest::Attribute::Name, {});
    Settle();
    EXPECT_THAT(Dialog(), testing::HasSubstr("connection"));
    // Unlike the change above, this is checked only for logging no error.
    Clan::Instance().GetMyClanMissions(true);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
