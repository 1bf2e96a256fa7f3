#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/object/Ref.h"

#include <vector>

class PhysicsBasedCharacterController;

namespace Game {

class Character;

// The area of a point: a trigger that knows the characters in it and counts those of the two teams.
class ControlPointEntrance : public Utils::FastBehaviour {
    REFLECTED(ControlPointEntrance)

public:
    // Invisible ones too, though they don't count.
    const std::vector<Engine::Ref<Character>>& Characters() const { return _characters; }
    bool IsInside(const Character* character) const;
    // Also known to those who only follow the match and aren't told who is inside.
    bool Covers(const Engine::Vector3& point) const;
    // Who lives and is visible.
    static bool Counts(const Character& character);

    void Awake() override;
    void OnTriggerEnterEvent(Engine::Collider& other) override;
    void OnTriggerExitEvent(Engine::Collider& other) override;
    void OnFixedUpdateEvent() override { Recalculate(); }

    int DefendersInside = 0;
    int AttackersInside = 0;

private:
    // One who gets into a vehicle is no longer here.
    void OnControllerDisabled(PhysicsBasedCharacterController* controller);
    void Remove(Character& character);
    void Recalculate();

    std::vector<Engine::Ref<Character>> _characters;
    float _radius = 0; // metres
};

} // namespace Game
