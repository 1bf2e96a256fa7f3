#pragma once

#include <memory>
#include <string>

namespace Game {

// What the tutorial says, in the player's language and for his controls.
class ITutorialTipTextCollection {
public:
    virtual ~ITutorialTipTextCollection() = default;
    // For what he plays with now: keys and mouse, a gamepad, or his fingers.
    static std::unique_ptr<ITutorialTipTextCollection> Create();

    virtual std::string GetMoveTipText() const = 0;
    virtual std::string GetDirectionTipText() const = 0;
    virtual std::string GetRunToAttackText() const = 0;
    virtual std::string GetEnterCarText() const = 0;
    virtual std::string GetDriveCarText() const = 0;
    virtual std::string GetExitCarText() const = 0;
    virtual std::string GetThrowGrenadeText() const = 0;
    virtual std::string GetEnterMachineGunText() const = 0;
    virtual std::string GetFireMachineGunText() const = 0;
};

std::string KeyOf(int actionId);
// As short as it stands on the gamepad, or the key while the player has none in his hands.
std::string ButtonOf(int actionId);
// Forward, left, back and right, as a list.
std::string ButtonsToMove();
// By gamepad, whose player may have chosen other buttons for that.
bool WalksWithStick();

} // namespace Game
