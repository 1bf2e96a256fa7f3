#pragma once

#include "engine/assets/AssetReference.h"

#include <cstdint>
#include <string_view>

namespace Game::Addressables {

// Texture properties of materials, by their names in the shaders.
enum class ShaderFieldName : std::int32_t { _MainTex, _SkinTex, _MaskTex, _SkinAnimTex };

// The texture that belongs into one property of a material.
class AddressableShaderFieldData {
public:
    REFLECTED_RECORD(AddressableShaderFieldData)

    Addressables::ShaderFieldName ShaderFieldName() const { return _shaderFieldName; }
    std::string_view ShaderFieldStringName() const;

    const Engine::AssetReference& TextureReference() const { return _textureReference; }
    void SetTextureReference(const Engine::AssetReference& reference) { _textureReference = reference; }

private:
    Addressables::ShaderFieldName _shaderFieldName = Addressables::ShaderFieldName::_MainTex;
    Engine::AssetReference _textureReference;
};

} // namespace Game::Addressables
