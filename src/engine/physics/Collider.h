#pragma once

#include "engine/object/Ref.h"
#include "engine/physics/PhysicsSpace.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

#include <memory>
#include <optional>
#include <vector>

namespace Engine {

class Rigidbody;

// How a surface feels. Between two surfaces the geometric mean of the frictions counts, so that one without friction
// slides on anything, and the average of the bounciness.
struct PhysicMaterial {
    REFLECTED_RECORD(PhysicMaterial)

    float friction = 0.6f;
    float bounciness = 0; // 1 gives back the whole speed

    bool operator==(const PhysicMaterial&) const = default;
};

// A form in the world that stops others and is found by rays, or a trigger that only notices who enters. It belongs to
// the rigid body on its own object or the nearest parent, and moves with it. Two colliders meet only if at least one of
// them belongs to a body.
class Collider : public Component, private TransformWatcher {
    REFLECTED(Collider)

public:
    bool IsTrigger() const { return isTrigger; }
    void SetTrigger(bool value);
    const PhysicMaterial& GetMaterial() const { return material; }
    void SetMaterial(const PhysicMaterial& value);
    const Vector3& Center() const { return center; }
    void SetCenter(const Vector3& value);

    Rigidbody* GetRigidbody() const;
    // The point itself when it lies inside.
    Vector3 ClosestPoint(const Vector3& point) const;
    Bounds GetBounds() const;

    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

protected:
    // In the world's size; the pose is given within the scene object, before its scale.
    virtual CollisionShape MakeShape(const Vector3& scale) const = 0;
    virtual Quaternion ShapeRotation() const { return {}; }
    // To be called after every change of the form.
    void Changed();

    bool isTrigger = false;
    bool noticesExtras = false; // as a trigger; see Body::SetExtra
    PhysicMaterial material;
    Vector3 center;
    std::uint32_t excludeLayers = 0; // one bit for each layer: it passes through what is there

private:
    friend class PhysicsWorld;
    friend class Rigidbody;

    void OnTransformChanged() override;
    Rigidbody* FindRigidbody() const;
    ColliderState MakeState(Rigidbody* rigidbody) const;

    std::optional<ColliderId> _id;
    Ref<Rigidbody> _rigidbody; // the one it moved with last
    bool _isListed = false;    // among those to be brought up to date
};

class BoxCollider : public Collider {
    REFLECTED(BoxCollider)

public:
    const Vector3& Size() const { return size; }
    void SetSize(const Vector3& value);

protected:
    CollisionShape MakeShape(const Vector3& scale) const override;

    Vector3 size = {1, 1, 1};
};

class SphereCollider : public Collider {
    REFLECTED(SphereCollider)

public:
    float Radius() const { return radius; }
    void SetRadius(float value);

protected:
    CollisionShape MakeShape(const Vector3& scale) const override;

    float radius = 0.5f;
};

class CapsuleCollider : public Collider {
    REFLECTED(CapsuleCollider)

public:
    enum class Axis : std::uint8_t { X, Y, Z };

    float Radius() const { return radius; }
    void SetRadius(float value);
    // From end to end, the round ends included.
    float Height() const { return height; }
    void SetHeight(float value);

protected:
    CollisionShape MakeShape(const Vector3& scale) const override;
    Quaternion ShapeRotation() const override;

    float radius = 0.5f;
    float height = 2;
    Axis direction = Axis::Y;
};

// The upright capsule of a character that code moves step by step.
class CharacterController : public CapsuleCollider {
    REFLECTED(CharacterController)
};

// Triangles, solid from the side on which their corners run clockwise. They stop everything but each other.
class MeshCollider : public Collider {
    REFLECTED(MeshCollider)

public:
    void SetMesh(std::vector<Vector3> newVertices, std::vector<std::uint32_t> newIndices);

protected:
    CollisionShape MakeShape(const Vector3& scale) const override;

    std::vector<Vector3> vertices;
    std::vector<std::uint32_t> indices;

private:
    mutable std::shared_ptr<const CollisionMesh> _mesh;
    mutable Vector3 _meshScale;
};

} // namespace Engine
