/*
 * Sends who killed a player, with what his card shows.
 */
#include "battle/KillerData.h"

#include "characters/Character.h"
#include "characters/NetworkedCharacter.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"

namespace Game {

namespace {

const AvatarFrameData* FrameOf(Data::AvatarId id) {
    const AvatarData* avatar = AvatarIdExtensions::GetData(id);
    return avatar ? AvatarFrameDataIdExtensions::GetData(avatar->frameId) : nullptr;
}

} // namespace

void KillerData::Fields(Vexnet::Wire& wire) {
    if (!WriteCharacter(wire, killer)) {
        // Without a killer nothing more follows, so the reader clears what an earlier one left.
        if (wire.IsReading())
            *this = {};
        return;
    }
    wire.DataId(avatarId);
    // Looked up from the avatar just transferred, hence the order. Without a frame both ranges are
    // 0 to 0.
    const AvatarFrameData* frame = FrameOf(avatarId);
    wire.Int(avatarFrameLevel, 0, frame ? frame->maxLevel : 0);
    wire.Int(avatarFrameGrade, 0, frame ? frame->maxGrade : 0);
    wire.DataId(flagId);
    wire.String(countryCode, 60);
    wire.Bool(isSecondaryWeaponSelected);
}

} // namespace Game
