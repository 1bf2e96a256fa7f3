/*
 * Records a character's input with the network time in milliseconds and reads it back a given
 * delay later. Movement is a state that holds until the next entry, while actions are handed out
 * one per call. The object keeps no playback position: the caller holds lastTiming and passes it
 * in again.
 */
#include "characters/input/CharacterInputSequence.h"

#include "battle_net/NetworkEnviroment.h"

#include <cmath>

namespace Game {

REFLECT(CharacterInputSequence::Input, Engine::NoBase, FIELD(timing), FIELD(input))
REFLECT(CharacterInputSequence::ActionInput, Engine::NoBase, FIELD(timing), FIELD(input), FIELD(repeat),
        FIELD(repeatAmont), FIELD(repeatInterval))
REFLECT(CharacterInputSequence, Engine::ConfigAsset, FIELD(_inputs), FIELD(_actionInputs))

void CharacterInputSequence::Clear() {
    _inputs.clear();
    _actionInputs.clear();
}

void CharacterInputSequence::Add(const PlayerInput& input) {
    constexpr float same = 0.001f;
    // Compares with the last record, not the last call, so a slow drift is still recorded once it
    // adds up to 0.001.
    if (!_inputs.empty()) {
        const PlayerInput& last = _inputs.back().input;
        if (std::abs(last.speed - input.speed) < same && std::abs(last.strafe - input.strafe) < same &&
            std::abs(last.direction - input.direction) < same)
            return;
    }
    _inputs.push_back({Vexnet::NetworkEnviroment::Now().InMilliseconds(), input});
}

void CharacterInputSequence::Add(const PlayerActionInput& actionInput) {
    // After a fire input, further ones are dropped until another kind of action has been recorded.
    if (actionInput.IsEmpty() ||
        (actionInput.IsFireInput() && !_actionInputs.empty() && _actionInputs.back().input.IsFireInput()))
        return;
    _actionInputs.push_back({Vexnet::NetworkEnviroment::Now().InMilliseconds(), actionInput});
}

PlayerInput CharacterInputSequence::GetInput(GameTime delay) const {
    PlayerInput found;
    // The last match wins, so entries must be in order of time. With entries at 100 and 400, now
    // 1000 and delay 700, the one at 100 applies. Before the first entry the result is a default
    // input.
    for (const Input& entry : _inputs)
        if (GameTime::Milliseconds(entry.timing) <= Vexnet::NetworkEnviroment::Now() - delay)
            found = entry.input;
    return found;
}

bool CharacterInputSequence::GetActionInput(GameTime& lastTiming, PlayerActionInput& actionInput,
                                            GameTime delay) const {
    for (const ActionInput& entry : _actionInputs) {
        GameTime time = GameTime::Milliseconds(entry.timing);
        for (int i = 0; entry.repeat && i < entry.repeatAmont && time <= lastTiming; ++i)
            time += GameTime::Milliseconds(entry.repeatInterval * i);
        // Requiring a time after lastTiming keeps an action from being handed out twice. When
        // nothing is due, both output arguments stay as they were.
        if (time <= lastTiming || time > Vexnet::NetworkEnviroment::Now() - delay)
            continue;
        actionInput = entry.input;
        lastTiming = time;
        return true;
    }
    return false;
}

} // namespace Game
