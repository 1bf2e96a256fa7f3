/*
 * Registers the configurable actions for reflection and lets one open its popup with an end time
 * for the countdown; without a template it does nothing.
 */
#include "guide/SOAction.h"

#include "guide/IPopups.h"

namespace Game {

REFLECT(SOAction, Engine::ConfigAsset)
REFLECT(ShowPopupAction, SOAction, FIELD(_popupMessagePrefab))

void ShowPopupAction::Execute() {
    if (!_popupMessagePrefab)
        return;
    const auto data = std::make_shared<UI::ParalaxPopupViewData>();
    data->timestamp = EndTimestamp();
    Popups().ShowPopupMessage(*_popupMessagePrefab, data);
}

} // namespace Game
