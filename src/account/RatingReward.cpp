#include "account/RatingReward.h"

#include "config/model/ContentCheck.h"
#include "progression/RatingProgressionConfig.h"
#include "shop/ItemsList.h"

namespace Game {

REFLECT(RatingReward, Engine::NoBase, FIELD(requiredRating), FIELD(rewardType), FIELD(kitItemListId),
        FIELD(weaponGrade), FIELD(abilityId), FIELD(levelId), FIELD(unlockableScreen), FIELD(kitTemplateId),
        FIELD(hasCustomData), FIELD(customCaptionLocalization), FIELD(kitOpeningVisual),
        FIELD(isRecommendation, Engine::NoPatch))

Data::KitItemsListId RatingReward::GetKitItemsListId() const {
    return kitItemListId.IsValidValue() ? kitItemListId : RatingProgressionConfig::Instance().dummyItemsListId;
}

bool RatingReward::IsUseless() const {
    return IsItemsListType() && Game::ItemsList::IsUseless(GetKitItemsListId());
}

Engine::Json RatingReward::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("rating", requiredRating);
    json.Set("items_list_id", IsItemsListType() ? GetKitItemsListId().Value() : 0);
    return json;
}

namespace {

const Data::ContentCheck ratingRewardCheck(+[](const RatingReward& reward, std::string& message) {
    message = "a kit opening of its own needs a kit and an effect";
    return !reward.HasCustomData() || reward.kitOpeningVisual.IsValid();
});
const Data::ContentCheck ratingStopCheck(+[](const RatingReward& reward, std::string& message) {
    message = "this stop gives nothing";
    return reward.rewardType != RatingRewardType::ItemsList || reward.GetKitItemsListId().IsValidValue();
});

} // namespace

} // namespace Game
