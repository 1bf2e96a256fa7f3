#pragma once

namespace Game {

// A weapon that must be set up before it can fire.
class MountableWeapon {
public:
    virtual ~MountableWeapon() = default;
    virtual bool Mounted() const = 0;
    virtual void SetMounted(bool value) = 0;
};

} // namespace Game
