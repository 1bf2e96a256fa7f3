#pragma once

#include "servers/meta/data/ServedTown.h"

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Who plays together.
namespace Squads {

constexpr double invitationSeconds = 600;

std::size_t GroupLimit(Meta::GroupType type);
// As the reader sees it, if it is for one of them. Who looks for a private match waits for mates with another code.
Meta::GroupInfo InfoOf(ServedTown& server, const ServedGroup& group, const ServedPlayer* reader = nullptr);
std::optional<Meta::GroupInfo> GroupOf(const ServedPlayer& player);
// Everybody in it hears of it, but whoever gets it with his answer, and who is invited sees whom he would join.
void Changed(ServedTown& server, ServedGroup& group, std::string_view answered = {});
Meta::GroupInfo Changed(ServedPlayer& player, ServedGroup& group);
// His clan, his squad and those that have invited him see him as he now is.
void TellMates(ServedPlayer& player);

void Join(ServedGroup& group, ServedPlayer& player);
void LeaveGroup(ServedPlayer& player);
// Whoever was asked hears that there is nothing to answer any more. False when he wasn't.
bool EndInvitation(ServedTown& server, ServedGroup& group, const std::string& inviteeId);
// He has just come, and friends to be and squads that play wait for him.
void TellInvitations(ServedPlayer& player);

// He doesn't search for a match any more, and hears so.
void EndSearch(ServedPlayer& player);
// Nobody goes without him into the private match whose code he has entered.
void StopFollowing(const ServedPlayer& gone, const ServedGroup& group);
// For somebody in a match, whoever has left that one isn't busy, even if he plays another: a bot has his place.
Meta::AccountInfo::PlayerStatus StatusFor(const ServedMatch* match, const Meta::AccountInfo& other);
std::vector<Meta::AccountInfo> InfosOf(ServedTown& server, const std::vector<std::string>& ids);
// He is ready for a match, and not on a way of his own.
bool IsReady(ServedTown& server, const ServedGroup::Member& member);
// All are there and have said it, and not only people of the town.
bool IsReady(ServedTown& server, const ServedGroup& group);
// He has entered the code of a match, and the others may come along. Who is ready does so by himself.
bool HasCode(const ServedGroup& group, const ServedPlayer& player);

} // namespace Squads
