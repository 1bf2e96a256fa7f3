/*
 * Checks in each late update whether a gamepad is in use, shows or hides the image accordingly,
 * and asks for its sign only while shown.
 */
#include "ui/widgets/controls/GamepadSign.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/widgets/input/CustomInputField.h"

namespace Game::UI {

REFLECT(GamepadSign, Engine::UIBehaviour, FIELD(_image), FIELD(_action))

void GamepadSign::LateUpdate() {
    _image->SetEnabled(CustomInputField::IsGamepadUsed());
    if (_image->IsEnabled())
        GamepadSpriteCollection::ShowSigns(_signOf, {{_image, _action}});
}

} // namespace Game::UI
