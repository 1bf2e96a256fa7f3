#pragma once

#include "engine/ui/Graphic.h"

#include <memory>
#include <string>
#include <vector>

namespace Engine {
class MeshAsset;
}

namespace Game::UI {

// Shows a shape, stretched into its rectangle, with a material of its own whose values can be changed. It is never
// touched.
class CustomMeshUIElement : public Engine::Graphic {
    REFLECTED(CustomMeshUIElement)

public:
    // A value that goes into the material while it is shown.
    template <class T>
    struct MaterialValue {
        bool show = false;
        std::string name; // in the material
        T value = {};
    };
    struct FloatValue : MaterialValue<float> {
        REFLECTED_RECORD(FloatValue)
    };
    struct VectorValue : MaterialValue<Engine::Color> {
        REFLECTED_RECORD(VectorValue)
    };

    ~CustomMeshUIElement() override;

    Engine::Texture* GetTexture() const { return _texture; }
    void SetTexture(Engine::Texture* value);
    Engine::MeshAsset* GetMesh() const { return _mesh; }
    void SetMesh(Engine::MeshAsset* value);

    // Numbered from 1.
    float MatFloatValue(std::size_t number) const;
    void SetMatFloatValue(std::size_t number, float value);
    Engine::Color MatVectorValue(std::size_t number) const;
    void SetMatVectorValue(std::size_t number, const Engine::Color& value);
    const Engine::Color& MatColorValue1() const { return _matColorValue1.value; }
    void SetMatColorValue1(const Engine::Color& value);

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
    bool IsOutsideShownCanvas() const;
    void CheckMaterial();

    Engine::Texture* _texture = nullptr;
    Engine::MeshAsset* _mesh = nullptr;
    float _scaleFactor = 1;        // of the native size
    bool _ignoreMeshPivot = false; // the shape's middle lies in the rectangle's
    Engine::Canvas* _parentCanvas = nullptr;
    std::vector<FloatValue> _matFloatValues;
    std::vector<VectorValue> _matVectorValues;
    VectorValue _matColorValue1;
    Engine::Material* _mat_original = nullptr;

    Engine::Material* _old_mat_original = nullptr; // the one that was copied last
    std::unique_ptr<Engine::Material> _mat_instance;
};

} // namespace Game::UI
