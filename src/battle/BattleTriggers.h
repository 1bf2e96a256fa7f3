#pragma once

#include "battle_net/sync/TriggerComponent.h"
#include "weapons/damage/ImpactDealer.h"

namespace Game {

struct KillEvent {
    int killstreak = 0;
    Engine::Ref<Character> victim; // none when it is unknown here, or gone
    int victimId = 0;              // its object id
    ImpactDealer damageDealer;
};

// Tells everybody of a kill.
class TriggerKillComponent : public Vexnet::TriggerComponent<TriggerKillComponent, KillEvent> {
    REFLECTED(TriggerKillComponent)

public:
    static int Number();
    void Fill(KillEvent& event);
    void Fields(Vexnet::Wire& wire, KillEvent& event);

    // Of the next event.
    Engine::Ref<Character> victim;
    ImpactDealer damageDealer;
};

} // namespace Game
