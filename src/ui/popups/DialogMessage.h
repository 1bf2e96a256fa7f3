#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "guide/DialogContent.h"
#include "ui/popups/PopupMessage.h"

#include <optional>

namespace Engine {
class Graphic;
class ScrollRect;
class Sprite;
class UIImage;
} // namespace Engine

namespace Game::UI {

class CustomInputField;
class CustomToggle;
class KitRewardScrollItemView;

// A choice in a dialog that the player can switch on.
class DialogToggleElement : public Engine::Component {
    REFLECTED(DialogToggleElement)

public:
    using ElementData = DialogContent::Toggle;

    void SetData(const ElementData& data);
    UI::CustomToggle& CustomToggle() const { return *_customToggle; }

private:
    UI::CustomToggle* _customToggle = nullptr;
    Engine::Sprite* _defaultSprite = nullptr;
    Engine::Color _defaultEnableColor = Engine::Color::White(), _defaultDisableColor = Engine::Color::White();
    Engine::UIImage* _enableIcon = nullptr;
    Engine::UIImage* _disableIcon = nullptr;
    Engine::UIText* _textLabel = nullptr;
};

// Chooses a division, by which rating it begins with.
class DialogRatingPicker : public Engine::Component {
    REFLECTED(DialogRatingPicker)

public:
    // Levels that don't exist give the nearest one.
    void UpdateRatingLevel(int level);
    int Rating() const;

    void Awake() override;

private:
    int _ratingLevel = 0; // the division's place, 0 for the lowest
    Engine::UIText* _minRatingLabel = nullptr;
    Engine::UIText* _minRatingRankLabel = nullptr;
    Engine::UIImage* _minRatingImage = nullptr;
    Engine::UIImage* _minRatingImageBack = nullptr;
    Engine::Button* _minRatingButtonNext = nullptr;
    Engine::Button* _minRatingButtonPrevious = nullptr;
};

// The one dialog of the interface, filled anew for each use. The popup manager shows it.
class DialogMessage : public AbstractPopupMessage {
    REFLECTED(DialogMessage)

public:
    using Content = DialogContent;
    using Button = DialogContent::Button;

    // One of the buttons, as the template has it.
    struct ButtonView {
        REFLECTED_RECORD(ButtonView)
        void Set(const std::optional<Button>& shown, std::string_view usualKey) const;
        bool IsShown() const;

        Engine::Button* button = nullptr;
        Engine::UIText* label = nullptr;
    };
    struct StakeLook {
        REFLECTED_RECORD(StakeLook)

        DialogStake stake{};
        Engine::Sprite* face = nullptr;
        Engine::Color faceColor, labelColor;
    };

    // What is there already is replaced, also while it is seen.
    void SetContent(Content content);
    bool IsSaying(std::string_view message) const {
        return IsInTheWay() && !_isActionPerformed && _content.message == message;
    }
    // What he hasn't answered yet, with what he has typed. It says something else from now on.
    std::optional<Content> TakeUnread();
    // It only says that something goes on.
    bool IsWaiting() const { return !_content.confirm && !_content.ok && !_content.cancel; }
    // Unless something else is shown before.
    void CloseOnceRead();
    // Calls back if nothing else has been shown until then.
    void ShowWithTimeout(std::string message, const Engine::Action<>& timeoutCallback, bool useOnShowAudio);

    void Enable() override;
    // As if the player had pressed cancel, or OK where there is no cancel.
    void Close(bool immediately) override;
    void GiveWay(bool immediately) override;
    void OnInit() override;

protected:
    bool MuteAudio() const override { return !_content.useOnShowAudio; }
    Utils::AudioClipPlayer* ShowAudioPlayer() const override {
        return _content.isRefusal ? _refusalAudioPlayer : _showAudioPlayer;
    }
    bool IsOver() const override { return _content.isOver && _content.isOver(); }
    void OnHideRoutineFinish() override;

private:
    void OnConfirm();
    void OnOk();
    void OnCancel() { Press(_content.cancel, true); }
    void OnText();
    void OnHideButton();
    void Press(const std::optional<Button>& button, bool hidesWithoutAction);
    void ShowStake();
    void ShowEntry();
    void ShowTip();
    void ShowToggles();
    void ShowThing();
    void ShowPicture();
    void ShowCheckbox();
    void SetButtonsInteractable(bool value);
    std::vector<bool> ToggleStates() const;
    void CheckCanClickOnConfirmButton();
    Engine::Routine WaitForTimeout(float seconds, Engine::Action<> callback);

    Engine::Button* _hideButton = nullptr;
    ButtonView _leftButton, _middleButton, _rightButton; // confirm, OK, cancel
    Engine::UIImage* _leftButtonFace = nullptr;
    std::vector<StakeLook> _stakeLooks;
    Engine::Button* _textButton = nullptr;
    Engine::SceneObject* _waitingGroup = nullptr;
    Engine::UIText* _waitingGroupText = nullptr;
    Engine::UIText* _messageLabel = nullptr;
    Engine::SceneObject* _entryGroup = nullptr; // a message, what is entered, and a tip
    Engine::UIText* _enterMessageLabel = nullptr;
    CustomInputField* _inputField = nullptr;
    Engine::UIText* _enterMessageTipLabel = nullptr;
    Engine::ScrollRect* _scrollRect = nullptr; // for long messages
    Engine::UIText* _scrollTextLabel = nullptr;
    Engine::Graphic* _background = nullptr; // over everything behind it
    float _activePostEffectFade = 0.5f;     // its opacity, unless the dialog is opaque
    Utils::AudioClipPlayer* _leftButtonAudioPlayer = nullptr;
    Utils::AudioClipPlayer* _refusalAudioPlayer = nullptr;
    Engine::SceneObject* _toggleGroup = nullptr;
    DialogToggleElement* _toggleElementPrefab = nullptr;
    Engine::RectTransform* _togglesRoot = nullptr;
    DialogRatingPicker* _ratingPicker = nullptr;
    Engine::RectTransform* _graphicMessageBody = nullptr; // the picture's place
    DialogToggleElement* _checkbox = nullptr;
    KitRewardScrollItemView* _thing = nullptr; // left of the message

    Content _content;
    std::vector<DialogToggleElement*> _togglesPool;
    Engine::Vector2 _bodyInitialSize;
    Engine::Vector2 _messagePlace, _messageSize; // without a thing beside it
    Engine::RoutineHandle _reading;
    bool _isActionPerformed = false; // a button acts once for each content
};

} // namespace Game::UI
