#pragma once

#include "devtools/cheats/Cheat.h"

#include <cstdint>
#include <string>

namespace Game {

// Changes only this client.
class OfflineCheat : public Cheat {
public:
    enum class Command : std::int32_t {
        InboxRewards = 0, // whether messages about rewards go once they were seen
        ChangeLanguage = 1,
        TestLocalPushes = 2,
        SetIdAppendix = 3, // a new one is stored for the next start
        DeactivateAlerts = 4,
        ActivateUINode = 5
    };
    using Parameters = std::vector<std::string>;

    OfflineCheat(Command command, bool value, Parameters cheatParams, Dependencies dependencies = {})
        : Cheat(std::move(dependencies)), _command(command), _value(value), _cheatParams(std::move(cheatParams)) {}

    bool IsAvailable() const override;
    void Send() override;
    bool SetValue(std::string_view str) override;

private:
    Command _command;
    bool _value; // of InboxRewards
    Parameters _cheatParams;
};

} // namespace Game
