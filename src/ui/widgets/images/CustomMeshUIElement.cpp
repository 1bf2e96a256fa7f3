#include "ui/widgets/images/CustomMeshUIElement.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/MeshAsset.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

namespace Game::UI {

using Engine::Color;
using Engine::Material;
using Engine::Vector2;

REFLECT(CustomMeshUIElement::FloatValue, Engine::NoBase, FIELD(show), FIELD(name), FIELD(value))
REFLECT(CustomMeshUIElement::VectorValue, Engine::NoBase, FIELD(show), FIELD(name), FIELD(value))
REFLECT(CustomMeshUIElement, Engine::Graphic, FIELD(_texture), FIELD(_mesh), FIELD(_scaleFactor),
        FIELD(_ignoreMeshPivot), FIELD(_parentCanvas), FIELD(_matFloatValues), FIELD(_matVectorValues),
        FIELD(_matColorValue1), FIELD(_mat_original))

namespace {

template <class List, class T>
void SetNumbered(List& list, std::size_t number, const T& value) {
    if (list.size() < number)
        list.resize(number);
    list[number - 1].value = value;
}

} // namespace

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

float CustomMeshUIElement::MatFloatValue(std::size_t number) const {
    return number <= _matFloatValues.size() ? _matFloatValues[number - 1].value : 0;
}

void CustomMeshUIElement::SetMatFloatValue(std::size_t number, float value) {
    SetNumbered(_matFloatValues, number, value);
    SetMaterialDirty();
}

Color CustomMeshUIElement::MatVectorValue(std::size_t number) const {
    return number <= _matVectorValues.size() ? _matVectorValues[number - 1].value : Color();
}

void CustomMeshUIElement::SetMatVectorValue(std::size_t number, const Color& value) {
    SetNumbered(_matVectorValues, number, value);
    SetMaterialDirty();
}

void CustomMeshUIElement::SetMatColorValue1(const Color& value) {
    _matColorValue1.value = value;
    SetMaterialDirty();
}

void CustomMeshUIElement::SetMaterial(Material* value) {
    if (!value || value == _mat_instance.get())
        return;
    if (!_mat_instance)
        _mat_instance = std::make_unique<Material>();
    _mat_instance->name = value->name + " (Instance)";
    _mat_instance->properties = value->properties;
    material = _mat_instance.get();
    SetMaterialDirty();
}

bool CustomMeshUIElement::IsOutsideShownCanvas() const {
    return _parentCanvas && !_parentCanvas->IsEnabled();
}

Material* CustomMeshUIElement::GetModifiedMaterial(Material* base) {
    if (!base || base != _mat_instance.get() || IsOutsideShownCanvas())
        return base;
    Engine::MaterialPropertyBlock& properties = base->properties;
    for (const FloatValue& entry : _matFloatValues)
        if (entry.show && properties.GetFloat(entry.name) != entry.value)
            properties.SetFloat(entry.name, entry.value);
    for (const VectorValue& entry : _matVectorValues)
        if (entry.show && properties.GetColor(entry.name) != entry.value)
            properties.SetColor(entry.name, entry.value);
    const auto& [isShown, property, color] = static_cast<const MaterialValue<Color>&>(_matColorValue1);
    const bool hasDrifted = properties.GetColor("_Color").value_or(color) != color;
    if (!property.empty() && (hasDrifted || (isShown && properties.GetColor(property) != color)))
        properties.SetColor(property, color);
    return base;
}

void CustomMeshUIElement::Awake() {
    if (!_parentCanvas)
        _parentCanvas = GetCanvas();
    raycastTarget = false;
    CheckMaterial();
}

void CustomMeshUIElement::Update() {
    if (!IsOutsideShownCanvas())
        CheckMaterial();
}

void CustomMeshUIElement::CheckMaterial() {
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
    const Vector2 middle{0.5f, 0.5f};
    rectangle.SetAnchors(middle, middle);
    rectangle.SetPivot(middle);
    rectangle.SetSizeDelta(_mesh->Outline().Size() * _scaleFactor);
}

void CustomMeshUIElement::OnPopulateMesh(Engine::UIMesh& mesh) {
    if (!_mesh)
        return;
    const Engine::Rect outline = _mesh->Outline(), place = GetRectTransform().GetRect();
    const Vector2 scale{place.width / outline.width, place.height / outline.height};
    Vector2 offset;
    if (_ignoreMeshPivot)
        offset = place.Center() - Vector2{scale.x * outline.Center().x, scale.y * outline.Center().y};
    for (std::size_t i = 0; i < _mesh->vertices.size(); ++i) {
        const Engine::Vector3& vertex = _mesh->vertices[i];
        mesh.AddVertex({offset.x + scale.x * vertex.x, offset.y + scale.y * vertex.y, scale.x * vertex.z},
                       _mesh->colors.empty() ? Color::White() : _mesh->colors[i], _mesh->uv[i]);
    }
    mesh.triangles = _mesh->triangles;
}

} // namespace Game::UI
