/*
 * Registers the popup's fields for reflection, all but onButtonClick, which is a callback set in
 * code and so can't come from data.
 */
#include "content/look/FeaturePopupData.h"

#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(FeaturePopupData, Engine::NoBase, FIELD(viewType), FIELD(image), FIELD(imageSize), FIELD(imagePosition),
        FIELD(characterDisplayData), FIELD(renderSceneType), FIELD(assetReferenceBackground), FIELD(heroId),
        FIELD(title), FIELD(subtitle), FIELD(description), FIELD(paragraphs), FIELD(timerLabel), FIELD(showButton),
        FIELD(buttonText))

} // namespace Game::UI
