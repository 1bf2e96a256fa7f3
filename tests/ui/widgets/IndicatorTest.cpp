/*
 * Checks two rows of dots that stand for pages. The position indicator has room for seven dots and
 * makes those at the edge smaller when there are more pages than it shows at full size; Row writes
 * its state as seven letters, so a whole scroll reads as a list of strings. The paginator colours
 * its dots by whether they are selected, viewed or neither.
 */
#include "engine/TestWorld.h"
#include "engine/ui/UIImage.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/lists/Paginator.h"
#include "ui/widgets/lists/PositionIndicator.h"

#include <gmock/gmock.h>

using namespace Game::UI;
using Engine::UIImage;

namespace {

struct PositionIndicatorTest : testing::Test {
    PositionIndicatorTest() {
        auto& dot = MakeWidget<ScrollPositionElement>();
        // The order matters: Row finds the focus group as the second child of each dot.
        for (const char* part : {"_idleCanvasGroup", "_focusCanvasGroup"})
            SetField(dot, part, &Wake(MakeWidget<CustomCanvasGroup>(&dot)));
        SetField(dot, "_generalCanvaGroup", &dot.GetSceneObject().AddComponent<CustomCanvasGroup>());
        for (const char* part : {"_idleImage", "_focusImage"})
            SetField(dot, part, &Wake(MakeWidget<UIImage>(&dot)));
        SetField(indicator, "_elementTemplate", &dot);
        SetField(indicator, "_offset", 10);
        SetField(indicator, "_scaleFactorAverage", 0.8f);
        SetField(indicator, "_scaleFactorMin", 0.5f);
        Wake(indicator).Init();
    }

    // A letter for each dot that is shown, by its size; the focus in capitals.
    std::string Row() const {
        std::string row;
        for (int i = 0; i < 7; ++i) {
            const auto& dot = *indicator.GetTransform().GetChild(i).GetComponent<ScrollPositionElement>();
            // Whether this group is enabled decides between capital and small letters. The size of
            // the dot picks the letter.
            const auto* focus = dot.GetTransform().GetChild(1).GetComponent<CustomCanvasGroup>();
            const char* letters = focus->Enabled() ? "DAM" : "dam";
            row += dot.IsActive() ? letters[static_cast<int>(dot.ScaleMode())] : '.';
        }
        return row;
    }
    float PlaceOf(int dot) const {
        return indicator.GetTransform().GetChild(dot).GetComponent<Engine::RectTransform>()->AnchoredPosition().x;
    }

    TestWorld world;
    PositionIndicator& indicator = MakeWidget<PositionIndicator>();
};

TEST_F(PositionIndicatorTest, DotsSlideAlongTheirPages) {
    indicator.ScrollTo(2, 4);
    EXPECT_EQ(Row(), "ddDd...");
    // Four dots, 10 apart and centred, begin at -(4 - 1) * 10 / 2 = -15.
    EXPECT_EQ(PlaceOf(0), -15);
    indicator.ScrollTo(0, 1);
    // A single page needs no dots.
    EXPECT_EQ(Row(), ".......");

    std::vector<std::string> rows;
    for (int page = 0; page < 10; ++page) {
        indicator.ScrollTo(page, 10);
        rows.push_back(Row());
    }
    // Three full dots move with the focus. Up to page 4 the first dot stands for page 0; then the
    // pages shift under the dots, until at page 7 the seven dots are pages 3 to 9. After that the
    // focus itself moves on to the right end.
    EXPECT_THAT(rows, testing::ElementsAre("Dddam..", "dDdam..", "ddDam..", "addDam.", "maddDam", "maddDam", "maddDam",
                                           "maddDam", ".maddDa", "..maddD"));
    rows.clear();
    for (int page = 5; page >= 0; --page) {
        indicator.ScrollTo(page, 6);
        rows.push_back(Row());
    }
    // On the way back the full dots stay on pages 3 to 5 until the focus passes their left end at
    // page 2.
    EXPECT_THAT(rows, testing::ElementsAre(".maddD.", ".madDd.", ".maDdd.", "maDdda.", "aDddam.", "Dddam.."));

    // Another list, opened at the page at which the one before was left.
    indicator.ScrollTo(1, 3);
    // The page is the same and only the count differs, so the row must not be kept just because
    // the page did not change.
    indicator.ScrollTo(1, 8);
    EXPECT_EQ(Row(), "dDdam..");
}

TEST(PaginatorTest, RemembersWhatWasSeen) {
    TestWorld world;
    auto& paginator = MakeWidget<Paginator>();
    std::vector<PaginatorElement*> dots;
    for (int i = 0; i < 3; ++i) {
        auto& dot = MakeWidget<PaginatorElement>(&paginator);
        auto& image = dot.GetSceneObject().AddComponent<UIImage>();
        SetField(dot, "_bodyImage", &image);
        // One image serves as body and border, which works because each state below gives both the
        // same colour.
        SetField(dot, "_borderImage", &image);
        dots.push_back(&dot);
    }
    SetField(paginator, "_elements", dots);
    float red = 0;
    // The red value tells the state: 0 for unviewed, 1 for viewed, 2 for selected.
    for (const char* colors : {"_unviewedColorSettings", "_viewedColorSettings", "_selectedColorSettings"}) {
        const Engine::Color color{red++, 0, 0, 1};
        SetField(paginator, colors, Paginator::ColorSettings{color, color});
    }
    const auto reds = [&] {
        std::vector<float> found;
        for (const PaginatorElement* dot : dots)
            found.push_back(dot->GetComponent<UIImage>()->GetColor().r);
        return found;
    };
    Wake(paginator).SetSelected(1);
    EXPECT_EQ(reds(), (std::vector<float>{1, 2, 0}));
    paginator.SetSelected(0);
    EXPECT_EQ(reds(), (std::vector<float>{2, 1, 0}));
    // There are three dots, so index 3 is out of range: an error is logged and the colours stay.
    paginator.SetSelected(3);
    EXPECT_EQ(reds(), (std::vector<float>{2, 1, 0}));
    EXPECT_EQ(world.Errors().size(), 1u);
}

} // namespace
