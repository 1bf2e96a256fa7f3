/*
 * Goes through the menu's screens and tries each filled card list with wheel, mouse drag, key and
 * gamepad, expecting a card to come to rest exactly in the middle. ForEachList opens the screens
 * and hands over their lists; the test cuts each list to different lengths and steers it through
 * simulated input. Middle and Drag let the world's time run on, so a movement begun before them
 * goes on while they work.
 */
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Selectable.h"
#include "guide/NavigationNode.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"
#include "ui/widgets/lists/InfiniteScrollItemView.h"
#include "ui/widgets/lists/InfiniteScrollSnap.h"

#include <set>

using namespace Game;
using Engine::Input;
using UI::InfiniteScrollContent, UI::InfiniteScrollSnap;

namespace {

// Shares the running menu of ServedMenus. The helpers assume that the screen of the list is open,
// because they work with positions in the world and with the mouse.
struct CardListsTest : ServedMenus {
    // On every screen that has one.
    template <class F>
    int ForEachList(F call) {
        UIManager& manager = *UIManager::Instance();
        std::set<UI::AbstractScreen*> seen;
        int count = 0;
        for (const auto all = NavigationNodesCollection::Instance().GetItems(); const NavigationNode* node : all) {
            const Data::UINavigationNodeId id(node->id);
            if (!manager.IsBuilt(id) || !node->hasHomeButtonTransition)
                continue;
            UI::AbstractScreen* screen = manager.GetScreenAndTab(id).first;
            // Several nodes can lead to one screen, which is visited once only. The search
            // includes inactive objects because the screen isn't open yet; the one after opening
            // takes just the active lists.
            if (!seen.insert(screen).second ||
                screen->GetSceneObject().GetComponentsInChildren<InfiniteScrollSnap>(true).empty())
                continue;
            SCOPED_TRACE(node->name);
            manager.ActivateUINode(id);
            Settle();
            // Done before the lists are touched, so that no message is left open over them.
            manager.PopupMessages().CloseAll(true);
            for (InfiniteScrollSnap* snap : screen->GetSceneObject().GetComponentsInChildren<InfiniteScrollSnap>()) {
                auto& list = *snap->GetComponent<Engine::ScrollRect>()->content->GetComponent<InfiniteScrollContent>();
                // An empty list has no card that could come to the middle, so it isn't counted
                // either.
                if (list.DataCount() == 0)
                    continue;
                ++count;
                call(*snap, list);
            }
            manager.ActivateStartScreen();
            Settle();
        }
        return count;
    }
    static Engine::Vector2 MiddleOf(const InfiniteScrollSnap& snap) {
        const Engine::RectTransform& view = snap.GetComponent<Engine::ScrollRect>()->Viewport();
        const Engine::Vector2 middle = view.GetRect().Center();
        const Engine::Vector3 point = view.GetTransform().TransformPoint({middle.x, middle.y, 0});
        return {point.x, point.y};
    }
    // The number of the card that stands exactly there.
    int Middle(const InfiniteScrollSnap& snap) {
        // Gives the list time to come to rest before it is measured, so each call moves the world
        // on by 0.4 seconds.
        world.Run(0.4);
        const auto* card = snap.FindClosestToCenter();
        // Less than 1 unit off counts as there. Otherwise the result is -1, which no expected
        // number equals, so a list stuck between two cards fails.
        const bool isThere = card && std::abs(card->WorldPosition().x - MiddleOf(snap).x) < 1;
        return isThere ? card->DataIndex : -1;
    }
    void Drag(const InfiniteScrollSnap& snap, const InfiniteScrollContent& list, float distance) {
        const Engine::Vector2 start = MiddleOf(snap);
        Input::TellMouse(start);
        Input::TellMouseButton(0, true);
        world.Step();
        // Moves in steps over several frames, as a hand would: a distance of 250 gives 75, 175 and
        // 250.
        for (const float share : {0.3f, 0.7f, 1.0f}) {
            Input::TellMouse(start + Engine::Vector2{distance * share, 0});
            world.Step();
        }
        world.Run(0.1); // he holds it there
        Input::TellMouseButton(0, false);
        float last = std::abs(list.GetRectTransform().AnchoredPosition().x);
        for (int frame = 0; frame < 30; ++frame) {
            world.Step();
            const float now = std::abs(list.GetRectTransform().AnchoredPosition().x);
            // After the release the offset may shrink or stay, but not grow by more than 0.5 in a
            // frame. That suits a list pulled beyond its first card, which has to come back. A
            // failure here leaves only Drag; the test itself goes on.
            ASSERT_LE(now, last + 0.5f) << "it jumps away in frame " << frame;
            last = now;
        }
    }
};

} // namespace

TEST_F(CardListsTest, ACardComesToTheMiddleByWheelDragKeysAndGamepad) {
    LetConfigurationRest(); // with news a screen fills its lists anew
    Input::TellGamepad(1, "Pad");
    const int lists = ForEachList([this](InfiniteScrollSnap& snap, InfiniteScrollContent& list) {
        const std::vector<UI::ScrollRecord> all = list.Data();
        // The set drops equal lengths and sorts them: 5 cards give 1, 2 and 5, a single card gives
        // just 1. The full length comes last, so the list ends up with all its cards again.
        for (const std::size_t count : std::set{std::size_t{1}, std::min<std::size_t>(2, all.size()), all.size()}) {
            SCOPED_TRACE(std::to_string(count) + " cards");
            list.SetData(std::vector(all.begin(), all.begin() + static_cast<std::ptrdiff_t>(count)));
            const auto begin = [&] {
                list.ScrollTo(0, true, true, true);
                EXPECT_EQ(Middle(snap), 0);
            };
            // With a single card there is nowhere to go, and it has to stay in the middle.
            const int next = count > 1 ? 1 : 0;
            begin();
            Input::TellMouse(MiddleOf(snap));
            // Two turns of the wheel: 5 cards give 1 and 2, two cards give 1 and 1, a single one 0
            // and 0.
            for (const int expected : {next, std::min(2, static_cast<int>(count) - 1)}) {
                Input::TellScroll({0, -1});
                EXPECT_EQ(Middle(snap), expected) << "by the wheel";
            }
            begin();
            Drag(snap, list, 250);
            EXPECT_EQ(Middle(snap), 0) << "dragged beyond the first one";
            const auto press = [&](auto button) {
                begin();
                Press(button); // from here on he doesn't point
                // The first press may already have moved the list, so it goes back to the start
                // before a card is selected and the press that counts follows.
                begin();
                snap.FindClosestToCenter()->GetSceneObject().GetComponentInChildren<Engine::Selectable>()->Select();
                Press(button);
                EXPECT_EQ(Middle(snap), next) << "by a key";
            };
            press(Engine::Key::RightArrow);
            press(Engine::GamepadButton::DpadRight);
        }
    });
    // Fails when screens or their lists are no longer found, where the loop alone would pass
    // without trying anything.
    EXPECT_GT(lists, 8);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}
