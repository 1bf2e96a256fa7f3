#include "ui/shop/RewardView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "ui/framework/ScreenView.h"
#include "ui/shop/RandomRewardPreviews.h"

namespace Game::UI {

REFLECT(RewardView, Engine::UIBehaviour, FIELD(_contentView), FIELD(_button, Engine::MayBeMissing))

void RewardView::Awake() {
    if (_button)
        _button->onClick.Add(this, &RewardView::Preview);
    // What it shows may be drawn for it, and is let go together with the place.
    if (auto* place = GetSceneObject().GetComponentInParent<IViewRoot>()) {
        place->OnDisableEvent.Add(
            this, [this] { _isPutAway = _contentView->CanvasEnabled(), _contentView->SetShown(false); });
        place->OnEnableEvent.Add(this, [this](const EnableSate&) {
            if (_isPutAway)
                SetData(_list, _look, _visual);
        });
    }
}

void RewardView::SetData(const Reward& reward) {
    SetData(reward.RewardListId(), reward.TemplateId(), reward.KitOpeningVisual());
}

void RewardView::SetData(Data::KitItemsListId list, Data::KitBundleViewTemplateId look,
                         const KitOpeningVisual& visual) {
    _list = list;
    _look = look;
    _visual = visual;
    _isPutAway = false;
    _contentView->ShowList(list, look);
}

void RewardView::Preview() {
    PreviewReward(_list, _visual);
}

} // namespace Game::UI
