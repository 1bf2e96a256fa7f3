/*
 * Drives the inbox screens as a player would: mail is put on a served meta server, the game runs
 * on until it has arrived, and the tests click by path or visible text and read back what stands
 * on the screen. The fixture adds one helper for sending mail to the server, player and world it
 * inherits, which hold the state a test changes. Several tests work on both ends: they alter the
 * player's inbox on the server behind the game's back, cut the line or refuse a request, then
 * check what the screens make of it. The order matters there, since a letter that arrives before a
 * change tests something else than one that arrives after it.
 */
#include "account/Account.h"
#include "account/PassClaims.h"
#include "account/Passes.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/Preferences.h"
#include "engine/device/Storage.h"
#include "engine/scene/Scene.h"
#include "guide/NavigationGraph.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "progression/passes/PassInfo.h"
#include "servers/meta/operations/Rewards.h"
#include "social/InboxConfig.h"
#include "ui/ServedMenus.h"
#include "ui/social/InboxScreen.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>

using namespace Game;
using testing::AllOf;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

struct InboxTest : ServedMenus {
    // Puts one letter into the player's inbox and settles, so that the caller can open screens or
    // check alerts straight away. Tests that need the mail to come while the player is offline, or
    // with unusual rewards, call server.SendMail themselves and have to wait on their own.
    void Send(Meta::InboxType inbox, Meta::InboxMessage::Type type, const std::string& id, int cash,
              const std::string& sender = "Sam") {
        Meta::InboxMessage message;
        message.id = id;
        message.type = type;
        message.sortKey = id + ":1797000000";
        // The one binding depends on the inbox: a gift carries the bare name of its sender, other
        // letters a text key. So sender has no effect outside the gift inbox.
        if (type != Meta::InboxMessage::Type::EventEnd) // an old one, which doesn't say which event it was
            message.bindings = {inbox == Meta::InboxType::Gift ? sender : "inbox_daily_header"};
        // With cash 0 the letter has no rewards at all, rather than a reward of nothing. The check
        // also keeps a negative amount from wrapping round in the unsigned cast.
        if (cash > 0) {
            Meta::KitReward& reward = message.rewards.emplace_back();
            reward.type = Meta::KitRewardType::SoftCurrency;
            reward.amount = static_cast<std::uint32_t>(cash);
        }
        server.SendMail(*player, inbox, message);
        Settle();
    }
};

TEST_F(InboxTest, EverythingThatTheServerTellsHasWords) {
    using enum Meta::InboxMessage::Type;
    // Goes by the numeric order of the enum, from KickedOutOfClan up to but not including Gift. A
    // type added between the two is checked without touching this test; one added after Gift is
    // not. The number is printed on failure, to tell which type has no entry.
    for (int type = static_cast<int>(KickedOutOfClan); type < static_cast<int>(Gift); ++type)
        EXPECT_TRUE(InboxConfig::Instance().GetEvent(static_cast<Meta::InboxMessage::Type>(type))) << type;
    Send(Meta::InboxType::Event, KickedOutOfClan, "clan", 0);
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    Click("You are out of the clan");
    EXPECT_THAT(Texts("Message"), testing::IsSupersetOf({HasSubstr("excluded you"), HasSubstr("again after 1 day.")}));
    // There is no Settle between hiding and the next click, so the same letter is opened again
    // right after its popup was told to go.
    Engine::Scenes::FindObject<UI::InboxMessagePopup>()->Hide(false);
    Click("You are out of the clan");
    EXPECT_THAT(Texts("Message"), Contains(HasSubstr("excluded you"))) << "also while it still faded";
}

TEST_F(InboxTest, TheStoresPagesTellOfTheNewestRelease) {
    std::vector<InboxConfig::Note>& notes = InboxConfig::Instance().notes;
    // As plain strings "3.9" would come after "3.10", because '9' is greater than '1'. Compared
    // part by part, 10 is greater than 9, so the first note has to win, and it's the one with the
    // clans headline expected below.
    notes[0].releaseVersion = "3.10";
    notes[1].releaseVersion = "3.9";
    std::vector<std::string> lines;
    // The listener writes into the local lines, so it has to be removed before they go out of
    // scope. That happens ahead of the ASSERT below, which would leave the test early if it
    // failed.
    const int listener =
        Engine::Log::AddListener([&](Engine::LogLevel, std::string_view line) { lines.emplace_back(line); });
    InboxConfig::Instance().PrintChangelogForAppStore();
    EXPECT_THAT(lines, testing::SizeIs(23));
    EXPECT_THAT(lines.front(), testing::StartsWith("English (U.S.)\nWelcome to the clans\n"));
    // Both printouts go through the same listener, so the first has to be cleared away before the
    // second is counted. The first arrives as 23 log lines, the second as a single one with all
    // languages in it, each between its own tags.
    lines.clear();
    InboxConfig::Instance().PrintChangelogForGooglePlay();
    Engine::Log::RemoveListener(listener);
    ASSERT_THAT(lines, testing::SizeIs(1));
    EXPECT_THAT(lines.front(), testing::AllOf(testing::StartsWith("<en-US>\nWelcome to the clans\n"),
                                              HasSubstr("\n</en-US>\n<ar>\n"), testing::EndsWith("\n</uk-UA>")));
}

TEST_F(InboxTest, MessagesAreReadClaimedAndDeleted) {
    using enum Meta::InboxMessage::Type;
    Send(Meta::InboxType::Event, EventEnd, "lanterns", 250);
    Send(Meta::InboxType::Event, NotSeenRewards, "unseen", 150);
    for (const int node : {3500, 56})
        EXPECT_TRUE(UI::NavigationGraph::IsPainted(Data::UINavigationNodeId(node))) << "dots lead there";
    Click("Navigation/Menu/Open");
    Click("Navigation/Menu/Buttons/Inbox");
    EXPECT_EQ(Screen(), "InboxMessagesScreen");
    EXPECT_THAT(Texts("News"), Contains("Welcome to the clans"));
    EXPECT_THAT(Texts("News"), Not(Contains("Show older ones"))) << "there are none";
    Click("Welcome to the clans");
    EXPECT_THAT(Texts("Message"), Contains(HasSubstr("In a clan")));
    EXPECT_THAT(Texts("Message"), Not(Contains("OK"))) << "news stay";

    Click("Tabs/Events");
    Click("The event is over");
    EXPECT_THAT(Texts("Message"), Contains("11/12/2026"));
    // A reference into the server's inbox, so it shows what the server knows and not just what the
    // screen shows. It's the first letter sent. Use it only before the delete below, which may
    // take the element away.
    const auto& message = player->Inbox(Meta::InboxType::Event).front();
    EXPECT_EQ(message.state, Meta::InboxMessage::State::Read);
    Click("Message/Claim");
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    // Claiming leads to the opening screen, and the rewards have to be seen through before the
    // inbox is back and can be clicked.
    SeeRewards();
    EXPECT_EQ(Screen(), "InboxMessagesScreen");
    // The player starts with 10'000, and only the 250 of the first letter are added. The 150 of
    // the second are still unclaimed.
    EXPECT_EQ(Account::Instance().SoftCurrency(), 10'250);
    Click("Message/Delete");
    EXPECT_THAT(Texts("Events"), Not(Contains("The event is over")));
    EXPECT_THAT(Texts("Events"), Contains("Daily quests: your rewards"));

    // Has to be set up before the click, as opening the letter is what sends the new state. A
    // refused reading passes without dialog or logged error, unlike a refused claim, which shows
    // both in the test of what was claimed elsewhere.
    server.Refuse<Meta::UpdateInboxMessageStateRequest>(
        Meta::UpdateInboxMessageStateRequest::ResponseType::InvalidStateTransition);
    Click("Daily quests: your rewards");
    EXPECT_EQ(Dialog(), "") << "what can't be read now is read later";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(InboxTest, WhatGotLostIsAskedForAgain) {
    Send(Meta::InboxType::Event, Meta::InboxMessage::Type::EventEnd, "lanterns", 250);
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    // Set up before the language changes, since new texts make the game ask for its messages
    // again. With these requests unanswered the line is expected to go down and come back, hence
    // the two waits: first for not being authed, then for being authed.
    for (int inbox = 0; inbox < 3; ++inbox)
        server.Drop<Meta::GetInboxMessagesRequest>();
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    EXPECT_TRUE(RunUntil([] { return !Meta::ServerConnection::Instance()->IsAuthed(); }, 20));
    EXPECT_TRUE(RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 20));
    Settle();
    // The German title can only stand here if the messages were asked for once more after the line
    // came back.
    EXPECT_THAT(Texts("Events"), Contains("Das Event ist vorbei"));
}

TEST_F(InboxTest, WhatCameOrWasClaimedElsewhereMeanwhileIsKnown) {
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    // Cut before the mail is sent, so the letter can't reach the open screen as it arrives and has
    // to be found after the return.
    server.Disconnect(*player);
    Meta::InboxMessage message;
    message.id = "lanterns";
    message.type = Meta::InboxMessage::Type::EventEnd;
    message.rewards.emplace_back().type = Meta::KitRewardType::SoftCurrency;
    server.SendMail(*player, Meta::InboxType::Event, message);
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    Settle();
    Click("The event is over");
    // Changes the entries on the server by reference, without telling the game. The game still
    // offers the claim, the server refuses it as an invalid transition, and after the dialog the
    // button has to be gone.
    for (Meta::InboxMessage& own : player->Inbox(Meta::InboxType::Event))
        own.state = Meta::InboxMessage::State::RewardClaimed; // on another device
    Click("Message/Claim");
    EXPECT_THAT(Dialog(), HasSubstr("This didn’t work"));
    Click("OK");
    EXPECT_THAT(Texts("Message"), Not(Contains("Claim")));
    EXPECT_THAT(world.Errors(),
                Contains("Couldn't set message lanterns state to Claimed due to: InvalidStateTransition"));
}

TEST_F(InboxTest, AnOldLetterStaysOpenWhenTheLineComesBack) {
    // Sent before the sixty others, which makes it the oldest of 61 letters, so the first page
    // alone needn't contain it when the inbox is loaded anew.
    Send(Meta::InboxType::Event, Meta::InboxMessage::Type::Refund, "refund", 0);
    for (int i = 0; i < 60; ++i) // more than a page
        server.SendMail(*player, Meta::InboxType::Event,
                        {.id = std::to_string(i), .type = Meta::InboxMessage::Type::EventEnd});
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    Click("You get something back");
    server.Disconnect(*player);
    ASSERT_TRUE(RunUntil([&] { return player->IsOnline(); }, 30));
    Settle();
    EXPECT_THAT(Texts("Message"), Contains("This has been returned to you."));
}

TEST_F(InboxTest, WhoHasGotItMeanwhileReadsWhatHeGetsInstead) {
    using enum Meta::KitRewardType;
    const Meta::KitReward hat{.type = Hat, .hatId = Data::HatId(3)};
    const Meta::KitReward finish{.type = WeaponSkin, .weaponSkinId = Data::WeaponSkinId(2)};
    // Shards of the very finish above. The letter holds the hat and these shards, but never the
    // finish itself.
    const Meta::KitReward shards{.type = WeaponSkinShards,
                                 .weaponSkinId = finish.weaponSkinId,
                                 .weaponClass = WeaponIdExtensions::GetData(Data::WeaponId(1))->classType,
                                 .shards = 5};
    server.SendMail(*player, Meta::InboxType::Event,
                    {.type = Meta::InboxMessage::Type::EventEnd, .rewards = {hat, shards}});
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    // Each round takes one name out of the letter: owning the hat removes "Top Hat", and owning
    // the whole finish removes "Dune", since its shards are then of no use. The hat from the first
    // round stays owned in the second.
    for (const auto& [name, given] : {std::pair("Top Hat", hat), std::pair("Dune", finish)}) {
        Click("The event is over");
        EXPECT_THAT(Texts("Message"), Contains(HasSubstr(name)));
        Click("Navigation/Home");
        server.Give(*player, {given});
        Open<UI::InboxMessagesScreen>();
        Click("The event is over");
        EXPECT_THAT(Texts("Message"), Not(Contains(HasSubstr(name))));
        Click("Navigation/Home");
        Open<UI::InboxMessagesScreen>();
    }
}

// What comes with it makes the inbox look again, while the letter for who doesn't live to see it still lies there.
TEST_F(InboxTest, WhatHeHasSeenComingIsNoNews) {
    const Meta::KitReward hat{.type = Meta::KitRewardType::Hat, .hatId = Data::HatId(3)};
    server.SendMail(*player, Meta::InboxType::Event, {.type = Meta::InboxMessage::Type::EventEnd, .rewards = {hat}});
    // The letter has to arrive while he doesn't own the hat yet. Granted earlier, the hat would
    // already be known when the letter comes.
    Settle();
    Goods::Grant(*player, hat); // he hears of it with the next answer
    // Any answer from the server would carry the news of the hat; claiming a pass reward brings
    // one, together with something that makes the inbox look again.
    ClaimBattlePassReward(Account::Instance().GetBattlePassInfo()->passData->BattlePassId(), 1, false, {}, {});
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    EXPECT_THAT(Texts("InboxMessagesScreen"), AllOf(Contains("The event is over"), Not(Contains("Your rewards"))));
}

TEST_F(InboxTest, WhatStaysUselessIsntAskedForAgainAndAgain) {
    const Meta::KitReward points{.type = Meta::KitRewardType::ClanPassPoints, .amount = 20}; // he has no clan
    server.SendMail(*player, Meta::InboxType::Event, {.type = Meta::InboxMessage::Type::EventEnd, .rewards = {points}});
    Tell();
    LetConfigurationRest(); // newer texts ask again
    // Only the difference counts, so the number is taken after everything that may rightly ask has
    // come to rest. A reward he can't use must not lead to further requests while the world runs
    // on.
    const int asked = server.Count<Meta::GetInboxMessagesRequest>();
    world.Run(3);
    EXPECT_EQ(server.Count<Meta::GetInboxMessagesRequest>(), asked);
}

TEST_F(InboxTest, WhatWasLookedAtIsNoNewsAnyMore) {
    Send(Meta::InboxType::Event, Meta::InboxMessage::Type::EventEnd, "lanterns", 250);
    Send(Meta::InboxType::Gift, Meta::InboxMessage::Type::Gift, "gift", 0);
    Open<UI::InboxMessagesScreen>();
    // Looking at the tab is enough to quiet the gifts; the letter itself isn't opened. The events
    // keep their alert, because their tab wasn't visited.
    Click("Tabs/Gifts");
    Press(Engine::Key::Escape);
    EXPECT_TRUE(UI::AlertManager::GetAlerts<UI::GiftInboxMessagesAlert>().empty());
    EXPECT_FALSE(UI::AlertManager::GetAlerts<UI::EventInboxMessagesAlert>().empty()) << "he hasn't been there";
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    Settle();
    EXPECT_TRUE(UI::AlertManager::GetAlerts<UI::GiftInboxMessagesAlert>().empty()) << "they aren't new in German";

    // Back to English, because the clicks below find the letter by its English title.
    LocalSettings::Instance().SetLanguage(Meta::Language::English);
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Events");
    Click("The event is over");
    // The first press closes the letter, the second the inbox.
    Press(Engine::Key::Escape);
    Press(Engine::Key::Escape);
    EXPECT_TRUE(UI::AlertManager::GetAlerts<UI::EventInboxMessagesAlert>().empty()) << "he has read it";

    // The later start reads from the same storage folder, so what was looked at has to be written
    // there first.
    Engine::Preferences::Save();
    server.Disconnect(*player);
    player->goneAt = 1; // long ago, so that it is he who comes back
    LaterStart later(server, Engine::Storage::Folder());
    EXPECT_TRUE(UI::AlertManager::GetAlerts<UI::EventInboxMessagesAlert>().empty());
    EXPECT_TRUE(UI::AlertManager::GetAlerts<UI::GiftInboxMessagesAlert>().empty()) << "nor at the next start";
}

TEST_F(InboxTest, WhoComesBackSeesTheNewestFirst) {
    for (int i = 0; i < 12; ++i)
        Send(Meta::InboxType::Event, Meta::InboxMessage::Type::EventEnd, "lanterns" + std::to_string(i), 0);
    const auto open = [this] {
        Open<UI::InboxMessagesScreen>();
        Click("Tabs/Events");
    };
    open();
    // The pointers are kept across closing and reopening, so the test counts on the screen keeping
    // its lists. The right one is recognised by its 12 entries, the number sent above; another
    // list of that length would make the choice ambiguous.
    const auto lists =
        UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>();
    const auto events = std::ranges::find_if(lists, [](const auto* list) { return list->Data().size() == 12; });
    ASSERT_NE(events, lists.end());
    (*events)->ScrollTo(11, true);
    // The list was left at its last entry, index 11 of 12. After reopening, entry 0 has to be in
    // view again.
    Press(Engine::Key::Escape);
    open();
    EXPECT_TRUE((*events)->IsSeen(0));
}

TEST_F(InboxTest, AGiftNamesItsSenderWhateverHeIsCalled) {
    // Names with digits, dots or underscores, which could be taken for text keys like the one Send
    // binds for other letters. They have to appear as they are. Each name also serves as the id,
    // which keeps the three gifts apart.
    const std::vector<std::string> senders = {"mk2", "player.name", "max_power"};
    for (const std::string& sender : senders)
        Send(Meta::InboxType::Gift, Meta::InboxMessage::Type::Gift, sender, 100, sender);
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Gifts");
    for (const std::string& sender : senders)
        EXPECT_THAT(Texts("Gifts/List"), Contains("From " + sender));
}

TEST_F(InboxTest, WhatIsInACrateFromAFriendIsSeenOnceItIsOpen) {
    ServedPlayer& sam = server.AddPlayer("Sam");
    sam.friends = {player->account.playerId};
    // Exactly the price of the gift, so the purchase can be paid.
    sam.account.hardCurrency = 30;
    Meta::GiftGoodsRequest request;
    request.goodsSetId = Data::PPID(73);
    request.goodsId = 3;
    request.currency = Meta::Currency::Hard;
    request.price = 30;
    request.recipientPlayerIds = sam.friends;
    // He has to be away before Sam's request is answered, so the news of the gift is told on his
    // return and not as it happens.
    server.Disconnect(*player);
    server.Answer(sam, request);
    ASSERT_TRUE(RunUntil([this] { return player->IsOnline(); }));
    world.Run(2);
    EXPECT_THAT(Texts("PassingNews"), Contains(HasSubstr("Sam</color> sent you a gift"))) << "he was away";
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Gifts");
    EXPECT_THAT(Texts("Gifts/List"), AllOf(Contains("From Sam"), Contains("1 × Common Crate")));
    Click("List/Claim");
    SeeRewards();
    EXPECT_THAT(Texts("Gifts/List"), Not(Contains("1 × Common Crate")));
}

TEST_F(InboxTest, GiftsAreClaimedWhereTheyStandOrAllAtOnce) {
    for (const char* id : {"one", "two", "three"})
        Send(Meta::InboxType::Gift, Meta::InboxMessage::Type::Gift, id, 100);
    Open<UI::InboxMessagesScreen>();
    Click("Tabs/Gifts");
    EXPECT_THAT(Texts("Gifts/List"), Contains("From Sam"));
    Click("ClaimAll");
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    SeeRewards();
    // 10'000 to start with and three gifts of 100, from one click.
    EXPECT_EQ(Account::Instance().SoftCurrency(), 10'300);
    Send(Meta::InboxType::Gift, Meta::InboxMessage::Type::Gift, "four", 100);
    Click("Tabs/Gifts");
    // Marks the gifts as claimed on the server only, the new fourth one included, so the game
    // still takes that one for claimable. Claiming all then has to end quietly, where claiming a
    // single letter shows a dialog.
    for (Meta::InboxMessage& own : player->Inbox(Meta::InboxType::Gift))
        own.state = Meta::InboxMessage::State::RewardClaimed; // on another device
    Click("ClaimAll");
    EXPECT_EQ(Dialog(), "") << "there was nothing to claim";
    EXPECT_EQ(Screen(), "InboxMessagesScreen");
    // This empties the list only if the game has learned from the attempt that the fourth gift was
    // claimed too.
    Click("RemoveClaimed");
    EXPECT_THAT(Texts("Gifts"), Contains("No messages"));
    Click("Tabs/News");
    // The dot at the inbox also stands for unread news, so this has to be read before the node can
    // be expected unpainted.
    Click("Welcome to the clans"); // which everybody gets
    EXPECT_FALSE(UI::NavigationGraph::IsPainted(Data::UINavigationNodeId(56))) << "all is claimed";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
