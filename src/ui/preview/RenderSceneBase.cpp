/*
 * Runs a preview scene divided into sections that lie at a fixed offset from each other, one of
 * them shown at a time. SetupNewRenderSection hands out an index, PrepareObjectRoots gives that
 * section its roots for models, Show and Hide switch it, and Clear takes it apart. The sections
 * share the backdrop, the root of the lights and the camera, so Show brings these to the section
 * it shows. Object roots come from a pool common to the scenes and return there when a section is
 * cleared or needs another number of them.
 */
#include "ui/preview/RenderSceneBase.h"

#include "core/util/SceneObjectUtils.h"
#include "engine/base/Format.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/world/World.h"
#include "ui/preview/RenderSceneCameraController.h"
#include "ui/preview/RenderSceneHelper.h"
#include "ui/preview/RenderSceneInteractions.h"
#include "ui/preview/RenderSceneObjectsPlacer.h"

#include <algorithm>

namespace Game::UI {

using Engine::Transform;
using Utils::SceneObjectUtils;

// The backdrop root and the setup worker are tested before use below. The root of the lights, the
// parent of the object roots and the camera controller are used untested, so a scene has to set
// them.
REFLECT(RenderSceneLighting, Engine::Component, FIELD(_lights))
REFLECT(RendererSceneSetup, Engine::Component)
REFLECT(RenderSceneBase, Engine::Component, FIELD(_propsRoot), FIELD(_renderObjectsPlacer, Engine::MayBeMissing),
        FIELD(_lightsRoot), FIELD(_lights), FIELD(_staticGeometryRoot, Engine::MayBeMissing),
        FIELD(_renderSectionsOffset), FIELD(_renderObjectRootsParent), FIELD(_cameraController),
        FIELD(_sceneSetupWorker, Engine::MayBeMissing), FIELD(_sceneInteractions, Engine::MayBeMissing))

namespace {

// Roots that no scene uses now. They serve all scenes.
struct FreeRoots {
    Engine::Ref<Transform> parent;
    std::vector<Engine::Ref<Transform>> roots;
};

constinit const Engine::WorldLocal<FreeRoots> freeRoots;

// Entries that have become null in the pool are skipped, and a new root is made only when none is
// left. A pooled root still has the transform of its last use, hence the full reset, scale
// included.
Transform& TakeRoot(Transform& parent) {
    Transform* root = nullptr;
    while (!root && !freeRoots->roots.empty()) {
        root = freeRoots->roots.back().Get();
        freeRoots->roots.pop_back();
    }
    if (!root)
        root = &Engine::SceneObject::Create("FlexibleObjectRoot", &parent).GetTransform();
    root->SetParent(&parent);
    root->SetLocalPosition({});
    root->SetLocalRotation({});
    root->SetLocalScale(Engine::Vector3::One());
    return *root;
}

void FreeRoot(Transform& root) {
    // The pool's parent is made at the first release, or again if it is gone. It has to outlast
    // scene loads, because the roots below it serve later scenes.
    if (!freeRoots->parent) {
        Engine::SceneObject& pool = Engine::SceneObject::Create("RenderObjectRootsPool");
        Engine::Scenes::KeepAcrossLoads(pool);
        freeRoots->parent = &pool.GetTransform();
    }
    root.SetParent(freeRoots->parent.Get());
    freeRoots->roots.emplace_back(&root);
}

} // namespace

void RenderSceneBase::Awake() {
    if (_staticGeometryRoot) {
        _staticGeometry = RenderSceneHelper::CollectObjects(_staticGeometryRoot->GetSceneObject(), true);
        _staticGeometryRootDefaultPosition = _staticGeometryRoot->LocalPosition();
    }
    // Show counts its offsets from these starting positions, so they are read before it moves
    // anything.
    _lightsRootDefaultPosition = _lightsRoot->LocalPosition();
    // Section 0 stands on the scene's own root. It must exist before the next call, which reads
    // it.
    _sections.push_back({.root = _renderObjectRootsParent});
    SetEnvironment(0, false);
}

bool RenderSceneBase::IsAnyRenderSectionActive() const {
    return std::ranges::any_of(_sections, [](const Section& section) { return !section.objectRoots.empty(); });
}

// The index -1, which Hide leaves behind, gives false, and so does a slot whose root Clear has
// destroyed.
bool RenderSceneBase::IsRenderSectionInitialized(int index) const {
    return index >= 0 && index < static_cast<int>(_sections.size()) && _sections[static_cast<std::size_t>(index)].root;
}

// A section counts as free until PrepareObjectRoots gives it roots, so two calls in a row return
// the same index. When the limit is reached and none is free, the index returned lies past the
// last section, and Show refuses it with a warning.
int RenderSceneBase::SetupNewRenderSection(const RenderSceneLighting* lightingOverrideTemplate,
                                           UsageContext usageContext) {
    if (!CanHaveRenderSections()) {
        _sections[0].usageContext = usageContext;
        return 0;
    }
    const auto free = std::ranges::find_if(_sections, [](const Section& one) { return one.objectRoots.empty(); });
    const auto index = static_cast<int>(free - _sections.begin());
    if (index >= MAX_RENDER_SECTIONS_AMOUNT)
        return index;
    Section& section = free == _sections.end() ? _sections.emplace_back() : *free;
    // The root is missing in a new section and in a gap that Clear left between others.
    if (!section.root)
        section.root = &MakeSectionRoot(index);
    section.usageContext = usageContext;
    ClearLighting(section);
    if (lightingOverrideTemplate) {
        section.lighting = &SceneObjectUtils::Instantiate(*lightingOverrideTemplate, _lightsRoot);
        // The new lights reach no layer until Show opens their mask.
        RenderSceneHelper::UpdateLightsLayerAffection(section.lighting->Lights(), 0);
    }
    return index;
}

Transform& RenderSceneBase::MakeSectionRoot(int index) const {
    const Transform& first = *_renderObjectRootsParent;
    Transform& root =
        Engine::SceneObject::Create(Engine::Format("RenderSectionRoot{0}", index), first.GetParent()).GetTransform();
    // With an offset of (100, 0, 0), section 2 lies 200 units along x from section 0, under the
    // same parent.
    root.SetLocalPosition(first.LocalPosition() + _renderSectionsOffset * static_cast<float>(index));
    root.SetLocalRotation(first.LocalRotation());
    root.SetLocalScale(first.LocalScale());
    return root;
}

// The section must exist, as the index isn't checked here. The list returned is the section's own,
// so it changes when the section is cleared or prepared for another count.
const std::vector<Transform*>& RenderSceneBase::PrepareObjectRoots(std::size_t count, int renderSectionIndex) {
    Section& section = _sections[renderSectionIndex];
    if (section.objectRoots.size() == count)
        return section.objectRoots;
    // All roots go back before new ones are taken, so the order may change: going from A, B, C to
    // two roots gives C, B and leaves A in the pool.
    ReleaseObjectRoots(section);
    while (section.objectRoots.size() < count)
        section.objectRoots.push_back(&TakeRoot(*section.root));
    return section.objectRoots;
}

void RenderSceneBase::ReleaseObjectRoots(Section& section) {
    for (Transform* root : std::exchange(section.objectRoots, {}))
        FreeRoot(*root);
}

void RenderSceneBase::ClearLighting(Section& section) {
    if (RenderSceneLighting* lighting = std::exchange(section.lighting, nullptr))
        SceneObjectUtils::Destroy(&lighting->GetSceneObject());
}

void RenderSceneBase::Show(int renderSectionIndex) {
    if (!IsRenderSectionInitialized(renderSectionIndex)) {
        Engine::Log::Warning("Render scene show failed: render section {0} is not ready for usage", renderSectionIndex);
        return;
    }
    // Hide works on the current index, so it has to run before that is overwritten. Showing the
    // same section again just applies everything anew.
    if (_currentRenderSectionIndex >= 0 && _currentRenderSectionIndex != renderSectionIndex)
        Hide();
    _currentRenderSectionIndex = renderSectionIndex;
    EnableRenderSection(renderSectionIndex, true);
    _cameraController->Focus(renderSectionIndex, _renderSectionsOffset);
    const Engine::Vector3 offset = _renderSectionsOffset * static_cast<float>(renderSectionIndex);
    // Added to the default position and not to the present one, so that going from section 1 to
    // section 2 gives two offsets, not three.
    _lightsRoot->SetLocalPosition(_lightsRootDefaultPosition + offset);
    if (_staticGeometryRoot)
        _staticGeometryRoot->SetLocalPosition(_staticGeometryRootDefaultPosition + offset);
    SetEnvironment(renderSectionIndex, true);
}

void RenderSceneBase::Hide() {
    // Does nothing when no section is shown, so it may be called repeatedly.
    if (!IsRenderSectionInitialized(_currentRenderSectionIndex))
        return;
    SetEnvironment(_currentRenderSectionIndex, false);
    EnableRenderSection(_currentRenderSectionIndex, false);
    _currentRenderSectionIndex = -1;
}

// Backdrop and lights.
void RenderSceneBase::SetEnvironment(int renderSectionIndex, bool isShown) {
    std::string errors;
    RenderSceneHelper::SetLayer(_staticGeometry,
                                isShown ? RenderSceneHelper::ActiveLayer : RenderSceneHelper::InactiveLayer, errors);
    // A section's own lighting replaces the scene's lights, whose mask Awake has set to 0.
    const Section& section = _sections[renderSectionIndex];
    const std::vector<Engine::Light*>& lights = section.lighting ? section.lighting->Lights() : _lights;
    RenderSceneHelper::UpdateLightsLayerAffection(lights, isShown ? RenderSceneHelper::ActiveLayerMask : 0);
}

void RenderSceneBase::Clear(int renderSectionIndex) {
    if (!IsRenderSectionInitialized(renderSectionIndex))
        return;
    // Must come first, as Hide needs the section's root and its lighting, both of which go below.
    if (renderSectionIndex == _currentRenderSectionIndex)
        Hide();
    Section& section = _sections[renderSectionIndex];
    // The object roots hang under the section's root and must be back in the pool before that is
    // destroyed.
    ReleaseObjectRoots(section);
    ClearLighting(section);
    section.usageContext = UsageContext::Default;
    if (renderSectionIndex == 0)
        return;
    SceneObjectUtils::Destroy(&section.root->GetSceneObject());
    section.root = nullptr;
    // Only empty slots at the end are dropped, so the indices of other sections stay valid. Of
    // sections 0, 1 and 2, clearing 1 leaves a gap, and clearing 2 then removes both. Section 0
    // keeps its root, which ends the loop.
    while (!_sections.back().root)
        _sections.pop_back();
}

void RenderSceneBase::ClearCompletely() {
    // Runs from the last to the first because Clear shortens the list. Slots that are already gone
    // are passed over by its check.
    for (auto index = static_cast<int>(_sections.size()); index-- > 0;)
        Clear(index);
    if (_sceneSetupWorker)
        _sceneSetupWorker->ClearScene();
}

void RenderSceneBase::SetupSceneObjects(const RenderSceneParams& sceneParams) {
    if (_sceneSetupWorker)
        _sceneSetupWorker->SetupScene(sceneParams);
}

const RenderSceneCameraSettings& RenderSceneBase::CameraSettings() const {
    return _cameraController->CameraSettings();
}

} // namespace Game::UI
