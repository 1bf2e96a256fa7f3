/*
 * Hands a player what is left to him of a run that is over, and takes it back should the run go on
 * after all. A Farewell gathers the id of each message it sends in messages, and such a list is
 * what Withdraw later needs to find them again in inbox and results.
 */
#include "servers/meta/operations/Farewell.h"

#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/CompetitionMessages.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Rewards.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <utility>
#include <vector>

using Ends::Farewell, Ends::Run;
using Message = Meta::InboxMessage::Type;

namespace {

// Null when the message is gone, and also when it is there but no longer waiting. The pointer
// holds only until the inbox changes.
Meta::InboxMessage* FindWaiting(ServedPlayer& player, const std::string& id) {
    std::vector<Meta::InboxMessage>& all = player.Inbox(Meta::InboxType::Event);
    const auto found = std::ranges::find(all, id, &Meta::InboxMessage::id);
    return found != all.end() && Goods::IsWaiting(*found) ? &*found : nullptr;
}

} // namespace

bool Ends::Withdraw(ServedPlayer& player, const std::vector<std::string>& messages) {
    const auto isResult = [](const std::string& id) {
        return [&id](const Meta::CompetitionFinished& result) {
            return result.scheduleVersion == id;
        };
    };
    // All are checked before the first is removed, so a refusal leaves the account as it was.
    for (const std::string& id : messages)
        if (!FindWaiting(player, id) && std::ranges::none_of(player.finishedCompetitions, isResult(id)))
            return false;
    for (const std::string& id : messages) {
        std::erase_if(player.Inbox(Meta::InboxType::Event), [&](const auto& message) { return message.id == id; });
        std::erase_if(player.progress.mailed, [&](const auto& mailed) { return mailed.id == id; });
        std::erase_if(player.finishedCompetitions, isResult(id));
    }
    // With no ids there was nothing to withdraw, which counts as false too.
    return !messages.empty();
}

void Farewell::Give(const Dues& dues, std::string_view header) {
    if (std::string id = Goods::GiveLeft(_player, dues, header); !id.empty())
        messages.push_back(std::move(id));
}

void Farewell::Mail(Message type, const Dues& dues, std::string_view header) {
    const std::vector<std::string> bindings(header.empty() ? 0 : 1, std::string(header));
    if (std::string id = Goods::Mail(_player, type, dues, bindings); !id.empty())
        messages.push_back(std::move(id));
}

void Farewell::Tell(Data::CompetitionDataId competition, std::uint32_t position, std::uint32_t points) {
    Meta::CompetitionFinishedEvent event;
    // The new id stands in scheduleVersion, where Withdraw looks for it.
    event.state = {competition, _player.server.NewId("result"), position, points};
    messages.push_back(event.state.scheduleVersion);
    _player.finishedCompetitions.push_back(event.state);
    _player.server.Push(_player, event);
}

bool Run::Is(const Meta::Account::ScheduleEntry& known) const {
    // Reckoned in 64 bits, since an unsigned difference would wrap when the run starts earlier
    // than the known one.
    const std::int64_t apart = std::abs(std::int64_t{start} - known.startTimestamp);
    // A run of the schedule may be off by less than half its length: of 1000 seconds, 499 apart
    // still match and 500 do not. Without a record the start must be the same.
    return id == known.entryId && (apart == 0 || (record && 2 * apart < std::int64_t{endsAt} - startsAt));
}
