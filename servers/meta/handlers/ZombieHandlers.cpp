/*
 * Serves the zombie mode: buying passes, shortening the wait for a free one, the free avatar, the
 * leaderboard and its reward. The handlers work on the zombieMode part of the account and on the
 * player's bestZombieResult. No leaderboard is stored: it is gathered from the players' best
 * results whenever somebody asks.
 */
#include "content/battle/ZombieModeConfig.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "servers/meta/data/BestZombieResult.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Zombies.h"

#include <algorithm>
#include <utility>
#include <vector>

using namespace Meta;
using Game::ZombieModeConfig;

namespace {

// Each member of a squad has its result.
bool HasSquad(const std::vector<Zombies::Best>& results, const Zombies::Best& one) {
    // Two results are the same when neither is better and the same ids stand in the same order. If
    // two players share a game as their best, only the first one found is listed.
    return std::ranges::any_of(results, [&](const Zombies::Best& other) {
        return !Zombies::IsBetter(one, other) && !Zombies::IsBetter(other, one) &&
               std::ranges::equal(one.teamMembers, other.teamMembers, {}, &AccountInfo::playerId,
                                  &AccountInfo::playerId);
    });
}

} // namespace

void AddZombieHandlers(RequestServer& server) {
    server.On<BuyZombiePassRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // The price comes from the client, so it has to match the configuration before Pay is
        // tried. A pass is added only once Pay has succeeded.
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
        // Cast to the counter's type, as std::min needs. The smaller of both is taken off, so the
        // unsigned counter stops at 0: with 100 seconds left and 300 to skip, 100 go.
        const auto sooner = static_cast<std::uint32_t>(ZombieModeConfig::Instance().speedUpNewPassForAdsTime);
        // Reading the flag also clears it, so one ad shortens the wait once; a repeated request
        // gets NoReward.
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
        // He is told his own result even with no completed wave, while the leaderboard leaves such
        // results out.
        if (player.bestZombieResult)
            response.playerBestResult = *player.bestZombieResult;
        for (const ServedPlayer& other : std::as_const(player.server).Players())
            if (other.bestZombieResult && other.bestZombieResult->completedWaves > 0 &&
                !HasSquad(response.leaderboard, *other.bestZombieResult))
                response.leaderboard.push_back(*other.bestZombieResult);
        std::ranges::sort(response.leaderboard, Zombies::IsBetter);
        // Only the copies in the answer are renewed, and after the duplicates are gone; the stored
        // results stay as they were.
        for (Zombies::Best& squad : response.leaderboard)
            std::ranges::for_each(squad.teamMembers, [&](AccountInfo& member) { player.server.Renew(member); });
    });
    server.On<ClaimZombieModeLeaderboardRewardRequest>([](ServedPlayer& player, const auto&, auto& response) {
        // Below, bestZombieResult is dereferenced without another check, so this must be false for
        // a player who has none.
        if (!Zombies::IsFrameDue(player)) {
            response.result = ClaimZombieModeLeaderboardRewardRequest::ResponseType::NoReward;
            return;
        }
        player.bestZombieResult->isRewardClaimed = true;
        Goods::Reward(player, {Zombies::Frame()}, response);
    });
}
