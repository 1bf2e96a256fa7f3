#pragma once

#include "content/battle/MissionType.h"
#include "engine/math/Vector.h"
#include "ui/battle/GameScreenComponent.h"

#include <vector>

namespace Engine {
class UIImage;
struct PointerEventData;
} // namespace Engine

namespace Game::UI {
class ActionsWheelItem;
class CustomCanvasGroup;
class HeroEmotionsActionsWheel;
class TapButton;
} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// The player's emotions in battle. He presses one, or points at it while he holds the key, and lets go. A gamepad may
// also open them by a tap; then letting go of the stick picks.
class HeroEmotionsWheelComponent : public GameScreenComponent {
    REFLECTED(HeroEmotionsWheelComponent)

public:
    // Where a mode needs the usual places for something else.
    struct GameModeSettings {
        REFLECTED_RECORD(GameModeSettings)

        Engine::Vector2 mainButtonPosition;
        Engine::Vector2 emotionWheelPosition;
        MissionType missionType{};
    };

    // The right stick, or the mouse, points at one.
    bool IsPicking() const { return _opening != Opening::None; }
    bool IsShown() const;

    void InitFromMatchInfo(const MatchInfo& info) override;
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { Close(true); }
    void OnScreenDisable() override { Close(true); }
    bool GoBack() override;

private:
    enum class Opening : std::uint8_t { None, Held, Tapped }; // by the key

    void OpenByKey();
    void PickByKey();
    void OnChatButtonPressed(Engine::PointerEventData&);
    void OnActionsWheelItemClicked(ActionsWheelItem& item);
    void PickByCursor();
    void PlaceForMode() const;
    void Close(bool immediately);

    HeroEmotionsActionsWheel* _actionsWheel = nullptr;
    Engine::UIImage* _stickSign = nullptr; // what a gamepad points with
    CustomCanvasGroup* _mainChatButtonGroup = nullptr;
    TapButton* _mainChatButton = nullptr;
    std::vector<GameModeSettings> _gameModeSettings;

    Opening _opening = Opening::None;
    double _openedAt = 0, _pointedAt = 0;
    Engine::Vector2 _radialCursor; // where a mouse or a stick points, at most 1 from the middle
};

} // namespace Game::UI::GameScreenComponents
