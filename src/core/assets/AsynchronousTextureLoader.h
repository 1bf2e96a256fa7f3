#pragma once

#include "core/assets/AddressableShaderFieldData.h"
#include "core/assets/AssetReferenceWrapper.h"

#include <memory>
#include <string_view>
#include <vector>

namespace Engine {
class Renderer;
}

namespace Game::Addressables {

// Loads a texture into one property of the materials of some renderers, and can put back what they showed before.
class AsynchronousTextureLoader {
public:
    using Renderers = std::vector<Engine::Ref<Engine::Renderer>>;

    AsynchronousTextureLoader() = default;
    AsynchronousTextureLoader(Addressables::ShaderFieldName fieldName, Renderers renderers,
                              const Engine::AssetReference& textureReference);
    // The same renderers and texture as another loader's, in another property.
    AsynchronousTextureLoader(Addressables::ShaderFieldName fieldName, const AsynchronousTextureLoader& other);

    Addressables::ShaderFieldName ShaderFieldName() const { return _shaderFieldName; }
    std::string_view ShaderFieldStringName() const;

    // What the next Load takes.
    const Engine::AssetReference& TextureReference() const { return _textureReference; }
    void SetTextureReference(const Engine::AssetReference& reference) { _textureReference = reference; }

    Engine::Texture* LoadedTexture() const { return _loadedTexture; }
    bool IsTextureLoading() const { return _isTextureLoading; }

    void Load(const Engine::Object* contextObject);
    // Gives the texture back; the renderers keep what they show.
    void Unload();
    // The same, and forgets every listener.
    void Cleanup();
    void RestoreDefaultVisuals();

    const Renderers& TargetRenderers() const { return _targetRenderers; }
    void CopyRenderersTo(Renderers& list) const;

    // After every load, also one that failed or is out of date: the property, how it ended, the texture, the renderers.
    Engine::Event<std::string_view, ResourceLoadingResult, Engine::Texture*, const Renderers&> OnTextureLoadingFinished;

private:
    void CacheDefaultVisuals();
    void OnReferenceSet(const Engine::AssetReference& reference);
    void OnLoaded(const Engine::AssetReference& reference, ResourceLoadingResult result, Engine::Texture* texture);

    Addressables::ShaderFieldName _shaderFieldName = Addressables::ShaderFieldName::_MainTex;
    Engine::AssetReference _textureReference;
    Renderers _targetRenderers;
    std::unique_ptr<AssetReferenceWrapper> _assetReferenceWrapper;
    bool _cachedDefaultVisuals = false;
    Engine::AssetReference _defaultTextureReference;
    std::vector<Engine::Texture*> _cachedDefaultTextures; // by renderer
    Engine::Texture* _loadedTexture = nullptr;
    bool _isTextureLoading = false;
};

// What a template says of a texture for one property of some renderers.
struct TextureTarget {
    REFLECTED_RECORD(TextureTarget)

    std::unique_ptr<AsynchronousTextureLoader> MakeLoader() const {
        return std::make_unique<AsynchronousTextureLoader>(_shaderFieldName, _targetRenderers, _textureReference);
    }

    ShaderFieldName _shaderFieldName = ShaderFieldName::_MainTex;
    Engine::AssetReference _textureReference;
    AsynchronousTextureLoader::Renderers _targetRenderers;
};

} // namespace Game::Addressables
