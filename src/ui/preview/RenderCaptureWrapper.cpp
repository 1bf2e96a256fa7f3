/*
 * Ties a request for a preview to the image that shows it, and holds the texture and outline
 * material until Release. The static wrapper asks for a picture, marks the request with a token,
 * and drops an answer whose token has expired; it asks again whenever the manager reports a new
 * screen size. The dynamic wrapper prepares a section once, then passes each draw on to the
 * manager and shows the image after the first. A new request or preparation starts with Release,
 * so one wrapper holds one preview at a time.
 */
#include "ui/preview/RenderCaptureWrapper.h"

#include "config/ids/IdExtensions.h"
#include "content/look/RenderEntityOutlinePreset.h"
#include "core/assets/AddressablesConfig.h"
#include "core/assets/GameResources.h"
#include "core/assets/RenderTextureManager.h"
#include "core/pools/ObjectsPool.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/ui/RectTransform.h"

namespace Game::UI {

namespace {

Data::RenderEntityOutlinePresetId OutlineOf(const RenderCharacterDisplayData& data) {
    return data.options.outlinePresetId;
}

Data::RenderEntityOutlinePresetId OutlineOf(const RenderWeaponDisplayData& data) {
    return data.outlinePresetId;
}

// The catch-all for hats and modules, which carry no outline. Overload resolution prefers the two
// functions above for characters and weapons.
template <class TDisplayData>
Data::RenderEntityOutlinePresetId OutlineOf(const TDisplayData&) {
    return {};
}

float FadeThreshold() {
    return AddressablesConfig::Instance().FadeDisplayLoadingTimeThreshold();
}

} // namespace

RenderCaptureWrapper::RenderCaptureWrapper(AsynchronousRawImage* targetImage, UI::UsageContext usageContext)
    : _asynchronousTargetImage(targetImage), _usageContext(usageContext) {}

RenderCaptureWrapper::~RenderCaptureWrapper() = default;

void RenderCaptureWrapper::Release() {
    RenderCaptureManager::ReleaseRenderTexture(_renderTexture);
    SetOutline(nullptr);
}

void RenderCaptureWrapper::SetOutline(Engine::Material* material) {
    // With neither a new nor an old outline the image is left alone, so a material it has from
    // elsewhere stays.
    if (_asynchronousTargetImage && (material || _outline))
        _asynchronousTargetImage->SetMaterial(material);
    // The image has its new material before the old one goes back to the pool, where it may be
    // given to another user.
    ObjectsPool::MaterialInstances().Release(std::exchange(_outline, material));
}

template <class TDisplayData>
void RenderCaptureWrapper::ApplySceneOutline(const std::vector<TDisplayData>& displayData) {
    // One material covers the whole picture, so the first fitting preset ends the search: of three
    // models with no outline, A and B, the picture gets A. Presets for single entities are passed
    // over here, and RenderCharacter applies them to its renderers.
    for (const TDisplayData& data : displayData) {
        const auto* preset = RenderEntityOutlinePresetIdExtensions::GetData(OutlineOf(data));
        if (!preset || preset->OutlineMode() != RenderEntityOutlinePreset::Mode::EntireScene ||
            !preset->RenderImageMaterial())
            continue;
        // Colours and sizes are set on a material taken from the pool, not on the preset's own,
        // which other previews may use at the same time.
        Engine::Material* material = ObjectsPool::MaterialInstances().Get(preset->RenderImageMaterial());
        for (const auto& [name, color] : preset->ColorsInfo())
            material->properties.SetColor(name, color);
        for (const auto& [name, size] : preset->SizeInfo())
            material->properties.SetFloat(name, size);
        SetOutline(material);
        return;
    }
}

template <class TDisplayData>
void StaticRenderCaptureWrapper::RequestStaticRender(ERenderSceneType sceneType,
                                                     const std::vector<TDisplayData>& displayData, int textureWidth,
                                                     int textureHeight,
                                                     const RenderSceneLighting* lightingOverrideTemplate,
                                                     Callback callback) {
    // Ends the request before: its texture, its token and its place among the listeners for the
    // screen size.
    Release();
    RenderCaptureManager* manager = RenderCaptureManager::Instance();
    if (!manager)
        return;
    if (_asynchronousTargetImage)
        _asynchronousTargetImage->ShowLoading();
    ApplySceneOutline(displayData);
    // Runs now and again after each change of screen size, so it copies its arguments. Of the
    // lighting only the pointer is copied: the template must live until Release. The caller's
    // callback runs after each of these draws too.
    const Engine::Action<> draw = [=, this] {
        // Replacing the token expires the one before, so of two draws under way only the later is
        // shown. The wrapper is its sole owner, and its end expires the token as well.
        _lastRenderRequest = std::make_shared<int>();
        RenderCaptureManager::Instance()->RequestStaticRender(
            sceneType, lightingOverrideTemplate, displayData, {textureWidth, textureHeight},
            [this, request = std::weak_ptr(_lastRenderRequest), callback](float elapsedSeconds,
                                                                          Engine::RenderTexture* texture) {
                // Tested before anything of the wrapper is touched, since it may be gone by now.
                // The texture still belongs to this callback, so it is given back here.
                if (request.expired()) {
                    RenderCaptureManager::ReleaseRenderTexture(texture);
                    return;
                }
                ProcessStaticRenderResponse(elapsedSeconds, texture);
                callback(texture);
            },
            UsageContext());
    };
    manager->OnScreenResized.Add(draw);
    // Kept so that Release can take the same action off the event.
    _draw = draw;
    draw();
}

void StaticRenderCaptureWrapper::ProcessStaticRenderResponse(float elapsedSeconds, Engine::RenderTexture* texture) {
    // The old picture stays up until the new one is here, and it is released after the image has
    // changed over. On a redraw for a new screen size the image therefore doesn't go blank.
    Engine::RenderTexture* before = std::exchange(_renderTexture, texture);
    if (_asynchronousTargetImage)
        _asynchronousTargetImage->Show(texture, elapsedSeconds < FadeThreshold());
    RenderCaptureManager::ReleaseRenderTexture(before);
}

void StaticRenderCaptureWrapper::Release() {
    RenderCaptureWrapper::Release();
    // From here on, answers still under way find their token expired.
    _lastRenderRequest.reset();
    // The action is set only by a request that found a manager, so without one there is no
    // subscription to undo.
    if (RenderCaptureManager* manager = _draw ? RenderCaptureManager::Instance() : nullptr)
        manager->OnScreenResized.Remove(_draw);
    _draw = {};
    if (_asynchronousTargetImage)
        _asynchronousTargetImage->Hide();
}

template <class TDisplayData>
void DynamicRenderCaptureWrapper::Prepare(ERenderSceneType sceneType, const std::vector<TDisplayData>& displayData,
                                          int textureWidth, int textureHeight,
                                          const RenderSceneLighting* lightingOverrideTemplate,
                                          const RenderSceneParams& sceneParams) {
    Release();
    RenderCaptureManager* manager = RenderCaptureManager::Instance();
    if (!manager)
        return;
    ApplySceneOutline(displayData);
    _renderSceneType = sceneType;
    _scenePreparationRequestTime = GameResources::CurrentTime();
    // It may be loaded before the section is known.
    const auto loadedSection = std::make_shared<int>(-1);
    // Raises the event only for the section this wrapper holds. During the call below that is
    // still -1, so an early answer is not told yet.
    const auto tell = [this](int section) {
        if (IsScenePrepared() && section == _renderSectionIndex)
            OnSceneLoaded.Raise();
    };
    // If section 2 loads within this call, its number is noted but not told, and the last lines of
    // the method raise the event once the index is 2. If it loads later, the note is still -1
    // there, and the callback raises it. Either way it is raised once. The note is shared because
    // the callback can outlive this method.
    const auto [texture, section] = manager->PrepareDynamicScene(
        sceneType, lightingOverrideTemplate, displayData, {textureWidth, textureHeight},
        [=](int loaded) {
            *loadedSection = loaded;
            tell(loaded);
        },
        UsageContext(), sceneParams);
    _renderTexture = texture;
    _renderSectionIndex = texture ? section : -1;
    if (texture && *loadedSection == section)
        tell(section);
}

void DynamicRenderCaptureWrapper::SetEnabled(bool value) {
    if (_isEnabled == value)
        return;
    _isEnabled = value;
    if (!_asynchronousTargetImage)
        return;
    // The wait counts from Prepare to the first draw, and the image is told whether it stayed
    // within the threshold.
    if (value)
        _asynchronousTargetImage->Show(_renderTexture,
                                       GameResources::CurrentTime() - _scenePreparationRequestTime <= FadeThreshold());
    else
        _asynchronousTargetImage->Hide();
}

void DynamicRenderCaptureWrapper::RequestDynamicRender() {
    // Another window may have another layout.
    if (_renderTexture && _asynchronousTargetImage) {
        // Asked for in each call, so the texture follows the image when its layout changes.
        const Engine::Vector2 room = _asynchronousTargetImage->GetRectTransform().Size();
        RenderTextureManager::ChangeRoom(*_renderTexture, static_cast<int>(room.x), static_cast<int>(room.y));
    }
    if (RenderCaptureManager* manager = RenderCaptureManager::Instance())
        manager->RequestDynamicRender(_renderSceneType, _renderTexture, _renderSectionIndex);
    // After the draw was asked for, so that the image isn't switched on ahead of it. In later
    // frames this returns at once.
    SetEnabled(true);
}

void DynamicRenderCaptureWrapper::Release() {
    RenderCaptureWrapper::Release();
    SetEnabled(false);
    // Needs the scene type and section, so they are reset only afterwards. Without that, the
    // models would stay in the manager's scene after their preview has ended.
    if (IsScenePrepared() && RenderCaptureManager::HasInstance())
        RenderCaptureManager::Instance()->ClearScene(_renderSceneType, _renderSectionIndex);
    _renderSceneType = ERenderSceneType::None;
    _renderSectionIndex = -1;
}

void DynamicCharactersRenderCaptureWrapper::PrepareDynamicScene(
    ERenderSceneType sceneType, const std::vector<RenderCharacterDisplayData>& displayData, int textureWidth,
    int textureHeight, const RenderSceneParams& sceneParams, const RenderSceneLighting* lightingOverrideTemplate) {
    Prepare(sceneType, displayData, textureWidth, textureHeight, lightingOverrideTemplate, sceneParams);
}

CharactersRenderSceneDisplayController*
DynamicCharactersRenderCaptureWrapper::RenderSceneCharacterDisplayController() const {
    // Before preparation the type is None, for which no scene is found, so the result is null. It
    // is also null for a scene whose controller is of another class.
    const RenderCaptureManager* manager = RenderCaptureManager::Instance();
    return manager ? manager->GetSceneDisplayController<CharactersRenderSceneDisplayController>(_renderSceneType)
                   : nullptr;
}

void DynamicWeaponsRenderCaptureWrapper::PrepareDynamicScene(ERenderSceneType sceneType,
                                                             const std::vector<RenderWeaponDisplayData>& displayData,
                                                             int textureWidth, int textureHeight,
                                                             const RenderSceneLighting* lightingOverrideTemplate) {
    Prepare(sceneType, displayData, textureWidth, textureHeight, lightingOverrideTemplate, {});
}

// Prepare needs no such lines: its only callers are the two methods above, in this same source
// file.
#define STATIC(TDisplayData)                                                                                           \
    template void StaticRenderCaptureWrapper::RequestStaticRender(ERenderSceneType, const std::vector<TDisplayData>&,  \
                                                                  int, int, const RenderSceneLighting*, Callback);
STATIC(RenderCharacterDisplayData)
STATIC(RenderWeaponDisplayData)
STATIC(RenderHatDisplayData)
STATIC(RenderModuleDisplayData)
#undef STATIC

} // namespace Game::UI
