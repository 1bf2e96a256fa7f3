#include "analytics/RewardAnalytics.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "account/PlayerPrefs.h"
#include "analytics/RecordName.h"
#include "config/ids/IdExtensions.h"
#include "content/PurchaseProductId.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/weapons/WeaponData.h"
#include "engine/reflect/Reflect.h"
#include "shop/products/EventShopData.h"
#include "shop/products/Kits.h"
#include "shop/products/PassProducts.h"
#include "shop/products/StarterKit.h"

#include <algorithm>

namespace Utils::Analitycs {

using namespace Game;
using Type = Meta::KitRewardType;

namespace {

void LogEmotion(Data::HeroEmotionId id, std::string_view sourceType, AnalyticsEvent::Params parameters) {
    if (const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(id))
        AnalyticsEvent::Create("UnlockEmotion")
            .AddParams({{"emotionId", RecordName(id)},
                        {"emotionType", Engine::EnumName(emotion->EmotionType())},
                        {"emotionRarity", Engine::EnumName(emotion->Rarity())},
                        {"sourceType", sourceType}})
            .AddParams(parameters)
            .Send();
}

void LogAvatarFrame(Data::AvatarFrameDataId id, std::string_view sourceType, AnalyticsEvent::Params parameters) {
    AnalyticsEvent::Create("AvatarFrameLevelEarned")
        .AddParams({{"avatarFrameId", id.Value()},
                    {"level", Account::Instance().GetAvatarFrameLevel(id)},
                    {"sourceType", sourceType}})
        .AddParams(parameters)
        .Send();
}

} // namespace

RewardAnalytics::Currency RewardAnalytics::Currency::CalculateCurrency(const KitRewards& rewards) {
    Currency sums;
    for (const KitReward& reward : rewards) {
        switch (reward.type) {
        case Type::SoftCurrency:
            sums.Soft += reward.value;
            break;
        case Type::HardCurrency:
            sums.Hard += reward.value;
            break;
        case Type::EventCurrency:
            sums.Evnt += reward.value;
            break;
        case Type::VipCurrency:
            sums.Vip += reward.value;
            break;
        case Type::ClanPassPoints:
            sums.ClanPassPoints += reward.value;
            break;
        case Type::ClanCurrency:
            sums.ClanCurrency += reward.value;
            break;
        case Type::Intels: {
            auto& intels = sums.Intels;
            auto known = std::ranges::find(intels, reward.rarity, &std::pair<Meta::ItemRarity, int>::first);
            if (known == intels.end())
                known = intels.insert(intels.end(), {reward.rarity, 0});
            known->second += reward.value;
            break;
        }
        default:
            break;
        }
    }
    return sums;
}

void RewardAnalytics::LogRewards(const KitRewards& rewards, std::string_view sourceType, Params parameters) {
    for (const KitReward& reward : rewards) {
        if (reward.type == Type::Weapon)
            LogWeaponLevel(reward.weaponId, sourceType, parameters);
        else if (reward.type == Type::Emotion)
            LogEmotion(reward.heroEmotionId, sourceType, parameters);
        else if (reward.type == Type::AvatarFrameLevelup)
            LogAvatarFrame(reward.avatarFrameId, sourceType, parameters);
    }
    const Currency sums = Currency::CalculateCurrency(rewards);
    LogEarnedCurrency(Meta::Currency::Soft, sums.Soft, sourceType, parameters);
    LogEarnedCurrency(Meta::Currency::Hard, sums.Hard, sourceType, parameters);
    LogEarnedCurrency(Meta::Currency::Event, sums.Evnt, sourceType, parameters);
    LogEarnedCurrency(Meta::Currency::Vip, sums.Vip, sourceType, parameters);
    LogEarnedCurrency("ClanPassPoints", sums.ClanPassPoints, sourceType, parameters);
    LogEarnedCurrency("Clan", sums.ClanCurrency, sourceType, parameters);
    for (const auto& [rarity, value] : sums.Intels)
        LogEarnedCurrency(GetIntelName(rarity), value, sourceType, parameters);
}

void RewardAnalytics::LogRewards(const std::vector<Meta::KitReward>& rewards, std::string_view sourceType,
                                 Params parameters) {
    LogRewards(Game::KitRewardExtensions::Convert(rewards), sourceType, parameters);
}

void RewardAnalytics::LogEarnedCurrency(Meta::Currency currencyType, int value, std::string_view sourceType,
                                        Params parameters) {
    LogEarnedCurrency(Engine::EnumName(currencyType), value, sourceType, parameters);
}

void RewardAnalytics::LogEarnedCurrency(std::string_view currencyName, int value, std::string_view sourceType,
                                        Params parameters) {
    if (value != 0)
        AnalyticsEvent::Create("CurrencyEarned")
            .AddParams({{"currencyType", currencyName}, {"value", value}, {"sourceType", sourceType}})
            .AddParams(parameters)
            .Send();
}

void RewardAnalytics::LogWeaponLevel(Data::WeaponId weaponId, std::string_view sourceType, Params parameters) {
    if (const WeaponData* weapon = WeaponIdExtensions::GetData(weaponId))
        AnalyticsEvent::Create("BuyWeaponLevel")
            .AddParams({{"weapon", RecordName(weaponId)},
                        {"weaponLevel", Account::Instance().GetWeaponLevel(weaponId)},
                        {"weaponGrade", weapon->grade},
                        {"sourceType", sourceType}})
            .AddParams(parameters)
            .Send();
}

void RewardAnalytics::LogKitPurchase(const AbstractKit& kit, const Price& actualPrice, const KitRewards& rewards,
                                     std::string_view sourceType) {
    if (actualPrice.type != Meta::Currency::Real) {
        const KitInfo info = GetKitInfo(kit, actualPrice, rewards);
        const Data::OfferId offerId = Account::Instance().GetOfferId(kit.ProductPlacementId());
        const Offer* offer = OfferCollection::Instance().GetItem<Offer>(offerId.Value());
        CurrencySpent({.currencyType = actualPrice.GetCurrencyName(),
                       .price = actualPrice.Value(),
                       .itemType = info.kitType,
                       .itemName = info.itemName,
                       .itemUpgrade = info.itemUpgradeName,
                       .onSale = kit.GetModifier() != nullptr,
                       .extraAnalyticsParams = offer ? offer->AnalyticsParams() : ExtraParams()});
    }
    LogRewards(rewards, sourceType);
}

RewardAnalytics::KitInfo RewardAnalytics::GetKitInfo(const AbstractKit& kit, const Price& actualPrice,
                                                     const KitRewards& rewards) {
    KitInfo info{.itemName = kit.name};
    const auto has = [&](std::initializer_list<Type> types) {
        return std::ranges::any_of(
            rewards, [&](const KitReward& reward) { return std::ranges::find(types, reward.type) != types.end(); });
    };
    if (actualPrice.Value() == 0) {
        info.kitType = "Gift";
    } else if (actualPrice.type != Meta::Currency::Hard) {
        return info;
    } else if (has({Type::Weapon})) {
        info.kitType = "PrimaryWeapon";
    } else if (has({Type::HeroSkinShards, Type::HeroSkin, Type::Hat, Type::Emotion})) {
        const bool hasCostumes = has({Type::HeroSkinShards, Type::HeroSkin});
        info = {"Cosmetics", hasCostumes ? "Costumes" : has({Type::Hat}) ? "Hats" : "EmotionsTaunts", kit.name};
    } else if (has({Type::Module, Type::Intels})) {
        info.kitType = "Modules";
    } else if (has({Type::SoftCurrency})) {
        info.kitType = "Soft";
    }
    return info;
}

void RewardAnalytics::CurrencySpent(const Spending& spending) {
    const std::string spentKey = spending.currencyType + "SpentSinceLastPremiumPurchase";
    const int spent = PlayerPrefs::GetInt(spentKey);
    AnalyticsEvent event = AnalyticsEvent::Create("CurrencySpent");
    event.AddParams({{"currencyType", spending.currencyType},
                     {"value", spending.price},
                     {"itemTypeName", spending.itemType},
                     {"itemName", spending.itemName},
                     {"itemUpgradeName", spending.itemUpgrade},
                     {"isRecommendation", spending.isRecommendation},
                     {"onSale", spending.onSale},
                     {"currencyEarnedByLastPremiumPurchase",
                      PlayerPrefs::GetInt(spending.currencyType + "EarnedByLastPremiumPurchase")},
                     {"currencySpentSinceLastPremiumPurchase", spent}});
    for (const auto& [key, value] : spending.extraAnalyticsParams)
        event.AddParams({{key, value}});
    if (const EventShopData& shop = EventShopData::CurrentInstance(); shop.IsValid())
        event.AddParams({{"EventShopName", shop.EnglishShopName()}});
    event.Send();
    PlayerPrefs::SetInt(spentKey, spent + spending.price);
}

void RewardAnalytics::PopupClosed(std::string_view productPlacement, std::string_view popupContext,
                                  std::string_view offerContext, int showTime, bool isSkiped,
                                  std::string_view eventId) {
    Report("PopupClosed", {{"bundleId", productPlacement.empty() ? "noBundle" : productPlacement},
                           {"showTime", showTime},
                           {"placement", offerContext},
                           {"purchaseContext", popupContext},
                           {"eventId", eventId},
                           {"skip", isSkiped}});
}

namespace {

const Price& CurrentPrice(const auto& kit) {
    return kit.SalePrice().IsValid() ? kit.SalePrice() : kit.BasePrice();
}

// Null for what isn't sold by itself.
const Price* ShownPrice(const ProductPlacement* product) {
    if (const auto* kit = dynamic_cast<const AbstractKit*>(product))
        return &CurrentPrice(*kit);
    if (const auto* starterKit = dynamic_cast<const StarterKit*>(product))
        return &CurrentPrice(*starterKit);
    const auto* pass = dynamic_cast<const ClubPass*>(product);
    return pass ? &pass->price : nullptr;
}

} // namespace

void RewardAnalytics::ProductShow(const ProductPlacement* productPlacement, std::string_view purchaseContext,
                                  AbstractOffer::ContextType offerContext) {
    const Price* shown = ShownPrice(productPlacement);
    if (!shown || offerContext == AbstractOffer::ContextType::Editor)
        return;
    const Price& price = *shown;
    const PurchaseProductId* product =
        price.type == Meta::Currency::Real ? ProductIdExtensions::GetData(price.ProductId()) : nullptr;
    Report("ProductShow", {{"productId", product ? product->GetPlatformDependentProductId() : ""},
                           {"bundleId", productPlacement->name},
                           {"currencyType", Engine::EnumName(price.type)},
                           {"price", price.Value()},
                           {"placement", Engine::EnumName(offerContext)},
                           {"purchaseContext", purchaseContext}});
}

std::string RewardAnalytics::GetIntelName(Meta::ItemRarity rarity) {
    return "Intel" + std::string(Engine::EnumName(rarity));
}

} // namespace Utils::Analitycs
