/*
 * Writes the input as the preferences file, then loads it in two fresh worlds in turn: the first
 * changes and saves it, the second must find the same values.
 */
#include "engine/device/Preferences.h"
#include "engine/TestWorld.h"

using Engine::Preferences;

// The file with the player's preferences, damaged in any way. Whatever it holds, it can be read and written anew.
extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const auto require = [](bool holds) {
        if (!holds)
            std::abort();
    };
    static TestWorld storage;
    Engine::Storage::Write("preferences.json", data, size);
    const auto restart = [folder = Engine::Storage::Folder()](auto use) {
        Engine::World world;
        const Engine::World::Scope scope(world);
        // Both worlds get the same folder, or the second would not read what the first saved.
        Engine::Storage::SetFolder(folder);
        use();
    };
    std::string name;
    float volume = 0;
    restart([&] {
        name = Preferences::GetString("Name");
        volume = Preferences::GetFloat("Volume", 1);
        // Halving first keeps the sum in range: 2147483647 becomes 1073741824.
        Preferences::SetInt("Starts", Preferences::GetInt("Starts") / 2 + 1);
        require(Preferences::Save());
    });
    restart([&] {
        require(Preferences::HasKey("Starts"));
        require(Preferences::GetString("Name") == name);
        // A NaN differs even from itself, so the second test lets it through.
        require(Preferences::GetFloat("Volume", 1) == volume || volume != volume);
    });
    storage.ForgetLog();
    return 0;
}
