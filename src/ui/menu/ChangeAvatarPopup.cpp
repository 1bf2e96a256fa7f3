/*
 * Builds the list of avatars a player may pick from and carries out his pick. Opening fixes the
 * order once in Enable, and each row then reads the account, the clan and the alerts for itself
 * when it is given its data. A click on a row goes to the static Choose, which either passes the
 * avatar on to LoadoutEditing or explains how many shards are lacking. Changes of account or clan
 * redraw the rows in the order already fixed, so nothing moves under the player's finger.
 */
#include "ui/menu/ChangeAvatarPopup.h"

#include "account/Account.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "guide/Alerts.h"
#include "guide/Operation.h"
#include "social/clan/Clan.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/popups/GetPopup.h"
#include "ui/social/AvatarFramePreviewPopup.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

#include <algorithm>
#include <tuple>

namespace Game::UI {

REFLECT(AvatarScrollItemView, AbstractInfiniteScrollItemView, FIELD(_button), FIELD(_avatarView),
        FIELD(_selectedMarker), FIELD(_lockedMarker), FIELD(_shardsLabel), FIELD(_alert))
REFLECT(ChangeAvatarPopup, SimplePopupMessage, FIELD(_avatarsContent), FIELD(_framesButton))

namespace {

ChangeAvatarPopup& Chooser() {
    return GetPopup<ChangeAvatarPopup>("templates/screens/start/AvatarPopup");
}

// Enough shards count as owning, even before the account lists the avatar as unlocked: with 30
// required, 30 held is owned and 29 is not, unless it is unlocked or the clan lends it. The lock
// on a row, the sorting and Choose all ask here, so they agree.
bool IsOwned(const AvatarData& avatar) {
    const Account& account = Account::Instance();
    return Clan::Instance().LendsAvatar(avatar.AvatarId()) || account.IsAvatarUnlocked(avatar.AvatarId()) ||
           account.GetAvatarShards(avatar.AvatarId()) >= avatar.requiredShards;
}

// The player's own, then what he can wear, then what he is near to; of each the rarest first.
std::vector<const AvatarData*> Choices() {
    const Account& account = Account::Instance();
    std::vector<const AvatarData*> avatars;
    // What is marked hideIfLocked gets in only when lent or unlocked; shards alone don't reveal
    // it.
    for (const AvatarData* avatar : AvatarsDataCollection::Instance().GetItems())
        if (!avatar->hideIfLocked || Clan::Instance().LendsAvatar(avatar->AvatarId()) ||
            account.IsAvatarUnlocked(avatar->AvatarId()))
            avatars.push_back(avatar);
    // Tuples compare from left to right and false comes before true, so the worn avatar leads and
    // locked ones come last. Negated numbers put the higher first: of two locked ones of the same
    // rarity, 40 shards (-40) stand before 10 (-10). Owned ones all get 0 there, and the id
    // settles what is still equal, as this sort doesn't keep the order of equals.
    std::ranges::sort(avatars, {}, [&](const AvatarData* avatar) {
        const bool isLocked = !IsOwned(*avatar);
        return std::tuple(avatar->AvatarId() != account.AvatarCurrent(), isLocked, -static_cast<int>(avatar->rarity),
                          isLocked ? -account.GetAvatarShards(avatar->AvatarId()) : 0, avatar->id);
    });
    return avatars;
}

} // namespace

void AvatarScrollItemView::OnInit() {
    _button->onClick.Add(this, &AvatarScrollItemView::OnAvatarButtonClick);
}

void AvatarScrollItemView::OnDataSetWrapper(const ScrollRecord& record) {
    const auto& avatar = *record.As<const AvatarData>();
    const Account& account = Account::Instance();
    _avatarView->SetData(avatar.AvatarId(), -1, -1);
    const bool isWorn = account.AvatarCurrent() == avatar.AvatarId();
    // Markers, default and label are all set both ways, so nothing is left over from an avatar
    // this row showed before.
    _selectedMarker->SetActive(isWorn);
    _button->isDefault = isWorn;
    const bool isOwned = IsOwned(avatar);
    const UIConfig& look = UIConfig::Instance();
    _alert->SetActive(AlertManager::HasAlert<AvatarAlert>(avatar.AvatarId()));
    _lockedMarker->SetActive(!isOwned);
    // With 12 shards of 30 it reads 12/30 and the currency sign; an owned avatar shows no count.
    _shardsLabel->SetText(isOwned ? ""
                                  : Engine::Format("{0}/{1}{2}", account.GetAvatarShards(avatar.AvatarId()),
                                                   avatar.requiredShards, look.gearCurrencySign));
    _shardsLabel->SetColor(look.GetRarityColorSet(avatar.rarity).color);
}

void AvatarScrollItemView::OnAvatarButtonClick() {
    if (const auto* avatar = Data().As<const AvatarData>())
        ChangeAvatarPopup::Choose(*avatar);
}

// Picking the worn avatar ends at once, without touching the clan's mark or the chooser.
void ChangeAvatarPopup::Choose(const AvatarData& avatar) {
    if (Account::Instance().AvatarCurrent() == avatar.AvatarId())
        return;
    // Comes before the check of ownership, so even a refused avatar is no longer new.
    if (!Clan::Instance().IsEmpty())
        Clan::Instance().SetClanAvatarIsNotNew(avatar.AvatarId());
    const bool isFree = LaunchParams::WithoutMeta() || LocalSettings::Instance().TestMode();
    if (!isFree && !IsOwned(avatar)) {
        // Must be read before HideIfOpen closes the chooser. The dialog's button runs after this
        // method has returned, hence the copy in goBack, which reopens the chooser only if the
        // player came from it.
        const bool isChoosing = Chooser().IsVisible();
        HideIfOpen();
        const auto goBack = [isChoosing] {
            CloseDialog()();
            if (isChoosing)
                Open();
        };
        // Whoever gets here has fewer shards than required, so the difference is above zero: 30
        // required and 12 held tells him 18.
        return Popups().ShowDialogMessage(
            {.message = TextsManager::GetTextFormat("dialog_message_avatar_needs_shards",
                                                    avatar.requiredShards -
                                                        Account::Instance().GetAvatarShards(avatar.AvatarId())),
             .ok = {{.onClick = goBack}},
             .isRefusal = true});
    }
    // The chooser isn't closed here; ChangeAvatar is handed the way to do it.
    LoadoutEditing::ChangeAvatar(avatar.AvatarId(), &ChangeAvatarPopup::HideIfOpen);
}

void ChangeAvatarPopup::Open() {
    UIManager::ProcessAfterConnectionCheck([] { Chooser().Show(false); }, {}, true);
}

void ChangeAvatarPopup::HideIfOpen() {
    if (Chooser().IsVisible())
        Chooser().Hide(false);
}

void ChangeAvatarPopup::OnInit() {
    // The avatar is read at the click, not now, so the frames surround what he wears by then.
    _framesButton->onClick.Add([] { AvatarFramePreviewPopup::Open(Account::Instance().AvatarCurrent()); });
    // What he wears and owns may change while he looks, and so may his clan.
    Account::OnChanged().Add(this, &ChangeAvatarPopup::ShowChoices);
    Clan::Instance().onChanged.Add(this, &ChangeAvatarPopup::ShowChoices);
}

void ChangeAvatarPopup::Enable() {
    // Filled before ShowChoices, which hands over whatever stands here. Later redraws reuse it, so
    // an avatar just put on keeps its place until the next opening.
    _choices = Choices();
    ShowChoices();
    _avatarsContent->ResetPosition(); // his own is the first
}

void ChangeAvatarPopup::ShowChoices() {
    // The listeners from OnInit stay while the popup is hidden, so a change may arrive with no
    // list to show.
    if (IsVisible())
        _avatarsContent->SetData(_choices);
}

// He has seen them all.
void ChangeAvatarPopup::Disable() {
    AlertManager::DeactivateAlerts<AvatarAlert>();
}

// The rows are cleared only once the hiding is over, not in Disable, so they don't vanish while
// the popup is still going away.
void ChangeAvatarPopup::OnHideRoutineFinish() {
    _avatarsContent->Cleanup();
}

void ChangeAvatarPopup::UpdatePopup() {
    _avatarsContent->UpdateContent();
}

} // namespace Game::UI
