/*
 * Builds the lists of looks that the clan gives its player and works out which of them are news.
 * The player prefs hold one record for the clan and one for an item, which names the clan it was
 * seen in. TakeLooks rebuilds the lists from the free looks of the config and the clan's item ids;
 * HasItem and the methods for marks and alerts work on the result. TakeLooks only reads the record
 * of the clan, so it has to run before SerializeClanId stores a newly met clan, or everything
 * useful there would count as new.
 */
#include "account/Account.h"
#include "account/AccountAlerts.h"
#include "account/PlayerPrefs.h"
#include "core/util/PrefsUtils.h"
#include "guide/Alerts.h"
#include "progression/passes/PassInfo.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"

namespace Game {

namespace {

// The clan whose looks the player has last taken note of, and for each of them for which clan the player saw it.
constexpr std::string_view PREF_CLAN_ID = "pref_clan_id";
// The item's id follows, and the value is a clan id: item 12 seen in clan "A" is stored as
// pref_clan_item_id_12 = "A". Meeting the item in clan "B" overwrites this.
constexpr std::string_view PREF_CLAN_ITEM_ID = "pref_clan_item_id_";

std::string ItemKey(int itemId) {
    return std::string(PREF_CLAN_ITEM_ID) + std::to_string(itemId);
}

} // namespace

// True as well when no clan has been stored yet, so the very first clan counts as a first meeting.
bool Clan::IsNewClanId(const std::string& clanId) {
    return !PlayerPrefs::HasKey(PREF_CLAN_ID) || PlayerPrefs::GetString(PREF_CLAN_ID) != clanId;
}

// A record for another clan doesn't count: with "A" stored for item 12, the item can be news again
// in clan "B".
bool Clan::AlreadyHasItem(int itemId, const std::string& clanId) {
    return PlayerPrefs::HasKey(ItemKey(itemId)) && PlayerPrefs::GetString(ItemKey(itemId)) == clanId;
}

void Clan::SerializeItemId(int itemId, const std::string& clanId, bool needSave) {
    PlayerPrefs::SetString(ItemKey(itemId), clanId, needSave);
}

void Clan::SerializeClanId(const std::string& clanId) {
    PlayerPrefs::SetString(PREF_CLAN_ID, clanId);
}

// What a clan has when the player first meets it is no news.
void Clan::TakeLooks() {
    const std::string& clanId = ClanInfo().clanId;
    const bool isFirstMeeting = IsNewClanId(clanId);
    const Account& account = Account::Instance();
    _icons.clear();
    _flags.clear();
    _avatars.clear();
    _weaponSkins.clear();
    _hats.clear();
    for (const Data::ClanIconId id : ClansConfig::Instance().freeClanIcons)
        _icons.push_back({id});
    for (const Data::ClanFlagId id : ClansConfig::Instance().freeClanFlags)
        _flags.push_back({id});
    // The records are written without saving, and the prefs are saved once after the loop.
    bool needsSave = false;
    for (const std::uint32_t wireId : _clan.itemIds) {
        const int itemId = static_cast<int>(wireId);
        const ClanShopItemData* item = ClanShopItemDataCollection::Instance().GetItem(itemId);
        // An id without shop data leaves no record, so it can still become news when the data has
        // it.
        if (!item)
            continue;
        // New means useful to the account, in a clan met before, and without a record for this
        // clan. If item 12 has a record for "B" only, it is new in the known clan "A", but not on
        // the first meeting with "A".
        const auto add = [&](auto& looks, auto look, bool isUseful = true) {
            look.itemId = itemId;
            look.isNew = isUseful && !isFirstMeeting && !AlreadyHasItem(itemId, clanId);
            looks.push_back(look);
            // A new look gets no record here, so the next TakeLooks finds it new again unless
            // something has recorded it meanwhile.
            if (look.isNew)
                return;
            // Useless looks are recorded too, and so don't turn into news later in the same clan.
            SerializeItemId(itemId, clanId, false);
            needsSave = true;
        };
        switch (item->type) {
        case ClanShopItemData::Type::Avatar:
            add(_avatars, ClanAvatar{item->avatarId}, !account.IsAvatarUseless(item->avatarId));
            break;
        case ClanShopItemData::Type::ClanFlag:
            add(_flags, ClanFlag{item->clanFlagId});
            break;
        case ClanShopItemData::Type::ClanIcon:
            add(_icons, ClanIcon{item->clanIconId});
            break;
        case ClanShopItemData::Type::WeaponSkin:
            add(_weaponSkins, ClanWeaponSkin{{item->weaponSkinId}, item->weaponClass},
                !account.IsWeaponSkinUseless(item->weaponSkinId, item->weaponClass));
            break;
        case ClanShopItemData::Type::Hat:
            add(_hats, ClanHat{item->hatId}, !account.IsHatUnlocked(item->hatId));
            break;
        default:
            break;
        }
    }
    if (needsSave)
        Utils::PrefsUtils::Save();
}

bool Clan::HasItem(int id, ClanShopItemData::Type type, Data::WeaponClass weaponClass) const {
    switch (type) {
    case ClanShopItemData::Type::Avatar:
        return FindLook(_avatars, Data::AvatarId(id));
    case ClanShopItemData::Type::ClanFlag:
        return FindLook(_flags, Data::ClanFlagId(id));
    case ClanShopItemData::Type::ClanIcon:
        return FindLook(_icons, Data::ClanIconId(id));
    case ClanShopItemData::Type::Hat:
        return FindLook(_hats, Data::HatId(id));
    // A skin is known by its id together with the weapon class; the same id for another class
    // doesn't count. The other types ignore weaponClass.
    case ClanShopItemData::Type::WeaponSkin:
        return std::ranges::any_of(_weaponSkins, [=](const ClanWeaponSkin& skin) {
            return skin.id == Data::WeaponSkinId(id) && skin.weaponClass == weaponClass;
        });
    default:
        return false;
    }
}

void Clan::SetClanIconIsNotNew(Data::ClanIconId id) {
    if (TakeMark(_icons, id))
        Update();
}

// The mark is taken even when needUpdate is false, because TakeMark stands first in the condition.
// Such a caller has to see to the update himself.
void Clan::SetClanHatIsNotNew(Data::HatId id, bool needUpdate) {
    if (TakeMark(_hats, id) && needUpdate)
        Update();
}

void Clan::ResetAllClanHatsAlerts() {
    bool any = false;
    // The |= makes TakeMark run for each hat, where || would stop calling it after the first
    // success. The loop walks the list that it hands over, so TakeMark must not add or remove
    // hats.
    for (const ClanHat& hat : _hats)
        any |= TakeMark(_hats, hat.id);
    if (any)
        Update();
}

void Clan::GenerateAlerts() {
    UI::AlertSection& section = UI::AlertManager::Clan();
    section.GenerateAlerts([this, &section] {
        if (_isEmpty)
            return;
        const Account& account = Account::Instance();
        for (const ClanAvatar& avatar : _avatars)
            if (avatar.isNew)
                section.AddAlert<UI::AvatarAlert>(avatar.id);
        const std::vector<Data::WeaponClass> classes = account.GetAvailableClasses();
        for (const ClanWeaponSkin& skin : _weaponSkins) {
            // A skin for a class that the player doesn't have yet raises no alert, but it keeps
            // its mark.
            if (skin.isNew && std::ranges::find(classes, skin.weaponClass) != classes.end())
                AddWeaponSkinAlert(section, skin.id, skin.weaponClass);
        }
        if (HasReadyClanMissions() || HasNewClanMissions())
            section.AddAlert<UI::ClanMissionAlert>();
        const ClanPassInfo* pass = account.GetClanPassInfo();
        if (pass && pass->HasReadyToClaimRewards())
            section.AddAlert<UI::ClanPassAlert>();
    });
}

} // namespace Game
