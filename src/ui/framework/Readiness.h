#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Function.h"

namespace Game::UI {

// Whoever is ready for his squad's match says first whether to take that back, and then goes on to what he wanted to
// see on the page. False when he isn't, or may go there all the same.
bool AsksAboutReadinessBefore(Data::UINavigationNodeId page, const Engine::Action<>& goOn);

} // namespace Game::UI
