#include "ui/shop/EquipmentRendererPopup.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsListExtensions.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/HeroPropertiesView.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/popups/GetPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/input/Swipe.h"
#include "ui/widgets/lists/PositionIndicator.h"

#include <algorithm>

namespace Game::UI {

REFLECT(EquipmentRendererPopup, SimplePopupMessage, FIELD(_titleLabel), FIELD(_descriptionLabel), FIELD(_contentView),
        FIELD(_propertiesView), FIELD(_heroPropertiesView), FIELD(_prevButton), FIELD(_nextButton),
        FIELD(_positionIndicator), FIELD(_swipe))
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

// A finish on each weapon that he carries.
std::vector<Item> OnHisWeapons(const Item& finish) {
    const Account& account = Account::Instance();
    const AccountPreset& carried = account.GetPreset(account.ActivePreset());
    std::vector<Item> items(2, finish);
    items[0].weaponId = carried.primaryWeaponId;
    items[1].weaponId = carried.secondaryWeaponId;
    return items;
}

} // namespace

void EquipmentRendererPopup::Open(std::vector<Item> items, std::size_t selected,
                                  const Engine::Action<std::size_t>& onClosed, const std::string& popupCaption) {
    std::erase_if(items, [](const Item& item) { return !HasPreview(item); });
    if (items.empty() || (items.size() == 1 && ShowOnOperator(items.front())))
        return;
    if (const Item first = items.front();
        items.size() == 1 && first.type == Meta::KitRewardType::WeaponSkin && !first.weaponId.IsValidValue())
        return Open(OnHisWeapons(first), 0, onClosed,
                    RewardLook::Of(ItemConvertor::ConvertItemToKitReward(first)).name);
    auto& popup = GetPopup<EquipmentRendererPopup>("templates/screens/shop/EquipmentPopup");
    popup._items = std::move(items);
    popup._current = selected;
    popup._popupCaption = popupCaption;
    popup._onClosed = onClosed;
    for (Engine::Button* button : {popup._prevButton, popup._nextButton})
        button->SetObjectActive(popup._items.size() > 1);
    popup._positionIndicator->SetObjectActive(popup._items.size() > 1);
    popup._swipe->SetObjectActive(popup._items.size() > 1);
    popup.Show(false);
    popup.ShowCurrent();
}

namespace {

void SetAlive(Engine::Button& arrow, bool isAlive) {
    arrow.SetInteractable(isAlive);
    arrow.GetComponent<Engine::CanvasGroup>()->alpha = isAlive ? 1.0f : 0.5f; // its sign too
}

} // namespace

void EquipmentRendererPopup::OnInit() {
    _positionIndicator->Init();
    _prevButton->onClick.Add(this, &EquipmentRendererPopup::ShowPrevious);
    _nextButton->onClick.Add(this, &EquipmentRendererPopup::ShowNext);
    _swipe->onTurn.Add(this, [this](int step) { step > 0 ? ShowNext() : ShowPrevious(); });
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

void EquipmentRendererPopup::ShowNext() {
    if (_current + 1 >= _items.size())
        return;
    ++_current;
    ShowCurrent();
}

void EquipmentRendererPopup::ShowPrevious() {
    if (_current == 0)
        return;
    --_current;
    ShowCurrent();
}

void EquipmentRendererPopup::ShowCurrent() {
    SetAlive(*_prevButton, _current > 0);
    SetAlive(*_nextButton, _current + 1 < _items.size());
    if (_items.size() > 1)
        _positionIndicator->ScrollTo(static_cast<int>(_current), static_cast<int>(_items.size()));
    const Item& item = _items[_current];
    const KitReward reward = ItemConvertor::ConvertItemToKitReward(item);
    const RewardLook look = RewardLook::Of(reward);
    _titleLabel->SetText(_popupCaption.empty() ? look.name : _popupCaption);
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
    const int level = hero ? std::max(1, hero->ActualAccountData().level) : 0;
    _heroPropertiesView->SetObjectActive(hero);
    if (hero)
        _heroPropertiesView->SetData(*hero, level);
    _descriptionLabel->SetText(isFinish  ? TextsManager::GetText("equipment_finish")
                               : hero    ? hero->GetFormattedDescription(level, false)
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
