#pragma once

#include "characters/input/PlayerActionInput.h"
#include "engine/assets/ConfigAsset.h"

#include <vector>

namespace Game {

// A timed script of one character's input, replayed in staged scenes. Times are game times in ms.
class CharacterInputSequence : public Engine::ConfigAsset {
    REFLECTED(CharacterInputSequence)

public:
    struct Input {
        REFLECTED_RECORD(Input)
        int timing = 0;
        PlayerInput input;
    };
    struct ActionInput {
        REFLECTED_RECORD(ActionInput)
        int timing = 0;
        PlayerActionInput input;
        bool repeat = false;
        int repeatAmont = 0;
        int repeatInterval = 0; // each repetition comes one interval later than the one before
    };

    void Clear();
    // Records what differs from the last record.
    void Add(const PlayerInput& input);
    void Add(const PlayerActionInput& actionInput);

    // The movement of so long ago.
    PlayerInput GetInput(GameTime delay) const;
    // The next action after the last one that is due by now. False when there is none.
    bool GetActionInput(GameTime& lastTiming, PlayerActionInput& actionInput, GameTime delay) const;

private:
    std::vector<Input> _inputs;
    std::vector<ActionInput> _actionInputs;
};

} // namespace Game
