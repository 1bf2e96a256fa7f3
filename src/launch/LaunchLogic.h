#pragma once

#include "config/ids/Ids.h"
#include "core/startup/LaunchParams.h"
#include "engine/scene/Component.h"
#include "meta/MatchType.h"

#include <string>

namespace Game {

class LaunchConfig;

namespace UI {
class DialogMessage;
struct DialogContent;
} // namespace UI

// Starts the game: it stands in the first scene, makes what lives as long as the game, and leads to the menu.
class LaunchLogic : public Engine::Component {
    REFLECTED(LaunchLogic)

public:
    void Awake() override;

    // Reads the command line over the shipped parameters. Later calls change nothing.
    static void InitLaunchParams(const LaunchConfig& config);
    // What a client needs in any scene; also connects it to the meta server, unless it was launched without one.
    static void CreateManagers();
    // Once the menus are open and the player is logged in, as if he had pressed "Play".
    static Engine::Routine EnterMatch(Meta::MatchType matchType);
    // Asks for the right to write until it is given. For whoever fetches the large part of the content.
    Engine::Routine RequestPermissionsRoutine();

private:
    static void ProcessCommandLineArgs(LaunchParams::Data& data);
    static void ConnectToMetaServer();

    using Component::StartRoutine;
    Engine::Routine StartRoutine();
    Engine::Routine ShowTermsOfUseAndPrivacyPolicyRoutine();
    void ShowDialogAboutTerms(UI::DialogContent content);
    void RequestPermissions();
    Engine::Routine LoadScene(std::string sceneName);
    void StartClient();
    void StartServer();

    LaunchConfig* _launchConfig = nullptr;
    std::string _launchDataSceneName; // loaded on top of the first one; may be left out
    UI::DialogMessage* _dialogMessage = nullptr;
    float _minimumWaitTime = 3; // seconds until the first real scene
    double _awakeTime = 0;
    bool _isPermissionRefused = false; // and won't be asked for again
};

} // namespace Game
