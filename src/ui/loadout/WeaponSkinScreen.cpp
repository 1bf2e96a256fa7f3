/*
 * Lists the looks of one weapon for the catalogue base class, shows the chosen one on the weapon
 * and equips it. The skin records are shared and their state is asked for with the skin alone, so
 * Records points them at this weapon and notes their former one in _ownWeapons. Disable must
 * follow to put those ids back. The stock look is a record made here once and placed in front of
 * the sorted rest.
 */
#include "ui/loadout/WeaponSkinScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponLooks.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"
#include "ui/preview/StaticRenderers.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(WeaponSkinScreen, AbstractCatalogueScreen, FIELD(_weaponsRenderView), FIELD(_nameLabel), FIELD(_infoLabel))

void WeaponSkinScreen::Init() {
    if (!_weaponData)
        _weaponData =
            WeaponIdExtensions::GetData(Account::Instance().GetPresetPrimaryWeapon(Account::Instance().ActivePreset()));
}

const Data::AbstractData* WeaponSkinScreen::Subject() const {
    return _weaponData;
}

std::vector<const WeaponSkinData*> WeaponSkinScreen::Records() {
    if (!_weaponData) // a newer configuration may lack it
        return {};
    const Account& account = Account::Instance();
    const Data::WeaponClass type = _weaponData->classType;
    // Owned skins come before the others because false is less than true, then rarity rises: an
    // owned one of rarity 3 precedes a missing one of rarity 1. With upper_bound, equal ones keep
    // their order in the collection.
    const auto order = [this](const WeaponSkinData* skin) {
        return std::pair(!IsOwned(*skin), skin->rarity);
    };
    std::vector<const WeaponSkinData*> skins;
    for (WeaponSkinData* skin : WeaponSkinsDataCollection::Instance().GetItems()) {
        // try_emplace keeps the first entry, so a second call before Disable doesn't take the
        // borrowed id for the skin's own. The id is switched before IsOwned is asked.
        _ownWeapons.try_emplace(skin, skin->weaponId);
        skin->weaponId = _weaponData->WeaponId();
        if (!skin->hideIfLocked || IsOwned(*skin) || account.GetWeaponSkinShards(skin->WeaponSkinId(), type) > 0)
            skins.insert(std::ranges::upper_bound(skins, order(skin), {}, order), skin);
    }
    if (!_stockSkin) {
        _stockSkin = &Engine::ConfigAsset::Create<WeaponSkinData>();
        _stockSkin->name = UIConfig::Instance().stockSkinName;
        _stockSkin->requiredShards = 0;
    }
    _stockSkin->weaponId = _weaponData->WeaponId();
    skins.insert(skins.begin(), _stockSkin);
    return skins;
}

int WeaponSkinScreen::FilterOf(const WeaponSkinData& skin) const {
    return static_cast<int>(skin.rarity);
}

bool WeaponSkinScreen::IsEquipped(const WeaponSkinData& skin) const {
    return LoadoutLook::Of(skin).isEquipped;
}

bool WeaponSkinScreen::IsOwned(const WeaponSkinData& skin) const {
    return LoadoutLook::Of(skin).isOwned;
}

bool WeaponSkinScreen::IsNew(const WeaponSkinData& skin) const {
    return LoadoutLook::Of(skin).isNew;
}

// At what the weapon wears, or else at the last one that was unlocked for it.
int WeaponSkinScreen::FirstIndex(const std::vector<ScrollRecord>& skins) const {
    // Index 0 is the stock look, which remains if nothing else fits. With unlocked skins at 1 and
    // 2, a locked one at 3 and none equipped, the result is 2.
    int last = 0;
    for (std::size_t i = 0; i < skins.size(); ++i) {
        const auto& skin = *skins[i].As<const WeaponSkinData>();
        if (!skin.WeaponSkinId().IsValidValue())
            continue;
        if (IsEquipped(skin))
            return static_cast<int>(i);
        if (Account::Instance().IsWeaponSkinUnlocked(skin.WeaponSkinId(), _weaponData->classType))
            last = static_cast<int>(i);
    }
    return last;
}

void WeaponSkinScreen::ForgetNews(int rarity) {
    // Gathered first and ended together, so that no alert is ended while the loop still goes over
    // them.
    std::vector<const AbstractAlert*> seen;
    if (!_weaponData)
        return;
    for (const WeaponSkinAlert* alert : AlertManager::GetAlerts<WeaponSkinAlert>(_weaponData->classType))
        if (const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(alert->skinId);
            skin && FilterOf(*skin) == rarity)
            seen.push_back(alert);
    AlertManager::DeactivateAlerts(seen);
}

void WeaponSkinScreen::Disable() {
    // The exchange also empties the map, so the next opening notes the ids afresh.
    for (const auto& [skin, weapon] : std::exchange(_ownWeapons, {}))
        skin->weaponId = weapon;
    _weaponsRenderView->Release();
}

void WeaponSkinScreen::Show(const WeaponSkinData& skin) {
    _weaponsRenderView->Prepare(ERenderSceneType::Dynamic_SingleWeaponDefault,
                                StaticWeaponRenderer::Describe(*_weaponData, &skin));
    _nameLabel->SetText(skin.GetFormatedName());
    _infoLabel->SetText(IsOwned(skin) ? std::string()
                                      : PopupMessageManager::GetNotEnoughShardsMessageString(skin.GetFormatedName(),
                                                                                             skin.rarity, false));
    // Looking at a skin ends its alert, for this weapon class only.
    AlertManager::DeactivateAlerts<WeaponSkinAlert>(skin.WeaponSkinId(), _weaponData->classType);
}

void WeaponSkinScreen::Equip() {
    LoadoutEditing::ChangeWeaponSkin(_weaponData->WeaponId(), CurrentRecord()->WeaponSkinId());
}

} // namespace Game::UI
