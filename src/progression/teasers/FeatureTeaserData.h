#pragma once

#include "config/model/AbstractDataCollection.h"
#include "content/look/FeaturePopupData.h"
#include "progression/schedule/Schedule.h"

namespace Game {

class ProductPlacement;
class SaleBanner;
class SOAction;

// Announces something new while the schedule has it on: a popup, and where its button leads.
class AbstractFeatureTeaserData : public Data::AbstractData, public ISchedulable {
    REFLECTED(AbstractFeatureTeaserData)

public:
    Data::AbstractData* Init() override { return this; }
    // With the player's own looks and the button's action.
    virtual UI::FeaturePopupData PopupMessageData() const;
    virtual bool IsActive(std::int32_t ignoredFilters) const;
    virtual void OnClick() const = 0;

    Data::FeatureTeaserId FeatureTeaserId() const { return Data::FeatureTeaserId(id); }
    bool HasPopupMessage() const { return hasPopupMessage; }
    bool ShowTimer() const { return hasPopupMessage && _showTimer; }
    bool UseAlternativePopupView() const { return _useAlternativePopupView; }

    // Remembered on this device.
    bool WasFeaturePopupMessageShown() const;
    void MarkFeaturePopupMessageAsShown() const;

protected:
    AbstractFeatureTeaserData() = default;

    // What the popup's button does, once the popup is gone.
    virtual void OnPopupButtonClick() const = 0;
    const UI::FeaturePopupData& StoredPopupData() const { return _popupMessageData; }

private:
    std::string WAS_FEATURE_POPUP_MESSAGE_SHOWN() const;

    bool hasPopupMessage = false;
    UI::FeaturePopupData _popupMessageData;
    bool _showTimer = false;
    bool _useAlternativePopupView = false;
};

class HeroFeatureTeaserData : public AbstractFeatureTeaserData {
    REFLECTED(HeroFeatureTeaserData)

public:
    void OnClick() const override {}

protected:
    void OnPopupButtonClick() const override;

private:
    ProductPlacement* _productPlacement = nullptr; // where the hero is sold
    SOAction* _onPopupButtonClickAction = nullptr; // leads to what the heroes' page doesn't show, such as a prize
};

class WeaponFeatureTeaserData : public AbstractFeatureTeaserData {
    REFLECTED(WeaponFeatureTeaserData)

public:
    // No longer once the player has the weapon.
    bool IsActive(std::int32_t ignoredFilters) const override;
    void OnClick() const override;

    Data::WeaponId weaponId;

protected:
    void OnPopupButtonClick() const override { OnClick(); }
};

class SaleTeaserData : public AbstractFeatureTeaserData {
    REFLECTED(SaleTeaserData)

public:
    void OnClick() const override {}

protected:
    // The same as the sale's banner.
    void OnPopupButtonClick() const override;

private:
    SaleBanner* _saleBanner = nullptr;
};

class FeatureTeaserDataCollection : public Data::DataCollection<FeatureTeaserDataCollection> {
    REFLECTED(FeatureTeaserDataCollection)
};

} // namespace Game
