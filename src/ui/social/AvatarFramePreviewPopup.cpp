/*
 * Previews how an avatar frame changes as its level rises. Opening by avatar finds the avatar's
 * frame first, opening by frame finds the frame's data, and the popup is filled before it is
 * shown. It makes one row from a template for each tier of levels, and a row draws the frame at
 * the first and the last level of its tier.
 */
#include "ui/social/AvatarFramePreviewPopup.h"

#include "config/ids/IdExtensions.h"
#include "content/cosmetics/AvatarData.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIText.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/images/AvatarFrameVisual.h"
#include "ui/widgets/images/AvatarView.h"

namespace Game::UI {

REFLECT(AvatarFramePreviewPopupElement, Engine::Component, FIELD(_leftLabel), FIELD(_rightLabel),
        FIELD(_leftAvatarView), FIELD(_rightAvatarView))
REFLECT(AvatarFramePreviewPopup, SimplePopupMessage, FIELD(_elementTemplate), FIELD(_viewsRoot))

void AvatarFramePreviewPopupElement::SetData(const AvatarFrameData& frame, const AvatarData* avatar, int minLevel,
                                             int maxLevel) {
    const auto show = [&](AvatarView& view, Engine::UIText& label, int level) {
        view.SetData(frame.AvatarFrameDataId(), level, -1, avatar);
        label.SetText(std::to_string(level));
        label.SetColor(frame.visualTemplate->GetColor(level));
    };
    show(*_leftAvatarView, *_leftLabel, minLevel);
    show(*_rightAvatarView, *_rightLabel, maxLevel);
}

void AvatarFramePreviewPopup::Open(Data::AvatarId avatar) {
    if (const AvatarData* data = AvatarIdExtensions::GetData(avatar))
        Open(data->frameId, data);
}

void AvatarFramePreviewPopup::Open(Data::AvatarFrameDataId id, const AvatarData* avatar) {
    const AvatarFrameData* frame = AvatarFrameDataIdExtensions::GetData(id);
    if (!frame)
        return;
    auto& popup = GetPopup<AvatarFramePreviewPopup>("templates/screens/profile/FramesPopup");
    popup.SetData(*frame, avatar);
    popup.Show(false);
}

void AvatarFramePreviewPopup::SetData(const AvatarFrameData& frame, const AvatarData* avatar) {
    // Clearing the list alone would leave the rows of an earlier frame standing under the root.
    for (AvatarFramePreviewPopupElement* element : _elements)
        Utils::SceneObjectUtils::Destroy(&element->GetSceneObject());
    _elements.clear();
    const int tier = frame.visualTemplate->TierLength();
    // With a tier of 5 and a maxLevel of 15 the rows are 1 to 5, 6 to 10 and 11 to 15. A tier of 0
    // would never move first onwards, so the loop isn't entered then.
    for (int first = 1; tier > 0 && first <= frame.maxLevel; first += tier) {
        _elements.push_back(&Utils::SceneObjectUtils::Instantiate(*_elementTemplate, &_viewsRoot->GetTransform()));
        _elements.back()->SetData(frame, avatar, first, first + tier - 1);
    }
}

} // namespace Game::UI
