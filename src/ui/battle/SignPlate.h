#pragma once

#include "engine/base/Function.h"
#include "engine/math/Rect.h"
#include "engine/object/Ref.h"
#include "engine/reflect/Reflected.h"

#include <span>
#include <vector>

namespace Engine {
class CanvasRenderer;
class RectTransform;
class Transform;
} // namespace Engine

namespace Game::UI::GameScreenComponents {

bool Touch(const Engine::Rect& one, const Engine::Rect& other);

// What is written or pressed at its own place over the fight, such as the score. Signs keep off it, and it lets those
// be seen who come behind it. Its places are pixels of the canvas, from its middle.
struct SignPlate {
    REFLECTED_RECORD(SignPlate)

    struct Person {
        Engine::Rect body;
        bool isEnemy = false;
    };
    using IsSign = Engine::Function<bool(const Engine::Transform&)>;

    // Finds what is drawn of it now, but for signs that stand there.
    void Look(const Engine::RectTransform& canvas, const IsSign& isSign);
    // Blocks with somebody behind them fade, and come back after him.
    void ShowWhoIsBehind(const Engine::RectTransform& canvas, std::span<const Person> people);
    // What of it lies there; null without any.
    const Engine::Rect* FindAt(const Engine::Rect& place) const;

    Engine::RectTransform* root = nullptr;
    float faintest = 1; // opacity while somebody stands behind it
    float faintestBeforeEnemy = 1;

private:
    // Parts that lie on one another, as a score on its panel, are one block.
    struct Part {
        Engine::Rect place;
        Engine::Ref<Engine::CanvasRenderer> drawn;
        Engine::Vector2 position; // of it, as lists move
        std::size_t block = 0;
    };

    void AddDrawn(const Engine::Transform& part, float alpha, const Engine::RectTransform& canvas,
                  const IsSign& isSign);
    void JoinBlocks();

    std::vector<Part> _parts;
};

} // namespace Game::UI::GameScreenComponents
