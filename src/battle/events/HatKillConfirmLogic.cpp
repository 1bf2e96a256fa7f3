#include "battle/events/HatKillConfirmLogic.h"

#include "battle/BattleEntity.h"
#include "battle_net/NetworkEnviroment.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/visual/VisualLogic.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"

#include <algorithm>

namespace Game {

REFLECT(CharacterLogic::HatKillConfirmLogic, CharacterLogic::AbstractLogic)

namespace CharacterLogic {

void HatKillConfirmLogic::Setup(const GameplayEventHatKillConfirmData& event, const CollectibleItemsPool& pool,
                                Rule rule, Data::HatId bestHat) {
    _event = &event;
    _collectibleItemsPool = &pool;
    _rule = rule;
    _bestHatId = bestHat;
}

const HatKillConfirmLogic::Drops* HatKillConfirmLogic::FindDrops() const {
    const bool isEquipped = _rule == Rule::EquippedHat;
    const Data::HatId hat = isEquipped ? _c->battleLogic->spawnData.hero.hatId : _bestHatId;
    for (const auto& config : _event->EventHatsConfig())
        if (hat.IsValidValue() && config.HatId() == hat && (isEquipped || config.DropsConfig().IsEnabled()))
            return &config.DropsConfig();
    return !isEquipped && _event->DefaultDropConfig().IsEnabled() ? &_event->DefaultDropConfig() : nullptr;
}

Data::BattleCollectibleItemId HatKillConfirmLogic::SelectBattleCollectibleToSpawn(const Character* killer) const {
    const Drops* drops = FindDrops();
    if (!drops || !killer || !killer->BattleEntity() || !_c->BattleEntity())
        return {};
    const TeamId team = killer->BattleEntity()->teamId;
    if (team != TeamId::GANG && team != TeamId::SWAT)
        return {};
    if (team != _c->BattleEntity()->teamId)
        return drops->EnemyDropData().CollectibleItemId();
    return _rule == Rule::AccountHat ? drops->AllyDropData().CollectibleItemId() : Data::BattleCollectibleItemId();
}

void HatKillConfirmLogic::OnDeath(const Health::DeathInfo& info) {
    if (!Vexnet::NetworkEnviroment::IsHost())
        return;
    Character* killer = info.damageDealer.character.Get();
    const Data::BattleCollectibleItemId drop = SelectBattleCollectibleToSpawn(killer);
    if (!drop.IsValidValue())
        return;
    BattleCollectibleItem* item = _collectibleItemsPool->GetFree();
    if (!item) {
        Engine::Log::Info("All collectibles of the match are in use");
        return;
    }
    item->Activate(_c->visual->Head()->Position(), drop, *_c, killer);
    if (!item->IsActive())
        Engine::Log::Error("Battle collectible item activation failed for {0} item id: {1}", _c->PlayerId(),
                           drop.Value());
}

} // namespace CharacterLogic
} // namespace Game
