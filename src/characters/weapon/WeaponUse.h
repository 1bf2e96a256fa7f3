#pragma once

#include <utility>

namespace Game {
class AbstractWeapon;
}

namespace Game::CharacterLogic {

// A weapon that comes before the character's own two until its shots are spent.
class ForcedWeapon {
public:
    void Set(AbstractWeapon* weapon, bool endsWhenSpent, int shots, bool isChangeSeen) {
        _weapon = weapon;
        _endsWhenSpent = endsWhenSpent;
        _shots = shots;
        _isChangeSeen = isChangeSeen;
    }
    // Null while the character uses his own.
    AbstractWeapon* Current() const { return _weapon; }
    // A spent one is remembered until another was in hand.
    AbstractWeapon* Spent() const { return _spent; }
    void ForgetSpent() { _spent = nullptr; }

    void CountShot() {
        --_shots;
        EndIfSpent();
    }
    // False while it has shots.
    bool EndIfSpent() {
        if (_shots > 0)
            return false;
        if (_endsWhenSpent)
            _spent = std::exchange(_weapon, nullptr);
        return true;
    }
    // Whether the next change shows the character taking it, once.
    bool TakeChange() { return std::exchange(_isChangeSeen, false); }

private:
    AbstractWeapon* _weapon = nullptr;
    AbstractWeapon* _spent = nullptr;
    int _shots = 0;
    bool _endsWhenSpent = false;
    bool _isChangeSeen = false;
};

// The shots of a weapon that fires from the button: the player aims, and lets go.
struct ManualShots {
    void Drop() {
        count = 0;
        isAiming = false;
    }
    // Automatic weapons don't wait for it.
    bool AreReleased() const { return !isInUse || (!isAiming && count > 0); }

    bool isInUse = false; // the weapon in hand is such a one
    bool isAiming = false;
    int count = 0; // still to be fired
};

} // namespace Game::CharacterLogic
