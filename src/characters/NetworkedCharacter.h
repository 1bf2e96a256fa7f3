#pragma once

#include "battle_net/Wire.h"

namespace Game {

class Character;

// A character on the wire: whether there is one, and its object id.
void WriteCharacter(Vexnet::Wire& wire, Character*& character);

} // namespace Game
