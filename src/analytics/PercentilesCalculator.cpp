#include "analytics/PercentilesCalculator.h"

#include "engine/base/Format.h"
#include "engine/json/Json.h"

#include <algorithm>

namespace Utils {

PercentilesCalculator::PercentilesCalculator(std::string name, int worst, int best, int step, std::vector<float> ranks)
    : _name(std::move(name)), _worst(worst), _best(best), _min(std::min(worst, best)), _max(std::max(worst, best)),
      _step(step), _ranks(std::move(ranks)), _valuesCount(static_cast<std::size_t>((_max - _min) / step) + 1),
      _percentiles(_ranks.size()) {}

void PercentilesCalculator::AddMeasure(int value) {
    ++_valuesCount[static_cast<std::size_t>((std::clamp(value, _min, _max) - _min) / _step)];
    ++_totalCount;
    _dirty = true;
}

const std::vector<int>& PercentilesCalculator::Percentiles() {
    if (_dirty && _totalCount > 0)
        UpdatePercentiles();
    _dirty = false;
    return _percentiles;
}

// From the best step on, until each rank's share is reached.
void PercentilesCalculator::UpdatePercentiles() {
    const int last = static_cast<int>(_valuesCount.size()) - 1;
    const bool isHigherBetter = _worst < _best;
    std::size_t rank = 0;
    int sum = 0;
    for (int i = 0; i <= last && rank < _ranks.size(); ++i) {
        const int bucket = isHigherBetter ? last - i : i;
        sum += _valuesCount[bucket];
        while (rank < _ranks.size() &&
               static_cast<float>(sum) / static_cast<float>(_totalCount) >= _ranks[rank] / 100.0f)
            _percentiles[rank++] = _min + bucket * _step;
    }
}

void PercentilesCalculator::FillParams(Engine::Json& parameters) {
    const std::vector<int>& percentiles = Percentiles();
    for (std::size_t i = 0; i < _ranks.size(); ++i) {
        std::string key = _name + Engine::Format("{0}", _ranks[i]);
        std::erase(key, '.');
        parameters.Set(key, percentiles[i]);
    }
}

} // namespace Utils
