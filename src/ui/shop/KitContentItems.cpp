/*
 * Fills the views that each draw one element of a kit's look: pictures, rendered models, cards,
 * avatars, amounts and pooled scene objects. SetData picks what its widget needs from the element
 * and answers false when it finds nothing to draw; Clear, where a view has one here, gives back
 * what was loaded or rendered. Views are used again for other elements, so SetData has to
 * overwrite or drop what the former element left. LookAt stands apart from them: it turns an
 * element into the action for a tap. The texts for amounts are built from reward items by static
 * functions, so they can be had without a view.
 */
#include "ui/shop/KitContentItems.h"

#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HatData.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/UIConfig.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "content/weapons/WeaponData.h"
#include "content/weapons/WeaponLooks.h"
#include "core/pools/ObjectsPool.h"
#include "core/text/TextsManager.h"
#include "engine/base/Log.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/ItemsListExtensions.h"
#include "ui/framework/UIManager.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/preview/RenderViews.h"
#include "ui/shop/EquipmentRendererPopup.h"
#include "ui/shop/KitOpeningScreen.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(KitContentImageView, KitContentItemView, FIELD(_base), FIELD(_content))
REFLECT(KitContentRenderView, KitContentItemView, FIELD(_renderView))
REFLECT(HeroInLaurelView, Engine::Component, FIELD(_heroView), FIELD(_heroNameLabel, Engine::MayBeMissing),
        FIELD(_usageContext))
REFLECT(KitContentHeroInLaurelView, KitContentItemView, FIELD(_heroInLaurelView))
REFLECT(KitContentSkinView, KitContentItemView, FIELD(_skinView), FIELD(_randomImage))
REFLECT(KitContentAvatarView, KitContentItemView, FIELD(_avatarView))
REFLECT(KitContentRandomHatView, KitContentItemView)
REFLECT(KitContentValueView, KitContentItemView, FIELD(_valueLabel), FIELD(_outline))
REFLECT(KitContentSceneObjectView, KitContentItemView)

namespace {

// The hats that the player may still get, with their chances.
void PreviewHats(Data::KitItemsListId id) {
    const Game::ItemsList* list = KitItemsListIdExtensions::GetData(id);
    UIManager& manager = *UIManager::Instance();
    // An unknown list asks for no screen at all, so the tap then does nothing.
    KitRewardsPreviewScreen* screen = list ? manager.KitRewardsPreviewScreen() : nullptr;
    if (!screen)
        return;
    std::vector<Item> hats;
    for (const Item* hat : list->GetItemsWithoutDuplicates())
        hats.push_back(*hat);
    screen->SetSource(id, false);
    manager.TryToActivateRewardsPreviewScreen(
        *screen, PlayerProgressionConfig::Instance().heroShardsAdsKitOpeningVisual, hats, {}, false, true);
}

} // namespace

// The items are gathered now and copied into the action, so a later tap doesn't depend on the
// element still being there.
Engine::Action<> LookAt(const VisualData::Element& element) {
    std::vector<Item> things;
    // The member pointer says which id of the item to fill. An invalid id adds nothing, and if
    // nothing gets added the whole function ends with an empty action.
    const auto add = [&things](Meta::KitRewardType type, auto Item::* id, auto value) {
        if (!value.IsValidValue())
            return;
        Item& item = things.emplace_back();
        item.type = type;
        item.*id = value;
    };
    using enum Meta::KitRewardType;
    switch (element.type) {
    case VisualElementType::Hero:
        for (const VisualData::Element::HeroData& hero : element.heroesData)
            add(Hero, &Item::heroId, hero.heroId);
        if (!things.empty() && !element.heroesData.front().hatId.IsValidValue()) // he isn't as the player has him
            things.front().heroSkinId = element.heroesData.front().skinId;
        break;
    case VisualElementType::Weapon:
        add(Weapon, &Item::weaponId, element.weaponId);
        if (!things.empty())
            things.front().weaponSkinId = element.weaponSkinId;
        break;
    case VisualElementType::WeaponSkin:
        // A random finish adds no item, so the list stays empty and there is no closer look.
        if (!element.useRandomWeaponSkin)
            add(WeaponSkin, &Item::weaponSkinId, element.weaponSkinId);
        if (!things.empty())
            things.front().weaponId = element.weaponId;
        break;
    case VisualElementType::HeroSkinPreview:
        add(HeroSkin, &Item::heroSkinId, element.heroSkinId);
        break;
    case VisualElementType::Hat:
        add(Hat, &Item::hatId, element.hatId);
        break;
    case VisualElementType::RandomHat:
        // Only the id of the list is kept. The hats are looked up at the tap, so they are those
        // that count at that moment.
        return [list = element.randomHatList] {
            PreviewHats(list);
        };
    default:
        break;
    }
    if (things.empty())
        return {};
    return [things] {
        EquipmentRendererPopup::Open(things);
    };
}

bool KitContentImageView::SetData(const VisualData::Element& element, UsageContext) {
    // The box of an earlier kit has to go first: intel and custom pictures set only the content
    // and would otherwise lie in it.
    _base->Show(nullptr);
    switch (element.type) {
    case VisualElementType::Kit:
    case VisualElementType::CurrencyKit: {
        // The box is shown in a step of its own, and the content stands left of the "or". With
        // hasBase in front, a kit with a box would skip the call that shows its content.
        const bool hasBase = Show(*_base, element.kitBaseSprite, element.kitBaseSpriteReference);
        return Show(*_content, element.kitContentSprite, element.kitContentSpriteReference) || hasBase;
    }
    case VisualElementType::Intel:
        return Show(*_content, nullptr, Configs::IntelVisualConfig::GetIntelSpriteReference(element.intelData));
    default:
        // Show prefers a valid reference to a sprite, so an empty reference is passed when there
        // is a custom sprite. That way the sprite wins.
        return Show(*_content, element.customSprite,
                    element.customSprite ? Engine::AssetReference() : element.customSpriteReference,
                    element.customSpriteColor);
    }
}

// A valid reference wins over the sprite. The result says whether there was a source for a
// picture, not that it has finished loading. With neither, the image is handed a null sprite and
// the answer is false.
bool KitContentImageView::Show(AsynchronousImage& image, Engine::Sprite* sprite,
                               const Engine::AssetReference& reference, const Engine::Color& color) {
    // Set on each call, so the tint of an earlier custom picture doesn't stay on the next one.
    image.SetColor(color);
    if (reference.RuntimeKeyIsValid())
        image.Load(reference);
    else
        image.Show(sprite);
    return sprite || reference.RuntimeKeyIsValid();
}

void KitContentImageView::Clear() {
    _base->Unload();
    _content->Unload();
}

bool KitContentRenderView::SetData(const VisualData::Element& element, UsageContext context) {
    // Comes before any Prepare, so that the picture is asked for in the context of this element.
    _renderView->SetUsageContext(context);
    using enum VisualElementType;
    switch (element.type) {
    case Weapon:
    case CollectibleWeapon:
        return ShowWeapon(element);
    case Ability: {
        const AbilityData* ability = AbilityIdExtensions::GetData(element.abilityId);
        if (ability)
            _renderView->Prepare(
                ERenderSceneType::Static_KitSingleAbility,
                RenderWeaponDisplayData{.id = ability->id, .geometryId = ability->geometryId, .isAbility = true});
        else
            Engine::Log::Error("Ability data retrieval failed for {0} id", element.abilityId.Value());
        return ability;
    }
    case Hat: {
        const bool isKnown = HatIdExtensions::GetData(element.hatId);
        if (isKnown)
            _renderView->Prepare(ERenderSceneType::Static_SingleHatDefault, RenderHatDisplayData{element.hatId});
        else
            Engine::Log::Error("Hat data retrieval failed for {0} id", element.hatId.Value());
        return isKnown;
    }
    default:
        // Every type not named above is drawn from the heroes in the element. If it has none with
        // a skin, ShowHeroes answers false.
        return ShowHeroes(element);
    }
}

bool KitContentRenderView::ShowHeroes(const VisualData::Element& element) {
    using enum ERenderSceneType;
    const auto chosen = [](ERenderSceneType custom, ERenderSceneType usual) {
        return custom == None ? usual : custom;
    };
    std::vector<RenderCharacterDisplayData> heroes;
    // Heroes without a valid skin are added too. Of three heroes with one valid skin all three
    // reach the scene, in the order of the element; only when no skin is valid, or the list is
    // empty, is nothing shown.
    for (const VisualData::Element::HeroData& hero : element.heroesData) {
        RenderCharacterDisplayData& shown = heroes.emplace_back();
        shown.character.heroSkinId = hero.skinId;
        shown.character.hatId = hero.hatId;
        shown.options = hero.displayOptions;
        if (!hero.renderTransformSettings.empty())
            shown.SetOptionalTransformSettings(hero.renderTransformSettings);
    }
    if (std::ranges::none_of(heroes, [](const auto& hero) { return hero.character.heroSkinId.IsValidValue(); }))
        return false; // nobody in particular
    // The element may name its own scene, separately for moving and still pictures. None stands
    // for the usual scene of that kind.
    const ERenderSceneType scene =
        element.dynamicRenderer ? chosen(element.customDynamicRenderSceneType, Dynamic_KitBundleViewSingleCharacter)
                                : chosen(element.customStaticRenderSceneType, Static_SingleCharacterDefaultFullBody);
    // The template is only read for its lighting component, not put into a scene here. Without a
    // template the lighting is null.
    const Engine::SceneObject* lighting = element.lightingOverrideTemplate;
    _renderView->Prepare(scene, heroes, lighting ? lighting->GetComponent<RenderSceneLighting>() : nullptr);
    return true;
}

bool KitContentRenderView::ShowWeapon(const VisualData::Element& element) {
    const WeaponData* weapon = WeaponIdExtensions::GetData(element.weaponId);
    Data::WeaponGeometryId geometry = weapon ? weapon->geometryId : Data::WeaponGeometryId();
    // A collectible variant takes precedence over the plain weapon id. It has a geometry of its
    // own, but the id comes from the first weapon in the collection with the same class type. If
    // no weapon has that class, the weapon becomes null and nothing is shown, even if the plain id
    // was valid.
    if (const auto* variant = CollectibleWeaponIdExtensions::GetData(element.collectibleWeaponId)) {
        const auto& weapons = WeaponsDataCollection::Instance().GetItems();
        const auto usual = std::ranges::find(weapons, variant->classType, &WeaponData::classType);
        weapon = usual == weapons.end() ? nullptr : *usual;
        geometry = variant->geometryId;
    }
    if (weapon)
        _renderView->Prepare(ERenderSceneType::Dynamic_SingleWeaponDefault,
                             RenderWeaponDisplayData{.id = weapon->id,
                                                     .geometryId = geometry,
                                                     .skinId = element.weaponSkinId,
                                                     .outlinePresetId = element.weaponOutlinePresetId});
    else
        Engine::Log::Error("Weapon data retrieval failed for {0} id", element.weaponId.Value());
    return weapon;
}

void KitContentRenderView::Clear() {
    _renderView->Release();
}

// Repeating the same context is fine, so a reused view can call this before each picture. Once the
// wrapper exists it keeps the context it was built with, and another value is reported as an
// error.
void HeroInLaurelView::SetUsageContext(UI::UsageContext value) {
    if (value == _usageContext)
        return;
    _usageContext = value;
    if (_renderCaptureWrapper)
        Engine::Log::Error("RenderCaptureWrapper already initialized for another usage context. Current: {0}, new: {1}",
                           Engine::EnumName(_renderCaptureWrapper->UsageContext()), Engine::EnumName(value));
}

// Built at the first picture with the context known by then, which is why SetUsageContext has to
// come before Render. Cleanup releases the wrapper's picture but keeps the wrapper, so later
// pictures go through the same one.
StaticRenderCaptureWrapper& HeroInLaurelView::RenderCaptureWrapper() {
    if (!_renderCaptureWrapper)
        _renderCaptureWrapper = std::make_unique<StaticRenderCaptureWrapper>(_heroView, _usageContext);
    return *_renderCaptureWrapper;
}

void HeroInLaurelView::Render(Data::HeroId id, bool showName, Data::HeroSkinId skin) {
    const HeroData* hero = HeroIdExtensions::GetData(id);
    // The label is optional in the scene, and it is turned off for an unknown hero, so the name of
    // an earlier one can't remain visible.
    if (_heroNameLabel)
        _heroNameLabel->SetEnabled(showName && hero);
    if (_heroNameLabel && showName && hero) {
        _heroNameLabel->SetText(TextsManager::GetText(hero->name));
        _heroNameLabel->SetColor(UIConfig::Instance().GetRarityColorSet(hero->rarity).color);
    }
    RenderCharacterDisplayData shown;
    shown.character.heroSkinId = skin;
    // Without a given skin the player's own choice is taken, then the first skin of the hero, then
    // none. A hero with skins A and B and no valid choice is shown in A. The hat comes along only
    // on this path: a skin given by the caller is drawn without one.
    if (!skin.IsValidValue() && hero) {
        const HeroData::AccountData& owned = hero->ActualAccountData();
        shown.character.heroSkinId = owned.skinId.IsValidValue() ? owned.skinId
                                     : hero->skins.empty()       ? Data::HeroSkinId()
                                                                 : hero->skins.front();
        shown.character.hatId = owned.hatId;
    }
    // The picture is requested at the present size of the rectangle, so the view must have its
    // size before this call. Fractions are cut off: 255.9 becomes 255.
    const Engine::Vector2 size = _heroView->GetRectTransform().Size();
    RenderCaptureWrapper().RequestStaticRender(ERenderSceneType::Static_HeroInLaurel, std::vector{shown},
                                               static_cast<int>(size.x), static_cast<int>(size.y));
}

void HeroInLaurelView::Cleanup() {
    // There is nothing to release if no picture was ever requested.
    if (_renderCaptureWrapper)
        _renderCaptureWrapper->Release();
}

bool KitContentHeroInLaurelView::SetData(const VisualData::Element& element, UsageContext context) {
    // The check for an empty list has to stay first, since the rest reads the front element. A
    // hero id or a skin alone is enough.
    if (element.heroesData.empty() ||
        (!element.heroesData.front().heroId.IsValidValue() && !element.heroesData.front().skinId.IsValidValue()))
        return false; // nobody in particular
    // Only the first hero is drawn. If the element names a hat, its skin is held back, which makes
    // Render take both skin and hat from the player's account.
    const VisualData::Element::HeroData& hero = element.heroesData.front();
    _heroInLaurelView->SetUsageContext(context);
    // With the hat that he wears.
    _heroInLaurelView->Render(hero.heroId, false, hero.hatId.IsValidValue() ? Data::HeroSkinId() : hero.skinId);
    return true;
}

void KitContentHeroInLaurelView::Clear() {
    _heroInLaurelView->Cleanup();
}

bool KitContentSkinView::SetData(const VisualData::Element& element, UsageContext) {
    _randomImage->SetActive(element.useRandomWeaponSkin);
    // A hero skin is tried first, then a weapon finish that isn't random. Otherwise the look stays
    // as constructed and is still shown, so the card doesn't keep the skin of an earlier element.
    LoadoutLook look;
    if (const HeroSkinData* skin = HeroSkinIdExtensions::GetData(element.heroSkinId))
        look = LoadoutLook::Of(*skin);
    else if (const WeaponSkinData* finish = WeaponSkinIdExtensions::GetData(element.weaponSkinId);
             finish && !element.useRandomWeaponSkin) {
        look = LoadoutLook::Of(*finish);
        // The weapon named by the element replaces the one that came with the finish; an unknown
        // id leaves that one in place.
        if (const WeaponData* weapon = WeaponIdExtensions::GetData(element.weaponId))
            look.weapon = weapon;
    }
    _skinView->Show(look);
    return true;
}

void KitContentSkinView::Clear() {
    _skinView->Release();
}

bool KitContentAvatarView::SetData(const VisualData::Element& element, UsageContext) {
    const auto& frame = element.avatarFrameData;
    // Any type other than a frame is taken as an avatar. No id is checked here, and the answer is
    // true in both cases.
    if (element.type == VisualElementType::AvatarFrame)
        _avatarView->SetData(frame.id, frame.level, frame.grade, nullptr);
    else
        _avatarView->SetData(element.avatarId);
    return true;
}

namespace {

// Formats the lower bound of the amount in the manner of its type. Types that aren't listed give
// an empty text, which callers take as nothing to show.
std::string LeastOf(const Item& item) {
    const int value = item.minValue;
    using enum Meta::KitRewardType;
    switch (item.type) {
    case SoftCurrency:
        return UIConfig::FormatSoftCurrency(value);
    case HardCurrency:
        return UIConfig::FormatHardCurrency(value);
    case EventCurrency:
        return UIConfig::FormatEventCurrency(value);
    case VipCurrency:
        return UIConfig::FormatVipCurrency(value);
    case ClanCurrency:
        return UIConfig::FormatClanCurrency(value);
    case ClanPoints:
        return UIConfig::FormatClanPoints(value);
    case ClanPassPoints:
        return UIConfig::FormatClanPassPoints(value);
    case ClanMissionsProgress:
        return UIConfig::FormatClanMissionProgress(value);
    case ClanPointDoublers:
        return UIConfig::FormatClanMissionDoublers(value);
    case CompetitionPoints:
        return std::to_string(value);
    case Intels:
        return UIConfig::FormatIntelCurrency(value, item.rarity);
    case HeroShards:
        // The shards of a known hero take his rarity; for an unknown one the rarity of the item
        // itself is used, as for the other shards.
        if (const HeroData* hero = HeroIdExtensions::GetData(item.heroId))
            return UIConfig::FormatShards(value, hero->rarity);
        [[fallthrough]];
    case WeaponSkinShards:
    case HeroSkinShards:
    case AvatarShards:
    case HeroRarityShards:
        return UIConfig::FormatShards(value, item.rarity);
    // An avatar isn't counted, so its text is a name and the value plays no part.
    case Avatar:
        return UIConfig::GetColorizedString(TextsManager::GetText("profile_season_avatar"),
                                            UIConfig::Instance().whiteColor);
    default:
        return {};
    }
}

} // namespace

// With a plus where it is drawn and may be more.
std::string KitContentValueView::TextOf(const Item& item) {
    // An item from 10 to 20 shows 10 through OrMore; one from 10 to 10, or with an upper bound
    // below the lower, shows the bare 10.
    return item.maxValue > item.minValue ? OrMore(LeastOf(item)) : LeastOf(item);
}

std::string KitContentValueView::TextOfExtras(Data::KitItemsListId id) {
    const ItemsList* list = KitItemsListIdExtensions::GetData(id);
    if (!list)
        return {};
    const bool isMore = ItemsListExtensions::GivesMoreOfTheRest(list);
    std::string extras;
    for (const Item& item : list->items) {
        if (item.IsUseless())
            continue;
        // An item with a fixed amount can still turn out larger if the list gives more of the
        // rest. Items with a real range are left out here because TextOf has already put them
        // through OrMore, and a second pass would mark them twice.
        const bool isLeast = item.maxValue <= item.minValue && isMore && item.IsSpent();
        // Items without a text are skipped before the separator is added, so no lone plus appears.
        // Texts 100 and 5 become "+100  +5".
        if (const std::string text = isLeast ? OrMore(TextOf(item)) : TextOf(item); !text.empty())
            extras += (extras.empty() ? "+" : "  +") + text;
    }
    return extras;
}

std::string PlainText(std::string text) {
    // The search goes on from the same place, because what followed the tag has moved there.
    // "<b>5</b>" first becomes "5</b>", then "5".
    for (std::size_t start = text.find('<'); start != text.npos; start = text.find('<', start))
        text.erase(start, text.find('>', start) - start + 1);
    return text;
}

bool KitContentValueView::SetData(const VisualData::Element& element, UsageContext) {
    const auto& value = element.valueData;
    const std::string text = value.item ? TextOf(*value.item) : std::string();
    _valueLabel->SetText(text);
    _valueLabel->SetFontSize(value.valueFontSize);
    for (std::size_t i = 0; i < _outline.size(); ++i) {
        // The copies go to the four corners in turn: (-1,-1), (1,-1), (-1,1), (1,1). With an
        // outline size of 2 the second one lies at (2,-2). A fifth copy would start again at the
        // first corner.
        const Engine::Vector2 side{i % 2 == 0 ? -1.0f : 1.0f, i / 2 % 2 == 0 ? -1.0f : 1.0f};
        _outline[i]->SetObjectActive(value.useValueOutline);
        // Tags are removed, so that colours within the text can't override the colour of the
        // outline.
        _outline[i]->SetText(PlainText(text));
        _outline[i]->SetFontSize(value.valueFontSize);
        _outline[i]->SetColor(value.valueOutlineColor);
        _outline[i]->GetRectTransform().SetAnchoredPosition(side * value.valueOutlineSize);
    }
    return !text.empty();
}

bool KitContentSceneObjectView::SetData(const VisualData::Element& element, UsageContext) {
    // The new template is stored while the old one is compared with it. On a change the old
    // instance goes back to the pool and the reference is emptied in the same step, so the code
    // below can't take it for an instance of the new template.
    if (std::exchange(_template, element.sceneObjectTemplate) != element.sceneObjectTemplate)
        ObjectsPool::SceneObjectInstances().Release(std::exchange(_instance, {}).Get());
    if (!_template)
        return false;
    // The same template as last time keeps its instance. It also stays with this view while the
    // view is idle, as Clear isn't overridden here.
    if (_instance)
        return true;
    _instance = ObjectsPool::SceneObjectInstances().Get(_template);
    _instance->GetTransform().SetParent(&GetTransform(), false);
    return true;
}

void KitContentSceneObjectView::OnDestroy() {
    // The instance was borrowed from the pool, so it is handed back when the view goes away.
    ObjectsPool::SceneObjectInstances().Release(_instance.Get());
}

} // namespace Game::UI
