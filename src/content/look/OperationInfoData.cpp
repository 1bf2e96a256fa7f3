#include "content/look/OperationInfoData.h"

#include "core/text/TextsManager.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"

namespace Game::UI {

REFLECT(OperationInfoData, Engine::NoBase, FIELD(modeImage), FIELD(modeName), FIELD(LevelWithMap),
        FIELD(playersCounterText), FIELD(hints))

std::string OperationInfoData::GetHintsLocalizedText() const {
    std::string text;
    for (const std::string& hint : hints)
        text += (text.empty() ? "" : "\n\n") + TextsManager::GetText(hint);
    return text;
}

} // namespace Game::UI
