#include "weapons/WeaponGeometry.h"

#include "battle_net/NetworkEnviroment.h"
#include "engine/scene/SceneObject.h"
#include "weapons/AbstractWeapon.h"

#include <algorithm>

namespace Game {

using Utils::TransformOffset;

REFLECT(WeaponGeometry::VisualSettings, Engine::NoBase, FIELD(_type), FIELD(_targetObjects))
REFLECT(WeaponGeometry::CharacterMountOptions::AbilityDependency, Engine::NoBase, FIELD(_abilityId), FIELD(_offset))
REFLECT(WeaponGeometry::CharacterMountOptions, Engine::NoBase, FIELD(_bagOffset), FIELD(_fxOffset),
        FIELD(_abilityDependencies))
REFLECT(WeaponGeometry, Utils::FastBehaviour, FIELD(_isAbility), FIELD(_mountOptions), FIELD(_visualState),
        FIELD(_visualSettings), FIELD(muzzleFlashPosition))

TransformOffset WeaponGeometry::CharacterMountOptions::GetMountTransformOffset(
    bool hasBag, const std::vector<Data::AbilityId>& equippedAbilities) const {
    TransformOffset offset = hasBag ? _bagOffset : TransformOffset();
    for (const AbilityDependency& dependency : _abilityDependencies) {
        const bool isEquipped = dependency._abilityId.IsValidValue() &&
                                std::find(equippedAbilities.begin(), equippedAbilities.end(), dependency._abilityId) !=
                                    equippedAbilities.end();
        if (isEquipped && dependency._offset.position.SqrMagnitude() > offset.position.SqrMagnitude())
            offset = dependency._offset;
    }
    return offset;
}

void WeaponGeometry::Init(AbstractWeapon& weapon) {
    if (!Vexnet::NetworkEnviroment::IsServer())
        weapon.SetMuzzleFlashRootPosition(muzzleFlashPosition);
}

void WeaponGeometry::SwitchVisual(VisualType target) {
    _visualState = target;
    for (const VisualSettings& settings : _visualSettings)
        for (Engine::SceneObject* object : settings._targetObjects)
            object->SetActive(settings._type == target);
}

} // namespace Game
