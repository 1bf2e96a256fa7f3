/*
 * Checks what is kept on a machine, such as its id and the saved preferences, and how links and
 * remote settings are handled. Several tests play a later run or a second client by making another
 * World current and giving it the same folder, so that values have to come through the files. The
 * folder is asked for while the first world is still current, as a new one has to be told it.
 */
#include "engine/device/Device.h"
#include "engine/TestWorld.h"
#include "engine/device/Preferences.h"
#include "engine/device/RemoteSettings.h"
#include "engine/device/SystemServices.h"

#include <chrono>
#include <gmock/gmock.h>
#include <thread>

using namespace Engine;

namespace {

TEST(DeviceTest, FactsAndMemoryAreReal) {
    TestWorld world;
    EXPECT_EQ(Device::Info().uniqueId.size(), 32u);
    EXPECT_GT(Device::Info().systemMemory, 100);
    const std::uint64_t before = Device::AllocatedMemory();
    std::vector<char> block(64 << 20);
    *const_cast<volatile char*>(block.data()) = 1; // or the compiler leaves it out
    EXPECT_GE(Device::AllocatedMemory(), before + block.size());
}

TEST(DeviceTest, PreferencesOutliveTheRunOnceSaved) {
    TestWorld world;
    Preferences::SetInt("i", -7);
    Preferences::SetFloat("f", 3);
    Preferences::SetString("s", "d\u00e9j\u00e0 \"vu\"\n");
    EXPECT_TRUE(Preferences::Save());
    // Set after the saving, so the next world must still find -7.
    Preferences::SetInt("i", 8);

    World next;
    const std::string folder = Storage::Folder();
    World::Scope scope(next);
    Storage::SetFolder(folder);
    EXPECT_EQ(Preferences::GetInt("i"), -7);
    EXPECT_EQ(Preferences::GetFloat("f"), 3);
    EXPECT_EQ(Preferences::GetString("s"), "d\u00e9j\u00e0 \"vu\"\n");
    // A string is not taken for a number; the default comes back.
    EXPECT_EQ(Preferences::GetInt("s", 5), 5);
}

TEST(DeviceTest, WhatIsSavedSoonHoldsNobodyUp) {
    TestWorld world;
    const std::string folder = Storage::Folder();
    // Reads through a new world each time, so it sees the file and not the values that the first
    // world holds.
    const auto isStored = [&] {
        World next;
        World::Scope scope(next);
        Storage::SetFolder(folder);
        return Preferences::GetInt("i") == 7;
    };
    Preferences::SetInt("i", 7);
    Preferences::SaveSoon();
    // In the world's seconds the saving falls due after 0.5 and by 1.1.
    world.Run(0.5);
    EXPECT_FALSE(isStored());
    world.Run(0.6);
    // The file may need some real time beyond that, so up to 500 waits of 10 ms are granted
    // without another step.
    for (int i = 0; i < 500 && !isStored(); ++i)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    EXPECT_TRUE(isStored());
    {
        // This world is never stepped, so only its end can bring the 8 into the file. isStored
        // asks for 7 and must say no at once.
        World last;
        World::Scope scope(last);
        Storage::SetFolder(folder);
        Preferences::SetInt("i", 8);
        Preferences::SaveSoon();
    }
    EXPECT_FALSE(isStored()) << "at the end of the run";
}

// Several clients run with the same folder.
TEST(DeviceTest, NoClientUndoesWhatAnotherSaved) {
    TestWorld world;
    Preferences::SetInt("common", 1);
    Preferences::SetInt("gone", 1);
    Preferences::Save();
    World other;
    const auto onOther = [&, folder = Storage::Folder()](auto call) {
        World::Scope scope(other);
        Storage::SetFolder(folder);
        call();
    };
    // Lets the other client read the file while common is 1 and gone exists. When it saves later,
    // writing all that it once read would turn common back to 1 and revive gone.
    onOther([] { EXPECT_EQ(Preferences::GetInt("common"), 1); });

    Preferences::SetInt("common", 2);
    Preferences::DeleteKey("gone");
    EXPECT_TRUE(Preferences::Save());
    onOther([] {
        Preferences::SetInt("other", 3);
        EXPECT_TRUE(Preferences::Save());
    });

    World next;
    const std::string folder = Storage::Folder();
    World::Scope scope(next);
    Storage::SetFolder(folder);
    EXPECT_EQ(Preferences::GetInt("common"), 2);
    EXPECT_EQ(Preferences::GetInt("other"), 3);
    EXPECT_FALSE(Preferences::HasKey("gone"));
}

// Whoever knows the id has the account.
TEST(DeviceTest, EachUserOfAMachineHasAnIdOfHisOwn) {
    const auto idIn = [](const std::string& folder) {
        World world;
        World::Scope scope(world);
        Storage::SetFolder(folder);
        return Device::Info().uniqueId;
    };
    TestWorld world;
    const std::string own = idIn(Storage::Folder() + "/own");
    EXPECT_EQ(idIn(Storage::Folder() + "/own"), own);
    EXPECT_NE(idIn(Storage::Folder() + "/other"), own);
}

// Another one would be another account.
TEST(DeviceTest, ASecretThatCantBeReadNowStays) {
    TestWorld world;
    const std::string folder = Storage::Folder(), secret = folder + "/device.secret";
    std::filesystem::create_directories(folder);
    // This can be opened, but reading from its start fails, as nothing is mapped at address 0. The
    // folder must be made first because no file has been written there yet.
    std::filesystem::create_symlink("/proc/self/mem", secret);
    EXPECT_EQ(Device::Info().uniqueId.size(), 32u);
    EXPECT_FALSE(Device::Info().isIdKept);
    EXPECT_TRUE(std::filesystem::is_symlink(secret));
}

TEST(DeviceTest, PreferencesAreNeverThrownAway) {
    TestWorld world;
    // Well-formed JSON of 6 + 20,000 + 1 = 20,007 bytes, but nested too deep to be taken. It must
    // be put aside whole when the saving replaces it.
    const std::string deep = R"({"a": )" + std::string(10000, '[') + std::string(10000, ']') + "}";
    Storage::Write("preferences.json", deep.data(), deep.size());
    Preferences::SetInt("i", 1);
    EXPECT_TRUE(Preferences::Save());
    std::vector<std::uint8_t> kept;
    EXPECT_TRUE(Storage::Read("preferences.damaged.json", kept));
    EXPECT_EQ(kept.size(), deep.size());

    // A file that is there, but can't be read for now.
    const std::string folder = Storage::Folder();
    std::filesystem::remove(folder + "/preferences.json");
    std::filesystem::create_symlink("/proc/self/mem", folder + "/preferences.json");
    World next;
    World::Scope scope(next);
    Storage::SetFolder(folder);
    Preferences::SetInt("i", 2);
    // Replacing a file whose contents couldn't be read would lose them, so Save has to refuse.
    EXPECT_FALSE(Preferences::Save());
}

TEST(DeviceTest, OnlyWebAddressesLeaveTheApplication) {
    TestWorld world;
    EXPECT_FALSE(SystemServices::Current().OpenLink("https://example.com"));
    SystemServices::Use(std::make_unique<DesktopServices>());
    // The last one would look like an option to a program that is started with it.
    for (const char* address : {"file:///etc/passwd", "/bin/sh", "javascript:alert(1)", "--help"})
        EXPECT_FALSE(SystemServices::Current().OpenLink(address)) << address;
}

TEST(DeviceTest, RemoteSettingsArriveOnRequest) {
    TestWorld world;
    int updates = 0;
    RemoteSettings::OnUpdated().Add([&] { ++updates; });
    RemoteSettings::ForceUpdate();
    EXPECT_EQ(updates, 0);
    RemoteSettings::SetSource([] { RemoteSettings::Deliver(Json::Parse(R"({"on": true, "text": "x"})")); });
    RemoteSettings::ForceUpdate();
    EXPECT_EQ(updates, 1);
    EXPECT_TRUE(RemoteSettings::GetBool("on"));
    // "x" is no truth value, so the default comes back.
    EXPECT_TRUE(RemoteSettings::GetBool("text", true));
    EXPECT_FALSE(RemoteSettings::HasKey("missing"));
}

} // namespace
