/*
 * Switches objects in the scene on and off: an alert mark, label images by language, and
 * background effects by type. The language labels work in two steps, with Awake hiding the images
 * and Start enabling those whose language is the default one.
 */
#include "ui/widgets/images/Markers.h"

#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIImage.h"

namespace Game {

namespace UI {

REFLECT(SceneObjectAlertBehaviour, Engine::Component, FIELD(_sceneObject))
REFLECT(GRBLabelsController::GRBLabel, Engine::NoBase, FIELD(language), FIELD(image))
REFLECT(GRBLabelsController, Engine::Component, FIELD(grbLabels))
REFLECT(FXBackground::Effect, Engine::NoBase, FIELD(type), FIELD(sceneObject))
REFLECT(FXBackground, Engine::Component, FIELD(_effects))

void SceneObjectAlertBehaviour::SetAlertActive(bool enable) {
    _sceneObject->SetActive(enable);
}

void GRBLabelsController::Awake() {
    // With the server launch parameter the images stay as the scene has them; Start makes the same
    // check.
    if (LaunchParams::Server())
        return;
    for (const GRBLabel& label : grbLabels)
        label.image->SetEnabled(false);
}

void GRBLabelsController::Start() {
    if (LaunchParams::Server())
        return;
    for (const GRBLabel& label : grbLabels)
        label.image->SetEnabled(label.language == TextsManager::GetDefaultLanguage());
}

void FXBackground::SetActive(Type type) {
    // Entries of the same type are shown together. None hides them all, even an entry that is
    // itself marked None.
    for (const Effect& effect : _effects)
        effect.sceneObject->SetActive(type != Type::None && type == effect.type);
}

} // namespace UI
} // namespace Game
