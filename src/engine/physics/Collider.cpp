/*
 * Connects colliders in the scene with the physics world. Awake obtains an id, and from OnEnable
 * to OnDisable each change of form or transform is reported through Refresh. MakeState then
 * describes the collider as it stands, with the derived classes supplying shape and rotation.
 * Questions about the placed shape go to the physics space by that id.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/physics/Rigidbody.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>
#include <cmath>

namespace Engine {

REFLECT(PhysicMaterial, NoBase, FIELD(friction), FIELD(bounciness))
REFLECT(Collider, Component, FIELD(isTrigger), FIELD(noticesExtras), FIELD(material), FIELD(center),
        FIELD(excludeLayers))
REFLECT(BoxCollider, Collider, FIELD(size))
REFLECT(SphereCollider, Collider, FIELD(radius))
REFLECT(CapsuleCollider, Collider, FIELD(radius), FIELD(height), FIELD(direction))
REFLECT(CharacterController, CapsuleCollider)
REFLECT(MeshCollider, Collider, FIELD(vertices), FIELD(indices))

namespace {

Vector3 Absolute(const Vector3& v) {
    return {std::abs(v.x), std::abs(v.y), std::abs(v.z)};
}

} // namespace

void Collider::Awake() {
    _id = PhysicsWorld::Current().Create(*this);
}

// Changes made while disabled were not reported, so everything is brought up to date here.
void Collider::OnEnable() {
    GetTransform().AddWatcher(*this);
    Changed();
}

void Collider::OnDisable() {
    GetTransform().RemoveWatcher(*this);
    PhysicsWorld::Current().Withdraw(*this);
}

void Collider::OnDestroy() {
    PhysicsWorld::Current().Destroy(*this);
}

// One that is already listed needs no second report, so several setters in a row cost one refresh.
void Collider::Changed() {
    if (!_isListed && IsActiveAndEnabled())
        PhysicsWorld::Current().Refresh(*this);
}

// Needn't ask whether the collider is enabled, as it watches the transform only between OnEnable
// and OnDisable.
void Collider::OnTransformChanged() {
    // What the simulation moves takes its colliders along.
    if (!_isListed && !PhysicsWorld::Current().IsWriting())
        PhysicsWorld::Current().Refresh(*this);
}

void Collider::SetTrigger(bool value) {
    isTrigger = value;
    Changed();
}

void Collider::SetMaterial(const PhysicMaterial& value) {
    material = value;
    Changed();
}

void Collider::SetCenter(const Vector3& value) {
    center = value;
    Changed();
}

// Begins at the collider's own object and passes over disabled bodies, so an enabled one further
// up can take their place.
Rigidbody* Collider::FindRigidbody() const {
    for (const Transform* t = &GetTransform(); t; t = t->GetParent())
        if (auto* found = t->GetComponent<Rigidbody>(); found && found->IsActiveAndEnabled())
            return found;
    return nullptr;
}

Rigidbody* Collider::GetRigidbody() const {
    // While an update is pending the remembered body may be out of date, so it is searched for
    // again.
    return _isListed ? FindRigidbody() : _rigidbody.Get();
}

Vector3 Collider::ClosestPoint(const Vector3& point) const {
    const PhysicsSpace& space = PhysicsWorld::Current().Space();
    // Without a placed shape the point comes back unchanged, just as if it lay inside.
    return _id && space.IsPlaced(*_id) ? space.ClosestPoint(*_id, point) : point;
}

Bounds Collider::GetBounds() const {
    const PhysicsSpace& space = PhysicsWorld::Current().Space();
    const Vector3& position = WorldPosition();
    // Without a placed shape this is an empty box at the object's position.
    return _id && space.IsPlaced(*_id) ? space.BoundsOf(*_id) : Bounds{position, position};
}

// The body must sit on this object or on a parent of it, or the loop would run past the root.
// Without a body the pose comes out in the world.
ColliderState Collider::MakeState(Rigidbody* rigidbody) const {
    const Transform* const top = rigidbody ? &rigidbody->GetTransform() : nullptr;
    Pose pose = {center, ShapeRotation()};
    // Step by step, so that a body's movement alone never changes a single digit of the result.
    for (const Transform* t = &GetTransform(); t != top; t = t->GetParent())
        pose = Pose{t->LocalPosition(), t->LocalRotation()} *
               Pose{Vector3::Scale(t->LocalScale(), pose.position), pose.rotation};
    // The loop stops below the body, whose own scale is still to be applied. A centre of (0, 1, 0)
    // on a child at (1, 0, 0) with scale 2 gives (1, 2, 0), and a body scaled by 3 makes it (3, 6,
    // 0).
    if (top)
        pose.position = Vector3::Scale(top->LossyScale(), pose.position);
    return {.shape = MakeShape(GetTransform().LossyScale()),
            .pose = pose,
            .body = rigidbody,
            .layer = std::clamp(GetSceneObject().GetLayer(), 0, PhysicsSpace::LayerCount - 1),
            .excludedLayers = excludeLayers,
            .isTrigger = isTrigger,
            .noticesExtras = noticesExtras,
            .friction = material.friction,
            .bounciness = material.bounciness};
}

void BoxCollider::SetSize(const Vector3& value) {
    size = value;
    Changed();
}

CollisionShape BoxCollider::MakeShape(const Vector3& scale) const {
    // A mirroring scale must not make the size negative: size 1 at scale -2 gives a half size of
    // 1.
    return CollisionShape::Box(Absolute(Vector3::Scale(size, scale)) * 0.5f);
}

void SphereCollider::SetRadius(float value) {
    radius = value;
    Changed();
}

// A sphere can't be stretched, so the largest scale counts: radius 0.5 at (1, 3, 2) becomes 1.5.
CollisionShape SphereCollider::MakeShape(const Vector3& scale) const {
    const Vector3 by = Absolute(scale);
    return CollisionShape::Sphere(radius * std::max({by.x, by.y, by.z}));
}

void CapsuleCollider::SetRadius(float value) {
    radius = value;
    Changed();
}

void CapsuleCollider::SetHeight(float value) {
    height = value;
    Changed();
}

CollisionShape CapsuleCollider::MakeShape(const Vector3& scale) const {
    const Vector3 by = Absolute(scale);
    const float along = direction == Axis::X ? by.x : direction == Axis::Y ? by.y : by.z;
    const float across = direction == Axis::X   ? std::max(by.y, by.z)
                         : direction == Axis::Y ? std::max(by.x, by.z)
                                                : std::max(by.x, by.y);
    // The round ends are part of the height. Radius 0.5 and height 2 at scale (1, 2, 1) along y
    // give a half length of 2 - 0.5 = 1.5. If the ends alone are taller than the height, it is 0
    // and a sphere remains.
    return CollisionShape::Capsule(radius * across, std::max(0.0f, height * along / 2 - radius * across));
}

// Capsules lie along y, so the other axes need a quarter turn, about z for x and about x for z.
// Both ends are alike, so its sense doesn't matter.
Quaternion CapsuleCollider::ShapeRotation() const {
    constexpr float quarter = std::numbers::sqrt2_v<float> / 2;
    switch (direction) {
    case Axis::X:
        return {0, 0, quarter, quarter};
    case Axis::Z:
        return {quarter, 0, 0, quarter};
    case Axis::Y:
        break;
    }
    return {};
}

void MeshCollider::SetMesh(std::vector<Vector3> newVertices, std::vector<std::uint32_t> newIndices) {
    vertices = std::move(newVertices);
    indices = std::move(newIndices);
    // MakeShape notices only a new scale by itself, so the old mesh has to be dropped before the
    // change is reported.
    _mesh = nullptr;
    Changed();
}

CollisionShape MeshCollider::MakeShape(const Vector3& scale) const {
    // Building a mesh is costly, so it is kept until the scale or the triangles change. A new one
    // is made rather than the old one altered, as shapes handed out earlier may still share it.
    if (!_mesh || _meshScale != scale) {
        std::vector<Vector3> scaled;
        for (const Vector3& vertex : vertices)
            scaled.push_back(Vector3::Scale(vertex, scale));
        _mesh = std::make_shared<CollisionMesh>(scaled, indices);
        _meshScale = scale;
    }
    return CollisionShape::Mesh(_mesh);
}

} // namespace Engine
