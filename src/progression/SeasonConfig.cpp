/*
 * Keeps the current rating season and moves it along a plan that repeats. AfterFieldsRead has to
 * run once the fields are read, because it saves the rewards to which the plan returns. Turn then
 * steps season by season by the server's clock, changing the end, the number and the rewards
 * together, while _begun counts the steps from the season that was read. Whether the ending banner
 * was shown is kept in PlayerPrefs under a key with the season's number.
 */
#include "progression/SeasonConfig.h"

#include "account/PlayerPrefs.h"
#include "config/model/ContentCheck.h"
#include "content/heroes/HeroData.h"
#include "engine/base/Format.h"
#include "engine/reflect/Reflect.h"
#include "meta/ServerTime.h"
#include "progression/schedule/Schedule.h"

#include <algorithm>
#include <chrono>

namespace Game {

REFLECT(SeasonConfig::SeasonReward, Engine::NoBase, FIELD(requiredRating), FIELD(rewardType), FIELD(avatarId),
        FIELD(emotionId), FIELD(operatorSkinId), FIELD(weaponSkinId), FIELD(hatId))
REFLECT(SeasonConfig::PlannedSeason, Engine::NoBase, FIELD(endOfSeasonRewards))
REFLECT(SeasonConfig, Engine::ConfigAsset, FIELD(seasonEndDate), FIELD(currentSeasonNumber), FIELD(endOfSeasonRewards),
        FIELD(openingScreenVisualData), FIELD(_laterSeasons, Engine::NoPatch), FIELD(_monthsOfSeason, Engine::NoPatch))

namespace {

// The type is a set of bits, so one reward may give several things, and each of the five known
// bits asks for its own valid id: a type of 3 needs both an avatar and an emotion.
const Data::ContentCheck seasonRewardCheck(+[](const SeasonConfig::SeasonReward& reward, std::string& message) {
    message = "a reward of the season must say what it gives";
    return reward.rewardType != 0 && (!reward.IsAvatar() || reward.avatarId.IsValidValue()) &&
           (!reward.IsOperatorEmotion() || reward.emotionId.IsValidValue()) &&
           (!reward.IsOperatorSkin() || reward.operatorSkinId.IsValidValue()) &&
           (!reward.IsWeaponSkin() || reward.weaponSkinId.IsValidValue()) &&
           (!reward.IsHat() || reward.hatId.IsValidValue());
});
// GetRewardsCount stops at the first higher rating, so it would miscount an unsorted list. Planned
// seasons are checked too, because Begin makes their rewards current.
template <class Season>
bool AreRewardsInOrder(const Season& season, std::string& message) {
    message = "rewards stand by ascending rating";
    return std::ranges::is_sorted(season.endOfSeasonRewards, {}, &SeasonConfig::SeasonReward::requiredRating);
}
const Data::ContentCheck seasonOrderCheck(&AreRewardsInOrder<SeasonConfig>);
const Data::ContentCheck laterOrderCheck(&AreRewardsInOrder<SeasonConfig::PlannedSeason>);

} // namespace

Data::HeroId SeasonConfig::SeasonReward::OperatorId() const {
    const HeroData* hero = HeroesDataCollection::Instance().GetItem(operatorSkinId);
    return hero ? hero->HeroId() : Data::HeroId();
}

void SeasonConfig::AfterFieldsRead() {
    // The season just read becomes the new start of the plan.
    _begun = 0;
    _firstRewards = endOfSeasonRewards;
}

bool SeasonConfig::Turn() {
    const int before = currentSeasonNumber;
    // Without a plan the season stays as it was read, even when it is over. Each step must move
    // the end forward, so _monthsOfSeason has to be above zero for this loop to finish.
    while (!_laterSeasons.empty() && !IsSeasonActive())
        Begin(1);
    // The clock may have been wrong.
    while (_begun > 0 && Meta::ServerTime::UtcNowTimestamp() < EndOf(-1))
        Begin(-1);
    return currentSeasonNumber != before;
}

std::int32_t SeasonConfig::EndOf(int seasonsLater) const {
    using namespace std::chrono;
    const sys_seconds end{seconds(seasonEndDate)};
    const sys_days day = floor<days>(end);
    // Steps by calendar months, which differ in length, and keeps the time of day: an end on 10
    // March at noon goes to 10 June at noon for three months. Days up to the 28th exist in each
    // month, so they come back exactly when stepping backwards.
    const sys_days thatDay = year_month_day(day) + months(seasonsLater * _monthsOfSeason);
    return seasonEndDate + static_cast<std::int32_t>(duration_cast<seconds>(thatDay - day).count());
}

void SeasonConfig::Begin(int seasonsLater) {
    seasonEndDate = EndOf(seasonsLater);
    currentSeasonNumber += seasonsLater;
    _begun += seasonsLater;
    // Comes last, since RewardsOf reads both the number and _begun, which must have moved
    // together.
    endOfSeasonRewards = RewardsOf(currentSeasonNumber);
}

const std::vector<SeasonConfig::SeasonReward>& SeasonConfig::RewardsOf(int number) const {
    const int count = static_cast<int>(_laterSeasons.size()) + 1;
    // Counts from the season that was read, around a cycle of that one and the planned ones. With
    // two planned and season 5 read, 8 gives 0, the first rewards, and 4 gives -1, which becomes
    // 2, the last planned. Adding count is needed because % keeps the minus sign.
    const int later = ((number - currentSeasonNumber + _begun) % count + count) % count;
    return later == 0 ? _firstRewards : _laterSeasons[static_cast<std::size_t>(later) - 1].endOfSeasonRewards;
}

bool SeasonConfig::IsSeasonActive() const {
    return Meta::ServerTime::UtcNowTimestamp() < seasonEndDate;
}

bool SeasonConfig::HasEnd() const {
    return seasonEndDate != Schedule::Never;
}

int SeasonConfig::GetRewardsCount(int rating) const {
    // A reward at exactly the rating is secured: with 100, 200 and 300, a rating of 200 counts 2.
    const auto above = std::find_if(endOfSeasonRewards.begin(), endOfSeasonRewards.end(),
                                    [rating](const SeasonReward& reward) { return reward.requiredRating > rating; });
    return static_cast<int>(above - endOfSeasonRewards.begin());
}

std::string SeasonConfig::WAS_SEASON_ENDING_BANNER_SHOWN() const {
    return Engine::Format("WasSeason{0}EndingBannerShown", currentSeasonNumber);
}

bool SeasonConfig::WasSeasonEndingBannerShown() const {
    // Only the key's presence counts, not the value stored. The next season has another key and so
    // starts unshown.
    return PlayerPrefs::HasKey(WAS_SEASON_ENDING_BANNER_SHOWN());
}

void SeasonConfig::MarkSeasonEndingBannerAsShown() const {
    PlayerPrefs::SetInt(WAS_SEASON_ENDING_BANNER_SHOWN(), 1);
}

} // namespace Game
