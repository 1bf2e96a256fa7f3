#pragma once

#include "engine/base/Event.h"
#include "guide/NavigationNode.h"

#include <optional>

namespace Game::UI {

// Where the player is in the menus, how he came there, and which ways lead to news. One for each world.
class NavigationGraph {
public:
    struct State {
        State() = default;
        // Properties that override nothing count as the plain ones.
        State(Data::UINavigationNodeId node, const NavigationTransitionProperties& properties)
            : NavigationNodeId(node),
              TransitionProperties(properties.overriden ? properties : NavigationTransitionProperties()) {}

        Data::UINavigationNodeId NavigationNodeId;
        NavigationTransitionProperties TransitionProperties;
    };

    static const State& CurrentState();
    // Null at the start, and right after the starting place was entered.
    static const State* PrevState();
    static bool IsInZombieMode();

    // With the current place, after each look for news.
    static Engine::Event<Data::UINavigationNodeId>& OnChanged();

    // A way that exists keeps its place and its properties.
    static void AddTransition(const TransitionData& transition);
    static void AddTransition(Data::UINavigationNodeId from, Data::UINavigationNodeId to);
    // Of equally short ways this one is taken.
    static void AddPriorityTransition(Data::UINavigationNodeId from, Data::UINavigationNodeId to);

    // Silently: without a look for news. A return takes up what held at that place before.
    static void TransitTo(Data::UINavigationNodeId target, bool silent, bool isReturn);

    // Marks the shortest way from here to each of these places. To the second ones only ways count that don't lead
    // through the start or the side menu: they are pointed out to whoever is nearby.
    static void UpdatePathsToAlerts(std::vector<Data::UINavigationNodeId> alertedNodes,
                                    std::vector<Data::UINavigationNodeId> nearbyNodes = {});
    // Whether the place lies on such a way.
    static bool IsPainted(Data::UINavigationNodeId id);
    // Whether such a way leads through the side menu, too.
    static bool IsPaintedThroughMenu(Data::UINavigationNodeId id);
    // The places on the shortest way, without the start; none when no way leads there.
    static std::vector<Data::UINavigationNodeId> FindPath(Data::UINavigationNodeId start,
                                                          Data::UINavigationNodeId destination);
};

} // namespace Game::UI
