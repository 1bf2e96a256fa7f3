/*
 * Builds the Bullet counterpart of a collision shape inside the object's own storage. The
 * constructor picks the type by kind, Make constructs it in place, and the destructor ends it by
 * hand. Meshes are not copied: MeshShape answers Bullet's questions from the mesh's own tree and
 * triangles, so the mesh must outlive it.
 */
#include "engine/physics/BulletShape.h"

#include <btBulletCollisionCommon.h>

#include <new>
#include <utility>

namespace Engine {

namespace {

btVector3 ToBullet(const Vector3& v) {
    return {v.x, v.y, v.z};
}

// Lets Bullet read a collision mesh through the mesh's own tree.
class MeshShape final : public btConcaveShape {
public:
    explicit MeshShape(const CollisionMesh& mesh) : _mesh(mesh) { m_shapeType = CUSTOM_CONCAVE_SHAPE_TYPE; }

    void processAllTriangles(btTriangleCallback* callback, const btVector3& min, const btVector3& max) const override {
        _mesh.Tree().Query({{min.x(), min.y(), min.z()}, {max.x(), max.y(), max.z()}}, [&](uint32_t index) {
            const CollisionMesh::Triangle& triangle = _mesh.Triangles()[index];
            // The corners live only as long as the call to the callback.
            btVector3 corners[3] = {ToBullet(triangle[0]), ToBullet(triangle[1]), ToBullet(triangle[2])};
            callback->processTriangle(corners, 0, static_cast<int>(index));
        });
    }
    // Gives the box around the turned local box, not around the turned triangles, so it may be
    // larger than needed.
    void getAabb(const btTransform& at, btVector3& min, btVector3& max) const override {
        const Bounds& bounds = _mesh.GetBounds();
        btTransformAabb(ToBullet(bounds.min), ToBullet(bounds.max), 0, at, min, max);
    }
    // Scale is ignored, as MeshCollider has already worked it into the vertices.
    void setLocalScaling(const btVector3&) override {}
    const btVector3& getLocalScaling() const override { return _scaling; }
    void calculateLocalInertia(btScalar, btVector3& inertia) const override { inertia.setZero(); }
    const char* getName() const override { return "Mesh"; }

private:
    const CollisionMesh& _mesh;
    btVector3 _scaling = btVector3(1, 1, 1);
};

} // namespace

template <typename T, typename... Args>
void BulletShape::Make(Args&&... args) {
    // A type too large for the storage fails to compile instead of writing over what follows.
    static_assert(sizeof(T) <= sizeof(_storage) && alignof(T) <= 16);
    _shape = ::new (static_cast<void*>(_storage)) T(std::forward<Args>(args)...);
}

BulletShape::BulletShape(const CollisionShape& shape) {
    switch (shape.kind) {
    case CollisionShape::Kind::Box:
        Make<btBoxShape>(ToBullet(shape.halfSize));
        break;
    case CollisionShape::Kind::Sphere:
        Make<btSphereShape>(shape.radius);
        break;
    case CollisionShape::Kind::Capsule:
        // Bullet wants the distance between the centres of the round ends: radius 0.5 and half
        // length 0.5 give a height of 1 here and 2 from end to end.
        Make<btCapsuleShape>(shape.radius, 2 * shape.halfLength);
        break;
    case CollisionShape::Kind::Mesh:
        Make<MeshShape>(*shape.mesh);
        break;
    }
}

BulletShape::~BulletShape() {
    // Nothing was allocated, so the destructor is called without delete.
    _shape->~btCollisionShape();
}

} // namespace Engine
