#pragma once

#include "ui/framework/CatalogueScreen.h"

namespace Game {
class WeaponData;
}

namespace Game::UI {

// The weapons for one place of a loadout: to buy, to upgrade and to take along.
class WeaponsScreen : public CatalogueScreen<const WeaponData> {
    REFLECTED(WeaponsScreen)

public:
    // Before it is opened.
    void SetData(int presetIndex, bool isSecondary);

    void MandatoryInit() override;

protected:
    std::vector<const WeaponData*> Records() override;
    int FilterOf(const WeaponData& weapon) const override;
    bool IsEquipped(const WeaponData& weapon) const override;
    bool IsOwned(const WeaponData& weapon) const override;
    bool IsForSale(const WeaponData& weapon) const override;
    bool IsNew(const WeaponData& weapon) const override;
    void ForgetNews(int filter) override;
    void Show(const WeaponData& weapon) override;
    void Buy() override { TryToBuy(false); }
    void Equip() override;

private:
    void OnUpgradeButtonClick();
    void TryToBuy(bool isUpgrade);

    Engine::UIText* _titleLabel = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;
    Engine::UIText* _buyButtonLabel = nullptr;
    Engine::UIImage* _buyButtonBackImage = nullptr;
    Engine::Button* _upgradeButton = nullptr;
    Engine::UIText* _upgradeButtonLabel = nullptr;
    Engine::UIImage* _upgradeButtonBackImage = nullptr;
    Engine::UIText* _alreadyInUseLabel = nullptr;
    Engine::SceneObject* _lockedInfoGroup = nullptr;
    Engine::UIText* _lockedInfoLabel = nullptr;

    int _presetIndex = 0;
    bool _isSecondary = false;
    bool _weaponIsPrimary = true; // some heroes carry two primary weapons
};

} // namespace Game::UI
