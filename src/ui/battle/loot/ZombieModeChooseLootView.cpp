#include "ui/battle/loot/ZombieModeChooseLootView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "ui/battle/loot/LootUiView.h"
#include "ui/battle/loot/SelectedLootNotification.h"

namespace Game::UI::GameScreenComponents {

REFLECT(ZombieModeChooseLootView, ChooseLootView, FIELD(_selectedLootNotification), FIELD(_currentLootRoot),
        FIELD(_currentLootSpawnRoot), FIELD(_currentLootTemplate))

void ZombieModeChooseLootView::ShowSelectLootView(const Data& data) {
    _selectedLootNotification->Hide(false);
    ChooseLootView::ShowSelectLootView(data);
    const std::vector<UniversalLootId>& carried = data.currentLoot;
    _currentLootRoot->SetActive(!carried.empty());
    while (_currentLootViews.size() < carried.size())
        _currentLootViews.push_back(&Engine::Instantiate(*_currentLootTemplate, _currentLootSpawnRoot));
    for (std::size_t i = 0; i < _currentLootViews.size(); ++i) {
        _currentLootViews[i]->SetObjectActive(i < carried.size());
        if (i < carried.size())
            _currentLootViews[i]->SetData(nullptr, carried[i], false, false);
    }
}

void ZombieModeChooseLootView::OnSelectLoot(const UniversalLootId& id) {
    ChooseLootView::OnSelectLoot(id);
    _selectedLootNotification->Show(id);
}

void ZombieModeChooseLootView::UnloadViews() {
    ChooseLootView::UnloadViews();
    for (const LootUiView* view : _currentLootViews)
        view->UnloadData();
}

} // namespace Game::UI::GameScreenComponents
