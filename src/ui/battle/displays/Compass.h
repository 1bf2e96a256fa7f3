#pragma once

#include "engine/math/Rect.h"
#include "engine/object/Ref.h"
#include "ui/battle/displays/ModeDisplayHolder.h"

#include <optional>
#include <utility>
#include <vector>

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

class BattleLog;

// Points at what matters in a mode: with marks over it, or at the edge of the screen while it is out of view.
class AbstractCompassPointer : public Engine::Component {
    REFLECTED(AbstractCompassPointer)

public:
    struct Indicator {
        REFLECTED_RECORD(Indicator)

        Engine::RectTransform* Root() const { return _root; }
        void SetActive(bool isActive) const { _root->SetObjectActive(isActive); }
        void Init() { InitalPivot = _root->Pivot(); }
        // Moves the pivot to the middle while the mark is in view, and back to its first place otherwise.
        void EasePivot(bool isOutOfView, float speed) const;

        Engine::RectTransform* _root = nullptr;
        Engine::Vector2 InitalPivot;
    };

    virtual void Initialize(const Engine::Camera& camera, const Engine::RectTransform& canvas,
                            const Engine::RectTransform& root);
    virtual void InitializeIndicators() {}
    virtual void ManualUpdate(Character* target) = 0;
    // A mark that stands among the characters, and whose it is: names of others make room for it.
    struct Companion {
        Engine::Vector2 place; // from the middle of the screen
        const Character* owner = nullptr;
    };
    const std::vector<Companion>& Companions() const { return _companions; } // of the last frame
    void ForgetCompanions() { _companions.clear(); }
    // What is to the upper right of this place, from the middle of the screen, is taken: marks stand before it.
    void SetTakenCorner(Engine::Vector2 lowerLeft) { _takenCorner = lowerLeft; }
    // From the middle of the screen, with room for half a mark: those at the edge keep off them.
    void SetButtons(std::vector<Engine::Rect> places) { _buttons = std::move(places); }

protected:
    AbstractCompassPointer() = default;

    // Its upper side then points away from the middle of the screen. True when the mark can't stand over the place.
    virtual bool ApplyPosition(const Indicator& indicator, const Engine::Vector3& position);
    // That far from the middle of his name, which stands over him, or on its other side where the picture ends; nowhere
    // else while it isn't shown.
    void StandByName(const Indicator& indicator, const Character& character, Engine::Vector2 offset) const;
    // A mark at the edge that would lie on his name goes beside it, that far from its middle.
    void LeaveName(const Indicator& indicator, const Character& character, float distance) const;
    const Engine::Camera& CurrentCamera() const { return *currentCamera; }
    // Once it has its place.
    void AddCompanion(const Indicator& indicator, const Character* owner = nullptr) {
        _companions.push_back({indicator.Root()->AnchoredPosition(), owner});
    }

private:
    bool HasRoom(float x) const; // for a mark, before the picture's left edge

    const Engine::Camera* currentCamera = nullptr;
    const Engine::RectTransform* canvasRect = nullptr;
    const Engine::RectTransform* compassRoot = nullptr; // its anchors bound where the marks may be
    std::optional<Engine::Vector2> _takenCorner;
    std::vector<Engine::Rect> _buttons;
    std::vector<Companion> _companions;
};

// Points at the one enemy whom the player's team hunts.
class PriorityTargetCompassPointer : public AbstractCompassPointer {
    REFLECTED(PriorityTargetCompassPointer)

public:
    struct PriorityTargetIndicator : Indicator {
        REFLECTED_RECORD(PriorityTargetIndicator)
        CustomCanvasGroup* _mainCanvasGroup = nullptr;
        Engine::RectTransform* _iconRoot = nullptr; // stays upright
        Engine::RectTransform* _arrow = nullptr;    // only while he is out of view
        Engine::Vector2 _besideName;                // where the mark stands while he is in view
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
    // Where the buttons and signs are, from the middle of the canvas, with so much room around them.
    std::vector<Engine::Rect> TakenPlaces(Engine::Vector2 margin) const;

    void LateUpdateComponent(Character* target, bool immediately) override;

protected:
    const AbstractCompassPointer* FindTemplate(MissionType mission) const override;
    void Initialize(AbstractCompassPointer& pointer) override;
    void Drive(AbstractCompassPointer& pointer, Character* target, bool immediately) override;

private:
    void KeepOffLog(AbstractCompassPointer& pointer);

    Engine::RectTransform* _compasRoot = nullptr;
    CustomCanvasGroup* _marks = nullptr;
    BattleLog* _log = nullptr;
    std::vector<Engine::Ref<Engine::RectTransform>> _signs; // beside buttons; some are only there for keys
    Engine::RectTransform* _spectatorCards = nullptr;

    Engine::Vector2 _logCorner; // follows the log's, so that marks don't jump with each line
};

} // namespace Game::UI::GameScreenComponents
