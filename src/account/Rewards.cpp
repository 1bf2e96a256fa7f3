/*
 * Chooses which of two loot lists a reward stands for, validates rewards as configured, and turns
 * them into JSON for the server. The choice rests on ItemsList::IsUseless, so it can change with
 * what the player owns until Settle fixes it. Exports bypass that choice and write the configured
 * list ids. Derived rewards build their JSON on ExportTyped, which nests the pair of lists beside
 * a type name. The constants at the end hand the validation functions to Data::ContentCheck.
 */
#include "account/Rewards.h"

#include "config/model/ContentCheck.h"
#include "content/look/AbstractVisualDataModifier.h"
#include "engine/base/Random.h"
#include "progression/passes/PassConfigs.h"
#include "shop/ItemsList.h"
#include "shop/VipRewardsData.h"

#include <algorithm>

namespace Game {

// Reward's _wasAlternative is absent from these lists, since it comes from Settle at run time and
// not from configuration.
REFLECT(Reward::RewardDescription, Engine::NoBase, FIELD(rewardListId), FIELD(templateId), FIELD(visualDataModifier))
REFLECT(Reward, Engine::NoBase, FIELD(_oldRewardListId), FIELD(_oldTemplateId), FIELD(_oldVisualDataModifier),
        FIELD(_baseReward), FIELD(_alternativeReward), FIELD(_hideAlternativeRewardOnClient),
        FIELD(useRewardListToCalculateViewSize), FIELD(viewSizeMul), FIELD(useCustomDescription),
        FIELD(customDescriptionKey), FIELD(customAlternativeDescriptionKey), FIELD(overrideKitOpeningVisual),
        FIELD(isCollectibleWeaponReward), FIELD(isHeroSkinReward), FIELD(kitOpeningVisual))
REFLECT(FixedReward, Reward, FIELD(backColor))
REFLECT(MilestoneReward, Reward, FIELD(threshold))
REFLECT(TopPlaceReward, Reward, FIELD(maxPosition), FIELD(backColor))
REFLECT(RewardWithDescription, Reward, FIELD(nameLocalizationKey), FIELD(alternativeNameLocalizationKey),
        FIELD(cardDescriptionParams), FIELD(alternativeCardDescriptionParams))
REFLECT(GachaReward, RewardWithDescription, FIELD(id), FIELD(weight))
REFLECT(PassReward, RewardWithDescription, FIELD(specialReward), FIELD(eventPointsBonusString))
REFLECT(RewardSquareReward, RewardWithDescription, FIELD(_id), FIELD(_priority, Engine::NoPatch))
REFLECT(MarathonReward, Engine::NoBase, FIELD(_reward), FIELD(_hasAlternativeReward), FIELD(_alternativeReward))
REFLECT(EventCurrencyRewards::EventCurrencyQuestReward, Engine::NoBase, FIELD(questId), FIELD(value))
REFLECT(EventCurrencyRewards, Engine::NoBase, FIELD(_adsKitRewardValue), FIELD(_rewards), FIELD(_questRewards))

bool Reward::IsAlternative() const {
    // A settled answer must win over the live test below: claiming can itself leave the base list
    // useless, and a claimed base reward would then show as the alternative.
    if (_wasAlternative)
        return *_wasAlternative;
    // The hiding flag affects only this choice; ExportData still writes the alternative's id.
    return !_hideAlternativeRewardOnClient && _alternativeReward.IsValid() &&
           ItemsList::IsUseless(_baseReward.rewardListId);
}

// Gives a reference into either this reward or the battle pass configuration, so it must not
// outlive its source.
const UI::KitOpeningVisual& Reward::KitOpeningVisual() const {
    return overrideKitOpeningVisual ? kitOpeningVisual : BattlePassConfig::Instance().kitOpeningVisual;
}

Engine::Json Reward::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("item_list_id", _baseReward.rewardListId.Value());
    json.Set("alternative_item_list_id", _alternativeReward.rewardListId.Value());
    return json;
}

Engine::Json Reward::ExportTyped(std::string_view type) const {
    Engine::Json json = Engine::Json::Object();
    json.Set("type", std::string(type));
    // The qualified name turns off virtual dispatch. A plain ExportData() would call the derived
    // override, which calls ExportTyped again, without end.
    json.Set("item_list_pair", Reward::ExportData());
    return json;
}

bool Reward::ValidateReward(const RewardDescription& reward, std::string& message) {
    // List and template must be both set or both none: a list without a template fails. The visual
    // modifier is not looked at.
    if (reward.IsValid() || (!reward.rewardListId.IsValidValue() && !reward.templateId.IsValidValue()))
        return true;
    message = "Reward must be complitely configured or have NONE values everywhere";
    return false;
}

bool Reward::Validate(std::string& message) const {
    if (overrideKitOpeningVisual && !kitOpeningVisual.IsValid()) {
        message = "the kit opening of a reward needs a kit and an effect";
        return false;
    }
    // The first failure ends the check, so the message speaks of the base reward when both are
    // half configured.
    return ValidateReward(_baseReward, message) && ValidateReward(_alternativeReward, message);
}

void Reward::AfterFieldsRead() {
    // The older fields are overwritten with the base reward, whatever was read into them, so the
    // two forms cannot differ after loading.
    _oldRewardListId = _baseReward.rewardListId;
    _oldTemplateId = _baseReward.templateId;
    _oldVisualDataModifier = _baseReward.visualDataModifier;
}

Engine::Json MilestoneReward::ExportData() const {
    Engine::Json json = ExportTyped("milestone_reward");
    json.Set("threshold", threshold);
    return json;
}

Engine::Json TopPlaceReward::ExportData() const {
    Engine::Json json = ExportTyped("top_place_reward");
    json.Set("max_position", maxPosition);
    return json;
}

// A flat form with the base list alone, under other keys than ExportData uses; the alternative is
// left out.
Engine::Json TopPlaceReward::OldExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("position", maxPosition);
    json.Set("reward_list_id", TmpExportBaseRewardListId().Value());
    return json;
}

void RewardWithDescription::SetTextParamsPreset(UI::TextParamsPreset* preset) {
    // A preset that is already there stays, so a second call with another preset changes nothing.
    for (UI::TextParams* params : {&cardDescriptionParams, &alternativeCardDescriptionParams})
        if (!params->paramsPreset)
            params->paramsPreset = preset;
}

void GachaReward::RegenerateId() {
    // The constructor calls this too, so a new draw has an id before any is read; the reflected
    // field can then replace it.
    id = Engine::Random::Looks().Range(1, 65535);
}

Engine::Json GachaReward::ExportData() const {
    Engine::Json json = ExportTyped("gacha_reward");
    json.Set("id", id);
    json.Set("weight", weight);
    return json;
}

Engine::Json RewardSquareReward::ExportData() const {
    Engine::Json json = ExportTyped("square_reward");
    json.Set("id", _id);
    json.Set("priority", _priority);
    return json;
}

// Two choices are nested here. RewardListId() already falls back to the pass reward's own
// alternative, so if list A is useless but its alternative B is not, _reward is still returned.
// Only when B is useless as well can the marathon's alternative take over.
const PassReward& MarathonReward::Reward() const {
    return _hasAlternativeReward && _alternativeReward.RewardListId().IsValidValue() &&
                   ItemsList::IsUseless(_reward.RewardListId())
               ? _alternativeReward
               : _reward;
}

Engine::Json MarathonReward::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("reward_list_id", _reward.TmpExportBaseRewardListId().Value());
    json.Set("alternative_reward_list_id", _alternativeReward.TmpExportBaseRewardListId().Value());
    return json;
}

std::optional<std::string> EventCurrencyRewards::GetRewardValueForQuest(QuestId id) const {
    const auto found = std::ranges::find(_questRewards, id, &EventCurrencyQuestReward::questId);
    // Quest 0 is the default of an unfilled entry, so it never matches, even if such an entry
    // exists. The end test comes before found is read. A listed value of 0 still gives "0", unlike
    // the ads kit below.
    return id == 0 || found == _questRewards.end() ? std::nullopt : std::optional(std::to_string(found->value));
}

std::optional<std::string> EventCurrencyRewards::GetRewardValueForAdsKit() const {
    // Zero and negative values count as nothing; 1 gives "1".
    return _adsKitRewardValue < 1 ? std::nullopt : std::optional(std::to_string(_adsKitRewardValue));
}

Engine::Json EventCurrencyRewards::ExportQuestRewards() const {
    Engine::Json rewards = Engine::Json::Array();
    for (const EventCurrencyQuestReward& reward : _questRewards) {
        // Add returns the element inside the array, so it is filled in place and needs no second
        // step to store it.
        Engine::Json& json = rewards.Add(Engine::Json::Object());
        json.Set("quest_id", reward.questId);
        json.Set("value", reward.value);
    }
    return rewards;
}

namespace {

// The plus turns the lambda into a plain function pointer, whose signature names the type to
// check.
const Data::ContentCheck rewardCheck(+[](const Reward& reward, std::string& message) {
    return reward.Validate(message);
});

// Where one is promised, there is one.
template <class Promised>
bool GivesSomething(const Promised& reward, std::string& message) {
    // The message is set before the test, even on success, so callers must go by the returned
    // value. The base list is tested because it does not depend on the player.
    message = "the reward gives nothing";
    return reward.TmpExportBaseRewardListId().IsValidValue();
}
const Data::ContentCheck milestones(&GivesSomething<MilestoneReward>);
const Data::ContentCheck places(&GivesSomething<TopPlaceReward>);
const Data::ContentCheck draws(&GivesSomething<GachaReward>);
// A marathon day is not itself a Reward, so the pass reward it currently stands for is taken out
// first.
const Data::ContentCheck marathonDays(+[](const MarathonReward& day, std::string& message) {
    return GivesSomething(day.Reward(), message);
});

} // namespace

} // namespace Game
