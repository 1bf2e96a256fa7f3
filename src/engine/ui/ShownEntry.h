#pragma once

#include "engine/ui/Selectable.h"

namespace Engine {

// On an entry of a list in which there may be nothing to press: arrows go over it as over the others, so that it is
// seen, but nothing begins there.
class ShownEntry : public Selectable {
    REFLECTED(ShownEntry)
};

} // namespace Engine
