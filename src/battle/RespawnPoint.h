#pragma once

#include "content/battle/TeamId.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace Game {

// Marks in a level the room that a character takes. In play nothing but the place is left of it.
class CharacterCapsuleVisualizer : public Engine::Component {
    REFLECTED(CharacterCapsuleVisualizer)

public:
    void Awake() override;

private:
    bool _destroyOnPlay = true;
};

// A place where characters of a team come back.
class RespawnPoint : public CharacterCapsuleVisualizer {
    REFLECTED(RespawnPoint)

private:
    TeamId _teamId = TeamId::GANG;
};

// How tools that edit levels draw the places below it.
class SpawnPointsRoot : public Engine::Component {
    REFLECTED(SpawnPointsRoot)

public:
    bool dontShow = false;
    Engine::Color color;
    Engine::Vector3 boxSize;
    Engine::Vector3 centerOffset;
    Engine::Color directionColor;
    Engine::Vector3 forwardDirection;
};

} // namespace Game
