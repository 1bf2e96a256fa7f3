#include "engine/graphics/Material.h"

#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(MaterialPropertyBlock::TextureProperty, NoBase, FIELD(name), FIELD(texture))
REFLECT(MaterialPropertyBlock, NoBase, FIELD(textures))
REFLECT(Material, ConfigAsset, FIELD(properties))
REFLECT(Renderer, Component, FIELD(sharedMaterial), FIELD(propertyBlock, NoContent))

const MaterialPropertyBlock::TextureProperty* MaterialPropertyBlock::Find(std::string_view name) const {
    for (const TextureProperty& property : textures)
        if (property.name == name)
            return &property;
    return nullptr;
}

Texture* MaterialPropertyBlock::GetTexture(std::string_view name) const {
    const TextureProperty* property = Find(name);
    return property ? property->texture : nullptr;
}

void MaterialPropertyBlock::SetTexture(std::string_view name, Texture* texture) {
    if (const TextureProperty* property = Find(name))
        const_cast<TextureProperty*>(property)->texture = texture;
    else
        textures.push_back({std::string(name), texture});
}

MaterialPropertyBlock Renderer::CurrentProperties() const {
    if (propertyBlock)
        return *propertyBlock;
    return sharedMaterial ? sharedMaterial->properties : MaterialPropertyBlock();
}

} // namespace Engine
