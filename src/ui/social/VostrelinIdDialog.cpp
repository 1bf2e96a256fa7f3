/*
 * Leads the player through linking an e-mail address to the account, or logging in to the account
 * an address already has. The dialog holds one list of pages for login and one for registration;
 * _isLogin picks the list and _index the place in it. The pages send the requests, put what was
 * entered or answered into the dialog's shared InputData and then call ShowNext, so that the
 * following page finds it there. OnInit has to give the pages their dialog before they are used,
 * and Enable starts afresh unless Interrupt has asked to go on.
 */
#include "ui/social/VostrelinIdDialog.h"

#include "account/Account.h"
#include "account/KitReward.h"
#include "account/PlayerPrefs.h"
#include "account/ServiceActions.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/StringUtils.h"
#include "core/text/TextsManager.h"
#include "core/util/UserUtils.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/Operation.h"
#include "guide/WebPage.h"
#include "meta/messages/AccountMessages.h"
#include "progression/VostrelinIdConfig.h"
#include "social/clan/ClansConfig.h"
#include "ui/popups/GetPopup.h"
#include "ui/social/DeleteAccountPopup.h"
#include "ui/social/MergeAccount.h"
#include "ui/widgets/Tween.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>
#include <cctype>

namespace Game::UI {

// The e-mail page serves both ways. Its fields marked MayBeMissing are used when _isLogin is
// false, so each use of them has to stay behind that check.
REFLECT(VostrelinIdPage, Engine::Component, FIELD(_canvasGroup), FIELD(_showBackButton), FIELD(_step))
REFLECT(VostrelinIdWelcomePage, VostrelinIdPage, FIELD(_loginButton), FIELD(_registerButton), FIELD(_deleteButton),
        FIELD(_registerLabel), FIELD(_text), FIELD(_addressLabel), FIELD(_rewardGroup), FIELD(_rewardValueLabel))
REFLECT(VostrelinIdRegisterWelcomePage, VostrelinIdPage, FIELD(_continueButton))
REFLECT(VostrelinIdEnterEmailPage, VostrelinIdPage, FIELD(_isLogin), FIELD(_enterEmailField),
        FIELD(_enterEmailFieldBorder), FIELD(_nextButton), FIELD(_confirmEmailField, Engine::MayBeMissing),
        FIELD(_confirmEmailFieldBorder, Engine::MayBeMissing), FIELD(_newsPermissionToggle, Engine::MayBeMissing),
        FIELD(_termsButton, Engine::MayBeMissing))
REFLECT(VostrelinIdEnterCodePage, VostrelinIdPage, FIELD(_isLogin), FIELD(_enterCodeField), FIELD(_registerButton),
        FIELD(_cancelButton), FIELD(_emailNoticeLabel))
REFLECT(VostrelinIdLoginConfirmPage, VostrelinIdPage, FIELD(_mergeAccountButtons))
REFLECT(VostrelinIdRegisterDonePage, VostrelinIdPage, FIELD(_text), FIELD(_okButton))
REFLECT(VostrelinIdRoadmap, Engine::Component, FIELD(_canvasGroup), FIELD(_steps), FIELD(_pointerRectTransform),
        FIELD(_pointerShiftCurve), FIELD(_pointerShiftTime))
REFLECT(VostrelinIdDialog, AbstractPopupMessage, FIELD(_roadmap), FIELD(_closeButton), FIELD(_backButton),
        FIELD(_welcomePage), FIELD(_loginPages), FIELD(_registerPages))

namespace {

constexpr std::string_view prefVostrelinId = "pref_vostrelin_id";
// Also written on purpose when the account is linked but this device can't tell to which address.
// The welcome page then leaves the address label empty.
constexpr std::string_view noAddress = "None";
constexpr std::size_t codeLength = 6;

// Builds the action without running it, so it can be handed to an Operation or kept for later.
Engine::Action<> SayFailed(const Engine::Action<>& then = {}) {
    return Say("dialog_message_error_during_perform_operation", then);
}

// Back to what he was typing.
Engine::Action<> AwaitTyping(CustomInputField& field) {
    // The field is held by reference, so its page must still exist when the player dismisses the
    // message. CloseDialog() makes an action, and the second pair of brackets runs it.
    return [&field] {
        CloseDialog()();
        field.ActivateInputField();
    };
}

// "english".
std::string LanguageName() {
    // The cast to unsigned char by the lambda's parameter matters, since tolower is undefined for
    // negative values.
    std::string name(Engine::EnumName(TextsManager::CurrentLanguage()));
    std::ranges::transform(name, name.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return name;
}

// Keyboards that complete words and what is pasted bring blanks along.
std::string Entered(const CustomInputField& field) {
    // Both addresses and the code are read through here, so blanks around them neither fail a
    // check nor reach the server.
    return Utils::StringUtils::Trim(field.Text());
}

// Our own servers send no letters, and so can't know him elsewhere.
const char* LinkedText() {
    return LaunchParams::HasOwnServers() ? "vostrelinid_done_here" : "vostrelinid_done_text";
}

// Writes the way of logging in and the address together. Switching to another account doesn't use
// this, because there the address has to wait for the new player id.
void SetLoggedIn(const std::string& email) {
    LocalSettings::Instance().SetAuthType(LocalSettings::AuthenticationType::VostrelinId);
    VostrelinIdDialog::SetVostrelinID(email);
}

} // namespace

// OnShow runs at each showing, also when the player comes back to a page, so a page resets its
// fields and texts there and adds its listeners once in Awake.
void VostrelinIdPage::Show() {
    _canvasGroup->Show();
    OnShow();
}

void VostrelinIdWelcomePage::Awake() {
    _loginButton->onClick.Add(this, [this] { Dialog().Begin(true); });
    _registerButton->onClick.Add(this, [this] { Dialog().Begin(false); });
    _deleteButton->onClick.Add(this, [this] {
        Dialog().Hide(false);
        DeleteAccountPopup::Open();
    });
    Account::OnChanged().Add(this, [this] {
        if (Dialog().IsVisible())
            UpdateText(); // he may link it on another device
    });
}

void VostrelinIdWelcomePage::UpdateText() {
    const bool isLinked = Account::Instance().EmailRegistered();
    _text->SetText(isLinked ? LinkedText() : "vostrelinid_welcome");
    // Another address takes the place of the first.
    _registerLabel->SetText(isLinked ? "vostrelinid_change" : "vostrelinid_register");
    // The stored address alone proves nothing: it may have been saved before the server confirmed
    // it. It is shown only if the account itself says that it is linked.
    const std::string address = VostrelinIdDialog::VostrelinID();
    _addressLabel->SetText(isLinked && address != noAddress ? ClansConfig::FixString(address) : std::string());
    _rewardGroup->SetActive(!isLinked);
    _rewardValueLabel->SetText(TextsManager::GetTextFormat(
        "vostrelinid_banner_reward", UIConfig::FormatSoftCurrency(VostrelinIdConfig::Instance().SoftCurrencyReward())));
}

void VostrelinIdRegisterWelcomePage::Awake() {
    _continueButton->onClick.Add(this, [this] { Dialog().ShowNext(); });
}

// Something at something, with a dot in it. Other words may stand around it.
bool VostrelinIdEnterEmailPage::IsEmailString(const std::string& text) {
    // The cast keeps isspace defined for bytes above 127, as in UTF-8 text.
    const auto isSpace = [](char c) {
        return std::isspace(static_cast<unsigned char>(c)) != 0;
    };
    // Tries each @ in turn; an empty text has none and gives false.
    for (auto at = std::ranges::find(text, '@'); at != text.end(); at = std::find(at + 1, text.end(), '@')) {
        const auto end = std::find_if(at, text.end(), isSpace);
        if (at != text.begin() && !isSpace(at[-1]) && end - at > 3 && std::find(at + 2, end - 1, '.') != end - 1)
            return true;
    }
    return false;
}

void VostrelinIdEnterEmailPage::Awake() {
    _enterEmailField->onValueChanged.Add(this, [this](const std::string&) { UpdateBorders(); });
    _nextButton->onClick.Add(this, &VostrelinIdEnterEmailPage::Send);
    // On the login page Enter sends at once, and the return keeps the code from touching fields
    // that may be missing there.
    if (_isLogin) {
        _enterEmailField->onSubmit.Add(this, &VostrelinIdEnterEmailPage::Send);
        return;
    }
    // Enter in the first field leads on to the second; only from there does it send.
    _enterEmailField->onSubmit.Add(this, [this] { _confirmEmailField->ActivateInputField(); });
    _confirmEmailField->onSubmit.Add(this, &VostrelinIdEnterEmailPage::Send);
    _confirmEmailField->onValueChanged.Add(this, [this](const std::string&) { UpdateBorders(); });
    _termsButton->onClick.Add(this, [] { OpenWebPage(TextsManager::GetLegalTermsLink()); });
}

void VostrelinIdEnterEmailPage::OnShow() {
    _enterEmailField->SetText("");
    if (!_isLogin) {
        _confirmEmailField->SetText("");
        // Off at each showing, so the player has to agree to news anew.
        _newsPermissionToggle->SetIsOn(false, Fade::None);
    }
    // Brings the borders and the button in line with the emptied fields: red, and not to be
    // pressed.
    UpdateBorders();
    _enterEmailField->ActivateInputField();
}

bool VostrelinIdEnterEmailPage::IsValid() const {
    const std::string email = Entered(*_enterEmailField);
    return IsEmailString(email) && (_isLogin || Entered(*_confirmEmailField) == email);
}

void VostrelinIdEnterEmailPage::UpdateBorders() {
    const auto colorOf = [](bool isRight) {
        return isRight ? UIConfig::Instance().greenColor : UIConfig::Instance().redColor;
    };
    // The first border judges the first address by itself. The second turns green only when that
    // address is right and both are equal, which is also what the button waits for on this page.
    _enterEmailFieldBorder->SetColor(colorOf(IsEmailString(Entered(*_enterEmailField))));
    if (!_isLogin)
        _confirmEmailFieldBorder->SetColor(colorOf(IsValid()));
    _nextButton->SetInteractable(IsValid());
}

void VostrelinIdEnterEmailPage::Send() {
    // Checked again because Enter in a field gets here without the button, whose state would
    // otherwise be the only guard.
    if (IsValid())
        _isLogin ? Login() : Register();
}

void VostrelinIdEnterEmailPage::Login() {
    using enum Meta::StartEmailAuthRequest::ResponseType;
    const std::string email = Entered(*_enterEmailField);
    // AlreadyAuthed counts as success: no code is needed, so the address is stored and the dialog
    // closes without the remaining pages.
    const auto alreadyThere = [this, email] {
        UIManager::Instance()->HideDialog();
        SetLoggedIn(email);
        Dialog().Hide(false);
    };
    Operation<Meta::StartEmailAuthRequest>{
        .done =
            [this, email] {
                // Must be set before ShowNext, for the code page names this address as it shows
                // and sends it along with the code.
                Dialog().Input().email = email;
                Dialog().ShowNext();
            },
        .refusals = {{EmailIsNotRegistered,
                      Say("vostrelinid_error_email_is_not_registered", AwaitTyping(*_enterEmailField))},
                     {AlreadyAuthed, alreadyThere}},
        .unanswered = SayFailed()}
        .Run([this, email](auto done, auto refused) {
            ServiceActions::Instance().StartEmailAuth(email, Dialog().Input().language, done, refused);
        });
}

void VostrelinIdEnterEmailPage::Register() {
    using enum Meta::StartEmailRegistrationRequest::ResponseType;
    const std::string email = Entered(*_enterEmailField);
    Operation<Meta::StartEmailRegistrationRequest>{
        .done =
            [this, email] {
                Dialog().Input().email = email;
                // The toggle is read when the answer comes, while the address is the one that was
                // sent. The choice itself goes to the server later, with the code.
                Dialog().Input().newsPermission = _newsPermissionToggle->IsOn();
                Dialog().ShowNext();
            },
        .refusals = {{EmailIsAlreadyRegistered,
                      Say("vostrelinid_error_email_is_already_registered", AwaitTyping(*_enterEmailField))}},
        .unanswered = SayFailed()}
        .Run([this, email](auto done, auto refused) {
            ServiceActions::Instance().StartEmailRegistration(email, Dialog().Input().language, done, refused);
        });
}

void VostrelinIdEnterCodePage::Awake() {
    _registerButton->onClick.Add(this, &VostrelinIdEnterCodePage::TryToSendCode);
    _enterCodeField->onSubmit.Add(this, &VostrelinIdEnterCodePage::TryToSendCode);
    _cancelButton->onClick.Add(this, [this] { Dialog().ShowWelcome(); });
}

void VostrelinIdEnterCodePage::OnShow() {
    _enterCodeField->SetText("");
    // With own servers the text says that no letter comes; otherwise it names the address, bold
    // and green.
    _emailNoticeLabel->SetText(LaunchParams::HasOwnServers()
                                   ? TextsManager::GetText("vostrelinid_no_letters")
                                   : TextsManager::GetTextFormat("vostrelinid_reg3_text_2",
                                                                 "<b>" +
                                                                     UIConfig::GetColorizedString(
                                                                         ClansConfig::FixString(Dialog().Input().email),
                                                                         UIConfig::Instance().greenColor) +
                                                                     "</b>"));
    _enterCodeField->ActivateInputField();
}

void VostrelinIdEnterCodePage::TryToSendCode() {
    const std::string code = Entered(*_enterCodeField);
    // A code of the wrong length gets the same message as one the server refuses, but without a
    // request. The last brackets run the action that Say returns.
    if (Utils::StringUtils::CountLetters(code) != codeLength)
        return Say("vostrelinid_error_invalid_email_key", AwaitTyping(*_enterCodeField))();
    _isLogin ? Login(code) : Register(code);
}

void VostrelinIdEnterCodePage::Login(const std::string& code) {
    using enum Meta::CompleteEmailAuthRequest::ResponseType;
    const auto again = AwaitTyping(*_enterCodeField);
    Operation<Meta::CompleteEmailAuthRequest>{
        .done = [this] { Dialog().ShowNext(); },
        .refusals = {{NewEmailKeySent, Say("vostrelinid_error_new_email_key_sent", again)},
                     {InvalidEmailKey, Say("vostrelinid_error_invalid_email_key", again)}},
        .unanswered = SayFailed()}
        .Run([this, code](auto done, auto refused) {
            // A reference to the dialog's own data, so that what the answer brings is seen by the
            // next page.
            VostrelinIdDialog::InputData& input = Dialog().Input();
            const auto found = [&input, code, done](const Meta::MismatchedAccount& account) {
                // Both are stored before done() moves on: the confirm page shows the account in
                // its OnShow, and its SwitchAccount sends the key once more.
                input.mismatchedAccount = account;
                input.emailKey = code;
                done();
            };
            ServiceActions::Instance().CompleteEmailAuth(input.email, code, input.language, found, refused);
        });
}

void VostrelinIdEnterCodePage::Register(const std::string& code) {
    using enum Meta::CompleteEmailRegistrationRequest::ResponseType;
    const auto again = AwaitTyping(*_enterCodeField);
    // There is no .done here, since the steps after success need the rewards, which only the
    // registered callback below receives.
    Operation<Meta::CompleteEmailRegistrationRequest>{
        .refusals = {{NewEmailKeySent, Say("vostrelinid_error_new_email_key_sent", again)},
                     {InvalidEmailKey, Say("vostrelinid_error_invalid_email_key", again)}},
        .unanswered =
            [tell = SayFailed()] {
                // Without an answer, a linked account may have either address. "None" is stored
                // rather than a wrong one. If the account isn't linked, the address saved before
                // the request stays, in case the link shows up later.
                if (Account::Instance().EmailRegistered()) // with the old address or this one
                    VostrelinIdDialog::SetVostrelinID(std::string(noAddress));
                tell();
            }}
        .Run([this, code](auto done, auto refused) {
            const VostrelinIdDialog::InputData& input = Dialog().Input();
            // An account that is already linked keeps its old address until the server has
            // confirmed the new one.
            if (!Account::Instance().EmailRegistered()) // the account may tell that it is, where no answer does
                VostrelinIdDialog::SetVostrelinID(input.email);
            // The address is copied, because Enable may replace the dialog's input before the
            // answer comes.
            const auto registered = [this, email = input.email, done](const std::vector<Meta::KitReward>& rewards) {
                done();
                SetLoggedIn(email);
                // Goes to the next page even if rewards follow, so that this page is the current
                // one when the dialog returns from the kit screen.
                Dialog().ShowNext();
                if (rewards.empty())
                    return;
                // Without this, Open in the callback below would make Enable start again at the
                // welcome page.
                Dialog().Interrupt();
                UIManager::Instance()->ActivateKitOpeningScreen(
                    VostrelinIdConfig::Instance().KitOpeningData().For(TextsManager::GetText("vostrelinid_title")),
                    KitRewardExtensions::Convert(rewards), [] {
                        UIManager::Instance()->GoBack();
                        VostrelinIdDialog::Open();
                    });
            };
            ServiceActions::Instance().CompleteEmailRegistration(input.email, code, input.newsPermission,
                                                                 input.language, registered, refused);
        });
}

void VostrelinIdLoginConfirmPage::Awake() {
    _mergeAccountButtons->OnDone.Add(this, [this] { Dialog().Hide(false); });
    Account::OnPlayerIdChanged().Add(this, [this] {
        // Taking the address out with exchange makes each switch store it once. A change of player
        // id with no switch under way finds _arriving empty and leaves the stored address alone.
        if (!_arriving.empty())
            VostrelinIdDialog::SetVostrelinID(std::exchange(_arriving, {}));
    });
}

void VostrelinIdLoginConfirmPage::OnShow() {
    _mergeAccountButtons->SetData(
        MismatchedAccount(Dialog().Input().mismatchedAccount, MismatchedAccount::AccountType::VostrelinId),
        [this] { SwitchAccount(); });
}

void VostrelinIdLoginConfirmPage::SwitchAccount() {
    using enum Meta::ConfirmEmailAuthRequest::ResponseType;
    // A copy, so address and key stay as they were even if Enable resets the dialog's input while
    // the request runs.
    const VostrelinIdDialog::InputData input = Dialog().Input();
    Operation<Meta::ConfirmEmailAuthRequest>{
        .waiting = "dialog_message_switching_account",
        .done =
            [this, email = input.email] {
                LocalSettings::Instance().SetAuthType(LocalSettings::AuthenticationType::VostrelinId);
                // Set before the switch begins, since the listener in Awake needs it when the
                // player id changes. Until then the stored address still belongs to the present
                // account.
                _arriving = email;
                _mergeAccountButtons->SwitchAccount();
            },
        .refusals = {{InvalidEmailKey, Say("vostrelinid_error_invalid_email_key")}},
        .unanswered = SayFailed()}
        .Run([input](auto done, auto refused) {
            ServiceActions::Instance().ConfirmEmailAuth(input.email, input.emailKey, Utils::UserUtils::DeviceId(), done,
                                                        refused);
        });
}

void VostrelinIdRegisterDonePage::OnShow() {
    _text->SetText(LinkedText());
}

void VostrelinIdRegisterDonePage::Awake() {
    _okButton->onClick.Add(this, [this] { Dialog().Hide(false); });
}

void VostrelinIdRoadmap::ChangeState(int step, bool immediately) {
    _canvasGroup->SetShown(step >= 0, FadeUnless(immediately));
    // Recorded before the early return, so that after a page with no step the pointer doesn't
    // slide in from an old place.
    const int before = std::exchange(_state, step);
    if (step < 0)
        return;
    // The step serves as an index, so a page's step must be lower than the number of _steps.
    const auto placeOf = [this](int state) {
        return _steps[state]->GetComponent<Engine::RectTransform>()->AnchoredPosition().x;
    };
    for (std::size_t i = 0; i < _steps.size(); ++i)
        _steps[i]->SetIsOn(static_cast<int>(i) == step, FadeUnless(immediately));
    // A slide still under way must end first, or two routines would move the pointer at once.
    StopAllRoutines();
    // From step 1 to 2 the pointer slides between their toggles. If before is -1, or the change is
    // immediate, both ends are the place of the new step and it stands there at once.
    StartRoutine(MovePointer(placeOf(before < 0 || immediately ? step : before), placeOf(step)));
}

Engine::Routine VostrelinIdRoadmap::MovePointer(float from, float to) {
    const auto place = [this](float x) {
        _pointerRectTransform->SetAnchoredPosition({x, _pointerRectTransform->AnchoredPosition().y});
    };
    place(from);
    // Only x moves. From 100 to 300, a curve value of 0.5 puts the pointer at 200. The unscaled
    // clock keeps it moving when game time is slowed or stopped.
    co_await Tween(_pointerShiftTime, TweenClock::Unscaled,
                   [=, this](float share) { place(from + (to - from) * _pointerShiftCurve.Evaluate(share)); });
    // Ends exactly on the step, whatever value the curve has at its end.
    place(to);
}

void VostrelinIdDialog::Open() {
    // Without the meta server the dialog stays closed only if the connection warning was really
    // shown.
    if (LaunchParams::WithoutMeta() && UIManager::Instance()->TryToShowConnectionWarning())
        return;
    GetPopup<VostrelinIdDialog>("templates/screens/account/VostrelinIdDialog").Show(false);
}

std::string VostrelinIdDialog::VostrelinID() {
    return PlayerPrefs::GetString(prefVostrelinId, noAddress);
}

void VostrelinIdDialog::SetVostrelinID(const std::string& email) {
    PlayerPrefs::SetString(prefVostrelinId, email);
}

void VostrelinIdDialog::OnInit() {
    _closeButton->onClick.Add(this, [this] { Hide(false); });
    _backButton->onClick.Add(this, &VostrelinIdDialog::OnBackButtonClick);
    // Dialog() dereferences the pointer set here, so this must come before a page is shown or one
    // of its buttons pressed.
    for (VostrelinIdPage* page : AllPages())
        page->Init(*this);
}

std::vector<VostrelinIdPage*> VostrelinIdDialog::AllPages() const {
    std::vector<VostrelinIdPage*> pages = {_welcomePage};
    pages.insert(pages.end(), _loginPages.begin(), _loginPages.end());
    pages.insert(pages.end(), _registerPages.begin(), _registerPages.end());
    return pages;
}

void VostrelinIdDialog::Enable() {
    // The exchange uses the flag up: one opening after Interrupt keeps page and input, and the
    // next starts afresh.
    if (std::exchange(_goesOn, false))
        return;
    for (VostrelinIdPage* page : AllPages())
        page->Hide(true);
    // Drops address, code and found account of the last time, and takes the language as it is now.
    _inputData = {.language = LanguageName()};
    ShowPage(*_welcomePage, true);
}

void VostrelinIdDialog::Interrupt() {
    // Stays set until the next Enable, which reads it.
    _goesOn = true;
    Hide(true);
}

void VostrelinIdDialog::ShowPage(VostrelinIdPage& page, bool immediately) {
    // Compares with the page being left, so it has to run before _currentPage changes. Coming from
    // the welcome page the roadmap appears at once.
    _roadmap->ChangeState(page.Step(), immediately || _currentPage == _welcomePage);
    _backButton->SetObjectActive(page.ShowBackButton());
    // A page shown again in its own place isn't hidden first; its OnShow simply runs anew.
    if (_currentPage && _currentPage != &page)
        _currentPage->Hide(immediately);
    _currentPage = &page;
    page.Show();
}

void VostrelinIdDialog::Begin(bool isLogin) {
    _isLogin = isLogin;
    // _isLogin and _index must both be set before Way() is asked for its first page, and neither
    // list may be empty.
    _index = 0;
    ShowPage(*Way().front(), false);
}

void VostrelinIdDialog::ShowNext() {
    // With three pages, _index 1 gives 2 < 3 and leads to page 2; there 3 < 3 fails. The last page
    // of a way should therefore close the dialog instead of calling this.
    if (_index + 1 < Way().size())
        return ShowPage(*Way()[++_index], false);
    _currentPage->Hide(false);
    Engine::Log::Error("Something gone wrong. It's page's list end!");
}

void VostrelinIdDialog::ShowWelcome() {
    ShowPage(*_welcomePage, false);
}

void VostrelinIdDialog::GoBack() {
    // ShowPage sets this button for each page, so on a page without it going back closes the whole
    // dialog.
    if (_backButton->IsActiveAndEnabled())
        OnBackButtonClick();
    else
        Close(false);
}

void VostrelinIdDialog::OnBackButtonClick() {
    // The first page of either way leads back to the welcome page. This also keeps the unsigned
    // _index from wrapping below zero; from 2 it goes to 1.
    if (_index == 0)
        return ShowWelcome();
    ShowPage(*Way()[--_index], false);
}

} // namespace Game::UI
