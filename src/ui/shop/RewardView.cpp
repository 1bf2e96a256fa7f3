#include "ui/shop/RewardView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/Selectable.h"
#include "ui/shop/RewardLook.h"
#include "ui/widgets/controls/TransientGroup.h"

namespace Game::UI {

REFLECT(RewardView, Engine::UIBehaviour, FIELD(_contentView), FIELD(_button, Engine::MayBeMissing),
        FIELD(_highlight, Engine::MayBeMissing))

void RewardView::Awake() {
    if (_button)
        _button->onClick.Add(this, [this] {
            if (_highlight)
                _highlight->Show();
            _preview.Open();
        });
}

void RewardView::SetData(const Reward& reward, bool isMore) {
    _preview = RewardPreview::Of(reward);
    _contentView->ShowList(reward.RewardListId(), reward.TemplateId(), DescriptionOf(reward),
                           reward.VisualDataModifier(), false, isMore);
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
