/*
 * Keeps one disabled camera and a map of scenes, made from templates when first asked for, and
 * draws them into textures on request. A static request fills a scene with entities and draws it
 * once, when they report that they are loaded. A dynamic one is prepared first, which hands out a
 * texture and a section index, and is then drawn by repeated calls with that pair. The active
 * scene type and section record what is on show; hiding resets them, so the next dynamic request
 * shows its section again. The manager also reports a new screen size after it has settled.
 */
#include "ui/preview/RenderCaptureManager.h"

#include "core/assets/GameResources.h"
#include "core/assets/RenderTextureManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Log.h"
#include "engine/device/Device.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "engine/world/Time.h"
#include "ui/preview/RenderSceneCameraController.h"
#include "ui/preview/RenderSceneHelper.h"

namespace Game::UI {

using Engine::RenderTexture;

REFLECT(RenderCaptureManager::SceneData, Engine::NoBase, FIELD(_sceneType), FIELD(_template))
REFLECT(RenderCaptureManager, Engine::Component, FIELD(_captureCamera), FIELD(_scenesRoot), FIELD(_sceneTemplates))

namespace {

Engine::Vector2 SizeOfScreen() {
    const Engine::DeviceInfo& device = Engine::Device::Info();
    return {static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight)};
}

} // namespace

void RenderCaptureManager::Awake() {
    Singleton::Awake();
    Engine::Scenes::KeepAcrossLoads(GetSceneObject());
    _captureCamera->cullingMask = RenderSceneHelper::ActiveLayerMask;
    _captureCamera->SetEnabled(false); // it draws on request only
    _screenSize = _drawnScreenSize = SizeOfScreen();
}

// Whoever pulls the window changes it in each frame.
void RenderCaptureManager::Update() {
    // Each change of size starts the wait anew, so listeners hear once of a whole drag. If the
    // last change comes at 10.0 s, the event is raised in the first frame at or after 10.3 s.
    constexpr double restTime = 0.3; // seconds
    const double now = Engine::Time::UnscaledTime();
    // The exchange stores the new size and gives back the old one, so the comparison is between
    // this frame and the one before.
    if (const Engine::Vector2 size = SizeOfScreen(); std::exchange(_screenSize, size) != size)
        _resizedAt = now;
    // Compared with the size last reported, not the last seen: a window that is pulled and put
    // back to its old size within the wait raises nothing.
    if (_screenSize != _drawnScreenSize && now - _resizedAt >= restTime) {
        _drawnScreenSize = _screenSize;
        OnScreenResized.Raise();
    }
}

namespace {

// Left undefined in general, so a display data type without an entity stops the build instead of
// failing at run time.
template <class TDisplayData>
struct EntityFor;
template <>
struct EntityFor<RenderCharacterDisplayData> : std::type_identity<RenderCharacter> {};
template <>
struct EntityFor<RenderWeaponDisplayData> : std::type_identity<RenderWeapon> {};
template <>
struct EntityFor<RenderHatDisplayData> : std::type_identity<RenderHat> {};
template <>
struct EntityFor<RenderModuleDisplayData> : std::type_identity<RenderModule> {};
// The scene class that can hold entities for this display data. LoadScene casts to it, which
// catches a template of the wrong kind.
template <class TDisplayData>
using SceneFor = EntityRenderSceneBase<typename EntityFor<TDisplayData>::type>;

} // namespace

RenderSceneBase* RenderCaptureManager::GetScene(ERenderSceneType sceneType) const {
    const auto found = _loadedScenes.find(sceneType);
    return found == _loadedScenes.end() ? nullptr : found->second;
}

RenderSceneBase* RenderCaptureManager::InstantiateScene(ERenderSceneType sceneType) {
    // The first entry of that type wins. An entry without a template counts as none.
    const auto data = std::ranges::find(_sceneTemplates, sceneType, &SceneData::_sceneType);
    if (data == _sceneTemplates.end() || !data->_template)
        return nullptr;
    // Overwrites the map's entry without a look at what is there, so call it only after GetScene
    // has returned null, as LoadScene does.
    return _loadedScenes[sceneType] = &Utils::SceneObjectUtils::Instantiate(*data->_template, _scenesRoot);
}

template <class TScene>
TScene* RenderCaptureManager::LoadScene(ERenderSceneType sceneType, std::string_view failure) {
    // A loaded scene is used again and a template is instantiated only when there is none. The
    // cast passes null through, so a missing scene and one of another class end in the same error
    // and the same null.
    RenderSceneBase* scene = GetScene(sceneType);
    auto* found = dynamic_cast<TScene*>(scene ? scene : InstantiateScene(sceneType));
    if (!found)
        Engine::Log::Error("{0} failed: no \"{1}\" scene found", failure, Engine::EnumName(sceneType));
    return found;
}

void RenderCaptureManager::Render(const RenderSceneBase& scene, RenderTexture& texture) {
    // The one camera serves all scenes, so place, angles, field of view and planes are set again
    // for each picture; otherwise it would keep those of the scene drawn before.
    const RenderSceneCameraSettings& settings = scene.CameraSettings();
    Engine::Transform& place = _captureCamera->GetTransform();
    place.SetLocalPosition(settings._position);
    place.SetLocalRotation(Engine::Quaternion::Euler(settings._eulerAngles));
    _captureCamera->fieldOfView = settings._fieldOfView;
    _captureCamera->nearPlane = settings._nearClipPlane;
    _captureCamera->farPlane = settings._farClipPlane;
    _captureCamera->below = &scene.GetTransform();
    _captureCamera->Render(texture);
}

template <class TDisplayData>
void RenderCaptureManager::RequestStaticRender(ERenderSceneType sceneType,
                                               const RenderSceneLighting* lightingOverrideTemplate,
                                               const std::vector<TDisplayData>& displayData, TextureSize textureSize,
                                               RenderCallback callback, UsageContext usageContext) {
    auto* scene = LoadScene<SceneFor<TDisplayData>>(sceneType, "Static render request");
    if (!scene) {
        // The caller hears of the failure before this method returns, with no time elapsed and no
        // texture.
        callback(0, nullptr);
        return;
    }
    // Taken before the setup starts, so that the elapsed time handed to the callback covers the
    // loading.
    const float requestTime = GameResources::CurrentTime();
    scene->SetupEntities(
        displayData, lightingOverrideTemplate,
        [=, this, callback = std::move(callback)](int) {
            const float elapsed = GameResources::CurrentTime() - requestTime;
            // The camera is shared, so a live preview must leave before this scene is shown. Its
            // state is reset with it, and its next RequestDynamicRender shows it again.
            HideActiveDynamicScene();
            // Fetched only now, when there is something to draw: a request that is still loading
            // holds no texture.
            RenderTexture& texture = RenderTextureManager::GetTextureForView(textureSize.width, textureSize.height);
            texture.name = Engine::EnumName(sceneType);
            // Shown just for the one draw. Hiding it right after keeps its models out of the next
            // picture by the same camera.
            scene->Show(0);
            Render(*scene, texture);
            scene->Hide();
            // With a callback the texture passes to its owner; without one nobody else could give
            // it back.
            if (callback)
                callback(elapsed, &texture);
            else
                RenderTextureManager::ReleaseTexture(texture);
        },
        usageContext);
}

template <class TDisplayData>
RenderCaptureManager::DynamicScene
RenderCaptureManager::PrepareDynamicScene(ERenderSceneType sceneType,
                                          const RenderSceneLighting* lightingOverrideTemplate,
                                          const std::vector<TDisplayData>& displayData, TextureSize textureSize,
                                          Engine::Function<void(int)> onSceneLoadedCompletely,
                                          UsageContext usageContext, const RenderSceneParams& sceneParams) {
    auto* scene = LoadScene<SceneFor<TDisplayData>>(sceneType, "Dynamic render setup");
    if (!scene)
        return {};
    // A scene without sections holds one set of entities, so its user must clear it before the
    // next setup. One with sections may take more beside those it has.
    if (scene->IsAnyRenderSectionActive() && !scene->CanHaveRenderSections()) {
        Engine::Log::Error("Dynamic render setup failed: scene \"{0}\" already initialized with some entities. Clear "
                           "the scene before using it again!",
                           Engine::EnumName(sceneType));
        return {};
    }
    // Fetched after the checks that can fail, so the early returns have no texture to give back.
    DynamicScene prepared{&RenderTextureManager::GetTextureForView(textureSize.width, textureSize.height)};
    prepared.texture->name = Engine::EnumName(sceneType);
    // Nothing of this scene stays on show while its entities change. This also drops the active
    // section, so the next RequestDynamicRender goes through activation.
    HideScene(sceneType);
    prepared.renderSectionIndex =
        scene->SetupEntities(displayData, lightingOverrideTemplate, std::move(onSceneLoadedCompletely), usageContext);
    scene->SetupSceneObjects(sceneParams);
    return prepared;
}

namespace {

// Without a graphics card a preview costs more than all the rest of the page: then it is drawn less often, but for who
// turns it.
class PreviewPace {
public:
    bool IsDue(const RenderTexture& texture) {
        // The limit holds only for the texture drawn last, already drawn, on a software renderer,
        // with no button or touch held. With frames at 0, 0.033, 0.067 and 0.1 s the second and
        // third are skipped and the fourth is drawn, as 0.1 is past 1/12.
        constexpr double pause = 1.0 / 12; // seconds
        const double now = Engine::Time::UnscaledTime();
        const bool isMoved = Engine::Input::GetMouseButton(0) || !Engine::Input::Touches().empty();
        if (texture.GetInstanceId() == _texture && texture.Drawn() && now < _drawnAt + pause && !isMoved &&
            Engine::Device::IsSoftwareRenderer(Engine::Device::Info().graphicsName))
            return false;
        // One texture is remembered, so two previews that take turns each look new here and are
        // drawn every time.
        _texture = texture.GetInstanceId();
        _drawnAt = now;
        return true;
    }

private:
    std::uint64_t _texture = 0;
    double _drawnAt = 0;
};

const Engine::WorldLocal<PreviewPace> pace;

} // namespace

void RenderCaptureManager::RequestDynamicRender(ERenderSceneType sceneType, RenderTexture* targetTexture,
                                                int renderSectionIndex) {
    if (!targetTexture)
        return;
    // Hiding sets the section to -1, so the next test differs for a real section and leads to
    // activation. Another section of the same scene goes to activation without being hidden first.
    if (_activeDynamicSceneType != sceneType)
        HideActiveDynamicScene();
    if (_activeDynamicSceneRenderSectionIndex != renderSectionIndex)
        ActivateDynamicScene(sceneType, renderSectionIndex);
    // Activation may have failed and left the old values in place. Then nothing is drawn, and the
    // texture keeps what it has.
    if (_activeDynamicSceneType == sceneType && _activeDynamicSceneRenderSectionIndex == renderSectionIndex) {
        RenderTextureManager::FitToScreen(*targetTexture);
        if (pace->IsDue(*targetTexture))
            Render(*GetScene(sceneType), *targetTexture);
    }
}

void RenderCaptureManager::ActivateDynamicScene(ERenderSceneType sceneType, int renderSectionIndex) {
    RenderSceneBase* scene = GetScene(sceneType);
    if (!scene)
        return;
    if (!scene->IsRenderSectionInitialized(renderSectionIndex)) {
        Engine::Log::Error("Render scene {0} activation failed: render section ({1}) is not initialized",
                           Engine::EnumName(sceneType), renderSectionIndex);
        return;
    }
    // The state is written after both checks, so a failed activation leaves the former scene
    // recorded as active.
    scene->Show(renderSectionIndex);
    _activeDynamicSceneType = sceneType;
    _activeDynamicSceneRenderSectionIndex = renderSectionIndex;
}

void RenderCaptureManager::HideScene(ERenderSceneType sceneType) {
    if (RenderSceneBase* scene = GetScene(sceneType))
        scene->Hide();
    // Hiding some other scene must not forget the one the camera sees. When nothing is active, the
    // type passed is None and the reset writes the values that are there already.
    if (sceneType != _activeDynamicSceneType)
        return;
    _activeDynamicSceneType = ERenderSceneType::None;
    _activeDynamicSceneRenderSectionIndex = -1;
}

void RenderCaptureManager::ClearScene(ERenderSceneType sceneType, int renderSectionIndex) {
    // The whole scene is hidden, though only one section is cleared. Another section of it returns
    // with its own next RequestDynamicRender.
    HideScene(sceneType);
    if (RenderSceneBase* scene = GetScene(sceneType))
        scene->Clear(renderSectionIndex);
}

void RenderCaptureManager::ClearAllScenes() {
    HideActiveDynamicScene();
    // The scenes stay in the map, empty, and later requests fill them again without a new
    // instance.
    for (const auto& [type, scene] : _loadedScenes)
        scene->ClearCompletely();
}

void RenderCaptureManager::DestroyScene(ERenderSceneType sceneType) {
    HideScene(sceneType);
    RenderSceneBase* scene = GetScene(sceneType);
    if (!scene)
        return;
    scene->ClearCompletely();
    // Taken out of the map before the object goes, so that GetScene can't hand out a scene that is
    // being destroyed.
    _loadedScenes.erase(sceneType);
    Utils::SceneObjectUtils::Destroy(&scene->GetSceneObject());
}

void RenderCaptureManager::ReleaseRenderTexture(RenderTexture*& texture) {
    // The caller's pointer is null before the texture is given back, so a second call with it does
    // nothing.
    if (RenderTexture* released = std::exchange(texture, nullptr))
        RenderTextureManager::ReleaseTexture(*released);
}

bool RenderCaptureManager::ValidateSceneTemplatesData(const std::vector<SceneData>& templates, std::string& message) {
    // Stops at the first entry with a problem, and writes the message only then. The null test
    // stands before the count of templates: two entries without one are reported as null, not as a
    // shared template, whose name could not be read.
    for (const SceneData& data : templates) {
        const std::string_view type = Engine::EnumName(data._sceneType);
        if (data._sceneType == ERenderSceneType::None)
            message = Engine::Format("Collection containts element with {0} scene type", type);
        else if (!data._template)
            message = "Collection containts element with NULL template";
        else if (std::ranges::count(templates, data._sceneType, &SceneData::_sceneType) > 1)
            message = Engine::Format("Collection containts multiple element with {0} scene type", type);
        else if (std::ranges::count(templates, data._template, &SceneData::_template) > 1)
            message = Engine::Format("Collection containts multiple usages of {0} template",
                                     data._template->GetSceneObject().name);
        else
            continue;
        return false;
    }
    return true;
}

// The templates are defined in this source file, so each type that others use must be instantiated
// here. A new one needs its EntityFor as well.
#define STATIC(TDisplayData)                                                                                           \
    template void RenderCaptureManager::RequestStaticRender(ERenderSceneType, const RenderSceneLighting*,              \
                                                            const std::vector<TDisplayData>&, TextureSize,             \
                                                            RenderCallback, UsageContext);
STATIC(RenderCharacterDisplayData)
STATIC(RenderWeaponDisplayData)
STATIC(RenderHatDisplayData)
STATIC(RenderModuleDisplayData)
#undef STATIC
#define DYNAMIC(TDisplayData)                                                                                          \
    template RenderCaptureManager::DynamicScene RenderCaptureManager::PrepareDynamicScene(                             \
        ERenderSceneType, const RenderSceneLighting*, const std::vector<TDisplayData>&, TextureSize,                   \
        Engine::Function<void(int)>, UsageContext, const RenderSceneParams&);
DYNAMIC(RenderCharacterDisplayData)
DYNAMIC(RenderWeaponDisplayData)
#undef DYNAMIC

} // namespace Game::UI
