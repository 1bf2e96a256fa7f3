/*
 * Plays the menu as a player would: it presses controls by their path, reads the texts on show and
 * compares them with the account, the settings or the requests that reach a test server. Some
 * tests run on OfflineMenus or ShippedMenu; those on Menus or ServedMenus change the server's
 * record of the player and send it with SendAccount or Tell before they look again. Much of the
 * state lies in singletons such as Account, LocalSettings and UIManager, which tests also change
 * directly, often with a Settle before the screen is read. RunUntil and Run let the world go on
 * where something takes time.
 */
#include "account/AccountActions.h"
#include "account/KitReward.h"
#include "account/PlayerPrefs.h"
#include "analytics/EventLog.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/ReadRecord.h"
#include "content/heroes/HeroData.h"
#include "core/settings/LocalSettings.h"
#include "engine/assets/Assets.h"
#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/RemoteSettings.h"
#include "engine/device/Storage.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "guide/Alerts.h"
#include "guide/NavigationGraph.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/ClanMessages.h"
#include "meta/messages/SessionMessages.h"
#include "meta/messages/SocialMessages.h"
#include "progression/KelmManProfileData.h"
#include "progression/PresetsConfig.h"
#include "progression/schedule/SchedulableAction.h"
#include "progression/schedule/ScheduleConfig.h"
#include "social/Group.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/ServiceMessage.h"
#include "ui/loadout/EquipmentScreen.h"
#include "ui/loadout/LoadoutPresets.h"
#include "ui/menu/KelmStartScreen.h"
#include "ui/options/OptionsScreen.h"
#include "ui/progress/ProgressBanners.h"
#include "ui/shop/VipShopScreen.h"

#include <algorithm>

using namespace Game;
using testing::Contains, testing::Not;

namespace {

using StartScreenTest = OfflineMenus;

// The name shown at the start is kept so that the test fails if BOLT was chosen already, for then
// the click would prove nothing.
TEST_F(StartScreenTest, ThePlayerChoosesWithWhomHeGoes) {
    const std::string first = Texts("Chosen/Name").at(0);
    Click("Bolt");
    EXPECT_EQ(Texts("Chosen/Name").at(0), "BOLT");
    EXPECT_NE(first, "BOLT");
    const std::vector<std::string> weapon = Texts("Abilities/Content");
    EXPECT_THAT(weapon, Contains("Main weapon"));
    // Two rounds show that the film can be started again after a press has ended it.
    for (int i = 0; i < 2; ++i) {
        Click("Tabs/Weapon"); // the open tab plays its film, too
        Click("Chosen/Film");
    }
    // The film runs once more so that Escape has something to leave. If the key went past it, a
    // dialog would be open here.
    Click("Tabs/Weapon");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Dialog(), "") << "first the film is left, then the game";
    Click("Tabs/Ultimate");
    EXPECT_THAT(Texts("Abilities/Content/Main"), Contains("Active ability")) << "it isn't charged by fighting";
    Click("Chosen/Film"); // a press on the film ends it

    // The screen is left from the ultimate's tab. When it comes back it shows the weapon's text
    // again, while the chosen hero stays.
    Open<UI::OptionsScreen>();
    Click("Home");
    EXPECT_EQ(Texts("Chosen/Name").at(0), "BOLT");
    EXPECT_THAT(Texts("Abilities/Content"), Contains("Main weapon"));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// Whoever makes a hero writes him a first loadout, and no screen has to know of it.
struct OneHeroMore : ShippedMenu {
    // The record goes in before Start, so the menu is built with it already there. ResetCache
    // follows the push so that nothing cached from the shorter list is used.
    OneHeroMore() {
        auto& profiles = KelmManProfilesDataCollection::Instance();
        profiles.elements.push_back(&Read<KelmManProfileData>(R"({"id": 99, "_heroId": 3, "_heroSkinId": 3,
            "_primaryWeaponId": 1, "_secondaryWeaponId": 7, "_firstAbilityId": 1, "_secondAbilityId": 3})"));
        profiles.ResetCache();
        Start();
    }
};

// Presets count from 0 and their buttons from 1. With five presets last is 4 and its button is
// Presets/5, hence the last + 1 below, while Presets/1 gives preset 0.
TEST_F(OneHeroMore, IsChosenAsTheOthersAre) {
    const int last = PresetsConfig::Instance().PresetsCount() - 1;
    auto& row = *UIManager::Instance()->GetSceneObject().GetComponentInChildren<UI::LoadoutPresetsGroup>();
    // The steps below mean something only if the row has the new preset at its end, so the test
    // stops here otherwise.
    ASSERT_EQ(row.Presets().back()->Index(), last);
    // One step back reaches the last preset only from preset 0, so this relies on the first one
    // being active after the start.
    row.SelectPrevious(); // in a ring
    EXPECT_EQ(Account::Instance().ActivePreset(), last);
    Open<UI::EquipmentScreen>();
    Click("Presets/1");
    EXPECT_EQ(Account::Instance().ActivePreset(), 0);
    Click("Presets/" + std::to_string(last + 1));
    EXPECT_EQ(Account::Instance().ActivePreset(), last);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// The patch is made from the live data: the new name is put in, the patch is created while it
// stands there, and the old name is put back. Without that last step the screen could show SABLE
// even if applying the patch did nothing.
TEST_F(StartScreenTest, NewConfigurationIsSeenAtOnce) {
    std::string& name = HeroIdExtensions::GetData(Account::Instance().GetPresetHero(0))->name;
    const std::string old = std::exchange(name, "hero_sable_name");
    const auto patch = DataUpdateManager::dataPatch().Create();
    name = old;
    // A refused patch would leave the old texts, so the test ends here instead of blaming the
    // screen.
    ASSERT_TRUE(DataUpdateManager::dataPatch().HandleNewVersion("newest", patch));
    Settle();
    EXPECT_EQ(Texts("Chosen/Name").at(0), "SABLE");
    // This looks through the whole screen, since a text outside the title could still be built
    // from the old data.
    EXPECT_THAT(Texts("StartScreen"), Not(Contains("Castor")));
}

TEST_F(StartScreenTest, SettingsTakeEffectWhereTheyAreChanged) {
    LocalSettings& settings = LocalSettings::Instance();
    // The switch is checked as a change from this value, so the test holds whether music was on or
    // off before.
    const bool music = settings.IsMusicEnabled();
    Click("Settings");
    Click("Music/Switch");
    EXPECT_NE(settings.IsMusicEnabled(), music);
    Click("Quality/High");
    EXPECT_EQ(settings.CurrentGraphicsQuality(), GraphicsQualityManager::Preset::High);
    Click("Body/Close");
    EXPECT_EQ(Screen(), "StartScreen");
    // Play is pressed to show that the settings are really gone: had anything of them stayed on
    // top, it would take the press.
    Click("StartScreen/Play");
    EXPECT_EQ(Screen(), "IntelScreen") << "nothing lies above the screen any more";
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// The title is compared before and after each change without the screen being opened anew, so
// texts already on show have to follow the language by themselves.
TEST_F(StartScreenTest, ALanguageChangesEveryTextAtOnce) {
    Open<UI::OptionsScreen>();
    EXPECT_THAT(Texts("OptionsScreen/Title"), Contains("SETTINGS"));
    Click("DEUTSCH");
    EXPECT_THAT(Texts("OptionsScreen/Title"), Contains("EINSTELLUNGEN"));
    EXPECT_THAT(Texts("Categories"), Contains("DEUTSCH"));
    // Turkish makes a dotted capital of i, so English would turn into ENGLİSH if the names of the
    // languages were put into capitals by Turkish rules.
    LocalSettings::Instance().SetLanguage(Meta::Language::Turkish);
    Settle();
    EXPECT_THAT(Texts("OptionsScreen"), Contains("ENGLISH")) << "only Turkish words have the Turkish capitals";
    // The next clicks find their buttons by German words, so the language has to be German again
    // before them.
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    Click("TON");
    const bool sounds = LocalSettings::Instance().IsSoundEnabled();
    Click("GERÄUSCHE");
    EXPECT_NE(LocalSettings::Instance().IsSoundEnabled(), sounds);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

// The notice goes through its whole life here: announced, opened by hand, covered by rewards,
// closed by its cross, opened again, closed by Escape and at last withdrawn.
TEST_F(StartScreenTest, AMaintenanceIsToldAndCanBePutAside) {
    EXPECT_THAT(Texts(), Not(Contains("Maintenance")));
    Engine::RemoteSettings::Deliver(Engine::Json::Parse(R"({"maintenance": true})"));
    Settle();
    EXPECT_THAT(Texts(), Not(Contains("Maintenance"))) << "who is at something already isn't disturbed";
    Click("ServiceMessage/Tools");
    EXPECT_THAT(Texts("ServiceMessage"), Contains("Maintenance"));
    KitReward reward;
    reward.type = Meta::KitRewardType::SoftCurrency;
    reward.value = 100;
    // The rewards are opened directly, without buying anything, while the notice is still open.
    // That is the case in which the two would lie over each other.
    UIManager::Instance()->ActivateKitOpeningScreen(UI::KitOpeningVisual(), {reward}, {});
    Settle();
    EXPECT_THAT(Texts(), Not(Contains("Maintenance"))) << "it would hide the box";
    SeeRewards();
    // Nobody opened the notice again after the rewards, so this press counts on its having come
    // back by itself.
    Click("ServiceMessage/Close");
    EXPECT_THAT(Texts(), Not(Contains("Maintenance")));
    Click("ServiceMessage/Tools");
    Press(Engine::Key::Escape);
    EXPECT_THAT(Texts(), Not(Contains("Maintenance")));
    EXPECT_EQ(Popup(), "") << "he isn't asked to leave the game";
    // An object without the maintenance field withdraws the announcement.
    Engine::RemoteSettings::Deliver(Engine::Json::Object());
    Settle();
    // The text of the notice was gone already and would prove nothing now. The banner's own canvas
    // tells whether the Tools button has left with it.
    const auto* banner = UIManager::Instance()->GetSceneObject().GetComponentInChildren<UI::ServiceMessage>(true);
    EXPECT_FALSE(banner->GetComponent<Engine::Canvas>()->IsEnabled());
}

TEST_F(StartScreenTest, WhoOpensTheNoticeOfAMaintenanceWithAGamepadStandsOnItsCross) {
    Engine::RemoteSettings::Deliver(Engine::Json::Parse(R"({"maintenance": true})"));
    Settle();
    const Engine::Transform& notice =
        UIManager::Instance()->GetSceneObject().GetComponentInChildren<UI::ServiceMessage>(true)->GetTransform();
    Press(Engine::GamepadButton::DpadDown);
    // The focus is set on the button directly, so South presses this one wherever the DpadDown
    // before it has led.
    Engine::EventSystem::Current()->SetSelected(&notice.Find("Tools")->GetSceneObject());
    Press(Engine::GamepadButton::South);
    EXPECT_EQ(Engine::EventSystem::Current()->Selected(), &notice.Find("Body/Close")->GetSceneObject());
}

TEST_F(ServedMenus, TrainingLeadsToItsLevelWhereThereIsOne) {
    // The level is written straight into the field of the screen that exists already, so the test
    // doesn't depend on which training level the configuration names.
    Engine::FromJson(Engine::Json::Parse(R"({"_trainingLevelId": 1})"), UI::KelmStartScreen::StaticType,
                     UIManager::Instance()->GetScreenInstance<UI::KelmStartScreen>());
    Click("StartScreen/Training");
    // A level takes a while to load, so the screen is waited for up to a limit instead of being
    // looked at once.
    EXPECT_TRUE(RunUntil([] { return Screen() == "GameScreen"; }, 20));
}

TEST_F(ServedMenus, WhatIsForEverybodyOpensAtTheFirstStart) {
    LetConfigurationRest();
    // Without a match played the account counts as new, which is the case this test is about.
    Served().matchesCount = 0;
    Tell();
    // An entry of the schedule is turned towards this page and gets a window from 1 to 2000000000,
    // so that it is running during the test. The caches are cleared only afterwards, or an answer
    // worked out from the old entry could still be used.
    SchedulableAction& page = *SchedulableActionCollection::Instance().GetItem<SchedulableAction>(3);
    Schedule::Entry& entry = *std::ranges::find(ScheduleConfig::Instance().schedule, 9200, &Schedule::Entry::id);
    entry.schedulable = &page;
    Engine::FromJson(Engine::Json::Parse(R"({"_startTimestamp": 1, "_endTimestamp": 2000000000})"), entry);
    ScheduleConfig::Instance().ClearCaches();
    // Time passes first without the page opening. Between this wait and the next only
    // _isForLeisure changes, so it is this flag that decides.
    world.Run(3);
    EXPECT_EQ(Screen(), "StartScreen") << "this one is for later";
    Engine::FromJson(Engine::Json::Parse(R"({"_isForLeisure": false})"), SchedulableAction::StaticType, &page);
    EXPECT_TRUE(RunUntil([] { return Screen() == "QuestsScreen"; }, 3));
}

TEST_F(ServedMenus, TheBannerOfAMaintenanceDoesNotHideWhatIsPlayed) {
    Engine::RemoteSettings::Deliver(Engine::Json::Parse(R"({"maintenance": true})"));
    Settle();
    // The notice is opened and then left open on purpose. Nothing in the test closes it, so it has
    // to give way by itself once the match is found.
    Click("ServiceMessage/Tools");
    Click("PlayButton/Main");
    ASSERT_TRUE(RunUntil([] { return Screen() == "GameInfoScreen"; }, 20));
    EXPECT_THAT(Texts(), Not(Contains("Maintenance")));
}

// Loadouts belong to a player's id. A change made under one id must not show under another, and
// must be there again when the first id returns.
TEST_F(Menus, WhoeverLogsInSeesHisOwnLoadouts) {
    const std::string given = Texts("Chosen/Name").at(0);
    std::vector<AccountPreset> loadouts = Account::Instance().Presets();
    // The first loadout takes the hero of the second: with heroes 5 and 8 both then have 8. The
    // name can change only because the two differ at the start.
    loadouts[0].heroId = loadouts[1].heroId;
    AccountActions::Instance().UpdatePresets(0, loadouts);
    const std::string own = Texts("Chosen/Name").at(0);
    EXPECT_NE(own, given);
    // The old id is kept while another takes its place, so that the same player can log in again
    // below.
    const std::string first = std::exchange(account.playerId, "another");
    SendAccount();
    EXPECT_EQ(Texts("Chosen/Name").at(0), given);
    account.playerId = first;
    SendAccount();
    EXPECT_EQ(Texts("Chosen/Name").at(0), own);
}

// The group's leader is somebody else and the player is only a member. Then the button must send
// his readiness to the server, and the test asks whether such a request has arrived.
TEST_F(Menus, InASquadThePlayButtonSaysThatOneIsReady) {
    Meta::GroupInfo group;
    group.groupId = "a";
    group.leader.accountInfo.playerId = "lead";
    group.members.emplace_back().accountInfo.playerId = Account::Instance().PlayerId();
    Group::Instance().UpdateInfo(group, false, true);
    Settle();
    Click("PlayButton/Main");
    EXPECT_TRUE(server.Answer<Meta::ChangeGroupReadyStatusRequest>([](auto&) {}));
}

TEST_F(ServedMenus, WhoeverIsNewIsLedElsewhereOnlyLater) {
    const auto leadsToCabin = [] {
        return UI::NavigationGraph::IsPainted(
            NavigationNodesCollection::Instance().GetNavigatioNodeIdByScreenType<UI::VipShopScreen>());
    };
    // The alert has to exist from the beginning. Otherwise the next line would hold merely because
    // there is nothing to paint, and not because the player is new.
    ASSERT_FALSE(UI::AlertManager::GetAlerts<UI::VipShopAlert>().empty());
    EXPECT_FALSE(leadsToCabin());
    // The alert was there before, so the number of matches alone decides whether the way to it is
    // painted.
    Served().matchesCount = 20;
    Tell();
    EXPECT_TRUE(leadsToCabin());
}

// The first start receives an account and a clan from the server. A later start on the same
// storage folder gets no login and has to show what was kept, until the server answers and its
// word replaces it.
TEST_F(ServedMenus, WithoutAConnectionThePlayerSeesWhatIsHis) {
    Served().name = "Merle";
    Served().softCurrency = 54'321;
    Served().hats.push_back({.id = Data::HatId(1), .timeoutFound = true, .secondsUntilExpiredHat = 1000});
    // The version goes up so that this state counts as newer than the one the client has already.
    ++Served().version;
    server.AddClan(*player, "Owls", "OWL").clan.itemIds = {1};
    Clan::Instance().GetMyClan(true);
    Tell();
    // The refusals are lined up before the later start, so that its repeated tries to log in keep
    // failing. StopInterfering ends this further down.
    for (int i = 0; i < 50; ++i)
        server.Drop<Meta::AuthRequest>();
    LaterStart later(server, Engine::Storage::Folder());
    EXPECT_THAT(Texts("StartScreen"), AllOf(Contains("Merle"), Contains(testing::HasSubstr("54,321"))));
    EXPECT_EQ(Clan::Instance().ClanInfo().tag, "OWL");
    EXPECT_TRUE(Clan::Instance().LendsAvatar(Data::AvatarId(3))) << "he may be wearing it";
    // A start without the server must not lengthen the loan: from now on the hat may last at most
    // the 1000 seconds it was given.
    EXPECT_LE(Account::Instance().GetHat(Data::HatId(1)).expirationTime, Engine::Time::UtcNow() + 1000);
    // The offer's brightness is the alpha of the CanvasGroup above it. Below 0.5 it is greyed out,
    // and after the login it must be exactly 1 again.
    const auto brightness = [] {
        const auto* screen = UIManager::Instance()->CurrentScreen();
        return Engine::CanvasGroup::Above(*screen->GetTransform().Find("Offers/BattlePass")).alpha;
    };
    EXPECT_LT(brightness(), 0.5f) << "only the server gives it";

    // What the server says counts, also when it knows an older state.
    Served().softCurrency = 70;
    Served().version = 1;
    Meta::LeaveClanRequest leave; // on another device
    // The test adds nobody else to the clan, so he leaves as its last member. The request is
    // handed to the server directly, and the running client learns of it only when it logs in.
    leave.ignoreLastMember = true;
    server.Answer(*player, leave);
    server.StopInterfering();
    ASSERT_TRUE(later.RunUntil([] { return Meta::ServerConnection::Instance()->IsAuthed(); }, 90));
    later.world.Run(3); // in which it is counted
    // The brackets come from the markup around the number. With them 70 is matched whole, whereas
    // 700 or 54,370 wouldn't do.
    EXPECT_THAT(Texts("Balances/Cash"), Contains(testing::HasSubstr(">70<")));
    EXPECT_EQ(brightness(), 1);
    EXPECT_TRUE(Clan::Instance().IsEmpty());
}

// A drag across the card must turn it and must not count as a press, which would open another
// screen. It is tried with the mouse first and then with quick touches.
TEST_F(ServedMenus, ASwipeTurnsToTheNextCompetition) {
    LetConfigurationRest(); // each news begins the banners' turns anew
    const auto title = [] {
        return Texts("CompetitionBanner").front();
    };
    Click("Your reward"); // stays until he has it
    SeeRewards();
    // The title is read with front(), which needs at least one text, so the banner's turn is
    // waited for before anything asks for it.
    ASSERT_TRUE(RunUntil([] { return !Texts("CompetitionBanner").empty(); }, 30));
    world.Run(0.5);
    const std::string first = title();
    const auto swipe = [this](float way) {
        // The card is looked up anew for each swipe, since another one may stand there after the
        // last.
        const auto* card = Engine::Scenes::FindObject<UI::LeaderboardBannerItemView>();
        const Engine::Vector3 at = card->WorldPosition();
        Engine::Input::TellMouse({at.x, at.y});
        world.Step();
        // The button stays down over three steps while the pointer moves. A swipe of -100 goes
        // through 0, -50 and -100 from the middle of the card, and the button is let go only after
        // that.
        for (const float moved : {0.0f, way / 2, way}) {
            Engine::Input::TellMouseButton(0, true);
            Engine::Input::TellMouse({at.x + moved, at.y});
            world.Step();
        }
        Engine::Input::TellMouseButton(0, false);
        world.Run(1);
        EXPECT_EQ(Screen(), "StartScreen");
    };
    swipe(-100);
    EXPECT_NE(title(), first);
    swipe(100);
    EXPECT_EQ(title(), first);

    // A finger is on the card only for moments. The next one would press what took its place.
    const Engine::Vector3 at = Engine::Scenes::FindObject<UI::LeaderboardBannerItemView>()->WorldPosition();
    const auto touch = [&](float moved, Engine::TouchPhase phase) {
        Engine::Input::TellTouch(0, {at.x + moved, at.y}, phase);
        world.Step();
    };
    // Each touch begins, moves and ends in three steps, then a second passes. If one of them
    // counted as a press, the start screen would be left and the banner's texts would be gone; i
    // tells in which round.
    for (int i = 0; i < 15; ++i) {
        touch(0, Engine::TouchPhase::Began);
        touch(-100, Engine::TouchPhase::Moved);
        touch(-100, Engine::TouchPhase::Ended);
        world.Run(1);
        ASSERT_THAT(Texts("CompetitionBanner"), Not(testing::IsEmpty())) << i;
    }
}

TEST_F(ServedMenus, AnalyticsTellWhichButtonLedAway) {
    // It is static because Listen makes it a receiver of events, and these may still come while
    // the fixture is taken down, when the locals of the test are gone.
    static EventLog log;
    log.Listen();
    for (const std::string button : {"Shop/Wide", "BattlePass/Content", "Rating/Button", "Training", "Loadout"}) {
        // The events of earlier rounds are dropped, so the source found below can come only from
        // this button.
        log.events.clear();
        Click(button);
        EXPECT_NE(Screen(), "StartScreen") << button;
        EXPECT_NE(log.Values("ScreenVisited", {"navigationSourceId"}), "") << button;
        UIManager::Instance()->ActivateStartScreen();
        Settle();
    }
}

TEST_F(ServedMenus, TheMenuHasItsMusicOnEachScreen) {
    const auto* music = Engine::Assets::Load<Engine::AudioClip>("audio/music/Menu");
    // The check comes before the click: the first round listens on the start screen, the second on
    // the loadout.
    for (const char* button : {"StartScreen/Loadout", "Home"}) {
        world.Run(1);
        EXPECT_EQ(
            std::ranges::count_if(Engine::Scenes::FindObjects<Engine::AudioSource>(),
                                  [&](const auto* source) { return source->IsPlaying() && source->clip == music; }),
            1);
        Click(button);
    }
}

} // namespace
