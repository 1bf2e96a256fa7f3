/*
 * Turns watched films into rewards: each film function hands AdvertisingManager a name, a request
 * to send and a handler that checks the answer with IsGiven, books the view and opens the kit
 * screen. Films for a random kit pay soft currency, while Claim asks for the kit itself without a
 * film. Requests that the server counts go through OncePerFilm; instant ads ask directly.
 * AreShardsGiven and WaitForShards tell whether and when shards can be had, but WatchForShards
 * calls neither, so that is up to its callers.
 */
#include "ui/shop/AdvertisementRewards.h"

#include "account/AdsActions.h"
#include "account/KitReward.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "core/text/UnixTime.h"
#include "guide/Operation.h"
#include "meta/messages/EconomyMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/AdvertisingManager.h"
#include "shop/RewardOperation.h"
#include "shop/products/Advertisements.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/TrackingPermission.h"

#include <memory>
#include <optional>

namespace Game::UI::AdvertisementRewards {

using Utils::Analitycs::RewardAnalytics;

namespace {

// Otherwise the player is told.
template <class Response>
bool IsGiven(const Response& response) {
    // The enum is taken from the response itself, so one check serves responses whose result types
    // differ.
    const bool isGiven = response.result == decltype(response.result)::Success;
    if (!isGiven)
        Say("dialog_data_mismatch")();
    return isGiven;
}

// The server counts these films and pays for one after the other. Whoever asks again, as the answer got lost, would be
// paid for one that he hasn't seen.
template <class Request>
Engine::Action<Account::Answered<Request>, Account::Unanswered<Request>>
OncePerFilm(int (Account::*count)() const,
            const Engine::Action<Account::Answered<Request>, Account::Unanswered<Request>>& ask) {
    // The first count lies behind a shared pointer because captures are const in this lambda, and
    // copies of it must all see the same value.
    return [=, before = std::make_shared<std::optional<int>>()](const auto& done, const auto& failed) {
        const int now = (Account::Instance().*count)();
        // Say the first attempt finds the counter at 3 and keeps that. A retry that still finds 3
        // sends the request again; one that finds 4 knows that the film has been counted
        // meanwhile, and fails without asking.
        if (!*before)
            *before = now;
        // Lives only until this call returns, so failed must not keep the pointer.
        const typename Request::Response paid{};
        if (now == **before)
            ask(done, failed);
        else
            failed(&paid);
    };
}

} // namespace

// The handler holds the kit by reference until the answer comes, so the kit must outlive the film.
void WatchFor(const RandomAdsKit& kit) {
    using Request = Meta::RegisterRandomAdsKitViewRequest;
    const auto take = [&kit](const Request::Response& response) {
        if (!IsGiven(response))
            return;
        Account& account = Account::Instance();
        account.AdsViewsInfo().AddView(AdsType::RandomAdsKit);
        account.Init(response.account, true);
        // Logged after Init, so that numWatched is read from the account that came with this
        // answer.
        RewardAnalytics::LogEarnedCurrency(Meta::Currency::Soft, kit.AdRewardCurrency(), "RandomAdsView",
                                           {{"numWatched", account.RandomAdsKitCounter()}});
        // The screen shows the kit's configured amount, not one read from the response.
        KitReward money;
        money.type = Meta::KitRewardType::SoftCurrency;
        money.value = kit.AdRewardCurrency();
        UIManager::Instance()->ActivateKitOpeningScreen(kit, {money}, &TrackingPermission::PrepareIDFAPermissionDialog);
    };
    AdvertisingManager::ShowRewardedAd<Request>(
        "RandomKit",
        OncePerFilm<Request>(&Account::RandomAdsKitCounter,
                             [](const auto& done, const auto& failed) {
                                 AdsActions::Instance().RegisterRandomAdsKitView(done, failed);
                             }),
        take);
}

// Nothing here compares the number of films watched with the number needed; the caller does that
// before.
void Claim(const RandomAdsKit& kit) {
    ClaimRewards(
        Operation<Meta::ClaimRandomAdsKitRewardRequest>{.otherwise = Say("str_battlepass_error_already_claimed")},
        kit.KitOpeningData().For(TextsManager::GetText(kit.nameLocalizationKey)),
        [](auto given, auto refused) { AdsActions::Instance().ClaimRandomAdsKitReward(given, refused); });
}

void WatchFor(Ads& reward) {
    using Request = Meta::ClaimInstantAdsRewardRequest;
    const auto take = [&reward](const Request::Response& response) {
        if (!IsGiven(response))
            return;
        Account& account = Account::Instance();
        account.AdsViewsInfo().AddView(AdsType::Ads);
        // Cleared only after a successful answer, which is why the reward is passed as non-const.
        // After a mismatch the alert stays.
        reward.ShowInstantAdsAlert = false;
        account.Init(response.account, true);
        // The same converted list is logged and shown, so the two can't differ.
        const std::vector<KitReward> rewards = KitRewardExtensions::Convert(response.rewards);
        RewardAnalytics::LogRewards(rewards, "InstantAds");
        UIManager::Instance()->ActivateKitOpeningScreen(reward, rewards,
                                                        &TrackingPermission::PrepareIDFAPermissionDialog);
    };
    AdvertisingManager::ShowRewardedAd<Request>(
        "ShopScreen",
        [](const auto& done, const auto& failed) { AdsActions::Instance().ClaimInstantVideoAdsReward(done, failed); },
        take);
}

bool AreShardsGiven(Data::HeroId id) {
    const Account& account = Account::Instance();
    const HeroData* hero = HeroIdExtensions::GetData(id);
    // The null check must stay ahead of the rarity. That has to equal the configured one, so a
    // more common hero fails as well as a rarer one.
    return AdvertisingManager::IsEnabled() && hero &&
           hero->rarity == PlayerProgressionConfig::Instance().LowestOperatorRarityToShowShardsAds() &&
           account.IsHeroUnlocked(id) && !account.IsHeroUseless(id);
}

std::string WaitForShards() {
    const Account& account = Account::Instance();
    // Without an available reward the clock doesn't matter, so this text comes before any time is
    // worked out.
    if (!account.HeroShardAdsRewardAvailable())
        return TextsManager::GetText("ads_shards_shop_phase2");
    // With the next time 90 ahead, left is 90 and the player reads how long to wait. At 0 or below
    // the wait is over, and a film not yet viewed ends it whatever the clock says.
    const auto left = static_cast<int>(account.NextHeroShardsAdsTime() - Utils::UnixTime::UnixTimeNow());
    if (PlayerProgressionConfig::Instance().HasUnviewedHeroShardsAds() || left < 1)
        return {};
    return TextsManager::GetTextFormat("ads_shards_shop_phase3", Utils::TimeFormatter::Format(left));
}

void WatchForShards(Data::HeroId hero) {
    using Request = Meta::ClaimHeroShardsAdsRewardRequest;
    AdvertisingManager::ShowRewardedAd<Request>(
        "UpgradeHeroShards",
        OncePerFilm<Request>(&Account::ShownHeroShardsAdsCounter,
                             [hero](const auto& done, const auto& failed) {
                                 AdsActions::Instance().ClaimHeroShardsAdsReward(hero, done, failed);
                             }),
        [](const Request::Response& response) {
            if (!IsGiven(response))
                return;
            Account::Instance().AdsViewsInfo().AddView(AdsType::HeroShardsAds);
            const std::vector<KitReward> rewards = KitRewardExtensions::Convert(response.rewards);
            UIManager::Instance()->ActivateKitOpeningScreen(
                PlayerProgressionConfig::Instance().heroShardsAdsKitOpeningVisual, rewards, {});
            // An empty list gives a null hero, so front is never called on it and nothing is
            // reported. The name is forced to English to keep reports alike in whatever language
            // the player uses.
            if (const HeroData* given = rewards.empty() ? nullptr : HeroIdExtensions::GetData(rewards.front().heroId))
                Report("HeroShardsAds", {{"hero", TextsManager::GetTextForced(given->name, Meta::Language::English)},
                                         {"value", rewards.front().value}});
        });
}

} // namespace Game::UI::AdvertisementRewards
