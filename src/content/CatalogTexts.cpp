/*
 * Turns data keys inside texts into current values, with one parser for each category of key. A
 * parser reads the parts behind the category, fetches the configuration or live state anew at each
 * call and formats the result. A key that it doesn't know mostly comes back unchanged, so it stays
 * visible in the text. The category objects at the end connect the names to the parsers.
 */
#include "account/Account.h"
#include "characters/geometry/EllipticCone.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/GameplayConfig.h"
#include "content/heroes/HeroData.h"
#include "content/look/CurrencyVisualsData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/StringDataParser.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/base/Log.h"
#include "meta/ServerTime.h"
#include "progression/EventData.h"
#include "shop/products/EventShopData.h"
#include "social/clan/ClansConfig.h"
#include "weapons/ProjectileWeapon.h"
#include "weapons/settings/AbstractWeaponSettings.h"
#include "weapons/settings/AimWeaponSettings.h"

#include <cmath>

// The values of heroes, weapons, rules, the player and what is on that stand for texts.
namespace Game {

namespace {

using Utils::StringDataParser;

// Without the noise behind a float's seventh digit: 1.05 times 100 is "105".
std::string Decimal(float value) {
    return TextsManager::Format("{0:0.####}", value);
}

std::string ParseHeroData(std::string_view key) {
    // Part 1 of the key is the hero's id, part 2 the field.
    const HeroData* hero =
        HeroIdExtensions::GetData(Data::HeroId(StringDataParser::ParseId(StringDataParser::Part(key, 1))));
    if (!hero) {
        Engine::Log::Error("Can't parse hero data from {0} data string.", key);
        return std::string(key);
    }
    const std::string_view field = StringDataParser::Part(key, 2);
    // Shows the health of the first upgrade, not the player's current one. Without upgrades the
    // key itself comes back.
    if (field == "health" && !hero->upgrades.empty())
        return std::to_string(hero->upgrades[0].healthUiValue);
    if (field == "special_weapon_slots")
        return hero->abilityType == HeroData::AbilityType::SingleAbility ? "1" : "2";
    return std::string(key);
}

std::string ParseWeaponData(std::string_view key) {
    const int id = StringDataParser::ParseId(StringDataParser::Part(key, 1));
    const WeaponData* weapon = WeaponIdExtensions::GetData(Data::WeaponId(id));
    if (!weapon) {
        Engine::Log::Error("Can't parse weapon data from {0} data string.", key);
        return std::string(key);
    }
    if (!weapon->asset) {
        Engine::Log::Error("Weapon ID: {0} don't have an asset.", id);
        return std::string(key);
    }
    const std::string_view field = StringDataParser::Part(key, 2);
    // Answered before the cast below, because any weapon asset has a fire rate. It is multiplied
    // by 60 and rounded: 2.5 becomes "150".
    if (field == "firerate")
        return std::to_string(std::lrint(weapon->asset->FireRate() * 60));
    // Unknown fields leave here with their key, which keeps PARSE_ERROR for known fields whose
    // data is missing.
    if (field != "ammo" && field != "movement" && field != "range")
        return std::string(key);
    // Null for an asset that isn't a projectile weapon; both settings are then null as well, and
    // the result is PARSE_ERROR.
    const auto* gun = dynamic_cast<const ProjectileWeapon*>(weapon->asset);
    const AbstractWeaponSettings* run = gun ? gun->CharacterRunSettings() : nullptr;
    const AbstractWeaponSettings* crouch = gun ? gun->CharacterCrouchSettings() : nullptr;
    if (gun && field == "ammo")
        return std::to_string(gun->ClipCapacity());
    // Movement comes from the settings for running, range from those for crouching. Each link on
    // the way to the cone may be absent and is tested in turn.
    if (run && field == "movement")
        return Decimal(run->RunSpeedMult() * 100);
    if (crouch && crouch->aimSettings && crouch->aimSettings->viewCone && field == "range")
        return Decimal(crouch->aimSettings->viewCone->Range());
    return "PARSE_ERROR";
}

// The name goes through the clans' FixString before it enters a text.
std::string ParsePlayerData(std::string_view key) {
    return StringDataParser::Part(key, 1) == "name" ? ClansConfig::FixString(Account::Instance().Name())
                                                    : std::string(key);
}

std::string TimeTo(std::int32_t end) {
    // Widened before subtracting, so the difference is taken in 64 bits. It is negative once the
    // end has passed.
    return Utils::TimeFormatter::FormatDuration(std::int64_t(end) - Meta::ServerTime::UtcNowTimestamp());
}

std::string ParseEventData(std::string_view key) {
    // Without a valid event there is no end to count down to, so the key is returned.
    const bool isOn = EventData::CurrentInstance()->IsValid();
    return isOn && StringDataParser::Part(key, 1) == "time_to_end" ? TimeTo(EventData::CurrentEndTimestamp())
                                                                   : std::string(key);
}

std::string ParseEventShopData(std::string_view key) {
    const EventShopData& shop = EventShopData::CurrentInstance();
    const std::string_view field = StringDataParser::Part(key, 1);
    // Tested before the fields, so that neither the end time nor the currency of an invalid shop
    // is shown.
    if (!shop.IsValid())
        return std::string(key);
    if (field == "time_to_end")
        return TimeTo(EventShopData::CurrentEndTimestamp());
    if (field != "currency")
        return std::string(key);
    const CurrencyVisualsData* currency = shop.CustomCurrencyVisuals();
    // A shop without a currency of its own gives an empty text here, not the key.
    return currency ? UIConfig::GetColorizedString(currency->CurrencySign(), currency->CurrencyColor()) : "";
}

// The score that wins, by mode, as the newest configuration has it.
std::string ParseRulesData(std::string_view key) {
    const GameplayConfig& rules = GameplayConfig::Instance();
    const std::string_view field = StringDataParser::Part(key, 1);
    if (field == "kills")
        return std::to_string(rules.teamDeathmatchSettings.winScoreValue);
    if (field == "point")
        return std::to_string(rules.singlePointControlSettings.winScore);
    // Both case fields read the deathmatch settings: this one the winning score, the next one the
    // highest score from kills.
    if (field == "case")
        return std::to_string(rules.deathmatchSettings.WinScoreValue());
    if (field == "case_without")
        return std::to_string(rules.deathmatchSettings.KillScoreMaxValue());
    return std::string(key);
}

// The first argument is the category by which a key picks its parser. Renaming one would strand
// the texts that use it.
const StringDataParser::Category hero("hero", ParseHeroData);
const StringDataParser::Category weapon("weapon", ParseWeaponData);
const StringDataParser::Category player("player", ParsePlayerData);
const StringDataParser::Category event("event", ParseEventData);
const StringDataParser::Category eventShop("event_shop", ParseEventShopData);
const StringDataParser::Category rules("rules", ParseRulesData);

} // namespace

} // namespace Game
