/*
 * Shows the table of the best zombie mode squads, the player's best result and the avatar frame to
 * be won. Enabling the tab, or a changed season end, hides the old content and asks for the
 * tables; the answer goes to InitTables(), which fills the list, looks for the player's own squad
 * and decides which reward parts are seen. The index and the two reward flags it keeps then serve
 * the scroll arrows and later redraws of the reward, and a claim updates them without asking
 * again.
 */
#include "ui/progress/ZombieModeRatingsScreen.h"

#include "account/ClaimActions.h"
#include "account/ServiceActions.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/cosmetics/AvatarData.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "guide/Operation.h"
#include "meta/messages/LeaderboardMessages.h"
#include "shop/ItemsListExtensions.h"
#include "shop/RewardOperation.h"
#include "social/AccountInfoExtensions.h"
#include "ui/framework/UIManager.h"
#include "ui/social/AvatarFramePreviewPopup.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <limits>
#include <vector>

namespace Game::UI {

REFLECT(ZombieModeSquadRatingElement::PlayerInfoView, Engine::NoBase, FIELD(root), FIELD(avatarView), FIELD(flag),
        FIELD(playerName))
REFLECT(ZombieModeSquadRatingElement, AbstractInfiniteScrollItemView, FIELD(_tablePositionLabel), FIELD(_floorLabel),
        FIELD(_timeLabel), FIELD(_playerViews), FIELD(_border))
REFLECT(ZombieModeLeaderboardRewardView, Engine::Component, FIELD(_currentAvatarView), FIELD(_nextAvatarView),
        FIELD(_nextArrowsGroup), FIELD(_unlockedGroup), FIELD(_previewButton))
REFLECT(ZombieModeSquadRatingTableTab, AbstractScreenTab, FIELD(_squads), FIELD(_noResultsGroup),
        FIELD(_bestResultRoot), FIELD(_bestResultLabel), FIELD(_claimRewardButton), FIELD(_rewardInfoLabel),
        FIELD(_rewardView), FIELD(_scrollUpArrow), FIELD(_scrollDownArrow))
REFLECT(ZombieModeRatingsScreen, AbstractScreen)

void ZombieModeRatingsScreen::OnHomeButtonClicked() {
    OnBackButtonClicked();
}

void ZombieModeSquadRatingElement::OnDataSet(const ZombieModeSquadRatingTableElementData* squad) {
    // Without data the row keeps what it showed before.
    if (!squad)
        return;
    _tablePositionLabel->SetText(std::to_string(squad->tablePosition));
    _floorLabel->SetText(std::to_string(squad->bestFloor));
    _timeLabel->SetText(Utils::TimeFormatter::FormatMinutesAndSeconds(squad->bestFloorTime));
    _border->SetEnabled(std::ranges::any_of(squad->teamMembers, AccountInfoExtensions::IsLocal));
    for (std::size_t i = 0; i < _playerViews.size(); ++i) {
        const PlayerInfoView& view = _playerViews[i];
        // The row has a fixed set of player slots. With four slots and a squad of three the fourth
        // is hidden; members beyond the last slot are not shown.
        view.root->SetActive(i < squad->teamMembers.size());
        if (i >= squad->teamMembers.size())
            continue;
        view.avatarView->SetData(squad->teamMembers[i], false);
        const CountryCodes::LocalizationData* country = AccountInfoExtensions::LocalizationData(squad->teamMembers[i]);
        // The country may be unknown, and then the flag gets no sprite.
        view.flag->Show(country ? country->flagSprite : nullptr);
        view.playerName->SetText(AccountInfoExtensions::Name(squad->teamMembers[i]));
    }
}

void ZombieModeLeaderboardRewardView::Awake() {
    _previewButton->onClick.Add(this, [] { AvatarFramePreviewPopup::Open(ZombieModeConfig::Instance().freeAvatarId); });
}

// Describes one more levelup of the reward frame as an item and asks whether that would be useless
// to the player.
bool ZombieModeLeaderboardRewardView::HasAllOfFrame() {
    Item frame;
    frame.type = Meta::KitRewardType::AvatarFrameLevelup;
    frame.avatarFrameId = ZombieModeConfig::Instance().leaderBoardRewardAvatarFrameId;
    return frame.IsUseless();
}

std::string ZombieModeLeaderboardRewardView::GetPromise() {
    // Once the frame can't grow any further, the text names what is given in its place.
    return HasAllOfFrame() ? TextsManager::GetTextFormat(
                                 "zombie_ratings_reward_instead_info",
                                 ItemsListExtensions::GetDescription(ItemsListExtensions::InsteadOfWhatHeHas()))
                           : TextsManager::GetText("zombie_ratings_reward_info");
}

// During the season both views show: the frame as it is and, behind the arrows, one step further;
// if the frame can't grow, only the first remains. After the season only the second view is left,
// marked as unlocked if the squad won.
void ZombieModeLeaderboardRewardView::SetData(bool isInTop, bool isClaimed) {
    const ZombieModeConfig& config = ZombieModeConfig::Instance();
    const Account& account = Account::Instance();
    const Data::AvatarFrameDataId frame = config.leaderBoardRewardAvatarFrameId;
    const AvatarData* avatar = AvatarIdExtensions::GetData(config.freeAvatarId);
    const int level = account.GetAvatarFrameLevel(frame), grade = account.GetAvatarFrameGrade(frame);
    const bool isActive = ZombieModeConfig::IsActive(), isWon = !isActive && isInTop;
    _currentAvatarView->SetObjectActive(isActive);
    // After the season this holds even for a complete frame, otherwise both views would be hidden.
    const bool isGrowing = !isActive || !HasAllOfFrame();
    _nextArrowsGroup->SetActive(isActive && isGrowing);
    _nextAvatarView->SetObjectActive(isGrowing);
    _unlockedGroup->SetActive(isWon);
    if (isActive)
        _currentAvatarView->SetData(frame, level, grade, avatar);
    // With level 2 and grade 1 in the account, a step of 1 shows level 3 and grade 2. After the
    // claim the account's own numbers are shown, as another step would promise too much.
    const int step = isWon && isClaimed ? 0 : 1; // it has grown already
    _nextAvatarView->SetData(frame, level + step, grade + step, avatar);
}

void ZombieModeSquadRatingTableTab::Init(AbstractScreen& parentScreen) {
    // Both arrows do the same, since the target row alone decides the direction.
    for (Engine::Button* arrow : {_scrollUpArrow, _scrollDownArrow})
        arrow->onClick.Add(this, &ZombieModeSquadRatingTableTab::ScrollToPlayerSquad);
    _claimRewardButton->onClick.Add(this, &ZombieModeSquadRatingTableTab::ClaimReward);
}

void ZombieModeSquadRatingTableTab::Enable(const EnableSate& state) {
    AskForTables();
}

// What he reads there depends on whether the season is over, or the next one has begun.
void ZombieModeSquadRatingTableTab::OnDataChanged() {
    // Another season end means that the tables shown belong to a different season. Otherwise the
    // flags of the last answer are enough to redraw the reward from the account's present frame
    // level.
    if (_seasonEnd != ZombieModeConfig::EndTimestamp())
        AskForTables();
    else if (IsEnabled())
        _rewardView->SetData(_hasWon, _isRewardClaimed);
}

void ZombieModeSquadRatingTableTab::AskForTables() {
    // Noted before the request, so that data changes arriving while it runs don't start another
    // for the same season.
    _seasonEnd = ZombieModeConfig::EndTimestamp();
    // All of this depends on the answer, so it stays hidden until InitTables() decides on each
    // part.
    for (Engine::SceneObject* group : {_noResultsGroup, _bestResultRoot, &_claimRewardButton->GetSceneObject(),
                                       &_rewardView->GetSceneObject(), &_rewardInfoLabel->GetSceneObject()})
        group->SetActive(false);
    _squads->SetData({});
    _inquiry.Run(
        Operation<Meta::GetZombieModeLeaderboardRequest>{.waiting = "ratings_table_getting_tables"},
        [this] { AskForTables(); },
        [this](auto done, auto refused) {
            ServiceActions::Instance().GetZombieModeSquadsLeaderboard(
                [this, done](const auto& response) {
                    // The tab is filled before the inquiry is told that it is done.
                    InitTables(response);
                    done();
                },
                refused);
        });
}

void ZombieModeSquadRatingTableTab::Disable() {
    // Enable() asks anew each time, so a running inquiry needn't outlive the tab.
    _inquiry.Forget();
}

void ZombieModeSquadRatingTableTab::UpdateTab() {
    _inquiry.Update();
    _squads->UpdateContent();
    // Comes last, as it reads which rows the list shows after its update.
    UpdateArrows();
}

void ZombieModeSquadRatingTableTab::ScrollToPlayerSquad() {
    // The index is -1 while the player's squad isn't in the table, and there is nowhere to scroll
    // to.
    if (_playerPositionIndexInTop >= 0)
        _squads->ScrollTo(_playerPositionIndexInTop, false, true, true);
}

void ZombieModeSquadRatingTableTab::UpdateArrows() const {
    // These starting values stand for no visible row: last stays -1, which keeps both arrows
    // hidden.
    int first = std::numeric_limits<int>::max(), last = -1;
    for (const AbstractInfiniteScrollItemView* view : _squads->Items())
        if (view->CanvasEnabled()) {
            first = std::min(first, view->DataIndex);
            last = std::max(last, view->DataIndex);
        }
    const int own = _playerPositionIndexInTop;
    // With rows 3 to 9 in sight, an own row of 12 shows the down arrow, 1 the up arrow and 5
    // neither.
    _scrollUpArrow->SetObjectActive(own >= 0 && last >= 0 && own < first);
    _scrollDownArrow->SetObjectActive(own >= 0 && last >= 0 && own > last);
}

void ZombieModeSquadRatingTableTab::InitTables(const Meta::GetZombieModeLeaderboardRequest::Response& response) {
    std::vector<ZombieModeSquadRatingTableElementData> squads;
    // A reference to the field, reset first so that no row of an earlier answer survives.
    int& own = _playerPositionIndexInTop = -1;
    for (const auto& result : response.leaderboard) {
        const int index = static_cast<int>(squads.size());
        // The first squad with the player in it counts; later ones don't move the index.
        if (own < 0 && std::ranges::any_of(result.teamMembers, AccountInfoExtensions::IsLocal))
            own = index;
        // The position is simply the place in the answer, from 1, so the answer's order is kept as
        // it is.
        squads.push_back({index + 1, result.completedWaves, result.completedWaveTime, result.teamMembers});
    }
    _noResultsGroup->SetActive(squads.empty());
    _squads->SetData(squads);
    _squads->UpdateContent();
    if (own >= 0)
        _squads->ScrollTo(own, true, true, true);

    const auto& best = response.playerBestResult;
    // A best result without a completed wave counts as none.
    _bestResultRoot->SetActive(best && best->completedWaves > 0);
    if (best)
        _bestResultLabel->SetText(
            TextsManager::GetTextFormat("zombie_ratings_best_result", static_cast<int>(best->completedWaves),
                                        Utils::TimeFormatter::FormatMinutesAndSeconds(best->completedWaveTime)));
    // It is given after the season.
    const bool isOver = !ZombieModeConfig::IsActive(), isClaimed = best && best->isRewardClaimed;
    // Both flags are kept for OnDataChanged(), which has no answer at hand.
    _isRewardClaimed = isClaimed;
    _hasWon = own >= 0 && best && best->completedWaves > 0; // not who left before his squad got that far
    _claimRewardButton->SetObjectActive(isOver && _hasWon && !isClaimed);
    // After a season with an empty table nobody won, so the whole reward part stays hidden.
    const bool isAnythingToWin = !isOver || !squads.empty();
    _rewardView->SetObjectActive(isAnythingToWin);
    // The label takes the place of the claim button, so the button must be set before this reads
    // its state.
    _rewardInfoLabel->SetObjectActive(isAnythingToWin && !_claimRewardButton->IsActiveSelf());
    // The last text also covers a reward still to be claimed, but then the label is hidden behind
    // the button.
    _rewardInfoLabel->SetText(!isOver    ? ZombieModeLeaderboardRewardView::GetPromise()
                              : !_hasWon ? TextsManager::GetText("zombie_ratings_reward_not_claimed_info")
                                         : TextsManager::GetText("zombie_ratings_reward_claimed_info"));
    _rewardView->SetData(_hasWon, isClaimed);
}

void ZombieModeSquadRatingTableTab::ClaimReward() {
    // Brings the tab to the state that InitTables() would give it for a claimed reward, without a
    // new request.
    const auto hide = [this] {
        // Without this, the next OnDataChanged() would draw the frame one step too far.
        _isRewardClaimed = true;
        _rewardView->SetData(true, true);
        _claimRewardButton->SetObjectActive(false);
        _rewardInfoLabel->SetObjectActive(true);
        _rewardInfoLabel->SetText(TextsManager::GetText("zombie_ratings_reward_claimed_info"));
    };
    const auto hasIt = [hide] { // from another device, or his line broke over it
        hide();
        Say("str_battlepass_error_already_claimed")();
    };
    ClaimRewards(Operation<Meta::ClaimZombieModeLeaderboardRewardRequest>{.isWaitingHeard = true,
                                                                          .done = hide,
                                                                          .otherwise = hasIt},
                 ZombieModeConfig::Instance().kitOpeningVisual, [](auto given, auto refused) {
                     ClaimActions::Instance().ClaimZombieModeSquadsLeaderboardReward(given, refused);
                 });
}

} // namespace Game::UI
