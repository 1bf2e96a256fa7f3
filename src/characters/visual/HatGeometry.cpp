/*
 * Puts a hat's texture on its renderers once it has loaded and tells listeners when nothing is
 * left to wait for. Awake requests it, OnReferenceSet marks a valid key as loading, and OnLoaded
 * applies the result. Without a valid key, Start reports the end instead.
 */
#include "characters/visual/HatGeometry.h"

#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"

namespace Game {

REFLECT(HatGeometry, Utils::FastBehaviour, FIELD(_mainTexture), FIELD(_hairTemplate, Engine::MayBeMissing))

void HatGeometry::Awake() {
    // Gathered before the request, as OnLoaded goes over this list; hair instantiated later isn't
    // in it.
    _renderers = GetSceneObject().GetComponentsInChildren<Engine::Renderer>();
    _arwMainTexture = Addressables::AssetReferenceWrapper::CreateTextureFromAnySourceWrapper(
        this, {this, &HatGeometry::OnReferenceSet}, {this, &HatGeometry::OnLoaded});
    _arwMainTexture->SetAssetReference(_mainTexture);
}

void HatGeometry::Start() {
    TryDispatchTexturesLoadedEvent();
}

void HatGeometry::OnDestroy() {
    OnTexturesLoaded.Clear();
    _arwMainTexture->Dispose();
}

// Can raise the event a second time, for instance from Start when the load ended before it.
void HatGeometry::TryDispatchTexturesLoadedEvent() {
    if (!_isMainTextureLoading)
        OnTexturesLoaded.Raise();
}

void HatGeometry::OnAnimatorOptimized() {
    if (_hairTemplate)
        Engine::Instantiate(*_hairTemplate, &GetTransform());
}

void HatGeometry::OnReferenceSet(const Engine::AssetReference& reference) {
    _isMainTextureLoading |= reference.RuntimeKeyIsValid();
}

void HatGeometry::OnLoaded(const Engine::AssetReference&, ResourceLoadingResult result, Engine::Texture* texture) {
    if (result == ResourceLoadingResult::Success)
        for (Engine::Renderer* renderer : _renderers)
            renderer->OverrideTexture("_MainTex", texture);
    else
        Engine::Log::Error("Hat main texture load failed");
    // Cleared before the event, so that listeners who ask LoadingInProgress get false.
    _isMainTextureLoading = false;
    OnTexturesLoaded.Raise();
}

} // namespace Game
