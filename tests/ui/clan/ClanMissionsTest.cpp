/*
 * Tests clan missions from both ends: by clicks and requests of a test client, and by changes made
 * directly to the clan on the server. Mostly a clan is added, heroes are sent, time or progress is
 * moved on, and then states, balances and inboxes are compared. The server's clan and the client's
 * Clan::Instance() are separate copies. After a change on the server a test therefore has to ask
 * again with GetMyClanMissions(true), or call Changed, and then Settle before it looks at the
 * client. UpdateMissions brings the server's missions up to the present time.
 */
#include "account/Account.h"
#include "config/MovedConfiguration.h"
#include "content/heroes/HeroData.h"
#include "engine/device/Preferences.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "guide/Alerts.h"
#include "guide/NavigationGraph.h"
#include "guide/NavigationNode.h"
#include "meta/CheatType.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/SessionMessages.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Goods.h"
#include "social/clan/Clan.h"
#include "social/clan/ClanRequests.h"
#include "ui/ServedMenus.h"
#include "ui/clan/ClanMissionsSelectHeroTab.h"
#include "ui/progress/QuestsScreen.h"

#include <algorithm>

using namespace Game;
using testing::Contains, testing::HasSubstr, testing::Not;

namespace {

// The player must be in a clan already. The clan is fetched before its screen opens, since the
// button is on the page of his own clan, and the missions are fetched last, so that callers can
// use Missions().front() at once.
void OpenMissions(ServedMenus& menus) {
    Clan::Instance().GetMyClan(true);
    menus.Settle();
    UIManager::Instance()->ActivateClanScreen();
    menus.Settle();
    menus.Click("MyClan/OpenMissions");
    Clan::Instance().GetMyClanMissions(true);
    menus.Settle();
}

// There a button of its own leads to the missions, which are a page of the quests.
TEST_F(ServedMenus, WhoLooksAtHisClanIsLedToReadyQuestsByTheMenu) {
    server.AddClan(*player, "Owls", "OWL");
    Clan::Instance().GetMyClan(true);
    Settle();
    UIManager::Instance()->ActivateClanScreen();
    Settle();
    const NavigationNodesCollection& nodes = NavigationNodesCollection::Instance();
    // The node of the alert is named directly, so no quest has to be ready in fact. What is tested
    // is the way that leads there.
    UI::NavigationGraph::UpdatePathsToAlerts({nodes.GetNavigatioNodeIdByAlertType(UI::PeriodicQuestAlert::StaticType)},
                                             {});
    EXPECT_TRUE(UI::NavigationGraph::IsPainted(nodes.GetNavigatioNodeIdByScreenType<UI::QuestsScreen>()));
}

TEST_F(ServedMenus, HeroesGoOnAClanMissionAndBringItsReward) {
    server.AddClan(*player, "Owls", "OWL");
    Clan::Instance().GetMyClan(true);
    Settle();
    UIManager::Instance()->ActivateClanScreen();
    Settle();
    Click("MyClan/OpenMissions");
    ASSERT_EQ(Screen(), "QuestsScreen") << Dialog();
    Clan::Instance().GetMyClanMissions(true);
    Settle();
    // front() is used from here on, so there must be exactly one mission.
    ASSERT_EQ(Clan::Instance().Missions().size(), 1u);
    const std::string mission = "Mission" + std::to_string(Clan::Instance().Missions().front().id);
    // Reads the list anew at each call, because a refresh may have replaced its entries.
    const auto state = [] {
        return Clan::Instance().Missions().front().state;
    };

    Click(mission);
    // Gives the page time to change to the choice of heroes before one is clicked.
    world.Run(1);
    Click("Hero1");
    Click("ClanHeroes/All");
    Click("ClanHeroes/Send");
    EXPECT_EQ(state(), Meta::ClanMission::State::HasHeroes) << Dialog();
    EXPECT_EQ(Account::Instance().GetHeroMissionState(Data::HeroId(1)), HeroData::MissionState::Mission);
    // This refers into the client's list and is read before the next request may change it. data
    // comes from the configuration and is used down to the end.
    const Meta::ClanMission& sent = Clan::Instance().Missions().front();
    const ClanMissionData& data = *ClanMissionsPoolsDataCollection::Instance().GetClanMission(sent.id);
    float perDay = 0;
    for (const HeroData* hero : Account::Instance().GetAllUnlockedHeroes())
        perDay += data.GetHeroProgressPower(*hero);
    // The time left must agree with the power of the heroes sent: 600 points in 43'200 seconds are
    // 1200 a day, and that has to be the sum over the unlocked heroes, give or take 1.
    EXPECT_NEAR(sent.requiredProgress * 86400 / static_cast<double>(sent.completionTimeout), perDay, 1);
    const auto shown = Engine::Scenes::FindObjects<UI::ClanMissionSelectHeroElement>();
    const auto hero = std::ranges::find(shown, "Hero1", [](auto* card) { return card->GetSceneObject().name; });
    ASSERT_NE(hero, shown.end());
    EXPECT_FALSE((*hero)->GetTransform().Find("Fade")->IsActiveInHierarchy()) << "he can be taken back";

    Click("Hero1");
    Click("ClanHeroes/TakeBack");
    EXPECT_EQ(Account::Instance().GetHeroMissionState(Data::HeroId(1)), HeroData::MissionState::Ready);
    // He is sent once more, so that the next step finds him on the mission.
    Click("Hero1");
    Click("ClanHeroes/Send");

    // Another device of his takes him back while he is chosen for it.
    Click("Hero1");
    // The request goes past the page, which still has Hero1 chosen when the answer comes. Choosing
    // and sending him afterwards must work as usual, and the reward below needs him at work.
    ClanRequests::HeroesOnMission away;
    away.missionId = static_cast<std::uint16_t>(Account::Instance().GetHeroCurrentMission(Data::HeroId(1)));
    away.heroIds = {Data::HeroId(1)};
    ClanRequests::Instance().TakeHeroFromClanMission({away});
    Settle();
    Click("Hero1");
    Click("ClanHeroes/Send");
    Click("Navigation/Home");

    ServedClan& clan = *player->clan;
    // Fills the progress on the server, so no time has to pass. The client learns of it with the
    // next GetMyClanMissions.
    clan.clan.missions.front().progress = clan.clan.missions.front().requiredProgress;
    clan.clan.doublers = 50;
    Served().premiumStatus = Meta::Account::PremiumStatus::Active;
    // Adds cash, gold and intel as plain numbers, so the sum grows by the amount of the reward
    // whichever of them it is paid in.
    const auto wealth = [&] { // the day decides what a mission brings
        std::int64_t sum = Served().softCurrency + Served().hardCurrency;
        for (const Meta::Account::Intel& intel : Served().intels)
            sum += intel.amount;
        return sum;
    };
    // Taken before the client asks again, so that whatever the finished mission pays falls into
    // the difference.
    const std::int64_t before = wealth();
    Clan::Instance().GetMyClanMissions(true);
    Settle();
    EXPECT_EQ(state(), Meta::ClanMission::State::Ready);
    Click(mission);
    world.Run(1);
    EXPECT_EQ(Screen(), "KitOpeningScreen") << Dialog();
    EXPECT_EQ(Account::Instance().GetHeroMissionState(Data::HeroId(1)), HeroData::MissionState::Ready);
    // The club pass doubles his own reward, and doublers the clan's. All of it is his merit.
    EXPECT_EQ(wealth(), before + 2 * data.PersonalRewardValue());
    // The 50 doublers are used up and add one each: a ClanReward of 200 makes 250.
    const auto reward = static_cast<std::uint64_t>(data.ClanReward()) + 50;
    EXPECT_EQ(clan.clan.clanCurrency, reward);
    EXPECT_EQ(clan.clan.doublers, 0);
    const Meta::ClanMember& member = Clan::Instance().ClanInfo().members.front();
    // He alone has worked on it, so the whole progress is put down to him.
    EXPECT_EQ(member.progressPoints, clan.clan.missions.front().requiredProgress);
    EXPECT_EQ(member.clanCurrency, reward);
    EXPECT_EQ(member.clanPassPoints.front().value, reward);
    constexpr int regattaOfClans = 2;
    EXPECT_EQ(player->competitions[regattaOfClans].points, reward);
}

TEST_F(ServedMenus, NewClanMissionsComeWhenTheTimeOfTheOldOnesIsUp) {
    constexpr int evening = 3600 * 3;
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    // Set before the client first asks, so that the time it is told is at most these 10'800
    // seconds.
    clan.missionsUntil = server.Now() + evening;
    OpenMissions(*this);
    ASSERT_LE(Clan::Instance().MissionsTimeout(), evening);
    // Chosen so that the page's text can be recognised below, and unfinished, so that the mission
    // fails.
    clan.clan.missions.front().requiredProgress = 2'000;
    clan.clan.missions.front().progress = 1'234;
    // Puts the clock 2.5 seconds before the end: if 10'000 are left, it goes on by 9'997.5. The
    // client must then wait out the rest by itself.
    world.world.clock.utcAtStart += clan.missionsUntil - server.Now() - 2.5;
    Clan::Instance().GetMyClanMissions(true);
    // The old time can only shrink from evening, so a longer one proves that new missions have
    // come.
    EXPECT_TRUE(RunUntil([] { return Clan::Instance().MissionsTimeout() > evening; }, 5))
        << "it asks once, and not a moment too early";
    Settle();
    EXPECT_THAT(Texts("QuestsScreen"), testing::IsSupersetOf({HasSubstr("1,234 / "), HasSubstr("Failed")}))
        << "what became of the old one";
}

// It was done in the night, and the next ones are there.
TEST_F(ServedMenus, TheClanSeesWhatAMissionHasBroughtThatNobodyHasLookedAfter) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    OpenMissions(*this);
    // One point is all it takes, so a single hero is done long before the day is over.
    clan.clan.missions.front().requiredProgress = 1;
    ClanRequests::Instance().SendHeroesToClanMission({Data::HeroId(1)}, clan.clan.missions.front().id);
    Settle();
    // Moves the clock alone. The mission is settled when somebody next asks for it, which the
    // following line does.
    world.world.clock.utcAtStart += 86'400;
    Clan::Instance().GetMyClanMissions(true);
    Settle();
    // Nobody has claimed anything here, so the clan's share must not wait for a click.
    EXPECT_GT(clan.clan.clanCurrency, 0u);
    EXPECT_EQ(Clan::Instance().ClanCurrency(), static_cast<std::int64_t>(clan.clan.clanCurrency));
}

TEST_F(ServedMenus, WhoseServerIsAwaySeesHowFarHisHeroesMustBe) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    OpenMissions(*this);
    clan.clan.missions.front().requiredProgress = 300; // less than a day for them
    ClanRequests::Instance().SendHeroesToClanMission({Data::HeroId(1), Data::HeroId(2), Data::HeroId(3)},
                                                     Clan::Instance().Missions().front().id);
    Settle();
    // A copy and not a reference, since the values must outlast the later starts.
    const Clan::ClanMission before = Clan::Instance().Missions().front();
    const std::string folder = Engine::Storage::Folder();
    ASSERT_TRUE(Engine::Preferences::Save()) << "as a game does that is closed";
    for (const double share : {0.5, 1.0}) {
        // Enough dropped logins for a whole start, so the game has nothing but what it stored.
        // They are added anew for each of the two starts.
        for (int i = 0; i < 50; ++i)
            server.Drop<Meta::AuthRequest>();
        // Set from the beginning of the mission and not added to the last value, so the rounds
        // don't build on each other. From 1'000 to 5'000 a share of 0.5 gives 3'000.
        world.world.clock.utcAtStart = before.initTime + share * (before.completionTime - before.initTime);
        LaterStart later(server, folder);
        const Clan::ClanMission& mission = Clan::Instance().Missions().at(0);
        // Half the time must show about 150 of the 300 points, and the whole time about 300.
        EXPECT_NEAR(mission.progress, share * before.requiredProgress, 2);
        EXPECT_EQ(mission.state == Meta::ClanMission::State::Ready, share == 1);
        // Once it is done there is no end to foretell, so this is checked for the first half
        // alone.
        if (share < 1)
            EXPECT_NEAR(mission.completionTime, before.completionTime, 100);
    }
}

TEST_F(ServedMenus, WhoChoosesHeroesForAMissionHearsThatItIsOver) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    OpenMissions(*this);
    Click("Mission" + std::to_string(Clan::Instance().Missions().front().id));
    world.Run(1);
    Click("Hero1");
    Meta::ClanMission& mission = clan.clan.missions.front();
    mission.progress = mission.requiredProgress; // by the others
    // UpdateMissions takes note of the full progress, and Changed tells the members. Without the
    // second his page would go on offering the choice.
    clan.UpdateMissions();
    clan.Changed();
    Settle();
    EXPECT_THAT(Texts("QuestsScreen"), testing::Contains(testing::StartsWith("Your clan has done all its missions")));
}

TEST_F(ServedMenus, AHeroWhomNewerConfigurationLacksIsNoLongerChosen) {
    server.AddClan(*player, "Owls", "OWL");
    OpenMissions(*this);
    Click("Mission" + std::to_string(Clan::Instance().Missions().front().id));
    world.Run(1);
    Click("Hero1");
    Data::AbstractDataCollection& heroes = HeroesDataCollection::Instance();
    std::erase(heroes.elements, heroes.GetItem(1));
    // Lookups by id go through a cache, which would still find the erased hero.
    heroes.ResetCache();
    // News of the account makes the open page look at its choice again.
    Tell();
    EXPECT_THAT(Texts("QuestsScreen"), Contains(HasSubstr("Choose whom to send")));
}

TEST_F(ServedMenus, EverybodySeesThatAMissionHasLostItsHero) {
    ServedGuest mate(*this);
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    server.JoinClan(*mate.player, clan);
    clan.UpdateMissions();
    clan.Changed();
    Settle();
    // Looks at both clients. Within mate.On, Clan::Instance() is the mate's, so the same isSeen
    // answers for him there.
    const auto see = [&](Meta::ClanMission::State state) {
        const auto isSeen = [state] {
            return Clan::Instance().Missions().front().state == state;
        };
        Settle();
        EXPECT_TRUE(isSeen());
        mate.On([&] {
            mate.Settle();
            EXPECT_TRUE(isSeen());
        });
    };
    ClanRequests::Instance().SendHeroesToClanMission({Data::HeroId(1)}, clan.clan.missions.front().id);
    see(Meta::ClanMission::State::HasHeroes);
    // The mission must fall back to having no heroes, for the mate as well, who did nothing
    // himself.
    ClanRequests::Instance().WakeUpHero(Data::HeroId(1));
    see(Meta::ClanMission::State::HasNoHeroes);
}

TEST_F(ServedMenus, WhoSendsTooFewHeroesReadsItBefore) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    // Creates the missions, so that there is one to change before the client first sees it.
    clan.UpdateMissions();
    // Far more than one hero can do in the time. The warning must nevertheless wait until somebody
    // is chosen.
    clan.clan.missions.front().requiredProgress = 100'000;
    OpenMissions(*this);
    const auto warns = Contains(HasSubstr("needs more heroes"));
    EXPECT_THAT(Texts("QuestsScreen"), Not(warns));
    Click("Mission" + std::to_string(Clan::Instance().Missions().front().id));
    world.Run(1);
    EXPECT_THAT(Texts("QuestsScreen"), Not(warns));
    Click("Hero1");
    EXPECT_THAT(Texts("QuestsScreen"), testing::AllOf(warns, Contains(HasSubstr("Watch the harbour")))) << "for which";
}

// Even when his account has begun anew since, and knows of no mission.
TEST_F(ServedMenus, WhoLeavesTheClanTakesHisWorkAlong) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    clan.UpdateMissions();
    Meta::ClanMission& mission = clan.clan.missions.front();
    // With one point needed, any work of his that was left behind would finish the mission in the
    // two days below.
    mission.requiredProgress = 1;
    ServedPlayer& mate = server.AddPlayer("Wren");
    server.JoinClan(mate, clan);
    Meta::SendHeroesToClanMissionRequest send;
    send.missionId = mission.id;
    send.heroIds = {Data::HeroId(1)};
    // The server answers for Wren directly, as he has no client in this test.
    server.Answer(mate, send);
    EXPECT_GT(clan.work[mission.id].pointsPerDay, 0);
    Meta::UseCheatRequest anew;
    // The new account no longer says that a hero is away, so leaving has to clear the work by what
    // the clan itself has noted.
    anew.type = Meta::CheatType::ResetAccount;
    server.Answer(mate, anew);
    server.Answer(mate, Meta::LeaveClanRequest());
    server.Advance(86'400 * 2);
    clan.UpdateMissions();
    // Nothing paid after two days means that his heroes' work went with him.
    EXPECT_EQ(clan.clan.clanCurrency, 0u);
}

TEST_F(ServedMenus, AMissionThatTheConfigurationLacksForAMomentGoesOn) {
    LetConfigurationRest(); // it changes here as it is
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    clan.UpdateMissions();
    // Refers into the clan's list down to the last check, so the entry must stay where it is while
    // the configuration changes.
    Meta::ClanMission& mission = clan.clan.missions.front();
    mission.requiredProgress = 1;
    ClanRequests::Instance().SendHeroesToClanMission({Data::HeroId(1)}, mission.id);
    Settle();
    ClanMissionsPoolData& pool = *ClanMissionsPoolsDataCollection::Instance().PoolLevels().front();
    // Keeps the pool as it was, so that exactly the same missions can be put back.
    const Engine::Json known = Engine::ToJson(pool);
    Engine::FromJson(Engine::Json::Parse(R"({ "_clanMissions": [] })"), pool);
    server.Advance(3600 * 16);
    // Updates while the mission is unknown. It must neither be thrown away nor lose the hours that
    // have passed.
    clan.UpdateMissions();
    Engine::FromJson(known, pool);
    clan.UpdateMissions();
    EXPECT_EQ(mission.state, Meta::ClanMission::State::Ready);
    EXPECT_GT(clan.clan.clanInfo.clanPoints, 0u);
}

// Ilka and Barn work on a mission, Cleo doesn't. Barn is excluded before it is done.
TEST_F(ServedMenus, AMissionPaysWhoHasWorkedOnItAndNobodyElse) {
    ServedGuest barn(*this), cleo(*this);
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    server.JoinClan(*barn.player, clan);
    server.JoinClan(*cleo.player, clan);
    clan.UpdateMissions();
    const Meta::ClanMission& mission = clan.clan.missions.front();
    // High enough that the first hour doesn't finish it, since Barn has to be excluded while it is
    // still going on.
    clan.clan.missions.front().requiredProgress = 60;
    Settle();
    const auto send = [&mission] {
        ClanRequests::Instance().SendHeroesToClanMission({Data::HeroId(1)}, mission.id);
    };
    // Both send Hero 1, each from his own account, as the second call runs in Barn's client.
    send();
    barn.On([&] {
        send();
        barn.Settle();
    });
    Settle();
    // Taken after both have sent, so a later rise can come from the better hero alone.
    const double before = clan.work[mission.id].pointsPerDay;
    server.Advance(3600);
    ++Goods::Find(Served().heroes, Data::HeroId(1))->level;
    clan.UpdateMissions();
    EXPECT_GT(clan.work[mission.id].pointsPerDay, before) << "a better hero does more at once";
    ClanRequests::Instance().KickClanMember(barn.player->account.playerId);
    Settle();
    EXPECT_EQ(clan.clan.clanInfo.members.size(), 2u);

    const auto& data = *ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id);
    // Sums up whatever a reward may be paid in, straight from the server's accounts, since Barn is
    // no longer in the clan.
    const auto wealthOf = [](const ServedPlayer& who) {
        std::int64_t sum = who.account.softCurrency + who.account.hardCurrency;
        for (const Meta::Account::Intel& intel : who.account.intels)
            sum += intel.amount;
        return sum;
    };
    // Taken before the mission is done, so each difference below is one personal reward.
    const std::int64_t ofIlka = wealthOf(*player), ofBarn = wealthOf(*barn.player);
    server.Advance(3600 * 16);
    clan.UpdateMissions();
    ASSERT_EQ(mission.state, Meta::ClanMission::State::Ready);
    // He can't claim in a clan that he has left, so his reward is paid without a click.
    EXPECT_EQ(wealthOf(*barn.player), ofBarn + data.PersonalRewardValue());
    EXPECT_THAT(barn.player->Inbox(Meta::InboxType::Event), testing::SizeIs(2)) << "that he is out, and what he got";
    cleo.On([&] {
        cleo.Settle();
        // Cleo has nothing to claim and must not be offered it, so for her the mission looks
        // settled already.
        EXPECT_EQ(Clan::Instance().Missions().front().state, Meta::ClanMission::State::RewardClaimed);
    });
    server.Advance(3600 * 12); // new missions are there, and his reward still waits among them
    OpenMissions(*this);
    // The front mission is another one now, so the button has to be named after the id in data.
    EXPECT_NE(clan.clan.missions.front().id, data.Id());
    Click("Mission" + std::to_string(data.Id()));
    world.Run(1);
    EXPECT_EQ(Screen(), "KitOpeningScreen") << Dialog();
    EXPECT_EQ(wealthOf(*player), ofIlka + data.PersonalRewardValue());
    // Exactly one ClanReward: neither Barn's pay nor the late claim may add a second one.
    EXPECT_EQ(clan.clan.clanCurrency, static_cast<std::uint64_t>(data.ClanReward()));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(ServedMenus, AMissionThatComesAgainFirstPaysWhatItOwes) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    clan.UpdateMissions();
    const int id = clan.clan.missions.front().id;
    clan.clan.missions.front().state = Meta::ClanMission::State::Ready;
    // One point is enough to be owed the reward, without heroes having been sent.
    clan.work[id].points[Served().playerId] = 1;
    // Two days bring new sets of missions, among which the same id turns up again.
    server.Advance(3600 * 48);
    clan.UpdateMissions();
    const std::vector<Meta::ClanMission> missions = clan.MissionsFor(*player);
    // The old one with its debt and the new one have the same id. If both were listed, a click on
    // it would be ambiguous.
    EXPECT_EQ(std::ranges::count(missions, id, &Meta::ClanMission::id), 1);
    EXPECT_THAT(player->Inbox(Meta::InboxType::Event), testing::SizeIs(1));
}

TEST_F(ServedMenus, WhoseLineBreaksOverAMissionsRewardFindsInHisInboxWhatItWas) {
    ServedClan& clan = server.AddClan(*player, "Owls", "OWL");
    OpenMissions(*this);
    Meta::ClanMission& mission = clan.clan.missions.front();
    mission.progress = mission.requiredProgress;
    // Makes him one of those who worked on it, as the progress above was set without any heroes.
    clan.work[mission.id].points[Served().playerId] = 1;
    Clan::Instance().GetMyClanMissions(true);
    Settle();
    // The server carries the claim out but its answer is held back, so the reward is his though he
    // never sees it.
    server.Stall<Meta::ClaimClanMissionRewardRequest>();
    Click("Mission" + std::to_string(mission.id));
    // The claim must have arrived before the line is cut, or nothing would have been paid that the
    // inbox could report.
    ASSERT_TRUE(RunUntil([this] { return server.Count<Meta::ClaimClanMissionRewardRequest>() == 1; }));
    server.Disconnect(*player);
    const auto& inbox = player->Inbox(Meta::InboxType::Event);
    ASSERT_EQ(inbox.size(), 1u);
    EXPECT_EQ(inbox.front().rewards.at(0).amount,
              ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id)->PersonalRewardValue());
}

TEST_F(ServedMenus, TheClansFlagHangsBehindTheHeroes) {
    // A canvas drawn by a camera can lie behind the heroes, so the flag is recognised by this mode
    // and not by a name. Without a clan there must be none.
    const auto isSeen = [] {
        const auto canvases = Engine::Scenes::FindObjects<Engine::Canvas>();
        return std::ranges::count(canvases, Engine::RenderMode::ScreenSpaceCamera, &Engine::Canvas::renderMode) > 0;
    };
    Click("Loadout");
    EXPECT_FALSE(isSeen());
    server.AddClan(*player, "Owls", "OWL");
    Clan::Instance().GetMyClan(true);
    Settle();
    EXPECT_TRUE(isSeen());
}

} // namespace
