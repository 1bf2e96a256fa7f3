#pragma once

#include "meta/messages/SocialRecords.h"
#include "ui/social/FoldoutMessageViews.h"

namespace Game::UI {

// The squad waits for the player, who may be in any menu.
class MatesReadyMessage : public AbstractNotificationMessage {
public:
    // From now on the player hears of it, once for each mate who gets ready.
    static void Watch();

    // Where he gets ready he sees it anyway.
    bool IsInappropriate(bool isClientLookingForMatch) const override;
};

class MatesReadyMessageView : public AbstractFoldoutMessageView {
    REFLECTED(MatesReadyMessageView)

public:
    const std::type_info& GetProperMessageType() const override { return typeid(MatesReadyMessage); }
};

// Who of the squad is ready, or isn't yet; nothing for nobody.
std::string NameMates(const Meta::GroupInfo& group, bool areReady);

} // namespace Game::UI
