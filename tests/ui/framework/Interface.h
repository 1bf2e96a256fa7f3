/*
 * Builds a small working user interface for tests: a UIManager with its message popup, a cover for
 * screen changes, and the screens a test adds. Fields are filled by their names through
 * reflection, so renaming one in the real classes breaks the setup here. A test calls AddScreen
 * for its screens, which registers a navigation node and fills the screen's place, and then Start,
 * which sets the screens up and wakes the manager.
 */
#pragma once

#include "content/ReadRecord.h"
#include "engine/TestWorld.h"
#include "engine/assets/Assets.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIText.h"
#include "ui/framework/AbstractScreenTab.h"
#include "ui/framework/ScreenPlaces.h"
#include "ui/framework/UIManager.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"

// A screen manager of its own, with the shipped dialog and a cover that fades for a tenth of a second. Its object
// sleeps until Start.
struct TestInterface {
    TestInterface() {
        popups.SetObjectActive(true);
        SetField(popups, "_popupMessagesRoot", popups.GetComponent<Engine::RectTransform>());
        dialog =
            Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/ui/DialogMessage"), &popups.GetTransform())
                .GetComponent<Game::UI::DialogMessage>();
        SetField(popups, "_dialogMessage", dialog);
        SetField(manager, "popupMessageManager", &popups);
        auto& cover = Wake(MakeWidget<Game::UI::CustomCanvasGroup>(&manager));
        SetField(manager, "_changeScreenFader", &cover);
        SetField(manager, "_changeScreenFaderCanvas", &cover.GetSceneObject().AddComponent<Engine::Canvas>());
        SetField(manager, "_changeScreenFaderRaycaster",
                 &cover.GetSceneObject().AddComponent<Engine::GraphicRaycaster>());
    }

    // At a place of the menus that is made for it, by the number.
    template <class T>
    T& AddScreen(const char* field, int node, const char* data = "{}") {
        AddNode(node, Read<Game::ScreenData>(data));
        T& screen = MakeWidget<T>(&manager);
        screen.GetSceneObject().name = field;
        screen.GetSceneObject().template AddComponent<Engine::Canvas>();
        // The name must be that of a ScreenPlace inside ScreenPlaces, because the static_cast
        // below takes the address as it is and checks no type.
        auto& places = *static_cast<std::unique_ptr<Game::UI::ScreenPlaces>*>(
            manager.GetType().FindField("_screens")->In(&manager));
        *static_cast<Game::UI::ScreenPlace*>(Game::UI::ScreenPlaces::StaticType.FindField(field)->In(places.get())) = {
            Data::UINavigationNodeId(node), {}, &screen};
        screens.emplace_back(&screen, node);
        return Wake(screen);
    }
    static void AddNode(int id, Game::AbstractNodeUIData& data) {
        auto& node = Engine::ConfigAsset::Create<Game::NavigationNode>();
        node.id = id;
        SetField(node, "_nodeUIData", &data);
        Game::NavigationNodesCollection::Instance().elements.push_back(&node);
        // The list was changed directly, so whatever was cached from it before has to be dropped
        // for the new id to be found.
        Game::NavigationNodesCollection::Instance().ResetCache();
    }
    // Call it after the last AddScreen, as a screen added later gets no SetUp here. The screens
    // are set up before the manager wakes, and the 0.4 seconds outlast the fades of the cover, so
    // the first screen is settled on return.
    void Start() {
        for (const auto& [screen, node] : screens)
            screen->SetUp(Data::UINavigationNodeId(node));
        Wake(manager);
        world.Run(0.4);
    }
    std::string Screen() const { return manager.CurrentScreenName(); }

    // Declared first, so it exists before the widgets below are made and outlives the other
    // members. In the same way manager precedes popups, which take it as their parent.
    TestWorld world;
    Game::UIManager& manager = MakeWidget<Game::UIManager>();
    Game::PopupMessageManager& popups = MakeWidget<Game::PopupMessageManager>(&manager);
    Game::UI::DialogMessage* dialog;
    std::vector<std::pair<Game::UI::AbstractScreen*, int>> screens;
};
