/*
 * Draws a mesh asset stretched into the element's rectangle, with a private copy of a material.
 * CheckMaterial notices a new original and SetMaterial copies it; GetModifiedMaterial then writes
 * the switched-on values into the copy. While the parent canvas is disabled the writing is put
 * off, and Update asks for it again once the canvas is back. Setters only store a value and mark
 * the vertices or the material dirty.
 */
#include "ui/widgets/images/CustomMeshUIElement.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/MeshAsset.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game::UI {

using Engine::Color;
using Engine::Material;
using Engine::Vector2;

REFLECT(CustomMeshUIElement, Engine::Graphic, FIELD(_texture, Engine::MayBeMissing), FIELD(_mesh), FIELD(_scaleFactor),
        FIELD(_ignoreMeshPivot), FIELD(_parentCanvas, Engine::MayBeMissing), FIELD(_showFloatValue1),
        FIELD(_matFloatValue1Name), FIELD(_matFloatValue1), FIELD(_showFloatValue2), FIELD(_matFloatValue2Name),
        FIELD(_matFloatValue2), FIELD(_showFloatValue3), FIELD(_matFloatValue3Name), FIELD(_matFloatValue3),
        FIELD(_showFloatValue4), FIELD(_matFloatValue4Name), FIELD(_matFloatValue4), FIELD(_showFloatValue5),
        FIELD(_matFloatValue5Name), FIELD(_matFloatValue5), FIELD(_showVectorValue1), FIELD(_matVectorValue1Name),
        FIELD(_matVectorValue1), FIELD(_showVectorValue2), FIELD(_matVectorValue2Name), FIELD(_matVectorValue2),
        FIELD(_showColorValue1), FIELD(_matColorValue1Name), FIELD(_matColorValue1),
        FIELD(_mat_original, Engine::MayBeMissing))

template <class T>
struct CustomMeshUIElement::MaterialValue {
    // Pointers to members let one loop serve the numbered fields. A new numbered value needs its
    // three fields, a row in the table below and a larger array size.
    bool Self::* show;
    std::string Self::* name;
    T Self::* value;
};

constexpr std::array<CustomMeshUIElement::MaterialValue<float>, 5> CustomMeshUIElement::FloatValues{
    {{&Self::_showFloatValue1, &Self::_matFloatValue1Name, &Self::_matFloatValue1},
     {&Self::_showFloatValue2, &Self::_matFloatValue2Name, &Self::_matFloatValue2},
     {&Self::_showFloatValue3, &Self::_matFloatValue3Name, &Self::_matFloatValue3},
     {&Self::_showFloatValue4, &Self::_matFloatValue4Name, &Self::_matFloatValue4},
     {&Self::_showFloatValue5, &Self::_matFloatValue5Name, &Self::_matFloatValue5}}};
constexpr std::array<CustomMeshUIElement::MaterialValue<Color>, 2> CustomMeshUIElement::VectorValues{
    {{&Self::_showVectorValue1, &Self::_matVectorValue1Name, &Self::_matVectorValue1},
     {&Self::_showVectorValue2, &Self::_matVectorValue2Name, &Self::_matVectorValue2}}};

CustomMeshUIElement::~CustomMeshUIElement() = default;

void CustomMeshUIElement::SetTexture(Engine::Texture* value) {
    if (_texture == value)
        return;
    _texture = value;
    SetVerticesDirty();
    SetMaterialDirty();
}

void CustomMeshUIElement::SetMesh(Engine::MeshAsset* value) {
    if (_mesh == value)
        return;
    _mesh = value;
    SetVerticesDirty();
    SetMaterialDirty();
}

void CustomMeshUIElement::SetMaterial(Material* value) {
    // Null leaves the present copy in use, and the copy itself must not be taken for a new
    // original.
    if (!value || value == _mat_instance.get())
        return;
    // The same copy is refilled for a new original, so its address stays the same. Its properties
    // are overwritten, which is why the material is marked dirty afterwards: the values have to be
    // written in again.
    if (!_mat_instance)
        _mat_instance = std::make_unique<Material>();
    _mat_instance->name = value->name + " (Instance)";
    _mat_instance->properties = value->properties;
    material = _mat_instance.get();
    SetMaterialDirty();
}

bool CustomMeshUIElement::IsOutsideShownCanvas() const {
    // Without a parent canvas the element counts as shown.
    return _parentCanvas && !_parentCanvas->IsEnabled();
}

Material* CustomMeshUIElement::GetModifiedMaterial(Material* base) {
    // Only the private copy is written to; another material passes through unchanged, so one
    // shared with other elements keeps its values.
    if (!base || base != _mat_instance.get())
        return base;
    // Set on each call, so the first one with the canvas enabled clears the flag and Update stops
    // asking.
    _areValuesDue = IsOutsideShownCanvas();
    if (_areValuesDue)
        return base;
    Engine::MaterialPropertyBlock& properties = base->properties;
    for (const auto& [show, name, value] : FloatValues)
        if (this->*show && properties.GetFloat(this->*name) != this->*value)
            properties.SetFloat(this->*name, this->*value);
    // A colour that the material doesn't have yet differs from the field as well, and so is
    // written.
    for (const auto& [show, name, value] : VectorValues)
        if (this->*show && properties.GetColor(this->*name) != this->*value)
            properties.SetColor(this->*name, this->*value);
    // A material without _Color counts as not drifted, because value_or puts the wanted colour in
    // its place. Drift alone is enough for writing, even with the switch off; an empty name
    // prevents both cases.
    const bool hasDrifted = properties.GetColor("_Color").value_or(_matColorValue1) != _matColorValue1;
    const bool hasChanged = _showColorValue1 && properties.GetColor(_matColorValue1Name) != _matColorValue1;
    if (!_matColorValue1Name.empty() && (hasDrifted || hasChanged))
        properties.SetColor(_matColorValue1Name, _matColorValue1);
    return base;
}

void CustomMeshUIElement::Awake() {
    // A canvas set in the field wins over the one found here.
    if (!_parentCanvas)
        _parentCanvas = GetCanvas();
    raycastTarget = false;
    CheckMaterial();
}

void CustomMeshUIElement::Update() {
    if (IsOutsideShownCanvas())
        return;
    // A new original is copied first, so that values still due go into the new copy.
    CheckMaterial();
    if (_areValuesDue)
        SetMaterialDirty();
}

void CustomMeshUIElement::CheckMaterial() {
    // Compares pointers only: changes made inside the same original don't reach the copy. If the
    // original becomes null, SetMaterial ignores it and the last copy goes on being drawn.
    if (_mat_original == _old_mat_original)
        return;
    _old_mat_original = _mat_original;
    SetMaterial(_mat_original);
}

void CustomMeshUIElement::OnRectTransformDimensionsChange() {
    Graphic::OnRectTransformDimensionsChange();
    SetMaterialDirty();
}

void CustomMeshUIElement::SetNativeSize() {
    if (!_mesh)
        return;
    Engine::RectTransform& rectangle = GetRectTransform();
    // With both anchors in one point the size delta is the size itself. An outline of 200 by 100
    // and a factor of 0.5 give 100 by 50.
    const Vector2 middle{0.5f, 0.5f};
    rectangle.SetAnchors(middle, middle);
    rectangle.SetPivot(middle);
    rectangle.SetSizeDelta(_mesh->Outline().Size() * _scaleFactor);
}

void CustomMeshUIElement::OnPopulateMesh(Engine::UIMesh& mesh) {
    if (!_mesh)
        return;
    const Engine::Rect outline = _mesh->Outline(), place = GetRectTransform().GetRect();
    // Each axis is stretched on its own, so proportions may change: an outline 100 wide in a
    // rectangle 300 wide gives 3.
    const Vector2 scale{place.width / outline.width, place.height / outline.height};
    Vector2 offset;
    // Moves the scaled middle of the outline onto the rectangle's. With a scale of 3, an outline
    // centred at x = 20 and a rectangle centred at 0, the offset is -60, and 20 lands on 0.
    // Otherwise the mesh's origin stays at the rectangle's pivot.
    if (_ignoreMeshPivot)
        offset = place.Center() - Vector2{scale.x * outline.Center().x, scale.y * outline.Center().y};
    for (std::size_t i = 0; i < _mesh->vertices.size(); ++i) {
        const Engine::Vector3& vertex = _mesh->vertices[i];
        // Depth takes the horizontal scale. The mesh needs a uv for each vertex, and either no
        // colours at all or one for each vertex.
        mesh.AddVertex({offset.x + scale.x * vertex.x, offset.y + scale.y * vertex.y, scale.x * vertex.z},
                       _mesh->colors.empty() ? Color::White() : _mesh->colors[i], _mesh->uv[i]);
    }
    mesh.triangles = _mesh->triangles;
}

} // namespace Game::UI
