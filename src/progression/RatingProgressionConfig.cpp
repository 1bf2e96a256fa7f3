/*
 * Answers questions about the rating road: where a rating stands on it, which reward can be
 * claimed next, and what rating unlocks a feature, weapon grade, ability, screen or level. The
 * position is found by binary search, so it relies on the ascending order that a content check
 * below demands. The unlock lookups take the first match from the front, which in that order is
 * the one with the lowest rating. Localization keys and leaderboard ranges are found by similar
 * scans.
 */
#include "progression/RatingProgressionConfig.h"

#include "config/ids/IdExtensions.h"
#include "config/model/ContentCheck.h"
#include "content/battle/LevelData.h"
#include "shop/ItemsList.h"

#include <algorithm>

namespace Game {

REFLECT(RatingProgressionConfig::TopPlayersRange, Engine::NoBase, FIELD(maxPlace), FIELD(uiColor),
        FIELD(bannerBottomText))
REFLECT(RatingProgressionConfig::RewardLocalization::ItemListLocalization, Engine::NoBase, FIELD(rewardType),
        FIELD(localizationKey))
REFLECT(RatingProgressionConfig::RewardLocalization::ScreenLocalization, Engine::NoBase, FIELD(screen),
        FIELD(localizationKey))
REFLECT(RatingProgressionConfig::RewardLocalization, Engine::NoBase, FIELD(type), FIELD(localizationKey),
        FIELD(itemLocalizationKey), FIELD(screenLocalizationKey))
REFLECT(RatingProgressionConfig, Engine::ConfigAsset, FIELD(dummyItemsListId), FIELD(rewardsLine), FIELD(topPlayersSet),
        FIELD(rewardLocalizations), FIELD(leaderboardSize))

namespace {

// The rating of the first unlock of that type which holds the value.
template <class Value>
int RatingOf(const std::vector<RatingReward>& line, RatingRewardType type, Value RatingReward::* field, Value value) {
    const auto found = std::ranges::find_if(
        line, [&](const RatingReward& reward) { return reward.rewardType == type && reward.*field == value; });
    // A match at rating 0 and no match at all look the same to the caller.
    return found == line.end() ? 0 : found->requiredRating;
}

// The key is a pointer to a member and serves as the projection, so one template searches the
// general, item and screen texts alike.
template <class Texts, class Key, class Value>
std::string KeyOf(const Texts& texts, Key key, const Value& value) {
    const auto found = std::ranges::find(texts, value, key);
    return found == texts.end() ? std::string() : found->localizationKey;
}

} // namespace

RatingProgressionConfig::Position RatingProgressionConfig::GetRewardDataByRating(int rating) const {
    // Finds the first reward above the rating, so a reward at exactly that rating counts as
    // reached. With rewards at 0, 100 and 300, a rating of 100 gives index 1 with 300 as the next;
    // a rating of 300 gives index 2 and no next.
    const auto next = std::ranges::upper_bound(rewardsLine, rating, {}, &RatingReward::requiredRating);
    if (next == rewardsLine.begin())
        return {};
    // Both pointers reach into rewardsLine and hold only until it is changed.
    return {&*(next - 1), static_cast<int>(next - rewardsLine.begin()) - 1,
            next == rewardsLine.end() ? nullptr : &*next};
}

int RatingProgressionConfig::GetNextClaimableRewardInd(int index) const {
    // An index of -1 starts the search at the first reward, so the index of an empty Position can
    // be passed in as it is.
    for (int i = index + 1; i < static_cast<int>(rewardsLine.size()); ++i)
        if (IsRewardClaimable(i))
            return i;
    return -1;
}

bool RatingProgressionConfig::IsRewardClaimable(int index) const {
    // Throws std::out_of_range for an index off the line. That includes -1, which becomes a huge
    // unsigned number, so a caller must test the index of a Position first.
    const RatingReward& reward = rewardsLine.at(static_cast<std::size_t>(index));
    return reward.IsItemsListType() && !reward.IsUseless();
}

void RatingProgressionConfig::ClearRecommendations() {
    for (RatingReward& reward : rewardsLine)
        reward.isRecommendation = false;
}

int RatingProgressionConfig::RatingForVoiceChat() const {
    // This unlock has no detail to compare, so the type is passed as its own detail and alone
    // decides.
    return RatingOf(rewardsLine, RatingRewardType::UnlockVoiceChat, &RatingReward::rewardType,
                    RatingRewardType::UnlockVoiceChat);
}

int RatingProgressionConfig::RatingForDiscord() const {
    return RatingOf(rewardsLine, RatingRewardType::UnlockDiscord, &RatingReward::rewardType,
                    RatingRewardType::UnlockDiscord);
}

int RatingProgressionConfig::GetRequiredRatingForWeaponGrade(int grade) const {
    return RatingOf(rewardsLine, RatingRewardType::UnlockWeaponGrade, &RatingReward::weaponGrade, grade);
}

int RatingProgressionConfig::GetRequiredRatingForAbility(Data::AbilityId abilityId) const {
    return RatingOf(rewardsLine, RatingRewardType::UnlockAbility, &RatingReward::abilityId, abilityId);
}

int RatingProgressionConfig::GetRequiredRatingForScreen(RatingReward::UnlockableScreen screen) const {
    return RatingOf(rewardsLine, RatingRewardType::UnlockScreen, &RatingReward::unlockableScreen, screen);
}

int RatingProgressionConfig::GetRequiredRatingForLevel(Data::LevelId levelId) const {
    // The floor for levels outside the matchmaker: a twin at 1500 gives 2000, a twin at 2600 gives
    // 2600.
    constexpr int leastForSpecialLevels = 2000;
    const auto ratingOf = [&](Data::LevelId id) {
        return RatingOf(rewardsLine, RatingRewardType::UnlockLevel, &RatingReward::levelId, id);
    };
    const LevelData* level = LevelIdExtensions::GetData(levelId);
    // An id without data is looked up directly as well, since there is no scene to compare.
    if (!level || level->enabledInMatchmaker)
        return ratingOf(levelId);
    // The first matchmade level with the same scene decides. If no reward unlocks that one, its 0
    // is still raised to the floor.
    for (const LevelData* other : LevelsDataCollection::Instance().GetItems())
        if (other->enabledInMatchmaker && other->sceneName == level->sceneName)
            return std::max(leastForSpecialLevels, ratingOf(other->LevelId()));
    // Without such a twin the floor does not apply.
    return 0;
}

const RatingProgressionConfig::RewardLocalization*
RatingProgressionConfig::FindLocalization(RatingRewardType type) const {
    const auto found = std::ranges::find(rewardLocalizations, type, &RewardLocalization::type);
    return found == rewardLocalizations.end() ? nullptr : &*found;
}

std::string RatingProgressionConfig::GetRewardLocalizationKey(RatingRewardType type) const {
    return KeyOf(rewardLocalizations, &RewardLocalization::type, type);
}

std::string RatingProgressionConfig::GetRewardLocalizationKey(const Item& item) const {
    // Two steps: the record for item lists, then the item's own type within it. A type without a
    // text gives an empty string, not the record's general key.
    const RewardLocalization* texts = FindLocalization(RatingRewardType::ItemsList);
    return texts ? KeyOf(texts->itemLocalizationKey, &RewardLocalization::ItemListLocalization::rewardType, item.type)
                 : std::string();
}

std::string RatingProgressionConfig::GetRewardLocalizationKey(RatingReward::UnlockableScreen screen) const {
    const RewardLocalization* texts = FindLocalization(RatingRewardType::UnlockScreen);
    return texts ? KeyOf(texts->screenLocalizationKey, &RewardLocalization::ScreenLocalization::screen, screen)
                 : std::string();
}

const RatingProgressionConfig::TopPlayersRange* RatingProgressionConfig::GetTopPlayersRange(int positionInTop) const {
    // Guards the call of front() below, which is undefined for an empty vector.
    if (topPlayersSet.empty())
        return nullptr;
    // With ranges up to 1, 3 and 10, place 2 falls in the second, and place 11 is in none and gets
    // the first.
    const auto found =
        std::ranges::find_if(topPlayersSet, [&](const TopPlayersRange& r) { return r.maxPlace >= positionInTop; });
    return found == topPlayersSet.end() ? &topPlayersSet.front() : &*found;
}

namespace {

// GetRewardDataByRating searches by halves and would go astray in an unsorted line. Equal ratings
// pass; it then reports the last of them.
const Data::ContentCheck orderCheck(+[](const RatingProgressionConfig& config, std::string& message) {
    message = "rewards stand by ascending rating";
    return std::ranges::is_sorted(config.rewardsLine, {}, &RatingReward::requiredRating);
});
// The first range that reaches a place wins, so a wide range put too early would hide the narrower
// ones after it.
const Data::ContentCheck placesCheck(+[](const RatingProgressionConfig& config, std::string& message) {
    message = "the best players stand by ascending place";
    return std::ranges::is_sorted(config.topPlayersSet, {}, &RatingProgressionConfig::TopPlayersRange::maxPlace);
});

} // namespace

} // namespace Game
