/*
 * Keeps one label above each bot that has a character. After the frame's other updates, BotMinds
 * drops the labels of bots that are gone, finds or makes one for every bot, and has it write its
 * text anew. The link between both is the bot that a label remembers in Show.
 */
#include "devtools/gizmos/BotMinds.h"

#include "bots/utility/AIAgent.h"
#include "bots/utility/UtilityAIBehaviour.h"
#include "characters/Character.h"
#include "content/look/UIConfig.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/SceneView.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/UIText.h"

#include <algorithm>

namespace Game::AI {

REFLECT(AIDebugger, Engine::Component, FIELD(_label), FIELD(_fontSize), FIELD(_textColor), FIELD(_verticalTextOffset))
REFLECT(BotMinds, Engine::Component)

void AIDebugger::Awake() {
    _label->SetFontSize(_fontSize);
    _label->SetColor(_textColor);
}

void AIDebugger::Show(UtilityAIBehaviour& bot, const Engine::Transform& eye) {
    _bot = &bot;
    std::string text;
    const auto write = [&text](const Engine::Color& color, std::string_view line) {
        text += UIConfig::GetColorizedString(line, color) + "\n";
    };
    for (AIAgent* agent : bot.Agents())
        for (const ListAction& action : agent->EvaluateListActions()) {
            write(action.Color(), action.Label());
            // Only a chosen action lists its reasons: with two properties it takes three lines,
            // any other action one.
            if (action.IsSelected())
                for (const ListProperty& property : action.Properties())
                    write(property.propertyColor, "    " + property.Label());
        }
    _label->SetText(text);
    GetTransform().SetPosition(bot.Character->WorldPosition() + Engine::Vector3::Up() * _verticalTextOffset);
    // Turned like the camera, so the text stays parallel to the picture and readable from every
    // side.
    GetTransform().SetRotation(eye.Rotation());
}

void BotMinds::LateUpdate() {
    const Engine::Camera* camera = Engine::Camera::FindEnabled();
    if (!camera)
        return;
    // Must come before the search below, which looks into each label without asking whether it
    // still exists.
    std::erase_if(_labels, [](const auto& label) {
        if (label && !label->HasBot())
            Engine::Destroy(&label->GetSceneObject());
        // Asks for the label itself first, since it may be gone by now, through Destroy above or
        // together with its scene.
        return !label || !label->HasBot();
    });
    for (UtilityAIBehaviour* bot : Engine::Scenes::FindObjects<UtilityAIBehaviour>()) {
        // Show needs the character's position. A label that such a bot already has stays as it
        // was.
        if (!bot->Character)
            continue;
        auto label = std::ranges::find_if(_labels, [&](const auto& one) { return one->IsOf(*bot); });
        if (label == _labels.end()) {
            const auto* look = Engine::Assets::Load<AIDebugger>("devtools/gizmos/BotMind");
            // A new label has no bot until Show runs right below; without that, the next frame
            // would remove it.
            label = _labels.insert(label, &Engine::Instantiate(*look));
        }
        (*label)->Show(*bot, camera->GetTransform());
    }
}

} // namespace Game::AI
