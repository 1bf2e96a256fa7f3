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
#include "ui/widgets/images/CustomMeshUIElement.h"
#include "ui/widgets/info/InfoDialogParagraph.h"

#include <fstream>
#include <iterator>

using namespace Game::UI;
using Engine::Sprite;

namespace {

struct InfoDialogTest : testing::Test {
    InfoDialogTest() {
        SetField(paragraph, "_text", &paragraph.GetSceneObject().AddComponent<Engine::UIText>());
        Part<Engine::Button>(paragraph, "_button");
        Part<Engine::UIImage>(paragraph, "_image").GetRectTransform().SetSizeDelta({50, 30});
        Part<CustomMeshUIElement>(paragraph, "_loadingFX");
        SetField(paragraph, "_loadingErrorSprite", &errorSprite);
        auto& fitter = paragraph.GetSceneObject().AddComponent<Engine::ContentSizeFitter>();
        fitter.verticalFit = Engine::ContentSizeFitter::FitMode::PreferredSize;
        SetField(paragraph, "_sizeFitter", &fitter);

        Part<Engine::RectTransform>(controller, "_scalableRoot");
        SetField(controller, "_contentTransform", &content);
        SetField(controller, "_paragraphTemplate", &paragraph);
        SetField(controller, "_paragraphOffset", Engine::Vector2{20, 10});
        Wake(controller);
    }
    template <class T>
    static T& Part(Engine::Component& owner, const char* field) {
        T& part = Wake(MakeWidget<T>(&owner));
        SetField(owner, field, &part);
        return part;
    }
    template <class Condition>
    void WaitFor(Condition condition) {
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
    pixels.pixels.assign(16, 255);
    const std::string file = testing::TempDir() + "paragraph.png";
    ASSERT_TRUE(Engine::WritePng(pixels, file));
    std::ifstream stream(file, std::ios::binary);
    HttpServer server({{"/picture.png", {200, {std::istreambuf_iterator<char>(stream), {}}, ""}}});

    int clicks = 0;
    controller.DisplayParagraphs(
        {{.text = "one",
          .onClick =
              [&] {
                  ++clicks;
              }},
         {.text = "{0}\n{0}", .args = {"game_ok"}},
         {.text = "p", .hasImage = true, .getImageByURL = true, .imageURL = server.Address() + "/picture.png"},
         {.text = "q", .hasImage = true, .getImageByURL = true, .imageURL = server.Address() + "/none.png"}});
    const float line = Place(0).Size().y;
    EXPECT_GT(line, 10);
    EXPECT_EQ(Place(0).OffsetMax(), Engine::Vector2(-20, -10));
    EXPECT_NEAR(Place(1).Size().y, 2 * line, 0.1f);
    EXPECT_NEAR(Place(2).OffsetMax().y, -(3 * line + 30), 0.1f);
    EXPECT_NEAR(Place(3).OffsetMax().y, -(4 * line + 40 + 30), 0.1f) << "below the picture";
    EXPECT_NEAR(content.Size().y, 5 * line + 50 + 60, 0.1f);
    EXPECT_EQ(Place(1).GetComponent<Engine::UIText>()->GetText(), "OK\nOK");
    Place(0).GetSceneObject().GetComponentInChildren<Engine::Button>()->onClick.Raise();
    EXPECT_EQ(clicks, 1);

    const auto picture = [this](int index) {
        return Place(index).GetSceneObject().GetComponentInChildren<Engine::UIImage>()->GetSprite();
    };
    WaitFor([&] { return picture(2) && picture(3); });
    EXPECT_EQ(picture(2)->texture->Width(), 2);
    EXPECT_EQ(picture(3), &errorSprite);
    controller.Cleanup();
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
    Wake(dialog);
    const auto shown = [&] {
        std::string captions;
        for (const auto& button : buttons)
            if (button.root->IsActiveSelf())
                captions += button.label->GetText() + "|";
        return captions;
    };

    dialog.SetData({.header = "h"}, {{}, "center"}, {}, {});
    dialog.Show(false);
    EXPECT_FALSE(group.Enabled());
    world.Run(0.5f);
    EXPECT_EQ(shown(), "");
    EXPECT_TRUE(group.Enabled());
    EXPECT_FALSE(view.IsActiveSelf());
    close.onClick.Raise();
    EXPECT_TRUE(dialog.IsVisible()) << "nothing to choose";

    int choices = 0;
    dialog.SetData({.paragraphs = {{.text = "p"}}}, {[&] { ++choices; }, ""}, {{}, "No"}, {});
    EXPECT_EQ(shown(), "OK|No|");
    buttons[0].button->onClick.Raise();
    EXPECT_EQ(choices, 1);
    close.onClick.Raise();
    world.Run(0.5f);
    EXPECT_FALSE(dialog.IsVisible());
    EXPECT_EQ(content.GetTransform().ChildCount(), 0);
}

} // namespace
