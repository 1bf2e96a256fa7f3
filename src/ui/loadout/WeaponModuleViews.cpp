/*
 * Draws weapon modules as cards, as slots of a weapon and as a plain row. WeaponModuleView does
 * the drawing: SetModuleData resets the card, and ShowMounted and ShowDependencyFrom then add to
 * it, so they have to come after it. The slot and the row wrap such cards, handing them a module
 * or null and passing their clicks on. Each has a Disable that releases the rendered pictures,
 * after which SetModuleData prepares them again.
 */
#include "ui/loadout/WeaponModuleViews.h"

#include "abilities/modificators/AbstractModificator.h"
#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/weapons/ModuleData.h"
#include "core/text/TextsManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/preview/RenderViews.h"

#include <algorithm>
#include <cmath>

namespace Game::UI {

REFLECT(WeaponModuleView, Engine::UIBehaviour, FIELD(_button), FIELD(_backgroundImage), FIELD(_borderImage),
        FIELD(_moduleView), FIELD(_lockGroup), FIELD(_selectionImage), FIELD(_mountedImage), FIELD(_weaponNameGroup),
        FIELD(_weaponNameLabel), FIELD(_arrow), FIELD(_justRenderModule))
REFLECT(WeaponModuleSlotView, Engine::Component, FIELD(_button), FIELD(_weaponModuleView), FIELD(_nameLabel),
        FIELD(_lockGroup), FIELD(_levelValueLabel), FIELD(_mountMark), FIELD(_selectionImage))
REFLECT(WeaponModulesSetView, Engine::Component, FIELD(_weaponModuleViews))

bool WeaponModuleView::AreDependenciesUnlocked(const ModuleData& module) {
    // A module without dependencies passes, as all_of is true for an empty list. With two of them,
    // one unlocked and one not, the result is false.
    return std::ranges::all_of(module.dependencyModules, [](const ModuleData* needed) {
        return !needed->ModuleId().GetSource() || // newer configuration took it away
               Account::Instance().IsWeaponModuleUnlocked(needed->ModuleId());
    });
}

std::string WeaponModuleView::PropertyText(const ModuleData& module, std::size_t index) {
    const UIConfig& look = UIConfig::Instance();
    const std::string text =
        index < module.modificators.size() ? module.modificators[index]->GetFullDescription({}) : std::string();
    // An empty description stays empty, so that no check mark stands alone in a label.
    return text.empty() ? text
                        : Engine::Format("<color={0}>{1}</color> {2}", look.GoldColorHex(), look.checkMarkSign, text);
}

// The arrow in the card is only a pattern for the copies that ShowDependencyFrom makes, so it
// stays hidden.
void WeaponModuleView::Awake() {
    _button->onClick.Add(this, [this] { OnClick.Raise(*this); });
    _arrow->SetObjectActive(false);
}

// Brings the card to a plain state for this module: the arrows of the former one are destroyed,
// and the marks for mounting and selection are hidden. Callers that want those marks set them
// again afterwards.
void WeaponModuleView::SetModuleData(const ModuleData* module) {
    _moduleData = module;
    SetObjectActive(module);
    for (Engine::SceneObject* arrow : _arrows)
        Utils::SceneObjectUtils::Destroy(arrow);
    _arrows.clear();
    if (!module)
        return Disable();
    const UIConfig& look = UIConfig::Instance();
    // With _justRenderModule both flags are false whatever the account holds, which leads to the
    // brighter background, the white border and no lock.
    const bool isOwned = !_justRenderModule && Account::Instance().IsWeaponModuleUnlocked(module->ModuleId());
    const bool isLocked = !_justRenderModule && !isOwned && !AreDependenciesUnlocked(*module);
    const Engine::Color color = look.GetRarityColorSet(module->rarity).color;
    // The background is the rarity colour made darker: a channel of 0.8 becomes 0.2 on a locked
    // card and 0.36 on the others.
    const float light = isLocked ? 0.25f : 0.45f;
    _backgroundImage->SetColor({color.r * light, color.g * light, color.b * light, 1});
    _borderImage->SetColor(isOwned    ? look.greenColor
                           : isLocked ? Engine::Color{0.43f, 0.5f, 0.6f, 1}
                                      : look.whiteColor);
    _lockGroup->SetActive(isLocked);
    _mountedImage->SetActive(false);
    _weaponNameGroup->SetActive(false);
    _selectionImage->SetActive(false);
    // The picture is prepared only when the module differs from the one already shown, so
    // refreshing a card with the same module doesn't render it again. Disable clears
    // _shownModuleId, since a released picture has to be prepared anew.
    if (std::exchange(_shownModuleId, module->ModuleId()) != module->ModuleId())
        _moduleView->Prepare(ERenderSceneType::Static_SingleModuleDefault, RenderModuleDisplayData{module->ModuleId()});
}

// Needs a module in the card. Either the mark or the name group is shown, not both: weapon stays
// null when the module is mounted on the current weapon. The current id must have weapon data,
// which is read when the other weapon has no last name.
void WeaponModuleView::ShowMounted(Data::WeaponId current) {
    const Data::WeaponId mounted = Account::Instance().WeaponModuleMountedWeaponId(_moduleData->ModuleId());
    const WeaponData* weapon = mounted == current ? nullptr : WeaponIdExtensions::GetData(mounted);
    _mountedImage->SetActive(mounted.IsValidValue() && mounted == current);
    _weaponNameGroup->SetActive(weapon);
    if (weapon) // the last name, where it has one
        _weaponNameLabel->SetText(weapon->lastName.empty() ? weapon->GetFormattedFirstName(!LoadoutLook::HaveOneVariant(
                                                                 *weapon, *WeaponIdExtensions::GetData(current)))
                                                           : weapon->GetFormattedLastName());
}

void WeaponModuleView::SetSelected(bool isSelected) {
    _selectionImage->SetActive(isSelected);
}

// Both cards must already be in their places, since the arrow is worked out from the two
// positions.
void WeaponModuleView::ShowDependencyFrom(const WeaponModuleView& needed) {
    const Engine::Vector2 way = GetRectTransform().AnchoredPosition() - needed.GetRectTransform().AnchoredPosition();
    auto& arrow = Utils::SceneObjectUtils::Instantiate(*_arrow, &GetTransform());
    arrow.SetObjectActive(true);
    // The arrow is a child of this card, so half the way back puts it midway. If the needed card
    // is at (0, 0) and this one at (200, 100), the offset is (-100, -50), and the angle below is
    // about 26.6 degrees.
    arrow.GetRectTransform().SetAnchoredPosition(way * -0.5f);
    arrow.GetTransform().SetLocalRotation(
        Engine::Quaternion::Euler({0, 0, std::atan2(way.y, way.x) / Engine::Mathf::DegToRad}));
    // The colour follows this module, not the needed one: the arrow turns green once the module it
    // points to is unlocked.
    const bool isOpen = Account::Instance().IsWeaponModuleUnlocked(Module()->ModuleId());
    arrow.SetColor(isOpen ? UIConfig::Instance().greenColor : Engine::Color{0.43f, 0.5f, 0.6f, 1});
    // Remembered so that the next SetModuleData can destroy it.
    _arrows.push_back(&arrow.GetSceneObject());
}

void WeaponModuleView::Disable() {
    _moduleView->Release();
    _shownModuleId = {};
}

void WeaponModuleSlotView::Awake() {
    _button->onClick.Add(this, [this] { OnClick.Raise(_slotIndex); });
    // The module's card has a button of its own, so a press on it is passed on as a press on the
    // slot.
    _weaponModuleView->OnClick.Add(this, [this](WeaponModuleView&) { OnClick.Raise(_slotIndex); });
}

int WeaponModuleSlotView::SlotUnlockLevel() const {
    return _weaponData->slotUnlockDependencies[_slotIndex].level;
}

// Reaching the level is enough: a slot of level 5 is open at level 5. It needs SetData with a slot
// that the weapon has, because the index isn't checked here.
bool WeaponModuleSlotView::IsUnlocked() const {
    return _weaponData->ActualAccountData().level >= SlotUnlockLevel();
}

void WeaponModuleSlotView::SetData(const WeaponData& weapon, int slotIndex) {
    _weaponData = &weapon;
    _slotIndex = slotIndex;
    // A weapon may have fewer slots than the screen has views. With 3 slots the view of index 3 is
    // hidden, and nothing below is read for it.
    const bool isThere = static_cast<std::size_t>(slotIndex) < weapon.slotUnlockDependencies.size();
    SetObjectActive(isThere);
    if (!isThere)
        return;
    const auto slot = weapon.slotUnlockDependencies[slotIndex].moduleSlotId;
    const ModuleData* mounted =
        ModuleIdExtensions::GetData(Account::Instance().GetWeaponMountedModule(weapon.WeaponId(), slotIndex));
    _nameLabel->SetText(TextsManager::GetText(Engine::Format("weapon_module_slot_{0}", static_cast<int>(slot))));
    _lockGroup->SetActive(!IsUnlocked());
    _levelValueLabel->SetText(TextsManager::GetTextFormat("weapon_module_slot_level", SlotUnlockLevel()));
    // A locked slot shows neither a module nor the mark of a free place, only the lock and the
    // level it needs.
    _weaponModuleView->SetModuleData(IsUnlocked() ? mounted : nullptr);
    _mountMark->SetActive(IsUnlocked() && !mounted);
}

void WeaponModuleSlotView::SetSelected(bool isSelected) {
    _selectionImage->SetActive(isSelected);
}

void WeaponModulesSetView::Awake() {
    using enum WeaponModuleInfoPopupMessage::WeaponModuleInfoPopupMessageType;
    for (WeaponModuleView* view : _weaponModuleViews)
        view->OnClick.Add(this, [](WeaponModuleView& pressed) {
            PopupMessages().ShowWeaponModuleInfoPopup(Info, *pressed.Module());
        });
}

// Fills the views from the front without gaps. Ids that have no data are skipped, so A, an unknown
// id and B in three views give A, B and a hidden one. Modules beyond the last view are left out.
void WeaponModulesSetView::SetModules(const std::vector<Data::ModuleId>& modules) {
    auto view = _weaponModuleViews.begin();
    for (const Data::ModuleId id : modules)
        if (const ModuleData* module = ModuleIdExtensions::GetData(id); module && view != _weaponModuleViews.end())
            (*view++)->SetModuleData(module);
    for (; view != _weaponModuleViews.end(); ++view)
        (*view)->SetModuleData(nullptr);
}

void WeaponModulesSetView::Disable() {
    for (WeaponModuleView* view : _weaponModuleViews)
        view->Disable();
}

} // namespace Game::UI
