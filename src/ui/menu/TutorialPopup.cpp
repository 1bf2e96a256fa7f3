/*
 * Shows a paged tutorial with clips and texts, and offers newcomers training before their first
 * match. The popup has two modes, set by the action given to Open: with one, a match follows and a
 * first-time reader must reach the last page before closing; without one, it can be closed
 * anywhere and offers training. SwitchTo does every page change, and Close runs the action after
 * storing that the tutorial was read.
 */
#include "ui/menu/TutorialPopup.h"

#include "account/Account.h"
#include "account/PlayerPrefs.h"
#include "battle/tutorial/TutorialTips.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/VideoPlayer.h"
#include "session/ClientManager.h"
#include "session/Tutorial.h"
#include "social/Group.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/GetPopup.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/input/Swipe.h"
#include "ui/widgets/lists/Paginator.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

// Only the clip may be missing; SwitchTo stops the player for a section without one.
REFLECT(TutorialPopup::SectionData, Engine::NoBase, FIELD(titleKey), FIELD(textKey), FIELD(touchTextKey),
        FIELD(gamepadTextKey), FIELD(view), FIELD(clip, Engine::MayBeMissing))
REFLECT(TutorialPopup, SimplePopupMessage, FIELD(_videoPlayer), FIELD(_titleLabel), FIELD(_textLabel),
        FIELD(_nextButton), FIELD(_continueButton), FIELD(_cornerCloseButton), FIELD(_trainingButton),
        FIELD(_matchFollows), FIELD(_sections), FIELD(_paginator), FIELD(_swipe))

namespace {

constexpr const char* TUTORIAL_POPUP_KEY = "tutorial_popup_shown";

// With the keys or buttons that the player has chosen, of what he has in his hands.
std::string TextOf(const std::string& textKey) {
    namespace Action = MappedConstants::Action;
    // Texts refer to these by position: {0} is moving, {1} reloading, {2} and {3} the abilities,
    // {4} the dash. Changing the order would mix up the texts.
    return TextsManager::GetTextFormat(textKey, ButtonsToMove(), ButtonOf(Action::ReloadWeapon),
                                       ButtonOf(Action::FirstAbility), ButtonOf(Action::SecondAbility),
                                       ButtonOf(Action::Dash));
}

void OfferTraining(const Engine::Action<>& play) {
    Popups().ShowDialogMessage({.message = TextsManager::GetText("startscreen_newcomer"),
                                .confirm = {{.label = TextsManager::GetText("mission_tutorial_name"),
                                             .onClick =
                                                 [] {
                                                     Popups().HideDialogMessage();
                                                     Tutorial::Enter(*ClientManager::Instance());
                                                 }}},
                                .ok = {{.label = TextsManager::GetText("startscreen_newcomer_play"),
                                        .onClick =
                                            [play] {
                                                // Declining marks the tutorial as passed before
                                                // playing, so WelcomeThen goes straight to play next
                                                // time.
                                                Popups().HideDialogMessage();
                                                Tutorial::SetPassed();
                                                play();
                                            }}},
                                .cancel = {{}}});
}

} // namespace

void TutorialPopup::Open(const Engine::Action<>& closeAction) {
    TutorialPopup& popup = GetPopup<TutorialPopup>("templates/screens/start/TutorialPopup");
    popup._closeAction = closeAction;
    popup.Show(false);
}

void TutorialPopup::WelcomeThen(const Engine::Action<>& play) {
    const bool isNewcomer = !Tutorial::IsPassed() && Account::Instance().MatchesCount() == 0 &&
                            ClientManager::Instance()->State() == ClientManager::ClientState::Idle;
    if (!isNewcomer || UIManager::Instance()->IsBusy())
        return play();
    // Whoever got ready for his squad doesn't go alone if it is gone while he is asked.
    OfferTraining([play, isWithSquad = Group::Instance().IsGroupActive()] {
        if (!isWithSquad || Group::Instance().IsGroupActive())
            play();
    });
}

void TutorialPopup::OnInit() {
    _nextButton->onClick.Add(this, [this] { SwitchTo(_currentViewIndex + 1); });
    _continueButton->onClick.Add(this, [this] { Close(false); });
    _swipe->onTurn.Add(this, [this](int step) {
        // With 3 sections, a swipe of +1 on page 2 gives 3 and is ignored, as is -1 on page 0.
        if (const int page = _currentViewIndex + step; page >= 0 && page < static_cast<int>(_sections.size()))
            SwitchTo(page);
    });
    _trainingButton->onClick.Add(this, [this] {
        if (!ClientManager::Instance()->IsIdle())
            return;
        // The button is shown only when there is no close action, so closing here starts nothing
        // that could compete with the training.
        Close(false);
        Tutorial::Enter(*ClientManager::Instance());
    });
}

bool TutorialPopup::HasToRead() const {
    return _closeAction && !PlayerPrefs::HasKey(TUTORIAL_POPUP_KEY);
}

void TutorialPopup::Enable() {
    // The paginator's limit starts at page 0 for whoever has to read, and at the last index
    // otherwise, 2 with three sections.
    _paginator->SetMaxSelected(HasToRead() ? 0 : static_cast<int>(_sections.size()) - 1);
    _trainingButton->SetObjectActive(!_closeAction);
    _matchFollows->SetActive(static_cast<bool>(_closeAction));
    SwitchTo(0);
}

void TutorialPopup::SwitchTo(int page) {
    // Set first because UpdatePopup reads it to find the text. The page must be a valid index, so
    // at least one section is needed.
    _currentViewIndex = page;
    const int last = static_cast<int>(_sections.size()) - 1;
    for (int i = 0; i <= last; ++i)
        _sections[i].view->SetActive(i == page);
    const SectionData& section = _sections[page];
    if (section.clip)
        _videoPlayer->Play(*section.clip);
    else
        _videoPlayer->Stop();
    _titleLabel->SetText(section.titleKey);
    UpdatePopup();
    _paginator->SetSelected(page);
    _nextButton->SetObjectActive(page < last);
    _continueButton->SetObjectActive(page == last);
    // With three sections and reading required, the corner button is missing on pages 0 and 1 and
    // appears on 2.
    _cornerCloseButton->SetObjectActive(!HasToRead() || page == last);
}

// He may take up something else while he reads.
void TutorialPopup::UpdatePopup() {
    const SectionData& section = _sections[_currentViewIndex];
    const MappedInputManager& keys = *MappedInputManager::Instance();
    const bool isOnGamepad = keys.ControllerType == Engine::ControllerType::Gamepad;
    const std::string& inHand = keys.IsTouchUsed() ? section.touchTextKey
                                : isOnGamepad      ? section.gamepadTextKey
                                                   : section.textKey;
    // An empty touch or gamepad key falls back to the general text, which still gets the buttons
    // filled in.
    _textLabel->SetText(TextOf(inHand.empty() ? section.textKey : inHand));
}

void TutorialPopup::Disable() {
    _videoPlayer->Stop();
}

void TutorialPopup::GoBack() {
    if (!HasToRead())
        return Close(false);
    // While reading is required, going back turns one page back and does nothing on the first.
    if (_currentViewIndex > 0)
        SwitchTo(_currentViewIndex - 1);
}

void TutorialPopup::Close(bool immediately) {
    SimplePopupMessage::Close(immediately);
    // The action is taken out before it runs, so if it opens the popup again, the newly given
    // action survives. Closing without an action leaves the key unset, so a voluntary look doesn't
    // count as having read it.
    if (const Engine::Action<> next = std::exchange(_closeAction, {})) {
        PlayerPrefs::SetInt(TUTORIAL_POPUP_KEY, 1);
        next();
    }
}

} // namespace Game::UI
