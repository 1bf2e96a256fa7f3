#pragma once

#include "config/model/AbstractDataCollection.h"
#include "core/frame/ConfigSingleton.h"
#include "guide/NodeUIData.h"

namespace Game {

enum class EnableStatus : std::uint8_t { Disabled = 0, Enabled = 1 };

// What the bar of the menus shows after a way was taken.
struct NavigationTransitionProperties {
    REFLECTED_RECORD(NavigationTransitionProperties)
    bool operator==(const NavigationTransitionProperties&) const = default;

    bool blockPathfinding = false; // news behind it are not pointed out
    bool overriden = false;        // otherwise what held before goes on
    EnableStatus burgerMenuStatus = EnableStatus::Enabled;
    EnableStatus backButtonStatus = EnableStatus::Disabled; // the home button leads a step back
};

// The name of a kind of news: "Game.UI.AdsAlert".
struct AlertTypeWrapper {
    REFLECTED_RECORD(AlertTypeWrapper)

    // Null when there is no such kind.
    const Engine::Type* AlertType() const { return FindTypeByDottedName(_alertTypeName); }

    std::string _alertTypeName;
};

// A place of the menus: a screen, a tab, a part of one, the side menu.
class NavigationNode : public Data::AbstractData {
    REFLECTED(NavigationNode)

public:
    enum class UIType : std::uint8_t { None = 0, Screen = 1, Tab = 2 };

    Data::UINavigationNodeId UINavigationNodeId() const { return Data::UINavigationNodeId(id); }
    bool HasAlert() const { return _hasAlert; }
    UIType NodeUIType() const;
    template <class T>
    T* GetUIData() const {
        return dynamic_cast<T*>(_nodeUIData);
    }
    // Null also when there is no such place.
    template <class T>
    static T* GetUIData(Data::UINavigationNodeId id) {
        const NavigationNode* node = Find(id);
        return node ? node->GetUIData<T>() : nullptr;
    }
    static const NavigationNode* Find(Data::UINavigationNodeId id);

    bool hasHomeButtonTransition = false;
    bool hasBurgerMenuTransition = false;
    bool dontShowAlertsOnNode = false; // while the player is here
    std::vector<AlertTypeWrapper> AlertTypes;
    // For whoever comes here without a way that is laid out.
    bool hasDefaultTransitionProperties = false;
    NavigationTransitionProperties transitionProperties;
    std::string targetId; // how analytics calls it

private:
    bool _hasAlert = false;
    AbstractNodeUIData* _nodeUIData = nullptr;
};

class NavigationNodesCollection : public Data::DataCollection<NavigationNodesCollection> {
    REFLECTED(NavigationNodesCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<NavigationNode*>& GetItems() const { return GetItems<NavigationNode>(); }
    NavigationNode* GetItem(Data::UINavigationNodeId id) const {
        return AbstractDataCollection::GetItem<NavigationNode>(id.Value());
    }
    // The place of screens of exactly this class; 0 when there is none.
    template <class T>
    Data::UINavigationNodeId GetNavigatioNodeIdByScreenType() const {
        return FindScreen(T::StaticType);
    }

    // The place where this kind of news is shown.
    Data::UINavigationNodeId GetNavigatioNodeIdByAlertType(const Engine::Type& kind) const;

private:
    Data::UINavigationNodeId FindScreen(const Engine::Type& screen) const;

    mutable Data::Caches::FirstByKey<NavigationNodesCollection, NavigationNode, const Engine::Type*> CacheScreenNodes{
        [](const NavigationNode& node, const auto& add) {
            if (const auto* data = node.GetUIData<ScreenData>())
                add(data->ScreenType());
        }};
    mutable Data::Caches::FirstByKey<NavigationNodesCollection, NavigationNode, const Engine::Type*> CacheAlertNodes{
        [](const NavigationNode& node, const auto& add) {
            if (node.HasAlert())
                for (const AlertTypeWrapper& kind : node.AlertTypes)
                    add(kind.AlertType());
        }};
};

// Ways between places: from one to its children, or between all of these.
class TransitionData : public Data::AbstractData {
    REFLECTED(TransitionData)

public:
    struct Child {
        REFLECTED_RECORD(Child)
        bool blockAlerts = false; // its news are not pointed out from the parent
        Data::UINavigationNodeId nodeId;
    };

    Data::TransitionId TransitionId() const { return Data::TransitionId(id); }
    // Authoring check.
    bool ValidateTransition() const;

    Data::UINavigationNodeId node;
    bool twoWayTransition = false;
    bool overrideUIElements = false;
    NavigationTransitionProperties transitionProperties;
    std::vector<Child> children;
};

class UITransitionsCollection : public Data::DataCollection<UITransitionsCollection> {
    REFLECTED(UITransitionsCollection)

public:
    using AbstractDataCollection::GetItems;

    const std::vector<TransitionData*>& GetItems() const { return GetItems<TransitionData>(); }
};

// The places that the game itself knows.
class UINavigationConfig : public Utils::ConfigSingleton<UINavigationConfig> {
    REFLECTED(UINavigationConfig)

public:
    Data::UINavigationNodeId StartingNode() const { return _startingNode; }
    Data::UINavigationNodeId BurgerMenuNode() const { return _burgerMenuNode; }
    Data::UINavigationNodeId ZombieModeScreen() const { return _zombieModeScreen; }

    // Lays out all ways that the configuration has.
    void BuildNavigationGraph() const;
    static NavigationTransitionProperties GetDefaultTransitionProperties(Data::UINavigationNodeId id);

private:
    Data::UINavigationNodeId _startingNode;
    Data::UINavigationNodeId _burgerMenuNode;
    Data::UINavigationNodeId _zombieModeScreen;
};

} // namespace Game
