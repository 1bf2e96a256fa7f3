#pragma once

#include "content/look/AnnouncementParagraph.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "ui/popups/PopupMessage.h"

#include <optional>

namespace Engine {
class ScrollRect;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class InfoDialogParagraphController;

// An announcement of several paragraphs with up to three buttons.
class InfoDialog : public AbstractPopupMessage {
    REFLECTED(InfoDialog)

public:
    struct ButtonElement {
        REFLECTED_RECORD(ButtonElement)

        Engine::SceneObject* root = nullptr;
        Engine::Button* button = nullptr;
        Engine::UIText* label = nullptr;
    };

    struct Info {
        std::string header, subheader; // keys
        Engine::Color headerColor = Engine::Color::White(), subheaderColor = Engine::Color::White();
        Engine::Sprite* backgroundSprite = nullptr;
        std::vector<AnnouncementParagraph> paragraphs;
    };

    // Without an action a button closes the dialog.
    struct Choice {
        Engine::Action<> action;
        std::optional<std::string> caption = "";
    };

    // The button in the middle is there for an action, the others also for a caption.
    void SetData(const Info& info, const Choice& center, const Choice& right, const Choice& left);
    void Enable() override;
    // As if the right button was pressed, or else the one in the middle.
    void Close(bool immediately) override;

    void OnInit() override;

protected:
    void OnShowRoutineFinish() override;
    void OnHideRoutineFinish() override;

private:
    static void HandleClick(const Engine::Action<>& callback);
    void HandleLeftClick() { HandleClick(_leftCallback); }
    void HandleRightClick() { HandleClick(_rightCallback); }
    void HandleCenterClick() { HandleClick(_centerCallback); }
    void HandleCloseClick() { Close(false); }
    void SetSideButton(const ButtonElement& element, const Choice& choice, Engine::Action<>& callback);
    Engine::Action<> ActionOf(const Choice& choice);

    Engine::RectTransform* _messageBody = nullptr;
    Engine::Vector2 _defaultPosition, _defaultSize; // of the message's body
    Engine::ScrollRect* _scrollRect = nullptr;
    CustomCanvasGroup* _contentCanvasGroup = nullptr;
    ButtonElement _centerButton, _rightButton, _leftButton;
    Engine::UIText* _header = nullptr;
    Engine::UIText* _subheader = nullptr;
    Engine::UIImage* _backgroundImage = nullptr;
    Engine::RectTransform* _contentTransform = nullptr;
    InfoDialogParagraphController* _paragraphController = nullptr;
    Engine::Button* _closeButton = nullptr;

    Engine::Action<> _centerCallback, _rightCallback, _leftCallback;
};

// A picture with a caption.
class ImageInfoPopupMessage : public AbstractPopupMessage {
    REFLECTED(ImageInfoPopupMessage)

public:
    using AbstractPopupMessage::Show;
    void Show(bool immediately, const std::string& text, const Engine::AssetReference& image,
              const std::optional<std::string>& okLabel = {}, Engine::Action<> onOk = {});

    void OnInit() override;

private:
    void HandleOkClick();

    Engine::UIText* _captionLabel = nullptr;
    AsynchronousImage* _backImage = nullptr;
    Engine::Button* _okButton = nullptr;
    Engine::UIText* _okButtonLabel = nullptr;

    Engine::Action<> _onOkClick;
};

} // namespace Game::UI
