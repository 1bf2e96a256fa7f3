/*
 * Lets the player choose a slot of a weapon, look through the tree of modules for it, and buy,
 * mount or unmount one. SetData stores the weapon, slot and possibly a recommended module; Refresh
 * then fills the slots and rebuilds the tree, which ends in DisplayModuleInfo for the selected
 * module. ShowState decides which button that module gets, and the button handlers act on
 * _selectedModuleData. They only send requests and change nothing on the screen themselves: it is
 * redrawn through OnDataChanged.
 */
#include "ui/loadout/WeaponModulesScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/weapons/ModuleData.h"
#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/IntelsThumbView.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/WeaponModuleViews.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/TransientGroup.h"
#include "ui/widgets/text/PriceText.h"

#include <algorithm>

namespace Game::UI {

using ModuleQuestion = WeaponModuleInfoPopupMessage::WeaponModuleInfoPopupMessageType;

REFLECT(WeaponModulesScreen, AbstractScreen, FIELD(_captionLabel), FIELD(_modulesCountLabel), FIELD(_intelsThumbView),
        FIELD(_weaponModuleSlots), FIELD(_weaponModuleViewTemplate), FIELD(_moduleTree), FIELD(_mountButton),
        FIELD(_unmountButton), FIELD(_buyForIntelButton), FIELD(_buyForIntelButtonBg), FIELD(_intelPriceLabel),
        FIELD(_infoLabel), FIELD(_weaponModuleView), FIELD(_weaponModuleNameLabel), FIELD(_modificatorPropertyLabels),
        FIELD(_collectibleWarningButton), FIELD(_buyButtonGlow))

namespace {

// Null where nothing can be mounted: the configuration has no modules for it, or the weapon no such place.
const ModulesConfig::WeaponModuleSlot* FindSlot(const WeaponData& weapon, int index) {
    // The configuration is searched by the weapon's class together with the slot id at this index,
    // so the same slot id may have another tree for another class. A negative index becomes huge
    // in the cast and gives null as well.
    const auto& places = weapon.slotUnlockDependencies;
    if (static_cast<std::size_t>(index) >= places.size())
        return nullptr;
    const auto& slots = ModulesConfig::Instance().weaponModuleSlots;
    const auto slot = std::ranges::find_if(slots, [&](const ModulesConfig::WeaponModuleSlot& one) {
        return one.weaponClass == weapon.classType && one.slotId == places[index].moduleSlotId;
    });
    return slot == slots.end() || slot->moduleTree.empty() ? nullptr : &*slot;
}

} // namespace

namespace {

// The equipped one, else the first that the player has, else any: somebody may come here by a link.
const WeaponData& WeaponWithModules() {
    const Account& account = Account::Instance();
    const WeaponData* equipped = WeaponIdExtensions::GetData(account.GetPresetPrimaryWeapon(account.ActivePreset()));
    if (equipped && equipped->CanUseModules())
        return *equipped;
    std::vector<WeaponData*> weapons = WeaponsDataCollection::Instance().GetItems<WeaponData>();
    // Pairs compare by their first part, and false comes before true. A locked weapon that can use
    // modules, (false, true), therefore goes before an unlocked one that can't, (true, false).
    // Among equals min_element takes the first. The collection must not be empty.
    const auto rank = [](const WeaponData* weapon) {
        return std::pair(!weapon->CanUseModules(), !weapon->ActualAccountData().isUnlocked);
    };
    return **std::ranges::min_element(weapons, {}, rank);
}

} // namespace

// Clearing the selection lets DefaultModule choose anew for this weapon and slot.
void WeaponModulesScreen::SetData(const WeaponData& weapon, int slotIndex) {
    _currentWeapon = &weapon;
    _selectedSlotIndex = slotIndex;
    _selectedModuleData = nullptr;
}

// Opens the screen at a recommended module by finding the weapon's slot that takes it. If the
// weapon or module has no data, or the weapon has no such slot, what was set before stays, and
// MandatoryInit falls back on a default weapon if there was nothing.
void WeaponModulesScreen::SetData(Data::WeaponId weaponId, Data::ModuleId recommendedModuleId) {
    const WeaponData* weapon = WeaponIdExtensions::GetData(weaponId);
    const ModuleData* module = ModuleIdExtensions::GetData(recommendedModuleId);
    if (!weapon || !module)
        return;
    const auto slot = std::ranges::find(weapon->slotUnlockDependencies, module->slot,
                                        &WeaponData::WeaponModuleSlotUnlockDependency::moduleSlotId);
    if (slot == weapon->slotUnlockDependencies.end())
        return Engine::Log::Warning("Can't find slot index for {0}", module->FormattedName());
    SetData(*weapon, static_cast<int>(slot - weapon->slotUnlockDependencies.begin()));
    // Set after the other SetData, which clears the selection.
    _selectedModuleData = module;
    _recommendedModuleId = recommendedModuleId;
}

void WeaponModulesScreen::MandatoryInit() {
    // Happens when no weapon was set, or when the one asked for couldn't be used.
    if (!_currentWeapon)
        SetData(WeaponWithModules(), 0);
    for (WeaponModuleSlotView* slot : _weaponModuleSlots)
        slot->OnClick.Add(this, [this](int slotIndex) {
            // SelectSlot rebuilds the cards, so the card is looked up only afterwards. For a slot
            // without modules the selection is null and matches no card.
            SelectSlot(slotIndex);
            const auto shown = std::ranges::find(_weaponModuleViews, _selectedModuleData, &WeaponModuleView::Module);
            if (shown != _weaponModuleViews.end())
                Engine::EventSystem::LeadOn({(*shown)->GetComponent<Engine::Selectable>()});
        });
    _buyForIntelButton->onClick.Add(this, &WeaponModulesScreen::TryToBuyForIntel);
    _mountButton->onClick.Add(this, &WeaponModulesScreen::MountModule);
    _unmountButton->onClick.Add(this, &WeaponModulesScreen::TryToUnmountModule);
}

const Data::AbstractData* WeaponModulesScreen::Subject() const {
    return _currentWeapon;
}

void WeaponModulesScreen::Enable(const EnableSate& state) {
    // The cards have to be built first, because TellIfEmpty judges by them. OnDataChanged only
    // refreshes, so the message isn't repeated at each change of data.
    Refresh();
    TellIfEmpty();
}

void WeaponModulesScreen::Disable() {
    // A recommendation that was never pointed out ends with this visit.
    _recommendedModuleId = {};
    _buyButtonGlow->Hide();
    for (WeaponModuleSlotView* slot : _weaponModuleSlots)
        slot->Disable();
    for (WeaponModuleView* view : _weaponModuleViews)
        view->Disable();
    _weaponModuleView->Disable();
}

void WeaponModulesScreen::OnDataChanged() {
    Refresh();
}

void WeaponModulesScreen::UpdateScreen() {
    // The cards are placed by the size that the tree had when they were built, so they are built
    // again when it changes. Comparing with _shownTreeSize keeps this from happening on each call.
    // The selected module survives, as DefaultModule finds it among the new cards.
    if (!_weaponModuleViews.empty() && _moduleTree->Size() != _shownTreeSize) // the window has another size
        UpdateModuleTree();
}

void WeaponModulesScreen::SelectSlot(int slotIndex) {
    // The new index is stored and the old one compared in a single step; a press on the slot
    // already selected leaves the tree as it is.
    if (slotIndex == std::exchange(_selectedSlotIndex, slotIndex))
        return;
    // The former choice was made for another slot. Without it DefaultModule starts from the module
    // mounted in the new one.
    _selectedModuleData = nullptr;
    Refresh();
    TellIfEmpty();
}

void WeaponModulesScreen::TellIfEmpty() const {
    if (_weaponModuleViews.empty())
        Say("dialog_message_screen_under_construction")();
}

void WeaponModulesScreen::Refresh() {
    _captionLabel->SetText(_currentWeapon->GetFullFormattedName(false));
    _collectibleWarningButton->SetObjectActive(_currentWeapon->ActualAccountData().collectibleWeaponId.IsValidValue());
    _intelsThumbView->UpdateView();
    // The slots are filled before the tree is rebuilt: ShowState asks the selected slot's view
    // whether it is unlocked, and the view answers from the weapon given to it here.
    for (std::size_t i = 0; i < _weaponModuleSlots.size(); ++i) {
        _weaponModuleSlots[i]->SetData(*_currentWeapon, static_cast<int>(i));
        _weaponModuleSlots[i]->SetSelected(static_cast<int>(i) == _selectedSlotIndex);
    }
    // Ids of empty places aren't valid and aren't counted. With two modules on a weapon of four
    // slots the text gets 2 and 4.
    const auto& mounted = Account::Instance().GetWeaponMountedModules(_currentWeapon->WeaponId());
    _modulesCountLabel->SetText(TextsManager::GetTextFormat(
        "weapons_screen_modules_count", std::ranges::count_if(mounted, &Data::ModuleId::IsValidValue),
        _currentWeapon->slotUnlockDependencies.size()));
    UpdateModuleTree();
}

// Builds the cards of the selected slot from nothing in two passes, first the cards and then the
// arrows between them, and ends by showing one module's details. The old cards release their
// pictures before they are destroyed.
void WeaponModulesScreen::UpdateModuleTree() {
    for (WeaponModuleView* view : _weaponModuleViews) {
        view->Disable();
        Utils::SceneObjectUtils::Destroy(&view->GetSceneObject());
    }
    _weaponModuleViews.clear();
    const ModulesConfig::WeaponModuleSlot* slot = FindSlot(*_currentWeapon, _selectedSlotIndex);
    if (!slot)
        return ShowNoModules();

    const Engine::Vector2 size = _shownTreeSize = _moduleTree->Size();
    const float columns = static_cast<float>(slot->moduleTree.size());
    // Each column and row takes an equal share, and a card sits in the middle of its share,
    // measured from the centre of the tree. In a tree of 900 by 600 three columns are at x -300, 0
    // and 300, and two rows at y 150 and -150. A module that is skipped still counts as a row, so
    // its place stays empty and the others don't move.
    for (std::size_t i = 0; i < slot->moduleTree.size(); ++i) {
        const ModulesConfig::WeaponModuleSlotColumn& column = slot->moduleTree[i];
        const float rows = static_cast<float>(column.modules.size());
        for (std::size_t j = 0; j < column.modules.size(); ++j) {
            if (!column.modules[j]->ModuleId().GetSource()) // newer configuration took it away
                continue;
            // The rarity comes from the column and is written into the module's own data. It has
            // to be there before SetModuleData, which takes the colour from it, and the price and
            // the popup read it later too.
            column.modules[j]->rarity = column.rarity;
            auto& view = Utils::SceneObjectUtils::Instantiate(*_weaponModuleViewTemplate, &_moduleTree->GetTransform());
            view.GetRectTransform().SetAnchoredPosition({size.x * ((static_cast<float>(i) + 0.5f) / columns - 0.5f),
                                                         size.y * (0.5f - (static_cast<float>(j) + 0.5f) / rows)});
            view.SetModuleData(column.modules[j]);
            // After SetModuleData, which hides the marks that this sets.
            view.ShowMounted(_currentWeapon->WeaponId());
            view.OnClick.Add(this, [this](WeaponModuleView& clicked) {
                DisplayModuleInfo(*clicked.Module());
                Engine::EventSystem::LeadOn({_mountButton, _unmountButton, _buyForIntelButton});
            });
            _weaponModuleViews.push_back(&view);
        }
    }
    // A pass of its own, since an arrow needs both cards to exist and to have their positions. A
    // needed module that has no card here gets no arrow.
    for (WeaponModuleView* view : _weaponModuleViews)
        for (const WeaponModuleView* needed : _weaponModuleViews)
            if (std::ranges::count(view->Module()->dependencyModules, needed->Module()))
                view->ShowDependencyFrom(*needed);
    if (const ModuleData* module = DefaultModule())
        DisplayModuleInfo(*module);
}

// Empties the details as well as the selection. The buttons have to go with it, because their
// handlers dereference _selectedModuleData.
void WeaponModulesScreen::ShowNoModules() {
    _selectedModuleData = nullptr;
    _weaponModuleView->SetModuleData(nullptr);
    _weaponModuleNameLabel->SetText({});
    for (Engine::UIText* label : _modificatorPropertyLabels)
        label->SetText({});
    HideButtons();
    _infoLabel->SetText({});
}

// The one that was looked at, else the one that is mounted here, else the first.
const ModuleData* WeaponModulesScreen::DefaultModule() const {
    // A module counts only if it has a card in the present tree, so neither a choice left from
    // another tree nor a mounted module that isn't listed can be picked.
    const auto isListed = [this](const ModuleData* module) {
        return module &&
               std::ranges::find(_weaponModuleViews, module, &WeaponModuleView::Module) != _weaponModuleViews.end();
    };
    if (isListed(_selectedModuleData))
        return _selectedModuleData;
    const ModuleData* mounted = ModuleIdExtensions::GetData(
        Account::Instance().GetWeaponMountedModule(_currentWeapon->WeaponId(), _selectedSlotIndex));
    if (isListed(mounted))
        return mounted;
    return _weaponModuleViews.empty() ? nullptr : _weaponModuleViews.front()->Module();
}

// Makes this the selected module, which the buttons act on and which later refreshes return to.
// All the buttons are hidden first, and ShowState then brings back at most one of them, so a
// button of the module shown before can't remain.
void WeaponModulesScreen::DisplayModuleInfo(const ModuleData& module) {
    _selectedModuleData = &module;
    for (WeaponModuleView* view : _weaponModuleViews)
        view->SetSelected(view->Module() == &module);
    _weaponModuleView->SetModuleData(&module);
    _weaponModuleNameLabel->SetText(module.FormattedName());
    for (std::size_t i = 0; i < _modificatorPropertyLabels.size(); ++i)
        _modificatorPropertyLabels[i]->SetText(WeaponModuleView::PropertyText(module, i));
    HideButtons();
    _infoLabel->SetText(ShowState(module));
    // Has to follow ShowState, which decides whether the module can be bought now. If it can't,
    // the id is kept, and the glow may still come at a later refresh during this visit.
    if (_buyForIntelButton->IsActiveSelf() && module.ModuleId() == _recommendedModuleId) {
        _recommendedModuleId = {}; // pointed out once
        _buyButtonGlow->Show();
    }
}

void WeaponModulesScreen::HideButtons() {
    for (Engine::Button* button : {_mountButton, _unmountButton, _buyForIntelButton})
        button->SetObjectActive(false);
}

// Shows the button that fits the module and returns the words beside it. The first condition that
// holds decides: a locked slot, then mounted on some weapon, then owned, then modules that are
// needed first, and at last for sale. A locked slot and missing modules leave no button.
std::string WeaponModulesScreen::ShowState(const ModuleData& module) {
    const Account& account = Account::Instance();
    // The selected index must belong to one of the slot views that Refresh has filled.
    const WeaponModuleSlotView& slot = *_weaponModuleSlots[_selectedSlotIndex];
    if (!slot.IsUnlocked())
        return TextsManager::GetTextFormat("modules_screen_upgrade_weapon_to_unlock_slot", slot.SlotUnlockLevel());
    const Data::WeaponId mountedOn = account.WeaponModuleMountedWeaponId(module.ModuleId());
    if (mountedOn.IsValidValue()) {
        _unmountButton->SetObjectActive(true);
        const WeaponData* weapon = WeaponIdExtensions::GetData(mountedOn);
        return weapon == _currentWeapon || !weapon
                   ? TextsManager::GetText("modules_screen_mounted_on_current_weapon")
                   : TextsManager::GetTextFormat(
                         "modules_screen_mounted_on",
                         weapon->GetFullFormattedName(!LoadoutLook::HaveOneVariant(*weapon, *_currentWeapon)));
    }
    if (account.IsWeaponModuleUnlocked(module.ModuleId())) {
        // An occupied slot doesn't prevent mounting. The text only names the module that is there
        // now.
        const ModuleData* mounted =
            ModuleIdExtensions::GetData(account.GetWeaponMountedModule(_currentWeapon->WeaponId(), _selectedSlotIndex));
        _mountButton->SetObjectActive(true);
        return mounted ? TextsManager::GetTextFormat("modules_screen_slot_is_busy_2", mounted->FormattedName())
                       : TextsManager::GetText("modules_screen_you_can_mount");
    }
    if (!WeaponModuleView::AreDependenciesUnlocked(module)) {
        std::vector<std::string> names;
        // The test is the same as in AreDependenciesUnlocked, so at least one name is found here.
        // Their number picks the text: two locked modules lead to the key
        // modules_screen_buy_previous_module_2.
        for (const ModuleData* needed : module.dependencyModules)
            if (needed->ModuleId().GetSource() && !account.IsWeaponModuleUnlocked(needed->ModuleId()))
                names.push_back(needed->FormattedName());
        return TextsManager::GetTextFormat(Engine::Format("modules_screen_buy_previous_module_{0}", names.size()),
                                           names);
    }
    _buyForIntelButton->SetObjectActive(true);
    const auto [price, isAffordable] = PriceText(Price(Price::ConvertItemRarityToIntelType(module.rarity),
                                                       ModulesConfig::Instance().weaponModulePriceValueInIntels));
    // Only the background shows that the price is too high. The button still works, and
    // TryToBuyForIntel then answers with the question that leads to the shop.
    _buyForIntelButtonBg->SetEnabled(isAffordable);
    _intelPriceLabel->SetText(Engine::Format("{0}\n{1}", TextsManager::GetText("dialog_message_buy_in_shop"), price));
    return TextsManager::GetText("modules_screen_you_can_buy");
}

// While the interface is busy the press is dropped, not kept for later. A module has to be
// selected.
void WeaponModulesScreen::Ask(ModuleQuestion question, const Engine::Action<>& onConfirm) {
    if (!UIManager::Instance()->IsBusy())
        PopupMessages().ShowWeaponModuleInfoPopup(question, *_selectedModuleData, onConfirm);
}

// Chooses between two questions. With too few intels, confirming opens the shop; otherwise it
// sends the purchase. The price is read once, so the amount in the request is the one that held
// when the player pressed the button.
void WeaponModulesScreen::TryToBuyForIntel() {
    const int price = ModulesConfig::Instance().weaponModulePriceValueInIntels;
    if (WeaponModuleInfoPopupMessage::QuestionToBuy(*_selectedModuleData) == ModuleQuestion::NotEnoughIntelsToBuyModule)
        return Ask(ModuleQuestion::NotEnoughIntelsToBuyModule,
                   [missing = Price(Price::ConvertItemRarityToIntelType(_selectedModuleData->rarity), price)] {
                       OpenIntelShop(missing);
                   });
    // The module is captured here and not read again from _selectedModuleData, so that the
    // purchase is for the one asked about, even if the selection has changed since.
    Ask(ModuleQuestion::BuyModuleForIntel, [this, &module = *_selectedModuleData, price] {
        const auto tell = [&module] {
            Report("IntelOpenModule", {{"moduleName", module.name}, {"moduleRarity", Engine::EnumName(module.rarity)}});
        };
        // Looks for the reason in the account as it is after the refusal. An unlocked module was
        // bought already; if there are still enough intels, the refusal can't be explained from
        // here and a general message is shown. With 4 left at a price of 10 the dialog is closed
        // and the question asked anew.
        const auto explain = [this, &module, price] {
            const Account& account = Account::Instance();
            if (account.IsWeaponModuleUnlocked(module.ModuleId()))
                return Say("dialog_message_already_owned")();
            if (account.GetIntelCount(module.rarity) >= price)
                return Say("dialog_data_mismatch")();
            CloseDialog()();
            TryToBuyForIntel(); // he has spent his plans on another device, and reads what is missing
        };
        // A changed price has its own message, and explain is given for the refusals not listed.
        Operation<Meta::BuyModuleForIntelRequest>{
            .done = tell,
            .refusals = {{Meta::BuyResult::PossibleDataMismatch, Say("dialog_price_was_changed")}},
            .otherwise = explain}
            .Run([id = module.ModuleId(), price](auto done, auto refused) {
                LoadoutActions::Instance().BuyModuleForIntel(id, price, done, refused);
            });
    });
}

// What has its place until then stays his, so nothing is lost by it.
void WeaponModulesScreen::MountModule() {
    // The ids are copied into the action, so the request keeps to the module and weapon of the
    // moment of the press. The slot isn't sent, only these two.
    Operation<Meta::MountModuleRequest>().Run(
        [module = _selectedModuleData->ModuleId(), weapon = _currentWeapon->WeaponId()](auto done, auto refused) {
            LoadoutActions::Instance().MountWeaponModule(module, weapon, done, refused);
        });
}

// Who takes it off another weapon is asked: that one isn't in sight.
void WeaponModulesScreen::TryToUnmountModule() {
    const Data::ModuleId module = _selectedModuleData->ModuleId();
    const auto unmount = [module, weapon = _currentWeapon->WeaponId()] {
        Operation<Meta::UnmountModuleRequest>{}.Run([module, weapon](auto done, auto refused) {
            LoadoutActions::Instance().UnmountWeaponModule(module, weapon, done, refused);
        });
    };
    // When the module is on the weapon in view the request goes out at once. Otherwise it waits
    // for the player's consent, and IsOver ends that question if the module is no longer mounted
    // anywhere.
    if (Account::Instance().WeaponModuleMountedWeaponId(module) == _currentWeapon->WeaponId())
        unmount();
    else
        Ask(ModuleQuestion::ConfirmUnMount, unmount);
}

} // namespace Game::UI
