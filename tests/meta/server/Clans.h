#pragma once

#include "meta/messages/ClanRecords.h"
#include "meta/messages/ClanTradeMessages.h"
#include "meta/server/AccountServer.h"

#include <map>

// A clan as the server keeps it.
struct ServedClan {
    // With its members as they now are.
    Meta::Clan AsSeen() const;
    Meta::ClanPreviewInfo Preview() const;
    Meta::ClanMember* Member(const ServedPlayer& player);

    AccountServer& server;
    Meta::Clan clan;
    std::vector<ServedPlayer*> members; // beside their records in the clan
    Meta::ClanSaleState sale;
    std::vector<std::string> saleRequesters, saleParticipants, giftClaimers;
};
