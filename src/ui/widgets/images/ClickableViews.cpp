/*
 * Puts a button behind the player's picture and another behind his name. Awake subscribes to the
 * buttons: the picture passes the click on through its own onClick event, while the name opens the
 * dialog for changing it and is written again whenever the account reports a change.
 */
#include "ui/widgets/images/ClickableViews.h"

#include "account/Account.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/images/AvatarView.h"

namespace Game::UI {

REFLECT(ClickableAvatarView, Engine::Component, FIELD(_avatarView), FIELD(_button))
REFLECT(ClickableNameView, Engine::Component, FIELD(_button), FIELD(_nameLabel))

void ClickableAvatarView::Awake() {
    _button->onClick.Add(this, [this] { onClick.Raise(); });
}

void ClickableAvatarView::SetData(Data::AvatarId avatar) {
    // A level and grade of -1 ask AvatarView for the player's own frame.
    _avatarView->SetData(avatar, -1, -1);
}

void ClickableAvatarView::SetOnlineStatus(bool showIndicator, Meta::AccountInfo::PlayerStatus status) {
    _avatarView->SetOnlineStatus(showIndicator, status);
}

void ClickableNameView::Init() {
    // Init is public and Awake calls it too; the flag keeps a second call from subscribing twice.
    if (std::exchange(_isInitialized, true))
        return;
    _button->onClick.Add(this, &ClickableNameView::OnClick);
    Account::OnChanged().Add(this, &ClickableNameView::UpdateState);
}

void ClickableNameView::UpdateState() {
    _nameLabel->SetText(Account::Instance().Name());
}

void ClickableNameView::OnClick() {
    PopupMessages().ShowChangeNameDialogMessage();
}

} // namespace Game::UI
