#pragma once

#include "engine/physics/CollisionShape.h"

#include <cstddef>

class btCollisionShape;

namespace Engine {

// A collision shape in Bullet's form. It lives where it is declared and costs no memory, so it is made anew wherever
// Bullet asks for one.
class BulletShape {
public:
    explicit BulletShape(const CollisionShape& shape);
    ~BulletShape();
    BulletShape(const BulletShape&) = delete;
    BulletShape& operator=(const BulletShape&) = delete;

    const btCollisionShape& Get() const { return *_shape; }

private:
    template <typename T, typename... Args>
    void Make(Args&&... args);

    alignas(16) std::byte _storage[192];
    btCollisionShape* _shape;
};

} // namespace Engine
