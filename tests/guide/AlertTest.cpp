/*
 * Tests how alerts are looked up and how watchers show them. The fixture sets up node 50, which
 * bears alerts for primary weapon skins, and Fill makes one alert for each entry of newSkins. Fill
 * runs when a test calls it and also when the account's manager asks for new data. The watchers
 * then switch a Dot on or off, which the tests read.
 */
#include "guide/Alerts.h"

#include "content/ReadRecord.h"
#include "engine/TestWorld.h"
#include "guide/NavigationGraph.h"
#include "ui/framework/AlertBadges.h"
#include "ui/widgets/Widgets.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Game::UI;
using Id = Data::UINavigationNodeId;

namespace {

// Takes the place of a visible badge and keeps the last state that a watcher set.
struct Dot : Engine::Component, INavigationAlertBehaviour {
    void SetAlertActive(bool enable) override { isLit = enable; }
    bool isLit = false;
};

struct AlertTest : testing::Test {
    AlertTest() {
        auto& node = Read<NavigationNode>(
            R"({ "id": 50, "_hasAlert": true, "AlertTypes": ["Game.UI.PrimaryWeaponSkinAlert"] })");
        NavigationNodesCollection::Instance().elements = {&node};
        NavigationNodesCollection::Instance().ResetCache();
        AlertManager::Account().OnUpdateDataProvider = [this] {
            Fill();
        };
    }
    void Fill() {
        // The callback reads newSkins anew each time, so a change to the list shows only after the
        // next Fill.
        AlertManager::Account().GenerateAlerts([this] {
            ++filled;
            for (const int skin : newSkins)
                AlertManager::Account().AddAlert<PrimaryWeaponSkinAlert>(Data::WeaponSkinId(skin),
                                                                         Data::WeaponClass(3));
        });
    }
    template <class T>
    T& AddWatcher(std::string_view field, const auto& value) {
        T& watcher = MakeWidget<T>();
        // Both fields are set before Wake, so the watcher has its value and its Dot by the time it
        // wakes.
        SetField(watcher, field, value);
        SetField(watcher, "_alertBehaviourComponent", &watcher.GetSceneObject().template AddComponent<Dot>());
        return Wake(watcher);
    }

    TestWorld world;
    std::vector<int> newSkins = {7, 8};
    int filled = 0;
};

TEST_F(AlertTest, NewsAreFoundByKindAndByWhatTheyAreAbout) {
    Fill();
    // This alert goes to another manager, yet the static lookups below find it along with the
    // account's.
    AlertManager::Friends().GenerateAlerts([] { AlertManager::Friends().AddAlertAt<ClanChatAlert>(Id(3)); });
    // The alerts were added as PrimaryWeaponSkinAlert, and asking for the base type finds them.
    // Arguments narrow the search and may be left out from the end.
    EXPECT_TRUE(AlertManager::HasAlert<WeaponSkinAlert>(Data::WeaponSkinId(7)));
    EXPECT_TRUE(AlertManager::HasAlert<WeaponSkinAlert>(Data::WeaponSkinId(7), Data::WeaponClass(3)));
    EXPECT_FALSE(AlertManager::HasAlert<WeaponSkinAlert>(Data::WeaponSkinId(7), Data::WeaponClass(4)));
    EXPECT_FALSE(AlertManager::HasAlert<SecondaryWeaponSkinAlert>());
    EXPECT_TRUE(AlertManager::HasAlert<ChatAlert>());
    // Two skins and one chat message.
    EXPECT_EQ(AlertManager::GetAlerts<AbstractAlert>().size(), 3u);

    newSkins = {8};
    // Deactivating makes the manager call Fill again, now with skin 8 alone, so 7 is gone
    // afterwards.
    AlertManager::DeactivateAlerts<WeaponSkinAlert>();
    // The first Fill was the test's own; the second came from deactivating, though two alerts were
    // affected.
    EXPECT_EQ(filled, 2) << "once for both";
    EXPECT_FALSE(AlertManager::HasAlert<WeaponSkinAlert>(Data::WeaponSkinId(7)));
}

TEST_F(AlertTest, DotsLeadToTheNews) {
    // The path runs 11, 12, 50 and the player stands at 11, so node 12 is a step towards the alert
    // at 50.
    NavigationGraph::AddTransition(Id(11), Id(12));
    NavigationGraph::AddTransition(Id(12), Id(50));
    NavigationGraph::TransitTo(Id(11), false, false);
    const auto& onTheWay = AddWatcher<UINodeWatcher>("_watchedNodeId", Id(12));
    const auto& ofTheKind = AddWatcher<AlertWatcher>("_alertType", AlertTypeWrapper{"Game.UI.WeaponSkinAlert"});
    const auto isLit = [](const NavigationWatcher& watcher) {
        return watcher.GetComponent<Dot>()->isLit;
    };
    // Nothing has been filled yet, so both dots start dark.
    EXPECT_FALSE(isLit(onTheWay) || isLit(ofTheKind));
    Fill();
    EXPECT_TRUE(isLit(onTheWay) && isLit(ofTheKind));
    NavigationGraph::TransitTo(Id(12), false, false);
    EXPECT_FALSE(isLit(onTheWay)) << "the player is there";
    // This watcher goes by the kind of alert, so the player's place makes no difference to it.
    EXPECT_TRUE(isLit(ofTheKind));
    newSkins.clear();
    // Filling with an empty list drops the earlier alerts, and the dot goes out.
    Fill();
    EXPECT_FALSE(isLit(ofTheKind));
}

} // namespace
