#include "ui/loadout/EquipmentScreen.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/framework/AlertManager.h"
#include "ui/framework/Alerts.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>

namespace Game::UI {

REFLECT(EquipmentSlotView, Engine::Component, FIELD(_button), FIELD(_border), FIELD(_picture), FIELD(_itemNameLabel),
        FIELD(_alert))
REFLECT(EquipmentScreen, AbstractScreen, FIELD(_primaryWeaponSlot), FIELD(_secondaryWeaponSlot),
        FIELD(_firstAbilitySlot), FIELD(_secondAbilitySlot), FIELD(_operatorSlot),
        FIELD(_secondAbilitySlotBlockedByRarityGroup), FIELD(_secondAbilitySlotBlockedByNoneGroup),
        FIELD(_secondAbilityChooseButton), FIELD(_notSuitableAbilityWarningButtons), FIELD(_presetToggles),
        FIELD(_heroImage), FIELD(_doneButton))

namespace {

const AccountPreset& ShownPreset() {
    return Account::Instance().GetPreset(Account::Instance().ActivePreset());
}

template <class Data>
void Fill(EquipmentSlotView& slot, const Data* data) {
    slot.SetData(data ? LoadoutLook::Of(*data) : LoadoutLook());
}

// The one of the two that the other makes useless; null when they go together.
const AbilityData* FindNotSuitable(const AbilityData* first, const AbilityData* second) {
    const auto spoils = [](const AbilityData& one, const AbilityData& other) {
        return one.HasNotSuitableClassType() && one.notSuitableClassType == other.classType;
    };
    return !first || !second ? nullptr : spoils(*first, *second) ? first : spoils(*second, *first) ? second : nullptr;
}

} // namespace

void EquipmentSlotView::Awake() {
    _button->onClick.Add(this, [this] { OnClick.Raise(); });
}

void EquipmentSlotView::SetData(const LoadoutLook& look) {
    _border->SetColor(look.color);
    _picture->SetSprite(look.picture);
    _picture->SetEnabled(look.picture);
    _itemNameLabel->SetText(look.name);
    _itemNameLabel->SetColor(look.color);
    _alert->SetActive(look.isNew);
}

void EquipmentScreen::MandatoryInit() {
    AbstractScreen::MandatoryInit();
    const auto opens = [this](auto& event, Engine::Action<int> screen) {
        event.Add(this, [this, screen] { Open(screen); });
    };
    const auto weapon = [](bool isSecondary) {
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
    opens(_operatorSlot->OnClick,
          [](int preset) { UIManager::Instance()->ActivateOperatorsScreen(preset, nullptr, nullptr); });
    _doneButton->onClick.Add(this, &EquipmentScreen::OnHomeButtonClicked);
    for (Engine::Button* button : _notSuitableAbilityWarningButtons)
        button->onClick.Add(this, &EquipmentScreen::ShowNotSuitable);
    for (std::size_t i = 0; i < _presetToggles.size(); ++i)
        _presetToggles[i]->onValueChanged.Add(this, [this, i](bool isOn) {
            if (isOn)
                ChangePreset(static_cast<int>(i));
        });
}

void EquipmentScreen::Enable(const EnableSate& state) {
    AbstractScreen::Enable(state);
    UpdateViews();
    AlertManager::DeactivateAlerts<EquipmentUnlockAlert>();
}

void EquipmentScreen::OnDataChanged() {
    AbstractScreen::OnDataChanged();
    if (Initialized() && IsEnabled())
        UpdateViews();
}

void EquipmentScreen::Open(Engine::Action<int> screen) {
    if (!UIManager::Instance()->IsBusy())
        UIManager::ProcessAfterConnectionCheck([screen] { screen(Account::Instance().ActivePreset()); }, {}, true);
}

void EquipmentScreen::ChangePreset(int preset) {
    Account::Instance().SetActivePreset(preset);
    Account::Instance().Update();
}

void EquipmentScreen::UpdateViews() {
    const Account& account = Account::Instance();
    for (std::size_t i = 0; i < _presetToggles.size(); ++i) {
        _presetToggles[i]->GetSceneObject().SetActive(i < account.Presets().size());
        _presetToggles[i]->SetActive(static_cast<int>(i) == account.ActivePreset(), false, false);
    }
    const AccountPreset& preset = ShownPreset();
    const HeroData* hero = HeroIdExtensions::GetData(preset.heroId);
    Fill(*_primaryWeaponSlot, WeaponIdExtensions::GetData(preset.primaryWeaponId));
    Fill(*_secondaryWeaponSlot, WeaponIdExtensions::GetData(preset.secondaryWeaponId));
    Fill(*_firstAbilitySlot, AbilityIdExtensions::GetData(preset.firstAbilityId));
    Fill(*_operatorSlot, hero);
    if (hero)
        _heroImage->Load(hero->imageSpriteReference);
    UpdateSecondAbility(preset);
}

void EquipmentScreen::UpdateSecondAbility(const AccountPreset& preset) {
    const HeroData* hero = HeroIdExtensions::GetData(preset.heroId);
    const AbilityData* first = AbilityIdExtensions::GetData(preset.firstAbilityId);
    const AbilityData* second = AbilityIdExtensions::GetData(preset.secondAbilityId);
    const bool isBlocked = !hero || hero->rarity < Meta::ItemRarity::Rare;
    const bool hasChoice =
        std::ranges::count_if(AbilitiesDataCollection::Instance()->GetItems(AbilityData::EquipmentType::IsEquippable),
                              [](const AbilityData* ability) { return ability->ActualAccountData().isUnlocked; }) > 1;
    _secondAbilitySlotBlockedByRarityGroup->SetActive(isBlocked);
    _secondAbilitySlotBlockedByNoneGroup->SetActive(!isBlocked && !second && !hasChoice);
    _secondAbilityChooseButton->GetSceneObject().SetActive(!isBlocked && !second && hasChoice);
    _secondAbilitySlot->GetSceneObject().SetActive(!isBlocked && second);
    Fill(*_secondAbilitySlot, second);
    for (Engine::Button* button : _notSuitableAbilityWarningButtons)
        button->GetSceneObject().SetActive(!isBlocked && FindNotSuitable(first, second));
}

void EquipmentScreen::ShowNotSuitable() {
    const AbilityData* first = AbilityIdExtensions::GetData(ShownPreset().firstAbilityId);
    const AbilityData* second = AbilityIdExtensions::GetData(ShownPreset().secondAbilityId);
    if (const AbilityData* spoiled = FindNotSuitable(first, second))
        UIManager::Instance()->PopupMessages().ShowDialogMessage(
            TextsManager::GetTextFormat(spoiled->notSuitableCauseString, spoiled->GetFormatedName(),
                                        (spoiled == first ? second : first)->GetFormatedName()));
}

} // namespace Game::UI
