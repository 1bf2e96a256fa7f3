#pragma once

#include "characters/AbstractLogic.h"
#include "characters/input/PlayerInput.h"

#include <memory>
#include <optional>

namespace Game {

class AbstractAbility;
class PressQueue;
struct PlayerActionInput;

// A stick on the screen, or of a gamepad.
struct StickState {
    bool isPressed = false;
    Engine::Vector2 offset;       // from where it was pressed, in pixels
    float distanceNormalized = 0; // 0 to 1
};

namespace CharacterLogic {

// The one door through which input reaches the character, whoever gives it: a player's device, a bot or a recording.
class InputLogic : public AbstractLogic {
    REFLECTED(InputLogic)

public:
    // What the character can't do now.
    struct ActionRestrictions {
        static constexpr ActionRestrictions TotalRestrictions() {
            return {true, true, true, true, true, true, true, true, true, true};
        }

        bool firstAbility = false;
        bool secondAbility = false;
        bool dash = false;
        bool crouch = false;
        bool weaponSwitch = false;
        bool weaponReload = false;
        bool contextAction = false;
        bool controllableEnter = false;
        bool controllableAction = false;
        bool manualFire = false;
    };

    // Completes a device's record: turning the camera becomes the direction to face. Either stick may be missing;
    // turnDirection turns by so many degrees more. A driver may steer with two buttons instead: -1 to 1.
    void ModifyInput(PlayerInput& modified, const StickState* cameraStick, const StickState* movementStick,
                     float turnDirection, std::optional<int> steering = {});
    void ApplyInput(const PlayerInput& applied);
    // In every frame, also with an empty record: what isn't possible at once waits for its moment (PressQueue).
    void ApplyActionInput(const PlayerActionInput& actionInput);
    ActionRestrictions CollectActionRestrictions() const;

    InputLogic();
    ~InputLogic() override;

    void ResetDirection();
    float DirectionSpeed() const { return _directionSpeed; }
    float Direction() const { return _direction; }
    void SetDirection(float value) { _direction = value; }
    // While somebody holds it, the character keeps its facing.
    int RotationFreezes() const { return _rotationFreezes; }
    void SetRotationFreezes(int value);

    void OnStart(int& freeNetworkId) override;
    void OnRevive() override;
    void SetActive(bool isActive) override { ResetDirection(); }
    void ClientUpdate() override;
    void AnimatorMoveEvent(float dt) override;

    PlayerInput input;
    float DirectionInControllable = 0; // of a weapon that is aimed from inside, seen from the controllable

private:
    bool IsReplaying() const;
    // As it rolls, since whoever brakes still rolls ahead; from a stand as the driver wants.
    bool IsDrivenBack(float speed);
    // The direction to drive in; the car follows it.
    float Steer(int steering);
    bool HasRestriction(int restriction) const; // bits of BuffData::Restrictions
    bool CheckBaseAbilityRestrictions(const AbstractAbility& ability) const;

    GameTime _lastActionInputSequenceTiming;
    float _directionSpeed = 10;
    float _turnIntensity = 0.1f;
    float _turnDamp = 0.95f;
    std::unique_ptr<PressQueue> _presses;
    int _rotationFreezes = 0;
    float _direction = 0;
    float _directionVelocity = 0; // degrees per second, of a driver who steers with buttons
    Engine::Vector3 _drivenFrom;  // in the last frame
    GameTime _rolledAt;
    bool _isDrivenBack = false;
    Engine::Vector2 _prevCameraStickDelta;
};

} // namespace CharacterLogic
} // namespace Game
