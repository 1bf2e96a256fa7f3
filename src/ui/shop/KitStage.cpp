/*
 * Renders a box standing on a stage of its own into a texture, which a UI image then shows. Show
 * sets up the stage the first time, finds or builds the box for a look and makes it the current
 * one. Open, Skip and PlayEffect act on that current box, so Show has to come before them.
 * LateUpdate draws as long as there is a texture; Hide gives the texture back but keeps stage and
 * boxes for the next time.
 */
#include "ui/shop/KitStage.h"

#include "core/assets/RenderTextureManager.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/animation/Animator.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "ui/preview/RenderSceneHelper.h"

#include <algorithm>
#include <utility>

namespace Game::UI {

REFLECT(KitStage, Engine::UIBehaviour, FIELD(_image), FIELD(_stageTemplate), FIELD(_usualKit),
        FIELD(_kitIdleAnimationName), FIELD(_kitOpenAnimationName))

void KitStage::Show(const KitOpeningVisual& visual) {
    if (!_camera)
        MakeStage();
    const auto isShown = [&](const Kit& kit) {
        // Only these two decide what gets built, so looks that differ in anything else share one
        // box.
        return kit.visual.asset == visual.asset && kit.visual.effect == visual.effect;
    };
    auto found = std::ranges::find_if(_kits, isShown);
    // The new box goes to the end, and insert returns an iterator that stays good even if the
    // vector had to grow.
    if (found == _kits.end())
        found = _kits.insert(found, MakeKit(visual));
    _current = static_cast<std::size_t>(found - _kits.begin());
    for (const Kit& kit : _kits) {
        kit.body->SetActive(&kit == &*found);
        if (kit.effect)
            kit.effect->SetActive(false);
    }
    if (found->animator)
        found->animator->Play(_kitIdleAnimationName);
    // A second Show without a Hide between them keeps the texture it has. A rectangle of 300 by
    // 200 units gets 600 by 400 pixels.
    if (!_texture) {
        constexpr float pixels = 2; // for each unit of the interface, so that edges are smooth
        const Engine::Vector2 size = GetRectTransform().Size() * pixels;
        _texture = &RenderTextureManager::GetTextureForView(static_cast<int>(size.x), static_cast<int>(size.y));
        _image->SetTexture(_texture);
    }
    SetObjectActive(true);
}

void KitStage::MakeStage() {
    Engine::SceneObject& stage = Engine::Instantiate(*_stageTemplate);
    Engine::Scenes::KeepAcrossLoads(stage);
    _camera = stage.GetComponentsInChildren<Engine::Camera>().front();
    _camera->below = &stage.GetTransform();
    _stand = stage.GetTransform().Find("Stand");
}

KitStage::Kit KitStage::MakeKit(const KitOpeningVisual& visual) const {
    Kit kit{.visual = visual};
    const auto make = [this](const Engine::SceneObject& original) {
        Engine::SceneObject& copy = Utils::SceneObjectUtils::Instantiate(original, _stand, false);
        Utils::SceneObjectUtils::SetLayerRecursively(copy, RenderSceneHelper::ActiveLayer);
        return &copy;
    };
    kit.body = make(visual.asset ? *visual.asset : *_usualKit);
    if (visual.effect)
        kit.effect = make(*visual.effect);
    // The first animator found drives the box. Without one, Open and Skip do nothing.
    if (const auto animators = kit.body->GetComponentsInChildren<Engine::Animator>(true); !animators.empty())
        kit.animator = animators.front();
    return kit;
}

void KitStage::Open() const {
    if (const Kit& kit = _kits[_current]; kit.animator)
        kit.animator->Play(_kitOpenAnimationName);
}

void KitStage::Skip(float seconds) const {
    if (const Kit& kit = _kits[_current]; kit.animator && seconds > 0)
        kit.animator->Step(seconds);
}

void KitStage::PlayEffect() const {
    if (const Kit& kit = _kits[_current]; kit.effect) {
        // Off first, so that an effect still on from the last time starts again.
        kit.effect->SetActive(false);
        kit.effect->SetActive(true);
    }
}

void KitStage::Hide() {
    SetObjectActive(false);
    for (const Kit& kit : _kits) {
        kit.body->SetActive(false);
        if (kit.effect)
            kit.effect->SetActive(false);
    }
    // The image lets go of the texture before it is released, and the emptied pointer stops
    // LateUpdate and keeps a second Hide from releasing it again.
    if (_texture) {
        _image->SetTexture(nullptr);
        RenderTextureManager::ReleaseTexture(*std::exchange(_texture, nullptr));
    }
}

void KitStage::LateUpdate() {
    if (!_texture)
        return;
    RenderTextureManager::FitToScreen(*_texture);
    _camera->Render(*_texture);
}

} // namespace Game::UI
