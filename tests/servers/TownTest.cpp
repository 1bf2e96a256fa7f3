/*
 * Plays out life on a meta server within one process: a player without a client asks the server
 * directly, matches end with made-up result documents, and days or months pass through Advance.
 * The fixture sets up the server, its inhabitants and the player; its helpers form squads, play
 * matches and read what came by mail. The tests then look at state they share with the server: the
 * account, the inbox, clans, the calendar and the count of events told. Many first bring about a
 * state, then let time pass, and then send a request so that the server catches up. Several change
 * the loaded configuration in place.
 */
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/battle/LevelData.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/weapons/WeaponData.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "meta/MessageTypes.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/messages/CompetitionMessages.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/InboxMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/EventData.h"
#include "progression/GameResultConfig.h"
#include "progression/SeasonConfig.h"
#include "progression/quests/QuestCounter.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/battle/Battles.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/BestZombieResult.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Matches.h"
#include "servers/meta/operations/Matchmaking.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/QuestCounts.h"
#include "servers/meta/operations/Quests.h"
#include "servers/meta/operations/Rewards.h"
#include "servers/meta/operations/SquadLife.h"
#include "servers/meta/operations/Squads.h"
#include "servers/meta/operations/Standings.h"
#include "servers/meta/operations/Tournaments.h"
#include "servers/meta/operations/Zombies.h"
#include "session/MatchInfoExtensions.h"
#include "shop/products/Kits.h"
#include "shop/products/RewardSquareData.h"
#include "social/clan/ClanSaleData.h"

#include <gmock/gmock.h>

#include <cmath>
#include <cstring>
#include <functional>
#include <map>
#include <optional>
#include <set>

namespace {

using namespace Meta;
using Engine::Json;
using testing::Contains;
using testing::Each;
using testing::ElementsAre;
using testing::Gt;
using testing::Pair;

// A server with its people, and somebody who lives there without a client.
struct TownTest : testing::Test {
    // In seconds, the unit of Advance and Now.
    static constexpr double day = 86'400;

    // The player exists before this body runs, since the member that refers to him adds him. With
    // no seconds of searching, a single Live after a request is enough to get a match, on which
    // Play relies. The first quests are handed out at the end, so each test begins with some.
    TownTest() {
        server.openBattle = [](const MatchInfo&) {
            return MatchSession{.host = "nowhere"};
        };
        server.searchSeconds = 0;
        AddInhabitants(server);
        Connect();
        server.Live(); // counts the time from now on
        Ask(UpdateQuestsRequest());
    }

    // Whenever the server closes his line, to tell what is new, he is back at once.
    void Connect() {
        // Each message starts with its type in two bytes, and only that is counted. Closing opens
        // the next line from within the callback, so the player's connection is replaced while the
        // old one ends.
        player.connection = server.Open(
            {.send = [this](const auto& message) { ++told[Engine::ByteReader(message).Read<std::uint16_t>()]; },
             .close =
                 [this](int, const auto&) {
                     Connect();
                 }});
        player.goneAt = 0;
    }

    // Skips the wire and the session: the request goes straight to the server's answer, and an
    // exception thrown there reaches the test.
    template <class Request>
    typename Request::Response Ask(Request request) {
        return server.Answer(player, std::move(request));
    }

    // Another player in his squad.
    ServedPlayer& AddMate() {
        ServedPlayer& mate = server.AddPlayer("Mate");
        mate.connection = server.Open({.send = [](const auto&) {},
                                       .close =
                                           [](int, const auto&) {
                                           }});
        SendGroupInviteRequest invite;
        invite.inviteeId = mate.account.playerId;
        // Sent before the acceptance is filled in, because the player may have no group until he
        // invites somebody; only then does his groupId name the one to join.
        Ask(invite);
        RespondToGroupInviteRequest accept;
        accept.groupId = player.groupId;
        accept.accept = true;
        server.Answer(mate, accept);
        return mate;
    }
    // His squad is ready, and gets its match.
    ServedGroup& FightZombies() {
        // Type and readiness are set directly instead of being asked for. The group has to be
        // looked after before matches are sought, as that step turns ready members into searching
        // ones.
        ServedGroup& squad = *server.FindGroup(player.groupId);
        squad.type = GroupType::Zombie;
        for (ServedGroup::Member& member : squad.members)
            member.isReady = true;
        Squads::LookAfterGroups(server);
        Matchmaking::FindMatches(server);
        return squad;
    }
    static void EndZombiesSeason() {
        auto& calendar = Game::ScheduleConfig::Instance();
        // Takes the entry out of the loaded schedule, as newer configuration might, and lets the
        // schedule work out again what depends on its entries.
        std::erase_if(calendar.schedule, [](const auto& entry) { return entry.id == 208; });
        calendar.AfterFieldsRead();
    }

    // One entry of a match's history, of his own.
    static Json Deed(const char* type, const char* who, const std::string& id) {
        Json deed = Json::Object();
        deed.Set("type", type);
        deed.Set(who, id);
        return deed;
    }

    // He eliminates ten others, leads his team and does a little of everything else.
    Json ResultOf(const ServedMatch& match, bool hasWon) const {
        const std::string& own = player.account.playerId;
        Json document = Json::Object(), round = Json::Object();
        document.Set("match_id", match.info.matchId);
        document.Set("level_id", int{match.info.levelId});
        document.Set("match_time", 240);
        document.Set("completed_waves", 8);
        document.Set("winners", hasWon ? "gang" : "swat");
        document.Set("places", Json::Object()).Set(own, hasWon ? 1 : 2);
        Json& history = document.Set("battle_history", Json::Array());
        // The first fighter who isn't himself, whichever team he is in. He is used without a
        // check, so the match must hold at least one other.
        const auto enemy = std::ranges::find_if_not(
            match.info.players, [&](const MatchInfo::Player& fighter) { return fighter.playerId == own; });
        history.Add(Deed("kill", "killerId", enemy->playerId)).Set("targetId", own);
        // Twenty kills at 0, 1,900, 3,800 and so on, while the enemy's kill above has no time at
        // all. Tests rely on the spacing: only the first two lie within 2,000 of zero. The rows
        // below tell of ten kills, so history and rows can be told apart.
        for (int i = 0; i < 20; ++i) {
            Json& kill = history.Add(Deed("kill", "killerId", own));
            kill.Set("time", 1'900 * i);
            kill.Set("targetId", enemy->playerId);
            kill.Set("damageType", static_cast<int>(Game::DamageType::Shotgun));
        }
        for (const auto& [type, who] :
             {std::pair("assist", "assistantId"), std::pair("battle_royale_box_opened", "playerId"),
              std::pair("easter_bunny_found", "playerId"), std::pair("game_action", "playerId"),
              std::pair("enter_controllable", "playerId"), std::pair("collect_item", "playerId")})
            history.Add(Deed(type, who, own));
        history.Add(Deed("money_case_held", "holderId", own)).Set("duration", 20'000);
        Json& badges = document.Set("player_patches", Json::Array()).Add(Json::Object());
        badges.Set("player_id", own);
        Json& badge = badges.Set("patches", Json::Array()).Add(Json::Object());
        badge.Set("id", 4);
        badge.Set("amount", 1);
        Json& players = round.Set("players", Json::Array());
        for (const MatchInfo::Player& fighter : match.info.players) {
            const bool isOwn = fighter.playerId == own;
            Json& row = players.Add(Json::Object());
            row.Set("player_id", fighter.playerId);
            // He is put into the gang whatever side the match gave him, because the winners above
            // are named from his point of view. The others keep their teams.
            row.Set("team", isOwn || fighter.team == TeamId::Gang ? "gang" : "swat");
            row.Set("score", isOwn ? 900 : 100);
            Json& life = row.Set("lifes", Json::Array()).Add(Json::Object());
            life.Set("total_kills", isOwn ? 10 : 2);
            life.Set("machine_gun_kills", isOwn ? 3 : 0);
            life.Set("is_dead", true);
            life.Set("zombie_kills", Json::Object()).Set("1", Json::Object()).Set("1", isOwn ? 10 : 0);
            // Everybody wears the first loadout of the player, so changing that loadout before the
            // call changes what the result tells.
            Json& worn = life.Set("preset", Json::Object());
            worn.Set("hero", Json::Object()).Set("id", player.account.presets.front().heroId.Value());
            worn.Set("primary_weapon", Json::Object())
                .Set("id", player.account.presets.front().primaryWeaponId.Value());
            life.Set("assists", 3);
            life.Set("cures", 2);
            life.Set("distance_travelled_walking", 300);
            Json& combos = row.Set("gameplay_event_match_results", Json::Array()).Add(Json::Object());
            Json& combo = combos.Set("combo_results", Json::Array()).Add(Json::Object());
            // Tests that follow the dance event set the row; in the others it stays the first.
            combo.Set("combo_id", dancedRow);
            combo.Set("taunt_index", 1);
        }
        document.Set("rounds", Json::Array()).Add(std::move(round));
        return document;
    }

    // Starts a search, lets the server find the match and ends it with ResultOf. The info is
    // copied before the end, as the match itself may be gone afterwards. Without a match the test
    // fails and an empty info comes back, so callers needn't check.
    MatchInfo Play(bool hasWon, MatchType type = MatchType::Rating) {
        StartMatchmakingRequest search;
        search.matchType = type;
        EXPECT_EQ(Ask(search).body.state, MatchmakingInfo::ResponseType::Queue);
        server.Live();
        const ServedMatch* match = server.MatchOf(player);
        if (!match) {
            ADD_FAILURE() << "no match was found";
            return {};
        }
        const MatchInfo info = match->info;
        EXPECT_TRUE(server.FinishMatch(ResultOf(*match, hasWon)));
        return info;
    }

    // What he hadn't fetched in time.
    std::vector<KitReward> PaidLater() {
        // Only letters about unseen rewards count; prizes, event ends and other mail in the same
        // inbox are passed over.
        std::vector<KitReward> rewards;
        for (const InboxMessage& message : player.Inbox(InboxType::Event))
            if (message.type == InboxMessage::Type::NotSeenRewards)
                rewards.insert(rewards.end(), message.rewards.begin(), message.rewards.end());
        return rewards;
    }

    // The order matters: the player is a reference into the server and has to be made after it. It
    // is held through whole tests while further people are added.
    TestWorld world;
    AccountServer server;
    ServedPlayer& player = server.AddPlayer("Mara");
    int dancedRow = 1;                  // in the event's matches, whole
    std::map<int, std::ptrdiff_t> told; // events by their type
};

// Takes whatever the server has for him, and counts it by its source.
struct Collector {
    TownTest& town;
    std::map<std::string, std::map<int, int>> found = {}; // by month

    // Adds 0 as well, so a source that was asked in vain still has an entry, and a month without
    // any reward shows as zero instead of being missed.
    void Add(const char* source, int month, bool isThere) { found[source][month] += isThere; }

    void Collect(int month) {
        Account& account = town.player.account;
        // Goes through a copy, since each claim may change the list in the account. The same holds
        // for the finished competitions and the letters below.
        for (const Account::Quest& quest : std::vector<Account::Quest>(account.quests)) {
            ClaimQuestRewardRequest claim;
            claim.questId = quest.id;
            const auto* pool = Game::QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id);
            if (quest.ready)
                Add(pool->Feature() == Game::QuestsPoolData::FeatureType::Event ? "quests of events"
                    : pool->Type() == Game::QuestType::Weekly                   ? "quests of weeks"
                    : pool->Type() == Game::QuestType::Periodic                 ? "quests of days"
                                                                                : "other quests",
                    month, town.Ask(claim).result == ClaimQuestRewardRequest::ResponseType::Success);
        }
        if (account.activeMarathon) {
            ClaimMarathonRewardsRequest claim;
            claim.marathonId = account.activeMarathon->id;
            Add("marathon", month, !town.Ask(claim).rewards.empty());
        }
        ClaimBattlePassRewardRequest level;
        level.battlePassId = account.battlePass.id;
        // Asks for the levels from 1 to 10 each time. A level not reached or already claimed
        // brings no rewards and simply adds nothing.
        for (level.levelId = 1; level.levelId <= 10; ++level.levelId)
            Add("battle pass", month, !town.Ask(level).rewards.empty());
        for (const CompetitionFinished& run : std::vector<CompetitionFinished>(town.player.finishedCompetitions)) {
            ClaimCompetitionRewardRequest claim;
            claim.competitionId = run.competitionId;
            claim.scheduleVersion = run.scheduleVersion;
            claim.position = static_cast<std::uint16_t>(run.position);
            Add("competitions", month, !town.Ask(claim).rewards.empty());
        }
        for (const InboxMessage& message : std::vector<InboxMessage>(town.player.Inbox(InboxType::Event))) {
            UpdateInboxMessageStateRequest claim;
            claim.inboxType = InboxType::Event;
            claim.messageId = message.id;
            claim.messageStateTransitionType = InboxMessageStateTransition::ClaimReward;
            Add("inbox", month, !town.Ask(claim).rewards.empty());
        }
        // Clears what has just been claimed, so that the next call meets only new letters.
        town.player.Inbox(InboxType::Event).clear();
    }
};

TEST_F(TownTest, ExtraLevelsOfAPassThatHasEndedArePaid) {
    Account::ClanPass& pass = player.account.clanPass;
    const auto* data = Game::ClanPassIdExtensions::GetData(pass.id);
    ASSERT_TRUE(data);
    // Gives him exactly the progress that the ordinary levels need and marks each of them as
    // claimed, so none of them is owed any more.
    for (const auto& level : data->levels) {
        pass.progress += static_cast<std::uint32_t>(level.requiredProgressDelta);
        pass.claimedLevelIds.push_back(static_cast<std::uint8_t>(level.id));
    }
    // Two whole rounds of the extra levels on top. With three levels in a cycle that would be six
    // rewards, which must come by mail when the pass ends, while its progress starts from zero.
    for (const auto& level : data->extraLevelCycle)
        pass.progress += 2 * static_cast<std::uint32_t>(level.requiredProgressDelta);
    server.Advance(31 * day);
    EXPECT_EQ(pass.progress, 0);
    EXPECT_GE(PaidLater().size(), 2 * data->extraLevelCycle.size());
}

TEST_F(TownTest, WhatAQuestBroughtIsPaidAlsoWhenItsDayIsOver) {
    using Game::QuestType;
    // Counts the ready quests of a day; only those are expected in the mail, one reward each. The
    // weekly ones are made ready too, to show that they add nothing here.
    std::size_t ofDay = 0;
    for (Account::Quest& quest : player.account.quests) {
        const QuestType type = Game::QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id)->Type();
        quest.ready =
            type == QuestType::Periodic || type == QuestType::Weekly; // without the club pass these bring nothing
        ofDay += type == QuestType::Periodic;
    }
    const auto before = player.account.softCurrency;
    // A week is long enough for the quests of the day and of the week to run out together; the
    // request then makes the server hand out new ones.
    server.Advance(7 * day);
    Ask(UpdateQuestsRequest());
    EXPECT_EQ(PaidLater().size(), ofDay);
    EXPECT_GT(player.account.softCurrency, before);
}

TEST_F(TownTest, AWeeksQuestsAreInReachOnWhicheverDaySomebodyBegins) {
    const auto& pools = Game::QuestsPoolsDataCollection::Instance();
    int mostAsked = 0;
    // Twenty-one days with a new player on each, so each weekday comes up three times.
    for (int today = 0; today < 21; ++today) {
        ServedPlayer& newcomer = server.AddPlayer(std::to_string(today));
        server.Answer(newcomer, UpdateQuestsRequest());
        // Rounded down to whole days. With two and a half days left it is 2, and a quest that asks
        // to complete others may then ask for at most six.
        const auto daysLeft = static_cast<int>(newcomer.account.weeklyQuestsTimeout / day);
        int ofWeek = 0;
        for (const Account::Quest& quest : newcomer.account.quests) {
            if (pools.GetQuestsPool(quest.id)->Type() != Game::QuestType::Weekly)
                continue;
            ++ofWeek;
            const Game::QuestCounter& counter = pools.GetQuest(quest.id)->counters.at(0);
            // Quests that count something else are not limited here and add 0, so the last check
            // makes sure that one of the limited kind was met at all.
            const int asked = counter.type == Game::QuestCounter::Type::QuestCompleted ? counter.threshold : 0;
            EXPECT_LE(asked, 3 * daysLeft) << "day " << today;
            mostAsked = std::max(mostAsked, asked);
        }
        EXPECT_EQ(ofWeek, 2);
        server.Advance(day);
    }
    EXPECT_GT(mostAsked, 0) << "who begins early gets it";
}

// He plays on over midnight, and his client asks for nothing.
TEST_F(TownTest, TheQuestsOfADayBeginAnewBeforeItsFirstMatchCounts) {
    // Follows the pointer without a check, so it may be called only once the quest is there, which
    // is after the clan has been founded.
    const auto finished = [this] {
        return Goods::Find(player.account.quests, std::uint16_t{601})->progress;
    };
    EXPECT_FALSE(Goods::Find(player.account.quests, std::uint16_t{601})) << "it only brings points for a clan's pass";
    CreateClanRequest clan;
    clan.name = "Night Shift";
    clan.tag = "NS";
    ASSERT_EQ(Ask(clan).result, CreateClanRequest::ResponseType::Success);
    // Two matches bring it to 2. After midnight it must stand at 0 without any request from him,
    // and the match that follows must be the first of the new day.
    Play(true);
    Play(false);
    EXPECT_EQ(finished(), 2u);
    EXPECT_TRUE(PaidLater().empty());
    server.Advance(day);
    EXPECT_EQ(finished(), 0u);
    EXPECT_FALSE(PaidLater().empty()) << "what he had reached";
    Play(true);
    EXPECT_EQ(finished(), 1u);
}

// Also when he had done them before he bought it, and comes back when it has run out.
TEST_F(TownTest, TheClubPassPaysForTheWeeksInWhichItWasValid) {
    std::size_t ofWeek = 0;
    // The quests are made ready before the pass is granted, which is the order that could lose him
    // the reward.
    for (Account::Quest& quest : player.account.quests) {
        quest.ready =
            Game::QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id)->Type() == Game::QuestType::Weekly;
        ofWeek += quest.ready;
    }
    Goods::Grant(player, {.type = KitRewardType::ClubPass});
    // Longer than the pass lasts, so the server has to settle the weeks of a pass that is no
    // longer valid by then.
    server.Advance(40 * day);
    // The letter is known by its only binding, as its type alone would not tell it from other
    // mail.
    const auto isPay = [](const InboxMessage& message) {
        return message.bindings == std::vector<std::string>{"inbox_weekly_header"};
    };
    const auto& inbox = player.Inbox(InboxType::Event);
    const auto pay = std::ranges::find_if(inbox, isPay);
    ASSERT_NE(pay, inbox.end());
    EXPECT_GE(pay->rewards.size(), ofWeek);
}

// Else he would seem to rise from a place where he stood only until all of it was counted.
TEST_F(TownTest, AMatchMovesHimOnceInEachCompetition) {
    // Lets the server tell what is due already, so that only the news caused by the match is
    // counted. Then there must be one event for each competition in which he has points, and none
    // for the others.
    server.Advance(0);
    told = {}; // that they have begun
    Play(true);
    const auto standings = Ask(CheckCompetitionStatesRequest()).competitionStateChangedEvents;
    EXPECT_EQ(told[static_cast<int>(EventType::CompetitionStateChanged)],
              std::ranges::count_if(standings, [](const CompetitionState& standing) { return standing.points > 0; }));
}

TEST_F(TownTest, WhoIsPassedIsToldOfIt) {
    ServedPlayer& other = server.AddPlayer("Other");
    const auto tellings = [&](std::uint32_t points) {
        told = {};
        server.AddCompetitionPoints(other, CompetitionType::Event, points);
        return told[static_cast<int>(EventType::CompetitionStateChanged)];
    };
    // He stands at 100. The other one gets 99 and stays behind him, so nothing is told; 2 more
    // make 101, which passes him. The count starts from zero in each call.
    server.AddCompetitionPoints(player, CompetitionType::Event, 100);
    EXPECT_EQ(tellings(99), 0) << "his place is the same";
    EXPECT_GT(tellings(2), 0);
}

TEST_F(TownTest, AMatchAmongFriendsMovesHimInNone) {
    Ask(StartMatchmakingRequest());
    server.Live();
    ServedMatch* match = server.MatchOf(player);
    ASSERT_TRUE(match);
    // Changed after the match was found: it is an ordinary one in everything but its type, so only
    // the type can be the reason that no competition counts it.
    match->info.matchType = MatchType::Custom;
    ASSERT_TRUE(server.FinishMatch(ResultOf(*match, true)));
    for (const CompetitionState& standing : Ask(CheckCompetitionStatesRequest()).competitionStateChangedEvents)
        EXPECT_EQ(standing.points, 0u) << standing.competitionId.Value();
}

TEST_F(TownTest, WhoTookOutTheMostZombiesIsListedFirst) {
    // The kills lie two levels deep and have to be added up over both. The first has 39, the
    // second 25 + 20 = 45, so the second must come first although he stands later in the document
    // and no single number of his reaches 39.
    const ZombieMatchResults results = Zombies::ReadResults(Json::Parse(R"({"rounds": [{"players": [
        {"player_id": "a", "lifes": [{"zombie_kills": {"1": {"1": 39}}}]},
        {"player_id": "b", "lifes": [{"zombie_kills": {"1": {"1": 25}, "2": {"1": 20}}}]}]}]})"));
    ASSERT_EQ(results.players.size(), 2u);
    EXPECT_EQ(results.players[0].playerId, "b");
}

// Nobody wins them, and what he takes out there are no enemies.
TEST_F(TownTest, WhoFindsNoPlaceInAMatchGetsTheNextOne) {
    StartMatchmakingRequest search;
    search.matchType = MatchType::Zombie;
    std::vector<ServedPlayer*> people{&player};
    for (const char* name : {"Ada", "Ben", "Cai"}) {
        people.push_back(&server.AddPlayer(name));
        people.back()->connection = server.Open({.send = [](const auto&) {},
                                                 .close =
                                                     [](int, const auto&) {
                                                     }});
    }
    for (ServedPlayer* one : people)
        server.Answer(*one, search);
    // Four people for matches of three. The first call leaves one over, the second must find him a
    // match too, and that one is filled up to three as well.
    Matchmaking::FindMatches(server);
    Matchmaking::FindMatches(server);
    for (const ServedPlayer* one : people)
        EXPECT_TRUE(server.MatchOf(*one));
    for (const ServedMatch& match : server.Matches())
        EXPECT_EQ(match.info.players.size(), 3u);
}

TEST_F(TownTest, ATournamentTakesAsManyOfASquadAsItsMapHasPlacesFor) {
    const std::vector<Game::LevelData*> levels = Game::LevelsDataCollection::Instance().GetTournamentLevels();
    // The smallest map of a tournament, so that a squad outgrows its half soonest.
    const Game::LevelData& quay = **std::ranges::min_element(levels, {}, &Game::LevelData::MaxPlayersCount);
    // Invites and then leaves: a short way to get somebody who is connected, but on his own.
    ServedPlayer& opponent = AddMate();
    Squads::LeaveGroup(opponent);
    StartMatchmakingRequest search;
    search.matchType = MatchType::Tournament;
    search.secret = "cup";
    GetTournamentMatchSeriesRequest look;
    look.secret = search.secret;
    // Looking at the series takes a place in it, so the player leads the first team and his
    // opponent the second. Both have to be there before the match can be sought.
    Ask(look);
    server.Answer(opponent, look);
    // The choices are written into the series directly, so that the match is ready to be played on
    // that map without asking for them one by one.
    for (TournamentMatchChoice& choice : server.tournaments["cup"].matches.back().choices) {
        choice.levelId = quay.LevelId();
        choice.side = choice.type == TournamentMatchChoiceType::Side ? TournamentMatchChoiceSide::Gang
                                                                     : TournamentMatchChoiceSide::None;
    }
    std::vector<ServedPlayer*> mates;
    // As many mates as half of the map holds, which with himself is one too many. On a map for six
    // that would be four people for three places, and the last one to join has to stay out.
    for (int i = 0; i < quay.MaxPlayersCount() / 2; ++i)
        mates.push_back(&AddMate());
    ASSERT_EQ(mates.back()->groupId, player.groupId);
    Ask(search);
    server.Answer(opponent, search);
    Matchmaking::FindMatches(server);
    ASSERT_EQ(server.Matches().size(), 1u);
    EXPECT_EQ(server.Matches().front().info.players.size(), static_cast<std::size_t>(quay.MaxPlayersCount()));
    EXPECT_TRUE(server.MatchOf(player) && server.MatchOf(opponent));
    EXPECT_FALSE(server.MatchOf(*mates.back()) || mates.back()->search) << "and he doesn't wait for it";
}

TEST_F(TownTest, ATournamentTakesOnlyWhatIsToBeChosen) {
    GetTournamentMatchSeriesRequest look;
    look.secret = "cup";
    Ask(look);
    MakeTournamentMatchSeriesChoiceRequest choose;
    choose.secret = look.secret;
    // Sends the request as it stands now and reads what the server then has as the first choice.
    // Each use below is a new attempt, not only a look.
    const auto isChosen = [&] {
        return Ask(choose).tournamentMatchSeries.matches.at(0).choices.at(0).levelId;
    };
    choose.side = TournamentMatchChoiceSide::Gang;
    // Takes the last map against zombies that the content has. It must be refused, which shows as
    // a level id that is still not valid.
    for (const Game::LevelData* level : Game::LevelsDataCollection::Instance().GetItems())
        if (level->missionType == Game::MissionType::ZombieMode)
            choose.levelId = level->LevelId();
    ASSERT_TRUE(choose.levelId.IsValidValue());
    EXPECT_FALSE(isChosen().IsValidValue()) << "a match that nobody can play against another team";
    Game::LevelData& level = *Game::LevelsDataCollection::Instance().GetTournamentLevels().at(0);
    choose.levelId = level.LevelId();
    EXPECT_EQ(isChosen(), choose.levelId);
    // Switches off the map that has just been chosen. The same request must now clear the choice
    // instead of keeping it.
    level.enabledInMatchmaker = false;
    EXPECT_FALSE(isChosen().IsValidValue()) << "newer configuration has another map, and the leader chooses anew";
}

TEST_F(TownTest, ZombiesDontCountAsMatchesToWin) {
    // One ordinary match and one against zombies, with the same document except for who won. Each
    // lasts 240 and has one death, so sums of 240 and 1 show that only the ordinary one went into
    // the profile.
    Play(true);
    Play(false, MatchType::Zombie);
    EXPECT_EQ(player.account.matchesCount, 1u);
    EXPECT_EQ(player.account.weaponStats.front().deaths, 1u) << "for which his profile would lack the kills";
    EXPECT_EQ(player.account.zombieMatchesCount, 1u);
    EXPECT_EQ(player.account.totalMatchTime, 240u) << "of the matches that his profile counts";
}

// To the island he comes without one, so his life there doesn't tell.
TEST_F(TownTest, WhatHeFindsAndMansCountsAmongHisWeapons) {
    Ask(StartMatchmakingRequest());
    server.Live();
    const ServedMatch* match = server.MatchOf(player);
    ASSERT_TRUE(match);
    // Has to happen before ResultOf, which copies this weapon into his life. The kills of that
    // life then belong to no primary weapon.
    player.account.presets.front().primaryWeaponId = {};
    Json document = ResultOf(*match, true);
    // Replaces the whole history by three entries: two kills of his and one of him, each telling
    // the class of the weapon. They make class 4 with two kills and one death; the three of class
    // 6 match the machine gun kills in his life.
    Json& history = document.Set("battle_history", Json::Array());
    for (const char* who : {"killerId", "killerId", "targetId"}) {
        Json& kill = history.Add(Deed("kill", who, player.account.playerId));
        kill.Set("damageType", static_cast<int>(Game::DamageType::SniperRifle));
        kill.Set("killerWeaponClass", 4);
        kill.Set("targetWeaponClass", 4);
    }
    ASSERT_TRUE(server.FinishMatch(document));
    std::map<int, std::pair<std::uint32_t, std::uint32_t>> stats;
    for (const Account::WeaponStats& weapon : player.account.weaponStats)
        stats[weapon.weaponClass.Value()] = {weapon.kills, weapon.deaths};
    EXPECT_THAT(stats, ElementsAre(Pair(4, Pair(2, 1)), Pair(6, Pair(3, 0))));
}

TEST_F(TownTest, EachSeasonOfTheZombiesBeginsWithAnEmptyTable) {
    BestZombieResult best;
    best.completedWaves = 7;
    best.teamMembers = {player.Info(), server.Players().front().Info()};
    server.Advance(7 * day); // a week has one
    // Each gets a copy of the same result, which names the same team. The table must list it once
    // and not for each member.
    for (ServedPlayer* member : {&player, &server.Players().front()})
        member->bestZombieResult = std::make_shared<BestZombieResult>(best);
    EXPECT_EQ(Ask(GetZombieModeLeaderboardRequest()).leaderboard.size(), 1u) << "they are one squad";
    // Another week is another season, so what was listed a moment ago must be gone without anybody
    // having played.
    server.Advance(7 * day);
    EXPECT_TRUE(Ask(GetZombieModeLeaderboardRequest()).leaderboard.empty());
}

TEST_F(TownTest, ASquadStaysTogetherAfterTheLastMatchAgainstZombies) {
    AddMate();
    ServedGroup& squad = FightZombies();
    const ServedMatch* match = server.MatchOf(player);
    ASSERT_TRUE(match);
    // Ends the season while the match goes on, so that the server finds no zombies to return to
    // when the result comes in. The squad must then be an ordinary one again, with both members.
    EndZombiesSeason();
    ASSERT_TRUE(server.FinishMatch(ResultOf(*match, true)));
    EXPECT_EQ(squad.members.size(), 2u);
    EXPECT_EQ(squad.type, GroupType::Default) << "who gets ready at home would be told to leave it";
}

TEST_F(TownTest, WhoeverTheLobbySendsAwayWhileHisMatesFightZombiesIsAskedBack) {
    ServedPlayer& mate = AddMate();
    ServedGroup& squad = FightZombies();
    ASSERT_TRUE(server.MatchOf(player));
    // The mate stops and leaves while the match of the others still goes on. Looking after the
    // groups must have invited him again, since an acceptance alone would not bring him back.
    server.Answer(mate, StopMatchmakingRequest());
    EndZombiesSeason();
    server.Answer(mate, LeaveGroupRequest());
    Squads::LookAfterGroups(server);
    RespondToGroupInviteRequest accept;
    accept.groupId = squad.id;
    accept.accept = true;
    server.Answer(mate, accept);
    EXPECT_EQ(squad.members.size(), 2u);
    EXPECT_EQ(squad.type, GroupType::Default);
}

TEST_F(TownTest, WhoStayedInASquadIsReadyAsSoonAsItsLeaderComesBack) {
    ServedPlayer& friendly = *std::ranges::find_if(server.Players(), &ServedPlayer::isInhabitant);
    SendGroupInviteRequest invite;
    invite.inviteeId = friendly.account.playerId;
    Ask(invite);
    // The leader leaves and only the inhabitant stays behind. After the second invitation the two
    // are together again, and the player's own readiness must be enough to start: the answer says
    // so only if the other one is ready already.
    Ask(LeaveGroupRequest());
    Squads::LookAfterGroups(server);
    Ask(invite);
    Squads::LookAfterGroups(server);
    ASSERT_EQ(server.SquadOf(player).size(), 2u);
    ChangeGroupReadyStatusRequest ready;
    ready.isReady = true;
    EXPECT_EQ(Ask(ready).result, ChangeGroupReadyStatusRequest::ResponseType::StartMatchmakingFromReady);
}

TEST_F(TownTest, NobodyFollowsWhoeverWasExcludedIntoHisPrivateMatch) {
    ServedPlayer& mate = AddMate();
    ServedPlayer& friendly = *std::ranges::find_if(server.Players(), &ServedPlayer::isInhabitant);
    SendGroupInviteRequest invite;
    invite.inviteeId = friendly.account.playerId;
    Ask(invite);
    // The mate searches by himself for a private match. Looking after the groups makes the
    // inhabitant follow him, which is checked before the mate is sent away.
    StartMatchmakingRequest search;
    search.matchType = MatchType::Custom;
    search.secret = "reef";
    server.Answer(mate, search);
    Squads::LookAfterGroups(server);
    ASSERT_TRUE(friendly.search);
    KickGroupMemberRequest kick;
    kick.memberId = mate.account.playerId;
    Ask(kick);
    // Being excluded doesn't end the mate's own search, but the inhabitant, who stays with the
    // player, must drop his.
    EXPECT_TRUE(mate.search);
    EXPECT_FALSE(friendly.search);
}

TEST_F(TownTest, WhoTurnsToSomethingElseLeavesHisPlaceInATournament) {
    ServedPlayer& opponent = AddMate();
    Squads::LeaveGroup(opponent);
    ServedPlayer& next = AddMate();
    Squads::LeaveGroup(next);
    GetTournamentMatchSeriesRequest look;
    look.secret = "cup";
    Ask(look);
    ASSERT_EQ(server.Answer(opponent, look).tournamentMatchSeries.teamBLeader->playerId, opponent.account.playerId);
    // Eighteen seconds in steps of three, in which only the player keeps asking. The opponent has
    // been silent long enough then for somebody else to take his place, while the player keeps his
    // own.
    for (int i = 0; i < 6; ++i) {
        server.Advance(3);
        Ask(look);
    }
    EXPECT_EQ(server.Answer(next, look).tournamentMatchSeries.teamBLeader->playerId, next.account.playerId);

    // This one is in the player's squad and asks for another series by mistake. It must not cost
    // his leader the place in the first.
    ServedPlayer& mate = AddMate();
    GetTournamentMatchSeriesRequest mistyped;
    mistyped.secret = "cap";
    server.Answer(mate, mistyped);
    EXPECT_EQ(server.Answer(next, look).tournamentMatchSeries.teamALeader->playerId, player.account.playerId)
        << "he is still there himself";

    // A match of the series, put in by hand. Its player is marked as done and asks for nothing for
    // a minute, yet keeps his place, because the match itself goes on.
    ServedMatch& match = server.Matches().emplace_back();
    match.info.matchType = MatchType::Tournament;
    match.info.secret = look.secret;
    match.info.players.resize(1);
    match.info.players.front().playerId = next.account.playerId;
    match.done.insert(next.account.playerId); // he has given it up
    server.Advance(60);
    EXPECT_EQ(server.Answer(opponent, look).tournamentMatchSeries.teamBLeader->playerId, next.account.playerId)
        << "nobody takes a place in a match that goes on";
    // Now he counts as somebody who has stayed to the end. The match is copied before the list is
    // cleared, as the reference into the list is no longer valid after that.
    match.done.clear();
    const ServedMatch finished = match;
    server.Matches().clear();
    Tournaments::GoOn(server, finished, TeamId::Gang);
    // Gone for a minute, he has no claim to the time that is left for reading a result, and the
    // opponent may take the place.
    next.goneAt = server.Now() - 60;
    EXPECT_EQ(server.Answer(opponent, look).tournamentMatchSeries.teamBLeader->playerId, opponent.account.playerId)
        << "who has closed the game doesn't read its result";
}

TEST_F(TownTest, TablesThatAreKeptShowEverybodyAsHeIsNow) {
    const Data::CompetitionDataId regatta(1);
    server.AddCompetitionPoints(player, CompetitionType::Event, 100'000);
    // The competition, the best result and the series each store who he was at this moment. Name,
    // picture and clan change only afterwards, so a table that shows its stored copy would still
    // have the old ones.
    server.FinishCompetition(regatta);
    player.bestZombieResult = std::make_shared<BestZombieResult>();
    player.bestZombieResult->completedWaves = 7;
    player.bestZombieResult->teamMembers = {player.Info()};
    GetTournamentMatchSeriesRequest series;
    series.secret = "harbour";
    Ask(series);
    player.account.name = "Ondra";
    player.account.avatarId = Data::AvatarId(2);
    server.AddClan(player, "Gulls", "GUL");

    GetCompetitionLeaderboardRequest hall;
    hall.leaderboardType = GetCompetitionLeaderboardRequest::LeaderboardType::HallOfFame;
    hall.competitionId = regatta;
    for (const AccountInfo& shown : {Ask(hall).playerSortedLeaderboard.at(0).accountInfo,
                                     Ask(GetZombieModeLeaderboardRequest()).leaderboard.at(0).teamMembers.at(0),
                                     Ask(series).tournamentMatchSeries.teamALeader.value()}) {
        EXPECT_EQ(shown.name, "Ondra");
        EXPECT_EQ(shown.avatarId, player.account.avatarId);
        EXPECT_EQ(shown.tag, "GUL");
    }
}

// A clock that is wrong for a moment ends nothing, renews nothing and takes nothing.
TEST_F(TownTest, AWrongClockLeavesEverythingAsItWas) {
    ServedClan& clan = server.AddClan(player, "Gulls", "GUL");
    // Missions exist only after this call, and the request below needs the id of one.
    clan.UpdateMissions();
    SendHeroesToClanMissionRequest send;
    send.missionId = clan.clan.missions.at(0).id;
    send.heroIds = {player.account.heroes.at(0).id};
    Ask(send);
    Account& account = player.account;
    account.hardCurrency = 10'000;
    CreateClanSaleRequest sale;
    sale.clanSaleId =
        static_cast<std::uint16_t>(Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>()->id);
    Ask(sale);
    BuyClanSaleKitRequest kit;
    kit.productPlacementId = Data::PPID(6);
    kit.currency = Currency::Hard;
    kit.price = 16;
    EXPECT_EQ(Ask(kit).result, BuyResult::Success);
    // From here on he gets a little of everything that can run out: passes, a shop, event
    // currency, a zombie result, a piggy bank. Each could be ended or paid wrongly while the clock
    // is wrong.
    Play(true);                                  // points for competitions, passes and quests
    // Keeps the ids and drops progress and readiness, so no quest owes him anything that would
    // rightly be sent by mail.
    for (Account::Quest& quest : account.quests) // what waits to be fetched comes by mail then, and is his
        quest = {.id = quest.id};
    account.battlePass.isElite = account.clanPass.isElite = true;
    account.battlePass.progress = account.clanPass.progress = 1;
    account.battlePass.claimedLevelIds = account.battlePass.claimedEliteLevelIds = {1};
    for (auto& pass : account.rewardPasses) // none of their rewards waits for him
        pass.progress = 0;
    account.rewardPasses.at(0).progress = 1;
    account.vipShops.at(0).vipCurrency = 30;
    account.vipShops.at(0).spendingCurrency = 380;
    account.events.at(0).bonusCurrencyProgress = 100'000;
    Ask(ClaimDailyRewardRequest());
    Goods::Grant(player, {.type = KitRewardType::ClubPass});
    player.bestZombieResult = std::make_shared<BestZombieResult>();
    player.bestZombieResult->completedWaves = 5;
    player.bestZombieResult->isRewardClaimed = true;
    account.activePiggyBank->progress = 9'000; // full
    // Ends in three days, so the leaps of 40 and 400 days pass its end, and the leap of one day
    // doesn't.
    account.activePiggyBank->timestamp = static_cast<std::uint32_t>(server.Now() + 3 * day);
    Ask(UpdateQuestsRequest());
    // Writes down what must not change. The sale and the missions are updated first, so that
    // anything they would wrongly end shows in the text.
    const auto state = [&] {
        clan.EndSale();
        clan.UpdateMissions();
        Account seen = account; // also says where his heroes work
        // The version and the soft currency are left out, since they may change without anything
        // being lost.
        seen.version = 0;
        seen.softCurrency = seen.totalSoftCurrency = 0; // each run brings a little for its first level
        std::string text = Engine::ToJson(seen).ToText();
        for (const CompetitionState& standing : Ask(CheckCompetitionStatesRequest()).competitionStateChangedEvents)
            text += "\ncompetition " + std::to_string(standing.competitionId.Value()) + ": " +
                    std::to_string(standing.points);
        text += "\nbuyers in the clan's sale: " + std::to_string(clan.sale ? clan.sale->participants.size() : 0);
        text += "\nclan missions for " + std::to_string(clan.clan.missionsTimeout / 60) + " minutes";
        return text +
               "\nzombies: " + std::to_string(player.bestZombieResult ? player.bestZombieResult->completedWaves : 0);
    };
    const std::string before = state();
    // In days, forwards and back. With 40.0 the server lives 40 days ahead and answers requests
    // there, then returns by the same span, and everything must read as before. Each further leap
    // starts from the state that the last one has left, so small losses would add up.
    for (const double wrong : {40.0, 400.0, -0.3, -10.0, 1.0}) {
        SCOPED_TRACE(std::to_string(wrong) + " days");
        server.Advance(wrong * day);
        Ask(UpdateQuestsRequest());
        Ask(GetMyClanMissionsRequest());
        server.Advance(-wrong * day);
        Ask(UpdateQuestsRequest());
        // Compared as a condition and printed by hand, because the texts are long and both are
        // wanted in full when they differ.
        EXPECT_TRUE(state() == before) << state() << "\n\nbefore:\n" << before;
    }
    StartMatchmakingRequest search;
    server.searchSeconds = 2;
    Ask(search);
    // The search waits for two seconds. If the clock goes back an hour and then on by three
    // seconds, a wait measured from the time of the start would stand at minus 3,597 and last
    // almost an hour more.
    server.Advance(-3600);
    server.Advance(3);
    EXPECT_TRUE(server.MatchOf(player)) << "no search stands still";
}

// Nor does newer configuration, where something begins earlier or later than it was planned.
TEST_F(TownTest, WhatIsOnGoesOnWhenItsStartIsMoved) {
    auto& config = Game::ScheduleConfig::Instance();
    // Gives a reference, so that the entry can be changed in place. An id that the schedule lacks
    // would be followed without a check.
    const auto entry = [&](int id) -> Game::Schedule::Entry& {
        return *std::ranges::find(config.schedule, id, &Game::Schedule::Entry::id);
    };
    constexpr int danceBattle = 3101, regatta = 202;
    // Advance takes a span, so the present is subtracted: this leads to one day after the start of
    // the event. Other tests reach their events in the same way.
    server.Advance(entry(danceBattle).StartTimestamp() + day - server.Now());
    Ask(UpdateQuestsRequest());
    player.account.gameplayEventData = {{.comboId = 1, .competedTauntsCount = 2}};
    player.competitions[1].points = 444;
    server.calendar.tables.clear();
    // Reads a single field over the entry that is there and leaves its other fields alone. The
    // caches have to be cleared afterwards, as they may still hold times worked out from the old
    // start.
    Engine::FromJson(Json::Parse(R"({ "_startTimestamp": 1800838800 })"), entry(danceBattle));
    Engine::FromJson(Json::Parse(R"({ "_weeklyCycleStart": [6, "Monday"] })"), entry(regatta));
    config.ClearCaches();
    server.Advance(1);
    Ask(UpdateQuestsRequest());
    // Neither the dances nor the points are reset. No table of winners has appeared either, which
    // would mean that the server took the moved start for an end.
    EXPECT_EQ(player.account.gameplayEventData.size(), 1u);
    EXPECT_EQ(player.competitions[1].points, 444u);
    EXPECT_TRUE(server.calendar.tables.empty()) << "nobody has won it yet";
}

TEST_F(TownTest, NothingLiesAboutWhereItWouldBringNothing) {
    constexpr int eggHunt = 9351;
    const auto& schedule = Game::ScheduleConfig::Instance().schedule;
    server.Advance(std::ranges::find(schedule, eggHunt, &Game::Schedule::Entry::id)->StartTimestamp() + day -
                   server.Now());
    // The same event is on for both matches. Only the ordinary one may carry its id.
    EXPECT_TRUE(Play(true).eventId.IsValidValue());
    EXPECT_FALSE(Play(false, MatchType::Zombie).eventId.IsValidValue()) << "badges aren't paid there";
}

TEST_F(TownTest, WhatNewerConfigurationLacksIsPaid) {
    auto& config = Game::ScheduleConfig::Instance();
    constexpr int danceBattle = 3101;
    const auto isIt = [](const Game::Schedule::Entry& entry) {
        return entry.id == danceBattle;
    };
    server.Advance(std::ranges::find_if(config.schedule, isIt)->StartTimestamp() + day - server.Now());
    Ask(UpdateQuestsRequest());
    player.account.gameplayEventData = {{.comboId = 1, .competedTauntsCount = 20}};
    // Emptied before the event disappears, so that the letter found below can only have come from
    // its end.
    player.Inbox(InboxType::Event).clear();
    // The entry is gone altogether, so the server can't read from the schedule what has ended and
    // has to know it by itself.
    std::erase_if(config.schedule, isIt);
    config.AfterFieldsRead();
    server.Advance(1);
    EXPECT_TRUE(player.account.gameplayEventData.empty());
    EXPECT_THAT(player.Inbox(InboxType::Event),
                Contains(testing::Field(&InboxMessage::type, InboxMessage::Type::EventEnd)));
}

TEST_F(TownTest, WhatWasClaimedOfAnEventCountsAlsoWhenNewerConfigurationBringsItBack) {
    constexpr std::uint16_t wholeEvent = 3100;
    // He has claimed two quests of the event before the quest over the whole of it comes back. It
    // is taken away and handed out anew, and must begin with those two and not with none.
    player.account.completedQuestIds = {3110, 3111};
    std::erase_if(player.account.quests, [](const Account::Quest& quest) { return quest.id == wholeEvent; });
    Ask(UpdateQuestsRequest());
    const auto found = std::ranges::find(player.account.quests, wholeEvent, &Account::Quest::id);
    ASSERT_NE(found, player.account.quests.end());
    EXPECT_EQ(found->progress, 2u);
}

// Some of what follows once let the servers search without end, or end themselves.
TEST_F(TownTest, OddConfigurationIsLivedWith) {
    // The greatest number that a signed field of 32 bits can hold. Handing out quests must stop
    // when there are no more of them, not when this many are active.
    for (auto* pool : Game::QuestsPoolsDataCollection::Instance().GetItems())
        Engine::FromJson(Json::Parse(R"({"_maxActiveQuests": 2147483647})"), *pool);
    Ask(UpdateQuestsRequest());
    EXPECT_GT(player.account.quests.size(), 20u) << "all of them";

    // The reward is available, but there is no roulette to draw it from, so the answer has to be
    // empty.
    Game::GameResultConfig::Instance().rouletteId = {};
    player.account.rouletteRewardAvailable = true;
    EXPECT_TRUE(Ask(ClaimVideoAdsRewardRequest()).rouletteResults.empty());

    std::erase_if(Game::ProductPlacementCollection::Instance().elements,
                  [](const auto* placement) { return placement->id >= 70 && placement->id <= 72; });
    // The collection finds its elements through a cache, which would still know the three that
    // were removed.
    Game::ProductPlacementCollection::Instance().ResetCache();
    server.Advance(7 * day);

    // Far more places than the map was made for. The match must still find forty different names
    // and divide them so that the ratings of both teams are within 20 in sum.
    Engine::FromJson(Json::Parse(R"({"_maxPlayersCount": 40})"), *Game::LevelIdExtensions::GetData(Data::LevelId(1)));
    const MatchInfo match =
        Matches::Make(server, *Game::LevelIdExtensions::GetData(Data::LevelId(1)), MatchType::Rating, {}, {&player});
    std::set<std::string> names;
    std::int64_t ratings[2] = {0, 0};
    for (const MatchInfo::Player& fighter : match.players) {
        names.insert(fighter.name);
        ratings[static_cast<std::size_t>(fighter.team)] += fighter.rating;
    }
    EXPECT_EQ(names.size(), 40u);
    EXPECT_NEAR(static_cast<double>(ratings[0]), static_cast<double>(ratings[1]), 20);
}

// What ends unfetched comes by mail, each kind once.
TEST_F(TownTest, WhateverEndsGivesWhatIsLeftOfIt) {
    Account& account = player.account;
    // Adds up one value over all rewards in the event inbox, so that it doesn't matter how they
    // are spread over letters.
    const auto sum = [&](auto value) {
        std::int64_t all = 0;
        for (const InboxMessage& message : player.Inbox(InboxType::Event))
            for (const KitReward& reward : message.rewards)
                all += value(reward);
        return all;
    };
    const auto lanterns = [&] {
        return sum([](const KitReward& reward) {
            return reward.type == KitRewardType::EventCurrency ? std::int64_t{reward.amount} : 0;
        });
    };
    const auto* night = Game::EventIdExtensions::GetData(account.events.at(0).id);
    // Ready quests would be paid by mail as well and spoil the sums.
    for (Account::Quest& quest : account.quests)
        quest.ready = false;
    account.events.at(0).bonusCurrencyProgress = 3 * 5'000; // three bonuses, whatever was spent
    account.totalEventCurrency = 100;                       // the lantern pass
    player.bestZombieResult = std::make_shared<BestZombieResult>();
    player.bestZombieResult->completedWaves = 5;
    server.Advance(7 * day);
    // 15,000 of progress make three bonuses at 5,000 each; the 24 on top come from the other
    // things that ended, not from the bonuses. Both kinds must have arrived by the first end.
    EXPECT_EQ(lanterns(), 3 * night->PurchaseBonusValue() + 24);
    EXPECT_EQ(sum([](const KitReward& reward) { return reward.type == KitRewardType::AvatarFrameLevelup; }), 1);
    for (const auto& [id, own] : player.competitions)
        EXPECT_EQ(own.points, 0u) << "what the old week has left him is no start in the new one";
    account.vipShops.at(0).spendingCurrency = 380; // gold that nobody has turned into diamonds
    server.Advance(31 * day);
    EXPECT_THAT(player.Inbox(InboxType::Event),
                Contains(testing::Field(&InboxMessage::type, InboxMessage::Type::VipShopEnd)));
    server.Advance(31 * day);
    // Two months later the sum is still 1: what was paid for the zombies once isn't paid again at
    // the end of later seasons.
    EXPECT_EQ(sum([](const KitReward& reward) { return reward.type == KitRewardType::AvatarFrameLevelup; }), 1);
    constexpr int easter = 3102; // goes on for two of the shop's weeks
    const auto& schedule = Game::ScheduleConfig::Instance().schedule;
    account.totalEventCurrency = 100;
    // Leads to the eighth day of an event that lasts for two weeks, so that a week of the shop
    // ends within it.
    server.Advance(std::ranges::find(schedule, easter, &Game::Schedule::Entry::id)->StartTimestamp() + 8 * day -
                   server.Now());
    EXPECT_EQ(account.totalEventCurrency, 0) << "it doesn't count what he had collected long before";
}

TEST_F(TownTest, WhatAnEventCountsForTwoWeeksBringsTheLanternPassOnce) {
    constexpr int easter = 3102;
    const auto& schedule = Game::ScheduleConfig::Instance().schedule;
    server.Advance(std::ranges::find(schedule, easter, &Game::Schedule::Entry::id)->StartTimestamp() + day -
                   server.Now());
    player.account.totalEventCurrency = 100;
    // Passes two ends of a week within the same event. His 100 would be enough for the letter at
    // each of them, but there must be only one.
    for (int week = 0; week < 2; ++week)
        server.Advance(7 * day);
    EXPECT_EQ(std::ranges::count_if(player.Inbox(InboxType::Event),
                                    [](const InboxMessage& message) {
                                        return std::ranges::count(message.bindings, "event_shop_lantern_night_title") >
                                               0;
                                    }),
              1);
}

// He has bought all that is sold of the plan, and hasn't fetched what comes with it.
TEST_F(TownTest, AWholePlanAlsoGivesWhatIsBehindIt) {
    constexpr std::uint32_t ownersPass = 113;
    auto& square = player.account.rewardSquare;
    const auto& data = *Game::RewardSquareDataIdExtensions::GetData(Data::RewardSquareDataId(square->id));
    // Buys the cells that have a price and leaves out the free ones, which are what he hasn't
    // fetched.
    for (const auto& cell : data.RewardCells())
        if (cell.ActualPrice().Value() > 0)
            square->purchasedCellIds.push_back(static_cast<std::uint16_t>(cell.Id()));
    server.Advance(31 * day);
    using Over = ServedProgress::Over;
    // The server keeps a record of what is over. The entry of this pass must be in it, with
    // exactly one letter sent for it.
    EXPECT_THAT(player.progress.over, Contains(AllOf(testing::Field(&Over::entryId, ownersPass),
                                                     testing::Field(&Over::messages, testing::SizeIs(1)))));
}

// Each thing is chosen by what he owns when he gets it.
TEST_F(TownTest, NobodyGetsTheSameThingTwice) {
    player.account.hardCurrency = 1'000'000;
    std::map<std::string, int> things;
    // Counts each thing under a key made of its type and four ids, because a hat and a skin may
    // have the same number. Rewards of other types may repeat and are left out.
    const auto count = [&](const std::vector<KitReward>& rewards) {
        for (const KitReward& reward : rewards)
            if (reward.type == KitRewardType::Hat || reward.type == KitRewardType::HeroSkin ||
                reward.type == KitRewardType::Avatar || reward.type == KitRewardType::WeaponSkin)
                ++things[std::to_string(static_cast<int>(reward.type)) + ": " + std::to_string(reward.hatId.Value()) +
                         "/" + std::to_string(reward.heroSkinId.Value()) + "/" +
                         std::to_string(reward.avatarId.Value()) + "/" + std::to_string(reward.weaponSkinId.Value())];
    };
    const Data::KitItemsListId topHat(52), epicCrate(60);
    // Two letters with the same contents. Had the things been drawn when the letters were sent,
    // both could hold the same ones; drawn at the claim, the second has to respect what the first
    // has brought.
    for (int i = 0; i < 2; ++i) // both lie unopened in the inbox
        Goods::Mail(player, InboxMessage::Type::EventEnd, {topHat, epicCrate});
    for (const InboxMessage& message : std::vector(player.Inbox(InboxType::Event))) {
        UpdateInboxMessageStateRequest claim;
        claim.inboxType = InboxType::Event;
        claim.messageId = message.id;
        claim.messageStateTransitionType = InboxMessageStateTransition::ClaimReward;
        const auto rewards = Ask(claim).rewards;
        EXPECT_GT(rewards.size(), 1u);
        count(rewards);
    }
    // Draws from fifty crates in one go, where each must know what the earlier ones of the same
    // call have given.
    count(Goods::Give(player, Dues(50, epicCrate)));
    EXPECT_FALSE(things.empty());
    EXPECT_THAT(things, Each(testing::Pair(testing::_, 1)));
    // He has had the hat since the first letter, so currency takes its place.
    EXPECT_EQ(Goods::Give(player, {topHat}).at(0).type, KitRewardType::SoftCurrency) << "something else instead";
}

// Half an hour each evening, sometimes earlier than the day before.
TEST_F(TownTest, WhatTwoOffersMakeCheaperIsCheaperOnce) {
    player.account.softCurrency = 10'000;
    player.account.offers = {{.offerId = Data::OfferId(1), .modifierBindingIndex = 1, .timeout = 60},
                             {.offerId = Data::OfferId(3), .timeout = 60}};
    BuyHeroShardsRequest shards;
    shards.heroId = Data::HeroId(3);
    shards.modifierId = 5;
    shards.amount = 15;
    shards.currency = Currency::Soft;
    shards.price = 1'000;
    // Bought at the lowered price with 10,000 to spend. The second attempt at the same price is
    // refused although 9,000 are left, so it is the discount that has been used up and not the
    // money.
    EXPECT_EQ(Ask(shards).result, BuyResult::Success);
    EXPECT_EQ(Ask(shards).result, BuyResult::PossibleDataMismatch);
}

TEST_F(TownTest, EachEveningHasItsReward) {
    int daily = 0, marathon = 0, lanterns = 0;
    constexpr int evenings = 14;
    for (int i = 0; i < evenings; ++i) {
        daily += !Ask(ClaimDailyRewardRequest()).rewards.empty();
        ClaimMarathonRewardsRequest claim;
        claim.marathonId = player.account.activeMarathon->id;
        marathon += !Ask(claim).rewards.empty();
        GiftGoodsRequest ask; // for what is free by now
        Ask(ask);
        for (Account::GoodsSet& set : player.account.goodsSets)
            for (Account::FreeGoods& free : set.freeGoods)
                lanterns += std::exchange(free.amount, std::uint16_t{0});
        // After 21 hours, then after 27, in turn: 14 evenings are 14 days on the whole. A reward
        // that needed a full 24 hours since the last claim would be missed on the short days.
        server.Advance(day + (i % 2 == 0 ? -3 : 3) * 3'600);
    }
    EXPECT_EQ(daily, evenings);
    // The marathon pays on seven of the fourteen evenings, fewer than the daily reward, which
    // comes on each.
    EXPECT_EQ(marathon, 7) << "also over the end of a month";
    EXPECT_GE(lanterns, evenings);
}

TEST_F(TownTest, FourMonthsBringTheSameAsTheFirst) {
    ServedClan& clan = server.AddClan(player, "Gulls", "GUL");
    player.account.premiumStatus = Account::PremiumStatus::Active; // without it no quest of a week pays
    Collector collector{*this};
    std::set<std::vector<int>> daily, weekly;
    const int firstSeason = Game::SeasonConfig::Instance().currentSeasonNumber;
    int days = 0, season = 0;
    // 120 days, each with two matches, a look at the quests and a round of the collector. The
    // second match is won on every other day only.
    for (int month = 0; month < 4; ++month)
        for (int i = 0; i < 30; ++i, ++days) {
            server.Advance(day);
            Ask(CheckCompetitionStatesRequest());
            std::vector<int> ofDay, ofWeek;
            for (const Account::Quest& quest : player.account.quests) {
                const auto type = Game::QuestsPoolsDataCollection::Instance().GetQuestsPool(quest.id)->Type();
                if (type == Game::QuestType::Periodic)
                    ofDay.push_back(quest.id);
                else if (type == Game::QuestType::Weekly)
                    ofWeek.push_back(quest.id);
            }
            EXPECT_FALSE(ofDay.empty()) << "day " << days;
            // Sets of whole selections: the daily quests must have made at least three different
            // ones in the four months.
            daily.insert(ofDay);
            weekly.insert(ofWeek);
            Play(true);
            Play(i % 2 == 0);
            const auto* sale = Game::ScheduleConfig::Instance().GetCurrentInstance<Game::ClanSaleData>();
            CreateClanSaleRequest create;
            create.clanSaleId = static_cast<std::uint16_t>(sale->id);
            collector.Add("clan sales", month, Ask(create).result == CreateClanSaleRequest::ResultType::Success);
            // Has to run before the collector, which empties this inbox.
            for (const InboxMessage& message : player.Inbox(InboxType::Event))
                season +=
                    message.bindings == std::vector<std::string>{"profile_card_season"} && !message.rewards.empty();
            collector.Collect(month);
        }
    EXPECT_EQ(clan.clan.clanInfo.members.size(), 1u);
    EXPECT_GE(daily.size(), 3u) << "new quests each day";
    for (const auto& [source, months] : collector.found)
        for (int month = 0; month < 4; ++month)
            if (source != "other quests" && source != "inbox")
                EXPECT_GT(months.contains(month) ? months.at(month) : 0, 0) << source << ", month " << month;
    EXPECT_EQ(season, Game::SeasonConfig::Instance().currentSeasonNumber - firstSeason) << "each pays once";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(TownTest, EveryQuestCanBeDone) {
    Account& account = player.account;
    account.quests.clear();
    for (const auto* pool : Game::QuestsPoolsDataCollection::Instance().GetItems())
        for (const Game::QuestData& quest : pool->Quests()) {
            using enum Game::QuestCounter::Type;
            // One match can't move these kinds, so they are left out by the type of their first
            // counter. A new kind that matches don't count has to be added here.
            const auto besideMatches = {QuestCompleted,  QuestsFromPoolCompleted,
                                        QuestSecretSent, TotalCurrencyEarned,
                                        MetaRequestSent, ItemUpgraded,
                                        FriendAdded,     ClanJoined,
                                        DivisionReached};
            if (std::ranges::count(besideMatches, quest.counters.at(0).type) == 0)
                account.quests.push_back({.id = static_cast<std::uint16_t>(quest.id)});
        }
    // A copy from before the match. All quests are active at once, far more than a player would
    // have, and none may get lost when the match is counted.
    const std::vector<Account::Quest> all = account.quests;
    Play(true);
    for (const Account::Quest& quest : account.quests)
        EXPECT_GT(quest.progress, 0u) << "quest " << quest.id;
    EXPECT_EQ(account.quests.size(), all.size());
}

TEST_F(TownTest, QuestsCountAllKindsOfDeeds) {
    using Game::QuestCounter;
    using enum QuestCounter::Type;
    Account& account = player.account;
    account.softCurrency = 100'000;
    // One quest of the loaded content serves for the whole test: its counters are replaced for
    // each case.
    Game::QuestData& quest = *Game::QuestsPoolsDataCollection::Instance().GetQuest(101);
    const auto progress = [&](QuestCounter counter, const std::function<void()>& act) {
        // High enough that the quest isn't finished by what follows, as a finished one might stop
        // counting or leave the list.
        counter.threshold = 100;
        quest.counters = {counter};
        account.quests = {{.id = 101}};
        act();
        return account.quests.front().progress;
    };

    const AccountPreset loadout = account.presets.front();
    // Sets the weapon back to its first level each time, so that the second can be bought again,
    // and gives him the experience for it. The price comes from the content, as the server refuses
    // one that doesn't match.
    const auto upgrade = [&] {
        BuyItemLevelRequest buy;
        buy.itemId = loadout.primaryWeaponId;
        buy.level = 2;
        buy.priceType = Currency::Soft;
        buy.price = Game::WeaponIdExtensions::GetData(buy.itemId)->upgrades.at(1).softPrice;
        Goods::Weapon(account, buy.itemId).level = 1;
        account.experience = 1'000'000;
        EXPECT_EQ(Ask(buy).result, BuyResultObsolete::Success);
    };
    // Sends the same update twice. The second changes nothing any more, so the quest must stand at
    // 1.
    const auto change = [&] {
        UpdatePresetsRequest update;
        update.presets = account.presets;
        std::swap(update.presets.front().firstAbilityId, update.presets.front().secondAbilityId);
        Ask(update);
        Ask(update);
    };
    const auto rename = [&] {
        ChangeNameRequest change;
        change.newName = "Marina";
        Ask(change);
    };
    const auto play = [&] {
        Play(true);
    };
    using Upgraded = QuestCounter::ItemUpgradedModifier::ItemType;
    EXPECT_EQ(progress({.type = ItemUpgraded}, upgrade), 1u);
    // The same purchase, asked about in other words: what was upgraded is a weapon, so a quest
    // about heroes stays at 0.
    EXPECT_EQ(progress({.type = ItemUpgraded, .itemUpgradedModifier = {Upgraded::Hero}}, upgrade), 0u);
    EXPECT_EQ(progress({.type = BuyItem, .buyItemModifier = {.weaponId = loadout.primaryWeaponId}}, upgrade), 1u);
    EXPECT_EQ(progress({.type = BuyItem, .buyItemModifier = {.weaponId = loadout.secondaryWeaponId}}, upgrade), 0u);
    EXPECT_EQ(progress({.type = EquipmentChanged}, change), 1u);
    EXPECT_EQ(
        progress({.type = EquipmentChanged, .equipmentChangedModifier = {.heroId = account.presets[1].heroId}}, change),
        0u);
    EXPECT_EQ(progress({.type = MetaRequestSent}, rename), 1u);
    // Draws from two lists, of which the quest names only the first.
    EXPECT_EQ(progress({.type = ItemListClaimed, .itemListClaimedModifier = {{Data::KitItemsListId(58)}}},
                       [&] {
                           for (const int list : {58, 59})
                               Goods::Draw(player, {Data::KitItemsListId(list)});
                       }),
              1u);

    // Where he has got to counts at once, each further step as he takes it.
    account.experience = 0;
    account.rating = 280;
    EXPECT_EQ(progress({.type = DivisionReached, .divisionReachedModifier = {2}}, play), 1u);
    // Set again, because the match of the case before has moved his rating; both cases have to
    // start below the same border.
    account.rating = 280;
    EXPECT_EQ(progress({.type = DivisionNext}, play), 1u);
    account.experience = 0;
    EXPECT_EQ(progress({.type = AccountLevelNext}, play), static_cast<std::uint32_t>(Goods::LevelOf(account) - 1));
    EXPECT_EQ(progress({.type = AccountLevelReached}, [&] { Ask(UpdateQuestsRequest()); }),
              static_cast<std::uint32_t>(Goods::LevelOf(account)));

    const auto rifle = Game::WeaponIdExtensions::GetData(loadout.primaryWeaponId)->classType;
    const auto pistol = Game::WeaponIdExtensions::GetData(loadout.secondaryWeaponId)->classType;
    // The result names the primary weapon of his first loadout. The class of his secondary weapon
    // must therefore not count, although he carries it.
    const auto finished = [&](Data::WeaponClass primary) {
        return progress({.type = OnlineMatchFinished, .onlineMatchFinishedModifier = {.primaryWeaponClass = primary}},
                        play);
    };
    EXPECT_EQ(finished(rifle), 1u);
    EXPECT_EQ(finished(pistol), 0u);
    // The enemy's kill has no time and counts from zero, so of his twenty kills those at 0 and
    // 1,900 are close enough, and the one at 3,800 is not.
    EXPECT_EQ(progress({.type = MutualKill}, play), 2u) << "those within two seconds";
    // Three matches with one hero have many more kills than 15, but the quest takes no more than
    // 15 from the same hero.
    EXPECT_EQ(progress({.type = KillWithEachPreset, .killWithEachPresetModifier = {15}},
                       [&] {
                           for (int i = 0; i < 3; ++i)
                               play();
                       }),
              15u)
        << "of one hero no more count";
    // After each match the next loadout moves to the front, and after the last one they are in
    // their old order. Each hero adds 2, so five loadouts would make 10.
    EXPECT_EQ(progress({.type = KillWithEachPreset, .killWithEachPresetModifier = {2}},
                       [&] {
                           for (std::size_t i = 0; i < account.presets.size(); ++i) {
                               play();
                               std::ranges::rotate(account.presets, account.presets.begin() + 1);
                           }
                       }),
              2 * account.presets.size())
        << "whichever loadouts the heroes are in";
    // A second quest that lacks little is put beside the first. The match finishes it, and the
    // first counts that it has become ready.
    EXPECT_EQ(progress({.type = QuestReady},
                       [&] {
                           account.quests.push_back({.id = 102, .progress = 4});
                           play();
                       }),
              1u);
}

// What a quest may ask besides its type.
struct QuestCondition {
    const Engine::Field* group; // null for some
    const Engine::Field* field;

    std::string Name() const {
        return (group ? std::string(group->name) + "." : std::string()) + std::string(field->name);
    }
    void Set(Game::QuestCounter& counter, int number) const {
        // The field lies either in a group within the counter or in the counter itself. Some
        // groups work something out after they are read, so that has to run again once a field has
        // been changed directly.
        void* record = group ? group->In(&counter) : &counter;
        Set(*field->type, field->In(record), number);
        if (group && group->type->afterRead)
            group->type->afterRead(record);
    }
    // A list gets one element more, a text the number in digits, and a flag becomes true whatever
    // the number is. Other kinds take as many bytes of the number as they are wide, so they may
    // not be wider than an int. A field of a single byte would keep 15 of 9999 where the low byte
    // comes first.
    static void Set(const Engine::Type& type, void* value, int number) {
        if (type.kind == Engine::Kind::List)
            Set(*type.element, type.holder->append(value), number);
        else if (type.kind == Engine::Kind::String)
            *static_cast<std::string*>(value) = std::to_string(number);
        else if (type.kind == Engine::Kind::Bool)
            *static_cast<bool*>(value) = true;
        else
            std::memcpy(value, &number, type.size);
    }
};

// Designers would set it, and all would count.
TEST_F(TownTest, EveryConditionOfAQuestIsCountedOrRefused) {
    using Game::QuestCounter;
    using enum QuestCounter::Type;
    Ask(StartMatchmakingRequest());
    server.Live();
    const ServedMatch* match = server.MatchOf(player);
    ASSERT_TRUE(match);
    // The second document has no places, so that a quest that asks for one can be seen to fail.
    std::vector<Json> matches = {ResultOf(*match, true), ResultOf(*match, false)};
    matches.back().Set("places", Json::Object());
    RatingMatchResults results;
    results.players = {{.playerId = player.account.playerId, .score = 900, .kills = 20}, {.kills = 30}};
    const auto& pools = Game::QuestsPoolsDataCollection::Instance();
    Game::QuestData& quest = *pools.GetQuest(101);
    // Once he has done whatever quests count; nothing when it is claimed.
    const auto progress = [&](const QuestCounter& counter, std::uint32_t before) -> std::optional<std::uint32_t> {
        quest.counters = {counter};
        // Out of reach, so that the quest isn't finished while its progress is compared.
        quest.counters.front().threshold = 1'000'000;
        player.account.quests = {{.id = 101, .progress = before}};
        // What is kept for each hero would otherwise be carried over from one run to the next, and
        // two runs could differ without the condition being the reason.
        player.progress.heroKills.clear();
        for (const Json& document : matches)
            Progress::CountMatch(player, {.document = document,
                                          .results = results,
                                          .row = results.players.front(),
                                          .hasWon = &document == matches.data(),
                                          .squadSize = 20,
                                          .wonCircles = 3});
        Progress::CountBought(player, {.level = 2});
        Progress::CountUpgraded(player, QuestCounter::ItemUpgradedModifier::ItemType::PrimaryWeapon);
        Progress::CountEquipped(player, player.account.presets.front());
        Progress::CountRequest(player, RequestType::ChangeName);
        Progress::CountSpent(player, Currency::Soft, 10);
        Progress::CountEarned(player, Currency::Soft, 10);
        // Done only for the types that count them, since this test runs through a very large
        // number of combinations.
        if (counter.type == ItemListClaimed)
            Goods::Draw(player, {Data::KitItemsListId(1)});
        if (counter.type == QuestSecretSent)
            Ask(ClaimSecretQuestRewardsRequest());
        // A second quest is brought to its end and claimed, which is the only way to move these
        // three types.
        if (counter.type == QuestReady || counter.type == QuestCompleted || counter.type == QuestsFromPoolCompleted) {
            player.account.quests.push_back({.id = 102, .progress = 4});
            Progress::Count(player, OnlineMatchFinished);
            Quests::Complete(player, 102);
        }
        // A quest that has left the list gives no number at all, which is different from any
        // progress, also from 0.
        const Account::Quest* left = Goods::Find(player.account.quests, std::uint16_t{101});
        return left ? std::optional(left->progress) : std::nullopt;
    };

    std::vector<QuestCondition> all;
    // Collects the conditions from the type description, so that a field added to the counter is
    // tested without a change here. Fields of a group are taken one by one, and plain fields of
    // the counter stand alone.
    QuestCounter::StaticType.ForEachField([&](const Engine::Field& group) {
        if (group.type->kind == Engine::Kind::Class)
            group.type->ForEachField([&](const Engine::Field& field) { all.push_back({&group, &field}); });
        else if (group.name != "type" && group.name != "threshold" && group.name != "limit") // of isLimited
            all.push_back({nullptr, &group});
    });
    // A condition is counted when setting it changes the progress in at least one situation. It is
    // tried with 64 types, four ways to fill the other fields of its group and four values: up to
    // 1,024 comparisons before it is given up.
    const auto isCounted = [&](const QuestCondition& asked) {
        // Some count only together with others.
        enum Others { None, Numbers, Flags, All };
        constexpr int possible = 15, unheardOf = 9999;
        for (int type = 0; type < 64; ++type)
            for (const Others others : {None, Numbers, Flags, All}) {
                QuestCounter counter{.type = static_cast<QuestCounter::Type>(type)};
                for (const QuestCondition& other : all) {
                    const Engine::Kind kind = other.field->type->kind;
                    // From which step on a field is filled too: whole numbers first, then flags as
                    // well, then everything. In the last step the others get a value that nothing
                    // has, and progress starts from 5, so that a fall can be seen as well.
                    const Others least = kind == Engine::Kind::Int ? Numbers : kind == Engine::Kind::Bool ? Flags : All;
                    if (asked.group && other.group == asked.group && other.field != asked.field && others >= least)
                        other.Set(counter, others == All ? unheardOf : possible);
                }
                const std::uint32_t before = others == All ? 5 : 0; // a series may break off
                for (const int value : {unheardOf, 1, 2, 7}) {
                    QuestCounter other = counter;
                    asked.Set(other, value);
                    if (progress(other, before) != progress(counter, before))
                        return true;
                }
            }
        return false;
    };
    for (const QuestCondition& asked : all)
        if (!isCounted(asked)) {
            // A condition that changed nothing must be refused by the check of the content, in a
            // message that names it. Otherwise a designer could set it without any effect.
            quest.counters = {{}};
            asked.Set(quest.counters.front(), 1);
            EXPECT_THAT(Data::ContentCheck::Run(*pools.GetQuestsPool(101)),
                        Contains(testing::HasSubstr("no server counts " + asked.Name())))
                << "count it in servers/meta/operations/QuestCounts.cpp, or refuse it in QuestCounter.cpp";
        }
}

TEST_F(TownTest, WhoWantsToGoIsForgottenAfterAMonth) {
    player.devices["phone"] = 1;
    // A copy, because the account it comes from will be gone. After the removal the player himself
    // may not be used either, as he refers to something that no longer exists.
    const std::string id = player.account.playerId;
    server.JoinClan(player, *server.Clans().front());
    const std::size_t members = player.clan->clan.clanInfo.members.size();
    ServedPlayer& friendOfHis = server.Player("Quinn");
    SendFriendInviteRequest invite;
    invite.inviteeId = friendOfHis.account.playerId;
    Ask(invite);
    ManageAccountRemovalRequest go;
    go.remove = true;
    Ask(go);
    // One day short of the month he takes it back. The 40 days that follow would be more than
    // enough if the first wish still counted.
    server.Advance(29 * day);
    go.remove = false;
    Ask(go);
    // Without a line he is simply away, which must not count as a wish to be forgotten.
    player.connection = 0;
    server.Advance(40 * day);
    ASSERT_TRUE(server.Find(id)) << "he has changed his mind";

    go.remove = true;
    Ask(go);
    server.Advance(31 * day);
    EXPECT_FALSE(server.Find(id));
    EXPECT_TRUE(friendOfHis.friends.empty());
    // The clan and his friend must have let go of him too, or they would name somebody who can't
    // be found.
    EXPECT_EQ(server.Clans().front()->clan.clanInfo.members.size(), members - 1);
    const int connection = server.Open({.send = [](const auto&) {},
                                        .close =
                                            [](int, const auto&) {
                                            }});
    // The device is forgotten with him: whoever logs in from it gets a new account.
    EXPECT_NE(server.LogIn(connection, "phone").account.playerId, id);
}

TEST_F(TownTest, TheClubPassLastsAsLongAsWasPaid) {
    const auto isActiveAfter = [&](int days) {
        server.Advance(days * day);
        Ask(UpdateQuestsRequest());
        return player.account.premiumStatus == Account::PremiumStatus::Active;
    };
    KitReward month;
    month.type = KitRewardType::ClubPass;
    // Two passes in one gift have to add up and not overlap. After 59 days he still has it, after
    // 61 he doesn't.
    server.Give(player, {month, month});
    EXPECT_TRUE(isActiveAfter(59));
    EXPECT_FALSE(isActiveAfter(2));
}

TEST_F(TownTest, PeopleFillTheTeamsAndLiveOn) {
    for (const ServedPlayer& person : server.Players())
        EXPECT_LE(person.account.eventCurrency, person.account.totalEventCurrency) << "each brings a point, too";
    const MatchInfo match = Play(true);
    std::size_t known = 0;
    // Each fighter must be somebody whom the server knows, so no place has been filled with an
    // invented name.
    for (const MatchInfo::Player& fighter : match.players)
        known += server.Find(fighter.playerId) != nullptr;
    EXPECT_EQ(known, match.players.size());
    int advantage = 0; // in rating, for one of the teams
    // Adds the ratings of one team and subtracts those of the other, so two equal teams give 0.
    for (const MatchInfo::Player& fighter : match.players)
        advantage += fighter.team == match.players.front().team ? fighter.rating : -fighter.rating;
    EXPECT_LT(std::abs(advantage) / 5, 60) << "a player of a team";

    // Keeps each clan's points by its name, and checks on the way that they are the sum of what
    // the members have brought.
    std::map<std::string, std::uint64_t> before;
    for (const auto& clan : server.Clans()) {
        std::uint64_t& points = before[clan->clan.clanInfo.name];
        for (const ClanMember& member : clan->clan.clanInfo.members)
            points += member.clanPoints;
        EXPECT_EQ(clan->clan.clanInfo.clanPoints, points) << "what its members have brought";
    }
    server.JoinClan(player, *server.Clans().front());
    Ask(RequestClanSaleRequest());
    // Two days in four steps, time enough for the clans to work and for the sale that he has asked
    // for to be held and ended.
    for (int i = 0; i < 4; ++i)
        server.Advance(day / 2);
    int growing = 0;
    for (const auto& clan : server.Clans())
        growing += clan->clan.clanInfo.clanPoints > before[clan->clan.clanInfo.name];
    EXPECT_GE(growing, 2) << "clans work on their missions";
    EXPECT_EQ(player.clan->finishedSales, 1) << "their leader starts the sale that a member wants";
    EXPECT_EQ(player.clan->Member(player.account.playerId)->role, ClanMemberRole::Advanced);

    SendGroupInviteRequest invite;
    invite.inviteeId = server.Player("Quinn").account.playerId;
    EXPECT_EQ(Ask(invite).group.members.size(), 1u);
    player.account.rating = 400;
    // Gives the whole clan the same rating as himself, so that by rating alone its members would
    // be the best company for him.
    for (const ClanMember& member : player.clan->clan.clanInfo.members)
        server.Player(member.info.playerId).account.rating = 400;
    const MatchInfo together = Play(true);
    EXPECT_THAT(together.players, Contains(testing::Field(&MatchInfo::Player::playerId, invite.inviteeId)));
    // Leaves out whoever is in a squad, as a friend whom he has invited belongs in his match
    // anyway.
    const auto isOfTheClan = [&](const MatchInfo::Player& fighter) {
        const ServedPlayer& other = server.Player(fighter.playerId);
        return other.groupId.empty() && other.clan == player.clan;
    };
    EXPECT_LT(std::ranges::count_if(together.players, isOfTheClan), 5) << "the clan has eight who would fit better";
}

TEST_F(TownTest, TeamsAreAsGoodAsEachOtherAlsoAroundASquadOfNewcomers) {
    for (int i = 0; i < 14; ++i)
        server.Advance(day); // the others have got better or worse
    std::vector<ServedPlayer*> squad;
    // The squad grows by one in each round, so each map is tried with one, two and three newcomers
    // of low rating.
    for (const char* name : {"One", "Two", "Three"}) {
        squad.push_back(&server.AddPlayer(name));
        squad.back()->groupId = "squad";
        squad.back()->account.rating = 100;
        for (const Game::LevelData* level : Game::LevelsDataCollection::Instance().GetItems()) {
            if (!Game::HasSides(level->missionType))
                continue;
            const MatchInfo match = Matches::Make(server, *level, MatchType::Rating, {}, squad);
            int players = 0, advantage = 0;
            for (const MatchInfo::Player& fighter : match.players) {
                // Counts his side as 1 and the other as -1. The sum of the players must be 0,
                // which means equally many on both sides.
                const int side = fighter.team == match.players.front().team ? 1 : -1;
                players += side;
                advantage += side * fighter.rating;
            }
            EXPECT_EQ(players, 0);
            // Twice the difference over the places of the map is the difference for one player of
            // a team: 120 in sum on a map for six would be 40 each.
            EXPECT_LT(std::abs(advantage) * 2 / level->MaxPlayersCount(), 60) << level->name << squad.size();
        }
    }
    squad.push_back(&server.AddPlayer("Four"));
    squad.back()->groupId = "squad";
    // As many rounds as there are maps, and each choice becomes a match, so that the server
    // doesn't choose in the same situation again and again.
    for (std::size_t i = 0; i < Game::LevelsDataCollection::Instance().GetItems().size(); ++i) {
        const Game::LevelData* level = Matches::ChooseLevel(server, MatchType::Rating, {}, squad);
        EXPECT_GE(level->MaxPlayersCount(), 8) << "four don't fight against two";
        Matches::Make(server, *level, MatchType::Rating, {}, squad);
    }
}

TEST_F(TownTest, WhoOfASquadIsReadyFirstKeepsTheHero) {
    ServedPlayer& mate = AddMate();
    ChangeGroupReadyStatusRequest ready;
    ready.isReady = true;
    // Each of the two is first once, so it can't be the leader or the order of joining that
    // decides. Whoever was ready first must stand first in the match.
    for (ServedPlayer* first : {&mate, &player}) {
        server.Answer(*first, ready);
        server.Advance(5);
        server.Answer(first == &mate ? player : mate, ready);
        server.Live();
        ASSERT_TRUE(server.MatchOf(*first));
        EXPECT_EQ(server.MatchOf(*first)->info.players.front().playerId, first->account.playerId);
        server.Matches().clear();
    }
}

TEST_F(TownTest, PeopleOfTheTownDontLeadAPlayer) {
    SendGroupInviteRequest invite;
    invite.inviteeId = server.Player("Quinn").account.playerId;
    // The inhabitant joins before the mate does. When the player leaves, the mate must still
    // become the leader, who is the first of the squad.
    Ask(invite);
    ServedPlayer& mate = AddMate();
    Ask(LeaveGroupRequest());
    EXPECT_EQ(server.SquadOf(mate).front(), &mate);
}

// However long that was, and whichever day it is then.
TEST_F(TownTest, AfterAHolidayThePlaceIsThatOfTheWeekInWhichHeWasThere) {
    constexpr int regatta = 1;
    // The clock starts on a Thursday, three days after a Monday, so adding three days gives the
    // time since Monday. On a Thursday at midnight that is 3 days, and the call leads 4 days and a
    // minute on, to just after the next Monday has begun.
    server.Advance(7 * day - std::fmod(server.Now() + 3 * day, 7 * day) + 60); // on a Monday
    std::vector<std::uint32_t> places;
    // Away for little more than a week up to more than four. He has 400 points each time, and his
    // place must hardly depend on how long it took him to come back.
    for (const int days : {8, 13, 14, 21, 29}) {
        player.finishedCompetitions.clear();
        player.competitions[regatta].points = 400;
        server.Advance(days * day);
        Ask(CheckCompetitionStatesRequest());
        ASSERT_FALSE(player.finishedCompetitions.empty());
        places.push_back(player.finishedCompetitions.front().position);
        // Back to a Monday, so that each round starts at the same point of a week.
        server.Advance(7 * day - std::fmod(server.Now() + 3 * day, 7 * day) + 60);
    }
    EXPECT_LE(std::ranges::max(places) - std::ranges::min(places), 8u) << testing::PrintToString(places);
}

TEST_F(TownTest, AClockThatWasAheadTakesNothingFromAMission) {
    ServedClan& clan = server.AddClan(player, "Gulls", "GUL");
    clan.UpdateMissions();
    ClanMission& mission = clan.clan.missions.at(0);
    // Progress and work have to agree, since the one is the sum of what the members have done in
    // the other.
    mission.progress = 52;
    clan.work[mission.id].points[player.account.playerId] = 52;
    // Eight hours ahead, and the hero is sent at that time. Then the clock goes back until a
    // single minute has passed since the beginning.
    server.Advance(day / 3);
    SendHeroesToClanMissionRequest send;
    send.missionId = mission.id;
    send.heroIds = {player.account.heroes.at(0).id};
    Ask(send);
    server.Advance(60 - day / 3);
    clan.UpdateMissions();
    // His hero has started in what is now the future. Counted plainly, that would be negative work
    // and take something from the 52.
    EXPECT_EQ(clan.clan.missions.at(0).progress, 52u);
    // An hour later the mission must move again, so the hero isn't stuck until the clock has
    // caught up with his start.
    server.Advance(3'600);
    clan.UpdateMissions();
    EXPECT_GT(clan.clan.missions.at(0).progress, 52u);
}

TEST_F(TownTest, ACompetitionGoesOnWhileTheServerSleeps) {
    constexpr int regatta = 1;
    constexpr std::uint32_t ofOneMatch = 100; // at most
    player.competitions[regatta].points = 1;
    const double sinceMonday = std::fmod(server.Now() + 3 * day, 7 * day);
    // Leaps over the end of the competition in one step. The server has to play out the days in
    // between by itself.
    server.Advance(7 * day - sinceMonday + 60);
    const auto& tables = server.calendar.tables;
    const auto table = std::ranges::find(tables, regatta, &ServedCalendar::Table::competition);
    ASSERT_NE(table, tables.end());
    // More than one match can bring, so the winner must have gone on playing while nobody called
    // the server.
    EXPECT_GT(table->players.front().points, ofOneMatch) << "who played on Wednesday doesn't win by that";
    // The points of the new week have begun again for everybody, and a minute is too short for
    // more than one match.
    for (ServedPlayer& other : server.Players())
        EXPECT_LE(other.competitions[regatta].points, ofOneMatch) << "all begin anew";
}

TEST_F(TownTest, AClansSaleGoesOnWhileTheServerSleeps) {
    ServedClan& clan = server.AddClan(player, "Gulls", "GULL");
    // Fills the clan up to six with people who belong to no other.
    for (ServedPlayer& other : server.Players())
        if (other.isInhabitant && !other.clan && clan.clan.clanInfo.members.size() < 6)
            server.JoinClan(other, clan);
    CreateClanSaleRequest create;
    create.clanSaleId = 1;
    Ask(create);
    ASSERT_TRUE(clan.sale);
    // He takes part without having bought anything by request. The sale ends within the single
    // leap that follows, and its reward must come by mail.
    clan.sale->participants[player.account.playerId] = Data::PPID(3201);
    server.Advance(1.5 * day);
    EXPECT_THAT(player.Inbox(InboxType::Event),
                Contains(testing::Field(&InboxMessage::type, InboxMessage::Type::ClanSaleReward)));
}

TEST_F(TownTest, WhoSearchesWhileThereIsNoRoomForHisMatchHearsThatItTakesLonger) {
    // The callback reads this variable by reference, so changing it later opens the room for the
    // waiting match.
    bool hasRoom = false;
    server.hasRoom = [&hasRoom] {
        return hasRoom;
    };
    // A reference into the map, whose entries stay where they are when others are added.
    std::ptrdiff_t& news = told[static_cast<int>(EventType::MatchmakingStarted)];
    Ask(StartMatchmakingRequest());
    // After 11 seconds he has heard only of the start. He is told to expect 31, so at 41 seconds
    // the estimate has proved wrong and he must hear from the server again.
    server.Advance(1);
    server.Advance(10);
    EXPECT_EQ(news, 1);
    EXPECT_EQ(Matchmaking::Search(player, {}).queueInfo.estimatedWaitSeconds, 31);
    server.Advance(30);
    EXPECT_EQ(news, 2);
    EXPECT_FALSE(server.MatchOf(player));
    hasRoom = true;
    Matchmaking::FindMatches(server);
    EXPECT_TRUE(server.MatchOf(player));

    // A private match waits for friends anyway: he hears it once that is over. Against zombies he hears it at once.
    hasRoom = false;
    server.Matches().clear();
    StartMatchmakingRequest search;
    search.matchType = MatchType::Custom;
    search.secret = "gulls";
    ASSERT_EQ(Ask(search).body.state, MatchmakingInfo::ResponseType::Queue);
    // Stops one second before the time for friends is over. The count is set to zero there, so the
    // news has to come with the last second.
    server.Advance(server.codeSeconds - 1);
    news = 0;
    server.Advance(1);
    EXPECT_EQ(news, 1);
    const QueueInfo told = Matchmaking::Search(player, search).queueInfo;
    EXPECT_GE(told.elapsedSeconds, told.estimatedWaitSeconds);
    Ask(StopMatchmakingRequest());
    StartMatchmakingRequest hunt;
    hunt.matchType = MatchType::Zombie;
    news = 0;
    ASSERT_EQ(Ask(hunt).body.state, MatchmakingInfo::ResponseType::Queue);
    server.Advance(2);
    EXPECT_EQ(news, 1);
}

// What one of them holds for the clan ends its missions, and the rest of an older one comes by mail just then.
TEST_F(TownTest, AllLettersAreFetchedAlsoWhileAnotherOneComes) {
    ServedClan& clan = server.AddClan(player, "Gulls", "GUL");
    clan.UpdateMissions();
    const std::string& own = player.account.playerId;
    ClanMission done = clan.clan.missions.at(0);
    done.state = ClanMission::State::Ready;
    // Three earlier rounds of missions, each with a finished one in which he has a share. They
    // ended days ago, so their rewards are still due and can arrive as mail.
    for (int past = 0; past < 3; ++past)
        clan.pastMissions[past] = {
            .until = server.Now() - 5 * day, .missions = {done}, .work = {{done.id, {.points = {{own, 1}}}}}};
    clan.missionsUntil = server.Now() - 5 * day;
    std::vector<InboxMessage>& letters = player.Inbox(InboxType::Event);
    letters.clear();
    constexpr std::size_t count = 8;
    // The first letter holds progress for the clan's missions, the other seven 100 each, which
    // makes 700.
    for (std::size_t i = 0; i < count; ++i)
        server.SendMail(player, InboxType::Event,
                        {.rewards = {i == 0 ? KitReward{.type = KitRewardType::ClanMissionsProgress, .amount = 1}
                                            : Goods::Money(Currency::Hard, 100)}});
    // Leaves no spare room in the vector as a rule, so a letter added while all are being fetched
    // moves the others. A reference held across that would point to memory given back.
    letters.shrink_to_fit();
    const std::int64_t before = player.account.hardCurrency;
    UpdateInboxMessagesStateByTypeRequest fetch;
    fetch.inboxType = InboxType::Event;
    fetch.messageStateTransitionType = InboxMessageStateTransition::ClaimReward;
    Ask(fetch);
    EXPECT_EQ(player.account.hardCurrency - before, 700);
    // More than the eight are there, so new ones have indeed come during the request. They must
    // not have stopped the others from being fetched, and deleting has to reach them too.
    EXPECT_GT(letters.size(), count);
    fetch.messageStateTransitionType = InboxMessageStateTransition::Delete;
    Ask(fetch);
    EXPECT_THAT(letters, testing::IsEmpty());
}

TEST_F(TownTest, NobodyGetsSomethingForNothing) {
    Account& account = player.account;
    account.intels = {{ItemRarity::Common, 100}};
    account.softCurrency = 0;
    // Offers one of the clan's for a great number of rare ones. It must be refused, and his own
    // stay untouched.
    ConvertIntelsRequest convert; // the clan's are no plans
    convert.desiredIntels = {ItemRarity::Epic, 60'000};
    convert.intelsToSpent = {{ItemRarity::Clan, 1}};
    EXPECT_NE(Ask(convert).result, ConvertIntelsRequest::ResponseType::Success);
    EXPECT_EQ(account.intels.size(), 1u);

    StartMatchmakingRequest search;
    Ask(search);
    server.Advance(1);
    // A match against bots is told by the client alone, so its numbers can be anything. One is
    // absurdly high, one negative.
    for (const int kills : {400'000'000, -1'000}) { // as he tells them of a match against bots
        OfflineMatchResultsRequest training;
        training.matchResults._obj = ResultOf(*server.MatchOf(player), true);
        Json& document = training.matchResults._obj;
        // Changes an ordinary result into that of a training: without a match id, of a private
        // type and with a number of its own for each round.
        document.Set("match_id", "");
        document.Set("match_type", "custom");
        document.Set("training_id", std::to_string(kills));
        Json life = Json::Object();
        life.Set("total_kills", kills);
        life.Set("primary_weapon_kills", kills);
        life.Set("preset", Json::Object()).Set("primary_weapon", Json::Object()).Set("id", 49);
        Json& players = document.Set("rounds", Json::Array()).Add(Json::Object()).Set("players", Json::Array());
        Json& row = players.Add(Json::Object());
        row.Set("player_id", account.playerId);
        row.Set("score", 1);
        row.Set("lifes", Json::Array()).Add(life);
        Ask(training);
        // The limit holds for both rounds together.
        EXPECT_LT(account.softCurrency, 2'000);
    }

    ServedClan& clan = server.AddClan(player, "Gulls", "GUL");
    clan.UpdateMissions();
    SendHeroesToClanMissionRequest send;
    send.missionId = clan.clan.missions.at(0).id;
    // The same hero 60,000 times. The request is refused with an exception, and nobody may have
    // been sent to the mission by then.
    send.heroIds.assign(60'000, account.heroes.at(0).id);
    EXPECT_THROW(Ask(send), std::logic_error);
    EXPECT_TRUE(clan.work[send.missionId].heroes.empty());

    std::int64_t gifts = 0;
    // He leaves and founds a clan six times and opens the first sale in each. Only two of the six
    // gifts may be his, so the limit belongs to the player and not to the clan.
    for (int i = 0; i < 6; ++i) { // each new clan has its first sale
        LeaveClanRequest leave;
        leave.ignoreLastMember = true;
        Ask(leave);
        CreateClanRequest found;
        found.name = "Terns " + std::to_string(i);
        found.tag = "TE" + std::to_string(i);
        Ask(found);
        server.Advance(10);
        Ask(UpdateQuestsRequest());
        CreateClanSaleRequest sale;
        sale.clanSaleId = 1;
        Ask(sale);
        gifts += Ask(ClaimClanSaleGiftRequest()).result == ClaimClanSaleGiftRequest::ResponseType::Success;
    }
    EXPECT_EQ(gifts, 2);

    // A reward can be doubled after some gains, but a purchase must not leave one behind that
    // could be.
    BuyKitRequest kit; // what is bought isn't doubled
    kit.kitId = Data::PPID(3);
    Ask(kit);
    EXPECT_NE(Ask(ClaimAdDoubledRewardRequest()).responseType, ClaimAdDoubledRewardRequest::ResponseType::Success);
}

TEST_F(TownTest, AMatchThatNobodyEntersEnds) {
    Battles battles(server);
    Ask(StartMatchmakingRequest());
    server.Advance(1);
    ASSERT_TRUE(server.MatchOf(player));
    // At most 10,000 steps, so that a battle that doesn't end fails the test instead of holding it
    // up.
    for (int left = 10'000; left > 0 && !battles.IsEmpty(); --left)
        battles.Step();
    // The match is gone and he has been told so once, which lets him search again.
    EXPECT_FALSE(server.MatchOf(player));
    EXPECT_EQ(told[static_cast<int>(EventType::MatchmakingFailed)], 1);
}

// Each day of the event opens further ones, on its page and in matches.
TEST_F(TownTest, DancesGoOnFromMatchToMatch) {
    while (Game::ScheduleConfig::Instance().GetCurrentInstance<Game::EventData>()->Type() !=
           Game::EventType::DanceBattle)
        server.Advance(day);
    // Plays a match and returns what it was told of his dances when it began. So the dances of
    // this very match show only in the next call.
    const auto danced = [&] {
        const MatchInfo match = Play(true);
        const auto own = std::ranges::find(match.players, player.account.playerId, &MatchInfo::Player::playerId);
        std::map<int, int> taunts;
        for (const auto& dance : own->gameplayEventData)
            taunts[dance.id.Value()] = dance.competedTauntsCount;
        return taunts;
    };
    EXPECT_THAT(danced(), testing::ElementsAre(testing::Pair(1, 0), testing::Pair(2, 0)));
    server.Advance(day);
    // The first match has danced the second step of the first row, counted from zero, so the row
    // now stands at 2. The new day has opened a third row.
    EXPECT_THAT(danced(), testing::ElementsAre(testing::Pair(1, 2), testing::Pair(2, 0), testing::Pair(3, 0)));

    Ask(StartMatchmakingRequest());
    server.Live();
    ASSERT_TRUE(server.MatchOf(player));
    // Copied while the event is still on. The result arrives one second after its end, when the
    // server has settled the event already.
    const ServedMatch last = *server.MatchOf(player);
    server.Advance(Game::EventData::CurrentEndTimestamp() + 1 - server.Now());
    player.Inbox(InboxType::Event).clear();
    dancedRow = 3;
    // The late dances still count for the event in which the match began: they are paid by one
    // letter, and the new event starts with none.
    EXPECT_TRUE(server.FinishMatch(ResultOf(last, true)));
    EXPECT_THAT(player.account.gameplayEventData, testing::IsEmpty()) << "the next event begins anew";
    ASSERT_EQ(player.Inbox(InboxType::Event).size(), 1u);
    EXPECT_EQ(player.Inbox(InboxType::Event)[0].rewards.at(0).amount, 8) << "of the row that he finished then";
}

// The best of them makes every egg worth more.
TEST_F(TownTest, MatchesKnowWhichHatsOfTheEventAPlayerHas) {
    const auto isOn = [](int event) {
        return std::ranges::any_of(Game::ScheduleConfig::Instance().GetCurrentEntries<Game::EventData>(),
                                   [event](const auto* entry) { return entry->schedulable->id == event; });
    };
    // Leaps three days at a time, which is enough as long as the event lasts longer than that.
    while (!isOn(9350)) // the egg hunt
        server.Advance(3 * day);
    const Data::HatId hat(2);
    Goods::Grant(player, {.type = KitRewardType::Hat, .hatId = hat});
    // Turns the info into the form that a battle works with, so the check covers that step too.
    const Game::MatchInfo match = Game::MatchInfoExtensions::ToPlayed(Play(true));
    const auto& entries = match.GetPlayerData(player.account.playerId)->GameplayEventData;
    using Entry = Game::PlayerData::GameplayEventDataEntry;
    EXPECT_THAT(entries, Contains(AllOf(testing::Field(&Entry::Type, Entry::GameplayEventDataEntryType::Hat),
                                        testing::Field(&Entry::Id, hat.Value()))));
}

TEST_F(TownTest, ABoxHasWhatThePlayerLacks) {
    constexpr int outfits = 5;
    player.account.softCurrency = 1'000'000;
    const auto* wardrobe = dynamic_cast<Game::Kit*>(Game::ProductPlacementCollection::Instance().GetItem(3900));
    ASSERT_TRUE(wardrobe);
    // Reads a field by its name out of the type description; the product has to be a Kit, which
    // the check above makes sure of.
    const auto list = Goods::Field<Data::KitItemsListId, "_itemsListId">(*wardrobe);
    std::set<int> drawn;
    // Each outfit is given to him before the next draw, so the box must look at what he has by
    // then. Five draws have to bring five different ones, unless the list has nothing left for
    // him.
    for (int i = 0; i < outfits; ++i)
        for (const KitReward& reward : Goods::Draw(player, {list})) {
            drawn.insert(reward.heroSkinId.Value());
            Goods::Grant(player, reward);
        }
    EXPECT_TRUE(Goods::IsUseless(player, list) || drawn.size() == outfits) << drawn.size();
}

TEST_F(TownTest, WhatIsSpentBringsCurrencyOfTheEvent) {
    const auto bonus = [&] {
        return Ask(ClaimEventCurrencyBonusRequest()).result;
    };
    using enum ClaimEventCurrencyBonusRequest::ResponseType;
    EXPECT_EQ(bonus(), NoBonusAvailable);
    player.account.hardCurrency = 1'000;
    BuyZombiePassRequest pass;
    pass.priceType = Currency::Hard;
    pass.price = static_cast<std::uint32_t>(Game::ZombieModeConfig::Instance().passHardCurrencyPrice);
    // Buys passes until he has spent enough for a bonus. Each purchase has to succeed, as the loop
    // would not end otherwise.
    while (player.account.hardCurrencySpent < 100)
        ASSERT_EQ(Ask(pass).result, BuyResult::Success);
    // The bonus can be claimed once; the second attempt finds that nothing new has been spent.
    EXPECT_EQ(bonus(), Success);
    EXPECT_EQ(bonus(), NoBonusAvailable);
}

TEST_F(TownTest, NamesThatNobodyCanReadAreRefused) {
    // Spaces only or in front, letters that look empty, zero-width spaces, characters for private
    // use, one that turns the direction of writing, and a word with a Turkish dotted capital. The
    // names of clans are held to the same rules.
    for (const char* name :
         {"   ", " Mara", "\u3164\u3164\u3164", "\u200B\u200B\u200B", "\uE000\uE001\uE002", "a\u202Eb", "ADMİN"}) {
        ChangeNameRequest change;
        change.newName = name;
        EXPECT_EQ(Ask(change).result, ChangeNameRequest::ResponseType::BannedPlayerName) << name;
        CreateClanRequest clan;
        clan.name = name;
        clan.tag = "OK";
        EXPECT_EQ(Ask(clan).result, CreateClanRequest::ResponseType::BannedClanName) << name;
    }
    for (const char* name : {"Mara K.", "Çağlar", "Ольга", "みさき", "<b>", "wim"}) {
        // Makes each change count as his first, so that no price or limit gets in the way.
        player.account.nameChanges = 0;
        ChangeNameRequest change;
        change.newName = name;
        EXPECT_EQ(Ask(change).result, ChangeNameRequest::ResponseType::Success) << name;
    }
    // The last name above is that of an inhabitant in small letters. The inhabitant had to take
    // another one, so nobody is left who is called that with a capital.
    EXPECT_EQ(std::ranges::count(server.Players(), "Wim", [](const auto& other) { return other.account.name; }), 0)
        << "he makes room for the player's name";
    ServedPlayer& friendly = *std::ranges::find_if(server.Players(), &ServedPlayer::isInhabitant);
    // Once somebody has him as a friend, an inhabitant can't simply be renamed, so his name is
    // refused to the player.
    player.friends.push_back(friendly.account.playerId);
    ChangeNameRequest change;
    change.newName = friendly.account.name;
    EXPECT_EQ(Ask(change).result, ChangeNameRequest::ResponseType::BannedPlayerName) << "whom he knows keeps his name";
    // Moves the friendship to another player. The name must stay refused, so it matters that
    // anybody knows him and not only the one who asks.
    std::swap(player.friends, server.AddPlayer("Wren").friends);
    EXPECT_EQ(Ask(change).result, ChangeNameRequest::ResponseType::BannedPlayerName) << "also whom another one knows";
}

TEST_F(TownTest, NoClanLooksLikeAnother) {
    using enum CreateClanRequest::ResponseType;
    // Founded by somebody else, so that name and tag can each be tried in other letters. One
    // differs at a time, so that the answer tells which of them was refused.
    server.AddClan(server.AddPlayer("Wren"), "Night Ferry", "OAR");
    CreateClanRequest clan;
    clan.name = "night ferry";
    clan.tag = "NF";
    EXPECT_EQ(Ask(clan).result, BannedClanName);
    clan.name = "Day Ferry";
    clan.tag = "oar";
    EXPECT_EQ(Ask(clan).result, BannedTag);
    clan.tag = "DF";
    ASSERT_EQ(Ask(clan).result, Success);
    UpdateClanRequest change;
    change.attribute = UpdateClanRequest::Attribute::Tag;
    // The foreign tag stays refused when he changes his own later. His own in small letters is
    // allowed, since it looks like no clan but his.
    for (const auto& [tag, result] : {std::pair("OAR", UpdateClanRequest::ResponseType::BannedTag),
                                      std::pair("df", UpdateClanRequest::ResponseType::Success)}) {
        change.tag = tag;
        EXPECT_EQ(Ask(change).result, result) << tag;
    }
}

TEST_F(TownTest, PlayersAreFoundInCapitalsOrNotAndBehindTheTagOfTheirClan) {
    // A name with both Turkish letters, the dotted capital and the dotless small one, which plain
    // lowering of letters doesn't match with what people type.
    ServedPlayer& ilker = server.AddPlayer("İlker Işık");
    server.AddClan(ilker, "Larks", "LRK");
    const std::string id = ilker.account.playerId;
    // With and without capitals, by the second word alone, and behind the tag of the clan, with a
    // space after it or without one.
    for (const char* typed : {"ilker", "ILKER", "işık", "[LRK]İlker", "[lrk] ilker"}) {
        SearchPlayersRequest search;
        search.name = typed;
        EXPECT_THAT(Ask(search).players, Contains(testing::Field(&AccountInfo::playerId, id))) << typed;
    }
}

} // namespace
