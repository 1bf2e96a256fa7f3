#pragma once

#include "servers/meta/data/ServedClan.h"

#include <string>

namespace Game {
class ClanMissionData;
}

// What else they do stands in ServedClan.
namespace ClanMissions {

// The club pass brings more, as his client tells him.
Meta::KitReward PersonalReward(const ServedPlayer& player, const Game::ClanMissionData& data);
// Also for one of the days before. False when nothing is due to him.
bool TakeDue(ServedClan& clan, int missionId, const std::string& playerId);

} // namespace ClanMissions
