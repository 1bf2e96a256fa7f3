/*
 * Builds the picture of a kit out of small views, one for each enabled element that has a fitting
 * template and something to show. Init first returns the former views to their pools, scales the
 * root to the card, then adds the elements and switches on the description. Views move between an
 * idle and an active list for each template, so a card can be filled again without making all of
 * them anew. Taps on an element lead to LookAt, while the button of the whole card runs the click
 * behaviour that came with the data.
 */
#include "ui/shop/KitContentView.h"

#include "account/KitReward.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "ui/framework/UIManager.h"
#include "ui/preview/TouchInputRegion.h"
#include "ui/shop/KitContentItems.h"

#include <algorithm>

namespace Game::UI {

REFLECT(KitDescriptionView, Engine::Component, FIELD(_flipableElements))
REFLECT(KitContentItemView, Engine::UIBehaviour, FIELD(_isScaled), FIELD(_touchRegion, Engine::MayBeMissing))
REFLECT(KitContentView::ItemTemplate, Engine::NoBase, FIELD(types), FIELD(view))
REFLECT(KitContentView::Look, Engine::NoBase, FIELD(type), FIELD(look))
REFLECT(KitContentView, Engine::UIBehaviour, FIELD(_itemViews), FIELD(_looks), FIELD(_root),
        FIELD(_descriptionRoot, Engine::MayBeMissing), FIELD(_button, Engine::MayBeMissing), FIELD(_isTouchable))

void KitDescriptionView::SetData(const AbstractKit&) {
    // Made only once, but the flip is set on each call, so a change of language is followed the
    // next time.
    if (!_flipElements)
        _flipElements.emplace(_flipableElements);
    _flipElements->FlipAnchors(TextsManager::CurrentLanguage() == Meta::Language::Arabic);
}

void KitContentItemView::Place(const VisualElementSettings& settings) {
    Engine::RectTransform& rectangle = GetRectTransform();
    // A scaled view takes its size as a factor, others as the size of their rectangle. For size
    // (2,3) flipped by X, the first gets scale (-2,3) and the second scale (-1,1) with a size of
    // (2,3).
    const Engine::Vector2 scale = _isScaled ? settings.size : Engine::Vector2(1, 1);
    GetTransform().SetLocalScale({settings.flipByX ? -scale.x : scale.x, settings.flipByY ? -scale.y : scale.y, 1});
    GetTransform().SetLocalRotation(Engine::Quaternion::Euler(0, 0, settings.angle));
    if (!_isScaled)
        rectangle.SetSizeDelta(settings.size);
    rectangle.SetAnchoredPosition(settings.position);
}

void KitContentItemView::SetTouch(bool isTouchable, const Engine::Action<>& onTap) const {
    if (!_touchRegion)
        return;
    _touchRegion->SetObjectActive(isTouchable);
    // Assigned rather than added, so a reused view drops the action of its former element. Whether
    // the interface is busy is asked at the tap, and an empty action does nothing.
    _touchRegion->onClick = [onTap](const Engine::Vector2&) {
        if (onTap && !UIManager::Instance()->IsBusy())
            onTap();
    };
}

void KitContentView::Awake() {
    if (_button)
        _button->onClick.Add(this, [this] { OnClickBehaviour(); });
}

void KitContentView::Init(const VisualData& data, UsageContext context) {
    // Has to come first: it frees the active views for reuse, and it clears the click behaviour
    // that is set next.
    Cleanup();
    _clickBehaviour = data.clickBehaviour;
    if (_button)
        _button->SetObjectActive(_clickBehaviour);
    _itemsListId = data.itemsListId;
    FitIn();
    for (const VisualData::Element& element : data.elements)
        if (element.settings.enabled)
            Add(element, context);
    ShowDescription(data.descriptionView);
}

void KitContentView::Init(const KitReward& reward, VisualDataType place, UsageContext context) {
    const auto own = std::ranges::find(_looks, reward.type, &Look::type);
    // A reward type without a look still goes through Init with empty data, which removes the
    // former picture.
    Init(own == _looks.end() ? VisualData() : KitItemsListParser::GetVisualData(reward, own->look, place), context);
}

// Cards of any size show the same picture.
void KitContentView::FitIn() {
    const Engine::Vector2 space = GetRectTransform().Size(), size = _root->Size();
    // The smaller ratio keeps the whole root inside. A root of 600x800 in a space of 300x200 gives
    // 0.5 and 0.25, so it is drawn at 150x200.
    const float scale = std::min(space.x / size.x, space.y / size.y);
    _root->GetTransform().SetLocalScale({scale, scale, 1});
}

void KitContentView::Add(const VisualData::Element& element, UsageContext context) {
    const auto shows = [&](const ItemTemplate& item) {
        return std::ranges::count(item.types, element.type) > 0;
    };
    // The first template that lists the type wins, so their order matters. A type that no template
    // lists is skipped.
    const auto found = std::ranges::find_if(_itemViews, shows);
    if (found == _itemViews.end())
        return;
    auto pool = std::ranges::find(_pools, found->view, [](const auto& entry) { return entry.first; });
    if (pool == _pools.end())
        pool = _pools.insert(pool, {found->view, {}});
    auto& [active, idle] = pool->second;
    if (idle.empty())
        idle.push_back(&Engine::Instantiate(*found->view, &_root->GetTransform()));
    KitContentItemView& view = *idle.front();
    view.SetObjectActive(true);
    view.Place(element.settings); // first: some draw as many pixels as they are large
    view.SetTouch(_isTouchable, LookAt(element));
    // The view hasn't left the idle list yet, so a refused one is just hidden, is free for the
    // next element and doesn't count in IsShown.
    if (!view.SetData(element, context))
        return view.SetObjectActive(false);
    const bool staysInFront =
        element.type == VisualElementType::Quellicon || element.type == VisualElementType::HeroInLaurel;
    // Elements are listed from front to back: after A, B and C the order of siblings is C, B, A,
    // and A is drawn last. The two types above keep the place they have.
    if (!staysInFront)
        view.GetTransform().SetSiblingIndex(0); // behind those before it
    idle.erase(idle.begin());
    active.push_back(&view);
}

void KitContentView::ShowDescription(const Engine::Component* viewTemplate) {
    if (!viewTemplate)
        return;
    // One view is kept for each template and switched on again later. A template without a
    // KitDescriptionView is stored as null, hence the check below.
    auto found = std::ranges::find(_descriptionViews, viewTemplate, [](const auto& entry) { return entry.first; });
    if (found == _descriptionViews.end()) {
        Engine::Transform& parent = _descriptionRoot ? _descriptionRoot->GetTransform() : GetTransform();
        auto* view = Engine::Instantiate(*viewTemplate, &parent).GetComponent<KitDescriptionView>();
        found = _descriptionViews.insert(found, {viewTemplate, view});
    }
    _activeKitDescriptionView = found->second;
    if (_activeKitDescriptionView)
        _activeKitDescriptionView->SetObjectActive(true);
}

void KitContentView::UpdateView(const AbstractKit& kit) {
    if (_activeKitDescriptionView)
        _activeKitDescriptionView->UpdateView(kit);
}

void KitContentView::Cleanup() {
    for (auto& [viewTemplate, pool] : _pools) {
        for (KitContentItemView* view : pool.active) {
            // Cleared before it turns idle, so a waiting view doesn't hold on to loaded pictures
            // or renders.
            view->Clear();
            view->SetObjectActive(false);
            pool.idle.push_back(view);
        }
        pool.active.clear();
    }
    if (_activeKitDescriptionView)
        _activeKitDescriptionView->SetObjectActive(false);
    _activeKitDescriptionView = nullptr;
    _clickBehaviour = nullptr;
}

bool KitContentView::IsShown() const {
    // Only elements count; a description on its own doesn't make the kit shown.
    return std::ranges::any_of(_pools, [](const auto& entry) { return !entry.second.active.empty(); });
}

void KitContentView::OnClickBehaviour() const {
    if (_clickBehaviour)
        _clickBehaviour->PerformAction(_itemsListId);
}

} // namespace Game::UI
