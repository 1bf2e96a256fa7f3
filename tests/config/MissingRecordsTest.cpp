// A server's configuration may lack any record, also one that others name, or that others name only in that
// configuration. Each is taken out in its turn, some of every collection at a time, while some of the ids that are
// empty in what ships name nothing, and every page of the menu is opened.
//
// With PARTS=1000 there is hardly more than one missing at a time, which tells whose lack it is.
#include "account/Account.h"
#include "config/ConfigurationValues.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdentifiersScheme.h"
#include "config/model/AbstractDataCollection.h"
#include "config/patch/DataPatchImpl.h"
#include "config/patch/DataUpdateManager.h"
#include "guide/NavigationNode.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/framework/CatalogueScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/CustomToggle.h"
#include "ui/widgets/lists/InfiniteScrollContent.h"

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

    static std::vector<void*> EmptyIds() {
        std::vector<ConfigurationValue> values;
        for (Engine::ConfigAsset* asset : DataPatchImpl::Assets())
            FindValues(asset->GetType(), asset, {}, values);
        std::vector<void*> empty;
        for (const ConfigurationValue& value : values)
            if (Data::IdentifiersScheme::GetDataIdentifierSchemeByType(*value.type) &&
                *static_cast<std::int32_t*>(value.value) == 0)
                empty.push_back(value.value);
        return empty;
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

    // Also those of what the player lacks, of which most is told.
    void SeeEveryCard(const UI::AbstractScreen& screen) {
        if (!dynamic_cast<const UI::AbstractCatalogueScreen*>(&screen))
            return;
        std::vector<UI::CustomToggle*> filters = screen.PageToggles();
        if (filters.empty())
            filters.push_back(nullptr);
        for (UI::CustomToggle* filter : filters) {
            if (filter)
                filter->SetIsOn(true);
            for (auto* list : screen.GetSceneObject().GetComponentsInChildren<UI::InfiniteScrollContent>())
                for (int card = 0; card < list->DataCount(); ++card) {
                    list->ScrollTo(card, true, true, true);
                    world.Step();
                }
        }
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
            SeeEveryCard(*manager.CurrentScreen());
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
    const std::vector<void*> emptyIds = EmptyIds();
    const auto nameNothing = [&](std::size_t part, std::int32_t id) {
        for (std::size_t i = 0; i < emptyIds.size(); ++i) // half of them, each time with others
            if ((i >> part / 2 % 8) % 2 == part % 2)
                *static_cast<std::int32_t*>(emptyIds[i]) = id;
    };
    SeeEveryPage(); // with all that ships
    for (std::size_t part = 0; part < parts; ++part) {
        SCOPED_TRACE(part);
        nameNothing(part, Data::AbstractDataCollection::Capacity - 1);
        ChangeRecords([&](Data::AbstractDataCollection& collection) {
            const std::vector<Data::AbstractData*>& all = whole[&collection];
            collection.elements.clear();
            for (std::size_t i = 0; i < all.size(); ++i)
                if (i % parts != part)
                    collection.elements.push_back(all[i]);
        });
        SeeEveryPage();
        nameNothing(part, 0);
        ChangeRecords([&](Data::AbstractDataCollection& collection) { collection.elements = whole[&collection]; });
    }
    EXPECT_EQ(Screen(), "StartScreen");
}

} // namespace
