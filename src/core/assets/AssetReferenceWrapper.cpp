/*
 * Loads the asset behind a reference and passes it to the owner or to a display. A factory
 * describes one kind of load as a Plan, and Create hooks that plan to the wrapper's update event.
 * SetAssetReference gives back the old request, stores the new reference and raises the event;
 * Process then clears the display and starts the load, and Finish shows the asset and calls the
 * owner's handler. The request id and the reference are kept side by side, since giving an asset
 * back takes both.
 */
#include "core/assets/AssetReferenceWrapper.h"

#include "core/assets/AddressablesAnalyzer.h"
#include "core/assets/AddressablesConfig.h"
#include "core/assets/AssetReferenceHelper.h"
#include "core/assets/GameResources.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"

namespace Game::Addressables {

using Engine::Format;
using Operation = AddressablesAnalyzer::OperationType;

namespace {

// A counter of its own for each reference type, so an id tells apart wrappers of one reference
// type, while a sprite wrapper and a plain one can carry the same number.
template <class TReference>
const Engine::WorldLocal<std::uint64_t> _globalInstanceId;

AddressablesAnalyzer& Analyzer() {
    return AddressablesAnalyzer::Instance();
}

// Accepts display interfaces as well as assets: the dynamic cast finds the engine object behind
// the interface. A null pointer and an object that is no Engine::Object both print as NULL.
template <class T>
std::string Text(T* object) {
    const auto* known = dynamic_cast<const Engine::Object*>(object);
    return known ? known->ToString() : "NULL";
}

std::string Text(const Engine::AssetReference& reference) {
    return AssetReferenceHelper::ToString(reference);
}

} // namespace

// How diagnostics call what is loaded and what shows it.
struct ReportNames {
    // These steer more than the wording. With an empty target name Process logs no start and
    // Finish shows nothing, even if a target is set; with an empty asset name the end of the load
    // goes unlogged too.
    std::string_view asset, result, target, shown, kind;
};

// Has no target name, so a load with these names logs its end but drives no display.
static constexpr ReportNames spriteNames{.asset = "Sprite", .result = "loadedSprite"};
static constexpr ReportNames imageNames{"Sprite", "result sprite", "targetImage", "targetImage.sprite", "image"};
static constexpr ReportNames customMeshNames{"Texture", "result Texture", "targetCustomMeshUIElement",
                                             "targetCustomMeshUIElement.Texture", "texture"};

// The factories fill this by position, so the order of the fields matters. It is shared and
// constant: pending load callbacks hold it as well, and can still read it after the wrapper is
// gone.
template <class TReference>
template <class TAsset>
struct AssetReferenceWrapperBase<TReference>::Plan {
    // Its exact type picks the loader overload that fits TReference and TAsset. The id goes in by
    // reference, so that the loader can write the new request into the wrapper.
    void (GameResources::*load)(AsyncRequestId&, const TReference&, GameResources::LoadedAction<TAsset>);
    // Process and Finish call both actions without testing them, so an empty action has to be
    // callable.
    ReferenceAction referenceSet;
    FinishedAction<TAsset> finished;

    ReportNames names = {}; // without them nothing is reported
    Engine::Ref<IAssetTarget<TAsset>> target = {};
    Engine::Ref<ICanvasGroup> canvasGroup = {};
    Engine::Ref<ILoadingSpinner> loadingSpinner = {};
};

// The context is turned into text here and its pointer is not kept, so diagnostics can name it
// after it has been destroyed. A null context becomes UNDEFINED.
template <class TReference>
AssetReferenceWrapperBase<TReference>::AssetReferenceWrapperBase(const Engine::Object* contextObject,
                                                                 ReferenceAction updateProcessor)
    : _instanceId((*_globalInstanceId<TReference>)++),
      _contextObjectInfo(contextObject ? Format("{0} ({1})", *contextObject, contextObject->GetInstanceId())
                                       : "UNDEFINED") {
    if (updateProcessor)
        ReferenceUpdateProcessor.Add(std::move(updateProcessor));
    // Needs the id and the context text, which the initializers above have set by now.
    RegisterSelfInAnalyzer();
    AddressablesAnalyzer::onReinitialize().Add(this, &AssetReferenceWrapperBase::RegisterSelfInAnalyzer);
}

template <class TReference>
AssetReferenceWrapperBase<TReference>::~AssetReferenceWrapperBase() {
    // The analyzer's event can outlive this wrapper; a handler left in it would be called on a
    // destroyed object.
    AddressablesAnalyzer::onReinitialize().Remove(this, &AssetReferenceWrapperBase::RegisterSelfInAnalyzer);
    // The owner may be half gone already: it is told nothing.
    if (GameResources::HasInstance())
        GameResources::Instance()->Unload(_lastAsyncRequestId, _assetReference);
}

template <class TReference>
void AssetReferenceWrapperBase<TReference>::RegisterSelfInAnalyzer() {
    Analyzer().RegisterAssetReferenceWrapper(_instanceId, _contextObjectInfo);
}

template <class TReference>
void AssetReferenceWrapperBase<TReference>::SetAssetReference(const TReference& reference,
                                                              GameResourceUsageContext usageContext) {
    // The id as it was on entry. Both log entries below carry it, so they can be matched with each
    // other and with the request being replaced.
    const AsyncRequestId reported = _lastAsyncRequestId;
    Analyzer().Log(reported, Operation::ReferenceUpdateStart, [&] {
        return Format("[ARW{0}] Trying to set asset reference from {1} to {2} and usage context to {3}", _instanceId,
                      Text(_assetReference), Text(reference), Engine::EnumName(usageContext));
    });
    // The cast chooses the overload that checks the key alone. A sprite reference with a key but
    // no sprite name is therefore stored here, and it is Process, checking with the full type,
    // that declines to load it.
    const bool isValid = AssetReferenceHelper::IsVaild(static_cast<const Engine::AssetReference&>(reference));
    // Setting the current reference again keeps the running or finished load, and also the old
    // usage context. An invalid reference doesn't stop here, so clearing twice raises the event
    // twice.
    if (isValid && reference == _assetReference)
        return;
    // Must come before the assignment below: the old id has to go back together with the old
    // reference.
    if (GameResources::HasInstance())
        GameResources::Instance()->Unload(_lastAsyncRequestId, _assetReference);
    // An invalid reference is replaced by a default one, so that the stored value either has a
    // valid key or is empty.
    _assetReference = isValid ? reference : TReference();
    _usageContext = isValid ? usageContext : GameResourceUsageContext::None;
    Analyzer().Log(reported, Operation::ReferenceUpdateSuccess, [&] {
        return Format("[ARW{0}] Reference set to {1} and usage context to {2}", _instanceId, Text(_assetReference),
                      Engine::EnumName(_usageContext));
    });
    // A copy, for the handlers may set the next one.
    ReferenceUpdateProcessor.Raise(TReference(_assetReference));
}

// Builds the wrapper with no handler of its own and then adds the plan's. Nothing loads until the
// owner calls SetAssetReference.
template <class TReference>
template <class TWrapper, class TAsset>
std::unique_ptr<TWrapper> AssetReferenceWrapperBase<TReference>::Create(const Engine::Object* contextObject,
                                                                        Plan<TAsset> plan) {
    auto wrapper = std::make_unique<TWrapper>(contextObject);
    AssetReferenceWrapperBase* base = wrapper.get();
    // The bare pointer is enough here, because the handler sits in an event that is a member of
    // the wrapper it points to.
    base->ReferenceUpdateProcessor.Add([base, shared = std::make_shared<const Plan<TAsset>>(std::move(plan))](
                                           const TReference& reference) { base->Process(shared, reference); });
    return wrapper;
}

// Runs on each change of the reference, the change to an empty one included. The owner hears
// first, then the display is emptied, and then the load starts.
template <class TReference>
template <class TAsset>
void AssetReferenceWrapperBase<TReference>::Process(const std::shared_ptr<const Plan<TAsset>>& plan,
                                                    const TReference& reference) {
    // Becomes null if the wrapper is destroyed, which the owner may do in any action called below.
    // Members may be used only after testing it again.
    const Engine::Ref<AssetReferenceWrapperBase> self = this;
    plan->referenceSet(reference);
    // Clearing and hiding come before the validity check, so an empty reference also removes the
    // old asset from view. Hiding skips the fade, or the emptied target would be seen fading out.
    if (plan->target)
        plan->target->ShowAsset(nullptr);
    if (plan->canvasGroup)
        plan->canvasGroup->Hide(Fade::None);
    // Unlike the check in SetAssetReference this one uses the full type, so sprite references need
    // their sprite name too.
    if (!self || !AssetReferenceHelper::IsVaild(reference))
        return;
    if (plan->loadingSpinner)
        plan->loadingSpinner->Show();
    if (!plan->names.target.empty())
        Analyzer().Log(_lastAsyncRequestId, Operation::LoadingStart, [&] {
            return Format("{0} loading started: assetReference is {1}, targetImage is {2}", plan->names.asset,
                          Text(reference), Text(plan->target.Get()));
        });
    GameResources* loader = GameResources::Instance();
    // Without a loader no request is made, and the finished action isn't called for this
    // reference.
    if (!loader)
        return;
    (loader->*plan->load)(_lastAsyncRequestId, reference,
                          [self, plan, reference](float time, ResourceLoadingResult result, TAsset* asset) {
                              if (self)
                                  self->Finish(*plan, reference, time, result, asset);
                          });
    // Tested once more, for an answer given inside the load call could already have led the owner
    // to destroy the wrapper. The id is read after the call, when the loader has had the chance to
    // set it.
    if (self)
        Analyzer().LogAsyncRequestIdChanged(_instanceId, _lastAsyncRequestId);
}

// Handles the answer of the loader, whatever the result. The display changes on success alone; the
// log and the owner's action also get failures.
template <class TReference>
template <class TAsset>
void AssetReferenceWrapperBase<TReference>::Finish(const Plan<TAsset>& plan, const TReference& reference,
                                                   float loadingTime, ResourceLoadingResult result, TAsset* asset) {
    // Stored first, so that the finished action can already read it through
    // LastRequestLoadingTime.
    _lastRequestLoadingTime = loadingTime;
    if (result == ResourceLoadingResult::Success && !plan.names.target.empty()) {
        // Looks at the current reference, not at the one this load was for: the two differ if the
        // owner changed it in the meantime.
        if (!AssetReferenceHelper::IsVaild(_assetReference))
            Engine::Log::Error("Invalid asset reference state: {0} was loaded but asset reference is not valid anymore "
                               "({1})",
                               plan.names.kind, Text(reference));
        if (plan.target)
            plan.target->ShowAsset(asset);
        if (plan.canvasGroup) {
            // With a threshold of 0.1, a load of 0.05 seconds appears at once, while one of 0.25
            // fades in. A load of exactly the threshold fades as well, since the comparison is
            // strict.
            const float threshold = AddressablesConfig::Instance().FadeDisplayLoadingTimeThreshold();
            plan.canvasGroup->Show(FadeUnless(loadingTime < threshold));
        }
        if (plan.loadingSpinner)
            plan.loadingSpinner->Hide();
    }
    // Comes after the display was filled, so the text reports what the target holds now rather
    // than what it was meant to get.
    if (!plan.names.asset.empty())
        Analyzer().Log(_lastAsyncRequestId, Operation::LoadingFinished, [&] {
            std::string text =
                Format("{0} loading finished: assetReference is {1}, loadingResult is {2}, {3} is {4}",
                       plan.names.asset, Text(reference), Engine::EnumName(result), plan.names.result, Text(asset));
            // Left out for plain sprite loads, which have an asset name but no target to describe.
            if (!plan.names.target.empty())
                text += Format(", {0} is {1}, {2} is {3}", plan.names.target, Text(plan.target.Get()), plan.names.shown,
                               Text(plan.target ? plan.target->ShownAsset() : nullptr));
            return text;
        });
    // Comes last: the owner finds the asset already on display, and as it may destroy the wrapper
    // in this call, no member may be used afterwards.
    plan.finished(reference, result, asset);
}

// Gives no names, so the load itself isn't logged and Finish does no more than record the time and
// pass the asset on.
AssetReferenceWrapper::Pointer
AssetReferenceWrapper::CreateSceneObjectWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                                FinishedAction<Engine::SceneObject> finished) {
    return Create<AssetReferenceWrapper>(
        contextObject,
        Plan<Engine::SceneObject>{&GameResources::LoadSceneObject, std::move(referenceSet), std::move(finished)});
}

AssetReferenceWrapper::Pointer AssetReferenceWrapper::CreateTextureFromAnySourceWrapper(
    const Engine::Object* contextObject, ReferenceAction referenceSet, FinishedAction<Engine::Texture> finished) {
    return Create<AssetReferenceWrapper>(
        contextObject,
        Plan<Engine::Texture>{&GameResources::LoadTextureFromAnySource, std::move(referenceSet), std::move(finished)});
}

// Differs from the factory above in the loader method alone.
AssetReferenceWrapper::Pointer AssetReferenceWrapper::CreateTextureWrapper(const Engine::Object* contextObject,
                                                                           ReferenceAction referenceSet,
                                                                           FinishedAction<Engine::Texture> finished) {
    return Create<AssetReferenceWrapper>(
        contextObject,
        Plan<Engine::Texture>{&GameResources::LoadTexture, std::move(referenceSet), std::move(finished)});
}

// The names make Finish log the result; showing the sprite is left to the finished action.
AssetReferenceWrapper::Pointer AssetReferenceWrapper::CreateSpriteWrapper(const Engine::Object* contextObject,
                                                                          ReferenceAction referenceSet,
                                                                          FinishedAction<Engine::Sprite> finished) {
    return Create<AssetReferenceWrapper>(
        contextObject,
        Plan<Engine::Sprite>{&GameResources::LoadSprite, std::move(referenceSet), std::move(finished), spriteNames});
}

// The target name in customMeshNames is what switches on clearing, fading and the spinner's end in
// Finish.
AssetReferenceWrapper::Pointer AssetReferenceWrapper::CreateCustomMeshUIElementWrapper(
    const Engine::Object* contextObject, ReferenceAction referenceSet, Engine::Ref<ICustomMeshTarget> target,
    Engine::Ref<ICanvasGroup> canvasGroup, Engine::Ref<ILoadingSpinner> loadingSpinner,
    FinishedAction<Engine::Texture> finished) {
    return Create<AssetReferenceWrapper>(
        contextObject, Plan<Engine::Texture>{&GameResources::LoadTexture, std::move(referenceSet), std::move(finished),
                                             customMeshNames, target, canvasGroup, loadingSpinner});
}

AssetReferenceWrapper::Pointer AssetReferenceWrapper::CreateDefaultImageWrapper(
    const Engine::Object* contextObject, ReferenceAction referenceSet, Engine::Ref<IImageTarget> target,
    Engine::Ref<ICanvasGroup> canvasGroup, Engine::Ref<ILoadingSpinner> loadingSpinner,
    FinishedAction<Engine::Sprite> finished) {
    return Create<AssetReferenceWrapper>(
        contextObject, Plan<Engine::Sprite>{&GameResources::LoadSprite, std::move(referenceSet), std::move(finished),
                                            imageNames, target, canvasGroup, loadingSpinner});
}

// The canvas group and the spinner stay empty, and Process and Finish skip them.
AssetReferenceWrapper::Pointer
AssetReferenceWrapper::CreateDefaultImageWrapper(const Engine::Object* contextObject, Engine::Ref<IImageTarget> target,
                                                 FinishedAction<Engine::Sprite> finished) {
    return CreateDefaultImageWrapper(contextObject, {}, target, {}, {}, std::move(finished));
}

// Passes no names, unlike the sprite factory of AssetReferenceWrapper, so the end of the load
// isn't logged here.
std::unique_ptr<AssetReferenceSpriteWrapper>
AssetReferenceSpriteWrapper::CreateSpriteWrapper(const Engine::Object* contextObject, ReferenceAction referenceSet,
                                                 FinishedAction<Engine::Sprite> finished) {
    return Create<AssetReferenceSpriteWrapper>(
        contextObject, Plan<Engine::Sprite>{&GameResources::LoadSprite, std::move(referenceSet), std::move(finished)});
}

std::unique_ptr<AssetReferenceAtlasedSpriteWrapper> AssetReferenceAtlasedSpriteWrapper::CreateSpriteWrapper(
    const Engine::Object* contextObject, ReferenceAction referenceSet, FinishedAction<Engine::Sprite> finished) {
    return Create<AssetReferenceAtlasedSpriteWrapper>(
        contextObject, Plan<Engine::Sprite>{&GameResources::LoadSprite, std::move(referenceSet), std::move(finished)});
}

// The template bodies live in this .cpp, so other code can link against just the reference types
// listed here. A new one needs its own line.
template class AssetReferenceWrapperBase<Engine::AssetReference>;
template class AssetReferenceWrapperBase<Engine::AssetReferenceSprite>;
template class AssetReferenceWrapperBase<Engine::AssetReferenceAtlasedSprite>;

} // namespace Game::Addressables
