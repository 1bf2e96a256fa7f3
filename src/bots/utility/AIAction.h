#pragma once

#include "bots/utility/AIProperty.h"
#include "engine/assets/ConfigAsset.h"
#include "engine/math/AnimationCurve.h"

namespace Game::AI {

// One reason for or against an action: what a property's value is worth.
class AIConsideration {
public:
    REFLECTED_RECORD(AIConsideration)

    // A boolean one rules the action out unless the property has the given value.
    enum class Type : std::int32_t { Weighted = 0, Boolean = 1 };

    float EvaluateScore(const AIPropertiesContainer& container) const;

    bool _enabled = true;
    AIPropertyType _propertyType{};
    float _weight = 1;
    Type _type = Type::Weighted;
    Engine::AnimationCurve _utilityCurve = Engine::AnimationCurve::Linear(0, 0, 1, 1);
    bool _canVeto = false; // a score of 0 rules the action out
    float _true = 1;
};

// Something that a bot may do, with the reasons that tell how useful it is now. Bots share the asset.
class AIAction : public Engine::ConfigAsset {
    REFLECTED(AIAction)

public:
    // The round numbers are headings.
    enum class Type : std::int32_t {
        AimActions = 0,
        AimAtPath = 1,
        AimAtEnemy = 2,
        ChangeEnemy = 3,
        Reload = 4,
        MoveActions = 100,
        MoveAwayFromEnemy = 101,
        Dash = 102,
        StandIdleOnBase = 103,
        MoveToObjectivePosition = 104,
        MoveToBase = 105,
        MoveToSelectedEnemy = 106,
        MoveToSelectedPosition = 107,
        StandAttacking = 108,
        StandIdleOnPoint = 109,
        MoveToSecondaryObjectivePosition = 110,
        Targeting = 200,
        SelectedEnemyBetter = 201,
        PotentialEnemyBetter = 202
    };
    enum class CalculationMethod : std::int32_t { Average = 0, Maximum = 1, Minimum = 2 };

    // What the last evaluation found, for who wants to know why.
    struct ConsiderationData {
        float WeightedScore() const { return score * weight; }

        AIPropertyType propertyType{};
        AIConsideration::Type considerationType{};
        float score = 0;
        float weight = 0;
        bool enabled = false;
        bool veto = false; // of this one or one before it
    };
    struct EvaluationData {
        float actionScore = 0;
        std::vector<ConsiderationData> considerations; // in their order
    };

    bool Enable() const { return _enable; }
    float Score() const { return _evaluationData.actionScore; } // of the last evaluation
    float ActionInertia() const { return _actionInertia; }
    Type ActionType() const { return _type; }
    float Evaluate(const AIPropertiesContainer& container) {
        return _enable ? GetEvaluationData(container).actionScore : 0;
    }
    const EvaluationData& GetEvaluationData(const AIPropertiesContainer& container);
    const std::vector<AIConsideration>& Considerations() const { return _considerations; }

private:
    bool _enable = true;
    float _actionInertia = 0; // what it gains while it is being done
    Type _type{};
    CalculationMethod _calculationMethod = CalculationMethod::Average;
    std::vector<AIConsideration> _considerations;
    EvaluationData _evaluationData;
};

} // namespace Game::AI

template <>
inline constexpr int Engine::EnumReach<Game::AI::AIAction::Type> = 204;
