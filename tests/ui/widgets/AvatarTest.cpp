/*
 * Checks which ornament, grade label and effect materials an avatar frame shows for a level and
 * grade, and what becomes of an unknown avatar. The fixture wires a frame template and a view by
 * hand. The tests feed the view through SetData and compare what Look reads back from the widgets
 * as one short string.
 */
#include "content/cosmetics/AvatarData.h"
#include "engine/TestWorld.h"
#include "engine/graphics/Material.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/ProgressionConfigs.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/images/AvatarFrameVisual.h"
#include "ui/widgets/images/AvatarView.h"

using namespace Game;
using namespace Game::UI;
using Engine::UIImage;

namespace {

// A frame with an ornament for each of two levels, effects from level 2 on, and a label.
struct AvatarTest : testing::Test {
    AvatarTest() {
        std::vector<AvatarFrameVisual::GradeGroup> groups;
        std::vector<Engine::SceneObject*> all;
        for (int i = 0; i < 2; ++i) {
            all.push_back(&Wake(MakeWidget<UIImage>(&visual)).GetSceneObject());
            groups.push_back({._list = {all.back()}});
        }
        SetField(visual, "_gradeGroups", groups);
        SetField(visual, "_allGroups", all);
        SetField(visual, "_minLevelFrameFX", 2);
        SetField(visual, "_frameFXMaterial", &shine);
        SetField(visual, "_useIconFX", true);
        SetField(visual, "_minLevelIconFX", 3);
        SetField(visual, "_iconFXMaterial", &shine);
        SetField(visual, "_gradeLabel", &Wake(MakeWidget<Engine::UIText>(&visual)));
        // The template reaches the view by way of this shared collection; none of the view's own
        // fields points to it.
        AvatarFrameDataCollection::Instance().GetItem(Data::AvatarFrameDataId(1))->visualTemplate = &visual;

        SetField(view, "_avatarImage", &picture);
        SetField(view, "_rarityBorder", &Wake(MakeWidget<UIImage>(&view)));
        SetField(view, "frameView", &frame);
        Wake(view);
    }

    // Ornaments, the number on the label, and F for the frame's effect, P for the picture's.
    std::string Look() {
        world.Step();
        const Engine::Transform& shown = frame.GetTransform().GetChild(0);
        std::string look;
        for (int i = 0; i < 2; ++i)
            look += shown.GetChild(i).IsActiveSelf() ? std::to_string(i + 1) : "";
        const auto& label = *shown.GetChild(2).GetComponent<Engine::UIText>();
        if (label.IsEnabled())
            look += " grade " + label.GetText();
        // Read from the first ornament even while that one is hidden: at level 2 only ornament 2
        // is active, yet F is expected.
        if (shown.GetChild(0).GetComponent<UIImage>()->GetMaterial())
            look += " F";
        return look + (picture.GetMaterial() ? " P" : "");
    }

    TestWorld world;
    Engine::Material shine;
    AvatarFrameVisual& visual = MakeWidget<AvatarFrameVisual>();
    AvatarView& view = MakeWidget<AvatarView>();
    UIImage& picture = Wake(MakeWidget<UIImage>(&view));
    AvatarFrameView& frame = Wake(MakeWidget<AvatarFrameView>(&view));
};

TEST_F(AvatarTest, FramesGrowWithTheirLevel) {
    // Level 0 hides the label despite grade 4, and level 9 keeps the last of the two ornaments.
    // Frame effects begin at 2 and picture effects at 3, so level 2 gives F without P.
    for (const auto& [level, grade, look] :
         {std::tuple(0, 4, ""), {1, 0, "1"}, {2, 4, "2 grade 4 F"}, {9, 0, "2 F P"}}) {
        view.SetData(Data::AvatarId(2), level, grade);
        EXPECT_EQ(Look(), look) << level;
    }
    // Four calls of SetData leave one child, so frames do not pile up.
    EXPECT_EQ(frame.GetTransform().ChildCount(), 1);
    // Only the frame is told, so the picture keeps its P from level 9.
    frame.SetData({}, 9, 9);
    EXPECT_EQ(Look(), " F P") << "switched off, but still there";
}

TEST_F(AvatarTest, UnknownAvatarsAreShownAsTheFirstOne) {
    view.SetData(Data::AvatarId(999), 1, 0);
    EXPECT_EQ(view.Avatar(), EmptyAccountConfig::Instance().defaultAvatar);
    EXPECT_EQ(Look(), "1");
}

} // namespace
