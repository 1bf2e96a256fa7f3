/*
 * Turns experience into levels and ratings into divisions, and works out the periodic and daily
 * rewards from the player's progress. Lookups by rating go through GetRatingLevel, which relies on
 * the ascending divisions that divisionsCheck demands, while GetExperience searches over GetLevel,
 * so the level formula stands in one place. The number and the text of the next periodic reward
 * choose their base amount in the same way: custom rewards first, then the division. Claims and
 * reached ratings are read from the account at each call and are not kept here.
 */
#include "progression/PlayerProgressionConfig.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/look/UIConfig.h"
#include "core/startup/LaunchParams.h"
#include "core/util/MathUtils.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/SceneObject.h"
#include "progression/ProgressionConfigs.h"
#include "progression/RatingProgressionConfig.h"
#include "shop/VipShopData.h"

#include <algorithm>
#include <cmath>

namespace Game {

REFLECT(PlayerProgressionConfig::DivisionIconSet, Engine::NoBase, FIELD(isCup), FIELD(lowerRatingLevel),
        FIELD(upperRatingLevel), FIELD(winDelta), FIELD(loseDelta), FIELD(periodicReward), FIELD(censoredType),
        FIELD(icon, Engine::Needed), FIELD(censoredIcon), FIELD(iconBack), FIELD(iconCombined),
        FIELD(censoredIconCombined), FIELD(effectTemplate), FIELD(effectDownTemplate), FIELD(censoredEffectTemplate),
        FIELD(censoredEffectDownTemplate), FIELD(_metalMaterial), FIELD(name, Engine::Needed))
REFLECT(PlayerProgressionConfig::PeriodicRewardData, Engine::NoBase, FIELD(kitOpeningVisual),
        FIELD(repeatPeriods, Engine::Needed), FIELD(customRewards), FIELD(startScreenButtonPeriods), FIELD(message),
        FIELD(notificationTitle), FIELD(notificationBody), FIELD(rewardDoublerSettings))
REFLECT(PlayerProgressionConfig::LevelupRangeRewardData, Engine::NoBase, FIELD(minLevel),
        FIELD(kitItemsListId, Engine::Needed))
REFLECT(PlayerProgressionConfig::LevelupRewardData, Engine::NoBase, FIELD(kitOpeningVisual), FIELD(rewardRanges),
        FIELD(dialogMessage), FIELD(dialogImage))
REFLECT(PlayerProgressionConfig::VideoAdsRewardData, Engine::NoBase, FIELD(longTermPeriod), FIELD(longTermMaxCounter),
        FIELD(shortTermPeriod), FIELD(shortTermMaxCounter), FIELD(matchRequired))
REFLECT(PlayerProgressionConfig::Reward::Hero, Engine::NoBase, FIELD(heroId), FIELD(weight))
REFLECT(PlayerProgressionConfig::Reward, Engine::NoBase, FIELD(type), FIELD(hardCurrency), FIELD(eventCurrency),
        FIELD(heroes), FIELD(weaponSkin), FIELD(avatar))
REFLECT(PlayerProgressionConfig::DailyRewardData, Engine::NoBase, FIELD(kitOpeningVisual), FIELD(repeatPeriod),
        FIELD(heroShards), FIELD(rewards))
REFLECT(PlayerProgressionConfig, Engine::ConfigAsset, FIELD(divisionSets, Engine::Needed),
        FIELD(experienceX, Engine::Needed), FIELD(experienceY, Engine::Needed), FIELD(_periodicReward),
        FIELD(_periodicAdditionalRewards), FIELD(_periodicAdditionalPremiumRewards), FIELD(_levelupReward),
        FIELD(_maxLevelupForAdsReward), FIELD(_premiumPassBonusReward), FIELD(_tutorialHintsShowMaxLevel),
        FIELD(_minLevelForFriends), FIELD(_minLevelForLoadout), FIELD(_minLevelForClans), FIELD(_minLevelForVoiceChat),
        FIELD(_videoAdsReward), FIELD(_instantAdsRewardItemsListId), FIELD(_instantVideoAdsReward),
        FIELD(_heroShardsVideoAdsReward), FIELD(heroShardsAdsKitOpeningVisual), FIELD(_commonHeroShardsAdsReward),
        FIELD(_watchAdsForHeroShardsCount), FIELD(_lowestOperatorRarityToShowShardsAds), FIELD(_dailyReward))

namespace {

// Equal bounds fix the amount, so that code reading minValue alone, as GetNextPeriodicRewardText
// does, gets all of it.
Item SoftCurrencyItem(int amount) {
    Item item;
    item.type = Meta::KitRewardType::SoftCurrency;
    item.weight = 1;
    item.minValue = item.maxValue = amount;
    return item;
}

// Level 0 is below the 1 that GetLevel gives for no experience, so whatever asks for it is open at
// once.
int OpenWithoutMeta(int minLevel) {
    return LaunchParams::WithoutMeta() ? 0 : minLevel;
}

// A rating belongs to the first division that ends above it.
const Data::ContentCheck divisionsCheck(+[](const PlayerProgressionConfig& config, std::string& message) {
    // Divisions must join without gap or overlap, starting from 0. With 0 to 100 and 100 to 250,
    // end goes from 0 to 100 to 250; a second one starting at 101 would fail.
    int end = 0;
    for (const PlayerProgressionConfig::DivisionIconSet& division : config.divisionSets) {
        // The message is written before the test, so it already names the division when the check
        // returns false.
        message = Engine::Format("{0} must begin at {1}, where the division before it ends, and end later",
                                 division.name, end);
        if (division.lowerRatingLevel != end || division.upperRatingLevel <= end)
            return false;
        end = division.upperRatingLevel;
    }
    // An upper limit is the first rating outside its division, hence the strict comparison: with a
    // maximum of 9999 the last division must end at 10000 or later. An empty list leaves end at 0
    // and fails here too.
    message = Engine::Format("nobody's division goes on above {0}", end);
    return end > AccountLimitationsConfig::Instance().maximumRatingValue;
});

// Equal levels next to each other pass, and so does an empty list; only a level lower than the one
// before it fails. The plus turns the lambda into a plain function pointer.
const Data::ContentCheck levelupCheck(+[](const PlayerProgressionConfig::LevelupRewardData& reward,
                                          std::string& message) {
    message = "rewards stand by ascending level";
    return std::ranges::is_sorted(reward.rewardRanges, {}, &PlayerProgressionConfig::LevelupRangeRewardData::minLevel);
});

} // namespace

// Gives only the division's own soft currency. The additional item lists and the pass bonus are
// joined in GetNextPeriodicRewardText.
std::vector<Item> PlayerProgressionConfig::DivisionIconSet::GePeriodicRewards() const {
    return {SoftCurrencyItem(periodicReward)};
}

// The level is the share of experienceX raised to experienceY, plus 1. With 100 and 0.5, an
// experience of 400 gives 4 to the power of 0.5, which is 2, and so level 3.
int PlayerProgressionConfig::GetLevel(int experience) const {
    const double share = std::pow(static_cast<float>(experience) / experienceX, experienceY);
    return Utils::MathUtils::Whole<int>(share + 1);
}

// Halves the range until two neighbours remain: below falls short of the level, reaching attains
// it or is still the upper limit. This needs a GetLevel that never falls as experience grows. The
// start at -1 lets 0 be an answer, as for level 1, yet -1 itself is never tried. The sum of both
// bounds stays under two thousand million and fits an int.
int PlayerProgressionConfig::GetExperience(int level) const {
    int below = -1, reaching = 1'000'000'000;
    while (below + 1 < reaching) {
        const int middle = (below + reaching) / 2;
        (GetLevel(middle) < level ? below : reaching) = middle;
    }
    return reaching;
}

// Takes the first match, so the divisions must ascend. With 0 to 100 and 100 to 250, a rating of
// 100 gives index 1, because 100 is not above itself; 250 matches nothing and gives 0.
int PlayerProgressionConfig::GetRatingLevel(int rating) const {
    const auto found = std::ranges::find_if(
        divisionSets, [rating](const DivisionIconSet& division) { return division.upperRatingLevel > rating; });
    return found == divisionSets.end() ? 0 : static_cast<int>(found - divisionSets.begin());
}

const PlayerProgressionConfig::DivisionIconSet& PlayerProgressionConfig::GetDivisionIconSet(int rating) const {
    // It is static because the method returns a reference. The test for an empty list is needed as
    // GetRatingLevel answers 0 there as well, which would be no valid index.
    static const DivisionIconSet none;
    return divisionSets.empty() ? none : divisionSets[GetRatingLevel(rating)];
}

// The index must be one of an existing division. With upper limits 100 and 250, index 1 spans 150
// points; index 0 has no predecessor and counts from 0.
int PlayerProgressionConfig::GetRatingLevelPoints(int ratingLevel) const {
    const auto index = static_cast<std::size_t>(ratingLevel);
    return divisionSets[index].upperRatingLevel - (index == 0 ? 0 : divisionSets[index - 1].upperRatingLevel);
}

// Only a server counts those that were claimed.
bool PlayerProgressionConfig::IsCustomPeriodicReward(const Account& account) const {
    // With three custom rewards, accounts with 0, 1 or 2 claims get one of them, and from the
    // third claim on the division decides.
    return !LaunchParams::WithoutMeta() &&
           static_cast<std::size_t>(account.ClaimedPeriodicRewards()) < _periodicReward.customRewards.size();
}

int PlayerProgressionConfig::GetNextPeriodicReward(const Account& account) const {
    // The claim count is a valid index here only because IsCustomPeriodicReward has compared it
    // with the size.
    const int reward = IsCustomPeriodicReward(account)
                           ? _periodicReward.customRewards[static_cast<std::size_t>(account.ClaimedPeriodicRewards())]
                           : GetDivisionIconSet(account.Rating()).periodicReward;
    return reward + (account.IsClubPassActive() ? _premiumPassBonusReward : 0);
}

// A custom reward goes before the division asked for, which otherwise must be a valid index or
// negative. Premium is the caller's word and not read from the account, so the text can also show
// what the pass would bring.
std::string PlayerProgressionConfig::GetNextPeriodicRewardText(const Account& account, bool hasPremium,
                                                               int overrideDivisionInd) const {
    const bool isCustom = IsCustomPeriodicReward(account);
    const int softCurrency =
        isCustom ? _periodicReward.customRewards[static_cast<std::size_t>(account.ClaimedPeriodicRewards())]
        : overrideDivisionInd < 0 ? GetDivisionIconSet(account.Rating()).periodicReward
                                  : divisionSets[overrideDivisionInd].periodicReward;
    std::vector<Item> items{SoftCurrencyItem(softCurrency)};
    // The premium list replaces the usual one, and custom rewards keep the usual one even with
    // premium. If the id leads to no list, the soft currency stands alone.
    if (const ItemsList* more = KitItemsListIdExtensions::GetData(
            hasPremium && !isCustom ? _periodicAdditionalPremiumRewards : _periodicAdditionalRewards))
        items.insert(items.end(), more->items.begin(), more->items.end());

    std::string text;
    const auto add = [&text](const std::string& part) {
        text += (text.empty() ? "" : " + ") + part;
    };
    for (const Item& item : items)
        if (item.type == Meta::KitRewardType::SoftCurrency)
            add(UIConfig::FormatSoftCurrency(item.minValue + (hasPremium ? _premiumPassBonusReward : 0)));
        else if (item.type == Meta::KitRewardType::Intels)
            add(UIConfig::FormatIntelCurrency(item.minValue, item.rarity));
        else if (item.type == Meta::KitRewardType::VipCurrency) {
            // The braces around this test keep the last else with the item types. Without them it
            // would belong to this test, and vip currency without a shop would be logged as
            // unexpected.
            if (VipShopData::CurrentInstance().IsValid()) // it is worth nothing without its shop
                add(UIConfig::FormatVipCurrency(item.minValue));
        } else
            Engine::Log::Warning("Unexpected KitRewardType: {0}", Engine::EnumName(item.type));
    return text;
}

// The empty reward is static, so the reference outlives the call. The index must not be negative.
const PlayerProgressionConfig::Reward& PlayerProgressionConfig::GetDailyReward(int index) const {
    static const Reward none;
    return index < DailyRewardsCount() ? _dailyReward.rewards[static_cast<std::size_t>(index)] : none;
}

// The number of claims is also the index of the next reward: after two claims it is index 2, the
// third reward.
const PlayerProgressionConfig::Reward& PlayerProgressionConfig::GetNextDailyReward() const {
    return GetDailyReward(Account::Instance().ClaimedDailyRewards());
}

int PlayerProgressionConfig::MinLevelForLoadout() const {
    return OpenWithoutMeta(_minLevelForLoadout);
}

int PlayerProgressionConfig::MinLevelForClans() const {
    return OpenWithoutMeta(_minLevelForClans);
}

int PlayerProgressionConfig::MinLevelForVoiceChat() const {
    return OpenWithoutMeta(_minLevelForVoiceChat);
}

// The highest rating ever reached counts, so losing rating later does not close the preset again.
bool PlayerProgressionConfig::IsLastPresetAvailable() const {
    return Account::Instance().MaxReachedRating() >=
           RatingProgressionConfig::Instance().GetRequiredRatingForScreen(RatingReward::UnlockableScreen::Equipment);
}

bool PlayerProgressionConfig::HasUnviewedHeroShardsAds() const {
    return Account::Instance().ShownHeroShardsAdsCounter() < _watchAdsForHeroShardsCount;
}

bool PlayerProgressionConfig::ShowHeroShardsAdsAlert() const {
    Account& account = Account::Instance();
    const AdsViewsInfo& views = account.AdsViewsInfo();
    // Asked only when the alert is not due for the first time; then the player needs the Equipment
    // rating and a liking for advertisements both in general and for hero shards.
    const auto likesThem = [&] {
        return account.MaxReachedRating() >= RatingProgressionConfig::Instance().GetRequiredRatingForScreen(
                                                 RatingReward::UnlockableScreen::Equipment) &&
               views.IsAdsLover(AdsType::Any) && views.IsAdsLover(AdsType::HeroShardsAds);
    };
    // The rarity must be equal: a player whose best hero is rarer gets no alert either.
    return account.MaxHeroRarity() == _lowestOperatorRarityToShowShardsAds && account.HeroShardAdsRewardAvailable() &&
           (views.ShowHeroShardsAlertFirstTime || likesThem());
}

} // namespace Game
