#pragma once

#include "config/ids/Ids.h"
#include "engine/assets/ConfigAsset.h"
#include "meta/MatchType.h"

namespace Game {

namespace UI {
class AbstractPopupMessage;
}

// Something that a banner, a bonus or the schedule does, as the configuration says. They don't know what it is.
class SOAction : public Engine::ConfigAsset {
    REFLECTED(SOAction)

public:
    virtual void Execute() = 0;
    virtual bool CanExecute() const { return true; }

protected:
    SOAction() = default;
};

class ActivateUINodeAction : public SOAction {
    REFLECTED(ActivateUINodeAction)

public:
    void Execute() override;

private:
    Data::UINavigationNodeId _navigationNode;
    Data::UINavigationNodeId _childNodeId; // a place within that screen
};

class ShowPopupAction : public SOAction {
    REFLECTED(ShowPopupAction)

public:
    void Execute() override;

private:
    UI::AbstractPopupMessage* _popupMessagePrefab = nullptr;
};

class PlayButtonClickAction : public SOAction {
    REFLECTED(PlayButtonClickAction)

public:
    void Execute() override;

private:
    Meta::MatchType _matchType = Meta::MatchType::Rating;
};

// Where the shop has it now.
class ActivateShopScreenAndShowProductPlacement : public SOAction {
    REFLECTED(ActivateShopScreenAndShowProductPlacement)

public:
    void Execute() override;

private:
    Data::PPID _productPlacementId;
};

} // namespace Game
