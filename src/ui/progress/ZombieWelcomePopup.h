#pragma once

#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class AvatarView;
class CustomText;

// Greets the player in a season of the zombies, with an avatar for who hasn't got it. Others see how its frame grows
// once they are among the best.
class ZombieWelcomePopup : public ParallaxPopup {
    REFLECTED(ZombieWelcomePopup)

public:
    bool HasOccasion() const override;
    void Close(bool immediately) override;

protected:
    bool IsOver() const override;
    void OnDataSet() override;
    void OnButtonClick() override { TryToClaimAvatar(); }
    void OnCloseButtonClick() override { TryToClaimAvatar(); }

private:
    void TryToClaimAvatar();

    CustomText* _infoLabel = nullptr;
    CustomText* _buttonLabel = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::SceneObject* _growthGroup = nullptr; // leads to the next one
    AvatarView* _nextAvatarView = nullptr;

    bool _isOwned = false; // the avatar that it may give
};

} // namespace Game::UI
