/*
 * Shows the player's progress through a reward pass as a header, a list of levels and a preview of
 * a coming one, and offers the closed rows in a popup. RewardPassEventScreenView hands the info of
 * the current pass to RewardPassView, whose FullUpdate turns it into the _levels that the list
 * shows. Each frame then moves the timer, the label animation and the list, and picks the preview
 * from what is in sight. A claim goes from the callback of a reward through the static Claim to
 * the server.
 */
#include "ui/passes/RewardPassView.h"

#include "account/PassClaims.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "content/look/RewardPassUISettings.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "meta/ServerTime.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "shop/PurchaseHelper.h"
#include "shop/RewardOperation.h"
#include "shop/products/GachaKitData.h"
#include "ui/framework/UIManager.h"
#include "ui/shop/CurrencyBonus.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RewardLook.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/controls/FillBars.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"
#include "ui/widgets/text/FormattedTimer.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(AbstractRewardPassAdviceLabelLogic, Engine::ConfigAsset, FIELD(_localizationKey))
REFLECT(AllRewardsClaimedRewardPassAdviceLabelLogic, AbstractRewardPassAdviceLabelLogic)
REFLECT(NotAllRewardsClaimedRewardPassAdviceLabelLogic, AbstractRewardPassAdviceLabelLogic)
REFLECT(AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic, AbstractRewardPassAdviceLabelLogic, FIELD(_frameId))
REFLECT(NotAllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic, AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic)
REFLECT(RewardPassAdviceLabelSubview, Engine::Component, FIELD(_label), FIELD(_logicPreset))
REFLECT(RewardPassView, AbstractScreenView, FIELD(_nameLabel), FIELD(_levelLabel), FIELD(_nextLevelLabel), FIELD(_bar),
        FIELD(_progressLabel), FIELD(_timer), FIELD(_rowSign), FIELD(_adviceSubviews), FIELD(_rowButton),
        FIELD(_secondRow), FIELD(_scrollContent), FIELD(_targetView), FIELD(_labelAnimationPreset))
REFLECT(RewardPassEventScreenView, AbstractEventScreenView, FIELD(_rewardPassView))
REFLECT(RewardPassUpgradeMessageOfferView, Engine::Component, FIELD(_titleLabel), FIELD(_descriptionLabel),
        FIELD(_buyButton), FIELD(_priceLabel), FIELD(_claimedGroup), FIELD(_rewardPassVipBonusView))
REFLECT(RewardPassUpgradeMessage, SimplePopupMessage, FIELD(_offerViewTemplate), FIELD(_offerViewsRoot))

namespace {

// A row may have nothing at a level; the data then comes back as constructed, without the claim
// callback. Otherwise it points into the pass configuration, which has to outlive it.
PassRewardData RewardOf(const RewardPassInfo& info, const RewardPassData::Row& row, int levelId) {
    const RewardPassData::LevelReward* reward = row.GetReward(levelId);
    PassRewardData data;
    if (!reward || !reward->Reward().RewardListId().IsValidValue())
        return data;
    data.reward = &reward->Reward();
    data.isLocked = !info.IsRowAvailable(row.id);
    // Strictly below the level in progress: with 5 in progress, 4 is reached and 5 is not. A
    // passed pass has none in progress, so there every level counts.
    data.isReached = info.passed || levelId < info.currentObjectiveInfo.levelId;
    data.isReadyToClaim = info.IsReadyToClaimReward(row.id, levelId);
    data.isClaimed = info.IsClaimedReward(row.id, levelId);
    data.toClaim = {{.levelId = levelId, .row = row.id}};
    data.ShowGiven(GivenRewards::Track::RewardPass, info.passData->id);
    data.name = DescriptionOf(*data.reward);
    // Holds the pass id and the address of the reward but not info, so it doesn't depend on the
    // info staying as it was.
    data.claim = [pass = info.passData->RewardPassDataId(), reward = &reward->Reward()](const auto& places) {
        RewardPassView::Claim(pass, places, *reward);
    };
    return data;
}

PassLevelData LevelOf(const RewardPassInfo& info, int levelId) {
    PassLevelData level;
    level.number = levelId;
    level.isCurrent = !info.passed && levelId == info.currentObjectiveInfo.levelId;
    level.shareOfCurrent = info.currentObjectiveInfo.Share();
    // Each row gives one entry, even an empty one, so an index into rewards is also the index of
    // the row.
    for (const RewardPassData::Row& row : info.passData->rows)
        level.rewards.push_back(RewardOf(info, row, levelId));
    return level;
}

} // namespace

std::optional<std::string> AbstractRewardPassAdviceLabelLogic::GetText(const RewardPassInfo& info) const {
    return IsMeant(info) ? std::optional(TextsManager::GetText(_localizationKey)) : std::nullopt;
}

// Claiming everything on the way is not enough, the pass must be passed too. The subclass that
// negates this therefore also speaks while the pass is in progress.
bool AllRewardsClaimedRewardPassAdviceLabelLogic::IsMeant(const RewardPassInfo& info) const {
    return info.passed && !info.HasReadyToClaimRewards();
}

bool AllAvatarFrameLevelsClaimedRewardPassAdviceLabelLogic::IsMeant(const RewardPassInfo&) const {
    // A frame without data gives false, which makes the negating subclass show its text.
    const AvatarFrameData* frame = AvatarFrameDataIdExtensions::GetData(_frameId);
    return frame && Account::Instance().GetAvatarFrameLevel(_frameId) == frame->maxLevel;
}

void RewardPassAdviceLabelSubview::SetData(const RewardPassInfo& info) {
    const std::optional<std::string> text = _logicPreset->GetText(info);
    SetObjectActive(text.has_value());
    _label->SetText(text.value_or(""));
}

void RewardPassView::Claim(Data::RewardPassDataId pass, const std::vector<PassRewardData::Place>& places,
                           const PassReward& reward) {
    const auto ask = [pass](const PassRewardData::Place& place, const auto& given, const auto& refused) {
        ClaimRewardPassReward(pass, place.row, place.levelId, given, refused);
    };
    const RewardPassData* data = RewardPassDataIdExtensions::GetData(pass);
    // The last callback captures by copy and so has its own list of places, even if it runs after
    // the caller's is gone. A pass without data merely leaves the name empty.
    ClaimRewards(
        PassClaim<Meta::ClaimRewardPassRewardRequest>(),
        reward.KitOpeningVisual().For(data ? TextsManager::GetText(data->Look().NameLocalizationKey()) : std::string()),
        [=](auto given, auto refused) { AskForEach(places, ask, given, refused); });
}

void RewardPassView::SetData(const RewardPassInfo* info) {
    // Kept by address and read again each frame, so the info must stay valid until the next
    // SetData.
    _rewardPassInfo = info;
    SetObjectActive(info); // a device that plays alone has none
    // A closed screen builds nothing here, since OnParentEnable does it on opening. Passing false
    // leaves the list where the player scrolled it, unless he has gained a row.
    if (IsEnabled() && ParentIsEnabled())
        FullUpdate(false);
}

void RewardPassView::OnInit(IViewRoot* topParent) {
    _rowButton->onClick.Add(
        this, [this] { _rewardPassInfo->passData->TryToShowUpgradeMessage(PurchaseContext::UserInteraction); });
}

void RewardPassView::OnParentEnable(const EnableSate& state) {
    FullUpdate(!state.isReturn);
}

void RewardPassView::OnParentDisable() {
    // FullUpdate fills both again when OnParentEnable calls it.
    _rowSign->Unload();
    _scrollContent->Cleanup();
}

void RewardPassView::OnParentUpdate() {
    if (_rewardPassInfo)
        _timer->SetData(Meta::ServerTime::GetRemainingSeconds(
            ScheduleConfig::Instance().GetInstanceEndTimestamp(_rewardPassInfo->passData).second));
    _labelAnimation.Update(*_labelAnimationPreset);
    // The list goes first, because PreviewTarget reads which of its items are in sight.
    _scrollContent->UpdateContent();
    PreviewTarget();
}

// What waits beyond the levels in sight, or the last such level at the list's end.
void RewardPassView::PreviewTarget() {
    if (!_rewardPassInfo)
        return;
    // Stays 0 while no item is in sight. DataIndex is looked up in _levels, so the list must have
    // been filled from this same vector.
    int last = 0;
    for (const AbstractInfiniteScrollItemView* view : _scrollContent->Items())
        if (view->CanvasEnabled())
            last = std::max(last, _levels[static_cast<std::size_t>(view->DataIndex)].number);
    const std::vector<int>& targets = _rewardPassInfo->passData->levelsForPreview;
    const int reached = _rewardPassInfo->currentObjectiveInfo.levelId;
    // Relies on ascending targets. With 10, 20 and 30, level 4 in progress and 12 the last in
    // sight, it takes 10, then 20, and keeps 20 because that is beyond 12. With 30 in sight it
    // ends at 30, which is not beyond it, and the preview hides.
    int target = 0;
    for (const int level : targets)
        if (level >= reached && target <= last)
            target = level;
    _targetView->SetObjectActive(target > last); // else it would stand there twice
    // Data is built when another target comes up, not each frame. The exchange is skipped while
    // the preview is hidden, so the same target can come back without being built again.
    if (target > last && std::exchange(_shownTarget, target) != target) {
        _target = LevelOf(*_rewardPassInfo, target);
        _target.labels = &_labelAnimation;
        _targetView->SetData(&_target);
    }
    _targetView->UpdateView();
}

void RewardPassView::FullUpdate(bool moveToNearestReadyToClaim) {
    if (!_rewardPassInfo)
        return;
    const RewardPassInfo& info = *_rewardPassInfo;
    const RewardPassData& pass = *info.passData;
    const auto& goal = info.currentObjectiveInfo;
    _nameLabel->SetText(TextsManager::GetText(pass.Look().NameLocalizationKey()));
    const bool isAtEnd = goal.requiredProgress == 0; // nothing is left to reach
    // The level in progress isn't done yet, so the one before it is shown: a uiLevel of 5 gives 4,
    // and 0 stays 0.
    _levelLabel->SetText(
        std::to_string(isAtEnd ? static_cast<int>(pass.levels.size()) : std::max(goal.uiLevel - 1, 0)));
    _nextLevelLabel->SetText(isAtEnd ? std::string()
                                     : TextsManager::GetTextFormat("str_event_pass_lvl_name", goal.uiLevel));
    _progressLabel->SetText(isAtEnd ? std::string()
                                    : Engine::Format("{0} / {1}", goal.currentProgress, goal.requiredProgress));
    // At the end the real range would be zero, so 1 of 1 stands for a full bar.
    _bar->SetValue(isAtEnd ? 1 : static_cast<float>(goal.currentProgress),
                   isAtEnd ? 1 : static_cast<float>(goal.requiredProgress));
    if (const RewardPassRowUISettings* row = pass.Look().GetRowSettings(info.GetMaxAvailableRowId()))
        _rowSign->Load(row->progressIconSpriteReference);
    for (RewardPassAdviceLabelSubview* advice : _adviceSubviews)
        advice->SetData(info);
    _rowButton->SetObjectActive(info.availableRowIds.size() < pass.rows.size());
    for (Engine::SceneObject* part : _secondRow)
        part->SetActive(pass.rows.size() > 1);

    // Hidden levels are left out, so a position in _levels is not a level number.
    _levels.clear();
    for (const RewardPassData::Level& level : pass.levels)
        if (!level.hide)
            _levels.push_back(LevelOf(info, level.id));
    ShowPassLevels(_levels, _labelAnimation, *_scrollContent);
    // A target on show is above 0, so this makes PreviewTarget build its data again from the new
    // info, even for the same level.
    _shownTarget = 0;
    const int nearest = info.GetMinNonClaimedLevelId();
    // What he has just bought waits there.
    const std::size_t rows = info.availableRowIds.size();
    // Going from 1 row to 2 forces the move once; the next update compares 2 with 2. This
    // assignment doesn't short-circuit, so _rows is stored even if the move was wanted anyway.
    moveToNearestReadyToClaim |= rows > std::exchange(_rows, rows);
    // He finds his place again, but not that of the pass before.
    const bool isAtStart = !_levels.empty() && _levels.front().isCurrent;
    // With nothing to claim, the list moves just if its first level is the current one, which
    // takes it back to the top for a pass newly begun.
    if (!moveToNearestReadyToClaim || (nearest < 0 && !isAtStart))
        return;
    // The earlier of the two wins: with 3 unclaimed and 7 in progress it goes to 3. If 3 is hidden
    // it finds 7, and without either it goes to the top.
    const auto found = std::ranges::find_if(
        _levels, [nearest](const PassLevelData& level) { return level.number == nearest || level.isCurrent; });
    _scrollContent->ScrollTo(found == _levels.end() ? 0 : static_cast<int>(found - _levels.begin()), true, true, false,
                             true);
}

void RewardPassEventScreenView::SetData(const Game::EventData&, const ScheduleConfig::TimeBounds&) {
    const auto* pass = ScheduleConfig::Instance().GetCurrentInstance<RewardPassData>();
    _rewardPassView->SetData(pass ? Account::Instance().GetRewardPassInfo(pass->RewardPassDataId()) : nullptr);
}

void RewardPassUpgradeMessageOfferView::Awake() {
    // Reads _kit at the press, so it buys what SetData gave last, and SetData must have come
    // before.
    _buyButton->onClick.Add(this, [this] { PurchaseHelper::TryToBuy(*_kit); });
}

void RewardPassUpgradeMessageOfferView::SetData(const RewardPassKit& kit) {
    _kit = &kit;
    _titleLabel->SetText(TextsManager::GetText(kit.nameLocalizationKey));
    kit.cardDescriptionParams.Apply(*_descriptionLabel);
    const bool isBought = Account::Instance().WasProductPlacementPurchased(kit.ProductPlacementId());
    _claimedGroup->SetActive(isBought);
    const SaleInfo sale = Price::GetSaleInfo(kit.BasePrice(), kit.SalePrice());
    _priceLabel->SetData(isBought ? std::string() : sale.actualPrice, sale); // no price, no button
    _rewardPassVipBonusView->SetData(Price::GetActualPrice(kit.BasePrice(), kit.SalePrice()));
}

void RewardPassUpgradeMessage::OnInit() {
    // What counts as bought is read from the account, so an open popup has to be filled again when
    // that changes.
    Account::OnChanged().Add(this, [this] {
        if (IsVisible())
            UpdateOffers();
    });
}

// The next pass has rows of its own, and newer configuration may end one before its time.
bool RewardPassUpgradeMessage::IsOver() const {
    // One enabled kit of two keeps the popup open. An empty list of kits counts as over.
    const auto* data = ViewData<RewardPassUpgradeMessageData>();
    return Meta::ServerTime::GetRemainingSeconds(data->timestamp) == 0 ||
           std::ranges::none_of(data->kits, &RewardPassKit::Enabled);
}

void RewardPassUpgradeMessage::UpdateOffers() {
    const std::vector<RewardPassKit*>& kits = ViewData<RewardPassUpgradeMessageData>()->kits;
    // Views are kept for reuse: after three kits and then one, two views stay hidden and get no
    // data.
    while (_offerViews.size() < kits.size())
        _offerViews.push_back(&Engine::Instantiate(*_offerViewTemplate, &_offerViewsRoot->GetTransform()));
    for (std::size_t i = 0; i < _offerViews.size(); ++i) {
        _offerViews[i]->SetObjectActive(i < kits.size());
        if (i < kits.size())
            _offerViews[i]->SetData(*kits[i]);
    }
}

} // namespace Game::UI
