/*
 * Lists the fields through which reflection sees the clan records. Each record stands on its own
 * with no reflected base, and larger records hold smaller ones as fields, so a clan reaches its
 * members, missions and shop through their own entries. Nested types need an entry too. Only the
 * mission's list depends on the value of the record.
 */
#include "meta/messages/ClanRecords.h"
#include "meta/messages/ResponseFormFields.h"

#include "meta/Wire.h"

namespace Meta {

// The two WHEN conditions in the ClanMission entry test state, which is listed ahead of the fields
// that depend on it. A mission in HasHeroes has completionTimeout, one in Ready has usedDoublers,
// and one in HasNoHeroes, Failed or RewardClaimed has neither.
REFLECT(ClanMember::KeyValue, Engine::NoBase, FIELD(key), FIELD(value))
REFLECT(ClanMember, Engine::NoBase, FIELD(info), FIELD(role), FIELD(progressPoints), FIELD(totalProgressPoints),
        FIELD(clanProgressPoints), FIELD(totalSoftDonations), FIELD(clanSoftDonations), FIELD(totalHardDonations),
        FIELD(clanHardDonations), FIELD(totalDoublers), FIELD(clanDoublers), FIELD(totalClanPoints), FIELD(clanPoints),
        FIELD(totalClanCurrency), FIELD(clanCurrency), FIELD(clanPassPoints), FIELD(clanPassCurrency))
REFLECT(ClanInfo, Engine::NoBase, FIELD(clanId), FIELD(country), FIELD(name), FIELD(tag), FIELD(tagColor),
        FIELD(iconId), FIELD(flagId), FIELD(entryPolicy), FIELD(minRating), FIELD(message), FIELD(clanPoints),
        FIELD(capacity), FIELD(members))
REFLECT(ClanMission, Engine::NoBase, FIELD(id), FIELD(state), FIELD(progress), FIELD(requiredProgress),
        FIELD(completionTimeout, WHEN(self.state == State::HasHeroes)),
        FIELD(usedDoublers, WHEN(self.state == State::Ready)))
REFLECT(Clan::ShopItem, Engine::NoBase, FIELD(itemId), FIELD(price))
REFLECT(Clan, Engine::NoBase, FIELD(clanInfo), FIELD(version), FIELD(doublers), FIELD(clanCurrency),
        FIELD(softCurrency), FIELD(hardCurrency), FIELD(itemIds), FIELD(donationCapacityLevel),
        FIELD(shopCapacityLevel), FIELD(missionSlotsCount), FIELD(missionsTimeout), FIELD(missions), FIELD(shopTimeout),
        FIELD(shopItems))
REFLECT(ClanPreviewInfo, Engine::NoBase, FIELD(clanId), FIELD(country), FIELD(name), FIELD(tag), FIELD(tagColor),
        FIELD(iconId), FIELD(entryPolicy), FIELD(minRating), FIELD(clanPoints), FIELD(membersCount), FIELD(capacity))
REFLECT(ClanInvite, Engine::NoBase, FIELD(inviter), FIELD(clan))

} // namespace Meta
