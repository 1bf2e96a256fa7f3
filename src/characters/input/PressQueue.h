#pragma once

#include "battle_net/GameTime.h"
#include "characters/input/PlayerInput.h"

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

namespace Game {

class AbstractAbility;
class Character;
class Controllable;
struct PlayerActionInput;

// What becomes of a press. The screen hands on what was pressed, and it waits here for its moment: where the match is
// decided, since only there it is known what the hero does. The table of all presses is in the .cpp.
class PressQueue {
public:
    explicit PressQueue(Character& hero) : _hero(hero) {}

    // In every frame, also with an empty record.
    void Hear(const PlayerActionInput& input);
    // Of a recording: at once or not at all. False when nothing more can be done in this frame.
    bool Replay(const PlayerActionInput& input);
    void Clear() { _waiting.clear(); }

private:
    enum Press : std::uint8_t { Reload, Switch, FirstAbility, SecondAbility, Context, Crouch, Dash, Count };
    struct Row;
    struct Waiting {
        Press press;
        AbilityParamsInputModifier aim;
        GameTime patience; // that is left
    };

    static const std::array<Row, Count> rows;
    static constexpr Press all[] = {Reload, Switch, FirstAbility, SecondAbility, Context, Crouch, Dash};

    static bool IsAbility(Press press) { return press == FirstAbility || press == SecondAbility; }
    AbstractAbility* AbilityOf(Press press) const; // or the dash
    // Bots decide anew in each frame, so only their abilities wait.
    bool IsBot() const;
    bool IsDancing() const;
    bool IsIncapable() const;
    bool AreHandsFull() const;

    void ForgetOtherSeat();
    void Add(const Waiting& press);
    // One after the other.
    void DoWhatIsPossible(GameTime now, GameTime passed);
    bool Do(const Waiting& press);
    bool TryUse(AbstractAbility& ability, const AbilityParamsInputModifier& aim);
    // It waits only for his hands: what was pressed later has its turn later.
    bool IsNext(Press press) const;
    Controllable* OperatedSeat() const;
    void TellSeat(Controllable* seat, const PlayerActionInput& input) const;

    Character& _hero;
    std::vector<Waiting> _waiting; // in the order in which they were pressed
    GameTime _now;
    std::optional<GameTime> _handsUsed;
    const Controllable* _seat = nullptr; // only to compare
};

} // namespace Game
