#pragma once

#include "engine/animation/AnimatorController.h"
#include "ui/battle/GameScreenComponent.h"

#include <string>

namespace Engine {
class Animator;
class Material;
} // namespace Engine

namespace Game::UI {

class CustomCanvasGroup;
class CustomMeshUIElement;

// Shows the group on the animator's object while the state lasts.
class ShownInState : public Engine::StateMachineBehaviour {
    REFLECTED(ShownInState)

public:
    void OnStateEnter(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;
    void OnStateExit(Engine::Animator& animator, const Engine::AnimatorStateInfo& state, int layer) override;

private:
    void SetShown(const Engine::Animator& animator, bool isShown) const;

    std::string _part; // the path of another object below the animated one
};

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

// Reddens the edges of the screen while the player is about to fall.
class LowHealthEffect : public GameScreenComponent {
    REFLECTED(LowHealthEffect)

public:
    void OnScreenEnable(Character* target) override;
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    Engine::Animator* _animator = nullptr;
    std::string _param; // switches the effect
    CustomMeshUIElement* _customMeshUIElement = nullptr;
    Engine::Material* _defaultMaterial = nullptr;
    Engine::Material* _censoredMaterial = nullptr; // where no blood may be shown
};

// Warns of a connection that makes the battle jump.
class BadConnectionUiElement : public GameScreenComponent {
    REFLECTED(BadConnectionUiElement)

public:
    void LateUpdateComponent(Character* target, bool immediately) override;

private:
    CustomCanvasGroup* _badConnectionCanvasGroup = nullptr;
};

} // namespace Game::UI::GameScreenComponents
