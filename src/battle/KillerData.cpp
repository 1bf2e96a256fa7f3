#include "battle/KillerData.h"

#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/looks/AvatarData.h"

namespace Game {

namespace {

const AvatarFrameData* FrameOf(Data::AvatarId id) {
    const AvatarData* avatar = AvatarIdExtensions::GetData(id);
    return avatar ? AvatarFrameDataIdExtensions::GetData(avatar->frameId) : nullptr;
}

} // namespace

KillerData KillerData::Of(Character* killer) {
    KillerData data;
    const BattleManager::Player* player = BattleManager::GetPlayer(killer);
    if (!player)
        return data;
    data.killer = killer;
    data.avatarId = player->avatarId;
    data.avatarFrameLevel = player->avatarFrameLevel;
    data.avatarFrameGrade = player->avatarFrameGrade;
    data.flagId = player->flagId;
    data.countryCode = player->countryCode;
    data.isSecondaryWeaponSelected = killer->weapon->sync.isSecondaryWeaponSelected;
    return data;
}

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
