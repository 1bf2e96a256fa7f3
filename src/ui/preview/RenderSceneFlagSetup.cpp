/*
 * Fills in the clan flag of a preview: WithPlayersFlag packs the player's clan into scene
 * parameters, SetupScene turns them into a loaded, visible flag, and ClearScene undoes that.
 * CanvasInScene is a renderer that hands its drawing on to a canvas.
 */
#include "ui/preview/RenderSceneFlagSetup.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Canvas.h"
#include "social/clan/Clan.h"
#include "ui/clan/ClanFlagView.h"
#include "ui/preview/RenderSceneParams.h"

namespace Game::UI {

REFLECT(CanvasInScene, Engine::Renderer, FIELD(_canvas))
REFLECT(RenderSceneFlagSetup, RendererSceneSetup, FIELD(_flag), FIELD(_flagView))

RenderSceneParams RenderSceneParams::WithPlayersFlag() {
    const Clan& clan = Clan::Instance();
    return {
        FlagSceneParams{.showFlag = !clan.IsEmpty(), .flagId = clan.ClanInfo().flagId, .clanTag = clan.ClanInfo().tag}};
}

void CanvasInScene::Draw(Engine::Picture& picture) const {
    _canvas->DrawInWorld(picture);
}

void RenderSceneFlagSetup::SetupScene(const RenderSceneParams& sceneParams) {
    // Parameters without a flag part are reported, and the flag is then hidden instead of staying
    // as the last preview left it.
    if (!sceneParams.flag)
        Engine::Log::Error("Scene objects setup failed: parameters mismatch");
    const bool isShown = sceneParams.flag && sceneParams.flag->showFlag;
    _flag->SetActive(isShown);
    if (isShown)
        _flagView->Load(sceneParams.flag->flagId, sceneParams.flag->clanTag);
}

void RenderSceneFlagSetup::ClearScene() {
    _flagView->Unload();
    _flag->SetActive(false);
}

} // namespace Game::UI
