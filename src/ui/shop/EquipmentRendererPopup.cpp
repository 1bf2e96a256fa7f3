#include "ui/shop/EquipmentRendererPopup.h"

#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsListExtensions.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/popups/GetPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/input/Swipe.h"
#include "ui/widgets/lists/PositionIndicator.h"

namespace Game::UI {

REFLECT(EquipmentRendererPopup, SimplePopupMessage, FIELD(_titleLabel), FIELD(_descriptionLabel), FIELD(_contentView),
        FIELD(_propertiesView), FIELD(_prevButton), FIELD(_nextButton), FIELD(_positionIndicator), FIELD(_swipe))
REFLECT(ShowTauntPreviewKitContentClickBehaviour, KitContentClickBehaviour)
REFLECT(ShowWeaponSkinPreviewKitContentClickBehaviour, KitContentClickBehaviour)

bool EquipmentRendererPopup::HasPreview(const Item& item) {
    using enum Meta::KitRewardType;
    switch (item.type) {
    case Weapon:
    case Ability:
    case Hero:
    case WeaponSkin:
    case HeroSkin:
    case Hat:
    case CollectibleWeapon:
        return true;
    case Emotion: {
        const HeroEmotionData* emotion = HeroEmotionIdExtensions::GetData(item.emotionId);
        return emotion && emotion->IsTaunt();
    }
    default:
        return false;
    }
}

namespace {

// What operators wear and do is seen on one of them, unless another popup is in the way of theirs.
bool ShowOnOperator(const Item& item) {
    using enum Meta::KitRewardType;
    PopupMessageManager& popups = PopupMessages();
    if (popups.IsAnyPopupVisible())
        return false;
    if (item.type == HeroSkin)
        popups.TryToShowHeroSkinPopup(item.heroSkinId);
    else if (item.type == Hat)
        popups.TryToShowHatPopup(item.hatId);
    else if (item.type == Emotion)
        popups.TryToShowHeroEmotionPopup(item.emotionId);
    return popups.IsAnyPopupVisible();
}

} // namespace

void EquipmentRendererPopup::Open(std::vector<Item> items, std::size_t selected,
                                  const Engine::Action<std::size_t>& onClosed) {
    std::erase_if(items, [](const Item& item) { return !HasPreview(item); });
    if (items.empty() || (items.size() == 1 && ShowOnOperator(items.front())))
        return;
    auto& popup = GetPopup<EquipmentRendererPopup>("templates/screens/shop/EquipmentPopup");
    popup._items = std::move(items);
    popup._current = selected;
    popup._onClosed = onClosed;
    for (Engine::Button* button : {popup._prevButton, popup._nextButton})
        button->SetObjectActive(popup._items.size() > 1);
    popup._positionIndicator->SetObjectActive(popup._items.size() > 1);
    popup._swipe->SetObjectActive(popup._items.size() > 1);
    popup.Show(false);
    popup.Step(0);
}

void EquipmentRendererPopup::OnInit() {
    _positionIndicator->Init();
    _prevButton->onClick.Add(this, [this] { Step(_items.size() - 1); });
    _nextButton->onClick.Add(this, [this] { Step(1); });
    _swipe->onTurn.Add(this, [this](int step) { Step(step > 0 ? 1 : _items.size() - 1); });
    OnHided.Add(this, [this] {
        if (const auto tell = std::exchange(_onClosed, {}))
            tell(_current);
    });
}

void EquipmentRendererPopup::UpdatePopup() {
    if (_items.size() > 1)
        _positionIndicator->UpdateIndicator();
}

void EquipmentRendererPopup::OnHideRoutineFinish() {
    _contentView->Cleanup();
}

void EquipmentRendererPopup::Step(std::size_t by) {
    _current = (_current + by) % _items.size();
    if (_items.size() > 1)
        _positionIndicator->ScrollTo(static_cast<int>(_current), static_cast<int>(_items.size()));
    ShowCurrent();
}

void EquipmentRendererPopup::ShowCurrent() {
    const Item& item = _items[_current];
    const KitReward reward = ItemConvertor::ConvertItemToKitReward(item);
    const RewardLook look = RewardLook::Of(reward);
    _titleLabel->SetText(look.name);
    _titleLabel->SetColor(look.color);
    _contentView->Init(reward, VisualDataType::Offer, UsageContext::UI_OfferPopup);

    // A finish is seen on a weapon that doesn't come with it.
    const bool isFinish = item.type == Meta::KitRewardType::WeaponSkin;
    const WeaponData* weapon = isFinish ? nullptr : WeaponIdExtensions::GetData(item.weaponId);
    const AbilityData* ability = AbilityIdExtensions::GetData(item.abilityId);
    const HeroData* hero = HeroIdExtensions::GetData(item.heroId);
    _propertiesView->SetObjectActive(weapon || ability);
    if (weapon)
        _propertiesView->SetData(*weapon);
    else if (ability)
        _propertiesView->SetData(*ability, nullptr);
    _descriptionLabel->SetText(isFinish  ? TextsManager::GetText("equipment_finish")
                               : hero    ? hero->GetFormattedDescription(0, false)
                               : ability ? TextsManager::GetText(ability->description)
                               : weapon  ? TextsManager::GetText(weapon->description)
                                         : std::string());
}

namespace {

void ShowFirst(Data::KitItemsListId id, Meta::KitRewardType type, std::string_view name) {
    const Game::ItemsList* list = KitItemsListIdExtensions::GetData(id);
    const Item* item = list ? list->GetFirstItemOfRewardType(type) : nullptr;
    if (item && EquipmentRendererPopup::HasPreview(*item))
        EquipmentRendererPopup::Open({*item});
    else
        Engine::Log::Error("There is no {0} data in items list (id={1})", name, id.Value());
}

} // namespace

void ShowTauntPreviewKitContentClickBehaviour::PerformAction(Data::KitItemsListId list) const {
    ShowFirst(list, Meta::KitRewardType::Emotion, "taunt");
}

void ShowWeaponSkinPreviewKitContentClickBehaviour::PerformAction(Data::KitItemsListId list) const {
    ShowFirst(list, Meta::KitRewardType::WeaponSkin, "weapon skin");
}

} // namespace Game::UI
