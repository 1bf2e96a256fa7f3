/*
 * Runs the game's menus against a recorded phone and recorded links, to see which platform calls
 * and addresses the game produces and how it takes answers and events from outside. UsePhone and
 * UseLinks hand a fake to the engine and keep a reference for the test to read. PhoneTest and
 * WatchedPhoneTest put the phone in place while their base is being built, so the calls around the
 * login are recorded too; events go the other way through PlatformBridge::Tell. Time passes when a
 * test lets it, through Settle, RunUntil or world.Run, so these calls are part of what is tested.
 */
#include "account/Account.h"
#include "core/settings/GraphicsQualityManager.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "core/util/PrefsUtils.h"
#include "engine/device/Device.h"
#include "engine/device/PlatformBridge.h"
#include "engine/device/SystemServices.h"
#include "engine/graphics/Display.h"
#include "engine/input/SavedMaps.h"
#include "engine/scene/Transform.h"
#include "engine/ui/UIText.h"
#include "guide/AlertManager.h"
#include "launch/DeepLinks.h"
#include "meta/ServerConnectionMain.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/EconomyMessages.h"
#include "meta/messages/LoadoutMessages.h"
#include "meta/messages/MatchResults.h"
#include "meta/messages/SessionMessages.h"
#include "platform/AndroidQuellbrimHelper.h"
#include "platform/QORVManager.h"
#include "progression/EventAlerts.h"
#include "ui/ServedMenus.h"
#include "ui/battle/intel/IntelScreen.h"
#include "ui/loadout/LoadoutEditing.h"
#include "ui/menu/KelmStartScreen.h"
#include "ui/menu/StoreReviewManager.h"
#include "ui/menu/TrackingPermission.h"
#include "ui/options/OptionsScreen.h"
#include "ui/social/MergeAccount.h"

using namespace Game;
using Engine::Json;
using testing::Contains, testing::ElementsAre, testing::HasSubstr, testing::IsEmpty, testing::Not;

namespace {

// A phone's services: they answer as the test says, and every call is written down.
struct Phone : Engine::PlatformBridge {
    std::optional<Json> Call(std::string_view name, const Json& arguments) override {
        // Name and arguments are joined without a space, so a call without arguments ends in "[]".
        // It is written down before an answer is looked up, and calls that nobody answers are
        // therefore in the list as well.
        calls.push_back(std::string(name) + arguments.ToText());
        const auto answer = answers.find(name);
        // A name without an entry gives nullopt, which is different from an answer of false or 0.
        return answer == answers.end() ? std::nullopt : std::optional(answer->second);
    }

    // std::less<> lets find() take the string_view as it is, without building a std::string first.
    std::map<std::string, Json, std::less<>> answers;
    std::vector<std::string> calls;
};

Phone& UsePhone(Engine::Platform platform = Engine::Platform::Android) {
    auto phone = std::make_unique<Phone>();
    // The reference has to be taken before the move. Afterwards the bridge owns the phone, and the
    // reference holds for as long as the bridge keeps it.
    Phone& used = *phone;
    Engine::PlatformBridge::Use(std::move(phone));
    Engine::Device::Info().platform = platform;
    return used;
}

struct Links : Engine::SystemServices {
    bool OpenLink(const std::string& address) override {
        opened.push_back(address);
        return true;
    }

    std::vector<std::string> opened;
};

Links& UseLinks() {
    auto links = std::make_unique<Links>();
    // As with the phone, the engine owns the object after the move, and the test reads through
    // this reference.
    Links& used = *links;
    Engine::SystemServices::Use(std::move(links));
    return used;
}

struct PlatformTest : Menus {};

struct PhoneTest : ServedMenus {
    PhoneTest() : ServedMenus([](AccountServer&) { UsePhone(); }) {}

    // Members are initialised after the base class, whose constructor has put the phone in use by
    // then. The cast relies on that: with another bridge in place it would be undefined.
    const std::vector<std::string>& calls = static_cast<Phone&>(Engine::PlatformBridge::Current()).calls;
};

// On most phones somebody listens to the analytics.
struct WatchedPhoneTest : ServedMenus {
    WatchedPhoneTest()
        : ServedMenus([](AccountServer&) {
              // These answers have to be there before the login, because the test looks for events
              // that are sent during it.
              UsePhone().answers = {
                  {"Amplitude.init", true}, {"AppsFlyer.start", true}, {"Facebook.activateApp", true}};
          }) {}
};

} // namespace

TEST_F(PlatformTest, AnOldClientLeadsToItsUpdate) {
    const Links& links = UseLinks();
    UIManager::Instance()->ShowUpdateGameDialog(true);
    Settle();
    Click("Update");
    // An update leads to the same address as a rating.
    EXPECT_THAT(links.opened, testing::ElementsAre(StoreReviewManager::RateMeUrl()));
    EXPECT_EQ(Dialog(), "");
}

TEST_F(PhoneTest, ThePublishersServicesBeginBeforeTheLoginAndAndroidEndsTheGame) {
    const auto find = [this](const char* call) {
        return std::ranges::find_if(calls, [call](const std::string& made) { return made.starts_with(call); });
    };
    // Calls are kept in the order they were made, so the smaller iterator is the earlier call.
    EXPECT_LT(find("org.orsanta.qorv.QORVService.service"), find("org.orsanta.qorv.QORVUsers.setUserId"));
    Press(Engine::Key::Escape);
    Click("Body/Confirm");
    EXPECT_EQ(calls.back(), "QuellbrimHelper.ApplicationQuit[]");
}

TEST_F(PhoneTest, ThePublisherHearsOnceOfEachRatingThatWasReached) {
    // The mark lies between 1590 and 1610. The first step crosses it and sends the metric; falling
    // to 1580 and climbing to 1620 crosses it again, but the count has to stay at 1.
    Served().rating = 1590;
    Tell();
    for (const unsigned rating : {1610u, 1580u, 1620u}) { // no reward lies there
        Served().rating = rating;
        Tell();
        EXPECT_EQ(std::ranges::count(calls, "org.orsanta.qorv.QORVMetrics.addMetric[368926,1,0,0]"), 1) << rating;
    }
}

TEST(PlatformServices, AndroidTellsAboutTheDevice) {
    const TestWorld world;
    Phone& phone = UsePhone();
    phone.answers = {{"QuellbrimHelper.GetSafeInsetTop", 80},
                     {"QuellbrimHelper.GetNotchHeight", 70},
                     {"QuellbrimHelper.GetSystemMemorySize", std::int64_t{3'221'225'472}}};
    Utils::AndroidQuellbrimHelper::ReadDeviceInfo();
    const Engine::DeviceInfo& device = Engine::Device::Info();
    EXPECT_EQ(device.safeInsets.top, 0) << "it isn't known yet how";
    // With the API level unanswered the inset stayed 0. Once it is known, asking for it also
    // brings the inset of 80 into the device info, which is held by reference and so shows the
    // change.
    phone.answers["QuellbrimHelper.GetAPILevel"] = 28;
    EXPECT_EQ(Utils::AndroidQuellbrimHelper::APILevel(), 28);
    EXPECT_EQ(device.safeInsets.top, 80);
    EXPECT_EQ(device.notchHeight, 70);
    EXPECT_EQ(device.systemMemory, 3072);
    // A model that is known by name has a height of its own, which goes before the 70 that the
    // phone reports.
    EXPECT_EQ(Utils::AndroidQuellbrimHelper::GetNotchHeight("Xiaomi Pocophone F1"), 100);
    // The list crosses the bridge as one string joined with "/", not as an array.
    Utils::AndroidQuellbrimHelper::DeleteUnlistedNotificationChannels({"a", "b"});
    EXPECT_EQ(phone.calls.back(), R"(QuellbrimHelper.DeleteUnlistedNotificationChannels["a/b"])");
}

TEST(PlatformServices, TheFirstStartChoosesAQualityForTheDevice) {
    // The two rows with 4 cores differ in nothing but the spelling of the name: "MP 2" is
    // understood and gives Medium, while "MP2 r1" isn't and ends at Ultra.
    const struct {
        const char* hardware;
        int cores;
        GraphicsQualityManager::Preset preset;
    } cases[] = {{"PowerVR SGX 540", 1, GraphicsQualityManager::Preset::Low},
                 {"PowerVR SGX 544", 2, GraphicsQualityManager::Preset::Medium},
                 {"Mali-G71 MP 2", 4, GraphicsQualityManager::Preset::Medium},
                 {"Mali-G71 MP2 r1", 4, GraphicsQualityManager::Preset::Ultra}, // whose clusters aren't known
                 {"PowerVR Rogue GE8320", 8, GraphicsQualityManager::Preset::Medium},
                 {"Adreno (TM) 203", 2, GraphicsQualityManager::Preset::Low},
                 {"Adreno (TM) 512", 8, GraphicsQualityManager::Preset::High},
                 {"Adreno (TM) 640", 8, GraphicsQualityManager::Preset::Ultra}};
    for (const auto& [hardware, cores, preset] : cases) {
        // A world for each case: a quality stored by the case before would otherwise count as
        // already chosen.
        const TestWorld world;
        UsePhone();
        Engine::DeviceInfo& device = Engine::Device::Info();
        device.graphicsName = hardware;
        device.processorCount = cores;
        device.screenWidth = 2400;
        device.screenHeight = 1080;
        GraphicsQualityManager& quality = GraphicsQualityManager::Instance();
        quality.UpdateQuality();
        quality.OnMetaServerConnect();
        quality.TryApplyNewQualitySettings();
        EXPECT_EQ(LocalSettings::Instance().CurrentGraphicsQuality(), preset) << hardware;
        // The screen is smaller now because of the quality itself, not because the device is
        // weaker. Connecting again must not judge it anew by that width and end at another preset.
        device.screenWidth = 1000; // as the quality asks for
        quality.OnMetaServerConnect();
        EXPECT_EQ(LocalSettings::Instance().CurrentGraphicsQuality(), preset) << hardware << " after a broken line";
    }
}

TEST_F(WatchedPhoneTest, EachServiceLearnsOnlyWhatIsForIt) {
    // Matches when a single call both starts with the first text and contains the second; the
    // empty default fits anything. Under Not() it therefore says that no one call has both.
    const auto of = [](const std::string& call, const char* part = "") {
        return Contains(testing::AllOf(testing::StartsWith(call), HasSubstr(part)));
    };
    const std::vector<std::string>& calls = static_cast<Phone&>(Engine::PlatformBridge::Current()).calls;
    EXPECT_THAT(calls, of("Amplitude.setUserId[\"" + player->account.playerId));
    EXPECT_THAT(calls, of("Amplitude.logEvent[\"FirstTimeLogin"));
    // Services differ in the events they get and in the parameters that go with them: the campaign
    // is kept from the first service but told to the third, and Login1 goes to the second and
    // third but not to the first.
    EXPECT_THAT(calls, Not(of("Amplitude.logEvent", "campaign")));
    EXPECT_THAT(calls, Not(of("Amplitude.logEvent", "Login1")));
    EXPECT_THAT(calls, of("AppsFlyer.sendEvent[\"Login1", R"("isAuthed":"True")"));
    EXPECT_THAT(calls, Not(of("AppsFlyer.sendEvent[\"FirstTimeLogin")));
    EXPECT_THAT(calls, of("Facebook.logAppEvent[\"Login1", "campaign"));
    EXPECT_THAT(calls, Not(of("Facebook.logAppEvent[\"Login1", "mediaSource"))) << "it takes 25 parameters";
}

TEST(PlatformServices, LinksSayWhenTheyHold) {
    // Both "%20" and "+" become a space. The pairs come out sorted by key, so endTime stands first
    // although it is second in the address.
    EXPECT_THAT(DeepLinks::ReadQuery("quellbrim://open?promocode=A%20B&endTime=5.3.2022+7:05"),
                ElementsAre(testing::Pair("endTime", "5.3.2022 7:05"), testing::Pair("promocode", "A B")));
    // The day comes before the month and the time is UTC: midnight of 5 March 2022 is 1646438400,
    // and 7:05 adds 25,500 seconds.
    EXPECT_EQ(DeepLinks::ReadTime("5.3.2022 7:05"), 1646463900);
    // The whole text has to fit and the date has to exist. Another order, the 31st of February,
    // text after the time, hour 25 and an empty text all give no time instead of a guessed one.
    for (const char* wrong : {"2022-03-05", "31.2.2022 7:05", "5.3.2022 7:05 x", "5.3.2022 25:00", ""})
        EXPECT_FALSE(DeepLinks::ReadTime(wrong)) << wrong;
}

TEST_F(PlatformTest, ALinkRedeemsItsCodeUntilItRunsOut) {
    // A link whose endTime has passed is refused with a message. The next one has no endTime and
    // is followed, and its code reaches the server unchanged.
    EXPECT_FALSE(DeepLinks::TryResolve({{"promocode", "OLD"}, {"endTime", "1.1.2020 0:00"}}));
    Settle();
    EXPECT_EQ(Dialog(), "This link has run out.");
    EXPECT_TRUE(DeepLinks::TryResolve({{"promocode", "LANTERN"}}));
    const auto request = server.Answer<Meta::ActivatePromocodeRequest>([](auto&) {});
    ASSERT_TRUE(request);
    EXPECT_EQ(request->promoCode, "LANTERN");
}

TEST_F(PhoneTest, ALinkThatIsTappedWhileTheGameRunsIsFollowed) {
    Open<UI::OptionsScreen>();
    Click("PRIVATE MATCHES");
    Click("JOIN A PRIVATE MATCH");
    // The link arrives while a dialog with a text field is open. It must neither cover the dialog
    // nor be lost, so its message shows up once the dialog has been cancelled.
    Engine::PlatformBridge::Tell("OnDeepLink", "quellbrim://open?promocode=OLD&endTime=1.1.2020+0:00");
    Settle();
    EXPECT_THAT(Dialog(), Not(HasSubstr("run out"))) << "he types";
    Click("Body/Cancel");
    Settle();
    EXPECT_EQ(Dialog(), "This link has run out.");
    Click("Ok");

    // Holding back the answer keeps the game waiting, so that the link falls into the wait.
    // Whatever closes the sign of waiting after Release must leave the link's message open.
    server.Stall<Meta::ChangeHatRequest>();
    UI::LoadoutEditing::ChangeHat(Account::Instance().GetPresetHero(0), {});
    Engine::PlatformBridge::Tell("OnDeepLink", "quellbrim://open?promocode=OLDER&endTime=1.1.2020+0:00");
    Settle();
    server.Release();
    Settle();
    EXPECT_EQ(Dialog(), "This link has run out.") << "the end of a wait doesn't close it";
}

TEST_F(PhoneTest, WhoeverTapsALinkTwiceIsOnlyGivenWhatItBrings) {
    server.promocodes = {{"LANTERN", {{.type = Meta::KitRewardType::SoftCurrency, .amount = 100}}}};
    const auto tap = [] {
        Engine::PlatformBridge::Tell("OnDeepLink", "quellbrim://open?promocode=LANTERN");
    };
    // Nothing runs between these two taps. One of them redeems the code and the other must stay
    // silent, since an error about a used code would otherwise lie over the rewards.
    tap();
    tap();
    Settle();
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    EXPECT_EQ(Dialog(), "");
    SeeRewards();
    // This pause makes the next tap a new one instead of a repetition, so it does get its answer
    // from the server.
    world.Run(3);
    tap();
    Settle();
    EXPECT_EQ(Dialog(), "YOU HAVE USED THIS CODE ALREADY.") << "later he is told";
}

TEST_F(PhoneTest, ALinkOffersOnlyPassesOfUseToHim) {
    constexpr const char *elitePass = "3", *eliteClanPass = "5", *premiumPass = "23", *secondRow = "90";
    // Follows the link as if it had been tapped and declines what is offered, so that the next
    // call doesn't find the popup of this one.
    const auto offers = [this](const char* product) {
        DeepLinks::TryResolve({{"offerProductId", product}});
        Settle();
        const bool isOffered = Popup() == "OfferPopup";
        if (isOffered)
            Click("OfferPopup/No");
        return isOffered;
    };
    EXPECT_TRUE(offers(elitePass));
    EXPECT_TRUE(offers(secondRow));
    EXPECT_FALSE(offers(eliteClanPass)) << "he has no clan";
    Served().battlePass.isElite = true;
    Served().rewardPasses.front().rows.push_back({.rowId = 2});
    Served().premiumStatus = Meta::Account::PremiumStatus::Active;
    // A day ahead of the server's clock, so the premium status is still running when it is
    // offered: that is what makes the offer a prolongation.
    Served().subscriptionExpireTime = static_cast<std::uint32_t>(server.Now()) + 86'400;
    Tell();
    EXPECT_FALSE(offers(elitePass) || offers(secondRow)) << "they are his";
    EXPECT_TRUE(offers(premiumPass)) << "which can be prolonged";
}

TEST_F(PhoneTest, WhatALinkBringsIsForWhoeverSaysThatHePlays) {
    server.promocodes = {{"LANTERN", {{.type = Meta::KitRewardType::SoftCurrency, .amount = 100}}}};
    ServedPlayer& other = server.AddPlayer("Barn");
    // Sharing the devices makes both players possible owners of this phone, so the game has to ask
    // which of them plays.
    other.devices = player->devices;
    other.account.matchesCount = 1;
    // The link comes before the question is answered. Its code must wait for the choice: the
    // rewards are expected after Second was clicked, with Barn logged in.
    Engine::PlatformBridge::Tell("OnDeepLink", "quellbrim://open?promocode=LANTERN");
    UI::WhoPlaysMessage::Watch();
    ASSERT_TRUE(RunUntil([] { return Popup() == "WhoPlaysMessage"; }));
    Settle();
    Click("WhoPlaysMessage/Second");
    EXPECT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 20));
    EXPECT_EQ(Account::Instance().Name(), "Barn");
}

TEST_F(PhoneTest, WhoseSeatIsTakenWhileHeIsAskedWhoPlaysIsAskedAnew) {
    ServedPlayer& other = server.AddPlayer("Barn");
    other.devices = player->devices;
    other.account.matchesCount = player->account.matchesCount = 1;
    UI::WhoPlaysMessage::Watch();
    ASSERT_TRUE(RunUntil([] { return Popup() == "WhoPlaysMessage"; }));
    Settle();
    EXPECT_TRUE(player->isUndecided);
    const auto ignore = [](const auto&...) {
    };
    // A second connection whose callbacks do nothing, like a game on another device. It logs in
    // with the shared device as the player who is still being asked here, and so takes his seat.
    const int window = server.Open({.send = ignore, .close = ignore});
    server.LogIn(window, other.devices.begin()->first, player->account.playerId);
    ASSERT_TRUE(RunUntil([] { return Account::Instance().Name() == "Barn"; }, 20)) << Dialog();
    Settle();
    // With one player taken, Barn alone is left. He is logged in without being asked, and a popup
    // here would offer a choice that doesn't exist.
    EXPECT_EQ(Popup(), "") << "nobody else is free";
    EXPECT_EQ(Dialog(), "");
}

TEST_F(PhoneTest, WhoPlaysNextFindsPagesAsNew) {
    Open<UI::IntelScreen>();
    // The list as it looks before a filter is chosen. The new player has to find this one again,
    // not the filtered list of the player before him.
    const std::vector<std::string> levels = Texts("IntelScreen/List");
    Click("Filters/PointControlScoring");
    EXPECT_NE(Texts("IntelScreen/List"), levels);
    const std::string before = Account::Instance().PlayerId();
    UI::MergeAccountDialogButtons::LogInAs(Meta::AuthRequest::newcomer);
    // Logging in takes many steps of the world, so the test waits for the id to change before it
    // looks at a page.
    EXPECT_TRUE(RunUntil([&] { return Account::Instance().PlayerId() != before; }, 30));
    Settle();
    Open<UI::IntelScreen>();
    EXPECT_EQ(Texts("IntelScreen/List"), levels);
    // The former player's pages are removed only after a while. Running past that moment shows
    // that their removal leaves the new page of the same kind alone.
    world.Run(130); // what is left of the former pages goes
    EXPECT_EQ(Texts("IntelScreen/List"), levels);
}

TEST_F(PhoneTest, WhoIsLoggedInAsAnotherOnAPageFindsHisWayBackThere) {
    Open<UI::IntelScreen>();
    const std::string before = Account::Instance().PlayerId();
    // PlayerId() hands out a reference, so this sets who the next connection logs in as. The
    // account changes beneath an open page, without the way through LogInAs.
    Meta::ServerConnectionMain::PlayerId() = Meta::AuthRequest::newcomer;
    Meta::ServerConnection::Instance()->Reconnect();
    EXPECT_TRUE(RunUntil([&] { return Account::Instance().PlayerId() != before; }, 30));
    Settle();
    Open<UI::OptionsScreen>();
    world.Run(130); // longer than former pages are kept
    // The way back was recorded before the former pages were removed. It has to lead to a page
    // that still exists, not to one that went with them.
    Press(Engine::Key::Escape);
    Settle();
    EXPECT_EQ(Screen(), "IntelScreen");
}

TEST_F(PhoneTest, SettingsAreTheDevicesWhoeverPlays) {
    LocalSettings& settings = LocalSettings::Instance();
    const auto play = [this](std::string_view id) {
        const std::string before = Account::Instance().PlayerId();
        UI::MergeAccountDialogButtons::LogInAs(id);
        EXPECT_TRUE(RunUntil([&] { return Account::Instance().PlayerId() != before; }, 30));
        Settle();
    };
    settings.SetLanguage(Meta::Language::German);
    settings.SetMasterVolume(30);
    // These are stored under a key of their own outside LocalSettings, so they need their own
    // check that a change of player leaves them.
    Utils::PrefsUtils::SetString(Engine::savedMapsKey, "[]"); // his keys
    play(Meta::AuthRequest::newcomer);
    EXPECT_EQ(settings.Language(), Meta::Language::German);
    EXPECT_EQ(settings.MasterVolume(), 30);
    EXPECT_EQ(Utils::PrefsUtils::GetString(Engine::savedMapsKey), "[]");
}

TEST_F(PhoneTest, AnAnswerOfTheSupportIsForWhoeverHasAsked) {
    // Answering with an object, even an empty one, gives the game a current user; without an entry
    // the call would return nothing.
    static_cast<Phone&>(Engine::PlatformBridge::Current()).answers = {
        {"org.orsanta.qorv.QORVUsers.getCurrentUser", Json::Object()}};
    const auto isAnswered = [] {
        return UI::AlertManager::HasAlertsOfType(UI::SupportAlert::StaticType);
    };
    Engine::PlatformBridge::Tell("TicketListener.onTicketResponse", true);
    Settle();
    EXPECT_TRUE(isAnswered());
    // Tickets may have been checked at the login already, so the number before the switch is kept
    // and only an increase counts.
    const auto asked = std::ranges::count(calls, "org.orsanta.qorv.support.QORVOrsantaSupport.checkTickets[]");
    UI::MergeAccountDialogButtons::LogInAs(Meta::AuthRequest::newcomer);
    ASSERT_TRUE(RunUntil([this] { return Account::Instance().PlayerId() != player->account.playerId; }, 30));
    Settle();
    EXPECT_FALSE(isAnswered());
    EXPECT_GT(std::ranges::count(calls, "org.orsanta.qorv.support.QORVOrsantaSupport.checkTickets[]"), asked)
        << "there may be one for him";
}

TEST_F(PlatformTest, SupportIsAPageWherePublishersServicesAreMissing) {
    Links& links = UseLinks();
    Click("Navigation/Menu/Open");
    Click("Feedback");
    EXPECT_EQ(Screen(), "FeedbackScreen");
    Click("Write to support");
    Click("Write to support");
    // Both clicks come before the world runs on. The pause gives a second opening time to happen,
    // so that finding one address means something.
    world.Run(0.5);
    EXPECT_THAT(links.opened, ElementsAre(QORVManager::SUPPORT_URL)) << "once for both";
    EXPECT_THAT(world.Errors(), IsEmpty());
}

TEST_F(PlatformTest, WhoLikesTheGameIsLedToTheStoreAndThanked) {
    Links& links = UseLinks();
    StoreReviewManager::ShowRateMe();
    Settle();
    Click("Star5");
    world.Run(1.5);
    Click("RATE IT");
    EXPECT_THAT(links.opened, ElementsAre(StoreReviewManager::RateMeUrl()));
    Click("RateMePopup/Done");
    // The account is put into the response, as the game takes the player's state from there. In
    // the second round the request fails instead, and the popup must give way to an error, not to
    // thanks.
    const auto request = server.Answer<Meta::RateMeRequest>([this](auto& response) { response.account = account; });
    ASSERT_TRUE(request);
    EXPECT_EQ(request->rateMeEvent, Meta::RateMeRequest::EventType::Rate);
    Settle();
    SeeRewards();

    StoreReviewManager::ShowRateMe();
    Settle();
    Click("Star5");
    world.Run(1.5);
    Click("RATE IT");
    Click("RateMePopup/Done");
    ASSERT_TRUE(server.Fail<Meta::RateMeRequest>());
    Settle();
    EXPECT_EQ(Dialog(), "Something went wrong. Please try again.");
}

TEST_F(PlatformTest, WhoWritesFromTheRightIsAskedThereWhatToMend) {
    LocalSettings::Instance().SetLanguage(Meta::Language::Arabic);
    StoreReviewManager::ShowRateMe();
    Settle();
    Click("Star2");
    world.Run(1.5);
    Click("RateMePopup/Body/Rate");
    // The hint and the typed text are separate children of the field. If just one of them followed
    // the direction of writing, the text would jump to the other side with the first letter.
    const Engine::Transform& field = *UIManager::Instance()->GetTransform().Find("Popups/RateMePopup/Body/Form/Text");
    EXPECT_EQ(field.Find("Hint")->GetComponent<Engine::UIText>()->Alignment(),
              field.Find("Text")->GetComponent<Engine::UIText>()->Alignment());
}

TEST_F(PlatformTest, TheLargestPrizeOfTheRouletteIsAGoodMomentToAsk) {
    LetConfigurationRest(); // what is new in it is told first, and then nobody is asked until after the next match
    Engine::Device::Info().platform = Engine::Platform::Android;
    // Makes the player one who may be asked: his timer doesn't hold the question back, and he has
    // a rated placement.
    account.rateMe = {.isTimerInactive = true, .ratedPlacements = 1};
    SendAccount();
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    match.ratingMatchRewards.rouletteId = Data::RouletteId(1);
    for (int circle = 0; circle < 3; ++circle) {
        Meta::RouletteResult& result = match.ratingMatchRewards.rouletteResults.emplace_back();
        result.state = Meta::RouletteResult::State::Success;
        result.chance = 5000;
        result.rewards.push_back({.type = Meta::KitRewardType::SoftCurrency, .amount = 100});
    }
    UIManager::Instance()->ActivateFakeGameResultScreen(match);
    for (int circle = 0; circle < 3; ++circle) {
        // The question has to wait for the last circle. Three circles have succeeded, each with
        // rewards to look at, and a popup before one of them would interrupt the series.
        EXPECT_EQ(Popup(), "");
        ASSERT_TRUE(RunUntil([] { return Screen() == "KitOpeningScreen"; }, 30));
        Settle();
        SeeRewards();
    }
    EXPECT_TRUE(RunUntil([] { return Popup() == "RateMePopup"; }, 5)) << Popup();
}

TEST_F(PlatformTest, WhoDoesNotIsAskedWhy) {
    StoreReviewManager::ShowRateMe();
    Settle();
    Click("Star2");
    world.Run(1);
    // The choice of two stars stands after this pause. If the late click counted, the path would
    // lead to the store and the request below would say Rate instead of Feedback.
    Click("Star5"); // too late
    Click("TELL US MORE");
    world.Run(1);
    EXPECT_THAT(Texts("RateMePopup"), testing::Not(testing::Contains("TELL US MORE"))) << "once is enough";
    Click("Form/Text");
    Engine::Input::TellText("Bots");
    // Typed text is taken up in a step of the world, so one has to pass before Send is clicked.
    world.Step();
    Click("RateMePopup/Send");
    Click("RateMePopup/Done");
    const auto request = server.Answer<Meta::RateMeRequest>([this](auto& response) { response.account = account; });
    ASSERT_TRUE(request);
    EXPECT_EQ(request->rateMeEvent, Meta::RateMeRequest::EventType::Feedback);
}

TEST_F(PlatformTest, AnIPhoneAsksOnceWhetherItsPlayerMayBeTracked) {
    Phone& phone = UsePhone(Engine::Platform::IPhone);
    phone.answers = {{"org.orsanta.qorv.QORVDevice.shouldShowTrackingAuthorizationDialog", true}};
    for (int i = 0; i < 2; ++i) {
        TrackingPermission::ShowIDFAPermissionDialog();
        Settle();
        // The dialog is expected in the first round and its absence in the second, although the
        // phone still answers that it should be shown. The game itself has to remember that it has
        // asked.
        ASSERT_EQ(Dialog().empty(), i > 0);
        if (i == 0)
            Click("Ok");
    }
    EXPECT_EQ(std::ranges::count(phone.calls, "org.orsanta.qorv.QORVDevice.requestTrackingAuthorization[]"), 1);
    EXPECT_EQ(QORVManager::GetAdvertisingId(), "") << "nobody has allowed it";
}
