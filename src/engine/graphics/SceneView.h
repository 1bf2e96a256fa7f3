#pragma once

#include "engine/graphics/Picture.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace Engine {

// Shows its scene object as a simple body. Its own size and place come on top of the object's.
class ShapeRenderer : public Component {
    REFLECTED(ShapeRenderer)

public:
    Shape shape = Shape::Box;
    Color color = Color::White();
    Vector3 center;
    Vector3 size = {1, 1, 1};
};

// Looks at the scene along its forward axis.
class Camera : public Component {
    REFLECTED(Camera)

public:
    // Puts what it sees into the picture.
    void Draw(Picture& picture, float aspect) const;

    float fieldOfView = 60; // degrees from top to bottom
    bool orthographic = false;
    float orthographicSize = 5; // half of what it then sees from top to bottom
    float nearPlane = 0.1f;
    float farPlane = 300;
    Color background{0.55f, 0.68f, 0.80f, 1};
};

} // namespace Engine
