#include "battle/events/HatKillConfirmLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/visual/VisualLogic.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

namespace Game {

REFLECT(CharacterLogic::HatKillConfirmLogic, CharacterLogic::AbstractLogic)
REFLECT(CharacterLogic::HatAccountKillConfirmLogic, CharacterLogic::HatKillConfirmLogic)
REFLECT(CharacterLogic::HatEquippedKillConfirmLogic, CharacterLogic::HatKillConfirmLogic)

namespace CharacterLogic {

void HatKillConfirmLogic::Setup(const GameplayEventHatKillConfirmData& event, CollectibleItemsPool& pool) {
    _event = &event;
    _collectibleItemsPool = &pool;
}

void HatAccountKillConfirmLogic::Setup(const GameplayEventHatKillConfirmData& event, CollectibleItemsPool& pool,
                                       Data::HatId bestHat) {
    HatKillConfirmLogic::Setup(event, pool);
    _bestHatId = bestHat;
}

const HatKillConfirmLogic::Drops* HatEquippedKillConfirmLogic::FindDrops() const {
    const Data::HatId hat = _c->battleLogic->spawnData.hero.hatId;
    for (const auto& config : _event->EventHatsConfig())
        if (hat.IsValidValue() && config.HatId() == hat)
            return &config.DropsConfig();
    return nullptr;
}

const HatKillConfirmLogic::Drops* HatAccountKillConfirmLogic::FindDrops() const {
    for (const auto& config : _event->EventHatsConfig())
        if (_bestHatId.IsValidValue() && config.HatId() == _bestHatId && config.DropsConfig().IsEnabled())
            return &config.DropsConfig();
    return _event->DefaultDropConfig().IsEnabled() ? &_event->DefaultDropConfig() : nullptr;
}

Data::BattleCollectibleItemId HatKillConfirmLogic::SelectBattleCollectibleToSpawn(const Character* killer) const {
    const Drops* drops = FindDrops();
    if (!drops || !killer || !killer->BattleEntity() || !_c->BattleEntity())
        return {};
    const TeamId team = killer->Team();
    if (team != TeamId::GANG && team != TeamId::SWAT)
        return {};
    return team == _c->Team() ? DropForAlly(*drops) : drops->EnemyDropData().CollectibleItemId();
}

void HatKillConfirmLogic::SpawnBattleCollectible(Data::BattleCollectibleItemId id, Character* killer) const {
    BattleCollectibleItem* item = _collectibleItemsPool->GetInstance();
    if (!item) {
        Engine::Log::Error("Battle collectible item spawn failed: failed to retrieve item from pool");
        return;
    }
    item->Activate(_c->visual->Head()->Position(), id, *_c, killer);
    if (item->IsActive())
        return;
    Engine::Log::Error("Battle collectible item activation failed for {0} item id: {1}", _c->PlayerId(), id.Value());
    _collectibleItemsPool->ReleaseInstance(item);
}

void HatKillConfirmLogic::OnDeath(const Health::DeathInfo& info) {
    if (!Vexnet::NetworkEnviroment::IsHost())
        return;
    Character* killer = info.damageDealer.character.Get();
    if (const Data::BattleCollectibleItemId drop = SelectBattleCollectibleToSpawn(killer); drop.IsValidValue())
        SpawnBattleCollectible(drop, killer);
}

} // namespace CharacterLogic
} // namespace Game
