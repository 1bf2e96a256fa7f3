#pragma once

#include "engine/math/Color.h"
#include "ui/battle/GameScreenComponent.h"

namespace Engine {
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;
class SegmentationFillBar;

// Shows a character's health whenever it changes.
class HealthBar : public Engine::Component {
    REFLECTED(HealthBar)

public:
    void UpdateHealthBar(const Character* target);

protected:
    HealthBar() = default;
    // Also when another one is shown from now on.
    virtual void OnHealthChanged(const Character& target, bool isOther) = 0;

private:
    const Character* _prevTarget = nullptr; // only compared
    int _prevHealth = 0;
    int _prevMaxHealth = 0;
};

// Shows what is missing.
class DefaultHealthBar : public HealthBar {
    REFLECTED(DefaultHealthBar)

protected:
    void OnHealthChanged(const Character& target, bool isOther) override;

private:
    Engine::UIImage* _healthImage = nullptr;
};

// In segments, with a second bar behind that shows for a while what was just lost.
class WideHealthBar : public HealthBar {
    REFLECTED(WideHealthBar)

protected:
    void OnHealthChanged(const Character& target, bool isOther) override;

private:
    Engine::Routine UpdateSecondaryBar();

    SegmentationFillBar* _healthFillBar = nullptr;
    SegmentationFillBar* _secondaryHealthFillBar = nullptr;
    float _healthbarUpdateSpeed = 10; // percent of a segment in a second
    float _healthbarUpdateDelay = 10; // seconds
    Engine::Color _normalHPColor = Engine::Color::White(), _lowHPColor = Engine::Color::White();
    float _lowHpThresholdPercent = 0.2f; // a share

    Engine::RoutineHandle _drain;
    float _tillHealthBarUpdateTime = 0;
};

} // namespace Game::UI

namespace Game {
class WeaponData;
} // namespace Game

namespace Game::UI::GameScreenComponents {

// The player's own state. Only its health bar is kept up to date; the panel stays hidden.
class WeaponHUD : public GameScreenComponent {
    REFLECTED(WeaponHUD)

public:
    void OnScreenEnable(Character* target) override;
    void OnScreenDisable() override;
    void LateUpdateComponent(Character* target, bool immediately) override;

    Engine::Event<Character*> onWeaponHudEnable;
    Engine::Event<Character*> onWeaponHudLateUpdate; // only while the panel is shown

protected:
    CustomCanvasGroup* _canvasGroup = nullptr;
    HealthBar* _healthBar = nullptr;

private:
    void PlaceAt(float x) const;

    float _prevLocalXPos = 0;
};

// Health, and what is left in the clip, for as long as he lives.
class ShownWeaponHUD : public WeaponHUD {
    REFLECTED(ShownWeaponHUD)

public:
    // The sign of a carried weapon.
    struct WeaponHUDElement {
        REFLECTED_RECORD(WeaponHUDElement)

        void Show(const WeaponData* shown);
        void Switch(bool selected) const;

        Engine::SceneObject* root = nullptr;
        float unselectAlpha = 0; // of the one that isn't in hand
        Engine::UIImage* imageWhite = nullptr;
        Engine::UIImage* imageOutline = nullptr;

        const WeaponData* weapon = nullptr;
    };

    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    Engine::SceneObject* _weapon = nullptr;   // hidden in seats where it can't be used
    Engine::SceneObject* _change = nullptr;   // how to take the other one, for who has two
    double _lastChangeable = 0;               // seconds of the run
    Engine::UIText* _ammoLabel = nullptr;     // what is in the clip
    Engine::UIText* _capacityLabel = nullptr; // what fits into it
    WeaponHUDElement _primaryWeapon;
    WeaponHUDElement _secondaryWeapon;
};

} // namespace Game::UI::GameScreenComponents
