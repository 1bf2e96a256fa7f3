#pragma once

#include "ui/framework/CatalogueScreen.h"

namespace Game {
class AbilityData;
class HeroData;
} // namespace Game

namespace Game::UI {

class AbilityPropertyUpgradeView;
class DependencyView;
class LoadoutPicture;
class NotSuitableAbilityWarningView;
class WeaponPropertiesView;

// The abilities for one place of a loadout.
class AbilitiesScreen : public CatalogueScreen<const AbilityData> {
    REFLECTED(AbilitiesScreen)

public:
    // Before it is opened. Otherwise it shows the first abilities of the active loadout.
    void SetData(int presetIndex, bool isSecond);

    void BeforeEnable(EnableSate& state) override;
    void Disable() override;

protected:
    std::vector<const AbilityData*> Records() override;
    int FilterOf(const AbilityData& ability) const override;
    bool IsEquipped(const AbilityData& ability) const override;
    bool IsOwned(const AbilityData& ability) const override;
    bool IsForSale(const AbilityData& ability) const override;
    bool IsNew(const AbilityData& ability) const override;
    int FirstFilter(const std::vector<ScrollRecord>& abilities) const override;
    void ForgetNews(int abilityClass) override;
    void Show(const AbilityData& ability) override;
    void Buy() override;
    void Equip() override;

private:
    const HeroData* Hero() const; // of the loadout
    // Why the player can't have it; empty when he can.
    std::string GetUnlockDependencyText(const AbilityData& ability) const;
    void ShowUpgrades(const AbilityData& ability);

    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;
    Engine::UIText* _buyButtonLabel = nullptr;
    Engine::UIImage* _buyButtonBackImage = nullptr;
    Engine::UIText* _alreadyInUseLabel = nullptr;
    Engine::SceneObject* _lockedInfoGroup = nullptr;
    Engine::UIText* _lockedInfoLabel = nullptr;
    DependencyView* _vipShopDependencyView = nullptr;
    LoadoutPicture* _picture = nullptr;
    WeaponPropertiesView* _propertiesView = nullptr;
    std::vector<AbilityPropertyUpgradeView*> _propertyUpgradeViews;
    NotSuitableAbilityWarningView* _notSuitableAbilityWarningView = nullptr;

    int _presetIndex = 0;
    bool _isSecond = false;
    bool _isPlaceGiven = false; // and the screen isn't open yet
};

} // namespace Game::UI
