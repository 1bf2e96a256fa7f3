#pragma once

#include "engine/math/Vector.h"
#include "engine/object/Ref.h"
#include "engine/scene/Component.h"
#include "engine/ui/RectTransform.h"

#include <vector>

namespace Utils {

// Mirrors its interface element and everything below it while the language is read from right to left.
class HorizontalRectTransfornFlipper : public Engine::Component {
    REFLECTED(HorizontalRectTransfornFlipper)

public:
    void Awake() override;
    void OnEnable() override { TryFlip(); }
    void OnDestroy() override;

    // Finds the rectangles to mirror.
    void Init();
    void TryFlip();
    void OnLanguageUpdate();

    // Twice gives back the old place.
    static void FlipTransform(Engine::RectTransform& rectangle);

private:
    bool _ignoreChildren = false;
    bool _flipped = false;
    std::vector<Engine::Ref<Engine::RectTransform>> _rectTransforms; // the element itself first
};

// Remembers where some interface elements stood and mirrors them on request.
class FlipElements {
public:
    explicit FlipElements(const std::vector<Engine::RectTransform*>& rectangles);

    void FlipAnchors(bool flip);

private:
    struct Element {
        Engine::Ref<Engine::RectTransform> rectTransform;
        Engine::Vector2 initialPosition;
    };
    std::vector<Element> _elements;
};

} // namespace Utils
