/*
 * Plays a player at a CustomInputField and checks the text, caret, label and events that result.
 * Input is told to Engine::Input first and the world is stepped afterwards, which the fixture's
 * helpers do in that order. The fixture's listeners append to two lists, so a test can compare
 * which changes and ends of editing were told, and how often. Tests that need a phone or another
 * desktop put their own SystemServices in place before they give the field focus. The phone's
 * keyboard keeps its state in a struct that the test holds, so the test can type into it and look
 * at it afterwards.
 */
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "engine/device/SystemServices.h"
#include "engine/input/Input.h"
#include "engine/ui/InterfaceFixture.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/input/CustomInputField.h"
#include "ui/widgets/text/CustomText.h"

#include <gmock/gmock.h>

using Engine::Input;
using Engine::Key;
using Engine::Vector2;
using Game::UI::CustomInputField;
using testing::ElementsAre;

namespace {

// What a phone's keyboard would hold.
struct Typed {
    std::string text;
    Engine::TouchKeyboard::Settings settings;
    std::optional<Engine::TouchKeyboard::Selection> selection;
    // The tests set isDone and isCanceled themselves, while isOpen follows the life of the
    // Keyboard and its SetActive.
    bool isOpen = false, isDone = false, isCanceled = false;
};

// Holds nothing but a reference, so a test types by changing the Typed and can still read it when
// the field has destroyed the keyboard. The Typed must therefore outlive it: even the destructor
// writes to it.
struct Keyboard : Engine::TouchKeyboard {
    explicit Keyboard(Typed& typed) : state(typed) { state.isOpen = true; }
    ~Keyboard() override { state.isOpen = false; }
    bool IsActive() const override { return state.isOpen; }
    void SetActive(bool isActive) override { state.isOpen = isActive; }
    std::string Text() const override { return state.text; }
    void SetText(const std::string& text) override { state.text = text; }
    bool IsDone() const override { return state.isDone; }
    bool WasCanceled() const override { return state.isCanceled; }
    std::optional<Selection> GetSelection() const override { return state.selection; }
    Typed& state;
};

struct Phone : Engine::SystemServices {
    explicit Phone(Typed& state) : typed(state) {}
    bool HasTouchKeyboard() const override { return true; }
    std::unique_ptr<Engine::TouchKeyboard> OpenTouchKeyboard(const Engine::TouchKeyboard::Settings& settings) override {
        // The flags fall back to false here, so a Done from the last keyboard does not end the new
        // one at once. This has to come before the Keyboard is made, because its constructor sets
        // isOpen and the assignment would clear it again.
        typed = {settings.text, settings, {}};
        return std::make_unique<Keyboard>(typed);
    }
    Typed& typed;
};

struct InputFieldTest : InterfaceFixture {
    InputFieldTest() {
        // Set anew for each test. The field leaves these symbols out, so "x<y" arrives as "xy".
        Game::UIConfig::Instance().forbiddenSymbols = {"<", ">"};
        field.onValueChanged.Add([this](const std::string& text) { changes.push_back(text); });
        field.onEndEdit.Add([this](const std::string& text) { ends.push_back(text); });
        // The label is handed over before Wake, so the field has its text component from the
        // start.
        SetField(field, "textComponent", &label);
        Wake(field);
    }
    // The world outlives the lists of what was told.
    ~InputFieldTest() override {
        // Members are destroyed before the base class that holds the world. A field that told of a
        // change or an end while the world goes down would otherwise reach dead vectors through
        // the captured this.
        field.onValueChanged.Clear();
        field.onEndEdit.Clear();
    }

    static CustomInputField& MakeField(Engine::SceneObject& root) {
        auto& field = MakeWidget<CustomInputField>(&root.GetTransform());
        // The positions in the tests rely on this size. It lies around the middle, so x runs from
        // -100 to 100 and {-99, 40} is just inside the left edge, at the height of the first line.
        field.GetRectTransform().SetSizeDelta({200, 100});
        field.GetSceneObject().AddComponent<Engine::Graphic>();
        return field;
    }
    static Engine::UIText& MakeLabel(CustomInputField& field) {
        auto& label = Wake(MakeWidget<Engine::UIText>(&field));
        label.GetRectTransform().SetSizeDelta({200, 100});
        label.SetFontSize(20);
        return label;
    }

    void Click(Vector2 at = {}) {
        Press(at);
        Release();
        world.Step();
    }
    // The text is set before the click and the changes it caused are forgotten, so a test sees
    // only what comes later. The list of ends is kept and grows over several calls. The click also
    // places the caret, which is why tests that need a certain place press Home or End next.
    void Focus(std::string_view text = {}) {
        field.SetText(text);
        Click();
        changes.clear();
    }
    // Sends letters alone, without the keys that would make them. Shortcuts and editing keys go
    // through Hit.
    void Type(std::string_view text) {
        Input::TellText(text);
        world.Step();
    }
    // The modifiers go down before the key and up after it, so the first step sees them together.
    // The second step sees everything released, so that the same key can be pressed anew by the
    // next call.
    void Hit(Key key, std::initializer_list<Key> held = {}) {
        for (const Key modifier : held)
            Input::TellKey(modifier, true);
        Input::TellKey(key, true);
        world.Step();
        Input::TellKey(key, false);
        for (const Key modifier : held)
            Input::TellKey(modifier, false);
        world.Step();
    }
    static Engine::SystemServices& Services() { return Engine::SystemServices::Current(); }

    // The label is made as a child of the field, so the field has to be declared first.
    CustomInputField& field = MakeField(root);
    Engine::UIText& label = MakeLabel(field);
    std::vector<std::string> changes, ends;
};

TEST_F(InputFieldTest, LeavesOutWhatItDoesNotTake) {
    using enum CustomInputField::ContentType;
    // A limit of 0 means none. When a whole text is set, letters that are left out still count
    // towards the limit: "12a34" with a limit of 3 gives "12" and not "123".
    const struct {
        CustomInputField::ContentType type;
        int limit;
        std::string_view given, taken;
    } cases[] = {
        {Standard, 0, "a<b\t😀\r\n>c", "abc"},
        {Standard, 0, "a\xED\xA0\xBDz", "az"}, // half an emoji
        {Standard, 3, "abcde", "abc"},
        {Standard, 0, "a\u3000b\u00A0", "a b "},
        {Standard, 0, "١٠۴ १２", "104 12"}, // an ID or a code
        {Standard, 0, "سالم٧", "سالم٧"},
        {Standard, 0, "👩‍👧a❤️b🤷‍♂️क्‍ष",
         "a❤b♂क्‍ष"}, // with what colours and joins them
        {IntegerNumber, 3, "12a34", "12"},
        {DecimalNumber, 0, "-1.5.2-", "-1.52"},
        {Alphanumeric, 0, "a b-ä1", "ab1"},
        {Name, 0, "jOHN  o'NEIL'", "John O'Neil"},
        {EmailAddress, 0, "a.b@c..d@e f", "a.b@c.def"},
    };
    for (const auto& [type, limit, given, taken] : cases) {
        // Emptied first, so that the new type and limit meet no text of the former case and the
        // given text is sure to be a change. The changes are cleared last, because the emptying
        // may be told as well.
        field.SetText("");
        field.SetContentType(type);
        field.SetCharacterLimit(limit);
        changes.clear();
        field.SetText(given);
        EXPECT_EQ(field.Text(), taken);
        // The count is still 1 after both calls: the given text was told once and not letter by
        // letter, and the filtered text passes the filter unaltered.
        field.SetText(taken);
        EXPECT_EQ(changes.size(), 1u) << "the same text is no change";
    }
    // A null letter drops the typed one and another result takes its place: a and b both become y,
    // and x goes.
    field.onValidateInput = [](const std::u16string&, int, char16_t letter) {
        return letter == u'x' ? u'\0' : u'y';
    };
    field.SetText("axb");
    EXPECT_EQ(field.Text(), "yy");
}

TEST_F(InputFieldTest, KeysEditTheText) {
    Focus("one two");
    EXPECT_TRUE(field.IsFocused() && Input::IsTyping());
    Hit(Key::End);
    // From the end at 7 back to the start of "two" at 4.
    Hit(Key::LeftArrow, {Key::LeftControl});
    EXPECT_EQ(field.CaretPosition(), 4);
    Type("x<y");
    EXPECT_EQ(field.Text(), "one xytwo");
    EXPECT_EQ(field.CaretPosition(), 6) << "what isn't taken moves nothing";
    // The caret is at 6, between y and t. Backspace takes the y before it and Delete the t behind
    // it, which leaves the caret at 5.
    Hit(Key::Backspace);
    Hit(Key::Delete);
    EXPECT_EQ(field.Text(), "one xwo");
    // Two steps to the left select from 5 back to 3, which is the blank and the x. Cutting them
    // leaves the caret at 3.
    Hit(Key::LeftArrow, {Key::LeftShift});
    Hit(Key::LeftArrow, {Key::LeftShift});
    Hit(Key::X, {Key::LeftControl});
    EXPECT_EQ(field.Text(), "onewo");
    EXPECT_EQ(field.CaretPosition(), 3) << "where the selection was";
    EXPECT_EQ(Services().ClipboardText(), " x");
    // In a single line there is no line above, so the arrow goes to the start, and the paste lands
    // before "onewo".
    Hit(Key::UpArrow);
    Hit(Key::V, {Key::LeftControl});
    EXPECT_EQ(field.Text(), " xonewo");
    Hit(Key::Home);
    changes.clear();
    // There is nothing before the caret, so nothing may be told either.
    Hit(Key::Backspace);
    EXPECT_TRUE(changes.empty());

    Type("one two three");
    // Takes the word "three" but not the blank before it. Together with the blank that was pasted
    // earlier, two of them remain.
    Hit(Key::Backspace, {Key::LeftControl});
    EXPECT_EQ(field.Text(), "one two  xonewo");
    Hit(Key::Home);
    // Forwards the blank behind the word goes too, up to the start of the next word.
    Hit(Key::Delete, {Key::LeftControl});
    EXPECT_EQ(field.Text(), "two  xonewo");
    Input::TellKey(Key::LeftControl, true);
    Type("\u0444"); // as a keyboard that has nothing but Cyrillic says for a shortcut
    Input::TellKey(Key::LeftControl, false);
    EXPECT_EQ(field.Text(), "two  xonewo");

    field.SetInputType(CustomInputField::InputType::Password);
    Input::TellKeyLabel(Key::Q, "A"); // as on French keyboards
    // The label on the key counts and not its place, so this is Ctrl+A. That everything was
    // selected shows below, where a single Delete empties the field.
    Hit(Key::Q, {Key::LeftControl});
    Hit(Key::C, {Key::LeftControl});
    EXPECT_EQ(Services().ClipboardText(), "");
    Hit(Key::Delete);
    EXPECT_EQ(field.Text(), "");
    Type("abc");
    Hit(Key::Return);
    EXPECT_FALSE(field.IsFocused() || Input::IsTyping());
    EXPECT_THAT(ends, ElementsAre("abc"));

    // Ending the edit has left the field selected, so the same key opens it again.
    Hit(Key::Return);
    EXPECT_TRUE(field.IsFocused()) << "the key submits on the selected field";
    world.Run(0.7f);
    Input::TellKeyAgain(Key::Return);
    world.Step();
    EXPECT_TRUE(field.IsFocused()) << "whoever still holds it has answered nothing";
    Type("d");
    // Not sent through Hit, because the state between the two steps matters. The field ends its
    // editing in the first one, but typing is reported until the second, so that others who look
    // at Escape in the same step leave it alone. The text then goes back to what it was when the
    // editing began.
    Input::TellKey(Key::Escape, true);
    world.Step();
    EXPECT_TRUE(Input::IsTyping()) << "the key means nothing else";
    world.Step();
    EXPECT_FALSE(Input::IsTyping());
    EXPECT_TRUE(field.WasCanceled());
    EXPECT_THAT(ends, ElementsAre("abc", "abc"));
    EXPECT_EQ(field.Text(), "abc");
}

TEST_F(InputFieldTest, AGamepadEndsTheEditing) {
    using enum Engine::GamepadButton;
    // Tells whether the field has the focus once the button has gone down and up, with a step for
    // each.
    const auto press = [&](Engine::GamepadButton button) {
        for (const bool isDown : {true, false}) {
            Input::TellButton(button, isDown);
            world.Step();
        }
        return field.IsFocused();
    };
    Focus();
    Type("a");
    // The first press ends the editing with "a". The second does not open the field, because the
    // mouse was used last, and the third does.
    EXPECT_FALSE(press(South));
    EXPECT_FALSE(press(South)) << "whoever used the mouse sees first where he is";
    EXPECT_TRUE(press(South));
    // Opening with the button selects the whole text, so "b" replaces "a". East then keeps what
    // was written, unlike Escape.
    Type("b");
    EXPECT_FALSE(press(East));
    EXPECT_THAT(ends, ElementsAre("a", "b")) << "nobody spells it out twice";
    EXPECT_FALSE(field.WasCanceled()) << "a dialog stays";
}

TEST_F(InputFieldTest, AGamepadWrites) {
    using enum Engine::GamepadButton;
    field.SetContentType(CustomInputField::ContentType::Alphanumeric);
    field.SetCharacterLimit(3);
    Focus();
    std::vector<std::string> texts;
    // Up and Down change the letter at the caret, and Right adds one, which starts as a small a.
    // Going back Left over an added letter that was not changed takes it away again, as the
    // seventh press shows. The ninth goes behind the last letter of the full field, so the tenth
    // changes nothing and only the eleventh turns a into b.
    for (const Engine::GamepadButton button : {DpadUp, DpadUp, DpadRight, DpadDown, DpadDown, DpadRight, DpadLeft,
                                               DpadRight, DpadRight, DpadUp, DpadUp, DpadRight, DpadLeft, DpadUp}) {
        for (const bool isDown : {true, false}) {
            Input::TellButton(button, isDown);
            world.Step();
        }
        texts.push_back(field.Text());
    }
    EXPECT_THAT(texts,
                ElementsAre("A", "B", "Ba", "BZ", "BY", "BYa", "BY", "BYa", "BYa", "BYa", "BYb", "BYb", "BYb", "BYc"))
        << "in a full field the letter after the last one can't be changed";

    field.SetContentType(CustomInputField::ContentType::Standard);
    field.SetText("");
    // Two presses of Down, each with its release.
    for (const bool isDown : {true, false, true, false}) {
        Input::TellButton(DpadDown, isDown);
        world.Step();
    }
    EXPECT_EQ(field.Text(), "@") << "a blank would look as if the letter had gone";
}

TEST_F(InputFieldTest, TheMiddleButtonInsertsWhatIsSelectedElsewhere) {
    struct Desktop : Engine::SystemServices {
        std::string SelectedText() const override { return "two"; }
    };
    Engine::SystemServices::Use(std::make_unique<Desktop>());
    const auto click = [&] {
        for (const bool isDown : {true, false}) {
            Input::TellMouseButton(2, isDown);
            world.Step();
        }
    };
    Focus("one ");
    // The pointer only hovers here, far to the right of the short text, so the insertion comes at
    // the end.
    Move({90, 0});
    click();
    EXPECT_EQ(field.Text(), "one two");
    field.DeactivateInputField();
    click();
    EXPECT_EQ(field.Text(), "one two") << "nobody writes there";
}

TEST_F(InputFieldTest, ALongTextIsPastedAtOnce) {
    const auto paste = [&](std::string_view text) {
        Services().SetClipboardText(std::string(text));
        Hit(Key::V, {Key::LeftControl});
    };
    Focus("ab");
    // One letter back from the end puts the caret between a and b, so the paste has to keep
    // something on both sides.
    Hit(Key::End);
    Hit(Key::LeftArrow);
    changes.clear();
    paste(std::string(20'000, 'x'));
    EXPECT_LT(changes.size(), 5u) << "or the game would stand still";
    EXPECT_TRUE(field.Text().starts_with("axx") && field.Text().ends_with("xxb"));
    Hit(Key::A, {Key::LeftControl});
    paste("short");
    EXPECT_EQ(field.Text(), "short") << "a full field takes what replaces its text";
    // "short" leaves room for three more letters. The emoji is dropped without using any of it, so
    // 1, 2 and 3 fit and 4 does not.
    field.SetCharacterLimit(8);
    Hit(Key::Home);
    paste("😀1234");
    EXPECT_EQ(field.Text(), "123short");
    EXPECT_EQ(field.CaretPosition(), 3);
}

// Whatever closed its dialog while the player was typing.
TEST_F(InputFieldTest, HearsNoKeysWhileItsCanvasIsHidden) {
    bool isSubmitted = false;
    field.onSubmit.Add([&] { isSubmitted = true; });
    Focus("abc");
    // Only the canvas is switched off. The field's own object stays active, so the field has to
    // notice this by itself.
    root.GetComponent<Engine::Canvas>()->SetEnabled(false);
    world.Run(0.1);
    EXPECT_FALSE(Input::IsTyping());
    Type("d");
    Hit(Key::Return);
    EXPECT_EQ(field.Text(), "abc");
    EXPECT_FALSE(isSubmitted);

    // A request made while the canvas is hidden is not lost. It waits, and the field takes the
    // focus in the step after the canvas is back.
    field.ActivateInputField();
    world.Step();
    EXPECT_FALSE(Input::IsTyping());
    root.GetComponent<Engine::Canvas>()->SetEnabled(true);
    world.Step();
    EXPECT_TRUE(field.IsFocused());
    // The listener captures a local that ends before the field does.
    field.onSubmit.Clear();
}

TEST_F(InputFieldTest, ArabicIsShownFromTheRightAndKeepsItsOrder) {
    Game::LocalSettings::Instance().SetLanguage(Meta::Language::Arabic);
    Focus();
    Type("a@b");
    EXPECT_EQ(field.Text(), "a@b");
    Focus();
    for (const char* letter : {"س", "ل", "م"})
        Type(letter);
    EXPECT_EQ(field.Text(), "سلم");
    // Positions count letters in the order they were written, whatever side they are drawn on. The
    // left edge is therefore position 3 and the right edge 0.
    Click({-99, 40});
    EXPECT_EQ(field.CaretPosition(), 3) << "its end is on the left";
    Click({99, 40});
    EXPECT_EQ(field.CaretPosition(), 0);
    Hit(Key::LeftArrow);
    EXPECT_EQ(field.CaretPosition(), 1) << "where the arrow points";
    Focus();
    // The digit at the end does not turn the line around: its start stays at the right edge.
    Type("سلم 7");
    Click({99, 40});
    EXPECT_EQ(field.CaretPosition(), 0) << "its end is beside the digit";

    Typed typed;
    Engine::SystemServices::Use(std::make_unique<Phone>(typed));
    Focus();
    typed.text = "سلم";
    world.Step();
    EXPECT_EQ(field.CaretPosition(), 3) << "behind what he has typed";
    // The keyboard refers to the local struct, so the field must close it while that still exists.
    field.SetObjectActive(false);
}

TEST_F(InputFieldTest, ShowsThePartAroundTheCaret) {
    std::string longText;
    for (int i = 0; i < 60; ++i)
        longText += static_cast<char>('a' + i % 26);
    Focus(longText);
    Hit(Key::End);
    // The line is far wider than the field, so the label holds only the part that fits, here the
    // end of the text.
    EXPECT_TRUE(longText.ends_with(label.GetText()) && label.GetText().size() < 30) << label.GetText();
    const std::size_t shown = label.GetText().size();
    // The caret moves within the part that is shown. That part must stay as it is until the caret
    // would leave it.
    for (std::size_t i = 0; i < 5; ++i)
        Hit(Key::LeftArrow);
    EXPECT_TRUE(longText.ends_with(label.GetText())) << "no further than needed";
    Hit(Key::Home);
    EXPECT_TRUE(longText.starts_with(label.GetText()));
    // Not exactly equal, because other letters with other widths fill the same room.
    EXPECT_NEAR(static_cast<double>(label.GetText().size()), static_cast<double>(shown), 3);

    Hit(Key::End);
    // Without a caret to follow, the label goes back to the beginning.
    field.DeactivateInputField();
    EXPECT_TRUE(longText.starts_with(label.GetText()));

    field.SetLineType(CustomInputField::LineType::MultiLineNewline);
    Focus();
    for (int i = 0; i < 9; ++i) {
        Type(std::string(1, static_cast<char>('0' + i)));
        // No break after the last digit, so the caret ends on the ninth line, behind the 8.
        if (i < 8)
            Hit(Key::Return);
    }
    EXPECT_EQ(field.Text(), "0\n1\n2\n3\n4\n5\n6\n7\n8");
    EXPECT_TRUE(label.GetText().ends_with("7\n8") && !label.GetText().starts_with("0")) << label.GetText();
    // Eight lines up from the ninth is the first. The column is kept, so the caret stands behind
    // the 0, at position 1.
    for (int i = 0; i < 8; ++i)
        Hit(Key::UpArrow);
    EXPECT_EQ(field.CaretPosition(), 1);
    EXPECT_TRUE(label.GetText().starts_with("0\n1"));
    EXPECT_TRUE(world.Errors().empty());
}

TEST_F(InputFieldTest, DrawsTheCaretAndTheSelection) {
    auto& placeholder = Wake(MakeWidget<Engine::UIText>(&field));
    field.placeholder = &placeholder;
    Focus();
    EXPECT_TRUE(placeholder.IsEnabled());
    const auto* caret = field.GetTransform().Find("Widget Input Caret");
    ASSERT_TRUE(caret);
    // A reference to the live mesh, so each call of bars() sees what was drawn last. A bar is a
    // quad of four vertices.
    const Engine::UIMesh& mesh = caret->GetComponent<Engine::CanvasRenderer>()->mesh;
    const auto bars = [&mesh] {
        return mesh.vertices.size() / 4;
    };
    EXPECT_EQ(bars(), 1u);
    // The left edge of a field that is 200 wide around its middle.
    EXPECT_EQ(mesh.vertices[0].position.x, -100);
    world.Run(0.7f);
    EXPECT_EQ(bars(), 0u) << "it blinks";
    // The caret no longer blinks, so the counts below don't depend on the moment they are taken.
    field.SetCaretBlinkRate(0);
    field.SetLineType(CustomInputField::LineType::MultiLineNewline);
    Type("ab");
    EXPECT_FALSE(placeholder.IsEnabled());
    EXPECT_GT(mesh.vertices[0].position.x, -90);
    Hit(Key::Return);
    Type("c");
    Hit(Key::A, {Key::LeftControl});
    EXPECT_EQ(bars(), 2u) << "a bar for each line";

    Input::TellComposition("か");
    world.Step();
    // Only the label shows the composed letter. The text keeps its marked part until the input
    // method has finished.
    EXPECT_EQ(label.GetText(), "か") << "in place of what is marked";
    EXPECT_EQ(bars(), 1u) << "the caret behind it";
    EXPECT_EQ(field.Text(), "ab\nc");
    Input::TellComposition("");
    field.DeactivateInputField();
    world.Step();
    EXPECT_EQ(bars(), 0u);
}

TEST_F(InputFieldTest, WhatAnInputMethodComposesIsNeitherLostNorLeftOver) {
    const auto compose = [&](std::string_view letters) {
        Input::TellComposition(letters);
        world.Step();
    };
    Focus();
    compose("김");
    for (const Key key : {Key::Return, Key::Escape, Key::Backspace})
        Hit(key);
    EXPECT_TRUE(field.IsFocused()) << "the method chooses by these keys";
    // The method takes back its composition before the finished letter arrives as text, so it is
    // not shown twice.
    compose("");
    Type("김");
    compose("철");
    EXPECT_EQ(label.GetText(), "김철");
    // No finished text comes for the second syllable. The field has to take the composed letters
    // itself when the editing ends.
    field.DeactivateInputField();
    EXPECT_THAT(ends, ElementsAre("김철")) << "as he saw it when he pressed the button";
    // The system no longer tells how the composing ended.
    Focus();
    EXPECT_EQ(label.GetText(), "");
}

TEST_F(InputFieldTest, ThePointerPlacesTheCaretAndSelects) {
    // Narrow letters, so that many positions lie between the edge and the middle, and the line
    // still goes on beyond the field.
    Focus("iiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiiii");
    Click({-99, 40});
    EXPECT_EQ(field.CaretPosition(), 0);
    // Pressed but not let go: the anchor stays at 0 and the caret follows the pointer.
    Press({-99, 40});
    Move({0, 40});
    const int selected = field.CaretPosition();
    EXPECT_GT(selected, 10);
    EXPECT_EQ(field.SelectionAnchorPosition(), 0);
    // Held outside, the selection goes on by itself.
    Move({150, 40});
    const int atEdge = field.CaretPosition();
    // About 0.05 seconds for each letter, so five of them in this time.
    world.Run(0.27f);
    EXPECT_NEAR(field.CaretPosition(), atEdge + 5, 1);
    Release();
    const int end = field.CaretPosition();
    world.Run(0.2f);
    EXPECT_EQ(field.CaretPosition(), end);
}

TEST_F(InputFieldTest, ThePointerIsHeardRightAfterALetter) {
    Focus("iiii");
    world.Run(1.5f); // long after that click
    Type("i");
    Click({-99, 40});
    EXPECT_EQ(field.CaretPosition(), 0);
}

TEST_F(InputFieldTest, FollowsThePhonesKeyboard) {
    Typed typed;
    Engine::SystemServices::Use(std::make_unique<Phone>(typed));
    int submitted = 0;
    field.onSubmit.Add([&] { ++submitted; });
    field.SetInputType(CustomInputField::InputType::Password);
    // The services are replaced before this click, so the field opens the phone's keyboard with
    // its text and settings.
    Focus("start");
    EXPECT_TRUE(typed.isOpen && typed.settings.secure);
    EXPECT_EQ(field.CaretPosition(), 5);
    // Typing on the phone changes its text behind the field's back. In the next step the field
    // filters it, writes the result back to the keyboard and tells one change.
    typed.text = "a<b😀c";
    world.Step();
    EXPECT_EQ(field.Text(), "abc");
    EXPECT_EQ(typed.text, "abc");
    EXPECT_THAT(changes, ElementsAre("abc"));
    // A start and a length, so this marks the letter from 1 to 2.
    typed.selection = {1, 1};
    world.Step();
    EXPECT_EQ(field.SelectionAnchorPosition(), 1);
    EXPECT_EQ(field.SelectionFocusPosition(), 2);
    // With both set, the cancelling counts: the old text returns and nothing is submitted.
    typed.isDone = typed.isCanceled = true;
    world.Step();
    EXPECT_FALSE(typed.isOpen || field.IsFocused());
    EXPECT_THAT(ends, ElementsAre("start"));
    EXPECT_EQ(submitted, 0);
    Click();
    typed.isDone = true;
    world.Step();
    EXPECT_THAT(ends, ElementsAre("start", "start"));
    EXPECT_EQ(submitted, 1);

    // A line break submits here. What stands before it is kept and the rest is dropped.
    field.SetLineType(CustomInputField::LineType::MultiLineSubmit);
    Click();
    typed.text = "first\nsecond";
    world.Step();
    EXPECT_THAT(ends, ElementsAre("start", "start", "first"));
    EXPECT_EQ(submitted, 2);

    field.readOnly = true;
    Click();
    // The field puts its own text back into the keyboard, so the two don't drift apart.
    typed.text = "other";
    world.Step();
    EXPECT_EQ(typed.text, "first");
    EXPECT_EQ(field.Text(), "first");
    field.SetObjectActive(false);
    EXPECT_FALSE(typed.isOpen);
}

} // namespace
