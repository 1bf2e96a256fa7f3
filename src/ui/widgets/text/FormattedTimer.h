#pragma once

#include "ui/framework/ScreenView.h"

#include <chrono>
#include <string>
#include <string_view>

namespace Engine {
class ContentSizeFitter;
class LayoutGroup;
} // namespace Engine

namespace Game {
class AbstractTimer;
}

namespace Game::UI {

class CustomText;

// Writes a time that its owner counts.
class FormattedTimer : public Engine::Component {
    REFLECTED(FormattedTimer)

public:
    // The two largest units, the largest one alone, or "02:05".
    enum class FormatType : std::uint8_t { Standart = 0, Duration = 1, MinutesAndSeconds = 2 };

    // Another format leaves the label as it is.
    void SetData(std::int64_t seconds, FormatType format);
    void SetData(std::int64_t seconds) { SetData(seconds, _defaultFormat); }
    void SetData(std::chrono::duration<double> span, FormatType format);
    void SetData(std::chrono::duration<double> span) { SetData(span, _defaultFormat); }

private:
    CustomText* _label = nullptr;
    FormatType _defaultFormat = FormatType::Standart;
};

// Counts down to a time of the server, or shows a timer, while its screen is shown.
class FormattedTimerScreenView : public AbstractScreenView {
    REFLECTED(FormattedTimerScreenView)

public:
    static constexpr std::string_view DEFAULT_FORMATTING_STRING = "{0}";

    void SetEndTimestamp(std::int32_t timestamp);
    // Seconds, never below 0.
    std::int32_t GetTimeLeft() const;
    void UpdateTimer(std::int32_t secondsLeft);
    // Neighbours of the label move in the same frame.
    void SetSaleTimeLabelText(std::string text);

    void OnEnable() override;
    void OnDisable() override { StopAllRoutines(); }

protected:
    void OnParentEnable(const EnableSate& state) override;
    void OnParentDisable() override { StopAllRoutines(); }

private:
    void Restart();
    Engine::Routine Refresh();

    CustomText* _timeLabel = nullptr;
    Engine::ContentSizeFitter* _timerLabelContentSizeFitter = nullptr;
    Engine::LayoutGroup* _timerLayoutGroup = nullptr;
    float _checkPeriod = 1;        // seconds
    std::string _formattingString; // key of a text around the time
    bool _visualizeAbstractTimer = false;
    AbstractTimer* _timerToShow = nullptr;

    std::int32_t _endTimestamp = 0; // Unix seconds of the server
};

} // namespace Game::UI
