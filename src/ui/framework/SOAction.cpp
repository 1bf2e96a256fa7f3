#include "ui/framework/SOAction.h"

#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

namespace Game {

REFLECT(SOAction, Engine::ConfigAsset)
REFLECT(ActivateUINodeAction, SOAction, FIELD(_navigationNode), FIELD(_childNodeId))
REFLECT(ShowPopupAction, SOAction, FIELD(_popupMessagePrefab))
REFLECT(PlayButtonClickAction, SOAction, FIELD(_matchType))

void ActivateUINodeAction::Execute() {
    UIManager::Instance()->ActivateUINode(_navigationNode, false, _childNodeId);
}

void ShowPopupAction::Execute() {
    if (_popupMessagePrefab)
        UIManager::Instance()->PopupMessages().ShowPopupMessage(*_popupMessagePrefab, nullptr);
}

void PlayButtonClickAction::Execute() {
    UIManager::Instance()->PlayButtonClick(_matchType, {});
}

} // namespace Game
