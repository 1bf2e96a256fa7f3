#pragma once

#include "engine/math/Color.h"
#include "ui/popups/PopupMessage.h"

#include <vector>

namespace Engine {
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

enum class FoldoutSign : std::int32_t { None, Info, Profile, Befriend, Squad, Up, Down, Lead, Remove, Accept, Refuse };

// Something that the player can do with what he pressed.
struct FoldoutAction {
    std::string text;
    FoldoutSign sign{};
    Engine::Action<> action; // the list has closed then
};

class FoldoutActionListDialogButton : public Engine::Component {
    REFLECTED(FoldoutActionListDialogButton)

public:
    struct Look {
        REFLECTED_RECORD(Look)

        FoldoutSign sign{};
        Engine::Sprite* sprite = nullptr;
        Engine::Color color;
    };

    void SetData(const FoldoutAction& data);

    void Awake() override;

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _text = nullptr;
    Engine::UIImage* _sign = nullptr;
    std::vector<Look> _looks; // the first one for actions without a sign

    Engine::Action<> _action;
};

// A short list of actions that unfolds from where the player pressed.
class FoldoutActionListDialog : public AbstractPopupMessage {
    REFLECTED(FoldoutActionListDialog)

public:
    void SetData(const std::vector<FoldoutAction>& actions, const std::string& header);

    void OnInit() override;

private:
    // Higher than the actions where it has a header. The share of it that hangs below the press.
    void PlaceAtPress(float height, float below);

    Engine::Button* _hideButton = nullptr; // over everything else
    Engine::SceneObject* _headerElement = nullptr;
    Engine::UIText* _headerLabel = nullptr;
    FoldoutActionListDialogButton* _buttonTemplate = nullptr;
    float _spacing = 6;

    std::vector<FoldoutActionListDialogButton*> _buttons;
};

} // namespace Game::UI
