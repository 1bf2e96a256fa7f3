#pragma once

#include "config/ids/Ids.h"
#include "engine/math/Color.h"
#include "engine/scene/Component.h"

namespace Engine {
class Graphic;
class UIImage;
} // namespace Engine

namespace Game {

struct PlayerData;

namespace UI {

class AvatarFrameView;

// A player's picture in the colour of its rarity, and in his frame.
class AvatarView : public Engine::Component {
    REFLECTED(AvatarView)

public:
    // An unknown avatar is shown as the one that everybody begins with.
    void SetData(Data::AvatarId avatar, int frameLevel, int frameGrade);
    void SetData(const PlayerData& player);
    // For the meta server's records of players.
    template <class Player>
        requires requires(const Player& player) { player.avatarFrameGrade; }
    void SetData(const Player& player) {
        SetData(player.avatarId, player.avatarFrameLevel, player.avatarFrameGrade);
    }

    void SetColor(const Engine::Color& color);
    Data::AvatarId Avatar() const;

private:
    Engine::UIImage* _avatarImage = nullptr;
    Engine::Graphic* _rarityBorder = nullptr;
    AvatarFrameView* frameView = nullptr;

    Data::AvatarId _avatar;
};

} // namespace UI
} // namespace Game
