/*
 * Runs Bullet's contact search and impulse solver on the engine's bodies without a Bullet world.
 * In a step, Collide and Hold come first: they load the bodies they meet into Bullet twins and
 * gather contact manifolds and joints in lists that all calls share. Solve works through these
 * lists, writes velocities and poses back to the bodies and empties the lists for the next step.
 * AppendContacts borrows the manifold list and empties it too, so it belongs after Solve and not
 * between Collide and Solve.
 */
#include "engine/physics/ContactSolver.h"

#include "engine/physics/Body.h"
#include "engine/physics/BodyJoint.h"

#include <btBulletDynamicsCommon.h>

#include <algorithm>
#include <cmath>
#include <variant>

namespace Engine {

namespace {

btVector3 ToBullet(const Vector3& v) {
    return {v.x, v.y, v.z};
}
btQuaternion ToBullet(const Quaternion& q) {
    return {q.x, q.y, q.z, q.w};
}
Vector3 FromBullet(const btVector3& v) {
    return {v.x(), v.y(), v.z()};
}

// The axes of a frame are the columns of the matrix, while btMatrix3x3 takes its numbers row by
// row.
btTransform ToBullet(const Frame& frame) {
    return btTransform(
        btMatrix3x3(frame.x.x, frame.y.x, frame.z.x, frame.x.y, frame.y.y, frame.z.y, frame.x.z, frame.y.z, frame.z.z),
        ToBullet(frame.position));
}

// Bits 0 to 2 stand for x, y and z, and a factor of 0 stops motion along that axis: frozen = 2
// gives (1, 0, 1). For turns, Load shifts bits 3 to 5 down to here.
btVector3 FreeAxes(int frozen) {
    return {frozen & 1 ? 0.0f : 1.0f, frozen & 2 ? 0.0f : 1.0f, frozen & 4 ? 0.0f : 1.0f};
}

btDefaultCollisionConstructionInfo SmallPools() {
    btDefaultCollisionConstructionInfo info;
    info.m_defaultMaxPersistentManifoldPoolSize = 512;
    info.m_defaultMaxCollisionAlgorithmPoolSize = 512;
    return info;
}

// Lets Bullet read a collision mesh through the mesh's own tree.
class MeshShape final : public btConcaveShape {
public:
    // The type has to be one of Bullet's concave ones, so that the dispatcher picks an algorithm
    // that asks processAllTriangles for what is near.
    explicit MeshShape(const CollisionMesh& mesh) : _mesh(mesh) { m_shapeType = FAST_CONCAVE_MESH_PROXYTYPE; }

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const override {
        const Bounds near = {{min.x(), min.y(), min.z()}, {max.x(), max.y(), max.z()}};
        _mesh.Tree().Query(near, BoundsTree::AnyKind, [&](uint32_t index) {
            const CollisionMesh::Triangle& triangle = _mesh.Triangles()[index];
            // Bullet wants corners it may write to, hence the copies.
            btVector3 corners[3] = {ToBullet(triangle[0]), ToBullet(triangle[1]), ToBullet(triangle[2])};
            callback->processTriangle(corners, 0, static_cast<int>(index));
        });
    }
    void getAabb(const btTransform& at, btVector3& min, btVector3& max) const override {
        const Bounds& bounds = _mesh.GetBounds();
        btTransformAabb(ToBullet(bounds.min), ToBullet(bounds.max), 0, at, min, max);
    }
    void setLocalScaling(const btVector3&) override {}
    const btVector3& getLocalScaling() const override { return _scaling; }
    // Load sets the inertia from the body itself, so none is worked out from the shape.
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
    const char* getName() const override { return "Mesh"; }

private:
    const CollisionMesh& _mesh;
    btVector3 _scaling = btVector3(1, 1, 1);
};

// A collision shape in Bullet's form. It costs no memory, so it is made anew wherever Bullet asks for one.
class BulletShape {
public:
    explicit BulletShape(const CollisionShape& shape) {
        switch (shape.kind) {
        case CollisionShape::Kind::Box:
            _shape = &_storage.emplace<btBoxShape>(ToBullet(shape.halfSize));
            break;
        case CollisionShape::Kind::Sphere:
            _shape = &_storage.emplace<btSphereShape>(shape.radius);
            break;
        case CollisionShape::Kind::Capsule:
            // Bullet takes the whole length between the centres of the round ends: a half length
            // of 0.5 becomes 1.
            _shape = &_storage.emplace<btCapsuleShape>(shape.radius, 2 * shape.halfLength);
            break;
        case CollisionShape::Kind::Mesh:
            _shape = &_storage.emplace<MeshShape>(*shape.mesh);
            break;
        }
    }
    // _shape points into _storage, so a copy would point into the shape it was copied from.
    BulletShape(const BulletShape&) = delete;

    const btCollisionShape* Get() const { return _shape; }

private:
    std::variant<std::monostate, btBoxShape, btSphereShape, btCapsuleShape, MeshShape> _storage;
    const btCollisionShape* _shape = nullptr;
};

} // namespace

struct ContactSolver::Bullet {
    // A body taken into the current step, its twin, and where the twin stood before solving. Solve
    // compares against start to see whether the solver pushed the body.
    struct Loaded {
        Body* body;
        btRigidBody* bullet;
        btTransform start;
    };

    Bullet() : configuration(SmallPools()), dispatcher(&configuration) {
        dispatcher.setDispatcherFlags(0); // one distance at which contacts end, whatever the size of the shapes
        ground.setWorldTransform(btTransform::getIdentity());
        // Contacts that close in more slowly than this don't bounce, which lets things come to
        // rest.
        info.m_restitutionVelocityThreshold = 1;
    }

    btDefaultCollisionConfiguration configuration;
    btCollisionDispatcher dispatcher;
    btSequentialImpulseConstraintSolver solver;
    btContactSolverInfo info;
    btDispatcherInfo dispatchInfo;

    // Stands in for all sides that have no body. Its mass of 0 keeps it from being moved.
    btRigidBody ground{btRigidBody::btRigidBodyConstructionInfo(0, nullptr, nullptr)};
    std::vector<std::unique_ptr<btRigidBody>> bodies;
    // Slots in bodies that are free to be given out again.
    std::vector<int> unused;

    btAlignedObjectArray<Loaded> loaded;
    std::vector<btCollisionObject*> objects;
    btManifoldArray manifolds;
    btAlignedObjectArray<btTypedConstraint*> joints;
};

BodyJoint::BodyJoint() = default;
BodyJoint::~BodyJoint() = default;

ContactSolver::ContactSolver() : _bullet(std::make_unique<Bullet>()) {}
// Defined here because the unique_ptr needs the complete Bullet struct to delete it.
ContactSolver::~ContactSolver() = default;

// Gives the body a slot, which it keeps in _solverBody until Remove. With three bodies and no free
// slot, 3 goes onto the unused list, bodies grows to four, and 3 is taken off again at once.
void ContactSolver::Add(Body& body) {
    Bullet& bullet = *_bullet;
    if (bullet.unused.empty()) {
        bullet.unused.push_back(static_cast<int>(bullet.bodies.size()));
        bullet.bodies.emplace_back();
    }
    body._solverBody = bullet.unused.back();
    bullet.unused.pop_back();
    auto made = std::make_unique<btRigidBody>(btRigidBody::btRigidBodyConstructionInfo(0, nullptr, nullptr));
    made->setFlags(0); // no gyroscopic forces
    bullet.bodies[body._solverBody] = std::move(made);
}

// Not to be called between Collide or Hold and Solve, since loaded would keep a pointer to the
// destroyed twin. The memories of the body's pairs and its joints refer to the twin as well and
// have to be forgotten.
void ContactSolver::Remove(Body& body) {
    _bullet->bodies[body._solverBody].reset();
    _bullet->unused.push_back(body._solverBody);
    body._solverBody = -1;
}

// Copies the body into its twin the first time it is met in a step; the user index marks that this
// is done until Solve resets it. Velocities changed on the body after that don't reach the solver,
// and Solve writes over them.
btRigidBody& ContactSolver::Load(Body& body) {
    constexpr int IsLoaded = 1;
    btRigidBody& bullet = *_bullet->bodies[body._solverBody];
    if (bullet.getUserIndex() == IsLoaded)
        return bullet;
    bullet.setUserIndex(IsLoaded);
    if (body.IsHeld()) {
        bullet.setMassProps(0, btVector3(0, 0, 0));
        // Has to follow setMassProps, which marks a body of mass 0 as static. As a kinematic one
        // it still can't be pushed, but its velocity counts for those it touches.
        bullet.setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
    } else {
        bullet.setCollisionFlags(0);
        // _inertia is kept per unit of mass.
        bullet.setMassProps(body.mass, ToBullet(body._inertia * body.mass));
        bullet.setLinearFactor(FreeAxes(body.frozen));
        bullet.setAngularFactor(FreeAxes(body.frozen >> 3));
    }
    // Bullet puts the origin of a body at its centre of mass and knows inertia only along the
    // body's own axes, so the twin is turned by _axes and placed at the centre.
    bullet.setWorldTransform(
        btTransform(ToBullet(body._pose.rotation * body._axes), ToBullet(body.WorldCenterOfMass())));
    // Turns the inertia into world space, so both it and the transform must be set by now.
    bullet.updateInertiaTensor();
    bullet.setLinearVelocity(ToBullet(body.velocity));
    bullet.setAngularVelocity(ToBullet(body.angularVelocity));
    _bullet->loaded.push_back({&body, &bullet, bullet.getWorldTransform()});
    return bullet;
}

namespace {

// Of a long wall only what is near the other one. Bullet counts distances along the whole of it, and then takes its
// far side for the nearer one.
struct NearPart {
    // Copies the side and, for a box with a half side of 10 or more, cuts the copy down to what
    // lies within reach of the other's bounds. With a half side of 50, the other side at 49 and a
    // reach of 4, the part runs from 45 to 50: middle 47.5, half side 2.5.
    NearPart(const ContactSolver::Side& side, const ContactSolver::Side& other) : shape(side.shape), frame(side.frame) {
        constexpr float isLong = 10, margin = 3; // metres
        if (shape.kind != CollisionShape::Kind::Box ||
            std::max({shape.halfSize.x, shape.halfSize.y, shape.halfSize.z}) < isLong)
            return;
        const Bounds bounds = other.shape.BoundsAt(other.frame);
        const float reach = Vector3::Distance(bounds.min, bounds.max) / 2 + margin;
        const Vector3 near = frame.ToLocal((bounds.min + bounds.max) * 0.5f);
        Vector3 middle;
        for (float Vector3::* axis : {&Vector3::x, &Vector3::y, &Vector3::z}) {
            // Clamping keeps from at or below to, even when the other side is far beyond the end
            // of the box.
            const float half = shape.halfSize.*axis, nearest = std::clamp(near.*axis, -half, half);
            const float from = std::max(-half, nearest - reach), to = std::min(half, nearest + reach);
            middle.*axis = (from + to) / 2;
            shape.halfSize.*axis = (to - from) / 2;
        }
        // The middle is in the box's own space, so it goes through the old frame before the
        // position is replaced.
        frame.position = frame.ToWorld(middle);
    }

    CollisionShape shape;
    Frame frame;
};

} // namespace

// Updates the touch points of a pair and queues them for Solve. The memory belongs to this order
// of sides and these kinds of shapes; if either changes, it has to be forgotten first.
void ContactSolver::Collide(Memory& memory, const Side& a, const Side& b) {
    Bullet& bullet = *_bullet;
    const NearPart partA(a, b), partB(b, a);
    const BulletShape shapeA(partA.shape), shapeB(partB.shape);
    // The wrappers below keep references to these transforms, so they need names that last until
    // the call ends. They say where the collider is, while the twin in the wrapper sits at the
    // body's centre of mass.
    const btTransform atA = ToBullet(partA.frame), atB = ToBullet(partB.frame);
    const btCollisionObjectWrapper sideA(nullptr, shapeA.Get(), a.body ? &Load(*a.body) : &bullet.ground, atA, -1, -1);
    const btCollisionObjectWrapper sideB(nullptr, shapeB.Get(), b.body ? &Load(*b.body) : &bullet.ground, atB, -1, -1);
    if (!memory)
        memory = bullet.dispatcher.findAlgorithm(&sideA, &sideB, nullptr, BT_CONTACT_POINT_ALGORITHMS);
    btManifoldResult result(&sideA, &sideB);
    memory->processCollision(&sideA, &sideB, bullet.dispatchInfo, &result);

    // The list already holds the manifolds of earlier pairs, and those from here on are this
    // pair's.
    const int before = bullet.manifolds.size();
    memory->getAllContactManifolds(bullet.manifolds);
    for (int i = before; i < bullet.manifolds.size(); ++i) {
        btPersistentManifold& manifold = *bullet.manifolds[i];
        for (int p = 0; p < manifold.getNumContacts(); ++p) {
            // Replaces what Bullet combined from the twins, which don't know the colliders'
            // values. Friction of 0.4 and 0.9 gives 0.6, and a 0 on either side gives none;
            // bounciness of 0 and 0.5 gives 0.25.
            manifold.getContactPoint(p).m_combinedFriction = std::sqrt(a.friction * b.friction);
            manifold.getContactPoint(p).m_combinedRestitution = (a.bounciness + b.bounciness) / 2;
        }
    }
}

// Not for a pair that has collided since the last Solve, as its manifolds are still in the list.
void ContactSolver::Forget(Memory& memory) {
    if (!memory)
        return;
    // The dispatcher provided the memory in which the algorithm was built, so destroying it and
    // handing back the memory are two steps.
    memory->~btCollisionAlgorithm();
    _bullet->dispatcher.freeCollisionAlgorithm(memory);
    memory = nullptr;
}

// Makes the constraint the first time and keeps it from step to step, setting its frames again
// only when they differ. It has to be called before each Solve in which the joint should hold,
// because Solve empties the list.
void ContactSolver::Hold(BodyJoint& joint) {
    btRigidBody &other = Load(*joint.other), &body = Load(*joint.body);
    // The solver counts from the centre of mass, along the principal axes.
    const auto centred = [](const Body& from, const Pose& frame) {
        const Quaternion back = from._axes.Inverse();
        return btTransform(ToBullet(back * frame.rotation), ToBullet(back * (frame.position - from._center)));
    };
    const btTransform otherFrame = centred(*joint.other, joint.otherFrame), frame = centred(*joint.body, joint.frame);
    if (!joint._constraint) {
        joint._constraint = std::make_unique<btGeneric6DofConstraint>(other, body, otherFrame, frame, true);
        // SetUp and Solve find the joint through this pointer, so the joint must stay at its
        // address while the constraint lives.
        joint._constraint->setUserConstraintPtr(&joint);
    } else if (!(joint._constraint->getFrameOffsetA() == otherFrame && joint._constraint->getFrameOffsetB() == frame)) {
        joint._constraint->setFrames(otherFrame, frame);
    }
    _bullet->joints.push_back(joint._constraint.get());
}

void ContactSolver::Forget(BodyJoint& joint) {
    joint._constraint.reset();
}

namespace {

BodyJoint& JointOf(btTypedConstraint& constraint) {
    return *static_cast<BodyJoint*>(constraint.getUserConstraintPtr());
}

// What may have changed since the last step. Bullet takes the motor's torque as it is, but an impulse to break at.
void SetUp(btTypedConstraint& held, float seconds) {
    const BodyJoint& joint = JointOf(held);
    auto& constraint = static_cast<btGeneric6DofConstraint&>(held);
    // It counts the turns the other way round.
    constraint.setAngularLowerLimit(ToBullet(joint.maxAngles * -Mathf::DegToRad));
    // Turning the sign swaps the ends: angles from -20 to 70 degrees become -70 to 20, so the
    // smallest one makes the upper limit.
    constraint.setAngularUpperLimit(ToBullet(joint.minAngles * -Mathf::DegToRad));
    // The motor turns about the x axis alone.
    btRotationalLimitMotor& motor = *constraint.getRotationalLimitMotor(0);
    motor.m_enableMotor = joint.motorTorque > 0;
    motor.m_targetVelocity = -joint.motorSpeed;
    motor.m_maxMotorForce = joint.motorTorque;
    // With a break force of 600 and a step of 0.02 seconds, the joint gives way at an impulse of
    // 12.
    constraint.setBreakingImpulseThreshold(joint.breakForce * seconds);
}

} // namespace

void ContactSolver::Solve(float seconds) {
    Bullet& bullet = *_bullet;
    // Moves the manifolds that have points to the front; the solver sees just that many, and the
    // rest are dropped at the end.
    int touching = 0;
    for (int i = 0; i < bullet.manifolds.size(); ++i)
        if (bullet.manifolds[i]->getNumContacts() > 0)
            bullet.manifolds[touching++] = bullet.manifolds[i];
    const int held = bullet.joints.size();
    for (int i = 0; i < held; ++i)
        SetUp(*bullet.joints[i], seconds);
    if (touching > 0 || held > 0) {
        bullet.objects.clear();
        bool areExtras = false; // they move apart from the others, and a limb may be a little off
        for (int i = 0; i < bullet.loaded.size(); ++i) {
            bullet.objects.push_back(bullet.loaded[i].bullet);
            areExtras |= bullet.loaded[i].body->IsExtra();
        }
        bullet.info.m_timeStep = seconds;
        // One extra among the loaded bodies lowers the number of rounds for all of them.
        bullet.info.m_numIterations = areExtras ? 5 : 10;
        bullet.solver.solveGroup(bullet.objects.data(), static_cast<int>(bullet.objects.size()),
                                 touching > 0 ? &bullet.manifolds[0] : nullptr, touching,
                                 held > 0 ? &bullet.joints[0] : nullptr, held, bullet.info, nullptr,
                                 &bullet.dispatcher);
    }
    // Bullet disables a constraint whose impulse reached the threshold.
    for (int i = 0; i < held; ++i)
        if (!bullet.joints[i]->isEnabled())
            JointOf(*bullet.joints[i]).isBroken = true;
    for (int i = 0; i < bullet.loaded.size(); ++i) {
        auto& [body, solved, start] = bullet.loaded[i];
        // Comes before the checks that skip a body, so that each one is loaded afresh in the next
        // step.
        solved->setUserIndex(-1);
        if ((touching == 0 && held == 0) || body->IsHeld())
            continue;
        // Caps the upward speed that contacts and joints can give, and must be read before the
        // velocity is replaced. With mostLift 2, a body that fell at 3 and is thrown up at 5 gets
        // 2, while one that already rose at 4 may keep 4.
        const float fastestRise = std::max(body->velocity.y, body->mostLift);
        body->velocity = FromBullet(solved->getLinearVelocity());
        body->velocity.y = std::min(body->velocity.y, fastestRise);
        body->angularVelocity = FromBullet(solved->getAngularVelocity());
        // Bodies that were deep in one another are pushed apart without gaining speed.
        const btTransform& end = solved->getWorldTransform();
        // Bodies that weren't pushed keep their exact pose and are not marked as moved.
        if (end == start)
            continue;
        // The turn made in world space can be put on the body's own rotation directly, without
        // undoing _axes.
        const btQuaternion turn = end.getRotation() * start.getRotation().inverse();
        const Vector3 center = FromBullet(end.getOrigin());
        const Quaternion rotation =
            (Quaternion{turn.x(), turn.y(), turn.z(), turn.w()} * body->_pose.rotation).Normalized();
        // The solver moved the centre of mass, so the origin of the body is found back from it
        // with the new rotation.
        body->_pose = {center - rotation * body->_center, rotation};
        body->_hasMoved = true;
    }
    // resize(0) keeps the memory for the next step, where clear() would free it.
    bullet.loaded.resize(0);
    bullet.manifolds.resize(0);
    bullet.joints.resize(0);
}

// The impulses are those of the last Solve. A pair without memory adds nothing.
void ContactSolver::AppendContacts(Memory memory, const Body* first, BriefList<ContactPoint>& points) const {
    if (!memory)
        return;
    Bullet& bullet = *_bullet;
    const btCollisionObject* firstObject =
        first ? bullet.bodies[static_cast<std::size_t>(first->_solverBody)].get() : &bullet.ground;
    memory->getAllContactManifolds(bullet.manifolds);
    for (int i = 0; i < bullet.manifolds.size(); ++i) {
        const btPersistentManifold& manifold = *bullet.manifolds[i];
        // Bullet's normal points from the second body of the manifold to the first. If the given
        // side is the second one there, it has to be turned round to point away from the other
        // collider.
        const bool isSwapped = manifold.getBody0() != firstObject;
        for (int p = 0; p < manifold.getNumContacts(); ++p) {
            const btManifoldPoint& point = manifold.getContactPoint(p);
            points.push_back({FromBullet(point.getPositionWorldOnB()),
                              FromBullet(point.m_normalWorldOnB) * (isSwapped ? -1.0f : 1.0f), point.getDistance(),
                              point.getAppliedImpulse()});
        }
    }
    bullet.manifolds.resize(0);
}

} // namespace Engine
