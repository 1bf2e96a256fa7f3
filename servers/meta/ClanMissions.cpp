/*
 * Turns the time that heroes spend on clan missions into progress, and progress into rewards for
 * the clan and its players. Next to the missions, work keeps for each mission id the heroes by
 * player, their summed pointsPerDay and the moment up to which time has been counted. Progress is
 * worked out from the clock when UpdateMissions runs, so it has to run before a mission's state is
 * read. CountWork settles the past at the old rate before it sets the new one.
 */
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "meta/messages/ClanTradeMessages.h"
#include "servers/meta/Clans.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "social/clan/ClanMissionData.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

using namespace Meta;

namespace {

// The club pass brings more, as his client tells him.
KitReward PersonalReward(const ServedPlayer& player, const Game::ClanMissionData& data) {
    const float times = player.account.premiumStatus == Account::PremiumStatus::Active
                            ? Game::ClansConfig::Instance().clubPassClanMissionRewardMult
                            : 1;
    const auto amount = static_cast<std::uint32_t>(static_cast<float>(data.PersonalRewardValue()) * times);
    using enum Game::ClanMissionData::PersonalReward;
    // In the order of the intel values of PersonalReward, because the index below is the distance
    // from CommonIntel; a rarity added to one has to be added at the same place in the other.
    constexpr ItemRarity rarities[] = {ItemRarity::Common, ItemRarity::Uncommon, ItemRarity::Rare, ItemRarity::Epic,
                                       ItemRarity::Legendary};
    // Leans on the enum's order: values up to HardCurrency are money, and the intels come after
    // it.
    if (data.PersonalRewardType() <= HardCurrency)
        return Goods::Money(data.PersonalRewardType() == HardCurrency ? Currency::Hard : Currency::Soft, amount);
    KitReward reward;
    reward.type = KitRewardType::Intels;
    reward.rarity = rarities[static_cast<int>(data.PersonalRewardType()) - static_cast<int>(CommonIntel)];
    reward.amount = amount;
    return reward;
}

// What one player's heroes do for it a day.
double PowerOf(ServedClan& clan, int missionId, const std::string& playerId, const std::vector<Data::HeroId>& heroes) {
    const Game::ClanMissionData* data = Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(missionId);
    double power = 0;
    for (const Data::HeroId id : heroes) {
        const Account::Hero& hero = Goods::Of(clan.server.Player(playerId).account.heroes, id);
        if (const Game::HeroData* of = Game::HeroIdExtensions::GetData(id); data && of)
            power += data->GetHeroProgressPower(*of, hero.level, {hero.talents.begin(), hero.talents.end()});
    }
    return power;
}

// All who work on it come home.
std::vector<ServedPlayer*> CallHome(ServedClan& clan, int missionId) {
    std::vector<ServedPlayer*> workers;
    // The map is emptied before the loop, so a second call for the same mission finds nobody to
    // reward again.
    for (const auto& [id, heroes] : std::exchange(clan.work[missionId].heroes, {})) {
        // An entry without heroes stays behind when a player has taken all of his back; he gets no
        // personal reward.
        if (heroes.empty())
            continue;
        ServedPlayer& worker = *workers.emplace_back(&clan.server.Player(id));
        for (const Data::HeroId hero : heroes)
            Goods::Of(worker.account.heroes, hero).missionId = 0;
    }
    clan.work[missionId].pointsPerDay = 0;
    return workers;
}

// The clan and everybody who worked on it are paid. Who asked for it hears of it with his answer.
void PayMission(ServedClan& clan, ClanMission& mission, const ServedPlayer* but = nullptr) {
    const auto* data = Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id);
    mission.state = ClanMission::State::RewardClaimed;
    if (!data)
        return;
    // Each member has brought his share of it.
    const auto reward = static_cast<std::uint64_t>(data->ClanReward()) + mission.usedDoublers;
    std::uint64_t left = reward;
    const ServedClan::Work work = clan.work[mission.id];
    for (const auto& [id, heroes] : work.heroes)
        if (work.pointsPerDay > 0) {
            // Shares go by the power that works there now, not by who was there earlier. Powers of
            // 30 and 10 make a rate of 40 and shares of 0.75 and 0.25.
            const double share = PowerOf(clan, mission.id, id, heroes) / work.pointsPerDay;
            // PowerOf is reckoned afresh while pointsPerDay was stored earlier, so the shares need
            // not add up to one. The limit keeps left, which is unsigned, from wrapping below
            // zero.
            const auto points = std::min(left, static_cast<std::uint64_t>(static_cast<double>(reward) * share));
            clan.Earn(clan.server.Player(id), {.progress = static_cast<std::uint64_t>(mission.requiredProgress * share),
                                               .points = points,
                                               .currency = points});
            left -= points;
        }
    // What rounding leaves goes straight to the clan: of 101 points the shares above take 75 and
    // 25, and 1 remains. With a rate of 0 the whole reward comes here.
    clan.clan.clanInfo.clanPoints += left;
    clan.clan.clanCurrency += left;
    for (ServedPlayer* worker : CallHome(clan, mission.id)) {
        Goods::Grant(*worker, PersonalReward(*worker, *data));
        if (worker != but)
            clan.server.Tell(*worker);
    }
}

// What the heroes have done until then. Only whole points count.
void CountProgress(ServedClan& clan, double until) {
    for (ClanMission& mission : clan.clan.missions) {
        ServedClan::Work& work = clan.work[mission.id];
        if (mission.state == ClanMission::State::RewardClaimed)
            continue;
        const double perSecond = work.pointsPerDay / ServedClan::secondsOfDay;
        const double gained = std::floor(std::max(0.0, until - work.since) * perSecond);
        // Moves on only by the time the whole points took, so the rest isn't lost: at 0.5 a
        // second, 5 seconds give 2 points and use up 4 seconds. Without workers it follows the
        // clock, so idle time is never counted later.
        work.since = perSecond > 0 ? work.since + gained / perSecond : until;
        mission.progress =
            static_cast<std::uint32_t>(std::min<double>(mission.requiredProgress, mission.progress + gained));
        const double left = mission.requiredProgress - mission.progress;
        // The state is still the old one here, so doublers are spent once, when the goal is first
        // reached, and not at each later count.
        if (left == 0 && mission.state != ClanMission::State::Ready) {
            // Each doubler adds one point to the clan's reward, up to as many again.
            const auto* data = Game::ClanMissionsPoolsDataCollection::Instance().GetClanMission(mission.id);
            // With 30 doublers and a reward of 20 it uses 20 and the clan keeps 10; a mission
            // without data uses none.
            mission.usedDoublers = static_cast<std::uint16_t>(
                std::min<std::uint64_t>(clan.clan.doublers, data ? static_cast<std::uint64_t>(data->ClanReward()) : 0));
            clan.clan.doublers -= mission.usedDoublers;
        }
        // Time already waiting since the last whole point is taken off: 10 points left at 0.5 a
        // second need 20 seconds, or 19 if 1 second has been kept.
        mission.completionTimeout =
            perSecond > 0 ? static_cast<std::uint64_t>(std::max(0.0, left / perSecond - (until - work.since))) : 0;
        mission.state = left == 0       ? ClanMission::State::Ready
                        : perSecond > 0 ? ClanMission::State::HasHeroes
                                        : ClanMission::State::HasNoHeroes;
    }
}

// Nobody loses what he has worked for.
void EndMissions(ServedClan& clan) {
    // Counts up to the end of the day and not to now, so a late look at the clan earns the heroes
    // nothing extra.
    CountProgress(clan, clan.missionsUntil);
    // A finished mission is paid here even if nobody has claimed it; from an unfinished one the
    // heroes come home without a reward.
    for (ClanMission& mission : clan.clan.missions)
        if (mission.state == ClanMission::State::Ready)
            PayMission(clan, mission);
        else
            for (ServedPlayer* worker : CallHome(clan, mission.id))
                clan.server.Tell(*worker);
    clan.clan.missions.clear();
    clan.work.clear();
}

void TellMissions(ServedPlayer& player) {
    player.clan->UpdateMissions();
    ClanMissionsChangedEvent event;
    event.membershipVersion = player.membershipVersion;
    event.clanVersion = player.clan->clan.version;
    event.missionsTimeout = player.clan->clan.missionsTimeout;
    event.missions = player.clan->clan.missions;
    event.account = player.account;
    player.server.Push(player, event);
}

// Looks only in the player's own list for that mission, so a hero who works elsewhere keeps his
// missionId. pointsPerDay stays as it was, which lets CountWork settle the past with it.
void TakeHome(ServedPlayer& player, int missionId, const std::vector<Data::HeroId>& heroes) {
    std::vector<Data::HeroId>& at = player.clan->work[missionId].heroes[player.account.playerId];
    for (const Data::HeroId id : heroes)
        if (std::erase(at, id) > 0)
            Goods::Of(player.account.heroes, id).missionId = 0;
}

} // namespace

// One for each slot, and new ones every day.
void ServedClan::UpdateMissions() {
    const double now = server.Now();
    if (missionsUntil <= now) {
        EndMissions(*this);
        // The new day runs from this moment and not from the end of the old one, so one renewal is
        // enough after a long pause.
        missionsUntil = now + ServedClan::secondsOfDay;
    }
    const auto& pools = Game::ClanMissionsPoolsDataCollection::Instance().PoolLevels();
    for (std::size_t slot = clan.missions.size(); slot < clan.missionSlotsCount && slot < pools.size(); ++slot) {
        const auto& choice = pools[slot]->ClanMissions();
        if (choice.empty())
            continue;
        // Chosen by the number of the day: on day 10 a pool of 4 gives index 2, on day 11 index 3.
        const auto& data = choice[static_cast<std::size_t>(now / ServedClan::secondsOfDay) % choice.size()];
        ClanMission& mission = clan.missions.emplace_back();
        mission.id = static_cast<std::uint16_t>(data.Id());
        mission.requiredProgress = static_cast<std::uint32_t>(data.ProgressPointsToComplete());
    }
    CountProgress(*this, now);
    clan.missionsTimeout = static_cast<std::uint32_t>(missionsUntil - now);
}

void ServedClan::CountWork(int missionId) {
    UpdateMissions(); // with those who have worked until now
    // Looked up after the update, which may clear work at the end of a day and would leave an
    // earlier reference dangling.
    Work& own = work[missionId];
    own.pointsPerDay = 0;
    for (const auto& [player, heroes] : own.heroes)
        own.pointsPerDay += PowerOf(*this, missionId, player, heroes);
    UpdateMissions();
}

void AddClanMissionHandlers(AccountServer& server) {
    server.On<GetMyClanMissionsRequest>([](ServedPlayer& player, const auto&, auto&) {
        if (player.clan)
            TellMissions(player);
    });
    server.On<SendHeroesToClanMissionRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum SendHeroesToClanMissionRequest::ResponseType;
        if (!player.clan) {
            response.result = NoClan;
            return;
        }
        player.clan->UpdateMissions();
        const ClanMission* mission = Goods::Find(player.clan->clan.missions, request.missionId);
        if (!mission || mission->state >= ClanMission::State::Failed) {
            response.result = MissionIsFinished;
            return;
        }
        // All heroes are looked at before the first is sent, so a refused request moves nobody.
        for (const Data::HeroId id : request.heroIds)
            if (const Account::Hero* hero = Goods::Find(player.account.heroes, id);
                !hero || hero->level == 0 || hero->missionId != 0) {
                response.result = HeroIsBusy;
                return;
            }
        for (const Data::HeroId id : request.heroIds) {
            Goods::Of(player.account.heroes, id).missionId = request.missionId;
            player.clan->work[request.missionId].heroes[player.account.playerId].push_back(id);
        }
        // The stored rate is still the old one here, so the time up to now is credited without the
        // newcomers.
        player.clan->CountWork(request.missionId);
        player.clan->Changed(&player);
    });
    server.On<TakeHeroesFromClanMissionsRequest>([](ServedPlayer& player, const auto& request, auto&) {
        if (!player.clan)
            return;
        for (const auto& [missionId, heroes] : request.heroesFromClanMissions) {
            TakeHome(player, missionId, heroes);
            player.clan->CountWork(missionId);
        }
        player.clan->Changed(&player);
    });
    server.On<ClaimClanMissionRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The goal may have been reached since the last count; without this such a claim would be
        // refused.
        if (player.clan)
            player.clan->UpdateMissions();
        ClanMission* mission = player.clan ? Goods::Find(player.clan->clan.missions, request.missionId) : nullptr;
        if (!mission || mission->state != ClanMission::State::Ready) {
            response.result = ClaimClanMissionRewardRequest::ResponseType::Failure;
            return;
        }
        PayMission(*player.clan, *mission, &player);
        player.clan->Changed(&player);
    });
    // Called back from his mission at once.
    server.On<WakeUpHeroRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum WakeUpHeroRequest::ResponseType;
        const Game::HeroData* data = Game::HeroIdExtensions::GetData(Data::HeroId(request.heroId));
        Account::Hero* hero = Goods::Find(player.account.heroes, Data::HeroId(request.heroId));
        // Paying is the last check, so currency is asked for only when there is a hero to bring
        // back.
        if (!data || !hero || hero->missionId == 0 || !player.clan)
            response.result = HeroIsNotOnRest;
        else if (!Goods::Pay(player.account, Currency::Hard,
                             Game::ClansConfig::Instance().GetWakeUpPrice(data->rarity)))
            response.result = NotEnoughCurrency;
        else
            TakeHome(player, hero->missionId, {hero->id});
    });
}
