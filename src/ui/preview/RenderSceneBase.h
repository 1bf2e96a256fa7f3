#pragma once

#include "content/look/UsageContext.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"

#include <vector>

namespace Engine {
class Light;
class SceneObject;
} // namespace Engine

namespace Game {

struct RenderSceneCameraSettings;

namespace UI {

class RenderSceneCameraController;
class RenderSceneInteractions;
class RenderSceneObjectsPlacer;
struct RenderSceneParams;

// Lights that take the place of a scene's own for one preview.
class RenderSceneLighting : public Engine::Component {
    REFLECTED(RenderSceneLighting)

public:
    const std::vector<Engine::Light*>& Lights() const { return _lights; }

private:
    std::vector<Engine::Light*> _lights;
};

// Prepares what stands in a scene besides its models.
class RendererSceneSetup : public Engine::Component {
    REFLECTED(RendererSceneSetup)

public:
    virtual void SetupScene(const RenderSceneParams& sceneParams) {}
    virtual void ClearScene() {}
};

// How screens reach the models that a scene shows. A scene has one of a class of its own, or none.
class RenderSceneDisplayController {
public:
    virtual ~RenderSceneDisplayController() = default;
};

// A small stage on which models are drawn for the interface. Its sections lie beside each other, one for each live
// preview, and one at a time is seen: lights, backdrop and camera move to it.
class RenderSceneBase : public Engine::Component {
    REFLECTED(RenderSceneBase)

public:
    static constexpr int MAX_RENDER_SECTIONS_AMOUNT = 15;

    // Without them, every preview uses the first.
    virtual bool CanHaveRenderSections() const { return false; }
    bool IsAnyRenderSectionActive() const; // some models stand here
    bool IsRenderSectionInitialized(int index) const;

    void Show(int renderSectionIndex);
    void Hide();
    // Ends a section's use; its models are gone.
    virtual void Clear(int renderSectionIndex);
    void ClearCompletely();
    void SetupSceneObjects(const RenderSceneParams& sceneParams);

    const RenderSceneCameraSettings& CameraSettings() const;
    RenderSceneInteractions* SceneInteractions() const { return _sceneInteractions; }
    virtual RenderSceneDisplayController* SceneDisplay() { return nullptr; }

    void Awake() override;

protected:
    RenderSceneBase() = default;

    // Gives the section that the next preview uses. Beyond the last it doesn't count as initialized.
    int SetupNewRenderSection(const RenderSceneLighting* lightingOverrideTemplate, UsageContext usageContext);
    // One root for each model. They stay when their number does.
    const std::vector<Engine::Transform*>& PrepareObjectRoots(std::size_t count, int renderSectionIndex);
    const std::vector<Engine::Transform*>& ObjectRoots(int renderSectionIndex) const {
        return _sections[renderSectionIndex].objectRoots;
    }
    UsageContext SectionUsageContext(int renderSectionIndex) const {
        return _sections[renderSectionIndex].usageContext;
    }
    // The models of the section come onto the layer that the capture camera sees, or leave it.
    virtual void EnableRenderSection(int index, bool isEnabled) {}

    Engine::Transform* _propsRoot = nullptr;
    RenderSceneObjectsPlacer* _renderObjectsPlacer = nullptr;

private:
    struct Section {
        Engine::Transform* root = nullptr; // none for a cleared one
        std::vector<Engine::Transform*> objectRoots;
        RenderSceneLighting* lighting = nullptr;
        UsageContext usageContext = UsageContext::Default;
    };

    Engine::Transform& MakeSectionRoot(int index) const;
    void ReleaseObjectRoots(Section& section);
    void ClearLighting(Section& section);
    void SetEnvironment(int renderSectionIndex, bool isShown);

    Engine::Transform* _lightsRoot = nullptr;
    std::vector<Engine::Light*> _lights;
    Engine::Transform* _staticGeometryRoot = nullptr; // the backdrop
    Engine::Vector3 _renderSectionsOffset;            // from each section to the next
    Engine::Transform* _renderObjectRootsParent = nullptr;
    RenderSceneCameraController* _cameraController = nullptr;
    RendererSceneSetup* _sceneSetupWorker = nullptr;
    RenderSceneInteractions* _sceneInteractions = nullptr;

    std::vector<Engine::Ref<Engine::SceneObject>> _staticGeometry;
    std::vector<Section> _sections; // the first one stays
    int _currentRenderSectionIndex = -1;
    Engine::Vector3 _lightsRootDefaultPosition;
    Engine::Vector3 _staticGeometryRootDefaultPosition;
};

} // namespace UI
} // namespace Game
