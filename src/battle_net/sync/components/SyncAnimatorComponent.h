/*
 * Describes which animator parameters are replicated, in what ranges, and the fixed-size state
 * that holds their values. The order within the lists sets both a parameter's slot in the state
 * and its part number, so both ends of the wire need the same lists.
 */
#pragma once

#include "battle_net/sync/SyncComponent.h"
#include "core/util/AnimatorUtils.h"

#include <array>

namespace Engine {
class Animator;
}

namespace Vexnet {

// A component that knows which animator stands for its object.
class ISyncAnimatorOwner {
public:
    virtual ~ISyncAnimatorOwner() = default;
    virtual Engine::Animator* GetAnimator() = 0;
};

struct AnimatorSyncState {
    static constexpr std::size_t MAX_PARAMS_COUNT = 15;

    std::array<float, MAX_PARAMS_COUNT> floatParameters{};
    std::array<int, MAX_PARAMS_COUNT> intParameters{};
    std::array<bool, MAX_PARAMS_COUNT> boolParameters{};
};

// The parameters of an animator. Each number is a part of its own, all flags are one.
class SyncAnimatorComponent : public SyncComponent<SyncAnimatorComponent, AnimatorSyncState> {
    REFLECTED(SyncAnimatorComponent)

public:
    static int Number() { return static_cast<int>(MessageType::SyncAnimator); }
    struct FloatParameter {
        REFLECTED_RECORD(FloatParameter)
        Utils::AnimatorParameter param;
        int minValue = 0;
        int maxValue = 1;
        // 6 bits split a unit into 64 steps of about 0.016.
        int fracBits = 6;
        float diffPrecision = 0.01f;
    };
    struct IntParameter {
        REFLECTED_RECORD(IntParameter)
        Utils::AnimatorParameter param;
        int minValue = 0;
        int maxValue = 10;
    };
    struct BoolParameter {
        REFLECTED_RECORD(BoolParameter)
        Utils::AnimatorParameter param;
    };

    // The 1 is for the flags and counts even when there are none, as Fields asks for that part
    // anyway: three floats and two ints make 6.
    int GetSyncPartsCount() const override {
        return static_cast<int>(_floatParameters.size() + _intParameters.size()) + 1;
    }
    Engine::Animator* Animator();

    void Capture(AnimatorSyncState& state, SyncChanges& changes);
    void Fields(SyncWire& wire, AnimatorSyncState& state);
    void Apply(AnimatorSyncState& from, AnimatorSyncState& to, float t);

    std::vector<FloatParameter> _floatParameters;
    std::vector<IntParameter> _intParameters;
    std::vector<BoolParameter> _boolParameters;

protected:
    void Prepare() override;

private:
    ISyncAnimatorOwner* _owner = nullptr;
    // Not owned. Kept from the first lookup that finds one.
    Engine::Animator* _animator = nullptr;
};

} // namespace Vexnet
