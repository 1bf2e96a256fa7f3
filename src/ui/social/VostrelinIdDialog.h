#pragma once

#include "engine/math/AnimationCurve.h"
#include "meta/messages/SocialRecords.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

#include <array>

namespace Engine {
class Graphic;
}

namespace Game::UI {

class CustomInputField;
class CustomToggle;
class LocalizationText;
class MergeAccountDialogButtons;
class VostrelinIdDialog;

// A step of the way to an account with an e-mail address.
class VostrelinIdPage : public Engine::Component {
    REFLECTED(VostrelinIdPage)

public:
    void Init(VostrelinIdDialog& dialog) { _dialog = &dialog; }
    void Show();
    void Hide(bool immediately) { _canvasGroup->Hide(FadeUnless(immediately)); }
    bool ShowBackButton() const { return _showBackButton; }
    int Step() const { return _step; }

protected:
    VostrelinIdPage() = default;

    virtual void OnShow() {}
    VostrelinIdDialog& Dialog() const { return *_dialog; }

private:
    CustomCanvasGroup* _canvasGroup = nullptr;
    bool _showBackButton = true;
    int _step = -1; // on the roadmap; -1 for a page without one

    VostrelinIdDialog* _dialog = nullptr;
};

class VostrelinIdWelcomePage : public VostrelinIdPage {
    REFLECTED(VostrelinIdWelcomePage)

public:
    void OnShow() override { UpdateText(); }
    void Awake() override;

private:
    void UpdateText();

    Engine::Button* _loginButton = nullptr;
    Engine::Button* _registerButton = nullptr;
    Engine::Button* _deleteButton = nullptr; // the whole account
    LocalizationText* _registerLabel = nullptr;
    LocalizationText* _text = nullptr;
    Engine::UIText* _addressLabel = nullptr; // the one that is linked, as far as this device knows
    Engine::SceneObject* _rewardGroup = nullptr;
    Engine::UIText* _rewardValueLabel = nullptr;
};

// What a linked account is good for, before the player enters anything.
class VostrelinIdRegisterWelcomePage : public VostrelinIdPage {
    REFLECTED(VostrelinIdRegisterWelcomePage)

public:
    void Awake() override;

private:
    Engine::Button* _continueButton = nullptr;
};

// The address, and for a new one the same once more.
class VostrelinIdEnterEmailPage : public VostrelinIdPage {
    REFLECTED(VostrelinIdEnterEmailPage)

public:
    static bool IsEmailString(const std::string& text);

    void OnShow() override;
    void Awake() override;

private:
    bool IsValid() const;
    void UpdateBorders();
    void Send();
    void Login();
    void Register();

    bool _isLogin = false;
    CustomInputField* _enterEmailField = nullptr;
    Engine::Graphic* _enterEmailFieldBorder = nullptr;
    Engine::Button* _nextButton = nullptr;
    // These are only there to register.
    CustomInputField* _confirmEmailField = nullptr;
    Engine::Graphic* _confirmEmailFieldBorder = nullptr;
    CustomToggle* _newsPermissionToggle = nullptr;
    Engine::Button* _termsButton = nullptr;
};

// The code that the server has sent there.
class VostrelinIdEnterCodePage : public VostrelinIdPage {
    REFLECTED(VostrelinIdEnterCodePage)

public:
    void OnShow() override;
    void Awake() override;

private:
    void TryToSendCode();
    void Login(const std::string& code);
    void Register(const std::string& code);

    bool _isLogin = false;
    CustomInputField* _enterCodeField = nullptr;
    Engine::Button* _registerButton = nullptr;
    Engine::Button* _cancelButton = nullptr;
    Engine::UIText* _emailNoticeLabel = nullptr;
};

class VostrelinIdLoginConfirmPage : public VostrelinIdPage {
    REFLECTED(VostrelinIdLoginConfirmPage)

public:
    void OnShow() override;
    void Awake() override;

private:
    void SwitchAccount();

    MergeAccountDialogButtons* _mergeAccountButtons = nullptr;

    std::string _arriving; // the address of the account that is about to come
};

class VostrelinIdRegisterDonePage : public VostrelinIdPage {
    REFLECTED(VostrelinIdRegisterDonePage)

public:
    void OnShow() override;
    void Awake() override;

private:
    LocalizationText* _text = nullptr;
    Engine::Button* _okButton = nullptr;
};

// Shows how far the player has come.
class VostrelinIdRoadmap : public Engine::Component {
    REFLECTED(VostrelinIdRoadmap)

public:
    void ChangeState(int step, bool immediately);

private:
    Engine::Routine MovePointer(float from, float to);

    CustomCanvasGroup* _canvasGroup = nullptr;
    std::vector<CustomToggle*> _steps;
    Engine::RectTransform* _pointerRectTransform = nullptr;
    Engine::AnimationCurve _pointerShiftCurve;
    float _pointerShiftTime = 0; // seconds

    int _state = -1;
};

// Links the player's account with an e-mail address, or brings the account of an address to this device.
class VostrelinIdDialog : public AbstractPopupMessage {
    REFLECTED(VostrelinIdDialog)

public:
    // What the player has entered so far.
    struct InputData {
        std::string email, emailKey;
        bool newsPermission = false;
        std::string language;
        Meta::MismatchedAccount mismatchedAccount;
    };

    static void Open();
    // The address with which the player has linked his account here, or logged in; "None" without one.
    static std::string VostrelinID();
    static void SetVostrelinID(const std::string& email);

    InputData& Input() { return _inputData; }
    void Begin(bool isLogin);
    void ShowNext();
    void ShowWelcome();
    void GoBack() override; // by a page
    // It closes, and continues when it is next opened.
    void Interrupt();

    void Enable() override;
    void OnInit() override;

private:
    void ShowPage(VostrelinIdPage& page, bool immediately);
    void OnBackButtonClick();
    std::vector<VostrelinIdPage*>& Way() { return _isLogin ? _loginPages : _registerPages; }
    std::vector<VostrelinIdPage*> AllPages() const;

    VostrelinIdRoadmap* _roadmap = nullptr;
    Engine::Button* _closeButton = nullptr;
    Engine::Button* _backButton = nullptr;
    VostrelinIdPage* _welcomePage = nullptr;
    std::vector<VostrelinIdPage*> _loginPages, _registerPages;

    InputData _inputData;
    VostrelinIdPage* _currentPage = nullptr;
    bool _isLogin = false;
    std::size_t _index = 0; // of the page in its way
    bool _goesOn = false;
};

} // namespace Game::UI
