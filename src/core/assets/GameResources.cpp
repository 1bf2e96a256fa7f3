/*
 * Loads assets by GUID, shares each one among those who ask, and releases it when the last holder
 * has given it back. The public loads wrap the caller's action in a conversion and pass through
 * LoadObject, which refuses the request or dispatches it under a new id. It is then served by a
 * loaded asset, joined to a running load, or starts its own, and ends in Answer. Unload marks a
 * request that still loads or schedules a release; delayed releases depend on Update being called.
 */
#include "core/assets/GameResources.h"

#include "core/assets/AddressablesAnalyzer.h"
#include "core/assets/AddressablesConfig.h"
#include "core/assets/AssetReferenceHelper.h"
#include "core/assets/RenderTextureManager.h"
#include "core/assets/SpriteReference.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/world/Time.h"

#include <exception>

namespace Game {

using Addressables::AssetReferenceHelper;
using Engine::Format;
using Operation = AddressablesAnalyzer::OperationType;

REFLECT(GameResources, Engine::Component)

namespace {

std::string Text(const Engine::AssetReference& reference) {
    return AssetReferenceHelper::ToString(reference);
}

std::string Text(const Engine::Object* object) {
    return object ? object->ToString() : "NULL";
}

AddressablesAnalyzer& Analyzer() {
    return AddressablesAnalyzer::Instance();
}

template <class T>
T* ComponentOf(Engine::Object* object) {
    const auto* root = dynamic_cast<Engine::SceneObject*>(object);
    return root ? root->GetComponent<T>() : nullptr;
}

// Passes on what the asset holds instead of the asset. Nobody waits when there is no action.
template <class T, class Convert>
GameResources::LoadedAction<Engine::Object> Converting(GameResources::LoadedAction<T> loaded, Convert convert) {
    if (!loaded)
        return {};
    // The conversion runs only on a real object, so a failure reaches the caller as null. Action
    // and conversion move into the closure because the load may end after this call has returned.
    return [loaded = std::move(loaded), convert = std::move(convert)](float time, ResourceLoadingResult result,
                                                                      Engine::Object* object) {
        loaded(time, result, object ? convert(object) : nullptr);
    };
}

template <class T>
T* Cast(Engine::Object* object) {
    return dynamic_cast<T*>(object);
}

// The name is copied because the reference it came from may be gone when the load ends. The
// static_cast relies on Answer, which turns an object of another type than the requested
// SpriteAtlas into null, and on Converting, which skips null.
auto SpriteNamed(const std::string& name) {
    return [name](Engine::Object* atlas) {
        return static_cast<Engine::SpriteAtlas*>(atlas)->GetSprite(name);
    };
}

} // namespace

void GameResources::LoadSceneObject(AsyncRequestId& id, const Engine::AssetReference& reference,
                                    LoadedAction<Engine::SceneObject> loaded) {
    LoadObject(id, reference, Engine::SceneObject::StaticType,
               Converting(std::move(loaded), Cast<Engine::SceneObject>));
}

void GameResources::LoadSprite(AsyncRequestId& id, const Engine::AssetReferenceSprite& reference,
                               LoadedAction<Engine::Sprite> loaded) {
    LoadObject(id, reference, Engine::Sprite::StaticType, Converting(std::move(loaded), Cast<Engine::Sprite>));
}

void GameResources::LoadSprite(AsyncRequestId& id, const Engine::AssetReferenceAtlasedSprite& reference,
                               LoadedAction<Engine::Sprite> loaded) {
    LoadObject(id, reference, Engine::SpriteAtlas::StaticType,
               Converting(std::move(loaded), SpriteNamed(reference.SubObjectName())));
}

void GameResources::LoadSprite(AsyncRequestId& id, const Engine::AssetReference& reference,
                               LoadedAction<Engine::Sprite> loaded) {
    // The sub-object name decides whether the key is loaded as an atlas or as a SceneObject with a
    // SpriteReference. The atlas itself is counted, so two sprites from it are two holders of one
    // asset.
    if (!reference.SubObjectName().empty())
        return LoadObject(id, reference, Engine::SpriteAtlas::StaticType,
                          Converting(std::move(loaded), SpriteNamed(reference.SubObjectName())));
    LoadObject(id, reference, Engine::SceneObject::StaticType,
               Converting(std::move(loaded), [](Engine::Object* object) {
                   const auto* carrier = ComponentOf<Addressables::SpriteReference>(object);
                   return carrier ? carrier->Sprite() : nullptr;
               }));
}

void GameResources::LoadTexture(AsyncRequestId& id, const Engine::AssetReferenceTexture2D& reference,
                                LoadedAction<Engine::Texture> loaded) {
    LoadObject(id, reference, Engine::Texture::StaticType, Converting(std::move(loaded), Cast<Engine::Texture>));
}

void GameResources::LoadTexture(AsyncRequestId& id, const Engine::AssetReference& reference,
                                LoadedAction<Engine::Texture> loaded) {
    LoadObject(id, reference, Engine::SceneObject::StaticType,
               Converting(std::move(loaded), [](Engine::Object* object) {
                   const auto* carrier = ComponentOf<Addressables::TextureReference>(object);
                   return carrier ? carrier->Texture() : nullptr;
               }));
}

void GameResources::LoadTextureFromAnySource(AsyncRequestId& id, const Engine::AssetReference& reference,
                                             LoadedAction<Engine::Texture> loaded) {
    LoadObject(id, reference, Engine::SceneObject::StaticType,
               Converting(std::move(loaded), [](Engine::Object* object) -> Engine::Texture* {
                   // A TextureReference wins even when its texture is null; the sprite is tried
                   // only when that component is missing.
                   if (const auto* carrier = ComponentOf<Addressables::TextureReference>(object))
                       return carrier->Texture();
                   const auto* carrier = ComponentOf<Addressables::SpriteReference>(object);
                   return carrier && carrier->Sprite() ? carrier->Sprite()->texture : nullptr;
               }));
}

// A refused request gets the id None, is called back before this returns and enters no collection,
// so there is nothing to give back.
void GameResources::LoadObject(AsyncRequestId& id, const Engine::AssetReference& reference, const Engine::Type& type,
                               LoadedAction<Engine::Object> loaded) {
    const auto refuse = [&](ResourceLoadingResult result, std::string_view reason) {
        id = AsyncRequestId::None;
        Analyzer().Log(id, Operation::LoadingFailure, [&] {
            return Format("GameResources::LoadObject<{0}>({1}) failed: {2}", type.SimpleName(), Text(reference),
                          reason);
        });
        if (result == ResourceLoadingResult::Failure)
            Engine::Log::Error("Game resource load failed ({0}): {1}", type.SimpleName(), reason);
        loaded(ZERO_TIME, result, nullptr);
    };
    if (!AssetReferenceHelper::IsVaild(reference))
        return refuse(ResourceLoadingResult::Failure, "asset reference is invalid");
    if (!AddressablesConfig::Instance().IsLoadingAllowed(reference))
        return refuse(ResourceLoadingResult::Restricted, "this resource loading is not allowed");

    // The id is written before Dispatch, because a loaded asset is answered inside it and the
    // callback may already need the id.
    id = AsyncRequestId::Next();
    Analyzer().Log(id, Operation::LoadingStart, [&] {
        return Format("GameResources::LoadObject<{0}>({1}) called", type.SimpleName(), Text(reference));
    });
    Analyzer().Log(id, Operation::AsyncRequestIdAssing,
                   [&] { return Format("GameResources::LoadObject - assigned {0} request id", id); });
    // The request points to the cached reference and not to the caller's, which may not live until
    // the load ends.
    Dispatch({id, &WithoutSubObject(reference), &type, std::move(loaded)});
}

// A new load starts only when neither a loaded asset nor a running load can serve the request.
// While the world is not playing both are ruled out, and each request loads for itself.
void GameResources::Dispatch(const Request& request) {
    if (!TryUseExistingObject(request) && !TryAddDelayedLoading(request))
        DoLoadObject(request);
}

bool GameResources::TryUseExistingObject(const Request& request) {
    const auto used = _referenceUsageData.find(request.reference->AssetGuid());
    if (used == _referenceUsageData.end() || !Engine::World::Current().IsPlaying())
        return false;
    AssetReferenceUsageData& usage = used->second;
    // Counted before the answer, so a callback that gives the asset back at once lowers its own
    // share and not another holder's.
    ++usage.UsageCounter;
    // A request that joined a load keeps the start time it already has, so the time reported to it
    // covers its wait.
    _loadingStartTime.try_emplace(request.id, CurrentTime());
    Analyzer().Log(request.id, Operation::UseExistingObject, [&] {
        return Format("GameResources::TryUseExistingObject({0}, {1}) - using loaded object, usageCounter is {2}",
                      request.id, Text(*usage.AssetReference), usage.UsageCounter);
    });
    Answer(request, ResourceLoadingResult::Success, usage.Object);
    return true;
}

bool GameResources::TryAddDelayedLoading(const Request& request) {
    const std::string& guid = request.reference->AssetGuid();
    if (!_assetGUIDsLoadingInProgress.contains(guid) || !Engine::World::Current().IsPlaying())
        return false;
    MarkLoading(request);
    std::vector<Request>& waiting = _delayedReferenceLoading[guid];
    Analyzer().Log(request.id, Operation::DelayedLoadingAdd, [&] {
        return Format("GameResources::TryAddDelayedLoading({0}, {1}) - {2} delay loading action", request.id,
                      Text(*request.reference), waiting.empty() ? "add" : "append");
    });
    waiting.push_back(request);
    return true;
}

void GameResources::DoLoadObject(const Request& request) {
    MarkLoading(request);
    Analyzer().Log(request.id, Operation::LoadingStart,
                   [] { return std::string("GameResources::DoLoadObject - start object loading"); });
    const auto operation = request.reference->LoadAsync(*request.type);
    // The closure copies the request, since the one passed in belongs to the calling method.
    if (operation->IsValid())
        return operation->OnCompleted([this, request](Engine::LoadOperation& done) { FinishLoading(request, done); });
    Engine::Log::Error("Game resource load failed ({0}): loading operation is invalid. AsyncRequestId is {1}, "
                       "assetReference is {2}",
                       request.type->SimpleName(), request.id, Text(*request.reference));
    UnmarkLoading(request);
    Answer(request, ResourceLoadingResult::Failure, nullptr);
}

// Answers the request that started the load and those that joined it. If two joined, the count is
// 1 for the starter, then 2 and 3 as they are dispatched. After a failure all get null and nothing
// is counted.
void GameResources::FinishLoading(const Request& request, Engine::LoadOperation& operation) {
    const std::string& guid = request.reference->AssetGuid();
    Engine::Object* object = operation.Result();
    const std::string_view status = Engine::EnumName(operation.Status());
    Analyzer().Log(request.id, Operation::LoadingFinished, [&] {
        return Format("GameResources::DoLoadObject<{0}>({1}, {2}) - object loaded with {3} result and {4} status",
                      request.type->SimpleName(), request.id, Text(*request.reference), Text(object), status);
    });
    // Must come before the callbacks: one that asks for this GUID again has to find the loaded
    // asset or, after a failure, start afresh, not join a load that has ended.
    UnmarkLoading(request);
    auto result = ResourceLoadingResult::Failure;
    if (operation.Status() == Engine::LoadStatus::Succeeded && object) {
        result = ResourceLoadingResult::Success;
        // A new entry goes from 0 to 1 for the starter, and an existing one is just counted up.
        // Done before the joined requests are answered, so one that gives its share back at once
        // does not bring the count to zero.
        ++_referenceUsageData.try_emplace(guid, request.reference, object, 0).first->second.UsageCounter;
    } else {
        Engine::Log::Error("Game resource load failed ({0}): bad result (status is {1}, result is {2}). AsyncRequestId "
                           "is {3}, assetReference is {4}",
                           request.type->SimpleName(), status, Text(object), request.id, Text(*request.reference));
    }
    // Those who joined come first, in their order.
    if (auto waiting = _delayedReferenceLoading.extract(guid)) {
        // The list is already out of the map, so callbacks can make new requests without
        // disturbing this loop. Each id leaves the loading set just before its own answer; until
        // then an Unload of it, even from an earlier callback, is kept as pending.
        for (const Request& joined : waiting.mapped()) {
            _asyncRequestsLoadingInProgress.erase(joined.id);
            if (result == ResourceLoadingResult::Success)
                Dispatch(joined);
            else
                Answer(joined, result, nullptr);
        }
    }
    Answer(request, result, object);
}

void GameResources::MarkLoading(const Request& request) {
    _loadingStartTime[request.id] = CurrentTime();
    if (!_asyncRequestsLoadingInProgress.insert(request.id).second)
        Engine::Log::Error("Mark asset loading failed: async requests collection already contains same request id");
    _assetGUIDsLoadingInProgress.insert(request.reference->AssetGuid());
}

// The start time stays, because Answer still reads it and a successful request keeps it as long as
// it holds the asset.
void GameResources::UnmarkLoading(const Request& request) {
    if (_asyncRequestsLoadingInProgress.erase(request.id) == 0)
        Engine::Log::Error("Mark asset loaded failed: async requests collection does not contain required request id");
    _assetGUIDsLoadingInProgress.erase(request.reference->AssetGuid());
}

// Settles whether the request holds the asset. A success keeps its start time, by which Unload
// later recognises a holder; a request that failed or was given back while loading loses it, after
// the elapsed time has been read.
void GameResources::Answer(const Request& request, ResourceLoadingResult result, Engine::Object* object) {
    const auto started = _loadingStartTime.find(request.id);
    const float time = started == _loadingStartTime.end() ? ZERO_TIME : CurrentTime() - started->second;
    const bool isCounted = result == ResourceLoadingResult::Success;
    const bool isGivenBack = _loadingAssetsPendingUnloads.erase(request.id) > 0;
    if (isGivenBack || !isCounted)
        _loadingStartTime.erase(request.id);
    if (isGivenBack) {
        Analyzer().Log(request.id, Operation::UnloadingStart, [&] {
            return Format("Unloading just loaded asset: asyncRequestId: {0}, assetReference: {1}", request.id,
                          Text(*request.reference));
        });
        // Only a success has raised the count; after a failure a release would take away somebody
        // else's share.
        if (isCounted)
            ScheduleUnload(*request.reference);
        result = ResourceLoadingResult::LoadedAndImmediatelyUnloaded;
        object = nullptr;
    }
    if (!request.loaded)
        return;
    try {
        // The asset was loaded with the first request's type, and one that joined may have asked
        // for another. It then gets null although the result is Success, so callbacks must test
        // the object too.
        request.loaded(time, result, object && object->GetType().IsA(*request.type) ? object : nullptr);
    } catch (const std::exception& error) {
        // The others who wait for the asset must still hear of it.
        Engine::Log::Error("What asked for {0} failed: {1}", Text(*request.reference), error.what());
    }
}

// A request that still loads is noted for Answer to settle, and one that holds the asset gets a
// release scheduled. With an invalid reference nothing happens and the id stays as it was.
void GameResources::Unload(AsyncRequestId& id, const Engine::AssetReference& reference) {
    if (!AssetReferenceHelper::IsVaild(reference) || id.IsNone())
        return;
    const AsyncRequestId given = std::exchange(id, AsyncRequestId::None);
    Analyzer().Log(given, Operation::UnloadingStart,
                   [&] { return Format("GameResources::Unload({0}, {1}) called", given, Text(reference)); });
    if (!_asyncRequestsLoadingInProgress.contains(given)) {
        // A copy of an id that was given back earlier has no start time left, so one request
        // cannot lower the count twice.
        if (_loadingStartTime.erase(given) > 0)
            ScheduleUnload(reference);
    } else if (!_loadingAssetsPendingUnloads.try_emplace(given, &WithoutSubObject(reference)).second) {
        Engine::Log::Error("Failed to add pending unload with {0} requestId: already added", given);
    } else {
        Analyzer().Log(given, Operation::PendingUnloadingAdded, [&] {
            return Format("GameResources::Unload - pending unload added ({0}, {1})", given, Text(reference));
        });
    }
}

// With a delay of 5 seconds, a share given back at 20 is due at 25, and until then the asset stays
// ready for new requests. While the world is not playing or unloading is disabled, the count stays
// unchanged.
void GameResources::ScheduleUnload(const Engine::AssetReference& reference) {
    AddressablesConfig& config = AddressablesConfig::Instance();
    if (!Engine::World::Current().IsPlaying() || config.IsUnloadingDisabled())
        return;
    const Engine::AssetReference& own = WithoutSubObject(reference);
    if (config.UnloadDelay() > 0)
        _delayedUnloadQueue.Enqueue(own, CurrentTime() + config.UnloadDelay());
    else
        DoUnload(own);
}

// Several releases can fall due in one frame. The loop ends on an empty queue because
// NextTimeValue is then the largest float, and it looks at the oldest entry alone, so no later one
// overtakes it.
void GameResources::Update() {
    while (CurrentTime() > _delayedUnloadQueue.NextTimeValue())
        DoUnload(*_delayedUnloadQueue.Dequeue());
}

// Takes off one share and releases the asset when none is left. If someone asked again during the
// delay, the count had gone from 1 to 2, so the queued release brings it back to 1 and the asset
// stays.
void GameResources::DoUnload(const Engine::AssetReference& reference) {
    const auto used = _referenceUsageData.find(reference.AssetGuid());
    if (used == _referenceUsageData.end())
        return;
    // Refers to the cached reference and not to the usage entry, so it can still be used once the
    // entry is erased.
    const Engine::AssetReference& held = *used->second.AssetReference;
    const int left = --used->second.UsageCounter;
    Analyzer().Log(AsyncRequestId::None, Operation::UnloadingFinished, [&] {
        return Format("GameResources::DoUnload - references count left for {0}: {1}", Text(held), left);
    });
    if (left != 0)
        return;
    _referenceUsageData.erase(used);
    if (held.Asset())
        held.ReleaseAsset();
    else
        Engine::Log::Error("AssetReference \"{0}\" is going to be unloaded completely but asset is already NULL",
                           Text(held));
    if (held.Asset())
        Engine::Log::Error("AssetReference \"{0}\" unloaded completely but reference to it's asset is not null",
                           Text(held));
}

// Makes one reference per GUID on first use and keeps it. Requests, usage entries and the queue
// point to these, which works because an unordered_map does not move its elements when it grows.
const Engine::AssetReference& GameResources::WithoutSubObject(const Engine::AssetReference& reference) {
    const std::string& guid = reference.AssetGuid();
    return _assetReferecesWithoutSubObjectCache.try_emplace(guid, guid).first->second;
}

float GameResources::CurrentTime() {
    return static_cast<float>(Engine::Time::UnscaledTime());
}

// The name is read without a null check, since entries are made only for objects that are not
// null.
std::string GameResources::GenerateAssetReferencesUsageString() const {
    std::string text = "[ASSET REFERENCES USAGE DATA]";
    for (const auto& [guid, usage] : _referenceUsageData)
        text += Format("{0} is used {1} times\n", usage.Object->name, usage.UsageCounter);
    return text + Format("Total assets in use: {0}\n", _referenceUsageData.size());
}

std::string GameResources::GenerateLoadingInProgressString() const {
    std::string text = "[LOADING IN PROGRESS]";
    for (const AsyncRequestId& id : _asyncRequestsLoadingInProgress)
        text += Format("Loading in progress: {0}\n", id);
    return text + Format("Total assets loading: {0}\n", _asyncRequestsLoadingInProgress.size());
}

std::string GameResources::GeneratePendingUnloadsString() const {
    std::string text = "[PENDING UNLOADS]";
    for (const auto& [id, reference] : _loadingAssetsPendingUnloads)
        text += Format("Pending unload: {0}({1})\n", Text(*reference), id);
    return text + Format("Total pending unloads: {0}\n", _loadingAssetsPendingUnloads.size());
}

std::string GameResources::GenerateRenderTexturesUsageString() const {
    const auto& textures = UI::RenderTextureManager::allocatedTextures();
    std::string text = "[RENDER TEXTURES IN USE]";
    for (const Engine::RenderTexture* texture : textures)
        text += Format("Allocated RenderTexture: <color=yellow>{0}</color>\n", texture->name);
    return text + Format("Total render textures loaded: {0}\n", textures.size());
}

// Includes requests that have finished loading, as their start time lasts until the asset is given
// back.
std::string GameResources::GenerateLoadingTimersString() const {
    std::string text = "[ACTIVE LOADING TIMERS]";
    for (const auto& [id, start] : _loadingStartTime)
        text += Format("Request {0} was loadded at {1} ({2} seconds ago)\n", id, start, CurrentTime() - start);
    return text + Format("Total active loading timers: {0}\n", _loadingStartTime.size());
}

} // namespace Game
