/*
 * Brings up the menu for a screen under test and then hands over to the derived class. Start keeps
 * the object across scene loads and starts a routine that waits for the UI, sets the language and
 * calls Open. Derived classes can add buttons for further actions.
 */
#include "devtools/scenes/ScreenTest.h"

#include "content/look/UIConfig.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"

namespace Game::Testing {

REFLECT(ScreenTest, Engine::Component, FIELD(_language))

void ScreenTest::Start() {
    Engine::Scenes::KeepAcrossLoads(GetSceneObject()); // a match's result closes its level
    StartRoutine(OpenInMenu());
}

Engine::Routine ScreenTest::OpenInMenu() {
    // A menu that is already running is used as it is, so no second one is loaded.
    if (!UIManager::HasInstance()) {
        const auto load = Engine::Scenes::LoadAdditive(UIConfig::Instance().menuSceneName);
        co_await Engine::Until([load] { return load->IsDone() || load->HasFailed(); });
    }
    co_await Engine::Until([] { return UIManager::HasInstance() && !UIManager::Instance()->IsBusy(); });
    // Set before Open, so the screen is opened with the chosen language already in place.
    if (_language != Meta::Language::None)
        TextsManager::SetLanguage(_language);
    Open();
}

void ScreenTest::AddButton(std::string_view label, Engine::Action<> onClick) {
    // The panel is made with the first button and, like this object, outlives scene loads.
    if (!_buttons) {
        Engine::SceneObject& panel = Engine::Instantiate(*Engine::Assets::LoadTemplate("devtools/scenes/Buttons"));
        Engine::Scenes::KeepAcrossLoads(panel);
        _buttons = &panel.GetTransform().GetChild(0);
    }
    Engine::SceneObject& button =
        Engine::Instantiate(*Engine::Assets::LoadTemplate("devtools/scenes/Button"), _buttons);
    button.name = label;
    button.GetComponentInChildren<Engine::UIText>()->SetText(std::string(label));
    button.GetComponent<Engine::Button>()->onClick.Add(std::move(onClick));
}

} // namespace Game::Testing
