#include "ui/battle/DamageNumbers.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/CharacterRelations.h"
#include "characters/vehicles/RollingBall.h"
#include "characters/visual/VisualLogic.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/OnScreenIconsPositionHelper.h"

#include <algorithm>
#include <cmath>

namespace Game {

using UI::OnScreenIconsPositionHelper;
namespace Mathf = Engine::Mathf;

REFLECT(DamageNumber, Engine::Component, FIELD(_rectTransform), FIELD(_group), FIELD(_text), FIELD(_outline),
        FIELD(_offset), FIELD(_topMargin), FIELD(_lifeTime), FIELD(_fadeOutTime), FIELD(_lifeTimeOffset),
        FIELD(_lifeTimeOffsetCurve), FIELD(_lifeTimeOffsetDelay), FIELD(_minDamageValue), FIELD(_maxDamageValue),
        FIELD(_minTextSize), FIELD(_maxTextSize), FIELD(_colorGradient), FIELD(_colorGradientHeal), FIELD(_scaleCurve),
        FIELD(_damageColorOutline), FIELD(_healColorOutline))
REFLECT(DamageNumbersController, UI::GameScreenComponents::GameScreenComponent, FIELD(_damageNumberTemplate),
        FIELD(_root), FIELD(_mergeTime))

void DamageNumber::Init(Character& character, Engine::Transform& pivot, int value) {
    _character = &character;
    _pivot = &pivot;
    _damageValue = value;
    _timer = 0;
    SetObjectActive(true);
    _group->alpha = 1;
    const std::string text = Engine::Format("{0}", std::abs(value));
    const float share = Mathf::Clamp01(static_cast<float>(std::max(0, std::abs(value) - _minDamageValue)) /
                                       static_cast<float>(_maxDamageValue - _minDamageValue));
    const bool isHealing = value < 1;
    const int size = static_cast<int>(
        std::ceil(Mathf::Lerp(static_cast<float>(_minTextSize), static_cast<float>(_maxTextSize), share)));
    for (Engine::UIText* label : {_text, _outline})
        if (label) {
            label->SetText(text);
            label->SetFontSize(size);
        }
    _text->SetColor((isHealing ? _colorGradientHeal : _colorGradient).Evaluate(share));
    if (_outline)
        _outline->SetColor(isHealing ? _healColorOutline : _damageColorOutline);
}

void DamageNumber::UpdateLogic(const Engine::Camera& camera, const Engine::Rect& canvas,
                               const Engine::RectTransform& iconRoot) {
    _timer += Engine::Time::DeltaTime();
    if (_timer >= _lifeTime)
        _group->alpha = std::max(0.0f, 1 - (_timer - _lifeTime) / _fadeOutTime);
    if (_timer >= _lifeTime + _fadeOutTime || !_pivot) {
        SetObjectActive(false);
        return;
    }
    const float way = _lifeTimeOffsetCurve.Evaluate(Mathf::Clamp01((_timer - _lifeTimeOffsetDelay) / _lifeTime));
    const Engine::Vector2 offset = {_offset.x + _lifeTimeOffset.x * way, _offset.y + _lifeTimeOffset.y * way};
    const auto place = OnScreenIconsPositionHelper::GetOnScreenPositionInfo(
        _pivot->Position(), offset, OnScreenIconsPositionHelper::CameraData(camera), canvas, iconRoot);
    Engine::Vector2 position = OnScreenIconsPositionHelper::GetIconCanvasPosition(place, canvas);
    position.y = std::min(position.y, canvas.height / 2 - _topMargin);
    _rectTransform->SetAnchoredPosition(position);
    const float scale = _scaleCurve.Evaluate(_timer / _lifeTime);
    GetTransform().SetLocalScale({scale, scale, scale});
}

void DamageNumbersController::Init() {
    constexpr int count = 20;
    if (!_damageNumberTemplate)
        return;
    for (int i = 0; i < count; ++i)
        _damageNumbers.push_back(&Utils::SceneObjectUtils::Instantiate(*_damageNumberTemplate, &GetTransform(), false));
}

void DamageNumbersController::OnScreenEnable(Character* target) {
    OnScreenDisable();
    _target = target;
    for (Character* character : BattleManager::Instance()->Characters())
        Listen(*character->Health(), [receiver = Engine::Ref(character)] { return receiver.Get(); });
    // What hits a ball is told over whoever is in it.
    for (const auto& seat : *Vexnet::NetworkEnviroment::World().GetComponents<Controllable>())
        if (dynamic_cast<const RollingBallControllable*>(seat.Get()) && seat->Health())
            Listen(*seat->Health(), [seat] { return seat ? seat->Character() : nullptr; });
}

template <class Receiver>
void DamageNumbersController::Listen(Health& health, Receiver receiver) {
    Listener& listener = _listeners.emplace_back();
    listener.health = &health;
    listener.handler = [self = Engine::Ref(this), receiver](const Health::ChangeInfo& change) {
        if (self)
            self->OnHealthChanged(receiver(), change);
    };
    health.onChangeSeen.Add(listener.handler);
}

void DamageNumbersController::Clear() const {
    for (DamageNumber* number : _damageNumbers)
        number->SetObjectActive(false);
}

void DamageNumbersController::OnScreenDisable() {
    Clear();
    for (const Listener& listener : _listeners)
        if (listener.health)
            listener.health->onChangeSeen.Remove(listener.handler);
    _listeners.clear();
}

void DamageNumbersController::LateUpdateComponent(Character* target, bool) {
    if (_target.Get() != target && !CharacterRelationsTypeExtension::AreOnePlayer(target, _target.Get()))
        Clear(); // the one followed before did that
    _target = target;
    for (DamageNumber* number : _damageNumbers)
        if (number->IsActiveSelf())
            number->UpdateLogic(Camera(), CanvasRectTransform().GetRect(), *_root);
}

void DamageNumbersController::OnHealthChanged(Character* receiver, const Health::ChangeInfo& change) {
    if (_damageNumbers.empty() || !receiver ||
        !CharacterRelationsTypeExtension::AreOnePlayer(change.impactDealer.character.Get(), _target.Get()))
        return;
    if (change.increased && receiver->Team() != _target->Team())
        return; // an enemy whose field kit gives him more than a beam takes
    DamageNumber* chosen = nullptr;
    for (DamageNumber* number : _damageNumbers)
        if (number->IsActiveSelf() && number->ItsCharacter() == receiver &&
            number->Timer() < (chosen ? chosen->Timer() : _mergeTime))
            chosen = number;
    const int before = chosen ? chosen->DamageValue() : 0;
    if (!chosen) {
        chosen = _damageNumbers[_index];
        _index = (_index + 1) % _damageNumbers.size();
    }
    Engine::Transform* head = receiver->visual ? receiver->visual->CurrentHead() : nullptr;
    chosen->Init(*receiver, head ? *head : receiver->GetTransform(), change.delta + before);
}

} // namespace Game
