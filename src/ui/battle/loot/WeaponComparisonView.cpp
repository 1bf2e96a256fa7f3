/*
 * Turns the difference in gear score between an offered weapon and the carried one into a row of
 * arrows. The base class subscribes SetData to the card, which clears the row and then compares
 * with the slot that fits the type of the loot. Each arrow has its own threshold in the visual
 * configuration.
 */
#include "ui/battle/loot/WeaponComparisonView.h"

#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "content/loot/LootVisualsConfig.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"

#include <algorithm>

namespace Game::UI {

REFLECT(WeaponComparisonView, LootUISubView, FIELD(_icons))

void WeaponComparisonView::Awake() {
    LootUISubView::Awake();
    // All icons share one sprite; better or worse is told by colour and rotation alone.
    for (Engine::UIImage* icon : _icons)
        icon->SetSprite(LootVisualsConfig::Instance().WeaponComparisonVisual()._arrowSprite);
}

void WeaponComparisonView::SetData(LootUiView& lootView) {
    // Clears what a reused card showed before, since several paths below return without drawing.
    DrawDifferenceArrows(0);
    const Loot::ILootData* offered = lootView.LootId().GetData();
    if (!offered || !lootView.Target || !lootView.Target->battleRoyaleLogic)
        return;
    const CharacterLogic::BattleRoyaleCharacterLogic::SyncData& carried = lootView.Target->battleRoyaleLogic->syncData;
    const auto compareWith = [&](const UniversalLootId& id) {
        const Loot::ILootData* current = id.GetData();
        // An empty slot counts as 0, so the whole score of the offered weapon is then the gain.
        DrawDifferenceArrows(offered->Weapon().GetGearScore() - (current ? current->Weapon().GetGearScore() : 0));
    };
    switch (offered->Type()) {
    case Loot::LootType::PrimaryWeapon:
        return compareWith(carried.PrimaryWeaponLootId);
    case Loot::LootType::SecondaryWeapon:
        return compareWith(carried.SecondaryWeaponLootId);
    case Loot::LootType::Perk: // always a little gain
        // One above the lowest threshold lights just the arrows that have that threshold. The list
        // must not be empty, as std::ranges::min needs an element.
        return DrawDifferenceArrows(
            std::ranges::min(LootVisualsConfig::Instance().WeaponComparisonVisual().gearScoreThresholds) + 1);
    default:
        return;
    }
}

void WeaponComparisonView::DrawDifferenceArrows(int difference) {
    const LootVisualsConfig::WeaponComparisonVisualSettings& look =
        LootVisualsConfig::Instance().WeaponComparisonVisual();
    const bool isBetter = difference > 0;
    for (std::size_t i = 0; i < _icons.size(); ++i) {
        Engine::UIImage& icon = *_icons[i];
        // The size of the difference must exceed the threshold, not just reach it. With thresholds
        // 0, 50 and 100, an offer of 130 against 200 gives -70: two arrows are lit, in lessColor
        // and turned to point down. Icons without a threshold stay off.
        icon.SetEnabled(i < look.gearScoreThresholds.size() && look.gearScoreThresholds[i] < std::abs(difference));
        icon.SetColor(isBetter ? look.moreColor : look.lessColor);
        icon.GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, isBetter ? 0 : 180)); // it points up
    }
}

} // namespace Game::UI
