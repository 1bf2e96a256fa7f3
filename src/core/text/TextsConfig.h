#pragma once

#include "core/frame/ConfigSingleton.h"

#include <string>

namespace Game {

// Where texts that don't ship with the client are found.
class TextsConfig : public Utils::ConfigSingleton<TextsConfig> {
    REFLECTED(TextsConfig)

public:
    std::string legalSite; // the host of the publisher's legal pages
};

} // namespace Game
