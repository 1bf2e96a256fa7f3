#include "ui/battle/results/RouletteCircle.h"

#include "core/audio/AudioClipPlayer.h"
#include "core/util/AngleUtils.h"
#include "core/util/RandomUtils.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/Transform.h"
#include "engine/ui/UIImage.h"
#include "engine/world/Time.h"
#include "ui/widgets/Tween.h"

namespace Game::UI {

REFLECT(RouletteCircle, Engine::Component, FIELD(_image), FIELD(_leftDeltaChanceCircle), FIELD(_rightDeltaChanceCircle),
        FIELD(_rouletteRollPlayer), FIELD(_rouletteIgnorePlayer), FIELD(_clockwise), FIELD(_loops), FIELD(_safeBorders),
        FIELD(_accelerationTime), FIELD(_breakingTime), FIELD(_deltaChanceTime), FIELD(_deltaChanceDisappearingTime),
        FIELD(_deltaChanceDelay), FIELD(_chanceDeltaColor), FIELD(_premiumChanceDeltaColor), FIELD(_deltaChanceCurve),
        FIELD(_deltaDisappearingCurve))

using State = Meta::RouletteResult::State;
using Utils::AngleUtils;

namespace {

constexpr float startAngle = 180; // the sector lies opposite the needle

float ShareOf(std::int64_t millionths) {
    return static_cast<float>(millionths) / 10000 / 100;
}

void Turn(const Engine::Component& component, float degrees) {
    component.GetTransform().SetLocalRotation(Engine::Quaternion::Euler({0, 0, degrees}));
}

// Gains speed for a fifth of the way and brakes for the last half of it.
struct Spin {
    float way; // degrees, as all distances
    float accelerationTime;
    float breakingTime;

    float StartSpeed() const { return 0.4f * way / accelerationTime; }
    float EndSpeed() const { return way / breakingTime; }
    float CruiseTime() const { return 0.6f * way / (StartSpeed() + EndSpeed()); }
    float Duration() const { return accelerationTime + CruiseTime() + breakingTime; }
    float At(float time) const {
        if (time >= Duration())
            return way;
        if (time < accelerationTime)
            return StartSpeed() * time * time / (2 * accelerationTime);
        time -= accelerationTime;
        if (time < CruiseTime())
            return 0.2f * way + StartSpeed() * time + (EndSpeed() - StartSpeed()) / CruiseTime() * time * time / 2;
        time -= CruiseTime();
        return 0.5f * way + EndSpeed() * time - EndSpeed() / breakingTime * time * time / 2;
    }
};

} // namespace

void RouletteCircle::Init(const Meta::RouletteResult& result, const Engine::Color& color, bool hasPremium) {
    Reset();
    _state = result.state;
    _hasPremium = hasPremium;
    _chanceDelta = ShareOf(result.chanceDelta);
    _premiumChanceDelta = ShareOf(result.premiumChanceDelta);
    _angle = 0;
    _image->SetColor(color);
    SetChance(ShareOf(result.chance) - _chanceDelta -
              (_state != State::Success && hasPremium ? _premiumChanceDelta : 0));
    UpdateAngle(startAngle, _chance);
    SetChanceDelta(0);
}

void RouletteCircle::Reset() {
    StopAllRoutines();
    _rouletteRollPlayer->Stop();
    _skip = false;
}

void RouletteCircle::SetChance(float value) {
    _chance = value;
    onChanceChanged.Raise(value);
}

void RouletteCircle::UpdateAngle(float angle, float chance) {
    Turn(*_image, chance * 180 - AngleUtils::Normalize360(angle));
    _image->SetFillAmount(chance);
}

// The arcs turn with the sector.
void RouletteCircle::SetChanceDelta(float delta) const {
    const float part = std::max(delta, 0.0f) / 2;
    for (Engine::UIImage* arc : {_leftDeltaChanceCircle, _rightDeltaChanceCircle})
        arc->SetFillAmount(part);
    Turn(*_rightDeltaChanceCircle, (part - _chance) * 360);
}

float RouletteCircle::GetTargetAngle() const {
    Engine::Random& random = Engine::Random::Looks();
    const float half = _chance * 180;
    if (_state != State::Success) {
        // Nor does the needle lie above what the sector gains afterwards.
        const float grown = half + std::max(_chanceDelta + _premiumChanceDelta, 0.0f) * 180;
        return random.Range(grown, std::max(360 - grown, grown));
    }
    const float inside = std::max(half - _safeBorders, 0.0f);
    return AngleUtils::Normalize360(random.Range(-inside, inside));
}

void RouletteCircle::StartRotation(float delay) {
    StopAllRoutines();
    if (_state != State::Ignore)
        StartRoutine(RouletteRoutine(delay));
    else if (_chanceDelta != 0 || _premiumChanceDelta != 0)
        StartRoutine(
            RouletteChangeChanceRoutine({_chanceDelta, startAngle, _chanceDeltaColor, delay, true, _hasPremium}));
    else
        onIgnoreDone.Raise();
}

Engine::Routine RouletteCircle::RouletteRoutine(float delay) {
    co_await Engine::Seconds(delay);
    _angle = startAngle;
    if (_chance >= 1) {
        _rouletteRollPlayer->Play(0, _accelerationTime);
    } else {
        _rouletteRollPlayer->Play();
        const float target = GetTargetAngle();
        const Spin spin{target + 360.0f * static_cast<float>(_loops) - startAngle, _accelerationTime, _breakingTime};
        for (float time = 0; time < spin.Duration();) {
            co_await Engine::NextFrame();
            time = std::exchange(_skip, false) ? spin.Duration() : time + Engine::Time::DeltaTime();
            _angle = startAngle + (_clockwise ? -spin.At(time) : spin.At(time));
            UpdateAngle(_angle, _chance);
        }
        _rouletteRollPlayer->Stop();
    }
    onDone.Raise();
}

void RouletteCircle::ShowChangeChance() {
    StopAllRoutines();
    StartRoutine(RouletteChangeChanceRoutine({_chanceDelta, _angle, _chanceDeltaColor, 0, false, _hasPremium}));
}

void RouletteCircle::AddPremiumChance() {
    if (std::exchange(_hasPremium, true))
        return;
    SetChance(_chance + _premiumChanceDelta);
    UpdateAngle(_angle, _chance);
}

// After a success the sector turns back to where it began; else it grows where it is.
Engine::Routine RouletteCircle::RouletteChangeChanceRoutine(ChanceChange change) {
    co_await Engine::Seconds(change.delay + _deltaChanceDelay);
    if (change.isIgnored) {
        _rouletteIgnorePlayer->Play();
        onIgnoreDone.Raise();
    }
    const bool isWon = _state == State::Success;
    const float chance = _chance, from = AngleUtils::Normalize360(change.angle);
    const float to = !isWon ? from : from > 0 ? startAngle : startAngle - 360;
    Engine::Color clear;
    clear.a = 0;
    for (Engine::UIImage* arc : {_leftDeltaChanceCircle, _rightDeltaChanceCircle})
        arc->SetColor(change.color);
    co_await Tween(_deltaChanceTime, TweenClock::Scaled, [&](float share) {
        const float eased = share >= 1 ? 1 : _deltaChanceCurve.Evaluate(share), delta = change.delta * eased;
        UpdateAngle(from + (to - from) * eased, chance + delta);
        SetChance(chance + delta);
        if (!isWon)
            SetChanceDelta(delta);
    });
    co_await Tween(_deltaChanceDisappearingTime, TweenClock::Scaled, [&](float share) {
        const Engine::Color color =
            Engine::Color::Lerp(change.color, clear, share >= 1 ? 1 : _deltaDisappearingCurve.Evaluate(share));
        for (Engine::UIImage* arc : {_leftDeltaChanceCircle, _rightDeltaChanceCircle})
            arc->SetColor(color);
    });
    SetChanceDelta(0);
    if (isWon || !change.hasPremium || _premiumChanceDelta == 0)
        co_return;
    onBonusChance.Raise();
    co_await RouletteChangeChanceRoutine(
        {_premiumChanceDelta, change.angle, _premiumChanceDeltaColor, 0, false, false});
}

} // namespace Game::UI
