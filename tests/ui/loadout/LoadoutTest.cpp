/*
 * Plays through the equipment screen and the pages behind its slots: weapons, operators, abilities
 * and emotions. Many tests change the served account or the configuration while a question is
 * open, as another device or newer data would, and expect the question to close or the answer to
 * be explained. Changes to the served account reach the client with Tell; what the player chose is
 * read back from the client's Account or from the served one.
 */
#include "account/Account.h"
#include "battle/BattleManager.h"
#include "battle/BattlePlayer.h"
#include "config/ids/IdExtensions.h"
#include "content/heroes/HeroData.h"
#include "content/weapons/WeaponData.h"
#include "engine/graphics/RenderTexture.h"
#include "engine/ui/UIImage.h"
#include "meta/messages/AccountSnapshot.h"
#include "servers/meta/operations/Goods.h"
#include "servers/meta/operations/Rewards.h"
#include "ui/Menus.h"
#include "ui/ServedMenus.h"
#include "ui/loadout/EquipmentScreen.h"
#include "ui/loadout/LoadoutCard.h"
#include "ui/preview/RenderCaptureManager.h"
#include "ui/preview/RenderSceneInteractions.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;

namespace {

struct LoadoutTest : ServedMenus {
    LoadoutTest() {
        Click("Loadout");
        // EXPECT and not ASSERT, which cannot be used in a constructor because it returns.
        EXPECT_EQ(Screen(), "EquipmentScreen");
    }
    // Looks up the active loadout at each call, so the result follows when he turns to another. It
    // is a reference into the account; whoever wants to compare with an earlier state has to copy
    // it.
    const AccountPreset& Preset() const { return Account::Instance().GetPreset(Account::Instance().ActivePreset()); }
};

TEST_F(LoadoutTest, AWeaponIsBoughtRaisedAndTaken) {
    EXPECT_THAT(Texts("PrimaryWeapon"), Contains("Standard Rifle"));
    Served().softCurrency = 10'000;
    Tell();
    Click("PrimaryWeapon");
    ASSERT_EQ(Screen(), "WeaponsScreen");
    Click("Heavy");
    Click("Doorman");
    EXPECT_THAT(Texts(), Contains("Level 2 / 5"));
    Click("Upgrade");
    EXPECT_THAT(Dialog(), HasSubstr("UPGRADE"));
    Click("Confirm");
    EXPECT_THAT(Texts(), Contains("Level 3 / 5"));
    Click("Upgrade");
    // The open question is about level 4, which he now has.
    ++Goods::Weapon(Served(), Data::WeaponId(3)).level; // on another device
    Tell();
    Settle();
    EXPECT_EQ(Dialog(), "") << "the next level costs something else";
    Click("Millwright");
    Click("Hailstorm");
    Click("Buy");
    // Likewise the question was about getting the weapon, and that has happened elsewhere.
    Goods::Weapon(Served(), Data::WeaponId(12)).level = 1;
    Tell();
    EXPECT_EQ(Dialog(), "") << "he would pay for its next level";
    Click("Postmaster");
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("POSTMASTER"));
    Click("Confirm");
    Click("Equip");
    EXPECT_EQ(Preset().primaryWeaponId, Data::WeaponId(11));
    Click("Home");
    EXPECT_THAT(Texts("PrimaryWeapon"), Contains("Postmaster"));
    Click("Done");
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(LoadoutTest, AWeaponIsSeenAsItIsCarried) {
    // What can be told of the live picture: how many solids were drawn, with 0 if there is no
    // drawing yet, and whether the image has a material, which stands for the outline.
    struct Seen {
        std::size_t parts;
        bool hasOutline;
    };
    const auto look = [] {
        const auto* screen = UIManager::Instance()->GetScreenInstance<UI::EquipmentScreen>();
        const auto* image = screen->GetTransform().Find("PrimaryWeapon/Picture/Live")->GetComponent<Engine::RawImage>();
        const auto* picture = static_cast<const Engine::RenderTexture*>(image->GetTexture());
        return Seen{picture && picture->Drawn() ? picture->Drawn()->solids.size() : 0, image->GetMaterial() != nullptr};
    };
    const std::size_t bare = look().parts;
    // Keeps the comparison below from passing just because nothing had been drawn.
    EXPECT_GT(bare, 0u);
    // The module is put on the weapon in the account itself, without the modules page.
    Served().modules.push_back({.id = Data::ModuleId(1), .weaponId = Data::WeaponId(1)});
    Tell();
    Settle();
    const Seen equipped = look();
    EXPECT_GT(equipped.parts, bare);
    EXPECT_FALSE(equipped.hasOutline);
    Click("PrimaryWeapon");
    Click("Home");
    EXPECT_EQ(look().parts, equipped.parts) << "also when he comes back";

    Goods::Weapon(Served(), Data::WeaponId(49)).level = 1;
    Tell();
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Lamplighter");
    Click("Equip");
    Click("Home");
    EXPECT_TRUE(look().hasOutline) << "of a premium weapon";
}

TEST_F(LoadoutTest, WhoeverBuysWhatNewerConfigurationLacksIsToldToLookAgain) {
    // Takes the record with the id 1 out of a collection. The cache must be reset after that, or a
    // lookup by id could still find it.
    const auto losesFirst = [](Data::AbstractDataCollection& records) {
        std::erase(records.elements, records.GetItem(1));
        records.ResetCache();
    };
    // Or that it has ended, where the page notices first.
    const auto isTold = testing::AnyOf(HasSubstr("Please look again"), HasSubstr("This has just ended"));
    Click("PrimaryWeapon");
    Click("Upgrade");
    // Between the question and its answer, so the confirmation meets a weapon that is gone.
    losesFirst(WeaponsDataCollection::Instance());
    Click("Confirm");
    EXPECT_THAT(Dialog(), isTold);
    Click("OK");
    Click("Home");
    Click("Operator");
    Click("Talents");
    // Here the record goes while the page is open and before anything is asked.
    losesFirst(HeroesDataCollection::Instance());
    Click("Buy");
    EXPECT_THAT(Dialog(), isTold);
}

TEST_F(LoadoutTest, NobodyIsAskedWhetherHeBuysWhatHeGotMeanwhile) {
    using Way = std::vector<std::string_view>;
    using enum Meta::KitRewardType;
    // Enough money, so that Buy leads to the question and not to what is missing.
    Served().softCurrency = 10'000;
    Tell();
    // Each pair holds the presses that lead from the equipment screen to a thing, and the reward
    // that is this same thing.
    for (const auto& [way, reward] :
         {std::pair(Way{"FirstAbility", "Mines"}, Meta::KitReward{.type = Ability, .abilityId = Data::AbilityId(26)}),
          std::pair(Way{"Emotes", "Taunts", "Wave"},
                    Meta::KitReward{.type = Emotion, .emotionId = Data::HeroEmotionId(4)}),
          std::pair(Way{"Operator", "Hat", "Uncommon"}, Meta::KitReward{.type = Hat, .hatId = Data::HatId(2)})}) {
        Open<UI::EquipmentScreen>();
        for (const std::string_view name : way)
            Click(name);
        Click("Buy");
        EXPECT_THAT(Dialog(), HasSubstr("BUY"));
        // Changes the account on the server alone; the question is still open until Tell brings
        // the news.
        Goods::Grant(*player, reward); // on another device
        Tell();
        EXPECT_EQ(Dialog(), "") << way.front();
    }
}

TEST_F(LoadoutTest, NobodyReadsThatHeLacksMoneyThatHasCome) {
    for (const int gold : {0, 10'000}) { // for which cash is sold, or not
        Served().hardCurrency = gold;
        Served().softCurrency = 0;
        Tell();
        Open<UI::EquipmentScreen>();
        Click("PrimaryWeapon");
        Click("Upgrade");
        EXPECT_THAT(Dialog(), HasSubstr("STILL MISSING"));
        Served().softCurrency = 10'000;
        Tell();
        EXPECT_EQ(Dialog(), "");
    }
}

TEST_F(LoadoutTest, EitherOfTwoWeaponsOpensTheWayToAnother) {
    // Changes the shipped record in place: either the Lamplighter (49) or the Hailstorm (12) now
    // opens the way to the Postmaster (11).
    WeaponData& postmaster = *WeaponIdExtensions::GetData(Data::WeaponId(11));
    postmaster.unlockDependency = Data::WeaponId(49);
    postmaster.additionalUnlockDependency = Data::WeaponId(12);
    Served().softCurrency = 10'000;
    Tell();
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Postmaster");
    EXPECT_THAT(Texts(), Contains(testing::AllOf(HasSubstr("Lamplighter"), HasSubstr("Hailstorm"))));
    // Fulfils the second condition and leaves the first one open, so a check of the first alone
    // would refuse the purchase.
    Goods::Weapon(Served(), Data::WeaponId(12)).level = 1;
    Tell();
    Click("Buy");
    Click("Confirm");
    // The dialog is printed with a failure, as it tells why he was refused.
    EXPECT_EQ(Account::Instance().GetWeaponLevel(Data::WeaponId(11)), 1) << Dialog();
}

TEST_F(LoadoutTest, AnotherHeroBringsWhatHeCanCarry) {
    Click("Operator");
    ASSERT_EQ(Screen(), "OperatorsScreen");
    Click("Rare");
    EXPECT_THAT(Texts("Name"), Contains(HasSubstr("Ilka")));
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("NOT ENOUGH"));
    Click("OK");
    // The account has an entry for this hero though he isn't bought yet; Find must not come back
    // empty here. What was lacking are shards and not money.
    Goods::Find(Served().heroes, Data::HeroId(4))->shards = 30;
    Tell();
    Click("Buy");
    Click("Equip");
    EXPECT_EQ(Preset().heroId, Data::HeroId(4));
    Click("Home");
    EXPECT_THAT(Texts("Operator"), Contains("Ilka"));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(LoadoutTest, BothAbilitiesStayWhenTheHeroChanges) {
    Served().heroes.push_back({.id = Data::HeroId(2), .level = 1});
    Tell();
    // A copy, as the loadout that Preset refers to changes with the presses below.
    const AccountPreset before = Preset();
    Click("Operator");
    // There and back again, so that the first hero has to find his loadout as he left it.
    for (const char* hero : {"Maren", "Castor"}) {
        Click(hero);
        Click("Equip");
        EXPECT_EQ(Preset().firstAbilityId, before.firstAbilityId);
        EXPECT_EQ(Preset().secondAbilityId, before.secondAbilityId);
    }
    EXPECT_EQ(Preset().heroId, before.heroId);
    EXPECT_GE(Account::Instance().GetPresetIndexByHeroId(Data::HeroId(2)), 0) << "they change places each time";
}

TEST_F(LoadoutTest, AnAbilityIsBoughtAndTaken) {
    Served().softCurrency = 10'000;
    Tell();
    Click("FirstAbility");
    ASSERT_EQ(Screen(), "AbilitiesScreen");
    Click("Stealth");
    Click("Buy");
    Click("Confirm");
    Click("Equip");
    EXPECT_THAT(Texts(), Contains("Equipped"));
    const Data::AbilityId taken = Preset().firstAbilityId;
    Click("Home");
    // The buttons count from 1 and ActivePreset from 0, so the second button gives 1.
    Click("Presets/2");
    EXPECT_EQ(Account::Instance().ActivePreset(), 1);
    EXPECT_NE(Preset().firstAbilityId, taken);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(LoadoutTest, ATapBesideTheHeroTurnsToTheNextLoadout) {
    // Each tap takes two rounds, an even one that presses and an odd one that releases, 0.08
    // seconds each. Three taps last about half a second and nothing settles in between, so the
    // later ones fall into the turning. The mouse is moved a step ahead of the first press.
    const auto tap = [this](Engine::Vector2 place, int times = 1) {
        Engine::Input::TellMouse(place);
        world.Step();
        for (int i = 0; i < 2 * times; ++i) {
            Engine::Input::TellMouseButton(0, i % 2 == 0);
            world.Run(0.08);
        }
        Settle();
    };
    // Each tap on the right goes one loadout on, from 0 to 3; the two on the left that follow go
    // back to 1.
    tap({940, 400}, 3); // while the table still turns
    EXPECT_EQ(Account::Instance().ActivePreset(), 3);
    tap({340, 400}, 2);
    EXPECT_EQ(Account::Instance().ActivePreset(), 1);
    tap({640, 400});
    EXPECT_EQ(Screen(), "OperatorsScreen") << "of whom he has tapped";
    // Once to leave the operators and once more to leave the equipment screen.
    Press(Engine::Key::Escape);

    Press(Engine::Key::Escape);
    Settle();
    const auto* turntable =
        UI::RenderCaptureManager::Instance()->GetSceneInteractionsController<UI::RenderSceneInteractionsMainMenu>(
            UI::ERenderSceneType::Dynamic_MainMenu);
    ASSERT_TRUE(turntable);
    // The second loadout is active at this point, and still the table stands at 0.
    EXPECT_NEAR(turntable->CircleAngle(), 0, 0.01) << "the start screen's hero stands in front";
    Click("Loadout");
    tap({340, 400});
    EXPECT_EQ(Account::Instance().ActivePreset(), 0);

    // A swipe by hand: press, move 200 to the left from where the last tap was, release. The news
    // arrives while the button is held, and the swipe must still lead from loadout 0 to 1.
    Engine::Input::TellMouseButton(0, true);
    world.Step();
    Engine::Input::TellMouse({140, 400}, {-200, 0});
    world.Step();
    Tell();
    Engine::Input::TellMouseButton(0, false);
    Settle();
    EXPECT_EQ(Account::Instance().ActivePreset(), 1) << "whatever news came while he swiped";
}

TEST_F(LoadoutTest, ASlotTellsOfNewsBehindIt) {
    // Asks for the dot's own flag, whether or not its parents are shown.
    const auto hasDot = [](const char* slot) {
        const auto* screen = UIManager::Instance()->GetScreenInstance<UI::EquipmentScreen>();
        return screen->GetTransform().Find(std::string(slot) + "/Alert")->IsActiveSelf();
    };
    EXPECT_FALSE(hasDot("Operator"));
    // Plenty for a higher level, which is news of the operator and of no other slot.
    Goods::Find(Served().heroes, Data::HeroId(1))->shards = 1000;
    Tell();
    EXPECT_TRUE(hasDot("Operator"));
    EXPECT_FALSE(hasDot("PrimaryWeapon"));

    // The gravity gun is a secondary weapon of the launchers' class.
    Goods::Weapon(Served(), Data::WeaponId(50)).level = 1;
    Served().weaponSkins.push_back({.weaponClass = Data::WeaponClass(7), .skinData = {.id = 1, .isUnlocked = true}});
    Tell();
    EXPECT_TRUE(hasDot("SecondaryWeapon"));
    EXPECT_FALSE(hasDot("PrimaryWeapon"));

    Click("SecondaryWeapon");
    Click("Classes/Heavy");
    // Collects the weapons whose cards are both visible and marked. Cards with a disabled canvas
    // are passed over, so that one that isn't seen cannot add an id.
    std::vector<int> marked;
    for (const auto* card :
         UIManager::Instance()->CurrentScreen()->GetSceneObject().GetComponentsInChildren<UI::LoadoutCard>())
        if (card->CanvasEnabled() && card->GetTransform().Find("Alert")->IsActiveSelf())
            marked.push_back(card->Data().As<const WeaponData>()->id);
    EXPECT_THAT(marked, testing::ElementsAre(50)) << "the way to the skin goes on at its weapon";
}

TEST_F(LoadoutTest, OnlyFilledPlacesOfTheWheelAreChosen) {
    // Three places are filled, and the buttons of the wheel count from 1.
    Served().equippedEmotions = {1, 2, 3};
    Tell();
    Click("Emotions");
    Click("Wheel/2");
    EXPECT_THAT(Texts("Advice"), Contains(HasSubstr("for this place")));
    // This is emotion 1, which is on the wheel already. Chosen for place 2 it trades places with
    // emotion 2, so {1, 2, 3} becomes {2, 1, 3}, and nothing is there twice.
    Click("Great!");
    EXPECT_THAT(Served().equippedEmotions, testing::ElementsAre(2, 1, 3)) << "they change places";
    Click("Wheel/7");
    Click("I’ll get you!");
    EXPECT_THAT(Served().equippedEmotions, testing::ElementsAre(2, 1, 3)) << "an empty place stays empty";
    EXPECT_EQ(Dialog(), "");

    // No record has the id 9999. Emotion 2 goes from place 2 to place 3, and the unknown id takes
    // the place that it left rather than being dropped.
    Served().equippedEmotions = {1, 2, 9999};
    Tell();
    Click("Wheel/3");
    Click("I’ll get you!");
    EXPECT_THAT(Served().equippedEmotions, testing::ElementsAre(1, 9999, 2))
        << "what was there is no longer in the game";
}

} // namespace
