/*
 * Runs the zombie mode on the server: passes to play it, rewards for the floors reached, and a
 * leaderboard of squads. ReadResults turns a match's JSON into results, and Pay uses them to
 * update the player's best result and to hand out the floors that are new in this period. The
 * leaderboard handler gathers the best results of the players, and the claim handler gives a frame
 * for one, once. Passes and the period are kept in the account's zombieMode, the best result in
 * the ServedPlayer.
 */
#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "servers/meta/BestZombieResult.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Matches.h"
#include "servers/meta/Progress.h"
#include "servers/meta/Zombies.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <map>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::ZombieModeConfig;

namespace {

using Best = GetZombieModeLeaderboardRequest::ZombieModeResult;

// Higher first, then faster.
bool IsBetter(const Best& one, const Best& other) {
    // The time is negated so that less counts as more: 12 waves in 300 beat 12 in 340, since -300
    // > -340, while 13 waves win whatever the time.
    return std::pair(one.completedWaves, -one.completedWaveTime) >
           std::pair(other.completedWaves, -other.completedWaveTime);
}

// Each member of a squad has its result.
bool HasSquad(const std::vector<Best>& results, const Best& one) {
    // Squad mates get equal results from one match, with the members in the same order. So it is
    // the same entry when neither is better and the ids match one by one.
    return std::ranges::any_of(results, [&](const Best& other) {
        return !IsBetter(one, other) && !IsBetter(other, one) &&
               std::ranges::equal(one.teamMembers, other.teamMembers, {}, &AccountInfo::playerId,
                                  &AccountInfo::playerId);
    });
}

// Amounts of zero and invalid ids are passed over, so one floor can give several things at once or
// none.
Dues RewardsOf(const Game::ZombieModeReward& floor) {
    Dues rewards;
    for (const auto& [currency, amount] :
         {std::pair(Currency::Soft, floor.softCurrency), std::pair(Currency::Hard, floor.hardCurrency),
          std::pair(Currency::Event, floor.eventCurrency)})
        if (amount > 0)
            rewards.push_back(Goods::Money(currency, amount));
    if (floor.intels > 0)
        rewards.emplace_back(KitReward{.type = KitRewardType::Intels,
                                       .amount = static_cast<std::uint32_t>(floor.intels),
                                       .rarity = floor.intelRarity});
    if (floor.avatarId.IsValidValue())
        rewards.emplace_back(KitReward{.type = KitRewardType::Avatar, .avatarId = floor.avatarId});
    if (floor.weaponSkinId.IsValidValue())
        rewards.emplace_back(KitReward{.type = KitRewardType::WeaponSkinShards,
                                       .weaponSkinId = floor.weaponSkinId,
                                       .weaponClass = Game::ZombieModeReward::ClassOfSkins(),
                                       .shards = static_cast<std::uint8_t>(floor.weaponSkinShards)});
    if (floor.heroSkinId.IsValidValue())
        rewards.emplace_back(KitReward{.type = KitRewardType::HeroSkin, .heroSkinId = floor.heroSkinId});
    return rewards;
}

ZombieMatchResults::Player ReadPlayer(const Engine::Json& document) {
    ZombieMatchResults::Player player;
    Matches::ReadCard(document, player);
    std::map<int, std::int64_t> kills; // by kind
    // Adds up all lives of the player. Kills come by kind, then by damage, and the damage is
    // dropped: kind 2 with counts 3 and 1 in one life and 4 in the next gives 8. The map also puts
    // the kinds in rising order.
    for (const Engine::Json& life : document["lifes"].Items()) {
        player.injures = static_cast<std::uint16_t>(player.injures + life["injures"].AsInt());
        player.cures = static_cast<std::uint16_t>(player.cures + life["cures"].AsInt());
        player.lootCount = static_cast<std::uint8_t>(player.lootCount + life["loot_count"].AsInt());
        for (const auto& [kind, byDamage] : life["zombie_kills"].Members())
            for (const auto& [damage, count] : byDamage.Members())
                kills[std::atoi(kind.c_str())] += count.AsInt();
    }
    for (const auto& [kind, count] : kills)
        player.killsByZombieType.push_back({static_cast<std::uint8_t>(kind), static_cast<std::uint16_t>(count)});
    return player;
}

int KillsOf(const ZombieMatchResults::Player& player) {
    int all = 0;
    for (const auto& kind : player.killsByZombieType)
        all += kind.kills;
    return all;
}

} // namespace

bool Zombies::HasPass(const ServedPlayer& player) {
    return CountPasses(player.account) > 0;
}

std::uint8_t Zombies::CountPasses(const Account& account) {
    // Keeps the sum within the byte that is returned: 255 bought and a free one make 256, which
    // the cast would turn into 0, and HasPass would say no.
    constexpr int most = 255;
    const Account::ZombieMode& mode = account.zombieMode;
    return static_cast<std::uint8_t>(std::min(most, mode.passes + (mode.secondsUntilFreePass == 0 ? 1 : 0)));
}

void Zombies::UsePass(ServedPlayer& player) {
    Account::ZombieMode& mode = player.account.zombieMode;
    if (mode.secondsUntilFreePass > 0) { // what he has bought waits for when there is no free one
        --mode.passes;
        return;
    }
    // Taking the free one starts the wait for the next and allows one more ad to shorten it.
    mode.secondsUntilFreePass = static_cast<std::uint32_t>(ZombieModeConfig::Instance().freePassPeriod);
    mode.passAdAvailable = true;
}

void Zombies::UsePasses(AccountServer& server, std::string_view matchId, std::set<std::string>& hadPass) {
    const auto match = std::ranges::find(server.Matches(), matchId,
                                         [](const ServedMatch& one) -> std::string_view { return one.info.matchId; });
    if (match == server.Matches().end() || match->info.matchType != MatchType::Zombie)
        return;
    for (const MatchInfo::Player& place : match->info.players) {
        const std::string& id = place.playerId;
        // The insert has to stay last: it marks the id as paid, and whoever is passed over for
        // another reason must not be marked, so that a later call with the same set can still take
        // his pass.
        if (place.isBot || match->left.contains(id) || !match->Has(id) || !hadPass.insert(id).second)
            continue;
        ServedPlayer& player = server.Player(id);
        UsePass(player);
        server.Tell(player);
    }
}

ZombieMatchResults Zombies::ReadResults(const Engine::Json& match) {
    ZombieMatchResults results;
    results.completedWaves = static_cast<std::uint8_t>(match["completed_waves"].AsInt());
    results.completedWaveTime = static_cast<std::uint16_t>(match["completed_wave_time"].AsInt());
    results.lastWavePercent = static_cast<std::uint8_t>(match["last_wave_percent"].AsInt());
    for (const Engine::Json& player : match["rounds"][std::size_t{0}]["players"].Items())
        results.players.push_back(ReadPlayer(player));
    // Most kills first. Pay lists the squad in this order too, and HasSquad compares it member by
    // member.
    std::ranges::sort(results.players, std::greater(), KillsOf);
    return results;
}

bool Zombies::IsFrameDue(const ServedPlayer& player) {
    const auto& best = player.bestZombieResult;
    return best && best->completedWaves > 0 && !best->isRewardClaimed;
}

KitReward Zombies::Frame() {
    return {.type = KitRewardType::AvatarFrameLevelup,
            .avatarFrameId = ZombieModeConfig::Instance().leaderBoardRewardAvatarFrameId};
}

// The next one begins at once, as every player reads in the lobby when it ends.
bool Zombies::RenewRewards(ServedPlayer& player) {
    Account::ZombieMode& mode = player.account.zombieMode;
    // While the period runs nothing changes. At 0 the next one starts and the highest floor is
    // forgotten, which is what makes Pay give the floors again.
    if (mode.secondsUntilRewardsUpdate > 0)
        return false;
    mode.secondsUntilRewardsUpdate = static_cast<std::uint32_t>(ZombieModeConfig::Instance().rewardsRenewPeriod);
    mode.maxCompletedWaves = 0;
    return true;
}

std::vector<KitReward> Zombies::Pay(ServedPlayer& player, const ZombieMatchResults& results) {
    Best result{.completedWaves = results.completedWaves, .completedWaveTime = results.completedWaveTime};
    for (const ZombieMatchResults::Player& member : results.players)
        if (const ServedPlayer* mate = player.server.Find(member.playerId))
            result.teamMembers.push_back(mate->Info());
    if (!player.bestZombieResult || IsBetter(result, *player.bestZombieResult)) {
        // The mark moves on to the better result; otherwise each improvement would make the frame
        // due again.
        result.isRewardClaimed = player.bestZombieResult && player.bestZombieResult->isRewardClaimed;
        player.bestZombieResult = std::make_shared<BestZombieResult>(std::move(result));
    }

    // Has to come before the floors are compared, as it may set maxCompletedWaves to 0. With
    // floors at 5, 10 and 15, an old maximum of 10 and 15 waves done, only 15 pays; in a new
    // period all three do.
    RenewRewards(player);
    Account::ZombieMode& mode = player.account.zombieMode;
    Dues rewards;
    for (const Game::ZombieModeReward& floor : ZombieModeConfig::Instance().rewards)
        if (floor.floorNumber > mode.maxCompletedWaves && floor.floorNumber <= results.completedWaves)
            std::ranges::move(RewardsOf(floor), std::back_inserter(rewards));
    // Raised only after the loop, which needs the old maximum; a weaker match doesn't lower it.
    mode.maxCompletedWaves = std::max(mode.maxCompletedWaves, results.completedWaves);
    return Goods::Give(player, rewards);
}

void AddZombieHandlers(AccountServer& server) {
    server.On<BuyZombiePassRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The client's price must be the configured one before anything is taken, so an outdated
        // price buys nothing. The pass is added only after Pay has succeeded, and result then
        // keeps its initial value.
        if (request.priceType != Currency::Hard ||
            static_cast<int>(request.price) != ZombieModeConfig::Instance().passHardCurrencyPrice)
            response.result = BuyResult::PossibleDataMismatch;
        else if (!Goods::Pay(player.account, request.priceType, request.price))
            response.result = BuyResult::PurchaseUnavailable;
        else
            ++player.account.zombieMode.passes;
    });
    server.On<ViewZombieAdRequest>([](ServedPlayer& player, const auto&, auto& response) {
        Account::ZombieMode& mode = player.account.zombieMode;
        const auto sooner = static_cast<std::uint32_t>(ZombieModeConfig::Instance().speedUpNewPassForAdsTime);
        // The exchange uses up the ad, so a second view brings nothing until passAdAvailable is
        // set again, as UsePass does. The min keeps the unsigned seconds from wrapping below zero:
        // 100 left and 300 sooner leave 0.
        if (!std::exchange(mode.passAdAvailable, false))
            response.result = ViewZombieAdRequest::ResponseType::NoReward;
        else
            mode.secondsUntilFreePass -= std::min(mode.secondsUntilFreePass, sooner);
    });
    server.On<ClaimFreeZombieAvatarRequest>([](ServedPlayer& player, const auto&, auto& response) {
        const KitReward avatar{.type = KitRewardType::Avatar, .avatarId = ZombieModeConfig::Instance().freeAvatarId};
        const auto* own = Goods::Find(player.account.avatars, static_cast<std::uint16_t>(avatar.avatarId.Value()));
        if (!own || !own->isUnlocked) // he may have some of its shards
            Goods::Reward(player, {avatar}, response);
    });
    server.On<GetZombieModeLeaderboardRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (player.bestZombieResult)
            response.playerBestResult = *player.bestZombieResult;
        for (const ServedPlayer& other : std::as_const(player.server).Players())
            if (other.bestZombieResult && other.bestZombieResult->completedWaves > 0 &&
                !HasSquad(response.leaderboard, *other.bestZombieResult))
                response.leaderboard.push_back(*other.bestZombieResult);
        std::ranges::sort(response.leaderboard, IsBetter);
        // The results hold the members as they were when the match was paid, so the copies in the
        // answer are renewed; the stored ones stay as they are.
        for (Best& squad : response.leaderboard)
            std::ranges::for_each(squad.teamMembers, [&](AccountInfo& member) { player.server.Renew(member); });
    });
    server.On<ClaimZombieModeLeaderboardRewardRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (!Zombies::IsFrameDue(player)) {
            response.result = ClaimZombieModeLeaderboardRewardRequest::ResponseType::NoReward;
            return;
        }
        // IsFrameDue has made sure that there is a result. Once it is marked, a second claim gets
        // NoReward.
        player.bestZombieResult->isRewardClaimed = true;
        Goods::Reward(player, {Zombies::Frame()}, response);
    });
}
