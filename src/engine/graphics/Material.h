#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/scene/Component.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

class Texture;

// Values that a shader reads by name.
class MaterialPropertyBlock {
public:
    REFLECTED_RECORD(MaterialPropertyBlock)

    struct TextureProperty {
        REFLECTED_RECORD(TextureProperty)
        std::string name;
        Texture* texture = nullptr;
    };

    // A property may be there without a texture.
    bool HasTexture(std::string_view name) const { return Find(name) != nullptr; }
    Texture* GetTexture(std::string_view name) const;
    void SetTexture(std::string_view name, Texture* texture);

private:
    const TextureProperty* Find(std::string_view name) const;

    std::vector<TextureProperty> textures;
};

// How a surface looks. Renderers share it; what is special to one of them stands in its own block.
class Material : public ConfigAsset {
    REFLECTED(Material)

public:
    MaterialPropertyBlock properties;
};

// Shows something in the scene with a material.
class Renderer : public Component {
    REFLECTED(Renderer)

public:
    // The block that overrides the material's values, or the material's own values when there is none.
    MaterialPropertyBlock CurrentProperties() const;

    Material* sharedMaterial = nullptr;
    std::optional<MaterialPropertyBlock> propertyBlock;
};

} // namespace Engine
