/*
 * Runs the offline account through loadouts, purchases, weapon modules, rewards and patches, and
 * checks what it holds afterwards. The fixture builds a TestWorld, loads the launch parameters and
 * then asks for the account singleton, which starts with 2000 soft currency. Tests call the
 * account's actions and read the outcome back through its getters at once, without stepping the
 * world. The actions and their callbacks therefore have to finish before the call returns.
 */
#include "account/OfflineAccount.h"
#include "account/AccountView.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/weapons/WeaponData.h"
#include "core/startup/LaunchConfig.h"
#include "core/startup/LaunchParams.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "meta/CheatType.h"
#include "meta/ServerTime.h"
#include "meta/messages/LoadoutMessages.h"
#include "progression/ProgressionConfigs.h"

#include <gmock/gmock.h>

using namespace Game;
using Meta::Currency;
using testing::ElementsAre;

namespace {

struct OfflineAccountTest : testing::Test {
    // The parameters and the starting balance are set before Instance() is called, so that the
    // account begins with them. A second call inside another TestWorld plays the next run of the
    // game.
    static AccountActions& Launch() {
        LaunchParams::Init(*Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData());
        EmptyAccountConfig::Instance().softCurrency = 2000;
        return AccountActions::Instance();
    }

    // Members are built in the order of their declaration, so the world is there before Launch()
    // loads a resource and touches the singletons.
    TestWorld world;
    AccountActions& account = Launch();
};

constexpr Data::WeaponId rifle(1), smg(2), otherWithSlots(6), launcher(11);
constexpr Data::ModuleId suppressor(1), longSuppressor(2);

TEST_F(OfflineAccountTest, LoadoutsOutliveTheRun) {
    std::vector<Account::Preset> presets = account.Presets();
    // Makes sure that the edit is a real change, otherwise the last check would pass even if
    // nothing had been stored.
    ASSERT_NE(presets[1].primaryWeaponId, rifle);
    presets[1].primaryWeaponId = rifle;
    account.UpdatePresets(1, presets);

    // The folder is noted before the second world is built and set again afterwards, so that the
    // next run reads what the first one wrote. Launch() has to come after SetFolder for the same
    // reason.
    const std::string device = Engine::Storage::Folder();
    TestWorld nextRun;
    Engine::Storage::SetFolder(device);
    const Account& again = Launch();
    EXPECT_EQ(again.ActivePreset(), 1);
    EXPECT_EQ(again.GetPresetPrimaryWeapon(1), rifle);
}

TEST_F(OfflineAccountTest, ALoadoutOfWhichSomethingIsGoneBeginsAnew) {
    std::vector<Account::Preset> presets = account.Presets();
    const Data::HeroId first = presets[0].heroId;
    // No hero has the id 999, so preset 0 refers to something that is gone when the patch event is
    // raised. Preset 1 is edited too, to show that the repair is limited to the broken preset: it
    // keeps its rifle.
    presets[0].heroId = Data::HeroId(999);
    presets[1].primaryWeaponId = rifle;
    account.UpdatePresets(1, presets);
    DataUpdateManager::OnPatchApplied().Raise();
    EXPECT_EQ(account.GetPresetHero(0), first);
    EXPECT_EQ(account.GetPresetPrimaryWeapon(1), rifle);
}

TEST_F(OfflineAccountTest, WeaponsCostWhatTheirLevelsDoUntilTheLast) {
    account.GetWeapon(smg).level = 0;
    // The flag is read as soon as BuyWeapon returns, so a purchase that is refused gives false and
    // ends the loop below.
    const auto buy = [&] {
        bool isBought = false;
        account.BuyWeapon(smg, Currency::Soft, 0, [&] { isBought = true; });
        return isBought;
    };
    std::vector<std::int64_t> balances;
    while (buy())
        balances.push_back(account.SoftCurrency());
    // From 2000 the steps cost 1200, 300, 500, 0 and 0, which leaves 800, 500 and three times 0.
    // The sixth attempt is refused with the weapon at level 5.
    EXPECT_THAT(balances, ElementsAre(800, 500, 0, 0, 0));
    EXPECT_EQ(account.GetWeaponLevel(smg), 5);
    EXPECT_TRUE(account.ShouldAlertWeaponInPresets(smg));
}

TEST_F(OfflineAccountTest, ModuleIsOnOneWeaponAndAPlaceHoldsOneModule) {
    // Looks at slot 0 of the weapon, where a value of 0 means that nothing is mounted.
    const auto mounted = [&](Data::WeaponId id) {
        return account.GetWeaponMountedModule(id, 0).Value();
    };
    account.MountWeaponModule(suppressor, rifle);
    // Both modules want the same slot, so the second pushes out the first, which is then mounted
    // on no weapon at all.
    account.MountWeaponModule(longSuppressor, rifle);
    EXPECT_EQ(mounted(rifle), 2);
    EXPECT_FALSE(account.WeaponModuleMountedWeaponId(suppressor).IsValidValue());
    // The module is still on the rifle here. Mounting it elsewhere moves it, so the rifle's slot
    // becomes empty without a call to unmount.
    account.MountWeaponModule(longSuppressor, otherWithSlots);
    EXPECT_EQ(mounted(rifle), 0);
    EXPECT_EQ(mounted(otherWithSlots), 2);
    account.UnmountWeaponModule(longSuppressor, otherWithSlots);
    EXPECT_EQ(mounted(otherWithSlots), 0);

    bool isRefused = false;
    // The launcher can't take this module, and the last argument is the callback that hears of the
    // refusal.
    account.MountWeaponModule(suppressor, launcher, {}, [&](auto) { isRefused = true; });
    EXPECT_TRUE(isRefused);
}

TEST_F(OfflineAccountTest, EveryChangeIsThereWhenViewsHearOfIt) {
    const Data::HeroId hero = account.GetPresetHero(0);
    std::vector<Account::Preset> presets = account.Presets();
    // After the swap the hero of preset 0 stands in preset 1, which is what the "loadouts" case
    // looks for.
    std::swap(presets[0], presets[1]);
    // A case pairs a change with a check of its result. The cases share one account and run in
    // this order, so a change stays in place for the cases after it.
    const struct {
        const char* name;
        Engine::Action<Account::Done> change;
        Engine::Function<bool()> isThere;
    } cases[] = {
        {"name", [&](auto done) { account.ChangeName("", done); },
         [&] {
             return account.Name() == "Recruit";
         }},
        {"avatar", [&](auto done) { account.ChangeAvatar(Data::AvatarId(2), done); },
         [&] {
             return account.AvatarCurrent() == Data::AvatarId(2) && account.WasAvatarJustChanged();
         }},
        {"hero's skin", [&](auto done) { account.ChangeHeroSkin(Data::HeroSkinId(7), hero, done); },
         [&] {
             return account.GetSelectedHeroSkin(hero).Value() == 7 && account.IsHeroSkinUnlocked(Data::HeroSkinId(7));
         }},
        {"hat", [&](auto done) { account.ChangeHat(hero, Data::HatId(2), done); },
         [&] {
             return account.IsHatAlreadySet(Data::HatId(2), hero) && account.IsHatUnlocked(Data::HatId(2));
         }},
        {"ability", [&](auto done) { account.BuyAbility(Data::AbilityId(3), Currency::Hard, 1, done); },
         [&] {
             return account.IsAbilityUnlocked(Data::AbilityId(3));
         }},
        {"talents", [&](auto done) { account.BuyTalentNodeForIntel(hero, 0, done); },
         [&] {
             return account.GetHeroTalents(hero).size() == 1;
         }},
        {"loadouts", [&](auto done) { account.UpdatePresets(2, presets, done); },
         [&] {
             return account.ActivePreset() == 2 && account.GetPresetHero(1) == hero;
         }},
    };
    for (const auto& [name, change, isThere] : cases) {
        SCOPED_TRACE(name);
        AccountCapture view;
        view.Init();
        std::vector<bool> told;
        // Evaluates the check while the event is being raised, so a change that is announced
        // before it is stored puts false into the list.
        const Engine::Action<> onChanged = [&] {
            told.push_back(isThere());
        };
        Account::OnChanged().Add(onChanged);
        change([&] { told.push_back(view.IsOutdated()); });
        // One entry comes from the event and one from the completion callback, which asks whether
        // the view has noticed the change. A missing or repeated notification fails as well,
        // because the list must have exactly two entries.
        EXPECT_THAT(told, ElementsAre(true, true));
        // The handler refers to locals of this pass of the loop, so it must be gone before they
        // are.
        Account::OnChanged().Remove(onChanged);
    }
}

TEST_F(OfflineAccountTest, PeriodicRewardIsTheDivisions) {
    account.HandleCheatCommand(Meta::CheatType::SetRating);
    Account::Rewards rewards;
    account.ClaimPeriodicReward([&](const Account::Rewards& given) { rewards = given; });
    ASSERT_EQ(rewards.size(), 1u);
    EXPECT_EQ(rewards[0].type, Meta::KitRewardType::SoftCurrency);
    EXPECT_EQ(rewards[0].amount, 1000u);
    // The 1000 of the reward are added to the starting 2000.
    EXPECT_EQ(account.SoftCurrency(), 3000);
    // The next claim is four hours away, 14400 seconds, with 5 seconds of tolerance for the clock
    // moving on during the test.
    EXPECT_NEAR(account.NextPeriodicRewardTime(), Meta::ServerTime::UtcNow() + 14400, 5) << "not again at once";
}

TEST_F(OfflineAccountTest, LoadoutsAreOverriddenWhollyOrNotAtAll) {
    const Data::HeroId before = account.GetPresetHero(0);
    // Fills all places with copies of preset 1, so that an accepted override shows in preset 0 as
    // a different hero.
    std::vector<Account::Preset> presets(account.Presets().size(), account.GetPreset(1));
    for (Account::Preset& preset : presets)
        preset.secondAbilityId = Data::AbilityId(2);
    const Data::HeroId after = presets[0].heroId;
    ASSERT_NE(before, after);
    std::vector<Account::Preset> invalid = presets;
    // Just the last preset is broken. If presets were taken over one by one, the good ones before
    // it would already have changed preset 0.
    invalid.back().heroId = {};
    account.OverridePresets(invalid);
    // A list of one valid preset is refused too, since it doesn't cover all the places.
    account.OverridePresets({presets[0]});
    EXPECT_EQ(account.GetPresetHero(0), before);
    account.OverridePresets(presets);
    EXPECT_EQ(account.GetPresetHero(0), after);
}

} // namespace
