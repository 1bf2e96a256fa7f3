#pragma once

#include "ui/framework/CatalogueScreen.h"

namespace Game {
class WeaponData;
}

namespace Game::UI {

class HelpButton;
class SkinView;
class TransientGroup;
class WeaponModuleSlotView;
class WeaponPropertiesView;
class WeaponsRenderView;

// The weapons for one place of a loadout: to buy, to upgrade and to take along.
class WeaponsScreen : public CatalogueScreen<const WeaponData> {
    REFLECTED(WeaponsScreen)

public:
    // Before it is opened. Otherwise it shows the first weapons of the active loadout.
    void SetData(int presetIndex, bool isSecondary, const WeaponData* recommended);
    // Of the next level; of the first one a sale may lower the price.
    static Price PriceOf(const WeaponData& weapon, bool isUpgrade);

    void Init() override;
    void BeforeEnable(EnableSate& state) override;
    void Enable(const EnableSate& state) override;
    void Disable() override;

protected:
    std::vector<const WeaponData*> Records() override;
    int FilterOf(const WeaponData& weapon) const override;
    bool IsEquipped(const WeaponData& weapon) const override;
    bool IsOwned(const WeaponData& weapon) const override;
    bool IsForSale(const WeaponData& weapon) const override;
    bool IsNew(const WeaponData& weapon) const override;
    int FirstFilter(const std::vector<ScrollRecord>& weapons) const override;
    int FirstIndex(const std::vector<ScrollRecord>& weapons) const override;
    void ForgetNews(int filter) override;
    void Show(const WeaponData& weapon) override;
    void Buy() override { TryToBuy(false); }
    void Equip() override;
    void OnCenterClick() override { ForgetGrade(_shown); }

private:
    // The player has seen that its grade came within reach.
    static void ForgetGrade(const WeaponData* weapon);
    void OnUpgradeButtonClick();
    void TryToBuy(bool isUpgrade);
    void ShowPrices(const WeaponData& weapon);
    void ShowWays(const WeaponData& weapon);

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    WeaponPropertiesView* _propertiesView = nullptr;
    WeaponsRenderView* _weaponsRenderView = nullptr;
    HelpButton* _infoButton = nullptr;
    Engine::UIText* _oldPriceLabel = nullptr;
    Engine::SceneObject* _collectibleStarsGroup = nullptr;
    Engine::SceneObject* _hideBuyLabelIcon = nullptr; // where a price is no secret, it stands on the button
    TransientGroup* _buyButtonGlow = nullptr;
    TransientGroup* _upgradeButtonGlow = nullptr;
    Engine::UIText* _buyButtonLabel = nullptr;
    Engine::UIImage* _buyButtonBackImage = nullptr;
    Engine::Button* _upgradeButton = nullptr;
    Engine::UIText* _upgradeButtonLabel = nullptr;
    Engine::UIImage* _upgradeButtonBackImage = nullptr;
    Engine::UIText* _alreadyInUseLabel = nullptr;
    Engine::SceneObject* _lockedInfoGroup = nullptr;
    Engine::UIText* _lockedInfoLabel = nullptr;
    Engine::Button* _skinButton = nullptr;
    SkinView* _skinView = nullptr;
    Engine::SceneObject* _skinAlert = nullptr;
    Engine::Button* _collectibleWeaponButton = nullptr;
    Engine::UIText* _collectibleWeaponLabel = nullptr;
    Engine::SceneObject* _collectibleWeaponAlert = nullptr;
    Engine::Button* _modulesButton = nullptr;
    Engine::UIText* _modulesCountLabel = nullptr;
    std::vector<WeaponModuleSlotView*> _weaponModuleSlotViews; // each leads to its modules

    const WeaponData* _recommended = nullptr; // where the list opens
    const WeaponData* _shown = nullptr;       // in the middle
    int _presetIndex = 0;
    bool _isPlaceGiven = false; // and the screen isn't open yet
    bool _isSecondary = false;
    bool _weaponIsPrimary = true; // some heroes carry two primary weapons
};

} // namespace Game::UI
