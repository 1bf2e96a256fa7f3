/*
 * Shows a reward as a card that opens a preview when pressed, and moves a frame onto the button
 * pressed last. Both SetData overloads store the preview along with the picture, so the press
 * opens what is shown. The highlighter listens to the same buttons independently and restarts its
 * routine on each press.
 */
#include "ui/shop/RewardView.h"

#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "ui/shop/KitRewardScrollItemView.h"
#include "ui/shop/RewardLook.h"

namespace Game::UI {

REFLECT(RewardView, Engine::UIBehaviour, FIELD(_contentView), FIELD(_button, Engine::MayBeMissing))
REFLECT(RewardsHighlighter, AbstractScreenView, FIELD(_buttons), FIELD(_highlighterRect), FIELD(_allignByX),
        FIELD(_allignByY), FIELD(_showTime))

void RewardView::Awake() {
    // Some prefabs have no button, and their cards can't be pressed. The handler reads _preview at
    // the press, so SetData may come later.
    if (_button)
        _button->onClick.Add(this, [this] { _preview.Open(); });
}

void RewardView::SetData(const Reward& reward, bool isMore) {
    _preview = RewardPreview::Of(reward);
    _contentView->ShowList(reward.RewardListId(), reward.TemplateId(), DescriptionOf(reward),
                           reward.VisualDataModifier(), isMore);
}

void RewardView::SetData(Data::KitItemsListId list, Data::KitBundleViewTemplateId look, const KitOpeningVisual& visual,
                         const std::string& name) {
    _preview = {list, visual};
    _contentView->ShowList(list, look, name);
}

void RewardView::Clear() {
    _contentView->ShowList({}, {});
}

void RewardsHighlighter::OnInit(IViewRoot*) {
    for (Engine::Button* button : _buttons)
        Add(*button);
}

void RewardsHighlighter::Add(Engine::Button& button) {
    button.onClick.Add(this, [this, &button] {
        // Stopping the running routine first matters: otherwise an earlier press would hide the
        // frame before the new press had its full _showTime.
        Reset();
        AlignTo(button);
        StartRoutine(ShowForAMoment());
    });
}

void RewardsHighlighter::AlignTo(const Engine::Button& button) const {
    // An axis that isn't aligned keeps the frame's own coordinate. Anchored positions are compared
    // directly, which needs button and frame to share anchors and parent space.
    const Engine::Vector2 place = button.GetComponent<Engine::RectTransform>()->AnchoredPosition();
    const Engine::Vector2 own = _highlighterRect->AnchoredPosition();
    _highlighterRect->SetAnchoredPosition({_allignByX ? place.x : own.x, _allignByY ? place.y : own.y});
}

void RewardsHighlighter::Reset() {
    StopAllRoutines();
    _highlighterRect->SetObjectActive(false);
}

Engine::Routine RewardsHighlighter::ShowForAMoment() const {
    _highlighterRect->SetObjectActive(true);
    co_await Engine::Seconds(_showTime);
    _highlighterRect->SetObjectActive(false);
}

} // namespace Game::UI
