#pragma once

#include "meta/messages/SocialRecords.h"

namespace Game {

// Who was ready before his line broke isn't until he is back.
inline bool IsReady(const Meta::GroupMember& member) {
    return member.isReady && member.accountInfo.playerStatus != Meta::AccountInfo::PlayerStatus::Offline;
}

// For a match with his squad, as the player has asked for it last: the answer may still be on its way.
bool IsReadyWithSquad();
void TakeBackReadiness();

} // namespace Game
