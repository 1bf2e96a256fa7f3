/*
 * Works out what a picture shows by matching the items of a list with the slots of a look. The
 * entry points for ids, kits and rewards end up in the overload that takes both, which walks the
 * slots in order. One ElementFiller serves the whole walk and keeps a position per kind of item,
 * so the order of the slots decides which item each gets. A missing list or look gives an empty
 * VisualData. The overloads for a kit and for a single reward also adjust the list before the walk
 * and drop elements after it.
 */
#include "ui/shop/KitItemsListParser.h"

#include "account/Account.h"
#include "account/Rewards.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/AbstractVisualDataModifier.h"
#include "content/look/RenderEntitiesDisplayConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "shop/ItemsListExtensions.h"
#include "shop/products/Kits.h"
#include "ui/loadout/CharacterAbilitiesView.h"

#include <algorithm>

namespace Game::UI {

namespace {

using Element = VisualData::Element;

// Kinds that aren't a currency with packs give nothing, and FillCurrency then leaves the content
// picture empty.
std::optional<UIConfig::CurrencyPackType> PackOf(Meta::KitRewardType type) {
    using enum Meta::KitRewardType;
    switch (type) {
    case SoftCurrency:
        return UIConfig::CurrencyPackType::Soft;
    case HardCurrency:
        return UIConfig::CurrencyPackType::Hard;
    case EventCurrency:
        return UIConfig::CurrencyPackType::Event;
    case ClanCurrency:
        return UIConfig::CurrencyPackType::Clan;
    case VipCurrency:
        return UIConfig::CurrencyPackType::Vip;
    default:
        return {};
    }
}

// An invalid id when the hero has no record or no skins; callers pass it on as it is.
Data::HeroSkinId FirstSkinOf(Data::HeroId id) {
    const HeroData* hero = HeroIdExtensions::GetData(id);
    return hero && !hero->skins.empty() ? hero->skins.front() : Data::HeroSkinId();
}

bool MovesByItself(Data::HeroSkinId id) {
    const HeroSkinData* skin = HeroSkinIdExtensions::GetData(id);
    return skin && skin->asset && skin->asset->isAnimated;
}

// Fills the elements of one picture, one after the other. What one of them shows the next one doesn't show again.
class ElementFiller {
public:
    // Keeps a reference to the list, which has to outlive the filler. The positions start at the
    // beginning and are never reset, so a second picture needs a filler of its own.
    ElementFiller(const ItemsList& list, VisualDataType place, Data::PPID product,
                  const AbstractVisualDataModifier* modifier)
        : _list(list), _context(ToUsageContext(place)), _product(product), _modifier(modifier) {}

    // Expects the type and settings to be set already and writes only what the type needs; the
    // other fields keep their defaults.
    void Fill(Element& element, const KitBundleViewTemplate::Element& slot) {
        using enum VisualElementType;
        switch (slot.type) {
        case Hero:
        case HeroSkin:
            return FillHero(element);
        case TwoHeroes:
            return FillTwoHeroes(element);
        case HeroInLaurel:
            // Unlike FillHero this leaves dynamicRenderer false, even for a skin that is animated.
            element.heroesData = {NextHero()};
            return SetLighting(element);
        case Weapon:
            element.weaponId = _list.GetNextWeaponId(_weapon);
            return FillWeaponLook(element);
        case CollectibleWeapon:
            element.collectibleWeaponId = _list.GetNextCollectibleWeaponId(_collectibleWeapon);
            return FillWeaponLook(element);
        case WeaponSkin:
            element.weaponSkinId = _list.GetNextWeaponSkinId(_weaponSkin);
            element.useRandomWeaponSkin = slot.useRandomWeaponSkin;
            // The weapon is searched by type and not taken with _weapon, so a Weapon slot in the
            // same picture still gets it. Without one in the list the finish is put on SeenWeapon.
            if (const Item* weapon = _list.GetFirstItemOfRewardType(Meta::KitRewardType::Weapon))
                element.weaponId = weapon->weaponId;
            else
                element.weaponId = CharacterAbilitiesView::SeenWeapon();
            return;
        case Ability:
            element.abilityId = _list.GetNextAbilityId(_ability);
            return;
        case Avatar:
            element.avatarId = _list.GetNextAvatarId(_avatar);
            return;
        case Hat:
            element.hatId = _list.GetNextHatId(_hat);
            return;
        case Kit:
            element.kitBaseSprite = slot.kitBaseSprite;
            element.kitContentSprite = slot.kitContentSprite;
            element.kitBaseSpriteReference = slot._kitBaseSpriteReference;
            element.kitContentSpriteReference = slot._kitContentSpriteReference;
            return;
        case CurrencyKit:
            return FillCurrency(element, slot);
        case TwoTaunts:
            FillTaunts(element, 2);
            element.customStaticRenderSceneType = ERenderSceneType::Static_OfferTwoTaunts;
            element.customDynamicRenderSceneType = ERenderSceneType::Dynamic_OfferTwoTaunts;
            return;
        case Taunt:
            FillTaunts(element, 1);
            element.customStaticRenderSceneType = ERenderSceneType::Static_OfferOneTaunt;
            element.customDynamicRenderSceneType = ERenderSceneType::Dynamic_OfferOneTaunt;
            return;
        case CustomImage:
            element.customSprite = slot.customSprite;
            element.customSpriteReference = slot._customSpriteReference;
            element.customSpriteColor = slot.customSpriteColor;
            return;
        case Intel:
            element.intelData = _list.GetIntelData();
            return;
        case Quellicon:
            // Without an emotion the sprite stays null and the colour white.
            if (const HeroEmotionData* emotion = NextEmotion()) {
                element.customSprite = emotion->Icon();
                element.customSpriteColor = emotion->PrimaryIconColor();
            }
            return;
        case SceneObject:
            element.sceneObjectTemplate = slot.sceneObjectTemplate;
            return;
        case HeroSkinPreview:
            // Shares _heroSkin with the hero slots. When a Hero slot comes first, it takes the
            // first skin of the list and this one asks for the second.
            element.heroSkinId = _list.GetNextHeroSkinId(_heroSkin);
            return;
        case RandomHat:
            element.randomHatList = _list.GetNextRandomHatList(_randomHat);
            return;
        case ValueDrawer:
            element.valueData = {
                slot.valueFontSize, slot.useValueOutline, slot.valueOutlineColor, slot.valueOutlineSize, {}};
            // The item is copied into the element, because the list may be a local of the caller
            // and gone by the time the amount is written. It is the first of its type, so two
            // drawers for one type show the same amount.
            if (const Item* item = _list.GetFirstItemOfRewardType(slot.valueRewardType))
                element.valueData.item = *item;
            return;
        case AvatarFrame:
            return FillAvatarFrame(element);
        }
    }

private:
    const RenderEntitiesDisplayConfig& Looks() const { return RenderEntitiesDisplayConfig::Instance(); }

    // Counts up before use: from -1 the first character gets 0 and the second 1. Each call uses up
    // a number, so it may be called only once per character drawn.
    RenderCharacterDisplayOptions NextCharacterOptions() {
        return Looks().GetProductPlacementCharacterDisplayOptions(_product, _context, ++_character);
    }

    void SetLighting(Element& element) const {
        element.lightingOverrideTemplate = Looks().GetProductPlacementCharacterLightingOverride(_product, _context);
    }

    // Without a skin in the list he is as the player has him.
    Element::HeroData NextHero() {
        Element::HeroData hero;
        hero.skinId = _list.GetNextHeroSkinId(_heroSkin);
        hero.heroId = _list.GetNextHeroId(_hero);
        const Game::HeroData* record = HeroIdExtensions::GetData(hero.heroId);
        // Only a known hero without a listed skin is dressed from the account, or in his first
        // skin if the account has none. The account's hat comes along just in this case; a skin
        // from the list is shown without it.
        if (record && !hero.skinId.IsValidValue()) {
            const Game::HeroData::AccountData& owned = record->ActualAccountData();
            hero.skinId = owned.skinId.IsValidValue() ? owned.skinId : FirstSkinOf(hero.heroId);
            hero.hatId = owned.hatId;
        }
        hero.displayOptions = NextCharacterOptions();
        return hero;
    }

    void FillHero(Element& element) {
        Element::HeroData hero = NextHero();
        // Has to be read before the hero is moved into the element below. Either the pose or the
        // skin's own animation is enough to need the moving renderer.
        element.dynamicRenderer = hero.displayOptions.animation.isDynamic || MovesByItself(hero.skinId);
        element.heroesData = {std::move(hero)};
        SetLighting(element);
    }

    // Each gets the skin that is his.
    void FillTwoHeroes(Element& element) {
        // Both heroes and both skins are taken before any matching, since either skin may belong
        // to either hero. Braces evaluate from left to right, so index 0 is what the list has
        // first.
        const Data::HeroId heroes[] = {_list.GetNextHeroId(_hero), _list.GetNextHeroId(_hero)};
        const Data::HeroSkinId skins[] = {_list.GetNextHeroSkinId(_heroSkin), _list.GetNextHeroSkinId(_heroSkin)};
        for (const std::size_t i : {0, 1}) {
            // Each hero tries the skin at his own position, then the other. With heroes A, B and
            // skins b, a, A refuses b and takes a, and B refuses a and takes b. If neither fits,
            // he wears his first skin; the account isn't asked here.
            const Data::HeroSkinId first = skins[i], second = skins[1 - i];
            const Data::HeroSkinId skin = KitItemsListParser::SkinIsFit(heroes[i], first)    ? first
                                          : KitItemsListParser::SkinIsFit(heroes[i], second) ? second
                                                                                             : FirstSkinOf(heroes[i]);
            element.heroesData.push_back({heroes[i], skin, {}, NextCharacterOptions(), {}});
        }
        SetLighting(element);
    }

    // The skin stays for an element of its own.
    void FillWeaponLook(Element& element) const {
        // This method is const and can't move _weaponSkin on. With one weapon and one finish in
        // the list, a Weapon slot shows the finish on the weapon and a later WeaponSkin slot can
        // still take it.
        element.weaponSkinId = _list.GetWeaponSkinId(_weaponSkin);
        element.weaponOutlinePresetId = Looks().GetProductPlacementWeaponDisplayOutline(_product, _context, 0);
    }

    void FillCurrency(Element& element, const KitBundleViewTemplate::Element& slot) {
        // Read from the settings, which therefore have to be filled before Fill is called. It
        // decides whether the base is drawn and also which picture is chosen for the amount below.
        const bool showKit = element.settings.showKit;
        if (showKit) {
            element.kitBaseSprite = slot.kitBaseSprite;
            element.kitBaseSpriteReference = slot._kitBaseSpriteReference;
        }
        const auto value = _list.GetNextCurrencyValue(_currency);
        const auto pack = value ? PackOf(value->first) : std::nullopt;
        // With no currency left, or one without a pack, the base set above stays and only the
        // content is missing.
        if (!pack)
            return;
        if (const auto* picture = UIConfig::Instance().GetCurrencySpriteReference(*pack, value->second, showKit))
            element.kitContentSpriteReference = *picture;
    }

    const HeroEmotionData* NextEmotion() {
        return HeroEmotionIdExtensions::GetData(_list.GetNextHeroEmotionId(_emotion));
    }

    void FillTaunts(Element& element, int count) {
        // Adds a hero even when the list has run out of taunts; he then stands in the product's
        // usual pose. So heroesData has count entries, and the front() below needs count to be at
        // least 1.
        for (int i = 0; i < count; ++i) {
            const HeroEmotionData* taunt = NextEmotion();
            const auto look = Account::Instance().GetHeroDataForEmotionVisualization(i);
            Element::HeroData& hero = element.heroesData.emplace_back();
            hero.heroId = look.heroId;
            hero.skinId = look.skinId;
            hero.hatId = look.hatId;
            hero.displayOptions = OptionsFor(taunt);
            if (taunt)
                hero.renderTransformSettings = taunt->RenderTransformSettings();
        }
        // One renderer draws the whole element, so the first hero decides for both.
        element.dynamicRenderer = element.heroesData.front().displayOptions.animation.isDynamic;
    }

    RenderCharacterDisplayOptions OptionsFor(const HeroEmotionData* taunt) const {
        // Asks for position 0 directly and not through NextCharacterOptions, so _character doesn't
        // advance.
        if (!taunt)
            return Looks().GetProductPlacementCharacterDisplayOptions(_product, _context, 0);
        // Whether a taunt moves depends on the place where it is shown, not on the taunt.
        const bool isDynamic = Looks().GetDefaultCharacterDisplayOptionsForUsageContext(_context).animation.isDynamic;
        RenderCharacterDisplayOptions options;
        options.animation = {isDynamic, taunt->UIAnimationPoseName()};
        options.animation.specialAnimationProps = taunt->SpecialAnimationProps();
        // A still picture has to know at which moment to hold the hero and his props; a moving one
        // plays on and needs no timings.
        if (!isDynamic) {
            options.animation.animationTiming = taunt->StaticRenderData().MainAnimationTiming();
            options.animation.specialAnimationPropsTimings = taunt->StaticRenderData().PropsAnimationTimings();
        }
        return options;
    }

    void FillAvatarFrame(Element& element) {
        const Data::AvatarFrameDataId id = _list.GetNextAvatarFrameDataId(_avatarFrame);
        const Account& account = Account::Instance();
        element.avatarFrameData = {id, account.GetAvatarFrameLevel(id), account.GetAvatarFrameGrade(id)};
        // Comes after the account's level and grade are stored, as it works on these values.
        // Without a modifier the frame is shown as the account has it.
        if (_modifier)
            _modifier->Modify(element.avatarFrameData.level, element.avatarFrameData.grade);
    }

    const ItemsList& _list;
    UsageContext _context;
    Data::PPID _product;
    const AbstractVisualDataModifier* _modifier;

    int _character = -1;
    // Behind what was shown last.
    int _hero = 0, _heroSkin = 0, _weapon = 0, _collectibleWeapon = 0, _weaponSkin = 0, _ability = 0, _avatar = 0,
        _hat = 0, _avatarFrame = 0, _emotion = 0, _randomHat = 0, _currency = 0;
};

// The weapon that the finish comes with, or one of the class that it is for: its own, if it is one. A whole finish is
// for all.
Data::WeaponId WeaponFor(const WeaponSkinData& skin, const KitReward& reward) {
    // The tests go from the most certain to the least: a weapon named by the reward wins over the
    // class, and the class over the finish's own weapon.
    if (reward.weaponId.IsValidValue())
        return reward.weaponId;
    const Data::WeaponClass weaponClass = reward.weaponClass;
    const auto isOne = [weaponClass](const WeaponData* weapon) {
        return weapon && weapon->classType == weaponClass;
    };
    if (!weaponClass.IsValidValue())
        return CharacterAbilitiesView::SeenWeapon();
    if (isOne(WeaponIdExtensions::GetData(skin.weaponId)))
        return skin.weaponId;
    const auto& weapons = WeaponsDataCollection::Instance().GetEquippableWeapons();
    // If the finish belongs to a weapon of class X but the reward is for class Y, the first
    // equippable weapon of Y is used. When Y has none, the finish goes back to its own weapon in
    // spite of the class.
    const auto found = std::ranges::find_if(weapons, isOne);
    return found == weapons.end() ? skin.weaponId : (*found)->WeaponId();
}

} // namespace

// Rewards and the sale pass share the context of shop cards, so models stand there as they do on a
// kit.
UsageContext ToUsageContext(VisualDataType place) {
    switch (place) {
    case VisualDataType::Kit:
    case VisualDataType::Reward:
    case VisualDataType::SalePass:
        return UsageContext::UI_ShopCard;
    case VisualDataType::Offer:
        return UsageContext::UI_OfferPopup;
    case VisualDataType::Banner:
        return UsageContext::UI_OfferBanner;
    default:
        return UsageContext::Default;
    }
}

VisualData KitItemsListParser::GetVisualData(Data::KitItemsListId listId, Data::KitBundleViewTemplateId templateId,
                                             VisualDataType place, Data::PPID productPlacementId,
                                             const AbstractVisualDataModifier* modifier) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(listId);
    const KitBundleViewTemplate* look = KitBundleViewTemplateIdExtensions::GetData(templateId);
    return list && look ? GetVisualData(*list, *look, place, productPlacementId, modifier) : VisualData();
}

VisualData KitItemsListParser::GetVisualData(const AbstractKit& kit, VisualDataType place) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(kit.KitItemsListId());
    const KitBundleViewTemplate* look = KitBundleViewTemplateIdExtensions::GetData(kit.KitBundleViewTemplateId());
    if (!list || !look)
        return {};
    // A copy, because items are removed below and the record found by id has to stay whole. The id
    // is copied too, since the result's itemsListId is made from it.
    ItemsList left;
    left.id = list->id;
    left.items = list->items;
    // Nobody gets shards of a hero who needs no more, or an outfit that is his. Who has all of it sees that.
    if (!list->IsUseless())
        std::erase_if(left.items, [](const Item& item) {
            using enum Meta::KitRewardType;
            // Other useless items stay in the picture. When the whole list is useless nothing is
            // removed, as the picture would otherwise lose these items altogether.
            return (item.type == HeroShards || item.type == HeroSkin) && item.IsUseless();
        });
    VisualData data = GetVisualData(left, *look, place, kit.ProductPlacementId());
    // A laurel can be left without a hero once his shards are gone. With two laurel slots and one
    // of two heroes removed, the first slot shows the other hero and the second is dropped. A
    // disabled laurel was never filled, has no heroesData and stays.
    std::erase_if(data.elements, [](const Element& element) {
        return element.type == VisualElementType::HeroInLaurel && !element.heroesData.empty() &&
               !element.heroesData.front().heroId.IsValidValue();
    });
    return data;
}

// Takes the list as it is, without removing what the player no longer needs, and names no product.
VisualData KitItemsListParser::GetVisualData(const Reward& reward, VisualDataType place) {
    return GetVisualData(reward.RewardListId(), reward.TemplateId(), place, {}, reward.VisualDataModifier());
}

VisualData KitItemsListParser::GetVisualData(const KitReward& reward, Data::KitBundleViewTemplateId templateId,
                                             VisualDataType place) {
    const KitBundleViewTemplate* look = KitBundleViewTemplateIdExtensions::GetData(templateId);
    // A finish that isn't decided yet has nothing to draw, so the result is empty even when there
    // is a look.
    const bool isRandomSkin = !reward.skinId.IsValidValue() && (reward.type == Meta::KitRewardType::WeaponSkin ||
                                                                reward.type == Meta::KitRewardType::WeaponSkinShards);
    if (!look || isRandomSkin)
        return {};
    ItemsList list;
    Item& item = list.items.emplace_back(ItemConvertor::ConvertKitRewardToItem(reward));
    if (item.type == Meta::KitRewardType::HeroRarityShards && item.heroId.IsValidValue())
        item.type = Meta::KitRewardType::HeroShards; // whose they became
    // Shards show what they become.
    if (item.type == Meta::KitRewardType::WeaponSkinShards)
        item.type = Meta::KitRewardType::WeaponSkin;
    else if (item.type == Meta::KitRewardType::HeroSkinShards)
        item.type = Meta::KitRewardType::HeroSkin;
    // A finish is seen on its weapon, and who comes with a look wears it.
    const Meta::KitRewardType type = item.type;
    // Adding an item may move the vector's memory and leave the reference item dangling. That is
    // why the type was copied before, and why from here on ids are read from the reward.
    if (const WeaponSkinData* skin = WeaponSkinIdExtensions::GetData(reward.skinId)) {
        Item& other = list.items.emplace_back();
        // The second item is the missing half of the pair. A weapon with a finish gets a
        // WeaponSkin item; shards of a finish, turned into WeaponSkin above, get a Weapon item,
        // which the WeaponSkin slot then finds by type.
        other.type =
            type == Meta::KitRewardType::Weapon ? Meta::KitRewardType::WeaponSkin : Meta::KitRewardType::Weapon;
        other.weaponId = WeaponFor(*skin, reward);
        other.weaponSkinId = reward.skinId;
    } else if (type == Meta::KitRewardType::Hero && reward.heroSkinId.IsValidValue()) {
        // The hero slot takes its skin from the list before it asks the account, so this item
        // makes him wear the look he came with.
        Item& skin = list.items.emplace_back();
        skin.type = Meta::KitRewardType::HeroSkin;
        skin.heroSkinId = reward.heroSkinId;
    }
    VisualData data = GetVisualData(list, *look, place);
    // With a value of 0 the whole number element goes, instead of a 0 being written.
    if (reward.value <= 0) // it is about what they are, not how many
        std::erase_if(data.elements,
                      [](const Element& element) { return element.type == VisualElementType::ValueDrawer; });
    return data;
}

VisualData KitItemsListParser::GetVisualData(const ItemsList& list, const KitBundleViewTemplate& look,
                                             VisualDataType place, Data::PPID productPlacementId,
                                             const AbstractVisualDataModifier* modifier) {
    VisualData data;
    data.customOfferBackground = look.CustomOfferBackground();
    data.descriptionView = look.DescriptionView(place);
    data.clickBehaviour = look.KitContentClickBehaviour();
    data.itemsListId = Data::KitItemsListId(list.id);
    // Created once outside the loop, so that the positions carry over from slot to slot.
    ElementFiller filler(list, place, productPlacementId, modifier);
    for (const KitBundleViewTemplate::Element& slot : look.elements) {
        // The reference holds only for this round, as the next emplace_back may move the elements.
        VisualData::Element& element = data.elements.emplace_back();
        element.type = slot.type;
        element.settings = slot.GetSettings(place);
        // A disabled slot keeps its element, with type and settings, but takes nothing from the
        // list. With three Weapon slots, the second disabled, and two weapons, the first and third
        // slots show them both.
        if (element.settings.enabled)
            filler.Fill(element, slot);
    }
    return data;
}

bool KitItemsListParser::SkinIsFit(Data::HeroId heroId, Data::HeroSkinId skinId) {
    const HeroData* hero = HeroIdExtensions::GetData(heroId);
    // A valid id without a record fits no skin, while an invalid id fits any. In FillTwoHeroes an
    // absent hero thus keeps the skin at his own position.
    return !heroId.IsValidValue() || (hero && std::ranges::count(hero->skins, skinId) > 0);
}

} // namespace Game::UI
