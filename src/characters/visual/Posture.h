#pragma once

#include "engine/math/Quaternion.h"

#include <cstdint>

namespace Engine {
class Transform;
}

namespace Game {

class AbstractWeapon;
class Character;

// How somebody holds himself in pictures: as his weapon asks, clear of walls, and at ease once nothing happens. The
// animator's layers that are only seen read it from "stance", "hero", "ease" and "still". Nothing in a match follows
// from it.
class Posture {
public:
    // Before each picture.
    void Update(const Character& character);

    // Null while his hands are empty or busy.
    AbstractWeapon* HeldWeapon() const { return _held; }
    // Puts its model where it is seen. It hangs on the holder, which the rules know, and the seat moves it there.
    void Hold(const Character& character, const Engine::Transform& holder, const Engine::Transform& seat);
    // Where he looks while he is at ease, seen from himself.
    float Ease() const { return _ease; }
    const Engine::Vector3& Gaze() const { return _gaze; }

private:
    bool IsBusy(const Character& character);
    void LookAround(const Character& character, float seconds);

    AbstractWeapon* _held = nullptr;
    double _time = 0; // of the last picture
    double _busyAt = 0;
    int _health = 0;
    float _ease = 0;   // 0 to 1
    float _raised = 0; // degrees by which the weapon makes room for a wall
    double _gazeEnd = 0;
    Engine::Vector3 _gaze = Engine::Vector3::Forward();
    Engine::Vector3 _nextGaze = Engine::Vector3::Forward();
};

} // namespace Game
