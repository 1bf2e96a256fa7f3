#pragma once

#include "engine/ui/Graphic.h"

#include <array>
#include <memory>
#include <string>

namespace Engine {
class MeshAsset;
}

namespace Game::UI {

// Shows a shape, stretched into its rectangle, with a material of its own whose values can be changed. It is never
// touched.
class CustomMeshUIElement : public Engine::Graphic {
    REFLECTED(CustomMeshUIElement)

public:
    ~CustomMeshUIElement() override;

    Engine::Texture* GetTexture() const { return _texture; }
    void SetTexture(Engine::Texture* value);
    Engine::MeshAsset* GetMesh() const { return _mesh; }
    void SetMesh(Engine::MeshAsset* value);

    // These go into the material while they are switched on.
    float MatFloatValue1() const { return _matFloatValue1; }
    void SetMatFloatValue1(float value) { Set(_matFloatValue1, value); }
    float MatFloatValue2() const { return _matFloatValue2; }
    void SetMatFloatValue2(float value) { Set(_matFloatValue2, value); }
    float MatFloatValue3() const { return _matFloatValue3; }
    void SetMatFloatValue3(float value) { Set(_matFloatValue3, value); }
    float MatFloatValue4() const { return _matFloatValue4; }
    void SetMatFloatValue4(float value) { Set(_matFloatValue4, value); }
    float MatFloatValue5() const { return _matFloatValue5; }
    void SetMatFloatValue5(float value) { Set(_matFloatValue5, value); }
    const Engine::Color& MatVectorValue1() const { return _matVectorValue1; }
    void SetMatVectorValue1(const Engine::Color& value) { Set(_matVectorValue1, value); }
    const Engine::Color& MatVectorValue2() const { return _matVectorValue2; }
    void SetMatVectorValue2(const Engine::Color& value) { Set(_matVectorValue2, value); }
    const Engine::Color& MatColorValue1() const { return _matColorValue1; }
    void SetMatColorValue1(const Engine::Color& value) { Set(_matColorValue1, value); }

    // The material of which the drawn one is a copy; a new one counts from the next frame on.
    Engine::Material* OriginalMaterial() const { return _mat_original; }
    void SetOriginalMaterial(Engine::Material* value) { _mat_original = value; }

    // Draws with a copy.
    void SetMaterial(Engine::Material* value) override;
    Engine::Material* DefaultMaterial() const override { return _mat_original; }
    Engine::Material* GetModifiedMaterial(Engine::Material* base) override;
    const Engine::Texture* MainTexture() const override { return _texture; }
    void SetNativeSize() override;

    void Awake() override;
    void Update() override;
    void OnRectTransformDimensionsChange() override;

protected:
    void OnPopulateMesh(Engine::UIMesh& mesh) override;

private:
    template <class T>
    struct MaterialValue;
    static const std::array<MaterialValue<float>, 5> FloatValues;
    static const std::array<MaterialValue<Engine::Color>, 2> VectorValues;

    template <class T>
    void Set(T& field, const T& value) {
        field = value;
        SetMaterialDirty();
    }
    bool IsOutsideShownCanvas() const;
    void CheckMaterial();

    Engine::Texture* _texture = nullptr;
    Engine::MeshAsset* _mesh = nullptr;
    float _scaleFactor = 1;        // of the native size
    bool _ignoreMeshPivot = false; // the shape's middle lies in the rectangle's
    Engine::Canvas* _parentCanvas = nullptr;

    // For each value: whether it is shown, its name in the material, and the value.
    bool _showFloatValue1 = false, _showFloatValue2 = false, _showFloatValue3 = false, _showFloatValue4 = false;
    bool _showFloatValue5 = false, _showVectorValue1 = false, _showVectorValue2 = false, _showColorValue1 = false;
    std::string _matFloatValue1Name, _matFloatValue2Name, _matFloatValue3Name, _matFloatValue4Name;
    std::string _matFloatValue5Name, _matVectorValue1Name, _matVectorValue2Name, _matColorValue1Name;
    float _matFloatValue1 = 0, _matFloatValue2 = 0, _matFloatValue3 = 0, _matFloatValue4 = 0, _matFloatValue5 = 0;
    Engine::Color _matVectorValue1, _matVectorValue2, _matColorValue1;

    Engine::Material* _mat_original = nullptr;

    Engine::Material* _old_mat_original = nullptr; // the one that was copied last
    std::unique_ptr<Engine::Material> _mat_instance;
    bool _areValuesDue = false; // they changed while the canvas wasn't shown
};

} // namespace Game::UI
