#pragma once

#include "engine/assets/ConfigAsset.h"
#include "engine/base/Event.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Component.h"
#include "meta/messages/PlayerRecords.h"
#include "social/NotificationManager.h"

#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

namespace Engine {
class Graphic;
class RectTransform;
class Sprite;
class UIImage;
class UIText;
} // namespace Engine

namespace Utils {
class AudioButton;
}

namespace Game::UI {

class AvatarView;
class ShowAndHideRectSettings;

// How invitations of one kind look.
class NotificationMessageVisualPreset : public Engine::ConfigAsset {
    REFLECTED(NotificationMessageVisualPreset)

public:
    Engine::Sprite* notificationSprite = nullptr; // on the small notification
    Engine::Color notificationBackgroundColor = Engine::Color::White();
    Engine::Color backgroundColor = Engine::Color::White();
};

class GroupInviteNotificationVisualPreset : public NotificationMessageVisualPreset {
    REFLECTED(GroupInviteNotificationVisualPreset)

public:
    int groupMembersCount = 0; // places that are shown
    Engine::Vector2 nameLabelSizeDelta;
};

// A panel that slides in once the player opens an invitation, with buttons to answer it.
class AbstractFoldoutMessageView : public Engine::Component {
    REFLECTED(AbstractFoldoutMessageView)

public:
    // The messages that it shows: just those of this class.
    virtual const std::type_info& GetProperMessageType() const = 0;
    virtual void SetInfo(const AbstractNotificationMessage& message);

    bool IsEnable() const { return _isEnable; } // it is out, or on its way
    void Show();
    void Hide();
    void UpdateUIScaler(); // before it is first shown
    void ResetAll();
    // While its notification is there, folded or not.
    void SetCurrent(bool isCurrent, bool isInMatch);

    void Awake() override;

    Engine::Event<> OnShowed, OnHided;

protected:
    AbstractFoldoutMessageView() = default;

    virtual void SetButtonsActive(bool isActive);
    // What else the answer leads to: only the open message says it.
    virtual std::string Consequence() const { return {}; }
    void SetInviterName(std::string name);
    void SetupPreset(const NotificationMessageVisualPreset& preset);
    const NotificationMessageVisualPreset& VisualPreset() const { return *_visualPreset; }

private:
    void UpdateMessageLabel();
    void UpdateBattleLine();
    Engine::Routine Slide(bool isShown);

    Engine::RectTransform* _screenRoot = nullptr;
    Engine::RectTransform* _root = nullptr; // slides
    Engine::RectTransform* _safeAreaRoot = nullptr;
    ShowAndHideRectSettings* _showAndHideMessageSettings = nullptr;
    Engine::UIText* _messageLabel = nullptr;
    Engine::UIText* _foldedLabel = nullptr; // says the same without covering anything, if it opens only by a tap
    Engine::UIText* _battleLabel = nullptr; // on a panel, in its place during a match: buttons stand there
    Utils::AudioButton* _acceptButton = nullptr;
    Utils::AudioButton* _refuseButton = nullptr;
    NotificationMessageVisualPreset* _visualPreset = nullptr;
    std::vector<Engine::Graphic*> _backgroundImages;
    std::vector<Engine::Graphic*> _notificationBackgroundImages;
    Engine::UIImage* _notificationImage = nullptr;

    std::string _messageLocalizationKey, _inviterName;
    bool _isEnable = false;
    bool _hasBattleLine = false;                  // while the message is folded
    Engine::Vector2 _startPosition, _endPosition; // hidden and shown
    Engine::RoutineHandle _slide;
};

// Somebody wants to be the player's friend. That can be answered later, too.
class FriendInviteMessageView : public AbstractFoldoutMessageView {
    REFLECTED(FriendInviteMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(FriendsInviteMessage); }
    void SetInfo(const AbstractNotificationMessage& message) override;

protected:
    void SetButtonsActive(bool isActive) override;

private:
    Utils::AudioButton* _holdButton = nullptr;
};

// A new friend, who may come into the squad.
class FriendAcceptedMessageView : public AbstractFoldoutMessageView {
    REFLECTED(FriendAcceptedMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(FriendsAcceptedMessage); }
};

// An invitation into a clan, at which the player can look first.
class ClanInviteMessageView : public AbstractFoldoutMessageView {
    REFLECTED(ClanInviteMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(ClanInviteMessage); }
};

// Says something, such as that somebody has left the squad. A press anywhere on it puts it away.
class PassingMessageView : public AbstractFoldoutMessageView {
    REFLECTED(PassingMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(PassingMessage); }
};

// One place of a squad.
class GroupInfoElement : public Engine::Component {
    REFLECTED(GroupInfoElement)

public:
    void SetShown(bool isShown) { SetObjectActive(isShown); }
    // Null for a free place.
    void SetPlayer(const Meta::AccountInfo* player, Engine::Vector2 nameSize);

private:
    AvatarView* _avatarView = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    Engine::SceneObject* _slotLabel = nullptr;
    Engine::UIImage* _bacImage = nullptr;
    Engine::Sprite* _defaultBackSprite = nullptr;
    Engine::Sprite* _slotBackSprite = nullptr;
};

// An invitation into a squad, with those who are in it.
class GroupInviteMessageView : public AbstractFoldoutMessageView {
    REFLECTED(GroupInviteMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(GroupInviteMessage); }
    void SetInfo(const AbstractNotificationMessage& message) override;

private:
    std::vector<GroupInfoElement*> _groupInfoElements;
    GroupInviteNotificationVisualPreset* _zombieVisualPreset = nullptr;
};

} // namespace Game::UI
