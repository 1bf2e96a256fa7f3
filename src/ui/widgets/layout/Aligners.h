#pragma once

#include "engine/animation/Animator.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/base/Event.h"
#include "engine/math/AnimationCurve.h"
#include "engine/object/Ref.h"
#include "engine/ui/RectTransform.h"

#include <vector>

namespace Game::UI {

// A member of an aligned row.
class RectTransformAlignerElement : public Engine::Component {
    REFLECTED(RectTransformAlignerElement)

public:
    bool Ignore() const { return _ignore; }
    void SetIgnore(bool value);
    Engine::RectTransform& RectTransform() const;

    Engine::Event<RectTransformAlignerElement&> onChange;

private:
    bool _ignore = false;
    mutable Engine::RectTransform* _rectTransform = nullptr;
};

// Lines up those of its children that are members and switched on.
class RectTransformAligner : public Engine::Component {
    REFLECTED(RectTransformAligner)

public:
    // A column from the top, or a row from the left.
    enum class AlignType : std::uint8_t { Vertical = 0, Horizontal = 1 };

    void Init();
    // After members were added, removed or switched.
    void Align();
    void UpdateAlignment();
    Engine::RectTransform* RectTransform() const { return _rectTrasnform; }

    void Awake() override;
    void Start() override { UpdateAlignment(); }

private:
    void OnCanvasMatchChanged(bool) { UpdateAlignment(); }
    void OnElementChange(RectTransformAlignerElement&) { UpdateAlignment(); }

    bool _fromStart = false; // otherwise in the middle
    AlignType _type = AlignType::Vertical;
    float _padding = 0; // between two members

    Engine::RectTransform* _rectTrasnform = nullptr;
    std::vector<Engine::Ref<RectTransformAlignerElement>> _elements;
};

// Keeps an element in its place until that moves past a pin, and there as long as it is beyond it.
class PinToRectTransformElement : public Engine::Component {
    REFLECTED(PinToRectTransformElement)

public:
    // Flags: on which side of the pin it holds.
    enum class PinType : std::uint8_t { Left = 1, Right = 2, Top = 4, Bottom = 8 };

    void Awake() override;
    void LateUpdate() override;

private:
    Engine::RectTransform* _defaultPositionRect = nullptr;
    Engine::RectTransform* _rectToPin = nullptr;
    PinType _pinType{};

    Engine::RectTransform* _root = nullptr;
};

// Lets an animator shift a panel, by the triggers "shift_left", "shift_right" and "idle", and tells when the clip's
// event "OnFinish" came.
class ContentShifter : public Engine::Component, public Engine::IAnimationEventReceiver {
    REFLECTED(ContentShifter)

public:
    void Init(Engine::Action<> callback);
    void Shift(bool right);
    void ResetState();
    void OnFinish();
    void Enable();
    void Disable();

    void OnAnimationEvent(const Engine::AnimationEvent& event) override;

private:
    Engine::Action<> _onFinishCallback;
    Engine::Animator* _animator = nullptr;
};

// How a panel slides in and out.
class ShowAndHideRectSettings : public Engine::ConfigAsset {
    REFLECTED(ShowAndHideRectSettings)

public:
    // Also scales the view as the safe area is scaled.
    void CalculatePositions(const Engine::RectTransform& screenRoot, Engine::RectTransform& viewRoot,
                            const Engine::RectTransform& safeAreaRoot, Engine::Vector2& start,
                            Engine::Vector2& end) const;

    const Engine::AnimationCurve& CurveIn() const { return _curveIn; }
    float TimeIn() const { return _timeIn; }
    const Engine::AnimationCurve& CurveOut() const { return _curveOut; }
    float TimeOut() const { return _timeOut; }

private:
    Engine::Vector2 _offset; // from where it starts to where it stays
    Engine::AnimationCurve _curveIn;
    float _timeIn = 0; // seconds
    Engine::AnimationCurve _curveOut;
    float _timeOut = 0;
};

} // namespace Game::UI
