#pragma once

#include "core/frame/FastBehaviour.h"
#include "engine/math/Vector.h"
#include "engine/object/Ref.h"

#include <optional>
#include <vector>

namespace Engine {
class Rigidbody;
}

namespace Game {

class Character;
struct Room;

// Keeps a body from being pressed into what is solid, or out of the level: between a lift and the ground, or a car and
// a wall, it slides aside to where there is room, and so does whom a car pushes along. Without room it is hurt, and so
// is whom an enemy presses.
class ElbowRoom : public Utils::FastBehaviour {
    REFLECTED(ElbowRoom)

public:
    void Awake() override;
    void OnDisable() override;
    void OnFixedUpdateEvent() override;
    void OnCollisionEnterEvent(const Engine::Collision& collision) override { Note(collision); }
    void OnCollisionStayEvent(const Engine::Collision& collision) override { Note(collision); }
    // To where it last stood, when it was pushed into something. Who falls there would lie in a wall, and get up
    // behind.
    void StepBack();

private:
    struct Touch {
        bool IsDeep() const { return depth > 0.05f; }

        Engine::Vector3 normal; // away from the other
        float depth;
        Engine::Ref<Engine::Rigidbody> other; // null for what never moves
    };

    void Note(const Engine::Collision& collision);
    // What presses it against something else; null when nothing does.
    Engine::Rigidbody* FindPresser() const;
    bool CanPress(const Engine::Rigidbody& other) const;
    bool IsTipped() const;
    void WatchHanging();
    void WatchPushing();
    void Yield(Engine::Rigidbody& presser);
    void Suffer(Engine::Rigidbody& presser) const;
    void SetUpright(const Engine::Vector3& place);
    void Slide();
    void StopSliding();
    Room NeededRoom() const;

    float _radius = 0.36f; // metres
    float _height = 1.8f;
    float _length = 0; // of what lies

    Engine::Rigidbody* _body = nullptr;
    Character* _character = nullptr;
    float _hangingTime = 0;      // seconds for which he has neither stood nor moved
    float _pushedTime = 0;       // seconds for which a car has taken him along
    std::vector<Touch> _touches; // of the last step
    Engine::Vector3 _footing;    // where it stood when nothing pressed it
    std::optional<Engine::Vector3> _goal;
};

} // namespace Game
