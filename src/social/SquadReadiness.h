#pragma once

#include "engine/base/Function.h"

namespace Game {

// For a match with his squad, as the player has asked for it last: the answer may still be on its way.
bool IsReadyWithSquad();
void TakeBackReadiness(const Engine::Action<>& done = {}, const Engine::Action<>& failure = {});

} // namespace Game
