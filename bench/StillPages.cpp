// What each page of the menu costs while nobody does anything, as a share of one core of the processor, which has to
// draw it where there is no graphics card. PAGES=Shop measures only those whose names contain that.

#include "core/settings/GraphicsQualityManager.h"
#include "engine/device/Device.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/ui/Canvas.h"
#include "guide/NavigationNode.h"
#include "ui/Menus.h"
#include "ui/popups/DialogMessage.h"
#include "ui/popups/PopupMessageManager.h"

#include <cstdio>
#include <cstdlib>
#include <ctime>
#include <set>

namespace {

using Quality = Game::GraphicsQualityManager;

// Steps and draws the shipped menu as fast as it can at 60 frames per played second, without
// waiting for real time, and counts the processor time this takes. main walks from the start page
// to each built page that has a home button transition, lets it settle, measures it and goes back.
// One window and one picture serve all pages, and the set of measured names keeps a screen from
// being printed twice.
struct StillPages : ShippedMenu {
    StillPages() {
        Engine::Device::Info().graphicsName = "llvmpipe";
        Quality::Instance().ApplyQualitySettings(Quality::Preset::Low);
        Start();
    }
    void TestBody() override {}

    void Measure(const std::string& name) {
        constexpr double settling = 2, measured = 4; // seconds
        const char* wanted = std::getenv("PAGES");
        // The filter comes first, so insert sees only wanted names; it fails for a screen that
        // another node has already led to.
        if ((wanted && name.find(wanted) == name.npos) || !_measured.insert(name).second)
            return;
        Draw(settling);
        const std::clock_t start = std::clock(); // of all cores
        Draw(measured);
        // Processor seconds per played second: 1 second spent on the 4 measured ones prints 0.25,
        // a quarter of a core.
        std::printf("%-40s %5.2f\n", name.c_str(),
                    static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / measured);
        std::fflush(stdout);
    }

private:
    void Draw(double seconds) {
        constexpr double frame = 1 / 60.0;
        for (double time = 0; time < seconds; time += frame) {
            world.Step(frame);
            _picture.Clear();
            if (const Engine::Camera* camera = Engine::Camera::FindEnabled())
                camera->Draw(_picture, static_cast<float>(_window->Width()) / static_cast<float>(_window->Height()));
            // After the camera, so that the page lies over the scene.
            Engine::Canvas::DrawAll(_picture);
            _window->Draw(_picture);
        }
    }

    std::unique_ptr<Engine::Window> _window = Engine::Window::OpenHidden(1280, 720);
    Engine::Picture _picture;
    std::set<std::string> _measured;
};

} // namespace

int main() {
    StillPages pages;
    Game::UIManager& manager = *Game::UIManager::Instance();
    pages.Measure(StillPages::Screen());
    for (const auto all = Game::NavigationNodesCollection::Instance().GetItems();
         const Game::NavigationNode* node : all) {
        const Data::UINavigationNodeId id(node->id);
        if (!manager.IsBuilt(id) || !node->hasHomeButtonTransition) // battles
            continue;
        manager.ActivateUINode(id);
        pages.Settle();
        pages.Measure(StillPages::Screen());
        // Before the way back, or a popup of this page could be measured with the next one.
        manager.PopupMessages().CloseAll(true);
        manager.ActivateStartScreen();
        pages.Settle();
    }
    manager.PopupMessages().ShowDialogMessage({.message = "menu_play", .confirm = {{}}, .cancel = {{}}});
    pages.Settle();
    pages.Measure("a question");
}
