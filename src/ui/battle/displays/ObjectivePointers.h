#pragma once

#include "battle/points/AbstractActivationPoint.h"
#include "engine/math/Color.h"
#include "ui/battle/displays/Compass.h"

namespace Engine {
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game {
class ControlPoint;
}

namespace Game::UI::GameScreenComponents {

class PointControlScoringStatusDisplay;

// Points at every control point, and tells who has it and how far it is taken.
class ControlPointsCompassPointer : public AbstractCompassPointer {
    REFLECTED(ControlPointsCompassPointer)

public:
    struct ControlPointIndicator : Indicator {
        REFLECTED_RECORD(ControlPointIndicator)
        CustomCanvasGroup* _mainCanvasGroup = nullptr;
        Engine::RectTransform* _alertRoot = nullptr; // the point's letter
        Engine::UIImage* _alertImage = nullptr;
        Engine::RectTransform* _circleRoot = nullptr;
        Engine::UIImage* _fillImage = nullptr; // the progress of those who take it
        Engine::UIImage* _backFillImage = nullptr;
        CustomCanvasGroup* _arrowCanvasGroup = nullptr;
        Engine::UIImage* _arrowImage = nullptr;
        Engine::RectTransform* _timerRoot = nullptr; // until the attackers have it for good
        Engine::UIText* _timerLabel = nullptr;
        float _pivotLerpSpeed = 5;
    };

    const std::vector<ControlPointIndicator>& ControlPointsIndicators() const { return _controlPointsIndicators; }

    void InitializeIndicators() override;
    void ManualUpdate(Character* target) override;

protected:
    // For the player whom the pointer serves.
    virtual bool IsAllied(const ControlPoint& point, const Character& target) const;
    // Defenders see no progress at their points that are out of view.
    virtual bool HidesFarProgress() const { return true; }
    virtual float Fill(AbstractActivationPoint::State state, float progress) const;
    virtual float BackFill(float fill) const { return 1 - fill; }

private:
    void Show(ControlPointIndicator& indicator, const ControlPoint& point, const Character& target);

    Engine::Color _allyColor, _enemyColor;
    std::vector<ControlPointIndicator> _controlPointsIndicators; // as many as the level has points
};

// Keeps its marks to itself, as the scores tell how the points stand that bring them.
class PointControlScoringCompassPointer : public AbstractCompassPointer {
    REFLECTED(PointControlScoringCompassPointer)

public:
    struct ControlPointIndicator : Indicator {
        REFLECTED_RECORD(ControlPointIndicator)
        Engine::RectTransform* _circleRoot = nullptr; // stays upright
        CustomCanvasGroup* _arrowCanvasGroup = nullptr;
    };

    void InitializeIndicators() override;
    void ManualUpdate(Character* target) override;

protected:
    std::vector<ControlPointIndicator> _controlPointsIndicators;
};

// Leads to those points, and tells who has them.
class ShownPointsCompassPointer : public PointControlScoringCompassPointer {
    REFLECTED(ShownPointsCompassPointer)

public:
    void ManualUpdate(Character* target) override;

private:
    PointControlScoringStatusDisplay* _pointsStatusDisplay = nullptr;
};

// Leads to where the tutorial goes on, as long as the mark that stands there can't be seen.
class TutorialCompassPointer : public AbstractCompassPointer {
    REFLECTED(TutorialCompassPointer)

public:
    void Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                    const Engine::RectTransform&) override {
        AbstractCompassPointer::Initialize(camera, canvas, *_bounds);
    }
    void ManualUpdate(Character* target) override;

private:
    Indicator _wayIndicator;
    Engine::RectTransform* _bounds = nullptr; // its anchors do what the compass's do elsewhere
};

// Points at the money case, or at whoever carries it.
class MoneyCaseCompassPointer : public AbstractCompassPointer {
    REFLECTED(MoneyCaseCompassPointer)

public:
    struct MoneyCaseIndicator : Indicator {
        REFLECTED_RECORD(MoneyCaseIndicator)
        CustomCanvasGroup* _mainCanvasGroup = nullptr;
        Engine::UIImage* _rootImage = nullptr;
        Engine::UIImage* _alertImage = nullptr;
        Engine::Color _alertColor = Engine::Color::White();
    };

    void ManualUpdate(Character* target) override;
    // What stands for it: an event may have something else carried about.
    Engine::Sprite* Sign() const;

protected:
    // Whoever carries it knows, as a rule.
    virtual bool IsShownToCarrier() const { return false; }

    MoneyCaseIndicator _moneyCaseIndicator;

private:
    float _otherCharacterPositionUpOffsetMultiplier = 0; // metres above its carrier, and before him
    float _characterPositionForwardOffsetMultiplier = 0;
};

} // namespace Game::UI::GameScreenComponents
