/*
 * Walks through the menus for tying an account to an e-mail address, a social identity or an Apple
 * sign-in, and for deleting it. The tests press and type as a player would, then compare what the
 * screens show with what the served player's record holds. Codes reach them through the server's
 * letter hook, which the fixture fills with a function that keeps the code for the test to type.
 * Where an answer must come late, a test stalls a request or cuts the line, and other system
 * services are swapped in to act as a signed-in device. A last test checks which texts are taken
 * for an address.
 */
#include "account/Account.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "core/text/UnixTime.h"
#include "engine/device/SystemServices.h"
#include "engine/input/Input.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"
#include "ui/options/OptionsActions.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/social/InboxScreen.h"
#include "ui/social/ProfileScreen.h"
#include "ui/social/VostrelinIdDialog.h"

using namespace Game;
using testing::Contains;
using testing::HasSubstr;

namespace {

// Catches the letters of the served world, so that a test can type the code a player would read in
// his mail. The hook is set before a test body runs; a test that wants a server without mail sets
// it to null again.
struct AccountLinkTest : ServedMenus {
    AccountLinkTest() {
        server.sendLetter = [this](const std::string& address, const std::string& sent) {
            EXPECT_THAT(address, HasSubstr("@quay.example"));
            code = sent;
        };
    }

    // The click moves the typing to the field and Settle() lets the menus take the text in. Tests
    // that call TellText() without this click check that a page has already put the cursor in the
    // right field.
    void Enter(std::string_view field, std::string_view text) {
        Click(field);
        Engine::Input::TellText(text);
        Settle();
    }
    // Gathers the texts level by level, so their order is not the order in which they were logged.
    // That is enough for the question whether an address occurs in them.
    std::vector<std::string> Logged() const {
        std::vector<std::string> all;
        for (const auto level : {Engine::LogLevel::Info, Engine::LogLevel::Warning, Engine::LogLevel::Error})
            for (const std::string& text : world.Logged(level))
                all.push_back(text);
        return all;
    }

    // Empty until a letter has gone out, so a test has to press Next on the address page before it
    // types this.
    std::string code; // of the last letter
};

TEST_F(AccountLinkTest, AnAccountIsLinkedWithAnAddress) {
    Open<UI::ProfileScreen>();
    Click("Account");
    Click("Welcome/Register");
    Press(Engine::GamepadButton::East); // one page back
    Click("Welcome/Register");
    Click("RegisterWelcome/Next");
    // There is no dot after the @, so the page has to hold the text back itself: the count of
    // requests at the server stays 0.
    Enter("RegisterEmail/Email", "ilka@quay");
    Click("RegisterEmail/Next");
    EXPECT_EQ(server.Count<Meta::StartEmailRegistrationRequest>(), 0) << "that is no address";
    Enter("RegisterEmail/Email", "ilka@quay.example");
    Press(Engine::Key::Tab); // leads to the next field
    // Differs from the first entry in its capital letter alone, and that already counts as a
    // different address here.
    Engine::Input::TellText("Ilka@quay.example");
    Settle();
    Click("RegisterEmail/Next");
    EXPECT_EQ(server.Count<Meta::StartEmailRegistrationRequest>(), 0) << "that is another one";
    // The blank at the end must be dropped before the two entries are compared. The address kept
    // by the server at the end of the test has none.
    Enter("RegisterEmail/Again", "ilka@quay.example "); // as keyboards complete it
    Click("RegisterEmail/Next");
    Engine::Input::TellText("12345"); // he needn't press the field first
    Settle();
    Click("RegisterCode/Next");
    EXPECT_THAT(Dialog(), HasSubstr("code"));
    // The refused code stays in its field, yet the next text has to replace it. Were it appended,
    // the right code would follow 12345 and be refused as well.
    EXPECT_THAT(Texts("RegisterCode"), Contains("12345"));
    Click("OK");
    Engine::Input::TellText(code); // in the place of the wrong one
    Settle();
    Click("RegisterCode/Next");
    EXPECT_EQ(Screen(), "KitOpeningScreen");
    SeeRewards();
    EXPECT_THAT(Texts("RegisterDone"), Contains(HasSubstr("linked")));
    Click("RegisterDone/Ok");
    EXPECT_EQ(player->email, "ilka@quay.example");

    // Looks for the beginning of the address, so an address that was logged half or with another
    // ending would be found too.
    EXPECT_THAT(Logged(), testing::Not(Contains(HasSubstr("ilka@quay")))) << "addresses are private";
}

// Goes round twice with one player: the first address links the account, the second replaces the
// first. The reward belongs to the first round, while the hint that the link holds on this device
// has to appear in both.
TEST_F(AccountLinkTest, AServerThatSendsNoLettersTakesAnyCode) {
    server.sendLetter = nullptr;
    for (const char* address : {"Ilka@Quay.example", "other@quay.example"}) {
        Open<UI::ProfileScreen>();
        Click("Account");
        if (!player->email.empty())
            EXPECT_THAT(Texts("Welcome"), testing::IsSupersetOf({"Ilka@Quay.example", "CHANGE THE ADDRESS"}));
        Click("Welcome/Register");
        Click("RegisterWelcome/Next");
        Enter("RegisterEmail/Email", address);
        Enter("RegisterEmail/Again", address);
        Click("RegisterEmail/Next");
        // Counts the completed links before this round's code is sent. In the second round the one
        // from the first is there already, hence 1.
        EXPECT_EQ(server.Count<Meta::CompleteEmailRegistrationRequest>(), player->email.empty() ? 0 : 1);
        EXPECT_THAT(Texts("RegisterCode"), Contains(HasSubstr("any 6 characters")));
        // Has to be read before the code is sent, because the reward is recognized by the balance
        // rising above it.
        const std::int64_t before = Served().softCurrency;
        // Six characters but seven bytes in UTF-8, where ö takes two. A page that counted bytes
        // would not see the six it asks for.
        Engine::Input::TellText("schöne");
        Settle();
        Click("RegisterCode/Next");
        // Read after the link is made, so the server already holds this round's address. It keeps
        // small letters, whereas the welcome page shows the address as it was typed.
        const bool isFirst = player->email == "ilka@quay.example";
        // Compares two truths, so it fails both when the first link brings no thanks and when the
        // second one brings them again.
        EXPECT_EQ(Screen() == "KitOpeningScreen", isFirst) << "the thanks come once";
        EXPECT_EQ(Served().softCurrency > before, isFirst);
        if (isFirst)
            SeeRewards();
        EXPECT_THAT(Texts("RegisterDone"), Contains(HasSubstr("on this device"))) << "and nowhere else";
        Click("RegisterDone/Ok");
    }
    EXPECT_EQ(player->email, "other@quay.example");
}

TEST_F(AccountLinkTest, WhoGetsNoAnswerMayFindItLinked) {
    LetConfigurationRest();
    Open<UI::ProfileScreen>();
    Click("Account");
    Click("Welcome/Register");
    Click("RegisterWelcome/Next");
    Enter("RegisterEmail/Email", "ilka@quay.example");
    Enter("RegisterEmail/Again", "ilka@quay.example");
    Click("RegisterEmail/Next");
    Engine::Input::TellText(code);
    Settle();
    // Holds the answer back so that the line can be cut between request and answer. The player is
    // told to try again, although the link may have been made.
    server.Stall<Meta::CompleteEmailRegistrationRequest>();
    Click("RegisterCode/Next");
    server.Disconnect(*player);
    ASSERT_TRUE(RunUntil([] { return Dialog().ends_with("try again."); })) << Dialog();
    // The account has to learn of the link after coming back, without a second press on Next.
    ASSERT_TRUE(RunUntil([] { return Account::Instance().EmailRegistered(); }, 20));
    Click("Ok");
    for (int i = 0; i < 4; ++i)
        Press(Engine::GamepadButton::East);
    EXPECT_THAT(Texts("Welcome"), testing::IsSupersetOf({"ilka@quay.example", "CHANGE THE ADDRESS"}));
}

TEST_F(AccountLinkTest, AnAccountComesToAnotherDevice) {
    ServedPlayer& old = server.AddPlayer("Old");
    // Both the address and the flag are set by hand, as if this player had linked his account
    // earlier on another device.
    old.email = "old@quay.example";
    old.account.emailRegistered = true;
    // A sum to recognize him by: if it appears in the menu, the balance came over with the account
    // and not just the name.
    old.account.softCurrency = 777;
    Open<UI::ProfileScreen>();
    Click("Account");
    Click("Welcome/Login");
    Enter("LoginEmail/Email", "old@quay.example");
    Click("LoginEmail/Next");
    Enter("LoginCode/Code", "000000");
    Click("LoginCode/Next");
    EXPECT_THAT(Dialog(), HasSubstr("code"));
    Click("OK");
    Engine::Input::TellText(code); // in the place of the wrong one
    Settle();
    Click("LoginCode/Next");
    EXPECT_THAT(Texts("There"), Contains("Old"));
    Click("There");
    Click("Confirm");
    EXPECT_TRUE(RunUntil([&] { return Account::Instance().Name() == "Old"; }, 20)) << Dialog();
    UIManager::Instance()->ActivateStartScreen();
    EXPECT_TRUE(RunUntil([] { return !Texts("Balances/Cash").empty(); }));
    EXPECT_THAT(Texts("Balances/Cash"), Contains(HasSubstr("777"))) << "nobody loses what the other one had";
    Settle();
    Open<UI::ProfileScreen>();
    Click("Account");
    EXPECT_THAT(Texts("Welcome"), Contains("old@quay.example"));
    EXPECT_THAT(Logged(), testing::Not(Contains(HasSubstr("old@quay"))));
}

TEST_F(AccountLinkTest, WhoeverIsSignedInElsewhereChoosesHisAccount) {
    struct SignedIn : Engine::SystemServices {
        std::string SocialUserId() const override { return "ann"; }
    };
    // The id that the device reports, with the prefix for its kind of link in front: "ann" becomes
    // "social:ann".
    server.AddPlayer("Old").links = {"social:ann"};
    Engine::SystemServices::Use(std::make_unique<SignedIn>());
    ClientManager& session = *ClientManager::Instance();
    const auto isAsked = [] {
        return UIManager::Instance()->PopupMessages().IsAnyPopupVisible();
    };
    // In the first round the question comes up through the new login during the match. In the
    // second it is already open when the match starts, so it must step back and return afterwards.
    for (const bool isAskedBefore : {false, true}) { // the match may be his squad's
        UIManager::Instance()->EnterOfflineMatch(Data::LevelId(1), TeamId::GANG);
        ASSERT_TRUE(RunUntil([] { return Screen() == "GameScreen" && !UIManager::Instance()->IsBusy(); }, 20));
        if (!isAskedBefore)
            server.Disconnect(*player); // and he comes back
        // Expected to fail, so it runs for the full time and shows that the question stays away
        // throughout, not just at the start.
        EXPECT_FALSE(RunUntil(isAsked, 20)) << "what he presses in a match would answer it";
        session.LeaveMatch();
        ASSERT_TRUE(RunUntil(isAsked, 20));
        Settle();
    }
    EXPECT_THAT(Texts("There"), Contains("Old"));
    // From here on the device no longer reports "ann". The choice has to go through with what was
    // known when the question was asked.
    Engine::SystemServices::Use(std::make_unique<Engine::SystemServices>()); // he signs out there meanwhile
    Click("There");
    Click("Confirm");
    EXPECT_TRUE(RunUntil([] { return Account::Instance().Name() == "Old"; }, 20)) << Dialog();
}

TEST_F(AccountLinkTest, WhoTriesAppleInVainStaysSignedInByHisAddress) {
    struct Phone : Engine::SystemServices {
        explicit Phone(std::string token) : token(std::move(token)) {}
        void SignInWithApple(const Engine::Action<bool>& answer) override { answer(true); }
        std::string AppleIdentityToken() const override { return token; }
        std::string token;
    };
    using Type = LocalSettings::AuthenticationType;
    server.AddPlayer("Old").links = {"social:ann"};
    Served().emailRegistered = true;
    Tell();
    LocalSettings::Instance().SetAuthType(Type::VostrelinId);
    // Both attempts end without an Apple link, so the sign-in by address must be back after each.
    // The token "ann" fits the link of Old, which brings up the question which account to keep;
    // Here keeps the present one.
    for (const char* token : {"", "ann"}) { // refused; another account's
        Engine::SystemServices::Use(std::make_unique<Phone>(token));
        server.Stall<Meta::AppleSignInRequest>();
        server.Stall<Meta::ListFriendsRequest>(); // it answers one after the other
        UI::OptionsActions::ChangeAppleAccount();
        // The old way of signing in is put aside while the attempt is running, and must be
        // restored once it has failed.
        EXPECT_EQ(LocalSettings::Instance().AuthType(), Type::None);
        Settle();
        EXPECT_EQ(Dialog(), "One moment…") << "or he presses again, and is asked over another page";
        server.Release();
        Settle();
        if (*token) {
            ASSERT_TRUE(RunUntil([] { return Popup() == "MergeAccountDialog"; })) << Popup();
            Settle();
            Click("Here");
        }
        EXPECT_EQ(LocalSettings::Instance().AuthType(), Type::VostrelinId) << token;
    }
}

// The line is slow, so he presses once more, and then thinks better of it.
TEST_F(AccountLinkTest, WhoTriesAppleAgainTooSoonStaysSignedIn) {
    // Keeps the answers instead of giving them, so the test decides when each of the two attempts
    // ends.
    struct Phone : Engine::SystemServices {
        void SignInWithApple(const Engine::Action<bool>& answer) override { asked.push_back(answer); }
        std::string AppleIdentityToken() const override { return "ilka"; }
        std::vector<Engine::Action<bool>> asked;
    };
    using Type = LocalSettings::AuthenticationType;
    Served().emailRegistered = true;
    Tell();
    for (const bool isFirstDone : {false, true}) {
        auto own = std::make_unique<Phone>();
        // Taken before the pointer is moved away. The object itself stays where it is, so this
        // holds until other services are put in its place.
        const Phone& phone = *own;
        Engine::SystemServices::Use(std::move(own));
        LocalSettings::Instance().SetAuthType(Type::VostrelinId);
        UI::OptionsActions::ChangeAppleAccount();
        UI::OptionsActions::ChangeAppleAccount();
        // Has to stop the test if it fails, since both entries are used below.
        ASSERT_EQ(phone.asked.size(), 2u);
        phone.asked[0](isFirstDone);
        Settle();
        // The second attempt fails in both rounds. If the first has succeeded, this late refusal
        // must not undo it; if not, the address counts again.
        phone.asked[1](false);
        EXPECT_EQ(LocalSettings::Instance().AuthType(), isFirstDone ? Type::AppleId : Type::VostrelinId);
    }
}

TEST_F(AccountLinkTest, OnlyWhoKnowsTheIdDeletesAnAccount) {
    Open<UI::ProfileScreen>();
    Click("Account");
    Click("Welcome/Delete");
    Press(Engine::Key::Escape);
    EXPECT_EQ(Popup(), "");
    Click("Account");
    Click("Welcome/Delete");
    // As many characters as the real ID has, so the length alone can't let it through.
    Engine::Input::TellText(std::string(player->publicId.size(), '?')); // at once, as in other dialogs
    Settle();
    Click("DeleteAccountPopup/Delete");
    EXPECT_THAT(Texts("DeleteAccountPopup"), Contains(HasSubstr("isn’t your ID")));
    // Two cases follow each other here. After the refused ID the new text replaces the old one,
    // but after the early Return the rest is appended to the three characters, and together they
    // make the whole ID.
    Engine::Input::TellText(player->publicId.substr(0, 3)); // in its place
    Settle();
    Press(Engine::Key::Return); // too soon: he goes on where he was
    Engine::Input::TellText(player->publicId.substr(3));
    Settle();
    Press(Engine::Key::Return);
    EXPECT_THAT(Dialog(), HasSubstr("will be deleted"));
    EXPECT_GT(player->deletesAt, 0);
    Click("Ok");
    ::setenv("TZ", "<-24>24", 1); // the evening before, on his own calendar
    ::tzset();
    Open<UI::InboxMessagesScreen>();
    // In the POSIX form the number counts hours west of UTC, so his clock is 24 hours behind.
    // Taking off 86'400 seconds, which is one day, gives the day he should read, and the first ten
    // characters leave out the time. The zone holds for the whole process, so it is taken back
    // right after the check.
    const std::string day = Utils::UnixTime::ToString(static_cast<int>(player->deletesAt) - 86'400).substr(0, 10);
    EXPECT_THAT(Texts(), Contains("Your account will be deleted on " + day));
    ::unsetenv("TZ");
    ::tzset();
    Open<UI::ProfileScreen>();

    // He changes his mind.
    Click("Account");
    Click("Welcome/Delete");
    Click("Keep my account");
    EXPECT_THAT(Dialog(), HasSubstr("stays"));
    // Zero stands for an account that is not going to be deleted, just as a value above zero was
    // expected while it was.
    EXPECT_EQ(player->deletesAt, 0);
    Click("Ok");
    Click("Account");
    Click("Welcome/Delete");
    EXPECT_FALSE(Texts("DeleteAccountPopup/Id").empty());
}

TEST(EmailTest, IsRecognized) {
    for (const auto& [text, isEmail] : {std::pair("a@b.c", true),
                                        {"write to a@b.c soon", true},
                                        {"me @ home: @x a@b.c", true},
                                        {"a@b", false},
                                        {"@b.c", false},
                                        {"a@.c", false},
                                        {"a@b.", false},
                                        {"", false}})
        EXPECT_EQ(UI::VostrelinIdEnterEmailPage::IsEmailString(text), isEmail) << text;
}

} // namespace
