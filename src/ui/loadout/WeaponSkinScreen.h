#pragma once

#include "ui/framework/CatalogueScreen.h"

#include <map>

namespace Game {
class WeaponData;
class WeaponSkinData;
} // namespace Game

namespace Game::UI {

class WeaponsRenderView;

// The looks for one weapon; its usual one comes first.
class WeaponSkinScreen : public CatalogueScreen<const WeaponSkinData> {
    REFLECTED(WeaponSkinScreen)

public:
    // Before it is opened, unless it is about what the player has equipped.
    void SetData(const WeaponData& weapon) { _weaponData = &weapon; }

    void Init() override;
    const Data::AbstractData* Subject() const override;
    void Disable() override;

protected:
    std::vector<const WeaponSkinData*> Records() override;
    int FilterOf(const WeaponSkinData& skin) const override;
    bool IsEquipped(const WeaponSkinData& skin) const override;
    bool IsOwned(const WeaponSkinData& skin) const override;
    bool IsForSale(const WeaponSkinData&) const override { return false; }
    bool IsNew(const WeaponSkinData& skin) const override;
    int FirstIndex(const std::vector<ScrollRecord>& skins) const override;
    void ForgetNews(int rarity) override;
    void Show(const WeaponSkinData& skin) override;
    void Equip() override;

private:
    WeaponsRenderView* _weaponsRenderView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _infoLabel = nullptr;

    const WeaponData* _weaponData = nullptr;
    std::map<WeaponSkinData*, Data::WeaponId> _ownWeapons; // of those that lie on this one for now
    WeaponSkinData* _stockSkin = nullptr;
};

} // namespace Game::UI
