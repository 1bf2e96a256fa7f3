/*
 * Keeps one asset reference with its current request, and swaps both safely when the owner picks
 * another asset. The base template handles the change, the giving back and the reports to the
 * analyzer; the derived classes add factories that fix what is loaded and where it appears. An
 * owner creates a wrapper through a factory, calls SetAssetReference as often as it likes, and
 * clears it with Dispose or by destroying it.
 */
#pragma once

#include "core/assets/AsyncRequestId.h"
#include "core/assets/DisplayTargets.h"
#include "engine/assets/AssetReference.h"
#include "engine/base/Event.h"
#include "engine/object/Object.h"
#include "engine/object/Ref.h"

#include <cstdint>
#include <memory>
#include <string>

namespace Engine {
class SceneObject;
}

namespace Game {

// None is also what a wrapper falls back to when it is given an invalid reference, whatever
// context came with it.
enum class GameResourceUsageContext : std::int32_t { None = 0, UI_Screen = 1, UI_Tab = 2, Battle = 100, Preset = 101 };

namespace Addressables {

// Holds the one asset that its owner shows now. A new reference gives the previous request back and starts loading; an
// empty one only gives back, and clears what the owner shows. The owner hears of the result unless it destroyed the
// wrapper before.
template <class TReference>
class AssetReferenceWrapperBase : public Engine::Object {
public:
    using ReferenceAction = Engine::Action<const TReference&>;
    // Gets the reference that this load was for, which may no longer be the current one.
    template <class TAsset>
    using FinishedAction = Engine::Action<const TReference&, ResourceLoadingResult, TAsset*>;

    // A wrapper built this way has no plan: a new reference raises the event, but a load starts
    // only if a handler starts it. The factories add that handler.
    explicit AssetReferenceWrapperBase(const Engine::Object* contextObject, ReferenceAction updateProcessor = {});
    // Gives the current request back without raising the event, so neither the owner's actions nor
    // the display are touched.
    ~AssetReferenceWrapperBase() override;

    const TReference& AssetReference() const { return _assetReference; }
    void SetAssetReference(const TReference& reference,
                           GameResourceUsageContext usageContext = GameResourceUsageContext::None);
    // Clears the wrapper but leaves it usable: a later SetAssetReference loads again. The check
    // makes a second call do nothing, where setting an empty reference again would raise the event
    // once more.
    virtual void Dispose() {
        if (_assetReference.RuntimeKeyIsValid())
            SetAssetReference({});
    }

    // In seconds, for the last load that was answered, failed ones included; 0 before the first
    // answer.
    float LastRequestLoadingTime() const { return _lastRequestLoadingTime; }
    std::uint64_t InstanceId() const { return _instanceId; }
    const std::string& ContextObjectInfo() const { return _contextObjectInfo; }

    // Called on construction and again whenever the analyzer is reinitialized, so it must bear
    // being repeated.
    void RegisterSelfInAnalyzer();

    // After each change of the reference.
    Engine::Event<const TReference&> ReferenceUpdateProcessor;

protected:
    // How one kind of wrapper loads, and what it drives meanwhile.
    template <class TAsset>
    struct Plan;

    // Plan is defined in the .cpp, so only the factories there can call this. TWrapper must be
    // constructible from the context object alone.
    template <class TWrapper, class TAsset>
    static std::unique_ptr<TWrapper> Create(const Engine::Object* contextObject, Plan<TAsset> plan);

private:
    // Has to be a handler of the event, not part of SetAssetReference, because the asset type is
    // known to the plan and not to this class.
    template <class TAsset>
    void Process(const std::shared_ptr<const Plan<TAsset>>& plan, const TReference& reference);
    // May run when another reference is already current, which is why it gets its own.
    template <class TAsset>
    void Finish(const Plan<TAsset>& plan, const TReference& reference, float loadingTime, ResourceLoadingResult result,
                TAsset* asset);

    // Either has a valid key or is default-constructed; invalid references are not stored as they
    // come.
    TReference _assetReference;
    GameResourceUsageContext _usageContext = GameResourceUsageContext::None;
    // Belongs to _assetReference: Unload gets the two as a pair, so the loader is handed this very
    // field to fill.
    AsyncRequestId _lastAsyncRequestId;
    float _lastRequestLoadingTime = 0;
    std::uint64_t _instanceId;
    // A text made at construction, so it doesn't depend on the context object's lifetime.
    std::string _contextObjectInfo;
};

// Inherits the base constructor, which Create relies on to build it.
class AssetReferenceWrapper : public AssetReferenceWrapperBase<Engine::AssetReference> {
public:
    using AssetReferenceWrapperBase::AssetReferenceWrapperBase;
    using Pointer = std::unique_ptr<AssetReferenceWrapper>;

    static Pointer CreateSceneObjectWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                            FinishedAction<Engine::SceneObject> finished);
    static Pointer CreateTextureFromAnySourceWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                                     FinishedAction<Engine::Texture> finished);
    static Pointer CreateTextureWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                        FinishedAction<Engine::Texture> finished);
    static Pointer CreateSpriteWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                       FinishedAction<Engine::Sprite> finished);

    // These clear the target, load, and fill it. A fast load appears at once, a slow one fades in.
    static Pointer CreateCustomMeshUIElementWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                                    Engine::Ref<ICustomMeshTarget> target,
                                                    Engine::Ref<ICanvasGroup> canvasGroup = {},
                                                    Engine::Ref<ILoadingSpinner> loadingSpinner = {},
                                                    FinishedAction<Engine::Texture> finished = {});
    static Pointer CreateDefaultImageWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                             Engine::Ref<IImageTarget> target, Engine::Ref<ICanvasGroup> canvasGroup,
                                             Engine::Ref<ILoadingSpinner> loadingSpinner,
                                             FinishedAction<Engine::Sprite> finished = {});
    // For a display that needs neither fade nor spinner: the target is emptied, and the sprite
    // appears when loaded.
    static Pointer CreateDefaultImageWrapper(const Engine::Object* contextObject, Engine::Ref<IImageTarget> target,
                                             FinishedAction<Engine::Sprite> finished = {});
};

// Its reference needs a sprite name besides the key; without one the owner hears of the change,
// but no load starts.
class AssetReferenceSpriteWrapper : public AssetReferenceWrapperBase<Engine::AssetReferenceSprite> {
public:
    using AssetReferenceWrapperBase::AssetReferenceWrapperBase;

    static std::unique_ptr<AssetReferenceSpriteWrapper> CreateSpriteWrapper(const Engine::Object* contextObject,
                                                                            ReferenceAction referenceSet,
                                                                            FinishedAction<Engine::Sprite> finished);
};

// Follows the same rule as the sprite wrapper: a key without a sprite name starts no load.
class AssetReferenceAtlasedSpriteWrapper : public AssetReferenceWrapperBase<Engine::AssetReferenceAtlasedSprite> {
public:
    using AssetReferenceWrapperBase::AssetReferenceWrapperBase;

    static std::unique_ptr<AssetReferenceAtlasedSpriteWrapper>
    CreateSpriteWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                        FinishedAction<Engine::Sprite> finished);
};

} // namespace Addressables
} // namespace Game
