#pragma once

#include "core/settings/LocalSwitch.h"

// The player's switches that several files ask for.
namespace Game::Switches {

// Outlines, marks on targets, the arrow of the movement, what is told about the respawn.
inline const LocalSwitch BattleSigns("_showInGameInterface", true);
// The aim, and where hits come from.
inline const LocalSwitch BattleMarks("_showInGameActionInterface", true);
// Cars are steered by buttons.
inline const LocalSwitch CarButtons("_alternativeCarControls", false);
inline const LocalSwitch DebugInfo("_showDebugInfo", false);
inline const LocalSwitch DebugSafeArea("_showDebugSafeArea", false);

} // namespace Game::Switches
