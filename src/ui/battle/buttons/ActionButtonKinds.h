#pragma once

#include "config/ids/Ids.h"
#include "ui/battle/buttons/ActionButton.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
class Sprite;
class UIText;
} // namespace Engine

namespace Game {
class Controllable;
class DrivenObject;
} // namespace Game

namespace Game::UI {

namespace GameScreenComponents {
class ScreenJoystick;
}

// How often the weapon in hand can still be reloaded, where that is counted.
class ReloadCountIndicator : public Engine::Component {
    REFLECTED(ReloadCountIndicator)

public:
    void UpdateIndicator(const Character& target);

private:
    Engine::UIText* _reloadCountLabel = nullptr;

    int _prevReloads = -1;
    int _prevMax = -1;
};

// Fires weapons that don't fire by themselves. The finger that presses it also turns the camera.
class FireButton : public ActionButton {
    REFLECTED(FireButton)

public:
    void Init() override;
    void UpdateState(Character& target) override;

protected:
    void OnPointerDown(Engine::PointerEventData& pointer) override;
    void OnPointerUp(Engine::PointerEventData& pointer) override;
    void OnDrag(Engine::PointerEventData& pointer) override;
    void OnEndDrag(Engine::PointerEventData& pointer) override;

private:
    ReloadCountIndicator* _reloadCountIndicator = nullptr;
    GameScreenComponents::ScreenJoystick* _cameraStick = nullptr;
};

class ReloadButton : public ActionButton {
    REFLECTED(ReloadButton)

public:
    void UpdateState(Character& target) override;

private:
    ReloadCountIndicator* _reloadCountIndicator = nullptr;
};

// Its icon is the weapon that isn't in hand. It stays hidden.
class SwitchWeaponButton : public ActionButton {
    REFLECTED(SwitchWeaponButton)

public:
    void UpdateState(Character& target) override;

protected:
    void ShowOther(const Character& target) const;
};

// For fingers. At a desk its key stands beside the weapon.
class ShownSwitchWeaponButton : public SwitchWeaponButton {
    REFLECTED(ShownSwitchWeaponButton)

public:
    void UpdateState(Character& target) override;
};

// Never seen: a touch screen has no room for crouching, and at a desk its key stands in its place.
class CrouchButton : public ActionButton {
    REFLECTED(CrouchButton)

public:
    void UpdateState(Character& target) override;

private:
    Engine::Sprite* _crouchSprite = nullptr;
    Engine::Sprite* _unCrouchSprite = nullptr;
    Engine::Ref<Engine::UIImage> _keySign; // only there for keys
};

// A dash without charges.
class DashButton : public ActionButton {
    REFLECTED(DashButton)

public:
    void UpdateState(Character& target) override;
};

// Gets into vehicles, seats and mounted weapons and out of them.
class ContextButton : public ActionButton {
    REFLECTED(ContextButton)

public:
    void UpdateState(Character& target) override;

private:
    bool IsHiddenInside(const Controllable& controllable) const;

    Engine::Sprite* _enterControllableSprite = nullptr;
    Engine::Sprite* _leaveControllableSprite = nullptr; // when the controllable has none of its own
    bool _isAlternativeControllableExit = false;        // stands where the steering buttons leave room
};

// What a seat or a vehicle can do besides moving, or the weapon of what is steered from afar.
class ControllableAbilityButton : public ActionButton {
    REFLECTED(ControllableAbilityButton)

public:
    void UpdateState(Character& target) override;

private:
    // Whether there is anything left to fire.
    bool ShowRemoteWeapon(const DrivenObject& driven, bool isReady);

    Engine::RectTransform* _iconRoot = nullptr;
    Engine::Vector2 _machinegunIconWidthAndHeight{100, 100};
    Engine::Vector2 _remoteControllableIconWidthAndHeight{100, 100};
    Engine::SceneObject* _capacityCounterRoot = nullptr;
    Engine::UIText* _capacityCount = nullptr;
    Engine::Animator* _activeEffectAnimator = nullptr;
    std::string _activeTriggerParam = "active_trigger"; // when it can be used again

    bool _prevCanUse = false;
};

// Steers a vehicle where the player doesn't use the stick for that.
class ControllableSteerButton : public ActionButton {
    REFLECTED(ControllableSteerButton)

public:
    void UpdateState(Character& target) override;
};

} // namespace Game::UI
