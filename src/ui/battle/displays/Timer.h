#pragma once

#include "ui/battle/displays/ModeDisplayHolder.h"

namespace Engine {
class UIText;
}

namespace Game::UI::GameScreenComponents {

// Shows how long a mode still runs. It stands in one of two groups, by whether the player is out.
class AbstractInGameTimerDisplay : public Engine::Component {
    REFLECTED(AbstractInGameTimerDisplay)

public:
    virtual void Initialize() {}
    virtual void ManualUpdate(Character* target, bool immediately) {}
    virtual void UpdateParent(Engine::RectTransform& inGameGroup, Engine::RectTransform& respawnGroup, bool forced) {}
    virtual void ResetParent() {}

protected:
    AbstractInGameTimerDisplay() = default;
};

// For modes that have no time to show.
class NoInGameTimerDisplay : public AbstractInGameTimerDisplay {
    REFLECTED(NoInGameTimerDisplay)
};

// Counts the seconds, but keeps them to itself.
class DefaultInGameTimerDisplay : public AbstractInGameTimerDisplay {
    REFLECTED(DefaultInGameTimerDisplay)

public:
    struct UIPosition {
        REFLECTED_RECORD(UIPosition)
        Engine::Vector2 localPosition, localSize;
    };

    void Initialize() override;
    void ManualUpdate(Character* target, bool immediately) override;
    void UpdateParent(Engine::RectTransform& inGameGroup, Engine::RectTransform& respawnGroup, bool forced) override;
    void ResetParent() override;

protected:
    virtual bool IsShown() const { return false; }
    virtual void ShowSecond(Engine::UIText& label, int seconds) const {} // with each that is written
    // What changes groups.
    virtual Engine::Transform& Moved() const { return _root->GetTransform(); }

private:
    Engine::SceneObject* _root = nullptr;
    Engine::UIText* _label = nullptr;
    Engine::RectTransform* _adjustableRectTransform = nullptr;
    UIPosition _respawnUIPosition, _normalUIPosition; // of that rectangle in the groups

    int _value = -1; // seconds
    bool _isOvertime = false;
    Engine::Transform* _defaultRootTransform = nullptr;
};

// Shows them, and warns of the end.
class ControlNY2022InGameTimerDisplay : public DefaultInGameTimerDisplay {
    REFLECTED(ControlNY2022InGameTimerDisplay)

protected:
    bool IsShown() const override;
    void ShowSecond(Engine::UIText& label, int seconds) const override;
    Engine::Transform& Moved() const override { return GetTransform(); }
};

// Holds the display of the mode.
class Timer : public ModeDisplayHolder<AbstractInGameTimerDisplay> {
    REFLECTED(Timer)

public:
    void SetCustomTimerDisplay(const AbstractInGameTimerDisplay& displayTemplate) { SetDisplay(displayTemplate); }

protected:
    const AbstractInGameTimerDisplay* FindTemplate(MissionType mission) const override;
    Engine::Transform& DisplayParent() const override { return _inGameGroupParent->GetTransform(); }
    void Initialize(AbstractInGameTimerDisplay& display) override;
    void Drive(AbstractInGameTimerDisplay& display, Character* target, bool immediately) override;
    void Release(AbstractInGameTimerDisplay& display) override { display.ResetParent(); }

private:
    Engine::RectTransform* _inGameGroupParent = nullptr;
    Engine::RectTransform* _respawnGroupParent = nullptr;
};

} // namespace Game::UI::GameScreenComponents
