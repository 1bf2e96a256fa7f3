#include "ui/battle/displays/DescentCompassPointer.h"

#include "battle/BattleEntity.h"
#include "battle/zombies/ZombieLoot.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "characters/Character.h"
#include "engine/reflect/Reflect.h"
#include "ui/battle/GameScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(DescentCompassPointer::Mark, AbstractCompassPointer::Indicator, FIELD(_mainCanvasGroup), FIELD(_iconRoot),
        FIELD(_pivotLerpSpeed))
REFLECT(DescentCompassPointer, AbstractCompassPointer, FIELD(_lootBoxIndicators), FIELD(_injuredCharacterIndicators))
REFLECT(LastZombiesCompassPointer, DescentCompassPointer, FIELD(_enemyIndicators), FIELD(_lastShare))

void DescentCompassPointer::InitializeIndicators() {
    for (std::vector<Mark>* marks : {&_lootBoxIndicators, &_injuredCharacterIndicators})
        for (Mark& mark : *marks)
            mark.Init();
}

void DescentCompassPointer::ManualUpdate(Character* target) {
    UpdateBoxes(target);
    UpdateInjured(target);
}

void DescentCompassPointer::UpdateBoxes(const Character* target) {
    const auto* logic = dynamic_cast<const ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    const bool isKnown = logic && target && logic->LootBoxes().size() == _lootBoxIndicators.size();
    for (std::size_t i = 0; i < _lootBoxIndicators.size(); ++i) {
        _lootBoxIndicators[i].SetActive(isKnown);
        if (!isKnown)
            continue;
        const ZombieMode::ZombieLootBox& box = *logic->LootBoxes()[i];
        constexpr float lid = 1.3f; // metres
        Show(_lootBoxIndicators[i], box.Unlocked(), box.WorldPosition() + Engine::Vector3::Up() * lid);
    }
}

void DescentCompassPointer::UpdateInjured(const Character* target) {
    std::size_t used = 0;
    for (const Character* character : BattleManager::Instance()->Characters()) {
        if (used == _injuredCharacterIndicators.size())
            return;
        if (character == target || character->Team() == TeamId::ZOMBIE)
            continue;
        Show(_injuredCharacterIndicators[used++], !character->Health()->IsCapable(), character->WorldPosition(),
             character);
    }
}

// Out of view, the nearest first.
std::vector<const Character*> LastZombiesCompassPointer::FindLast(const Character* target) const {
    const auto* logic = dynamic_cast<const ZombieModeGameLogic*>(BattleManager::Instance()->GameLogic());
    if (!logic || !target || !logic->WaveActive() || logic->ZombiesLeftPercent() > _lastShare)
        return {};
    std::vector<const Character*> enemies = ZombieModeGameLogic::FindZombies();
    std::erase_if(enemies,
                  [](const Character* enemy) { return GameScreen::Instance()->Signs()->Outline(*enemy).width > 0; });
    std::ranges::sort(enemies, {}, [target](const Character* enemy) {
        return (enemy->WorldPosition() - target->WorldPosition()).SqrMagnitude();
    });
    return enemies;
}

void LastZombiesCompassPointer::ManualUpdate(Character* target) {
    DescentCompassPointer::ManualUpdate(target);
    const std::vector<const Character*> enemies = FindLast(target);
    for (std::size_t i = 0; i < _enemyIndicators.size(); ++i) {
        _enemyIndicators[i].SetActive(i < enemies.size());
        if (i < enemies.size())
            ApplyPosition(_enemyIndicators[i], enemies[i]->WorldPosition(), SignRoom::Worth::Arrow);
    }
}

void DescentCompassPointer::Show(Mark& mark, bool isShown, const Engine::Vector3& position,
                                 const Character* friendInNeed) const {
    using enum SignRoom::Worth;
    mark._mainCanvasGroup->SetShown(isShown);
    if (!isShown)
        return;
    mark.SetActive(true);
    const bool isOutOfView = ApplyPosition(mark, position, friendInNeed ? Fallen : Objective, friendInNeed);
    mark._iconRoot->GetTransform().SetRotation({});
    mark.EasePivot(isOutOfView, mark._pivotLerpSpeed);
}

} // namespace Game::UI::GameScreenComponents
