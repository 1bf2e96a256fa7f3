/*
 * Shows a card with the description of one item for _showTime seconds and then hides it. Show
 * fills the card and starts a routine that does the waiting, while Hide cuts that routine short
 * and unloads the picture. Both ways of ending raise OnShowEnded.
 */
#include "ui/battle/loot/SelectedLootNotification.h"

#include "content/loot/LootVisualsConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIText.h"
#include "ui/battle/loot/LootUiView.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

namespace Game::UI::GameScreenComponents {

REFLECT(SelectedLootNotification, GameScreenComponent, FIELD(_customCanvasGroup), FIELD(_lootUiView),
        FIELD(_descriptionLabel), FIELD(_showTime))

void SelectedLootNotification::Show(const UniversalLootId& id) {
    // An id that is refused here leaves a notification already on screen running.
    const Loot::ILootData* loot = id.type == UniversalLootId::Type::MatchInfo ? nullptr : id.GetData();
    if (!loot)
        return;
    _lootUiView->SetData(nullptr, id, false, true);
    _descriptionLabel->SetText(LootVisualsConfig::GetDescription(*loot));
    // The earlier wait must go first, or it would hide the new item too soon. With 3 seconds, a
    // second item shown after 2 stays until second 5. The stopped routine raises no OnShowEnded,
    // so two starts may be followed by one end.
    StopAllRoutines();
    StartRoutine(ShowRoutine());
}

Engine::Routine SelectedLootNotification::ShowRoutine() {
    OnShowStarted.Raise(*this);
    _customCanvasGroup->Show();
    co_await Engine::Seconds(_showTime);
    _customCanvasGroup->Hide();
    OnShowEnded.Raise(*this);
}

void SelectedLootNotification::Hide(bool immediately) {
    // Stopped first, so that the routine cannot raise OnShowEnded a second time. The event comes
    // even if nothing was being shown.
    StopAllRoutines();
    _customCanvasGroup->Hide(FadeUnless(immediately));
    OnShowEnded.Raise(*this);
    _lootUiView->UnloadData();
}

} // namespace Game::UI::GameScreenComponents
