/*
 * Shows the local player's name, avatar, level and progress, and draws all of them anew whenever
 * the account or the clan reports a change. Its two buttons open the popups for changing the name
 * and the avatar.
 */
#include "ui/social/PlayerInfoLabel.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/PlayerProgressionConfig.h"
#include "social/clan/Clan.h"
#include "ui/framework/UIManager.h"
#include "ui/menu/ChangeAvatarPopup.h"
#include "ui/popups/PopupMessageManager.h"

namespace Game::UI {

REFLECT(PlayerInfoLabel, Engine::Component, FIELD(_nameButton), FIELD(_nameLabel), FIELD(_levelLabel),
        FIELD(_levelProgress), FIELD(_avatarButton), FIELD(_avatarImage))

void PlayerInfoLabel::Init() {
    _nameButton->onClick.Add(this, &PlayerInfoLabel::OnNameButtonClick);
    _avatarButton->onClick.Add(this, &ChangeAvatarPopup::Open);
    Account::OnChanged().Add(this, &PlayerInfoLabel::OnDataChanged);
    Clan::Instance().onChanged.Add(this, &PlayerInfoLabel::OnDataChanged); // whose tag his name has
    // The events tell only of later changes, so the first filling is done by hand.
    OnDataChanged();
}

void PlayerInfoLabel::OnDataChanged() {
    const Account& account = Account::Instance();
    _nameLabel->SetText(account.FormattedName());
    // Without data for the avatar the former sprite stays.
    if (const auto* avatar = AvatarIdExtensions::GetDataOrDefault(account.AvatarCurrent()))
        _avatarImage->SetSprite(avatar->Icon());
    UpdateExperience();
}

void PlayerInfoLabel::UpdateExperience() {
    const PlayerProgressionConfig& progression = PlayerProgressionConfig::Instance();
    const int experience = Account::Instance().Experience(), level = progression.GetLevel(experience);
    const int start = progression.GetExperience(level), next = progression.GetExperience(level + 1);
    _levelLabel->SetText(std::to_string(level));
    // The share of the current level that is done: with 100 at its start, 300 at the next and 150
    // now, 50 / 200 gives 0.25. Where the next level doesn't begin higher the bar is empty, which
    // also avoids a division by zero.
    _levelProgress->SetFillAmount(
        next > start ? static_cast<float>(experience - start) / static_cast<float>(next - start) : 0);
}

void PlayerInfoLabel::OnNameButtonClick() {
    PopupMessages().ShowChangeNameDialogMessage();
}

} // namespace Game::UI
