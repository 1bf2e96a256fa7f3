#include "ui/shop/RewardView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "ui/shop/RewardLook.h"

namespace Game::UI {

REFLECT(RewardView, Engine::UIBehaviour, FIELD(_contentView), FIELD(_button, Engine::MayBeMissing))

void RewardView::Awake() {
    if (_button)
        _button->onClick.Add(this, [this] { _preview.Open(); });
}

void RewardView::SetData(const Reward& reward) {
    SetData(reward.RewardListId(), reward.TemplateId(), {}, DescriptionOf(reward));
    _preview = RewardPreview::Of(reward);
}

void RewardView::SetData(Data::KitItemsListId list, Data::KitBundleViewTemplateId look, const KitOpeningVisual& visual,
                         const std::string& name) {
    _preview = {list, visual};
    _contentView->ShowList(list, look, name);
}

void RewardView::Clear() {
    _contentView->ShowList({}, {});
}

} // namespace Game::UI
