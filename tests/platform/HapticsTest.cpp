#include "core/settings/LocalSettings.h"
#include "engine/input/Input.h"
#include "weapons/HapticsConfig.h"
#include "weapons/ShootingRange.h"

using namespace Game;

TEST_F(ShootingRange, TheDeviceVibratesAsThePlayerWants) {
    const HapticsConfig& config = HapticsConfig::Instance();
    const auto felt = [] {
        const auto vibration = Engine::Input::TakeVibration();
        return vibration ? vibration->seconds : 0;
    };
    const auto explode = [&](float ahead) {
        config.PlayExplosionHapticEffect(Lane(ahead));
        return felt();
    };
    EXPECT_EQ(explode(1), 0) << "switched off";
    LocalSettings::Instance().SetHaptics({.UiHaptics = true, .ExplosionHaptics = true});
    EXPECT_EQ(explode(1), 0.2f);
    EXPECT_EQ(explode(10), 0.1f);
    EXPECT_EQ(explode(25), 0);
    config.PlayUIHapticEffect(HapticsConfig::ActionButtons::ReloadButton);
    EXPECT_EQ(felt(), 0.15f);
    config.PlayWeaponHapticEffect(HapticEffect::HeavyImpact);
    EXPECT_EQ(felt(), 0);
    LocalSettings::Instance().SetHaptics({.WeaponHaptics = true});
    own->weapon->PrimaryWeapon()->Attack(own, Vexnet::NetworkEnviroment::Now());
    Run(0.05);
    EXPECT_GT(felt(), 0) << "his shot";
}
