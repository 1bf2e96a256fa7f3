#pragma once

#include "account/Rewards.h"
#include "engine/ui/UIBehaviour.h"
#include "ui/shop/RandomRewardPreviews.h"

namespace Engine {
class Button;
}

namespace Game::UI {

class KitRewardScrollItemView;
class TransientGroup;

// A reward as one card, whatever is in it. To press it opens a look into the box.
class RewardView : public Engine::UIBehaviour {
    REFLECTED(RewardView)

public:
    // Of money and plans there may be more than the reward says.
    void SetData(const Reward& reward, bool isMore = false);
    void SetData(Data::KitItemsListId list, Data::KitBundleViewTemplateId look, const KitOpeningVisual& visual,
                 const std::string& name = {});
    // Shows nothing, and keeps no pictures.
    void Clear();

    void Awake() override;

private:
    KitRewardScrollItemView* _contentView = nullptr;
    Engine::Button* _button = nullptr;
    TransientGroup* _highlight = nullptr; // the one of several that was pressed

    RewardPreview _preview;
};

} // namespace Game::UI
