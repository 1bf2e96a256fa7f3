/*
 * Describes the sales that a clan can run: their milestones, the kits on offer and the bonus that
 * each kit has for a milestone. The fields are listed for reflection and tested by two content
 * checks, and the methods only read them. Questions about the present, such as how many sales are
 * left or which milestone is reached, combine these fixed limits with the counts in
 * ActiveClanSaleState. Milestones and bonuses are matched by id, and lookups give null when
 * nothing fits.
 */
#include "social/clan/ClanSaleData.h"

#include "config/ids/IdSource.h"
#include "config/model/ContentCheck.h"
#include "core/text/TextsManager.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "engine/reflect/Reflect.h"
#include "guide/PopupViewData.h"
#include "social/clan/ActiveClanSale.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"

#include <algorithm>

DATA_ID_SOURCE(ClanSaleId, ClanSaleDataCollection)

namespace Game {

REFLECT(ClanSaleData::Milestone, Engine::NoBase, FIELD(id), FIELD(name), FIELD(threshold))
REFLECT(ClanSaleData::MilestoneSettings, Engine::NoBase, FIELD(id), FIELD(bonusString), FIELD(fullDescription),
        FIELD(reward))
REFLECT(ClanSaleData::Sale, Engine::NoBase, FIELD(clanSaleKitId), FIELD(milestoneSettings), FIELD(defaultBonusString),
        FIELD(defaultMilestoneFullDescription))
REFLECT(ClanSaleData, Data::AbstractData, FIELD(_maxSalesCount), FIELD(_maxSaleParticipationCount), FIELD(_duration),
        FIELD(_milestones, Engine::Needed), FIELD(_defaultMilestoneName), FIELD(_sales, Engine::Needed),
        FIELD(_giftReward), FIELD(_giftRewardDescriptionParams), FIELD(_titleKey), FIELD(_clanTagColor),
        FIELD(_saleColor), FIELD(_saleImageReference), FIELD(_popupBackgroundReference),
        FIELD(_saleViewActiveBackgroundReference), FIELD(_saleViewInActiveBackgroundReference),
        FIELD(_saleDescriptionKey), FIELD(_milestoneDescriptionKey), FIELD(_saleSelectionDescriptionKey),
        FIELD(_popupMessageTemplate, Engine::Needed), FIELD(_paragraphs),
        FIELD(_shopPreviewClanSaleKit, Engine::Needed), FIELD(_shopCardDescriptionKey),
        FIELD(_shopPreviewSaleIndicatorSettings), FIELD(_requestNotificationThreshold, Engine::NoPatch),
        FIELD(saleCreatedPushId, Engine::NoPatch), FIELD(milestoneCompletedPushId, Engine::NoPatch),
        FIELD(participantMilestoneCompletedPushId, Engine::NoPatch))
REFLECT(ClanSaleDataCollection, Data::AbstractDataCollection)

namespace {

// The message is set before the test and matters only when the check returns false. The plus turns
// the lambda into a plain function pointer.
const Data::ContentCheck saleMilestoneCheck(+[](const ClanSaleData::MilestoneSettings& settings, std::string& message) {
    message = "the bonus of a clan's sale gives nothing";
    return settings.reward.TmpExportBaseRewardListId().IsValidValue();
});
// Rewrites the message before each test, so that on false it names the one that failed: if kit 12
// exists but lacks a bonus, it reads "kit 12 needs a bonus for each milestone". A sale without
// kits goes straight to the test of its duration.
const Data::ContentCheck saleCheck(+[](const ClanSaleData& sale, std::string& message) {
    for (const ClanSaleData::Sale& offered : sale.Sales()) {
        const int kit = offered.clanSaleKitId.Value();
        message = Engine::Format("kit {0} isn't one of a clan's sale", kit);
        if (!ProductPlacementCollection::Instance().GetItem<ClanSaleKit>(kit))
            return false;
        message = Engine::Format("kit {0} needs a bonus for each milestone", kit);
        if (!std::ranges::all_of(sale.Milestones(), [&offered](const ClanSaleData::Milestone& milestone) {
                return offered.GetMilestoneSettings(milestone.id);
            }))
            return false;
    }
    message = "a clan's sale must last";
    return sale.Duration() > 0;
});

} // namespace

// The first entry with the id wins. The pointer leads into milestoneSettings and is good only
// while that list stays unchanged.
const ClanSaleData::MilestoneSettings* ClanSaleData::Sale::GetMilestoneSettings(int milestoneId) const {
    const auto found = std::ranges::find(milestoneSettings, milestoneId, &MilestoneSettings::id);
    return found == milestoneSettings.end() ? nullptr : &*found;
}

// Uses the tag of the player's own clan at the time of the call, so the title isn't fixed by the
// configuration alone.
std::string ClanSaleData::FullTitle() const {
    return ClansConfig::FormatClanTag(Clan::Instance().ClanInfo().tag, _clanTagColor) + " " +
           TextsManager::GetText(_titleKey);
}

std::string ClanSaleData::LocalizedFullDescription() const {
    return TextsManager::GetText(_saleDescriptionKey) + "\n" + TextsManager::GetText(_milestoneDescriptionKey);
}

// The highest threshold, wherever it stands in the list: 10, 30 and 20 give 30. Without milestones
// the result is 0.
int ClanSaleData::MaxParticipantsCount() const {
    int most = 0;
    for (const Milestone& milestone : _milestones)
        most = std::max(most, milestone.threshold);
    return most;
}

bool ClanSaleData::IsActive() const {
    const ActiveClanSaleState& sale = ActiveClanSaleState::Instance();
    // An entry with id 0 is never active, whatever the state of the running sale.
    return id != 0 && sale.ActiveSaleId() == ClanSaleId() && sale.IsActive();
}

int ClanSaleData::SalesLeft() const {
    // Never negative: with a maximum of 5 and 7 finished sales the result is 0, not -2.
    return std::max(0, _maxSalesCount - ActiveClanSaleState::Instance().FinishedSalesCount());
}

bool ClanSaleData::CanPurchase() const {
    // With a maximum of 2, one participation still allows a purchase and two don't. Whether the
    // sale is running isn't asked here; that is for IsActive.
    return _maxSaleParticipationCount > ActiveClanSaleState::Instance().ParticipationCount();
}

const ClanSaleData::Sale* ClanSaleData::GetSale(Data::PPID kitId) const {
    const auto found = std::ranges::find(_sales, kitId, &Sale::clanSaleKitId);
    return found == _sales.end() ? nullptr : &*found;
}

// Finds the highest threshold reached and the lowest one still ahead in a single pass, so the
// milestones needn't be sorted. With thresholds 5, 10 and 20, 10 participants give 10 as reached
// and 20 as next. Below 5 nothing is reached, and from 20 on there is no next. Of equal thresholds
// the first listed is kept.
ClanSaleData::Reach<ClanSaleData::Milestone> ClanSaleData::GetMilestones(int participants) const {
    Reach<Milestone> reach;
    for (const Milestone& milestone : _milestones) {
        if (milestone.threshold > participants) {
            if (!reach.next || milestone.threshold < reach.next->threshold)
                reach.next = &milestone;
        } else if (!reach.reached || milestone.threshold > reach.reached->threshold) {
            reach.reached = &milestone;
        }
    }
    return reach;
}

// Translates the milestones reached and next, by the present number of participants, into this
// kit's bonuses. A kit that isn't in the sale gives an empty result.
ClanSaleData::Reach<ClanSaleData::MilestoneSettings> ClanSaleData::GetMilestoneSettings(Data::PPID kitId) const {
    const Sale* sale = GetSale(kitId);
    if (!sale)
        return {};
    const Reach<Milestone> reach = GetMilestones(ActiveClanSaleState::Instance().ParticipantsCount());
    // Null stays null, so a missing milestone, before the first or after the last, becomes a
    // missing bonus.
    const auto settings = [sale](const Milestone* milestone) {
        return milestone ? sale->GetMilestoneSettings(milestone->id) : nullptr;
    };
    return {settings(reach.reached), settings(reach.next)};
}

} // namespace Game
