#pragma once

#include "meta/messages/PlayerRecords.h"
#include "ui/widgets/controls/SectionToggleButton.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Engine {
class Button;
class Canvas;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;
class GroupIndicator;

// A button with one look for each state. Only the active one can be pressed.
struct FriendElementButton {
    REFLECTED_RECORD(FriendElementButton)

    void Hide() const;
    void Show(bool isActive, Engine::Sprite* active, Engine::Sprite* inactive) const;

    Engine::Button* button = nullptr;
    Engine::UIImage* imageActive = nullptr;
    Engine::UIImage* imageInactive = nullptr;
};

// What a row of the friends screen shows: a player, or in the squad's list also a free place or the header above those
// who are invited.
struct FriendsListData {
    FriendsScreenSections section = FriendsScreenSections::Friends;
    bool invitee = false;
    bool alreadyFriend = false;
    bool isAskedToBe = false;
    bool alreadyMember = false, alreadyClanMember = false; // or invited, or in another clan
    bool isReady = false;
    bool isForClan = false; // the player looks for members of his clan, not of his squad
    bool isNext = false;    // the first one to be asked
    bool slot = false;
    int places = 1;     // free ones that it stands for
    int slotNumber = 0; // of the squad, 1 for the leader; 0 elsewhere
    bool hasMateAbove = false, hasMateBelow = false;
    bool inviteesHeader = false;
    Meta::AccountInfo accountInfo;
};

// A player with whom something can be done, which depends on the list.
class FriendsScreenScrollItemView : public InfiniteScrollItemView<const FriendsListData> {
    REFLECTED(FriendsScreenScrollItemView)

public:
    void UpdateView() override;

protected:
    void OnInit() override;
    void OnDataSet(const FriendsListData* data) override;

private:
    void ShowProgress(const Meta::AccountInfo& info, bool isLocal);
    void SetupButtons(const FriendsListData& data);
    void SetupFriend(const FriendsListData& data);
    void ShowBefriending(const FriendElementButton& button) const;
    void ShowLabel(const char* key, bool isNext) const;
    void ShowFact(const char* key, bool isWanted) const;

    void AddFriend() const;
    void RemoveFriend() const;
    void InviteToClan() const;
    Engine::Function<bool()> IsNoMate() const;
    void RemoveFromSquad() const;
    void CancelGroupInvite() const;
    void SetAsLeader() const;
    void AcceptFriendRequest(bool accept) const;

    std::string Text(std::string_view key) const; // with the player's name

    Engine::Canvas* _elementCanvas = nullptr; // the player
    Engine::GraphicRaycaster* _elementRaycaster = nullptr;
    Engine::Canvas* _slotCanvas = nullptr; // a free place
    Engine::GraphicRaycaster* _slotRaycaster = nullptr;
    Engine::UIText* _slotLabel = nullptr;
    Engine::Canvas* _inviteesCanvas = nullptr; // the header
    Engine::Button* _elementButton = nullptr;  // shows who he is
    FriendElementButton _button1, _button2, _button3, _addToButton;
    Engine::UIText* _button2Label = nullptr; // where there is room for it
    Engine::UIImage* _button2Face = nullptr; // gold where the player should press next
    Engine::Sprite* _nextSprite = nullptr;
    Engine::Sprite* _usualSprite = nullptr;
    Engine::Button* _addToGroupButton = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::UIText* _levelLabel = nullptr;
    Engine::UIText* _ratingLabel = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::UIImage* _ratingImage = nullptr;
    Engine::UIImage* _ratingImageBack = nullptr;
    Engine::Graphic* _leader = nullptr;
    Engine::SceneObject* _readyImage = nullptr;
    Engine::SceneObject* _notReadyImage = nullptr;
    Engine::SceneObject* _activeSlotView = nullptr;
    GroupIndicator* _groupIndicator = nullptr;
    float _mateDistance = 0; // from the sign of a member to the edge of his row
    Engine::UIImage* _zombieModePassImage = nullptr;
    Engine::Sprite* _addToFriendsSprite = nullptr;
    Engine::Sprite* _alreadyFriendSprite = nullptr;
    Engine::Sprite* _removeFromFriendsSprite = nullptr;
    Engine::Sprite* _inviteToClanSprite = nullptr;
    Engine::Sprite* _addToSquadSprite = nullptr;
    Engine::Sprite* _alreadyInSquadSprite = nullptr;
    Engine::Sprite* _removeFromSquadSprite = nullptr;
    Engine::Sprite* _setAsLeaderSprite = nullptr;
    Engine::Sprite* _acceptRequestSprite = nullptr;
    Engine::Sprite* _refuseRequestSprite = nullptr;

    Engine::Action<> _action1, _action2, _action3; // of the buttons, for the present record
};

} // namespace Game::UI
