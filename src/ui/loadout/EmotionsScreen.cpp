/*
 * Lets the player look through taunts and quellicons, buy locked ones and put unlocked ones into
 * the places of the emotions wheel. What is chosen is held in _currentSlot, a place on the wheel
 * or -1, and _currentListEmotion, an emotion being looked at or null. Clicks on the wheel and in
 * the list go through Choose, which sets both, marks the emotions' looks and updates the preview,
 * the advice and the buy button. SetEmotionTypeFilter switches between the two lists. Purchases
 * and equipping run as operations whose answers come later, so these copy the ids they need.
 */
#include "ui/loadout/EmotionsScreen.h"

#include "account/LoadoutActions.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/events/GameplayEventDanceFloorData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "progression/EventData.h"
#include "ui/framework/CatalogueScreen.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/EmotionLists.h"
#include "ui/loadout/EmotionsWheel.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/preview/RenderScenes.h"
#include "ui/preview/RenderViews.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/controls/FilterButton.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace Game::UI {

REFLECT(EmotionsScreen, AbstractScreen, FIELD(_filterButtons), FIELD(_emotionsWheel), FIELD(_emotionsScrollContent),
        FIELD(_tauntsScrollContent), FIELD(_fadeGroup), FIELD(_fadeGroupButton), FIELD(_operatorView),
        FIELD(_emotionPreview), FIELD(_itemNameLabel), FIELD(_buyButton), FIELD(_buyButtonLabel), FIELD(_buyButtonBack),
        FIELD(_oldPriceLabel), FIELD(_infoLabel), FIELD(_infoLabelGroup), FIELD(_emotionChangedGroup),
        FIELD(_goToDanceBattlePopupButton))

using AnimationDisplayInfo = RenderCharacterDisplayOptions::AnimationDisplayInfo;

namespace {

// Takes a pointer so that it can also serve as the projection when the quellicons are sorted.
bool HasEmotion(const HeroEmotionData* emotion) {
    return Account::Instance().IsHeroEmotionUnlocked(emotion->HeroEmotionId());
}

Price PriceOf(const HeroEmotionData& emotion) {
    return Price::GetActualPrice(emotion.BasePrice(), emotion.SalePrice());
}

} // namespace

// Idle means that no filter is set yet. It is replaced by Quellicon in _firstType, because
// MandatoryInit reads Idle there as a sign that SetData has not been called. Clearing the current
// filter makes the next Enable start with _firstType.
void EmotionsScreen::SetData(int presetIndex, HeroEmotionType emotionType) {
    _presetIndex = presetIndex;
    _firstType = emotionType == HeroEmotionType::Idle ? HeroEmotionType::Quellicon : emotionType;
    _currentEmotionTypeFilter = HeroEmotionType::Idle;
}

void EmotionsScreen::MandatoryInit() {
    if (_firstType == HeroEmotionType::Idle)
        SetData(Account::Instance().ActivePreset(), HeroEmotionType::Quellicon);
    for (EmotionTypeFilterButton* button : _filterButtons) {
        button->Init();
        const CatalogueFilter filter = button->Filter();
        // Switching to another toggle also turns the old one off; that notice is ignored, and the
        // one turned on sets the filter.
        filter.toggle->onValueChanged.Add(this, [this, type = static_cast<HeroEmotionType>(filter.value)](bool isOn) {
            if (isOn)
                SetEmotionTypeFilter(type, false);
        });
    }
    _emotionsWheel->OnItemClick.Add(this, [this](const ActionsWheelItem& item) { OnWheelItemClick(item); });
    _fadeGroupButton->onClick.Add(this, &EmotionsScreen::DropChoice);
    _buyButton->onClick.Add(this, [this] {
        // Buy dereferences the chosen emotion, so a click without one must stop here.
        if (_currentListEmotion && !UIManager::Instance()->IsBusy())
            UIManager::ProcessAfterConnectionCheck([this] { Buy(); }, {}, true);
    });
    _goToDanceBattlePopupButton->onClick.Add(this, [] { EventData::CurrentInstance()->TryToShowInfoMessage(); });
}

std::vector<CustomToggle*> EmotionsScreen::PageToggles() const {
    std::vector<CustomToggle*> toggles;
    for (const EmotionTypeFilterButton* button : _filterButtons)
        toggles.push_back(button->Filter().toggle);
    return toggles;
}

void EmotionsScreen::Enable(const EnableSate&) {
    for (CustomToggle* toggle : PageToggles())
        toggle->OnScreenEnable();
    const Account& account = Account::Instance();
    const Data::HeroId heroId = account.GetPresetHero(_presetIndex);
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = account.GetSelectedHeroSkin(heroId);
    hero.character.hatId = account.GetSelectedHeroHat(heroId);
    hero.options.animation = AnimationDisplayInfo::DynamicIdle();
    _operatorView->Prepare(ERenderSceneType::Dynamic_EmotionPreview, hero);
    // The scene has just been prepared anew, so no taunt counts as performed and ShowPreview may
    // start one again.
    _performed = nullptr;
    _emotionsWheel->FillEmotions(account);
    _infoLabelGroup->Show(Fade::None);
    _emotionChangedGroup->Hide(Fade::None);
    // SetEmotionTypeFilter returns early if the type doesn't change. On a repeated visit with
    // Taunt, the exchange therefore passes Taunt and leaves the default value in the field, so the
    // switch counts as a change and the list that Disable cleaned up is filled again.
    SetEmotionTypeFilter(
        _currentEmotionTypeFilter == HeroEmotionType::Idle ? _firstType : std::exchange(_currentEmotionTypeFilter, {}),
        true);
    // SetEmotionTypeFilter drops the choice just when an emotion is being looked at; here it must
    // go in any case, also when a place on the wheel was chosen.
    DropChoice();
    UpdateWayToDanceBattle();
}

void EmotionsScreen::Disable() {
    for (CustomToggle* toggle : PageToggles())
        toggle->OnScreenDisable();
    // Otherwise the routine would go on changing the two groups after the screen is closed. Enable
    // puts both back to their starting state.
    _emotionChanged.Stop();
    _emotionsScrollContent->Cleanup();
    _tauntsScrollContent->Cleanup();
    _operatorView->Release();
}

void EmotionsScreen::UpdateScreen() {
    (_currentEmotionTypeFilter == HeroEmotionType::Taunt ? _tauntsScrollContent : _emotionsScrollContent)
        ->UpdateContent();
}

void EmotionsScreen::OnDataChanged() {
    _emotionsWheel->FillEmotions(Account::Instance());
    UpdateWayToDanceBattle();
    // The id is looked up again and the pointers compared, so a choice is also dropped if its id
    // now leads to another object. This comes before UpdateElements, which reads the chosen
    // emotion.
    if (_currentListEmotion &&
        HeroEmotionIdExtensions::GetData(_currentListEmotion->HeroEmotionId()) != _currentListEmotion)
        DropChoice(); // newer configuration lacks it
    UpdateContent();
    UpdateElements();
}

void EmotionsScreen::OnAlertsChanged() {
    UpdateFilters();
    UpdateContent();
}

void EmotionsScreen::OnBackButtonClicked() {
    AbstractScreen::OnBackButtonClicked();
    AlertManager::DeactivateAlerts<HeroEmotionAlert>();
}

// Leaving a type counts as having seen its news, so the alerts of the former type are deactivated,
// not those of the new one. They are gathered in the loop and deactivated together after it.
void EmotionsScreen::SetEmotionTypeFilter(HeroEmotionType type, bool immediately) {
    const HeroEmotionType before = std::exchange(_currentEmotionTypeFilter, type);
    if (type == before)
        return;
    std::vector<const AbstractAlert*> seen;
    for (const HeroEmotionAlert* alert : AlertManager::GetAlerts<HeroEmotionAlert>())
        if (const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(alert->emotionId);
            emotion && emotion->EmotionType() == before)
            seen.push_back(alert);
    AlertManager::DeactivateAlerts(seen);
    // The toggles are set without notice, so that they don't call back into this method through
    // the listeners from MandatoryInit.
    for (const EmotionTypeFilterButton* button : _filterButtons)
        button->Filter().toggle->SetIsOnWithoutNotify(button->Filter().value == static_cast<int>(type),
                                                      FadeUnless(immediately));
    const bool hasTaunts = type == HeroEmotionType::Taunt;
    _tauntsScrollContent->ScrollRect().SetObjectActive(hasTaunts);
    _emotionsScrollContent->ScrollRect().SetObjectActive(!hasTaunts);
    // A chosen place on the wheel survives the switch, so the player can pick a place first and
    // then look for an emotion in the other list.
    if (_currentListEmotion)
        DropChoice();
    UpdateFilters();
    UpdateContent();
    (hasTaunts ? _tauntsScrollContent : _emotionsScrollContent)->ResetPosition();
    UpdateElements();
}

// Each button shows an alert if at least one emotion of its type has one, whichever type is open.
void EmotionsScreen::UpdateFilters() const {
    for (const EmotionTypeFilterButton* button : _filterButtons) {
        const CatalogueFilter filter = button->Filter();
        const auto& emotions =
            HeroEmotionsDataCollection::Instance().GetItems(static_cast<HeroEmotionType>(filter.value));
        filter.alertGroup->SetShown(std::ranges::any_of(emotions, &HeroEmotionData::HasAlert));
    }
}

void EmotionsScreen::UpdateContent() {
    if (_currentEmotionTypeFilter == HeroEmotionType::Taunt)
        _tauntsScrollContent->SetData(Taunts());
    else
        _emotionsScrollContent->SetData(Quellicons());
}

// Begins a new row at every size-th emotion, the first included, so emotions are not added to a
// title row that is already there. Five emotions with a size of 2 give rows of 2, 2 and 1.
void EmotionsScreen::AddRows(std::vector<EmotionRow>& rows, const std::vector<HeroEmotionData*>& emotions,
                             std::size_t size) {
    for (std::size_t i = 0; i < emotions.size(); ++i) {
        if (i % size == 0)
            rows.emplace_back().onClick = [this](HeroEmotionData& emotion) {
                OnListItemClick(emotion);
            };
        rows.back().emotionsData.push_back(emotions[i]);
    }
}

// The player's own come first, and what is on sale last, below its title.
std::vector<EmotionRow> EmotionsScreen::Taunts() {
    // False sorts before true, so owned taunts lead; then come rarity, the currency and the
    // amount. The sale flag matters among owned taunts alone, because unowned ones on sale go to
    // the other list.
    const auto order = [](const HeroEmotionData* taunt) {
        const Price& price = taunt->BasePrice();
        return std::tuple(!HasEmotion(taunt), taunt->SalePrice().IsValid(), taunt->Rarity(), price.type, price.Value());
    };
    std::vector<HeroEmotionData*> taunts, onSale;
    for (HeroEmotionData* taunt : HeroEmotionsDataCollection::Instance().GetTaunts()) {
        // A sale counts just for what the player lacks; an owned taunt stays with the rest even if
        // it has a sale price.
        auto& list = !HasEmotion(taunt) && taunt->SalePrice().IsValid() ? onSale : taunts;
        // A taunt that is neither owned nor has a valid base price is left out. Inserting at the
        // upper bound keeps the list sorted as it grows, and equal taunts in the collection's
        // order.
        if (HasEmotion(taunt) || taunt->BasePrice().IsValid())
            list.insert(std::ranges::upper_bound(list, order(taunt), {}, order), taunt);
    }
    std::vector<EmotionRow> rows;
    AddRows(rows, taunts, 2);
    if (!onSale.empty())
        rows.emplace_back().headerString = TextsManager::GetText("emotions_screen_sale");
    AddRows(rows, onSale, 2);
    return rows;
}

// Signs for teammates come first, then those for everyone, each group under its own title and in
// rows of three.
std::vector<EmotionRow> EmotionsScreen::Quellicons() {
    std::vector<EmotionRow> rows;
    for (const bool isTeamOnly : {true, false}) {
        std::vector<HeroEmotionData*> signs;
        // Locked signs that are to be hidden are skipped. Sorting by ownership with std::greater
        // puts owned ones first and keeps the order otherwise: A locked, B owned, C locked, D
        // owned become B, D, A, C.
        for (HeroEmotionData* sign : HeroEmotionsDataCollection::Instance().GetQuellicons())
            if (sign->TeamOnly() == isTeamOnly && (HasEmotion(sign) || !sign->HideIfLocked()))
                signs.insert(std::ranges::upper_bound(signs, HasEmotion(sign), std::greater(), &HasEmotion), sign);
        // Without this an empty group would leave a title with nothing below it.
        if (signs.empty())
            continue;
        rows.emplace_back().headerString = TextsManager::GetText(isTeamOnly ? "see_only_teammates" : "see_all");
        AddRows(rows, signs, 3);
    }
    return rows;
}

// The server keeps as many places as are filled, also with what a newer configuration lacks.
void EmotionsScreen::OnWheelItemClick(const ActionsWheelItem& item) {
    // With four equipped emotions, places 0 to 3 react and a click on place 4 does nothing.
    const int slot = _emotionsWheel->IndexOf(item);
    if (slot >= std::ssize(Account::Instance().EquippedEmotions()))
        return;
    if (slot == _currentSlot)
        return DropChoice();
    Choose(slot, nullptr);
    const bool hasTaunts = _currentEmotionTypeFilter == HeroEmotionType::Taunt;
    Engine::EventSystem::LeadInto(
        (hasTaunts ? _tauntsScrollContent : _emotionsScrollContent)->ScrollRect().GetSceneObject());
}

// With a place chosen, a click on an unlocked emotion equips it there, or drops the choice if it
// is there already. In the other cases the emotion is looked at instead, and a chosen place is
// given up. A second click on the emotion being looked at clears it.
void EmotionsScreen::OnListItemClick(HeroEmotionData& emotion) {
    AlertManager::DeactivateAlerts<HeroEmotionAlert>(emotion.HeroEmotionId());
    if (_currentSlot >= 0 && HasEmotion(&emotion)) {
        const bool isThere = _emotionsWheel->Item(static_cast<std::size_t>(_currentSlot)).EmotionData() == &emotion;
        return isThere ? DropChoice() : Equip(emotion);
    }
    Choose(-1, &emotion == _currentListEmotion ? nullptr : &emotion);
    Engine::EventSystem::LeadOn({_buyButton});
}

// What can come to the chosen place, or what he looks at, stands out.
void EmotionsScreen::Choose(int slot, const HeroEmotionData* emotion) {
    _currentSlot = slot;
    _currentListEmotion = emotion;
    ActionsWheelItem* place = slot < 0 ? nullptr : &_emotionsWheel->Item(static_cast<std::size_t>(slot));
    const HeroEmotionData* there =
        slot < 0 ? nullptr : _emotionsWheel->Item(static_cast<std::size_t>(slot)).EmotionData();
    _emotionsWheel->Highlight(place);
    // The looks are written into the shared data of all emotions, not just those of the open list,
    // so the other list is right after a switch. EmotionView::UpdateFocus reads them.
    for (HeroEmotionData* one : HeroEmotionsDataCollection::Instance().GetItems()) {
        using enum HeroEmotionData::VisualType;
        const bool isUnlocked = HasEmotion(one);
        // If the place holds A, an unlocked B stands out, while A itself and a locked C fade.
        // Without a place, a chosen C stands out even though it is locked, other unlocked emotions
        // look ordinary and other locked ones fade.
        if (slot >= 0)
            one->listVisualType = isUnlocked && one != there ? Selected : Transperent;
        else
            one->listVisualType = one == emotion ? Selected : isUnlocked ? None : Transperent;
    }
    _fadeGroup->SetShown(slot >= 0);
    UpdateElements();
}

void EmotionsScreen::UpdateElements() {
    ShowPreview();
    ShowAdvice();
    const HeroEmotionData* emotion = _currentListEmotion;
    // True implies that the emotion is not null, which the lines after the early return rely on.
    const bool isForSale = emotion && !HasEmotion(emotion);
    _buyButton->SetObjectActive(isForSale);
    _oldPriceLabel->SetObjectActive(isForSale && emotion->SalePrice().IsValid());
    if (!isForSale)
        return;
    AbstractCatalogueScreen::ShowPrice(*_buyButtonLabel, *_buyButtonBack, PriceOf(*emotion));
    _oldPriceLabel->SetText(Price::GetSaleInfo(emotion->BasePrice(), emotion->SalePrice()).oldPrice);
}

// A taunt is performed by the hero and named in the label; any other emotion appears as its icon.
void EmotionsScreen::ShowPreview() {
    const HeroEmotionData* emotion = _currentListEmotion;
    const HeroEmotionData* taunt = emotion && emotion->IsTaunt() ? emotion : nullptr;
    _itemNameLabel->SetText(taunt ? taunt->GetFormatedName() : std::string());
    _emotionPreview->Show(emotion && !taunt ? emotion->Icon() : nullptr);
    if (emotion)
        _emotionPreview->SetColor(emotion->PrimaryIconColor());
    // News of the account don't interrupt him.
    CharactersRenderSceneDisplayController* hero = _operatorView->DisplayController();
    // While there is no controller yet, the first test ends the condition and _performed stays as
    // it was, so a later call can still start the taunt. With the same taunt as before the method
    // returns, and the animation isn't restarted by each update.
    if (!hero || std::exchange(_performed, taunt) == taunt)
        return;
    if (!taunt)
        return hero->ResetAnimationInfoOverride(0, false);
    AnimationDisplayInfo animation(true, taunt->UIAnimationPoseName());
    animation.specialAnimationProps = taunt->SpecialAnimationProps();
    hero->OverrideAnimationInfo(0, animation, false);
}

// No advice while an emotion is looked at. Otherwise the first text is for no chosen place, the
// second for a place with the quellicons open, and the third for a place with the taunts open.
void EmotionsScreen::ShowAdvice() const {
    _infoLabel->SetText(_currentListEmotion
                            ? std::string()
                            : TextsManager::GetText(_currentSlot < 0 ? "emotions_screen_advice_1"
                                                    : _currentEmotionTypeFilter == HeroEmotionType::Quellicon
                                                        ? "emotions_screen_advice_2"
                                                        : "emotions_screen_advice_3"));
}

// The cast gives null if the current event has another kind of data or none, and the button is
// then hidden.
void EmotionsScreen::UpdateWayToDanceBattle() const {
    _goToDanceBattlePopupButton->SetObjectActive(dynamic_cast<const GameplayEventDanceFloorData*>(
        GameplayEventIdExtensions::GetData(EventData::CurrentInstance()->GameplayEventId())));
}

// Needs a chosen emotion. The id and the price are copied into the lambdas, since the choice may
// be another one by the time they run.
void EmotionsScreen::Buy() {
    const HeroEmotionData& emotion = *_currentListEmotion;
    const Price price = PriceOf(emotion);
    const Purchase purchase{.itemName = emotion.Name(), .price = price, .emotionId = emotion.HeroEmotionId()};
    if (!LoadoutEditing::AreLooksSold() || !purchase.CanPay())
        return;
    Operation<Meta::BuyEmotionRequest>{
        .question = LocalSettings::Instance().TestMode() ? std::string() : purchase.Question(),
        .thing = purchase.Thing(),
        .stake = DialogStake::Price,
        .isOver = [id = emotion.HeroEmotionId()] { return Account::Instance().IsHeroEmotionUnlocked(id); },
        .refusals = {{Meta::BuyResult::PossibleDataMismatch, Say("dialog_price_was_changed")},
                     {Meta::BuyResult::PurchaseUnavailable, purchase.SayOwned()}}}
        .Run([id = emotion.HeroEmotionId(), price](auto done, auto refused) {
            // The request carries the price worked out above, sale included; if the answer is a
            // data mismatch, the player is told that the price has changed.
            LoadoutActions::Instance().BuyHeroEmotion(id, price.type, static_cast<std::uint32_t>(price.Value()), false,
                                                      false, done, refused);
        });
}

void EmotionsScreen::Equip(const HeroEmotionData& emotion) {
    // The former routine is stopped first. Otherwise, after a second equip one second later, it
    // would hide the new message when that had been shown for just one second.
    const auto tell = [this] {
        DropChoice();
        _emotionChanged.Stop();
        _emotionChanged = StartRoutine(EmotionChangedRoutine());
    };
    Operation<Meta::EquipEmotionRequest>{.done = tell}.Run(
        [id = emotion.HeroEmotionId(), slot = _currentSlot](auto done, auto refused) {
            LoadoutActions::Instance().EquipHeroEmotion(id, slot, done, refused);
        });
}

// It stands in the place of the advice.
Engine::Routine EmotionsScreen::EmotionChangedRoutine() {
    // Hidden at once, so the two texts don't overlap while the message fades in.
    _infoLabelGroup->Hide(Fade::None);
    _emotionChangedGroup->Show();
    co_await Engine::Seconds(2);
    _emotionChangedGroup->Hide();
    // Waits until the message has faded out before the advice returns to the same place.
    co_await Engine::Seconds(_emotionChangedGroup->FadeTime());
    _infoLabelGroup->Show();
}

} // namespace Game::UI
