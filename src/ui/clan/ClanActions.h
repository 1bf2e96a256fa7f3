#pragma once

#include "meta/messages/ClanRecords.h"
#include "ui/popups/FoldoutActionListDialog.h"

#include <string>

namespace Game::UI {

// What the player can do with a clan and its members. Each asks him where that matters, has the server do it and tells
// how it went.
namespace ClanActions {

// Says something on the screen that is about to open.
void Report(std::string text);
// After the player got one.
void ShowMyClan();
// The same for a page on which he looks for one: the answer that brought it may have got lost. False while he has none.
bool LeadToNewClan();
// Invitations come as notifications from now on.
void WatchInvites();
// The clan as its members see it, on the clan screen. Joining it from there answers its invitation if it has sent one.
void ViewClan(const std::string& clanId, bool byRespond);
// The same after a question.
void Join(const Meta::ClanInfo& clan, bool byRespond);
void Leave();

FoldoutAction GetPlayerInfoData(const Meta::ClanMember& member);
FoldoutAction GetAddToFriendData(const std::string& playerId, const std::string& name);
FoldoutAction GetInviteGroupData(const std::string& playerId, const std::string& name);
FoldoutAction GetPromoteMemberData(const std::string& playerId, Meta::ClanMemberRole role);
FoldoutAction GetDemoteMemberData(const std::string& playerId, Meta::ClanMemberRole role);
FoldoutAction GetMakeAPresidentData(const std::string& playerId, const std::string& name);
FoldoutAction GetKickClanMemberData(const std::string& playerId, const std::string& name);
FoldoutAction GetRespondToClanInviteData(const std::string& clanId, bool accept, const std::string& inviterName);
FoldoutAction GetViewClanData(const std::string& clanId, bool byRespond);

} // namespace ClanActions
} // namespace Game::UI
