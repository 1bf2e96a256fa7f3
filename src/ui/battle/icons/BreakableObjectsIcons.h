#pragma once

#include "characters/Health.h"
#include "engine/routine/Routine.h"
#include "ui/battle/SignRoom.h"

#include <map>

namespace Engine {
class UIImage;
}

namespace Game {
class BreakableObject;
}

namespace Game::UI {
class CustomCanvasGroup;
}

namespace Game::UI::GameScreenComponents {

// What is left of a thing that was just hit. What it lost stays a moment longer.
class BreakableObjectStatus : public Engine::Component {
    REFLECTED(BreakableObjectStatus)

public:
    bool IsActive() const { return _isActive; }
    void SetActive(bool enable);
    void IndicateHealthValueChanged(const Health& health, const Health::ChangeInfo& change);
    Engine::RectTransform& RectTransform() const;

    SignRoom::Sign sign;

private:
    Engine::Routine ShrinkLoss();

    CustomCanvasGroup* _healthBarFadeGroup = nullptr;
    Engine::UIImage* _healthBarFill = nullptr;
    Engine::UIImage* _healthBarSecondaryFill = nullptr;
    float _healthbarUpdateDelay = 1; // seconds
    float _healthbarUpdateSpeed = 1; // bars per second

    bool _isActive = false;
};

// Shows how much things can still take, over those that are being hit.
class BreakableObjectsIcons : public GameScreenComponent {
    REFLECTED(BreakableObjectsIcons)

public:
    static constexpr std::size_t MaxElements = 35;

    void Init() override;
    void LateUpdateComponent(Character* target, bool immediately) override;
    void OnGameOver() override { OnScreenDisable(); }
    void OnScreenDisable() override;

private:
    void InitElements();
    void OnHealthChanged(const BreakableObject& object, const Health::ChangeInfo& change);

    Engine::RectTransform* _root = nullptr;
    BreakableObjectStatus* _iconTemplate = nullptr;
    Engine::Vector2 _offset;

    std::vector<BreakableObjectStatus*> _freeElelements;
    std::vector<std::pair<Engine::Ref<const BreakableObject>, BreakableObjectStatus*>> _busyElelements;
    bool _isInitialized = false;
};

} // namespace Game::UI::GameScreenComponents
