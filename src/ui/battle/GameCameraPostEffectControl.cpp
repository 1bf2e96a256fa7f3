/*
 * Adds up the blur, grey and fade asked for under different ids and moves the current camera's
 * picture towards the sums. Enabling and disabling the screen empty the requests first and then
 * apply the result at once, so no effect comes over from before or stays behind.
 */
#include "ui/battle/GameCameraPostEffectControl.h"

#include "characters/visual/GameCamera.h"
#include "characters/visual/UberOldMonitor.h"
#include "engine/math/Mathf.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/world/Time.h"

namespace Mathf = Engine::Mathf;

namespace Game::UI::GameScreenComponents {

REFLECT(GameCameraPostEffectControl, GameScreenComponent, FIELD(_blurSpeed), FIELD(_desaturateSpeed), FIELD(_fadeSpeed))

void GameCameraPostEffectControl::OnScreenEnable(Character* target) {
    _params.clear();
    LateUpdateComponent(target, true);
}

void GameCameraPostEffectControl::OnScreenDisable() {
    _params.clear();
    LateUpdateComponent(nullptr, true);
}

void GameCameraPostEffectControl::LateUpdateComponent(Character*, bool immediately) {
    const GameCamera* camera = GameCamera::Current();
    auto* picture = camera ? camera->GetComponent<UberOldMonitor>() : nullptr;
    if (!picture)
        return;
    Params sum;
    for (const auto& [id, params] : _params)
        sum = {sum.blur + params.blur, sum.desaturate + params.desaturate, sum.fade + params.fade};
    const auto follow = [immediately](float& value, float wanted, float speed) {
        // Two blurs of 0.7 add up to 1.4, which is cut to 1; at a speed of 1 the value gets there
        // from 0 in a second.
        wanted = Mathf::Clamp01(wanted);
        value = immediately ? wanted : Mathf::MoveTowards(value, wanted, speed * Engine::Time::DeltaTime());
    };
    follow(picture->blurForce, sum.blur, _blurSpeed);
    follow(picture->desaturate, sum.desaturate, _desaturateSpeed);
    follow(picture->fade, sum.fade, _fadeSpeed);
}

} // namespace Game::UI::GameScreenComponents
