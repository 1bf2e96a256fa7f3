/*
 * Lists the interface configuration's fields for reflection, then turns amounts, prices and keys
 * into coloured text, colours and table records. An amount is first grouped into thousands, then
 * wrapped in a colour tag, then joined to its sign through one of a few templates. The static
 * formatters read signs and colours from the one Instance(), and GetPriceString picks among them
 * by currency. Table getters share two searches, one that gives null for an unlisted key and one
 * that falls back on the first record. Event and VIP getters ask the current event or shop first
 * and use the configured fields where it has nothing.
 */
#include "content/look/UIConfig.h"

#include "config/ids/IdExtensions.h"
#include "content/Price.h"
#include "content/PurchaseProductId.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/IntelVisualConfig.h"
#include "content/look/LookAssets.h"
#include "content/look/UIConfigSets.h"
#include "core/text/TextsManager.h"
#include "engine/base/NumberStyle.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Sprite.h"
#include "engine/math/Mathf.h"
#include "engine/ui/UIText.h"
#include "progression/EventData.h"
#include "shop/VipShopData.h"
#include "shop/products/EventShopData.h"

#include <algorithm>
#include <cmath>

namespace Game {

// Each list names the members of its record one by one, so a member added to or renamed in a
// record has to be changed here too.
REFLECT(UIConfig::ClanMemberRoleSet, Engine::NoBase, FIELD(role), FIELD(icon), FIELD(color))
REFLECT(UIConfig::ClanMissionHeroStatusSet, Engine::NoBase, FIELD(sprite), FIELD(missionState), FIELD(color),
        FIELD(localizationKey), FIELD(actionLocalizationKey))
REFLECT(UIConfig::RarityColorSet, Engine::NoBase, FIELD(rarity), FIELD(color), FIELD(backColor), FIELD(textColor),
        FIELD(lootBackColor), FIELD(localizationKey))
REFLECT(UIConfig::RarityColorBlock, Engine::NoBase, FIELD(rarity), FIELD(colorBlock))
REFLECT(UIConfig::EmotionTypeSet, Engine::NoBase, FIELD(type), FIELD(localizationKey))
REFLECT(UIConfig::WeaponHUDImages, Engine::NoBase, FIELD(weaponSprite), FIELD(ammoSprite), FIELD(battleLogSprite))
REFLECT(UIConfig::WeaponHUDInfo, Engine::NoBase, FIELD(weaponClass), FIELD(images), FIELD(weaponClassName),
        FIELD(weaponClassNameSingular))
REFLECT(UIConfig::AbilityClassInfo, Engine::NoBase, FIELD(abilityClass), FIELD(nameLocalizationKey))
REFLECT(UIConfig::CurrencyPack::Element, Engine::NoBase, FIELD(_spriteReference), FIELD(_kitContentSpriteReference),
        FIELD(upperLimit))
REFLECT(UIConfig::CurrencyPack, Engine::NoBase, FIELD(type), FIELD(elements))
REFLECT(UIConfig::NotEnoughCurrencyAction, Engine::NoBase, FIELD(actionType), FIELD(localizationKey))

REFLECT(UIConfig, Engine::ConfigAsset, FIELD(_infoDialogHeaderDefaultColor), FIELD(_infoDialogSubheaderDefaultColor),
        FIELD(softCurrencySign), FIELD(hardCurrencySign), FIELD(gearCurrencySign), FIELD(clanCurrencySign),
        FIELD(_vipCurrencySign), FIELD(_eventCurrencySign), FIELD(_eventCurrencyRewardSprite), FIELD(clanPointsSign),
        FIELD(clanMissionProgressSign), FIELD(clanMissionDoublerSign), FIELD(currencyDelimiterSign),
        FIELD(clanPassPointsSign), FIELD(battleRoyalePointsSign), FIELD(buffSign), FIELD(debuffSign),
        FIELD(upgradeSign), FIELD(checkMarkSign), FIELD(forbiddenSymbols), FIELD(stockSkinName),
        FIELD(stockSkinNameFeminine), FIELD(fontRegular), FIELD(fontBold), FIELD(softCurrencyColor),
        FIELD(hardCurrencyColor), FIELD(clanCurrencyColor), FIELD(_eventCurrencyColor), FIELD(_eventColor),
        FIELD(vipCurrencyColor), FIELD(clanPointsColor), FIELD(clanPassPointsColor), FIELD(battleRoyalePointsColor),
        FIELD(clanMissionDoublerColor), FIELD(clanMissionProgressColor), FIELD(clubPassColor), FIELD(battlePassColor),
        FIELD(clanPassColor), FIELD(clubPassBrightColor), FIELD(ambientLightColor), FIELD(whiteColor),
        FIELD(greenColor), FIELD(darkGreenColor), FIELD(greyColor), FIELD(darkGoldColor), FIELD(goldColor),
        FIELD(redColor), FIELD(darkRedColor), FIELD(orangeColor), FIELD(lightBlueColor), FIELD(collectibleColor),
        FIELD(darkGrayColor), FIELD(goldFXColor), FIELD(clubPassFXColor), FIELD(battlePassFXColor), FIELD(eventFXColor),
        FIELD(greenFXColor), FIELD(zombieGreenColor), FIELD(secondBreathHealthColor),
        FIELD(secondBreathScreenEffectColor), FIELD(pumpkinCollectTextColor), FIELD(eggCollectTextColor),
        FIELD(_hPrime), FIELD(_sPrime), FIELD(_vPrime), FIELD(_minSaturation), FIELD(_minValue),
        FIELD(_clanMemberRoleSets), FIELD(_clanMissionHeroStatusSets), FIELD(_rarityColors),
        FIELD(_backgroundRarityColorBlocks), FIELD(_rarityColorBlocks), FIELD(_intelVisualConfig),
        FIELD(_dummySpriteReference), FIELD(_emotionTypes), FIELD(_emotionIconBattleShowTime), FIELD(launchSceneName),
        FIELD(menuSceneName), FIELD(emptySceneName), FIELD(_fullUIMask), FIELD(_overridedUIMask),
        FIELD(emulateSafeArea), FIELD(safeAreaScale), FIELD(_weaponHUDInfo), FIELD(_abilityClassInfo),
        FIELD(_meleeClass), FIELD(_superAbilityClass), FIELD(_currencyPacks), FIELD(promocodeKitOpeningVisual),
        FIELD(_questKitOpeningVisual), FIELD(displayTauntAsRender), FIELD(showPerformingOperationDialogTimeout),
        FIELD(defaultInteractableShopButtons), FIELD(notEnoughCurrencyActions), FIELD(_supportSystem),
        FIELD(emptyColorBlock, Engine::NoPatch), FIELD(clubPassColorBlock, Engine::NoPatch),
        FIELD(clubPassStartButton, Engine::NoPatch), FIELD(goldColorBlock, Engine::NoPatch),
        FIELD(darkGreenColorBlock, Engine::NoPatch), FIELD(lightGreenColorBlock, Engine::NoPatch),
        FIELD(standardColorBlock, Engine::NoPatch), FIELD(standardTransparentColorBlock, Engine::NoPatch),
        FIELD(transparentToHighligthColorBlock, Engine::NoPatch), FIELD(localElementColorBlock, Engine::NoPatch))

using Engine::Color;
using Engine::Format;

namespace {

// The numbers are places in the argument list, not in the text: {0} is the text and {1} the
// colour. "5" with "#FF0000FF" gives "<color=#FF0000FF>5</color>".
constexpr std::string_view coloredText = "<color={1}>{0}</color>";
// The amount stands outside the tag because it usually arrives with a colour tag of its own. {1}
// is the colour and {2} the sign, the reverse of the next template.
constexpr std::string_view amountAndSign = "{0}<color={1}> {2}</color>";
// One tag around both parts, for an amount that arrives plain. Here {1} is the sign and {2} the
// colour, the order in which Amount passes them.
constexpr std::string_view coloredAmountAndSign = "<color={2}>{0} {1}</color>";

// Null where nothing is listed for the key.
template <class Set, class Key>
const Set* Find(const std::vector<Set>& sets, Key Set::* key, const std::type_identity_t<Key>& wanted) {
    // The first match wins. The result points into the vector, so it holds only until the table is
    // changed. The wanted value takes no part in deducing Key, which comes from the member pointer
    // alone.
    const auto found = std::ranges::find(sets, wanted, key);
    return found == sets.end() ? nullptr : &*found;
}

template <class Set, class Key>
const Set& FindOrFirst(const std::vector<Set>& sets, Key Set::* key, const std::type_identity_t<Key>& wanted) {
    // One for each pair of Set and Key. It is static because a reference to it is returned when
    // the table is empty.
    static const Set plain;
    const Set* found = Find(sets, key, wanted);
    return found ? *found : sets.empty() ? plain : sets.front();
}

// All of them 0 to 1.
Color FromHsv(float hue, float saturation, float value) {
    // Hue is stretched to six steps around the colour circle, and each channel reads the same
    // curve from another starting point. For hue 0, saturation 1 and value 1 the places are 5, 3
    // and 1, which give 1, 0 and 0: pure red.
    const auto channel = [&](float turn) {
        const float place = std::fmod(hue * 6 + turn, 6.0f);
        // The clamped part is 0 from place 4 to 6, rises to 1 between 0 and 1, stays there until 3
        // and falls again until 4. Where it is 0 the channel has the full value, where it is 1 the
        // channel is lowered by the saturation.
        return value * (1 - saturation * std::clamp(std::min(place, 4 - place), 0.0f, 1.0f));
    };
    // Red, green and blue in this order; the colour is always opaque.
    return {channel(5), channel(3), channel(1), 1};
}

// Null while no event's shop has a currency of its own.
const CurrencyVisualsData* LookOfEventShop() {
    // The look is asked for only after IsValid. A valid shop may still answer null, so callers
    // test just the pointer and cover both cases.
    const EventShopData& shop = EventShopData::CurrentInstance();
    return shop.IsValid() ? shop.CustomCurrencyVisuals() : nullptr;
}

// Passes amount, sign and colour in this order, so the format must have the sign as {1} and the
// colour as {2}. With amountAndSign the sign would land inside the colour tag.
std::string Amount(std::string_view format, std::int64_t value, std::string_view sign, std::string_view colorHex) {
    return Format(format, UIConfig::FormatValueWithCurrencyDelimiter(value), sign, colorHex);
}

} // namespace

// Defined here, where UIConfigSets.h has made the table records complete. The header only declares
// most of them, and building or destroying their vectors needs the full types.
UIConfig::UIConfig() = default;
UIConfig::~UIConfig() = default;

// Writes alpha as well, so the result has "#" and eight digits even for an opaque colour. A
// channel of 0.5 becomes 127.5, is rounded to 128 and is written as "80".
std::string UIConfig::GetHexColor(const Color& color) {
    std::string hex = "#";
    for (const float channel : {color.r, color.g, color.b, color.a}) {
        // The clamp keeps the value within 0 to 255. Without it a channel above 1 would give a
        // high digit past 15 and read beyond the end of the digit string.
        const int value = static_cast<int>(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255));
        // High digit first: 128 gives 8 and then 0.
        for (const int digit : {value >> 4, value & 15})
            hex += "0123456789ABCDEF"[digit];
    }
    return hex;
}

// The text goes in as it is, so tags that it already has stay in force inside this one.
std::string UIConfig::GetColorizedString(std::string_view text, const Color& color) {
    return "<color=" + GetHexColor(color) + ">" + std::string(text) + "</color>";
}

// Whether an event is on is told by IsValid. The pointer itself is followed before any test, so
// this counts on CurrentInstance giving an object even when there is no event.
Color UIConfig::EventColor() const {
    const EventData& event = *EventData::CurrentInstance();
    return event.IsValid() ? event.GeneralColor() : _eventColor;
}

Color UIConfig::EventCurrencyColor() const {
    const CurrencyVisualsData* look = LookOfEventShop();
    return look ? look->CurrencyColor() : _eventCurrencyColor;
}

// Falls back on the same field as EventCurrencyColor, so without a look from the shop the number
// and its sign share one colour.
Color UIConfig::EventCurrencyNumbersColor() const {
    const CurrencyVisualsData* look = LookOfEventShop();
    return look ? look->CurrencyNumbersColor() : _eventCurrencyColor;
}

// Three outcomes: without a valid event the configured sign, with an event that has visuals their
// sign, and with an event that has none an empty string, not the configured sign.
std::string UIConfig::EventCurrencySign() const {
    const EventData& event = *EventData::CurrentInstance();
    if (!event.IsValid())
        return _eventCurrencySign;
    const CurrencyVisualsData* look = event.CustomCurrencyVisuals();
    return look ? look->CurrencySign() : std::string();
}

// Once the shop has a look, its sprite is returned as it is; the configured one isn't tried again
// if that sprite is null.
Engine::Sprite* UIConfig::EventCurrencyRewardSprite() const {
    const CurrencyVisualsData* look = LookOfEventShop();
    return look ? look->CustomCurrencyRewardSprite() : _eventCurrencyRewardSprite;
}

// The shop's visual data is optional, so both the shop and the data are tested before the sign is
// read. FormatVipCurrency ends here when the shop it was given has no sign to offer.
std::string UIConfig::VipShopCurrencySign() const {
    const VipShopData& shop = VipShopData::CurrentInstance();
    return shop.IsValid() && shop.VisualData() ? shop.VisualData()->currencySign : _vipCurrencySign;
}

Color UIConfig::GetColorBystring(std::string_view text) const {
    // This is the 32-bit FNV-1a hash. It is written out because std::hash may differ between
    // libraries, which would change the colour of a name from one platform to another. The cast to
    // an unsigned byte matters for the same reason: char is signed on some platforms, and letters
    // beyond ASCII would then hash differently. Unsigned overflow simply wraps. An empty text
    // keeps the starting value and so gets a fixed colour too.
    std::uint32_t hash = 2166136261u;
    for (const char letter : text)
        hash = (hash ^ static_cast<std::uint8_t>(letter)) * 16777619u;
    // Turns the hash into a fraction from 0 up to 1 by its remainder. Different divisors let one
    // hash give three fractions that don't move together. A configured divisor below 1 is raised
    // to 1, which avoids dividing by zero and makes the fraction 0 for every text.
    const auto share = [&](std::int32_t prime) {
        const auto modulus = static_cast<std::uint32_t>(std::max(prime, 1));
        return static_cast<float>(hash % modulus) / static_cast<float>(modulus);
    };
    // The hue takes the whole circle, while saturation and value are squeezed into the range from
    // their minimum to 1. With a minimum saturation of 0.3, a fraction of 0.5 gives 0.3 + 0.7 *
    // 0.5 = 0.65. This keeps the colours from turning too pale or too dark.
    return FromHsv(share(_hPrime), _minSaturation + (1 - _minSaturation) * share(_sPrime),
                   _minValue + (1 - _minValue) * share(_vPrime));
}

const UIConfig::RarityColorSet& UIConfig::GetRarityColorSet(Meta::ItemRarity rarity) const {
    return FindOrFirst(_rarityColors, &RarityColorSet::rarity, rarity);
}

// The table is chosen before the search. A rarity missing from the background table gets that
// table's first record, not its entry in the other one.
const Engine::ColorBlock& UIConfig::GetRarityButtonColorBlock(Meta::ItemRarity rarity, bool background) const {
    return FindOrFirst(background ? _backgroundRarityColorBlocks : _rarityColorBlocks, &RarityColorBlock::rarity,
                       rarity)
        .colorBlock;
}

const UIConfig::ClanMemberRoleSet& UIConfig::GetClanMemberRoleSet(Meta::ClanMemberRole role) const {
    return FindOrFirst(_clanMemberRoleSets, &ClanMemberRoleSet::role, role);
}

const UIConfig::ClanMissionHeroStatusSet& UIConfig::GetClanMissionHeroStatusSet(HeroMissionState state) const {
    return FindOrFirst(_clanMissionHeroStatusSets, &ClanMissionHeroStatusSet::missionState, state);
}

const UIConfig::EmotionTypeSet& UIConfig::GetEmotionTypeSet(HeroEmotionType type) const {
    return FindOrFirst(_emotionTypes, &EmotionTypeSet::type, type);
}

// Null for an unlisted class, where the getters above would give the first record. The pointer
// leads into the table's own record, so it isn't for the caller to free.
const UIConfig::WeaponHUDImages* UIConfig::GetWeaponHUDImages(Data::WeaponClass weaponClass) const {
    const WeaponHUDInfo* info = Find(_weaponHUDInfo, &WeaponHUDInfo::weaponClass, weaponClass);
    return info ? &info->images : nullptr;
}

// Singular only chooses between two fields of the same record; an unlisted class gives an empty
// string for both.
std::string UIConfig::GetWeaponHUDWeaponClassName(Data::WeaponClass weaponClass, bool singular) const {
    const WeaponHUDInfo* info = Find(_weaponHUDInfo, &WeaponHUDInfo::weaponClass, weaponClass);
    return !info ? std::string() : singular ? info->weaponClassNameSingular : info->weaponClassName;
}

// Returns the key as it is stored. Looking up the text for it is left to the caller.
std::string UIConfig::GetAbilityClassName(Data::AbilityClass abilityClass) const {
    const AbilityClassInfo* info = Find(_abilityClassInfo, &AbilityClassInfo::abilityClass, abilityClass);
    return info ? info->nameLocalizationKey : std::string();
}

// Packs are searched from the back and the elements of a pack from the front, so elements need
// rising limits. With limits 100, 500 and 1000, a quantity of 100 takes the first, 250 the second
// and 5000 the last.
const Engine::AssetReferenceAtlasedSprite* UIConfig::GetCurrencySpriteReference(CurrencyPackType type, int quantity,
                                                                                bool kitContent) const {
    // The last pack of the kind counts.
    for (auto pack = _currencyPacks.rbegin(); pack != _currencyPacks.rend(); ++pack) {
        // An empty pack is passed over, so an earlier pack of the same type can still serve. It
        // also guarantees that back() below has an element to return.
        if (pack->type != type || pack->elements.empty())
            continue;
        const auto fits = std::ranges::find_if(
            pack->elements, [&](const CurrencyPack::Element& element) { return quantity <= element.upperLimit; });
        // A quantity above every limit gets the last element, so the top limit doesn't cap what
        // can be shown.
        const CurrencyPack::Element& element = fits == pack->elements.end() ? pack->elements.back() : *fits;
        return kitContent ? &element.KitContentSpriteReference() : &element.SpriteReference();
    }
    // Reached only when no pack of this type has elements.
    return nullptr;
}

// A group size of zero or less means no grouping at all, and the delimiter is then ignored.
// Otherwise the group next to the units and the higher ones have the same size.
std::string UIConfig::FormatValueWithDelimiter(std::int64_t value, std::string_view delimiter, int groupSize) {
    if (groupSize <= 0)
        return std::to_string(value);
    return Engine::GroupDigits(value, {.thousands = delimiter, .higherGroup = groupSize, .firstGroup = groupSize});
}

// A configured sign forces groups of three in every language. Without one, the style of the
// current language decides both the separator and the grouping.
std::string UIConfig::FormatValueWithCurrencyDelimiter(std::int64_t value) {
    const std::string& sign = Instance().currencyDelimiterSign;
    return sign.empty() ? Engine::GroupDigits(value, TextsManager::Numbers())
                        : FormatValueWithDelimiter(value, sign, 3);
}

// The colour is put into the tag unchanged, so it has to come with its "#", as GetHexColor writes
// it.
std::string UIConfig::FormatCurrencyWithColor(std::int64_t value, std::string_view colorHex) {
    return Format(coloredText, FormatValueWithCurrencyDelimiter(value), colorHex);
}

// The number's colour comes from Price and may differ from the colour that the callers below give
// to the sign.
std::string UIConfig::FormatCurrency(std::int64_t value, Meta::Currency type) {
    return FormatCurrencyWithColor(value, Price::GetCurrencyNumbersColorHex(type));
}

std::string UIConfig::FormatCurrency(const Price& price) {
    return FormatCurrency(price.Value(), price.type);
}

// The result has two tags side by side: the number in its own colour, then a space and the sign in
// the currency's colour. FormatCurrency has already coloured the number when it gets here.
std::string UIConfig::FormatSoftCurrency(std::int64_t value) {
    const UIConfig& ui = Instance();
    return Format(amountAndSign, FormatCurrency(value, Meta::Currency::Soft), ui.SoftCurrencyColorHex(),
                  ui.softCurrencySign);
}

std::string UIConfig::FormatHardCurrency(std::int64_t value) {
    const UIConfig& ui = Instance();
    return Format(amountAndSign, FormatCurrency(value, Meta::Currency::Hard), ui.HardCurrencyColorHex(),
                  ui.hardCurrencySign);
}

// The sign is sought in three steps: the shop that was asked for, then the current shop, then the
// configured sign. The last two are inside VipShopCurrencySign. Only the sign depends on the shop,
// the colours don't.
std::string UIConfig::FormatVipCurrency(std::int64_t value, Data::VipShopId shop) {
    const UIConfig& ui = Instance();
    const VipShopData* owner = VipShopIdExtensions::GetData(shop);
    return Format(amountAndSign, FormatCurrency(value, Meta::Currency::Vip), ui.VipCurrencyColorHex(),
                  owner && owner->VisualData() ? owner->VisualData()->currencySign : ui.VipShopCurrencySign());
}

// Like amountAndSign, but the space stands outside the sign's tag, and sign and colour have
// changed places in the argument list.
std::string UIConfig::FormatEventCurrency(std::int64_t value) {
    const UIConfig& ui = Instance();
    return Format("{0} <color={2}>{1}</color>", FormatCurrency(value, Meta::Currency::Event), ui.EventCurrencySign(),
                  ui.EventCurrencyColorHex());
}

// Number and sign both take the rarity's colour. The sign is that of common intel for every
// rarity, so the colour alone shows which one is meant.
std::string UIConfig::FormatIntelCurrency(std::int64_t value, Meta::ItemRarity rarity) {
    const std::string hex = GetHexColor(Instance().GetRarityColorSet(rarity).color);
    return Format(amountAndSign, FormatCurrencyWithColor(value, hex), hex,
                  Price::GetCurrencySign(Meta::Currency::CommonIntel));
}

// Differs from the overload above in where the colour comes from: Price gives it by currency, with
// no look at the rarity table.
std::string UIConfig::FormatIntelCurrency(std::int64_t value, Meta::Currency type) {
    return Format(amountAndSign, FormatCurrency(value, type), Price::GetCurrencyNumbersColorHex(type),
                  Price::GetCurrencySign(Meta::Currency::CommonIntel));
}

// The number and the sign get a tag each, in the same colour, with an untagged space between them.
std::string UIConfig::FormatShards(int value, Meta::ItemRarity rarity) {
    const UIConfig& ui = Instance();
    const std::string hex = GetHexColor(ui.GetRarityColorSet(rarity).color);
    return FormatCurrencyWithColor(value, hex) + " " + Format(coloredText, ui.gearCurrencySign, hex);
}

std::string UIConfig::FormatClanCurrency(std::int64_t value) {
    return Amount(coloredAmountAndSign, value, Instance().clanCurrencySign, Instance().ClanCurrencyColorHex());
}

// The one amount here that has no space between number and sign.
std::string UIConfig::FormatClanPoints(std::int64_t value) {
    return Amount("<color={2}>{0}{1}</color>", value, Instance().clanPointsSign, Instance().ClanPointsColorHex());
}

std::string UIConfig::FormatClanMissionProgress(std::int64_t value) {
    return Amount(coloredAmountAndSign, value, Instance().clanMissionProgressSign,
                  Instance().ClanMissionProgressColorHex());
}

std::string UIConfig::FormatClanPassPoints(std::int64_t value) {
    return Amount(coloredAmountAndSign, value, Instance().clanPassPointsSign, Instance().ClanPassPointsColorHex());
}

std::string UIConfig::FormatBattleRoyalePoints(std::int64_t value) {
    return Amount(coloredAmountAndSign, value, Instance().battleRoyalePointsSign,
                  Instance().BattleRoyalePointsColorHex());
}

std::string UIConfig::FormatClanMissionDoublers(std::int64_t value) {
    return Amount(coloredAmountAndSign, value, Instance().clanMissionDoublerSign,
                  Instance().ClanMissionDoublerColorHex());
}

// For text that is already finished: it is coloured but neither grouped nor given a sign.
std::string UIConfig::FormatClanPassPointsColorText(std::string_view text) {
    return Format(coloredText, text, Instance().ClanPassPointsColorHex());
}

std::string UIConfig::FormatBattleRoyalePointsColorText(std::string_view text) {
    return Format(coloredText, text, Instance().BattleRoyalePointsColorHex());
}

std::string UIConfig::GetPriceString(const Price& price) {
    // Looked up for every price but needed only for real money. The test has to come before the
    // switch, which follows the pointer in the Real case.
    const PurchaseProductId* product = ProductIdExtensions::GetData(price.ProductId());
    if (price.type == Meta::Currency::Real && !product)
        return {};
    // Zero is free in every currency, so it is answered before the currency is looked at. A
    // real-money price therefore needs a value other than 0 for the store's price to appear,
    // although the value itself isn't shown.
    const int value = price.Value();
    if (value == 0)
        return TextsManager::GetText("offer_label_free1");
    // Intel covers several currency types, so it is recognised by a test and not by a case. Left
    // to the switch, those types would end in the default and give an empty string.
    if (Price::IsPriceIntelType(price.type))
        return FormatIntelCurrency(value, price.type);
    switch (price.type) {
    case Meta::Currency::Soft:
        return FormatSoftCurrency(value);
    case Meta::Currency::Hard:
        return FormatHardCurrency(value);
    case Meta::Currency::Event:
        return FormatEventCurrency(value);
    case Meta::Currency::Vip:
        return FormatVipCurrency(value);
    case Meta::Currency::Clan:
        return FormatClanCurrency(value);
    case Meta::Currency::Real:
        // The text comes ready from the platform, so no sign, colour or grouping is added.
        return Engine::SystemServices::Current().ProductPrice(product->GetPlatformDependentProductId());
    default:
        return {};
    }
}

// The text is the same whether the player can pay or not; only the second value tells them apart.
std::pair<std::string, bool> UIConfig::GetEnoughPriceString(const Price& price) {
    return {GetPriceString(price), price.IsAffordable()};
}

// Any type other than Soft is written with the colour and sign of hard currency, while the second
// value is worked out for the type that was passed. The amount is narrowed to int for that test,
// so it has to fit into one.
std::pair<std::string, bool> UIConfig::FormatEnoughCurrency(Meta::Currency type, std::int64_t value) {
    const UIConfig& ui = Instance();
    const bool isSoft = type == Meta::Currency::Soft;
    const std::string hex = isSoft ? ui.SoftCurrencyColorHex() : ui.HardCurrencyColorHex();
    return {FormatCurrencyWithColor(value, hex) + " " +
                Format(coloredText, isSoft ? ui.softCurrencySign : ui.hardCurrencySign, hex),
            Price(type, static_cast<int>(value)).IsAffordable()};
}

std::pair<std::string, bool> UIConfig::FormatEnoughCurrency(const Price& price) {
    return FormatEnoughCurrency(price.type, price.Value());
}

// Two lookups, one inside the other: grade 3 makes the key "mk3", and its text is then filled into
// the shared pattern.
std::string UIConfig::GetWeaponGradeString(int grade) {
    return TextsManager::GetTextFormat("weapon_mk_left_part", TextsManager::GetText(Format("mk{0}", grade)));
}

// Measures both directions and drops one, so a caller that needs width and height does better with
// a single GetTextSize.
float UIConfig::GetTextWidth(const Engine::UIText& label) {
    return GetTextSize(label).x;
}

float UIConfig::GetTextHeight(const Engine::UIText& label) {
    return GetTextSize(label).y;
}

// Each direction takes the smaller of two measures: what the layout system prefers for the
// rectangle, and what the text generator needs for the text.
Engine::Vector2 UIConfig::GetTextSize(const Engine::UIText& label) {
    const Engine::RectTransform& rectangle = label.GetRectTransform();
    // The settings are made for the rectangle's present size, so the label should have its final
    // size before it is measured.
    const Engine::TextSettings settings = label.GetGenerationSettings(rectangle.Size());
    const auto smaller = [&](Engine::Axis axis, float generated) {
        // The generator's result is divided by the label's pixels per unit to be comparable with
        // the layout's. A generated 300 at 2 pixels per unit is 150, which wins over a preferred
        // 180.
        return std::min(Engine::LayoutUtility::GetPreferredSize(rectangle, axis), generated / label.PixelsPerUnit());
    };
    return {smaller(Engine::Axis::Horizontal, Engine::TextGenerator::GetPreferredWidth(label.GetText(), settings)),
            smaller(Engine::Axis::Vertical, Engine::TextGenerator::GetPreferredHeight(label.GetText(), settings))};
}

} // namespace Game
