#include "ui/framework/UIManager.h"

namespace Game {

REFLECT(UIManager, Engine::Component)

} // namespace Game
