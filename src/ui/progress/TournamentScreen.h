#pragma once

#include "engine/assets/AssetReference.h"
#include "meta/messages/MatchRecords.h"
#include "meta/messages/PlayerRecords.h"
#include "progression/Tournament.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ScreenViewBases.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Graphic;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game {
class AbilityData;
class HeroData;
class LevelData;
} // namespace Game

namespace Game::UI {

class AsynchronousImage;
class CustomText;
class InfiniteScrollContent;
class InfiniteScrollSnap;

// What a leader may choose, or a match of the series that was played.
struct TournamentItem {
    static TournamentItem Of(const LevelData& level);
    // What the side means depends on the level's mode.
    static TournamentItem Of(Meta::TournamentMatchChoiceSide side, const LevelData* level);
    static TournamentItem Of(const HeroData& hero);
    static TournamentItem Of(const AbilityData& ability);
    static TournamentItem Of(Data::WeaponClassFilter weapons);
    // What was banned; none while it is open.
    static std::optional<TournamentItem> OfBan(const Meta::TournamentMatchChoice& choice);

    Tournament::Choice choice;
    int match = -1; // of a played one its number
    std::string name;
    Engine::Color color = Engine::Color::White();
    Engine::AssetReference picture; // of the two one
    Engine::Sprite* sprite = nullptr;
};

class TournamentScrollItemView : public InfiniteScrollItemView<const TournamentItem> {
    REFLECTED(TournamentScrollItemView)

public:
    void SetPicked(bool isPicked) { _picked->SetActive(isPicked); }

protected:
    void OnInit() override;
    void OnDataSet(const TournamentItem* item) override;
    void OnCanvasDisabled() override;

private:
    Engine::Button* _button = nullptr;
    CustomText* _nameLabel = nullptr;
    AsynchronousImage* _image = nullptr;
    Engine::Graphic* _border = nullptr;
    Engine::SceneObject* _picked = nullptr;
};

// A place for something banned.
class TournamentBanView : public Engine::Component {
    REFLECTED(TournamentBanView)

public:
    // Something that is only considered has no line through it.
    void SetData(const std::optional<TournamentItem>& item, bool isActive, bool isBanned);

private:
    TournamentScrollItemView* _view = nullptr;
    Engine::SceneObject* _activeBorder = nullptr;
    Engine::SceneObject* _bannedLine = nullptr;
};

// A choice of the match: whose it is, and whether it is being made.
class TournamentChoicePoint : public Engine::Component {
    REFLECTED(TournamentChoicePoint)

public:
    void SetData(const Engine::Color& team, bool isActive);

private:
    Engine::Graphic* _pointImage = nullptr;
    Engine::SceneObject* _indicatorGroup = nullptr;
};

// The way through the choices of a match.
class TournamentChoicesRoadmap : public Engine::Component {
    REFLECTED(TournamentChoicesRoadmap)

public:
    struct RoadmapStateView {
        REFLECTED_RECORD(RoadmapStateView)

        Meta::TournamentMatchChoiceType state{};
        Engine::SceneObject* focus = nullptr;
        std::vector<TournamentChoicePoint*> choicePoints;
    };

    // The first choice that is open; their number when the match can begin.
    static std::size_t OpenChoice(const Meta::TournamentMatch& match);

    void SetData(const Meta::TournamentMatch& match, Meta::TournamentMatchChoice::Chooser allyTeam);

private:
    std::vector<RoadmapStateView> _stateViews;
    Engine::SceneObject* _readyFocus = nullptr;
};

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
    void UpdateMap();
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
    AsynchronousImage* _mapImage = nullptr;
    CustomText* _mapLabel = nullptr;
    CustomText* _sideLabel = nullptr;
    CustomText* _currentActionLabel = nullptr;
    CustomText* _allyLeaderLabel = nullptr;
    CustomText* _opponentLeaderLabel = nullptr;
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
    bool _isHistoryMode = false;
    bool _isDrawn = false; // since it is shown
    int _picked = -1;      // of the items
    float _forceUpdateTimer = 0;
    std::vector<TournamentItem> _items;
};

} // namespace Game::UI
