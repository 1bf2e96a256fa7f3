#pragma once

#include "devtools/cheats/Cheat.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Meta {
enum class CheatType : std::uint8_t;
} // namespace Meta

namespace Game {

// Asks the meta server to change the account or the clan. Only servers for tests do it.
class MetaCheat : public Cheat {
public:
    using Parameters = std::vector<std::string>;

    MetaCheat(Meta::CheatType command, Parameters cheatParams, Dependencies dependencies = {})
        : Cheat(std::move(dependencies)), _command(command), _cheatParams(std::move(cheatParams)) {}

    bool AllowEnterTextValues() const override;
    bool IsAvailable() const override;
    void Send() override;
    bool SetValue(std::string_view str) override;

    // Tells the server that the player rated the game, and logs what it makes of that.
    static void HandleTestRateMeRequest();

    // Seconds from now until the date that somebody typed: "15.03.2031 10:30", "15.03.2031", "15.03 10:30", "15.03" (at
    // this time of the day) or the seconds themselves. Dates are in local time.
    static std::optional<std::int64_t> TryParseCheatDate(std::string_view str);

private:
    bool SetSaleEnd(std::string_view secondsFromNow);

    Meta::CheatType _command;
    Parameters _cheatParams;
};

} // namespace Game
