// A server's configuration may lack any record, also one that others name. Each is taken out in its turn, some of every
// collection at a time, and every page of the menu is opened.
//
// With PARTS=1000 there is hardly more than one missing at a time, which tells whose lack it is.
#include "account/Account.h"
#include "config/MovedConfiguration.h"
#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataUpdateManager.h"
#include "guide/NavigationNode.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/popups/PopupMessageManager.h"

#include <cstdlib>
#include <set>

using namespace Game;

namespace {

struct MissingRecordsTest : ServedMenus {
    // The pages stay, or nothing could be opened.
    static std::vector<Data::AbstractDataCollection*> Collections() {
        std::vector<Data::AbstractDataCollection*> all;
        for (const auto& [type, collection] : Data::DataCollectionsStorage::GetCollections())
            if (type != &NavigationNodesCollection::StaticType && !collection->elements.empty())
                all.push_back(collection);
        return all;
    }

    void ChangeRecords(const std::function<void(Data::AbstractDataCollection&)>& change) {
        for (Data::AbstractDataCollection* collection : Collections()) {
            change(*collection);
            collection->ResetCache();
        }
        DataUpdateManager::OnPatchApplied().Raise();
        Account::Instance().Update();
        world.Run(0.1);
    }

    void SeeEveryPage() {
        UIManager& manager = *UIManager::Instance();
        const std::vector<NavigationNode*> nodes = NavigationNodesCollection::Instance().GetItems();
        for (const NavigationNode* node : nodes) {
            manager.PopupMessages().CloseAll(true);
            if (!node->hasHomeButtonTransition) // somebody hands them what they show
                continue;
            if (!NavigationNode::GetUIData<ScreenData>(node->UINavigationNodeId()) &&
                !NavigationNode::GetUIData<TabData>(node->UINavigationNodeId()))
                continue;
            manager.ActivateUINode(node->UINavigationNodeId());

            RunUntil([&] { return !manager.IsBusy(); });
            for (std::size_t tab = 0; tab < manager.CurrentScreen()->Tabs().size(); ++tab) {
                manager.CurrentScreen()->ToggleTab(static_cast<int>(tab));
                world.Run(0.1);
            }
            world.Run(0.1);
        }
        manager.PopupMessages().CloseAll(true);
        manager.ActivateStartScreen();
        world.Run(0.3);
    }
};

TEST_F(MissingRecordsTest, EndNothing) {
    LetConfigurationRest(); // it changes here as it is
    const char* wish = std::getenv("PARTS");
    const std::size_t parts = wish ? static_cast<std::size_t>(std::atoi(wish)) : 4;
    std::map<const Data::AbstractDataCollection*, std::vector<Data::AbstractData*>> whole;
    for (const Data::AbstractDataCollection* collection : Collections())
        whole[collection] = collection->elements;
    SeeEveryPage(); // with all that ships
    for (std::size_t part = 0; part < parts; ++part) {
        SCOPED_TRACE(part);
        ChangeRecords([&](Data::AbstractDataCollection& collection) {
            const std::vector<Data::AbstractData*>& all = whole[&collection];
            collection.elements.clear();
            for (std::size_t i = 0; i < all.size(); ++i)
                if (i % parts != part)
                    collection.elements.push_back(all[i]);
        });
        SeeEveryPage();
        ChangeRecords([&](Data::AbstractDataCollection& collection) { collection.elements = whole[&collection]; });
    }
    EXPECT_EQ(Screen(), "StartScreen");
}

} // namespace
