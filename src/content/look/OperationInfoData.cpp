/*
 * Registers what is told of a mode and joins its hints into one text, in the player's language or
 * a given one.
 */
#include "content/look/OperationInfoData.h"

#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(OperationInfoData, Engine::NoBase, FIELD(modeImage), FIELD(modeName), FIELD(LevelWithMap),
        FIELD(playersCounterText), FIELD(hints))

std::string OperationInfoData::GetHintsLocalizedText() const {
    return GetHintsLocalizedText(LocalSettings::Instance().Language());
}

std::string OperationInfoData::GetHintsLocalizedText(Meta::Language language) const {
    std::string text;
    // The separator depends on the text so far: hints A and B give A, a blank line, B, with
    // nothing before or after. No hints give an empty string.
    for (const std::string& hint : hints)
        text += (text.empty() ? "" : "\n\n") + TextsManager::GetTextForced(hint, language);
    return text;
}

} // namespace Game::UI
