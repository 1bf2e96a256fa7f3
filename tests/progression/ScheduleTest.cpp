/*
 * Tests when entries of the schedule are on, what they tell of their start, end and next start,
 * and how listeners learn of a change. The fixture fills the shared ScheduleConfig with entries
 * from JSON, each for an event of its own, and moves the world's clock to a chosen second. The
 * tests then ask the configuration directly or step the world, which lets the ScheduleManager call
 * its listeners. Answers are cached, so many tests move the time without clearing the caches, to
 * see that an old answer isn't given for too long.
 */
#include "account/Account.h"
#include "content/ReadRecord.h"
#include "core/text/UnixTime.h"
#include "engine/TestWorld.h"
#include "engine/json/FieldsJson.h"
#include "meta/ServerTime.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/EventData.h"
#include "progression/schedule/ScheduleManager.h"

#include <gmock/gmock.h>

#include <limits>

using namespace Game;
using testing::ElementsAre, testing::IsEmpty;
using Entry = Schedule::Entry;

namespace {

struct ScheduleTest : testing::Test {
    // The configuration is a shared instance and outlives the test, so its entries are taken out
    // here. This body runs before the members are destroyed, while the world still exists.
    ~ScheduleTest() override {
        config.schedule.clear();
        config.AfterFieldsRead();
    }

    void SetTime(std::int32_t time) {
        // Shifts the start by the difference instead of setting it, so the result is right even
        // after steps have moved the clock on.
        world.world.clock.utcAtStart += time - Utils::UnixTime::UnixTimeNow();
        // A failed ASSERT leaves only this helper; the test that called it goes on.
        ASSERT_EQ(Utils::UnixTime::UnixTimeNow(), time);
    }
    void SetTime(std::string_view time) { SetTime(Utils::UnixTime::FromString(time)); }
    // Entries with these fields, each for an event of its own.
    void Plan(std::initializer_list<const char*> entries) {
        config.schedule.clear();
        for (const char* fields : entries) {
            Entry& entry = config.schedule.emplace_back();
            Engine::FromJson(Engine::Json::Parse(fields), entry);
            // Set after the fields are read. Each entry gets a new record, so that entries can be
            // told apart by their event.
            entry.schedulable = &Read<EventData>("{}");
        }
        // Runs once the list is complete. The caches are cleared after it, as answers to an
        // earlier plan would speak of entries that clear() has destroyed.
        config.AfterFieldsRead();
        config.ClearCaches();
    }
    const Entry& First() const { return config.schedule.front(); }
    bool IsOn() const { return config.IsActive<EventData>(); }
    static std::string Text(std::int32_t time) { return Utils::UnixTime::ToString(time); }
    std::vector<int> Ids(const ScheduleConfig::Entries& entries) const {
        std::vector<int> ids;
        for (const Entry* entry : entries)
            ids.push_back(entry->id);
        return ids;
    }

    // Declared before config, so the world is made first and destroyed last.
    TestWorld world;
    ScheduleConfig& config = ScheduleConfig::Instance();
};

} // namespace

TEST_F(ScheduleTest, ContentNamesFiltersAndWritesDates) {
    // The same entry written in two ways: 513 is 1 for DateRange plus 512 for MinRating, and the
    // two timestamps are the same dates in seconds.
    ReadInto(config, R"({"schedule": [
        {"id": 5, "_enabledFilters": "DateRange|MinRating", "_startTimestamp": "2027-01-02", "_endTimestamp":
         "2027-01-03 18:30"},
        {"id": 5, "_enabledFilters": 513, "_startTimestamp": 1798848000, "_endTimestamp": 1799001000}]})");
    for (const Entry& entry : config.schedule) {
        EXPECT_TRUE(entry.Uses(Schedule::EntryFilter::DateRange) && entry.Uses(Schedule::EntryFilter::MinRating));
        EXPECT_FALSE(entry.Uses(~(Schedule::EntryFilter::DateRange | Schedule::EntryFilter::MinRating)));
        EXPECT_EQ(Text(entry.StartTimestamp()), "02/01/2027 00:00");
        EXPECT_EQ(Text(entry.EndTimestamp()), "03/01/2027 18:30");
    }
    // Refused in turn: a day that 2027 lacks, numbers without leading zeros, the form in which
    // dates are shown, a T before the time, a date beyond what 32-bit seconds can hold, and an
    // empty text.
    for (const char* none : {"2027-02-29", "2027-1-2", "02/01/2027", "2027-01-02T18:30", "2040-01-01", ""})
        EXPECT_FALSE(Data::Date().ReadText(none)) << none;
}

// Also after the clock was wrong.
TEST_F(ScheduleTest, ADateRangeHoldsFromItsFirstToItsLastSecond) {
    Plan({R"({"id": 5, "_enabledFilters": 1, "_startTimestamp": 1000, "_endTimestamp": 2000})"});
    // Both ends belong to the range. The times also go backwards, from 2001 to 999, without the
    // caches being cleared, so a kept answer has to give way then too.
    for (const auto& [time, isOn] :
         {std::pair(999, false), {1000, true}, {2000, true}, {2001, false}, {999, false}, {1500, true}}) {
        SetTime(time);
        EXPECT_EQ(IsOn(), isOn) << time;
    }
    EXPECT_EQ(config.GetCurrentInstance<EventData>(), First().schedulable);
    EXPECT_EQ(config.GetInstanceEndTimestamp<EventData>(static_cast<EventData*>(First().schedulable)),
              std::pair(true, 2000));
    EXPECT_EQ(config.GetEntryById(5), &First());
}

TEST_F(ScheduleTest, WeeklyWindowsComeAgain) {
    struct Case {
        const char* now;
        bool isOn;
        const char *start, *end, *next;
    };
    const auto check = [&](std::initializer_list<Case> cases) {
        for (const Case& c : cases) {
            SetTime(c.now);
            // Makes every row independent of the one before it.
            config.ClearCaches();
            EXPECT_EQ(IsOn(), c.isOn) << c.now;
            EXPECT_EQ(Text(First().StartTimestamp()), c.start) << c.now;
            EXPECT_EQ(Text(First().EndTimestamp()), c.end) << c.now;
            EXPECT_EQ(Text(First().NextStartTimeStamp()), c.next) << c.now;
        }
    };
    // Wednesday from ten to six. 3 August 2026 is a Monday.
    Plan({R"({"_enabledFilters": 256, "_weeklyCycleStart": {"_hour": 10, "_day": 3},
              "_weeklyCycleEnd": {"_hour": 18, "_day": 3}})"});
    // Unlike a date range, a weekly window is over at its end: at 18:00 it is off, and start and
    // end already tell of 12 August. Until then the next start is a week after the start, and from
    // then on the two are the same.
    check({{"03/08/2026 12:00", false, "05/08/2026 10:00", "05/08/2026 18:00", "12/08/2026 10:00"},
           {"05/08/2026 12:00", true, "05/08/2026 10:00", "05/08/2026 18:00", "12/08/2026 10:00"},
           {"05/08/2026 18:00", false, "12/08/2026 10:00", "12/08/2026 18:00", "12/08/2026 10:00"}});
    // Asked before, it still opens when its time has come.
    SetTime("03/08/2026 12:00");
    config.ClearCaches();
    EXPECT_FALSE(IsOn());
    // No ClearCaches between the two questions, or a stale answer would go unnoticed.
    SetTime("05/08/2026 12:00");
    EXPECT_TRUE(IsOn());
    // Saturday evening to Monday morning.
    Plan({R"({"_enabledFilters": 256, "_weeklyCycleStart": {"_hour": 20, "_day": 6},
              "_weeklyCycleEnd": {"_hour": 6, "_day": 1}})"});
    // The start day 6 is later in the week than the end day 1, so the window runs over the turn of
    // the week. On Monday at 03:00 the one in force began on Saturday, 1 August.
    check({{"03/08/2026 03:00", true, "01/08/2026 20:00", "03/08/2026 06:00", "08/08/2026 20:00"},
           {"03/08/2026 07:00", false, "08/08/2026 20:00", "10/08/2026 06:00", "08/08/2026 20:00"},
           {"09/08/2026 12:00", true, "08/08/2026 20:00", "10/08/2026 06:00", "15/08/2026 20:00"}});
}

TEST_F(ScheduleTest, AnAnswerHoldsOnlyUntilThisWeeksWindow) {
    SetTime("03/08/2026 12:00");
    Plan({R"({"_enabledFilters": 256, "_weeklyCycleStart": {"_hour": 10, "_day": 3},
              "_weeklyCycleEnd": {"_hour": 18, "_day": 3}})"});
    EXPECT_FALSE(IsOn());
    // The window still to come this week, although NextStartTimeStamp would already name 12 August
    // at this hour.
    EXPECT_EQ(Text(config.GetNextData<EventData>().second), "05/08/2026 10:00");
    int changes = 0;
    Managers::ScheduleManager::Instance()->GetManager<EventData>().OnInstanceUpdate.Add([&](auto*) { ++changes; });
    SetTime("05/08/2026 10:00");
    EXPECT_TRUE(IsOn());
    // Listeners are called in a step of the world. The question just before it must not use up the
    // change.
    world.Step();
    EXPECT_EQ(changes, 1);
    SetTime("05/08/2026 18:01");
    EXPECT_FALSE(IsOn());
}

TEST_F(ScheduleTest, AMonthEndsWithItsLastSecond) {
    Plan({R"({"_enabledFilters": 1024})"});
    SetTime("15/12/2026 12:00");
    EXPECT_EQ(Text(First().StartTimestamp()), "01/12/2026 00:00");
    // The end is the last second of December, so one more gives the first of January; the start of
    // the next month has to carry over into the next year.
    EXPECT_EQ(Text(First().EndTimestamp() + 1), "01/01/2027 00:00");
    EXPECT_EQ(Text(First().NextStartTimeStamp()), "01/01/2027 00:00");
    EXPECT_TRUE(IsOn());
}

TEST_F(ScheduleTest, ThePlayersOwnTimesCount) {
    // 32 counts from the player's own start, 128 from the end of the followee, 16 asks for the
    // player's id and 512 for a rating. Before an account is there, only the plain date range can
    // be on.
    Plan({R"({"id": 1, "_enabledFilters": 32, "_durationLimit": 3600})",
          R"({"id": 2, "_enabledFilters": 1, "_startTimestamp": 0, "_endTimestamp": 5000})",
          R"({"id": 3, "_enabledFilters": 128, "_followee": 2, "_timeSinceFolloweeFinished": 60})",
          R"({"id": 4, "_enabledFilters": 16, "_playerIds": ["mara"]})",
          R"({"id": 6, "_enabledFilters": 512, "_minRating": 1000})"});
    SetTime(4000);
    const auto on = [&] {
        return Ids(config.GetCurrentEntries<EventData>());
    };
    EXPECT_THAT(on(), ElementsAre(2));

    Meta::Account snapshot;
    snapshot.playerId = "mara";
    snapshot.version = 1;
    snapshot.rating = 900;
    snapshot.maxClaimedRatingReward = 1200;
    // Entry 1 began for this player at 3000 and lasts 3600 seconds, so its last one is 6600. His
    // rating of 900 is too low for entry 6; the 1200 he has claimed counts instead.
    snapshot.scheduleEntries = {{1, 3000}};
    Account::Instance().Init(snapshot, true);
    EXPECT_THAT(on(), ElementsAre(1, 2, 4, 6));
    EXPECT_EQ(config.schedule[0].EndTimestamp(), 6600);
    // Entry 2 ended with 5000, and 60 seconds later entry 3 follows it.
    SetTime(5061);
    EXPECT_THAT(on(), ElementsAre(1, 3, 4, 6));
    SetTime(6601);
    EXPECT_THAT(on(), ElementsAre(3, 4, 6));
    // The filters given here are passed over, so entries that are over or wait for something are
    // listed too.
    EXPECT_THAT(Ids(config.GetCurrentEntries<EventData>(Schedule::EntryFilter::All)), ElementsAre(1, 2, 3, 4, 6));
}

// A server's configuration may hold them.
TEST_F(ScheduleTest, EntriesThatFollowEachOtherInACircleNeverBegin) {
    // 160 is 32 and 128 together. Entry 1 follows itself, 2 and 3 follow each other, and 4 hangs
    // on that circle without being part of it. Looking for the followee's end must stop in all
    // three cases instead of going round.
    Plan({R"({"id": 1, "_enabledFilters": 160, "_durationLimit": 60, "_followee": 1})",
          R"({"id": 2, "_enabledFilters": 160, "_durationLimit": 60, "_followee": 3})",
          R"({"id": 3, "_enabledFilters": 160, "_durationLimit": 60, "_followee": 2})",
          R"({"id": 4, "_enabledFilters": 160, "_durationLimit": 60, "_followee": 2})"});
    EXPECT_FALSE(IsOn());
    EXPECT_EQ(config.GetNextData<EventData>().second, Schedule::Never);
}

// What is done with an entry may ask for the same kind in the second in which another one begins.
TEST_F(ScheduleTest, AListStaysWholeWhileTheAnswerChanges) {
    Plan({R"({"id": 1, "_enabledFilters": 1, "_startTimestamp": 1000, "_endTimestamp": 3000})",
          R"({"id": 2, "_enabledFilters": 1, "_startTimestamp": 2000, "_endTimestamp": 3000})"});
    SetTime(1500);
    std::vector<int> seen;
    // Asking again inside the loop changes the answer from one entry to two. The list being walked
    // must be untouched by that, so it can't be a reference to the cache that is refilled.
    for (const Entry* entry : config.GetCurrentEntries<EventData>()) {
        seen.push_back(entry->id);
        SetTime(2000);
        EXPECT_EQ(config.GetCurrentEntries<EventData>().size(), 2);
    }
    EXPECT_THAT(seen, ElementsAre(1));
}

TEST_F(ScheduleTest, TheLastSecondThatCanBeToldEndsNothing) {
    Plan({R"({"id": 1, "_enabledFilters": 1024})"});
    Managers::ScheduleManager::Instance()->GetManager<EventData>();
    // The largest 32-bit second falls in January 2038. The end of that month can't be told in such
    // a number, and the entry must stay on all the same, even as the world runs on.
    Meta::ServerTime::Init(std::numeric_limits<std::int32_t>::max());
    config.ClearCaches();
    world.Run(2);
    EXPECT_TRUE(IsOn());
}

TEST_F(ScheduleTest, TellsWhatComesNextAndWhatIsOver) {
    Plan({R"({"id": 1, "_enabledFilters": 1, "_startTimestamp": 3000, "_endTimestamp": 4000})",
          R"({"id": 2, "_enabledFilters": 1, "_startTimestamp": 2000, "_endTimestamp": 2500})"});
    SetTime(1000);
    // The earliest start counts, not the place in the list: entry 2 stands second but begins
    // first.
    EXPECT_EQ(config.GetNextData<EventData>().second, 2000);
    EXPECT_THAT(config.GetPreviousEntries<EventData>(), IsEmpty());
    EXPECT_NE(config.GetCurrentInstance<EventData>(), nullptr) << "stands for none";
    SetTime(2600);
    EXPECT_EQ(config.GetNextData<EventData>().second, 3000);
    EXPECT_THAT(Ids(config.GetPreviousEntries<EventData>()), ElementsAre(2));
    SetTime(5000);
    EXPECT_EQ(config.GetNextData<EventData>().second, Schedule::Never);
    // Past entries keep the order of the schedule, though 2 was over before 1.
    EXPECT_THAT(Ids(config.GetPreviousEntries<EventData>()), ElementsAre(1, 2));
}

TEST_F(ScheduleTest, ListenersHearOfEveryChange) {
    Plan({R"({"id": 1, "_enabledFilters": 1, "_startTimestamp": 1000, "_endTimestamp": 1010})",
          R"({"id": 2, "_enabledFilters": 1, "_startTimestamp": 1005, "_endTimestamp": 1007})"});
    SetTime(990);
    auto& manager = Managers::ScheduleManager::Instance()->GetManager<EventData>();
    EXPECT_EQ(manager.CurrentEntry(), nullptr);
    std::vector<std::pair<int, int>> changes; // when, and what
    manager.OnEntryUpdate.Add(
        [&](const Entry* entry) { changes.emplace_back(Utils::UnixTime::UnixTimeNow(), entry ? entry->id : 0); });
    // 300 steps of a tenth lead from 990 to 1020, so no second is jumped over.
    for (int i = 0; i < 300; ++i)
        world.world.Step(0.1);
    // The entry that began later takes over at 1005. Its last second is 1007, so at 1008 the first
    // one, still running, comes back; after 1010 there is none, noted as 0.
    EXPECT_THAT(changes, ElementsAre(std::pair(1000, 1), std::pair(1005, 2), std::pair(1008, 1), std::pair(1011, 0)));
    // An entry without filters is on at once. Listeners hear of it from the new plan itself,
    // without a step.
    Plan({R"({"id": 7})"});
    EXPECT_EQ(changes.back().second, 7);
}

TEST_F(ScheduleTest, AnEntryInADataPatch) {
    // A record that no patch knows is left out.
    Engine::ConfigAsset& record = *Engine::ConfigAsset::Create(ScheduleConfig::StaticType);
    // Only filter 2 is set, yet the dates, levels, ids, weekly start and rating are expected as
    // well: a field is written whether or not its filter is in use.
    ReadInto(static_cast<ScheduleConfig&>(record),
             R"({"schedule": [{"id": 1, "_enabledFilters": 2, "_startTimestamp": 3, "_endTimestamp": 4,
                 "_timeSinceRegistration": 5, "_minPlayerLevel": 6, "_maxPlayerLevel": 7, "_playerIds": ["ab"],
                 "_weeklyCycleStart": {"_hour": 8, "_day": 1}, "_minRating": 9}]})");
    Utils::PatchWriter writer(Utils::DataPatchObjectDatabase::Instance());
    writer.WriteFields(ScheduleConfig::StaticType, &record);
    const std::string zero(8, '0');
    // Seven numbers from the id to _maxPlayerLevel come first, and the list of players holds "ab"
    // as 026162. In a weekly time the hour stands before the day, 8 and then 1. New fields must
    // not shift any of these.
    EXPECT_EQ(Hex(writer.out), "01000000"
                               "0100000002000000030000000400000005000000060000000700000000"
                               "00"
                               "00"
                               "01000000"
                               "026162" +
                                   zero + "00" + zero + "00" + zero + "00" + zero + zero + zero + "0800000001000000" +
                                   zero + zero + "09000000" + zero + zero);
}
