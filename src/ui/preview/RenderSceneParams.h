#pragma once

#include "config/ids/Ids.h"

#include <optional>
#include <string>

namespace Game::UI {

// What a live preview shows besides its models.
struct RenderSceneParams {
    struct FlagSceneParams {
        bool operator==(const FlagSceneParams&) const = default;

        bool showFlag = false;
        Data::ClanFlagId flagId;
        std::string clanTag;
    };

    bool operator==(const RenderSceneParams&) const = default;
    // That of his clan, if he has one.
    static RenderSceneParams WithPlayersFlag();

    std::optional<FlagSceneParams> flag;
};

} // namespace Game::UI
