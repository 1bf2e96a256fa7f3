/*
 * Gives catalogue filter buttons a common form: each kind supplies a number through Value, and
 * Filter packs it with the button's toggle and alert group. Init fills the label and keeps it in
 * step with the language; the rarity button colours its parts before that.
 */
#include "ui/widgets/controls/FilterButton.h"

#include "content/cosmetics/HeroEmotionData.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"
#include "ui/framework/CatalogueScreen.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"

namespace Game::UI {

REFLECT(AbstractFilterButton, Engine::Component, FIELD(_alertGroup), FIELD(_toggle))
REFLECT(OperatorRarityFilterButton, AbstractFilterButton, FIELD(rarity), FIELD(_focusImage),
        FIELD(_borderImage, Engine::MayBeMissing), FIELD(_rarityNameLabels), FIELD(_rarityNameDisableLabel))

REFLECT(WeaponClassFilterButton, AbstractFilterButton, FIELD(_weaponClassFilter), FIELD(_bannedRoot))
REFLECT(EmotionTypeFilterButton, AbstractFilterButton, FIELD(_type))
REFLECT(AbilityClassFilterButton, AbstractFilterButton, FIELD(abilityClass))

void AbstractFilterButton::Init() {
    TextsManager::onLanguageUpdate().Add(this, &AbstractFilterButton::UpdateLabel);
    // Fills the label at once instead of waiting for a change of language.
    UpdateLabel();
}

// The number has a meaning only among buttons of one kind, as each kind casts its own type to it.
CatalogueFilter AbstractFilterButton::Filter() const {
    return {.value = Value(), .toggle = _toggle, .alertGroup = _alertGroup};
}

void WeaponClassFilterButton::UpdateBannedDisplayState(bool isBanned) const {
    _bannedRoot->SetActive(isBanned);
}

void OperatorRarityFilterButton::Init() {
    const Engine::Color& color = UIConfig::Instance().GetRarityColorSet(rarity).color;
    // The cast gives the list a single element type, which the loop needs. Each part keeps its own
    // alpha.
    for (Engine::Graphic* part : {_focusImage, _borderImage, static_cast<Engine::Graphic*>(_rarityNameDisableLabel)})
        if (part)
            part->SetColor({color.r, color.g, color.b, part->GetColor().a});
    AbstractFilterButton::Init();
}

// The disable label gets its text here only if it is also in the list.
void OperatorRarityFilterButton::UpdateLabel() {
    const std::string name = TextsManager::GetText(UIConfig::Instance().GetRarityColorSet(rarity).localizationKey);
    for (Engine::UIText* label : _rarityNameLabels)
        label->SetText(name);
}

} // namespace Game::UI
