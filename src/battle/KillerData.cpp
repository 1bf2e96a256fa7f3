#include "battle/KillerData.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "config/ids/IdExtensions.h"
#include "content/looks/AvatarData.h"

namespace Game {

namespace {

const AvatarFrameData* FrameOf(Data::AvatarId id) {
    const AvatarData* avatar = AvatarIdExtensions::GetData(id);
    return avatar ? AvatarFrameDataIdExtensions::GetData(avatar->frameId) : nullptr;
}

} // namespace

void KillerData::Fields(Vexnet::Wire& wire) {
    bool isThere = killer != nullptr;
    wire.Bool(isThere);
    if (!isThere) {
        if (wire.IsReading())
            *this = {};
        return;
    }
    int id = wire.IsWriting() ? killer->NetworkIdentity()->objectId : 0;
    wire.ObjectId(id);
    if (wire.IsReading())
        killer = Vexnet::NetworkEnviroment::World().GetObject<Character>(id);
    wire.DataId(avatarId);
    const AvatarFrameData* frame = FrameOf(avatarId);
    wire.Int(avatarFrameLevel, 0, frame ? frame->maxLevel : 0);
    wire.Int(avatarFrameGrade, 0, frame ? frame->maxGrade : 0);
    wire.DataId(flagId);
    wire.String(countryCode, 60);
    wire.Bool(isSecondaryWeaponSelected);
}

} // namespace Game
