#pragma once

#include "engine/base/Recycled.h"
#include "engine/physics/CollisionShape.h"

#include <memory>
#include <span>

class btCollisionAlgorithm;
class btRigidBody;

namespace Engine {

class Body;
struct BodyJoint;

struct ContactPoint {
    Vector3 point;
    Vector3 normal;       // away from the other collider
    float separation = 0; // negative when they overlap
    float impulse = 0;    // newton seconds along the normal in the last step
};

// Keeps colliders apart: remembers where each pair touches and changes the velocities of their bodies so that they
// don't run into each other.
class ContactSolver {
public:
    // What was found out about a pair so far; null for a new one.
    using Memory = btCollisionAlgorithm*;

    struct Side {
        Body* body; // null for what never moves
        const CollisionShape& shape;
        const Frame& frame;
        float friction;
        float bounciness;
    };

    ContactSolver();
    ~ContactSolver();

    void Add(Body& body);
    void Remove(Body& body);

    void Collide(Memory& memory, const Side& a, const Side& b);
    void Forget(Memory& memory);

    // Takes the joint into account the next time.
    void Hold(BodyJoint& joint);
    void Forget(BodyJoint& joint);

    // For the pairs that collided and the joints that hold since the last time.
    void Solve(float seconds);

    // Adds the points as the first side sees them, whose body is given.
    void AppendContacts(Memory memory, const Body* first, BriefList<ContactPoint>& points) const;

private:
    struct Bullet;

    btRigidBody& Load(Body& body);

    std::unique_ptr<Bullet> _bullet;
};

} // namespace Engine
