/*
 * Keeps the clan's shared record and makes from it what each player gets to see. The record holds
 * totals and missions, while work holds what each player did for a mission. AsSeen copies the
 * record and fills in missions, current player details, points still in progress and today's shop
 * offers, so the stored clan stays as it was. Earn and AddPlaces alter the record itself, and
 * Changed raises its version and tells the members.
 */
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Standings.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <string>
#include <vector>

using namespace Meta;
using Game::ClansConfig;

// A reward is due only to somebody who has an entry in the points of a mission that is Ready. A
// mission without any work is due to nobody.
bool ServedClan::IsDue(const ClanMission& mission, const std::map<int, Work>& work, const std::string& playerId) {
    const auto done = work.find(mission.id);
    return mission.state == ClanMission::State::Ready && done != work.end() && done->second.points.contains(playerId);
}

std::vector<ClanMission> ServedClan::MissionsFor(const ServedPlayer& player) const {
    std::vector<ClanMission> missions = clan.missions;
    // The stored state is shared by the clan, so the copy is adjusted: for a player with nothing
    // to fetch, a Ready mission shows as RewardClaimed.
    for (ClanMission& mission : missions)
        if (mission.state == ClanMission::State::Ready && !IsDue(mission, work, player.account.playerId))
            mission.state = ClanMission::State::RewardClaimed;
    // Of earlier missions only those still due to this player are added, judged by the work kept
    // with them and not by the current one.
    for (const auto& [order, past] : pastMissions)
        std::ranges::copy_if(past.missions, std::back_inserter(missions), [&](const ClanMission& mission) {
            return IsDue(mission, past.work, player.account.playerId);
        });
    missions.insert(missions.end(), failedMissions.begin(), failedMissions.end());
    return missions;
}

Clan ServedClan::AsSeen(const ServedPlayer* member) const {
    Clan seen = clan;
    if (member)
        seen.missions = MissionsFor(*member);
    // The stored info may be out of date, so it is read anew from each player. The loop variable
    // hides the parameter of the same name.
    for (ClanMember& member : seen.clanInfo.members)
        member.info = server.Player(member.info.playerId).Info();
    // What a mission that isn't finished has got from each of them counts already.
    for (const ClanMission& mission : clan.missions) {
        const auto done = work.find(mission.id);
        // This relies on the order of the states: Ready and whatever follows it are skipped, or
        // their points would be added on top.
        if (mission.state >= ClanMission::State::Ready || done == work.end())
            continue;
        // Points are rounded to the nearest whole: 12.6 adds 13 to each of the three counters, in
        // the copy only.
        for (ClanMember& member : seen.clanInfo.members)
            if (const auto own = done->second.points.find(member.info.playerId); own != done->second.points.end())
                for (std::uint64_t ClanMember::* progress :
                     {&ClanMember::progressPoints, &ClanMember::clanProgressPoints, &ClanMember::totalProgressPoints})
                    member.*progress += static_cast<std::uint64_t>(std::llround(own->second));
    }
    for (const Data::ClanShopItemDataId id : Offers())
        if (const auto* item = Game::ClanShopItemDataIdExtensions::GetData(id))
            seen.shopItems.push_back(
                {static_cast<std::uint32_t>(id.Value()), static_cast<std::uint32_t>(item->basePrice)});
    // Seconds until the offers change, rounded up so that the countdown doesn't end early. Exactly
    // at the change it is a whole day.
    seen.shopTimeout = static_cast<std::uint32_t>(std::ceil(secondsOfDay - std::fmod(server.Now(), secondsOfDay)));
    return seen;
}

std::vector<Data::ClanShopItemDataId> ServedClan::Offers() const {
    constexpr std::size_t atOnce = 4;
    const std::vector<Data::ClanShopItemDataId>& all = ClansConfig::Instance().clanShopItemIds;
    const auto today = static_cast<std::size_t>(server.Now() / secondsOfDay);
    std::vector<Data::ClanShopItemDataId> offers;
    // The window moves on by one item a day and wraps around. With six items on day 100 it starts
    // at 100 % 6 = 4 and gives 4, 5, 0, 1, and the next day 5, 0, 1, 2. The minimum prevents
    // repeats in a short list and a division by zero in an empty one.
    for (std::size_t i = 0; i < std::min(atOnce, all.size()); ++i)
        offers.push_back(all[(today + i) % all.size()]);
    return offers;
}

void ServedClan::AddPlaces() {
    const ClansConfig& config = ClansConfig::Instance();
    const std::uint32_t levels = clan.donationCapacityLevel + std::uint32_t{clan.shopCapacityLevel};
    // Adds one increment, but never ends below what the levels entitle to. With a default of 30,
    // an increment of 5 and two levels, a capacity of 30 becomes 40, not 35.
    clan.clanInfo.capacity =
        static_cast<std::uint16_t>(std::max(clan.clanInfo.capacity + config.membersLimitIncrement,
                                            config.defaultMembersLimitValue + config.membersLimitIncrement * levels));
}

void ServedClan::Earn(ServedPlayer& by, const Earnings& earnings) {
    clan.clanInfo.clanPoints += earnings.points;
    clan.clanCurrency += earnings.currency;
    clan.doublers += earnings.doublers;
    // The player has to be a member already, as the result is used unchecked.
    ClanMember& member = *Member(by.account.playerId);
    for (std::uint64_t ClanMember::* progress :
         {&ClanMember::progressPoints, &ClanMember::clanProgressPoints, &ClanMember::totalProgressPoints})
        member.*progress += earnings.progress;
    for (std::uint64_t ClanMember::* doublers : {&ClanMember::clanDoublers, &ClanMember::totalDoublers})
        member.*doublers += earnings.doublers;
    for (std::uint64_t ClanMember::* points : {&ClanMember::clanPoints, &ClanMember::totalClanPoints})
        member.*points += earnings.points;
    for (std::uint64_t ClanMember::* currency : {&ClanMember::clanCurrency, &ClanMember::totalClanCurrency})
        member.*currency += earnings.currency;
    // The list of members shows those of the running pass.
    const auto* running = Game::ScheduleConfig::Instance().GetCurrentEntry<Game::ClanPass>();
    const Data::ClanPassId pass(running ? running->SchedulableId() : 0);
    // Just one entry is kept. The first earnings under another pass replace it and start from
    // zero; with no pass running, the key is 0.
    const auto forPass = [pass](std::vector<ClanMember::KeyValue>& values) -> std::uint64_t& {
        if (values.empty() || values.front().key != pass)
            values = {{.key = pass}};
        return values.front().value;
    };
    forPass(member.clanPassPoints) += earnings.points;
    forPass(member.clanPassCurrency) += earnings.currency;
    if (earnings.currency > 0) // competitions of clans are about it
        Progress::CountEarned(by, Currency::Clan, static_cast<std::uint32_t>(earnings.currency));
}

void ServedClan::Changed(const ServedPlayer* but) {
    // Raised before the others are told, so the new number is in place by then. The player passed
    // in is skipped, and null skips nobody.
    ++clan.version;
    for (const ClanMember& member : clan.clanInfo.members) {
        if (ServedPlayer& player = server.Player(member.info.playerId); &player != but)
            server.TellClan(player);
    }
}
