/*
 * Answers questions about clan rules from the configured lists, with a harmless default where a
 * list has no entry, and builds the texts that show clan and player names. Text that players typed
 * passes through FixString before any markup is put around it, and the search treats both sides in
 * the same way so that they still match. The warnings look at the account and the current clan and
 * give either an empty string or a line to append to a question. The last functions keep the clan
 * missions that were announced in PlayerPrefs, as three keys that belong together.
 */
#include "social/clan/ClansConfig.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/look/UIConfig.h"
#include "content/weapons/WeaponData.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "social/clan/Clan.h"

#include <algorithm>

namespace Game {

using Engine::Format;

REFLECT(ClansConfig::ClanMemberPermissionSet, Engine::NoBase, FIELD(role), FIELD(changeRole), FIELD(kick),
        FIELD(invite), FIELD(clanName), FIELD(clanTag), FIELD(clanIcon), FIELD(clanFlag), FIELD(clanMinRating),
        FIELD(clanEntryPolicy), FIELD(clanMessage), FIELD(clanCountry), FIELD(clanMembersLimit))
REFLECT(ClansConfig::ClanEntryPolicyPermissionSet, Engine::NoBase, FIELD(entryPolicy), FIELD(permissionSets))
REFLECT(ClansConfig::ClanEntryPolicySet, Engine::NoBase, FIELD(entryPolicy), FIELD(nameLocalizationKey),
        FIELD(descriptionLocalizationKey))
REFLECT(ClansConfig::MembersLimitLevel, Engine::NoBase, FIELD(priceType), FIELD(requiredPriceValue),
        FIELD(portionPriceValue))
REFLECT(ClansConfig::ClanKickLimit, Engine::NoBase, FIELD(role), FIELD(limit))
REFLECT(ClansConfig::TagColor, Engine::NoBase, FIELD(price), FIELD(color))
REFLECT(ClansConfig::ClanShopItemType, Engine::NoBase, FIELD(id), FIELD(weight))
REFLECT(ClansConfig::WakeUpPrice, Engine::NoBase, FIELD(rarity), FIELD(hardPrice))
REFLECT(ClansConfig, Engine::ConfigAsset, FIELD(clanNameCharsLimit), FIELD(clanTagCharsLimit),
        FIELD(clanMessageCharsLimit), FIELD(_entryPolicyPermissionSets), FIELD(_entryPolicySets),
        FIELD(defaultMembersLimitValue), FIELD(membersLimitIncrement), FIELD(donationMembersLimitLevels),
        FIELD(shopMembersLimitLevelPrices), FIELD(clanJoinCooldownDays), FIELD(kickLimits), FIELD(emptyClanFlag),
        FIELD(freeClanIcons), FIELD(freeClanFlags), FIELD(tagColors), FIELD(maxPopularity),
        FIELD(popularityDeltaPerPurchase), FIELD(popularityDeltaPerDay), FIELD(priceSMax), FIELD(priceSigma),
        FIELD(priceRoundFactor), FIELD(clanShopItemIds), FIELD(clanShopItemTypes), FIELD(wakeUpPrices),
        FIELD(chatHistoryMessagesCount), FIELD(fakeMembersLifetime), FIELD(clubPassClanMissionRewardMult),
        FIELD(clanUpdateInterval), FIELD(clanMissionsUpdateInterval), FIELD(clanMissionsUpdateTimeout),
        FIELD(clanMissionEfficiencyAddFactor), FIELD(clanMissionEfficiencyPowFactor),
        FIELD(clanMissionCompletedPushId, Engine::NoPatch))

namespace {

constexpr std::string_view missionsCountKey = "CLAN_MISSIONS_COUNT";
constexpr std::string_view missionsTimeKey = "CLAN_MISSIONS_TIME";
constexpr std::string_view missionsIsNewKey = "CLAN_MISSIONS_IS_NEW";

// The first record for the key; an empty one where there is none.
template <class Record, class Key>
Record FindRecord(const std::vector<Record>& records, Key Record::* field, Key key) {
    // Returns a copy, so callers may change it without touching the configuration. The empty
    // record has a default key and not the one that was asked for.
    const auto found = std::ranges::find(records, key, field);
    return found == records.end() ? Record{} : *found;
}

// The line break comes first, so several warnings can be appended to one question, and an empty
// one leaves no blank line.
std::string WarningLine(const std::string& text) {
    return "\n<color=" + UIConfig::Instance().RedColorHex() + ">" + text + "</color>";
}

} // namespace

// Goes on searching when a policy is found but lacks the role, so a policy may be listed in
// several parts. The first match wins. The fallback carries the role, and its permissions are all
// false.
ClansConfig::ClanMemberPermissionSet ClansConfig::GetPermissionSet(Meta::ClanEntryPolicy entryPolicy,
                                                                   Meta::ClanMemberRole role) const {
    for (const ClanEntryPolicyPermissionSet& policy : _entryPolicyPermissionSets)
        if (policy.entryPolicy == entryPolicy)
            for (const ClanMemberPermissionSet& permissions : policy.permissionSets)
                if (permissions.role == role)
                    return permissions;
    return {.role = role};
}

ClansConfig::ClanEntryPolicySet ClansConfig::GetEntryPolicySet(Meta::ClanEntryPolicy entryPolicy) const {
    ClanEntryPolicySet texts = FindRecord(_entryPolicySets, &ClanEntryPolicySet::entryPolicy, entryPolicy);
    // Needed for the fallback of FindRecord, whose policy would otherwise be the enum's zero value
    // instead of the one asked for.
    texts.entryPolicy = entryPolicy;
    return texts;
}

// A role that isn't listed gets 0, the default of the record.
int ClansConfig::GetKickLimit(Meta::ClanMemberRole role) const {
    return static_cast<int>(FindRecord(kickLimits, &ClanKickLimit::role, role).limit);
}

int ClansConfig::GetWakeUpPrice(Meta::ItemRarity rarity) const {
    return FindRecord(wakeUpPrices, &WakeUpPrice::rarity, rarity).hardPrice;
}

Engine::Color ClansConfig::GetTagColor(int index) const {
    // A negative index becomes a huge number in this cast, so the one comparison below rejects it
    // as well as an index past the end.
    const auto place = static_cast<std::size_t>(index);
    return place < tagColors.size() ? tagColors[place].color : Engine::Color::White();
}

// Puts an invisible character behind each "<", so "<b>" is still read as "<b>" but no longer works
// as markup. The result is longer than the input, so it is for display and for comparing with
// other fixed text, not for storing or for counting characters.
std::string ClansConfig::FixString(std::string_view text) {
    std::string fixed;
    for (const char c : text) {
        fixed += c;
        if (c == '<')
            fixed += "\u200B"; // takes no room, but the text is no tag any more
    }
    return fixed;
}

std::string ClansConfig::FormatClanTag(std::string_view tag, const Engine::Color& color) {
    // Only the tag is fixed. The colour markup around it has to stay intact, so the finished
    // string must not go through FixString again.
    return Format("<color={1}>[{0}]</color>", FixString(tag), UIConfig::GetHexColor(color));
}

std::string ClansConfig::FormatName(std::string_view name, std::string_view tag) {
    return tag.empty() ? FixString(name) : Format("[{0}]{1}", FixString(tag), FixString(name));
}

std::string ClansConfig::FormatName(std::string_view name, std::string_view tag, const Engine::Color& color) {
    return tag.empty() ? FixString(name) : FormatClanTag(tag, color) + FixString(name);
}

std::string ClansConfig::FormatClanName(std::string_view name, std::string_view tag, const Engine::Color& color) {
    return tag.empty() ? FixString(name) : FormatClanTag(tag, color) + " " + FixString(name);
}

bool ClansConfig::IsFoundBy(std::string_view typed, std::string_view name, std::string_view tag) {
    using Utils::StringUtils;
    // The typed text, the name and the tag all go through this, since FixString changes the
    // characters: a name with "<" would not be found if only one side had it.
    const auto fold = [](std::string_view text) {
        return StringUtils::Fold(FixString(text)); // a "<b>" that somebody typed is no markup
    };
    // The tag is taken off only with its brackets, as the game shows it: with the tag ABC, "[ABC]
    // Bob" leaves " Bob", and the trim below makes that "Bob". If nothing is left, find gives 0
    // and the name counts as found.
    const std::string untagged = StringUtils::TrimStart(fold(typed), fold(Format("[{0}]", tag)));
    return fold(name).find(StringUtils::Trim(untagged)) != std::string::npos; // some keyboards add a blank
}

std::string ClansConfig::GetRejoinWarning(std::string_view localizationKey) {
    // Without a cooldown the player can join again at once, so there is nothing to warn of.
    const std::uint32_t days = Instance().clanJoinCooldownDays;
    return days == 0 ? std::string() : WarningLine(TextsManager::GetTextFormat(localizationKey, days));
}

std::string ClansConfig::GetClanPassLeaveWarning(std::string_view localizationKey) {
    return Account::Instance().GetClanPassInfo() ? WarningLine(TextsManager::GetText(localizationKey)) : std::string();
}

// A look is lent when the clan has it and the player hasn't unlocked it himself. One lent look
// that is in use, be it the avatar, a hero's hat or a weapon's skin, is enough for the warning,
// and the search ends there.
std::string ClansConfig::GetLooksLeaveWarning() {
    using Type = ClanShopItemData::Type;
    const Account& account = Account::Instance();
    const Clan& clan = Clan::Instance();
    const auto isHatLent = [&](const HeroData* hero) {
        const Data::HatId hat = account.GetSelectedHeroHat(hero->HeroId());
        return clan.HasItem(hat.Value(), Type::Hat) && !account.IsHatUnlocked(hat);
    };
    const auto isSkinLent = [&](const Account::Weapon& weapon) {
        // The class comes from the weapon's record, because a skin is owned for a class. A weapon
        // without a record is passed over.
        const WeaponData* data = WeaponIdExtensions::GetData(weapon.id);
        return data && clan.HasItem(weapon.skinId.Value(), Type::WeaponSkin, data->classType) &&
               !account.IsWeaponSkinUnlocked(weapon.skinId, data->classType);
    };
    const Data::AvatarId avatar = account.AvatarCurrent();
    const bool isLent = (clan.LendsAvatar(avatar) && !account.IsAvatarUnlocked(avatar)) ||
                        std::ranges::any_of(account.GetAllUnlockedHeroes(), isHatLent) ||
                        std::ranges::any_of(account.Weapons(), isSkinLent);
    return isLent ? WarningLine(TextsManager::GetText("clan_looks_leave")) : std::string();
}

// A leader who is the only member leaves nobody behind, so he gets no such warning.
std::string ClansConfig::GetLeadLeaveWarning() {
    const Clan& clan = Clan::Instance();
    return clan.IsLeader() && clan.ClanInfo().members.size() > 1
               ? WarningLine(TextsManager::GetText("clan_screen_leave_clan_lead"))
               : std::string();
}

// Depends on the clan pass of this account, not on the named player, whose name is only put into
// the text.
std::string ClansConfig::GetClanPassWarning(std::string_view localizationKey, std::string_view playerName) {
    return Account::Instance().GetClanPassInfo() ? WarningLine(TextsManager::GetTextFormat(localizationKey, playerName))
                                                 : std::string();
}

// Doesn't compare with what is stored: writing the same count and time again makes the missions
// new once more.
void ClansConfig::UpdateClanMissionsPrefs(int count, int time) {
    PlayerPrefs::SetInt(missionsCountKey, count, false);
    PlayerPrefs::SetInt(missionsTimeKey, time, false);
    PlayerPrefs::SetInt(missionsIsNewKey, 1);
}

void ClansConfig::SetClanMissionsNotNew() {
    PlayerPrefs::SetInt(missionsIsNewKey, 0);
}

ClansConfig::ClanMissionsPref ClansConfig::GetClanMissionsPrefs() {
    // All three keys must be there. If only the flag was ever written, as SetClanMissionsNotNew
    // may do, the result is still the empty one, which isn't new.
    for (const std::string_view key : {missionsCountKey, missionsTimeKey, missionsIsNewKey})
        if (!PlayerPrefs::HasKey(key))
            return {};
    return {PlayerPrefs::GetInt(missionsCountKey), PlayerPrefs::GetInt(missionsTimeKey),
            PlayerPrefs::GetInt(missionsIsNewKey) != 0};
}

} // namespace Game
