/*
 * Fills a dialog about an operation and keeps its countdown running. Open gets the dialog through
 * GetPopup and hands the data to ShowOperationInfo, which sets the widgets and then shows the
 * dialog. Later calls of UpdatePopup rewrite the countdown alone, so the other widgets keep what
 * they got at opening.
 */
#include "ui/progress/OperationInfoDialog.h"

#include "config/ids/IdExtensions.h"
#include "content/battle/LevelData.h"
#include "content/battle/ZombieModeConfig.h"
#include "core/text/TextsManager.h"
#include "core/text/TimeFormatter.h"
#include "engine/graphics/Sprite.h"
#include "engine/reflect/Reflect.h"
#include "engine/ui/UIImage.h"
#include "meta/ServerTime.h"
#include "ui/popups/GetPopup.h"
#include "ui/widgets/text/CustomText.h"

#include <algorithm>

namespace Game::UI {

REFLECT(OperationInfoDialog, SimplePopupMessage, FIELD(_modeImage), FIELD(_modeNameLabel), FIELD(_mapImage),
        FIELD(_hintsLabel), FIELD(_playersCounterLabel), FIELD(_timerLabel))

void OperationInfoDialog::Open(const OperationInfoData& data) {
    GetPopup<OperationInfoDialog>("templates/screens/zombies/OperationInfo").ShowOperationInfo(data, false);
}

void OperationInfoDialog::ShowOperationInfo(const OperationInfoData& data, bool immediately) {
    _modeImage->SetSprite(data.modeImage);
    _modeNameLabel->SetText(TextsManager::GetText(data.modeName));
    // An id without level data clears the map picture, so that no map of an earlier opening stays
    // behind.
    const LevelData* level = LevelIdExtensions::GetData(data.LevelWithMap);
    _mapImage->Show(level ? level->map : nullptr);
    _hintsLabel->SetText(data.GetHintsLocalizedText());
    _playersCounterLabel->SetText(TextsManager::GetText(data.playersCounterText));
    CalculateTime();
    Show(immediately);
}

void OperationInfoDialog::UpdatePopup() {
    CalculateTime();
}

// The end is widened to 64 bits before the subtraction, and a past end counts as zero: end 1000 at
// time 1030 gives -30, shown as 0.
void OperationInfoDialog::CalculateTime() const {
    const std::int64_t left = std::int64_t{ZombieModeConfig::EndTimestamp()} - Meta::ServerTime::UtcNowTimestamp();
    _timerLabel->SetText(TextsManager::GetTextFormat("zombie_lobby_info_text6",
                                                     Utils::TimeFormatter::Format(std::max<std::int64_t>(0, left))));
}

} // namespace Game::UI
