#include "ui/menu/TutorialPopup.h"

#include "core/util/PrefsUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/VideoPlayer.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/lists/Paginator.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

REFLECT(TutorialPopup::SectionData, Engine::NoBase, FIELD(titleKey), FIELD(textKey), FIELD(view),
        FIELD(clip, Engine::MayBeMissing))
REFLECT(TutorialPopup, SimplePopupMessage, FIELD(_videoPlayer), FIELD(_titleLabel), FIELD(_textLabel),
        FIELD(_nextButton), FIELD(_continueButton), FIELD(_cornerCloseButton), FIELD(_sections), FIELD(_paginator))

namespace {

constexpr std::string_view TUTORIAL_POPUP_KEY = "tutorial_popup_shown";

} // namespace

bool TutorialPopup::IsTutorialPopupShown() {
    return Utils::PrefsUtils::GetInt(TUTORIAL_POPUP_KEY) == 1;
}

TutorialPopup& TutorialPopup::Open(const Engine::Action<>& closeAction) {
    TutorialPopup& popup = GetPopup<TutorialPopup>("templates/screens/start/TutorialPopup");
    popup._closeAction = closeAction;
    popup._canClose = !closeAction || IsTutorialPopupShown();
    popup.Show(false);
    return popup;
}

void TutorialPopup::Awake() {
    SimplePopupMessage::Awake();
    _nextButton->onClick.Add(this, [this] { SwitchTo(_currentViewIndex + 1); });
    _continueButton->onClick.Add(this, [this] { Close(false); });
}

void TutorialPopup::Show(bool immediately) {
    SimplePopupMessage::Show(immediately);
    SwitchTo(0);
}

void TutorialPopup::SwitchTo(int page) {
    _currentViewIndex = page;
    const int last = static_cast<int>(_sections.size()) - 1;
    _canClose |= page == last;
    for (int i = 0; i <= last; ++i)
        _sections[i].view->SetActive(i == page);
    const SectionData& section = _sections[page];
    if (section.clip)
        _videoPlayer->Play(*section.clip);
    else
        _videoPlayer->Stop();
    _titleLabel->SetText(section.titleKey);
    _textLabel->SetText(section.textKey);
    _paginator->SetMaxSelected(_canClose ? last : page);
    _paginator->SetSelected(page);
    _nextButton->SetObjectActive(page < last);
    _continueButton->SetObjectActive(page == last);
    _cornerCloseButton->SetObjectActive(_canClose);
}

void TutorialPopup::Hide(bool immediately) {
    SimplePopupMessage::Hide(immediately);
    _videoPlayer->Stop();
}

void TutorialPopup::Close(bool immediately) {
    if (!_canClose)
        return;
    SimplePopupMessage::Close(immediately);
    if (!_closeAction)
        return;
    Utils::PrefsUtils::SetInt(TUTORIAL_POPUP_KEY, 1);
    std::exchange(_closeAction, {})();
}

} // namespace Game::UI
