/*
 * Handles what the zombie mode costs and what it brings. UsePasses charges the players of a match
 * through UsePass, with the caller's hadPass as its memory between calls. ReadResults turns the
 * JSON of a finished match into results, and Pay makes rewards and a personal best of them. Pay
 * and RenewRewards share maxCompletedWaves, the mark up to which floors are paid in the current
 * period, while IsFrameDue reads the best result that Pay stores.
 */
#include "servers/meta/operations/Zombies.h"

#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/data/BestZombieResult.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/ResultRows.h"
#include "servers/meta/operations/Rewards.h"

#include <algorithm>
#include <cstdlib>
#include <functional>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <utility>
#include <vector>

using namespace Meta;
using Game::ZombieModeConfig;

namespace {

// Turns one floor's configuration into a list of dues for Goods::Give. Amounts of zero and ids
// that aren't valid add nothing, so a floor without rewards gives an empty list.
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
    // Unlike the hero skin below, which is given whole, a weapon skin comes as shards. Its class
    // is the same for all floors, as it is asked of the type and not of this floor.
    if (floor.weaponSkinId.IsValidValue())
        rewards.emplace_back(KitReward{.type = KitRewardType::WeaponSkinShards,
                                       .weaponSkinId = floor.weaponSkinId,
                                       .weaponClass = Game::ZombieModeReward::ClassOfSkins(),
                                       .shards = static_cast<std::uint8_t>(floor.weaponSkinShards)});
    if (floor.heroSkinId.IsValidValue())
        rewards.emplace_back(KitReward{.type = KitRewardType::HeroSkin, .heroSkinId = floor.heroSkinId});
    return rewards;
}

// Adds up all lives of one player, since the document counts injuries, cures, loot and kills for
// each life separately.
ZombieMatchResults::Player ReadPlayer(const Engine::Json& document) {
    ZombieMatchResults::Player player;
    Matches::ReadCard(document, player);
    std::map<int, std::int64_t> kills; // by kind
    for (const Engine::Json& life : document["lifes"].Items()) {
        player.injures = static_cast<std::uint16_t>(player.injures + life["injures"].AsInt());
        player.cures = static_cast<std::uint16_t>(player.cures + life["cures"].AsInt());
        player.lootCount = static_cast<std::uint8_t>(player.lootCount + life["loot_count"].AsInt());
        // Kills are nested by kind and then by damage, and the damage is dropped. Kind "3" with 4
        // and 2 kills in one life and 1 in the next becomes 7 kills of kind 3. The map also puts
        // the kinds in ascending order.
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

void Zombies::UsePass(ServedPlayer& player) {
    Account::ZombieMode& mode = player.account.zombieMode;
    // A running countdown means that the free pass is used up, so a bought one goes. At 0 the free
    // pass is taken instead, which starts the countdown again and leaves the bought ones
    // untouched.
    if (mode.secondsUntilFreePass > 0) { // what he has bought waits for when there is no free one
        --mode.passes;
        return;
    }
    mode.secondsUntilFreePass = static_cast<std::uint32_t>(ZombieModeConfig::Instance().freePassPeriod);
    mode.passAdAvailable = true;
}

void Zombies::UsePasses(ServedTown& server, std::string_view matchId, std::set<std::string>& hadPass) {
    const auto match = std::ranges::find(server.Matches(), matchId,
                                         [](const ServedMatch& one) -> std::string_view { return one.info.matchId; });
    if (match == server.Matches().end() || match->info.matchType != MatchType::Zombie)
        return;
    for (const MatchInfo::Player& place : match->info.players) {
        const std::string& id = place.playerId;
        // The insertion must stay last: whoever is skipped by an earlier test isn't marked, so a
        // later call can still charge him once he is there. A second call for somebody already in
        // the set does nothing.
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
    // Whoever has the most kills comes first. The order among equals isn't fixed, as this sort
    // isn't stable.
    std::ranges::sort(results.players, std::greater(), KillsOf);
    return results;
}

// A best result without a completed wave earns no frame, and neither does having no result at all.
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
    if (mode.secondsUntilRewardsUpdate > 0)
        return false;
    mode.secondsUntilRewardsUpdate = static_cast<std::uint32_t>(ZombieModeConfig::Instance().rewardsRenewPeriod);
    // Pay gives only floors above this mark, so 0 opens all of them again.
    mode.maxCompletedWaves = 0;
    return true;
}

std::vector<KitReward> Zombies::Pay(ServedPlayer& player, const ZombieMatchResults& results) {
    Zombies::Best result{.completedWaves = results.completedWaves, .completedWaveTime = results.completedWaveTime};
    for (const ZombieMatchResults::Player& member : results.players)
        if (const ServedPlayer* mate = player.server.Find(member.playerId))
            result.teamMembers.push_back(mate->Info());
    if (!player.bestZombieResult || Zombies::IsBetter(result, *player.bestZombieResult)) {
        // A better result takes over the claim from the one it replaces. Otherwise each new record
        // would make the frame due again. It is read before the old result is replaced.
        result.isRewardClaimed = player.bestZombieResult && player.bestZombieResult->isRewardClaimed;
        player.bestZombieResult = std::make_shared<BestZombieResult>(std::move(result));
    }

    // Has to come before the floors are compared, or the mark of a period that is over would hold
    // back rewards that are due again.
    RenewRewards(player);
    Account::ZombieMode& mode = player.account.zombieMode;
    Dues rewards;
    // With a mark of 5 and 8 completed waves, floors 5, 7 and 10 pay only for 7. Had the period
    // just been renewed, 5 and 7 would both pay.
    for (const Game::ZombieModeReward& floor : ZombieModeConfig::Instance().rewards)
        if (floor.floorNumber > mode.maxCompletedWaves && floor.floorNumber <= results.completedWaves)
            std::ranges::move(RewardsOf(floor), std::back_inserter(rewards));
    // Raised only after the loop, which needs the old mark. A worse match leaves it as it is, so 3
    // waves after 8 pay nothing and keep the 8.
    mode.maxCompletedWaves = std::max(mode.maxCompletedWaves, results.completedWaves);
    return Goods::Give(player, rewards);
}
