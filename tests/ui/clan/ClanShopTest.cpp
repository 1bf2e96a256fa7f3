/*
 * Plays the leader and the members of one clan in its shop, in its common sales and in its pass.
 * Purchases go through the menus or ClanRequests, while player->clan and Served() reach into the
 * server to set balances or to act as another device. Such a change reaches the client when a test
 * calls Changed, TellSale, Tell or GetMyClan and then Settle. Many tests change something between
 * the question and the click on Confirm, to see that nobody pays for what he wasn't asked about.
 * Others cut the line around a request and check that nothing is lost or given twice.
 */
#include "account/Account.h"
#include "account/LoadoutActions.h"
#include "account/PassClaims.h"
#include "account/Passes.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIImage.h"
#include "guide/Alerts.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "progression/passes/PassInfo.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Refresh.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanLooks.h"
#include "social/clan/ClanRequests.h"
#include "social/clan/ClanSaleData.h"
#include "social/clan/ClansConfig.h"
#include "ui/ServedMenus.h"
#include "ui/clan/ClanActions.h"
#include "ui/clan/ClanShopCard.h"
#include "ui/options/OptionsScreen.h"
#include "ui/passes/ClanPassScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/QuestsScreen.h"
#include "ui/widgets/info/InfoDialogParagraph.h"

#include <cmath>

using namespace Game;
using testing::AllOf, testing::Contains, testing::HasSubstr;

namespace {

// The player leads a clan that has something to spend.
struct ClanShopTest : ServedMenus {
    // The money is set before the client first asks for its clan. Tests start on the clan screen,
    // where the MyClan buttons are.
    ClanShopTest() {
        server.AddClan(*player, "Owls", "OWL").clan.clanCurrency = 2'000;
        Clan::Instance().GetMyClan(true);
        Settle();
        UIManager::Instance()->ActivateClanScreen();
        Settle();
    }

    // What the client knows. player->clan is the server's side and is null while he has no clan.
    const Clan& clan = Clan::Instance();
};

TEST_F(ClanShopTest, TheLeaderBuysUpgradesAndLooks) {
    Click("MyClan/Shop");
    ASSERT_EQ(Screen(), "ClanShopScreen") << Dialog();
    Click("Tabs/Upgrades");
    Click("TagColor/Buy");
    Click("Body/Confirm");
    EXPECT_EQ(clan.ClanInfo().tagColor, 1);
    const int capacity = clan.ClanInfo().capacity;
    Click("MembersLimit/Buy");
    Click("Body/Confirm");
    EXPECT_EQ(clan.ClanInfo().capacity, capacity + 5);
    // Colour and places have cost 800 and 1000 of the 2'000, so 200 are left.
    Click("ExtraMission/Buy");
    EXPECT_THAT(Dialog(), HasSubstr("ONE MORE MISSION")) << "the clan can't pay that";
    Click("Body/Close");
    Click("Donation/Buy");
    Click("Body/Confirm");
    // A donation comes out of his own cash and goes to the clan's SoftCurrency, which is kept
    // apart from the clanCurrency spent above.
    EXPECT_EQ(clan.SoftCurrency(), 500);

    // Refilled on the server, so the client has to fetch the clan before its shop lets it buy.
    player->clan->clan.clanCurrency = 2'000;
    Clan::Instance().GetMyClan(true);
    Settle();
    Click("Tabs/Look");
    const ClanShopItemData& finish = *ClanShopItemDataCollection::Instance().GetItem(5);
    EXPECT_THAT(UI::ClanShopCard::Of(finish, false).description, HasSubstr("Sniper rifles")) << "for no others";
    // Refers to the entry in the configuration and not to its place in today's list, so its
    // address can be compared after the list has changed.
    const ClanShopItemData& item = *clan.GetClanShopItems().front(); // every day others
    Click("Item" + std::to_string(item.id) + "/Buy");
    Click("Body/Confirm");
    EXPECT_TRUE(clan.HasItem(item.GetNormalizedId(), item.type, item.weaponClass)) << Dialog();
    // Stops 3 seconds before midnight: at 100'000 the day is 13'600 old, so 72'797 are added. The
    // 20 seconds below then cross midnight while the page is open.
    server.Advance(ServedClan::secondsOfDay - std::fmod(server.Now(), ServedClan::secondsOfDay) - 3);
    Clan::Instance().GetMyClan(true);
    world.Run(20);
    EXPECT_NE(clan.GetClanShopItems().front(), &item) << "at midnight, also for who looks at them";
    EXPECT_LE(clan.ShopExpirationTime() - Engine::Time::UtcNow(), ServedClan::secondsOfDay);
    Click("Tabs/Elite");
    Click("Item3202/Buy");
    Click("Body/Confirm");
    // The item and what it gives have numbers of their own: item 3202 brings flag 3209.
    EXPECT_TRUE(clan.HasItem(3209, ClanShopItemData::Type::ClanFlag)) << Dialog();
    // Less than a donation costs. The question still opens, and the refusal comes after Confirm.
    Served().softCurrency = 5;
    Tell();
    Click("Tabs/Upgrades");
    Click("Donation/Buy");
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH")) << "the server knows what he has";
}

TEST_F(ClanShopTest, WhatNewerConfigurationLacksIsNotOffered) {
    Click("MyClan/Shop");
    Click("Tabs/Elite");
    EXPECT_THAT(Texts("Item3202"), Contains(HasSubstr("500")));
    auto& flags = ClanFlagsDataCollection::Instance().elements;
    // A copy, since the flag is taken out just long enough to build a patch without it.
    const auto all = flags;
    std::erase(flags, ClanFlagIdExtensions::GetData(Data::ClanFlagId(3209)));
    const std::vector<std::uint8_t> newest = DataUpdateManager::dataPatch().Create();
    // Put back before the server hands the patch out, so that the client really changes from a
    // configuration with the flag to one without.
    flags = all;
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = newest}));
    Settle();
    EXPECT_THAT(Texts("ClanShopScreen"), testing::Not(Contains(HasSubstr("500"))));
}

TEST_F(ClanShopTest, NobodyPaysMoreThanHeWasAskedForWhenNewerConfigurationComes) {
    // Plenty for everything below, so a refusal can't be for want of money.
    player->clan->clan.clanCurrency = 100'000;
    Clan::Instance().GetMyClan(true);
    Settle();
    Click("MyClan/Shop");
    const std::int64_t cash = Served().softCurrency;
    using Raise = void (*)(ClansConfig&);
    // Each row names a tab, a card on it and what makes that card dearer by 1. The last one
    // changes an item of the shop and so ignores the ClansConfig that it is given.
    for (const auto& [tab, card, raise] : std::initializer_list<std::tuple<const char*, const char*, Raise>>{
             {"Upgrades", "TagColor",
              [](auto& config) {
                  ++config.tagColors.at(1).price;
              }},
             {"Upgrades", "MembersLimit",
              [](auto& config) {
                  ++config.shopMembersLimitLevelPrices.at(0);
              }},
             {"Upgrades", "Donation",
              [](auto& config) {
                  ++config.donationMembersLimitLevels.at(0).portionPriceValue;
              }},
             {"Elite", "Item3202", [](auto&) {
                  ++ClanShopItemDataCollection::Instance().GetItem(3202)->basePrice;
              }}}) {
        Click(std::string("Tabs/") + tab);
        Click(std::string(card) + "/Buy");
        // The question is open already when the price rises, and it was asked with the old one.
        // Confirm must not pay the new price unasked.
        raise(ClansConfig::Instance());
        MoveConfiguration();
        Click("Body/Confirm");
        EXPECT_THAT(Dialog(), HasSubstr("price has changed")) << card;
        Click("Body/Ok");
    }
    // The balances are compared after all four attempts, so not even one may have charged him.
    EXPECT_EQ(player->clan->clan.clanCurrency, 100'000u);
    EXPECT_EQ(Served().softCurrency, cash);
}

TEST_F(ClanShopTest, NobodyIsAskedWhetherHeBuysWhatIsFree) {
    // Set before the shop opens, so the card is free from the start and one click has to do,
    // without Body/Confirm.
    ClansConfig::Instance().tagColors.at(1).price = 0;
    MoveConfiguration();
    Click("MyClan/Shop");
    Click("Tabs/Upgrades");
    Click("TagColor/Buy");
    EXPECT_EQ(clan.ClanInfo().tagColor, 1) << Dialog();
}

TEST_F(ClanShopTest, NobodyPaysForOtherPlacesThanHeWasAskedAbout) {
    Click("MyClan/Shop");
    Click("Tabs/Upgrades");
    Click("Donation/Buy");
    // Raised while his question is open. The places he would get now are others than those he was
    // asked about, perhaps at another price.
    ++player->clan->clan.donationCapacityLevel; // by somebody else's cash
    player->clan->Changed();
    Settle();
    const std::int64_t cash = Served().softCurrency, gold = Served().hardCurrency;
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("changed"));
    EXPECT_EQ(Served().softCurrency, cash);
    EXPECT_EQ(Served().hardCurrency, gold);
    Click("Body/Ok");
    // The pointers lead into the server's clan, so ++*level is a purchase that has already
    // happened there. The balance must still be 2'000 after both questions, since neither may be
    // charged for the next step.
    for (const auto& [card, level] : {std::pair("TagColor/Buy", &player->clan->clan.clanInfo.tagColor),
                                      {"MembersLimit/Buy", &player->clan->clan.shopCapacityLevel}}) {
        Click(card);
        ++*level; // on another device of his
        player->clan->Changed();
        Settle();
        Click("Body/Confirm");
        EXPECT_EQ(player->clan->clan.clanCurrency, 2'000u) << card;
        Click("Body/Ok");
    }
}

TEST_F(ClanShopTest, MembersWearWhatTheClanHasBoughtUntilTheyLeave) {
    const Data::AvatarId avatar(3);
    const Data::HatId hat(3);
    const Data::WeaponSkinId skin(2); // for sniper rifles
    const Data::WeaponId sniperRifle(4), rifle(1);
    const Data::HeroId castor(1);
    // These three items are what lends the clan's members the avatar, the hat and the skin.
    player->clan->clan.itemIds = {1, 5, 6};
    // Enough for rewards in the pass that he leaves unclaimed, which the last check looks for.
    Served().clanPass.progress = 450;
    // He must own the rifle before a skin can be put on it.
    Goods::Weapon(Served(), sniperRifle).level = 1;
    Tell();
    LoadoutActions::Instance().ChangeAvatar(avatar);
    LoadoutActions::Instance().ChangeHat(castor, hat);
    LoadoutActions::Instance().ChangeWeaponSkin(sniperRifle, skin);
    // The skin is for another class, so this has to be refused, while the same call for the sniper
    // rifle succeeds.
    LoadoutActions::Instance().ChangeWeaponSkin(rifle, skin);
    Settle();
    const Account& account = Account::Instance();
    EXPECT_EQ(account.AvatarCurrent(), avatar) << Dialog();
    EXPECT_EQ(account.GetHero(castor).hatId, hat);
    EXPECT_EQ(account.GetWeapon(sniperRifle).skinId, skin);
    EXPECT_FALSE(account.GetWeapon(rifle).skinId.IsValidValue());
    // With a second member the clan lives on without him, and the warning has to speak of a new
    // leader.
    server.JoinClan(server.AddPlayer("Wren"), *player->clan);
    Settle();
    // Asks to leave and reads the question without confirming it, so it can be repeated while he
    // takes off one thing after another.
    const auto warning = [this] {
        UI::ClanActions::Leave();
        Settle();
        return Dialog();
    };
    const auto namesLooks = HasSubstr("from the clan shop stays with the clan");
    EXPECT_THAT(warning(), AllOf(namesLooks, HasSubstr("Somebody else will lead the clan")));
    // From here one look goes at a time, so each following warning rests on those that remain, and
    // the last on the skin alone.
    LoadoutActions::Instance().ChangeAvatar(Data::AvatarId(1));
    Settle();
    EXPECT_THAT(warning(), namesLooks) << "the hat";
    LoadoutActions::Instance().ChangeHat(castor, {});
    Settle();
    EXPECT_THAT(warning(), namesLooks) << "the weapon’s skin";
    // Goes past the question. What the clan lent must now be gone from the account, while the
    // avatar that he chose himself stays.
    ClanRequests::Instance().LeaveClan(true);
    Settle();
    EXPECT_EQ(account.AvatarCurrent(), Data::AvatarId(1));
    EXPECT_FALSE(account.GetHero(castor).hatId.IsValidValue());
    EXPECT_FALSE(account.GetWeapon(sniperRifle).skinId.IsValidValue());
    EXPECT_EQ(Served().clanPass.progress, 0);
    EXPECT_THAT(player->Inbox(Meta::InboxType::Event),
                Contains(testing::Field(&Meta::InboxMessage::type, Meta::InboxMessage::Type::NotSeenRewards)))
        << "what he had reached in the clan pass and not claimed";
}

TEST_F(ClanShopTest, WhoeverChoosesAnAvatarSeesThatHisClanLendsItNoLonger) {
    player->clan->clan.itemIds = {1};
    Clan::Instance().GetMyClan(true);
    Click("Navigation/Home");
    Click("Player/Avatar");
    // The progress towards the avatar is shown as long as it is locked, so this text stands for
    // not having it.
    const auto isLocked = Contains(HasSubstr("0/50"));
    EXPECT_THAT(Texts("AvatarPopup"), testing::Not(isLocked));
    // The popup stays open meanwhile and has to notice the change by itself.
    ClanRequests::Instance().LeaveClan(true);
    Settle();
    EXPECT_THAT(Texts("AvatarPopup"), isLocked);
}

TEST_F(ClanShopTest, WhoeverIsExcludedLeavesThePagesOfTheClan) {
    ServedGuest guest(*this);
    // The page on which he is when it happens, and where he has to end. Missions are a page of the
    // quests, which he may keep without a clan.
    const std::pair<std::string_view, const char*> ways[] = {
        {"MyClan/Shop", "StartScreen"}, {"MyClan/ClanPass", "StartScreen"}, {"MyClan/OpenMissions", "QuestsScreen"}};
    for (const auto& [page, end] : ways) {
        // He was excluded at the end of the last round, so he joins anew each time.
        server.JoinClan(*guest.player, *player->clan);
        guest.On([&] {
            Clan::Instance().GetMyClan(true);
            guest.Settle();
            UIManager::Instance()->ActivateClanScreen();
            guest.Settle();
            guest.Click(page);
            ASSERT_NE(guest.Screen(), "ClanScreen") << guest.Dialog();
            // An open question lies over the page, and the page below it must be left all the
            // same.
            UI::PopupMessages().ShowDialogMessage({.message = "Sure?", .confirm = {{}}, .cancel = {{}}});
            guest.Settle();
        });
        ClanRequests::Instance().KickClanMember(guest.player->account.playerId);
        Settle();
        guest.On([&] {
            guest.Settle();
            EXPECT_EQ(guest.Screen(), end);
            // Closes the question that was left open, so that the next round can click again.
            UI::PopupMessages().HideDialogMessage(true);
        });
    }
    server.JoinClan(*guest.player, *player->clan);
    guest.On([&] {
        // The last way ended on the quests. They must have gone back to their first tab, as the
        // one with the missions is no longer his.
        EXPECT_EQ(UIManager::Instance()->GetScreenInstance<UI::QuestsScreen>()->CurrentTabIndex(), 0);
        Clan::Instance().GetMyClan(true);
        guest.Settle();
        UIManager::Instance()->ActivateClanScreen();
        guest.Settle();
        guest.Click("Tabs/AllClans");
    });
    ClanRequests::Instance().KickClanMember(guest.player->account.playerId);
    Settle();
    guest.On([&] {
        guest.Settle();
        EXPECT_EQ(guest.Screen(), "ClanScreen") << "there are others";
        guest.Click("Tabs/MyClan");
        EXPECT_EQ(guest.Screen(), "StartScreen");
        // News may still lead to the pass; from there he comes home.
        UIManager::Instance()->ActivateStartScreen();
        guest.Settle();
        // The way into the shop stays open without a clan, so the screen has to send him home
        // itself.
        UIManager::Instance()->ActivateClanShopScreen();
        guest.Settle();
        EXPECT_TRUE(guest.RunUntil([] { return Screen() == "StartScreen"; }, 5)) << "its money isn't his any more";
        guest.Open<UI::ClanPassScreen>();
        // From the pass he comes to the page for those without a clan, and from there home. A
        // popup that covers the screen takes an Escape of its own first.
        for (const char* next : {"EmptyClanScreen", "StartScreen"}) {
            if (!guest.Popup().empty())
                guest.Press(Engine::Key::Escape);
            guest.Press(Engine::Key::Escape);
            EXPECT_EQ(guest.Screen(), next);
        }
    });
}

TEST_F(ClanShopTest, WhoeverLeavesOnAnotherDeviceWasNotExcluded) {
    // The line is cut first, so he learns of his leaving when he comes back and not by a message.
    server.Disconnect(*player);
    Meta::LeaveClanRequest leave;
    // He is the last member, and without this the clan would not let him go so simply.
    leave.ignoreLastMember = true;
    server.Answer(*player, leave);
    ASSERT_TRUE(RunUntil([&] { return clan.IsEmpty(); }, 20));
    Settle();
    // The message about being excluded would be wrong here, as he left by his own will.
    EXPECT_EQ(Dialog(), "");
}

TEST_F(ClanShopTest, WhoeverIsExcludedMeanwhileDoesNotComeBackToItsSettings) {
    ServedGuest guest(*this);
    server.JoinClan(*guest.player, *player->clan);
    // The role is raised before he fetches the clan, so that the settings are open to him.
    guest.player->clan->Member(guest.player->account.playerId)->role = Meta::ClanMemberRole::Advanced;
    guest.On([&] {
        Clan::Instance().GetMyClan(true);
        guest.Settle();
        UIManager::Instance()->ActivateClanScreen();
        guest.Settle();
        guest.Click("MyClan/Settings");
        // The options lie on top of the settings, so Escape would lead back to a page that is no
        // longer his.
        guest.Open<UI::OptionsScreen>();
    });
    ClanRequests::Instance().KickClanMember(guest.player->account.playerId);
    Settle();
    guest.On([&] {
        guest.Settle();
        guest.Press(Engine::Key::Escape);
        EXPECT_EQ(guest.Screen(), "StartScreen");
    });
}

TEST_F(ClanShopTest, WhoeverIsExcludedWhileHeLooksAtARewardDoesNotComeBackToThePass) {
    Click("MyClan/ClanPass");
    Click("PassPopup/Body/Close");
    Click("Level5/Basic/Look");
    // The preview was opened from the pass, which would be the next screen on the way back.
    ASSERT_EQ(Screen(), "KitRewardsPreviewScreen");
    ClanRequests::Instance().LeaveClan(true);
    Settle();
    Press(Engine::Key::Escape);
    EXPECT_EQ(Screen(), "StartScreen");
}

TEST_F(ClanShopTest, MembersReadWhatTheLeaderBought) {
    ServedGuest guest(*this);
    server.JoinClan(*guest.player, *player->clan);
    // Switches to the guest and opens the message by its title, so what he reads comes from the
    // server and not from the leader's client.
    const auto readsOf = [&](const std::string& thing, const std::string& price) {
        guest.On([&] {
            guest.Settle();
            UIManager::Instance()->ActivateInboxMessagesScreen();
            guest.Settle();
            guest.Click("New for the clan: " + thing);
            EXPECT_THAT(Texts("Message"), Contains(HasSubstr("for all of you, for " + price)));
            // One date, however many messages he has opened before.
            EXPECT_THAT(Texts("Body/Date"), testing::SizeIs(1));
        });
    };
    Click("MyClan/Shop");
    Click("Tabs/Upgrades");
    Click("TagColor/Buy");
    Click("Body/Confirm");
    readsOf("Colour of the tag", "800");
    Click("MembersLimit/Buy");
    Click("Body/Confirm");
    readsOf("More places", "1000");
    // The two purchases have left 200. This is just what the icon costs, so it can be bought once.
    player->clan->clan.clanCurrency = 250;
    ClanRequests::Instance().BuyClanShopItem(2, false);
    Settle();
    readsOf("Icon", "250");
    // The picture must be that of the icon which item 2 brings, ClanIconId 3, and not just any.
    guest.On([] {
        const auto* paragraph = Engine::Scenes::FindObject<UI::InfoDialogParagraph>();
        const auto* picture = paragraph->GetTransform().Find("Shipped")->GetComponent<Engine::UIImage>();
        EXPECT_EQ(picture->GetSprite(), ClanIconIdExtensions::GetData(Data::ClanIconId(3))->Sprite()) << "which one";
    });
}

TEST_F(ClanShopTest, TheLeaderStartsASaleAndAMemberBuysFromIt) {
    ServedGuest guest(*this);
    server.JoinClan(*guest.player, *player->clan);
    guest.On([&] {
        Clan::Instance().GetMyClan(true);
        guest.Settle();
        UIManager::Instance()->ActivateClanShopScreen();
        guest.Settle();
        // The same button asks for a sale when a member clicks it and starts one when the leader
        // does.
        guest.Click("Sale/Inactive/Start");
        EXPECT_TRUE(ActiveClanSaleState::Instance().HasRequested());
    });
    Settle();
    Click("MyClan/Shop");
    // One of the two members has asked so far. That the leader can start it nevertheless is shown
    // below.
    EXPECT_THAT(Texts("Sale"), AllOf(Contains("Asked for it: 1 / 2"), Contains("Night market"), Contains("Lasts 1d")));
    EXPECT_THAT(Texts("Tabs/Sale"), Contains("Can be started"));
    EXPECT_THAT(Texts("Gift"), AllOf(Contains("Free"), testing::Not(Contains("Claim"))))
        << "there is nothing to claim yet";
    Click("Sale/Info");
    EXPECT_THAT(Texts("SaleInfoPopup"), Contains("Can still buy: 2"));
    Click("SaleInfoPopup/Close");
    Click("Sale/Inactive/Start");
    EXPECT_THAT(Dialog(), HasSubstr("2 sales left"));
    Click("Confirm");
    ASSERT_TRUE(ActiveClanSaleState::Instance().IsActive()) << Dialog();
    // Left open on purpose, so that the guest's purchase arrives while the leader is reading.
    Click("Sale/Info");
    guest.On([&] {
        guest.Settle();
        // He comes by the common shop, where the offer of the clan must lead him on to the clan's
        // own.
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
        guest.Settle();
        EXPECT_THAT(Texts("ClanSaleKit"), AllOf(Contains("Your clan buys together now"), Contains("20-44%")));
        guest.Click("ClanSaleKit/Buy");
        ASSERT_EQ(guest.Screen(), "ClanShopScreen");
        guest.Click("Kit3201/Buy");
        guest.Click("Body/Confirm");
        EXPECT_EQ(guest.Screen(), "KitOpeningScreen") << guest.Dialog();
        EXPECT_TRUE(ActiveClanSaleState::Instance().HasParticipated());
    });
    Settle();
    EXPECT_EQ(Popup(), "SaleInfoPopup") << "he reads on while others buy";
    EXPECT_THAT(Texts("SaleInfoPopup"), Contains("Have bought: 1"));
    Click("SaleInfoPopup/Close");
    EXPECT_THAT(Texts("Sale"), Contains("1 has bought"));
    // Marks the alert as seen and then asks whether one is left, so the answer tells whether the
    // dot would come back by itself.
    const auto hasDotOnceSeen = [] {
        UI::AlertManager::DeactivateAlerts<UI::ClanSaleAlert>();
        return UI::AlertManager::HasAlert<UI::ClanSaleAlert>();
    };
    EXPECT_FALSE(hasDotOnceSeen());
    Click("Gift/Buy");
    EXPECT_EQ(Screen(), "KitOpeningScreen") << Dialog();
    // The rewards have to be looked through before the shop and its texts can be reached again.
    SeeRewards();
    EXPECT_TRUE(ActiveClanSaleState::Instance().RewardIsTaken());
    EXPECT_THAT(Texts("Sale"), testing::Not(Contains("A gift"))) << "he has it";
    Click("Sale/Info");
    EXPECT_THAT(Texts("SaleInfoPopup"), Contains("The whole clan buys together."));
    Click("Have bought: 1");
    EXPECT_THAT(Texts("Names"), Contains(HasSubstr(guest.Served().name)));
}

TEST_F(ClanShopTest, WhoeverLeavesNoLongerAsksForASale) {
    ServedPlayer& other = server.AddPlayer("Lark");
    server.JoinClan(other, *player->clan);
    server.Answer(other, Meta::RequestClanSaleRequest());
    Settle();
    EXPECT_EQ(ActiveClanSaleState::Instance().RequestersCount(), 1);
    // He takes his request with him. Otherwise the count would include somebody who can't buy.
    server.Answer(other, Meta::LeaveClanRequest());
    Settle();
    EXPECT_EQ(ActiveClanSaleState::Instance().RequestersCount(), 0);
}

TEST_F(ClanShopTest, WhoseLineBrokeKnowsWhatWasBoughtMeanwhile) {
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    server.Disconnect(*player);
    // Written while he is away and without TellSale, so he can learn of it from nothing but what
    // he asks after he is back.
    player->clan->sale->participants[player->account.playerId] = Data::PPID(3201);
    const auto knows = [] {
        return ActiveClanSaleState::Instance().HasParticipated();
    };
    EXPECT_TRUE(RunUntil(knows, 20));
}

TEST_F(ClanShopTest, WhoHasBoughtOnAnotherDeviceHearsThatHeHasIt) {
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    Click("MyClan/Shop");
    Click("Kit3201/Buy");
    // Entered while his question is open. TellSale sends the news to him, and Confirm must then go
    // by it and not by what held when he was asked.
    player->clan->sale->participants[player->account.playerId] = Data::PPID(3201);
    player->clan->TellSale();
    Settle();
    Click("Body/Confirm");
    EXPECT_THAT(Dialog(), HasSubstr("You have this already"));
}

TEST_F(ClanShopTest, WhoeverIsAskedAsTheSaleEndsDoesNotBuyInTheNextOne) {
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    Click("MyClan/Shop");
    Click("Kit3201/Buy");
    const std::int64_t gold = Served().hardCurrency;
    // One second past the end, with the question still open from the old sale.
    Advance(player->clan->sale->endTime - server.Now() + 1);
    // The next sale has the same id and offers the same kit, so the id alone can't tell that the
    // question is out of date.
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    EXPECT_EQ(Served().hardCurrency, gold);
}

TEST_F(ClanShopTest, WhoseLineBrokeFindsWhatTheGiftWasInHisInbox) {
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    // Counts the messages about unseen rewards alone, whatever else is in the inbox.
    const auto messages = [this] {
        return std::ranges::count(player->Inbox(Meta::InboxType::Event), Meta::InboxMessage::Type::NotSeenRewards,
                                  &Meta::InboxMessage::type);
    };
    server.Stall<Meta::ClaimClanSaleGiftRequest>();
    ClanRequests::Instance().ClaimClanSaleGift({}, {});
    // One step lets the request go out. The answer is held back, so the gift is booked without his
    // knowledge.
    world.Step();
    server.Disconnect(*player);
    EXPECT_EQ(messages(), 1);
    world.Run(10);
    // A second break must not report the same gift again, though nothing new has been answered in
    // between.
    server.Disconnect(*player);
    EXPECT_EQ(messages(), 1) << "once";
}

// The line breaks over the answer, and again before he is told how the sale stands.
TEST_F(ClanShopTest, WhoeverAsksAgainForWhatTheSaleGaveHimReadsSo) {
    LetConfigurationRest();
    // The argument serves just to name the type. The answer to that request is held back, and the
    // question about the sale that follows the new connection is dropped, so the client goes on
    // believing that nothing has happened.
    const auto loseTheAnswer = [this]<class Request>(const Request&) {
        server.Stall<Request>();
        server.Drop<Meta::GetClanSaleStateRequest>();
    };
    // One second for the request to go out, then six for the client to come back and give up the
    // request.
    const auto breakTheLine = [this] {
        world.Run(1);
        server.Disconnect(*player);
        world.Run(6);
        EXPECT_EQ(Dialog(), "Something went wrong. Please try again.");
        Click("OK");
    };
    Click("MyClan/Shop");
    loseTheAnswer(Meta::CreateClanSaleRequest());
    Click("START THE SALE");
    Click("Body/Confirm");
    breakTheLine();
    // The sale is on already, but he doesn't know and is still offered the start. The server's
    // refusal is what brings him up to date.
    Click("START THE SALE");
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "The sale can’t be started now.");
    Click("OK");
    EXPECT_THAT(Texts("Gift"), Contains("Claim")) << "it is on";

    loseTheAnswer(Meta::ClaimClanSaleGiftRequest());
    Click("Gift/Buy");
    breakTheLine();
    // The gift is his since the first try, so the second may not give it again, and the page must
    // stop offering it.
    Click("Gift/Buy");
    EXPECT_EQ(Dialog(), "You have this reward already.");
    EXPECT_THAT(Texts("Sale"), testing::Not(Contains("A gift")));
}

TEST_F(ClanShopTest, WhoeverWasAwayFindsTheSaleInTheShop) {
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    ServedGuest guest(*this);
    // He joins after the sale was started, so he has had no message about it and must get its
    // state with the clan.
    server.JoinClan(*guest.player, *player->clan);
    guest.On([&] {
        Clan::Instance().GetMyClan(true);
        guest.Settle();
        UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
        guest.Settle();
        EXPECT_THAT(Texts("ShopScreen"), Contains("Your clan buys together now"));
    });
}

TEST_F(ClanShopTest, ASalesGiftComesNoOftenerThanOneClanHasSales) {
    int gifts = 0;
    for (const char* name : {"Owls", "Ravens", "Terns", "Gulls"}) {
        // In the first round he still has the clan of the fixture, so a new one is founded from
        // the second round on.
        if (!player->clan)
            server.AddClan(*player, name, "NEW");
        Meta::CreateClanSaleRequest start;
        start.clanSaleId = 1;
        ASSERT_EQ(server.Answer(*player, start).result, Meta::CreateClanSaleRequest::ResultType::Success);
        // A success adds 1 and a refusal 0. The sales themselves all have to start, which the
        // ASSERT above sees to.
        gifts += server.Answer(*player, Meta::ClaimClanSaleGiftRequest()).result ==
                 Meta::ClaimClanSaleGiftRequest::ResponseType::Success;
        Meta::LeaveClanRequest leave;
        leave.ignoreLastMember = true;
        server.Answer(*player, leave);
    }
    // Four new clans with a sale each would bring four gifts. He gets 2, as many as there are
    // sales for one clan.
    EXPECT_EQ(gifts, 2);
}

TEST_F(ClanShopTest, TheGiftOfASaleOfLastMonthTakesNoneFromThisMonth) {
    // Starts a sale, lets the given time pass and claims, so start and claim can fall on different
    // sides of a limit.
    const auto claim = [this](double secondsLater) {
        Meta::CreateClanSaleRequest start;
        start.clanSaleId = 1;
        EXPECT_EQ(server.Answer(*player, start).result, Meta::CreateClanSaleRequest::ResultType::Success);
        Advance(secondsLater);
        return server.Answer(*player, Meta::ClaimClanSaleGiftRequest()).result;
    };
    // Half an hour before the period ends. The first claim comes 3600 seconds after its sale
    // began, so it falls 1800 seconds into the next period.
    Advance(ScheduleConfig::Instance().GetCurrentTimeBounds<ClanSaleData>().endTimestamp - server.Now() - 1800);
    // Three gifts would be one too many for a single period. They all succeed because the first
    // sale began in the one before. The day that passes after each lets its sale run out.
    for (int sale = 0; sale < 3; ++sale) {
        EXPECT_EQ(claim(3600), Meta::ClaimClanSaleGiftRequest::ResponseType::Success) << sale;
        Advance(ServedClan::secondsOfDay);
    }
}

TEST_F(ClanShopTest, WhoeverLeavesTheClanLeavesItsSaleBehind) {
    ClanRequests::Instance().CreateClanSale(Data::ClanSaleId(1));
    Settle();
    ASSERT_TRUE(ActiveClanSaleState::Instance().IsActive()) << Dialog();
    ClanRequests::Instance().LeaveClan(true);
    Settle();
    ASSERT_TRUE(clan.IsEmpty());
    EXPECT_FALSE(ActiveClanSaleState::Instance().IsActive());
    // In a clan again, so the offer is absent because this one has no sale and not because he has
    // no clan.
    ClanRequests::Instance().CreateClan({.country = "de", .name = "Ravens", .tag = "RAV"});
    Settle();
    ASSERT_EQ(clan.ClanInfo().name, "Ravens");
    UIManager::Instance()->ActivateShopScreen(UI::ShopTab::Sales, -1, true);
    Settle();
    EXPECT_THAT(Texts("ShopScreen"), testing::Not(Contains("Your clan buys together now")));
}

TEST_F(ClanShopTest, WhatBuyersHaveReachedTogetherIsTheirsAlsoWhenTheClanIsGone) {
    ServedPlayer& other = server.AddPlayer("Lark");
    server.JoinClan(other, *player->clan);
    Meta::CreateClanSaleRequest start;
    start.clanSaleId = 1;
    server.Answer(*player, start);
    // Both are entered as buyers directly on the server, without kits being paid for.
    for (const ServedPlayer* buyer : {player, &other})
        player->clan->sale->participants[buyer->account.playerId] = Data::PPID(3201);
    Meta::LeaveClanRequest leave;
    leave.ignoreLastMember = true;
    // The member goes first and the leader last, so the clan ends with the second leave. What they
    // reached has to be settled by then, as there is no clan left to claim from.
    for (ServedPlayer* buyer : {&other, player})
        server.Answer(*buyer, leave);
    for (ServedPlayer* buyer : {&other, player})
        EXPECT_THAT(buyer->Inbox(Meta::InboxType::Event),
                    Contains(testing::Field(&Meta::InboxMessage::type, Meta::InboxMessage::Type::ClanSaleReward)));
}

TEST_F(ClanShopTest, TheClanPassPaysItsMembers) {
    // Enough for the first level to be claimable, and not for the whole pass, so levels remain to
    // be bought.
    Served().clanPass.progress = 450;
    Tell();
    Click("MyClan/ClanPass");
    ASSERT_EQ(Screen(), "ClanPassScreen") << Dialog();
    EXPECT_TRUE(UI::AlertManager::HasAlertsOfType(UI::ClanPassAlert::StaticType));
    EXPECT_THAT(Texts(), Contains("CLAN PASS"));
    Click("PassPopup/Body/Close");
    Click("Level1/Basic/Claim");
    EXPECT_EQ(Screen(), "KitOpeningScreen") << Dialog();
    SeeRewards();
    Click("ClanPassScreen/ElitePass");
    Click("ElitePassPopup/Body/Normal/Buy");
    Click("Body/Confirm");
    ASSERT_TRUE(Account::Instance().GetClanPassInfo()->hasElite) << Dialog();
    // Noted before he buys levels, as the purchase must move him on from wherever the pass stood.
    const int level = Account::Instance().GetClanPassInfo()->currentObjectiveInfo.levelId;
    Click("ClanPassScreen/Levels");
    EXPECT_THAT(Dialog(), testing::AllOf(HasSubstr("500"), HasSubstr("ENDS IN")));
    Click("Body/Confirm");
    EXPECT_GT(Account::Instance().GetClanPassInfo()->currentObjectiveInfo.levelId, level) << Dialog();
    SeeRewards();
    Click("ClanPassScreen/Levels");
    // Noted with the question open. The pass then ends underneath it, and Confirm must not spend
    // anything on the next one.
    const auto spent = Served().hardCurrencySpent;
    Advance(Account::Instance().GetClanPassInfo()->EndTimeout() + 10);
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "This is no longer on sale.") << "the next pass isn't the one that he was asked about";
    EXPECT_EQ(Served().hardCurrencySpent, spent);
}

TEST_F(ClanShopTest, TheNextClansPassPromisesNothingThatHeHasFromTheLastOne) {
    // Opens the pass, closes a popup that may lie over it and tells whether the first reward has
    // its check mark.
    const auto check = [this] {
        UIManager::Instance()->ActivateClanPassScreen();
        Settle();
        if (!Popup().empty())
            Press(Engine::Key::Escape);
        const auto& screen = UIManager::Instance()->CurrentScreen()->GetSceneObject();
        const auto rewards = screen.GetComponentsInChildren<UI::PassRewardView>();
        return rewards.front()->GetTransform().Find("Check")->IsActiveInHierarchy();
    };
    // The first reward is reached here but not claimed, so it has no mark yet. Leaving settles
    // what was reached, and the next clan's pass must then show it as received.
    Served().clanPass.progress = 250;
    Tell();
    EXPECT_FALSE(check());
    ClanRequests::Instance().LeaveClan(true);
    Settle();
    server.AddClan(*player, "Terns", "TRN");
    Clan::Instance().GetMyClan(true);
    Settle();
    EXPECT_TRUE(check());
}

TEST_F(ClanShopTest, AClanKeepsItsPlacesWhereNewerConfigurationHasFewer) {
    const int before = clan.ClanInfo().capacity;
    // Half the places by default. The clan has more than that now, and what it has must not be
    // reckoned anew from the smaller number.
    ClansConfig::Instance().defaultMembersLimitValue /= 2;
    Click("MyClan/Shop");
    Click("Tabs/Upgrades");
    Click("TagColor/Buy");
    Click("Body/Confirm");
    EXPECT_EQ(clan.ClanInfo().capacity, before);
    Click("MembersLimit/Buy");
    Click("Body/Confirm");
    // The five new places are added to those the clan has kept, so with 20 before it has 25.
    EXPECT_EQ(clan.ClanInfo().capacity, before + 5);
}

TEST_F(ClanShopTest, ClaimedExtraLevelsOfTheClanPassOpenTheNextOnes) {
    const ClanPass& pass = *Account::Instance().GetClanPassInfo()->passData;
    // What one round of the extra levels takes. With levels of 100 and 150 it is 250.
    std::uint32_t cycle = 0;
    // Puts him at the end of the regular levels with all of them claimed, so that whatever can be
    // claimed below is an extra level.
    for (const ClanPass::Level& level : pass.levels) {
        Served().clanPass.progress += static_cast<std::uint32_t>(level.requiredProgressDelta);
        Served().clanPass.claimedLevelIds.push_back(static_cast<std::uint8_t>(level.id));
    }
    for (const ClanPass::Level& level : pass.extraLevelCycle)
        cycle += static_cast<std::uint32_t>(level.requiredProgressDelta);
    // Exactly one round: 1'000 for the regular levels and 250 for the extra ones make 1'250.
    Served().clanPass.progress += cycle;
    Tell();
    const auto next = [] {
        return Account::Instance().GetClanPassInfo()->currentObjectiveInfo.levelId;
    };
    const int before = next();
    for (const ClanPass::Level& level : pass.extraLevelCycle)
        ClaimClanPassReward(pass.ClanPassId(), level.id, false, true, {}, {});
    Settle();
    EXPECT_FALSE(Account::Instance().GetClanPassInfo()->HasReadyToClaimRewards());
    // The round begins anew after it has been claimed, so the next level has the same id as the
    // one before.
    EXPECT_EQ(next(), before);

    // Two rounds are due together, and a single click on Claim has to bring both.
    Served().clanPass.progress += 2 * cycle;
    Tell();
    Click("MyClan/ClanPass");
    Click("PassPopup/Body/Close");
    Click("Basic/Claim");
    SeeRewards();
    EXPECT_FALSE(Account::Instance().GetClanPassInfo()->HasReadyToClaimRewards()) << "several rounds at once";

    // Marks the extra levels as claimed on the server, beside which the progress of two more
    // rounds is waiting.
    for (const ClanPass::Level& level : pass.extraLevelCycle)
        Served().clanPass.claimedExtraLevelIds.push_back(static_cast<std::uint8_t>(level.id));
    // An id that no level has must not keep the round from counting as complete.
    Served().clanPass.claimedExtraLevelIds.push_back(99); // which newer configuration lacks
    Served().clanPass.progress += 2 * cycle;
    // Refresh has to close the finished round and clear the way for the next, or the old ids would
    // hide what is ready.
    Progress::Refresh(*player);
    Tell();
    EXPECT_TRUE(Account::Instance().GetClanPassInfo()->HasReadyToClaimRewards()) << "the next round has begun";
}

} // namespace
