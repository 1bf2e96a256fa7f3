/*
 * Plays short key sequences through a whole match and checks what the hero ends up doing. A table
 * pairs each sequence with a starting place, a loadout and a yes-or-no question about the hero,
 * and every row is played alone, online and on a slow line. The keys enter at the client's input,
 * while the hero is placed and finally questioned on the side that decides: the client when alone,
 * the server otherwise. So a press counts only if it got all the way there.
 */
#include "abilities/AbstractAbility.h"
#include "battle/BattlePlayer.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/Scene.h"
#include "progression/KelmManProfileData.h"
#include "session/OnlineMatch.h"
#include "ui/battle/StandaloneInputManager.h"

#include <gtest/gtest.h>

using namespace Game;
using Engine::Key;

namespace {

// Field leaves the hero where he starts, on level 1. The other two use level 7 and move him before
// the first key.
enum class Place { Field, Car, MachineGun };

struct KeyPress {
    double pause; // seconds after the one before
    Key key;
};

// isSo is a plain function pointer, so a lambda in the table can't capture anything. It has to
// judge by the hero alone.
struct Pressed {
    const char* what;
    Place place;
    const char* loadout;
    std::vector<KeyPress> keys;
    bool (*isSo)(const Character& hero); // some seconds later
};

bool HasChanged(const Character& hero) {
    return hero.weapon->sync.isSecondaryWeaponSelected;
}
// The last use time is empty until the ability has been used, so having a value is the whole
// answer.
bool HasThrown(const Character& hero) {
    return hero.firstAbility->Ability()->LastUseTime().has_value();
}
bool IsInside(const Character& hero) {
    return hero.InsideControllable();
}
bool IsCrouching(const Character& hero) {
    return hero.movement->sync.isCrouching;
}

// The pause starts after the 0.05 s down and 0.05 s up of the press before, so two quick keys go
// down 0.2 s apart.
constexpr double quick = 0.1;
constexpr const char* leaper = R"({"_heroId": 3})";
constexpr const char* toyCar = R"({"_heroId": 1, "_firstAbilityId": 38})";

const Pressed table[] = {
    {"changes weapons after a leap", Place::Field, leaper, {{0, Key::LeftShift}, {quick, Key::Tab}}, HasChanged},
    {"and after a throw", Place::Field, leaper, {{0, Key::Q}, {quick, Key::Tab}}, HasChanged},
    {"none of three is forgotten",
     Place::Field,
     "{}",
     {{0, Key::Tab}, {quick, Key::Q}, {quick, Key::C}},
     [](const Character& hero) {
         return HasChanged(hero) && HasThrown(hero) && IsCrouching(hero);
     }},
    {"in any order",
     Place::Field,
     "{}",
     {{0, Key::Q}, {quick, Key::Tab}, {quick, Key::C}},
     [](const Character& hero) {
         return HasChanged(hero) && HasThrown(hero) && IsCrouching(hero);
     }},
    {"nor a dash",
     Place::Field,
     "{}",
     {{0, Key::Tab}, {quick, Key::Q}, {quick, Key::LeftShift}},
     [](const Character& hero) {
         // The optional time counts as true when it has a value, whatever the time is.
         return HasChanged(hero) && HasThrown(hero) && hero.dash->Ability()->LastUseTime();
     }},
    {"the second takes the first one back",
     Place::Field,
     "{}",
     {{0, Key::Tab}, {quick, Key::Tab}},
     [](const Character& hero) {
         return !HasChanged(hero);
     }},
    {"also to crouch",
     Place::Field,
     "{}",
     {{0, Key::C}, {quick, Key::C}},
     [](const Character& hero) {
         return !IsCrouching(hero);
     }},
    {"whoever steers a toy car has it for as long as he wants",
     Place::Field,
     toyCar,
     {{0, Key::Q}, {quick, Key::Q}},
     IsInside},
    {"gets in twice", Place::Car, "{}", {{0, Key::F}, {quick, Key::F}}, IsInside},
    {"gets in after a throw", Place::Car, "{}", {{0, Key::Q}, {quick, Key::F}}, IsInside},
    {"changes weapons as soon as he is out",
     Place::Car,
     "{}",
     {{0, Key::F}, {3, Key::F}, {0.5, Key::Tab}},
     [](const Character& hero) {
         // The keys go down at 0, 3.1 and 3.7 s. Both halves matter: he must have left the car,
         // and the Tab so soon afterwards must still count.
         return !hero.CurrentControllable() && HasChanged(hero);
     }},
    {"takes a machine gun twice", Place::MachineGun, "{}", {{0, Key::F}, {quick, Key::F}}, IsInside},
    {"and lets go of it", Place::MachineGun, "{}", {{0, Key::F}, {2, Key::F}}, [](const Character& hero) {
         // Here the second F goes down 2.1 s after the first and means letting go. In the row
         // above it comes after 0.2 s and he is expected to stay.
         return !IsInside(hero);
     }}};

// One way of playing: alone, with others, and with others on a slow line.
struct Line {
    const char* name;
    OnlineMatch::Client::Role role;
    int delay; // ms
};
constexpr Line lines[] = {{"alone", OnlineMatch::Client::Role::Alone, 0},
                          {"online", OnlineMatch::Client::Role::Player, 20},
                          {"on a slow line", OnlineMatch::Client::Role::Player, 150}};

// Has to return void, because ASSERT_TRUE leaves the function with a plain return. That ends this
// one match, and the loop in the test goes on with the next.
void Play(const Pressed& row, const Line& line) {
    OnlineMatch match(Data::LevelId(row.place == Place::Field ? 1 : 7), {"Kim"}, [&row] {
        for (auto* profile : KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>())
            Engine::FromJson(Engine::Json::Parse(row.loadout), *profile);
    });
    match.network.delay = line.delay;
    OnlineMatch::Client& kim = match.Join("Kim", line.role);
    kim.hasScreen = true;
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    // The gun's offset is in its own space, two units back along its z axis, so it follows
    // wherever the gun stands and faces.
    const auto place = [&row](Character& hero) {
        if (row.place == Place::Car)
            hero.GetTransform().SetPosition({-39, 0, -23.1f});
        else if (row.place == Place::MachineGun)
            hero.GetTransform().SetPosition(
                Engine::Scenes::FindObject<MachineGun>()->GetTransform().TransformPoint({0, 0, -2}));
    };
    if (line.role == OnlineMatch::Client::Role::Alone)
        kim.On([&](BattleManager& battle) { place(*battle.LocalCharacter()); });
    else
        match.server->On([&](BattleManager* battle) { place(*battle->GetCharacter("Kim")->Player->ActiveAvatar()); });
    kim.On([](auto&&) { ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance()); });
    // Gives the new position time to reach the client before the first key, even with a delay of
    // 150 ms.
    match.Run(0.7);
    for (const KeyPress& press : row.keys) {
        match.Run(press.pause);
        // The match runs after the key goes down and again after it goes up. Without a run between
        // them, both would be told at the same moment of the match.
        for (const bool isDown : {true, false}) {
            kim.On([&](auto&&) { Engine::Input::TellKey(press.key, isDown); });
            match.Run(0.05);
        }
    }
    match.Run(3);
    // Asked once, after the 3 s run, so a state that came and went in between isn't seen.
    const bool isSo =
        line.role == OnlineMatch::Client::Role::Alone
            ? kim.On([&](BattleManager& battle) { return row.isSo(*battle.LocalCharacter()); })
            : match.server->On([&](BattleManager* battle) { return row.isSo(*battle->GetCharacter("Kim")); });
    EXPECT_TRUE(isSo);
}

} // namespace

// The screen hands on what is pressed, and the side that decides does what was meant: the same on every line.
TEST(PressesTest, EachDoesWhatWasMeant) {
    for (const Pressed& row : table)
        for (const Line& line : lines) {
            // Play is shared by all rows and lines, so a failure inside it needs this to tell
            // which pair it was, such as "nor a dash, online".
            SCOPED_TRACE(std::string(row.what) + ", " + line.name);
            Play(row, line);
        }
}
