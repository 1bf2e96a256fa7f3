#pragma once

#include "engine/base/Event.h"
#include "engine/graphics/Picture.h"
#include "engine/ui/UIBehaviour.h"

namespace Engine {

class Material;

using UIVertex = Picture::Vertex;

// Triangles of an element, seen from its pivot.
struct UIMesh {
    void Clear() {
        vertices.clear();
        triangles.clear();
    }
    void AddVertex(const Vector3& position, const Color& color, Vector2 uv) {
        vertices.push_back({position, color, uv});
    }
    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c) {
        for (const std::uint32_t vertex : {a, b, c})
            triangles.push_back(vertex);
    }
    // Corners in the order lower left, upper left, upper right, lower right.
    void AddQuad(const std::array<UIVertex, 4>& corners);
    void AddQuad(const Rect& place, const Rect& uv, const Color& color);

    std::vector<UIVertex> vertices;
    std::vector<std::uint32_t> triangles;
};

// Shows a mesh where its object stands in the interface.
class CanvasRenderer : public UIBehaviour {
    REFLECTED(CanvasRenderer)

public:
    Color GetColor() const { return _color; }
    void SetColor(const Color& color) { _color = color; }
    float GetAlpha() const { return _color.a; }
    void SetAlpha(float alpha) { _color.a = alpha; }
    void Clear() { mesh.Clear(); }

    UIMesh mesh;
    const Texture* texture = nullptr;
    const Material* material = nullptr;
    bool cull = false; // not drawn
    // Everything behind the element, over the whole screen: the share of its height over which a point spreads, and how
    // much of its colours it loses.
    float blurBehind = 0, greynessBehind = 0;

private:
    Color _color = Color::White(); // on top of the vertices' own
};

// How far the elements below it are seen and can be touched.
class CanvasGroup : public Component {
    REFLECTED(CanvasGroup)

public:
    // What all groups above an object, and on it, come to.
    struct State {
        float alpha = 1;
        bool isInteractable = true;
        bool blocksRaycasts = true;
    };
    static State Above(const Transform& transform);

    float alpha = 1;
    bool interactable = true;
    bool blocksRaycasts = true;
    bool ignoreParentGroups = false;
};

// Elements below show only within its rectangle.
class RectMask2D : public UIBehaviour {
    REFLECTED(RectMask2D)
};

// Elements below show only where the graphic of this object covers them.
class Mask : public UIBehaviour {
    REFLECTED(Mask)

public:
    bool showMaskGraphic = true;
};

// What a camera shows stands in the world, too, but only in that camera's pictures: see Canvas::DrawInWorld.
enum class RenderMode : std::uint8_t { ScreenSpaceOverlay = 0, ScreenSpaceCamera = 1, WorldSpace = 2 };

// The root of an interface, or a part of one that can be switched off and sorted on its own. The outermost one covers
// the screen: one unit is one pixel times its scale factor.
class Canvas : public UIBehaviour {
    REFLECTED(Canvas)

public:
    bool IsRoot() const { return !Above(); }
    Canvas& Root() const;
    float ScaleFactor() const { return Root().scaleFactor; }
    void SetScaleFactor(float value);
    Rect PixelRect() const;
    // False below a canvas that is switched off.
    static bool IsShown(const Transform& place);
    int SortingOrder() const { return sortingOrder; }

    // Puts everything that canvases show into the picture.
    static void DrawAll(Picture& picture);
    void DrawInWorld(Picture& picture) const;
    // The layers of which that is so: all at first.
    static std::uint32_t& DrawnLayers();
    // Root canvases, and others that are drawn by their own order, from the lowest to the topmost. They are listed anew
    // by the next call.
    static const std::vector<Canvas*>& Sorted();

    void OnEnable() override;
    void OnDisable() override;
    void Update() override;

    RenderMode renderMode = RenderMode::ScreenSpaceOverlay;
    int sortingOrder = 0;
    bool overrideSorting = false; // a nested canvas that is drawn by its own order
    // Elements are drawn at whole pixels. A nested canvas does as the one above unless it overrides that.
    bool pixelPerfect = false;
    bool overridePixelPerfect = false;

private:
    struct Painter;

    Canvas* Above() const;
    bool IsPixelPerfect() const;
    void FitScreen();

    float scaleFactor = 1;
};

// Keeps a root canvas at the size for which it was laid out, whatever the screen.
class CanvasScaler : public UIBehaviour {
    REFLECTED(CanvasScaler)

public:
    enum class ScaleMode : std::uint8_t { ConstantPixelSize = 0, ScaleWithScreenSize = 1 };

    void OnEnable() override { Handle(); }
    void Update() override { Handle(); }

    ScaleMode uiScaleMode = ScaleMode::ScaleWithScreenSize;
    float scaleFactor = 1;
    Vector2 referenceResolution{1280, 720};
    float matchWidthOrHeight = 0; // 0: by the width, 1: by the height

protected:
    // Fits the canvas to the screen as it is now.
    virtual void Handle();
};

} // namespace Engine
