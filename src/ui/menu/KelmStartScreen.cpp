#include "ui/menu/KelmStartScreen.h"

#include "core/text/TextsManager.h"
#include "engine/ui/Selectable.h"
#include "session/ClientManager.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(KelmStartScreen, AbstractScreen, FIELD(_trainingButton), FIELD(_trainingLevelId), FIELD(_creditsButton))

void KelmStartScreen::Init() {
    AbstractScreen::Init();
    _trainingButton->onClick.Add(this, &KelmStartScreen::OnTrainingButtonClick);
    _creditsButton->onClick.Add(this, &KelmStartScreen::OnCreditsButtonClick);
    ClientManager::Instance()->OnTrainingFinished.Add(this, &KelmStartScreen::OnTrainingFinished);
}

void KelmStartScreen::Enable(const EnableSate& state) {
    AbstractScreen::Enable(state);
    TellResult();
}

void KelmStartScreen::OnHomeButtonClicked() {
    UIManager::Instance()->ShowExitGameDialog();
}

void KelmStartScreen::OnTrainingButtonClick() {
    ClientManager& session = *ClientManager::Instance();
    if (!session.IsIdle())
        return;
    UIManager::Instance()->PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetText("dialog_message_enter_offline_match"),
         .useOnShowAudio = false,
         .canBeHided = false});
    session.EnterOfflineMatch(_trainingLevelId, TeamId::GANG, false);
}

void KelmStartScreen::OnCreditsButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        UIManager::Instance()->ActivateCreditsScreen();
}

void KelmStartScreen::OnTrainingFinished(const MatchResultsData& result) {
    const bool isDraw = result.GangScore == result.SwatScore;
    const std::string_view key = isDraw                           ? "training_result_draw"
                                 : result.Winners == TeamId::GANG ? "training_result_won"
                                                                  : "training_result_lost";
    _result = TextsManager::GetTextFormat(key, result.GangScore, result.SwatScore);
    if (IsEnabled())
        TellResult();
}

void KelmStartScreen::TellResult() {
    if (!_result.empty())
        UIManager::Instance()->PopupMessages().ShowDialogMessage(std::exchange(_result, {}));
}

} // namespace Game::UI
