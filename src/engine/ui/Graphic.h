#pragma once

#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasUpdates.h"

namespace Engine {

// Changes the material with which the graphic of its object is drawn.
class IMaterialModifier {
public:
    virtual ~IMaterialModifier() = default;
    virtual Material* GetModifiedMaterial(Material* base) = 0;
};

// Changes the geometry of the graphic of its object.
class IMeshModifier {
public:
    virtual ~IMeshModifier() = default;
    virtual void ModifyMesh(UIMesh& mesh) = 0;
};

// An element that shows something. What changes is marked and built anew at the end of the frame.
class Graphic : public UIBehaviour, public ICanvasElement, public IMaterialModifier {
    REFLECTED(Graphic)

public:
    Color GetColor() const { return color; }
    void SetColor(const Color& value);
    void SetAlpha(float value) { SetColor({color.r, color.g, color.b, value}); }
    CanvasRenderer& Renderer() const;

    // What the element is drawn with when nothing else is given; null for the plain way.
    virtual Material* DefaultMaterial() const { return nullptr; }
    virtual Material* GetMaterial() const { return material ? material : DefaultMaterial(); }
    virtual void SetMaterial(Material* value);
    Material* MaterialForRendering();
    Material* GetModifiedMaterial(Material* base) override { return base; }
    virtual const Texture* MainTexture() const { return nullptr; }
    virtual void SetNativeSize() {}

    void SetAllDirty();
    void SetLayoutDirty();
    void SetVerticesDirty();
    void SetMaterialDirty();

    // Over the time, whatever the graphic's own colour; the renderer's colour changes.
    void CrossFadeColor(const Color& target, float duration, bool ignoreTimeScale, bool useAlpha);
    void CrossFadeAlpha(float alpha, float duration, bool ignoreTimeScale);

    // Whether the point, in the world, hits the element. The rectangle alone counts.
    virtual bool Raycast(const Vector3& point) const;

    void Rebuild(CanvasUpdate stage) override;
    void OnEnable() override;
    void OnDisable() override;
    void OnTransformParentChanged() override { SetAllDirty(); }
    void OnRectTransformDimensionsChange() override;

    bool raycastTarget = true;
    Event<> onLayoutDirty, onVerticesDirty, onMaterialDirty;

protected:
    // Triangles within the rectangle; a filled rectangle for the base.
    virtual void OnPopulateMesh(UIMesh& mesh);

    Color color = Color::White();
    Material* material = nullptr;

private:
    Routine Fade(Color target, float duration, bool ignoreTimeScale);

    mutable CanvasRenderer* _renderer = nullptr;
    bool _areVerticesDirty = true;
    bool _isMaterialDirty = true;
    RoutineHandle _fade;
};

} // namespace Engine
