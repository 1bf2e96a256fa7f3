#pragma once

#include "engine/assets/AssetReference.h"
#include "engine/base/Function.h"

#include <vector>

namespace Game::UI {

// A paragraph of an announcement, as its writers give it.
struct AnnouncementParagraph {
    REFLECTED_RECORD(AnnouncementParagraph)

    // False when it should have a picture and names none.
    bool ValidateImage() const;
    std::string FormattedText() const;

    std::string text;              // the key of a text or of a format
    std::vector<std::string> args; // keys of the texts for the format
    Engine::Action<> onClick;      // given by the game itself
    bool hasImage = false;
    bool getImageByURL = false; // from the web, not from the content
    Engine::AssetReference assetReference;
    std::string imageURL;
};

} // namespace Game::UI
