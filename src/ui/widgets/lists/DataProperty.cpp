/*
 * Keeps a sorted entry for each record whose value is unusual or blending, and answers lookups by
 * binary search in between.
 */
#include "ui/widgets/lists/DataProperty.h"

namespace Game::UI {

void RecordValues::Blend(int record, float value, float time, const Engine::AnimationCurve& curve) {
    auto place = std::ranges::lower_bound(_entries, record, {}, &Entry::record);
    if (place == _entries.end() || place->record != record) {
        place = _entries.insert(place, {record, {}});
        place->property.value = _usual;
        // Until the sums are taken again, the new entry carries the sum of the one before it, so
        // SumUpTo() answers as it did before the insertion.
        place->sum = SumUpTo(record - 1);
    }
    place->property.Init(value, time, curve, &Engine::Mathf::Lerp);
    if (time == 0) // whoever asks for a place next finds it there
        CacheSums();
}

void RecordValues::Update(float deltaTime) {
    for (Entry& entry : _entries)
        entry.property.Update(deltaTime);
}

float RecordValues::Value(int record) const {
    const auto next = After(record);
    return next != _entries.begin() && (next - 1)->record == record ? (next - 1)->property.value : _usual;
}

void RecordValues::CacheSums() {
    std::erase_if(_entries, [this](const Entry& entry) {
        return !entry.property.IsBlending() && entry.property.value == _usual;
    });
    float sum = 0;
    // Records without an entry add nothing. Entries 3 and 7 with values 10 and 5 get the sums 10
    // and 15, so SumUpTo(5) is 10 and NextStep(3) is 7.
    for (Entry& entry : _entries)
        entry.sum = sum += entry.property.value;
}

float RecordValues::SumUpTo(int record) const {
    const auto next = After(record);
    return next == _entries.begin() ? 0 : (next - 1)->sum;
}

int RecordValues::NextStep(int record, int recordCount) const {
    const auto next = After(record);
    return next == _entries.end() ? recordCount : next->record;
}

} // namespace Game::UI
