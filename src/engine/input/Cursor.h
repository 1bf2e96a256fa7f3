#pragma once

#include <cstdint>

namespace Engine {

enum class CursorLockMode : std::int32_t { None = 0, Locked = 1, Confined = 2 };

// The mouse pointer, as the game wants it. The window sees to it.
class Cursor {
public:
    static CursorLockMode LockState();
    static void SetLockState(CursorLockMode value);
    static bool Visible();
    static void SetVisible(bool value);
};

} // namespace Engine
