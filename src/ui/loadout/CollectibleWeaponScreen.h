#pragma once

#include "ui/framework/CatalogueScreen.h"
#include "ui/loadout/LoadoutCard.h"

namespace Game::UI {

class WeaponPropertiesView;
class WeaponsRenderView;

// A weapon as usual, and the collectible variants of its class. One of them can be installed.
class CollectibleWeaponScreen : public CatalogueScreen<CollectibleWeaponChoice, CollectibleWeaponChoice> {
    REFLECTED(CollectibleWeaponScreen)

public:
    // Before it is opened, unless it is about what the player has equipped.
    void SetData(const WeaponData& weapon) { _weaponData = &weapon; }

    void Init() override;
    const Data::AbstractData* Subject() const override;
    void Disable() override;

protected:
    std::vector<CollectibleWeaponChoice> Records() override;
    bool IsEquipped(const CollectibleWeaponChoice& choice) const override;
    bool IsOwned(const CollectibleWeaponChoice& choice) const override;
    bool IsForSale(const CollectibleWeaponChoice&) const override { return false; }
    bool IsNew(const CollectibleWeaponChoice& choice) const override;
    void ForgetNews(int filter) override;
    void Show(CollectibleWeaponChoice& choice) override;
    void Equip() override;

private:
    WeaponsRenderView* _weaponsRenderView = nullptr;
    WeaponPropertiesView* _propertiesView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;
    Engine::SceneObject* _lockedInfoGroup = nullptr;

    const WeaponData* _weaponData = nullptr;
};

} // namespace Game::UI
