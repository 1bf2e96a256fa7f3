#include "account/Passes.h"
#include "config/ids/IdExtensions.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/PassMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/EventData.h"
#include "progression/MarathonData.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/RatingProgressionConfig.h"
#include "progression/passes/RewardPassData.h"
#include "progression/quests/QuestsPoolData.h"
#include "servers/meta/data/Contains.h"
#include "servers/meta/data/RecordFields.h"
#include "servers/meta/data/ServedClan.h"
#include "servers/meta/data/ServedPlayer.h"
#include "servers/meta/data/ServedTown.h"
#include "servers/meta/handlers/Handlers.h"
#include "servers/meta/handlers/Requests.h"
#include "servers/meta/operations/Days.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Inbox.h"
#include "servers/meta/operations/Progress.h"
#include "servers/meta/operations/Quests.h"
#include "servers/meta/operations/Refresh.h"
#include "servers/meta/operations/Rewards.h"
#include "shop/products/EliteClanPass.h"
#include "shop/products/GoodsSetData.h"
#include "shop/products/PassProducts.h"

#include <algorithm>
#include <optional>
#include <vector>

using namespace Meta;
using namespace Game;

namespace {

constexpr std::uint32_t day = 86'400;

void AddQuests(RequestServer& server) {
    server.On<UpdateQuestsRequest>([](ServedPlayer& player, const auto&, auto&) { Progress::Refresh(player); });
    server.On<ClaimQuestRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const Meta::Account::Quest* quest = Goods::Find(player.account.quests, request.questId);
        if (!quest || !quest->ready) {
            response.result = ClaimQuestRewardRequest::ResponseType::QuestNotReady;
            return;
        }
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(request.questId);
        if (pool && !Quests::MayClaim(player, *pool)) {
            response.result = ClaimQuestRewardRequest::ResponseType::PremiumRequired;
            return;
        }
        Goods::Reward(player, Quests::RewardsOf(player, request.questId), response);
        if (pool)
            Goods::OfferDouble(player, pool->RewardDoublerSettings(), response.rewards);
        Quests::Complete(player, request.questId);
    });
    server.On<ChangePeriodicQuestRequest>([](ServedPlayer& player, const auto& request, auto&) {
        Meta::Account& account = player.account;
        Meta::Account::Quest* quest = Goods::Find(account.quests, request.questId);
        const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(request.questId);
        const auto next = pool ? Quests::Next(account, *pool) : std::nullopt;
        // He may have reached its goal while the advertisement ran.
        if (account.periodicQuestChangeTimeout > 0 || !quest || quest->ready || !next)
            return;
        account.periodicQuestChangeTimeout = day;
        *quest = {.id = *next};
    });
    // The secret of a quest is its name here.
    server.On<ClaimSecretQuestRewardsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimSecretQuestRewardsRequest::ResponseType;
        response.result = InvalidSecret;
        for (const Meta::Account::Quest& quest : player.account.quests)
            if (const QuestData* data = QuestsPoolsDataCollection::Instance().GetQuest(quest.id);
                data && std::ranges::any_of(data->counters, [&](const QuestCounter& counter) {
                    return counter.type == QuestCounter::Type::QuestSecretSent &&
                           counter.questSecretSentModifier.secret == request.secret;
                })) {
                const std::uint16_t id = quest.id;
                response.result = Success;
                Goods::Reward(player, Quests::RewardsOf(player, id), response);
                Quests::Complete(player, id);
                return;
            }
    });
}

// --- Passes

template <class Result, class Id, class Response>
void ClaimLevel(ServedPlayer& player, std::vector<Id>& claimed, std::int64_t levelId, int needed, std::int64_t progress,
                bool isAllowed, const Due& due, Response& response) {
    if (Contains(claimed, levelId))
        response.result = Result::AlreadyClaimed;
    else if (!isAllowed || needed < 0 || progress < needed || !due.list.IsValidValue())
        response.result = Result::RewardNotAvailable;
    else {
        claimed.push_back(static_cast<Id>(levelId));
        Goods::Reward(player, {due}, response);
    }
}

// The extra price brings something on top.
template <class Pass, class Request, class Response>
bool BuyPass(ServedPlayer& player, bool isActive, const Pass* pass, bool isElite, bool isExtra, const Request& request,
             Response& response) {
    const ExtraPriceProductPlacement* placement = pass->productPlacement;
    response.result = !isActive || isElite || !placement
                          ? BuyResult::PurchaseUnavailable
                          : Goods::Buy(player, isExtra ? placement->extraPrice : placement->price, request);
    return response.result == BuyResult::Success;
}

// That points could bring.
bool HasLevelsLeft(const Meta::Account::BattlePass& pass, const BattlePass* data) {
    return pass.progress < Progress::PointsForAll(data->levels);
}

void ClaimClanPassReward(ServedPlayer& player, const ClaimClanPassRewardRequest& request,
                         ClaimClanPassRewardRequest::Response& response) {
    using Request = ClaimClanPassRewardRequest;
    Meta::Account::ClanPass& pass = player.account.clanPass;
    const ClanPass* data = ClanPassIdExtensions::GetData(request.clanPassId);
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
    const int before = isExtra ? static_cast<int>(Progress::PointsForAll(data->levels)) : 0;
    const ClanPass::Level* level = Progress::FindLevel(levels, request.levelId);
    auto& claimed = isExtra ? (isElite ? pass.claimedEliteExtraLevelIds : pass.claimedExtraLevelIds)
                            : (isElite ? pass.claimedEliteLevelIds : pass.claimedLevelIds);
    ClaimLevel<Request::ResponseType>(
        player, claimed, request.levelId, Progress::PointsFor(levels, request.levelId, before), pass.progress,
        !isElite || pass.isElite, level ? Due(isElite ? level->eliteReward : level->basicReward) : Due(), response);
    Progress::CloseFetchedRound(pass, *data);
}

void AddPasses(RequestServer& server) {
    server.On<ClaimBattlePassRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using Request = ClaimBattlePassRewardRequest;
        Meta::Account::BattlePass& pass = player.account.battlePass;
        const BattlePass* data = BattlePassIdExtensions::GetData(request.battlePassId);
        if (!player.account.battlePassIsActive || pass.id != request.battlePassId) {
            response.result = Request::ResponseType::RewardNotAvailable;
            return;
        }
        const bool isElite = request.rewardType == Request::RewardType::Premium;
        const BattlePass::Level* level = Progress::FindLevel(data->levels, request.levelId);
        int needed = Progress::PointsFor(data->levels, request.levelId);
        if (!level) {
            level = Progress::FindLevel(data->extraLevelCycle, request.levelId);
            needed = Progress::PointsFor(data->extraLevelCycle, request.levelId, Progress::PointsForAll(data->levels));
        }
        ClaimLevel<Request::ResponseType>(
            player, isElite ? pass.claimedEliteLevelIds : pass.claimedLevelIds, request.levelId, needed, pass.progress,
            !isElite || pass.isElite, level ? Due(isElite ? level->eliteReward : level->basicReward) : Due(), response);
    });
    server.On<BuyPremiumBattlePassRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::BattlePass& pass = player.account.battlePass;
        const BattlePass* data = BattlePassIdExtensions::GetData(request.battlePassId);
        const bool isActive = player.account.battlePassIsActive && pass.id == request.battlePassId &&
                              (!request.upgraded || HasLevelsLeft(pass, data));
        if (!BuyPass(player, isActive, data, pass.isElite, request.upgraded, request, response))
            return;
        pass.isElite = true;
        if (request.upgraded && data->pointsProductPlacement)
            pass.progress = static_cast<std::uint16_t>(pass.progress + data->pointsProductPlacement->points);
    });
    server.On<BuyBattlePassPointsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account::BattlePass& pass = player.account.battlePass;
        const BattlePass* data = BattlePassIdExtensions::GetData(request.battlePassId);
        const bool isActive = player.account.battlePassIsActive && pass.id == request.battlePassId;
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
        for (int round = 0; round < pass.claimedExtraLevelCyclesCount; ++round)
            for (const ClanPass::Level& level : data->extraLevelCycle)
                rounds.emplace_back(level.eliteReward);
        Goods::GiveLeft(player, rounds, "clan_pass");
        if (isExtra)
            player.unheardRewards = Goods::Give(player, {data->productPlacement->extraItemList});
    });
    server.On<ClaimRewardPassRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        const RewardPassData* data = RewardPassDataIdExtensions::GetData(request.rewardPassId);
        Meta::Account::RewardPass* pass = Goods::Find(player.account.rewardPasses, request.rewardPassId);
        const RewardPassData::Row* row = Progress::FindLevel(data->rows, request.rowId);
        const RewardPassData::LevelReward* reward = row ? row->GetReward(request.levelId) : nullptr;
        if (!pass || !reward) {
            response.result = ClaimRewardPassRewardRequest::ResponseType::RewardNotAvailable;
            return;
        }
        auto owned = std::ranges::find(pass->rows, request.rowId, &Meta::Account::RewardPassRow::rowId);
        if (owned == pass->rows.end() && row->free)
            owned = pass->rows.insert(owned, {.rowId = request.rowId});
        std::vector<std::uint16_t> none;
        const bool isMain = Progress::FindLevel(data->levels, request.levelId) != nullptr;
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
    const std::size_t claimed = account.claimedPeriodicRewards++;
    int amount = claimed < data.customRewards.size() ? data.customRewards[claimed] : 0;
    if (claimed >= data.customRewards.size())
        for (const auto& division : config.divisionSets)
            if (static_cast<int>(account.rating) >= division.lowerRatingLevel)
                amount = division.periodicReward;
    const bool hasClubPass = account.premiumStatus == Meta::Account::PremiumStatus::Active;
    if (hasClubPass)
        amount += config.PremiumPassBonusReward();
    account.secondsUntilPeriodicReward =
        data.repeatPeriods.empty()
            ? day
            : static_cast<std::uint32_t>(data.repeatPeriods[std::min(claimed, data.repeatPeriods.size() - 1)]);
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
    const std::size_t number = account.claimedDailyRewards % data.rewards.size();
    const PlayerProgressionConfig::Reward& today = data.rewards[number];
    Dues rewards;
    if (today.ShowHardCurrency())
        rewards.push_back(Goods::Money(Currency::Hard, today.hardCurrency));
    else
        rewards.push_back(Goods::Money(Currency::Event, today.eventCurrency));
    Meta::KitReward extra;
    extra.amount = 1;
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
    if (!marathon || marathon->id != request.marathonId)
        response.result = MarathonNotAvailable;
    else if (const int wait = data->RewardClaimTimeout();
             marathon->claimedRewardsCount >= data->Rewards().size() ||
             !Calendar::HasCome(static_cast<double>(marathon->lastRewardClaimTime) + wait, now, 2 * wait))
        response.result = RewardNotAvailable;
    else {
        const PassReward& reward = data->Rewards()[marathon->claimedRewardsCount++].Reward();
        marathon->lastRewardClaimTime = now;
        Goods::Reward(player, {reward}, response);
    }
}

void AddRewards(RequestServer& server) {
    server.On<ClaimPeriodicRewardRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { ClaimPeriodic(player, response); });
    server.On<ClaimDailyRewardRequest>(
        [](ServedPlayer& player, const auto&, auto& response) { ClaimDaily(player, response); });
    server.On<ClaimMarathonRewardsRequest>(ClaimMarathon);
    server.On<ClaimRatingRewardRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        Meta::Account& account = player.account;
        const auto& line = RatingProgressionConfig::Instance().rewardsLine;
        const auto stop = std::ranges::find(line, static_cast<int>(request.rating), &RatingReward::requiredRating);
        if (stop == line.end() || request.rating > account.rating || request.rating <= account.maxClaimedRatingReward) {
            response.result = ClaimRatingRewardRequest::ResponseType::NoReward;
            return;
        }
        account.maxClaimedRatingReward = request.rating;
        Goods::Reward(player, {Progress::DueOf(*stop)}, response);
    });
    server.On<ClaimEventCurrencyBonusRequest>([](ServedPlayer& player, const auto&, auto& response) {
        if (const std::int64_t bonus = Progress::TakeBonus(player, *EventData::CurrentInstance()); bonus > 0)
            Goods::Reward(player, {Goods::Money(Currency::Event, bonus)}, response);
        else
            response.result = ClaimEventCurrencyBonusRequest::ResponseType::NoBonusAvailable;
    });
    server.On<ClaimGameplayEventRewardsRequest>([](ServedPlayer& player, const auto& request, auto& response) {
        using enum ClaimGameplayEventRewardsRequest::ResponseType;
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
            progress->rewardIsClaimed = true;
            Goods::Reward(player, {Goods::Money(Currency::Event, combo->reward)}, response);
        }
    });
}

} // namespace

void AddProgressHandlers(RequestServer& server) {
    AddQuests(server);
    AddPasses(server);
    AddRewards(server);
}
