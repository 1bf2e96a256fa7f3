#include "launch/ObbDownloader.h"

#include "core/text/TextsManager.h"
#include "core/util/AnalyticsEvent.h"
#include "engine/base/Log.h"
#include "engine/device/PlatformBridge.h"
#include "engine/reflect/Reflect.h"
#include "ui/popups/DialogMessage.h"
#include "ui/popups/DownloadDialog.h"

#include <algorithm>
#include <filesystem>

namespace Game {

using Engine::Json, Engine::PlatformBridge;

REFLECT(ObbDownloader, Engine::Component, FIELD(_downloadDialog), FIELD(_dialogMessage), FIELD(_chunkSize))

namespace {

constexpr std::string_view TMP_FILE = ".tmp";
constexpr int linkTimeout = 10; // seconds

constexpr int NotEnoughStorage = 1, LinkInvalid = 2, TargetFilePermissionDenied = 6;
constexpr const char* errorNames[] = {"NoError",
                                      "NotEnoughStorage",
                                      "LinkInvalid",
                                      "GetFileSizeRequestFailed",
                                      "ServerReturnedInvalidFileSize",
                                      "TargetDirectoryPermissionDenied",
                                      "TargetFilePermissionDenied",
                                      "DownloadError"};

std::optional<Json> Call(std::string_view method, std::initializer_list<Json> arguments = {}) {
    return PlatformBridge::Ask("ExpansionFile." + std::string(method), arguments);
}

} // namespace

void ObbDownloader::Awake() {
    PlatformBridge::OnMessage().Add(this, &ObbDownloader::OnMessage);
}

bool ObbDownloader::HasValidFile() {
    const auto isValid = Call("isValid");
    return !isValid || isValid->AsBool();
}

void ObbDownloader::FetchObb() {
    _isFinished = HasValidFile();
    _isBlinked = false;
    if (_isFinished)
        return _dialogMessage->Hide(false);
    _dialogMessage->SetContent(
        {.message = TextsManager::GetText("dialog_message_performing_operation"), .canBeHided = false});
    _dialogMessage->Show(false);
    Call("fetchLink", {linkTimeout});
}

void ObbDownloader::OnMessage(const std::string& name, const Json& message) {
    if (name == "ExpansionFile.onLink")
        OnObbLinkFetched(message.AsString());
    else if (name == "ExpansionFile.onProgress")
        _downloadDialog->SetProgress(message["downloaded"].AsInt(), message["total"].AsInt(),
                                     static_cast<float>(message["speed"].AsInt()) / 1024, message["remaining"].AsInt());
    else if (name == "ExpansionFile.onCompleted")
        OnDownloaded();
    else if (name == "ExpansionFile.onError")
        OnError(static_cast<int>(message.AsInt()));
}

void ObbDownloader::OnObbLinkFetched(const std::string& link) {
    const auto path = Call("path");
    if (link.empty() || !path)
        return OnError(LinkInvalid);
    _path = path->AsString();
    Engine::Log::Info("Obb path: {0}", _path);
    _dialogMessage->Hide(true);
    _isPaused = false;
    _downloadDialog->Show(
        TextsManager::GetText("download_downloading"), [this] { TogglePause(); },
        TextsManager::GetText("download_pause"), true);
    Call("download", {link, _path + std::string(TMP_FILE), _chunkSize});
}

void ObbDownloader::OnDownloaded() {
    std::error_code error;
    std::filesystem::rename(_path + std::string(TMP_FILE), _path, error);
    if (error)
        return OnError(TargetFilePermissionDenied);
    _isBlinked = true;
    Call("restartActivity");
}

void ObbDownloader::OnError(int code) {
    const int known = std::clamp(code, 0, static_cast<int>(std::size(errorNames)) - 1);
    Report("ObbDownloadFailed", {{"errorCode", errorNames[known]}});
    _downloadDialog->Hide(true);
    _dialogMessage->SetContent({.message = TextsManager::GetText(
                                    code == NotEnoughStorage ? "download_error_not_enough_storage" : "download_error"),
                                .ok = {{.label = TextsManager::GetText("download_retry"), .onClick = [this] {
                                            FetchObb();
                                        }}}});
    _dialogMessage->Show(false);
}

void ObbDownloader::TogglePause() {
    _isPaused = !_isPaused;
    Call(_isPaused ? "pause" : "continue");
    _downloadDialog->SetMessage(TextsManager::GetText(_isPaused ? "download_paused" : "download_downloading"),
                                TextsManager::GetText(_isPaused ? "download_resume" : "download_pause"));
}

void ObbDownloader::OnApplicationPause(bool paused) {
    if (paused || !_isBlinked || _isFinished)
        return;
    _isFinished = true;
    _downloadDialog->Hide(false);
}

void ObbDownloader::OnApplicationQuit() {
    if (!_path.empty() && !_isFinished)
        Call("cancel");
}

} // namespace Game
