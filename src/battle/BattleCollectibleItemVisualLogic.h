#pragma once

#include "battle_net/GameTime.h"
#include "config/ids/Ids.h"
#include "content/battle/TeamId.h"
#include "engine/scene/Component.h"

namespace Game {

class Character;

// The look of a kind of collectible, as far as it has one.
class BattleCollectibleItemVisualLogic : public Engine::Component {
    REFLECTED(BattleCollectibleItemVisualLogic)

public:
    // Without an initiator his team is NONE.
    virtual void ActivateVisuals(Data::BattleCollectibleItemId, TeamId localTeam, TeamId ownerTeam,
                                 TeamId initiatorTeam, GameTime deactivationTime) {}
    virtual void DeactivateVisuals() {}
    virtual void VisualizeCollect(Data::BattleCollectibleItemId, TeamId localTeam, Character* owner,
                                  Character* initiator, Character* collector) {}
};

} // namespace Game
