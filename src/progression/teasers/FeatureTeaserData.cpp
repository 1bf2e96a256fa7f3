/*
 * Settles for each kind of teaser whether it is on, what its popup holds and where a click leads.
 * PopupMessageData hands out the stored popup with a callback into OnPopupButtonClick, which the
 * subclasses answer in their own ways. Whether a popup was shown is kept in PlayerPrefs, and
 * marking it is left to the caller.
 */
#include "progression/teasers/FeatureTeaserData.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "config/ids/IdSource.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/base/Format.h"
#include "engine/reflect/Needed.h"
#include "engine/scene/MayBeMissing.h"
#include "guide/IScreens.h"
#include "guide/SOAction.h"
#include "progression/schedule/ScheduleConfig.h"
#include "shop/offers/SaleBanner.h"
#include "shop/products/ProductPlacement.h"

DATA_ID_SOURCE(FeatureTeaserId, FeatureTeaserDataCollection)

namespace Game {

REFLECT(AbstractFeatureTeaserData, Data::AbstractData, FIELD(hasPopupMessage), FIELD(_popupMessageData),
        FIELD(_showTimer), FIELD(_useAlternativePopupView))
REFLECT(HeroFeatureTeaserData, AbstractFeatureTeaserData,
        FIELD(_productPlacement, Engine::NoPatch | Engine::MayBeMissing),
        FIELD(_onPopupButtonClickAction, Engine::NoPatch | Engine::MayBeMissing))
REFLECT(WeaponFeatureTeaserData, AbstractFeatureTeaserData, FIELD(weaponId))
REFLECT(SaleTeaserData, AbstractFeatureTeaserData, FIELD(_saleBanner, Engine::Needed))
REFLECT(FeatureTeaserDataCollection, Data::AbstractDataCollection)

UI::FeaturePopupData AbstractFeatureTeaserData::PopupMessageData() const {
    // A copy, so that the looks and the callback filled in below leave the configured record as it
    // was.
    UI::FeaturePopupData data = _popupMessageData;
    if (auto display = data.characterDisplayData.WithPresetLooks())
        data.characterDisplayData = std::move(*display);
    // The callback holds a bare pointer to this record, so the record must outlive the popup data.
    data.onButtonClick = [this] {
        OnPopupButtonClick();
    };
    return data;
}

bool AbstractFeatureTeaserData::IsActive(std::int32_t ignoredFilters) const {
    return ScheduleConfig::Instance().IsInstanceActive(this, ignoredFilters);
}

std::string AbstractFeatureTeaserData::WAS_FEATURE_POPUP_MESSAGE_SHOWN() const {
    // One key for each record id: 7 gives WasFeature7PopupMessageShown.
    return Engine::Format("WasFeature{0}PopupMessageShown", id);
}

bool AbstractFeatureTeaserData::WasFeaturePopupMessageShown() const {
    // The key's presence counts, not its value.
    return PlayerPrefs::HasKey(WAS_FEATURE_POPUP_MESSAGE_SHOWN());
}

void AbstractFeatureTeaserData::MarkFeaturePopupMessageAsShown() const {
    PlayerPrefs::SetInt(WAS_FEATURE_POPUP_MESSAGE_SHOWN(), 1);
}

void HeroFeatureTeaserData::OnPopupButtonClick() const {
    // A configured action wins over all below. Without one the popup's kind decides, and the shop
    // comes last; if nothing fits, the button does nothing.
    if (_onPopupButtonClickAction)
        return _onPopupButtonClickAction->Execute();
    using enum UI::FeaturePopupData::ViewType;
    const UI::FeaturePopupData& popup = StoredPopupData();
    if (popup.ShowsHero() || popup.viewType == AssetReferenceBackground)
        IScreens::Current()->ActivateOperatorsScreen(Account::Instance().ActivePreset(),
                                                     HeroIdExtensions::GetData(popup.heroId));
    else if (_productPlacement)
        IScreens::Current()->ActivateShopScreen(_productPlacement->TabId(), _productPlacement->id);
}

bool WeaponFeatureTeaserData::IsActive(std::int32_t ignoredFilters) const {
    // An unlocked weapon ends the teaser before the schedule is asked, whatever filters are
    // ignored.
    return !Account::Instance().IsWeaponUnlocked(weaponId) && AbstractFeatureTeaserData::IsActive(ignoredFilters);
}

void WeaponFeatureTeaserData::OnClick() const {
    const WeaponData* weapon = WeaponIdExtensions::GetData(weaponId);
    // An unknown weapon gives false here, the same as a primary one, and passes on a null weapon.
    IScreens::Current()->ActivateWeaponsScreen(Account::Instance().ActivePreset(), weapon && !weapon->IsPrimary(),
                                               weapon);
}

void SaleTeaserData::OnPopupButtonClick() const {
    if (_saleBanner)
        _saleBanner->OnClick();
}

} // namespace Game
