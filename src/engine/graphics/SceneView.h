#pragma once

#include "engine/graphics/Material.h"
#include "engine/graphics/Picture.h"
#include "engine/math/Color.h"
#include "engine/scene/Scene.h"

namespace Engine {

class RenderTexture;

// Shows its scene object as a simple body. Its own size and place come on top of the object's. What its material says
// comes on top of its colour: "_Color" tints it, "_MainTex" colours it at a point, "_MainTex_ST" being how often that
// is repeated and how far it is moved, "_Surface" covers it every "_SurfaceSize" metres or once a face, "_Glow" is
// light of its own, "_Power" and "_AlphaPower" are how solid it looks, "_Amount" metres of "_OutlineColor" surround it,
// and
// "_Sihlouette" of that colour shines through what hides it. "_DamageColor" is what damaged parts turn to.
class ShapeRenderer : public Renderer {
    REFLECTED(ShapeRenderer)

public:
    void Draw(Picture& picture) const override;

    Shape shape = Shape::Box;
    Color color = Color::White();
    // For the game's own marks. Red is how damaged it looks.
    Color paint = {0, 0, 0, 0};
    Vector3 center;
    Vector3 size = {1, 1, 1};
};

// A body of simple shapes that move with bones, and bend as far as its blend shapes say.
class SkinnedRenderer : public Renderer {
    REFLECTED(SkinnedRenderer)

public:
    // What a blend shape adds to a part at its full weight.
    struct Bend {
        REFLECTED_RECORD(Bend)

        int blendShape = 0;
        Vector3 center;
        Vector3 size;
        Vector3 rotation; // degrees
    };
    // From how far a part is seen.
    enum class Distance : std::uint8_t { Any, Near, Far };
    struct Part {
        REFLECTED_RECORD(Part)

        Transform* bone = nullptr; // the renderer's own object without one
        Distance from = Distance::Any;
        Shape shape = Shape::Box;
        Vector3 center;
        Vector3 size = {1, 1, 1};
        Quaternion rotation;
        Color color = Color::White();
        Vector2 texturePoint; // the point of the material's texture that colours it, as shares from the upper left
        // For the game's own marks. Red is how damaged the part looks.
        Color paint = {0, 0, 0, 0};
        std::vector<Bend> bends;
    };

    void Draw(Picture& picture) const override;
    int BlendShapeCount() const;
    void SetBlendShapeWeight(int blendShape, float percent);

    std::vector<Part> parts;

private:
    std::vector<float> _blendShapes; // weights, 0 to 1; those that are missing are 0
};

// Lays a spot on what is below it.
class Projector : public Renderer {
    REFLECTED(Projector)

public:
    void Draw(Picture& picture) const override;

    float size = 1;
    float farClip = 5; // metres down to which it reaches
    std::uint32_t layers = 1;
};

// A flat round area on the ground, one metre wide before the object's scale. The second colour fills it from the middle
// as far as the offset says. It reaches "_NormalOffset" metres of its material farther on every side.
class AreaRenderer : public Renderer {
    REFLECTED(AreaRenderer)

public:
    Color color = Color::White();
    Color color2 = Color::White();
    float offset = 0;
    float wholeOffset = 1; // at which nothing of the first one is left
};

// Looks at the scene along its forward axis.
class Camera : public Component {
    REFLECTED(Camera)

public:
    // The others are seen only by cameras that ask for them.
    static constexpr std::uint32_t CommonLayers = (1u << 28) - 1;

    // The last that draws by itself; those of previews draw on request only. May be null.
    static const Camera* FindEnabled();

    // Puts what it sees into the picture.
    void Draw(Picture& picture, float aspect) const;
    // Leaves the texture with what it sees now.
    void Render(RenderTexture& target) const;
    // Shares of the picture's width and height, from the lower left corner. A point behind it is mirrored.
    Vector2 WorldToViewportPoint(const Vector3& point, float aspect) const;

    float fieldOfView = 60; // degrees from top to bottom
    bool orthographic = false;
    float orthographicSize = 5; // half of what it then sees from top to bottom
    float nearPlane = 0.1f;
    float farPlane = 300;
    Color background{0.55f, 0.68f, 0.80f, 1};
    bool hasSkyBox = true;    // the scene's sky is seen instead of the background
    float shadowDistance = 0; // metres ahead up to which there are shadows; 0: as far as they are sharp
    Rect rect{0, 0, 1, 1};    // the part of the picture that it fills, around the middle; the rest is black
    std::uint32_t cullingMask = CommonLayers; // the layers that it sees
    Transform* below = nullptr;               // it sees nothing else; null for all scenes
    Picture::Opening opening;                 // for what it must not lose sight of

private:
    struct Sight;

    void AddLights(Picture& picture, const Sight& sight, float aspect) const;
    void AddBars(Picture& picture, float aspect) const;
    // From the middle to the top of the whole picture, one metre ahead.
    float HalfHeight() const;
};

} // namespace Engine
