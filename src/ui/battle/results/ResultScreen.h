#pragma once

#include "meta/messages/MatchResults.h"
#include "session/ClientManager.h"
#include "ui/framework/AbstractScreenTab.h"

#include <optional>
#include <utility>

namespace Engine {
class Button;
class RectTransform;
class UIText;
} // namespace Engine

namespace Game {

namespace UI {

class GameResultLeadersTab;
class GameResultQuestsList;
class GameResultTable;
class MatchResultAnimatedHeader;

// Tells a player that his match earned nothing, as it was no fair play.
class AntiBotView : public Engine::Component {
    REFLECTED(AntiBotView)

public:
    void SetData(const Meta::MatchDoneEvent& match);
    bool IsActive() const;
};

// What follows a match: its results before a picture of the level.
class ResultScreen : public AbstractScreen {
    REFLECTED(ResultScreen)

public:
    using AbstractScreen::Init;
    // Before it is opened for a match.
    virtual void Init(const Meta::MatchDoneEvent& match);
    // The player has seen his rewards before, and not the battle.
    virtual void SetFromFakeScreen(bool value) { _fromFakeScreen = value; }
    void MandatoryInit() final;
    void OnBackButtonClicked() override { OnHomeButtonClicked(); } // the match before it is over

protected:
    ResultScreen() = default;

    const Meta::MatchDoneEvent& Match() const { return _data; }
    // What it tells of the match: when it opens, once the island's places are known, and in another language, as the
    // side menu of the quests leads to the settings.
    virtual void ShowMatch() {}
    // On the last page: of an event that has begun, and what he thinks of the game.
    void SpeakToPlayer(const EnableSate& state);
    // Whether now is the moment to ask the player if he likes the game.
    virtual bool CanShowNewRateMe() const { return false; }

private:
    void TryToSetBackground();
    void ShowAnew();
    // Whether he likes the game, once he has looked around.
    Engine::Routine AskForRating();
    // Back on the start screen he may get an offer.
    void FollowUp();

    AsynchronousImage* _background = nullptr;
    AntiBotView* _antiBotView = nullptr;
    GameResultQuestsList* _gameResultQuestsList = nullptr;
    float _popupDelay = 3; // seconds until he may be asked

    Meta::MatchDoneEvent _data;
    bool _fromFakeScreen = false;
    bool _wasAsked = false;
    Engine::RoutineHandle _ratingQuestion;
};

// The page with the table of both teams.
class GameResultTableTab : public AbstractScreenTab {
    REFLECTED(GameResultTableTab)

public:
    void SetData(const Meta::MatchDoneEvent& match);
    int PlaceOfPlayer() const; // 0 in a team

private:
    Engine::RectTransform* _tablesRoot = nullptr;
    GameResultTable* _tableTemplate = nullptr;

    Engine::Ref<GameResultTable> _table; // of the last match
};

// For matches of teams. One that this device decided can be played again from here.
class GameResultScreen : public ResultScreen {
    REFLECTED(GameResultScreen)

public:
    void Init() override;
    void Init(const Meta::MatchDoneEvent& match) override;
    void OnHomeButtonClicked() override;
    void SetFromFakeScreen(bool value) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;

protected:
    void ShowMatch() override;
    bool CanShowNewRateMe() const override;

private:
    void ChooseTitle();
    void OnPlayAgainButtonClick();
    void ShowTrainingCash() const;

    GameResultTableTab* _tableTab = nullptr;
    GameResultLeadersTab* _leadersTab = nullptr;
    AbstractScreenTab* _equipmentTab = nullptr; // of one of the leaders
    MatchResultAnimatedHeader* _header = nullptr;
    Engine::Button* _playAgainButton = nullptr;
    Engine::Button* _leadersContinueButton = nullptr;
    Engine::UIText* _trainingCashLabel = nullptr;

    // After its table has come up, once the account has it.
    std::optional<std::pair<ClientManager::TrainingPay, int>> _trainingPay;
};

} // namespace UI
} // namespace Game
