#pragma once

#include "config/ids/Ids.h"
#include "core/frame/FastBehaviour.h"
#include "core/util/TransformRecords.h"

#include <vector>

namespace Game {

class AbstractWeapon;

// The visible model of a weapon.
class WeaponGeometry : public Utils::FastBehaviour {
    REFLECTED(WeaponGeometry)

public:
    enum class VisualType : std::uint8_t { None = 0, Default = 1, Unfolded = 2 };

    // What is shown in one state.
    struct VisualSettings {
        REFLECTED_RECORD(VisualSettings)
        VisualType _type = VisualType::None;
        std::vector<Engine::SceneObject*> _targetObjects;
    };

    // How the model sits on its character.
    struct CharacterMountOptions {
        REFLECTED_RECORD(CharacterMountOptions)
        struct AbilityDependency {
            REFLECTED_RECORD(AbilityDependency)
            Data::AbilityId _abilityId;
            Utils::TransformOffset _offset;
        };

        // The one that moves it farthest counts.
        Utils::TransformOffset GetMountTransformOffset(bool hasBag,
                                                       const std::vector<Data::AbilityId>& equippedAbilities) const;

        Utils::TransformOffset _bagOffset;
        Utils::TransformOffset _fxOffset;
        std::vector<AbilityDependency> _abilityDependencies;
    };

    virtual void Init(AbstractWeapon& weapon);
    void SwitchVisual(VisualType target);
    const CharacterMountOptions& MountOptions() const { return _mountOptions; }

private:
    bool _isAbility = false;
    CharacterMountOptions _mountOptions;
    VisualType _visualState = VisualType::Default;
    std::vector<VisualSettings> _visualSettings;
    Engine::Vector3 muzzleFlashPosition;
};

} // namespace Game
