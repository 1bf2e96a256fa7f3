/*
 * Extends the choice of loot with a row of cards for what is already carried and a notification
 * after each pick. While a wave is active and the choice is still open, the whole view shrinks and
 * slides aside, and it glides back afterwards. Init has to run before the first update, because
 * the movement is measured from the place it remembers.
 */
#include "ui/battle/loot/ZombieModeChooseLootView.h"

#include "battle/BattleManager.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/world/Time.h"
#include "ui/battle/loot/LootUiView.h"
#include "ui/battle/loot/SelectedLootNotification.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(ZombieModeChooseLootView, ChooseLootView, FIELD(_selectedLootNotification), FIELD(_currentLootRoot),
        FIELD(_currentLootSpawnRoot), FIELD(_currentLootTemplate))

void ZombieModeChooseLootView::Init() {
    ChooseLootView::Init();
    // The home position, taken while the view is unmoved. Every frame computes from it afresh, so
    // offsets do not add up.
    _place = GetComponent<Engine::RectTransform>()->AnchoredPosition();
}

// Whoever still chooses when the next ones come sees them.
void ZombieModeChooseLootView::LateUpdateComponent(Character* target, bool immediately) {
    ChooseLootView::LateUpdateComponent(target, immediately);
    constexpr float speed = 5, size = 0.8f; // per second; of the usual one
    constexpr Engine::Vector2 aside{-365, 10};
    // Null under any other game logic, and then the view stays at home.
    const auto* logic = dynamic_cast<const ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    const bool isLate = _isOpen && logic && logic->WaveActive();
    const float step = speed * Engine::Time::DeltaTime();
    // At speed 5 the way takes 0.2 seconds in either direction. Half way, at 0.5, the scale is 0.9
    // and the offset (-182.5, 5). The clamp keeps the view from overshooting.
    _aside = std::clamp(_aside + (isLate ? step : -step), 0.0f, 1.0f);
    if (isLate)
        _currentLootRoot->SetActive(false); // there is no room for it
    GetTransform().SetLocalScale(Engine::Vector3::One() * (1 - _aside * (1 - size)));
    GetComponent<Engine::RectTransform>()->SetAnchoredPosition(_place + aside * _aside);
}

void ZombieModeChooseLootView::ShowSelectLootView(const Data& data) {
    _selectedLootNotification->Hide(false);
    ChooseLootView::ShowSelectLootView(data);
    const std::vector<UniversalLootId>& carried = data.currentLoot;
    _currentLootRoot->SetActive(!carried.empty());
    // Cards are kept and reused: the list only grows, and surplus ones are switched off. After
    // three carried items and then one, the second and third cards are hidden.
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
    // Goes through the hidden cards too, since they may still hold a picture from an earlier
    // choice.
    for (const LootUiView* view : _currentLootViews)
        view->UnloadData();
}

} // namespace Game::UI::GameScreenComponents
