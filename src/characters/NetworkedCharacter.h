#pragma once

#include "battle_net/Wire.h"
#include "engine/object/Ref.h"

namespace Game {

class Character;

// A character on the wire: whether there is one, and its object id. True when there is one, also if the reader does not
// know it and gets none.
bool WriteCharacter(Vexnet::Wire& wire, Engine::Ref<Character>& character);

} // namespace Game
