#pragma once

#include "meta/messages/PlayerRecords.h"
#include "ui/popups/PopupMessage.h"

namespace Engine {
class UIImage;
}

namespace Game::UI {

class AvatarView;
class RatingLabel;

// Who somebody is, from wherever his name stands.
class PlayerCardPopup : public SimplePopupMessage {
    REFLECTED(PlayerCardPopup)

public:
    // The player himself has a whole profile.
    static void Open(const Meta::AccountInfo& player);

    void OnInit() override;

private:
    void SetPlayer(const Meta::AccountInfo& player);
    void ShowFriendship();

    AvatarView* _avatarView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIImage* _flagImage = nullptr;
    Engine::UIText* _countryLabel = nullptr;
    RatingLabel* _rating = nullptr;
    Engine::UIText* _divisionLabel = nullptr;
    Engine::Button* _befriendButton = nullptr;
    Engine::Button* _inviteButton = nullptr; // into the squad, for friends
    Engine::Button* _giftButton = nullptr;   // to what the shop has for them

    Meta::AccountInfo _player;
};

} // namespace Game::UI
