/*
 * Stores shader values by name, and decides for a renderer whether its own block or the shared
 * material supplies them. Reading goes through CurrentProperties and copies nothing; writing goes
 * through OwnProperties, which gives the renderer its own block first, so that other users of the
 * material don't change with it.
 */
#include "engine/graphics/Material.h"

#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"

#include <algorithm>

namespace Engine {

REFLECT(MaterialPropertyBlock::TextureProperty, NoBase, FIELD(name), FIELD(texture))
REFLECT(MaterialPropertyBlock::ColorProperty, NoBase, FIELD(name), FIELD(color))
REFLECT(MaterialPropertyBlock::FloatProperty, NoBase, FIELD(name), FIELD(value))
REFLECT(MaterialPropertyBlock, NoBase, FIELD(textures), FIELD(colors), FIELD(floats))
REFLECT(Material, ConfigAsset, FIELD(properties))
REFLECT(Renderer, Component, FIELD(sharedMaterial, MayBeMissing), FIELD(propertyBlock, NoContent))

template <class Property>
const Property* MaterialPropertyBlock::Find(const std::vector<Property>& properties, std::string_view name) {
    // The setters add a name only when this finds none, so they create no duplicates. Textures,
    // colors and floats are searched apart, and one name may stand in all three.
    const auto found = std::ranges::find(properties, name, &Property::name);
    return found == properties.end() ? nullptr : &*found;
}

bool MaterialPropertyBlock::HasTexture(std::string_view name) const {
    // Tells whether the name is there, even with a null texture, which GetTexture can't
    // distinguish from a missing property.
    return Find(textures, name) != nullptr;
}

Texture* MaterialPropertyBlock::GetTexture(std::string_view name) const {
    const TextureProperty* property = Find(textures, name);
    return property ? property->texture : nullptr;
}

void MaterialPropertyBlock::SetTexture(std::string_view name, Texture* texture) {
    // Find returns a pointer to const for the getters' sake; the cast is allowed because the block
    // is not const here.
    if (const TextureProperty* property = Find(textures, name))
        const_cast<TextureProperty*>(property)->texture = texture;
    else
        textures.push_back({std::string(name), texture});
}

std::optional<Color> MaterialPropertyBlock::GetColor(std::string_view name) const {
    const ColorProperty* property = Find(colors, name);
    return property ? std::optional(property->color) : std::nullopt;
}

void MaterialPropertyBlock::SetColor(std::string_view name, const Color& color) {
    if (const ColorProperty* property = Find(colors, name))
        const_cast<ColorProperty*>(property)->color = color;
    else
        colors.push_back({std::string(name), color});
}

std::optional<float> MaterialPropertyBlock::GetFloat(std::string_view name) const {
    const FloatProperty* property = Find(floats, name);
    return property ? std::optional(property->value) : std::nullopt;
}

void MaterialPropertyBlock::SetFloat(std::string_view name, float value) {
    if (const FloatProperty* property = Find(floats, name))
        const_cast<FloatProperty*>(property)->value = value;
    else
        floats.push_back({std::string(name), value});
}

void MaterialPropertyBlock::TakeFrom(const MaterialPropertyBlock& other, std::string_view name) {
    // The own property may hold a null texture and still gets the other's; a name that is absent
    // here is not added.
    if (Texture* texture = other.GetTexture(name); texture && HasTexture(name))
        SetTexture(name, texture);
    if (const std::optional<Color> color = other.GetColor(name); color && GetColor(name))
        SetColor(name, *color);
    // Tests whether there is a value, not what it is: a 0 in the other block replaces a 1 here.
    if (const std::optional<float> value = other.GetFloat(name); value && GetFloat(name))
        SetFloat(name, *value);
}

const MaterialPropertyBlock& Renderer::CurrentProperties() const {
    // Gives a renderer with neither block nor material something that outlives the call to refer
    // to.
    static const MaterialPropertyBlock none;
    return propertyBlock ? *propertyBlock : sharedMaterial ? sharedMaterial->properties : none;
}

MaterialPropertyBlock& Renderer::OwnProperties() {
    // Copies the values at the first call. From then on the block hides the material completely,
    // so later changes to the material, or another sharedMaterial, don't show in CurrentProperties
    // until propertyBlock is reset.
    if (!propertyBlock)
        propertyBlock = CurrentProperties();
    return *propertyBlock;
}

} // namespace Engine
