#pragma once

#include "engine/object/Ref.h"
#include "engine/physics/Pose.h"

#include <vector>

namespace Engine {

class Transform;

// Bodies move in fixed steps, and most pictures fall between two of them. While a picture is made, bodies stand between
// their last two places, as far as the time since the last step says. The simulation and its answers know nothing of
// it.
class SeenMovement {
public:
    static SeenMovement& Current();

    // For whoever has to know where things are seen while the frame still runs, as the battle's camera and signs do.
    class Scope {
    public:
        Scope() : _hasShown(Current().Show()) {}
        ~Scope() {
            if (_hasShown)
                Current().PutBack();
        }
        Scope(const Scope&) = delete;
        Scope& operator=(const Scope&) = delete;

    private:
        bool _hasShown;
    };

    // The world does it for each picture. False when they are shown already, or never.
    bool Show();
    void PutBack();
    void BeginFrame();

    // What code keeps at something that moves is seen there, too. To be told in each frame in which it is placed.
    void Carry(Transform& thing, const Transform& carrier);

    bool isOn = false; // where frames follow the player's time; all others pay nothing

private:
    friend class PhysicsWorld;

    struct Move {
        Ref<Transform> body;
        Pose before, after; // within its parent
    };
    struct Carried {
        Ref<Transform> thing;
        Ref<const Transform> carrier;
        Pose place; // as the carrier has it
    };
    struct Shown {
        Ref<Transform> transform;
        Pose own, seen; // within its parent
    };

    void BeginStep();
    // Where it was before the step. Who is moved with another body may be told twice.
    void Remember(Transform& body, bool isAgain);
    void EndStep();
    template <class Change>
    void Place(Transform& transform, Change change);

    std::vector<Move> _moves; // of the last step
    std::vector<Carried> _carried;
    std::vector<Shown> _shown;
    bool _isInStep = false;
    bool _isShown = false;
    bool _isPlacing = false;
};

} // namespace Engine
