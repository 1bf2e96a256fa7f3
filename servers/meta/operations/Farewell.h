#pragma once

#include "config/model/AbstractDataCollection.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedPlayer.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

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

// Messages of something that goes on all the same. False when he has had what was in them.
bool Withdraw(ServedPlayer& player, const std::vector<std::string>& messages);

} // namespace Ends
