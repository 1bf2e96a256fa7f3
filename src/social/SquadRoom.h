#pragma once

#include "social/Group.h"

namespace Game {

// For one more; who is invited doesn't take a place yet.
inline bool HasSquadRoom() {
    const auto& squad = Group::Instance().Info();
    return !squad || GroupInfoExtensions::GroupSize(*squad) < Group::GroupMaxSize(squad->groupType);
}

} // namespace Game
