/*
 * Picks the teasers that suit the player by level, clan, language, schedule and the features he
 * has used already. FollowUse listens to the group, the friends and the clan and marks a feature
 * in PlayerPrefs once it is in use. IsTeaserFeatureUsed reads that mark back, and IsAvailable asks
 * it before anything else.
 */
#include "progression/teasers/TeasersConfig.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Needed.h"
#include "progression/PlayerProgressionConfig.h"
#include "progression/teasers/FeatureTeaserData.h"
#include "social/Friends.h"
#include "social/Group.h"
#include "social/clan/Clan.h"

#include <algorithm>

namespace Game {

REFLECT(TeasersConfig::LevelRequiredCaption, Engine::NoBase, FIELD(level), FIELD(caption))
REFLECT(TeasersConfig::TeaserData, Engine::NoBase, FIELD(key), FIELD(weight), FIELD(levelFrom),
        FIELD(levelTo, Engine::Needed), FIELD(hasClanRestriction), FIELD(inClan), FIELD(caption), FIELD(bottomCaption),
        FIELD(useLevelRequirementOnBottomCaption), FIELD(levelRequiredBottomCaption), FIELD(useFeatureTeaserData),
        FIELD(featureTeaserDataId), FIELD(ignoredFilters), FIELD(popup), FIELD(image), FIELD(recommendationDescription),
        FIELD(_screenToGo), FIELD(showCondition), FIELD(hasLanguageRestriction), FIELD(languageRestrictions),
        FIELD(relatedFeature), FIELD(untillFeatureUsedLevel))
REFLECT(TeasersConfig, Engine::ConfigAsset, FIELD(teaserShowTime), FIELD(data), FIELD(prefsKeyPrefix, Engine::NoPatch))

namespace {

int PlayerLevel() {
    return PlayerProgressionConfig::Instance().GetLevel(Account::Instance().Experience());
}

} // namespace

std::string TeasersConfig::GetFeaturePrefsKey(Feature feature) const {
    // The enum's number goes into the key, so renumbering a feature would mix up what devices
    // remember. With the default prefix Clan gives TeaserFeatureUsed4.
    return prefsKeyPrefix + std::to_string(static_cast<int>(feature));
}

bool TeasersConfig::IsTeaserFeatureUsed(const TeaserData& teaser) const {
    // The level must be passed, not just reached: with untillFeatureUsedLevel 5, the mark has no
    // effect at level 5 and takes effect at level 6.
    return teaser.relatedFeature != Feature::None && PlayerLevel() > teaser.untillFeatureUsedLevel &&
           PlayerPrefs::GetInt(GetFeaturePrefsKey(teaser.relatedFeature)) == 1;
}

void TeasersConfig::SetTeaserFeatureUsed(Feature feature) const {
    // Skips the write when the mark is there, as the listeners in FollowUse call this on every
    // change.
    if (feature != Feature::None && PlayerPrefs::GetInt(GetFeaturePrefsKey(feature)) != 1)
        PlayerPrefs::SetInt(GetFeaturePrefsKey(feature), 1);
}

// Adds its listeners anew on every call, so one call is enough.
void TeasersConfig::FollowUse() {
    // Sets the mark but doesn't take it back: leaving a clan later changes nothing.
    const auto markIf = [](bool isUsed, Feature feature) {
        if (isUsed)
            Instance().SetTeaserFeatureUsed(feature);
    };
    Group::Instance().onChanged.Add([markIf](const std::optional<Meta::GroupInfo>& group) {
        // A group of one is no squad yet.
        markIf(GroupInfoExtensions::GroupSize(group) > 1, Feature::Squad);
    });
    Friends::Instance().onChanged.Add([markIf](const Friends::Players& friends, const Friends::Players&) {
        markIf(friends && !friends->empty(), Feature::Friends);
    });
    Clan::Instance().onChanged.Add([markIf] { markIf(!Clan::Instance().IsEmpty(), Feature::Clan); });
}

bool TeasersConfig::IsAvailable(const TeaserData& teaser) const {
    if (IsTeaserFeatureUsed(teaser))
        return false;
    if (teaser.useFeatureTeaserData) {
        const AbstractFeatureTeaserData* record = FeatureTeaserIdExtensions::GetData(teaser.featureTeaserDataId);
        if (!record || !record->IsActive(teaser.ignoredFilters))
            return false;
    } else if (teaser.showCondition != ShowCondition::None || teaser.key != TeaserKey::None) {
        // Without a record, a teaser with a key or a show condition ends here, since nothing below
        // tests either. With a record the two aren't looked at.
        return false;
    }
    const int level = PlayerLevel();
    // Both ends count: 3 to 5 admits levels 3, 4 and 5. A language restriction with an empty list
    // admits nobody.
    return level >= teaser.levelFrom && level <= teaser.levelTo &&
           (!teaser.hasClanRestriction || teaser.inClan == !Clan::Instance().IsEmpty()) &&
           (!teaser.hasLanguageRestriction ||
            std::ranges::count(teaser.languageRestrictions, TextsManager::CurrentLanguage()) > 0);
}

std::vector<const TeasersConfig::TeaserData*> TeasersConfig::GetAvailableTeasers() const {
    // The pointers lead into data, so they hold only as long as that list isn't changed.
    std::vector<const TeaserData*> teasers;
    for (const TeaserData& teaser : data)
        if (IsAvailable(teaser))
            teasers.push_back(&teaser);
    return teasers;
}

int TeasersConfig::GetTeaserIndex(const TeaserData& teaser) const {
    // Compares addresses, not contents, so a copy of a teaser gives -1.
    for (std::size_t i = 0; i < data.size(); ++i)
        if (&data[i] == &teaser)
            return static_cast<int>(i);
    return -1;
}

} // namespace Game
