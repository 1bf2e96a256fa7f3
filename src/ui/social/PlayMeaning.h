#pragma once

#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"

#include <string>
#include <utility>

namespace Game::UI {

// What a button does by which one plays, gets ready for the squad or takes that back. When that changes by itself, as
// when the last mate leaves, whoever presses it at once still means what it said before.
class PlayMeaning {
public:
    // To be told at least whenever it may have changed.
    void Show(std::string meaning, const Engine::Selectable& button) {
        if (const std::string before = std::exchange(_shown, std::move(meaning)); !before.empty() && before != _shown)
            Engine::EventSystem::IgnorePressesIn(button.GetRectTransform());
    }
    // It isn't seen any more.
    void Forget() { _shown.clear(); }

private:
    std::string _shown;
};

} // namespace Game::UI
