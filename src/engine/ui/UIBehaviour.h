#pragma once

#include "engine/ui/RectTransform.h"

namespace Engine {

class Canvas;

// Base of the interface's components. Their objects have a rectangle.
class UIBehaviour : public Component {
    REFLECTED(UIBehaviour)

public:
    // Adds one when the object has none.
    RectTransform& GetRectTransform() const;
    // The nearest one above; null outside any.
    Canvas* GetCanvas() const;

    // The rectangle has another size.
    virtual void OnRectTransformDimensionsChange() {}

private:
    mutable RectTransform* _rectTransform = nullptr;
};

} // namespace Engine
