/*
 * Checks the paragraphs of an information dialog and the dialog around them. The first test lays
 * out texts and pictures, the pictures coming from a small HTTP server inside the test, and
 * compares positions before the downloads have finished and sprites afterwards. The second drives
 * the dialog through SetData and Show and checks which buttons it offers and when it can be
 * closed. Both use the controller from the fixture, which places copies of one paragraph template
 * under content.
 */
#include "ui/widgets/info/InfoDialog.h"
#include "engine/TestWorld.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/Texture.h"
#include "engine/net/HttpServer.h"
#include "engine/ui/Layout.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/info/InfoDialogParagraph.h"

#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

using namespace Game::UI;
using Engine::Sprite;

namespace {

// 4 x 2 grey pixels.
constexpr char photo[] =
    "\xff\xd8\xff\xe0\x00\x10\x4a\x46\x49\x46\x00\x01\x01\x00\x00\x01\x00\x01\x00\x00\xff\xdb\x00\x43\x00\x10"
    "\x0b\x0c\x0e\x0c\x0a\x10\x0e\x0d\x0e\x12\x11\x10\x13\x18\x28\x1a\x18\x16\x16\x18\x31\x23\x25\x1d\x28\x3a"
    "\x33\x3d\x3c\x39\x33\x38\x37\x40\x48\x5c\x4e\x40\x44\x57\x45\x37\x38\x50\x6d\x51\x57\x5f\x62\x67\x68\x67"
    "\x3e\x4d\x71\x79\x70\x64\x78\x5c\x65\x67\x63\xff\xc0\x00\x0b\x08\x00\x02\x00\x04\x01\x01\x11\x00\xff\xc4"
    "\x00\x14\x00\x01\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x01\xff\xc4\x00\x14\x10\x01"
    "\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\x00\xff\xda\x00\x08\x01\x01\x00\x00\x3f\x00"
    "\x1f\xff\xd9";

struct InfoDialogTest : testing::Test {
    InfoDialogTest() {
        SetField(paragraph, "_text", &paragraph.GetSceneObject().AddComponent<Engine::UIText>());
        Part<Engine::Button>(paragraph, "_button");
        // Its height of 30 is what a picture adds to a paragraph in the expected positions below.
        // It is also made before the loading effect, which is a UIImage too, because the test
        // reads the first image it finds in a paragraph.
        Part<Engine::UIImage>(paragraph, "_image").GetRectTransform().SetSizeDelta({50, 30});
        SetField(paragraph, "_loadingFX", &Wake(MakeWidget<Engine::UIImage>(&paragraph)).GetSceneObject());
        SetField(paragraph, "_loadingErrorSprite", &errorSprite);
        auto& fitter = paragraph.GetSceneObject().AddComponent<Engine::ContentSizeFitter>();
        // The height follows the text, so a paragraph of two lines takes twice the room of one.
        fitter.verticalFit = Engine::ContentSizeFitter::FitMode::PreferredSize;
        SetField(paragraph, "_sizeFitter", &fitter);

        Part<Engine::RectTransform>(controller, "_scalableRoot");
        SetField(controller, "_contentTransform", &content);
        SetField(controller, "_paragraphTemplate", &paragraph);
        // 20 is the margin at the side and 10 the gap above each paragraph.
        SetField(controller, "_paragraphOffset", Engine::Vector2{20, 10});
        Wake(controller);
    }
    template <class T>
    static T& Part(Engine::Component& owner, const char* field) {
        // Makes a woken child of the owner and stores its address in the named field, for parts
        // that need no settings before they wake.
        T& part = Wake(MakeWidget<T>(&owner));
        SetField(owner, field, &part);
        return part;
    }
    template <class Condition>
    void WaitFor(Condition condition) {
        // Downloads need real time, so each frame is followed by a sleep of a millisecond. After
        // 5000 rounds it returns even if the condition still does not hold.
        for (int i = 0; i < 5000 && !condition(); ++i) {
            world.Step();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
    Engine::RectTransform& Place(int index) const {
        return *content.GetTransform().GetChild(index).GetComponent<Engine::RectTransform>();
    }

    TestWorld world;
    Sprite errorSprite;
    InfoDialogParagraph& paragraph = MakeWidget<InfoDialogParagraph>();
    InfoDialogParagraphController& controller = MakeWidget<InfoDialogParagraphController>();
    Engine::RectTransform& content = Wake(MakeWidget<Engine::RectTransform>());
};

TEST_F(InfoDialogTest, ParagraphsStandBelowEachOther) {
    Engine::Image pixels;
    pixels.width = pixels.height = 2;
    // 2 x 2 pixels of four bytes each, all white.
    pixels.pixels.assign(16, 255);
    // The process number keeps test runs that share the directory apart.
    const std::string file = testing::TempDir() + "paragraph-" + std::to_string(::getpid()) + ".png";
    ASSERT_TRUE(Engine::WritePng(pixels, file));
    std::ifstream stream(file, std::ios::binary);
    std::filesystem::remove(file); // the stream still reads it
    // The array ends with a zero that is not part of the picture, hence the - 1. The last entry
    // sends only the first half of the same bytes, and /none.png has no entry at all.
    HttpServer server({{"/picture.png", {200, {std::istreambuf_iterator<char>(stream), {}}, ""}},
                       {"/photo.jpg", {200, {photo, sizeof photo - 1}, ""}},
                       {"/half.jpg", {200, {photo, sizeof photo / 2}, ""}}});

    int clicks = 0;
    controller.DisplayParagraphs(
        {{.text = "one",
          .onClick =
              [&] {
                  ++clicks;
              }},
         {.text = "{0}\n{0}", .args = {"game_ok"}},
         {.text = "p", .hasImage = true, .getImageByURL = true, .imageURL = server.Address() + "/picture.png"},
         {.text = "q", .hasImage = true, .getImageByURL = true, .imageURL = server.Address() + "/none.png"},
         {.text = "r", .hasImage = true, .getImageByURL = true, .imageURL = server.Address() + "/photo.jpg"},
         {.text = "s", .hasImage = true, .getImageByURL = true, .imageURL = server.Address() + "/half.jpg"}});
    // The height of one line is measured and not fixed, so the positions below do not depend on
    // the font.
    const float line = Place(0).Size().y;
    EXPECT_GT(line, 10);
    EXPECT_EQ(Place(0).OffsetMax(), Engine::Vector2(-20, -10));
    EXPECT_NEAR(Place(1).Size().y, 2 * line, 0.1f);
    // Above it stand paragraphs of one and two lines and three gaps of 10.
    EXPECT_NEAR(Place(2).OffsetMax().y, -(3 * line + 30), 0.1f);
    EXPECT_NEAR(Place(3).OffsetMax().y, -(4 * line + 40 + 30), 0.1f) << "below the picture";
    // Seven lines in six paragraphs, seven gaps of 10 and four pictures of 30. No download has
    // been waited for yet, so the room for a picture is kept from the start, whatever its real
    // size.
    EXPECT_NEAR(content.Size().y, 7 * line + 70 + 120, 0.1f);
    // The argument is a text key that is looked up before it replaces both places.
    EXPECT_EQ(Place(1).GetComponent<Engine::UIText>()->GetText(), "OK\nOK");
    Place(0).GetSceneObject().GetComponentInChildren<Engine::Button>()->onClick.Raise();
    EXPECT_EQ(clicks, 1);

    const auto picture = [this](int index) {
        return Place(index).GetSceneObject().GetComponentInChildren<Engine::UIImage>()->GetSprite();
    };
    // A failed download sets a sprite as well, so waiting for all four also covers the missing and
    // the damaged picture.
    WaitFor([&] { return picture(2) && picture(3) && picture(4) && picture(5); });
    EXPECT_EQ(picture(2)->texture->Width(), 2);
    EXPECT_EQ(picture(3), &errorSprite);
    EXPECT_EQ(picture(4)->texture->Width(), 4);
    // JPEG is lossy, so the grey may be off by a little.
    EXPECT_NEAR(picture(4)->texture->Pixels().pixels[0], 128, 3);
    EXPECT_EQ(picture(5), &errorSprite) << "damaged";
    controller.Cleanup();
    // The removed paragraphs are counted only after one more frame.
    world.Step();
    EXPECT_EQ(content.GetTransform().ChildCount(), 0);
}

TEST_F(InfoDialogTest, TheDialogOffersWhatItWasGiven) {
    auto& dialog = MakeWidget<InfoDialog>();
    for (const char* rectangle : {"_messageBody", "_contentTransform"})
        Part<Engine::RectTransform>(dialog, rectangle);
    auto& view = Part<Engine::ScrollRect>(dialog, "_scrollRect");
    auto& group = Part<CustomCanvasGroup>(dialog, "_contentCanvasGroup");
    std::vector<InfoDialog::ButtonElement> buttons;
    // SetData takes its buttons in this same order, so shown lists the captions as centre, right,
    // left.
    for (const char* name : {"_centerButton", "_rightButton", "_leftButton"}) {
        auto& button = Wake(MakeWidget<Engine::Button>(&dialog));
        buttons.push_back({&button.GetSceneObject(), &button, &Wake(MakeWidget<Engine::UIText>(&button))});
        SetField(dialog, name, buttons.back());
    }
    for (const char* label : {"_header", "_subheader"})
        Part<Engine::UIText>(dialog, label);
    Part<Engine::UIImage>(dialog, "_backgroundImage");
    auto& close = Part<Engine::Button>(dialog, "_closeButton");
    SetField(dialog, "_paragraphController", &controller);
    dialog.GetSceneObject().AddComponent<Engine::Canvas>();
    dialog.GetSceneObject().AddComponent<Engine::GraphicRaycaster>();
    dialog.GetSceneObject().AddComponent<Engine::CanvasGroup>();
    // The dialog wakes only after all its fields are set and the canvas components are on its
    // object.
    Wake(dialog);
    const auto shown = [&] {
        std::string captions;
        for (const auto& button : buttons)
            if (button.root->IsActiveSelf())
                captions += button.label->GetText() + "|";
        return captions;
    };

    // A caption without a handler does not bring up the centre button. There are no paragraphs
    // either, so the scroll view stays off.
    dialog.SetData({.header = "h"}, {{}, "center"}, {}, {});
    dialog.Show(false);
    // The content is not yet enabled right after Show; half a second later it is.
    EXPECT_FALSE(group.Enabled());
    world.Run(0.5f);
    EXPECT_EQ(shown(), "");
    EXPECT_TRUE(group.Enabled());
    EXPECT_FALSE(view.IsActiveSelf());
    close.onClick.Raise();
    EXPECT_TRUE(dialog.IsVisible()) << "nothing to choose";

    int choices = 0;
    // An empty caption becomes "OK" on the centre button, which has a handler this time. The right
    // button appears with a caption and no handler.
    dialog.SetData({.paragraphs = {{.text = "p"}}}, {[&] { ++choices; }, ""}, {{}, "No"}, {});
    EXPECT_EQ(shown(), "OK|No|");
    buttons[0].button->onClick.Raise();
    EXPECT_EQ(choices, 1);
    close.onClick.Raise();
    world.Run(0.5f);
    EXPECT_FALSE(dialog.IsVisible());
    // The paragraphs are removed along with the dialog, so the next one begins with empty content.
    EXPECT_EQ(content.GetTransform().ChildCount(), 0);
}

} // namespace
