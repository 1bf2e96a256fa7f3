// How a match feels over a line: the time from a press to what the own screen shows of it, how old and how even others
// are seen, and what two seconds of silence do. bench_Line 100 measures only the lines with that in their names.

#include "abilities/AbstractAbility.h"
#include "bots/AbstractBehaviour.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "progression/KelmManProfileData.h"
#include "session/OnlineMatch.h"

#include <algorithm>
#include <cstdio>
#include <deque>
#include <stdexcept>
#include <string_view>

using namespace Game;
using Engine::Vector3;

namespace {

// Stage::now grows by this with each Step, so measured times are multiples of 15 ms and a smaller
// difference between two lines doesn't show.
constexpr int step = 15; // ms

struct Line {
    const char* name;
    int delay, jitter; // ms, each way
    float loss;
    int silentFor; // ms in each second
};
constexpr Line lines[] = {{"0 ms", 0, 0, 0, 0},
                          {"40 ms", 18, 5, 0, 0},
                          {"100 ms, 1 % lost", 40, 20, 0.01f, 0},
                          {"200 ms, 3 % lost", 80, 40, 0.03f, 0},
                          {"100 ms, with gaps", 40, 20, 0, 120}};

// Two people at both ends of a yard do what they are told, and nobody else does anything.
class Stage {
public:
    // The network is set before anybody joins, so joining and starting already happen over the
    // line.
    explicit Stage(const Line& line) : _line(line) {
        match.network.delay = line.delay;
        match.network.jitter = line.jitter;
        match.network.loss = line.loss;
        match.Join("Kim");
        match.Join("Eve");
        if (!match.Start())
            throw std::runtime_error("the match doesn't begin");
        Run(500);
        Gather();
    }

    // Puts the avatars back where a measurement starts, since earlier ones have walked them away.
    // The places are set at the server; the second of steps afterwards gives both screens time to
    // follow.
    void Gather() {
        Kim().input = Eve().input = {};
        match.server->On([](BattleManager* battle) {
            // Grows only in the last branch, so the others stand in a row 1.6 apart: the first at
            // z = -18, the next at -16.4.
            float place = 0;
            for (const auto& player : battle->GetPlayers())
                player->ActiveAvatar()->GetTransform().SetPosition(player->id == "Kim" ? Vector3(-26, 0.05f, 12)
                                                                   : player->id == "Eve"
                                                                       ? Vector3(-14, 0.05f, 12)
                                                                       : Vector3(29, 0.05f, -18 + 1.6f * place++));
        });
        Run(1'000);
    }

    void Step() {
        // True for one step in each second: now is a multiple of 15, so the first steps of the
        // seconds are at 0, 1005, 2010 and 3000, with remainders 0, 5, 10 and 0. A test for 0
        // alone would miss two of three.
        if (_line.silentFor > 0 && now % 1'000 < step)
            match.network.FallSilent(_line.silentFor);
        match.Step();
        now += step;
        // F10 is told as down in one step of a hundred, once in 1.5 s, and as up in the others.
        for (const auto& client : match.clients) // who presses nothing for long would be sent away
            client->On([&](BattleManager&) { Engine::Input::TellKey(Engine::Key::F10, now / step % 100 == 0); });
        // Repeated after every step, so a mind that appears or is enabled during the match is
        // switched off too.
        match.server->On([](BattleManager* battle) {
            for (const auto& player : battle->GetPlayers())
                for (const auto& mind : player->ai)
                    if (mind)
                        mind->SetEnabled(false);
        });
    }
    // Runs whole steps and so rounds up: 500 ms become 34 steps, or 510 ms.
    void Run(int ms) {
        for (const int end = now + ms; now < end;)
            Step();
    }
    // ms; -1 when it doesn't come about.
    template <class Condition>
    int Until(Condition condition, int longest = 2'000) {
        // The condition is asked after each step, so the shortest answer is 15, not 0. With the
        // default limit the last of 134 steps ends at 2010, which can still be returned.
        for (const int start = now; now < start + longest;) {
            Step();
            if (condition())
                return now - start;
        }
        return -1;
    }

    // The indexes follow the order in which the names are given to the match and joined: Kim, then
    // Eve.
    OnlineMatch::Client& Kim() { return *match.clients[0]; }
    OnlineMatch::Client& Eve() { return *match.clients[1]; }
    // A player can own several characters, so the active one is picked. The id must have one in
    // this battle, as the search result is dereferenced directly.
    static Character& Avatar(BattleManager& battle, std::string_view id) {
        return **std::ranges::find_if(battle.Characters(), [&](const Character* character) {
            return character->battleLogic->playerId == id && character->battleLogic->sync.isActiveAvatar;
        });
    }
    // Asks Kim's own copy of the battle, also about Eve, while True asks the server's. The
    // difference between the two is what the line does.
    template <class Call>
    auto Seen(std::string_view id, Call call) {
        return Kim().On([&](BattleManager& battle) { return call(Avatar(battle, id)); });
    }
    template <class Call>
    auto True(std::string_view id, Call call) {
        return match.server->On([&](BattleManager* battle) { return call(Avatar(*battle, id)); });
    }

    // Gives every profile the same hero, weapons and abilities, so that the lines are compared
    // with equal characters. As a member initializer it runs before the constructor's body sets
    // the network.
    OnlineMatch match{Data::LevelId(1), {"Kim", "Eve"}, [] {
                          for (auto* profile : KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>())
                              Engine::FromJson(Engine::Json::Parse(R"({"_heroId": 1, "_heroLevel": 1,
                                  "_primaryWeaponId": 1, "_secondaryWeaponId": 7, "_firstAbilityId": 26,
                                  "_secondAbilityId": 3})"),
                                               *profile);
                      }};
    int now = 0; // ms

private:
    const Line& _line;
};

// One coordinate is enough, because the walks here use only the directions 0 and 180, which lead
// up and down z.
float PlaceOf(const Character& hero) {
    return hero.WorldPosition().z;
}

// A try that didn't come about stays in as -1 and sorts first. Of nine values the fifth counts, so
// up to four such tries still leave a real time.
int Median(std::vector<int> all) {
    std::ranges::sort(all);
    return all.empty() ? -1 : all[all.size() / 2];
}

// Directions alternate, so Kim stays near his place. Each round rests 20 ms longer than the one
// before, which moves the start against the second in which the line's gaps come.
int Walk(Stage& stage) {
    std::vector<int> all;
    for (int i = 0; i < 9; ++i) {
        stage.Kim().input = {.direction = i % 2 ? 180.0f : 0.0f};
        stage.Run(700 + 20 * i);
        const float from = stage.Seen("Kim", PlaceOf);
        stage.Kim().input.speed = 1;
        // Only a shift of more than 3 cm counts as walking, in either direction, so a slight
        // movement of the standing avatar doesn't end the wait.
        all.push_back(stage.Until([&] { return std::abs(stage.Seen("Kim", PlaceOf) - from) > 0.03f; }));
        stage.Run(500);
    }
    return Median(all);
}

// The button is a pointer to a member, so Answer can press any of them with the same code. The
// state is compared before and after the press, and rest is the least time before the next one.
struct Press {
    const char* name;
    bool PlayerActionInput::* button;
    int (*state)(const Character& hero);
    int rest; // ms
};
constexpr Press presses[] = {
    {"dash", &PlayerActionInput::dashButton,
     [](const Character& hero) -> int { return hero.dash->Ability()->syncData.isActive; }, 6'000},
    {"crouch", &PlayerActionInput::crouchButton,
     [](const Character& hero) -> int { return hero.movement->sync.isCrouching; }, 1'500},
    {"weapon", &PlayerActionInput::switchWeapon,
     [](const Character& hero) -> int { return hero.weapon->sync.isSecondaryWeaponSelected; }, 2'000}};

int Answer(Stage& stage, const Press& press) {
    std::vector<int> all;
    for (int i = 0; i < 7; ++i) {
        stage.Kim().input = {.speed = press.button == &PlayerActionInput::dashButton ? 1.0f : 0.0f,
                             .direction = i % 2 ? 180.0f : 0.0f};
        stage.Run(press.rest + 20 * i);
        // Crouching and the weapon may still be as the last round left them, so a change counts as
        // the answer, not a certain value.
        const int before = stage.Seen("Kim", press.state);
        stage.Kim().action.*press.button = true;
        all.push_back(stage.Until([&] { return stage.Seen("Kim", press.state) != before; }));
    }
    return Median(all);
}

// How old Eve's place is on Kim's screen while she walks, and in how many of the steps she stands or jumps there.
void WatchEve(Stage& stage) {
    stage.Gather();
    std::vector<int> ages;
    int steps = 0, standing = 0, jumps = 0;
    for (int i = 0; i < 20; ++i) {
        // Multiplied with z it makes progress grow in both directions, so the comparisons below
        // need only one form.
        const float way = i % 2 ? -1.0f : 1.0f;
        stage.Eve().input = {.speed = 1, .direction = i % 2 ? 180.0f : 0.0f};
        std::deque<float> places; // at the server, the last first
        float last = stage.Seen("Eve", PlaceOf);
        for (int at = 0; at < 1'500; at += step) {
            stage.Step();
            places.push_front(way * stage.True("Eve", PlaceOf));
            const float seen = stage.Seen("Eve", PlaceOf), moved = way * (seen - std::exchange(last, seen));
            if (at < 700) // until she walks evenly
                continue;
            // Finds the latest step in which the server had Eve no further than Kim sees her. If
            // that is the fourth entry, her place is three steps or 45 ms old.
            const auto same = std::ranges::find_if(places, [&](float place) { return place <= way * seen; });
            // Her average way per step over the last 20 steps. The first one measured is at 705
            // ms, when 48 places are stored, so places[20] exists.
            const float wanted = (places[0] - places[20]) / 20;
            ages.push_back(static_cast<int>(same - places.begin()) * step);
            ++steps;
            // At 0.06 m a step, less than 0.006 is standing, backward movement included, and more
            // than 0.2 is a jump.
            standing += moved < 0.1f * wanted;
            jumps += moved > 2.5f * wanted + 0.05f;
        }
    }
    stage.Eve().input = {};
    std::printf("%6d %7.1f %% %5.1f %%", Median(ages), 100.0 * standing / steps, 100.0 * jumps / steps);
}

// His line falls silent while he walks, and he presses something.
void BeSilent(Stage& stage) {
    constexpr int silence = 2'000;
    stage.Gather();
    stage.Kim().input = {.speed = 1};
    stage.Run(800);
    const float from = stage.True("Kim", PlaceOf);
    const Press& crouch = presses[1];
    // Read before the silence, so a crouch that reaches the server at any time after it is
    // noticed.
    const int before = stage.True("Kim", crouch.state);
    stage.match.network.FallSilent(silence);
    stage.Run(300);
    stage.Kim().action.*crouch.button = true;
    // Together with the 300 ms before the press this makes 2010 ms, so the way is read just after
    // the silence has run out.
    stage.Run(silence - 300);
    const float to = stage.True("Kim", PlaceOf);
    const int took = stage.Until([&] { return stage.True("Kim", crouch.state) != before; });
    std::printf("%7.1f m   %s\n", std::abs(to - from), took < 0 ? "no" : "yes");
}

} // namespace

int main(int argc, char** argv) {
    std::printf("%-18s %5s", "line", "walk");
    for (const Press& press : presses)
        std::printf(" %6s", press.name);
    std::printf("   others: age, stand, jump   silence: walks on, obeys late\n");
    for (const Line& line : lines) {
        // A line stays if any argument is part of its name: "lost" keeps two lines, and several
        // arguments add up.
        if (argc > 1 && std::none_of(argv + 1, argv + argc, [&](const char* wish) {
                return std::string_view(line.name).find(wish) != std::string_view::npos;
            }))
            continue;
        // Each line gets a match of its own, so no delayed messages or positions carry over.
        Stage stage(line);
        std::printf("%-18s %5d", line.name, Walk(stage));
        for (const Press& press : presses)
            std::printf(" %6d", Answer(stage, press));
        // This and BeSilent print their own columns, so the order of the calls is the order in the
        // table.
        WatchEve(stage);
        BeSilent(stage);
        std::fflush(stdout);
    }
}
