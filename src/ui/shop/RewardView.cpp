#include "ui/shop/RewardView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "ui/shop/RandomRewardPreviews.h"

namespace Game::UI {

REFLECT(RewardView, Engine::UIBehaviour, FIELD(_contentView), FIELD(_button, Engine::MayBeMissing))

void RewardView::Awake() {
    if (_button)
        _button->onClick.Add(this, &RewardView::Preview);
}

void RewardView::SetData(const Reward& reward) {
    SetData(reward.RewardListId(), reward.TemplateId(), reward.KitOpeningVisual());
}

void RewardView::SetData(Data::KitItemsListId list, Data::KitBundleViewTemplateId look,
                         const KitOpeningVisual& visual) {
    _list = list;
    _visual = visual;
    _contentView->ShowList(list, look);
}

void RewardView::Clear() {
    _contentView->SetShown(false);
}

void RewardView::Preview() {
    PreviewReward(_list, _visual);
}

} // namespace Game::UI
