/*
 * Fills the description of a weapon kit: the kit's item list yields a weapon id, the id yields the
 * weapon's data, and the properties view shows them. If either lookup finds nothing, the view is
 * hidden and isn't filled.
 */
#include "ui/shop/WeaponKitDescriptionView.h"

#include "config/ids/IdExtensions.h"
#include "content/weapons/WeaponData.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "shop/ItemsListExtensions.h"
#include "shop/products/Kits.h"
#include "ui/loadout/WeaponPropertiesView.h"

namespace Game::UI {

REFLECT(WeaponKitDescriptionView, KitDescriptionView, FIELD(_properties))

void WeaponKitDescriptionView::SetData(const AbstractKit& kit) {
    const Game::ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    const WeaponData* weapon = list ? WeaponIdExtensions::GetData(list->GetAnyWeaponId()) : nullptr;
    _properties->SetObjectActive(weapon);
    if (weapon)
        _properties->SetData(*weapon);
}

} // namespace Game::UI
