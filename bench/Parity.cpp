// Plays the same to somebody alone and in an online match, and tells what his device there, an enemy's, a mate's and a
// spectator's lack of it. Then what devices lack that come in the middle, or come back there.
//
//   bench_Parity                 all scenes
//   bench_Parity death car       only these; "ability26" and "weapon4" are scenes, too
//   bench_Parity equipment       one for each ability and each weapon
//   JOBS=2 bench_Parity          so many at once
//   BREAKS=0 bench_Parity        nobody comes late or back, which takes half the time
//
// A line is a difference: what is seen, heard or read, for how many seconds and from when. Not each one is a fault: a
// scan is for its owner, who comes back has missed what was told, and the dead don't fall alike.

#include "Equipment.h"
#include "Request.h"
#include "abilities/buffs/BuffsLogic.h"
#include "battle/BattlePlayer.h"
#include "battle/Room.h"
#include "battle/loot/LootItem.h"
#include "battle/points/ControlPoint.h"
#include "bots/AbstractBehaviour.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/InputLogic.h"
#include "characters/PickableItem.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/MachineGun.h"
#include "characters/vehicles/VehicleSeats.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/battle/GameplayConfig.h"
#include "core/audio/Ears.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIText.h"
#include "progression/KelmManProfileData.h"
#include "session/MatchInfoExtensions.h"
#include "session/OnlineMatch.h"
#include "weapons/objects/BreakableObject.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <map>

namespace {

using namespace Game;
using Engine::Vector3;
using Role = OnlineMatch::Client::Role;

// Compare turns counts of looks into seconds with this, so it has to agree with Run, which looks
// after every fifth step. 20 looks are 1.5 seconds.
constexpr double pause = 0.075; // seconds between two looks
constexpr double comes = 1;     // seconds after a scene's begin: who comes late or comes back does so
// Looks from this time on go into the later story as well. It leaves those who came or came back
// after 1 second another 3 to catch up.
constexpr double isThere = 4;   // and has caught up

// What a device shows, by name: for how long, from when, or the values that it had.
struct Fact {
    int looks = 0;
    double first = 0, sum = 0;
    bool isNumber = false;
};
using Story = std::map<std::string, Fact>;
struct Stories {
    Story all, later; // since everybody is there
};

// What stands around a hero for his own player, and belongs to his screen as what is read there.
bool IsOfScreen(const std::string& name) {
    constexpr std::array screens = {"DamageDirection/", "MovementDirection/", "TargetHolder/"};
    return std::ranges::any_of(screens, [&](const char* screen) { return name.starts_with(screen); });
}

// Without the numbers of networked objects, and whose side it is on.
std::string NameOf(const Engine::Component& component) {
    const Engine::Transform* parent = component.GetTransform().GetParent();
    std::string name = (parent ? parent->GetSceneObject().name + "/" : "") + component.GetSceneObject().name;
    // Both the parent's and the own name can be wrapped, so it repeats: "NIdentity 12(Crate)/Door"
    // loses all up to the bracket, then the closing one, and becomes "Crate/Door". Otherwise a
    // differing number would make one thing look like two.
    for (std::size_t start; (start = name.find("NIdentity")) != std::string::npos;) {
        name.erase(start, name.find('(', start) - start + 1);
        name.erase(name.find(')', start), 1);
    }
    // A sign that is a friend's for one device and an enemy's for another is to compare as the
    // same thing: "EnemyMarker" becomes "SideMarker".
    for (const std::string side : {"Friend", "Enemy", "Ally"})
        if (const std::size_t start = name.find(side); start != std::string::npos)
            name.replace(start, side.size(), "Side");
    return name;
}

// Writes the story of one device as seen around Kim, whoever holds the device. It keeps a
// reference to the client, which has to outlive it.
class Observer {
public:
    // The ears are made in the client's world, and destroyed there below. An optional allows both:
    // a plain member would come before this scope and go after the other.
    explicit Observer(OnlineMatch::Client& client) : _client(client) {
        Engine::World::Scope scope(client.test.world);
        _ears.emplace();
    }
    ~Observer() {
        Engine::World::Scope scope(_client.test.world);
        _ears.reset();
    }

    void Look(double now) {
        _now = now;
        _client.On([&](BattleManager& battle) {
            // Only Kim's active hero is the middle of what is seen. Where the device doesn't know
            // him, the look adds nothing, and the gap shows up later as a shorter time.
            const auto kim = std::ranges::find_if(battle.Characters(), [](const Character* character) {
                return character->battleLogic->playerId == "Kim" && character->battleLogic->sync.isActiveAvatar;
            });
            if (kim == battle.Characters().end())
                return;
            Engine::Animator::PoseAll();
            LookAround((*kim)->WorldPosition());
            if (_client.hasScreen)
                Read();
            Watch(**kim);
        });
    }
    Stories Take() { return std::exchange(_stories, {}); }

private:
    void Note(const std::string& what) {
        // Several things of one name count once a look: the first leaves the present time behind,
        // and the next ones find it. Ten sparks for one second are one second of sparks and not
        // ten.
        if (std::exchange(_seenAt[what], _now) != _now)
            Add({.looks = 1, .first = _now}, what);
    }
    void Number(const std::string& what, double value) {
        Add({.looks = 1, .first = _now, .sum = value, .isNumber = true}, what);
    }
    void Add(const Fact& seen, const std::string& what) {
        // Both stories take what is seen, the later one only from 4 seconds on. The first time
        // stays as it was at the first sight; only looks and sum grow, so something that went and
        // came again has one entry.
        for (Story* story : {&_stories.all, &_stories.later}) {
            if (story == &_stories.later && _now < isThere)
                continue;
            const auto [fact, isNew] = story->try_emplace(what, seen);
            if (isNew)
                continue;
            fact->second.looks += seen.looks;
            fact->second.sum += seen.sum;
        }
    }

    void LookAround(const Vector3& middle) {
        constexpr float reach = 18;
        const auto isNear = [&](const Engine::Component& thing) {
            return Vector3::Distance(thing.WorldPosition(), middle) < reach;
        };
        // A renderer can be enabled and still draw nothing, so it is asked to draw, and counts if
        // anything came of it. The picture is emptied before each, or one thing's shapes would
        // count for the next.
        Engine::Picture picture;
        for (const Engine::Renderer* renderer : Engine::Scenes::FindObjects<Engine::Renderer>()) {
            picture.Clear();
            if (renderer->IsEnabled() && isNear(*renderer))
                renderer->Draw(picture);
            if (!picture.solids.empty() || !picture.figures.empty() || !picture.lines.empty())
                Note((IsOfScreen(NameOf(*renderer)) ? "read " : "see ") + NameOf(*renderer));
        }
        for (const Engine::ParticleSystem* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (isNear(*system))
                system->ForEachParticle(
                    [&](const auto&) { Note((IsOfScreen(NameOf(*system)) ? "read " : "see ") + NameOf(*system)); });
        // A sound without a place belongs to the screen and is written as read, so that Compare
        // can leave it out for others. Numbers at the end are cut, which makes "Shot3" and "Shot1"
        // the same "Shot".
        for (const auto* source : Engine::Scenes::FindObjects<Engine::AudioSource>())
            if (source->IsPlaying() && source->clip && source->volume > 0.01f &&
                (source->spatialBlend == 0 || isNear(*source)))
                Note((source->spatialBlend == 0 ? "read with the sound " : "hear ") +
                     source->clip->name.substr(0, source->clip->name.find_last_not_of("0123456789") + 1));
    }
    void Read() {
        // Text must be shown through its own transparency and that of the groups above it, or what
        // has faded away would still count as read.
        for (const auto* text : Engine::Scenes::FindObjects<Engine::UIText>())
            if (text->IsActiveAndEnabled() && !text->GetText().empty() && text->Renderer().GetAlpha() > 0.05f &&
                Engine::Canvas::IsShown(text->GetTransform()) &&
                Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0.05f) {
                std::string plain = text->GetText(); // times and scores differ by a moment
                // "Time 0:42" becomes "Time #:##", one entry for a whole countdown. Line breaks go
                // because a difference takes one line of output.
                std::ranges::replace_if(plain, [](char c) { return c >= '0' && c <= '9'; }, '#');
                std::ranges::replace(plain, '\n', ' ');
                Note("read " + plain);
            }
    }
    void Watch(const Character& kim) {
        const Engine::Animator& animator = *kim.Animator();
        for (const auto& parameter : animator.Parameters())
            if (parameter.type == Engine::AnimatorParameterType::Float && !parameter.name.ends_with("Aim"))
                Number("animator's " + parameter.name, animator.GetFloat(parameter.name));
        Number("health", static_cast<double>(kim.Health()->GetValue()) / kim.Health()->GetMaxValue());
        for (std::size_t family = 0; family < BuffsLogic::FamiliesCount; ++family)
            if (const auto* buff = kim.buffLogic->GetBuff(static_cast<BuffData::Family>(family)))
                Note("buff " + std::to_string(buff->id.Value()));
    }

    OnlineMatch::Client& _client;
    std::optional<Ears> _ears;
    Stories _stories;
    std::map<std::string, double> _seenAt;
    double _now = 0;
};

struct Scene {
    std::string name;
    int level = 1;
    // JSON read into every player's profile, so enemies and mates carry the same as Kim; "{}"
    // changes nothing there.
    std::string loadout;
    std::function<void(struct Stage&)> play;
    int event = 0; // that changes the match
};

// A match in which nobody does anything but what the scene says.
struct Stage {
    // With a break the lines of Kim and Ada are cut at once, and Lou comes for the first time.
    Stage(const Scene& scene, bool isOnline, bool hasBreak)
        : match(Data::LevelId(scene.level), {"Kim", "Eve", "Ada", "Lou"},
                [&scene] {
                    for (auto* profile : KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>())
                        Engine::FromJson(Engine::Json::Parse(scene.loadout), *profile);
                    Engine::FromJson(
                        Engine::Json::Parse("{\"_offlineMatchEventId\": " + std::to_string(scene.event) + "}"),
                        GameplayConfig::Instance());
                }),
          isOnline(isOnline), _hasBreak(hasBreak) {
        { // as the servers and all devices make it of what the meta server tells
            const TestWorld world;
            // The document is changed before the server is made anew from it and before anybody
            // joins; a server made earlier would still play the old one.
            match.configure();
            match.document = MatchInfoExtensions::ToPlayed(MatchInfoExtensions::Convert(match.document));
            match.server.emplace(match.document, "ticket", match.network.Choice());
        }
        // Kim comes first, since Action and the scenes find his device at the front of the
        // clients. The spectator comes last, where Follow looks for it.
        Join("Kim", isOnline ? Role::Player : Role::Alone);
        if (isOnline) {
            Join("Eve", Role::Player);
            Join("Ada", Role::Player);
            Join("Spy", Role::Spectator);
        }
        match.Start();
        // The match itself runs here and not the stage, so the stage's clock stays at 0 and nobody
        // looks yet.
        match.Run(0.5); // until all are where they begin
        if (isOnline)
            Follow(Engine::Key::Alpha6); // Kim
    }
    ~Stage() {
        // Each observer enters its client's world once more to take its ears away, so they go
        // while the clients are still there.
        observers.clear();
        for (const std::string& complaint : match.complaints)
            std::printf("  %s\n", complaint.c_str());
    }

    OnlineMatch::Client& Join(const char* name, Role role) {
        OnlineMatch::Client& client = match.Join(name, role);
        client.hasScreen = true;
        observers[name] = std::make_unique<Observer>(client); // who hears what plays from the beginning on
        return client;
    }

    // The spectator, the first one of a team.
    void Follow(Engine::Key key) {
        for (const bool isDown : {true, false}) {
            match.clients.back()->On([&](BattleManager&) { Engine::Input::TellKey(key, isDown); });
            match.Run(0.05);
        }
    }
    void Break() {
        // Only the connections are cut; coming back is left to the devices. Lou is the name in the
        // match that nobody had joined with until now.
        for (const char* name : {"Kim", "Ada"})
            match.network.Cut(Device(name).Port());
        Join("Lou", Role::Player);
    }
    OnlineMatch::Client& Device(std::string_view name) {
        return **std::ranges::find(match.clients, name, [](const auto& client) { return client->name; });
    }

    // In the world that decides.
    template <class Call>
    auto Decide(Call call) {
        // Online that is the server's, and the devices have to learn of a change from there; alone
        // it is the one of Kim's device. So a scene is written once for both.
        if (isOnline)
            return match.server->On([&](BattleManager* battle) { return call(*battle); });
        return match.clients[0]->On([&](BattleManager& battle) { return call(battle); });
    }
    static Character& Avatar(BattleManager& battle, const std::string& id) {
        for (const auto& player : battle.GetPlayers())
            if (player->id == id)
                return *player->ActiveAvatar();
        std::abort();
    }

    // Kim before his enemy Eve, his mate Ada beside him, everybody else far away.
    void Gather(const Vector3& kim, const Vector3& others = {29, 0.05f, -18}) {
        Decide([&](BattleManager& battle) {
            float place = 0;
            for (const auto& player : battle.GetPlayers()) {
                Character& character = *player->ActiveAvatar();
                character.input->ApplyInput({});
                if (player->id != "Kim")
                    character.weapon->SetCanUseWeapon(true); // as somebody who got into a seat without them
                // Eve stands 6 before Kim, Ada 3 beside and 2 behind him. The rest line up 1.6
                // apart, at 0, 1.6, 3.2 and so on; only they move the count on.
                const Vector3 wish = player->id == "Kim"   ? kim
                                     : player->id == "Eve" ? kim + Vector3(0, 0, 6)
                                     : player->id == "Ada" ? kim + Vector3(3, 0, -2)
                                                           : others + Vector3(0, 0, 1.6f) * place++;
                character.GetTransform().SetPosition(
                    Room::OfPerson(&character.GetSceneObject()).Find(wish, wish).value_or(wish));
            }
        });
        // One second to settle, then all that was seen is dropped and the clock begins anew. It
        // may not be longer than that: a break is due at 1 second, and would come before the
        // scene.
        Run(1);
        for (const auto& [name, observer] : observers)
            observer->Take();
        time = 0;
    }
    void Put(const char* id, const Vector3& place) {
        Decide([&](BattleManager& battle) { Avatar(battle, id).GetTransform().SetPosition(place); });
    }
    // Down to such a share of his health.
    void Hurt(const char* id, const char* by, float share) {
        Decide([&](BattleManager& battle) {
            Health& health = *Avatar(battle, id).Health();
            // Sets what is left instead of taking something away: 0.25 leaves a quarter of the
            // full health whatever it was before, and 0 leaves nothing. The other one is named as
            // who did it.
            health.SetValue(static_cast<int>(share * static_cast<float>(health.GetMaxValue())),
                            {&Avatar(battle, by), DamageType::AssaultRifle});
        });
    }
    // His first ability, towards Kim.
    void UseAtKim(const char* id) {
        Decide([&](BattleManager& battle) {
            Character& user = Avatar(battle, id);
            const Vector3 way = Avatar(battle, "Kim").WorldPosition() - user.WorldPosition();
            user.GetTransform().SetRotation(Engine::Quaternion::LookRotation(way.Normalized()));
            user.firstAbility->Ability()->Use(user, 1);
        });
    }
    template <class Seat>
    void Enter(const char* id) {
        Decide([&](BattleManager& battle) {
            for (ControllableEntrance* entrance : Engine::Scenes::FindObjects<ControllableEntrance>())
                if (dynamic_cast<Seat*>(entrance->Controllable()) &&
                    Avatar(battle, id).controllable->TryToEnterInControllable(*entrance, true))
                    return;
        });
    }
    template <class T>
    Vector3 PlaceOf() {
        return Decide([](BattleManager&) { return Engine::Scenes::FindObject<T>()->WorldPosition(); });
    }

    void Run(double seconds) {
        for (const double end = time + seconds; time < end; time += Engine::World::FixedDeltaTime) {
            // Again before every step and not once, so that a mind which comes with a new hero or
            // is switched on meanwhile doesn't get to act.
            Decide([](BattleManager& battle) {
                for (const auto& player : battle.GetPlayers())
                    for (const auto& mind : player->ai)
                        if (mind)
                            mind->SetEnabled(false);
            });
            // The time is asked first, so the flag is still there when its moment comes; taking it
            // clears it, and the break happens once.
            if (time >= comes && std::exchange(_hasBreak, false))
                Break();
            match.Step();
            // Steps are counted through the whole scene, also across several runs, so the looks
            // keep their distance even if a scene runs a single step at a time.
            if (++_steps % 5 == 0)
                Look();
            for (const auto& client : match.clients)
                if (client->IsPlaying())
                    client->On([&](BattleManager& battle) { Hold(*client, battle.LocalCharacter()); });
        }
    }
    // As somebody at the keys who looks where his hero does.
    void Hold(const OnlineMatch::Client& client, Character* own) const {
        constexpr int often = 100; // steps: nobody is sent away for doing nothing
        if (_steps % often < 2)
            Engine::Input::TellKey(Engine::Key::F10, _steps % often == 0);
        if (own)
            own->input->SetDirection(client.input.direction);
    }
    void Look() {
        for (const auto& client : match.clients) {
            using enum ClientManager::ClientState;
            // A device that is still joining or coming back isn't asked. Its looks are missing
            // then, which is just what Compare is to find.
            if (const auto state = client->State(); state == Playing || state == PlayingFinishedGame)
                observers[client->name]->Look(time);
        }
    }
    PlayerActionInput& Action() { return match.clients[0]->action; }

    OnlineMatch match;
    bool isOnline;
    double time = 0;
    std::map<std::string, std::unique_ptr<Observer>> observers; // by their devices' names

private:
    bool _hasBreak;
    int _steps = 0;
};

// What there is to read on the other device: the same, the same but for what frames it, or something else.
enum class Screen { Same, Framed, Another };

// Of what wasn't there otherwise, that which was told before may be told again.
void Compare(const char* title, const Story& all, const Story& there, Screen screen, const Story& before = {}) {
    std::printf(" - %s\n", title);
    int looks = 0;
    for (const auto& [what, fact] : there)
        looks = std::max(looks, fact.looks);
    // What is seen or heard around Kim counts everywhere. What is read counts in full between like
    // screens, not at all between different ones, and without its frames for the spectator. The
    // longest fact stands for the number of looks: of 200, a text of 190 is a frame and one of 100
    // isn't.
    const auto counts = [&](const std::string& what, const Fact& fact) {
        const bool isFrame = fact.looks > 0.9 * looks; // names of players, keys on buttons
        return screen == Screen::Same || !what.starts_with("read") || (screen == Screen::Framed && !isFrame);
    };
    for (const auto& [what, fact] : all) {
        const auto found = there.find(what);
        // What is missing there gets an empty fact, so it compares as 0 seconds or as a mean of 0,
        // and is judged by the same limits as what is there too short.
        const Fact other = found == there.end() ? Fact() : found->second;
        if (!counts(what, fact) || !counts(what, other))
            continue;
        if (fact.isNumber) {
            const double mean = fact.sum / fact.looks, otherMean = other.looks ? other.sum / other.looks : 0;
            if (std::abs(mean - otherMean) > 0.1)
                std::printf("  %s: %.2f, there %.2f\n", what.c_str(), mean, otherMean);
            continue;
        }
        // The leave grows with the longer time: 40 looks are 3 seconds and 24 are 1.8, which
        // differ by 1.2 where 0.4 + 0.6 are allowed, so it is told. With 28 looks it would be 0.9
        // and pass.
        const double length = fact.looks * pause, otherLength = other.looks * pause;
        if (std::abs(length - otherLength) > 0.4 + 0.2 * std::max(length, otherLength))
            std::printf("  %s: %.1f s from %.1f, there %.1f s from %.1f\n", what.c_str(), length, fact.first,
                        otherLength, other.first);
    }
    // The loop above went by the first story, so this finds what is only there. Up to 4 looks, 0.3
    // seconds, are let pass, and so is what the story before already had.
    for (const auto& [what, fact] : there)
        if (!all.contains(what) && !before.contains(what) && counts(what, fact) && fact.looks > 4)
            std::printf("  %s: never, there %.1f s from %.1f\n", what.c_str(), fact.looks * pause, fact.first);
}

std::string LoadoutOf(int weapon, int ability) {
    return R"({"_heroId": 1, "_heroLevel": 1, "_primaryWeaponId": )" + std::to_string(weapon) +
           R"(, "_secondaryWeaponId": 7, "_firstAbilityId": )" + std::to_string(ability) +
           R"(, "_secondAbilityId": 3})";
}

const Vector3 inYard{-26, 0.05f, 12};

void UseAbility(Stage& stage) {
    stage.Gather(inYard);
    // The second use falls at 3.5 seconds and is watched until 7, so the later story has something
    // of it too.
    for (int i = 0; i < 2; ++i) {
        stage.Action().firstAbilityButton = true;
        stage.Run(3.5);
    }
}

void FireWeapon(Stage& stage) {
    stage.Gather(inYard);
    // The button is pressed anew before each single step, 130 times, as if held down, instead of
    // counting on one press to last.
    for (int i = 0; i < 130; ++i) {
        stage.Action().fireButton = true;
        stage.Run(Engine::World::FixedDeltaTime);
    }
    stage.Action().fireButtonRelease = true;
    stage.Run(2);
    stage.Action().reloadWeapon = true;
    stage.Run(3);
}

// "ability26" or "weapon4".
Scene SceneOf(const std::string& name) {
    // "ability26" is cut before the 2 and gives 26; what doesn't begin with "ability" is taken for
    // a weapon. There must be a number, which main looks for before it calls this.
    const std::size_t digits = name.find_first_of("0123456789");
    const int id = std::stoi(name.substr(digits));
    return name.starts_with("ability") ? Scene{name, 1, LoadoutOf(1, id), UseAbility}
                                       : Scene{name, 1, LoadoutOf(id, 1), FireWeapon};
}

void TakePoint(Stage& stage) {
    // Kim waits 14 beside the point for 10 seconds, stands in it alone until 22, shares it with
    // Eve until 27, and then leaves it to her until 39. So it is seen with nobody, one side, both,
    // and the other side inside.
    const Vector3 point = stage.PlaceOf<ControlPoint>() + Vector3(0, 0.1f, 0), away = {-14, 0, 0};
    stage.Gather(point + away, point + Vector3(20, 0, -8));
    stage.Run(10);
    stage.Put("Kim", point);
    stage.Run(12);
    stage.Put("Eve", point + Vector3(2, 0, 0));
    stage.Run(5);
    stage.Put("Kim", point + away);
    stage.Run(12);
}

void CarryCase(Stage& stage) {
    const Vector3 place = stage.PlaceOf<PickableItem>();
    stage.Gather(place + Vector3(-8, 0.05f, 0), place + Vector3(20, 0, -8));
    stage.Put("Kim", place);
    stage.Run(8);
    // He dies at 8 seconds, after time enough with the case for the later story; the 10 after it
    // show what becomes of the case and of him.
    stage.Hurt("Kim", "Eve", 0);
    stage.Run(10);
}

template <class Seat>
std::function<void(Stage&)> Sit(Vector3 place) {
    return [place](Stage& stage) {
        stage.Gather(place);
        stage.Enter<Seat>("Kim");
        stage.Run(3);
        stage.match.clients[0]->input.speed = 1;
        stage.Action().fireButton = true;
        stage.Run(4);
        stage.match.clients[0]->input.speed = 0;
        stage.Action().contextButton = true;
        stage.Run(3);
    };
}

// A buff that his enemy gives him while he runs, fires, reloads and uses an ability.
std::function<void(Stage&)> Suffer(int buff) {
    return [buff](Stage& stage) {
        stage.Gather(inYard);
        stage.Decide([&](BattleManager& battle) {
            Stage::Avatar(battle, "Kim")
                .buffLogic->ApplyBuff(Data::BuffId(buff), {&Stage::Avatar(battle, "Eve"), DamageType::Pistol});
        });
        // He runs from the beginning, fires at 0.3 seconds, uses the ability at 0.6 and reloads at
        // 0.9, so that all of it begins within the first second of the buff. The scene goes on
        // until 5.9.
        stage.match.clients[0]->input.speed = 1;
        stage.match.clients[0]->input.direction = 90;
        stage.Run(0.3);
        stage.Action().fireButton = true;
        stage.Run(0.3);
        stage.Action().firstAbilityButton = true;
        stage.Run(0.3);
        stage.Action().reloadWeapon = true;
        stage.Run(5);
    };
}

std::vector<Scene> Scenes() {
    const std::string usual = LoadoutOf(1, 1);
    const auto end = [](TeamId winner) {
        return [winner](Stage& stage) {
            stage.Gather(inYard);
            stage.Hurt("Eve", "Kim", 0);
            stage.Run(1);
            stage.Decide([&](BattleManager& battle) { battle.FinishBattle(winner); });
            stage.Run(5);
        };
    };
    return {
        {"walk", 1, LoadoutOf(1, 34),
         [](Stage& stage) {
             stage.Gather(inYard);
             stage.Action().firstAbilityButton = true; // Adrenaline
             stage.match.clients[0]->input.speed = 1;
             stage.match.clients[0]->input.direction = 90;
             stage.Run(5);
             stage.Action().crouchButton = true;
             stage.Run(2);
         }},
        {"kills", 1, usual,
         [](Stage& stage) {
             stage.Gather(inYard);
             // Ada wounds her first, so two have a part in the death. Eve has 8 seconds to come
             // back, as the second round hurts her active hero again.
             for (int i = 0; i < 2; ++i) {
                 stage.Hurt("Eve", "Ada", 0.5f);
                 stage.Hurt("Eve", "Kim", 0);
                 stage.Run(8);
             }
         }},
        {"death", 1, usual,
         [](Stage& stage) {
             stage.Gather(inYard);
             stage.Hurt("Kim", "Eve", 0.25f);
             stage.Run(2);
             stage.Hurt("Kim", "Eve", 0);
             stage.Run(12);
         }},
        {"hooked", 1, LoadoutOf(1, 35),
         [](Stage& stage) {
             stage.Gather(inYard);
             // Eve has the ability because the loadout goes to every profile, not just to Kim's.
             stage.UseAtKim("Eve");
             stage.Run(5);
         }},
        {"stunned", 1, usual, Suffer(2)},
        {"blinded", 1, usual, Suffer(23)},
        {"gassed", 1, usual, Suffer(10)},
        {"slowed", 1, usual, Suffer(1)},
        {"marked", 1, usual, Suffer(21)},
        {"knocked", 1, usual,
         [](Stage& stage) {
             stage.Gather(inYard);
             stage.Decide([](BattleManager& battle) { Stage::Avatar(battle, "Kim").fallLogic->Fall({0, 2, -4}, 1); });
             stage.Run(6);
         }},
        {"taunt", 1, usual,
         [](Stage& stage) {
             stage.Gather(inYard);
             for (const int emotion : {1, 3400}) {
                 // Sent from his own device and not by the world that decides, so it goes the way
                 // it does for a player.
                 stage.match.clients[0]->On(
                     [&](BattleManager& battle) { battle.SendHeroEmotionMessage(Data::HeroEmotionId(emotion)); });
                 stage.Run(6);
             }
         }},
        {"car", 7, usual, Sit<DriverSeat>({-39, 0.05f, -27})},
        {"gun", 7, usual, Sit<MachineGun>({-28.5f, 0.05f, 1.5f})},
        {"breaking", 7, usual,
         [](Stage& stage) {
             stage.Gather({-30, 0.05f, -5});
             stage.Decide([](BattleManager& battle) {
                 for (BreakableObject* thing : Engine::Scenes::FindObjects<BreakableObject>())
                     thing->Health()->SetValue(0, {&Stage::Avatar(battle, "Kim"), DamageType::Pistol});
             });
             stage.Run(6);
         }},
        {"control", 3, usual, TakePoint}, // with its rockets
        {"point", 5, usual, TakePoint},
        {"case", 6, usual, CarryCase},
        {"pumpkins", 1, usual,
         [](Stage& stage) {
             stage.Gather(inYard);
             stage.Hurt("Eve", "Kim", 0);
             stage.Run(3);
             // Six ahead is where Gather wanted Eve, so Kim comes to the spot where she died.
             stage.Put("Kim", inYard + Vector3(0, 0, 6));
             stage.Run(3);
         },
         3710},
        {"island", 37, "{}",
         [](Stage& stage) {
             // Nobody is gathered here: all stay where the match set them down, and the clock
             // still stands at 0 from the beginning.
             stage.Run(8);
             stage.Hurt("Kim", "Eve", 0.5f);
             stage.Run(1);
             stage.Hurt("Kim", "Eve", 0);
             stage.Run(6);
         }},
        {"perks", 37, "{}",
         [](Stage& stage) {
             stage.Run(8);
             stage.Decide([](BattleManager& battle) {
                 Character& kim = Stage::Avatar(battle, "Kim");
                 for (const int id : {7, 8, 12, 3803, 3803, 3803, 3804, 3805}) {
                     const UniversalLootId loot{Data::LootId(id)};
                     Loot::LootItem(*loot.GetData()).GiveLoot(kim);
                     kim.battleRoyaleLogic->UpdateSelectedLoot(loot);
                 }
             });
             stage.match.clients[0]->input.speed = 1;
             stage.Run(5);
             stage.Hurt("Kim", "Eve", 0);
             stage.Run(5);
         }},
        {"won", 1, usual, end(TeamId::GANG)},
        {"lost", 1, usual, end(TeamId::SWAT)},
    };
}

// What each device showed.
std::map<std::string, Stories> Perform(const Scene& scene, bool isOnline, bool hasBreak = false) {
    // The stage ends with this call, and its complaints are printed then, under the scene's title
    // and before the comparisons that use these stories. The stories are taken out before that.
    Stage stage(scene, isOnline, hasBreak);
    scene.play(stage);
    std::map<std::string, Stories> told;
    for (const auto& [name, observer] : stage.observers)
        told[name] = observer->Take();
    return told;
}

void Play(const Scene& scene) {
    std::printf("== %s\n", scene.name.c_str());
    auto alone = Perform(scene, false), online = Perform(scene, true);
    Compare("Alone, and there online", alone["Kim"].all, online["Kim"].all, Screen::Same);
    Compare("He himself, and there his enemy", online["Kim"].all, online["Eve"].all, Screen::Another);
    Compare("He himself, and there his mate", online["Kim"].all, online["Ada"].all, Screen::Another);
    Compare("He himself, and there who watches him", online["Kim"].all, online["Spy"].all, Screen::Framed);
    if (!Setting("BREAKS", 1))
        return;
    auto broken = Perform(scene, true, true);
    // Only the later stories are compared, since the broken device lacks what passed while it was
    // away. The whole story of the unbroken match is given along, because things told early may be
    // told again on return.
    Compare("He himself, and there after his line was broken", online["Kim"].later, broken["Kim"].later, Screen::Same,
            online["Kim"].all);
    Compare("His mate, and there after his line was broken", online["Ada"].later, broken["Ada"].later, Screen::Same,
            online["Ada"].all);
    Compare("His enemy, and there one who came late", online["Eve"].later, broken["Lou"].later, Screen::Another);
}

std::vector<Scene> SceneForEachEquipment() {
    const TestWorld world;
    const Equipment all(1, nullptr);
    std::vector<Scene> scenes;
    for (const AbilityData* ability : all.abilities)
        scenes.push_back(SceneOf("ability" + std::to_string(ability->id)));
    for (const WeaponData* weapon : all.weapons)
        scenes.push_back(SceneOf("weapon" + std::to_string(weapon->id)));
    return scenes;
}

} // namespace

int main(int count, char** arguments) {
    // Static, as stdout uses it until the program ends, and handed over before anything is
    // printed. Up to 1048576 bytes stay together there, so long as nobody flushes.
    static char buffer[1 << 20]; // so that scenes don't get mixed up
    std::setvbuf(stdout, buffer, _IOFBF, sizeof buffer);
    const std::vector<std::string> wanted(arguments + 1, arguments + count);
    std::vector<Scene> scenes = Scenes();
    // Without names all scenes stay. With names only those listed do, and a name that is no scene,
    // isn't "equipment" and has no digit at the end is passed over.
    if (!wanted.empty())
        std::erase_if(scenes,
                      [&](const Scene& scene) { return std::ranges::find(wanted, scene.name) == wanted.end(); });
    for (const std::string& name : wanted)
        if (name == "equipment")
            std::ranges::move(SceneForEachEquipment(), std::back_inserter(scenes));
        else if (std::isdigit(static_cast<unsigned char>(name.back())))
            scenes.push_back(SceneOf(name));
    DoAtOnce(scenes, Play);
}
