#pragma once

#include "meta/messages/MatchRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ScreenViewBases.h"
#include "ui/progress/TournamentChoicesRoadmap.h"
#include "ui/progress/TournamentItem.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class CustomText;
class InfiniteScrollContent;
class InfiniteScrollSnap;
class LocalizationText;
class MapPreview;

// The tournament's key, seen only while it is held.
class TournamentSecretView : public AbstractHideableView {
    REFLECTED(TournamentSecretView)

public:
    void SetData(const std::string& secret);

private:
    CustomText* _secretLabel = nullptr;
};

// A series of matches of two teams. The leaders choose in turn where and with what each is played; everybody follows
// it, and goes into the match once all is settled.
class TournamentScreen : public AbstractScreen {
    REFLECTED(TournamentScreen)

public:
    using Series = Meta::TournamentMatchSeries;

    // Without a series it asks for that first.
    void SetData(const std::string& secret, const Series& series);

    void Init() override;
    void Enable(const EnableSate& state) override;
    void Disable() override;
    void UpdateScreen() override;

private:
    using Chooser = Meta::TournamentMatchChoice::Chooser;

    void ProcessRespond(const Series& series);
    void UpdateVisual();
    void UpdateList(std::size_t open);
    void UpdateLeaders();
    void UpdateStanding();
    void UpdateMap(const TournamentItem* considered);
    void UpdateAction(std::size_t open);
    void UpdateBans(const TournamentItem* considered);
    // What can still be chosen, or what was played.
    std::vector<TournamentItem> Items(Meta::TournamentMatchChoiceType type) const;
    std::vector<TournamentItem> PlayedMatches() const;

    const Meta::TournamentMatch& CurrentMatch() const { return _matchSeries.matches[_match]; }
    const std::optional<Meta::AccountInfo>& Leader(Chooser team) const;
    Chooser GetAllyTeam() const;
    bool IsMember() const;
    // It is this player's turn.
    bool HasPermission() const;

    // What the player considers, or the match that he looks at.
    void Pick(int index);
    void OnContinueButtonClick();
    void SetHistoryMode(bool isOn);
    void Poll();

    InfiniteScrollContent* _scrollContent = nullptr;
    InfiniteScrollSnap* _scrollSnap = nullptr;
    Engine::SceneObject* _scrollGroup = nullptr;
    TournamentChoicesRoadmap* _choicesRoadmap = nullptr;
    std::vector<TournamentBanView*> _operatorBanViews, _abilityBanViews, _weaponClassBanViews;
    MapPreview* _mapPreview = nullptr;
    CustomText* _mapLabel = nullptr;
    CustomText* _sideLabel = nullptr;
    CustomText* _currentActionLabel = nullptr;
    CustomText* _standingLabel = nullptr;
    LocalizationText* _allyHeadLabel = nullptr;
    LocalizationText* _opponentHeadLabel = nullptr;
    CustomText* _allyLeaderLabel = nullptr;
    CustomText* _opponentLeaderLabel = nullptr;
    Engine::SceneObject* _allyLeaderLoading = nullptr; // until he comes
    Engine::SceneObject* _opponentLeaderLoading = nullptr;
    Engine::Button* _continueButton = nullptr;
    CustomText* _continueButtonLabel = nullptr;
    Engine::Button* _equipmentButton = nullptr;
    Engine::Button* _historyModeButton = nullptr;
    CustomText* _historyModeLabel = nullptr;
    TournamentSecretView* _secretView = nullptr;
    std::vector<Data::WeaponClassFilter> _availableWeaponClasses;
    float _forceUpdateInterval = 3; // seconds

    std::string _secret;
    Series _matchSeries; // empty before the first answer
    std::size_t _match = 0;
    Chooser _allyTeam = Chooser::TeamA;
    bool _isMember = false; // of one of the two teams
    bool _isHistoryMode = false;
    bool _isDrawn = false;            // since it is shown
    std::optional<std::size_t> _list; // of which choice the items are; none for the played matches
    int _picked = -1;                 // of the items
    float _forceUpdateTimer = 0;
    std::vector<TournamentItem> _items;
};

} // namespace Game::UI
