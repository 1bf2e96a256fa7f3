#pragma once

#include "content/look/KitOpeningVisual.h"
#include "engine/ui/UIBehaviour.h"

#include <string>
#include <vector>

namespace Engine {
class Animator;
class Camera;
class RawImage;
class RenderTexture;
class Transform;
} // namespace Engine

namespace Game::UI {

// The box that rewards come out of, live. It stands on a stage of its own, which nothing else sees. Boxes that were
// shown once are kept.
class KitStage : public Engine::UIBehaviour {
    REFLECTED(KitStage)

public:
    // Closed.
    void Show(const KitOpeningVisual& visual);
    void Open() const;
    // So many seconds of it at once.
    void Skip(float seconds) const;
    // Once more.
    void PlayEffect() const;
    void Hide();

    void LateUpdate() override;

private:
    struct Kit {
        KitOpeningVisual visual;
        Engine::SceneObject* body = nullptr;
        Engine::SceneObject* effect = nullptr; // may be none
        Engine::Animator* animator = nullptr;  // likewise
    };

    void MakeStage();
    Kit MakeKit(const KitOpeningVisual& visual) const;

    Engine::RawImage* _image = nullptr;
    Engine::SceneObject* _stageTemplate = nullptr; // with a camera, lights and a "Stand" for the box
    Engine::SceneObject* _usualKit = nullptr;      // for looks without a box
    std::string _kitIdleAnimationName = "Idle";
    std::string _kitOpenAnimationName = "Open";

    Engine::Camera* _camera = nullptr;
    Engine::Transform* _stand = nullptr;
    Engine::RenderTexture* _texture = nullptr; // while it is seen
    std::vector<Kit> _kits;
    std::size_t _current = 0;
};

} // namespace Game::UI
