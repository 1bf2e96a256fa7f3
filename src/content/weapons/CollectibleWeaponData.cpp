/*
 * Gives collectible weapon variants their display texts and their exported form. Names are looked
 * up by localization key at each call and wrapped in the collectible color, while the export uses
 * the plain text without color. The collection exports its items one by one through the same
 * member function, and the registration at the end offers that list as "collectible_weapons".
 */
#include "content/weapons/CollectibleWeaponData.h"

#include "abilities/modificators/AbstractModificator.h"
#include "config/ids/IdSource.h"
#include "config/model/Export.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

DATA_ID_SOURCE(CollectibleWeaponId, CollectibleWeaponsDataCollection)

namespace Game {

REFLECT(CollectibleWeaponData, Data::AbstractData, FIELD(classType), FIELD(geometryId), FIELD(modificators),
        FIELD(nameLocalizationKey), FIELD(classLocalizationKey), FIELD(standartClassLocalizationKey))
REFLECT(CollectibleWeaponsDataCollection, Data::AbstractDataCollection)

std::string CollectibleWeaponData::GetFormattedName() const {
    // Looks the text up again on each call, so the result isn't tied to the text or color of an
    // earlier one.
    return UIConfig::GetColorizedString(TextsManager::GetText(nameLocalizationKey),
                                        UIConfig::Instance().collectibleColor);
}

std::string CollectibleWeaponData::GetFormattedClassName() const {
    return UIConfig::GetColorizedString(TextsManager::GetText(classLocalizationKey),
                                        UIConfig::Instance().collectibleColor);
}

std::string CollectibleWeaponData::GetFormattedStandartClassName() const {
    return "<" + TextsManager::GetText(standartClassLocalizationKey);
}

Engine::Json CollectibleWeaponData::ExportData() const {
    Engine::Json json = Engine::Json::Object();
    json.Set("id", id);
    json.Set("is_auxiliary", isAuxiliary);
    // Uncolored, unlike GetFormattedName, as color markup belongs to the display only.
    json.Set("name", TextsManager::GetText(nameLocalizationKey));
    json.Set("weapon_class", classType.Value());
    return json;
}

Engine::Json CollectibleWeaponsDataCollection::ExportData() const {
    return Data::ExportAll(GetItems(), &CollectibleWeaponData::ExportData);
}

namespace {

// Passes the exporting function itself, not a finished export.
const Data::ServerCopy collectiblesCopy("collectible_weapons", Data::Export<CollectibleWeaponsDataCollection>);

} // namespace

} // namespace Game
