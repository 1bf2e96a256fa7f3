/*
 * Builds the event for a finished dance match from two sources: the match's patch rewards, added
 * up by counter, and the account's emotions, counted by rarity. It only reads both and returns the
 * event for the caller to send.
 */
#include "analytics/GameEventHelper.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "meta/messages/Rewards.h"

namespace Utils::Analitycs {

using namespace Game;

AnalyticsEvent GameEventHelper::CreateDanceMatchFinished(const std::vector<Meta::PatchReward>& patchRewards) {
    // Adds up amounts, not entries: two rewards of 2 and 3 for the same counter give 5. Patches
    // without data are skipped.
    const auto countPatches = [&](PatchCounterId counter) {
        int count = 0;
        for (const Meta::PatchReward& reward : patchRewards)
            if (const PatchData* patch = PatchesDataCollection::Instance().GetItem(reward.patchId);
                patch && patch->counterId == counter)
                count += reward.amount;
        return count;
    };
    // Looks at the whole account, not at this match. Each unlocked taunt counts once, and emotions
    // without data are skipped.
    const auto countTaunts = [](Meta::ItemRarity rarity) {
        int count = 0;
        for (const auto& emotion : Account::Instance().Emotions())
            if (const HeroEmotionData* data = HeroEmotionIdExtensions::GetData(emotion.id);
                data && emotion.isUnlocked && data->IsTaunt() && data->Rarity() == rarity)
                ++count;
        return count;
    };
    AnalyticsEvent event = AnalyticsEvent::Create("DanceMatchFinished");
    event.AddParams({{"uncommonPatches", countPatches(PatchCounterId::DancerUncommon)},
                     {"rarePatches", countPatches(PatchCounterId::DancerRare)},
                     {"epicPatches", countPatches(PatchCounterId::DancerEpic)},
                     {"uncommonTaunts", countTaunts(Meta::ItemRarity::Uncommon)},
                     {"rareTaunts", countTaunts(Meta::ItemRarity::Rare)},
                     {"epicTaunts", countTaunts(Meta::ItemRarity::Epic)}});
    return event;
}

} // namespace Utils::Analitycs
