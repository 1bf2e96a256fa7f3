#include "guide/SOAction.h"

#include "guide/IPopups.h"
#include "guide/IScreens.h"

namespace Game {

REFLECT(SOAction, Engine::ConfigAsset)
REFLECT(ShowPopupAction, SOAction, FIELD(_popupMessagePrefab))

void ShowPopupAction::Execute() {
    if (_popupMessagePrefab && !IScreens::Current()->TryToShowConnectionWarning())
        Popups().ShowPopupMessage(*_popupMessagePrefab, nullptr);
}

} // namespace Game
