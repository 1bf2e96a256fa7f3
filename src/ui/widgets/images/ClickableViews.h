#pragma once

#include "config/ids/Ids.h"
#include "engine/base/Event.h"
#include "engine/scene/Component.h"
#include "meta/messages/PlayerRecords.h"

namespace Engine {
class Button;
class UIText;
} // namespace Engine

namespace Game::UI {

class AvatarView;

// The player's own picture, which can be clicked.
class ClickableAvatarView : public Engine::Component {
    REFLECTED(ClickableAvatarView)

public:
    // In the frame that the player has.
    void SetData(Data::AvatarId avatar);
    void SetOnlineStatus(bool showIndicator, Meta::AccountInfo::PlayerStatus status);

    void Awake() override;

    Engine::Event<> onClick;

private:
    AvatarView* _avatarView = nullptr;
    Engine::Button* _button = nullptr;
};

// The player's own name. A click lets him change it.
class ClickableNameView : public Engine::Component {
    REFLECTED(ClickableNameView)

public:
    void Init();
    void UpdateState();

    void Awake() override { Init(); }
    void OnEnable() override { UpdateState(); }

private:
    void OnClick();

    Engine::Button* _button = nullptr;
    Engine::UIText* _nameLabel = nullptr;
    bool _isInitialized = false;
};

} // namespace Game::UI
