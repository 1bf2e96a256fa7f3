/*
 * Plays through what belongs to the things of a loadout: outfits, talents, levels, modules, skins,
 * variants and the wheel of emotions. The fixture gives the account money and plans, opens the
 * loadout, and at the end expects a log without errors. The tests press their way to a page and
 * then often disturb it: they hold back or drop answers, break the line, change the account as
 * another device would, or alter the configuration records while a question is open. Results are
 * read from the client's Account, from the served one, or from the texts on the screen.
 */
#include "account/Account.h"
#include "account/AccountActions.h"
#include "account/KitReward.h"
#include "battle/BattleManager.h"
#include "characters/Character.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/abilities/AbilityData.h"
#include "content/cosmetics/HeroEmotionData.h"
#include "content/heroes/HeroData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/weapons/ModuleData.h"
#include "core/audio/Ears.h"
#include "engine/device/Device.h"
#include "engine/device/Storage.h"
#include "engine/json/FieldsJson.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/UIImage.h"
#include "guide/Operation.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "servers/meta/operations/Goods.h"
#include "session/ClientManager.h"
#include "ui/Films.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/loadout/WeaponModuleViews.h"
#include "ui/popups/PopupMessageManager.h"
#include "weapons/AbstractWeapon.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// What belongs to the things of a loadout, bought and chosen in the shipped menu.
struct LooksAndUpgradesTest : ServedMenus {
    // Plans of two rarities and 10,000 soft currency pay for most of what is bought below. Tell
    // comes before the press, so the loadout opens with them.
    LooksAndUpgradesTest() {
        for (const auto rarity : {Meta::ItemRarity::Common, Meta::ItemRarity::Uncommon})
            Served().intels.push_back({.rarity = rarity, .amount = 20});
        Served().softCurrency = 10'000;
        Tell();
        Click("Loadout");
    }
    // Applies to each test here without a line of its own. A test that provokes a refusal on
    // purpose has to call ForgetLog before it ends.
    ~LooksAndUpgradesTest() override { EXPECT_THAT(world.Errors(), testing::IsEmpty()); }
};

TEST_F(LooksAndUpgradesTest, AnOutfitIsPutOn) {
    // Given and not bought, as the test is about wearing it.
    Served().heroSkins.push_back({.id = 7, .isUnlocked = true});
    Tell();
    Click("Operator");
    Click("Skin");
    ASSERT_EQ(Screen(), "OperatorSkinScreen");
    Click("Uncommon");
    Click("Equip");
    EXPECT_EQ(Account::Instance().GetSelectedHeroSkin(Data::HeroId(1)), Data::HeroSkinId(7));
    EXPECT_THAT(Texts(), Contains("Equipped"));
    Click("Home");
    EXPECT_THAT(Texts("Skin"), Contains(HasSubstr("Harbour Master")));
}

TEST_F(LooksAndUpgradesTest, WhoLacksOutfitsIsLedToWhereTheyAreSold) {
    Click("Operator");
    Click("Skin");
    // With nothing to choose from, the press asks a question in place of opening the page.
    EXPECT_THAT(Dialog(), HasSubstr("only one outfit"));
    Click("Confirm");
    EXPECT_EQ(Screen(), "ShopScreen");
    EXPECT_THAT(Texts("ShopScreen"), Contains("Wardrobe"));
}

TEST_F(LooksAndUpgradesTest, TalentsAreLearntInTheirOrder) {
    Click("Operator");
    Click("Talents");
    ASSERT_EQ(Screen(), "TalentsScreen");
    EXPECT_THAT(Texts("TalentsScreen"), Contains(testing::StartsWith("Colours: "))) << "he is asked about them";
    Click("Buy");
    EXPECT_THAT(Texts("BuyTalentsPopup"), Contains(HasSubstr("Buy Colours for")));
    // Buys the node; without it there would be no choice to make below.
    Click("BuyTalentsPopup/Body/Left");
    // The talents of a hero are a list with one number for each node: 0 for the first choice and 1
    // for the second. The press changes what the page shows, while the account keeps its 0 for
    // now.
    Click("Talents/Second");
    EXPECT_THAT(Account::Instance().GetHeroTalents(Data::HeroId(1)), testing::ElementsAre(0)) << "sent a moment later";
    // Leaving the page sends the choice if that hasn't happened yet.
    Click("Home");
    EXPECT_EQ(Screen(), "OperatorsScreen");
    EXPECT_THAT(Account::Instance().GetHeroTalents(Data::HeroId(1)), testing::ElementsAre(1));
    EXPECT_THAT(Texts("Talents"), Contains(testing::StartsWith("1 / ")));
    Click("Talents");
    Click("Talents/First");
    // Leaves the page without its own way back, and the choice must be sent all the same.
    UIManager::Instance()->ActivateStartScreen(); // by the side menu
    Settle();
    EXPECT_THAT(Account::Instance().GetHeroTalents(Data::HeroId(1)), testing::ElementsAre(0));
}

TEST_F(LooksAndUpgradesTest, APickedTalentOutlastsAGameThatIsClosedThere) {
    Served().heroes.front().talents = {0};
    Tell();
    Click("Operator");
    Click("Talents");
    Click("Talents/Second");
    // He stays on the page; the time alone must be enough for the choice to be sent.
    world.Run(2);
    EXPECT_THAT(Served().heroes.front().talents, testing::ElementsAre(1));
}

TEST_F(LooksAndUpgradesTest, ATalentThatIsTakenBackBeforeTheAnswerCameIsNotKept) {
    Served().heroes.front().talents = {0};
    Tell();
    Click("Operator");
    Click("Talents");
    // Holds the answer back, so that the second choice is still under way when he returns to the
    // first.
    server.Stall<Meta::ChangeTalentsRequest>();
    Click("Talents/Second");
    world.Run(2);
    // This is what the account had at the start. A page that compared with that alone would find
    // nothing to send, and the server would keep the 1.
    Click("Talents/First");
    Click("Home");
    server.Release();
    // Leaving may have to wait for the answer, so the screen is given some time.
    ASSERT_TRUE(RunUntil([] { return Screen() == "OperatorsScreen"; }, 10));
    EXPECT_THAT(Served().heroes.front().talents, testing::ElementsAre(0));
}

TEST_F(LooksAndUpgradesTest, ATalentThatWasNotKeptAsAMatchBeganIsToldOfAfterIt) {
    Served().heroes.front().talents = {0};
    Tell();
    Click("Operator");
    Click("Talents");
    // The request gets lost, so the choice is not kept and the player has to hear of it.
    server.Drop<Meta::ChangeTalentsRequest>();
    Click("Talents/Second");
    UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG); // as his squad's
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
    // Long enough for the failure to be noticed during the match.
    world.Run(15);
    // Both names in one text: it equals "GameScreen" only if no popup is open.
    EXPECT_EQ(Screen() + Popup(), "GameScreen") << "what he presses belongs to the match";
    ClientManager::Instance()->LeaveMatch();
    // What was held back during the match is told once he is out of it.
    EXPECT_TRUE(RunUntil([] { return Dialog().starts_with("This didn’t work"); }, 20));
}

TEST_F(LooksAndUpgradesTest, WhoseLineBreaksOverATalentIsNotToldThatItDidNotWork) {
    Click("Operator");
    Click("Talents");
    Click("Buy");
    // The purchase must still be without an answer when the line breaks.
    server.Stall<Meta::BuyTalentNodeForIntelRequest>();
    Click("BuyTalentsPopup/Body/Left");
    server.Disconnect(*player);
    Settle();
    // The message is about the line, not about the purchase, and it goes by itself when the line
    // is back.
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
    EXPECT_TRUE(RunUntil([] { return Dialog().empty(); }, 10)) << "it is there again";
}

TEST_F(LooksAndUpgradesTest, TalentsPickedOnAnotherDeviceStay) {
    // Two nodes, both with the first choice.
    Served().heroes.front().talents = {0, 0};
    Tell();
    Click("Operator");
    Click("Talents");
    Click("Talents/Second");
    // He has changed the first node on this page and the other device the second. Both must last,
    // giving {1, 1}; sending the whole list as this page knew it would undo the second.
    Served().heroes.front().talents = {0, 1};
    Tell();
    Click("Home");
    EXPECT_THAT(Account::Instance().GetHeroTalents(Data::HeroId(1)), testing::ElementsAre(1, 1));
}

TEST_F(LooksAndUpgradesTest, WithoutAConnectionTalentsAreLeftAsTheyWere) {
    Served().heroes.front().talents = {0};
    Tell();
    Click("Operator");
    Click("Talents");
    Click("Talents/Second");
    LoseConnection(*this);
    // He leaves with a choice that can't be sent. He is told so, and after that the page closes
    // nevertheless.
    Press(Engine::Key::Escape);
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("connection"));
    Click("Ok");
    EXPECT_EQ(Screen(), "OperatorsScreen");
    Click("Talents");
    EXPECT_EQ(Screen(), "TalentsScreen") << "they can still be looked at";
}

TEST_F(LooksAndUpgradesTest, TwoQuickPressesRaiseAnOperatorByOneLevel) {
    Served().heroes.front().level = 2;
    // The next level costs 30, and the 5 left over don't pay for another. A second press that
    // counted would therefore ask for what is missing.
    Served().heroes.front().shards = 30 + 5;
    Tell();
    Click("Operator");
    Click("OperatorsScreen/Buy", 2);
    EXPECT_EQ(Served().heroes.front().level, 3);
    EXPECT_EQ(Dialog(), "") << "nothing is missing for what he wanted";
    // Whatever blocks presses during the purchase must be lifted again.
    EXPECT_FALSE(Engine::EventSystem::IgnoresPresses()) << "he goes on to something else";
}

TEST_F(LooksAndUpgradesTest, ShardsRaiseAnOperatorAsFarAsTheyGo) {
    // The offer comes as the loadout is opened, so he has to leave it first.
    Click("Home");
    Meta::Account::Hero& castor = Served().heroes.front();
    castor.level = 2;
    // 30 lead to level 3 and 40 more to level 4; the 5 that remain are too few for level 5.
    castor.shards = 30 + 40 + 5;
    Served().heroes.push_back({.id = Data::HeroId(2), .shards = 1000, .level = 1});
    Tell();
    Click("Loadout");
    ASSERT_EQ(Popup(), "AutoUpgradePopup");
    EXPECT_THAT(Texts("AutoUpgradePopup"), testing::IsSupersetOf({HasSubstr("can reach level 4"), HasSubstr("+120"),
                                                                  HasSubstr("more for level 5")}));
    // One of the two levels was raised elsewhere, with its 30 shards spent. The open popup has to
    // follow: it still promises level 4, but half the gain, +60 and not +120.
    Served().heroes.front().level = 3; // on another device
    Served().heroes.front().shards = 40 + 5;
    Tell();
    EXPECT_THAT(Texts("AutoUpgradePopup"), testing::IsSupersetOf({HasSubstr("can reach level 4"), HasSubstr("+60")}));
    Click("AutoUpgradePopup/Body/Upgrade");
    EXPECT_EQ(Served().heroes.front().level, 4);
    EXPECT_EQ(Served().heroes.front().shards, 5);
    // The popup closes after the purchase and comes again for the next operator who can rise.
    ASSERT_TRUE(RunUntil([] { return Popup() == "AutoUpgradePopup"; }, 4));
    Settle();
    EXPECT_THAT(Texts("AutoUpgradePopup"), Contains(HasSubstr("Maren"))) << "the next one's turn";
    EXPECT_THAT(Texts("AutoUpgradePopup"), testing::Not(Contains(HasSubstr("Get more"))))
        << "he reaches the last level";
    Click("AutoUpgradePopup/Body/Close");
    EXPECT_EQ(Popup(), "");
    // Going to another page and back opens the loadout anew, which must not repeat the offer.
    Click("PrimaryWeapon");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Popup(), "") << "he has declined";
}

TEST_F(LooksAndUpgradesTest, AFewAdvertisementsBringShardsAndThenTheyPause) {
    Films::Begin();
    Served().heroShardsMatchIsPlayed = true;
    Tell();
    Click("Castor");
    // The answer to the claim is held back and then the line breaks, so the client can't know
    // whether the reward was given.
    server.Stall<Meta::ClaimHeroShardsAdsRewardRequest>();
    Click("Watch an ad");
    server.Disconnect(*player);
    world.Run(10);
    // Tries the same claim again. The server has counted it already and says so, which is not a
    // failure.
    Click("Body/Confirm");
    EXPECT_EQ(Dialog(), "You have this reward already.") << "a film pays once, also when its answer got lost";
    Click("Body/Ok");
    // With the one above these make three films, after which there is a pause.
    for (int i = 0; i < 2; ++i) {
        Click("Watch an ad");
        SeeRewards();
    }
    EXPECT_THAT(Texts("OperatorsScreen"), Contains(HasSubstr("Again in")));
    // Four hours later the next film can be seen.
    Advance(4 * 3600);
    Click("Watch an ad");
    EXPECT_EQ(Screen(), "KitOpeningScreen");
}

TEST_F(LooksAndUpgradesTest, APremiumWeaponIsBoughtInASale) {
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Lamplighter");
    EXPECT_THAT(Texts(), testing::IsSupersetOf({HasSubstr("-20%"), HasSubstr("for each kill")}));
    Click("Buy");
    Click("Confirm");
    // The price of 3,500 less 20 % is 2,800.
    EXPECT_EQ(Served().softCurrency, 10'000 - 2'800);
}

TEST_F(LooksAndUpgradesTest, ASaleInAnotherCurrencyLeavesAWeaponAtItsPrice) {
    // The weapon's price is in soft currency and this sale in hard currency, so the sale doesn't
    // apply and the full 3,500 are due.
    Engine::FromJson(Engine::Json::Parse(R"({"_salePrice": {"type": "Hard", "_value": 90}})"),
                     *WeaponIdExtensions::GetData(Data::WeaponId(49)));
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Lamplighter");
    Click("Buy");
    Click("Confirm");
    EXPECT_EQ(Served().softCurrency, 10'000 - 3'500);
}

TEST_F(LooksAndUpgradesTest, WhatSomebodyMayWearIsSeenInFull) {
    PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    // Each case is a way to open the popup and a name that must be read in it.
    const std::pair<std::function<void()>, std::string> cases[] = {
        {[&] { popups.TryToShowHatPopup(Data::HatId(1)); }, "Cap"},
        {[&] { popups.TryToShowHeroEmotionPopup(Data::HeroEmotionId(4)); }, "Wave"},
        {[&] { popups.TryToShowHeroSkinPopup(Data::HeroSkinId(7)); }, "Harbour Master"}};
    for (const auto& [show, name] : cases) {
        show();
        Settle();
        EXPECT_THAT(Texts("OperatorPopup"), Contains(HasSubstr(name)));
        Click("OperatorPopup/Body/Close");
        EXPECT_EQ(Popup(), "");
    }
    // The next one at once, while the last one still fades.
    cases[0].first();
    Settle();
    // The reference is kept over the next showing, and the picture is looked for in this same
    // object: the popup is used again. What the fading one clears away must not take the new
    // picture with it.
    UI::AbstractPopupMessage& popup = *popups.VisiblePopup();
    popup.Close(false);
    cases[1].first();
    Settle();
    const auto images = popup.GetSceneObject().GetComponentsInChildren<Engine::RawImage>();
    EXPECT_TRUE(std::ranges::any_of(images, &Engine::RawImage::GetTexture)) << "he isn't there";
}

TEST_F(LooksAndUpgradesTest, WhatATournamentBansIsMarkedForItsMatchAlone) {
    Served().heroes.push_back({.id = Data::HeroId(2), .level = 1});
    Tell();
    // Handed over by its address, so it is declared here, where it lives until the test ends.
    Meta::TournamentMatch match;
    // One who is in the active loadout and one who isn't, so that both the slot and the list are
    // checked.
    for (const int hero : {1, 2})
        match.choices.push_back({.type = Meta::TournamentMatchChoiceType::HeroBan, .heroId = Data::HeroId(hero)});
    UIManager::Instance()->ActivateEquipmentScreen(&match);
    Settle();
    EXPECT_THAT(Texts("Operator"), Contains("Banned"));
    Click("Operator");
    Click("Maren");
    EXPECT_THAT(Texts(), Contains("Banned"));
    // After this the loadout is opened without a match, and the bans must not linger.
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    Click("Loadout");
    EXPECT_THAT(Texts("Operator"), Not(Contains("Banned")));
    Click("EquipmentScreen/Operator");
    Click("Maren");
    EXPECT_THAT(Texts(), Not(Contains("Banned")));
}

TEST_F(LooksAndUpgradesTest, AModuleGoesFromOneWeaponToAnother) {
    // A second rifle that can carry the same module.
    Served().primaryWeapons.push_back({.id = Data::WeaponId(9), .level = 3});
    Tell();
    // Starts from the list of weapons, so the caller has to be there. A failing ASSERT leaves the
    // lambda and not the test.
    const auto openModulesOf = [this](std::string_view weapon) {
        Click(weapon);
        Click("Modules");
        ASSERT_EQ(Screen(), "WeaponModulesScreen");
    };
    Click("PrimaryWeapon");
    openModulesOf("Standard Rifle");
    Click("Buy");
    // The key answers the question that the press on Buy has opened.
    Press(Engine::Key::Return);
    // What can be put back at once is done without a question.
    Click("Mount");
    EXPECT_EQ(Account::Instance().GetWeaponMountedModule(Data::WeaponId(1), 0), Data::ModuleId(1));
    Click("Unmount");
    EXPECT_FALSE(Account::Instance().GetWeaponMountedModule(Data::WeaponId(1), 0).IsValidValue());
    Click("Mount");
    Click("Home");
    EXPECT_THAT(Texts("Modules"), Contains("1 / 3"));

    openModulesOf("Corsair Carbine");
    EXPECT_THAT(Texts("About"), Contains(HasSubstr("It is on your")));
    // The module exists once and sits on the other rifle. Taking it from there changes something
    // that he doesn't see here, hence the question.
    Click("Unmount");
    Click("ModulePopup/Body/Yes");
    Click("Mount");
    EXPECT_EQ(Account::Instance().GetWeaponMountedModule(Data::WeaponId(9), 0), Data::ModuleId(1));
    // It has moved and was not doubled.
    EXPECT_FALSE(Account::Instance().GetWeaponMountedModule(Data::WeaponId(1), 0).IsValidValue());

    // One press puts another in its place.
    Served().modules.push_back({.id = Data::ModuleId(2)});
    Tell();
    // Opens the page with the new module chosen already, while the first one still sits in its
    // place.
    UIManager::Instance()->ActivateWeaponModulesScreen(Data::WeaponId(9), Data::ModuleId(2));
    Settle();
    EXPECT_THAT(Texts("About"), Contains(HasSubstr("replace")));
    Click("Mount");
    EXPECT_EQ(Account::Instance().GetWeaponMountedModule(Data::WeaponId(9), 0), Data::ModuleId(2));
}

TEST_F(LooksAndUpgradesTest, AModuleNeedsNoneThatNewerConfigurationLacks) {
    LetConfigurationRest();
    ModulesDataCollection& modules = ModulesDataCollection::Instance();
    // The second module would come after this one. With the first gone from the configuration he
    // could never fulfil that, so it must be for sale at once.
    std::erase(modules.elements, modules.GetItem(Data::ModuleId(1)));
    modules.ResetCache();
    Click("PrimaryWeapon");
    Click("Modules");
    Click("Buy");
    Press(Engine::Key::Return);
    Settle();
    EXPECT_TRUE(Account::Instance().IsWeaponModuleUnlocked(Data::ModuleId(2)));
}

TEST_F(LooksAndUpgradesTest, ModulesSpreadOverAnotherWindow) {
    Click("PrimaryWeapon");
    Click("Modules");
    const auto& screen = UIManager::Instance()->CurrentScreen()->GetSceneObject();
    // The distance between the outermost modules by their anchored positions. Both ends start at
    // 0, so the origin is counted in.
    const auto spread = [&] {
        float left = 0, right = 0;
        for (const auto* module :
             screen.GetTransform().Find("Tree")->GetSceneObject().GetComponentsInChildren<UI::WeaponModuleView>()) {
            const float x = module->GetRectTransform().AnchoredPosition().x;
            left = std::min(left, x);
            right = std::max(right, x);
        }
        return right - left;
    };
    const float before = spread();
    // The page stays open while the window grows and has to arrange itself anew.
    Engine::Device::Info().screenWidth = 1600;
    Settle();
    const float after = spread();
    EXPECT_GT(after, before);
    Click("Home");
    Click("Modules");
    // Exactly equal, as a page that adapts and one that is built at this width must come to the
    // same arrangement.
    EXPECT_EQ(spread(), after) << "as if it were opened there";
}

TEST_F(LooksAndUpgradesTest, WhoLacksPlansForAModuleIsLedToThem) {
    // No plans at all, so the question offers the way to the shop in place of a purchase.
    Served().intels.clear();
    Tell();
    Click("PrimaryWeapon");
    Click("Modules");
    Click("Buy");
    Click("ModulePopup/Body/Yes");
    ASSERT_EQ(Screen(), "ShopScreen");
    EXPECT_THAT(Texts("Pages"), Contains("Blueprints"));
    EXPECT_THAT(Texts("Choices"), testing::Not(testing::IsEmpty())) << "of the kind that he lacks";
    Press(Engine::Key::Escape); // the choices
    Press(Engine::Key::Escape);
    Click("Intels/Add");
    EXPECT_THAT(Texts("Pages"), Contains("Blueprints")) << "as from every other balance";
}

TEST_F(LooksAndUpgradesTest, WhoHasSpentHisPlansOnAnotherDeviceMeanwhileReadsWhatIsMissing) {
    const std::vector<Meta::Account::Intel> plans = Served().intels;
    // Empties the plans on the server while the question is open and does not call Tell. The
    // client still believes that he can pay and learns otherwise from the refusal. The popup then
    // has to show what is missing, and to close once the plans are back.
    const auto buy = [&](const char* popup, const char* yes) {
        Click("Buy");
        Served().intels.clear();
        Click(yes);
        EXPECT_EQ(Dialog(), "");
        EXPECT_THAT(Texts(popup), Contains(HasSubstr("0 / "))) << popup;
        Served().intels = plans;
        Tell();
        Settle();
        EXPECT_EQ(Popup(), "") << "he has enough again";
        Click("Home");
    };
    Click("Operator");
    Click("Talents");
    buy("BuyTalentsPopup", "BuyTalentsPopup/Body/Left");
    Click("Home");
    Click("PrimaryWeapon");
    Click("Modules");
    buy("ModulePopup", "ModulePopup/Body/Yes");
    world.ForgetLog(); // which has the refusal
}

TEST_F(LooksAndUpgradesTest, NobodyPaysMorePlansThanHeHasRead) {
    Click("Operator");
    Click("Talents");
    Click("Buy");
    const Data::TalentTreeId tree = HeroIdExtensions::GetData(Data::HeroId(1))->TalentTree();
    // The lookup gives a const record, but the test needs to change it in place to stand for new
    // data.
    auto& node = const_cast<TalentNode&>(*TalentTreeIdExtensions::GetData(tree)->GetNode(0));
    Engine::FromJson(Engine::Json::Parse(R"({ "_priceInIntels": 19 })"), node); // newer configuration
    // The price under the question is no longer the one that he read, so the question closes and
    // he has to ask again.
    Settle();
    EXPECT_EQ(Popup(), "");
    UIManager::Instance()->ActivateWeaponModulesScreen(Data::WeaponId(1), Data::ModuleId(1));
    Settle();
    Click("Buy");
    // Modules have their price in one shared configuration and not in their own record, so this
    // changes it for the page that is open.
    ++ModulesConfig::Instance().weaponModulePriceValueInIntels;
    Settle();
    EXPECT_EQ(Popup(), "");
}

TEST_F(LooksAndUpgradesTest, APageClosesOnceNewerConfigurationLacksWhatItIsAbout) {
    const Data::WeaponId weapon(9);
    UIManager::Instance()->ActivateWeaponModulesScreen(weapon, Data::ModuleId(2));
    Settle();
    ASSERT_EQ(Screen(), "WeaponModulesScreen");
    // The second loadout, whose hero is about to disappear.
    const Data::HeroId hero = Account::Instance().GetPresetHero(1);
    auto& weapons = WeaponsDataCollection::Instance().elements;
    auto& heroes = HeroesDataCollection::Instance().elements;
    // Copies of the lists, to put them back below.
    const auto allWeapons = weapons, allHeroes = heroes;
    std::erase(weapons, WeaponIdExtensions::GetData(weapon));
    std::erase(heroes, HeroIdExtensions::GetData(hero));
    // The patch is made while the two records are missing, so it describes a configuration without
    // them. The lists are restored right after, so that the client still has both until the patch
    // reaches it.
    const std::vector<std::uint8_t> newest = DataUpdateManager::dataPatch().Create();
    weapons = allWeapons;
    heroes = allHeroes;
    ASSERT_TRUE(server.Configure({.sha1 = "newest", .data = newest}));
    // The page is about a weapon that no longer exists, so the player is brought back to the
    // start.
    EXPECT_TRUE(RunUntil([] { return Screen() == "StartScreen"; }, 30));
    Settle();
    EXPECT_THAT(Dialog(), HasSubstr("ended"));
    EXPECT_TRUE(HeroIdExtensions::GetData(Account::Instance().GetPresetHero(1))) << "somebody else takes his loadout";
}

TEST_F(LooksAndUpgradesTest, AWeaponGetsASkinAndACollectibleVariant) {
    // A skin belongs to a class of weapons, here the one of the Standard Rifle, while the variant
    // is held by its id alone.
    Served().weaponSkins.push_back({Data::WeaponClass(3), {.id = 1, .isUnlocked = true}});
    Served().collectibles.push_back(1);
    Tell();
    Click("PrimaryWeapon");
    Click("WeaponsScreen/Ways/Skin");
    ASSERT_EQ(Screen(), "WeaponSkinScreen");
    Click("Uncommon");
    Click("Equip");
    EXPECT_EQ(Account::Instance().GetSelectedWeaponSkin(Data::WeaponId(1)), Data::WeaponSkinId(1));
    // Asks for the description that a purchase of the next level would show, without opening it.
    const UI::DialogThing upgraded = UI::Purchase{.weaponId = Data::WeaponId(1)}.Thing();
    EXPECT_EQ(upgraded.reward->skinId, Data::WeaponSkinId(1)) << "the question shows it as he has it";
    Click("Home");
    Click("Collectible");
    ASSERT_EQ(Screen(), "CollectibleWeaponScreen");
    Click("The Heirloom");
    Click("Equip");
    EXPECT_EQ(Account::Instance().GetCollectibleWeaponId(Data::WeaponId(1)), Data::CollectibleWeaponId(1));
    Click("Home");
    EXPECT_THAT(Texts("Collectible"), Contains(HasSubstr("The Heirloom")));
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    EXPECT_THAT(Texts("StartScreen"), Contains(HasSubstr("The Heirloom")));
    // Edits a copy and hands it back as a whole. The rifle with the variant moves to the second
    // loadout, which is then made active, so the start screen has to find the name by the weapon
    // and not by the place.
    std::vector<AccountPreset> loadouts = Account::Instance().Presets();
    std::swap(loadouts[0].primaryWeaponId, loadouts[1].primaryWeaponId);
    AccountActions::Instance().UpdatePresets(1, loadouts);
    AccountActions::Instance().SetActivePreset(1);
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    EXPECT_THAT(Texts(), Contains(testing::ContainsRegex("your own: .*The Heirloom")));
}

TEST_F(LooksAndUpgradesTest, RiflesWithOneVariantAreToldApart) {
    Served().collectibles.push_back(1);
    Served().primaryWeapons.push_back({.id = Data::WeaponId(9), .level = 1});
    // Every rifle of this class gets the same variant. If that gave the name, two rifles would
    // read alike; the checks below want the name of the weapon itself.
    for (Meta::Account::Weapon& weapon : Served().primaryWeapons)
        if (WeaponIdExtensions::GetData(weapon.id)->classType == Data::WeaponClass(3))
            weapon.collectibleId = Data::CollectibleWeaponId(1);
    // On the Standard Rifle, so the page of the other rifle has to name where the module is.
    Served().modules.push_back({.id = Data::ModuleId(1), .weaponId = Data::WeaponId(1)});
    Tell();
    std::vector<AccountPreset> loadouts = Account::Instance().Presets();
    loadouts[0].primaryWeaponId = Data::WeaponId(9);
    AccountActions::Instance().UpdatePresets(0, loadouts);
    Click("PrimaryWeapon");
    EXPECT_THAT(Texts("List"), Contains("Corsair Carbine"));
    Click("Modules");
    EXPECT_THAT(Texts("About"), Contains(testing::ContainsRegex("on your .*Standard Rifle")));
    UIManager::Instance()->ActivateStartScreen();
    Settle();
    EXPECT_THAT(Texts(), Contains(testing::ContainsRegex("your own: .*Corsair Carbine")));
}

TEST_F(LooksAndUpgradesTest, AWeaponGrowsByWhatTheQuestionTold) {
    Goods::Weapon(Served(), Data::WeaponId(3)).level = 2;
    // A mounted module, so that the numbers must also agree when the weapon isn't bare.
    Served().modules.push_back({.id = Data::ModuleId(2), .weaponId = Data::WeaponId(3)});
    Tell();
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Doorman");
    // The number after the plus sign; stoi takes the sign along and stops at the bracket, so the
    // example gives 89. A line about damage without a plus would throw, as substr gets a position
    // past the end.
    const auto added = [] { // "Damage 720 (+89)"
        for (const std::string& text : Texts())
            if (text.starts_with("Damage"))
                return std::stoi(text.substr(text.find('+')));
        return 0;
    };
    const int before = added();
    Click("Upgrade");
    const std::string question = Dialog();
    Click("Confirm");
    // What the page adds afterwards is what it added before and what the question promised: with
    // 89 before and +30 in the question it must be 119.
    EXPECT_EQ(added(), before + std::stoi(question.substr(question.find('+'))));
}

TEST_F(LooksAndUpgradesTest, AWeaponGrowsForWhoHasItAndOnceHadTheRating) {
    WeaponData& weapon = *WeaponIdExtensions::GetData(Data::WeaponId(3));
    weapon.unlockDependency = Data::WeaponId(49); // which he lacks
    // The list counts from 0, so this is the step to level 3.
    weapon.upgrades.at(2).minPlayerRating = 200;
    // A reference into the served account, so the level read at the end is the server's.
    auto& owned = Goods::Weapon(Served(), weapon.WeaponId());
    owned.level = 2;
    // He has 180 now and the step needs 200, but he has claimed a reward for 250, so he once had
    // enough. The weapon he lacks doesn't matter either, as that condition is for getting this one
    // and he has it.
    Served().maxClaimedRatingReward = 250;
    Served().rating = 180;
    Tell();
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Doorman");
    Click("Upgrade");
    Click("Confirm");
    EXPECT_EQ(owned.level, 3);
}

TEST_F(LooksAndUpgradesTest, WhoseLevelOrRatingIsTooLowForAWeaponReadsWhatItNeeds) {
    // Finds the record at each call and keeps no reference to it.
    const auto first = []() -> WeaponData::UpgradeData& { // newer configuration makes them anew
        return WeaponIdExtensions::GetData(Data::WeaponId(49))->upgrades.front();
    };
    first().minPlayerLevel = 90;
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Lamplighter");
    Click("Buy");
    EXPECT_EQ(Dialog(), "Reach level 90");
    Click("Ok");
    first().minPlayerRating = 900;
    Tell();
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("rating of"));
    // The client knows the conditions itself, so nothing was sent to the server.
    EXPECT_EQ(server.Count<Meta::BuyItemLevelRequest>(), 0);
}

TEST_F(LooksAndUpgradesTest, WhoIsAskedAsNewerConfigurationRaisesTheLevelReadsIt) {
    LetConfigurationRest();
    Served().softCurrency = Served().hardCurrency = 100'000;
    Tell();
    Click("PrimaryWeapon");
    Click("Heavy");
    Click("Lamplighter");
    Click("Buy");
    EXPECT_THAT(Dialog(), HasSubstr("BUY"));
    // Raised after the question was opened and before it is answered, so the page could not have
    // told him earlier.
    WeaponIdExtensions::GetData(Data::WeaponId(49))->upgrades.front().minPlayerLevel = 90;
    Click("Confirm");
    EXPECT_EQ(Dialog(), "Reach level 90");
    Click("Ok");
    Click("Home");
    Click("FirstAbility");
    Click("Upgrade1");
    // Whichever upgrade the open question is about, its first level now needs 80.
    for (AbilityData::Upgrade& upgrade : AbilityIdExtensions::GetData(Data::AbilityId(1))->upgrades)
        upgrade.levels.front().minPlayerLevel = 80;
    Click("Confirm");
    EXPECT_EQ(Dialog(), "Reach level 80");
    world.ForgetLog(); // which has the refusals
}

TEST_F(LooksAndUpgradesTest, AnAbilityIsUpgraded) {
    Click("FirstAbility");
    const std::vector<std::string> before = Texts("Properties");
    // Listens from here on, so the sound must come from the presses below.
    const Ears ears;
    Click("Upgrade1");
    EXPECT_THAT(Dialog(), HasSubstr("UPGRADE"));
    EXPECT_FALSE(ears.Hears("LevelUp")) << "nothing is bought yet";
    Click("Confirm");
    EXPECT_TRUE(ears.Hears("LevelUp"));
    EXPECT_NE(Texts("Properties"), before);
    EXPECT_LT(Account::Instance().SoftCurrency(), 10'000);

    Click("Upgrade1");
    // The refusal is set up while the question is open and meets the confirmation.
    server.Refuse<Meta::UpgradeAbilityRequest>(Meta::BuyResultObsolete::ItemNotPurchasable); // newer configuration
    // Runs the press and gives the sounds heard meanwhile with their counts: the refusal sounds
    // exactly once.
    EXPECT_THAT(Ears::HearWhile([this] { Click("Confirm"); }), Contains(testing::Pair("Refuse", 1)));
    EXPECT_EQ(Dialog(), "This is no longer on sale.");
    world.ForgetLog(); // which has the refusal
}

TEST_F(LooksAndUpgradesTest, TheWheelIsFilled) {
    Click("Emotions");
    ASSERT_EQ(Screen(), "EmotionsScreen");
    Click("Love it");
    Click("Buy");
    const auto* heart = UIManager::Instance()->PopupMessages().VisiblePopup()->GetTransform().Find("Body/Thing/Icon");
    ASSERT_TRUE(heart);
    // White would leave the picture as it is, so another colour shows that the icon is tinted in
    // the question, too.
    EXPECT_NE(heart->GetSceneObject().GetComponent<Engine::UIImage>()->GetColor(), Engine::Color::White());
    Click("Cancel");
    Click("Taunts");
    Click("Shuffle");
    Click("Buy");
    Click("Confirm");
    Click("Wheel/3");
    Click("Shuffle");
    // Guards the access to index 2, which is place 3 of the wheel.
    ASSERT_GT(Account::Instance().EquippedEmotions().size(), 2u);
    EXPECT_EQ(Account::Instance().EquippedEmotions()[2], Data::HeroEmotionId(6));
    ASSERT_THAT(Texts(), Contains("Your wheel has changed"));
    // The notice gives way to the usual advice after a while.
    EXPECT_TRUE(RunUntil([] { return testing::Value(Texts(), Contains(HasSubstr("Choose a place"))); }, 4));
    Click("Wheel/3");
    Click("Shuffle");
    EXPECT_EQ(Dialog(), "") << "it is there already";
}

TEST_F(LooksAndUpgradesTest, ATauntIsNewUntilItWasLookedAt) {
    for (const int taunt : {4, 6})
        server.Give(*player, {{.type = Meta::KitRewardType::Emotion, .emotionId = Data::HeroEmotionId(taunt)}});
    // Asks the record itself, which is where the mark on the page comes from.
    const auto isNew = [](int taunt) {
        return HeroEmotionIdExtensions::GetData(Data::HeroEmotionId(taunt))->HasAlert();
    };
    Click("Emotions");
    Click("Taunts");
    // Looking at one taunt takes away its mark and leaves that of the other.
    Click("Shuffle");
    EXPECT_TRUE(isNew(4));
    EXPECT_FALSE(isNew(6));
    {
        server.Disconnect(*player);
        player->goneAt = 1; // long ago, so that it is he who comes back
        // Another start of the game with the same storage folder. What he has looked at must have
        // been kept there, or both taunts would be new again.
        LaterStart later(server, Engine::Storage::Folder());
        EXPECT_TRUE(isNew(4));
        EXPECT_FALSE(isNew(6));
    }
    Click("Wave");
    EXPECT_FALSE(isNew(4));
}

using NextMatchTest = OfflineMenus;

// The choice is made in the menu and checked on the character in the match, so it has to survive
// the whole way between them, here without a server.
TEST_F(NextMatchTest, IsPlayedWithTheChosenLoadout) {
    Click("Loadout");
    Click("SecondaryWeapon");
    Click("Marshal");
    Click("Equip");
    Click("Home");
    Click("Done");
    Click("StartScreen/Play");
    Click("IntelScreen/Play");
    // The character is read next without a check, so the match must have begun.
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }));
    const Character& player = *BattleManager::Instance()->LocalCharacter();
    EXPECT_EQ(player.weapon->SecondaryWeapon()->Id, Data::WeaponId(8));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
