#include "core/startup/LaunchParams.h"
#include "core/text/TextsManager.h"
#include "engine/device/SystemServices.h"
#include "engine/world/Application.h"
#include "meta/ServerConnection.h"
#include "platform/LocalSettings.h"
#include "session/ClientManager.h"
#include "ui/battle/GameScreen.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/PopupMessageManager.h"
#include "ui/framework/UIManager.h"

namespace Game {

void UIManager::Activate(UI::AbstractScreen* screen, int tabIndex, int dataId, bool isReturn) {
    if (screen)
        ChangeScreen(State(screen, tabIndex, dataId), {.isReturn = isReturn});
    else
        Engine::Log::Error("The scene doesn't have the screen that is to be opened");
}

void UIManager::ActivateIfAvailable(UI::AbstractScreen* screen, int tabIndex, int dataId, bool isReturn) {
    if (!screen || IsScreenAvailable(screen->NavigationNodeId()))
        Activate(screen, tabIndex, dataId, isReturn);
}

void UIManager::ActivateStartScreen() {
    _prevStates.clear();
    Activate(_startScreen);
}

void UIManager::ActivateGameScreen(bool immediately) {
    _prevStates.clear();
    if (!_gameScreen)
        return;
    _gameScreen->Init(ClientManager::Instance()->CurrentMatchInfo());
    ChangeScreen(State(_gameScreen), {.immediately = immediately});
}

void UIManager::OnSessionStateChanged() {
    const ClientManager& session = *ClientManager::Instance();
    const bool isPlaying = session.State() == ClientManager::ClientState::Playing;
    // What was said about the way there.
    if ((isPlaying || session.IsIdle()) && PopupMessages().IsDialogMessageShown())
        PopupMessages().HideDialogMessage();
    if (isPlaying)
        ActivateGameScreen(false);
    else if (session.IsIdle() && IsAt(_gameScreen))
        // The result is told meanwhile.
        ChangeScreen(State(_startScreen), {.closeAllPopups = false});
}

bool UIManager::IsScreenAvailable(Data::UINavigationNodeId id) {
    return true;
}

void UIManager::ProcessAfterConnectionCheck(const Engine::Action<>& successCallback,
                                            const Engine::Action<>& testModeSuccessCallback, bool checkByUseless) {
    if (!LaunchParams::WithoutMeta()) {
        const Meta::ServerConnection* connection = Meta::ServerConnection::Instance();
        if (!connection || (checkByUseless ? connection->IsUseless() : !connection->IsAuthed())) {
            Instance()->PopupMessages().ShowConnectToChangeAccountMessage();
            return;
        }
    } else if (testModeSuccessCallback && LocalSettings::Instance().TestMode()) {
        testModeSuccessCallback();
        return;
    }
    if (successCallback)
        successCallback();
}

bool UIManager::TryToShowConnectionWarning() {
    const Meta::ServerConnection* connection =
        LaunchParams::WithoutMeta() ? nullptr : Meta::ServerConnection::Instance();
    if (connection && connection->IsAuthed())
        return false;
    PopupMessages().ShowConnectToChangeAccountMessage();
    return true;
}

void UIManager::HomeButtonClick() {
    ClientManager& session = *ClientManager::Instance();
    if (IsBusy())
        return;
    if (IsAt(_startScreen))
        ShowExitGameDialog();
    else if (session.IsIdle())
        ActivateStartScreen();
    else if (session.CanLeaveMatch())
        PopupMessages().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_leave_match"),
                                           .confirm = {{.onClick =
                                                            [this, &session] {
                                                                PopupMessages().HideDialogMessage();
                                                                session.LeaveMatch();
                                                            }}},
                                           .cancel = {{}}});
}

void UIManager::ShowExitGameDialog() {
    PopupMessages().ShowDialogMessage({.message = TextsManager::GetText("dialog_message_quit_the_game"),
                                       .confirm = {{.onClick = {this, &UIManager::QuitGame}}},
                                       .cancel = {{}}});
}

void UIManager::QuitGame() {
    if (!LaunchParams::WithoutMeta() && Meta::ServerConnection::Instance())
        Meta::ServerConnection::Instance()->Disconnect(false);
    Engine::Application::Quit();
}

void UIManager::ShowUpdateGameDialog(bool requiredToPlayOnline) {
    PopupMessages().ShowDialogMessage(
        {.message = TextsManager::GetText("dialog_message_kick_update_required"),
         .ok = {{.label = TextsManager::GetText(requiredToPlayOnline ? "dialog_message_play_offline" : "game_ok")}}});
}

} // namespace Game
