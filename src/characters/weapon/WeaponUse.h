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
        _mustUseWeapon = weapon;
        _resetMustUseWeaponAfterUsage = endsWhenSpent;
        _mustUseWeaponRemainingShots = shots;
        _useSwitchAnimationForMustUseWeapon = isChangeSeen;
    }
    // Null while the character uses his own.
    AbstractWeapon* Current() const { return _mustUseWeapon; }
    // A spent one is remembered until another was in hand.
    AbstractWeapon* Spent() const { return _prevMustUseWeapon; }
    void ForgetSpent() { _prevMustUseWeapon = nullptr; }

    void CountShot() {
        --_mustUseWeaponRemainingShots;
        EndIfSpent();
    }
    // False while it has shots.
    bool EndIfSpent() {
        if (_mustUseWeaponRemainingShots > 0)
            return false;
        if (_resetMustUseWeaponAfterUsage)
            _prevMustUseWeapon = std::exchange(_mustUseWeapon, nullptr);
        return true;
    }
    // Whether the next change shows the character taking it, once.
    bool TakeChange() { return std::exchange(_useSwitchAnimationForMustUseWeapon, false); }

private:
    AbstractWeapon* _mustUseWeapon = nullptr;
    AbstractWeapon* _prevMustUseWeapon = nullptr;
    int _mustUseWeaponRemainingShots = 0;
    bool _resetMustUseWeaponAfterUsage = false;
    bool _useSwitchAnimationForMustUseWeapon = false;
};

// The shots of a weapon that fires from the button: the player aims, and lets go.
struct ManualShots {
    void Drop() {
        manualShotsCount = 0;
        isInManualAimMode = false;
    }
    // Automatic weapons don't wait for it.
    bool AreReleased() const { return !isCurrentWeaponManual || (!isInManualAimMode && manualShotsCount > 0); }

    bool isCurrentWeaponManual = false;
    bool isInManualAimMode = false;
    int manualShotsCount = 0; // still to be fired
};

} // namespace Game::CharacterLogic
