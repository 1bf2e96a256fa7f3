/*
 * Draws one card for a reward, for a list of items or for a shop product. Rewards and lists go
 * through OnDataSet, which sets colors, texts and groups and leaves the choice of the image to
 * ShowPicture; a list is drawn as its first item, with its own content and name put over it.
 * Products fill the same parts directly and leave no reward behind. Images are let go when the
 * canvas is disabled and drawn again when it returns: rewards by the card itself, lists through
 * the events of the view they lie in.
 */
#include "ui/shop/KitRewardScrollItemView.h"

#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "shop/ItemsListExtensions.h"
#include "social/clan/Clan.h"
#include "ui/clan/ClanFlagView.h"
#include "ui/loadout/WeaponPropertiesView.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/shop/KitContentView.h"
#include "ui/shop/RewardLook.h"
#include "ui/shop/ShopCardView.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include <algorithm>
#include <memory>
#include <utility>

namespace Game::UI {

// The parts of the weapon class and the label of the properties are used when their group is
// there, so a layout has to have them together or not at all.
REFLECT(KitRewardScrollItemView::CauseTypeLocalizationSet, Engine::NoBase, FIELD(causeType), FIELD(localizationKey))
REFLECT(KitRewardScrollItemView::Picture, Engine::NoBase, FIELD(type), FIELD(sprite), FIELD(color), FIELD(isColored))
REFLECT(KitRewardScrollItemView, AbstractInfiniteScrollItemView, FIELD(_colored), FIELD(_labels), FIELD(_nameLabel),
        FIELD(_valueGroup), FIELD(_valueLabel), FIELD(_chanceGroup), FIELD(_chanceValueLabel), FIELD(_causeTypeGroup),
        FIELD(_causeTypeLabel), FIELD(_causeTypeLocalizationSets), FIELD(_picture), FIELD(_icon), FIELD(_pictures),
        FIELD(_flagView), FIELD(_contentView), FIELD(_weaponClassGroup, Engine::MayBeMissing),
        FIELD(_weaponClassIcon, Engine::MayBeMissing), FIELD(_weaponClassLabel, Engine::MayBeMissing),
        FIELD(_infoButton, Engine::MayBeMissing), FIELD(_heroIcon), FIELD(_propertiesGroup, Engine::MayBeMissing),
        FIELD(_propertiesLabel, Engine::MayBeMissing))

void KitRewardScrollItemView::OnInit() {
    // The name's place as it was laid out. MakeRoomForValue moves the name and starts from these
    // each time, so changes don't add up when a card is used again.
    _nameBottom = _nameLabel->GetRectTransform().OffsetMin();
    _nameTop = _nameLabel->GetRectTransform().OffsetMax();
    if (_infoButton)
        _infoButton->onClick.Add(this, [this] { PopupMessages().TryToShowHeroSkinPopup(Data()->heroSkinId); });
}

void KitRewardScrollItemView::OnDataSet(const KitReward* reward) {
    // ShowList sets the next list just before it sets the data. For a plain reward it is empty,
    // which clears the list shown before.
    _list = std::exchange(_nextList, {});
    const RewardLook look = RewardLook::Of(*reward);
    // Only the color changes. Each graphic keeps its own alpha, so faint parts stay faint.
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({look.color.r, look.color.g, look.color.b, graphic->GetColor().a});
    _nameLabel->SetText(_weaponClassGroup ? look.name : look.FullName());
    _valueGroup->SetActive(!look.value.empty());
    _valueLabel->SetText(look.value);
    // The next step looks at which groups are active, so the value and the properties have to be
    // settled before it.
    ShowProperties(*reward);
    MakeRoomForValue();
    const HeroData* hero =
        reward->type == Meta::KitRewardType::Hero ? HeroIdExtensions::GetData(reward->heroId) : nullptr;
    _heroIcon->Show(hero ? hero->squadSprite : nullptr);
    _chanceGroup->SetActive(reward->dropChance > 0);
    _chanceValueLabel->SetText(Percent(Engine::Format("{0:0}", reward->dropChance)));
    if (_weaponClassGroup) {
        const UIConfig::WeaponHUDImages* images = UIConfig::Instance().GetWeaponHUDImages(look.weaponClass);
        // The images are used further down under this condition alone, so it also guards against
        // there being none for the class.
        const bool hasIcon = images && look.weaponClass.IsValidValue();
        _weaponClassGroup->SetActive(!look.weapons.empty());
        _weaponClassIcon->SetObjectActive(hasIcon);
        _weaponClassIcon->SetSprite(hasIcon ? images->weaponSprite : nullptr);
        // The sign tells for which weapons; their name alone would promise one.
        _weaponClassLabel->SetText(hasIcon ? TextsManager::GetText("weapon_skin_one") : look.weapons);
    }
    if (_infoButton)
        _infoButton->SetObjectActive(reward->heroSkinId.IsValidValue());
    // A text that comes with the reward goes before the one for its cause type. With neither, the
    // text is empty and the group is hidden.
    const auto cause =
        std::ranges::find(_causeTypeLocalizationSets, reward->causeType, &CauseTypeLocalizationSet::causeType);
    const std::string causeText = !reward->cause.empty() || cause == _causeTypeLocalizationSets.end()
                                      ? reward->cause
                                      : TextsManager::GetText(cause->localizationKey);
    _causeTypeGroup->SetActive(!causeText.empty());
    _causeTypeLabel->SetText(causeText);

    ShowPicture(*reward, look);
}

void KitRewardScrollItemView::ShowProperties(const KitReward& reward) const {
    if (!_propertiesGroup)
        return;
    const WeaponData* weapon =
        reward.type == Meta::KitRewardType::Weapon ? WeaponIdExtensions::GetData(reward.weaponId) : nullptr;
    // Cards are reused, so the group is also switched off for whatever isn't a weapon.
    _propertiesGroup->SetActive(weapon);
    if (weapon)
        _propertiesLabel->SetText(WeaponPropertiesView::Describe(*weapon));
}

// On a small card the second line of a name would lie below the value.
void KitRewardScrollItemView::MakeRoomForValue() const {
    if (GetComponent<Engine::LayoutGroup>()) // which does it
        return;
    Engine::RectTransform& name = _nameLabel->GetRectTransform();
    const bool hasProperties = _propertiesGroup && _propertiesGroup->IsActiveSelf();
    // The name has to end above the properties if they are shown, or else above the value. Their
    // offsets are compared directly, which needs the same anchors for all of them.
    const Engine::SceneObject* below = hasProperties ? _propertiesGroup : _valueGroup;
    const float top = below->GetComponent<Engine::RectTransform>()->OffsetMax().y;
    constexpr float leastHeight = 16, fullHeight = 30;
    const Engine::Vector2 end(_nameTop.x, hasProperties ? top + fullHeight : _nameTop.y);
    // If the name reaches from 10 to 40 and the value ends at 20, the name now begins at 20, as 20
    // + 16 still fits. With the value ending at 30 it would need 46, so it keeps its full height.
    // Above properties that end at 60 the name lies from 60 to 90.
    const bool isHigher = below->IsActiveSelf() && top > _nameBottom.y && top + leastHeight <= end.y;
    name.SetOffsets({_nameBottom.x, isHigher ? top : _nameBottom.y}, end);
}

// A picture that there is already, or else what is drawn for things of that kind, or a sign.
void KitRewardScrollItemView::ShowPicture(const KitReward& reward, const RewardLook& look) {
    // The content of a list goes first, then the reward's own picture or icon, then what the
    // content view can draw for it. The sign for the type is the last resort, when that view shows
    // nothing.
    const bool hasPicture = look.picture.RuntimeKeyIsValid();
    const auto sign = std::ranges::find(_pictures, reward.type, &Picture::type);
    if (_listContent)
        _contentView->Init(*_listContent, UsageContext::UI_KitRewardCard);
    else if (!hasPicture && !look.icon)
        _contentView->Init(reward, VisualDataType::Reward, UsageContext::UI_KitRewardCard);
    else
        _contentView->Cleanup();
    // Needs the content view to be settled, as the flag must not lie over it.
    _flagView->SetObjectActive(!_contentView->IsShown() && look.clanFlag.IsValidValue());
    if (_contentView->IsShown()) {
        // The weapon is only seen in it, and nobody gets one.
        const bool isPiece = reward.type == Meta::KitRewardType::WeaponSkinShards && sign != _pictures.end();
        // For shards of a weapon's skin the sign lies faintly on the drawn weapon, in the color of
        // the reward. For others the icon is emptied, as the card may have had one before.
        constexpr float faint = 0.35f;
        _icon->SetColor({look.color.r, look.color.g, look.color.b, faint});
        _icon->Show(isPiece ? sign->sprite : nullptr);
        return _picture->Unload();
    }
    const bool isSign = !look.icon && !hasPicture && sign != _pictures.end();
    // An icon of the reward brings its own color. A sign takes the reward's color if it is marked
    // for that, or else the one set for it.
    _icon->SetColor(!isSign ? look.iconColor : sign->isColored ? look.color : sign->color);
    _icon->Show(isSign ? sign->sprite : look.icon);
    if (look.clanFlag.IsValidValue())
        _flagView->Load(look.clanFlag, Clan::Instance().IsEmpty() ? TextsManager::GetText("clan_settings_tag")
                                                                  : Clan::Instance().ClanInfo().tag);
    // A VIP shop's picture is a white sign, as its buttons show it in their own color.
    _picture->Image().SetColor(reward.type == Meta::KitRewardType::VipCurrency ? UIConfig::Instance().vipCurrencyColor
                                                                               : Engine::Color::White());
    // The flag stands in for the picture, so a reward that has both doesn't load the second.
    if (hasPicture && !look.clanFlag.IsValidValue())
        _picture->Load(look.picture);
    else
        _picture->Unload();
}

// The arguments are kept because FollowPlace draws the list again with them. The modifier is kept
// as a pointer and has to outlive the card's use of it.
void KitRewardScrollItemView::ShowList(Data::KitItemsListId id, Data::KitBundleViewTemplateId look,
                                       const std::string& name, const AbstractVisualDataModifier* modifier,
                                       bool isMore) {
    FollowPlace();
    _nextList = id;
    _listLook = look;
    _listName = name;
    _listModifier = modifier;
    _isListMore = isMore;
    _isPutAway = false;
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    const Item* item = list && !list->items.empty() ? &list->items.front() : nullptr;
    // A list that is unknown or empty hides the card.
    SetShown(item);
    if (!item)
        return;
    const VisualData content = KitItemsListParser::GetVisualData(id, look, VisualDataType::Reward, {}, modifier);
    // Points to a local value, which is enough because SetData uses it before it returns. It is
    // cleared right after that, so no later drawing can reach it. Without elements the first item
    // is drawn like a plain reward.
    _listContent = content.elements.empty() ? nullptr : &content;
    const auto reward = std::make_shared<KitReward>(ItemConvertor::ConvertItemToKitReward(*item));
    // Adds the mark for an item that is spent, but never removes one that the conversion has set.
    reward->isLeast |= isMore && item->IsSpent();
    SetData(reward);
    _listContent = nullptr;
    if (name.empty())
        return;
    // A weapon's skin has a name of its own, which doesn't tell what it is.
    RewardLook named = RewardLook::Of(*Data());
    // The list's name replaces the one of its first item. A list of several, or a card with a
    // place for the weapon class, shows it as it is; a single item gets the full form.
    named.name = name;
    _nameLabel->SetText(list->items.size() > 1 || _weaponClassGroup ? name : named.FullName());
    // The value is that of the first item and wouldn't fit a name given to the whole list.
    _valueGroup->SetActive(false);
}

void KitRewardScrollItemView::ShowProduct(const ShopCard& card) {
    // Without a reward OnCanvasEnabled has nothing to draw, so the last one can't come back over
    // the product.
    ForgetData();
    SetShown(true);
    for (Engine::Graphic* graphic : _colored)
        graphic->SetColor({card.color.r, card.color.g, card.color.b, graphic->GetColor().a});
    card.ShowContent(*_contentView, UsageContext::UI_KitRewardCard);
    // The properties may be missing on a card, hence the check.
    for (Engine::SceneObject* group : {_valueGroup, _chanceGroup, _causeTypeGroup, _propertiesGroup})
        if (group)
            group->SetActive(false);
    _heroIcon->Show(nullptr);
    _nameLabel->SetText({});
    _flagView->SetObjectActive(false);
    _icon->SetColor(Engine::Color::White());
    _icon->Show(card.portrait);
    // The portrait goes before the picture, and one of them is enough.
    if (card.picture.RuntimeKeyIsValid() && !card.portrait)
        _picture->Load(card.picture);
    else
        _picture->Unload();
}

void KitRewardScrollItemView::SetLabelsAlpha(float alpha) const {
    for (Engine::CanvasGroup* label : _labels)
        label->alpha = alpha;
}

void KitRewardScrollItemView::SetRoomForBoth(bool hasRoom) const {
    // Where there isn't room for both, the name gives way to the value. It depends on whether the
    // value is shown, so it has to be called after the data is set.
    _nameLabel->SetObjectActive(hasRoom || !_valueGroup->IsActiveSelf());
}

// The same card comes back into view.
void KitRewardScrollItemView::OnCanvasEnabled() {
    // Brings back what OnCanvasDisabled let go. A list is left out, as its content is no longer at
    // hand and this would draw its first item instead.
    if (Data() && !_list.IsValidValue())
        ShowPicture(*Data(), RewardLook::Of(*Data()));
}

// Lists clear their cards. One that stands alone lets go of what was drawn for it together with its place.
void KitRewardScrollItemView::FollowPlace() {
    // The events are added once for each card, however often it shows a list. The view is looked
    // for at the first call, so the card has to lie in it by then.
    if (std::exchange(_hasPlace, true))
        return;
    auto* place = GetSceneObject().GetComponentInParent<IViewRoot>();
    if (!place)
        return;
    place->OnDisableEvent.Add(this, [this] {
        // A card whose canvas is already off is left alone. The mark makes sure that just the
        // cards hidden here come back.
        if (CanvasEnabled()) {
            SetShown(false);
            _isPutAway = true;
        }
    });
    place->OnEnableEvent.Add(this, [this](const EnableSate&) {
        // ShowList clears the mark, so a list that was set while the view was closed isn't drawn a
        // second time.
        if (_isPutAway)
            ShowList(_list, _listLook, _listName, _listModifier, _isListMore);
    });
}

void KitRewardScrollItemView::OnCanvasDisabled() {
    _picture->Unload();
    _flagView->Unload();
    _contentView->Cleanup();
}

} // namespace Game::UI
