/*
 * Measures the connection: samples of timings, the traffic per second and a verdict on the
 * quality. Timings keeps its samples twice, by arrival to know the oldest and by size to read the
 * median directly, next to a running sum for the average. Each change has to update all three
 * alike. BadConnection combines the latency samples with the silence that TrafficInfo counts
 * between packets.
 */
#include "battle_net/NetworkInfo.h"

#include "battle_net/NetworkEnviroment.h"

#include <algorithm>
#include <cmath>

namespace Vexnet {

void NetworkInfo::Timings::Add(int timing) {
    // Drops the oldest at 29 samples, so the arrays of 30 always have room for the shift below.
    if (_count == Size - 1)
        RemoveFirst();
    int* const sortedEnd = _sortedTimings.data() + _count;
    // Keeps the order by insertion: with 10, 20, 40 and a new 30, the 40 moves up one place and 30
    // takes its slot.
    int* const place = std::lower_bound(_sortedTimings.data(), sortedEnd, timing);
    std::copy_backward(place, sortedEnd, sortedEnd + 1);
    *place = timing;
    _timings[_count++] = timing;
    _sum += static_cast<float>(timing);
}

void NetworkInfo::Timings::RemoveFirst() {
    if (_count == 0)
        return;
    const int first = _timings[0];
    std::copy(_timings.data() + 1, _timings.data() + _count, _timings.data());
    int* const sortedEnd = _sortedTimings.data() + _count;
    // Finds the first of equal values, and any of them will do. This relies on both arrays holding
    // the same values.
    int* const place = std::lower_bound(_sortedTimings.data(), sortedEnd, first);
    std::copy(place + 1, sortedEnd, place);
    _sum -= static_cast<float>(first);
    --_count;
}

// The same shift for all samples leaves the sorted order intact, so no new sorting is needed.
void NetworkInfo::Timings::Modify(int delta) {
    for (int i = 0; i < _count; ++i) {
        _timings[i] += delta;
        _sortedTimings[i] += delta;
    }
    _sum += static_cast<float>(delta) * static_cast<float>(_count);
}

void NetworkInfo::Timings::Clear() {
    _count = 0;
    _sum = 0;
}

int NetworkInfo::Timings::Average() const {
    return _count == 0 ? 0 : static_cast<int>(_sum / static_cast<float>(_count));
}

int NetworkInfo::Timings::Median() const {
    return _count == 0 ? 0 : _sortedTimings[_count / 2];
}

// The sample a fifth of the way up the sorted order: index 5 of 29 samples, and the smallest one
// with fewer than 5.
int NetworkInfo::Timings::First20() const {
    return _count == 0 ? 0 : _sortedTimings[_count * 2 / 10];
}

int NetworkInfo::Timings::Deviation() const {
    if (_count == 0)
        return 0;
    // The average is already cut to a whole number. For 10, 20, 30 it is 20, the squares add up to
    // 200, and the root of 66.7 gives 8. long long keeps the squares from overflowing.
    const long long average = Average();
    float sum = 0;
    for (int i = 0; i < _count; ++i) {
        const long long difference = average - _timings[i];
        sum += static_cast<float>(difference * difference);
    }
    return static_cast<int>(std::sqrt(sum / static_cast<float>(_count)));
}

void NetworkInfo::TrafficInfo::AddPacketInfo(int packetSize) {
    Silence = 0;
    TotalAmount += packetSize;
    _packetsSize += packetSize;
}

void NetworkInfo::TrafficInfo::Update(float deltaTime) {
    Silence += deltaTime;
    _deltaTime += deltaTime;
    // Waits until more than half a second has gathered, then divides by the time really passed:
    // 300 bytes in 0.6 seconds give 500.
    if (_deltaTime <= 1 / _updateRate)
        return;
    TrafficPerSecond = static_cast<float>(_packetsSize) / _deltaTime;
    _packetsSize = 0;
    _deltaTime -= 1 / _updateRate;
}

void NetworkInfo::Init() {
    _inTraffic.Clear();
    _outTraffic.Clear();
    _latency.Clear();
    _delay.Clear();
}

// One of the three signs is enough. Without latency samples the first two are 0, so only the
// silence, turned from seconds into ms, can speak.
bool NetworkInfo::BadConnection() const {
    const NetworkConfig& settings = NetworkEnviroment::Settings();
    return _latency.Deviation() > settings.maxComfortableLatencyDeviation ||
           _latency.Median() > settings.maxComfortableLatencyMedian ||
           _inTraffic.Silence * 1000 > static_cast<float>(settings.maxComfortableLatencyMedian); // nothing is measured
}

} // namespace Vexnet
