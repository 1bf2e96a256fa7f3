#include "engine/input/Cursor.h"

#include "engine/world/World.h"

namespace Engine {

namespace {

struct State {
    CursorLockMode lock = CursorLockMode::None;
    bool isVisible = true;
};
constinit const WorldLocal<State> state;

} // namespace

CursorLockMode Cursor::LockState() {
    return state->lock;
}
void Cursor::SetLockState(CursorLockMode value) {
    state->lock = value;
}
bool Cursor::Visible() {
    return state->isVisible;
}
void Cursor::SetVisible(bool value) {
    state->isVisible = value;
}

} // namespace Engine
