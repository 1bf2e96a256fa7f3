#include "engine/device/Device.h"
#include "engine/device/PlatformBridge.h"
#include "engine/device/Preferences.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIText.h"
#include "launch/LaunchLogic.h"
#include "launch/ObbDownloader.h"
#include "ui/Menus.h"
#include "ui/popups/DialogMessage.h"
#include "ui/popups/DownloadDialog.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>

using namespace Game;
using Engine::Json, Engine::PlatformBridge;

namespace {

// A phone whose store delivered the application without the large part of its content.
struct IncompletePhone : PlatformBridge {
    std::optional<Json> Call(std::string_view name, const Json& arguments) override {
        calls.emplace_back(name);
        if (name == "ExpansionFile.isValid")
            return std::filesystem::exists(path);
        if (name == "ExpansionFile.path")
            return path;
        return {};
    }

    std::string path = testing::TempDir() + "main-" + std::to_string(::getpid()) + ".obb";
    std::vector<std::string> calls;
};

} // namespace

// The game goes on without it, whatever is still to be loaded.
TEST_F(ShippedMenu, WhatTheStoreLeftOutCanBeLoaded) {
    auto owned = std::make_unique<IncompletePhone>();
    IncompletePhone& phone = *owned;
    std::filesystem::remove(phone.path);
    PlatformBridge::Use(std::move(owned));
    Engine::Preferences::SetInt("PRIVACY_POLICY_AND_TERMS_OF_USE_ACCEPTED", 1);
    const auto tell = [&](const char* name, const Json& message) {
        PlatformBridge::Tell(std::string("ExpansionFile.") + name, message);
        world.Run(0.2);
    };
    Engine::Scenes::Load("First");
    world.Run(0.03);
    Engine::Destroy(Engine::Scenes::FindObject<LaunchLogic>()); // which would lead on to the menu
    world.Run(0.1);
    auto& downloader = *Engine::Scenes::FindObject<ObbDownloader>();
    EXPECT_FALSE(downloader.IsFinished());
    downloader.FetchObb();
    EXPECT_THAT(phone.calls, testing::Contains("ExpansionFile.fetchLink"));
    const auto* message = Engine::Scenes::FindObject<UI::DialogMessage>();
    EXPECT_TRUE(message->IsVisible()) << "the store takes its time";
    const auto* dialog = Engine::Scenes::FindObject<UI::DownloadDialog>();
    tell("onError", 1);
    EXPECT_FALSE(dialog->IsVisible());
    tell("onLink", "https://store.example/main.obb");
    EXPECT_TRUE(dialog->IsVisible());
    EXPECT_FALSE(message->IsVisible());
    tell("onProgress", Json::Parse(R"({"downloaded":31457280,"total":125829120,"speed":524288,"remaining":65})"));
    std::vector<std::string> texts;
    for (const auto* text : dialog->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
        texts.push_back(text->GetText());
    EXPECT_THAT(texts, testing::IsSupersetOf({"25%", "30.0 of 120.0 MB", "512 KB/s", "01:05 left", "Pause"}));
    Shoot();

    std::ofstream(phone.path + ".tmp") << "content";
    tell("onCompleted", {});
    EXPECT_EQ(phone.calls.back(), "ExpansionFile.restartActivity");
    world.world.Pause(true);
    world.world.Pause(false);
    EXPECT_TRUE(downloader.IsFinished());
    std::filesystem::remove(phone.path);
    Engine::Scenes::Load("First");
    EXPECT_TRUE(RunUntil([] { return UIManager::HasInstance(); }));
}
