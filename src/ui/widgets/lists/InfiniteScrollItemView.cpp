/*
 * Keeps the state of one view: its record, whether its canvas is on, and the tint and fade of its
 * graphics. Init gathers the graphics and the canvases above once, and the other methods work on
 * what it found. Tint and alpha are each the product of a value from the list and one from the
 * view, so either can change without knowing the other.
 */
#include "ui/widgets/lists/InfiniteScrollItemView.h"

#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "ui/widgets/controls/ScalableButton.h"

#include <algorithm>

namespace Game::UI {

// _canvas is used without a null check and must be set; _canvasGroup may be null.
REFLECT(AbstractInfiniteScrollItemView, Engine::UIBehaviour, FIELD(_flipableElements),
        FIELD(_body, Engine::MayBeMissing), FIELD(_canvasGroup, Engine::MayBeMissing), FIELD(_canvas),
        FIELD(_graphicsWithIgnoreSaturate))

void AbstractInfiniteScrollItemView::Init() {
    // Both Awake and the list call this, in either order, and the second call does nothing.
    if (_initialized)
        return;
    _initialized = true;
    for (Engine::Graphic* graphic : GetSceneObject().GetComponentsInChildren<Engine::Graphic>(true))
        if (std::ranges::find(_graphicsWithIgnoreSaturate, graphic) == _graphicsWithIgnoreSaturate.end())
            _graphics.emplace_back(graphic);
    // Starts at the view's own object and is walked once, so the canvases are those above it at
    // this time.
    for (const Engine::Transform* above = &GetTransform(); above; above = above->GetParent())
        above->GetSceneObject().Collect(_parentCanvases);
    Raycaster();
    _scalableButton = _canvas->GetComponent<ScalableButton>();
    if (_canvasGroup) {
        _canvasGroup->alpha = 1;
        _canvasGroup->blocksRaycasts = true;
    }
    _flipElements.emplace(_flipableElements);
    // Comes last, so that a derived view finds everything above already set up.
    OnInit();
}

void AbstractInfiniteScrollItemView::SetData(ScrollRecord record) {
    // Stored before the hook runs, so that Data() already gives the new record there and in the
    // event's handlers.
    _data = std::move(record);
    OnDataSetWrapper(_data);
    OnDataSetEvent.Raise();
}

bool AbstractInfiniteScrollItemView::CanvasEnabled() const {
    return _canvas->IsEnabled();
}

void AbstractInfiniteScrollItemView::SetCanvasEnabled(bool isShown) {
    // Events and hooks thus mark a real change, however often a list asks for the same state.
    if (_canvas->IsEnabled() == isShown)
        return;
    _canvas->SetEnabled(isShown);
    // Done at each showing, as the language may have changed while the view was hidden.
    if (isShown && _flipElements)
        _flipElements->FlipAnchors(TextsManager::CurrentLanguage() == Meta::Language::Arabic);
    (isShown ? OnCanvasEnable : OnCanvasDisable).Raise();
    if (_scalableButton)
        _scalableButton->SetEnabled(isShown);
    if (isShown)
        OnCanvasEnabled();
    else
        OnCanvasDisabled();
}

bool AbstractInfiniteScrollItemView::IsVisible() const {
    return std::ranges::all_of(_parentCanvases, &Engine::Component::IsEnabled);
}

Engine::GraphicRaycaster* AbstractInfiniteScrollItemView::Raycaster() {
    // A missing raycaster isn't remembered and is looked up again at the next call.
    if (!_raycaster)
        _raycaster = _canvas->GetComponent<Engine::GraphicRaycaster>();
    return _raycaster;
}

void AbstractInfiniteScrollItemView::SetShown(bool isShown) {
    SetCanvasEnabled(isShown);
    if (Engine::GraphicRaycaster* raycaster = Raycaster())
        raycaster->SetEnabled(isShown);
}

void AbstractInfiniteScrollItemView::FadeTo(float alpha, float time) {
    _scrollDrivenAlpha = alpha;
    // The time is kept, so later calls of ApplyAlpha, also from SetAlpha, fade over the same span
    // until FadeTo sets another.
    _alphaChangeTime = time;
    ApplyAlpha();
}

void AbstractInfiniteScrollItemView::SetAlpha(float alpha) {
    if (std::exchange(_itemDrivenAlpha, alpha) != alpha) // it would end what a button shows as it is let go
        ApplyAlpha();
}

void AbstractInfiniteScrollItemView::SetScrollDrivenSaturate(float value) {
    _scrollDrivenSaturate = value;
    ApplySaturate();
}

void AbstractInfiniteScrollItemView::SetItemDrivenSaturate(float value) {
    _itemDrivenSaturate = value;
    ApplySaturate();
}

void AbstractInfiniteScrollItemView::ApplyAlpha() {
    // A mouse shows on the button itself that it points at it.
    const Engine::Graphic* ownButton =
        LaunchParams::IsPCVersion && _scalableButton ? _scalableButton->TargetGraphic() : nullptr;
    // Graphics in _graphicsWithIgnoreSaturate aren't in this collection, so they don't fade
    // either.
    for (const auto& graphic : _graphics)
        if (graphic && graphic != ownButton)
            graphic->CrossFadeAlpha(_scrollDrivenAlpha * _itemDrivenAlpha, _alphaChangeTime, false);
}

void AbstractInfiniteScrollItemView::ApplySaturate() {
    if constexpr (LaunchParams::IsPCVersion)
        return;
    const auto tint = [](Engine::Graphic& graphic, float saturate) {
        graphic.CrossFadeColor({saturate, saturate, saturate, 1}, 0, false, false);
    };
    // With 0.5 from the list and 0.6 from the view these graphics get 0.3, and the ones below get
    // 0.5.
    for (const auto& graphic : _graphics)
        if (graphic)
            tint(*graphic, _scrollDrivenSaturate * _itemDrivenSaturate);
    for (Engine::Graphic* graphic : _graphicsWithIgnoreSaturate)
        tint(*graphic, _scrollDrivenSaturate);
    // The alpha is applied again once the colour calls are made, so that the fade has the last
    // word on each graphic.
    ApplyAlpha();
}

} // namespace Game::UI
