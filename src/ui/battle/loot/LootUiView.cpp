/*
 * Fills the card of one found item and the smaller views that sit on it. SetData on the card
 * stores the chooser and the id, draws picture, grade colour and name, and raises onDataSet last;
 * the sub views subscribe to that event in Awake and read everything back from the card they are
 * handed. Presses run through the card's button to onClick, which carries the id of the item. The
 * name of the gear that would be given up is worked out here too, from what the chooser carries at
 * that moment.
 */
#include "ui/battle/loot/LootUiView.h"

#include "characters/AbilityLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/look/UIConfig.h"
#include "content/loot/LootVisualsConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/ModuleData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/text/CustomText.h"
#include "weapons/AbstractWeapon.h"

namespace Game::UI {

// The two fields marked MayBeMissing are tested for null before use. The other pointers are
// dereferenced without a test, so a card has to have them set.
REFLECT(LootUiView, Engine::Component, FIELD(_gradeBackImage), FIELD(_asyncMainImage, Engine::MayBeMissing),
        FIELD(_mainImage), FIELD(_button), FIELD(_nameLabel), FIELD(_setInactiveWhenSelected), FIELD(_activeGroup),
        FIELD(_inactiveGroup), FIELD(_touchedMark, Engine::MayBeMissing))
REFLECT(LootUISubView, Engine::Component)
REFLECT(SimplifiedModulesView::ModuleDot, Engine::NoBase, FIELD(root), FIELD(front))
REFLECT(SimplifiedModulesView, LootUISubView, FIELD(_moduleDots))
REFLECT(LootDescriptionView, LootUISubView, FIELD(_label))
REFLECT(ReplacedGearView, LootUISubView, FIELD(_label))

namespace {

// Some that are found on the island have names of their own.
std::string NameOf(const WeaponData& weapon, const UniversalLootId& foundAs) {
    // An id without data, such as one for gear that was not found as loot, falls through to the
    // weapon's general name.
    const Loot::ILootData* loot = foundAs.GetData();
    const auto* variant = loot ? CollectibleWeaponIdExtensions::GetData(loot->Weapon().collectibleWeaponId) : nullptr;
    return TextsManager::GetText(variant ? variant->nameLocalizationKey : weapon.firstName);
}

// Empty means that nothing would be lost: the place is free, the same id is carried, or the
// offered thing is neither an ability nor a primary or secondary weapon. Only ids are compared, so
// the same weapon with other modules also counts as the same.
std::string NameOfReplacedBy(const Loot::ILootData& loot, const Character& who) {
    if (loot.Type() == Loot::LootType::Ability) {
        const AbstractAbility* carried = who.firstAbility->OriginalAbility();
        const AbilityData* ability = carried ? AbilityIdExtensions::GetData(carried->Id()) : nullptr;
        return ability && carried->Id() != loot.Ability().id ? TextsManager::GetText(ability->name) : std::string();
    }
    const bool isPrimary = loot.Type() == Loot::LootType::PrimaryWeapon;
    const AbstractWeapon* carried = isPrimary                                        ? who.weapon->PrimaryWeapon()
                                    : loot.Type() == Loot::LootType::SecondaryWeapon ? who.weapon->SecondaryWeapon()
                                                                                     : nullptr;
    const WeaponData* weapon = carried ? WeaponIdExtensions::GetData(carried->Id) : nullptr;
    if (!weapon || carried->Id == loot.Weapon().id)
        return {};
    // Without battle royale logic there is no record of how the weapon was found, so a default id
    // is passed. With it, the id of the matching slot lets a collectible variant be called by its
    // own name.
    const auto* royale = who.battleRoyaleLogic;
    return NameOf(*weapon, !royale     ? UniversalLootId()
                           : isPrimary ? royale->syncData.PrimaryWeaponLootId
                                       : royale->syncData.SecondaryWeaponLootId);
}

} // namespace

void LootUiView::Awake() {
    _button->onClick.Add(this, &LootUiView::OnButtonClick);
}

void LootUiView::SetData(Character* target, const UniversalLootId& id, bool enableButton, bool enableName) {
    Target = target;
    _lootId = id;
    // Comes before the test for data, so that a reused card is never left selected with a dead
    // button. If the id has no data, the rest is skipped: picture and name stay as they were and
    // onDataSet is not raised.
    SetSelected(false);
    const Loot::ILootData* loot = id.GetData();
    if (!loot)
        return;
    _gradeBackImage->SetColor(loot->BackColor());
    // Just one of the two images shows the item. The asynchronous one needs both the component on
    // the card and loot that refers to an asset; otherwise it is switched off and the plain image
    // takes the sprite directly.
    const bool isLoaded = _asyncMainImage && loot->UseAssetReference();
    if (_asyncMainImage)
        _asyncMainImage->SetObjectActive(isLoaded);
    if (isLoaded)
        _asyncMainImage->Load(loot->SpriteReference());
    else
        _mainImage->SetSprite(loot->Sprite());
    _mainImage->SetEnabled(!isLoaded);
    _button->SetEnabled(enableButton);
    _nameLabel->SetEnabled(enableName);
    // Weapons and abilities are called what they are, whatever list they come from.
    const std::string key = loot->NameLocKey();
    _nameLabel->SetText(
        TextsManager::GetText(key.empty() ? LootVisualsConfig::Instance().GetLootVisuals(id).nameLocKey : key));
    // Raised last because the sub views read LootId and Target from the card, and both must
    // already belong to the new item.
    onDataSet.Raise(*this);
}

void LootUiView::SetSelected(bool value) {
    // A selected card cannot be pressed again until somebody calls SetSelected(false). The
    // inactive group replaces the active one only on cards set up for it; on others just the
    // button changes.
    _selected = value;
    const bool isInactive = value && _setInactiveWhenSelected;
    _activeGroup->SetShown(!isInactive);
    _inactiveGroup->SetShown(isInactive);
    _button->SetInteractable(!value);
}

// Listeners run before the selection flips, so Selected() still gives the old state to them, and a
// value they set themselves is inverted afterwards.
void LootUiView::OnButtonClick() {
    onClick.Raise(_lootId);
    SetSelected(!_selected);
}

void LootUiView::Touch(bool isTouched) {
    if (_touchedMark)
        _touchedMark->SetActive(isTouched);
    // The button gets the same enter and exit calls as from a pointer, with blank event data, so
    // its own highlighting serves keys and gamepads as well.
    Engine::PointerEventData pointer;
    if (isTouched)
        _button->OnPointerEnter(pointer);
    else
        _button->OnPointerExit(pointer);
}

void LootUiView::Click() {
    _button->OnSubmit();
}

std::string LootUiView::NameOfReplaced() const {
    const Loot::ILootData* loot = _lootId.GetData();
    return loot && Target ? NameOfReplacedBy(*loot, *Target) : std::string();
}

// Concerns the asynchronous picture only; a sprite given to the plain image stays.
void LootUiView::UnloadData() const {
    if (_asyncMainImage)
        _asyncMainImage->Unload();
}

void LootUISubView::Awake() {
    // Without a card above it the view is subscribed to nothing, and this event will not fill it.
    if (auto* card = GetSceneObject().GetComponentInParent<LootUiView>())
        card->onDataSet.Add(this, &LootUISubView::SetData);
    else
        Engine::Log::Error("No {0} found in parents", LootUiView::StaticType.name);
}

void SimplifiedModulesView::ModuleDot::SetActive(bool isShown) const {
    root->SetObjectActive(isShown);
}

void SimplifiedModulesView::SetData(LootUiView& lootView) {
    const Loot::ILootData* loot = lootView.LootId().GetData();
    const std::vector<Data::ModuleId> modules = loot ? loot->Weapon().modulesIds : std::vector<Data::ModuleId>();
    // A dot has three states. With four dots and two modules, the second of which has no data, the
    // first dot is coloured, the second shows its root without the front, and the last two are
    // hidden. Modules beyond the number of dots are not drawn.
    for (std::size_t i = 0; i < _moduleDots.size(); ++i) {
        const ModuleDot& dot = _moduleDots[i];
        dot.SetActive(i < modules.size());
        const ModuleData* module = i < modules.size() ? ModuleIdExtensions::GetData(modules[i]) : nullptr;
        dot.front->SetEnabled(module);
        if (module)
            dot.front->SetColor(UIConfig::Instance().GetRarityColorSet(module->rarity).color);
    }
}

void LootDescriptionView::SetData(LootUiView& lootView) {
    const Loot::ILootData* loot = lootView.LootId().GetData();
    _label->SetText(loot ? LootVisualsConfig::GetDescription(*loot) : std::string());
}

void ReplacedGearView::SetData(LootUiView& lootView) {
    const std::string name = lootView.NameOfReplaced();
    // An empty name bypasses the format, or the label would speak of a replacement with nothing
    // named.
    _label->SetText(name.empty() ? name : TextsManager::GetTextFormat("loot_instead_of", name));
}

} // namespace Game::UI
