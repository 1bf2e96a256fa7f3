#pragma once

#include "battle_net/WireRecord.h"
#include "config/ids/Ids.h"
#include "engine/object/Ref.h"

#include <string>

namespace Game {

class Character;

// Who killed a player, as he is shown to him. Without a killer nothing else counts.
struct KillerData : Vexnet::WireRecord<KillerData> {
    // Both sides must know the same avatars: their frames limit the levels.
    void Fields(Vexnet::Wire& wire);

    Engine::Ref<Character> killer; // a received one may be unknown here
    Data::AvatarId avatarId;
    int avatarFrameLevel = 0;
    int avatarFrameGrade = 0;
    Data::ClanFlagId flagId;
    std::string countryCode;
    bool isSecondaryWeaponSelected = false;
};

} // namespace Game
