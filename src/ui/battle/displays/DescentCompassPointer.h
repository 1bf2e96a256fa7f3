#pragma once

#include "ui/battle/displays/Compass.h"

namespace Game::UI::GameScreenComponents {

// Points at the boxes that can be opened between two floors, and at friends who need help.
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
    void Show(Mark& mark, bool isShown, const Engine::Vector3& position, const Character* friendInNeed = nullptr) const;

    std::vector<Mark> _lootBoxIndicators; // as many as the level has boxes
    std::vector<Mark> _injuredCharacterIndicators;
};

// And at the last enemies of a floor, for whom one would have to search.
class LastZombiesCompassPointer : public DescentCompassPointer {
    REFLECTED(LastZombiesCompassPointer)

public:
    void ManualUpdate(Character* target) override;

private:
    std::vector<const Character*> FindLast(const Character* target) const;

    std::vector<Indicator> _enemyIndicators;
    float _lastShare = 0.15f; // of the floor's
};

} // namespace Game::UI::GameScreenComponents
