#pragma once

#include "config/ids/Ids.h"
#include "ui/popups/PopupMessage.h"

namespace Game {
class AvatarData;
class AvatarFrameData;
} // namespace Game

namespace Game::UI {

class AvatarView;

// A few levels of a frame, from the first to the last.
class AvatarFramePreviewPopupElement : public Engine::Component {
    REFLECTED(AvatarFramePreviewPopupElement)

public:
    void SetData(const AvatarFrameData& frame, const AvatarData* avatar, int minLevel, int maxLevel);

private:
    Engine::UIText* _leftLabel = nullptr;
    Engine::UIText* _rightLabel = nullptr;
    AvatarView* _leftAvatarView = nullptr;
    AvatarView* _rightAvatarView = nullptr;
};

// How a frame grows with its levels.
class AvatarFramePreviewPopup : public SimplePopupMessage {
    REFLECTED(AvatarFramePreviewPopup)

public:
    // Nothing opens for an avatar without a frame.
    static void Open(Data::AvatarId avatar);
    // Around an avatar of the player's that has it, or else around the given one.
    static void Open(Data::AvatarFrameDataId frame, const AvatarData* avatar = nullptr);

private:
    void SetData(const AvatarFrameData& frame, const AvatarData* avatar);

    AvatarFramePreviewPopupElement* _elementTemplate = nullptr;
    Engine::RectTransform* _viewsRoot = nullptr;

    std::vector<AvatarFramePreviewPopupElement*> _elements;
};

} // namespace Game::UI
