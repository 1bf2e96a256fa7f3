/*
 * Lets the player look through abilities, buy them, and put one into the first or second place of
 * a preset. SetData picks the preset and the place before the screen opens, and BeforeEnable falls
 * back to the active preset when nobody did. The records, their filter and the owned, equipped and
 * for sale states are answers for the catalogue base class, and all of them are judged for the
 * hero of the chosen preset. Show fills the card of one ability, while Buy and Equip act on the
 * current record.
 */
#include "ui/loadout/AbilitiesScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/heroes/HeroData.h"
#include "content/look/DisplayOrderConfig.h"
#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/IPopups.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/loadout/AbilityPropertyUpgradeView.h"
#include "ui/loadout/DependencyView.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/loadout/WeaponPropertiesView.h"

#include <algorithm>

namespace Game::UI {

REFLECT(AbilitiesScreen, AbstractCatalogueScreen, FIELD(_nameLabel), FIELD(_infoLabel), FIELD(_buyButtonLabel),
        FIELD(_buyButtonBackImage), FIELD(_alreadyInUseLabel), FIELD(_lockedInfoGroup), FIELD(_lockedInfoLabel),
        FIELD(_vipShopDependencyView), FIELD(_picture), FIELD(_propertiesView), FIELD(_propertyUpgradeViews),
        FIELD(_notSuitableAbilityWarningView))

void AbilitiesScreen::SetData(int presetIndex, bool isSecond) {
    _isPlaceGiven = true;
    _presetIndex = presetIndex;
    _isSecond = isSecond;
}

void AbilitiesScreen::BeforeEnable(EnableSate& state) {
    // On a return the preset and place from before are kept, so the player comes back to what he
    // was editing.
    if (!state.isReturn && !_isPlaceGiven)
        SetData(Account::Instance().ActivePreset(), false);
    _isPlaceGiven = false;
}

void AbilitiesScreen::Disable() {
    _picture->Release();
}

// Belongs to the edited preset, which need not be the active one. May be null, and callers have to
// check.
const HeroData* AbilitiesScreen::Hero() const {
    return HeroIdExtensions::GetData(Account::Instance().GetPreset(_presetIndex).heroId);
}

// What heroes alone can do stands behind the others.
std::vector<const AbilityData*> AbilitiesScreen::Records() {
    const auto& equippable = AbilitiesDataCollection::Instance().GetItems(AbilityData::EquipmentType::IsEquippable);
    // A copy of its own, as hero abilities are appended to it. The sort has to come after that to
    // cover both groups; ids without data are left out.
    std::vector<const AbilityData*> abilities(equippable.begin(), equippable.end());
    for (const HeroData* hero : HeroesDataCollection::Instance().GetPlayableOperators())
        if (hero->abilityType == HeroData::AbilityType::UniqueAbility)
            for (const Data::AbilityId id : hero->uniqueAbilityIds)
                if (const AbilityData* ability = AbilityIdExtensions::GetData(id))
                    abilities.push_back(ability);
    DisplayOrderConfig::Sort(abilities, DisplayOrderConfig::Instance().abilities, &AbilityData::AbilityId);
    return abilities;
}

// ForgetNews turns the same number back into an AbilityClass, so the two have to stay in step.
int AbilitiesScreen::FilterOf(const AbilityData& ability) const {
    return ability.classType.Value();
}

// Looks only at the place being edited. With 3 in the first place and 7 in the second, editing the
// second makes 7 equipped; 3 gets the "already in use" label in Show instead.
bool AbilitiesScreen::IsEquipped(const AbilityData& ability) const {
    const AccountPreset& preset = Account::Instance().GetPreset(_presetIndex);
    return (_isSecond ? preset.secondAbilityId : preset.firstAbilityId) == ability.AbilityId();
}

// Means usable by this hero, not just unlocked: an unlocked ability he can't carry counts as not
// owned. A unique ability needs no unlocking, only a hero who can carry it.
bool AbilitiesScreen::IsOwned(const AbilityData& ability) const {
    const HeroData* hero = Hero();
    return hero && hero->CanCarry(ability) && (ability.IsUniqueHeroAbility() || ability.ActualAccountData().isUnlocked);
}

// Relies on the lock text being empty when nothing stands in the way, so a new kind of lock must
// return some text or the ability will be offered for sale.
bool AbilitiesScreen::IsForSale(const AbilityData& ability) const {
    return !IsOwned(ability) && GetUnlockDependencyText(ability).empty();
}

bool AbilitiesScreen::IsNew(const AbilityData& ability) const {
    return ability.HasAlert();
}

// For an empty place where the player has something to put there.
int AbilitiesScreen::FirstFilter(const std::vector<ScrollRecord>& abilities) const {
    // An empty list has no record to index, so filter 0 is the answer.
    if (abilities.empty())
        return 0;
    const auto& all = abilities[FirstIndex(abilities)];
    return FilterOf(*all.As<const AbilityData>());
}

void AbilitiesScreen::ForgetNews(int abilityClass) {
    Account::Instance().SetAbilitiesIsNotNewByClass(Data::AbilityClass(abilityClass));
}

// The first reason found wins: a unique ability names its owner and returns without looking
// further, then comes what the hero can't carry, then the needed progression. An empty string
// means not locked.
std::string AbilitiesScreen::GetUnlockDependencyText(const AbilityData& ability) const {
    if (ability.IsUniqueHeroAbility()) {
        const HeroData* owner =
            HeroIdExtensions::GetData(AbilitiesDataCollection::Instance().GetLinkedUniqueHero(ability.AbilityId()));
        return owner && owner != Hero() ? TextsManager::GetTextFormat("abilities_screen_available_only_for_operator",
                                                                      owner->GetFormatedName(false))
                                        : std::string();
    }
    if (Hero() && !Hero()->CanCarry(ability))
        return TextsManager::GetText("operator_cant_equip_current_ability");
    const auto& info = ability.ActualAccountData().dependencyInfo;
    return info.progressionDependency
               ? TextsManager::GetTextFormat("unlock_dependency_rating",
                                             UIConfig::FormatValueWithCurrencyDelimiter(info.requiredPlayerProgression),
                                             UIConfig::Instance().GoldColorHex())
               : std::string();
}

void AbilitiesScreen::Show(const AbilityData& ability) {
    const std::string locked = GetUnlockDependencyText(ability);
    _nameLabel->SetText(ability.GetFormatedName());
    // Looks at progression alone, so an ability that is locked only because of the hero still
    // shows its description and properties.
    const bool isAvailable = !ability.ActualAccountData().dependencyInfo.progressionDependency;
    _infoLabel->SetText(isAvailable ? TextsManager::GetText(ability.description) : std::string());
    _lockedInfoGroup->SetActive(!locked.empty());
    _lockedInfoLabel->SetText(locked);
    const AccountPreset& preset = Account::Instance().GetPreset(_presetIndex);
    // slot is what lies in the edited place and other what lies in the opposite one, so the rest
    // needn't ask which place is being edited.
    const auto [slot, other] = _isSecond ? std::pair(preset.secondAbilityId, preset.firstAbilityId)
                                         : std::pair(preset.firstAbilityId, preset.secondAbilityId);
    _alreadyInUseLabel->SetObjectActive(other == ability.AbilityId() || ability.BelongsToSameFamily(other));
    _picture->Show(LoadoutLook::Of(ability));
    _propertiesView->SetObjectActive(isAvailable && !ability.upgrades.empty());
    _propertiesView->SetData(ability, Hero());
    ShowUpgrades(ability);
    // Left out for heroes of the SingleAbility type and for abilities that aren't owned; then the
    // view must be hidden, or the warning of the ability shown before would stay.
    if (Hero() && Hero()->abilityType != HeroData::AbilityType::SingleAbility && IsOwned(ability))
        _notSuitableAbilityWarningView->UpdateView(ability.AbilityId(), slot, other);
    else
        _notSuitableAbilityWarningView->Hide();
    // Cleared ahead of the return below, so that nothing of the previous ability remains when this
    // one isn't for sale.
    _vipShopDependencyView->Clear();
    if (!IsForSale(ability))
        return;
    if (_vipShopDependencyView->CheckDependency(ability))
        ShowButtons(false, false, false);
    else
        ShowPrice(*_buyButtonLabel, *_buyButtonBackImage, ability.price);
}

// Those that aren't bought out.
void AbilitiesScreen::ShowUpgrades(const AbilityData& ability) {
    auto view = _propertyUpgradeViews.begin();
    if (IsOwned(ability) && !ability.IsUniqueHeroAbility())
        for (const AbilityData::Upgrade& upgrade : ability.upgrades)
            if (view != _propertyUpgradeViews.end() &&
                Account::Instance().GetAbilityUpgradeLevel(ability.AbilityId(), upgrade.id) <
                    static_cast<int>(upgrade.levels.size())) {
                (*view)->SetObjectActive(true);
                (*view++)->SetData(ability, upgrade);
            }
    for (; view != _propertyUpgradeViews.end(); ++view)
        (*view)->SetObjectActive(false);
}

// Needs a current record, as it is dereferenced unchecked. Nothing is sent if CanPay says no.
void AbilitiesScreen::Buy() {
    using enum Meta::BuyResultObsolete;
    const AbilityData& ability = *CurrentRecord();
    const Purchase purchase{.itemName = ability.name,
                            .price = ability.price,
                            .minPlayerLevel = ability.minPlayerLevel,
                            .abilityId = ability.AbilityId()};
    if (!purchase.CanPay())
        return;
    // Runs when a refusal arrives, and by then there may be no current record, hence the check.
    // Calling Buy again reads the ability afresh instead of reusing the old purchase.
    const auto askAgain = [this] { // or rather say what newer configuration asks for
        Popups().HideDialogMessage(true);
        if (CurrentRecord())
            Buy();
    };
    Operation<Meta::BuyAbilityRequest>{
        .question = purchase.Question(),
        .thing = purchase.Thing(),
        .stake = DialogStake::Price,
        .isOver = [id = ability.AbilityId()] { return Account::Instance().IsAbilityUnlocked(id); },
        .refusals = {{PriceChanged, Say("dialog_price_was_changed")},
                     {ItemNotPurchasable, Say("dialog_message_purchase_unavailable")},
                     {AlreadyPurchased, purchase.SayOwned()},
                     {NotEnoughPlayerLevel, askAgain},
                     {NotEnoughSoftCurrency, purchase.SayNotEnough()},
                     {NotEnoughHardCurrency, purchase.SayNotEnough()}}}
        .Run([id = ability.AbilityId(), price = ability.price](auto done, auto refused) {
            LoadoutActions::Instance().BuyAbility(id, price.type, static_cast<std::uint32_t>(price.Value()), done,
                                                  refused);
        });
}

// Needs a current record, like Buy. The ability stops being new first, then a preset with it in
// the chosen place is saved under the edited index.
void AbilitiesScreen::Equip() {
    const AbilityData& ability = *CurrentRecord();
    Account::Instance().SetAbilityIsNotNew(ability.AbilityId(), false);
    LoadoutEditing::Save(_presetIndex,
                         LoadoutEditing::WithAbility(Account::Instance().GetPreset(_presetIndex), ability, _isSecond));
}

} // namespace Game::UI
