/*
 * Carries out the configured actions that lead to screens, the shop, popups or a match. Execute
 * passes the configured ids to the UIManager, while CanExecute and LeadsToNews answer from the
 * account, the configuration and the alerts, without opening anything. The fields are filled by
 * reflection, so a new one has to be listed in REFLECT too.
 */
#include "ui/framework/ScreenActions.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "core/startup/LaunchParams.h"
#include "engine/reflect/Needed.h"
#include "guide/AlertManager.h"
#include "meta/ServerConnection.h"
#include "progression/MarathonData.h"
#include "progression/passes/PassInfo.h"
#include "progression/passes/RewardPassData.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/products/ProductPlacement.h"
#include "ui/framework/UIManager.h"
#include "ui/progress/RatingTablesScreen.h"

#include <algorithm>

namespace Game {

// _childNodeId isn't marked as needed: an action may name just the screen.
REFLECT(ActivateUINodeAction, SOAction, FIELD(_navigationNode, Engine::Needed), FIELD(_childNodeId))
REFLECT(ActivateCompetitionScreenAction, SOAction, FIELD(competitionDataId, Engine::Needed))
REFLECT(ActivateDanceBattleEventScreenAction, SOAction)
REFLECT(ActivateEasterEventScreenAction, SOAction)
REFLECT(ActivateEventLeaderboardTabAction, SOAction)
REFLECT(ShowSoonCompletionRewardPassPopupAction, ShowPopupAction, FIELD(_rewardPassDataId, Engine::Needed))
REFLECT(ShowMarathonAction, ShowPopupAction)
REFLECT(PlayButtonClickAction, SOAction, FIELD(_matchType))
REFLECT(ActivateShopScreenAndShowProductPlacement, SOAction, FIELD(_productPlacementId, Engine::Needed))

void ActivateUINodeAction::Execute() {
    UIManager::Instance()->ActivateUINode(_navigationNode, false, _childNodeId);
}

bool ActivateUINodeAction::LeadsToNews() const {
    // One section with an alert for the screen is enough. The child node isn't asked about.
    return std::ranges::any_of(UI::AlertManager::Sections(),
                               [this](const UI::AlertSection* section) { return section->HasAlert(_navigationNode); });
}

namespace {

// Shared by the event actions. The screen opens from within the connection check, and the action
// for test mode is left empty.
void OpenEventScreen() {
    UIManager::ProcessAfterConnectionCheck([] { UIManager::Instance()->ActivateEventScreen(); }, {}, true);
}

} // namespace

void ActivateCompetitionScreenAction::Execute() {
    UIManager::Instance()->ActivateCompetitionScreen(competitionDataId);
}

void ActivateDanceBattleEventScreenAction::Execute() {
    OpenEventScreen();
}

void ActivateEasterEventScreenAction::Execute() {
    OpenEventScreen();
}

void ActivateEventLeaderboardTabAction::Execute() {
    UIManager::Instance()->ActivateRatingTablesScreen(UI::RatingTablesScreen::EventTab);
}

bool ShowSoonCompletionRewardPassPopupAction::CanExecute() const {
    const RewardPassInfo* pass = Account::Instance().GetRewardPassInfo(_rewardPassDataId);
    // False without such a pass, and once every row is available: with 50 rows, 49 available ones
    // still allow the popup and 50 don't.
    return pass && pass->availableRowIds.size() < pass->passData->rows.size();
}

std::int32_t ShowSoonCompletionRewardPassPopupAction::EndTimestamp() const {
    return ScheduleConfig::Instance()
        .GetInstanceEndTimestamp(RewardPassDataIdExtensions::GetData(_rewardPassDataId))
        .second;
}

void ShowMarathonAction::Execute() {
    // If the warning about the connection is shown, it takes the place of the popup.
    if (!UIManager::Instance()->TryToShowConnectionWarning())
        ShowPopupAction::Execute();
}

bool ShowMarathonAction::CanExecute() const {
    const auto& marathon = Account::Instance().ActiveMarathon();
    // Stays null without an active marathon, so the check of data below also guards the use of
    // marathon.
    const MarathonData* data = marathon ? MarathonIdExtensions::GetData(marathon->marathonId) : nullptr;
    // With 7 rewards and 6 claimed there is still one to come; at 7 it ends. std::ssize keeps the
    // comparison signed.
    return LaunchParams::WithoutMeta() || // where a press says what it needs
           (data && data->IsActive() && marathon->claimedRewardsCount < std::ssize(data->Rewards()));
}

bool ShowMarathonAction::LeadsToNews() const {
    return Account::Instance().TryToGetReadyToShowMarathon();
}

void ActivateShopScreenAndShowProductPlacement::Execute() {
    // The tab is looked up when the action runs, not when it is configured. An unknown id is
    // logged and nothing opens.
    if (const ProductPlacement* placement = PPIDExtensions::GetData(_productPlacementId))
        UIManager::Instance()->ActivateShopScreen(placement->TabId(), placement->id, true);
    else
        Engine::Log::Error("ProductPlacement id ({0}) is invalid. {1}", _productPlacementId.Value(), *this);
}

void PlayButtonClickAction::Execute() {
    UIManager::Instance()->PlayButtonClick(_matchType, {});
}

} // namespace Game
