/*
 * Fills and drives two popups, an announcement made of paragraphs and a captioned picture. SetData
 * writes the texts and keeps a callback for each button; the click handlers, subscribed once in
 * OnInit, look it up when pressed, so the dialog can be filled again without subscribing anew.
 * Content and scrolling wait for the end of the opening, and the paragraphs are destroyed when
 * hiding is over.
 */
#include "ui/widgets/info/InfoDialog.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/images/AsynchronousGraphics2D.h"
#include "ui/widgets/info/InfoDialogParagraph.h"

namespace Game::UI {

REFLECT(InfoDialog::ButtonElement, Engine::NoBase, FIELD(root), FIELD(button), FIELD(label))
REFLECT(InfoDialog, AbstractPopupMessage, FIELD(_messageBody), FIELD(_defaultPosition), FIELD(_defaultSize),
        FIELD(_scrollRect), FIELD(_contentCanvasGroup), FIELD(_centerButton), FIELD(_rightButton), FIELD(_leftButton),
        FIELD(_header), FIELD(_subheader), FIELD(_backgroundImage), FIELD(_contentTransform),
        FIELD(_paragraphController), FIELD(_closeButton))
REFLECT(ImageInfoPopupMessage, AbstractPopupMessage, FIELD(_captionLabel), FIELD(_backImage), FIELD(_okButton),
        FIELD(_okButtonLabel))

void InfoDialog::OnInit() {
    _leftButton.button->onClick.Add(this, &InfoDialog::HandleLeftClick);
    _rightButton.button->onClick.Add(this, &InfoDialog::HandleRightClick);
    _centerButton.button->onClick.Add(this, &InfoDialog::HandleCenterClick);
    _closeButton->onClick.Add(this, &InfoDialog::HandleCloseClick);
}

// The parameter refers to a member, which SetData would overwrite if it were called from inside
// the callback. The copy keeps the running function alive. An empty callback does nothing.
void InfoDialog::HandleClick(const Engine::Action<>& callback) {
    // It may set the dialog's next callbacks.
    if (const Engine::Action<> called = callback)
        called();
}

Engine::Action<> InfoDialog::ActionOf(const Choice& choice) {
    return choice.action ? choice.action : Engine::Action<>([this] { Hide(false); });
}

void InfoDialog::SetData(const Info& info, const Choice& center, const Choice& right, const Choice& left) {
    _messageBody->SetAnchoredPosition(_defaultPosition);
    _messageBody->SetSizeDelta(_defaultSize);

    // Here a missing caption counts like an empty one, and either gives the general OK text. For
    // the side buttons the two differ.
    const std::string caption = center.caption.value_or("");
    _centerButton.label->SetText(caption.empty() ? TextsManager::GetText("game_ok") : caption);
    _centerCallback = ActionOf(center);
    _centerButton.root->SetActive(static_cast<bool>(center.action));
    SetSideButton(_rightButton, right, _rightCallback);
    SetSideButton(_leftButton, left, _leftCallback);

    _header->SetText(TextsManager::GetText(info.header));
    _header->SetColor(info.headerColor);
    _subheader->SetEnabled(!info.subheader.empty());
    _subheader->SetText(TextsManager::GetText(info.subheader));
    _subheader->SetColor(info.subheaderColor);
    _backgroundImage->Show(info.backgroundSprite);
    _scrollRect->SetObjectActive(!info.paragraphs.empty());
    // An empty list is passed on too, since that is what removes the paragraphs of the previous
    // announcement.
    _paragraphController->DisplayParagraphs(info.paragraphs);
}

void InfoDialog::SetSideButton(const ButtonElement& element, const Choice& choice, Engine::Action<>& callback) {
    // A missing caption is not equal to "", so it shows the button with an empty label, while a
    // default Choice, with "" and no action, hides it.
    const bool isShown = choice.action || choice.caption != "";
    element.root->SetActive(isShown);
    callback = isShown ? ActionOf(choice) : Engine::Action<>();
    if (isShown)
        element.label->SetText(choice.caption.value_or(""));
}

void InfoDialog::Close(bool) {
    if (!IsVisible())
        return;
    if (_rightButton.root->IsActiveSelf())
        HandleClick(_rightCallback);
    else if (_centerButton.root->IsActiveSelf())
        HandleClick(_centerCallback);
}

void InfoDialog::Enable() {
    // A popup that opens at once has its content already.
    if (IsBusy())
        _contentCanvasGroup->Hide(Fade::None);
    // Takes back the last scrolling but leaves x as it was laid out.
    _contentTransform->SetAnchoredPosition({_contentTransform->AnchoredPosition().x, 0});
}

void InfoDialog::OnShowRoutineFinish() {
    _scrollRect->SetEnabled(true);
    _contentCanvasGroup->Show();
}

void InfoDialog::OnHideRoutineFinish() {
    _scrollRect->SetEnabled(false);
    // Waiting until now keeps the paragraphs in view while the dialog closes.
    _paragraphController->Cleanup();
}

void ImageInfoPopupMessage::OnInit() {
    _okButton->onClick.Add(this, &ImageInfoPopupMessage::HandleOkClick);
}

void ImageInfoPopupMessage::Show(bool immediately, const std::string& text, const Engine::AssetReference& image,
                                 const std::optional<std::string>& okLabel, Engine::Action<> onOk) {
    _captionLabel->SetText(text);
    _backImage->Load(image);
    _onOkClick = std::move(onOk);
    _okButtonLabel->SetText(okLabel ? *okLabel : TextsManager::GetText("settings_controls_gamepad_layout_close"));
    Show(immediately);
}

void ImageInfoPopupMessage::HandleOkClick() {
    // Hiding comes first so that the callback may show this popup again; the other way round, the
    // new picture would be hidden at once. The copy serves the same case, because Show replaces
    // _onOkClick.
    Hide(false);
    if (const Engine::Action<> onOk = _onOkClick)
        onOk();
}

} // namespace Game::UI
