#pragma once

#include "meta/messages/AccountSnapshot.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/AccountServer.h"

#include <string>
#include <string_view>
#include <vector>

// Whatever has an end: passes, events, competitions, days of quests and so on. What a player has of such a run leaves
// his account with it, and what he had earned and not fetched is given to him. Where a wrong clock has ended a run, it
// goes on as it was once the clock is right.
namespace Ends {

struct Kind;

struct Run {
    // Also where newer configuration lets it begin a little earlier or later.
    bool Is(const Meta::Account::ScheduleEntry& known) const;

    std::uint32_t id = 0; // of its entry in the schedule
    std::uint32_t start = 0;
    const Kind* kind = nullptr;
    const Data::AbstractData* record = nullptr; // null for what stands in no schedule
    std::int32_t startsAt = 0, endsAt = 0;      // Unix seconds
};

// Gives somebody what is left of a run that is over, and remembers how.
class Farewell {
public:
    explicit Farewell(ServedPlayer& player, const Run& run = {}) : run(run), _player(player) {}

    // At once, with a message about it. The header says what it was for.
    void Give(const Dues& dues, std::string_view header);
    // To be fetched from the inbox.
    void Mail(Meta::InboxMessage::Type type, const Dues& dues, std::string_view header = {});
    // His place, to be fetched from its popup.
    void Tell(Data::CompetitionDataId competition, std::uint32_t position, std::uint32_t points);

    const Run run;
    std::vector<std::string> messages; // their ids

private:
    ServedPlayer& _player;
};

// Runs of days, weeks and seasons are told apart by these instead of an entry.
enum : std::uint32_t { QuestsOfDay = 0xFFFFFFF0, QuestsOfWeek, RatingSeason };

// What an entry of the schedule stands for, also where newer configuration lacks it. Null for an unknown one.
const Data::AbstractData* FindRecord(const AccountServer& server, std::uint32_t entryId);

// All that is on, in the order in which it ends when several end at once.
std::vector<Run> FindRunning();
// Ends what is over for him, and begins what has begun. True when something has changed. Before the tables of
// competitions are written, only what may still bring points ends.
enum class Until { Tables, All };
bool Turn(ServedPlayer& player, const std::vector<Run>& running, Until until = Until::All);
// Messages of something that goes on all the same. False when he has had what was in them.
bool Withdraw(ServedPlayer& player, const std::vector<std::string>& messages);
// Whoever leaves his clan begins the clan pass anew, and is given what he had reached in it.
void LeaveClanPass(ServedPlayer& player);
// What everybody has of what is on.
void Equip(ServedPlayer& player, const std::vector<Run>& running);

} // namespace Ends
