/*
 * Plays the menu scene as a player would: finds things by name, scrolls to them, feeds mouse, key
 * and gamepad input, and steps the world until the menu is calm. Start has to load the scene
 * before anything else can go through UIManager. Raycasts decide what a click reaches, so lookups
 * by name and the input that follows agree on what lies on top. Clicks and presses end in Settle,
 * which also takes a picture if SHOTS is set. Menus adds a served account on top, pushed to the
 * game whenever a test changes it.
 */
#include "ui/Menus.h"
#include "meta/messages/AccountMessages.h"
#include "meta/messages/AccountSnapshot.h"

#include "config/MovedConfiguration.h"
#include "core/settings/LocalSettings.h"
#include "core/startup/LaunchConfig.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/device/Preferences.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/ShownEntry.h"
#include "engine/ui/UIText.h"
#include "ui/framework/AbstractScreen.h"
#include "ui/menu/BurgerMenu.h"
#include "ui/popups/DialogMessage.h"
#include "ui/popups/PopupMessageManager.h"
#include "ui/progress/MenuPopups.h"
#include "ui/shop/ContextOffers.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <functional>
#include <map>
#include <set>

using namespace Game;
using Engine::SceneObject;
using Engine::Transform;

namespace {

// Climbs to the root first, so the names come out from the top down, as in "Menu/Shop/Buy".
std::string PathOf(const Transform& place) {
    return (place.GetParent() ? PathOf(*place.GetParent()) + "/" : "") + place.GetSceneObject().name;
}

// The menu, or what is seen before it.
SceneObject& Interface() {
    // Before there is a UIManager, a DialogMessage has to be in the scene, since the result is
    // used at once.
    if (UIManager::HasInstance())
        return UIManager::Instance()->GetSceneObject();
    return Engine::Scenes::FindObject<UI::DialogMessage>()->GetSceneObject();
}

// Whether the place ends the path: the last name is its own, the others are met above it in their order.
bool IsNamed(const Transform& place, std::string_view path) {
    // Names in between may be left out. For "Body/Message" and a place at Body/Entry/Message,
    // "Message" matches and leaves "Body", Entry is passed over, and Body matches with no slash
    // left, so the answer is true.
    const Transform* next = &place;
    for (bool isOwnName = true; next; isOwnName = false, next = next->GetParent()) {
        const std::size_t slash = path.rfind('/');
        if (next->GetSceneObject().name == path.substr(slash == path.npos ? 0 : slash + 1)) {
            if (slash == path.npos)
                return true;
            path = path.substr(0, slash);
        } else if (isOwnName) {
            return false;
        }
    }
    return false;
}

// Goes through RectTransforms, which MiddleOf needs later to find the point to click.
std::vector<Transform*> Named(std::string_view path) {
    std::vector<Transform*> found;
    for (const auto* element : Interface().GetComponentsInChildren<Engine::RectTransform>())
        if (IsNamed(element->GetTransform(), path))
            found.push_back(&element->GetTransform());
    return found;
}

// A disabled canvas anywhere above hides the graphic, as does a group alpha of zero. Being covered
// by something else isn't looked at here; Clicked and IsCovered do that.
bool IsSeen(const Engine::Graphic& graphic) {
    if (!graphic.IsActiveAndEnabled() || graphic.Renderer().cull ||
        Engine::CanvasGroup::Above(graphic.GetTransform()).alpha <= 0)
        return false;
    for (const Transform* place = &graphic.GetTransform(); place; place = place->GetParent())
        if (const auto* canvas = place->GetComponent<Engine::Canvas>(); canvas && !canvas->IsEnabled())
            return false;
    return true;
}

std::vector<Engine::UIText*> SeenTexts(const SceneObject& root) {
    std::vector<Engine::UIText*> texts = root.GetComponentsInChildren<Engine::UIText>();
    std::erase_if(texts, [](const Engine::UIText* text) { return !IsSeen(*text) || text->GetText().empty(); });
    return texts;
}

// The rectangle is in the place's own coordinates, so its center is right wherever the pivot lies.
// Raycasts and the mouse take the result as a point on the screen.
Engine::Vector2 MiddleOf(const Transform& place) {
    const Engine::Vector2 center = place.GetComponent<Engine::RectTransform>()->GetRect().Center();
    const Engine::Vector3 point = place.TransformPoint({center.x, center.y, 0});
    return {point.x, point.y};
}

// What a click on the middle of the place reaches; null when that is something else, or nothing hears it.
SceneObject* Clicked(const Transform& place) {
    const auto hits = Engine::EventSystem::RaycastAll(MiddleOf(place));
    if (hits.empty())
        return nullptr;
    // Only the first hit counts, because whatever is in front takes the click.
    const Transform& hit = hits.front()->GetTransform();
    SceneObject* target = Engine::EventSystem::FindHandler<Engine::IPointerClickHandler>(&hit.GetSceneObject());
    // Things that react to the press alone are asked only when nothing hears the whole click.
    if (!target)
        target = Engine::EventSystem::FindHandler<Engine::IPointerDownHandler>(&hit.GetSceneObject());
    // Either the hit lies within the place, or the place lies within what hears the click. The
    // second lets a label stand for its button even if the ray meets another part of that button.
    return target && !target->GetComponent<Engine::ShownEntry>() &&
                   (hit.IsChildOf(place) || place.IsChildOf(target->GetTransform()))
               ? target
               : nullptr;
}

// Goes into the message of a failed Click. A path with no remark behind it can be clicked, so
// several of those mean the name was ambiguous.
std::string Describe(const std::vector<Transform*>& places) {
    std::string text;
    for (const Transform* place : places) {
        const auto hits = Engine::EventSystem::RaycastAll(MiddleOf(*place));
        text += "\n  " + PathOf(*place);
        if (!Clicked(*place))
            text += hits.empty() ? " (can't be touched)"
                                 : " (a click there hits " + PathOf(hits.front()->GetTransform()) + ")";
    }
    return text;
}

// SHOT_SIZE=2400x1080 plays on a screen of that size.
Engine::DisplayMode SizeOfShots() {
    // Kept when SHOT_SIZE is unset or unreadable. With only "2400" the width changes and the
    // height stays 720.
    Engine::DisplayMode size{1280, 720};
    if (const char* text = std::getenv("SHOT_SIZE"))
        std::sscanf(text, "%dx%d", &size.width, &size.height);
    return size;
}

} // namespace

// Has to run before the scene loads, so that the menu is laid out for this size and language from
// the start. A language name that matches none leaves the setting as it was.
void ShippedMenu::PrepareShots() {
    Engine::Device::Info().screenWidth = SizeOfShots().width;
    Engine::Device::Info().screenHeight = SizeOfShots().height;
    if (const char* wanted = std::getenv("SHOT_LANGUAGE"))
        for (const Meta::Language language : TextsManager::Languages())
            if (TextsManager::GetLanguageName(language) == wanted)
                LocalSettings::Instance().SetLanguage(language);
}

ShippedMenu::~ShippedMenu() {
    // Each also holds for an empty list, so a run without errors passes. Other errors are let
    // through; only those with this text fail the test.
    EXPECT_THAT(world.Errors(), testing::Each(testing::Not(testing::HasSubstr(" in the format \""))));
}

void ShippedMenu::Start() {
    // As the game starts without a meta server, unless the test knows better.
    if (!LaunchParams::IsInited()) {
        // Menus never gets here, as it has called Init while building its server.
        LaunchParamsData& launch = *Engine::Resources::Load<LaunchConfig>("LaunchConfig")->LaunchParamsData();
        launch.Data().forcedAI = false;
        LaunchParams::Init(launch);
    }
    PrepareShots();
    Engine::Preferences::SetInt(LocalSettings::PREF_TUTORIAL_PASSED, 1);
    KeepConfigurationMoving();
    Engine::Scenes::Load("Menu");
    // LetPopupsCome uses the instance unchecked, so the wait can't be left out.
    RunUntil([] { return UIManager::Instance(); });
    // Off before the menu settles, so that these popups don't come between a test and what it
    // clicks. A test that wants them turns them on again.
    LetPopupsCome(false);
    Settle();
}

void ShippedMenu::LetPopupsCome(bool isOn) {
    const Engine::SceneObject& popups = UIManager::Instance()->PopupMessages().GetSceneObject();
    popups.GetComponent<UI::MenuPopups>()->SetEnabled(isOn);
    popups.GetComponent<UI::ContextOffers>()->SetEnabled(isOn);
}

void ShippedMenu::Shoot() {
    const char* folder = std::getenv("SHOTS");
    // Leaves before the static window below is made, so a run without SHOTS never opens one.
    if (!folder)
        return;
    // Outlives the single test, and so numbers the pictures of each test name on their own.
    static std::map<std::string, int> counts;
    std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
    // A slash left in would point to a folder that nobody creates: "Opens/1" becomes "Opens-1".
    std::ranges::replace(test, '/', '-'); // a case of several has a number behind it
    static const auto surface = Engine::Window::OpenHidden(SizeOfShots().width, SizeOfShots().height);
    Engine::Picture picture;
    if (const Engine::Camera* camera = Engine::Camera::FindEnabled())
        camera->Draw(picture, static_cast<float>(surface->Width()) / static_cast<float>(surface->Height()));
    // After the camera, so that the interface lies over the scene.
    Engine::Canvas::DrawAll(picture);
    surface->Draw(picture);
    std::filesystem::create_directories(folder);
    // Asks for the UIManager first because Popup and Screen need it. A popup names the picture
    // before the screen beneath it does.
    const std::string shown = !UIManager::HasInstance() ? "Battle" : Popup().empty() ? Screen() : Popup();
    Engine::WritePng(surface->Read(), Engine::Format("{0}/{1}{2:00}-{3}.png", folder, test, ++counts[test], shown));
}

void ShippedMenu::Settle() {
    // Takes three steps at least, as the manager may turn busy only after the input is read, and
    // 400 at most, so that a menu that stays busy can't hang the test. Without a manager it stops
    // after three.
    for (int i = 0; i < 400 && (i < 3 || (UIManager::HasInstance() && UIManager::Instance()->IsBusy())); ++i)
        world.Step();
    world.Run(0.3);
    // The side menu slides in and out.
    const auto* controls = Interface().GetComponentInChildren<UI::BurgerMenu>(true);
    const auto buttons = [&] {
        std::vector<Engine::Vector3> places;
        if (controls)
            for (const auto* button : controls->GetSceneObject().GetComponentsInChildren<UI::BurgerMenuButton>())
                places.push_back(button->WorldPosition());
        return places;
    };
    // Steps once, then compares: the loop ends when two frames in a row have the buttons in the
    // same places. Without a side menu both lists are empty and one step is enough.
    for (auto before = buttons(); world.Step(), before != buttons();)
        before = buttons();
    Shoot();
}

// Goes straight to the screen's node without clicking. An unknown type throws, as there would be
// nothing to return. A screen that didn't open only fails the expectation, with the dialog's words
// to tell why.
UI::AbstractScreen& ShippedMenu::OpenScreen(const Engine::Type& type) {
    UIManager& manager = *UIManager::Instance();
    UI::AbstractScreen* screen = manager.FindScreen(type);
    if (!screen)
        throw std::runtime_error("The menu has no " + std::string(type.FullName()));
    manager.ActivateUINode(screen->NavigationNodeId());
    Settle();
    EXPECT_EQ(manager.CurrentScreen(), screen) << type.FullName() << " didn't open. " << Dialog();
    return *screen;
}

namespace {

// What a player may mean by the name; it needn't be possible to click on it.
std::vector<Transform*> Meant(std::string_view name) {
    // Captions are tried only if no object of that name can be clicked. Places out of reach stay
    // in the list, for ScrollTo to wait for and Describe to tell about.
    std::vector<Transform*> places = Named(name);
    if (std::ranges::none_of(places, [](const Transform* place) { return Clicked(*place); }))
        for (const Engine::UIText* text : SeenTexts(Interface()))
            if (text->GetText() == name)
                places.push_back(&text->GetTransform());
    return places;
}

// Looks through the lists until it can be clicked.
std::vector<Transform*> ScrollTo(std::string_view name, Engine::World& world) {
    using Axis = Engine::RectTransform::Axis;
    std::vector<Transform*> places = Meant(name);
    // Holds the list by reference, so it judges whatever the latest lookup found.
    const auto isReached = [&places] {
        return std::ranges::any_of(places, [](const Transform* place) { return Clicked(*place); });
    };
    if (isReached())
        return places;
    for (Engine::ScrollRect* list : Interface().GetComponentsInChildren<Engine::ScrollRect>()) {
        const Axis axis = list->horizontal ? Axis::Horizontal : Axis::Vertical;
        const Engine::Vector2 before = list->NormalizedPosition();
        // Tries 21 positions from one end to the other: 0, 0.05, 0.1 and so on up to 1.
        for (int i = 0; i <= 20; ++i) {
            list->SetNormalizedPosition(static_cast<float>(i) / 20, axis);
            // The list has to move before the raycasts can find anything in its new place. The
            // names are then looked up anew, since rows may have changed.
            world.Step(Engine::World::FixedDeltaTime);
            places = Meant(name);
            if (isReached())
                return places;
        }
        // A list that didn't help goes back to where it was before the next is tried. One that did
        // help stays scrolled, or the click would miss.
        list->SetNormalizedPosition(axis == Axis::Horizontal ? before.x : before.y, axis);
    }
    return places;
}

} // namespace

void ShippedMenu::NoticeWhatCameUp() {
    RunUntil([] { return !Engine::EventSystem::IgnoresPresses() && !Engine::EventSystem::IsYetToRead(); });
}

void ShippedMenu::SeeWhereTheFrameIs() {
    // Counts from the last click or press in unscaled time, so slowed or paused game time doesn't
    // lengthen the wait.
    RunUntil([this] { return Engine::Time::UnscaledTime() - _pressedAt > 0.8; });
}

void ShippedMenu::Click(std::string_view name, int times) {
    NoticeWhatCameUp();
    const std::vector<Transform*> places = ScrollTo(name, world.world);
    // Counts what would be clicked, not what bears the name. If "Buy" is both a button and the
    // object of its label, both lead to one target and the click is clear.
    std::set<SceneObject*> targets;
    // Turns null if the object goes away while Click waits, and the wait below ends on that.
    Engine::Ref<SceneObject> meant;
    for (const Transform* place : places)
        if (SceneObject* target = Clicked(*place); target && targets.insert(target).second)
            meant = &place->GetSceneObject();
    // Leaves Click at once on none or several, but the calling test runs on.
    ASSERT_EQ(targets.size(), 1u) << "Things called \"" << name << "\":" << Describe(places);
    // Aims anew each time, as the thing may still be moving.
    const auto pointAtIt = [&meant] {
        const Engine::Vector2 middle = MiddleOf(meant->GetTransform());
        Engine::Input::TellMouse(middle);
        return middle;
    };
    pointAtIt();
    // Lets the event system see the pointer there before it is asked about presses.
    world.Step();
    RunUntil([&] { return !meant || !Engine::EventSystem::IgnoresPressesAt(pointAtIt()); });
    _pressedAt = Engine::Time::UnscaledTime();
    // Down on even turns and up on odd ones, each with a step of its own so that none is missed.
    // Two clicks make four turns: down, up, down, up.
    for (int i = 0; i < 2 * times; ++i) {
        Engine::Input::TellMouseButton(0, i % 2 == 0);
        world.Step();
    }
    Settle();
}

void ShippedMenu::Press(Engine::Key key) {
    // Has to come before _pressedAt is set anew, since it waits on the time of the previous press.
    if (key == Engine::Key::Return)
        SeeWhereTheFrameIs();
    NoticeWhatCameUp();
    _pressedAt = Engine::Time::UnscaledTime();
    for (const bool isDown : {true, false}) {
        Engine::Input::TellKey(key, isDown);
        world.Step();
    }
    Settle();
}

void ShippedMenu::Press(Engine::GamepadButton button) {
    if (button == Engine::GamepadButton::South)
        SeeWhereTheFrameIs();
    NoticeWhatCameUp();
    _pressedAt = Engine::Time::UnscaledTime();
    for (const bool isDown : {true, false}) {
        Engine::Input::TellButton(button, isDown);
        world.Step();
    }
    Settle();
}

// An empty name means the whole interface. Each matching place adds its texts, so a text below two
// of them comes twice.
std::vector<std::string> ShippedMenu::Texts(std::string_view name) {
    const std::vector<Transform*> places =
        name.empty() ? std::vector<Transform*>{&Interface().GetTransform()} : Named(name);
    EXPECT_FALSE(places.empty()) << "Nothing is called " << name;
    std::vector<std::string> texts;
    for (const Transform* place : places)
        for (const Engine::UIText* text : SeenTexts(place->GetSceneObject()))
            texts.push_back(text->GetText());
    return texts;
}

namespace {

// Lists end at their edges.
Engine::Rect SeenArea(const Transform& place) {
    // Starts with the whole canvas, and each mask on the way up can only make the area smaller.
    Engine::Rect area = place.GetSceneObject().GetComponentInParent<Engine::Canvas>()->PixelRect();
    for (const Transform* above = &place; above; above = above->GetParent())
        if (const auto* mask = above->GetComponent<Engine::RectMask2D>()) {
            const auto corners = mask->GetRectTransform().WorldCorners();
            area =
                area.Intersect(Engine::Rect::FromCorners({corners[0].x, corners[0].y}, {corners[2].x, corners[2].y}));
        }
    return area;
}

// By something that lies above it, such as another page.
bool IsCovered(const Transform& place, Engine::Vector2 point) {
    const auto hits = Engine::EventSystem::RaycastAll(point);
    // Something more than half transparent doesn't count as a cover.
    if (hits.empty() || hits.front()->GetColor().a < 0.5f)
        return false;
    // Climbs from both sides to the two siblings where the branches part; the later sibling is
    // drawn on top. For Page1/Text and Page2/Image below the same parent, Page1 and Page2 are
    // compared.
    const Transform *own = &place, *cover = &hits.front()->GetTransform();
    while (own->GetParent() && !cover->IsChildOf(*own->GetParent()))
        own = own->GetParent();
    while (cover->GetParent() && cover->GetParent() != own->GetParent())
        cover = cover->GetParent();
    // If the hit is an ancestor of the place, such as its own background, this is false.
    return cover->GetParent() && cover->GetSiblingIndex() > own->GetSiblingIndex();
}

} // namespace

// Works letter by letter, as the box of a text is often larger than its words and would touch
// others for nothing.
std::vector<std::string> ShippedMenu::TouchingTexts() {
    struct Words {
        const Engine::UIText* text;
        std::vector<Engine::Rect> letters; // on the screen
    };
    std::vector<Words> all;
    for (const Engine::UIText* text : SeenTexts(UIManager::Instance()->CurrentScreen()->GetSceneObject())) {
        const Transform& place = text->GetTransform();
        Words& words = all.emplace_back(Words{text, {}});
        const Engine::Rect area = SeenArea(place);
        // Pieces are measured in pixels, the transform in units: at 2 pixels per unit a letter 20
        // wide takes 10 units.
        const float unit = 1 / text->PixelsPerUnit();
        for (const auto& [letter, uv, color] : text->CachedTextGenerator().Pieces()) {
            const auto from = place.TransformPoint({letter.x * unit, letter.y * unit, 0});
            const auto to =
                place.TransformPoint({(letter.x + letter.width) * unit, (letter.y + letter.height) * unit, 0});
            // Cut to the seen area, so that rows scrolled out of a list touch nothing.
            words.letters.push_back(area.Intersect(Engine::Rect::FromCorners({from.x, from.y}, {to.x, to.y})));
        }
    }
    const auto touch = [](const Engine::Rect& a, const Engine::Rect& b) {
        constexpr float allowed = 2;
        // Both overlaps must exceed the allowance. Letters from 0 to 10 and from 9 to 20 share 1
        // and pass; from 7 to 20 they share 3 and touch, if their heights do too.
        return std::min(a.x + a.width, b.x + b.width) - std::max(a.x, b.x) > allowed &&
               std::min(a.y + a.height, b.y + b.height) - std::max(a.y, b.y) > allowed;
    };
    std::vector<std::string> touching;
    for (const Words& words : all) {
        // In the middle of its line, as a list's rows slide below others.
        const auto isCovered = [&words](const Engine::Rect& letter) {
            float from = letter.y, to = letter.y + letter.height;
            // Letters that share some height are taken for one line. One from 10 to 14 beside one
            // from 8 to 20 is probed at 14, the middle of 8 to 20.
            for (const Engine::Rect& other : words.letters)
                if (other.y < letter.y + letter.height && other.y + other.height > letter.y) {
                    from = std::min(from, other.y);
                    to = std::max(to, other.y + other.height);
                }
            return letter.width > 0 && IsCovered(words.text->GetTransform(), {letter.Center().x, (from + to) / 2});
        };
        const auto covered = std::ranges::count_if(words.letters, isCovered);
        if (covered > 0 && covered < std::ssize(words.letters)) // another page covers all of it
            touching.push_back(words.text->GetText() + " and what lies on it");
    }
    for (auto a = all.begin(); a != all.end(); ++a)
        for (auto b = a + 1; b != all.end(); ++b) {
            // A text below the same parent that repeats the earlier one's words is taken for its
            // outline, which is meant to lie on it.
            const bool isOutline = a->text->GetTransform().GetParent() == b->text->GetTransform().GetParent() &&
                                   b->text->GetText().find(a->text->GetText()) != std::string::npos;
            // Letters hidden below something else can't be seen to touch, so neither text may be
            // covered at that point.
            const auto isTouched = [&](const Engine::Rect& letter) {
                return std::ranges::any_of(b->letters, std::bind_front(touch, letter)) &&
                       !IsCovered(a->text->GetTransform(), letter.Center()) &&
                       !IsCovered(b->text->GetTransform(), letter.Center());
            };
            if (!isOutline && std::ranges::any_of(a->letters, isTouched))
                touching.push_back(a->text->GetText() + " and " + b->text->GetText());
        }
    return touching;
}

void ShippedMenu::SeeRewards() {
    Click("KitOpeningScreen/Skip");
    world.Run(0.5); // he looks at it
    Click("KitOpeningScreen/Continue");
}

// Empty when no popup is up, which Shoot relies on to choose the name of a picture.
std::string ShippedMenu::Popup() {
    const UI::AbstractPopupMessage* popup = UIManager::Instance()->PopupMessages().VisiblePopup();
    return popup ? popup->GetSceneObject().name : "";
}

std::string ShippedMenu::Dialog() {
    const PopupMessageManager& popups = UIManager::Instance()->PopupMessages();
    if (!popups.IsDialogMessageShown())
        return "";
    const auto& dialog = popups.VisiblePopup()->GetTransform();
    // The first of these with a seen text wins, so the order matters. The paths are looked up
    // without a check, so the dialog has to have them.
    for (const char* message : {"Body/Message", "Body/Entry/Message", "Waiting/Message"})
        if (const auto texts = SeenTexts(dialog.Find(message)->GetSceneObject()); !texts.empty())
            return texts.front()->GetText();
    return "";
}

Menus::Menus()
    : server([]() -> TestMetaConnection& {
          // Done within the initializer because the server is built before the constructor's body
          // runs, and the launch parameters have to be there first.
          LaunchParams::Init(Engine::ConfigAsset::Create<LaunchParamsData>());
          return TestMetaConnection::Create();
      }()) {
    account.playerId = "player";
    account.name = "Ilka";
    account.softCurrency = 10'000;
    account.hardCurrency = 1'000;
    account.experience = 100'000;
    // The scene has to be up before the account is sent, because SendAccount settles the menu.
    Start();
    SendAccount();
    server.ForgetAsked(); // what the menu wants to know by itself
}

void Menus::SendAccount() {
    // Raised before the copy is made, so each event carries a higher version than the one before.
    // A test changes the account's fields and then calls this.
    ++account.version;
    Meta::AccountChangedEvent event;
    event.account = account;
    server.Push(event);
    Settle();
}
