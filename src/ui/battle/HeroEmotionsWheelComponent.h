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

// The player's emotions in battle: one that is pressed is sent. They and the button for them stay hidden.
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
    virtual bool IsPicking() const { return false; }
    bool IsShown() const;

    void InitFromMatchInfo(const MatchInfo& info) override;
    void Init() override;
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { Close(true); }
    void OnScreenDisable() override { Close(true); }
    bool GoBack() override;

protected:
    void OnActionsWheelItemClicked(ActionsWheelItem& item);
    virtual void Close(bool immediately);

    HeroEmotionsActionsWheel* _actionsWheel = nullptr;
    CustomCanvasGroup* _mainChatButtonGroup = nullptr;

private:
    void OnChatButtonPressed(Engine::PointerEventData&);
    void PlaceForMode() const;

    TapButton* _mainChatButton = nullptr;
    std::vector<GameModeSettings> _gameModeSettings;
};

// Shows them. He presses one, or points at it while he holds the key, and lets go. A gamepad may also open them by a
// tap; then letting go of the stick picks.
class ShownEmotionsWheel : public HeroEmotionsWheelComponent {
    REFLECTED(ShownEmotionsWheel)

public:
    bool IsPicking() const override { return _opening != Opening::None; }
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    void Close(bool immediately) override;

private:
    enum class Opening : std::uint8_t { None, Held, Tapped }; // by the key

    void OpenByKey();
    void PickByKey();
    void PickByCursor();
    ActionsWheelItem* FindPicked() const;

    Engine::UIImage* _stickSign = nullptr; // what a gamepad points with

    Opening _opening = Opening::None;
    double _openedAt = 0, _pointedAt = 0;
    Engine::Vector2 _radialCursor; // where a mouse or a stick points, at most 1 from the middle
};

} // namespace Game::UI::GameScreenComponents
