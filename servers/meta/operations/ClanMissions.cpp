/*
 * Runs the missions of a clan. UpdateMissions is the way in: it ends a period that is over, fills
 * the free slots and turns the time since the last look into progress. The work on a mission holds
 * the heroes sent, the points of each player and the moment up to which time is counted. A
 * finished mission rewards the clan at once, while a personal reward stays due as long as the
 * player's points are there. Ended periods wait in pastMissions, for late claims and for a clock
 * that is set back.
 */
#include "servers/meta/operations/ClanMissions.h"

#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// Null while the configuration lacks it.
const Game::ClanMissionData* DataOf(int missionId) {
    return Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(missionId);
}

} // namespace

// The club pass brings more, as his client tells him.
KitReward ClanMissions::PersonalReward(const ServedPlayer& player, const Game::ClanMissionData& data) {
    const float times = player.account.premiumStatus == Account::PremiumStatus::Active
                            ? Game::ClansConfig::Instance().clubPassClanMissionRewardMult
                            : 1;
    // The cast drops fractions: 15 times 1.5 gives 22.
    const auto amount = static_cast<std::uint32_t>(static_cast<float>(data.PersonalRewardValue()) * times);
    using enum Game::ClanMissionData::PersonalReward;
    constexpr ItemRarity rarities[] = {ItemRarity::Common, ItemRarity::Uncommon, ItemRarity::Rare, ItemRarity::Epic,
                                       ItemRarity::Legendary};
    // Kinds up to HardCurrency are money, and those after it are taken as intels. The index below
    // needs the intel kinds to follow CommonIntel without gaps, in the order of the rarities.
    if (data.PersonalRewardType() <= HardCurrency)
        return Goods::Money(data.PersonalRewardType() == HardCurrency ? Currency::Hard : Currency::Soft, amount);
    KitReward reward;
    reward.type = KitRewardType::Intels;
    reward.rarity = rarities[static_cast<int>(data.PersonalRewardType()) - static_cast<int>(CommonIntel)];
    reward.amount = amount;
    return reward;
}

// Also for one of the days before. False when nothing is due to him.
bool ClanMissions::TakeDue(ServedClan& clan, int missionId, const std::string& playerId) {
    const auto take = [&](std::vector<ClanMission>& missions, std::map<int, ServedClan::Work>& work) {
        const ClanMission* mission = Goods::Find(missions, missionId);
        // Erasing the points is what marks the reward as taken, so a second call for the same
        // mission finds nothing due.
        return mission && ServedClan::IsDue(*mission, work, playerId) && work[missionId].points.erase(playerId) > 0;
    };
    // The current missions come first, and any_of stops at the first former period that has
    // something due, so one call takes one reward.
    return take(clan.clan.missions, clan.work) || std::ranges::any_of(clan.pastMissions, [&](auto& past) {
               return take(past.second.missions, past.second.work);
           });
}

namespace {

// What one player's heroes do for it a day.
double PowerOf(ServedClan& clan, int missionId, const std::string& playerId, const std::vector<Data::HeroId>& heroes) {
    const Game::ClanMissionData* data = DataOf(missionId);
    std::vector<Account::Hero>& owned = clan.server.Player(playerId).account.heroes;
    double power = 0;
    for (const Data::HeroId id : heroes) {
        const Account::Hero& hero = Goods::Of(owned, id);
        // While the configuration lacks the mission or the hero, that hero adds nothing.
        if (const Game::HeroData* of = Game::HeroIdExtensions::GetData(id); data && of)
            power += data->GetHeroProgressPower(*of, hero.level, {hero.talents.begin(), hero.talents.end()});
    }
    return power;
}

// All who work on it come home.
void CallHome(ServedClan& clan, int missionId) {
    // The list is emptied before anybody is told, so a second call for the same mission sends
    // nobody home again.
    for (const auto& [id, heroes] : std::exchange(clan.work[missionId].heroes, {})) {
        if (heroes.empty())
            continue;
        ServedPlayer& worker = clan.server.Player(id);
        for (const Data::HeroId hero : heroes)
            Goods::Of(worker.account.heroes, hero).missionId = 0;
        clan.server.Tell(worker);
    }
}

// He finds among his messages what it was.
void PayLater(ServedClan& clan, int missionId, const std::string& playerId) {
    // The reward is taken off the books before it is given, so calling this again for the same
    // player pays nothing more.
    ServedPlayer* worker = ClanMissions::TakeDue(clan, missionId, playerId) ? clan.server.Find(playerId) : nullptr;
    const auto* data = DataOf(missionId);
    if (!worker || !data)
        return;
    Goods::GiveLeft(*worker, {ClanMissions::PersonalReward(*worker, *data)}, "inbox_missions_header");
    clan.server.Tell(*worker);
}

// What was done since the last look is shared by those who have worked on it.
void ShareOut(ServedClan& clan, const ClanMission& mission) {
    ServedClan::Work& work = clan.work[mission.id];
    // Progress that isn't in anybody's points yet is new. With progress 100 and points of 30 and
    // 50, 20 are left to share; powers of 10 and 30 split them into 5 and 15.
    double gained = mission.progress, power = 0;
    for (const auto& [id, points] : work.points)
        gained -= points;
    if (gained <= 0)
        return;
    std::map<std::string, double> powers;
    for (const auto& [id, heroes] : work.heroes)
        power += powers[id] = PowerOf(clan, mission.id, id, heroes);
    // When nobody has any power this skips everyone, which also avoids a division by zero.
    for (const auto& [id, own] : powers)
        if (own > 0)
            work.points[id] += gained * own / power;
}

// The clan gets its reward, of which each member has brought his share. His own he claims himself.
void FinishMission(ServedClan& clan, ClanMission& mission) {
    const auto* data = DataOf(mission.id);
    // Each doubler adds one point to the clan's reward, up to as many again.
    const auto base = data ? static_cast<std::uint64_t>(data->ClanReward()) : 0;
    // With a base of 100, 30 doublers make 130 and are used up; of 250 doublers 100 are used,
    // which makes 200, and 150 stay.
    mission.usedDoublers = static_cast<std::uint16_t>(std::min<std::uint64_t>(clan.clan.doublers, base));
    clan.clan.doublers -= mission.usedDoublers;
    std::uint64_t left = base + mission.usedDoublers;
    const double reward = static_cast<double>(left);
    // A copy, because PayLater erases entries from the original while this loop runs.
    const std::map<std::string, double> workers = clan.work[mission.id].points;
    for (const auto& [id, progress] : workers) {
        if (!clan.Member(id)) {
            PayLater(clan, mission.id, id);
            continue;
        }
        // The share follows the progress: 50 of 200 required points bring 33 of a reward of 130.
        // Rounding up could give out too much, so what is left is the limit: two equal halves of
        // 131 become 66 and 65.
        const auto points =
            std::min(left, static_cast<std::uint64_t>(std::llround(reward * progress / mission.requiredProgress)));
        clan.Earn(
            clan.server.Player(id),
            {.progress = static_cast<std::uint64_t>(std::llround(progress)), .points = points, .currency = points});
        left -= points;
    }
    // What no member has brought, by rounding or because its worker has left the clan, still goes
    // to the clan.
    clan.clan.clanInfo.clanPoints += left;
    clan.clan.clanCurrency += left;
    CallHome(clan, mission.id);
}

// What the heroes have done until then. Only whole points count. True when a mission is finished by it.
bool CountProgress(ServedClan& clan, double until) {
    constexpr double aLot = 3'600; // seconds
    bool hasFinished = false;
    for (ClanMission& mission : clan.clan.missions) {
        ServedClan::Work& work = clan.work[mission.id];
        if (mission.state >= ClanMission::State::Ready || !DataOf(mission.id)) // it may be back soon
            continue;
        // After a leap of more than an hour the state before it is kept. If the clock then goes
        // back by more than an hour, the count resumes from there: counted at 10:00, then at
        // 20:00, then at 11:00, it returns to the progress of 10:00 and adds one hour.
        if (until - work.since > aLot)
            work.earlier = {work.since, work.pointsPerDay, mission.progress};
        else if (work.since - until > aLot && work.earlier.since > 0 && work.earlier.since <= until) {
            work.since = work.earlier.since;
            work.pointsPerDay = work.earlier.pointsPerDay;
            mission.progress = std::min(mission.progress, work.earlier.progress);
        }
        const double worked = work.pointsPerDay / ServedClan::secondsOfDay;
        const double gained = std::floor(std::max(0.0, until - work.since) * worked);
        // Moves on only by the time that the whole points took, so fractions aren't lost. At 8,640
        // points a day, 25 seconds give 2 points and use 20 seconds; the other 5 count next time.
        // Without any power it jumps to until, so idle time is never paid as work later.
        if (worked == 0 || until > work.since)
            work.since = worked > 0 ? work.since + gained / worked : until;
        mission.progress =
            static_cast<std::uint32_t>(std::min<double>(mission.progress + gained, mission.requiredProgress));
        // Shares the new points before the power is worked out afresh for the time to come.
        ShareOut(clan, mission);
        const double left = mission.requiredProgress - mission.progress;
        // A hero may have reached another level.
        work.pointsPerDay = 0;
        for (const auto& [id, heroes] : work.heroes)
            work.pointsPerDay += left > 0 ? PowerOf(clan, mission.id, id, heroes) : 0;
        const double perSecond = work.pointsPerDay / ServedClan::secondsOfDay;
        // Time that has passed but not yet made a whole point is taken off: 10 points left at 0.1
        // a second, with 5 seconds waiting, leave 95 seconds.
        mission.completionTimeout =
            perSecond > 0
                ? static_cast<std::uint64_t>(std::ceil(std::max(0.0, left / perSecond - (until - work.since))))
                : 0;
        mission.state = left == 0       ? ClanMission::State::Ready
                        : perSecond > 0 ? ClanMission::State::HasHeroes
                                        : ClanMission::State::HasNoHeroes;
        if (left > 0)
            continue;
        // This happens once for a mission, since the next count skips those that are Ready.
        FinishMission(clan, mission);
        hasFinished = true;
    }
    return hasFinished;
}

void PayUnclaimed(ServedClan& clan, const ServedClan::PastMissions& past, int missionId) {
    const auto done = past.work.find(missionId);
    // The points are copied, as PayLater erases them from this same former period.
    if (done != past.work.end())
        for (const auto& [id, points] : std::map<std::string, double>(done->second.points))
            PayLater(clan, missionId, id);
}

// Nobody loses what he has worked for: it can be claimed for some days more, and then comes by itself. True when the
// clan has finished one since the last look.
bool EndMissions(ServedClan& clan) {
    constexpr std::size_t kept = 2;
    // Taken before the last count, so unfinished missions are kept with their heroes and progress
    // as they were. Should the clock go back, they can go on from there.
    ServedClan::PastMissions past{clan.missionsUntil, clan.clan.missions, clan.work};
    // Time after the end of the period brings no progress, however late the clan is looked at.
    const bool hasFinished = CountProgress(clan, std::min(clan.missionsUntil, clan.server.Now()));
    clan.failedMissions.clear();
    for (const ClanMission& mission : clan.clan.missions) {
        ShareOut(clan, mission); // files from before don't say who has worked
        CallHome(clan, mission.id);
        // The finished mission replaces its older state in the copy. Its reward can then be
        // claimed later, and it won't be finished a second time if the period comes back.
        if (mission.state == ClanMission::State::Ready) {
            *Goods::Find(past.missions, mission.id) = mission;
            past.work[mission.id] = clan.work[mission.id];
        } else if (mission.progress > 0) {
            // A failed mission brings the clan no reward, but members are still credited with
            // their progress. For finished ones FinishMission has done that already.
            for (const auto& [id, points] : clan.work[mission.id].points)
                if (clan.Member(id))
                    clan.Earn(clan.server.Player(id), {.progress = static_cast<std::uint64_t>(std::llround(points))});
            clan.failedMissions.push_back(mission);
            clan.failedMissions.back().state = ClanMission::State::Failed;
        }
    }
    clan.clan.missions.clear();
    clan.work.clear();
    auto& all = clan.pastMissions;
    // Numbers go up with each ended period, so the first entry is the oldest. When a third one
    // comes in, the oldest is paid out and dropped.
    all.emplace(all.empty() ? 0 : all.rbegin()->first + 1, std::move(past));
    if (all.size() > kept) {
        for (const ClanMission& mission : all.begin()->second.missions)
            PayUnclaimed(clan, all.begin()->second, mission.id);
        all.erase(all.begin());
    }
    return hasFinished;
}

// With those who worked on them.
void GoOnWith(ServedClan& clan, ServedClan::PastMissions past) {
    clan.missionsUntil = past.until;
    clan.clan.missions = std::move(past.missions);
    clan.work = std::move(past.work);
    for (auto& [mission, own] : clan.work) {
        // Someone may have left the clan since this period was put away, and his heroes must not
        // work for it again.
        std::erase_if(own.heroes, [&](const auto& worker) { return !clan.Member(worker.first); });
        for (const auto& [id, heroes] : own.heroes) {
            ServedPlayer& worker = clan.server.Player(id);
            // A hero's missionId and the list of heroes in the work have to agree; CallHome
            // cleared both when the period ended.
            for (const Data::HeroId hero : heroes)
                Goods::Of(worker.account.heroes, hero).missionId = static_cast<std::uint16_t>(mission);
            clan.server.Tell(worker);
        }
    }
}

// What rewards have added since the last look.
void AddBrought(ServedClan& clan) {
    // The full amount goes to every open mission, not a part to each, up to what that one still
    // lacks: of 50 brought, a mission with 30 to go takes 30.
    for (const auto& [id, amount] : std::exchange(clan.brought, {}))
        for (ClanMission& mission : clan.clan.missions)
            if (const auto added = std::min(amount, mission.requiredProgress - mission.progress)) {
                mission.progress += added;
                // Credited to the one who brought it right away; otherwise ShareOut would see new
                // progress and divide it among those with heroes there.
                clan.work[mission.id].points[id] += added;
            }
}

} // namespace

// One for each slot, and new ones every day.
void ServedClan::UpdateMissions() {
    const double now = server.Now();
    bool hasFinished = false;
    const auto isOn = [now](double until) {
        return now < until && until <= now + missionsDuration;
    };
    // A former period that is on again means that the clock was ahead and has been set back.
    const auto past = std::ranges::find_if(pastMissions, [&](const auto& known) { return isOn(known.second.until); });
    const bool hasPast = past != pastMissions.end();
    // A clock that is behind for a moment ends none.
    if (!isOn(missionsUntil) && (hasPast || missionsUntil <= now || missionsUntil > now + 2 * secondsOfDay)) {
        // Copied before EndMissions, which adds the ended period to pastMissions and may drop the
        // oldest one there.
        const PastMissions next = hasPast ? past->second : PastMissions{.until = now + missionsDuration};
        if (hasPast)
            pastMissions.erase(past);
        hasFinished = EndMissions(*this);
        if (hasPast) // they go on once the clock is right again
            failedMissions.clear();
        GoOnWith(*this, next);
    }
    const auto& pools = Game::ClanMissionsPoolsDataCollection::Instance().PoolLevels();
    // Starts behind the missions that are there, so a slot gained during the day is filled without
    // touching the others.
    for (std::size_t slot = clan.missions.size(); slot < clan.missionSlotsCount && slot < pools.size(); ++slot) {
        const auto& choice = pools[slot]->ClanMissions();
        if (choice.empty())
            continue;
        // The number of the day picks the mission, so asking again on the same day gives the same
        // one: day 20,000 with 7 to choose from takes index 1.
        const auto& data = choice[static_cast<std::size_t>(now / ServedClan::secondsOfDay) % choice.size()];
        for (const auto& [order, former] : pastMissions) // it may come again before its reward was claimed
            PayUnclaimed(*this, former, data.Id());
        ClanMission& mission = clan.missions.emplace_back();
        mission.id = static_cast<std::uint16_t>(data.Id());
        mission.requiredProgress = static_cast<std::uint32_t>(data.ProgressPointsToComplete());
    }
    // Elapsed time is counted before the brought points are added. These may fill a mission, so a
    // second count sets its state and finishes it.
    hasFinished |= CountProgress(*this, now);
    if (!brought.empty()) {
        AddBrought(*this);
        hasFinished |= CountProgress(*this, now);
    }
    clan.missionsTimeout = static_cast<std::uint32_t>(std::ceil(missionsUntil - now)); // who asks then finds new ones
    if (hasFinished)
        Changed();
}

void ServedClan::EndWorkOf(ServedPlayer& player) {
    // Counts his work up to now while his heroes are still listed. Were they removed first,
    // ShareOut would give his part to the others.
    UpdateMissions();
    for (Account::Hero& hero : player.account.heroes)
        hero.missionId = 0;
    for (auto& [mission, own] : work)
        own.heroes.erase(player.account.playerId);
    // Rewards for finished missions that he hasn't claimed are sent to him now, before he is gone
    // from the clan.
    for (const ClanMission& mission : MissionsFor(player))
        if (mission.state == ClanMission::State::Ready)
            PayLater(*this, mission.id, player.account.playerId);
    // Works out power, state and remaining time again without his heroes.
    UpdateMissions();
}
