#pragma once

#include "engine/math/AnimationCurve.h"
#include "engine/math/Mathf.h"

#include <algorithm>
#include <vector>

namespace Game::UI {

// The way from 0 to 1 along a curve; straight when the curve has no points.
inline float AlongCurve(const Engine::AnimationCurve& curve, float share) {
    return curve.keys.empty() ? share : curve.Evaluate(share);
}

// A value that blends towards another one.
template <class T>
class DataProperty {
public:
    using Lerp = T (*)(T from, T to, float share);

    void Init(T newValue, float time, const Engine::AnimationCurve& curve, Lerp function) {
        startValue = value;
        targetValue = newValue;
        timer = 0;
        blendTime = time;
        blendCurve = curve;
        lerp = function;
        if (blendTime == 0) {
            value = targetValue;
            changed = true;
        }
    }
    void Update(float deltaTime) {
        changed = _firstUpdate;
        _firstUpdate = false;
        if (timer >= blendTime)
            return;
        changed = true;
        timer = std::min(timer + deltaTime, blendTime);
        value = lerp(startValue, targetValue, AlongCurve(blendCurve, timer / blendTime));
    }
    bool IsBlending() const { return timer < blendTime; }

    T value{}, startValue{}, targetValue{};
    float timer = 0, blendTime = 0; // seconds
    Engine::AnimationCurve blendCurve;
    bool changed = true; // by the last update, or before any
    Lerp lerp = nullptr;

private:
    bool _firstUpdate = true;
};

// One such number for each record of a list. Only those take room that differ from the usual one, or do so soon.
class RecordValues {
public:
    explicit RecordValues(float usual) : _usual(usual) {}

    void Clear() { _entries.clear(); }
    void Blend(int record, float value, float time, const Engine::AnimationCurve& curve);
    void Update(float deltaTime);
    float Value(int record) const;

    // Takes the sums of the values up to each record, which count until they are taken again.
    void CacheSums();
    float SumUpTo(int record) const;
    // The next record whose sum may be another one than this record's.
    int NextStep(int record, int recordCount) const;

private:
    struct Entry {
        int record;
        DataProperty<float> property;
        float sum = 0;
    };
    std::vector<Entry>::const_iterator After(int record) const {
        return std::ranges::upper_bound(_entries, record, {}, &Entry::record);
    }

    float _usual;
    std::vector<Entry> _entries; // by their records
};

} // namespace Game::UI
