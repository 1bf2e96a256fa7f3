#pragma once

#include "account/AccountCallbacks.h"
#include "config/ids/Ids.h"
#include "meta/MatchType.h"

namespace Meta {

struct ClaimAdDoubledRewardRequest;
struct ClaimHeroShardsAdsRewardRequest;
struct ClaimInstantAdsRewardRequest;
struct ClaimLevelupAdsRewardRequest;
struct ClaimRandomAdsKitRewardRequest;
struct ClaimVideoAdsRewardRequest;
struct RegisterRandomAdsKitViewRequest;
struct ViewZombieAdRequest;

} // namespace Meta

namespace Game {

// What the player gets for watched advertisements, in AccountClaims.cpp.
class AdsActions : public AccountCallbacks {
public:
    // The one account there is.
    static AdsActions& Instance();

    void ClaimVideoAdsReward(Meta::MatchType matchType, Answered<Meta::ClaimVideoAdsRewardRequest> success = {},
                             Unanswered<Meta::ClaimVideoAdsRewardRequest> failure = {});
    void ClaimInstantVideoAdsReward(Answered<Meta::ClaimInstantAdsRewardRequest> success = {},
                                    Unanswered<Meta::ClaimInstantAdsRewardRequest> failure = {});
    void ClaimLevelUpAdsReward(std::uint16_t level, Answered<Meta::ClaimLevelupAdsRewardRequest> success = {},
                               Unanswered<Meta::ClaimLevelupAdsRewardRequest> failure = {});
    void ClaimHeroShardsAdsReward(Data::HeroId heroId, Answered<Meta::ClaimHeroShardsAdsRewardRequest> success = {},
                                  Unanswered<Meta::ClaimHeroShardsAdsRewardRequest> failure = {});
    void ClaimRandomAdsKitReward(Rewarded success = {}, Refused<Meta::ClaimRandomAdsKitRewardRequest> failure = {});
    void RegisterRandomAdsKitView(Answered<Meta::RegisterRandomAdsKitViewRequest> success = {},
                                  Unanswered<Meta::RegisterRandomAdsKitViewRequest> failure = {});
    void RegisterZombieSpeedUpPassAdsView(Answered<Meta::ViewZombieAdRequest> success = {},
                                          Unanswered<Meta::ViewZombieAdRequest> failure = {});
    void ClaimAdDoubledRewards(Answered<Meta::ClaimAdDoubledRewardRequest> success = {},
                               Unanswered<Meta::ClaimAdDoubledRewardRequest> failure = {});
};

} // namespace Game
