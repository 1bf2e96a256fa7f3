/*
 * Holds the interface's configured look in a single shared asset and offers the calls that turn it
 * into text, colours and pictures. One macro list of colours is expanded twice in the class, once
 * into getters for colour tags and once into the fields behind them. Formatters are static and
 * fetch the shared instance themselves, while table lookups are called on the instance. Plain
 * settings are public fields; values that an event or shop can replace are private and reached
 * through getters that make the choice. Most table records are only declared here, so code that
 * reads their members also needs UIConfigSets.h.
 */
#pragma once

#include "config/ids/Ids.h"
#include "content/look/KitOpeningVisual.h"
#include "content/look/ShopButtonLook.h"
#include "core/frame/ConfigSingleton.h"
#include "engine/assets/AssetReference.h"
#include "engine/math/Color.h"
#include "meta/Currency.h"
#include "meta/ItemRarity.h"

#include <string>
#include <string_view>
#include <vector>

namespace Engine {
// Declarations are enough for these types because the class only points to them, refers to them or
// names them in a signature.
class Font;
class Sprite;
class UIText;
struct ColorBlock;
// GetTextSize returns it by value. That can be declared with the type incomplete, but whoever
// calls it needs the full definition.
struct Vector2;
} // namespace Engine

namespace Meta {
// Giving the underlying type lets the enum be passed by value without its enumerators. It has to
// match the type in the real definition, or the two won't compile together; the same goes for the
// two hero enums below.
enum class ClanMemberRole : std::uint8_t;
}

namespace Game {

class ButtonColorBlock;
class Price;
enum class HeroEmotionType : std::uint8_t;
enum class HeroMissionState : std::uint8_t;

namespace UI::Configs {
class IntelVisualConfig;
}

// The named colours, and who gives the text for colour tags.
#define UI_COLORS(X)                                                                                                   \
    X(softCurrencyColor, SoftCurrencyColorHex)                                                                         \
    X(hardCurrencyColor, HardCurrencyColorHex)                                                                         \
    X(clanCurrencyColor, ClanCurrencyColorHex)                                                                         \
    X(vipCurrencyColor, VipCurrencyColorHex)                                                                           \
    X(clanPointsColor, ClanPointsColorHex)                                                                             \
    X(clanPassPointsColor, ClanPassPointsColorHex)                                                                     \
    X(battleRoyalePointsColor, BattleRoyalePointsColorHex)                                                             \
    X(clanMissionDoublerColor, ClanMissionDoublerColorHex)                                                             \
    X(clanMissionProgressColor, ClanMissionProgressColorHex)                                                           \
    X(clubPassColor, ClubPassColorHex)                                                                                 \
    X(battlePassColor, BattlePassColorHex)                                                                             \
    X(clanPassColor, ClanPassColorHex)                                                                                 \
    X(clubPassBrightColor, ClubPassBrightColorHex)                                                                     \
    X(ambientLightColor, AmbientLightColorHex)                                                                         \
    X(whiteColor, WhiteColorHex)                                                                                       \
    X(greenColor, GreenColorHex)                                                                                       \
    X(darkGreenColor, DarkGreenColorHex)                                                                               \
    X(greyColor, GreyColorHex)                                                                                         \
    X(darkGoldColor, DarkGoldColorHex)                                                                                 \
    X(goldColor, GoldColorHex)                                                                                         \
    X(redColor, RedColorHex)                                                                                           \
    X(darkRedColor, DarkRedColorHex)                                                                                   \
    X(orangeColor, OrangeColorHex)                                                                                     \
    X(lightBlueColor, LightblueColorHex)                                                                               \
    X(collectibleColor, CollectibleColorHex)                                                                           \
    X(darkGrayColor, DarkGrayColorHex)                                                                                 \
    X(zombieGreenColor, ZombieGreenColorHex)                                                                           \
    X(pumpkinCollectTextColor, PumpkinCollectTextColorHex)                                                             \
    X(eggCollectTextColor, EggCollectTextColorHex)

// The one look of the interface: its signs, colours and fonts, and how amounts and prices are written. Signs are
// letters that the fonts draw as icons. The tables' records are in UIConfigSets.h.
class UIConfig : public Utils::ConfigSingleton<UIConfig> {
    // Goes together with the field list in UIConfig.cpp. A new field compiles without an entry
    // there, but reflection then doesn't know of it.
    REFLECTED(UIConfig)

public:
    // Chosen through _supportSystem, which the class itself shows only as the yes or no of
    // IsQORVSupportEnabled.
    enum class SupportSystemId : std::int32_t { Helpshift = 0, QORV = 1 };

    // The vectors below may hold these while they are incomplete, as long as the full types are
    // known wherever the vectors are used. That is why the constructor and destructor are defined
    // in the source file and not here.
    struct ClanMemberRoleSet;
    struct ClanMissionHeroStatusSet;
    struct RarityColorBlock;
    struct EmotionTypeSet;
    struct WeaponHUDImages;
    struct WeaponHUDInfo;
    struct AbilityClassInfo;
    struct CurrencyPack;
    struct NotEnoughCurrencyAction;
    // The one table record that is complete here, so code that reads a rarity's colours needs no
    // further header.
    struct RarityColorSet {
        REFLECTED_RECORD(RarityColorSet)

        Meta::ItemRarity rarity = Meta::ItemRarity::Common;
        // This and the text colour start white, while the two back colours start as whatever Color
        // makes by default.
        Engine::Color color = Engine::Color::White();
        Engine::Color backColor;
        Engine::Color textColor = Engine::Color::White();
        Engine::Color lootBackColor;
        std::string localizationKey;
    };

    UIConfig();
    ~UIConfig() override;

    // "#RRGGBBAA".
    static std::string GetHexColor(const Engine::Color& color);
    // "<color=#RRGGBBAA>text</color>".
    static std::string GetColorizedString(std::string_view text, const Engine::Color& color);
    // Always the same colour for the same text.
    Engine::Color GetColorBystring(std::string_view text) const;

// Makes one getter for each entry, so SoftCurrencyColorHex() gives the tag text of
// softCurrencyColor. The fields are declared further down, which works because bodies inside a
// class are compiled once the whole class is known.
#define DECLARE(color, Property)                                                                                       \
    std::string Property() const { return GetHexColor(color); }
    UI_COLORS(DECLARE)
#undef DECLARE
    // As the event, its shop and the VIP shop that are on have it; without them as configured here.
    Engine::Color EventColor() const;
    // The currency's colours and its reward sprite follow the event's shop, whereas EventColor and
    // EventCurrencySign ask the event itself. The two can differ when an event is on but its shop
    // has no look of its own.
    Engine::Color EventCurrencyColor() const;
    Engine::Color EventCurrencyNumbersColor() const;
    // Worked out anew on each call. Text that was already built keeps the colour it had, so it has
    // to be built again when the event changes.
    std::string EventColorHex() const { return GetHexColor(EventColor()); }
    std::string EventCurrencyColorHex() const { return GetHexColor(EventCurrencyColor()); }
    std::string EventCurrencyNumbersColorHex() const { return GetHexColor(EventCurrencyNumbersColor()); }
    std::string EventCurrencySign() const;
    Engine::Sprite* EventCurrencyRewardSprite() const;
    std::string VipShopCurrencySign() const;
    const Engine::Color& InfoDialogHeaderDefaultColor() const { return _infoDialogHeaderDefaultColor; }
    const Engine::Color& InfoDialogSubheaderDefaultColor() const { return _infoDialogSubheaderDefaultColor; }

    // What the tables have for a key. Where it isn't listed: the first record, or none.
    const RarityColorSet& GetRarityColorSet(Meta::ItemRarity rarity) const;
    // The background flag picks one of two separate tables; neither fills gaps in the other.
    const Engine::ColorBlock& GetRarityButtonColorBlock(Meta::ItemRarity rarity, bool background) const;
    const ClanMemberRoleSet& GetClanMemberRoleSet(Meta::ClanMemberRole role) const;
    const ClanMissionHeroStatusSet& GetClanMissionHeroStatusSet(HeroMissionState state) const;
    const EmotionTypeSet& GetEmotionTypeSet(HeroEmotionType type) const;
    // Null for a class that isn't listed, so test it before use. The two name getters below give
    // an empty string in that case.
    const WeaponHUDImages* GetWeaponHUDImages(Data::WeaponClass weaponClass) const;
    std::string GetWeaponHUDWeaponClassName(Data::WeaponClass weaponClass, bool singular) const;
    std::string GetAbilityClassName(Data::AbilityClass abilityClass) const;
    // The picture for so much of a currency.
    enum class CurrencyPackType : std::uint8_t { Soft = 0, Hard = 1, Event = 2, Clan = 3, Vip = 4 };
    // Null when the type has no pack with elements. The flag chooses between the two pictures that
    // each element carries.
    const Engine::AssetReferenceAtlasedSprite* GetCurrencySpriteReference(CurrencyPackType type, int quantity,
                                                                          bool kitContent) const;

    // "1,234,567".
    static std::string FormatValueWithDelimiter(std::int64_t value, std::string_view delimiter, int groupSize);
    // Static, yet it reads the delimiter from the shared instance, so the configuration has to be
    // loaded before any amount is formatted.
    static std::string FormatValueWithCurrencyDelimiter(std::int64_t value);
    // An amount in colour, without a sign.
    static std::string FormatCurrencyWithColor(std::int64_t value, std::string_view colorHex);
    // Takes the colour from the currency and adds no sign, for places that show the currency in
    // another way.
    static std::string FormatCurrency(std::int64_t value, Meta::Currency type);
    static std::string FormatCurrency(const Price& price);
    // An amount and its sign.
    static std::string FormatSoftCurrency(std::int64_t value);
    static std::string FormatHardCurrency(std::int64_t value);
    // Of this shop; of the present one without.
    static std::string FormatVipCurrency(std::int64_t value, Data::VipShopId shop = {});
    static std::string FormatEventCurrency(std::int64_t value);
    static std::string FormatIntelCurrency(std::int64_t value, Meta::ItemRarity rarity);
    // Two overloads for intel, told apart by the second argument: a rarity takes its colour from
    // the table here, a currency takes it from Price. Both use the same sign.
    static std::string FormatIntelCurrency(std::int64_t value, Meta::Currency type);
    static std::string FormatShards(int value, Meta::ItemRarity rarity);
    static std::string FormatClanCurrency(std::int64_t value);
    static std::string FormatClanPoints(std::int64_t value);
    static std::string FormatClanMissionProgress(std::int64_t value);
    static std::string FormatClanPassPoints(std::int64_t value);
    static std::string FormatBattleRoyalePoints(std::int64_t value);
    static std::string FormatClanMissionDoublers(std::int64_t value);
    static std::string FormatClanPassPointsColorText(std::string_view text);
    static std::string FormatBattleRoyalePointsColorText(std::string_view text);
    // With its sign, or the word for what is free.
    static std::string GetPriceString(const Price& price);
    // The same, and whether the player has as much: what he can't pay is red.
    static std::pair<std::string, bool> GetEnoughPriceString(const Price& price);
    // Made for soft and hard currency; whatever isn't Soft is written as hard.
    // GetEnoughPriceString covers the other currencies.
    static std::pair<std::string, bool> FormatEnoughCurrency(Meta::Currency type, std::int64_t value);
    static std::pair<std::string, bool> FormatEnoughCurrency(const Price& price);
    static std::string GetWeaponGradeString(int grade);

    // What the label's text takes, in units of the interface.
    static float GetTextWidth(const Engine::UIText& label);
    static float GetTextHeight(const Engine::UIText& label);
    static Engine::Vector2 GetTextSize(const Engine::UIText& label);

    // Keys for looking up texts, not texts to show. The views point to literals, so they stay
    // valid for the whole run, and as constexpr members they need no definition in the source
    // file.
    static constexpr std::string_view ScreenLockedLocalizationKey = "dialog_message_screen_rating_dependency";
    static constexpr std::string_view UpgradeLockedLocalizationKey = "gear_screen_upgrade_rating_dependency";
    static constexpr std::string_view ReachProgressionLocalizationKey = "dialogmessage_message22_rating";
    static constexpr std::string_view ReachProgressionExtendedLocalizationKey = "unlock_dependency_rating";

    // May be null, which is what the field holds until one is configured.
    const UI::Configs::IntelVisualConfig* IntelVisualConfig() const { return _intelVisualConfig; }
    const Engine::AssetReferenceAtlasedSprite& DummySpriteReference() const { return _dummySpriteReference; }
    float EmotionIconBattleShowTime() const { return _emotionIconBattleShowTime; }
    int FullUIMask() const { return _fullUIMask; }
    // Returns _overridedUIMask, the counterpart of FullUIMask for the mode in which only the
    // controls stay on.
    int EnableInUIDisablingMode() const { return _overridedUIMask; }
    Data::WeaponClass MeleeClass() const { return _meleeClass; }
    Data::AbilityClass SuperAbilityClass() const { return _superAbilityClass; }
    const UI::KitOpeningVisual& QuestKitOpeningVisual() const { return _questKitOpeningVisual; }
    // False for Helpshift, which is also the default.
    bool IsQORVSupportEnabled() const { return _supportSystem == SupportSystemId::QORV; }

    // Several of these defaults are the same letter, for instance those of hard currency, shards
    // and clan currency. Code therefore can't tell currencies apart by their sign; in formatted
    // text the colour does it.
    std::string softCurrencySign = "Ĕ";
    std::string hardCurrencySign = "Ē";
    std::string gearCurrencySign = "Ē"; // shards of heroes
    std::string clanCurrencySign = "Ē";
    std::string clanPointsSign = "Ē";
    std::string clanMissionProgressSign = "◊";
    std::string clanMissionDoublerSign = "◊";
    std::string currencyDelimiterSign; // between thousands; empty: as the language has it
    std::string clanPassPointsSign = "Ē";
    std::string battleRoyalePointsSign = "⚔";
    std::string buffSign = "Ę";
    std::string debuffSign = "Ī";
    std::string upgradeSign = "Æ";
    std::string checkMarkSign = "Ħ";
    // Strings and not single characters, since one symbol can take several bytes.
    std::vector<std::string> forbiddenSymbols; // taken out of what players type, one after the other
    // Keys: what an item wears that has no skin; hats say it in the feminine.
    std::string stockSkinName = "weapon_skin_stock";
    std::string stockSkinNameFeminine = "weapon_skin_stock_feminine";
    // Not owned by this class, which has no code to free them; null until configured.
    Engine::Font* fontRegular = nullptr;
    Engine::Font* fontBold = nullptr;

// The second use of the list: the getter's name is ignored and each colour becomes a field that
// starts white. A colour added to the list gets its field and its getter from it, but its entry
// for reflection has to be written by hand in UIConfig.cpp.
#define DECLARE(color, Property) Engine::Color color = Engine::Color::White();
    UI_COLORS(DECLARE)
#undef DECLARE
    Engine::Color goldFXColor, clubPassFXColor, battlePassFXColor, eventFXColor, greenFXColor;
    // These and the effect colours above aren't in the list, so they have no getter for colour
    // tags, and they start with Color's own default instead of white.
    Engine::Color secondBreathHealthColor, secondBreathScreenEffectColor;

    // How buttons look, by what they are for.
    ButtonColorBlock* emptyColorBlock = nullptr;
    // Like the other button looks here, null until configured, so test it before following it.
    ButtonColorBlock* clubPassColorBlock = nullptr;
    ButtonColorBlock* clubPassStartButton = nullptr;
    ButtonColorBlock* goldColorBlock = nullptr;
    ButtonColorBlock* darkGreenColorBlock = nullptr;
    ButtonColorBlock* lightGreenColorBlock = nullptr;
    ButtonColorBlock* standardColorBlock = nullptr;
    ButtonColorBlock* standardTransparentColorBlock = nullptr;
    ButtonColorBlock* transparentToHighligthColorBlock = nullptr;
    ButtonColorBlock* localElementColorBlock = nullptr;

    std::string launchSceneName, menuSceneName;
    std::string emptySceneName; // loaded when a match is left
    bool emulateSafeArea = false;
    float safeAreaScale = 0.9f;
    UI::KitOpeningVisual promocodeKitOpeningVisual;
    bool displayTauntAsRender = false;
    float showPerformingOperationDialogTimeout = 20; // seconds
    std::vector<UI::ShopTabType> defaultInteractableShopButtons;
    // The record is only declared in this header; code that walks the list has to include
    // UIConfigSets.h.
    std::vector<NotEnoughCurrencyAction> notEnoughCurrencyActions;

private:
    Engine::Color _infoDialogHeaderDefaultColor = Engine::Color::White();
    Engine::Color _infoDialogSubheaderDefaultColor = Engine::Color::White();
    // Used when the current VIP shop isn't valid or has no visual data.
    std::string _vipCurrencySign = "∐";
    // Used only while no event is valid. An event without visuals of its own gives an empty sign
    // instead.
    std::string _eventCurrencySign;
    // Stands in when the event's shop has no look of its own.
    Engine::Sprite* _eventCurrencyRewardSprite = nullptr;
    // The first serves for both the sign and the numbers of the currency when the shop has no
    // look; the second is used while no event is valid.
    Engine::Color _eventCurrencyColor = Engine::Color::White(), _eventColor = Engine::Color::White();
    // What GetColorBystring makes of a text's hash.
    std::int32_t _hPrime = 1000003, _sPrime = 2000003, _vPrime = 3000017;
    // Lower bounds for the made-up colours, to be kept within 0 to 1. With these defaults
    // saturation runs from 0.3 to 1 and value from 0.5 to 1. Changing them, or the divisors above,
    // gives the same texts other colours.
    float _minSaturation = 0.3f, _minValue = 0.5f;
    std::vector<ClanMemberRoleSet> _clanMemberRoleSets;
    std::vector<ClanMissionHeroStatusSet> _clanMissionHeroStatusSets;
    // The order matters here: the first record also stands in for a rarity that isn't listed. The
    // same holds for the tables of roles, mission states, button colours and emotions.
    std::vector<RarityColorSet> _rarityColors;
    std::vector<RarityColorBlock> _backgroundRarityColorBlocks, _rarityColorBlocks;
    UI::Configs::IntelVisualConfig* _intelVisualConfig = nullptr;
    Engine::AssetReferenceAtlasedSprite _dummySpriteReference;
    std::vector<EmotionTypeSet> _emotionTypes;
    float _emotionIconBattleShowTime = 0; // seconds
    std::int32_t _fullUIMask = 0;         // layers that are seen with the interface on
    std::int32_t _overridedUIMask = 0;    // and with all off but the controls
    // No record stands in for a missing class here, unlike in the tables above; its getters give
    // null or an empty string.
    std::vector<WeaponHUDInfo> _weaponHUDInfo;
    std::vector<AbilityClassInfo> _abilityClassInfo;
    Data::WeaponClass _meleeClass;
    Data::AbilityClass _superAbilityClass;
    // A later pack replaces an earlier one of the same type, unless the later one is empty. The
    // elements of a pack must be sorted by rising upperLimit, because the first one that is large
    // enough is taken.
    std::vector<CurrencyPack> _currencyPacks;
    UI::KitOpeningVisual _questKitOpeningVisual;
    SupportSystemId _supportSystem = SupportSystemId::Helpshift;
};

} // namespace Game
