#pragma once

#include "engine/ui/Graphic.h"

namespace Engine {
class Sprite;
}

namespace Game::UI {

// Haze, snow or sparks: copies of one picture that drift through the rectangle for ever, each its own way.
class DriftingSprites : public Engine::Graphic {
    REFLECTED(DriftingSprites)

public:
    const Engine::Texture* MainTexture() const override;
    void Update() override;

protected:
    void OnPopulateMesh(Engine::UIMesh& mesh) override;

private:
    Engine::Sprite* _sprite = nullptr;
    int _count = 12;
    float _smallest = 4, _largest = 8;
    Engine::Vector2 _velocity; // per second, whatever the time scale; the larger ones are faster
    float _sway = 0;           // how far they swing to each side
    float _swayTime = 4;       // seconds for there and back
};

} // namespace Game::UI
