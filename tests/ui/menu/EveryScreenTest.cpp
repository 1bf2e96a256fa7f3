#include "config/ids/IdExtensions.h"
#include "ui/ServedMenus.h"
#include "ui/framework/NavigationNode.h"
#include "ui/framework/PopupMessageManager.h"

#include <set>

using namespace Game;

namespace {

struct EveryScreenTest : ServedMenus {};

// A message of the server, a banner or a link may lead anywhere, without telling what a screen is to be about.
TEST_F(EveryScreenTest, OpensAlsoWhenNothingWasChosen) {
    UIManager& manager = *UIManager::Instance();
    std::set<std::string> opened;
    for (const NavigationNode* node : NavigationNodesCollection::Instance()->GetItems()) {
        const Data::UINavigationNodeId id(node->id);
        if (!manager.IsBuilt(id) || !node->hasHomeButtonTransition) // battles have no way back
            continue;
        SCOPED_TRACE(node->name);
        manager.ActivateUINode(id);
        Settle();
        opened.insert(Screen());
        manager.PopupMessages().CloseAll(true);
        manager.ActivateStartScreen();
        Settle();
        EXPECT_EQ(Screen(), "StartScreen");
    }
    EXPECT_GT(opened.size(), 30);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
