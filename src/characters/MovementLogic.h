#pragma once

#include "battle_net/WireRecord.h"
#include "characters/AbstractLogic.h"

namespace Game::CharacterLogic {

// How the character carries itself: the pose that shapes its weapon's settings, and how fast it turns.
class MovementLogic : public AbstractLogic {
    REFLECTED(MovementLogic)

public:
    struct SyncData : Vexnet::WireRecord<SyncData> {
        void Fields(Vexnet::Wire& wire);
        bool IsDifferent(const SyncData& other) const;

        bool isCrouching = false;
        bool isUniformTurnSpeed = false; // the animation turns at its own speed
        float turnSpeed = 0;
        // Weights of the three poses; together they are 1.
        float runPower = 0;
        float stayPower = 0;
        float crouchPower = 0;
    };

    void OnStart(int& freeNetworkId) override;
    void OnRevive() override;
    void ClientUpdate() override;

    SyncData sync;
};

} // namespace Game::CharacterLogic
