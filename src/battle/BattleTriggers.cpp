/*
 * Turns a kill into an event and carries it over the wire. Once victim and damageDealer are set,
 * Fill copies them and adds the victim's object id and the killstreak. Fields handles writing and
 * reading in one order.
 */
#include "battle/BattleTriggers.h"

#include "battle/BattlePlayer.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/NetworkedCharacter.h"

namespace Game {

REFLECT(TriggerKillComponent, Vexnet::AbstractTriggerComponent)

void TriggerKillComponent::Fill(KillEvent& event) {
    event.victim = victim;
    event.victimId = victim->NetworkIdentity()->objectId;
    event.damageDealer = damageDealer;
    event.killstreak = 1;
    BattleManager::Player* player = BattleManager::GetPlayer(damageDealer.character.Get());
    const BattleManager::Player::Stats* life = player ? player->CurrentStats() : nullptr;
    // With two earlier kills in this life the streak is 3. A dealer who is dead or has no player
    // gets 1.
    if (life && !life->IsDead)
        event.killstreak += life->TotalKills(); // which counts this one afterwards
}

void TriggerKillComponent::Fields(Vexnet::Wire& wire, KillEvent& event) {
    if (WriteCharacter(wire, event.damageDealer.character))
        wire.Int(event.killstreak, 0, 63);
    wire.Int(event.damageDealer.damageType, 0, 70);
    wire.Int(event.damageDealer.extraDamageType, 0, 70);
    wire.ObjectId(event.victimId);
    // The reference does not travel, only the id, so the reader looks the victim up in its own
    // world.
    if (wire.IsReading())
        event.victim = Vexnet::NetworkEnviroment::World().GetObject<Character>(event.victimId);
}

} // namespace Game
