#include "ui/battle/results/FakeGameResultScreen.h"

#include "engine/reflect/Reflect.h"
#include "engine/ui/Selectable.h"
#include "session/ClientManager.h"
#include "ui/battle/results/GameResultRewardsView.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(FakeGameResultScreen, ResultScreen, FIELD(_rewardsView), FIELD(_continueButton))

void FakeGameResultScreen::MandatoryInit() {
    ResultScreen::MandatoryInit();
    _rewardsView->Init();
    _rewardsView->onDone.Add(this, &FakeGameResultScreen::OnRewardsViewDone);
    _continueButton->onClick.Add(this, &FakeGameResultScreen::OnContinueButtonClick);
}

void FakeGameResultScreen::Init(const Meta::MatchDoneEvent& match) {
    ResultScreen::Init(match);
    _continueButton->GetSceneObject().SetActive(false);
    _rewardsView->SetData(match);
}

void FakeGameResultScreen::Enable(const EnableSate& state) {
    ResultScreen::Enable(state);
    _rewardsView->Enable(state.isReturn);
    if (!state.isReturn)
        _rewardsView->Show(false);
}

void FakeGameResultScreen::UpdateScreen() {
    ResultScreen::UpdateScreen();
    if (IsEnabled())
        _rewardsView->UpdateView();
}

void FakeGameResultScreen::Disable() {
    ResultScreen::Disable();
    _rewardsView->Disable();
}

void FakeGameResultScreen::OnRewardsViewDone() {
    _continueButton->GetSceneObject().SetActive(true);
}

void FakeGameResultScreen::OnContinueButtonClick() {
    if (Match().matchType == Meta::MatchType::Rating) {
        UIManager::Instance()->ActivateGameResultScreen(Match());
        return;
    }
    if (Match().matchType == Meta::MatchType::BattleRoyale) {
        UIManager::Instance()->ActivateBattleRoyaleResultScreen(Match(), 0, true, false);
        return;
    }
    UIManager::Instance()->ActivateStartScreen();
    ClientManager& session = *ClientManager::Instance();
    if (session.State() == ClientManager::ClientState::WatchingGameResult)
        session.StopWatchingGameResult();
}

} // namespace Game::UI
