/*
 * Declares a controllable that ties its occupant to a separate DrivenObject and to the ability
 * behind it. The overrides take the occupant's input and follow him through entering, leaving and
 * death.
 */
#pragma once

#include "characters/controllable/Controllable.h"

namespace Game {

class DrivenObject;
class RemoteControllableAbility;

// The character stands in it while it steers something from afar.
class RemoteControllable : public Controllable {
    REFLECTED(RemoteControllable)

public:
    const Game::DrivenObject* DrivenObjectTemplate() const { return _drivenObjectTemplate; }
    Game::DrivenObject* DrivenObject() const { return _drivenObject; }

    // networkId is a non-const reference, so the caller passes its own variable and must expect it
    // to come back changed.
    void Init(Game::Character* owner, RemoteControllableAbility& ability, Vexnet::NetworkIdentity& spawner,
              int& networkId);
    void ApplyOwner(Game::Character& owner);

    // UseCharacterController is set here and missing from the mask of RollingBallControllable,
    // whose occupant is moved by a rigidbody instead.
    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::UseCharacterController |
               Property::ShowMovementStick | Property::ShowAbilityAssets | Property::CanCharacterDieFromCollision |
               Property::ShowSilhouetteBehindObstacles | Property::HideEmotionsHud;
    }
    void ApplyInput(const PlayerInput& input) override;
    void ApplyActionInput(const PlayerActionInput& input) override;
    float GetActionButtonProgress() const override;
    bool CanEnter(const Game::Character* character) const override;
    bool ShouldExit() const override;
    bool EndsWithFall() const override { return true; }
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitStarted() override;
    void OnExitFinished() override;
    void OnCharacterDeath() override;

private:
    const Game::DrivenObject* _drivenObjectTemplate = nullptr;
    float _exitDelay = 0.25f; // seconds in which the owner sees it end
    // Null at first, and DrivenObject() hands it out unchecked, so callers must be ready for null.
    Game::DrivenObject* _drivenObject = nullptr;
    RemoteControllableAbility* _ability = nullptr;
    Engine::Ref<Game::Character> _owner;
};

} // namespace Game
