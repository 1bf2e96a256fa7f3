#pragma once

#include "characters/controllable/Controllable.h"

namespace Game {

// The character stands in it while it plays an emotion. Moving and pressing a button interrupt the emotion, and the
// press then has its effect.
class EmotionControllable : public Controllable {
    REFLECTED(EmotionControllable)

public:
    static constexpr float INPUT_BLOCK_TIME = 0.35f; // seconds in which the press that began it doesn't end it

    bool IsInputBlocked() const;
    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::HideContextButton |
               Property::UseCharacterController | Property::IgnoreMountTrigger | Property::IgnoreUnmountTrigger |
               Property::ShowAbilityAssets | Property::CanCharacterDieFromCollision |
               Property::ShowSilhouetteBehindObstacles;
    }
    void ApplyInput(const PlayerInput& input) override;
    void ApplyActionInput(const PlayerActionInput& input) override;
    bool ShouldExit() const override { return _shouldInterrupt; }
    bool EndsWithFall() const override { return true; }
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;
    void OnExitStarted() override;

private:
    bool IsListening() const;

    bool _isInside = false;
    bool _shouldInterrupt = false;
    GameTime _enterStartedTime;
};

class HelpingCharacterContollable;

// An injured character lies in it, and can only crawl until a team mate has revived it.
class InjuredCharacterControllable : public Controllable {
    REFLECTED(InjuredCharacterControllable)

public:
    HelpingCharacterContollable* HealingConrollable() const { return _healingConrollable; }
    Game::Character* Healer() const;
    bool IsHealing() const { return Healer() != nullptr; }
    float ReviveMul() const; // how fast the healer revives; 0 without one

    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::HideContextButton |
               Property::UseCharacterController | Property::ShowMovementStick | Property::CanEnterWhileInjured;
    }
    void ApplyInput(const PlayerInput& input) override;
    bool ShouldExit() const override;
    void OnFixedUpdateEvent() override;

    float TURN_SPEED_MUL = 0.5f;

private:
    HelpingCharacterContollable* _healingConrollable = nullptr;
    float _direction = 0; // to which the player wants to turn
};

// Where the team mate is who revives an injured character.
class HelpingCharacterContollable : public Controllable {
    REFLECTED(HelpingCharacterContollable)

public:
    bool HostInjured() const;

    int PropertyMask() const override {
        return Property::IgnoreControllableDirectionOnEnter | Property::UseCharacterController |
               Property::ShowAbilityAssets;
    }
    bool CanEnter(const Game::Character* character) const override;
    void ApplyActionInput(const PlayerActionInput& input) override;
    bool ShouldExit() const override { return _shouldExit || !HostInjured() || !IsInReach(); }
    bool EndsWithFall() const override { return true; }
    void OnEnterStarted(Game::Character& character, ControllableEntrance& entrance) override;

private:
    // A blast may have pushed one of the two away.
    bool IsInReach() const;

    InjuredCharacterControllable* _injuredConrollable = nullptr;
    bool _shouldExit = false;
};

} // namespace Game
