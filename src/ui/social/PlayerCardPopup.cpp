/*
 * Fills a popup with another player's name, level, country, rating and division, and offers to
 * befriend him, invite him or buy him a gift. Open sends the local player to his own profile
 * instead; for others it sets the player before it shows the popup. ShowFriendship decides which
 * buttons are there and what they say: it runs for each new player and again when the friends or
 * the group change. The click handlers read _player at the time of the click, so they act on the
 * one set last.
 */
#include "ui/social/PlayerCardPopup.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/PlayerProgressionConfig.h"
#include "session/ClientManager.h"
#include "shop/products/GoodsSetData.h"
#include "social/AccountInfoExtensions.h"
#include "social/Friends.h"
#include "social/GroupRequests.h"
#include "social/SquadRoom.h"
#include "ui/clan/ClanRows.h"
#include "ui/popups/GetPopup.h"
#include "ui/shop/ShopScreen.h"
#include "ui/widgets/images/AvatarView.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(PlayerCardPopup, SimplePopupMessage, FIELD(_avatarView), FIELD(_nameLabel), FIELD(_levelLabel),
        FIELD(_flagImage), FIELD(_countryLabel), FIELD(_rating), FIELD(_divisionLabel), FIELD(_befriendButton),
        FIELD(_inviteButton), FIELD(_giftButton))

namespace {

// The first enabled set meant for sending, or null if there is none. The gift button is shown by
// this, and its click asks again.
const GoodsSetData* GiftsForSale() {
    const auto sets = ProductPlacementCollection::Instance().GetItems<GoodsSetData>();
    const auto gifts =
        std::ranges::find_if(sets, [](const GoodsSetData* set) { return set->IsToSend() && set->Enabled(); });
    return gifts == sets.end() ? nullptr : *gifts;
}

} // namespace

void PlayerCardPopup::Open(const Meta::AccountInfo& player) {
    if (AccountInfoExtensions::IsLocal(player))
        return UIManager::Instance()->ActivateProfileScreen();
    auto& popup = GetPopup<PlayerCardPopup>("templates/screens/popups/PlayerCard");
    popup.SetPlayer(player);
    popup.Show(false);
}

void PlayerCardPopup::OnInit() {
    // Friendship and invitations can change while the card is open, so both sources lead to the
    // same refresh.
    Friends::Instance().onChanged.Add(this, [this](const auto&, const auto&) { ShowFriendship(); });
    Group::Instance().onChanged.Add(this, [this](const auto&) { ShowFriendship(); });
    // The card says whom he chose.
    _befriendButton->onClick.Add(this, [this] {
        Hide(true);
        Friends::Instance().AddFriend(AccountInfoExtensions::Name(_player), _player.playerId);
    });
    _inviteButton->onClick.Add(this, [this] {
        Hide(true);
        GroupRequests::Instance().SendGroupInvite(_player.playerId, AccountInfoExtensions::Name(_player));
    });
    _giftButton->onClick.Add(this, [this] {
        Hide(true);
        // Looked up anew, since the set may have been disabled after the button was shown. Then
        // the card just closes.
        if (const GoodsSetData* gifts = GiftsForSale()) {
            UIManager::Instance()->ActivateShopScreen(gifts->TabId(), gifts->id, true);
            UIManager::Instance()->GetScreenInstance<ShopScreen>()->friendToGift = _player.playerId;
        }
    });
}

void PlayerCardPopup::SetPlayer(const Meta::AccountInfo& player) {
    // A copy, because the handlers and later refreshes need the player after this call has
    // returned.
    _player = player;
    _avatarView->SetData(player, true);
    _nameLabel->SetText(AccountInfoExtensions::Name(player));
    _levelLabel->SetText(
        Engine::Format("{0} {1}", TextsManager::GetText("gameresults_level"), AccountInfoExtensions::Level(player)));
    // Null when no country is found: the flag gets no sprite and the name stays empty.
    const CountryCodes::LocalizationData* country = AccountInfoExtensions::LocalizationData(player);
    _flagImage->Show(country ? country->flagSprite : nullptr);
    _countryLabel->SetText(country ? CountryCodes::Instance().GetName(player.countryCode) : "");
    const int rating = AccountInfoExtensions::Rating(player);
    _rating->SetData(rating);
    _divisionLabel->SetText(TextsManager::GetText(PlayerProgressionConfig::Instance().GetDivisionIconSet(rating).name));
    ShowFriendship();
    // The buttons already show what is known by now; a change that this brings comes back through
    // onChanged.
    Friends::Instance().RefreshFriends();
}

// What is so already can't be done again, and says why.
static void Offer(Engine::Button& button, const char* fact, const char* offer) {
    // A null fact means that the offer stands.
    button.SetInteractable(!fact);
    button.GetSceneObject().GetComponentInChildren<LocalizationText>(true)->SetText(fact ? fact : offer);
}

void PlayerCardPopup::ShowFriendship() {
    const Friends& friends = Friends::Instance();
    const Group& squad = Group::Instance();
    const std::string& id = _player.playerId;
    const bool isFriend = friends.IsAlreadyFriend(id);
    _befriendButton->SetObjectActive(!isFriend);
    Offer(*_befriendButton, friends.IsInvited(id) ? "friends_screen_asked" : nullptr, "clan_screen_add_to_friends");
    _inviteButton->SetObjectActive(isFriend && !squad.IsAlreadyMember(id));
    // Needs a friend, a set on sale and an idle client, all three.
    _giftButton->SetObjectActive(isFriend && GiftsForSale() && ClientManager::Instance()->IsIdle());
    // An invitation already sent goes before a full squad: with both, the button says that he is
    // invited.
    Offer(*_inviteButton,
          squad.IsInvited(id) ? "friends_screen_invited"
          : !HasSquadRoom()   ? "friends_screen_group_members_limit_exceeded"
                              : nullptr,
          "friends_screen_invite_to_squad");
}

} // namespace Game::UI
