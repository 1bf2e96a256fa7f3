/*
 * Puts an asynchronously loaded texture into one shader field of several renderers, and can bring
 * the former textures back. Load passes the current reference to a wrapper, whose callbacks track
 * the loading state and apply the texture. The defaults must be cached before the first override,
 * or there would be nothing original to restore.
 */
#include "core/assets/AsynchronousTextureLoader.h"

#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/Reflect.h"

namespace Game::Addressables {

REFLECT(AddressableShaderFieldData, Engine::NoBase, FIELD(_shaderFieldName), FIELD(_textureReference))
REFLECT(TextureTarget, Engine::NoBase, FIELD(_shaderFieldName), FIELD(_textureReference), FIELD(_targetRenderers))

std::string_view AddressableShaderFieldData::ShaderFieldStringName() const {
    // The enumerator's name serves as the shader property name, so renaming one changes the
    // property that is addressed.
    return Engine::EnumName(_shaderFieldName);
}

AsynchronousTextureLoader::AsynchronousTextureLoader(Addressables::ShaderFieldName fieldName, Renderers renderers,
                                                     const Engine::AssetReference& textureReference)
    : _shaderFieldName(fieldName), _textureReference(textureReference.AssetGuid()),
      _targetRenderers(std::move(renderers)) {
    CacheDefaultVisuals();
}

// Shares the renderers and the current texture, but takes its defaults afresh from what the
// renderers show now.
AsynchronousTextureLoader::AsynchronousTextureLoader(Addressables::ShaderFieldName fieldName,
                                                     const AsynchronousTextureLoader& other)
    : AsynchronousTextureLoader(fieldName, other._targetRenderers, other._textureReference) {}

std::string_view AsynchronousTextureLoader::ShaderFieldStringName() const {
    return Engine::EnumName(_shaderFieldName);
}

void AsynchronousTextureLoader::CacheDefaultVisuals() {
    // The exchange sets the flag and tells whether it was set before, so later calls can't replace
    // the defaults with loaded textures.
    if (std::exchange(_cachedDefaultVisuals, true))
        return;
    _defaultTextureReference = _textureReference;
    // A missing renderer still gets a null entry, which keeps both lists on the same indexes for
    // restoring.
    for (const auto& renderer : _targetRenderers)
        _cachedDefaultTextures.push_back(renderer ? renderer->CurrentProperties().GetTexture(ShaderFieldStringName())
                                                  : nullptr);
}

void AsynchronousTextureLoader::Load(const Engine::Object* contextObject) {
    CacheDefaultVisuals();
    // Created on the first load and kept, so the context object of later calls has no effect.
    if (!_assetReferenceWrapper)
        _assetReferenceWrapper = AssetReferenceWrapper::CreateTextureFromAnySourceWrapper(
            contextObject, {this, &AsynchronousTextureLoader::OnReferenceSet},
            {this, &AsynchronousTextureLoader::OnLoaded});
    _assetReferenceWrapper->SetAssetReference(_textureReference);
}

void AsynchronousTextureLoader::Unload() {
    if (_assetReferenceWrapper)
        _assetReferenceWrapper->Dispose();
}

// Also drops the subscribers; whoever wants to hear of a later load must subscribe again.
void AsynchronousTextureLoader::Cleanup() {
    Unload();
    OnTextureLoadingFinished.Clear();
}

// Unloads before the old textures return, and resets the reference, so the next Load starts from
// the default one.
void AsynchronousTextureLoader::RestoreDefaultVisuals() {
    if (!_cachedDefaultVisuals)
        return;
    Cleanup();
    for (std::size_t i = 0; i < _targetRenderers.size(); ++i)
        if (_targetRenderers[i] && _cachedDefaultTextures[i])
            _targetRenderers[i]->OverrideTexture(ShaderFieldStringName(), _cachedDefaultTextures[i]);
    _textureReference = _defaultTextureReference;
}

void AsynchronousTextureLoader::CopyRenderersTo(Renderers& list) const {
    list.insert(list.end(), _targetRenderers.begin(), _targetRenderers.end());
}

// Runs before the load starts. An empty reference, as set by Unload, turns the loading flag off.
void AsynchronousTextureLoader::OnReferenceSet(const Engine::AssetReference& reference) {
    _loadedTexture = nullptr;
    _isTextureLoading = reference.RuntimeKeyIsValid();
}

void AsynchronousTextureLoader::OnLoaded(const Engine::AssetReference& reference, ResourceLoadingResult result,
                                         Engine::Texture* texture) {
    // An answer to a request that was given back says nothing about the load that may run now.
    if (result != ResourceLoadingResult::LoadedAndImmediatelyUnloaded)
        _isTextureLoading = false;
    // A late answer for an earlier texture has another GUID and isn't applied.
    if (result == ResourceLoadingResult::Success && reference.AssetGuid() == _textureReference.AssetGuid()) {
        _loadedTexture = texture;
        for (const auto& renderer : _targetRenderers)
            if (renderer && renderer->sharedMaterial &&
                renderer->sharedMaterial->properties.HasTexture(ShaderFieldStringName()))
                renderer->OverrideTexture(ShaderFieldStringName(), texture);
    }
    // Raised for failures and outdated answers too, so listeners must check the result before
    // using the texture.
    OnTextureLoadingFinished.Raise(ShaderFieldStringName(), result, texture, _targetRenderers);
}

} // namespace Game::Addressables
