/*
 * Turns seconds into label text, either on request or as a countdown that renews itself.
 * FormattedTimer only formats what it is given. The screen view runs a routine that reads the time
 * left, puts it into a text and lays out the label's surroundings. That routine starts once both
 * the component and its parent are enabled, and stops when either is disabled.
 */
#include "ui/widgets/text/FormattedTimer.h"

#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/base/Log.h"
#include "engine/reflect/Reflect.h"
#include "engine/scene/MayBeMissing.h"
#include "engine/scene/SceneObject.h"
#include "meta/ServerTime.h"
#include "progression/schedule/AbstractTimer.h"
#include "ui/widgets/text/CustomText.h"

namespace Game::UI {

using Utils::TimeFormatter;

REFLECT(FormattedTimer, Engine::Component, FIELD(_label), FIELD(_defaultFormat))
REFLECT(FormattedTimerScreenView, AbstractScreenView, FIELD(_timeLabel),
        FIELD(_timerLabelContentSizeFitter, Engine::MayBeMissing), FIELD(_timerLayoutGroup, Engine::MayBeMissing),
        FIELD(_checkPeriod), FIELD(_formattingString), FIELD(_visualizeAbstractTimer),
        FIELD(_timerToShow, Engine::MayBeMissing))

void FormattedTimer::SetData(std::int64_t seconds, FormatType format) {
    switch (format) {
    case FormatType::Standart:
        return _label->SetText(TimeFormatter::Format(seconds));
    case FormatType::Duration:
        return _label->SetText(TimeFormatter::FormatDuration(seconds));
    case FormatType::MinutesAndSeconds:
        return _label->SetText(TimeFormatter::FormatMinutesAndSeconds(seconds));
    }
}

void FormattedTimer::SetData(std::chrono::duration<double> span, FormatType format) {
    // Fractions are cut off, not rounded: 59.9 seconds are written as 59.
    SetData(static_cast<std::int64_t>(span.count()), format);
}

void FormattedTimerScreenView::SetEndTimestamp(std::int32_t timestamp) {
    // The time then comes from _timerToShow, so a timestamp would have no effect and is refused
    // with a log entry.
    if (_visualizeAbstractTimer) {
        Engine::Log::Error("Can't set timer. {0} is {1}", "_visualizeAbstractTimer", _visualizeAbstractTimer);
        return;
    }
    _endTimestamp = timestamp;
    // While disabled, the timestamp is only stored; the routine shows it once it starts.
    if (IsEnabled())
        UpdateTimer(GetTimeLeft());
}

std::int32_t FormattedTimerScreenView::GetTimeLeft() const {
    if (!_visualizeAbstractTimer)
        return Meta::ServerTime::GetRemainingSeconds(_endTimestamp);
    // A missing timer and one that has run below zero both count as 0.
    return _timerToShow ? std::max(_timerToShow->TimeLeft, 0) : 0;
}

void FormattedTimerScreenView::UpdateTimer(std::int32_t secondsLeft) {
    // A key that is empty once prepared gives way to the default string, which has a place for the
    // time alone.
    const bool hasFormat = !TextsManager::PrepareKey(_formattingString).empty();
    SetSaleTimeLabelText(TextsManager::GetTextFormat(hasFormat ? _formattingString : DEFAULT_FORMATTING_STRING,
                                                     TimeFormatter::Format(secondsLeft)));
}

void FormattedTimerScreenView::SetSaleTimeLabelText(std::string text) {
    _timeLabel->SetText(std::move(text));
    // The fitter goes before the group, so that the group arranges the neighbours by the label's
    // new width.
    if (_timerLabelContentSizeFitter)
        _timerLabelContentSizeFitter->SetLayout(Engine::Axis::Horizontal);
    if (auto* group = dynamic_cast<Engine::ILayoutController*>(_timerLayoutGroup))
        group->SetLayout(Engine::Axis::Horizontal);
}

void FormattedTimerScreenView::OnParentEnable(const EnableSate&) {
    // Parent and component may be enabled in either order. Each handler checks the other side, so
    // the later of the two starts the routine.
    if (IsActiveAndEnabled())
        Restart();
}

void FormattedTimerScreenView::OnEnable() {
    if (ParentIsEnabled())
        Restart();
}

void FormattedTimerScreenView::Restart() {
    // Stops a routine that still runs, since a second one would write the label twice in each
    // period.
    StopAllRoutines();
    StartRoutine(Refresh());
}

Engine::Routine FormattedTimerScreenView::Refresh() {
    // The wait stands in the loop's last part, so the first text appears at once and not after a
    // whole period.
    for (;; co_await Engine::Seconds(_checkPeriod))
        UpdateTimer(GetTimeLeft());
}

} // namespace Game::UI
