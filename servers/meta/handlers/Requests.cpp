/*
 * Measures what a request cost the player by comparing two snapshots, one from before the handler
 * and one from after it. The rest passes on to Progress and Accounts or wraps the clan for an
 * answer, so that the header needs none of their includes.
 */
#include "servers/meta/handlers/Requests.h"

#include "meta/MessageTypes.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/operations/Accounts.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/QuestCounts.h"

#include <optional>
#include <utility>

using namespace Meta;

RequestServer::Spendings::Spendings(const ServedPlayer& player)
    : soft(player.account.softCurrencySpent), hard(player.account.hardCurrencySpent),
      event(player.account.eventCurrencySpent) {
    for (const Account::Intel& owned : player.account.intels)
        plans += owned.amount;
    if (player.clan)
        clans = static_cast<std::int64_t>(player.clan->clan.clanCurrency);
}

// The first three are running totals and grow when he pays; plans and clan money are balances and
// shrink. Whoever left his clan is skipped, or a fall from 500 to 0 would look like a payment.
bool RequestServer::Spendings::HasPaid(const ServedPlayer& player) const {
    const Spendings now(player);
    return now.soft > soft || now.hard > hard || now.event > event || now.plans < plans ||
           (player.clan && now.clans < clans);
}

// Only the three account currencies are reported, and only where the total grew.
void RequestServer::CountSpent(ServedPlayer& player, const Spendings& before) {
    const Spendings after(player);
    for (const auto& [currency, amount] :
         {std::pair(Currency::Soft, after.soft - before.soft), std::pair(Currency::Hard, after.hard - before.hard),
          std::pair(Currency::Event, after.event - before.event)})
        if (amount > 0)
            Progress::CountSpent(player, currency, amount);
}

void RequestServer::CountRequest(ServedPlayer& player, RequestType type) {
    Progress::CountRequest(player, type);
}

std::optional<Clan> RequestServer::ClanOf(const ServedPlayer& player) {
    return player.clan ? std::optional(player.clan->AsSeen(&player)) : std::nullopt;
}

AccountCopy RequestServer::Renewed(ServedPlayer& player) {
    return Accounts::Renewed(player);
}
