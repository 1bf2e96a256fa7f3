/*
 * Fades many elements through the alpha of each, not through one canvas group. The base class
 * remembers every element's full alpha once and later moves it from its present value to that or
 * to 0. The derived classes say which elements belong and how alpha is read and written: graphics
 * directly, renderers by a colour property. Nested groups of the same type can share elements with
 * the outer one, so they are collected along with it and told when it changes them.
 */
#include "ui/widgets/controls/FadeGroup.h"

#include "core/startup/LaunchParams.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/graphics/Material.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/Tween.h"

namespace Game::UI {

using Engine::Component;
using Engine::Graphic;

REFLECT(AbstractFadeGroup, Engine::Component, FIELD(_enabledAtAwake), FIELD(_fadeChildsOnly), FIELD(_fadeTime),
        FIELD(_enableDelay), FIELD(_disableDelay), FIELD(_modifyEnable))
REFLECT(FadeGroup, AbstractFadeGroup, FIELD(_modifyRaycastTarget), FIELD(_disregardInitialAlpha))
REFLECT(FXFadeGroup, AbstractFadeGroup, FIELD(_initialAlpha), FIELD(_colorField))

namespace {

// Those of active objects below the group, or all of its object and below it.
template <class T>
std::vector<Component*> Find(const Component& group, bool childrenOnly) {
    const auto found = childrenOnly ? Utils::SceneObjectUtils::GetComponentsOnlyInChildren<T>(group)
                                    : group.GetSceneObject().template GetComponentsInChildren<T>(true);
    return {found.begin(), found.end()};
}

} // namespace

void AbstractFadeGroup::Init(bool force) {
    if (_isInited && !force)
        return;
    // Set before SetActive below, which calls Init itself and would otherwise never come to an
    // end.
    _isInited = true;
    SetObjectActive(true);
    // A forced FadeGroup takes the present alphas as the full ones, so elements that are faded out
    // at that time would be remembered as invisible.
    if (force)
        _isCollected = false;
    Collect();
    // Unchecked, because the start state must be applied even when it equals the field's default.
    SetActive(_enabledAtAwake, true, false);
}

void AbstractFadeGroup::Collect() {
    if (_isCollected)
        return;
    _isCollected = true;
    _data.clear();
    for (Component* element : FindElements())
        _data.push_back(Remember(*element));
    _fadeGroups.clear();
    // Other types are passed over, as graphics and renderers are different elements.
    for (auto* group : Utils::SceneObjectUtils::GetComponentsOnlyInChildren<AbstractFadeGroup>(*this))
        if (&group->GetType() == &GetType()) {
            _fadeGroups.emplace_back(group);
            // Before this one hides what they have in common.
            group->Collect();
        }
}

void AbstractFadeGroup::SetActive(bool isShown, bool immediately, bool check) {
    Init(false);
    // A repeated request still goes through after an outer group has touched the shared elements.
    if (check && !_changed && isShown == _enabled)
        return;
    _changed = false;
    _enabled = isShown;
    StopAllRoutines();
    for (Data& data : _data) {
        if (!data.element)
            continue;
        // Taken from the present alpha, so a reversed fade goes on without a jump: hidden at 0.4,
        // it runs from 0.4 to 0.
        data.startAlpha = GetAlpha(*data.element);
        data.targetAlpha = isShown ? data.initalAlpha : 0;
        ModifyRaycast(data, isShown);
    }
    _isFading = !immediately && IsActiveInHierarchy();
    if (_isFading)
        StartRoutine(Fade(isShown ? _enableDelay : _disableDelay));
    else
        SetTargetAlpha();
    // The state of a nested group may no longer match what its elements show.
    for (const auto& group : _fadeGroups)
        if (group)
            group->_changed = true;
}

Engine::Routine AbstractFadeGroup::Fade(float delay) {
    if (delay > 0)
        co_await Engine::Seconds(delay);
    co_await Tween(_fadeTime, TweenClock::Unscaled, [this](float share) {
        for (const Data& data : _data)
            Apply(data, Engine::Mathf::Lerp(data.startAlpha, data.targetAlpha, share));
    });
    // Needed for a fade time of 0, when Tween makes no call, and to end the fading state.
    SetTargetAlpha();
}

void AbstractFadeGroup::SetTargetAlpha() {
    _isFading = false;
    for (const Data& data : _data)
        Apply(data, data.targetAlpha);
}

void AbstractFadeGroup::Apply(const Data& data, float alpha) const {
    if (!data.element)
        return;
    SetAlpha(*data.element, alpha);
    // An element is switched off only at 0 and comes back with the first alpha above it.
    if (_modifyEnable)
        data.element->SetEnabled(alpha > 0);
}

void AbstractFadeGroup::OnDisable() {
    if (!_isFading)
        return;
    // Disabling in the middle of a fade puts the elements at their targets, not at a half-way
    // alpha.
    StopAllRoutines();
    SetTargetAlpha();
}

std::vector<Component*> FadeGroup::FindElements() const {
    return Find<Graphic>(*this, _fadeChildsOnly);
}

AbstractFadeGroup::Data FadeGroup::Remember(Component& element) const {
    // Under both conditions an element set to 0.5 is remembered as 1 and fades in fully.
    const bool isOpaque = LaunchParams::IsPCVersion && _disregardInitialAlpha;
    return {.element = &element,
            .initalAlpha = isOpaque ? 1 : GetAlpha(element),
            .raycastTarget = static_cast<Graphic&>(element).raycastTarget};
}

float FadeGroup::GetAlpha(const Component& element) const {
    return static_cast<const Graphic&>(element).GetColor().a;
}

void FadeGroup::SetAlpha(Component& element, float alpha) const {
    static_cast<Graphic&>(element).SetAlpha(alpha);
}

void FadeGroup::ModifyRaycast(const Data& data, bool isShown) const {
    // Showing restores the remembered setting, so a graphic that took no touches before doesn't
    // start to.
    if (_modifyRaycastTarget)
        static_cast<Graphic&>(*data.element).raycastTarget = isShown && data.raycastTarget;
}

Engine::UIImage* FadeGroup::RootImage() const {
    return GetComponent<Engine::UIImage>();
}

void FadeGroup::SeRootAlpha(float alpha) {
    if (Engine::UIImage* image = RootImage())
        image->SetAlpha(alpha);
}

std::vector<Component*> FXFadeGroup::FindElements() const {
    return Find<Engine::Renderer>(*this, _fadeChildsOnly);
}

AbstractFadeGroup::Data FXFadeGroup::Remember(Component& element) const {
    // The full alpha comes from the field, whatever the renderer shows at the time.
    return {.element = &element, .initalAlpha = _initialAlpha};
}

float FXFadeGroup::GetAlpha(const Component& element) const {
    const auto& renderer = static_cast<const Engine::Renderer&>(element);
    // A renderer without that colour counts as white and so as fully opaque.
    return renderer.CurrentProperties().GetColor(_colorField).value_or(Engine::Color::White()).a;
}

void FXFadeGroup::SetAlpha(Component& element, float alpha) const {
    auto& renderer = static_cast<Engine::Renderer&>(element);
    // Read first, so that only alpha changes and the tint stays.
    Engine::Color color = renderer.CurrentProperties().GetColor(_colorField).value_or(Engine::Color::White());
    color.a = alpha;
    renderer.OverrideColor(_colorField, color);
}

} // namespace Game::UI
