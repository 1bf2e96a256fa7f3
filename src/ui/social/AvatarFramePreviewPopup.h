#pragma once

#include "config/ids/Ids.h"
#include "ui/popups/PopupMessage.h"

namespace Game::UI {

class AvatarView;

// A few levels of a frame, from the first to the last.
class AvatarFramePreviewPopupElement : public Engine::Component {
    REFLECTED(AvatarFramePreviewPopupElement)

public:
    void SetData(Data::AvatarId avatar, int minLevel, int maxLevel);

private:
    Engine::UIText* _leftLabel = nullptr;
    Engine::UIText* _rightLabel = nullptr;
    AvatarView* _leftAvatarView = nullptr;
    AvatarView* _rightAvatarView = nullptr;
};

// How the frame of an avatar grows with its levels.
class AvatarFramePreviewPopup : public SimplePopupMessage {
    REFLECTED(AvatarFramePreviewPopup)

public:
    // Nothing opens for an avatar without a frame.
    static void Open(Data::AvatarId avatar);

private:
    void SetData(Data::AvatarId avatar, Data::AvatarFrameDataId frame);

    AvatarFramePreviewPopupElement* _elementTemplate = nullptr;
    Engine::RectTransform* _viewsRoot = nullptr;

    std::vector<AvatarFramePreviewPopupElement*> _elements;
};

} // namespace Game::UI
