#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "ui/framework/PopupMessage.h"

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

// A choice in a dialog that the player can switch on.
class DialogToggleElement : public Engine::Component {
    REFLECTED(DialogToggleElement)

public:
    struct ElementData {
        std::string text;
        Engine::Sprite* sprite = nullptr; // the template's own look when not set
        Engine::Color enableIconColor, disableIconColor;
    };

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

// What a confirmation takes from the player. Its button says so by its colour.
enum class DialogStake : std::int32_t { Nothing, Price, Loss };

// The one dialog of the interface, filled anew for each use. The popup manager shows it.
class DialogMessage : public AbstractPopupMessage {
    REFLECTED(DialogMessage)

public:
    static constexpr int CHARS_LIMIT = 13;

    struct Button {
        std::string label; // empty: "Confirm", "OK" or "Cancel"
        // It closes the dialog itself when its work is done. Without one, OK and cancel do.
        Engine::Action<> onClick;
        // In its place where the dialog asks for a text, which it gets.
        Engine::Action<const std::string&> onEntered;
    };
    struct TextEntry {
        std::string defaultText;
        int charsLimit = CHARS_LIMIT;
        std::string tip;
    };
    struct Checkbox {
        std::string label;
        bool isOn = false;
    };
    struct Content {
        std::string message;
        DialogStake stake{};
        // Without any of them the dialog says that something goes on.
        std::optional<Button> confirm, ok, cancel;
        Engine::Action<> onTextClick;
        std::optional<TextEntry> entry;
        // Choices, of which at least one is needed for the confirmation; it then gets one flag for each.
        std::vector<DialogToggleElement::ElementData> toggles;
        Engine::Action<const std::vector<bool>&> onToggles;
        // A division to be chosen, by its place; the confirmation gets its least rating.
        std::optional<int> ratingLevel;
        Engine::Action<int> onRating;
        Engine::RectTransform* picture = nullptr; // the dialog takes it over and grows with it
        // The buttons act only while it is on.
        std::optional<Checkbox> checkbox;
        bool useOnShowAudio = true;
        bool opaque = false;
        bool canBeHided = true;
        bool scrollableMessage = false;
    };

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
    // Calls back if nothing else has been shown until then.
    void ShowWithTimeout(std::string message, const Engine::Action<>& timeoutCallback, bool useOnShowAudio);

    void Show(bool immediately) override;
    // As if the player had pressed cancel, or OK where there is no cancel.
    void Close(bool immediately) override;
    void Awake() override;

protected:
    bool MuteAudio() const override { return !_content.useOnShowAudio; }
    void OnHideRoutineFinish() override;

private:
    void OnConfirm();
    void OnOk() { Press(_content.ok, true); }
    void OnCancel() { Press(_content.cancel, true); }
    void OnText();
    void OnHideButton();
    void Press(const std::optional<Button>& button, bool hidesWithoutAction);
    void ShowStake();
    void ShowEntry();
    void ShowToggles();
    void ShowPicture();
    void ShowCheckbox();
    void SetButtonsInteractable(bool value);
    std::vector<bool> ToggleStates() const;
    void CheckCanClickOnConfirmButton();
    Engine::Routine WaitForTimeout(Engine::Action<> callback);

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
    Engine::SceneObject* _toggleGroup = nullptr;
    DialogToggleElement* _toggleElementPrefab = nullptr;
    Engine::RectTransform* _togglesRoot = nullptr;
    DialogRatingPicker* _ratingPicker = nullptr;
    Engine::RectTransform* _graphicMessageBody = nullptr; // the picture's place
    DialogToggleElement* _checkbox = nullptr;

    Content _content;
    std::vector<DialogToggleElement*> _togglesPool;
    Engine::Vector2 _bodyInitialSize;
    bool _isActionPerformed = false; // a button acts once for each content
};

} // namespace Game::UI
