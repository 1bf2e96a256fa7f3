#pragma once

#include "content/battle/MissionType.h"
#include "content/battle/TeamId.h"
#include "engine/math/Vector.h"
#include "ui/framework/CatalogueScreen.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class RectTransform;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class LevelData;
}

namespace Game::UI {

class LocalizationText;
class MapPreview;
class SliderControl;

// A level that can be played against bots, with its map and what the player's side has to do there.
class OfflineLevelScrollItemView : public InfiniteScrollItemView<const LevelData> {
    REFLECTED(OfflineLevelScrollItemView)

public:
    void ChangeTeamId(TeamId team);

    void OnInit() override;

protected:
    void OnDataSet(const LevelData* level) override;
    void OnCanvasEnabled() override;
    void OnCanvasDisabled() override;

private:
    void OnClick() { onClick.Raise(); }
    void ShowGoals(const LevelData& level);

    Engine::Button* _button = nullptr;
    AsynchronousImage* _background = nullptr;
    LocalizationText* _mapNameLabel = nullptr;
    LocalizationText* _mapTypeLabel = nullptr;
    Engine::UIText* _mapGoalLabel1 = nullptr;
    Engine::UIText* _mapGoalLabel2 = nullptr;
    Engine::UIText* _mapGoalLabel3 = nullptr;
    Engine::UIImage* _teamIcon = nullptr; // of the chosen side
    MapPreview* _mapPreview = nullptr;
    Engine::SceneObject* _infoGroup = nullptr;
    Engine::SceneObject* _tutorialHint = nullptr; // in place of the goals
    Engine::UIText* _tutorialHintText = nullptr;

    TeamId _teamId = TeamId::GANG;
};

// Where the player chooses a mode, a level and his side for a match against bots.
class IntelScreen : public CatalogueScreen<const LevelData> {
    REFLECTED(IntelScreen)

public:
    struct FilterButton {
        REFLECTED_RECORD(FilterButton)
        MissionType missionType = MissionType::Undefined;
        CustomToggle* toggle = nullptr;
        RectTransformAlignerElement* aligner = nullptr;
    };
    struct TeamSwitch {
        REFLECTED_RECORD(TeamSwitch)
        void Init();
        void SetTeamId(TeamId team) const;
        void SetSideLabelsText(std::string_view sideAKey, std::string_view sideBKey) const;

        TeamId attackTeamId = TeamId::GANG;
        TeamId defenceTeamId = TeamId::SWAT;
        Engine::Button* button = nullptr;
        CustomCanvasGroup* canvasGroup = nullptr;
        Engine::RectTransform* tumblerRect = nullptr;
        Engine::CanvasGroup* sideAGroup = nullptr;
        Engine::CanvasGroup* sideBGroup = nullptr;
        Engine::UIText* sideALabel = nullptr;
        Engine::UIText* sideBLabel = nullptr;

        Engine::Vector2 _initialSwitchPosition; // the attackers'; the defenders' is 0
    };

    // The levels of a mode that the player may enter, those for beginners first.
    static std::vector<const LevelData*> GetScrollData(MissionType mission);

    // Where it opens.
    void SetData(MissionType mode) { _currentMapFilter = mode; }

    void Init() override;
    void UpdateScreen() override;

protected:
    std::vector<const LevelData*> Records() override;
    int FilterOf(const LevelData& level) const override;
    int FirstFilter(const std::vector<ScrollRecord>& levels) const override;
    void OnFilterChanged() override;
    void Show(const LevelData& level) override;
    void OnCenterClick() override;

private:
    void UpdateSwitchLocalization() const;
    void OnLanguageChanged();
    void OnSwitchClick();
    void OnAcceptClick();
    TeamId TeamIn(const LevelData& level) const;

    SliderControl* _offlineLevelsSlider = nullptr;
    InfiniteScrollContent* _offlineLevelsContent = nullptr;
    Engine::Button* _acceptSlideButton = nullptr;
    std::vector<FilterButton> _filterButtons;
    TeamSwitch _teamSwitch;
    MissionType _currentMapFilter = MissionType::TeamDeathmatch;
    LocalizationText* _termsLabel = nullptr; // with what the player fights there, and for what

    TeamId _teamId = TeamId::GANG; // the chosen one, for all modes
};

} // namespace Game::UI
