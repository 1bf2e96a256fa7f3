#pragma once

#include "battle_net/CheatCommand.h"
#include "devtools/cheats/Cheat.h"

#include <cstdint>

namespace Game {

// A command to the running battle.
class BattleCheat : public Cheat {
public:
    // In which battles it is offered.
    enum class BattleType : std::int32_t { Normal = 0, Zombie = 1, Any = 2 };

    BattleCheat(BattleType battleType, CheatCommand command, Dependencies dependencies = {})
        : Cheat(std::move(dependencies)), _battleType(battleType), _command(command) {}

    bool IsAvailable() const override;
    void Send() override;

private:
    BattleType _battleType;
    CheatCommand _command;
};

} // namespace Game
