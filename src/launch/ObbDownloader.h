#pragma once

#include "engine/json/Json.h"
#include "engine/scene/Component.h"

#include <string>

namespace Game {

namespace UI {
class DialogMessage;
class DownloadDialog;
} // namespace UI

// On Android the large part of the content may be a file of its own, which the store delivers with the application, or
// not. Then it is fetched here. The system's own service checks and loads it.
class ObbDownloader : public Engine::Component {
    REFLECTED(ObbDownloader)

public:
    // Also where the application needs none.
    static bool HasValidFile();

    bool IsFinished() const { return _isFinished; }
    void FetchObb();

    void Awake() override;
    void OnApplicationPause(bool paused) override;
    void OnApplicationQuit() override;

private:
    void OnMessage(const std::string& name, const Engine::Json& message);
    void OnObbLinkFetched(const std::string& link);
    void OnDownloaded();
    void OnError(int code);
    void TogglePause();

    UI::DownloadDialog* _downloadDialog = nullptr;
    UI::DialogMessage* _dialogMessage = nullptr; // for errors
    int _chunkSize = 50'000'000;                 // bytes

    std::string _path; // where the file belongs
    bool _isPaused = false;
    bool _isBlinked = false; // the file is there, and the application starts anew with it
    bool _isFinished = false;
};

} // namespace Game
