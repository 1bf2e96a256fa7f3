#include "ui/battle/loot/WeaponComparisonView.h"

#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "content/loot/LootVisualsConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "ui/battle/loot/LootUiView.h"

#include <algorithm>

namespace Game::UI {

REFLECT(WeaponComparisonView, Engine::Component, FIELD(_card), FIELD(_icons))

void WeaponComparisonView::Awake() {
    for (Engine::UIImage* icon : _icons)
        icon->SetSprite(LootVisualsConfig::Instance()->WeaponComparisonVisual()._arrowSprite);
    _card->onDataSet.Add(this, &WeaponComparisonView::SetData);
}

void WeaponComparisonView::SetData(LootUiView& card) {
    DrawDifferenceArrows(0);
    const Loot::ILootData* offered = card.LootId().GetData();
    if (!offered || !card.Target || !card.Target->battleRoyaleLogic)
        return;
    const CharacterLogic::BattleRoyaleCharacterLogic::SyncData& carried = card.Target->battleRoyaleLogic->syncData;
    const auto compareWith = [&](const UniversalLootId& id) {
        const Loot::ILootData* current = id.GetData();
        DrawDifferenceArrows(offered->Weapon().GetGearScore() - (current ? current->Weapon().GetGearScore() : 0));
    };
    switch (offered->Type()) {
    case Loot::LootType::PrimaryWeapon:
        return compareWith(carried.PrimaryWeaponLootId);
    case Loot::LootType::SecondaryWeapon:
        return compareWith(carried.SecondaryWeaponLootId);
    case Loot::LootType::Perk: // always a little gain
        return DrawDifferenceArrows(
            std::ranges::min(LootVisualsConfig::Instance()->WeaponComparisonVisual().gearScoreThresholds) + 1);
    default:
        return;
    }
}

void WeaponComparisonView::DrawDifferenceArrows(int difference) {
    const LootVisualsConfig::WeaponComparisonVisualSettings& look =
        LootVisualsConfig::Instance()->WeaponComparisonVisual();
    const bool isBetter = difference > 0;
    for (std::size_t i = 0; i < _icons.size(); ++i) {
        Engine::UIImage& icon = *_icons[i];
        icon.SetEnabled(i < look.gearScoreThresholds.size() && look.gearScoreThresholds[i] < std::abs(difference));
        icon.SetColor(isBetter ? look.moreColor : look.lessColor);
        icon.GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, isBetter ? 0 : 180)); // it points up
    }
}

} // namespace Game::UI
