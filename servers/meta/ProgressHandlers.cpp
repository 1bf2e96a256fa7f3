/*
 * Answers what players ask about quests, passes and timed rewards, and keeps their progress whole
 * when the configuration changes. A handler finds the player's own record and the matching
 * configuration, refuses by setting a result, or else notes the reward as fetched and hands it to
 * Goods. What was fetched is remembered in the account, as lists of level ids, counters or a
 * highest rating, and that is what stops a second payment. KeepLevels works in two steps: call it
 * while the old configuration is still there, and call the function that it returns once the new
 * one is.
 */
#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/BattleRoyaleData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "servers/meta/Goods.h"
#include "servers/meta/Handlers.h"
#include "servers/meta/Progress.h"
#include "shop/VipShopData.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/GachaKitData.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/PassProducts.h"
#include "shop/products/RewardSquareData.h"

#include <algorithm>
#include <functional>
#include <numeric>
#include <optional>

using namespace Meta;
using namespace Game;

namespace {

// In seconds. It is the wait between two changes of a quest, and the wait for periodic and daily
// rewards where the configuration names none.
constexpr std::uint32_t day = 86'400;

void AddQuests(AccountServer& server) {
    server.On<UpdateQuestsRequest>([](ServedPlayer& player, const auto&, auto&) { Progress::Refresh(player); });
    server.On<ClaimQuestRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        // Null for a quest that he hasn't got, which is answered like one that isn't ready yet.
        const Meta::Account::Quest* quest = Goods::Find(player.account.quests, request.questId);
        if (!quest || !quest->ready) {
            response.result = ClaimQuestRewardRequest::ResponseType::QuestNotReady;
            return;
        }
        // A quest may have no pool in the present configuration. Then neither the club pass is
        // asked for nor a doubled reward offered, but the quest is still paid and completed.
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(request.questId);
        if (pool && !Quests::MayClaim(player, *pool)) {
            response.result = ClaimQuestRewardRequest::ResponseType::PremiumRequired;
            return;
        }
        // Complete comes last, after the rewards have been looked up by the quest's id and given.
        // The pointer to the quest isn't used any more by then.
        Goods::Reward(player, Quests::RewardsOf(player, request.questId), response);
        if (pool)
            Goods::OfferDouble(player, pool->RewardDoublerSettings(), response.rewards);
        Quests::Complete(player, request.questId);
    });
    server.On<ChangePeriodicQuestRequest>([](ServedPlayer& player, const auto& request, auto&) {
        Meta::Account& account = player.account;
        Meta::Account::Quest* quest = Goods::Find(account.quests, request.questId);
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(request.questId);
        // Chosen while the old quest is still in his list, as Next looks for one that he hasn't
        // got. It stays empty without a pool or without another quest, and then nothing is changed
        // and the timeout doesn't start.
        const auto next = pool ? Quests::Next(account, *pool) : std::nullopt;
        // He may have reached its goal while the advertisement ran.
        if (account.periodicQuestChangeTimeout > 0 || !quest || quest->ready || !next)
            return;
        // Starts together with the exchange, so a refused request costs him no waiting. The
        // assignment below replaces the whole record, so the new quest begins with default values
        // and takes over no progress from the old one.
        account.periodicQuestChangeTimeout = day;
        *quest = {.id = *next};
    });
    // The secret of a quest is its name here.
    server.On<ClaimSecretQuestRewardsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimSecretQuestRewardsRequest::ResponseType;
        // Stands unless a quest of his matches. The loop goes through his own quests and not
        // through the configuration, so a right secret for a quest that he hasn't got is refused
        // too.
        response.result = InvalidSecret;
        for (const Meta::Account::Quest& quest : player.account.quests)
            if (const QuestData* data = QuestsPoolsDataCollection::Instance().GetQuest(quest.id);
                data && std::ranges::any_of(data->counters, [&](const QuestCounter& counter) {
                    // The type is compared first, as the modifier with the secret has a meaning
                    // for this type of counter alone.
                    return counter.type == QuestCounter::Type::QuestSecretSent &&
                           counter.questSecretSentModifier.secret == request.secret;
                })) {
                // A copy, since Reward and Complete may change the list that the loop's reference
                // points into. For the same reason the handler returns right after them instead of
                // going on with the loop.
                const std::uint16_t id = quest.id;
                response.result = Success;
                Goods::Reward(player, Quests::RewardsOf(player, id), response);
                Quests::Complete(player, id);
                return;
            }
    });
}

// --- Passes

// The points that a level needs since the start of the pass; -1 for an unknown level.
template <class Level>
int PointsFor(const std::vector<Level>& levels, int levelId, int start = 0) {
    // Sums up in the order of the list, whatever the ids are. With deltas of 100, 150 and 200 the
    // second level needs 250, or 1250 with a start of 1000.
    for (const Level& level : levels) {
        start += level.requiredProgressDelta;
        if (level.id == levelId)
            return start;
    }
    // Callers rely on the sign: ClaimLevel refuses a negative need, KeepLevel leaves the progress
    // alone, and KeepRewards takes it to mean that the level is gone.
    return -1;
}

// Also finds rows of a reward pass, as it asks for nothing but a member called id. The pointer
// leads into the vector that was given, so it must not be kept beyond a change of the
// configuration.
template <class Level>
const Level* FindLevel(const std::vector<Level>& levels, int id) {
    const auto found = std::ranges::find(levels, id, &Level::id);
    return found == levels.end() ? nullptr : &*found;
}

// Keeps one pass; the record is asked for anew, as it may be another one by then.
template <class Pass, class Find>
std::function<void()> KeepLevel(Pass& pass, Find find) {
    // Ends as the last level whose points he has, or -1 below the first. With deltas of 100, 150
    // and 200 and a progress of 260 it is the second level. If that one costs 300 later, the
    // returned function lifts the progress to 300.
    int reached = -1;
    if (const auto* data = find())
        for (const auto& level : data->levels)
            if (PointsFor(data->levels, level.id) <= static_cast<std::int64_t>(pass.progress))
                reached = level.id;
    // The pass is held by reference, so it must stay where it is in the account until this has
    // run. The level is held by its id, as pointers into the old record may be dead by then.
    return [&pass, find, reached] {
        // Where the pass or the level is missing now, needed is 0 or -1, and the progress stays as
        // it is. It is never lowered here.
        const auto* data = find();
        const int needed = data ? PointsFor(data->levels, reached) : 0;
        if (needed > static_cast<std::int64_t>(pass.progress))
            pass.progress = static_cast<decltype(pass.progress)>(needed);
    };
}

using Lost = std::vector<std::function<void(Dues&)>>;

// What he has earned with levels of a row and not fetched is his, also where the newer record lacks the level.
template <class Levels, class Ids, class RewardOf, class Find>
void KeepRewards(Lost& lost, const Levels& levels, std::int64_t progress, Ids& claimed, RewardOf rewardOf, Find find) {
    // Notes each earned level that brings something, even those already fetched. Whether one was
    // fetched is asked only when the function runs, so a claim made in between is seen. The reward
    // itself is copied, because the new record may no longer have it.
    for (const auto& level : levels)
        if (const Due due = rewardOf(level); due.list.IsValidValue() && PointsFor(levels, level.id) <= progress)
            lost.push_back([&claimed, id = level.id, due, find](Dues& left) {
                const auto* data = find();
                // Nothing is paid for a level that he has fetched, or that still exists, as he can
                // claim that one himself.
                if (Contains(claimed, id) || (data && PointsFor(data->levels, id) >= 0))
                    return;
                // Noted as fetched along with the payment, so that it isn't paid again should a
                // later configuration bring the level back.
                claimed.push_back(static_cast<typename Ids::value_type>(id));
                left.push_back(due);
            });
}

// For passes with one ordinary and one elite list. The elite rewards of a pass that isn't elite
// were never his, so they aren't noted.
template <class Pass, class Find>
void KeepRewards(Lost& lost, Pass& pass, Find find) {
    const auto* data = find();
    if (!data)
        return;
    KeepRewards(
        lost, data->levels, pass.progress, pass.claimedLevelIds,
        [](const auto& level) { return Due(level.basicReward); }, find);
    if (pass.isElite)
        KeepRewards(
            lost, data->levels, pass.progress, pass.claimedEliteLevelIds,
            [](const auto& level) { return Due(level.eliteReward); }, find);
}

// Chosen over the template above for reward passes, as it is the more specialized one. These keep
// what was fetched by row, so each row is treated like a pass of its own that shares the progress
// and the levels.
template <class Find>
void KeepRewards(Lost& lost, Meta::Account::RewardPass& pass, Find find) {
    const RewardPassData* data = find();
    for (Meta::Account::RewardPassRow& own : pass.rows)
        if (const auto* row = data ? FindLevel(data->rows, own.rowId) : nullptr)
            KeepRewards(
                lost, data->levels, pass.progress, own.claimedLevelIds,
                [row](const RewardPassData::Level& level) {
                    // The row's pointer is used while the old configuration is still there, since
                    // rewardOf is called at once. Only find is kept for later, and it looks the
                    // row up again by its id.
                    const RewardPassData::LevelReward* reward = row->GetReward(level.id);
                    return reward ? Due(reward->Reward()) : Due();
                },
                [find, id = own.rowId] { // the whole row may be missing
                    // A null stands for a missing pass as well as for a missing row. Either way
                    // the earned levels of the row count as gone and are paid.
                    const RewardPassData* now = find();
                    return now && FindLevel(now->rows, id) ? now : nullptr;
                });
}

template <class Result, class Id, class Response>
void ClaimLevel(ServedPlayer& player, std::vector<Id>& claimed, std::int64_t levelId, int needed, std::int64_t progress,
                bool isAllowed, const Due& due, Response& response) {
    // Asked first, so that a level fetched before is reported as such even if it could no longer
    // be had. The other refusals share one answer: a missing pass or row, an unknown level, too
    // few points, or nothing to give.
    if (Contains(claimed, levelId))
        response.result = Result::AlreadyClaimed;
    else if (!isAllowed || needed < 0 || progress < needed || !due.list.IsValidValue())
        response.result = Result::RewardNotAvailable;
    else {
        // Noted before the reward is given. The list must be the very one in the account and not a
        // copy, or the same level could be fetched again.
        claimed.push_back(static_cast<Id>(levelId));
        Goods::Reward(player, {due}, response);
    }
}

// The extra price brings something on top.
template <class Pass, class Request, class Response>
bool BuyPass(ServedPlayer& player, bool isActive, const Pass* pass, bool isElite, bool isExtra, const Request& request,
             Response& response) {
    // Without a placement the pass isn't for sale.
    const ExtraPriceProductPlacement* placement = pass->productPlacement;
    // Buy stands in the last branch, so he pays nothing when the pass is over, is elite already or
    // isn't sold. The caller makes the pass elite only after a true.
    response.result = !isActive || isElite || !placement
                          ? BuyResult::PurchaseUnavailable
                          : Goods::Buy(player, isExtra ? placement->extraPrice : placement->price, request);
    return response.result == BuyResult::Success;
}

// That points could bring.
bool HasLevelsLeft(const Meta::Account::BattlePass& pass, const BattlePass* data) {
    // Extra levels don't count here. With ordinary levels of 1000 points in sum, points are sold
    // up to a progress of 999.
    return pass.progress < Progress::PointsForAll(data->levels);
}

void ClaimClanPassReward(ServedPlayer& player, const ClaimClanPassRewardRequest& request,
                         ClaimClanPassRewardRequest::Response& response) {
    using Request = ClaimClanPassRewardRequest;
    Meta::Account::ClanPass& pass = player.account.clanPass;
    const ClanPass* data = ClanPassIdExtensions::GetData(request.clanPassId);
    // Asked before the pass itself, so that somebody without a clan hears the real reason even
    // when the pass is over as well.
    if (!player.clan) {
        response.result = Request::ResponseType::NotAClanMember;
        return;
    }
    if (!player.account.clanPassIsActive || pass.id != request.clanPassId) {
        response.result = Request::ResponseType::RewardNotAvailable;
        return;
    }
    const bool isElite = request.rewardType == Request::RewardType::Elite;
    const bool isExtra = request.levelType == Request::LevelType::Extra;
    const auto& levels = isExtra ? data->extraLevelCycle : data->levels;
    // Extra levels start where the ordinary ones end. With 1000 points for those and 100 for each
    // extra level, the second extra level needs 1200. This holds in later rounds too, as
    // CloseRound takes the points of a finished round off the progress.
    const int before = isExtra ? static_cast<int>(Progress::PointsForAll(data->levels)) : 0;
    const ClanPass::Level* level = FindLevel(levels, request.levelId);
    // Four separate lists, as ordinary and extra levels may have the same ids, and both halves of
    // a level are fetched one by one. It is a reference, so that ClaimLevel writes into the
    // account.
    auto& claimed = isExtra ? (isElite ? pass.claimedEliteExtraLevelIds : pass.claimedExtraLevelIds)
                            : (isElite ? pass.claimedEliteLevelIds : pass.claimedLevelIds);
    ClaimLevel<Request::ResponseType>(player, claimed, request.levelId, PointsFor(levels, request.levelId, before),
                                      pass.progress, !isElite || pass.isElite,
                                      level ? Due(isElite ? level->eliteReward : level->basicReward) : Due(), response);
    // Runs after a refusal too, which does no harm, as it checks by itself whether the round is
    // complete.
    Progress::CloseFetchedRound(pass, *data);
}

void AddPasses(AccountServer& server) {
    server.On<ClaimBattlePassRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using Request = ClaimBattlePassRewardRequest;
        Meta::Account::BattlePass& pass = player.account.battlePass;
        const BattlePass* data = BattlePassIdExtensions::GetData(request.battlePassId);
        if (!player.account.battlePassIsActive || pass.id != request.battlePassId) {
            response.result = Request::ResponseType::RewardNotAvailable;
            return;
        }
        const bool isElite = request.rewardType == Request::RewardType::Premium;
        const BattlePass::Level* level = FindLevel(data->levels, request.levelId);
        int needed = PointsFor(data->levels, request.levelId);
        // Ordinary levels come first, and extra ones are looked for when there is none with this
        // id. Both write into the same lists of fetched ids, so the ids must differ between them.
        // Unlike in a clan pass there are no rounds, and an extra level is fetched once.
        if (!level) {
            level = FindLevel(data->extraLevelCycle, request.levelId);
            needed = PointsFor(data->extraLevelCycle, request.levelId, Progress::PointsForAll(data->levels));
        }
        ClaimLevel<Request::ResponseType>(
            player, isElite ? pass.claimedEliteLevelIds : pass.claimedLevelIds, request.levelId, needed, pass.progress,
            !isElite || pass.isElite, level ? Due(isElite ? level->eliteReward : level->basicReward) : Due(), response);
    });
    server.On<BuyPremiumBattlePassRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::BattlePass& pass = player.account.battlePass;
        const BattlePass* data = BattlePassIdExtensions::GetData(request.battlePassId);
        // The upgraded pass brings points, so it isn't sold to somebody for whom these could bring
        // no ordinary level. The plain one still is.
        const bool isActive = player.account.battlePassIsActive && pass.id == request.battlePassId &&
                              (!request.upgraded || HasLevelsLeft(pass, data));
        if (!BuyPass(player, isActive, data, pass.isElite, request.upgraded, request, response))
            return;
        pass.isElite = true;
        // The points are optional in the configuration. Without them the upgraded purchase still
        // makes the pass elite.
        if (request.upgraded && data->pointsProductPlacement)
            pass.progress = static_cast<std::uint16_t>(pass.progress + data->pointsProductPlacement->points);
    });
    server.On<BuyBattlePassPointsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::BattlePass& pass = player.account.battlePass;
        const BattlePass* data = BattlePassIdExtensions::GetData(request.battlePassId);
        const bool isActive = player.account.battlePassIsActive && pass.id == request.battlePassId;
        // The placement is checked before its price is read, and the price is charged last. A
        // success below therefore means that the points exist.
        response.result = !isActive || !data->pointsProductPlacement || !HasLevelsLeft(pass, data)
                              ? BuyResult::PurchaseUnavailable
                              : Goods::Buy(player, data->pointsProductPlacement->price, request);
        if (response.result == BuyResult::Success)
            pass.progress = static_cast<std::uint16_t>(pass.progress + data->pointsProductPlacement->points);
    });
    server.On<ClaimClanPassRewardRequest>(ClaimClanPassReward);
    server.On<BuyPremiumClanPassRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::ClanPass& pass = player.account.clanPass;
        const ClanPass* data = ClanPassIdExtensions::GetData(request.clanPassId);
        const bool isActive = player.clan && player.account.clanPassIsActive && pass.id == request.clanPassId;
        const bool isExtra = request.premiumType == BuyPremiumClanPassRequest::PremiumType::Extra;
        if (!BuyPass(player, isActive, data, pass.isElite, isExtra, request, response))
            return;
        pass.isElite = true;
        // Also the elite half of the rounds whose other half he has fetched.
        Dues rounds;
        // CloseRound clears the lists of fetched levels, so the count of rounds is all that is
        // left of them. Two closed rounds of five extra levels give ten elite rewards here. Those
        // of the open round aren't among them, as he can still claim them. BuyPass refuses an
        // elite pass, so this isn't repeated.
        for (int round = 0; round < pass.claimedExtraLevelCyclesCount; ++round)
            for (const ClanPass::Level& level : data->extraLevelCycle)
                rounds.emplace_back(level.eliteReward);
        Goods::GiveLeft(player, rounds, "clan_pass");
        // The placement can't be null here, as BuyPass would have failed without one.
        if (isExtra)
            player.unheardRewards = Goods::Give(player, {data->productPlacement->extraItemList});
    });
    server.On<ClaimRewardPassRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const RewardPassData* data = RewardPassDataIdExtensions::GetData(request.rewardPassId);
        Meta::Account::RewardPass* pass = Goods::Find(player.account.rewardPasses, request.rewardPassId);
        // Rows are looked up in the configuration, while his record of a row further down holds
        // only what he has fetched from it.
        const RewardPassData::Row* row = FindLevel(data->rows, request.rowId);
        const RewardPassData::LevelReward* reward = row ? row->GetReward(request.levelId) : nullptr;
        if (!pass || !reward) {
            response.result = ClaimRewardPassRewardRequest::ResponseType::RewardNotAvailable;
            return;
        }
        // A free row needs no purchase, so its record is made with the first request for one of
        // its rewards. A row that isn't free and that he hasn't got stays at the end, which
        // ClaimLevel is told as not allowed.
        auto owned = std::ranges::find(pass->rows, request.rowId, &Meta::Account::RewardPassRow::rowId);
        if (owned == pass->rows.end() && row->free)
            owned = pass->rows.insert(owned, {.rowId = request.rowId});
        // Stands in for the list of a row that he hasn't got, so that there is something to refer
        // to. It must live until ClaimLevel is done, and stays empty, as that call is refused.
        std::vector<std::uint16_t> none;
        // Ordinary and extra levels have lists of their own. Whatever isn't an ordinary level
        // counts as an extra one, since the row is already known to have a reward for this id.
        const bool isMain = FindLevel(data->levels, request.levelId) != nullptr;
        auto& claimed = owned == pass->rows.end() ? none
                        : isMain                  ? owned->claimedLevelIds
                                                  : owned->claimedExtraLevelIds;
        ClaimLevel<ClaimRewardPassRewardRequest::ResponseType>(
            player, claimed, request.levelId, data->GetRequiredLevelProgress(request.levelId), pass->progress,
            owned != pass->rows.end(), reward->Reward(), response);
    });
}

// --- What comes with the time

void ClaimPeriodic(ServedPlayer& player, ClaimPeriodicRewardRequest::Response& response) {
    Meta::Account& account = player.account;
    const PlayerProgressionConfig& config = PlayerProgressionConfig::Instance();
    const auto& data = config.PeriodicReward();
    if (account.secondsUntilPeriodicReward > 0) {
        response.result = ClaimPeriodicRewardRequest::ResponseType::NoReward;
        return;
    }
    // The number of claims before this one, used as an index below: the first claim has 0. The
    // account's counter goes on at once.
    const std::size_t claimed = account.claimedPeriodicRewards++;
    // The first claims have fixed amounts. After these the rating decides: the last division in
    // the list whose lower bound he has reached sets the amount, so the divisions must be listed
    // from low to high.
    int amount = claimed < data.customRewards.size() ? data.customRewards[claimed] : 0;
    if (claimed >= data.customRewards.size())
        for (const auto& division : config.divisionSets)
            if (static_cast<int>(account.rating) >= division.lowerRatingLevel)
                amount = division.periodicReward;
    const bool hasClubPass = account.premiumStatus == Meta::Account::PremiumStatus::Active;
    if (hasClubPass)
        amount += config.PremiumPassBonusReward();
    // The last period repeats for good. With three of them, the fifth claim has claimed at 4 and
    // takes the one at index 2. The empty list is caught first, as its size minus one would wrap
    // around.
    account.secondsUntilPeriodicReward =
        data.repeatPeriods.empty()
            ? day
            : static_cast<std::uint32_t>(data.repeatPeriods[std::min(claimed, data.repeatPeriods.size() - 1)]);
    // The club pass adds to the money from the first claim on, but its own list of extras replaces
    // the ordinary one only after the custom rewards are used up.
    Goods::Reward(player,
                  {Goods::Money(Currency::Soft, amount),
                   hasClubPass && claimed >= data.customRewards.size()
                       ? Goods::Field<Data::KitItemsListId, "_periodicAdditionalPremiumRewards">(config)
                       : Goods::Field<Data::KitItemsListId, "_periodicAdditionalRewards">(config)},
                  response);
    Goods::OfferDouble(player, data.rewardDoublerSettings, response.rewards);
}

void ClaimDaily(ServedPlayer& player, ClaimDailyRewardRequest::Response& response) {
    using Kind = PlayerProgressionConfig::Reward::Type;
    Meta::Account& account = player.account;
    const auto& data = PlayerProgressionConfig::Instance().DailyReward();
    if (account.secondsUntilDailyReward > 0 || data.rewards.empty())
        return;
    // The remainder is taken here too, as the list may have become shorter than the stored number.
    // With 7 rewards a stored 8 gives the one at index 1.
    const std::size_t number = account.claimedDailyRewards % data.rewards.size();
    const PlayerProgressionConfig::Reward& today = data.rewards[number];
    Dues rewards;
    if (today.ShowHardCurrency())
        rewards.push_back(Goods::Money(Currency::Hard, today.hardCurrency));
    else
        rewards.push_back(Goods::Money(Currency::Event, today.eventCurrency));
    Meta::KitReward extra;
    extra.amount = 1;
    // At most one thing comes on top of the money. Hero shards go before a skin or an avatar of
    // the same day. The hero is asked for with today's number, before the counter goes on.
    if (const Data::HeroId hero = Progress::HeroOfDay(account, static_cast<int>(number)); hero.IsValidValue()) {
        extra.type = KitRewardType::HeroShards;
        extra.heroId = hero;
        extra.heroShards = static_cast<std::uint16_t>(data.heroShards);
        rewards.push_back(extra);
    } else if (today.type == Kind::WeaponSkinWithEventCurrency) {
        extra.type = KitRewardType::WeaponSkin;
        extra.weaponSkinId = today.weaponSkin;
        rewards.push_back(extra);
    } else if (today.type == Kind::AvatarWithEventCurrency) {
        extra.type = KitRewardType::Avatar;
        extra.avatarId = today.avatar;
        rewards.push_back(extra);
    }
    // Stored already wrapped: with 7 rewards, 6 is followed by 0. So it says where he is in the
    // round, not how often he has claimed.
    account.claimedDailyRewards = static_cast<std::uint8_t>((account.claimedDailyRewards + 1u) % data.rewards.size());
    account.secondsUntilDailyReward = data.repeatPeriod > 0 ? static_cast<std::uint32_t>(data.repeatPeriod) : day;
    Goods::Reward(player, rewards, response);
}

void ClaimMarathon(ServedPlayer& player, const ClaimMarathonRewardsRequest& request,
                   ClaimMarathonRewardsRequest::Response& response) {
    using enum ClaimMarathonRewardsRequest::ResponseType;
    auto& marathon = player.account.activeMarathon;
    const MarathonData* data = MarathonIdExtensions::GetData(request.marathonId);
    const auto now = static_cast<std::uint32_t>(player.server.Now());
    // The configuration is read in the later branches alone, after the request is known to name
    // the marathon that he takes part in.
    if (!marathon || marathon->id != request.marathonId)
        response.result = MarathonNotAvailable;
    else if (const int wait = data->RewardClaimTimeout();
             marathon->claimedRewardsCount >= data->Rewards().size() ||
             !Calendar::HasCome(static_cast<double>(marathon->lastRewardClaimTime) + wait, now, 2 * wait))
        response.result = RewardNotAvailable;
    else {
        // The count is both the index of the next reward and the number of those fetched, so the
        // increment moves him on. It is within the list, as the branch above has checked.
        const PassReward& reward = data->Rewards()[marathon->claimedRewardsCount++].Reward();
        marathon->lastRewardClaimTime = now;
        Goods::Reward(player, {reward}, response);
    }
}

// So much progress brings a bonus. Where both currencies count, it is a common measure of them.
int BonusStep(const EventData& event) {
    // With 10 for hard and 15 for soft currency the step is 30. If one of them is 0, the sum is
    // just the other. If both are 0, so is the step, and the callers must not divide by it.
    const int hard = event.HardCurrencyPurchaseBonusThreshold(), soft = event.SoftCurrencyPurchaseBonusThreshold();
    return hard && soft ? std::lcm(hard, soft) : hard + soft;
}

// Nothing where it only unlocks something.
Due DueOf(const RatingReward& stop) {
    if (stop.IsAbilityType())
        return Meta::KitReward{.type = KitRewardType::Ability, .abilityId = stop.abilityId};
    return stop.IsItemsListType() ? stop.GetKitItemsListId() : Data::KitItemsListId();
}

// A stop of the rating road is known only by its rating, and newer configuration may have moved it. What he has reached
// and not claimed is lost where the road has fewer stops that bring the same.
std::function<void(Dues&)> KeepStops(const Meta::Account& account) {
    using Stops = std::vector<RatingReward>;
    const auto unclaimed = [&account] {
        // A copy, as the stops must outlive the configuration that they come from.
        Stops stops = RatingProgressionConfig::Instance().rewardsLine;
        std::erase_if(stops,
                      [&](const RatingReward& stop) { return stop.requiredRating <= account.maxClaimedRatingReward; });
        return stops;
    };
    // The stops of the old road are taken now, by the initializer, while those of the new one are
    // read when the function runs. The account is held by reference, so rating and claims are the
    // ones of that later moment.
    return [&account, unclaimed, before = unclaimed()](Dues& left) {
        // Makes stops comparable by what they bring, whatever their rating. An empty stop serves
        // as the measure for one that brings nothing.
        const auto worth = [](const RatingReward& stop) {
            const Due due = DueOf(stop);
            return std::pair(due.list, due.thing ? due.thing->abilityId : Data::AbilityId());
        };
        Stops now = unclaimed();
        // A stop is skipped if he hasn't reached it, if it brings nothing, if the new road has one
        // at the same rating, or if the new road has at least as many of the same worth. The last
        // case covers stops that were only moved.
        for (const RatingReward& stop : before) {
            if (stop.requiredRating > static_cast<int>(account.rating) || worth(stop) == worth(RatingReward()) ||
                std::ranges::count(now, stop.requiredRating, &RatingReward::requiredRating) > 0 ||
                std::ranges::count(before, worth(stop), worth) <= std::ranges::count(now, worth(stop), worth))
                continue;
            left.push_back(DueOf(stop));
            // Makes the paid stop count as present. If three stops brought the same and two still
            // do, the first missing one is paid, now has three, and no further one is.
            now.push_back(stop);
        }
    };
}

void AddRewards(AccountServer& server) {
    server.On<ClaimPeriodicRewardRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { ClaimPeriodic(player, response); });
    server.On<ClaimDailyRewardRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { ClaimDaily(player, response); });
    server.On<ClaimMarathonRewardsRequest>(ClaimMarathon);
    server.On<ClaimRatingRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account& account = player.account;
        const auto& line = RatingProgressionConfig::Instance().rewardsLine;
        // The request must name the exact rating of a stop, not just one that he has reached.
        const auto stop = std::ranges::find(line, static_cast<int>(request.rating), &RatingReward::requiredRating);
        if (stop == line.end() || request.rating > account.rating || request.rating <= account.maxClaimedRatingReward) {
            response.result = ClaimRatingRewardRequest::ResponseType::NoReward;
            return;
        }
        // One number stands for the whole road, so a claim also closes the unclaimed stops below
        // it. They are to be fetched from low to high.
        account.maxClaimedRatingReward = request.rating;
        Goods::Reward(player, {DueOf(*stop)}, response);
    });
    server.On<ClaimEventCurrencyBonusRequest>([](ServedPlayer& player, const auto&, auto& response) {
        // TakeBonus has already counted the bonus as fetched when it returns, so its result must
        // be given out and not dropped.
        if (const std::int64_t bonus = Progress::TakeBonus(player, *EventData::CurrentInstance()); bonus > 0)
            Goods::Reward(player, {Goods::Money(Currency::Event, bonus)}, response);
        else
            response.result = ClaimEventCurrencyBonusRequest::ResponseType::NoBonusAvailable;
    });
    server.On<ClaimGameplayEventRewardsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimGameplayEventRewardsRequest::ResponseType;
        // Null for an event of another kind as well as for an unknown one, and both end as not
        // available.
        const auto* event = dynamic_cast<const GameplayEventDanceFloorData*>(
            GameplayEventIdExtensions::GetData(request.gameplayEventId));
        const auto* combo = event ? event->GetCombo(request.comboId) : nullptr;
        const auto progress = std::ranges::find(player.account.gameplayEventData, request.comboId,
                                                &Meta::Account::GameplayEventData::comboId);
        if (!combo)
            response.result = EventNotAvailable;
        else if (progress == player.account.gameplayEventData.end() || !Progress::IsDanced(*progress, *combo))
            response.result = RewardNotAvailable;
        else {
            // IsDanced is false from now on, so the same combo isn't paid twice.
            progress->rewardIsClaimed = true;
            Goods::Reward(player, {Goods::Money(Currency::Event, combo->reward)}, response);
        }
    });
}

} // namespace

int Progress::ChangeRating(ServedPlayer& player, bool hasWon) {
    Meta::Account& account = player.account;
    if (!hasWon)
        player.progress.badgeCounters.clear(); // of a series, also where he left the match
    const RatingProgressionConfig& road = RatingProgressionConfig::Instance();
    // Must be read before the rating changes, as it is the stop that a defeat may take from him.
    const RatingReward* reached = road.GetRewardDataByRating(static_cast<int>(account.rating)).reward;
    const int change = Goods::ChangeRating(account, hasWon), claimed = account.maxClaimedRatingReward;
    // Nothing is lost while he is still at or above that stop, or has claimed it already.
    if (!reached || reached->requiredRating <= std::max(claimed, static_cast<int>(account.rating)))
        return change;
    Dues left;
    // With stops at 150 and 200, a claim up to 100 and a fall from 205 to 195, both stops are
    // paid, though he keeps the rating for the first. The mark then moves to 200, so climbing back
    // doesn't bring them a second time.
    for (const RatingReward& stop : road.rewardsLine)
        if (claimed < stop.requiredRating && stop.requiredRating <= reached->requiredRating)
            left.push_back(DueOf(stop));
    account.maxClaimedRatingReward = static_cast<std::uint16_t>(reached->requiredRating);
    Goods::GiveLeft(player, left, "rating_title");
    return change;
}

// Goes the same way as a defeat that was played to its end, so the series of badges is broken and
// stops of the road that he falls below are still paid.
int Progress::LoseLeftMatch(ServedPlayer& player) {
    ++player.account.matchesCount;
    return ChangeRating(player, false);
}

void Progress::KeepBonuses(ServedPlayer& player) {
    for (Meta::Account::Event& event : player.account.events) {
        const EventData* data = EventIdExtensions::GetData(event.id);
        // An event that is unknown now, or has no bonus now, keeps its last noted step. If the
        // bonus returns, the counts are converted from that one.
        const int now = data ? BonusStep(*data) : 0;
        if (now <= 0)
            continue; // it may bring one again
        // The first time there is no earlier step to convert from, so the present one is merely
        // noted.
        const int before = std::exchange(player.bonusSteps[event.id.Value()], now);
        if (before <= 0 || before == now)
            continue;
        // Whole steps and the rest are converted apart, so whole ones stay exact and the product
        // stays small. With a step of 100 that becomes 150, a count of 250 turns into 2 * 150 + 50
        // * 150 / 100 = 375, two and a half steps as before. Both counts are converted, or their
        // difference would be wrong.
        for (auto* count : {&event.bonusCurrencyProgress, &event.bonusCurrencyProgressClaimed})
            *count = *count / before * now + *count % before * now / before;
    }
}

std::int64_t Progress::TakeBonus(ServedPlayer& player, const EventData& data) {
    // Must come before the division below, as the counts may still be measured in an older step.
    KeepBonuses(player);
    Meta::Account::Event* event = Goods::Find(player.account.events, data.EventId());
    const int step = BonusStep(data);
    // Whole steps only. With a progress of 250, 100 of it fetched and a step of 100, one bonus is
    // due, the fetched count becomes 200, and the remaining 50 count towards the next one.
    const std::int64_t due =
        event && step > 0 ? (event->bonusCurrencyProgress - event->bonusCurrencyProgressClaimed) / step : 0;
    if (due > 0)
        event->bonusCurrencyProgressClaimed += due * step;
    return due * data.PurchaseBonusValue();
}

bool Progress::IsDanced(const Meta::Account::GameplayEventData& row,
                        const GameplayEventDanceFloorData::DanceCombo& combo) {
    return !row.rewardIsClaimed && row.competedTauntsCount >= combo.taunts.size();
}

std::function<void()> Progress::KeepLevels(ServedPlayer& player) {
    // The returned function refers to the player and to his passes and their rows. Until it has
    // run he must stay alive, and his lists of passes and rows must not be changed.
    Meta::Account& account = player.account;
    std::vector<std::function<void()>> kept;
    Lost lost;
    const auto keepPass = [&](auto& pass, auto find) {
        // The level is noted for inhabitants too, but their unclaimed rewards aren't.
        kept.push_back(KeepLevel(pass, find));
        if (!player.isInhabitant) // who fetches nothing
            KeepRewards(lost, pass, find);
    };
    keepPass(account.battlePass, [id = account.battlePass.id] { return BattlePassIdExtensions::GetData(id); });
    keepPass(account.clanPass, [id = account.clanPass.id] { return ClanPassIdExtensions::GetData(id); });
    for (Meta::Account::RewardPass& pass : account.rewardPasses)
        keepPass(pass, [id = pass.id] { return RewardPassDataIdExtensions::GetData(id); });
    // Notes the steps of the old configuration, so that the second call inside the returned
    // function has something to convert from.
    KeepBonuses(player);
    if (!player.isInhabitant)
        lost.push_back(KeepStops(account));
    // The level is worked out now, from the old configuration. Later it is turned back into
    // experience by the new one, and the larger value stays, so he never loses experience here.
    return [&player, level = Goods::LevelOf(account), kept = std::move(kept), lost = std::move(lost)] {
        std::uint32_t& experience = player.account.experience;
        experience =
            std::max(experience, static_cast<std::uint32_t>(PlayerProgressionConfig::Instance().GetExperience(level)));
        for (const auto& keep : kept)
            keep();
        KeepBonuses(player);
        // What is missing from passes and road is gathered first and then given in one go.
        Dues left;
        for (const auto& takeLost : lost)
            takeLost(left);
        Goods::GiveLeft(player, left, "inbox_rewards_header");
    };
}

// Takes the points of one round off and keeps what is above them. With 1000 for the ordinary
// levels, 200 for a round and a progress of 1350, he has 1150 left, 150 of it for the next round.
// The caller must make sure that the progress covers the round, or the subtraction goes below
// zero.
void Progress::CloseRound(Meta::Account::ClanPass& pass, const ClanPass& data) {
    ++pass.claimedExtraLevelCyclesCount;
    pass.progress -= static_cast<std::uint32_t>(Progress::PointsForAll(data.extraLevelCycle));
    pass.claimedExtraLevelIds.clear();
    pass.claimedEliteExtraLevelIds.clear();
}

void Progress::CloseFetchedRound(Meta::Account::ClanPass& pass, const ClanPass& data) {
    // Goes by the levels that the configuration has now, so fetched ids that it no longer knows
    // don't matter.
    const auto hasAll = [&data](const auto& claimed) {
        return std::ranges::all_of(data.extraLevelCycle,
                                   [&](const ClanPass::Level& level) { return Contains(claimed, level.id); });
    };
    // An empty cycle would count as fetched completely and add a round with each call. An elite
    // pass needs both halves, any other just the basic one. The points are checked as well, since
    // a round may cost more now than when he fetched its levels.
    if (!data.extraLevelCycle.empty() && hasAll(pass.claimedExtraLevelIds) &&
        (!pass.isElite || hasAll(pass.claimedEliteExtraLevelIds)) &&
        pass.progress >= PointsForAll(data.levels) + PointsForAll(data.extraLevelCycle))
        CloseRound(pass, data);
}

void Progress::CountSpent(ServedPlayer& player, Currency currency, std::int64_t amount) {
    // A counter without a currency of its own counts money of either kind.
    Count(player, QuestCounter::Type::CurrencySpent, static_cast<int>(amount), [currency](const QuestCounter& counter) {
        return counter.currencySpentModifier.priceType == currency ||
               counter.currencySpentModifier.priceType == Currency::None;
    });
    // Of several events the player sees the first.
    const EventData& shown = *EventData::CurrentInstance();
    // Zero for other currencies, and for one that doesn't count in this event, so that nothing is
    // added below.
    const int threshold = currency == Currency::Hard   ? shown.HardCurrencyPurchaseBonusThreshold()
                          : currency == Currency::Soft ? shown.SoftCurrencyPurchaseBonusThreshold()
                                                       : 0;
    // Brings both currencies to the common step. With thresholds of 10 for hard and 15 for soft
    // the step is 30, so 10 hard count three times and 15 soft twice, and each makes one bonus.
    // With a single threshold the factor is 1.
    if (Meta::Account::Event* event = Goods::Find(player.account.events, shown.EventId()); event && threshold > 0)
        event->bonusCurrencyProgress += amount * (BonusStep(shown) / threshold);
}

// The three groups share no request type, so their order doesn't matter.
void AddProgressHandlers(AccountServer& server) {
    AddQuests(server);
    AddPasses(server);
    AddRewards(server);
}
