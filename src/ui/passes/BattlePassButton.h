#pragma once

#include "engine/math/Color.h"
#include "ui/framework/ScreenView.h"

namespace Engine {
class Button;
class CanvasGroup;
class SceneObject;
class UIText;
} // namespace Engine

namespace Game {
class BattlePassInfo;
}

namespace Game::UI {

class FillBar;

// How the player stands with the battle pass, and the way there. Nothing while none runs.
class BattlePassButton : public AbstractScreenView {
    REFLECTED(BattlePassButton)

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnParentUpdate() override;
    void OnDataChanged() override { ActualizeView(); }

private:
    void ShowWhileItRuns(const BattlePassInfo* info) const;
    void ActualizeView();
    void Show(int level, const std::string& text, float progress) const;

    Engine::SceneObject* _content = nullptr;
    Engine::Button* _button = nullptr;
    Engine::UIText* _levelLabel = nullptr;     // the next one, or one that is reached
    Engine::SceneObject* _nextLevel = nullptr; // one of these marks which
    Engine::SceneObject* _reachedLevel = nullptr;
    Engine::Color _reachedLevelColor;
    Engine::UIText* _label = nullptr;
    Engine::SceneObject* _claimMark = nullptr;        // in its place once there is something to take
    Engine::CanvasGroup* _labelCanvasGroup = nullptr; // pale once there is nothing more to get
    FillBar* _progressBar = nullptr;
    Engine::SceneObject* _moreRewardsFX = nullptr;
};

} // namespace Game::UI
