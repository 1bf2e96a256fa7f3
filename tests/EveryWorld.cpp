// What holds in the worlds of all tests of the game.

#include "account/Account.h"
#include "battle/BattleManager.h"
#include "config/MovedConfiguration.h"
#include "engine/TestWorld.h"
#include "engine/device/Device.h"
#include "ui/framework/UIManager.h"

using namespace Game;

namespace {

// Nothing stands still: where there is a menu or a match, the configuration moves every few frames, and the account is
// told to have changed. So each test also tests what is alive then.
void MoveWhatCanMove() {
    constexpr std::uint64_t interval = 40; // frames
    const bool hasMenu = UIManager::HasInstance();
    if (Engine::World::Current().clock.frame % interval != interval - 1 || (!hasMenu && !BattleManager::Instance()))
        return;
    MoveConfiguration();
    if (hasMenu && Account::IsInstanceCreated())
        Account::Instance().Update();
}

const bool isSet = [] {
    TestWorld::onMade = [](Engine::World& world) {
        // The same player sits at every device, unless a test says otherwise.
        Engine::Device::Info().uniqueId = "5ca1ab1e0ddba11c0ffee5ca1ab1e0dd";
        if (__has_feature(address_sanitizer))
            world.AddCall(Engine::Phase::Input, &MoveWhatCanMove);
    };
    return true;
}();

} // namespace
