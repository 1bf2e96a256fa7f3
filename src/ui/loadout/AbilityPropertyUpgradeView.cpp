/*
 * Shows one upgrade of an ability and sells its next level, and warns when two abilities clash.
 * SetData keeps pointers to the ability and the upgrade and fills the labels. A click then goes
 * through OnClick, Ask and TryToBuy, which hands the request to LoadoutActions. The owned level
 * isn't stored here but read from Account each time, so the steps after SetData follow what the
 * account holds at that moment. The warning view is independent of this and works from three
 * ability ids.
 */
#include "ui/loadout/AbilityPropertyUpgradeView.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/audio/AudioClipPlayer.h"
#include "core/settings/LocalSettings.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/text/PriceText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(AbilityPropertyUpgradeView, Engine::Component, FIELD(_button), FIELD(_backgroundImage),
        FIELD(_descriptionLabel), FIELD(_upgradeLevelLabel), FIELD(_levelDependencyLabel), FIELD(_priceLabel),
        FIELD(_audioPlayer))
REFLECT(NotSuitableAbilityWarningView, Engine::Component, FIELD(_causeLabel))

void AbilityPropertyUpgradeView::Awake() {
    _button->onClick.Add(this, &AbilityPropertyUpgradeView::OnClick);
}

// Dereferences both _ability and _data, so SetData has to come first; Ask tests _data before it
// gets here.
int AbilityPropertyUpgradeView::Level() const {
    return Account::Instance().GetAbilityUpgradeLevel(_ability->AbilityId(), _data->id);
}

// The owned level doubles as the index of the next one, as levels count from 1 and the list from
// 0. Of 5 levels with 2 owned, index 2 is the third level; with all 5 owned, min(5, 4) stays on
// the last. The list must hold at least one level.
const AbilityData::Upgrade::Level& AbilityPropertyUpgradeView::NextLevel() const {
    return _data->levels[std::min(static_cast<std::size_t>(Level()), _data->levels.size() - 1)];
}

// A soft price below 1 means that the level is sold for hard currency. A soft price of 500 wins
// even if a hard price is set too; with 0 and 20 the level costs 20 hard.
Price AbilityPropertyUpgradeView::NextPrice() const {
    const AbilityData::Upgrade::Level& next = NextLevel();
    return next.softPrice < 1 ? Price(Meta::Currency::Hard, next.hardPrice)
                              : Price(Meta::Currency::Soft, next.softPrice);
}

// Cuts at the first bracket, plain or full-width: "Damage (%)" becomes "Damage". A bracket that
// isn't found gives npos, the greatest value, so min picks the other one, and with neither the
// whole name stays.
std::string AbilityPropertyUpgradeView::Name() const {
    const std::string name = TextsManager::GetText(_data->name);
    return Utils::StringUtils::Trim(std::string_view(name).substr(0, std::min(name.find('('), name.find("（"))));
}

// Both arguments are kept by address, so they must live until the next SetData or as long as the
// view is used.
void AbilityPropertyUpgradeView::SetData(const AbilityData& ability, const AbilityData::Upgrade& upgrade) {
    _ability = &ability;
    _data = &upgrade;
    const AbilityData::Upgrade::Level& next = NextLevel();
    const bool isAvailable = next.IsAvailableByPlayerProgression();
    if (!next.modificators.empty())
        _descriptionLabel->SetText(
            next.modificators[0]->GetUpgradeString(ability, TextsManager::GetText(upgrade.upgradeDescription)));
    _upgradeLevelLabel->SetText(Engine::Format("{0} / {1}", Level(), upgrade.levels.size()));
    // This label and the price take turns: the required rating shows while the level is out of
    // reach, the price once it isn't.
    _levelDependencyLabel->SetObjectActive(!isAvailable);
    _levelDependencyLabel->SetText(TextsManager::GetTextFormat(
        "unlock_dependency_rating", UIConfig::FormatValueWithCurrencyDelimiter(next.minPlayerRating),
        UIConfig::Instance().GoldColorHex()));
    const auto [price, isAffordable] = PriceText(NextPrice());
    _priceLabel->SetObjectActive(isAvailable);
    _priceLabel->SetText(price);
    // Both conditions count: a level that the player could pay for but whose rating he lacks has
    // no enabled background either.
    _backgroundImage->SetEnabled(isAvailable && isAffordable);
}

void AbilityPropertyUpgradeView::OnClick() {
    if (!UIManager::Instance()->IsBusy())
        Ask();
}

// Does nothing before SetData or when all levels are owned. The second test matters because
// NextLevel would otherwise offer the last level again.
void AbilityPropertyUpgradeView::Ask() {
    if (!_data || Level() >= static_cast<int>(_data->levels.size()))
        return;
    const AbilityData::Upgrade::Level& next = NextLevel();
    // Test mode passes over the rating here. The purchase itself starts only from the callback of
    // the connection check.
    if (next.IsAvailableByPlayerProgression() || LocalSettings::Instance().TestMode())
        return UIManager::ProcessAfterConnectionCheck([this] { TryToBuy(); }, {}, true);
    Popups().Refuse(TextsManager::GetTextFormat("gear_screen_upgrade_rating_dependency",
                                                UIConfig::FormatValueWithCurrencyDelimiter(next.minPlayerRating),
                                                Name(), UIConfig::Instance().GoldColorHex()));
}

// The price is read once and goes into both the question and the request, so the player is charged
// by the figure he was asked about.
void AbilityPropertyUpgradeView::TryToBuy() {
    using enum Meta::BuyResultObsolete;
    const Price price = NextPrice();
    const Purchase purchase{.itemName = Name(),
                            .price = price,
                            .isUpgrade = true,
                            .minPlayerLevel = NextLevel().minPlayerLevel,
                            .abilityId = _ability->AbilityId()};
    if (!purchase.CanPay())
        return;
    // Ids and level are copied, so the test doesn't depend on what the view shows later. Asked at
    // level 2, it turns true as soon as the account holds any other level.
    const auto isOver = [ability = _ability->AbilityId(), upgrade = _data->id, level = Level()] {
        return Account::Instance().GetAbilityUpgradeLevel(ability, upgrade) != level;
    };
    // Starts again from Ask, which reads the level and its required rating anew, so the player
    // gets either a fresh question or the refusal with the present rating.
    const auto askAgain = [this] { // or rather say what newer configuration asks for
        Popups().HideDialogMessage(true);
        Ask();
    };
    Operation<Meta::UpgradeAbilityRequest>{
        .question = purchase.Question(),
        .thing = purchase.Thing(),
        .stake = DialogStake::Price,
        .isOver = isOver,
        .done = [this] { _audioPlayer->Play(); },
        .refusals = {{PriceChanged, Say("dialog_price_was_changed")},
                     {ItemNotPurchasable, Say("dialog_message_purchase_unavailable")},
                     {AlreadyPurchased, purchase.SayOwned()},
                     {NotEnoughPlayerLevel, askAgain},
                     {NotEnoughPlayerRating, askAgain},
                     {NotEnoughSoftCurrency, purchase.SayNotEnough()},
                     {NotEnoughHardCurrency, purchase.SayNotEnough()}}}
        .Run([ability = _ability->AbilityId(), upgrade = _data->id, level = Level() + 1, price](auto done,
                                                                                                auto refused) {
            // The level sent is the one to reach, not the one owned: with 2 owned, 3 is asked for.
            LoadoutActions::Instance().UpgradeAbility(ability, upgrade, level, price.type,
                                                      static_cast<std::uint32_t>(price.Value()), done, refused);
        });
}

// The mark is one-sided, as an ability names the class type that it doesn't go with, so both
// directions are tried. If both object, the text of the first is used. The objecting ability's
// name comes first in the text.
std::string NotSuitableAbilityWarningView::CauseText(const AbilityData* first, const AbilityData* second) {
    if (!first || !second)
        return {};
    for (const auto& [one, other] : {std::pair(first, second), std::pair(second, first)})
        if (one->HasNotSuitableClassType() && one->notSuitableClassType == other->classType)
            return TextsManager::GetTextFormat(one->notSuitableCauseString, one->GetFormatedName(),
                                               other->GetFormatedName());
    return {};
}

// The ability in the other slot would change places with the one in this slot.
void NotSuitableAbilityWarningView::UpdateView(Data::AbilityId selected, Data::AbilityId currentSlot,
                                               Data::AbilityId otherSlot) {
    // With 4 in this slot and 7 in the other, choosing 7 swaps them, so it is checked against 4;
    // choosing 9 leaves 7 in place, so it is checked against 7.
    const AbilityData* partner = AbilityIdExtensions::GetData(selected == otherSlot ? currentSlot : otherSlot);
    // An invalid id, such as that of an empty slot, leaves the cause empty, which hides the
    // warning.
    const bool areValid = selected.IsValidValue() && currentSlot.IsValidValue() && otherSlot.IsValidValue();
    const std::string cause = areValid ? CauseText(AbilityIdExtensions::GetData(selected), partner) : std::string();
    SetObjectActive(!cause.empty());
    _causeLabel->SetText(cause);
}

} // namespace Game::UI
