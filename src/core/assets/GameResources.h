#pragma once

#include "core/assets/AsyncRequestId.h"
#include "core/frame/Singletons.h"
#include "engine/assets/AssetReference.h"

#include <map>
#include <set>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace Engine {
class Sprite;
class Texture;
} // namespace Engine

namespace Game {

// The one place through which the game loads assets while it runs. Each asset is loaded once however many ask for it,
// is counted, and is released some time after the last holder gave it back. References with the same key are the same
// asset.
class GameResources : public Utils::SingletonCrossSceneAutoCreate<GameResources> {
    REFLECTED(GameResources)

public:
    static constexpr float ZERO_TIME = 0;

    // Gets the seconds that the loading took, how it ended, and the asset if there is one.
    template <class T>
    using LoadedAction = Engine::Action<float, ResourceLoadingResult, T*>;

    struct AssetReferenceUsageData {
        const Engine::AssetReference* AssetReference;
        Engine::Object* Object;
        int UsageCounter;
    };

    // Releases that wait for their time, in the order in which they came.
    class UnloadQueue {
    public:
        static constexpr int CAPACITY_INCREMENT = 300;

        UnloadQueue();

        void Enqueue(const Engine::AssetReference& reference, float releaseTime);
        const Engine::AssetReference* Dequeue();
        // Of the oldest entry; the largest float when there is none.
        float NextTimeValue() const { return _timers[_firstIndex]; }
        std::string GenerateStatusString(bool forcedFull = false) const;

    private:
        void Extend();

        std::vector<float> _timers;
        std::vector<const Engine::AssetReference*> _references;
        int _capacity = CAPACITY_INCREMENT;
        int _itemsAmount = 0;
        int _firstIndex = 0;
        int _nextFreeIndex = 0;
    };

    // Each writes the new request's id over the given one, which must have been given back before, and may call back
    // before it returns.
    void LoadSceneObject(AsyncRequestId& id, const Engine::AssetReference& reference,
                         LoadedAction<Engine::SceneObject> loaded);
    void LoadSprite(AsyncRequestId& id, const Engine::AssetReferenceSprite& reference,
                    LoadedAction<Engine::Sprite> loaded);
    void LoadSprite(AsyncRequestId& id, const Engine::AssetReferenceAtlasedSprite& reference,
                    LoadedAction<Engine::Sprite> loaded);
    // The sprite that a template carries; with a sub-object name, the atlas's sprite of that name.
    void LoadSprite(AsyncRequestId& id, const Engine::AssetReference& reference, LoadedAction<Engine::Sprite> loaded);
    void LoadTexture(AsyncRequestId& id, const Engine::AssetReferenceTexture2D& reference,
                     LoadedAction<Engine::Texture> loaded);
    // The texture that a template carries.
    void LoadTexture(AsyncRequestId& id, const Engine::AssetReference& reference, LoadedAction<Engine::Texture> loaded);
    // The same, or the texture of the sprite that the template carries.
    void LoadTextureFromAnySource(AsyncRequestId& id, const Engine::AssetReference& reference,
                                  LoadedAction<Engine::Texture> loaded);

    // Gives a request back, also while it is still loading, and sets the id to none.
    void Unload(AsyncRequestId& id, const Engine::AssetReference& reference);

    // Seconds on a clock that never stops.
    static float CurrentTime();

    // For diagnostics.
    std::string GenerateAssetReferencesUsageString() const;
    std::string GenerateLoadingInProgressString() const;
    std::string GeneratePendingUnloadsString() const;
    std::string GenerateRenderTexturesUsageString() const;
    std::string GenerateLoadingTimersString() const;
    std::string GenerateDelayedUnloadsString() const { return _delayedUnloadQueue.GenerateStatusString(); }

    void Update() override;

private:
    struct Request {
        AsyncRequestId id;
        const Engine::AssetReference* reference;
        const Engine::Type* type;
        LoadedAction<Engine::Object> loaded;
    };

    void LoadObject(AsyncRequestId& id, const Engine::AssetReference& reference, const Engine::Type& type,
                    LoadedAction<Engine::Object> loaded);
    void Dispatch(const Request& request);
    bool TryUseExistingObject(const Request& request);
    bool TryAddDelayedLoading(const Request& request);
    void DoLoadObject(const Request& request);
    void FinishLoading(const Request& request, Engine::LoadOperation& operation);
    void MarkLoading(const Request& request);
    void UnmarkLoading(const Request& request);
    void Answer(const Request& request, ResourceLoadingResult result, Engine::Object* object);

    void ScheduleUnload(const Engine::AssetReference& reference);
    void DoUnload(const Engine::AssetReference& reference);

    // The loader's own reference to the asset, through which it is loaded and released.
    const Engine::AssetReference& WithoutSubObject(const Engine::AssetReference& reference);

    std::set<AsyncRequestId> _asyncRequestsLoadingInProgress;
    std::unordered_set<std::string> _assetGUIDsLoadingInProgress;
    std::map<AsyncRequestId, const Engine::AssetReference*> _loadingAssetsPendingUnloads;
    // Of every request that waits for its asset or holds it. One that failed has none: it has nothing to give back.
    std::map<AsyncRequestId, float> _loadingStartTime;
    std::map<std::string, AssetReferenceUsageData> _referenceUsageData;
    std::unordered_map<std::string, std::vector<Request>> _delayedReferenceLoading;
    UnloadQueue _delayedUnloadQueue;
    std::unordered_map<std::string, Engine::AssetReference> _assetReferecesWithoutSubObjectCache;
};

} // namespace Game
