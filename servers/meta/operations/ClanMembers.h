#pragma once

#include "servers/meta/data/ServedClan.h"

#include <string>
#include <string_view>
#include <vector>

// Who is in which clan, and who is asked to be.
namespace Clans {

ServedClan& Found(ServedPlayer& leader, Meta::ClanInfo info);
ServedClan& Found(ServedPlayer& leader, std::string_view name, std::string_view tag);
void Enter(ServedClan& clan, ServedPlayer& player, Meta::ClanMemberRole role = Meta::ClanMemberRole::Rookie);
void Leave(ServedPlayer& player);
// He may be away, and reads it in the inbox.
void SetRole(ServedTown& server, Meta::ClanMember& member, Meta::ClanMemberRole role);

std::vector<Meta::ClanInvite>::iterator FindInvite(ServedPlayer& player, const std::string& clanId);
// As the clans and who has invited him are now.
const std::vector<Meta::ClanInvite>& InvitesOf(ServedPlayer& player);

} // namespace Clans

// All that he has, also none; as the clans and who invited him are now.
void TellClanInvites(ServedPlayer& player);
