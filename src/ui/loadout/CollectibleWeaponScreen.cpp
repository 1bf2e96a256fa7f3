/*
 * Lets the player look through one weapon and the collectible variants of its class, and equip one
 * of these looks. Init settles which weapon it is about, Records builds the choices from it, and
 * Show draws the one being looked at. Equip sends the current record's variant to the server
 * through LoadoutActions. Ownership, equipped state and news are asked from LoadoutLook on each
 * call, so nothing here has to be refreshed when the account changes.
 */
#include "ui/loadout/CollectibleWeaponScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"

namespace Game::UI {

REFLECT(CollectibleWeaponScreen, AbstractCatalogueScreen, FIELD(_weaponsRenderView), FIELD(_propertiesView),
        FIELD(_nameLabel), FIELD(_infoLabel), FIELD(_lockedInfoGroup))

void CollectibleWeaponScreen::Init() {
    // A weapon given through SetData stays. Without one, the primary weapon of the active preset
    // is taken.
    if (!_weaponData)
        _weaponData =
            WeaponIdExtensions::GetData(Account::Instance().GetPresetPrimaryWeapon(Account::Instance().ActivePreset()));
}

const Data::AbstractData* CollectibleWeaponScreen::Subject() const {
    return _weaponData;
}

// The weapon without a variant comes first, then the owned variants, then the others. Within both
// groups the collection's order stays: with A locked, B owned, C locked and D owned, the result is
// plain, B, D, A, C.
std::vector<CollectibleWeaponChoice> CollectibleWeaponScreen::Records() {
    if (!_weaponData) // a newer configuration may lack it
        return {};
    std::vector<CollectibleWeaponChoice> choices = {{.weapon = _weaponData}};
    for (const bool isOwned : {true, false})
        for (const CollectibleWeaponData* variant : CollectibleWeaponsDataCollection::Instance().GetItems())
            if (const CollectibleWeaponChoice choice{_weaponData, variant};
                variant->classType == _weaponData->classType && IsOwned(choice) == isOwned)
                choices.push_back(choice);
    return choices;
}

bool CollectibleWeaponScreen::IsEquipped(const CollectibleWeaponChoice& choice) const {
    return LoadoutLook::Of(choice).isEquipped;
}

bool CollectibleWeaponScreen::IsOwned(const CollectibleWeaponChoice& choice) const {
    return LoadoutLook::Of(choice).isOwned;
}

bool CollectibleWeaponScreen::IsNew(const CollectibleWeaponChoice& choice) const {
    return LoadoutLook::Of(choice).isNew;
}

// The filter is ignored, since the records are not split by one; the alerts of the whole class go
// at once.
void CollectibleWeaponScreen::ForgetNews(int) {
    if (_weaponData)
        AlertManager::DeactivateAlerts<CollectibleWeaponAlert>(_weaponData->classType);
}

void CollectibleWeaponScreen::Disable() {
    _weaponsRenderView->Release();
}

void CollectibleWeaponScreen::Show(CollectibleWeaponChoice& choice) {
    // Null stands for the weapon without a variant, so each use below falls back to the weapon's
    // own model, name or power.
    const CollectibleWeaponData* variant = choice.collectible;
    _weaponsRenderView->Prepare(
        ERenderSceneType::Dynamic_SingleWeaponDefault,
        StaticWeaponRenderer::Describe(*_weaponData, nullptr, variant ? variant->geometryId : _weaponData->geometryId));
    _propertiesView->SetObjectActive(IsOwned(choice));
    _propertiesView->SetData(*_weaponData, variant);
    _nameLabel->SetText(variant ? variant->GetFormattedName() : _weaponData->GetFullFormattedName(false));
    // Owned weapons show their properties in the view above; for locked ones this label gives just
    // the power.
    _infoLabel->SetText(IsOwned(choice) ? std::string() : WeaponPropertiesView::GetPowerString(*_weaponData, variant));
    _lockedInfoGroup->SetActive(!IsOwned(choice));
    if (variant)
        AlertManager::DeactivateAlerts<CollectibleWeaponAlert>(variant->CollectibleWeaponId());
}

void CollectibleWeaponScreen::Equip() {
    // The variant and the weapon are copied into the lambdas, because the answer can arrive when
    // another record is current.
    const CollectibleWeaponData* variant = CurrentRecord()->collectible;
    const auto tell = [variant, weapon = _weaponData] {
        if (variant)
            Report(
                "GetCollectionWeapon",
                {{"collectionWeapon", Utils::StringUtils::ToUpper(TextsManager::GetText(variant->nameLocalizationKey))},
                 {"weapon", Utils::StringUtils::ToUpper(TextsManager::GetText(weapon->firstName))}});
    };
    // Choosing the plain weapon sends a default id in place of a variant's, and nothing is
    // reported for it.
    Operation<Meta::ChangeCollectibleWeaponRequest>{.isWaitingHeard = true, .done = tell}.Run(
        [weapon = _weaponData->WeaponId(),
         id = variant ? variant->CollectibleWeaponId() : Data::CollectibleWeaponId()](auto done, auto refused) {
            LoadoutActions::Instance().ChangeWeaponCollectibleId(weapon, id, done, refused);
        });
}

} // namespace Game::UI
