#pragma once

#include "engine/math/Color.h"
#include "ui/battle/buttons/ActionButton.h"

#include <string>

namespace Engine {
class Animator;
class UIText;
} // namespace Engine

namespace Game {
class AbstractAbility;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

// Uses an ability, and shows its charges, its cooldown and how near its ultimate is.
class AbilityButton : public ActionButton {
    REFLECTED(AbilityButton)

public:
    void UpdateState(Character& target) override;
    void UpdateColor(bool disable, bool hasCooldown, float iconAlphaMult) override;

    Engine::Ref<AbstractAbility> Ability; // without one the button is hidden

protected:
    InputType ActionInputMode() const override;
    bool BlockRotationDuringDrag() const override;

private:
    struct Readiness {
        bool isDisabled = false;
        bool hasCooldown = false;
    };

    Readiness ShowCooldown(const AbstractAbility& ability, const Character& target, bool isReady) const;
    void ShowUsable(const AbstractAbility& ability, const Character& target, bool isDisabled);
    void ShowCount(const AbstractAbility& ability) const;
    void ShowBuffTime(const AbstractAbility& ability, const Character& target) const;
    void ShowPreparation(const AbstractAbility& ability) const;

    Engine::UIText* _stackCount = nullptr;     // charges left
    Engine::UIImage* _cooldownImage = nullptr; // until the next charge; what shows charges is its parent
    Engine::UIText* _abilityCounterLabel = nullptr;
    Engine::SceneObject* _abilityCounterRoot = nullptr;
    Engine::Animator* _activeEffectAnimator = nullptr; // plays when the ability becomes usable
    std::string _activeTriggerParam;
    Utils::AudioClipPlayer* _readySound = nullptr; // in the same moment
    Utils::AudioClipPlayer* _ultimateReadySound = nullptr;
    Engine::UIImage* _ultimateProgress = nullptr;
    Engine::Color _readyUltimateColor = Engine::Color::White();
    Engine::Color _unreadyUltimateColor = Engine::Color::White();
    Engine::UIText* _cooldownText = nullptr;
    Engine::UIImage* _preparation = nullptr; // fills until the ability takes effect

    Engine::Ref<AbstractAbility> _shownAbility;
    bool _isAwaited = false; // it couldn't be used since it was last usable
};

} // namespace Game::UI
