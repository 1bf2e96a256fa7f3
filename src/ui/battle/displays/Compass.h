#pragma once

#include "engine/object/Ref.h"
#include "ui/battle/SignRoom.h"
#include "ui/battle/displays/ModeDisplayHolder.h"

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

// Points at what matters in a mode: with marks over it, or at the edge of the screen while it is out of view.
class AbstractCompassPointer : public Engine::Component {
    REFLECTED(AbstractCompassPointer)

public:
    struct Indicator {
        REFLECTED_RECORD(Indicator)

        Engine::RectTransform* Root() const { return _root; }
        void SetActive(bool isActive) const { _root->SetObjectActive(isActive); }
        void Init() { InitalPivot = _root->Pivot(); }
        // Gives up its room. False, as it is nowhere out of view.
        bool Leave();
        // Turns its upper side there, with the arrow.
        void PointTo(Engine::Vector2 way) const;
        // Moves the pivot to the middle while the mark is in view, and back to its first place otherwise.
        void EasePivot(bool isOutOfView, float speed) const;

        Engine::RectTransform* _root = nullptr;
        Engine::RectTransform* _arrow = nullptr; // only while the place is out of view; may be missing
        Engine::Vector2 InitalPivot;
        bool isPointing = false; // at what is out of view, or some way off as others stand there
        SignRoom::Sign sign;
    };

    virtual void Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                            const Engine::RectTransform& root);
    virtual void InitializeIndicators() {}
    virtual void ManualUpdate(Character* target) = 0;

protected:
    AbstractCompassPointer() = default;

    // It gets room there, or beside the name of whom it is about, or at the edge of the picture; its upper side then
    // points away from the middle. True when the place is out of view.
    bool ApplyPosition(Indicator& indicator, const Engine::Vector3& position, SignRoom::Worth worth,
                       const Character* owner = nullptr) const;
    const Engine::Camera& CurrentCamera() const { return *currentCamera; }

private:
    const Engine::Camera* currentCamera = nullptr;
    const Engine::RectTransform* canvasRect = nullptr;
    const Engine::RectTransform* compassRoot = nullptr; // its anchors bound where the marks may be
};

// Points at the one enemy whom the player's team hunts.
class PriorityTargetCompassPointer : public AbstractCompassPointer {
    REFLECTED(PriorityTargetCompassPointer)

public:
    struct PriorityTargetIndicator : Indicator {
        REFLECTED_RECORD(PriorityTargetIndicator)
        CustomCanvasGroup* _mainCanvasGroup = nullptr;
        Engine::RectTransform* _iconRoot = nullptr; // stays upright
    };

    void ManualUpdate(Character* target) override;

private:
    PriorityTargetIndicator _priorityTargetIndicator;
};

// Holds the pointer of the mode.
class Compass : public ModeDisplayHolder<AbstractCompassPointer> {
    REFLECTED(Compass)

public:
    AbstractCompassPointer* CustomCompassPointer() const { return CustomDisplay(); }
    void SetCustomPointer(const AbstractCompassPointer& pointerTemplate) { SetDisplay(pointerTemplate); }

    void Init() override;
    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    const AbstractCompassPointer* FindTemplate(MissionType mission) const override;
    void Initialize(AbstractCompassPointer& pointer) override;
    void Drive(AbstractCompassPointer& pointer, Character* target, bool immediately) override;

private:
    Engine::RectTransform* _compasRoot = nullptr; // what lies out of view is shown at its edge
    CustomCanvasGroup* _marks = nullptr;
};

} // namespace Game::UI::GameScreenComponents
