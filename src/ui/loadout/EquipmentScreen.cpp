/*
 * Shows one loadout at a time and leads from its slots to the screens where their contents are
 * chosen. The circle view knows which preset is shown; when that changes, or the account does,
 * UpdateViews reads the preset again and refills the slots. MandatoryInit ties the clicks to Open,
 * which gives the next screen the account's active preset, while Shown follows the circle.
 * Pictures drawn for the slots are released in Disable.
 */
#include "ui/loadout/EquipmentScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/AbilityPropertyUpgradeView.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/PresetsCircleView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomToggle.h"

#include <algorithm>

namespace Game::UI {

REFLECT(EquipmentSlotView, Engine::Component, FIELD(_button), FIELD(_border), FIELD(_picture), FIELD(_itemNameLabel),
        FIELD(_noteLabel), FIELD(_collectibleStarsGroup), FIELD(_alert), FIELD(_alertTypes))
REFLECT(EquipmentScreen, AbstractScreen, FIELD(_primaryWeaponSlot), FIELD(_secondaryWeaponSlot),
        FIELD(_firstAbilitySlot), FIELD(_secondAbilitySlot), FIELD(_operatorSlot),
        FIELD(_secondAbilitySlotBlockedByRarityGroup), FIELD(_fixedAbilityLabel), FIELD(_fixedAbilityPicture),
        FIELD(_secondAbilitySlotBlockedByNoneGroup), FIELD(_secondAbilityChooseButton),
        FIELD(_notSuitableAbilityWarningButtons), FIELD(_presetToggles), FIELD(_presetsCircleView),
        FIELD(_emotionsButton), FIELD(_emotionsAlert), FIELD(_doneButton))

namespace {

template <class Data>
void Fill(EquipmentSlotView& slot, const Data* data) {
    // Missing data still gives a look, a default one, so the slot is overwritten and doesn't keep
    // the last preset's item.
    slot.SetData(data ? LoadoutLook::Of(*data) : LoadoutLook());
}

} // namespace

void EquipmentSlotView::Awake() {
    _button->onClick.Add(this, [this] { OnClick.Raise(); });
}

void EquipmentSlotView::SetData(const LoadoutLook& look) {
    _border->SetColor(look.color);
    _picture->Show(look);
    _itemNameLabel->SetText(look.name);
    _itemNameLabel->SetColor(look.color);
    // Other items have their note shown only when they are banned; a weapon shows it regardless.
    _noteLabel->SetText(look.weapon || look.isBanned ? look.note : std::string());
    _noteLabel->SetColor(look.color);
    _collectibleStarsGroup->SetActive(look.isCollectible);
}

void EquipmentSlotView::UpdateAlert() {
    // One kind with alerts is enough. A wrapper may hold no type, so that is checked before it is
    // read.
    _alert->SetActive(std::ranges::any_of(_alertTypes, [](const AlertTypeWrapper& kind) {
        return kind.AlertType() && AlertManager::HasAlertsOfType(*kind.AlertType());
    }));
}

void EquipmentSlotView::Disable() {
    _picture->Release();
}

void EquipmentScreen::MandatoryInit() {
    _presetsCircleView->Init();
    // The number that comes with the event isn't needed, because UpdateViews asks the circle
    // itself.
    _presetsCircleView->OnActivePresetChanged.Add(this, [this](int) { UpdateViews(); });
    // Generic in the event, since slots and buttons have events of their own types. The listener
    // outlives this method, so it keeps its own copy of the action.
    const auto opens = [this](auto& event, Engine::Action<int> screen) {
        event.Add(this, [this, screen] { Open(screen); });
    };
    const auto weapon = [](bool isSecondary) {
        // The flag is copied into the returned action, which runs long after this call has ended.
        return [=](int preset) {
            UIManager::Instance()->ActivateWeaponsScreen(preset, isSecondary, nullptr, nullptr);
        };
    };
    const auto ability = [](bool isSecond) {
        return [=](int preset) {
            UIManager::Instance()->ActivateAbilitiesScreen(preset, isSecond, nullptr);
        };
    };
    opens(_primaryWeaponSlot->OnClick, weapon(false));
    opens(_secondaryWeaponSlot->OnClick, weapon(true));
    opens(_firstAbilitySlot->OnClick, ability(false));
    opens(_secondAbilitySlot->OnClick, ability(true));
    opens(_secondAbilityChooseButton->onClick, ability(true));
    for (auto* hero : {&_operatorSlot->OnClick, &_presetsCircleView->OnPresetClicked})
        opens(*hero, [](int preset) { UIManager::Instance()->ActivateOperatorsScreen(preset, nullptr, nullptr); });
    opens(_emotionsButton->onClick,
          [](int preset) { UIManager::Instance()->ActivateEmotionsScreen(preset, HeroEmotionType::Quellicon); });
    _doneButton->onClick.Add(this, [this] {
        if (LoadoutBans::HasMatch())
            OnBackButtonClicked(); // to the tournament, which is to be played now
        else
            OnHomeButtonClicked();
    });
    for (Engine::Button* button : _notSuitableAbilityWarningButtons)
        button->onClick.Add(this, &EquipmentScreen::ShowNotSuitable);
    // Covers the toggles that exist by now; those that UpdateViews adds are connected there.
    for (std::size_t i = 0; i < _presetToggles.size(); ++i)
        ListenTo(i);
}

void EquipmentScreen::ListenTo(std::size_t toggle) {
    _presetToggles[toggle]->onValueChanged.Add(this, [this, toggle](bool isOn) {
        // A toggle going off is ignored, so only the one that was turned on moves the circle.
        if (isOn)
            _presetsCircleView->SnapTo(static_cast<int>(toggle));
    });
}

void EquipmentScreen::Enable(const EnableSate& state) {
    _presetsCircleView->Enable();
    PopupMessages().ShowAutoUpgradeHeroMessage();
    AlertManager::DeactivateAlerts<EquipmentUnlockAlert>();
}

void EquipmentScreen::Disable() {
    _presetsCircleView->Disable();
    for (EquipmentSlotView* slot : Slots())
        slot->Disable();
    // This picture belongs to no slot, so the loop above doesn't release it.
    _fixedAbilityPicture->Release();
}

void EquipmentScreen::UpdateScreen() {
    _presetsCircleView->UpdateView();
}

void EquipmentScreen::OnDataChanged() {
    _presetsCircleView->OnAccountChanged();
    UpdateViews();
}

void EquipmentScreen::OnAlertsChanged() {
    for (EquipmentSlotView* slot : Slots())
        slot->UpdateAlert();
    _emotionsAlert->SetActive(!AlertManager::GetAlerts<HeroEmotionAlert>().empty());
}

const AccountPreset& EquipmentScreen::Shown() const {
    return Account::Instance().GetPreset(_presetsCircleView->Preset());
}

std::array<EquipmentSlotView*, 5> EquipmentScreen::Slots() const {
    return {_primaryWeaponSlot, _secondaryWeaponSlot, _firstAbilitySlot, _secondAbilitySlot, _operatorSlot};
}

void EquipmentScreen::Open(Engine::Action<int> screen) {
    // Clicks during a busy moment are dropped, not queued. The active preset is read when the
    // check calls back, not at the click.
    if (!UIManager::Instance()->IsBusy())
        UIManager::ProcessAfterConnectionCheck([screen] { screen(Account::Instance().ActivePreset()); }, {}, true);
}

void EquipmentScreen::UpdateViews() {
    const Account& account = Account::Instance();
    // Adds toggles until each preset has one. With 3 toggles and 5 presets two are made, named "4"
    // and "5", and connected with indices 3 and 4. The new one is pushed first, so that the size
    // is already its number. The list must hold at least one toggle to copy from.
    while (_presetToggles.size() < account.Presets().size()) {
        CustomToggle& first = *_presetToggles.front();
        CustomToggle& next = Engine::Instantiate(first, first.GetTransform().GetParent());
        _presetToggles.push_back(&next);
        next.GetSceneObject().name = std::to_string(_presetToggles.size());
        next.GetSceneObject().GetComponentInChildren<Engine::UIText>()->SetText(next.GetSceneObject().name);
        ListenTo(_presetToggles.size() - 1);
    }
    for (std::size_t i = 0; i < _presetToggles.size(); ++i) {
        // Toggles beyond the presets are hidden, not destroyed, and are used again if the presets
        // grow.
        _presetToggles[i]->SetObjectActive(i < account.Presets().size());
        // Set without notice, as a notice would reach the listener from ListenTo and make the
        // circle snap while it is only being mirrored.
        _presetToggles[i]->SetIsOnWithoutNotify(static_cast<int>(i) == _presetsCircleView->Preset());
    }
    const AccountPreset& preset = Shown();
    const HeroData* hero = HeroIdExtensions::GetData(preset.heroId);
    Fill(*_primaryWeaponSlot, WeaponIdExtensions::GetData(preset.primaryWeaponId));
    Fill(*_secondaryWeaponSlot, WeaponIdExtensions::GetData(preset.secondaryWeaponId));
    Fill(*_firstAbilitySlot, AbilityIdExtensions::GetData(preset.firstAbilityId));
    Fill(*_operatorSlot, hero);
    // The second ability has more states than a filled or an empty slot, so it is handled apart.
    UpdateSecondAbility(preset);
}

void EquipmentScreen::UpdateSecondAbility(const AccountPreset& preset) {
    const HeroData* hero = HeroIdExtensions::GetData(preset.heroId);
    const AbilityData* first = AbilityIdExtensions::GetData(preset.firstAbilityId);
    const AbilityData* second = AbilityIdExtensions::GetData(preset.secondAbilityId);
    // A missing hero blocks the second ability just as one below Rare does.
    const bool isBlocked = !hero || hero->rarity < Meta::ItemRarity::Rare;
    // Needs at least two unlocked equippable abilities: with one unlocked the count is 1 and there
    // is no choice to offer.
    const bool hasChoice =
        std::ranges::count_if(AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable),
                              [](const AbilityData* ability) { return ability->ActualAccountData().isUnlocked; }) > 1;
    // From here on just one of four things is visible: this group, the group for no choice, the
    // choose button or the filled slot. An unblocked hero without a second ability and with 3
    // unlocked ones gets the button; with 1 unlocked he gets the group for no choice. Changing one
    // condition means changing the others to match.
    _secondAbilitySlotBlockedByRarityGroup->SetActive(isBlocked);
    _fixedAbilityLabel->SetText(second ? TextsManager::GetText(second->name) : std::string());
    _fixedAbilityPicture->Show(second ? LoadoutLook::Of(*second) : LoadoutLook());
    _secondAbilitySlotBlockedByNoneGroup->SetActive(!isBlocked && !second && !hasChoice);
    _secondAbilityChooseButton->SetObjectActive(!isBlocked && !second && hasChoice);
    _secondAbilitySlot->SetObjectActive(!isBlocked && second);
    Fill(*_secondAbilitySlot, second);
    // An empty cause means that the two abilities go together, so the warning stays hidden.
    for (Engine::Button* button : _notSuitableAbilityWarningButtons)
        button->SetObjectActive(!isBlocked && !NotSuitableAbilityWarningView::CauseText(first, second).empty());
}

void EquipmentScreen::ShowNotSuitable() {
    // The cause is worked out anew from the preset shown at the click, by the same function that
    // decides whether the buttons are visible.
    Popups().ShowDialogMessage(NotSuitableAbilityWarningView::CauseText(
        AbilityIdExtensions::GetData(Shown().firstAbilityId), AbilityIdExtensions::GetData(Shown().secondAbilityId)));
}

} // namespace Game::UI
