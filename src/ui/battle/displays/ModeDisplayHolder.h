#pragma once

#include "battle/BattleManager.h"
#include "engine/object/Ref.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "ui/battle/GameScreenComponent.h"

namespace Game::UI::GameScreenComponents {

// A place of the screen that each mode fills in its own way. It makes an instance of the display that the configuration
// names for the battle's mode, or of one that a battle module gives it, and drives that in every frame.
template <class Display>
class ModeDisplayHolder : public GameScreenComponent {
public:
    Display* CustomDisplay() const { return _display.Get(); }

    void PrepareForBattle() override { DestroyDisplay(); }
    void OnScreenEnable(Character* target) override { _hasNoDisplay = false; }
    void OnScreenDisable() override {
        DestroyDisplay();
        _hasNoDisplay = false;
    }
    void LateUpdateComponent(Character* target, bool immediately) override {
        if (!_display && !_hasNoDisplay && BattleManager::Instance()) {
            if (const Display* found = FindTemplate(BattleManager::Instance()->MissionType()))
                SetDisplay(*found);
            else
                _hasNoDisplay = true; // until the screen is shown anew
        }
        if (_display)
            Drive(*_display, target, immediately);
    }

protected:
    void SetDisplay(const Display& displayTemplate) {
        DestroyDisplay();
        _display = &Engine::Instantiate(displayTemplate, &DisplayParent());
        _display->template GetComponent<Engine::RectTransform>()->SetAnchoredPosition({});
        Initialize(*_display);
    }

    virtual const Display* FindTemplate(MissionType mission) const = 0;
    virtual Engine::Transform& DisplayParent() const { return GetTransform(); }
    virtual void Initialize(Display& display) = 0;
    virtual void Drive(Display& display, Character* target, bool immediately) = 0;
    // Before it is destroyed.
    virtual void Release(Display& display) {}

private:
    void DestroyDisplay() {
        if (!_display)
            return;
        Release(*_display);
        Engine::Destroy(&_display->GetSceneObject());
        _display = nullptr;
    }

    Engine::Ref<Display> _display;
    bool _hasNoDisplay = false;
};

} // namespace Game::UI::GameScreenComponents
