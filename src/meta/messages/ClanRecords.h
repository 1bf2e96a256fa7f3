/*
 * Plain data for clans at different levels of detail. The player's own clan wraps the view open to
 * everybody, which holds complete member records, while an invite uses the short form made for
 * lists. The types have no logic and check nothing, so the rules between fields, such as which
 * ones a mission's state brings along, sit in the REFLECT entries.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"
#include "meta/messages/PlayerRecords.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Meta {

enum class ClanEntryPolicy : std::uint8_t { Public, Private };

// Leader is zero, so a value-initialized role reads as Leader until it is filled in.
enum class ClanMemberRole : std::uint8_t { Leader, Advanced, Rookie };

struct ClanMember {
    // Pairs with the REFLECT entry for this type: a new member needs a FIELD there as well, or
    // reflection will not know it.
    REFLECTED_RECORD(ClanMember)

    struct KeyValue {
        REFLECTED_RECORD(KeyValue)

        Data::ClanPassId key;
        std::uint64_t value = 0;
    };

    AccountInfo info;
    ClanMemberRole role{};
    std::uint64_t progressPoints = 0, totalProgressPoints = 0, clanProgressPoints = 0, totalSoftDonations = 0,
                  clanSoftDonations = 0, totalHardDonations = 0;
    std::uint64_t clanHardDonations = 0, totalDoublers = 0, clanDoublers = 0, totalClanPoints = 0, clanPoints = 0,
                  totalClanCurrency = 0;
    std::uint64_t clanCurrency = 0;
    // Amounts per clan pass, kept as lists of pairs and not as maps, so nothing in the type
    // prevents the same key from appearing twice.
    std::vector<KeyValue> clanPassPoints, clanPassCurrency;
};

// A clan as everybody may see it, with its members.
struct ClanInfo {
    REFLECTED_RECORD(ClanInfo)

    std::string clanId, country, name, tag;
    std::uint8_t tagColor = 0;
    Data::ClanIconId iconId;
    Data::ClanFlagId flagId;
    ClanEntryPolicy entryPolicy{};
    std::uint16_t minRating = 0;
    std::string message;
    std::uint64_t clanPoints = 0;
    std::uint16_t capacity = 0;
    // Complete records, which is what makes this form heavy; ClanPreviewInfo gives a count
    // instead.
    std::vector<ClanMember> members;
};

// The state decides which of the last two fields count: completionTimeout goes with HasHeroes and
// usedDoublers with Ready. In other states they are left out of the reflected fields.
struct ClanMission {
    REFLECTED_RECORD(ClanMission)

    enum class State : std::uint8_t { HasNoHeroes, HasHeroes, Failed, Ready, RewardClaimed };

    std::uint16_t id = 0;
    State state{};
    std::uint32_t progress = 0, requiredProgress = 0;
    // Read it only in HasHeroes. Zero in another state is just the initial value, not a timeout
    // that has run out.
    std::uint64_t completionTimeout = 0;
    std::uint16_t usedDoublers = 0;
};

// The player's own clan.
struct Clan {
    REFLECTED_RECORD(Clan)

    struct ShopItem {
        REFLECTED_RECORD(ShopItem)

        std::uint32_t itemId = 0, price = 0;
    };

    // Held by value, so the public view is part of the clan and not a link to a shared copy.
    ClanInfo clanInfo;
    // This clanCurrency is the clan's own; ClanMember has a field of the same name for one member.
    std::uint64_t version = 0, doublers = 0, clanCurrency = 0, softCurrency = 0, hardCurrency = 0;
    std::vector<std::uint32_t> itemIds;
    std::uint8_t donationCapacityLevel = 0, shopCapacityLevel = 0, missionSlotsCount = 0;
    std::uint32_t missionsTimeout = 0; // seconds until there are new missions
    std::vector<ClanMission> missions;
    std::uint32_t shopTimeout = 0; // seconds until the shop changes
    std::vector<ShopItem> shopItems;
};

// A clan as lists show it.
struct ClanPreviewInfo {
    REFLECTED_RECORD(ClanPreviewInfo)

    std::string clanId, country, name, tag;
    std::uint8_t tagColor = 0;
    Data::ClanIconId iconId;
    ClanEntryPolicy entryPolicy{};
    std::uint16_t minRating = 0;
    std::uint64_t clanPoints = 0;
    // Stands in for the member list, so a list can show how full a clan is without loading its
    // members.
    std::uint16_t membersCount = 0, capacity = 0;
};

// Pairs the account that invites with a preview of the clan, so an invite can be shown without
// asking for the full ClanInfo.
struct ClanInvite {
    REFLECTED_RECORD(ClanInvite)

    AccountInfo inviter;
    ClanPreviewInfo clan;
};

} // namespace Meta
