#include "engine/ui/RectTransform.h"

#include "engine/reflect/Reflect.h"

namespace Engine {

REFLECT(RectTransform, Component, FIELD(anchorMin), FIELD(anchorMax), FIELD(pivot), FIELD(anchoredPosition),
        FIELD(sizeDelta))

} // namespace Engine
