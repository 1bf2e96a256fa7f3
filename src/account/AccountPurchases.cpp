#include "account/AccountOperation.h"
#include "account/LoadoutActions.h"
#include "analytics/RewardAnalytics.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/ModuleData.h"
#include "core/text/StringUtils.h"
#include "meta/messages/LoadoutMessages.h"

namespace Game {

using namespace AccountOperation;
using Utils::Analitycs::RewardAnalytics;

namespace {

// Of the asset; many records have a name for players, too.
std::string NameOf(const Engine::Object* record) {
    return record ? record->name : std::string();
}

void LogCosmetics(Meta::Currency priceType, std::uint32_t price, const char* kind, std::string name,
                  bool isRecommendation, bool isSale) {
    RewardAnalytics::CurrencySpent({.currencyType = std::string(Engine::EnumName(priceType)),
                                    .price = static_cast<int>(price),
                                    .itemType = "Cosmetics",
                                    .itemName = kind,
                                    .itemUpgrade = std::move(name),
                                    .isRecommendation = isRecommendation,
                                    .onSale = isSale});
}

} // namespace

void LoadoutActions::BuyWeapon(Data::WeaponId id, Meta::Currency priceType, std::uint32_t price, Done success,
                               Refused<Meta::BuyItemLevelRequest> failure, bool isRecommendation) {
    const WeaponData* data = WeaponIdExtensions::GetData(id);
    if (!data) { // newer configuration lacks it
        Engine::Log::Error("BuyWeapon: Could not find weapon: {0}", id.Value());
        return failure(Meta::BuyResultObsolete::PriceChanged);
    }
    using enum Meta::BuyItemLevelRequest::ItemType;
    Meta::BuyItemLevelRequest request;
    request.itemType = data->IsPrimary() ? PrimaryWeapon : SecondaryWeapon;
    request.itemId = id;
    request.level = static_cast<std::uint8_t>(GetWeaponLevel(id) + 1);
    request.priceType = priceType;
    request.price = price;
    const auto mark = [this, id, success] {
        Weapon& weapon = GetWeapon(id);
        weapon.isNew = false;
        weapon.wasUpgraded = weapon.level > 0;
        weapon.shouldAlertInPresets = weapon.level == 1;
        Update();
        success();
    };
    BuyWeaponLevel(request, mark, std::move(failure), price, isRecommendation);
}

void LoadoutActions::BuyWeaponLevel(const Meta::BuyItemLevelRequest& req, Done success,
                                    Refused<Meta::BuyItemLevelRequest> failure, std::uint32_t price,
                                    bool isRecommendation) {
    const std::string itemType(Engine::EnumName(req.itemType));
    const Course course{.snapshot = Snapshot::Quiet,
                        .complaint = Engine::Format("BuyWeaponLevel({0}, {1}, {2}) error: ", itemType,
                                                    req.itemId.Value(), int{req.level})};
    Ask(*this, req, success, failure, course, [=](const auto&) {
        RewardAnalytics::LogWeaponLevel(req.itemId, "Equipment");
        RewardAnalytics::CurrencySpent({.currencyType = std::string(Engine::EnumName(req.priceType)),
                                        .price = static_cast<int>(price),
                                        .itemType = itemType,
                                        .itemName = NameOf(WeaponIdExtensions::GetData(req.itemId)),
                                        .itemUpgrade = std::to_string(req.level),
                                        .isRecommendation = isRecommendation});
    });
}

void LoadoutActions::UnlockHero(Data::HeroId id, std::uint32_t requiredShards, int level, Done success,
                                Refused<Meta::UnlockShardedItemLevelRequest> failure, bool) {
    Meta::UnlockShardedItemLevelRequest request;
    request.itemId = id;
    request.level = static_cast<std::uint8_t>(level);
    request.requiredShards = requiredShards;
    const auto mark = [this, id, success] {
        Hero& hero = GetHero(id);
        hero.wasUpgraded = hero.level > 0;
        if (hero.level == 1)
            hero.shouldAlertInPresets = hero.firstUnlocked = true;
        Update();
        success();
    };
    UnlockHeroLevel(request, mark, std::move(failure));
}

void LoadoutActions::UnlockHeroLevel(const Meta::UnlockShardedItemLevelRequest& request, Done success,
                                     Refused<Meta::UnlockShardedItemLevelRequest> failure) {
    const Data::HeroId id = request.itemId;
    const int level = request.level;
    const Course course{.snapshot = Snapshot::Quiet,
                        .complaint = Engine::Format("UnlockHeroLevel({0}, {1}, {2}) error: ",
                                                    Engine::EnumName(request.itemType), id.Value(), level)};
    Ask(*this, request, success, failure, course, [id, level](const auto&) {
        const HeroData* data = HeroIdExtensions::GetData(id);
        Report("UnlockHeroLevel", {{"hero", NameOf(data)},
                                   {"heroLevel", level},
                                   {"heroRarity", Engine::EnumName(data ? data->rarity : Meta::ItemRarity::Common)}});
    });
}

void LoadoutActions::BuyAbility(Data::AbilityId id, Meta::Currency priceType, std::uint32_t price, Done success,
                                Refused<Meta::BuyAbilityRequest> failure, bool isRecommendation) {
    Meta::BuyAbilityRequest request;
    request.abilityId = id;
    request.priceType = priceType;
    request.price = price;
    const Course course{.snapshot = Snapshot::Quiet,
                        .complaint = Engine::Format("BuyAbility({0}) error: ", id.Value())};
    Ask(*this, request, success, failure, course, [=, this](const auto&) {
        Ability& ability = GetAbility(id);
        ability.wasUpgraded = ability.shouldAlertInPresets = true;
        ability.isNew = false;
        const std::string name = NameOf(AbilityIdExtensions::GetData(id));
        const std::string_view currency = Engine::EnumName(priceType);
        Report("BuyAbility", {{"ability", name}, {"priceType", currency}, {"price", price}});
        RewardAnalytics::CurrencySpent({.currencyType = std::string(currency),
                                        .price = static_cast<int>(price),
                                        .itemType = "Ability",
                                        .itemName = name,
                                        .isRecommendation = isRecommendation});
    });
}

void LoadoutActions::UpgradeAbility(Data::AbilityId id, int upgradeId, int level, Meta::Currency priceType,
                                    std::uint32_t price, Done success, Refused<Meta::UpgradeAbilityRequest> failure,
                                    bool) {
    Meta::UpgradeAbilityRequest request;
    request.abilityId = id;
    request.upgradeId = static_cast<std::uint8_t>(upgradeId);
    request.level = static_cast<std::uint8_t>(level);
    request.priceType = priceType;
    request.price = price;
    const Course course{.snapshot = Snapshot::Quiet,
                        .complaint = Engine::Format(
                            "UpgradeAbility({0}, upgradeId = {1}, level = {2}) error: ", id.Value(), upgradeId, level)};
    Ask(*this, request, success, failure, course, [=, this](const auto&) {
        GetAbility(id).wasUpgraded = true;
        const AbilityData* data = AbilityIdExtensions::GetData(id);
        std::string upgrade;
        if (data)
            for (const AbilityData::Upgrade& offered : data->upgrades)
                if (offered.id == upgradeId)
                    upgrade = Utils::StringUtils::TrimEnd(
                        Utils::StringUtils::TrimStart(offered.name, "ability_upgrade_"), "_name");
        const std::string_view currency = Engine::EnumName(priceType);
        Report("UpgradeAbility", {{"ability", NameOf(data)},
                                  {"abilityLevel", GetAbilitySummaryLevel(id)},
                                  {"upgradeName", upgrade},
                                  {"upgradeLevel", level},
                                  {"priceType", currency},
                                  {"price", price}});
        RewardAnalytics::CurrencySpent({.currencyType = std::string(currency),
                                        .price = static_cast<int>(price),
                                        .itemType = "AbilityUpgrade",
                                        .itemName = NameOf(data),
                                        .itemUpgrade = Engine::Format("{0}_{1}", upgrade, level)});
    });
}

void LoadoutActions::BuyModuleForIntel(Data::ModuleId moduleId, int priceValue, Done success,
                                       Refused<Meta::BuyModuleForIntelRequest> failure) {
    Meta::BuyModuleForIntelRequest request;
    request.moduleId = moduleId;
    request.price = static_cast<std::uint32_t>(priceValue);
    Ask(*this, request, success, failure, {.complaint = "BuyModuleForIntel error: "},
        [moduleId, priceValue](const auto&) {
            if (const ModuleData* data = ModuleIdExtensions::GetData(moduleId))
                RewardAnalytics::CurrencySpent({.currencyType = RewardAnalytics::GetIntelName(data->rarity),
                                                .price = priceValue,
                                                .itemType = "Modules_Buy",
                                                .itemName = data->name});
        });
}

const TalentNode* LoadoutActions::FindTalentNode(Data::HeroId heroId, int nodeId) {
    const HeroData* hero = HeroIdExtensions::GetData(heroId);
    const TalentTreeData* tree = hero ? TalentTreeIdExtensions::GetData(hero->TalentTree()) : nullptr;
    return tree ? tree->GetNode(nodeId) : nullptr;
}

void LoadoutActions::BuyTalentNodeForIntel(Data::HeroId heroId, int nodeId, Done success,
                                           Refused<Meta::BuyTalentNodeForIntelRequest> failure) {
    const TalentNode* node = FindTalentNode(heroId, nodeId);
    if (!node)
        return failure(Meta::BuyResult::PossibleDataMismatch);
    Meta::BuyTalentNodeForIntelRequest request;
    request.heroId = heroId;
    request.nodeIndex = static_cast<std::uint8_t>(nodeId);
    request.rarity = node->Rarity();
    request.price = static_cast<std::uint32_t>(node->PriceInIntels());
    RewardAnalytics::Spending spending{
        .currencyType = RewardAnalytics::GetIntelName(node->Rarity()),
        .price = node->PriceInIntels(),
        .itemType = "Talents_Module_Buy",
        .itemName =
            Engine::Format("{0} {1} {2}", NameOf(HeroIdExtensions::GetData(heroId)), node->EnglishName(), nodeId)};
    Ask(*this, request, success, failure, {}, [spending](const auto&) { RewardAnalytics::CurrencySpent(spending); });
}

void LoadoutActions::BuyHeroEmotion(Data::HeroEmotionId id, Meta::Currency priceType, std::uint32_t price,
                                    bool isRecommendation, bool isSale, Rewarded success,
                                    Refused<Meta::BuyEmotionRequest> failure) {
    if (!CheckConnection())
        return;
    if (!HeroEmotionIdExtensions::GetData(id)) {
        Engine::Log::Error("Hero emotion purchase failed: no emotion data fount for {0}", id.Value());
        return failure(std::nullopt);
    }
    Meta::BuyEmotionRequest request;
    request.emotionId = id;
    request.currency = priceType;
    request.price = price;
    const Course course{.snapshot = Snapshot::Quiet,
                        .complaint = Engine::Format("BuyHeroEmotion({0}) unsupported response type: ", id.Value()),
                        .complainsOf = Course::Of::OtherRefusals};
    Ask(*this, request, success, failure, course, [=, this](const auto&) {
        LogCosmetics(priceType, price, "EmotionsTaunts", NameOf(HeroEmotionIdExtensions::GetData(id)), isRecommendation,
                     isSale);
        GetHeroEmotion(id).isNew = false;
    });
}

void LoadoutActions::BuyHat(Data::HatId id, Meta::Currency priceType, std::uint32_t price, bool isRecommendation,
                            bool isSale, Done success, Refused<Meta::BuyHatRequest> failure) {
    if (!CheckConnection())
        return;
    if (!id.IsValidValue()) {
        Engine::Log::Error("Hat purchase failed: hat id is invalid ({0})", id.Value());
        return failure(std::nullopt);
    }
    Meta::BuyHatRequest request;
    request.hatId = id;
    request.currency = priceType;
    request.price = price;
    const Course course{.snapshot = Snapshot::Quiet,
                        .complaint = Engine::Format("BuyHat({0}) unsupported response type: ", id.Value()),
                        .complainsOf = Course::Of::OtherRefusals};
    Ask(*this, request, success, failure, course, [=, this](const auto&) {
        LogCosmetics(priceType, price, "Hats", NameOf(HatIdExtensions::GetData(id)), isRecommendation, isSale);
        Hat& hat = GetHat(id);
        hat.isNew = false;
        hat.wasBought = true;
    });
}

} // namespace Game
