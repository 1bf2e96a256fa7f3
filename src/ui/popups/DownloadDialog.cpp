/*
 * Fills a popup with the state of a download and passes presses of its button to whoever opened
 * it. Show stores the callback, sets the texts and puts the figures back to zero before the popup
 * appears; SetProgress then refreshes the bar and the labels as the download goes on.
 */
#include "ui/popups/DownloadDialog.h"

#include "core/text/Percent.h"
#include "core/text/TextsManager.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/controls/FillBars.h"

namespace Game::UI {

REFLECT(DownloadDialog, AbstractPopupMessage, FIELD(_button), FIELD(_buttonText), FIELD(_messageLabel),
        FIELD(_progressText), FIELD(_progressPercentsText), FIELD(_speedText), FIELD(_timeRemainingText),
        FIELD(_progressBar))

namespace {

std::string Mebibytes(std::int64_t bytes) {
    return TextsManager::Format("{0:0.0}", static_cast<double>(bytes) / (1 << 20));
}

// Hours are put in front only from 3600 seconds on: 125 gives 02:05, and 3725 gives 01:02:05.
std::string Clock(std::int64_t seconds) {
    const std::string minutes = Engine::Format("{0:00}:{1:00}", seconds / 60 % 60, seconds % 60);
    return seconds < 3600 ? minutes : Engine::Format("{0:00}:", seconds / 3600) + minutes;
}

} // namespace

void DownloadDialog::OnInit() {
    // Added once and looks up _buttonCallback at each press, so a later Show only has to replace
    // that field.
    _button->onClick.Add(this, [this] { _buttonCallback(); });
}

void DownloadDialog::Show(const std::string& message, Engine::Action<> buttonCallback, const std::string& buttonLabel,
                          bool showImmediately) {
    _buttonCallback = std::move(buttonCallback);
    SetMessage(message, buttonLabel);
    SetProgress(0, 0, 0, 0);
    Show(showImmediately);
}

void DownloadDialog::SetMessage(const std::string& message, const std::string& buttonLabel) {
    _messageLabel->SetText(message);
    _buttonText->SetText(buttonLabel);
}

void DownloadDialog::SetProgress(std::int64_t downloadedBytes, std::int64_t totalBytes, float speed,
                                 std::int64_t timeRemaining) {
    // A total of 0, as Show passes it, gives an empty bar instead of a division by zero.
    const float share = totalBytes < 1 ? 0 : static_cast<float>(downloadedBytes) / static_cast<float>(totalBytes);
    _progressBar->SetValue(share, 1);
    // The cast cuts off the fraction, so a share of 0.756 reads as 75.
    _progressPercentsText->SetText(Percent(std::to_string(static_cast<int>(share * 100))));
    _progressText->SetText(
        TextsManager::GetTextFormat("download_progress", Mebibytes(downloadedBytes), Mebibytes(totalBytes)));
    _speedText->SetText(TextsManager::GetTextFormat("download_speed", static_cast<int>(speed)));
    _timeRemainingText->SetText(TextsManager::GetTextFormat("download_time_remaining", Clock(timeRemaining)));
}

} // namespace Game::UI
