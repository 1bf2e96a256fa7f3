/*
 * Draws the rewards that follow a match as rows of a scrolling list, each with the look that suits
 * its data. The row receives a record and passes it to its base, and the active subview then reads
 * the record back through its parent with DataAs. That gives null when the record holds another
 * type, which is what IsValid reports, so the OnDataSet and OnClick methods here rely on a
 * matching record. Badges can also tell where their currency flies from and how much it is.
 */
#include "ui/battle/results/RewardScrollViews.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/PatchData.h"
#include "content/look/CompetitionUISettings.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "progression/competitions/CompetitionData.h"
#include "shop/products/CurrencyPacks.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <cmath>

namespace Game::UI {

REFLECT(GameResultRewardScrollView, InfiniteScrollMultipleItemView)
REFLECT(GameResultRewardScrollSubview, InfiniteScrollItemSubview, FIELD(_fx, Engine::MayBeMissing))
REFLECT(GameResultPatchScrollSubview, GameResultRewardScrollSubview, FIELD(_currencyFlightRoot), FIELD(_icon),
        FIELD(_iconBack), FIELD(_rewardLabel), FIELD(_nameLabel))
REFLECT(GameResultPatchExtendedScrollSubview, GameResultRewardScrollSubview, FIELD(_rewardValueLabel),
        FIELD(_rewardNameLabel), FIELD(_image))
REFLECT(GameResultCompetitionPointsScrollSubview, GameResultRewardScrollSubview, FIELD(_iconImage),
        FIELD(_rewardValueLabel), FIELD(_rewardNameLabel))

namespace {

void ShowDescription(const PatchData& patch) {
    // Explain returns something to call, hence the second pair of brackets.
    Explain(patch.description)();
}

} // namespace

void GameResultRewardScrollView::OnDataSet(const ScrollRecord& record) {
    InfiniteScrollMultipleItemView::OnDataSet(record);
    // Runs after the base, since it depends on which subview is active for the new record. Only
    // the reward subviews make the row catch clicks; with another one it lets them through.
    if (CanvasEnabled() && Raycaster())
        Raycaster()->SetEnabled(dynamic_cast<GameResultRewardScrollSubview*>(ActiveSubview));
}

void GameResultRewardScrollView::Cleanup() {
    InfiniteScrollMultipleItemView::Cleanup();
    // An emptied row must not catch clicks until OnDataSet switches the raycaster on again.
    if (Raycaster())
        Raycaster()->SetEnabled(false);
}

void GameResultPatchScrollSubview::OnDataSet() {
    const PatchData& patch = *Data()->patchData;
    _icon->SetSprite(patch.PatchIcon());
    _iconBack->Show(patch.patchIconBack);
    _rewardLabel->SetText(patch.GetRewardString(Data()->count));
    const std::string name = TextsManager::GetText(patch.name);
    // Three badges read "3 × name", while a single one shows the bare name.
    _nameLabel->SetText(Data()->count > 1 ? Engine::Format("{0} × {1}", Data()->count, name) : name);
}

// Null means that nothing flies: either the record is no badge or the badge pays no soft currency.
Engine::Transform* GameResultPatchScrollSubview::CurrencyFlightRoot() const {
    return IsValid() && Data()->patchData->softCurrencyReward > 0 ? &_currencyFlightRoot->GetTransform() : nullptr;
}

std::string GameResultPatchScrollSubview::CurrencyFlightString() const {
    const auto& bank = Account::Instance().ActivePiggyBank();
    const PiggyBankData* data = bank ? PiggyBankIdExtensions::GetData(bank->piggyBankId) : nullptr;
    if (!data)
        return {};
    const float share = data->CurrencyMultiplier() * static_cast<float>(Data()->patchData->softCurrencyReward);
    // Rounded up for each badge before multiplying. With a multiplier of 0.25 and a reward of 10,
    // one badge gives 2.5, so 3, and three badges give 9; rounding the total of 7.5 would give 8.
    return UIConfig::FormatSoftCurrency(static_cast<std::int64_t>(std::ceil(share)) * Data()->count);
}

void GameResultPatchScrollSubview::OnClick() {
    ShowDescription(*Data()->patchData);
}

void GameResultPatchExtendedScrollSubview::OnDataSet() {
    const PatchData& patch = *Data()->patchData;
    _image->SetSprite(patch.PatchIcon());
    _rewardNameLabel->SetText(TextsManager::GetText(patch.name));
    _rewardValueLabel->SetText(patch.GetRewardString(Data()->count));
}

void GameResultRewardScrollSubview::OnAppeared() {
    if (!_fx)
        return;
    // Switching on an object that is already on does nothing, so it goes off first to make the
    // effect play from the start.
    _fx->SetActive(false);
    _fx->SetActive(true);
}

void GameResultPatchExtendedScrollSubview::OnClick() {
    ShowDescription(*Data()->patchData);
}

void GameResultCompetitionPointsScrollSubview::OnDataSet() {
    const AbstractCompetitionData* competition = CompetitionDataIdExtensions::GetData(Data()->competitionId);
    if (!competition)
        return;
    const CompetitionUISettings& look = competition->Look();
    _iconImage->Load(look.iconImageAssetReference);
    // Extra points have a line of their own, while the main ones get the kind of points on a first
    // line and the competition's text below it.
    _rewardNameLabel->SetText(Data()->isExtra
                                  ? look.ExtraRewardString()
                                  : TextsManager::GetText("competition_points_kind") + "\n" + look.MainRewardString());
    _rewardValueLabel->SetText(std::to_string(Data()->reward.value));
}

void GameResultCompetitionPointsScrollSubview::Cleanup() {
    // Gives back the picture that OnDataSet loaded, as the row may next show something else.
    _iconImage->Unload();
}

void GameResultCompetitionPointsScrollSubview::OnClick() {
    Explain("competition_afterbattle_competition_points_desc")();
}

} // namespace Game::UI
