/*
 * Opens the explanation for its text key on a click, and hides the whole object while that key is
 * blank.
 */
#include "ui/widgets/controls/HelpButton.h"

#include "core/text/StringUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Selectable.h"
#include "guide/Operation.h"

namespace Game::UI {

REFLECT(HelpButton, Engine::Component, FIELD(_textPhrase))

void HelpButton::Awake() {
    // The key is read at the click, so a later SetText counts.
    GetComponent<Engine::Button>()->onClick.Add(this, [this] { Explain(_textPhrase)(); });
}

void HelpButton::SetText(std::string textKey) {
    _textPhrase = std::move(textKey);
    SetObjectActive(!Utils::StringUtils::IsBlank(_textPhrase));
}

} // namespace Game::UI
