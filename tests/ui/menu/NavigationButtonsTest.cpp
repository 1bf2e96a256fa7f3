#include "ui/menu/NavigationButtons.h"

#include "analytics/AnalyticsManager.h"
#include "guide/NavigationGraph.h"
#include "ui/framework/Interface.h"

#include <gmock/gmock.h>

using namespace Game;
using namespace Game::UI;

namespace {

struct Visits : Utils::IAnalyticsTransport {
    void TrackEvent(std::string_view event, const Engine::Json& parameters) override {
        if (event == "ScreenVisited")
            events += parameters["navigationSourceScreenId"].AsString() + ">" + parameters["screenId"].AsString() +
                      " " + parameters["navigationSourceScreenActiveTime"].ToText() + ";";
    }
    std::string events;
};

TEST(NavigationButtonsTest, LeadToTheirPlaceAndReportTheVisit) {
    Visits visits;
    TestInterface interface;
    interface.AddScreen<AbstractScreen>("startScreen", 100);
    interface.AddScreen<AbstractScreen>("optionsScreen", 101);
    for (Data::AbstractData* node : NavigationNodesCollection::Instance().elements)
        static_cast<NavigationNode*>(node)->targetId = "place " + std::to_string(node->id);
    Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(visits);
    interface.Start();
    interface.manager.ActivateStartScreen();
    interface.world.Run(3);

    auto& button = MakeWidget<Engine::Button>(&interface.manager);
    auto& source = button.GetSceneObject().AddComponent<NavigationSourceButton>();
    SetField(source, "_authoredTargetNodeIds", std::vector{Data::UINavigationNodeId(101)});
    SetField(button.GetSceneObject().AddComponent<ActivateNavigationNodeOnClick>(), "_navigationNodeId",
             Data::UINavigationNodeId(101));
    Wake(button).onClick.Raise();
    interface.world.Run(1);
    EXPECT_EQ(interface.Screen(), "optionsScreen");
    EXPECT_EQ(visits.events, "place 100>place 101 3;");

    // Back by no such button.
    auto& back = MakeWidget<Engine::Button>(&interface.manager);
    back.GetSceneObject().AddComponent<ActivatePreviousScreenOnClick>();
    Wake(back).onClick.Raise();
    interface.world.Run(1);
    EXPECT_EQ(interface.Screen(), "startScreen");
    EXPECT_EQ(visits.events, "place 100>place 101 3;");
}

} // namespace
