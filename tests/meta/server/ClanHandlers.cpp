#include "meta/server/Clans.h"
#include "meta/server/Handlers.h"

#include <algorithm>

using namespace Meta;

Clan ServedClan::AsSeen() const {
    Clan seen = clan;
    for (std::size_t i = 0; i < members.size(); ++i)
        seen.clanInfo.members[i].info = members[i]->Info();
    return seen;
}

ClanPreviewInfo ServedClan::Preview() const {
    const ClanInfo& info = clan.clanInfo;
    ClanPreviewInfo preview;
    preview.clanId = info.clanId;
    preview.country = info.country;
    preview.name = info.name;
    preview.tag = info.tag;
    preview.tagColor = info.tagColor;
    preview.iconId = info.iconId;
    preview.entryPolicy = info.entryPolicy;
    preview.minRating = info.minRating;
    preview.clanPoints = info.clanPoints;
    preview.membersCount = static_cast<std::uint16_t>(members.size());
    preview.capacity = info.capacity;
    return preview;
}

void AddClanHandlers(AccountServer&) {}
