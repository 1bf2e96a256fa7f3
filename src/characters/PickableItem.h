#pragma once

#include "engine/scene/Component.h"

#include <cstdint>

namespace Game {

enum class PickableItemType : std::uint8_t { None = 0, MoneyCase = 2, Backpack = 2 };

// A thing in the level that characters carry.
class PickableItem : public Engine::Component {
    REFLECTED(PickableItem)

public:
    PickableItemType Type() const { return _type; }

private:
    PickableItemType _type = PickableItemType::None;
};

} // namespace Game
