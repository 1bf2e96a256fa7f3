/*
 * Carries out configured actions by handing their fields to the UIManager: opening a screen, a
 * popup or a shop tab, or pressing play. Whoever holds an SOAction just calls Execute.
 */
#include "ui/framework/SOAction.h"

#include "config/ids/IdExtensions.h"
#include "shop/ProductPlacement.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

namespace Game {

REFLECT(SOAction, Engine::ConfigAsset)
REFLECT(ActivateUINodeAction, SOAction, FIELD(_navigationNode), FIELD(_childNodeId))
REFLECT(ShowPopupAction, SOAction, FIELD(_popupMessagePrefab))
REFLECT(PlayButtonClickAction, SOAction, FIELD(_matchType))
REFLECT(ActivateShopScreenAndShowProductPlacement, SOAction, FIELD(_productPlacementId))

void ActivateUINodeAction::Execute() {
    UIManager::Instance()->ActivateUINode(_navigationNode, false, _childNodeId);
}

void ShowPopupAction::Execute() {
    // Without a configured popup the action does nothing.
    if (_popupMessagePrefab)
        UIManager::Instance()->PopupMessages().ShowPopupMessage(*_popupMessagePrefab, nullptr);
}

void ActivateShopScreenAndShowProductPlacement::Execute() {
    // The tab is looked up at the moment of the call, so it is the one the placement has then. An
    // unknown id is logged and no screen opens.
    if (const ProductPlacement* placement = PPIDExtensions::GetData(_productPlacementId))
        UIManager::Instance()->ActivateShopScreen(placement->TabId(), placement->id);
    else
        Engine::Log::Error("ProductPlacement id ({0}) is invalid. {1}", _productPlacementId.Value(), *this);
}

void PlayButtonClickAction::Execute() {
    UIManager::Instance()->PlayButtonClick(_matchType, {});
}

} // namespace Game
