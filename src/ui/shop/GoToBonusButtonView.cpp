#include "ui/shop/GoToBonusButtonView.h"

#include "account/Account.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "guide/SOAction.h"
#include "ui/framework/UIManager.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(GoToBonusButtonView::ItemDependency, Engine::NoBase, FIELD(type), FIELD(hatId), FIELD(weaponSkinId),
        FIELD(collectibleWeaponId), FIELD(action))
REFLECT(GoToBonusButtonView, AsyncLoaderView, FIELD(_button), FIELD(_buyLabel), FIELD(_claimedLabel),
        FIELD(_itemDependencies))

bool GoToBonusButtonView::ItemDependency::IsPending() const {
    const Account& account = Account::Instance();
    switch (type) {
    case ItemType::Hat:
        return hatId.IsValidValue() && !account.IsHatUnlocked(hatId);
    case ItemType::WeaponSkin:
        return weaponSkinId.IsValidValue() && account.IsWeaponSkinLockedForAllClasses(weaponSkinId);
    case ItemType::CollectibleWeapon:
        return collectibleWeaponId.IsValidValue() && !account.IsCollectibleWeaponUnlocked(collectibleWeaponId);
    case ItemType::Subscription:
        return !account.IsClubPassActive();
    }
    return false;
}

SOAction* GoToBonusButtonView::GetDependencyAction() const {
    const auto pending = std::ranges::find_if(_itemDependencies, &ItemDependency::IsPending);
    return pending == _itemDependencies.end() ? nullptr : pending->action;
}

void GoToBonusButtonView::OnInit(IViewRoot* topParent) {
    _button->onClick.Add(this, [this] {
        SOAction* action = GetDependencyAction();
        if (action && !UIManager::Instance()->IsBusy())
            action->Execute();
    });
}

void GoToBonusButtonView::OnParentEnable(const EnableSate& state) {
    AsyncLoaderView::OnParentEnable(state);
    UpdateView();
}

void GoToBonusButtonView::UpdateView() const {
    const bool isPending = GetDependencyAction();
    _button->SetInteractable(isPending);
    _buyLabel->SetEnabled(isPending);
    _claimedLabel->SetEnabled(!isPending);
}

} // namespace Game::UI
