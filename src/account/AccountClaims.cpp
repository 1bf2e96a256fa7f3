#include "account/AccountOperation.h"
#include "account/AdsActions.h"
#include "account/ClaimActions.h"
#include "analytics/RewardAnalytics.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/LeaderboardMessages.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/quests/QuestsPoolData.h"

namespace Game {

using namespace AccountOperation;
using Utils::Analitycs::RewardAnalytics;

namespace {

void LogPromocode(const std::string& promocode, bool isActivated) {
    Report("PromocodeActivate", {{"promocode", promocode}, {"status", isActivated ? 1 : 0}});
}

std::string_view QuestTypeName(QuestId id) {
    const QuestsPoolData* pool = QuestsPoolsDataCollection::Instance().GetQuestsPool(id);
    if (!pool)
        return {};
    return pool->Feature() == QuestsPoolData::FeatureType::Common ? Engine::EnumName(pool->Type())
                                                                  : Engine::EnumName(pool->Feature());
}

} // namespace

void ClaimActions::OpenKit(Data::PPID id, Rewarded success, Refused<Meta::OpenKitRequest> failure) {
    Meta::OpenKitRequest request;
    request.kitId = id;
    Ask(Account::Instance(), request, success, failure,
        {.complaint = Engine::Format("OpenKit {0}, error: ", id.Value())});
}

void ClaimActions::ActivatePromocode(const std::string& promocode, Rewarded success,
                                     Refused<Meta::ActivatePromocodeRequest> failure) {
    Meta::ActivatePromocodeRequest request;
    request.promoCode = promocode;
    const Refused<Meta::ActivatePromocodeRequest> refused = [promocode, failure](auto reason) {
        failure(reason);
        if (reason)
            LogPromocode(promocode, false);
    };
    const Rewarded activated = [promocode, success](const Rewards& rewards) {
        success(rewards);
        LogPromocode(promocode, true);
        RewardAnalytics::LogRewards(rewards, "Promocode");
    };
    Ask(Account::Instance(), request, activated, refused, {.snapshot = Snapshot::OnSuccess});
}

void ClaimActions::ClaimEventCurrencyBonus(Rewarded success, Refused<Meta::ClaimEventCurrencyBonusRequest> failure) {
    Ask(Account::Instance(), Meta::ClaimEventCurrencyBonusRequest(), success, failure,
        {.snapshot = Snapshot::OnSuccess, .complaint = "ClaimEventCurrencyBonus error: "},
        [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "bonusReward"); });
}

void ClaimActions::ClaimVipCurrencyReward(int rateValue, Rewarded success,
                                          Refused<Meta::ClaimVipCurrencyRewardRequest> failure) {
    Meta::ClaimVipCurrencyRewardRequest request;
    request.rateValue = static_cast<std::uint16_t>(rateValue);
    using Result = Meta::ClaimVipCurrencyRewardRequest::ResponseType;
    const Refused<Meta::ClaimVipCurrencyRewardRequest> refused = [failure](std::optional<Result> reason) {
        if (reason == Result::PossibleDataMismatch) // the other answers are no errors
            Engine::Log::Error("ClaimVipCurrencyReward, error: {0}", Engine::EnumName(*reason));
        failure(reason);
    };
    const Rewarded claimed = [success](const Rewards& rewards) {
        success(rewards);
        RewardAnalytics::LogRewards(rewards, "GoldVipShopBanner");
    };
    Ask(Account::Instance(), request, claimed, refused, {.snapshot = Snapshot::Quiet});
}

void ClaimActions::ClaimZombieModeSquadsLeaderboardReward(
    Rewarded success, Refused<Meta::ClaimZombieModeLeaderboardRewardRequest> failure) {
    Ask(Account::Instance(), Meta::ClaimZombieModeLeaderboardRewardRequest(), success, failure);
}

void ClaimActions::ClaimRatingRewards(int rating, Rewarded success, Refused<Meta::ClaimRatingRewardRequest> failure) {
    Meta::ClaimRatingRewardRequest request;
    request.rating = static_cast<std::uint16_t>(rating);
    Ask(Account::Instance(), request, success, failure, {.snapshot = Snapshot::OnSuccess},
        [](const auto& response) { RewardAnalytics::LogRewards(response.rewards, "RatingProgression"); });
}

void ClaimActions::ClaimPeriodicReward(Rewarded success, Refused<Meta::ClaimPeriodicRewardRequest> failure) {
    Ask(Account::Instance(), Meta::ClaimPeriodicRewardRequest(), success, failure, {.snapshot = Snapshot::OnSuccess},
        [](const auto& response) {
            const Account& account = Account::Instance();
            const auto& progression = PlayerProgressionConfig::Instance();
            Report("ClaimPeriodicReward", {{"claimedPeriodicRewards", account.ClaimedPeriodicRewards()},
                                           {"division", progression.GetRatingLevel(account.Rating())}});
            // What the club pass adds counts as its own.
            using Meta::Currency;
            const auto sums =
                RewardAnalytics::Currency::CalculateCurrency(KitRewardExtensions::Convert(response.rewards));
            const int bonus = account.IsClubPassActive() ? progression.PremiumPassBonusReward() : 0;
            RewardAnalytics::LogEarnedCurrency(Currency::Soft, sums.Soft - bonus, "PeriodicReward");
            RewardAnalytics::LogEarnedCurrency(Currency::Soft, bonus, "Premium");
            RewardAnalytics::LogEarnedCurrency(Currency::Vip, sums.Vip,
                                               account.IsClubPassActive() ? "Premium" : "PeriodicReward");
            for (const auto& [rarity, value] : sums.Intels)
                RewardAnalytics::LogEarnedCurrency(RewardAnalytics::GetIntelName(rarity), value, "PeriodicReward");
        });
}

void ClaimActions::ClaimTrainingCash(const Engine::Json& matchResult, int, Done success,
                                     Refused<Meta::OfflineMatchResultsRequest> failure) {
    Meta::OfflineMatchResultsRequest request;
    request.matchResults._obj = matchResult;
    Ask(Account::Instance(), request, success, failure);
}

void ClaimActions::ClaimDailyReward(Rewarded success, Done failure) {
    Ask(Account::Instance(), Meta::ClaimDailyRewardRequest(), success, failure);
}

void ClaimActions::ClaimQuestReward(QuestId id, Rewarded success, Refused<Meta::ClaimQuestRewardRequest> failure) {
    Meta::ClaimQuestRewardRequest request;
    request.questId = static_cast<std::uint16_t>(id);
    if (const QuestData* quest = QuestsPoolsDataCollection::Instance().GetQuest(id))
        GivenRewards::Remember(quest->GivenPlace(), quest->IsAlternativeReward());
    Ask(Account::Instance(), request, success, failure, {}, [id](const auto& response) {
        RewardAnalytics::LogRewards(response.rewards, "Quest", {{"questId", id}, {"questType", QuestTypeName(id)}});
    });
}

void ClaimActions::ChangeQuest(QuestId id, Answered<Meta::ChangePeriodicQuestRequest> success,
                               Unanswered<Meta::ChangePeriodicQuestRequest> failure) {
    Meta::ChangePeriodicQuestRequest request;
    request.questId = static_cast<std::uint16_t>(id);
    Ask(Account::Instance(), request, success, failure, {.snapshot = Snapshot::None},
        [id](const auto&) { Report("ChangeQuest", {{"questId", id}}); });
}

void ClaimActions::UpdateQuests(Done success, Done failure) {
    Ask(Account::Instance(), Meta::UpdateQuestsRequest(), success, failure);
}

void AdsActions::ClaimVideoAdsReward(Meta::MatchType matchType, Answered<Meta::ClaimVideoAdsRewardRequest> success,
                                     Unanswered<Meta::ClaimVideoAdsRewardRequest> failure) {
    Meta::ClaimVideoAdsRewardRequest request;
    using enum Meta::ClaimVideoAdsRewardRequest::RouletteType;
    request.rouletteType = matchType == Meta::MatchType::BattleRoyale ? BattleRoyale : Rating;
    const Answered<Meta::ClaimVideoAdsRewardRequest> answered =
        [success, failure](const Meta::ClaimVideoAdsRewardRequest::Response& response) {
            if (response.rouletteResults.empty())
                failure(&response);
            else
                success(response);
        };
    Ask(Account::Instance(), request, answered, failure);
}

void AdsActions::ClaimInstantVideoAdsReward(Answered<Meta::ClaimInstantAdsRewardRequest> success,
                                            Unanswered<Meta::ClaimInstantAdsRewardRequest> failure) {
    Ask(Account::Instance(), Meta::ClaimInstantAdsRewardRequest(), success, failure, {.snapshot = Snapshot::None});
}

void AdsActions::ClaimLevelUpAdsReward(std::uint16_t level, Answered<Meta::ClaimLevelupAdsRewardRequest> success,
                                       Unanswered<Meta::ClaimLevelupAdsRewardRequest> failure) {
    Meta::ClaimLevelupAdsRewardRequest request;
    request.level = level;
    Ask(Account::Instance(), request, success, failure, {.snapshot = Snapshot::OnSuccess});
}

void AdsActions::ClaimHeroShardsAdsReward(Data::HeroId heroId, Answered<Meta::ClaimHeroShardsAdsRewardRequest> success,
                                          Unanswered<Meta::ClaimHeroShardsAdsRewardRequest> failure) {
    Meta::ClaimHeroShardsAdsRewardRequest request;
    request.heroId = heroId;
    Ask(Account::Instance(), request, success, failure, {.snapshot = Snapshot::OnSuccess});
}

void AdsActions::ClaimRandomAdsKitReward(Rewarded success, Refused<Meta::ClaimRandomAdsKitRewardRequest> failure) {
    Ask(Account::Instance(), Meta::ClaimRandomAdsKitRewardRequest(), success, failure, {}, [](const auto& response) {
        RewardAnalytics::LogRewards(response.rewards, "RandomAdsClaim");
        const std::vector<KitReward> rewards = KitRewardExtensions::Convert(response.rewards);
        if (!rewards.empty())
            Report("RandomAdsClaim",
                   {{"rewardType", Engine::EnumName(rewards.front().type)},
                    {"rarity", rewards.front().HasRarity() ? Engine::EnumName(rewards.front().Rarity()) : "None"}});
    });
}

void AdsActions::RegisterRandomAdsKitView(Answered<Meta::RegisterRandomAdsKitViewRequest> success,
                                          Unanswered<Meta::RegisterRandomAdsKitViewRequest> failure) {
    Ask(Account::Instance(), Meta::RegisterRandomAdsKitViewRequest(), success, failure, {.snapshot = Snapshot::None});
}

void AdsActions::RegisterZombieSpeedUpPassAdsView(Answered<Meta::ViewZombieAdRequest> success,
                                                  Unanswered<Meta::ViewZombieAdRequest> failure) {
    Ask(Account::Instance(), Meta::ViewZombieAdRequest(), success, failure, {.snapshot = Snapshot::None});
}

void AdsActions::ClaimAdDoubledRewards(Answered<Meta::ClaimAdDoubledRewardRequest> success,
                                       Unanswered<Meta::ClaimAdDoubledRewardRequest> failure) {
    using Request = Meta::ClaimAdDoubledRewardRequest;
    Send(Request(), failure, [success, failure](const Request::Response& response) {
        if (response.responseType == Request::ResponseType::Success) {
            Account::Instance().Init(response.account, true);
            success(response);
            InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
        } else {
            Engine::Log::Error("ClaimAdDoubledReward: {0}", Engine::EnumName(response.responseType));
            failure(&response);
        }
        Account::Instance().Update();
    });
}

} // namespace Game
