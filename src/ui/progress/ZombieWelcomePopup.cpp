/*
 * Shows a greeting in the zombies' season, whose one action either claims the free avatar or just
 * dismisses the text. OnDataSet notes in _isOwned whether the avatar was owned at that moment and
 * fills the views to match. IsOver compares this with the current state, so that a popup whose
 * text no longer fits can end. The button, the close button and a Close that isn't immediate all
 * meet in TryToClaimAvatar, which alone marks the message as shown.
 */
#include "ui/progress/ZombieWelcomePopup.h"

#include "account/Account.h"
#include "config/ids/IdExtensions.h"
#include "content/battle/ZombieModeConfig.h"
#include "content/cosmetics/AvatarData.h"
#include "core/text/Named.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "guide/Operation.h"
#include "meta/ServerConnection.h"
#include "meta/messages/ProgressionMessages.h"
#include "progression/PlayerProgressionConfig.h"
#include "shop/RewardOperation.h"
#include "social/InboxMessage.h"
#include "ui/progress/ZombieModeRatingsScreen.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

// OnDataSet uses all five without a null check and the class assigns none of them itself, so they
// must be filled before it runs.
REFLECT(ZombieWelcomePopup, ParallaxPopup, FIELD(_infoLabel), FIELD(_buttonLabel), FIELD(_avatarView),
        FIELD(_growthGroup), FIELD(_nextAvatarView))

bool ZombieWelcomePopup::HasOccasion() const {
    return ZombieModeConfig::ShouldShowWelcomeMessage();
}

// The zombies have gone, or he has got the avatar on another device.
bool ZombieWelcomePopup::IsOver() const {
    return ParallaxPopup::IsOver() || !ZombieModeConfig::IsActive() || ZombieModeConfig::HasAvatar() != _isOwned;
}

// With another screen it goes, and comes again.
void ZombieWelcomePopup::Close(bool immediately) {
    // An immediate close neither claims the avatar nor marks the message as shown.
    if (immediately)
        Hide(true);
    else
        TryToClaimAvatar();
}

void ZombieWelcomePopup::OnDataSet() {
    const bool isOwned = _isOwned = ZombieModeConfig::HasAvatar();
    const ZombieModeConfig& config = ZombieModeConfig::Instance();
    const bool isGrowing = isOwned && !ZombieModeLeaderboardRewardView::HasAllOfFrame();
    _growthGroup->SetActive(isGrowing);
    _nextAvatarView->SetObjectActive(isGrowing);
    if (isOwned) {
        const Data::AvatarFrameDataId frame = config.leaderBoardRewardAvatarFrameId;
        const AvatarData* avatar = AvatarIdExtensions::GetData(config.freeAvatarId);
        const Account& account = Account::Instance();
        const int level = account.GetAvatarFrameLevel(frame), grade = account.GetAvatarFrameGrade(frame);
        _avatarView->SetData(frame, level, grade, avatar);
        // The frame one step further: with level 2 and grade 1 now, this view gets 3 and 2. It is
        // filled even while hidden.
        _nextAvatarView->SetData(frame, level + 1, grade + 1, avatar);
    } else {
        _avatarView->SetData(config.freeAvatarId);
    }
    _infoLabel->SetText(isOwned ? TextsManager::GetText("zombie_welcome_message_2") + "\n" +
                                      ZombieModeLeaderboardRewardView::GetPromise()
                                : TextsManager::GetText("zombie_welcome_message_1"));
    _buttonLabel->SetText(
        TextsManager::GetText(isOwned ? "zombie_welcome_message_its_clear" : "periodic_reward_card_claim"));
}

void ZombieWelcomePopup::TryToClaimAvatar() {
    using Request = Meta::ClaimFreeZombieAvatarRequest;
    const auto finish = [this] {
        Hide(false);
        ZombieModeConfig::TryToMarkWelcomeMessageAsShown();
    };
    // Asks for the current state rather than _isOwned, so an avatar got in the meantime isn't
    // claimed twice.
    if (ZombieModeConfig::HasAvatar())
        return finish();
    // The popup stays open and unmarked here, and the player can press again.
    if (FailWithoutConnection())
        return;
    ClaimRewards(Operation<Request>{.isWaitingHeard = true, .done = finish},
                 // Whoever has closed this unread learns there what he is given.
                 PlayerProgressionConfig::Instance().LevelupReward().kitOpeningVisual.For(Named(
                     TextsManager::GetText("mission_zombie_name"), TextsManager::GetText("zombie_welcome_message_1"))),
                 [](auto given, auto refused) {
                     Meta::ServerConnection::Ask(
                         Request(),
                         [given](Request::Response& response) {
                             // The account comes first, so whatever given starts already finds the
                             // new avatar in it.
                             Account::Instance().Init(response.account, true);
                             given(response.rewards);
                             InboxMessage::DeleteNotSeenRewardsMessage(response.inboxMessageId);
                         },
                         refused);
                 });
}

} // namespace Game::UI
