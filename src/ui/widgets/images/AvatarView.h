#pragma once

#include "config/ids/Ids.h"
#include "engine/math/Color.h"
#include "engine/scene/SceneObject.h"
#include "meta/messages/PlayerRecords.h"

namespace Engine {
class Graphic;
class UIImage;
} // namespace Engine

namespace Game {

class AvatarData;
struct PlayerData;

namespace UI {

class AvatarFrameView;

// Whether somebody is there.
class PlayerOnlineIndicator : public Engine::Component {
    REFLECTED(PlayerOnlineIndicator)

public:
    enum class Status : std::int32_t { Online = 0, Offline = 1, Exit = 2 };

    static Status GetProperStatus(bool isActiveMember, Meta::AccountInfo::PlayerStatus status);

    bool Enabled() const { return IsActiveSelf(); }
    void SetActive(bool isShown) { SetObjectActive(isShown); }
    void SetData(bool isOnline) { SetData(isOnline ? Status::Online : Status::Offline); }
    void SetData(Status status);

private:
    Engine::Graphic* _onlineImage = nullptr;
    Engine::Graphic* _offlineImage = nullptr;
    Engine::Graphic* _exitImage = nullptr;
};

// A player's picture in the colour of its rarity, and in his frame.
class AvatarView : public Engine::Component {
    REFLECTED(AvatarView)

public:
    // An unknown avatar is shown as the one that everybody begins with. A level or grade of -1 is the player's own;
    // without them it has no frame, as what is on offer or given.
    void SetData(Data::AvatarId avatar, int frameLevel = 0, int frameGrade = 0);
    void SetData(const PlayerData& player);
    // With the player's own frame where the card is his.
    void SetData(const Meta::AccountInfo& player, bool showIndicator);
    // How a frame would look: around an avatar of the player's that has it, or else around the given one.
    void SetData(Data::AvatarFrameDataId frame, int frameLevel, int frameGrade, const AvatarData* defaultAvatar);
    void SetOnlineStatus(bool showIndicator, Meta::AccountInfo::PlayerStatus status);
    // For the meta server's records of players.
    template <class Player>
        requires requires(const Player& player) { player.avatarFrameGrade; }
    void SetData(const Player& player) {
        SetData(player.avatarId, player.avatarFrameLevel, player.avatarFrameGrade);
    }

    void SetColor(const Engine::Color& color);
    Data::AvatarId Avatar() const;

    void Awake() override;

private:
    void Show(Data::AvatarFrameDataId frame, int frameLevel, int frameGrade);

    Engine::UIImage* _avatarImage = nullptr;
    Engine::Graphic* _rarityBorder = nullptr;
    AvatarFrameView* frameView = nullptr;
    PlayerOnlineIndicator* _onlineIndicator = nullptr; // may be missing

    Data::AvatarId _avatar;
};

} // namespace UI
} // namespace Game
