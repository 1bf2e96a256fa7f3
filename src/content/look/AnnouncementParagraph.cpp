#include "content/look/AnnouncementParagraph.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(AnnouncementParagraph, Engine::NoBase, FIELD(text), FIELD(args), FIELD(hasImage), FIELD(getImageByURL),
        FIELD(assetReference), FIELD(imageURL))

bool AnnouncementParagraph::ValidateImage() const {
    return !hasImage || (getImageByURL ? !imageURL.empty() : assetReference.RuntimeKeyIsValid());
}

std::string AnnouncementParagraph::FormattedText() const {
    std::vector<std::string> arguments;
    for (const std::string& argument : args)
        arguments.push_back(TextsManager::GetText(argument));
    return arguments.empty() ? TextsManager::GetText(text) : TextsManager::GetTextFormat(text, arguments);
}

} // namespace Game::UI
