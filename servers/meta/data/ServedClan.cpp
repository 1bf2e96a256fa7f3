/*
 * Sums up a clan for others and finds its members; Member points to the clan's own entry, so
 * changes through it stay.
 */
#include "servers/meta/data/ServedClan.h"

#include "social/AccountInfoExtensions.h"

using namespace Meta;

ClanPreviewInfo ServedClan::Preview() const {
    return Game::ClanPreviewInfoExtensions::Of(clan.clanInfo);
}

ClanMember* ServedClan::Member(std::string_view playerId) {
    for (ClanMember& member : clan.clanInfo.members)
        if (member.info.playerId == playerId)
            return &member;
    return nullptr;
}
