#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace Engine {

struct Picture;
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

    struct ColorProperty {
        REFLECTED_RECORD(ColorProperty)
        std::string name;
        Color color = Color::White();
    };

    struct FloatProperty {
        REFLECTED_RECORD(FloatProperty)
        std::string name;
        float value = 0;
    };

    // A property may be there without a texture.
    bool HasTexture(std::string_view name) const;
    Texture* GetTexture(std::string_view name) const;
    void SetTexture(std::string_view name, Texture* texture);
    // None without such a property. Other values of four numbers are colours, too.
    std::optional<Color> GetColor(std::string_view name) const;
    void SetColor(std::string_view name, const Color& color);
    std::optional<float> GetFloat(std::string_view name) const;
    void SetFloat(std::string_view name, float value);

    // Takes over the other's value of a property that both have. A missing texture replaces none.
    void TakeFrom(const MaterialPropertyBlock& other, std::string_view name);

private:
    template <class Property>
    static const Property* Find(const std::vector<Property>& properties, std::string_view name);

    std::vector<TextureProperty> textures;
    std::vector<ColorProperty> colors;
    std::vector<FloatProperty> floats;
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
    const MaterialPropertyBlock& CurrentProperties() const;
    // Its own block; a new one starts with the material's values.
    MaterialPropertyBlock& OwnProperties();
    void OverrideTexture(std::string_view property, Texture* texture) { OwnProperties().SetTexture(property, texture); }
    void OverrideColor(std::string_view property, const Color& color) { OwnProperties().SetColor(property, color); }

    // Adds what it shows to a picture.
    virtual void Draw(Picture& picture) const {}

    Material* sharedMaterial = nullptr;
    std::optional<MaterialPropertyBlock> propertyBlock;
};

} // namespace Engine
