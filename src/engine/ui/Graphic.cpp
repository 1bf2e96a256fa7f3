/*
 * Keeps a visible element's mesh and material in step with its fields, doing the work late.
 * Setters and changes of size only raise dirty flags and register the element with CanvasUpdates,
 * which calls back into Rebuild. There the renderer gets a new mesh, a new material and texture,
 * or both, as the flags tell. Fades go round all this: they change the renderer's own colour over
 * several frames and leave the mesh alone.
 */
#include "engine/ui/Graphic.h"

#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Engine {

REFLECT(Graphic, UIBehaviour, FIELD(color), FIELD(material, MayBeMissing), FIELD(raycastTarget))

CanvasRenderer& Graphic::Renderer() const {
    if (!_renderer)
        _renderer = GetComponent<CanvasRenderer>();
    if (!_renderer)
        _renderer = &GetSceneObject().AddComponent<CanvasRenderer>();
    return *_renderer;
}

void Graphic::SetColor(const Color& value) {
    if (color == value)
        return;
    color = value;
    SetVerticesDirty();
}

void Graphic::SetMaterial(Material* value) {
    if (material == value)
        return;
    material = value;
    SetMaterialDirty();
}

Material* Graphic::MaterialForRendering() {
    // Each modifier gets what the one before it returned, so their order matters. The graphic is
    // itself such a modifier and by default passes the material through.
    Material* current = GetMaterial();
    for (IMaterialModifier* modifier : GetSceneObject().GetComponents<IMaterialModifier>())
        current = modifier->GetModifiedMaterial(current);
    return current;
}

void Graphic::SetAllDirty() {
    SetLayoutDirty();
    SetVerticesDirty();
    SetMaterialDirty();
}

void Graphic::SetLayoutDirty() {
    // No flag remembers a call made while inactive; OnEnable makes up for it by marking
    // everything.
    if (!IsActiveAndEnabled())
        return;
    CanvasUpdates::MarkLayoutForRebuild(GetRectTransform());
    onLayoutDirty.Raise();
}

void Graphic::SetVerticesDirty() {
    // Set before the check, so that a change made while inactive is still known later.
    _areVerticesDirty = true;
    if (!IsActiveAndEnabled())
        return;
    CanvasUpdates::RegisterForGraphicRebuild(*this);
    onVerticesDirty.Raise();
}

void Graphic::SetMaterialDirty() {
    _isMaterialDirty = true;
    if (!IsActiveAndEnabled())
        return;
    CanvasUpdates::RegisterForGraphicRebuild(*this);
    onMaterialDirty.Raise();
}

void Graphic::OnEnable() {
    SetAllDirty();
}

void Graphic::OnDisable() {
    // Uses the field rather than Renderer(), which would add a renderer merely to clear it.
    if (_renderer)
        _renderer->Clear();
    _areVerticesDirty = true;
    CanvasUpdates::MarkLayoutForRebuild(GetRectTransform());
}

void Graphic::OnRectTransformDimensionsChange() {
    SetVerticesDirty();
}

void Graphic::Rebuild(CanvasUpdate stage) {
    if (stage != CanvasUpdate::PreRender || !IsActiveAndEnabled())
        return;
    CanvasRenderer& renderer = Renderer();
    if (_areVerticesDirty) {
        // Lowered before building, so that a mark made meanwhile isn't lost.
        _areVerticesDirty = false;
        renderer.mesh.Clear();
        OnPopulateMesh(renderer.mesh);
        for (IMeshModifier* modifier : GetSceneObject().GetComponents<IMeshModifier>())
            modifier->ModifyMesh(renderer.mesh);
    }
    if (_isMaterialDirty) {
        _isMaterialDirty = false;
        renderer.material = MaterialForRendering();
        renderer.texture = MainTexture();
    }
}

void Graphic::OnPopulateMesh(UIMesh& mesh) {
    mesh.AddQuad(GetRectTransform().GetRect(), {0, 0, 1, 1}, color);
}

bool Graphic::Raycast(const Vector3& point) const {
    // In the element's own space, so its rotation and scale are accounted for; depth is dropped.
    const Vector3 local = GetTransform().InverseTransformPoint(point);
    return GetRectTransform().GetRect().Contains({local.x, local.y});
}

void Graphic::CrossFadeColor(const Color& target, float duration, bool ignoreTimeScale, bool useAlpha) {
    // Two fades would otherwise write the same colour in turn.
    _fade.Stop();
    Color full = target;
    if (!useAlpha)
        full.a = Renderer().GetAlpha();
    if (duration > 0 && IsActiveInHierarchy())
        _fade = StartRoutine(Fade(full, duration, ignoreTimeScale));
    else
        Renderer().SetColor(full);
}

void Graphic::CrossFadeAlpha(float alpha, float duration, bool ignoreTimeScale) {
    // Starts from the colour shown now, so a colour fade under way stops where it is.
    Color target = Renderer().GetColor();
    target.a = alpha;
    CrossFadeColor(target, duration, ignoreTimeScale, true);
}

Routine Graphic::Fade(Color target, float duration, bool ignoreTimeScale) {
    const Color start = Renderer().GetColor();
    for (float time = 0; time < duration;) {
        co_await NextFrame();
        time += static_cast<float>(ignoreTimeScale ? Time::UnscaledDeltaTime() : Time::DeltaTime());
        Renderer().SetColor(Color::Lerp(start, target, time / duration));
    }
    // The last step can overshoot: with a duration of 0.5 and frames of 0.2, the ratios are 0.4,
    // 0.8 and 1.2. This ends exactly on the target.
    Renderer().SetColor(target);
}

} // namespace Engine
