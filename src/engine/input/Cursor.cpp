#include "engine/input/Cursor.h"

#include "engine/world/World.h"

namespace Engine {

namespace {

struct CursorState {
    CursorLockMode lock = CursorLockMode::None;
    bool isVisible = true;
};
constinit const WorldLocal<CursorState> cursor;

} // namespace

CursorLockMode Cursor::LockState() {
    return cursor->lock;
}
void Cursor::SetLockState(CursorLockMode value) {
    cursor->lock = value;
}
bool Cursor::Visible() {
    return cursor->isVisible;
}
void Cursor::SetVisible(bool value) {
    cursor->isVisible = value;
}

} // namespace Engine
