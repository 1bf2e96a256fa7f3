/*
 * Shows icons for those perks of the watched character that match one kind, either health or
 * bullet damage. It has no update of its own: Awake hooks it to the events of the weapon panel
 * above it, which must therefore be among its parents. The list of perks is compared at each panel
 * update, and the views are filled again when it differs.
 */
#include "ui/battle/HudPerksView.h"

#include "abilities/modificators/CharacterBehaviourModificators.h"
#include "abilities/modificators/WeaponValueModificators.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "content/loot/LootData.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "ui/battle/WeaponHUD.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>

namespace Game::UI {

REFLECT(MiniPerkView, Engine::Component, FIELD(_background), FIELD(_perkIcon), FIELD(_asyncImage))

void MiniPerkView::SetData(const LootVisualsConfig::LootUIData& data) {
    // One of the two images is on at a time: the asynchronous one for a sprite given by reference,
    // the plain one for a sprite at hand. Both are switched, as a view is reused for other perks.
    _perkIcon->SetEnabled(!data.useAssetReference);
    _asyncImage->SetObjectActive(data.useAssetReference);
    if (data.useAssetReference)
        _asyncImage->Load(data.spriteReference);
    else
        _perkIcon->SetSprite(data.icon);
    _background->SetColor(data.backColor);
}

} // namespace Game::UI

namespace Game::UI::GameScreenComponents {

REFLECT(HudPerksView, Engine::Component, FIELD(_perkToShow), FIELD(_perkViewTemplate))

namespace {

template <class Modificator>
bool Has(const Perk& perk) {
    // The kind of a perk is told by the types of its modificators, derived ones included. One
    // match is enough, so a perk with both sorts would be listed under either kind.
    return std::ranges::any_of(perk.Modificators(), [](const AbstractModificator* modificator) {
        return dynamic_cast<const Modificator*>(modificator) != nullptr;
    });
}

} // namespace

void HudPerksView::Awake() {
    auto* panel = GetSceneObject().GetComponentInParent<WeaponHUD>();
    panel->onWeaponHudEnable.Add(this, &HudPerksView::OnHudEnable);
    panel->onWeaponHudLateUpdate.Add(this, &HudPerksView::OnHudUpdate);
}

void HudPerksView::OnHudEnable(Character*) {
    InitPerkViews();
    // Forgetting the list goes with destroying the views. If it were kept, the same perks would
    // compare equal at the next update and no views would be made for them.
    _currentPerksList.clear();
}

void HudPerksView::OnHudUpdate(Character* target) {
    if (!target || !target->battleRoyaleLogic)
        return;
    const std::vector<UniversalLootId>& perks = target->battleRoyaleLogic->syncData.currentPerks;
    if (perks == _currentPerksList)
        return;
    _currentPerksList = perks;
    UpdatePerks();
}

void HudPerksView::InitPerkViews() {
    for (MiniPerkView* view : _perkViews)
        Engine::Destroy(&view->GetSceneObject());
    _perkViews.clear();
}

void HudPerksView::UpdatePerks() {
    const std::vector<UniversalLootId> perks = GetPerksByType(_currentPerksList, _perkToShow);
    // Views are added up to the largest number needed and then reused. After three perks, a
    // character with one leaves three views, of which the last two are switched off.
    while (_perkViews.size() < perks.size())
        _perkViews.push_back(&Engine::Instantiate(*_perkViewTemplate, &GetTransform()));
    for (std::size_t i = 0; i < _perkViews.size(); ++i) {
        _perkViews[i]->SetObjectActive(i < perks.size()); // another character may have fewer
        if (i < perks.size())
            _perkViews[i]->SetData(LootVisualsConfig::Instance().GetLootVisuals(perks[i]));
    }
}

std::vector<UniversalLootId> HudPerksView::GetPerksByType(const std::vector<UniversalLootId>& perks, PerkType type) {
    std::vector<UniversalLootId> found;
    for (const UniversalLootId& id : perks) {
        const auto* loot = dynamic_cast<const LootData*>(id.GetData());
        if (!loot)
            Engine::Log::Error("Lootdata is null");
        else if (loot->perk && (type == PerkType::Health ? Has<AddHealthModificator>(*loot->perk)
                                                         : Has<MultBulletDamageModificator>(*loot->perk)))
            found.push_back(id);
    }
    return found;
}

} // namespace Game::UI::GameScreenComponents
