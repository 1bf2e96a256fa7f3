#pragma once

#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/math/Color.h"
#include "engine/routine/Routine.h"
#include "engine/scene/Component.h"
#include "meta/messages/Rewards.h"

namespace Engine {
class UIImage;
}

namespace Utils {
class AudioClipPlayer;
}

namespace Game::UI {

// A wheel with a sector as large as the chance. It comes to rest as the server decided: with the sector below the
// needle at its top, or not. Chances are shares of the whole wheel, angles are degrees from the middle of the sector.
class RouletteCircle : public Engine::Component {
    REFLECTED(RouletteCircle)

public:
    // At first the chance is shown at which the attempt was made.
    void Init(const Meta::RouletteResult& result, const Engine::Color& color, bool hasPremium);
    // Seconds from now. One that is ignored doesn't turn.
    void StartRotation(float delay);
    // What the attempt changed, where the wheel came to rest.
    void ShowChangeChance();
    // Of who has got the club pass since then.
    void AddPremiumChance();
    void Skip() { _skip = true; } // to the end of the turning
    void Reset();

    float Chance() const { return _chance; }
    float Angle() const { return _angle; }
    float DeltaChanceTime() const { return _deltaChanceTime; }

    Engine::Event<> onDone, onIgnoreDone; // it came to rest; it won't turn
    Engine::Event<> onBonusChance;        // of the club pass
    Engine::Event<float> onChanceChanged;

private:
    struct ChanceChange {
        float delta = 0;
        float angle = 0;
        Engine::Color color;
        float delay = 0;
        bool isIgnored = false;
        bool hasPremium = false;
    };

    void SetChance(float value);
    void UpdateAngle(float angle, float chance);
    void SetChanceDelta(float delta) const;
    float GetTargetAngle() const;
    Engine::Routine RouletteRoutine(float delay);
    Engine::Routine RouletteChangeChanceRoutine(ChanceChange change);

    Engine::UIImage* _image = nullptr; // the sector
    // At its edges: what the chance gains.
    Engine::UIImage* _leftDeltaChanceCircle = nullptr;
    Engine::UIImage* _rightDeltaChanceCircle = nullptr;
    Utils::AudioClipPlayer* _rouletteRollPlayer = nullptr;
    Utils::AudioClipPlayer* _rouletteIgnorePlayer = nullptr;
    bool _clockwise = false;
    int _loops = 3;              // before it stops
    float _safeBorders = 4;      // degrees that a success keeps from the sector's edges
    float _accelerationTime = 1; // these are seconds
    float _breakingTime = 2;
    float _deltaChanceTime = 1;
    float _deltaChanceDisappearingTime = 0.5f;
    float _deltaChanceDelay = 0;
    Engine::Color _chanceDeltaColor = Engine::Color::White();
    Engine::Color _premiumChanceDeltaColor = Engine::Color::White();
    Engine::AnimationCurve _deltaChanceCurve;
    Engine::AnimationCurve _deltaDisappearingCurve;

    float _chance = 0;
    float _chanceDelta = 0;
    float _premiumChanceDelta = 0;
    Meta::RouletteResult::State _state{};
    bool _hasPremium = false;
    float _angle = 0; // where it came to rest
    bool _skip = false;
};

} // namespace Game::UI
