/*
 * Shows the damage and healing dealt by the followed character as numbers beside whoever received
 * it. While the screen is enabled the controller listens to the characters' health and to that of
 * rolling balls, drops what its target didn't cause, and gives the rest to a fixed set of numbers:
 * a fresh one for the same receiver is added to, otherwise the next in rotation is used.
 * LateUpdateComponent then ages the active ones, which ask the shared SignRoom for a place and
 * switch themselves off at the end. Being active is what marks a number as in use.
 */
#include "ui/battle/DamageNumbers.h"

#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/WorldState.h"
#include "characters/Character.h"
#include "characters/HealthLogic.h"
#include "characters/vehicles/RollingBall.h"
#include "core/util/SceneObjectUtils.h"
#include "engine/base/Format.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "ui/battle/GameScreen.h"

#include <algorithm>
#include <cmath>

namespace Game {

using UI::GameScreenComponents::SignRoom;
namespace Mathf = Engine::Mathf;

REFLECT(DamageNumber, Engine::Component, FIELD(_rectTransform), FIELD(_group), FIELD(_text), FIELD(_outline),
        FIELD(_offset), FIELD(_lifeTime), FIELD(_fadeOutTime), FIELD(_lifeTimeOffset), FIELD(_lifeTimeOffsetCurve),
        FIELD(_lifeTimeOffsetDelay), FIELD(_minDamageValue), FIELD(_maxDamageValue), FIELD(_minTextSize),
        FIELD(_maxTextSize), FIELD(_colorGradient), FIELD(_colorGradientHeal), FIELD(_scaleCurve),
        FIELD(_damageColorOutline), FIELD(_healColorOutline))
REFLECT(DamageNumbersController, UI::GameScreenComponents::GameScreenComponent, FIELD(_damageNumberTemplate),
        FIELD(_mergeTime))

void DamageNumber::Init(Character& character, int value) {
    _character = &character;
    _damageValue = value;
    _timer = 0;
    SetObjectActive(true);
    const int sum = std::abs(_damageValue);
    const std::string text = std::to_string(sum);
    // With the defaults, 1500 gives (1500 - 500) / 2000 = 0.5 and a font size of 27.5, rounded up
    // to 28. Anything up to 500 stays at size 20, anything from 2500 on at 35. The share also
    // picks the colour.
    const float share = Mathf::Clamp01(static_cast<float>(std::max(0, sum - _minDamageValue)) /
                                       static_cast<float>(_maxDamageValue - _minDamageValue));
    // A value of zero counts as healing.
    const bool isHealing = _damageValue < 1;
    const int size = static_cast<int>(
        std::ceil(Mathf::Lerp(static_cast<float>(_minTextSize), static_cast<float>(_maxTextSize), share)));
    for (Engine::UIText* label : {_text, _outline})
        if (label) {
            label->SetText(text);
            label->SetFontSize(size);
        }
    // Measured after text and font size are set, or the width would be that of the number shown
    // before.
    _size = {Engine::LayoutUtility::GetPreferredSize(_text->GetRectTransform(), Engine::Axis::Horizontal),
             static_cast<float>(size)};
    _text->SetColor((isHealing ? _colorGradientHeal : _colorGradient).Evaluate(share));
    if (_outline)
        _outline->SetColor(isHealing ? _healColorOutline : _damageColorOutline);
}

Engine::Vector2 DamageNumber::Way(float share) const {
    // Both offsets are shares of the parent's size, so the rise looks alike at different
    // resolutions: 0.1 of a width of 1920 is 192.
    const Engine::Vector3 way = _offset + _lifeTimeOffset * share;
    const Engine::Vector2 picture = _rectTransform->Parent()->GetRect().Size();
    return {way.x * picture.x, way.y * picture.y};
}

void DamageNumber::UpdateLogic(SignRoom& room) {
    using enum SignRoom::Side;
    static constexpr SignRoom::Spot others[] = {{Right, {0, -24}}, {Left, {0, -24}}, {Above, {0, 24}}},
                                    opponents[] = {{BelowName}, {Right, {0, -24}}, {Left, {0, -24}}, {Above, {0, 76}}};
    _timer += Engine::Time::DeltaTime();
    if (_timer >= _lifeTime + _fadeOutTime || !ItsCharacter())
        return SetObjectActive(false);
    // The dead have no name, and what stands there for long would seem to be somebody else's.
    const bool isDead = ItsCharacter()->Health()->IsDead;
    // This skips the rest of the life and starts the fade at once, but never turns back a fade
    // that has already begun.
    if (isDead)
        _timer = std::max(_timer, _lifeTime);
    const float scale = _scaleCurve.Evaluate(_timer / _lifeTime);
    for (const Engine::UIText* label : {_text, _outline})
        if (label)
            label->GetTransform().SetLocalScale({scale, scale, scale});
    // During the life the expression is above 1, hence the minimum. With the defaults it is 0.5 at
    // 1.1 seconds and 0 at 1.2, when the number is switched off.
    _group->alpha = std::min(1.0f, 1 - (_timer - _lifeTime) / _fadeOutTime);
    constexpr float aside = 4, below = 18; // the marks of the hit stand at the head
    const Engine::Rect body = room.Outline(*ItsCharacter());
    const bool isTold = body.width > 0 && !room.IsMistakable(*ItsCharacter());
    // The number stands still for the delay and then drifts: with the defaults, at 0.8 seconds the
    // curve is read at 0.5.
    const float share = _lifeTimeOffsetCurve.Evaluate(Mathf::Clamp01((_timer - _lifeTimeOffsetDelay) / _lifeTime));
    const Engine::Vector2 way = Way(share); // too short to need room of its own
    const Engine::Rect reach{-way.x, -_size.y / 2 - way.y, _size.x, _size.y};
    // The living opponent gets a list of spots that starts below his name. The subject is the
    // outline widened by 4 on both sides, so a width of 40 becomes 48, and shortened by 18.
    room.Ask(_sign, *_rectTransform,
             {.worth = SignRoom::Worth::Damage,
              .reach = isTold ? reach : Engine::Rect(),
              .spots = ItsCharacter() == room.Opponent() && !isDead ? SignRoom::Spots(opponents) : others,
              .subject = {body.x - aside, body.y, body.width + 2 * aside, body.height - below},
              .owner = ItsCharacter()});
}

void DamageNumbersController::Init() {
    constexpr int count = 20;
    // Without a template the list stays empty, and OnHealthChanged returns before it takes the
    // index modulo its size.
    if (!_damageNumberTemplate)
        return;
    for (int i = 0; i < count; ++i)
        _damageNumbers.push_back(&Utils::SceneObjectUtils::Instantiate(*_damageNumberTemplate, &GetTransform(), false));
}

void DamageNumbersController::OnScreenEnable(Character* target) {
    // Drops earlier subscriptions first, so that enabling twice doesn't count a hit twice.
    OnScreenDisable();
    _target = target;
    // The characters are gathered here once; the weak reference gives null for one who is gone by
    // the time of a hit.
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
    // The handler is kept in the listener because OnScreenDisable needs the same one to remove it.
    // It holds this controller weakly and does nothing once that is gone.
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
    if (_target.Get() != target)
        Clear(); // the one followed before did that
    _target = target;
    for (DamageNumber* number : _damageNumbers)
        if (number->IsActiveSelf())
            number->UpdateLogic(*Screen().Signs());
}

void DamageNumbersController::OnHealthChanged(Character* receiver, const Health::ChangeInfo& change) {
    if (_damageNumbers.empty() || !receiver || !_target || change.impactDealer.character != _target)
        return;
    if (change.increased && receiver->Team() != _target->Team())
        return; // an enemy whose field kit gives him more than a beam takes
    if (!change.increased)
        Screen().Signs()->TellHit(*receiver);
    DamageNumber* latest = nullptr;
    // Looks for the youngest number of this receiver that is still within the merge time.
    for (DamageNumber* number : _damageNumbers)
        if (number->IsActiveSelf() && number->ItsCharacter() == receiver && number->Timer() < _mergeTime &&
            (!latest || number->Timer() < latest->Timer()))
            latest = number;
    // Init sets the timer back, so each hit opens the merge time again: three hits of 300 in quick
    // succession show 300, 600, 900. Healing is negative and lowers a sum it is merged into.
    if (latest)
        return latest->Init(*receiver, latest->DamageValue() + change.delta);
    _damageNumbers[_index]->Init(*receiver, change.delta);
    // After the last number comes the first again, even if it is still showing, so a burst
    // replaces the oldest entries instead of being lost.
    _index = (_index + 1) % _damageNumbers.size();
}

} // namespace Game
