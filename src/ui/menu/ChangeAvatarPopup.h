#pragma once

#include "content/cosmetics/AvatarData.h"
#include "ui/popups/PopupMessage.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"

namespace Game::UI {

class AvatarView;
class InfiniteScrollContent;

// An avatar in the chooser. A click makes it the player's own, if he has it.
class AvatarScrollItemView : public AbstractInfiniteScrollItemView {
    REFLECTED(AvatarScrollItemView)

public:
    void OnInit() override;

protected:
    void OnDataSetWrapper(const ScrollRecord& record) override;

private:
    void OnAvatarButtonClick();

    Engine::Button* _button = nullptr;
    AvatarView* _avatarView = nullptr;
    Engine::SceneObject* _selectedMarker = nullptr;
    Engine::SceneObject* _lockedMarker = nullptr;
    Engine::UIText* _shardsLabel = nullptr; // that he has, of those that it takes
    Engine::SceneObject* _alert = nullptr;  // he got it since he last looked
};

// Lets the player choose his avatar.
class ChangeAvatarPopup : public SimplePopupMessage {
    REFLECTED(ChangeAvatarPopup)

public:
    static void Open();
    // Makes it the player's own, or says what he lacks.
    static void Choose(const AvatarData& avatar);

    void Enable() override;
    void Disable() override;
    void UpdatePopup() override;

protected:
    void OnInit() override;
    void OnHideRoutineFinish() override;

private:
    static void HideIfOpen();
    void ShowChoices();

    InfiniteScrollContent* _avatarsContent = nullptr;
    Engine::Button* _framesButton = nullptr; // to what surrounds them all

    std::vector<const AvatarData*> _choices; // in the order in which he found them
};

} // namespace Game::UI
