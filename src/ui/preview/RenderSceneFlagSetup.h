#pragma once

#include "engine/graphics/Material.h"
#include "ui/preview/RenderSceneBase.h"

namespace Engine {
class Canvas;
}

namespace Game::UI {

class ClanFlagView;

// Shows a canvas in the pictures of the cameras that see its object. The canvas's mode is ScreenSpaceCamera.
class CanvasInScene : public Engine::Renderer {
    REFLECTED(CanvasInScene)

public:
    void Draw(Engine::Picture& picture) const override;

private:
    Engine::Canvas* _canvas = nullptr;
};

// The flag of the player's clan, behind the heroes.
class RenderSceneFlagSetup : public RendererSceneSetup {
    REFLECTED(RenderSceneFlagSetup)

public:
    void SetupScene(const RenderSceneParams& sceneParams) override;
    void ClearScene() override;

private:
    Engine::SceneObject* _flag = nullptr;
    ClanFlagView* _flagView = nullptr;
};

} // namespace Game::UI
