/*
 * Fills the labels of a hero's panel from the player's account. The numbers are written first and
 * the question whether any was added is answered from the finished text, so data has to be set
 * before asking.
 */
#include "ui/loadout/HeroPropertiesView.h"

#include "content/heroes/HeroData.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/loadout/HeroLook.h"

namespace Game::UI {

REFLECT(HeroPropertiesView, Engine::Component, FIELD(_squadImage), FIELD(_healthLabel), FIELD(_upgradeLevelLabel))

void HeroPropertiesView::SetData(const HeroData& hero, int heroLevel) {
    const auto& account = hero.ActualAccountData();
    // Zero is a real level, so only negative values stand for the player's own.
    const int level = heroLevel < 0 ? account.level : heroLevel;
    _squadImage->Show(hero.squadSprite);
    _healthLabel->SetText(HealthText(hero, level, account.talents));
    _upgradeLevelLabel->SetText(TextsManager::GetTextFormat("loadout_level", level, hero.upgrades.size()));
}

bool HeroPropertiesView::ShowsAdded() const {
    return HasAdded(*_healthLabel);
}

} // namespace Game::UI
