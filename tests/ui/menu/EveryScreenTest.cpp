/*
 * Opens each built screen that has a way home, both with ServedMenus and with OfflineMenus, and
 * checks that it can be used without anything chosen before. On each one the filters must be
 * reachable by a press and the texts must not touch in several languages. Then it returns to the
 * start screen, so that the next screen is opened from the same place. Errors of the world are
 * gathered over the whole walk and checked at the end.
 */
#include "config/ids/IdExtensions.h"
#include "core/settings/LocalSettings.h"
#include "core/text/TextsManager.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Graphic.h"
#include "engine/ui/RectTransform.h"
#include "guide/NavigationNode.h"
#include "ui/ServedMenus.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/widgets/controls/FilterButton.h"

#include <set>

using namespace Game;

namespace {

// A message of the server, a banner or a link may lead anywhere, without telling what a screen is to be about.
template <class Menus>
struct EveryScreenTest : Menus {};
using Connections = testing::Types<ServedMenus, OfflineMenus>;
TYPED_TEST_SUITE(EveryScreenTest, Connections);

// Their middles are free.
void ExpectFiltersCanBePressed(const UI::AbstractScreen& screen) {
    // Casts a ray at the middle of each filter and expects the first hit to belong to that filter.
    // Where nothing is hit, nothing is checked.
    for (const auto* filter : screen.GetSceneObject().GetComponentsInChildren<UI::AbstractFilterButton>()) {
        const Engine::Transform& place = filter->GetTransform();
        const Engine::Vector2 center = place.GetComponent<Engine::RectTransform>()->GetRect().Center();
        const Engine::Vector3 middle = place.TransformPoint({center.x, center.y, 0});
        const auto hits = Engine::EventSystem::RaycastAll({middle.x, middle.y});
        if (!hits.empty())
            EXPECT_TRUE(hits.front()->GetTransform().IsChildOf(place))
                << filter->GetSceneObject().name << " lies under " << hits.front()->GetSceneObject().name;
    }
}

// Also in the languages with the longest words and the highest letters.
void ExpectTextsKeepApart(ShippedMenu& menu) {
    // The list is built before the first change of language, so its last entry is the one set at
    // the start, and the loop ends by restoring it.
    for (const Meta::Language language :
         {Meta::Language::German, Meta::Language::Russian, Meta::Language::Malay, Meta::Language::Thai,
          Meta::Language::Arabic, TextsManager::CurrentLanguage()}) {
        LocalSettings::Instance().SetLanguage(language);
        // Lets the screen take up the new language before its texts are measured.
        menu.world.Run(0.05);
        EXPECT_THAT(ShippedMenu::TouchingTexts(), testing::IsEmpty()) << TextsManager::GetLanguageName(language);
    }
}

TYPED_TEST(EveryScreenTest, OpensAlsoWhenNothingWasChosen) {
    UIManager& manager = *UIManager::Instance();
    std::set<std::string> opened;
    // Unlike a walk over screens, this takes each node, even when several open the same screen.
    for (const auto all = NavigationNodesCollection::Instance().GetItems(); const NavigationNode* node : all) {
        const Data::UINavigationNodeId id(node->id);
        if (!manager.IsBuilt(id) || !node->hasHomeButtonTransition) // battles have no way back
            continue;
        SCOPED_TRACE(node->name);
        manager.ActivateUINode(id);
        this->Settle();
        opened.insert(this->Screen());
        // An open message could lie over the filters and be hit in their place.
        manager.PopupMessages().CloseAll(true);
        this->Settle();
        ExpectFiltersCanBePressed(*manager.CurrentScreen());
        ExpectTextsKeepApart(*this);
        manager.ActivateStartScreen();
        this->Settle();
        EXPECT_EQ(this->Screen(), "StartScreen");
    }
    // The set holds names, so this counts different screens and not visits.
    EXPECT_GT(opened.size(), 25);
    EXPECT_THAT(this->world.Errors(), testing::IsEmpty());
}

} // namespace
