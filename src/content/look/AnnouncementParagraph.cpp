#include "content/look/AnnouncementParagraph.h"

#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(AnnouncementParagraph, Engine::NoBase, FIELD(text), FIELD(args), FIELD(hasImage), FIELD(getImageByURL),
        FIELD(assetReference), FIELD(imageURL))

bool AnnouncementParagraph::ValidateImage() const {
    return !hasImage || (getImageByURL ? !imageURL.empty() : assetReference.RuntimeKeyIsValid());
}

} // namespace Game::UI
