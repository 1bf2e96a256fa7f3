#pragma once

#include <string>
#include <vector>

namespace Engine {
class Json;
}

namespace Utils {

// Sums up a long row of measurements: which value so many percent of them reached or surpassed. It counts them in steps
// and keeps none.
class PercentilesCalculator {
public:
    // Lower values are better when the best is below the worst. The ranks, in percent, rise.
    PercentilesCalculator(std::string name, int worst, int best, int step, std::vector<float> ranks);

    void AddMeasure(int value);
    // One for each rank; 0 before the first measurement.
    const std::vector<int>& Percentiles();
    // By name and rank: "fps50", "fps9999".
    void FillParams(Engine::Json& parameters);

private:
    void UpdatePercentiles();

    std::string _name;
    int _worst;
    int _best;
    int _min;
    int _max;
    int _step;
    std::vector<float> _ranks;
    std::vector<int> _valuesCount; // of each step
    int _totalCount = 0;
    std::vector<int> _percentiles;
    bool _dirty = true;
};

} // namespace Utils
