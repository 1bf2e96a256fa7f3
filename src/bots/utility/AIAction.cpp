/*
 * Turns property values into one usefulness score for an action. Each consideration maps its
 * property's value to a score, and GetEvaluationData combines the weighted scores by the chosen
 * method while recording them for inspection. The result is kept in the action itself, so the next
 * evaluation, even for another bot sharing the asset, overwrites it.
 */
#include "bots/utility/AIAction.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace Game::AI {

REFLECT(AIConsideration, Engine::NoBase, FIELD(_enabled), FIELD(_propertyType), FIELD(_weight), FIELD(_type),
        FIELD(_utilityCurve), FIELD(_canVeto), FIELD(_true))
REFLECT(AIAction, Engine::ConfigAsset, FIELD(_enable), FIELD(_actionInertia), FIELD(_type), FIELD(_calculationMethod),
        FIELD(_considerations))

float AIConsideration::EvaluateScore(const AIPropertiesContainer& container) const {
    const AIProperty* property = container.GetAIProperty(_propertyType);
    // A property that the container doesn't hold counts as 0, which also satisfies a boolean
    // consideration whose expected value is 0.
    const float value = property ? property->NormalizedValue : 0;
    if (_type == Type::Boolean)
        return value == _true ? 1 : 0;
    return _enabled ? _utilityCurve.Evaluate(std::isnan(value) ? 0 : value) : 0;
}

const AIAction::EvaluationData& AIAction::GetEvaluationData(const AIPropertiesContainer& container) {
    _evaluationData.considerations.resize(_considerations.size());
    auto record = _evaluationData.considerations.begin();
    float sum = 0, greatest = 0, least = std::numeric_limits<float>::max();
    int count = 0;
    bool isRuledOut = false;
    for (const AIConsideration& consideration : _considerations) {
        const bool isBoolean = consideration._type == AIConsideration::Type::Boolean;
        const float score = consideration._enabled ? consideration.EvaluateScore(container) : 0;
        const float weighted = score * consideration._weight;
        if (consideration._enabled) {
            isRuledOut |= score == 0 && (consideration._canVeto || isBoolean);
            // Booleans act as gates and stay out of the average, though their weighted score still
            // enters the maximum and the minimum.
            if (!isBoolean) {
                sum += weighted;
                ++count;
            }
        }
        *record++ = {.propertyType = consideration._propertyType,
                     .considerationType = consideration._type,
                     .score = score,
                     .weight = consideration._weight,
                     .enabled = consideration._enabled,
                     .veto = isRuledOut};
        greatest = std::max(greatest, weighted);
        least = std::min(least, weighted);
    }
    float& result = _evaluationData.actionScore;
    // Weighted scores of 0.5 and 1 average to 0.75, but one failed boolean beside them makes the
    // whole action 0.
    if (isRuledOut)
        result = 0;
    else if (_calculationMethod == CalculationMethod::Average)
        result = sum / static_cast<float>(count); // not a number, and never the best, without anything to weigh
    else
        result = _calculationMethod == CalculationMethod::Maximum ? greatest : least;
    return _evaluationData;
}

} // namespace Game::AI
