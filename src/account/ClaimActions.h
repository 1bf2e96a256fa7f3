#pragma once

#include "account/AccountCallbacks.h"
#include "config/ids/Ids.h"
#include "progression/QuestId.h"

#include <string>

namespace Engine {
class Json;
}

namespace Meta {

struct ActivatePromocodeRequest;
struct ChangePeriodicQuestRequest;
struct ClaimEventCurrencyBonusRequest;
struct ClaimPeriodicRewardRequest;
struct ClaimQuestRewardRequest;
struct ClaimRatingRewardRequest;
struct ClaimVipCurrencyRewardRequest;
struct ClaimZombieModeLeaderboardRewardRequest;
struct OfflineMatchResultsRequest;
struct OpenKitRequest;

} // namespace Meta

namespace Game {

// What the player is given, in AccountClaims.cpp.
class ClaimActions : public AccountCallbacks {
public:
    // The one account there is.
    static ClaimActions& Instance();

    void OpenKit(Data::PPID id, Rewarded success = {}, Refused<Meta::OpenKitRequest> failure = {});
    void ActivatePromocode(const std::string& promocode, Rewarded success = {},
                           Refused<Meta::ActivatePromocodeRequest> failure = {});
    void ClaimEventCurrencyBonus(Rewarded success = {}, Refused<Meta::ClaimEventCurrencyBonusRequest> failure = {});
    void ClaimVipCurrencyReward(int rateValue, Rewarded success = {},
                                Refused<Meta::ClaimVipCurrencyRewardRequest> failure = {});
    void ClaimZombieModeSquadsLeaderboardReward(Rewarded success = {},
                                                Refused<Meta::ClaimZombieModeLeaderboardRewardRequest> failure = {});
    void ClaimRatingRewards(int rating, Rewarded success = {}, Refused<Meta::ClaimRatingRewardRequest> failure = {});
    virtual void ClaimPeriodicReward(Rewarded success = {}, Refused<Meta::ClaimPeriodicRewardRequest> failure = {});
    // The cash of a match that this device decided. The server pays only the first ones of a day.
    virtual void ClaimTrainingCash(const Engine::Json& matchResult, int cash, Done success = {},
                                   Refused<Meta::OfflineMatchResultsRequest> failure = {});
    void ClaimDailyReward(Rewarded success = {}, Done failure = {});
    void ClaimQuestReward(QuestId id, Rewarded success = {}, Refused<Meta::ClaimQuestRewardRequest> failure = {});
    void ChangeQuest(QuestId id, Answered<Meta::ChangePeriodicQuestRequest> success = {},
                     Unanswered<Meta::ChangePeriodicQuestRequest> failure = {});
    void UpdateQuests(Done success = {}, Done failure = {});
};

} // namespace Game
