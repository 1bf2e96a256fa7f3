/*
 * Shows pictures that arrive after their element does, with an optional fade and spinner. Elements
 * with an asset reference create one wrapper in Initialize and hand it each reference to load; its
 * callback then raises the element's finishing event. The raw image has no wrapper and is driven
 * by its owner through Show, ShowLoading and Hide. The parallax counts the finishing events of its
 * layers and raises its own once all have reported.
 */
#include "ui/widgets/images/AsynchronousGraphics2D.h"

#include "engine/base/Log.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/reflect/RemoteReference.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/SmallAnimators.h"
#include "ui/widgets/images/CustomMeshUIElement.h"

DEFINE_REMOTE_REFERENCE(Game::UI::AsynchronousParallax)
DEFINE_REMOTE_REFERENCE(Game::UI::AsynchronousImage)

namespace Game::UI {

using Engine::AssetReference;

REFLECT(AsynchronousGraphics2D, Engine::UIBehaviour, FIELD(_customCanvasGroup, Engine::MayBeMissing),
        FIELD(_spinner, Engine::MayBeMissing), FIELD(_loadingEffects))
REFLECT(AsynchronousAsset, AsynchronousGraphics2D, FIELD(_assetReference), FIELD(_usageContext))
REFLECT(AsynchronousImage, AsynchronousAsset, FIELD(_image, Engine::MayBeMissing), FIELD(_imageType))
REFLECT(AsynchronousCustomMeshUIElement, AsynchronousAsset, FIELD(_customMeshUIElement))
REFLECT(AsynchronousRawImage, AsynchronousGraphics2D, FIELD(_image, Engine::MayBeMissing))
REFLECT(AsynchronousParallax, Engine::Component, FIELD(_images))

namespace {

// What the template names, or else the component on the same object.
template <class T>
T& Find(T*& component, const Engine::Component& owner) {
    // The result is kept in the caller's field, so the search runs once. If the object has no such
    // component, one is added, and the reference returned is therefore usable in any case.
    if (!component)
        component = owner.GetComponent<T>();
    if (!component)
        component = &owner.GetSceneObject().AddComponent<T>();
    return *component;
}

} // namespace

bool AsynchronousGraphics2D::HasLoadingEffect(LoadingEffect effect) const {
    // The effects are bits: with both set the value is 3, and 3 & 2 is not 0, so the spinner is
    // on. Asking for None gives false.
    return (static_cast<int>(_loadingEffects) & static_cast<int>(effect)) != 0;
}

void AsynchronousGraphics2D::Initialize() {
    if (_isInitialized)
        return;
    _isInitialized = true;
    // With Fade the group starts hidden, so that there is something to fade in; without it the
    // group is shown from the start.
    if (_customCanvasGroup)
        _customCanvasGroup->SetShown(!HasLoadingEffect(LoadingEffect::Fade), Fade::None);
    SetSpinning(false);
}

void AsynchronousGraphics2D::SetSpinning(bool isLoading) {
    if (!_spinner)
        return;
    if (isLoading)
        _spinner->Show();
    else
        _spinner->Hide();
}

void AsynchronousAsset::Initialize() {
    // Has to come before the base call, which sets the flag; after it, the wrapper would never be
    // created.
    if (IsInitialized())
        return;
    AsynchronousGraphics2D::Initialize();
    // Without a valid reference there is nothing to wait for, so whatever the template shows is
    // removed.
    if (!_assetReference.RuntimeKeyIsValid())
        Clear();
    _assetReferenceWrapper =
        CreateWrapper([this](const AssetReference& reference) { OnAssetReferenceUpdated.Raise(reference); },
                      HasLoadingEffect(LoadingEffect::Fade) ? CustomCanvasGroup() : nullptr,
                      HasLoadingEffect(LoadingEffect::DisplayLoadingSpinner) ? Spinner() : nullptr);
}

void AsynchronousAsset::Load(const AssetReference& reference, GameResourceUsageContext context) {
    // Load may come before Awake, and the wrapper used below exists only after this.
    Initialize();
    // Remembered even through Unload, so that Load without arguments can bring the same picture
    // back.
    _assetReference = reference;
    _usageContext = context;
    _assetReferenceWrapper->SetAssetReference(reference, context);
}

// Also works before Initialize, when there is no wrapper yet. The wrapper itself is kept, and the
// next Load uses it again.
void AsynchronousAsset::Unload() {
    if (_assetReferenceWrapper)
        _assetReferenceWrapper->Dispose();
    Clear(); // also what it was shown without loading
    SetSpinning(false);
}

float AsynchronousAsset::LastRequestLoadingTime() const {
    return _assetReferenceWrapper ? _assetReferenceWrapper->LastRequestLoadingTime() : 0;
}

Engine::UIImage& AsynchronousImage::Image() const {
    return Find(_image, *this);
}

void AsynchronousImage::Show(Engine::Sprite* sprite) {
    Unload(); // or the same reference wouldn't be loaded again
    ShowAsset(sprite);
}

void AsynchronousImage::ShowAsset(Engine::Sprite* sprite) {
    Image().Show(sprite);
}

AsynchronousAsset::Wrapper::Pointer AsynchronousImage::CreateWrapper(Wrapper::ReferenceAction referenceSet,
                                                                     UI::CustomCanvasGroup* group,
                                                                     LoadingSpinner* spinner) {
    return Wrapper::CreateDefaultImageWrapper(
        this, std::move(referenceSet), this, group, spinner,
        [this](const AssetReference& reference, ResourceLoadingResult result, Engine::Sprite* sprite) {
            // Listeners run before the type is put back, so a type they set on the image is
            // replaced by _imageType.
            OnImageLoadingFinished.Raise(reference, result, sprite);
            SetImageType(_imageType);
        });
}

CustomMeshUIElement& AsynchronousCustomMeshUIElement::Element() const {
    return Find(_customMeshUIElement, *this);
}

Engine::Graphic& AsynchronousCustomMeshUIElement::Drawn() const {
    return Element();
}

Engine::Material* AsynchronousCustomMeshUIElement::GetMaterial() const {
    // Goes past Drawn, which the base class would ask, to reach the material that was assigned.
    return Element().OriginalMaterial();
}

void AsynchronousCustomMeshUIElement::SetMaterial(Engine::Material* value) {
    Element().SetOriginalMaterial(value);
}

Engine::Texture* AsynchronousCustomMeshUIElement::ShownAsset() const {
    return Element().GetTexture();
}

void AsynchronousCustomMeshUIElement::ShowAsset(Engine::Texture* texture) {
    Element().SetTexture(texture);
    // Without a texture the element is switched off, so that no bare shape is drawn.
    Element().SetEnabled(texture != nullptr);
}

void AsynchronousCustomMeshUIElement::Initialize() {
    // Checked before the base call, after which IsInitialized is true and the message would never
    // appear.
    if (!IsInitialized() && !_assetReference.RuntimeKeyIsValid())
        Engine::Log::Info("not valid");
    AsynchronousAsset::Initialize();
}

AsynchronousAsset::Wrapper::Pointer
AsynchronousCustomMeshUIElement::CreateWrapper(Wrapper::ReferenceAction referenceSet, UI::CustomCanvasGroup* group,
                                               LoadingSpinner* spinner) {
    return Wrapper::CreateCustomMeshUIElementWrapper(
        this, std::move(referenceSet), this, group, spinner,
        [this](const AssetReference& reference, ResourceLoadingResult result, Engine::Texture* texture) {
            OnTextureLoadingFinish.Raise(reference, result, texture);
        });
}

Engine::RawImage& AsynchronousRawImage::Image() const {
    return Find(_image, *this);
}

void AsynchronousRawImage::Initialize() {
    AsynchronousGraphics2D::Initialize();
    // Not covered by the base class's guard, so it runs again on each call and follows the texture
    // of that moment.
    Image().SetEnabled(Image().GetTexture() != nullptr);
}

void AsynchronousRawImage::SetTexture(Engine::Texture* texture) {
    Image().SetTexture(texture);
    Image().SetEnabled(texture != nullptr);
}

void AsynchronousRawImage::Show(bool forceImmediately) {
    // A second Show doesn't fade again. The overload with a texture has already swapped the
    // picture by then, so new textures still appear.
    if (_isShowing)
        return;
    Initialize();
    if (CustomCanvasGroup())
        CustomCanvasGroup()->Show(FadeUnless(forceImmediately || !HasLoadingEffect(LoadingEffect::Fade)));
    SetSpinning(false);
    _isShowing = true;
}

void AsynchronousRawImage::Show(Engine::Texture* texture, bool forceImmediately) {
    SetTexture(texture);
    Show(forceImmediately);
}

void AsynchronousRawImage::ShowLoading() {
    if (HasLoadingEffect(LoadingEffect::DisplayLoadingSpinner))
        SetSpinning(true);
    // Also resets _isShowing, so that the next Show takes effect and can fade in again.
    Clear();
}

void AsynchronousRawImage::Hide() {
    SetSpinning(false);
    Clear();
}

void AsynchronousRawImage::Clear() {
    // Does nothing unless Show came first; a texture given only through SetTexture stays.
    if (!_isShowing)
        return;
    _isShowing = false;
    SetTexture(nullptr);
    if (CustomCanvasGroup())
        CustomCanvasGroup()->Hide(Fade::None);
}

void AsynchronousParallax::Init() {
    // Has to precede Load, or the layers' reports are missed. A second call would subscribe again.
    for (AsynchronousCustomMeshUIElement* layer : _images)
        layer->OnTextureLoadingFinish.Add(this, &AsynchronousParallax::OnLayerFinished);
}

void AsynchronousParallax::Load() {
    // No layer would ever report here, so the event is raised at once and the owner doesn't wait
    // forever.
    if (_images.empty())
        return AllTexturesLoaded();
    // Both are set before the loop, so that a layer finishing inside its own Load is counted.
    _loadedCount = 0;
    _isLoading = true;
    for (AsynchronousCustomMeshUIElement* layer : _images)
        layer->Load();
}

void AsynchronousParallax::Unload() {
    // Cleared first, so that reports arriving while the layers unload are ignored.
    _isLoading = false;
    _loadedCount = 0;
    for (AsynchronousCustomMeshUIElement* layer : _images)
        layer->Unload();
}

void AsynchronousParallax::AllTexturesLoaded() {
    _isLoading = false;
    OnAllTexturesLoaded.Raise();
}

void AsynchronousParallax::OnLayerFinished(const AssetReference&, ResourceLoadingResult result, Engine::Texture*) {
    // One that is missing leaves the others as they are.
    if (_isLoading && result != ResourceLoadingResult::LoadedAndImmediatelyUnloaded && ++_loadedCount == _images.size())
        AllTexturesLoaded();
}

} // namespace Game::UI
