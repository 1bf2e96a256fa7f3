/*
 * Registers the fields of the text records with the engine's reflection and hands out one shared
 * blank TextParams.
 */
#include "content/look/TextParams.h"

#include "engine/reflect/Reflect.h"
#include "engine/text/Font.h"

namespace Game::UI {

REFLECT(TextSettings, Engine::NoBase, FIELD(anchoredPosition, Engine::NoPatch), FIELD(font), FIELD(fontSize),
        FIELD(lineSpacing), FIELD(richText), FIELD(alignment), FIELD(bestFit), FIELD(minFontSize), FIELD(maxFontSize))
REFLECT(TextParamsPreset, Engine::ConfigAsset, FIELD(offset), FIELD(textSettings))
REFLECT(TextParams, Engine::NoBase, FIELD(textString), FIELD(useFormat), FIELD(formatArgs), FIELD(paramsPreset))

const TextParams& TextParams::Empty() {
    // Static, so the returned reference outlives the call and later calls share the same object.
    static const TextParams empty;
    return empty;
}

} // namespace Game::UI
