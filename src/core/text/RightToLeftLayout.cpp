/*
 * Mirrors interface elements horizontally for Arabic. The flipper collects its rectangles in
 * Awake, listens for language changes and compares its own flag with the current language, so
 * repeated calls change nothing. FlipElements instead works from positions stored at construction.
 */
#include "core/text/RightToLeftLayout.h"

#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace Utils {

REFLECT(HorizontalRectTransfornFlipper, Engine::Component, FIELD(_ignoreChildren))

void HorizontalRectTransfornFlipper::Awake() {
    Init();
    Game::TextsManager::onLanguageUpdate().Add(this, &HorizontalRectTransfornFlipper::OnLanguageUpdate);
}

void HorizontalRectTransfornFlipper::OnDestroy() {
    Game::TextsManager::onLanguageUpdate().Remove(this, &HorizontalRectTransfornFlipper::OnLanguageUpdate);
}

void HorizontalRectTransfornFlipper::Init() {
    const auto found = GetSceneObject().GetComponentsInChildren<Engine::RectTransform>(true);
    _rectTransforms.assign(found.begin(), found.end());
}

void HorizontalRectTransfornFlipper::TryFlip() {
    // Flipping undoes itself, so it may run once per change between Arabic and another language.
    // OnEnable and OnLanguageUpdate can both call this for the same change.
    if (_flipped == (Game::TextsManager::CurrentLanguage() == Meta::Language::Arabic))
        return;
    _flipped = !_flipped;
    // The element itself stands first in the list, so a count of one leaves its children alone.
    const std::size_t count =
        _ignoreChildren ? std::min<std::size_t>(1, _rectTransforms.size()) : _rectTransforms.size();
    for (std::size_t i = 0; i < count; ++i)
        if (_rectTransforms[i])
            FlipTransform(*_rectTransforms[i]);
}

void HorizontalRectTransfornFlipper::OnLanguageUpdate() {
    // What is mirrored now is what has to be put back, not what came later.
    if (!_flipped)
        Init();
    TryFlip();
}

void HorizontalRectTransfornFlipper::FlipTransform(Engine::RectTransform& rectangle) {
    const Engine::Vector2 min = rectangle.AnchorMin(), max = rectangle.AnchorMax(), pivot = rectangle.Pivot();
    const Engine::Vector2 position = rectangle.AnchoredPosition();
    // The edges trade places to keep the minimum below the maximum: anchors from 0 to 0.25 become
    // 0.75 to 1.
    rectangle.SetAnchors({1 - max.x, min.y}, {1 - min.x, max.y});
    rectangle.SetPivot({1 - pivot.x, pivot.y});
    rectangle.SetAnchoredPosition({-position.x, position.y});
}

FlipElements::FlipElements(const std::vector<Engine::RectTransform*>& rectangles) {
    for (Engine::RectTransform* rectangle : rectangles)
        if (rectangle)
            _elements.push_back({rectangle, rectangle->AnchoredPosition()});
}

void FlipElements::FlipAnchors(bool flip) {
    // Positions are set from the stored ones rather than the current ones, so the same flag twice
    // gives the same place.
    for (const Element& element : _elements)
        if (element.rectTransform)
            element.rectTransform->SetAnchoredPosition(
                {flip ? -element.initialPosition.x : element.initialPosition.x, element.initialPosition.y});
}

} // namespace Utils
