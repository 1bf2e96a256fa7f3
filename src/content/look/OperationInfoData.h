#pragma once

#include "config/ids/Ids.h"
#include "core/text/Language.h"

#include <string>
#include <vector>

namespace Engine {
class Sprite;
}

namespace Game::UI {

// What the player is told of a mode before he enters it.
struct OperationInfoData {
    REFLECTED_RECORD(OperationInfoData)

    std::string GetHintsLocalizedText() const;
    std::string GetHintsLocalizedText(Meta::Language language) const;

    Engine::Sprite* modeImage = nullptr;
    std::string modeName;
    Data::LevelId LevelWithMap;
    std::string playersCounterText;
    std::vector<std::string> hints;
};

} // namespace Game::UI
