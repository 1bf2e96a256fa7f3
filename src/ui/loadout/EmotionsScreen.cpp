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
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "meta/messages/LoadoutMessages.h"
#include "progression/EventData.h"
#include "ui/loadout/EmotionsWheel.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/preview/RenderScenes.h"
#include "ui/preview/RenderViews.h"
#include "ui/widgets/controls/TransientGroup.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(EmotionsScreen, AbstractCatalogueScreen, FIELD(_emotionsWheel), FIELD(_operatorView), FIELD(_emotionPreview),
        FIELD(_nameLabel), FIELD(_buyButtonLabel), FIELD(_buyButtonBack), FIELD(_oldPriceLabel), FIELD(_whoSeesLabel),
        FIELD(_infoLabel), FIELD(_emotionChangedGroup), FIELD(_goToDanceBattlePopupButton))

using AnimationDisplayInfo = RenderCharacterDisplayOptions::AnimationDisplayInfo;

void EmotionsScreen::SetData(int presetIndex, HeroEmotionType emotionType) {
    _presetIndex = presetIndex;
    _firstType = emotionType == HeroEmotionType::Idle ? HeroEmotionType::Quellicon : emotionType;
    _currentSlot = 0;
}

void EmotionsScreen::Init() {
    if (_firstType == HeroEmotionType::Idle)
        SetData(Account::Instance().ActivePreset(), HeroEmotionType::Quellicon);
    // The server keeps as many places as are filled, also with what a newer configuration lacks.
    _emotionsWheel->OnItemClick.Add(this, [this](const ActionsWheelItem& item) {
        const int index = _emotionsWheel->IndexOf(item);
        if (index >= std::ssize(Account::Instance().EquippedEmotions()))
            return;
        SelectSlot(index);
        if (const AbstractInfiniteScrollItemView* card = _scrollSnap->SnapTarget())
            Engine::EventSystem::LeadInto(card->GetSceneObject());
    });
    _goToDanceBattlePopupButton->onClick.Add(this, [] { EventData::CurrentInstance()->TryToShowInfoMessage(); });
}

void EmotionsScreen::BeforeEnable(EnableSate& state) {
    _emotionsWheel->FillEmotions(Account::Instance());
}

void EmotionsScreen::Enable(const EnableSate& state) {
    const Account& account = Account::Instance();
    const Data::HeroId heroId = account.GetPresetHero(_presetIndex);
    RenderCharacterDisplayData hero;
    hero.character.heroSkinId = account.GetSelectedHeroSkin(heroId);
    hero.character.hatId = account.GetSelectedHeroHat(heroId);
    hero.options.animation = AnimationDisplayInfo::DynamicIdle();
    _operatorView->Prepare(ERenderSceneType::Dynamic_EmotionPreview, hero);
    _performed = nullptr;
    SelectSlot(_currentSlot);
    UpdateWayToDanceBattle();
}

void EmotionsScreen::UpdateWayToDanceBattle() const {
    _goToDanceBattlePopupButton->SetObjectActive(dynamic_cast<const GameplayEventDanceFloorData*>(
        GameplayEventIdExtensions::GetData(EventData::CurrentInstance()->GameplayEventId())));
}

void EmotionsScreen::Disable() {
    _operatorView->Release();
    _emotionChangedGroup->Hide();
}

void EmotionsScreen::OnDataChanged() {
    _emotionsWheel->FillEmotions(Account::Instance());
    UpdateWayToDanceBattle();
}

void EmotionsScreen::OnBackButtonClicked() {
    CatalogueScreen::OnBackButtonClicked();
    AlertManager::DeactivateAlerts<HeroEmotionAlert>();
}

void EmotionsScreen::SelectSlot(int index) {
    _currentSlot = index;
    _emotionsWheel->Highlight(&_emotionsWheel->Item(static_cast<std::size_t>(index)));
    UpdateElements();
}

// Signs for the team come before those for all. Of both and of the taunts the player's own come first, and taunts on
// sale last.
std::vector<const HeroEmotionData*> EmotionsScreen::Records() {
    const auto order = [this](const HeroEmotionData* emotion) {
        const bool isOwned = IsOwned(*emotion);
        if (!emotion->IsTaunt())
            return std::tuple(!emotion->TeamOnly(), !isOwned, Meta::ItemRarity(), Meta::Currency(), 0);
        const Price& price = emotion->BasePrice();
        return std::tuple(!isOwned, emotion->SalePrice().IsValid(), emotion->Rarity(), price.type, price.Value());
    };
    std::vector<const HeroEmotionData*> emotions;
    for (const HeroEmotionData* emotion : HeroEmotionsDataCollection::Instance().GetItems()) {
        const bool isListed = emotion->IsTaunt() ? emotion->BasePrice().IsValid() : !emotion->HideIfLocked();
        if (emotion->EmotionType() != HeroEmotionType::Idle && (isListed || IsOwned(*emotion)))
            emotions.insert(std::ranges::upper_bound(emotions, order(emotion), {}, order), emotion);
    }
    return emotions;
}

int EmotionsScreen::FilterOf(const HeroEmotionData& emotion) const {
    return static_cast<int>(emotion.EmotionType());
}

bool EmotionsScreen::IsEquipped(const HeroEmotionData& emotion) const {
    return _emotionsWheel->Item(static_cast<std::size_t>(_currentSlot)).EmotionData() == &emotion;
}

bool EmotionsScreen::IsOwned(const HeroEmotionData& emotion) const {
    return Account::Instance().IsHeroEmotionUnlocked(emotion.HeroEmotionId());
}

bool EmotionsScreen::IsNew(const HeroEmotionData& emotion) const {
    return emotion.HasAlert();
}

int EmotionsScreen::FirstFilter(const std::vector<ScrollRecord>&) const {
    return static_cast<int>(_firstType);
}

void EmotionsScreen::OnFilterChanged() {
    _emotionChangedGroup->Hide(); // what it spoke of isn't there any more
}

void EmotionsScreen::ForgetNews(int type) {
    for (const HeroEmotionData* emotion : Records())
        if (FilterOf(*emotion) == type)
            AlertManager::DeactivateAlerts<HeroEmotionAlert>(emotion->HeroEmotionId());
}

void EmotionsScreen::Show(const HeroEmotionData& emotion) {
    AlertManager::DeactivateAlerts<HeroEmotionAlert>(emotion.HeroEmotionId());
    _nameLabel->SetText(emotion.IsTaunt() ? emotion.GetFormatedName() : std::string());
    _whoSeesLabel->SetText(emotion.IsTaunt()    ? std::string()
                           : emotion.TeamOnly() ? TextsManager::GetText("see_only_teammates")
                                                : TextsManager::GetText("see_all"));
    ShowAdvice(emotion);
    _emotionPreview->SetEnabled(!emotion.IsTaunt() && emotion.Icon());
    _emotionPreview->SetSprite(emotion.Icon());
    _emotionPreview->SetColor(emotion.PrimaryIconColor());
    // News of the account don't interrupt him.
    const HeroEmotionData* taunt = emotion.IsTaunt() ? &emotion : nullptr;
    if (CharactersRenderSceneDisplayController* hero = _operatorView->DisplayController();
        hero && std::exchange(_performed, taunt) != taunt) {
        AnimationDisplayInfo animation(true, emotion.IsTaunt() ? emotion.UIAnimationPoseName() : std::string());
        animation.specialAnimationProps = emotion.SpecialAnimationProps();
        if (emotion.IsTaunt())
            hero->OverrideAnimationInfo(0, animation, false);
        else
            hero->ResetAnimationInfoOverride(0, false);
    }
    _oldPriceLabel->SetObjectActive(!IsOwned(emotion) && emotion.SalePrice().IsValid());
    if (IsOwned(emotion))
        return;
    ShowPrice(*_buyButtonLabel, *_buyButtonBack, Price::GetActualPrice(emotion.BasePrice(), emotion.SalePrice()));
    _oldPriceLabel->SetText(Price::GetSaleInfo(emotion.BasePrice(), emotion.SalePrice()).oldPrice);
}

void EmotionsScreen::ShowAdvice(const HeroEmotionData& emotion) {
    const bool canTakePlace = IsOwned(emotion) && !IsEquipped(emotion);
    _infoLabel->SetText(TextsManager::GetText(!canTakePlace       ? "emotions_screen_advice_1"
                                              : emotion.IsTaunt() ? "emotions_screen_advice_3"
                                                                  : "emotions_screen_advice_2"));
}

void EmotionsScreen::Buy() {
    const HeroEmotionData& emotion = *CurrentRecord();
    const Price price = Price::GetActualPrice(emotion.BasePrice(), emotion.SalePrice());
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
            LoadoutActions::Instance().BuyHeroEmotion(id, price.type, static_cast<std::uint32_t>(price.Value()), false,
                                                      false, done, refused);
        });
}

void EmotionsScreen::Equip() {
    Operation<Meta::EquipEmotionRequest>{.done = [this] {
        _emotionChangedGroup->Show();
    }}.Run([id = CurrentRecord()->HeroEmotionId(), slot = _currentSlot](auto done, auto refused) {
        LoadoutActions::Instance().EquipHeroEmotion(id, slot, done, refused);
    });
}

} // namespace Game::UI
