/*
 * Declares actions that the configuration can attach to something that is pressed or scheduled,
 * each behind the common SOAction interface. Most only override Execute; the popup actions also
 * limit when they may run, and some tell whether there is news behind them. Their parameters are
 * reflected fields.
 */
#pragma once

#include "config/ids/Ids.h"
#include "guide/SOAction.h"
#include "meta/MatchType.h"

namespace Game {

class ActivateUINodeAction : public SOAction {
    REFLECTED(ActivateUINodeAction)

public:
    void Execute() override;
    // Asks the alert sections about _navigationNode.
    bool LeadsToNews() const override;

private:
    Data::UINavigationNodeId _navigationNode;
    Data::UINavigationNodeId _childNodeId; // a place within that screen
};

class ActivateCompetitionScreenAction : public SOAction {
    REFLECTED(ActivateCompetitionScreenAction)

public:
    void Execute() override;

    // Public, so other code can read or set which competition is opened.
    Data::CompetitionDataId competitionDataId;
};

class ActivateDanceBattleEventScreenAction : public SOAction {
    REFLECTED(ActivateDanceBattleEventScreenAction)

public:
    void Execute() override;
};

class ActivateEasterEventScreenAction : public SOAction {
    REFLECTED(ActivateEasterEventScreenAction)

public:
    void Execute() override;
};

// Opens the rating tables at their event tab.
class ActivateEventLeaderboardTabAction : public SOAction {
    REFLECTED(ActivateEventLeaderboardTabAction)

public:
    void Execute() override;
};

// While the player can still buy rows of the pass.
class ShowSoonCompletionRewardPassPopupAction : public ShowPopupAction {
    REFLECTED(ShowSoonCompletionRewardPassPopupAction)

public:
    bool CanExecute() const override;

protected:
    // The end of the pass's current run in the schedule.
    std::int32_t EndTimestamp() const override;

private:
    // Decides both whether the popup may show and which end time it has.
    Data::RewardPassDataId _rewardPassDataId;
};

// While it is on, until all of its days are claimed.
class ShowMarathonAction : public ShowPopupAction {
    REFLECTED(ShowMarathonAction)

public:
    // Checks the connection before the popup is shown.
    void Execute() override;
    bool CanExecute() const override;
    bool LeadsToNews() const override;
};

class PlayButtonClickAction : public SOAction {
    REFLECTED(PlayButtonClickAction)

public:
    void Execute() override;

private:
    // Stays at Rating unless the configuration names another type.
    Meta::MatchType _matchType = Meta::MatchType::Rating;
};

// Where the shop has it now.
class ActivateShopScreenAndShowProductPlacement : public SOAction {
    REFLECTED(ActivateShopScreenAndShowProductPlacement)

public:
    void Execute() override;

private:
    // Resolved to a shop tab at each Execute.
    Data::PPID _productPlacementId;
};

} // namespace Game
