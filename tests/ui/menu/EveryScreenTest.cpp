#include "config/ids/IdExtensions.h"
#include "guide/NavigationNode.h"
#include "ui/ServedMenus.h"
#include "ui/popups/PopupMessageManager.h"

#include <set>

using namespace Game;

namespace {

// A message of the server, a banner or a link may lead anywhere, without telling what a screen is to be about.
template <class Menus>
struct EveryScreenTest : Menus {};
using Connections = testing::Types<ServedMenus, OfflineMenus>;
TYPED_TEST_SUITE(EveryScreenTest, Connections);

TYPED_TEST(EveryScreenTest, OpensAlsoWhenNothingWasChosen) {
    UIManager& manager = *UIManager::Instance();
    std::set<std::string> opened;
    for (const auto all = NavigationNodesCollection::Instance().GetItems(); const NavigationNode* node : all) {
        const Data::UINavigationNodeId id(node->id);
        if (!manager.IsBuilt(id) || !node->hasHomeButtonTransition) // battles have no way back
            continue;
        SCOPED_TRACE(node->name);
        manager.ActivateUINode(id);
        this->Settle();
        opened.insert(this->Screen());
        manager.PopupMessages().CloseAll(true);
        manager.ActivateStartScreen();
        this->Settle();
        EXPECT_EQ(this->Screen(), "StartScreen");
    }
    EXPECT_GT(opened.size(), 25);
    EXPECT_THAT(this->world.Errors(), testing::IsEmpty());
}

} // namespace
