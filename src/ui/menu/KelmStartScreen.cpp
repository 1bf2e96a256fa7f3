#include "ui/menu/KelmStartScreen.h"

#include "engine/ui/Selectable.h"
#include "meta/ServerConnection.h"
#include "ui/framework/UIManager.h"

namespace Game::UI {

REFLECT(KelmStartScreen, AbstractScreen, FIELD(_trainingButton), FIELD(_creditsButton))

void KelmStartScreen::Init() {
    AbstractScreen::Init();
    _trainingButton->onClick.Add(this, &KelmStartScreen::OnTrainingButtonClick);
    _creditsButton->onClick.Add(this, &KelmStartScreen::OnCreditsButtonClick);
}

bool KelmStartScreen::ShowPlayButton() const {
    return AbstractScreen::ShowPlayButton() && Meta::ServerConnection::HasInstance() &&
           Meta::ServerConnection::Instance()->IsAuthed();
}

void KelmStartScreen::OnHomeButtonClicked() {
    UIManager::Instance()->ShowExitGameDialog();
}

void KelmStartScreen::OnTrainingButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        UIManager::Instance()->ActivateIntelScreen();
}

void KelmStartScreen::OnCreditsButtonClick() {
    if (!UIManager::Instance()->IsBusy())
        UIManager::Instance()->ActivateCreditsScreen();
}

} // namespace Game::UI
