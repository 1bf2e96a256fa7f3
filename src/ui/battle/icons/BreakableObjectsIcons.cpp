/*
 * Shows health bars over breakable objects that have just lost health, using a fixed pool made in
 * Init. A health change moves a bar from the free list to the busy list, paired with its object.
 * LateUpdateComponent places the busy bars and takes back those that have finished, left the view
 * or lost their object. A bar is in exactly one of the two lists, so whoever takes it out of one
 * must put it into the other.
 */
#include "ui/battle/icons/BreakableObjectsIcons.h"

#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/Scene.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "weapons/objects/BreakableObject.h"

#include <algorithm>

namespace Game::UI::GameScreenComponents {

REFLECT(BreakableObjectStatus, Engine::Component, FIELD(_healthBarFadeGroup), FIELD(_healthBarFill),
        FIELD(_healthBarSecondaryFill), FIELD(_healthbarUpdateDelay), FIELD(_healthbarUpdateSpeed))
REFLECT(BreakableObjectsIcons, GameScreenComponent, FIELD(_root), FIELD(_iconTemplate), FIELD(_offset))

using Icons = OnScreenIconsPositionHelper;

// The component is dereferenced without a test, so the template needs a RectTransform.
Engine::RectTransform& BreakableObjectStatus::RectTransform() const {
    return *GetComponent<Engine::RectTransform>();
}

void BreakableObjectStatus::SetActive(bool enable) {
    _isActive = enable;
    SetObjectActive(enable);
    _healthBarFadeGroup->SetShown(enable, Fade::None);
}

// An object broken by the very first hit opens no bar, while a bar already open still drops to
// zero. With 120 of 200 left after a loss of 40, the main fill goes to 0.6 and the secondary one
// starts at 0.8.
void BreakableObjectStatus::IndicateHealthValueChanged(const Health& health, const Health::ChangeInfo& change) {
    if (health.GetValue() <= 0 && !_isActive)
        return;
    const auto most = static_cast<float>(health.GetMaxValue());
    const float left = static_cast<float>(health.GetValue()) / most;
    _healthBarFill->SetFillAmount(left);
    // A further hit moves only the main fill. The running ShrinkLoss reads it anew in each frame
    // and so shrinks down to the new value; a second routine would double the speed.
    if (_isActive)
        return;
    SetActive(true);
    _healthBarSecondaryFill->SetFillAmount(std::min(left + static_cast<float>(change.delta) / most, 1.0f));
    StartRoutine(ShrinkLoss());
}

Engine::Routine BreakableObjectStatus::ShrinkLoss() {
    co_await Engine::Seconds(_healthbarUpdateDelay);
    while (_healthBarSecondaryFill->FillAmount() > _healthBarFill->FillAmount()) {
        // The lower bound stops the last step at the main fill. At a speed of 1, a loss of 0.2 is
        // gone 0.2 seconds after the delay.
        _healthBarSecondaryFill->SetFillAmount(
            std::max(_healthBarSecondaryFill->FillAmount() - _healthbarUpdateSpeed * Engine::Time::DeltaTime(),
                     _healthBarFill->FillAmount()));
        co_await Engine::NextFrame();
    }
    SetActive(false);
}

void BreakableObjectsIcons::Init() {
    for (std::size_t i = 0; i < MaxElements; ++i) {
        _freeElelements.push_back(&Engine::Instantiate(*_iconTemplate, &_root->GetTransform()));
        _freeElelements.back()->SetActive(false);
    }
}

// Listens to the objects found at this moment. One created later has no bar until this runs again.
void BreakableObjectsIcons::InitElements() {
    _isInitialized = true;
    for (BreakableObject* object : Engine::Scenes::FindObjects<BreakableObject>(true))
        object->Health()->onChangeSeen.Add(
            this, [this, object](const Health::ChangeInfo& change) { OnHealthChanged(*object, change); });
}

// An object keeps its bar for as long as it is busy, so repeated hits do not use up the pool. With
// the pool empty, the hit is logged and not shown.
void BreakableObjectsIcons::OnHealthChanged(const BreakableObject& object, const Health::ChangeInfo& change) {
    if (change.increased || !_isInitialized)
        return;
    auto busy = std::ranges::find_if(_busyElelements, [&](const auto& pair) { return pair.first.Get() == &object; });
    if (busy == _busyElelements.end()) {
        if (_freeElelements.empty())
            return Engine::Log::Error("Failed to display damage: no free display elements left");
        _busyElelements.emplace_back(&object, _freeElelements.back());
        _freeElelements.pop_back();
        busy = std::prev(_busyElelements.end());
    }
    busy->second->IndicateHealthValueChanged(*object.Health(), change);
}

// Objects are looked up only once there is a target, so health changes before that are ignored.
void BreakableObjectsIcons::LateUpdateComponent(Character* target, bool) {
    if (target && !_isInitialized)
        InitElements();
    if (_busyElelements.empty())
        return;
    static constexpr SignRoom::Spot above[] = {{SignRoom::Side::Here, {0, 30}}};
    const Icons::CameraData camera(Camera());
    const Engine::Rect canvas = CanvasRectTransform().GetRect();
    // The predicate also does the work: returning true drops the pair, and before that the bar has
    // to be hidden and put back into the free list, or the pool would lose it.
    std::erase_if(_busyElelements, [&](const auto& pair) {
        const auto& [object, bar] = pair;
        if (object && bar->IsActive()) {
            const auto place =
                Icons::GetOnScreenPositionInfo(object->HealthTransform()->Position(), _offset, camera, canvas, *_root);
            const Engine::Vector2 size = bar->RectTransform().Size();
            // The reach is centred on the bar: a size of 100 by 20 gives a rectangle from -50, -10
            // with that same size.
            Screen().Signs()->Ask(bar->sign, bar->RectTransform(),
                                  {.worth = SignRoom::Worth::Thing,
                                   .place = Icons::GetIconCanvasPosition(place, canvas),
                                   .reach = {-size.x / 2, -size.y / 2, size.x, size.y},
                                   .spots = above});
            if (!place.outOfView)
                return false;
        }
        bar->SetActive(false);
        _freeElelements.push_back(bar);
        return true;
    });
}

void BreakableObjectsIcons::OnScreenDisable() {
    _isInitialized = false;
    // The busy list is emptied before the loop, which then works on the old pairs. Clearing the
    // flag above makes OnHealthChanged ignore hits until InitElements has run again.
    for (const auto& [object, bar] : std::exchange(_busyElelements, {})) {
        bar->SetActive(false);
        _freeElelements.push_back(bar);
    }
}

} // namespace Game::UI::GameScreenComponents
