#pragma once

#include "config/ids/Ids.h"
#include "ui/widgets/images/AsyncImageLoader.h"

namespace Engine {
class Button;
}

namespace Game {
class SOAction;
}

namespace Game::UI {

class LocalizationText;

// Leads to the first of several things that the player doesn't have yet.
class GoToBonusButtonView : public AsyncLoaderView {
    REFLECTED(GoToBonusButtonView)

public:
    enum class ItemType : std::int32_t { Hat = 0, WeaponSkin = 1, CollectibleWeapon = 2, Subscription = 3 };

    struct ItemDependency {
        REFLECTED_RECORD(ItemDependency)

        bool IsPending() const;

        ItemType type = ItemType::Hat;
        Data::HatId hatId;
        Data::WeaponSkinId weaponSkinId;
        Data::CollectibleWeaponId collectibleWeaponId;
        SOAction* action = nullptr; // to where he gets it
    };

protected:
    void OnInit(IViewRoot* topParent) override;
    void OnParentEnable(const EnableSate& state) override;
    void OnDataChanged() override { UpdateView(); }

private:
    SOAction* GetDependencyAction() const;
    void UpdateView() const;

    Engine::Button* _button = nullptr;
    LocalizationText* _buyLabel = nullptr;
    LocalizationText* _claimedLabel = nullptr; // in its place once he has them all
    std::vector<ItemDependency> _itemDependencies;
};

} // namespace Game::UI
