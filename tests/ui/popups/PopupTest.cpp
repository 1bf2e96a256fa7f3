/*
 * Checks the dialog and the popups in two settings. PopupTest runs them on a bare test interface,
 * where a test shows some content, lets the world run for a given time, clicks and reads what the
 * buttons have added to a string. The tests on Menus and OfflineMenus use the whole interface,
 * with account changes and answers to requests for the change of a name. Time matters throughout,
 * because opening and closing are animated and a dialog takes no press while it opens.
 */
#include "ui/framework/Interface.h"

#include "account/KitReward.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/device/SystemServices.h"
#include "engine/input/Input.h"
#include "engine/scene/Scene.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/PlayerProgressionConfig.h"
#include "ui/Menus.h"
#include "ui/widgets/input/CustomInputField.h"

using namespace Game;
using namespace Game::UI;

namespace {

struct PopupTest : testing::Test, TestInterface {
    PopupTest() { Start(); }

    void Click(std::string_view path) {
        dialog->GetTransform().Find(path)->GetComponent<Engine::Button>()->onClick.Raise();
    }
    // Waits until the dialog has opened, which takes no more than 0.25, as the first test shows.
    // Without the wait, a click that follows would be ignored.
    void ShowNow(DialogMessage::Content content) {
        popups.ShowDialogMessage(std::move(content));
        world.Run(0.3);
    }
    std::string Message(std::string_view part = "Body") const {
        const auto* text = dialog->GetTransform().Find(std::string(part) + "/Message");
        return text->GetComponent<Engine::UIText>()->GetText();
    }
    // Makes a button that adds its text to noted. The blank at the end of the texts keeps presses
    // apart: two would read "confirm confirm ". The pointer is kept, not the letters, so the text
    // has to outlive the button, as a literal does.
    DialogMessage::Button Noting(const char* text) {
        return {.onClick = [this, text] {
            noted += text;
        }};
    }
    std::string noted;
};

TEST_F(PopupTest, TheDialogGrowsAndGoesAway) {
    const auto* group = dialog->GetComponent<Engine::CanvasGroup>();
    popups.ShowDialogMessage("Hello");
    EXPECT_TRUE(dialog->IsVisible() && dialog->IsBusy());
    // Pressed while the dialog is still growing, so it must not count: the alpha goes on to 1,
    // reached after 0.1 and 0.15, where a press that counted would have sent it back.
    Click("Body/Buttons/Ok");
    world.Run(0.1);
    EXPECT_GT(group->alpha, 0.2f);
    EXPECT_LT(group->alpha, 0.8f);
    world.Run(0.15);
    EXPECT_FALSE(dialog->IsBusy()) << "a press on the way counts for nothing";
    EXPECT_EQ(group->alpha, 1);
    Click("Body/Buttons/Ok");
    world.Run(0.25);
    EXPECT_FALSE(dialog->IsVisible());
}

TEST_F(PopupTest, AButtonWithWorkToDoLeavesTheDialogAndActsOnce) {
    // The double braces give a cancel button that does nothing of its own, while a button that is
    // left out, like ok here, isn't shown. The three clicks come without any time between them,
    // and only the first may act.
    ShowNow({.message = "Sure?", .confirm = Noting("confirm "), .cancel = {{}}});
    for (const char* button : {"Body/Buttons/Confirm", "Body/Buttons/Confirm", "Body/Buttons/Cancel"})
        Click(button);
    EXPECT_EQ(noted, "confirm ");
    EXPECT_TRUE(dialog->IsVisible());
    EXPECT_FALSE(dialog->GetTransform().Find("Body/Buttons/Ok")->IsActiveSelf());

    popups.ShowPerformingOperationMessage();
    EXPECT_FALSE(dialog->GetTransform().Find("Body")->IsActiveInHierarchy());
    EXPECT_TRUE(popups.OnBackButtonClick());
    EXPECT_TRUE(dialog->IsVisible()) << "what goes on can't be closed";
}

TEST_F(PopupTest, ATextCanBeAskedFor) {
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    ShowNow({.message = "Your name?",
             .confirm = {{.onEntered =
                              [this](const std::string& text) {
                                  noted += text;
                              }}},
             .cancel = {{}},
             .entry = {{.defaultText = "Nobody", .charsLimit = 5}}});
    // The limit is 5 and six characters come in. The blank takes one place, "Ilka" the other four,
    // and the x is turned away; the blank is then cut off, which leaves "Ilka". Each one gets a
    // step of its own.
    for (const char* letter : {" ", "I", "l", "k", "a", "x"}) { // a blank may be pasted along
        Engine::Input::TellText(letter);
        world.Step();
    }
    Click("Body/Buttons/Confirm");
    EXPECT_EQ(noted, "Ilka");
    ShowNow({.message = "Thanks", .ok = {{}}});
    EXPECT_FALSE(dialog->GetTransform().Find("Body/Entry")->IsActiveSelf());
}

TEST_F(PopupTest, WhoIsAskedAgainAtOnceSeesTheThingAgain) {
    const auto thing = std::make_shared<KitReward>();
    thing->type = Meta::KitRewardType::SoftCurrency;
    const DialogContent question{.message = "Buy it?", .thing = {.reward = thing}, .cancel = {{}}};
    ShowNow(question);
    Click("Body/Buttons/Cancel");
    // The dialog is still closing at this point. What is left of that closing must not hide the
    // thing of the question that is shown next.
    world.Run(0.1);
    ShowNow(question);
    EXPECT_TRUE(dialog->GetTransform().Find("Body/Thing")->GetComponent<Engine::Canvas>()->IsEnabled());
}

TEST_F(PopupTest, ADivisionCanBeChosen) {
    const auto& divisions = PlayerProgressionConfig::Instance().divisionSets;
    const auto isShown = [&](std::string_view path) {
        return dialog->GetTransform().Find(path)->IsActiveInHierarchy();
    };
    // No rating is expected to be -1, so it would show if onRating were never called. The 99 lies
    // beyond the divisions and selects the last one; one step back gives index size - 2, whose
    // lower bound is reported.
    int rating = -1;
    ShowNow({.message = "From which rating on?",
             .confirm = {{}},
             .cancel = {{}},
             .ratingLevel = 99,
             .onRating = [&](int value) {
                 rating = value;
             }});
    EXPECT_FALSE(isShown("Body/Rating/Next")) << "there is none above the last";
    Click("Body/Rating/Previous");
    EXPECT_TRUE(isShown("Body/Rating/Next"));
    Click("Body/Buttons/Confirm");
    EXPECT_EQ(rating, divisions[divisions.size() - 2].lowerRatingLevel);
    ShowNow({.message = "Thanks", .ok = {{}}});
    EXPECT_FALSE(isShown("Body/Rating"));
}

TEST_F(PopupTest, WhoMustAgreeCanOnlyThenGoOn) {
    ShowNow({.message = "Sure?", .confirm = Noting("confirm "), .checkbox = {{.label = "I know what I do"}}});
    auto* confirm = dialog->GetTransform().Find("Body/Buttons/Confirm")->GetComponent<Engine::Button>();
    EXPECT_FALSE(confirm->Interactable());
    Click("Body/Checkbox");
    EXPECT_TRUE(confirm->Interactable());

    ShowNow({.message = "Read it?", .ok = Noting("ok "), .checkbox = {{.label = "I have"}}});
    // Closing acts for a lone ok button, but here the checkbox has to be ticked first. The refused
    // attempt leaves the dialog open, so the box can be ticked and the second attempt counts once.
    dialog->Close(false);
    EXPECT_EQ(noted, "") << "the way back is none around it";
    Click("Body/Checkbox");
    dialog->Close(false);
    EXPECT_EQ(noted, "ok ");
}

TEST_F(Menus, APlayerIsToldWhatBecomesOfHisNewName) {
    using Result = Meta::ChangeNameRequest::ResponseType;
    const auto change = [&](const char* name) {
        UIManager::Instance()->PopupMessages().ShowChangeNameDialogMessage();
        Settle();
        Engine::Scenes::FindObjects<CustomInputField>().front()->SetText(name);
        Click("Confirm");
    };
    // Answers the name change that is waiting, if there is one, and returns the name it asked for.
    // An empty string therefore means that nothing was sent, as with "Il", which is one letter too
    // short.
    const auto answer = [&](Result result) {
        const auto request = server.Answer<Meta::ChangeNameRequest>([&](auto& response) {
            response.result = result;
            response.account = account;
        });
        Settle();
        return request ? request->newName : std::string();
    };
    change("Il");
    EXPECT_EQ(Dialog(), "A name needs at least 3 characters.");
    EXPECT_EQ(answer(Result::Success), "");
    Click("Ok");
    EXPECT_EQ(Engine::Scenes::FindObjects<CustomInputField>().front()->Text(), "Il") << "he goes on with it";
    change("Ilk");
    EXPECT_EQ(Dialog(), "Your name is being changed…");
    EXPECT_EQ(answer(Result::BannedPlayerName), "Ilk");
    EXPECT_EQ(Dialog(), "This name is taken or can’t be used. Please choose another one.");
    change("Tom");
    EXPECT_EQ(answer(Result::Success), "Tom");
    EXPECT_EQ(Dialog(), "");

    // The dialog opens before the account changes, so it still shows the terms of a first change.
    // Confirming must not charge a price he hasn't seen. Further down the same order is used with
    // the gold, which is gone by the time he confirms.
    UIManager::Instance()->PopupMessages().ShowChangeNameDialogMessage();
    account.nameChanges = 1; // on another device
    SendAccount();
    Engine::Scenes::FindObjects<CustomInputField>().front()->SetText("Ada");
    Click("Confirm");
    EXPECT_EQ(Dialog(), "The price has changed. Please look again.");
    Click("Ok");
    UIManager::Instance()->PopupMessages().ShowChangeNameDialogMessage();
    account.hardCurrency = 0;
    SendAccount();
    Engine::Scenes::FindObjects<CustomInputField>().front()->SetText("Ada");
    Click("Confirm");
    EXPECT_THAT(Dialog(), testing::StartsWith("NOT ENOUGH"));
}

TEST_F(Menus, WhoIsDoneWithThePhonesKeyboardHasPaidNothingYet) {
    struct Phone : Engine::SystemServices {
        bool HasTouchKeyboard() const override { return true; }
    };
    Engine::SystemServices::Use(std::make_unique<Phone>());
    // After an earlier change the name has its price, so the keyboard's submit leaves the question
    // open for him to confirm. The first change goes out at once. That case ends with a request
    // unanswered, and a round after it would start from the waiting message.
    for (const int changes : {1, 0}) {
        account.nameChanges = static_cast<std::uint16_t>(changes);
        SendAccount();
        UIManager::Instance()->PopupMessages().ShowChangeNameDialogMessage();
        Settle();
        auto& field = *Engine::Scenes::FindObjects<CustomInputField>().front();
        field.SetText("Tom");
        field.onSubmit.Raise();
        EXPECT_EQ(Dialog(), changes > 0 ? "Enter your new name" : "Your name is being changed…");
    }
}

TEST_F(OfflineMenus, NoLaterNameIsSaidToCostAnything) {
    UIManager::Instance()->PopupMessages().ShowChangeNameDialogMessage();
    Settle();
    EXPECT_EQ(Dialog(), "Enter your new name");
}

TEST_F(OfflineMenus, WhatIsAskedForIsReadToItsEndInEveryLanguage) {
    for (const Meta::Language language : TextsManager::Languages()) {
        LocalSettings::Instance().SetLanguage(language);
        const std::string question =
            TextsManager::GetTextFormat("dialog_message_enter_matchmaking_string", "#FFFFFFFF");
        UI::PopupMessages().ShowDialogMessage({.message = question, .confirm = {{}}, .entry = {{.charsLimit = 50}}});
        Settle();
        const auto& label = *Engine::Scenes::FindObject<UI::DialogMessage>()
                                 ->GetTransform()
                                 .Find("Body/Entry/Message")
                                 ->GetComponent<Engine::UIText>();
        // The last entry is the end, so size() - 2 is the last letter drawn. Offsets count bytes,
        // and a letter in UTF-8 has at most 4. If a text of 60 bytes ends in a letter of two, that
        // one starts at 58, and 62 reaches 60; a text cut off at 40 gives 44 and fails.
        const auto& letters = label.CachedTextGenerator().Characters(); // and the end
        EXPECT_GE(letters.at(letters.size() - 2).offset + 4, question.size())
            << TextsManager::GetLanguageName(language);
    }
}

TEST_F(PopupTest, TheWayBackIsToSayNo) {
    // The way back means cancel where there is one, and ok where that is the only button. A lone
    // confirm is never pressed by it, since going back must not agree to anything.
    for (const auto& [content, expected] :
         {std::pair(DialogMessage::Content{.confirm = Noting("confirm "), .cancel = Noting("cancel ")}, "cancel "),
          {DialogMessage::Content{.ok = Noting("ok ")}, "ok "},
          {DialogMessage::Content{.confirm = Noting("confirm ")}, ""}}) {
        noted.clear();
        ShowNow(content);
        Engine::Input::TellKey(Engine::Key::Escape, true);
        world.Step();
        EXPECT_EQ(noted, expected);
        // The key is released in a step of its own, so that the next round's Escape is a new
        // press.
        Engine::Input::TellKey(Engine::Key::Escape, false);
        world.Step();
    }
}

TEST_F(PopupTest, AWaitingMessageRunsOutUnlessSomethingElseIsShown) {
    const auto wait = [&] {
        popups.ShowPerformingOperationMessageWithTimeout([&] { noted += "late "; }, false);
        world.Run(1);
    };
    // This wait gets 1 + 21 in all and must stay silent, because another message has taken its
    // place. The second one has run out after 1 + 20, so the silence isn't for want of time.
    wait();
    popups.ShowDialogMessage("Done");
    world.Run(21);
    EXPECT_EQ(noted, "");
    wait();
    world.Run(20);
    EXPECT_EQ(noted, "late ");
}

TEST_F(PopupTest, WhoIsAboutToPressAMessageThatGoesByItselfPressesNothingElse) {
    dialog->GetSceneObject().AddComponent<Engine::EventSystem>();
    ShowNow({.message = "Sent", .ok = {{}}, .isPassing = true});
    world.Run(1.7);
    ASSERT_FALSE(dialog->IsVisible());
    EXPECT_TRUE(Engine::EventSystem::IgnoresPresses());
    world.Run(0.45);
    EXPECT_FALSE(Engine::EventSystem::IgnoresPresses()) << "who has seen it go presses the next thing";
}

SimplePopupMessage& MakeTemplate(const char* name) {
    auto& made = MakeWidget<SimplePopupMessage>();
    made.GetSceneObject().name = name;
    made.GetSceneObject().AddComponent<Engine::Canvas>();
    made.GetSceneObject().AddComponent<Engine::CanvasGroup>();
    made.GetSceneObject().AddComponent<Engine::GraphicRaycaster>();
    return made;
}

TEST_F(PopupTest, TheWayBackLeadsFromTheTopmostOne) {
    auto* below = popups.RegisterPopupMessage(MakeTemplate("Below"));
    auto* above = popups.RegisterPopupMessage(MakeTemplate("Above"));
    // Shown in the opposite order of their registration. The way back still closes the one
    // registered later, so that order decides which is on top, not which was shown last.
    above->Show(true);
    below->Show(true);
    EXPECT_TRUE(popups.OnBackButtonClick());
    world.Run(0.3);
    EXPECT_FALSE(above->IsVisible());
    EXPECT_TRUE(below->IsVisible());
}

TEST_F(PopupTest, PopupsAreMadeOnceAndReportTheirEnd) {
    auto& original = MakeTemplate("Popup");
    SetField(original, "_callOnFullyShown", true);
    auto* popup = popups.RegisterPopupMessage(original);
    ASSERT_TRUE(popup);
    EXPECT_EQ(popups.RegisterPopupMessage(original), popup);
    EXPECT_FALSE(popup->CanShow()) << "without a meta server nothing opens by itself";

    // The listener is added in the first round only, yet the popup closes twice. A single "closed
    // " shows that a listener serves for one closing and must be added again for the next.
    for (int i = 0; i < 2; ++i) {
        if (i == 0)
            popup->OnFinalClose.push_back([&] { noted += "closed "; });
        popup->Show(true);
        EXPECT_EQ(popups.VisiblePopup(), popup);
        popup->Close(true);
        EXPECT_TRUE(popup->IsVisible()) << "it takes its time in any case";
        world.Run(0.3);
    }
    EXPECT_EQ(noted, "closed ");
    EXPECT_EQ(popups.VisiblePopup(), nullptr);
}

} // namespace
