#pragma once

#include "meta/messages/CompetitionRecords.h"
#include "meta/messages/MatchResults.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/progress/RatingProgressionScreenTab.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class AsynchronousImage;
class CompetitionLeaderboardView;
class CountryPicker;
class CustomText;
class EventLeaderbordView;

// The best players of the world, or of one country.
class RatingTablesScreenTab : public AbstractScreenTab {
    REFLECTED(RatingTablesScreenTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnScreenEnable() override;
    void OnDataChanged() override;

private:
    // Whoever has chosen none is asked for it, but not each time that he comes by.
    static bool HasCountry();
    void GetTables(const std::string& countryCode);
    // The one that is shown, or that the tab would open with.
    void NameCountry();

    bool _isOfCountry = false;
    CompetitionLeaderboardView* _ratingTable = nullptr;
    // Where the player can look at other countries.
    CountryPicker* _countryPicker = nullptr;
    Engine::Button* _changeCountryButton = nullptr;
    std::vector<CustomText*> _countryLabels;

    std::string _countryCode; // whose table is shown
    int _rating = 0;          // of the player, when it was asked for
    bool _wasAsked = false;   // for his country, since the game was opened
};

// Competitions of players or clans that go with the event.
class EventLeaderboardTab : public AbstractScreenTab {
    REFLECTED(EventLeaderboardTab)

public:
    void Init(AbstractScreen& parentScreen) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;

private:
    EventLeaderbordView* _leaderbordView = nullptr;
    AsynchronousImage* _backgroundImage = nullptr; // of the competition, if it has one
};

// Where the player stands among all others.
class RatingTablesScreen : public AbstractScreen {
    REFLECTED(RatingTablesScreen)

public:
    // One with a competition that is on.
    struct LeaderboardToggle {
        REFLECTED_RECORD(LeaderboardToggle)

        Meta::ParticipantType participantType{};
        Engine::SceneObject* root = nullptr;
        CustomText* label = nullptr;
    };

    static constexpr int RoadTab = 0;
    static constexpr int EventTab = 3;

    void SetData(const Meta::MatchDoneEvent* match);
    bool HasAllItShows() const override;
    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void OnDataChanged() override;

private:
    RatingProgressionScreenTab& Road() const;
    void TryToSetBackground() const;
    void UpdateToggles();

    std::vector<LeaderboardToggle> _eventToggles;
    std::vector<Engine::SceneObject*> _hiddenAfterMatch;
    AsynchronousImage* _background = nullptr; // where the match was
    bool _isMatchNews = false;                // it opens for a match that has just ended
};

} // namespace Game::UI
