#pragma once

#include "engine/base/Function.h"

namespace Game::UI {

// A tab on which something may have been changed and not been saved.
class IUnsavedChanges {
public:
    virtual ~IUnsavedChanges() = default;
    // Before the player leaves he says what is to become of his changes, and then goes on. False when there are none.
    virtual bool AsksBefore(const Engine::Action<>& leaving) = 0;
};

// On the open page.
bool AsksAboutChangesBefore(const Engine::Action<>& leaving);

} // namespace Game::UI
