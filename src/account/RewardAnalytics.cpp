#include "account/RewardAnalytics.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/looks/HeroEmotionData.h"
#include "content/weapons/WeaponData.h"
#include "core/util/PrefsUtils.h"
#include "engine/reflect/Reflect.h"
#include "shop/Kits.h"
#include "shop/Offers.h"

#include <algorithm>

namespace Utils::Analitycs {

namespace {

using Game::Account;
using Game::KitReward;
using enum Meta::KitRewardType;

constexpr std::pair<Meta::KitRewardType, std::string_view> currencies[] = {{SoftCurrency, "Soft"},
                                                                           {HardCurrency, "Hard"},
                                                                           {EventCurrency, "Event"},
                                                                           {VipCurrency, "Vip"},
                                                                           {ClanPassPoints, "ClanPassPoints"},
                                                                           {ClanCurrency, "Clan"}};

bool HasAny(const std::vector<KitReward>& rewards, std::initializer_list<Meta::KitRewardType> types) {
    return std::ranges::any_of(
        rewards, [&](const KitReward& reward) { return std::ranges::find(types, reward.type) != types.end(); });
}

// What the player's offer for the kit has to tell.
std::vector<std::pair<std::string, std::string>> ParametersOfOffer(const Game::AbstractKit& kit) {
    std::vector<std::pair<std::string, std::string>> parameters;
    if (const Game::Offer* offer =
            Game::OfferIdExtensions::GetData(Account::Instance().GetOfferId(kit.ProductPlacementId())))
        for (const Game::Offer::OfferAnalyticsParam& parameter : offer->OfferAnalyticsParams())
            parameters.emplace_back(parameter.key, parameter.value);
    return parameters;
}

} // namespace

AnalyticsEvent RewardAnalyticsEvents::CreateEvent(std::string_view currencyName, int value,
                                                  std::string_view sourceType) {
    return AnalyticsEvent::Create("CurrencyEarned")
        .AddParams({{"currencyType", currencyName}, {"value", value}, {"sourceType", sourceType}});
}

AnalyticsEvent RewardAnalyticsEvents::CreateEvent(Data::AvatarFrameDataId id, std::string_view sourceType) {
    return AnalyticsEvent::Create("AvatarFrameLevelEarned")
        .AddParams({{"avatarFrameId", id.Value()},
                    {"level", Account::Instance().GetAvatarFrameLevel(id)},
                    {"sourceType", sourceType}});
}

AnalyticsEvent RewardAnalyticsEvents::CreateEvent(Data::HeroEmotionId id, std::string_view sourceType) {
    AnalyticsEvent event = AnalyticsEvent::Create("UnlockEmotion");
    if (const Game::HeroEmotionData* data = Game::HeroEmotionIdExtensions::GetData(id))
        event.AddParams({{"emotionId", data->name},
                         {"emotionType", Engine::EnumName(data->EmotionType())},
                         {"emotionRarity", Engine::EnumName(data->Rarity())}});
    return event.AddParams({{"sourceType", sourceType}});
}

AnalyticsEvent RewardAnalyticsEvents::CreateEvent(Data::WeaponId id, std::string_view sourceType) {
    const Game::WeaponData* data = Game::WeaponIdExtensions::GetData(id);
    return AnalyticsEvent::Create("BuyWeaponLevel")
        .AddParams({{"weapon", data ? data->name : std::string()},
                    {"weaponLevel", Account::Instance().GetWeaponLevel(id)},
                    {"weaponGrade", data ? data->grade : 0},
                    {"sourceType", sourceType}});
}

void RewardAnalytics::LogRewards(const std::vector<KitReward>& rewards, std::string_view sourceType,
                                 Parameters parameters) {
    const auto log = [&](auto id) {
        RewardAnalyticsEvents::CreateEvent(id, sourceType).AddParams(parameters).Send();
    };
    std::vector<std::pair<Meta::ItemRarity, int>> intels; // in the order of their first appearance
    for (const KitReward& reward : rewards)
        if (reward.type == Weapon)
            log(reward.weaponId);
        else if (reward.type == Emotion)
            log(reward.heroEmotionId);
        else if (reward.type == AvatarFrameLevelup)
            log(reward.avatarFrameId);
        else if (reward.type == Intels) {
            auto sum = std::ranges::find(intels, reward.rarity, &std::pair<Meta::ItemRarity, int>::first);
            if (sum == intels.end())
                sum = intels.insert(sum, {reward.rarity, 0});
            sum->second += reward.value;
        }
    for (const auto& [type, name] : currencies) {
        int sum = 0;
        for (const KitReward& reward : rewards)
            sum += reward.type == type ? reward.value : 0;
        LogEarnedCurrency(name, sum, sourceType, parameters);
    }
    for (const auto& [rarity, sum] : intels)
        LogEarnedCurrency(GetIntelName(rarity), sum, sourceType, parameters);
}

void RewardAnalytics::LogEarnedCurrency(std::string_view currencyName, int value, std::string_view sourceType,
                                        Parameters parameters) {
    if (value != 0)
        RewardAnalyticsEvents::CreateEvent(currencyName, value, sourceType).AddParams(parameters).Send();
}

void RewardAnalytics::CurrencySpent(const Spending& spending) {
    const std::string spentKey = spending.currencyType + "SpentSinceLastPremiumPurchase";
    const int spent = PrefsUtils::GetInt(spentKey);
    AnalyticsEvent event = AnalyticsEvent::Create("CurrencySpent");
    event.AddParams({{"currencyType", spending.currencyType},
                     {"value", spending.price},
                     {"itemTypeName", spending.itemType},
                     {"itemName", spending.itemName},
                     {"itemUpgradeName", spending.itemUpgrade},
                     {"isRecommendation", spending.isRecommendation},
                     {"onSale", spending.onSale},
                     {"currencyEarnedByLastPremiumPurchase",
                      PrefsUtils::GetInt(spending.currencyType + "EarnedByLastPremiumPurchase")},
                     {"currencySpentSinceLastPremiumPurchase", spent}});
    for (const auto& [key, value] : spending.extraAnalyticsParams)
        event.AddParams({{key, value}});
    event.Send();
    PrefsUtils::SetInt(spentKey, spent + spending.price);
}

RewardAnalytics::KitInfo RewardAnalytics::GetKitInfo(const Game::AbstractKit& kit, const Game::Price& actualPrice,
                                                     const std::vector<KitReward>& rewards) {
    KitInfo info{.itemName = kit.name};
    if (actualPrice.Value() == 0) {
        info.kitType = "Gift";
    } else if (actualPrice.type == Meta::Currency::Hard) {
        const bool hasCostumes = HasAny(rewards, {HeroSkinShards, HeroSkin});
        const bool hasHats = HasAny(rewards, {Hat});
        if (HasAny(rewards, {Weapon}))
            info.kitType = "PrimaryWeapon";
        else if (hasCostumes || hasHats || HasAny(rewards, {Emotion}))
            info = {"Cosmetics", hasCostumes ? "Costumes" : hasHats ? "Hats" : "EmotionsTaunts", kit.name};
        else if (HasAny(rewards, {Module, Intels}))
            info.kitType = "Modules";
        else if (HasAny(rewards, {SoftCurrency}))
            info.kitType = "Soft";
    }
    return info;
}

void RewardAnalytics::LogKitPurchase(const Game::AbstractKit& kit, const Game::Price& actualPrice,
                                     const std::vector<KitReward>& rewards, std::string_view sourceType) {
    if (actualPrice.type != Meta::Currency::Real) {
        const KitInfo info = GetKitInfo(kit, actualPrice, rewards);
        CurrencySpent({.currencyType = actualPrice.GetCurrencyName(),
                       .price = actualPrice.Value(),
                       .itemType = info.kitType,
                       .itemName = info.itemName,
                       .itemUpgrade = info.itemUpgradeName,
                       .onSale = kit.Modifier() && kit.Modifier()->SalePrice(),
                       .extraAnalyticsParams = ParametersOfOffer(kit)});
    }
    LogRewards(rewards, sourceType);
}

std::string RewardAnalytics::GetIntelName(Meta::ItemRarity rarity) {
    return "Intel" + std::string(Engine::EnumName(rarity));
}

} // namespace Utils::Analitycs
