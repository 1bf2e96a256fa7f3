#pragma once

#include "ui/battle/displays/Compass.h"

namespace Game::UI::GameScreenComponents {

// Points at the boxes that can be opened between two floors, at friends who need help, and at the nearest enemies who
// come from where the player doesn't look.
class DescentCompassPointer : public AbstractCompassPointer {
    REFLECTED(DescentCompassPointer)

public:
    struct Mark : Indicator {
        REFLECTED_RECORD(Mark)
        CustomCanvasGroup* _mainCanvasGroup = nullptr;
        Engine::RectTransform* _iconRoot = nullptr; // stays upright
        float _pivotLerpSpeed = 5;
    };

    void InitializeIndicators() override;
    void ManualUpdate(Character* target) override;

private:
    void UpdateBoxes(const Character* target);
    void UpdateInjured(const Character* target);
    void UpdateEnemies(const Character* target);
    void Show(Mark& mark, bool isShown, const Engine::Vector3& position, const Character* friendInNeed = nullptr) const;

    std::vector<Mark> _lootBoxIndicators; // as many as the level has boxes
    std::vector<Mark> _injuredCharacterIndicators;
    std::vector<Indicator> _enemyIndicators;
};

} // namespace Game::UI::GameScreenComponents
