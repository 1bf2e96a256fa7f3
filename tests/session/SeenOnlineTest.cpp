#include "abilities/AbstractAbility.h"
#include "analytics/BattleAnalytics.h"
#include "analytics/EventLog.h"
#include "battle/BattleEntity.h"
#include "battle/BattlePlayer.h"
#include "battle/props/RocketsPlatform.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/NetworkInfo.h"
#include "battle_net/sync/WorldState.h"
#include "bots/AbstractBehaviour.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/FallLogic.h"
#include "characters/InputLogic.h"
#include "characters/MovementLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/vehicles/Vehicle.h"
#include "characters/vehicles/VehicleSeats.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/abilities/AbilityData.h"
#include "content/weapons/WeaponData.h"
#include "core/audio/Ears.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/SceneView.h"
#include "engine/input/Input.h"
#include "engine/json/FieldsJson.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "progression/KelmManProfileData.h"
#include "session/OnlineMatch.h"
#include "ui/battle/DamageNumbers.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/log/DeathCause.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/damage/ImpactDealer.h"
#include "weapons/missiles/GasCloud.h"
#include "weapons/missiles/MGLWeapon.h"
#include "weapons/missiles/Mine.h"
#include "weapons/objects/BreakableObject.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <map>
#include <set>

using namespace Game;

namespace {

using Seen = std::set<std::string>;
using Role = OnlineMatch::Client::Role;

void StopBots(const BattleManager& battle) {
    for (const auto& player : battle.GetPlayers())
        for (const auto& mind : player->ai)
            if (mind)
                mind->SetEnabled(false);
}

// Without the numbers of networked objects.
std::string NameOf(std::string name) {
    for (std::size_t start; (start = name.find("NIdentity")) != std::string::npos;) {
        name.erase(start, name.find('(', start) - start + 1);
        name.erase(name.find(')', start), 1);
    }
    return name;
}

// What a picture of the world would show, by name.
void Look(Seen& seen) {
    constexpr float others = 20; // who is that far east only stands there
    const auto add = [&](const Engine::Component& component) {
        if (component.WorldPosition().x > others)
            return;
        const Engine::Transform* parent = component.GetTransform().GetParent();
        seen.insert(NameOf((parent ? parent->GetSceneObject().name + "/" : "") + component.GetSceneObject().name));
    };
    Engine::Picture picture;
    for (const Engine::Renderer* renderer : Engine::Scenes::FindObjects<Engine::Renderer>()) {
        picture.Clear();
        if (renderer->IsEnabled())
            renderer->Draw(picture);
        if (!picture.solids.empty() || !picture.figures.empty() || !picture.lines.empty())
            add(*renderer);
    }
    for (const Engine::ParticleSystem* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
        system->ForEachParticle([&](const auto&) { add(*system); });
    for (const Engine::AreaRenderer* area : Engine::Scenes::FindObjects<Engine::AreaRenderer>())
        if (area->IsEnabled())
            add(*area);
}

Seen Without(Seen all, const Seen& some) {
    std::erase_if(all, [&](const std::string& name) { return some.contains(name); });
    return all;
}

std::function<void()> WithLoadout(const std::string& loadout) {
    return [loadout] {
        for (auto* profile : KelmManProfilesDataCollection::Instance().GetItems<KelmManProfileData>())
            Engine::FromJson(Engine::Json::Parse(loadout), *profile);
    };
}

// A match of somebody who stands before an enemy, in which nobody else does anything.
struct Duel {
    Duel(const std::string& loadout, bool isOnline) : match(Data::LevelId(1), {"Kim", "Eve"}, WithLoadout(loadout)) {
        match.Join("Kim", isOnline ? Role::Player : Role::Alone);
        if (isOnline)
            match.Join("Eve");
        EXPECT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
        match.clients.back()->On([&](BattleManager&) { _ears.emplace(); });
        match.Run(0.3); // until all are where they begin
        Watch(1);
    }

    // On the side that decides.
    void KeepStill(BattleManager& battle) {
        const bool isFirst = !std::exchange(_isArranged, true);
        float place = -18;
        StopBots(battle);
        for (const auto& player : battle.GetPlayers()) {
            Character& character = *player->ActiveAvatar();
            if (character.Health()->GetValue() < character.Health()->GetMaxValue() * 3 / 4)
                character.Health()->ForceSetValue(character.Health()->GetMaxValue(), {});
            if (!isFirst)
                continue;
            character.weapon->SwitchToPrimary(false); // bots may have chosen the other
            if (player->id != "Kim")
                character.weapon->SetCanUseWeapon(true); // as somebody who got into a seat without them
            character.input->ApplyInput({});
            const bool isFar = player->id != "Kim" && player->id != "Eve";
            character.GetTransform().SetPosition(isFar                 ? Engine::Vector3(29, 0.05f, place += 3.5f)
                                                 : player->id == "Kim" ? Engine::Vector3(-26, 0.05f, 12)
                                                                       : Engine::Vector3(-26, 0.05f, 18));
        }
    }

    void KeepStill() {
        if (match.clients.size() > 1)
            match.server->On([&](BattleManager* battle) { KeepStill(*battle); });
        else
            match.clients[0]->On([&](BattleManager& battle) { KeepStill(battle); });
    }

    // What the last device shows in that time, and what abilities sound like there.
    Seen Watch(double seconds) {
        Seen seen;
        match.RunUntil(
            [&] {
                KeepStill();
                if (++_steps % 3 == 0) // nothing is seen for less
                    match.clients.back()->On([&](BattleManager&) {
                        Look(seen);
                        _ears->Listen();
                    });
                return false;
            },
            seconds);
        for (const auto& [name, count] : std::exchange(_ears->heard, {}))
            if (Engine::Assets::Exists("audio/abilities/" + name) ||
                Engine::Assets::Exists("audio/abilities/" + name + "1"))
                seen.insert("sound of " + name);
        return seen;
    }

    OnlineMatch match;
    std::optional<Ears> _ears;
    bool _isArranged = false;
    int _steps = 0;
};

// From now on.
Ears EarsOf(OnlineMatch::Client& client) {
    Engine::World::Scope scope(client.test.world);
    return Ears();
}

std::string LoadoutOf(int primary, int secondary, int ability) {
    return R"({"_heroId": 1, "_heroLevel": 1, "_primaryWeaponId": )" + std::to_string(primary) +
           R"(, "_secondaryWeaponId": )" + std::to_string(secondary) + R"(, "_firstAbilityId": )" +
           std::to_string(ability) + R"(, "_secondAbilityId": 3})";
}

template <class Collection, class Admits>
std::vector<int> Ids(Admits admits) {
    TestWorld world;
    std::vector<int> ids;
    for (const auto* data : Collection::Instance().GetItems())
        if (admits(*data))
            ids.push_back(data->id);
    return ids;
}

// Plays the same to somebody alone and to an enemy on another device, and compares what they see.
template <class Play>
void ExpectTheSameIsSeen(const std::string& loadout, Play play) {
    const auto see = [&](bool isOnline) {
        Duel duel(loadout, isOnline);
        Seen seen = play(duel);
        EXPECT_THAT(duel.match.complaints, testing::IsEmpty());
        // Who is hit may fall or die or not, and a grenade ends on the ground or on him.
        std::erase_if(seen, [](const std::string& name) {
            return name.starts_with("Ragdoll") || name == "BloodSplatter" || name == "Scorch";
        });
        return seen;
    };
    Seen offline = see(false), online = see(true);
    for (const char* forItsOwnerAlone :
         {"ScanPing", "ScanPing/Area", "DroneMark", "MissileDefense/DetectionRange", "sound of Scan"})
        offline.erase(forItsOwnerAlone);
    for (Seen* seen : {&offline, &online})
        std::erase_if(*seen, [](const std::string& name) { // of what shows whose it is
            return name.ends_with("/Friend") || name.ends_with("/Enemy");
        });
    for (Seen* seen : {&offline, &online})
        for (const char* leftOut : {"Operator/Blob", "DroneScan/Area", // who is in the air, or below a drone
                                    "FieldPing/Area"})                 // in its owner's colour
            seen->erase(leftOut);
    EXPECT_THAT(Without(offline, online), testing::IsEmpty()) << "seen offline only";
    EXPECT_THAT(Without(online, offline), testing::IsEmpty()) << "seen online only";
}

} // namespace

// In parts, so that they can run at the same time.
struct SeenAbilities : testing::TestWithParam<std::size_t> {
    static constexpr std::size_t parts = 6;
};
INSTANTIATE_TEST_SUITE_P(Part, SeenAbilities, testing::Range(std::size_t{0}, SeenAbilities::parts));

TEST_P(SeenAbilities, LookAsTheyDoOffline) {
    const std::vector<int> all = Ids<AbilitiesDataCollection>([](const AbilityData& data) { return data.asset; });
    for (std::size_t i = GetParam(); i < all.size(); i += parts) {
        SCOPED_TRACE("ability " + std::to_string(all[i]));
        ExpectTheSameIsSeen(LoadoutOf(1, 7, all[i]), [](Duel& duel) {
            const Seen before = duel.Watch(0.5);
            duel.match.clients[0]->action.firstAbilityButton = true;
            return Without(duel.Watch(3), before);
        });
    }
}

TEST(SeenOnline, WeaponsLookAsTheyDoOffline) {
    for (const bool isPrimary : {true, false})
        for (const int weapon : Ids<WeaponsDataCollection>([&](const WeaponData& data) {
                 return data.slot == (isPrimary ? WeaponSlot::Primary : WeaponSlot::Secondary);
             })) {
            SCOPED_TRACE("weapon " + std::to_string(weapon));
            ExpectTheSameIsSeen(isPrimary ? LoadoutOf(weapon, 7, 1) : LoadoutOf(1, weapon, 1), [&](Duel& duel) {
                PlayerActionInput& action = duel.match.clients[0]->action;
                action.switchWeapon = !isPrimary;
                duel.Watch(1.5);
                Seen seen;
                for (double held = 0; held < 2; held += Engine::World::FixedDeltaTime) {
                    action.fireButton = true;
                    seen.merge(duel.Watch(Engine::World::FixedDeltaTime));
                }
                action.fireButtonRelease = true;
                seen.merge(duel.Watch(2));
                // The test heals whom the weapon wounds, often before anybody knows.
                std::erase_if(seen, [](const std::string& name) { return name.starts_with("Character.VisualLogic"); });
                return seen;
            });
        }
}

TEST(SeenOnline, AnArrowPointsWhereThePlayerGoes) {
    constexpr int drone = 37;
    OnlineMatch match(Data::LevelId(1), {"Kim"}, WithLoadout(LoadoutOf(1, 7, drone)));
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    client.input.speed = 1;
    const auto watch = [&](float seconds) {
        match.Run(seconds);
        Seen seen;
        client.On([&](BattleManager&) { Look(seen); });
        return seen;
    };
    EXPECT_THAT(watch(0.5f), testing::Contains("MovementDirection/Left"));
    client.action.firstAbilityButton = true;
    EXPECT_THAT(watch(3), testing::Not(testing::Contains("MovementDirection/Left"))) << "he stands and steers";
}

TEST(SeenOnline, WhoStandsStillLowersHisWeapon) {
    OnlineMatch match(Data::LevelId(1), {"Kim"});
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.server->On([](BattleManager* battle) { StopBots(*battle); });
    float ease = 0;
    for (int look = 0; look < 40; ++look) {
        match.Run(0.1);
        kim.On([&](BattleManager& battle) {
            Engine::Animator::PoseAll();
            ease = battle.LocalCharacter()->Animator()->GetFloat("ease");
        });
    }
    EXPECT_EQ(ease, 1);
}

// Letting go isn't on the wire.
TEST(SeenOnline, WhoLetsGoOfTheTriggerAsHeCrouchesInABlinkAimsNoLonger) {
    constexpr int hailstorm = 12, blink = 9;
    OnlineMatch match(Data::LevelId(1), {"Kim"}, WithLoadout(LoadoutOf(hailstorm, 7, blink)));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.server->On([](BattleManager* battle) { StopBots(*battle); });
    const auto isAiming = [&] {
        return match.server->On([](BattleManager* battle) {
            return battle->GetCharacter("Kim")->Player->ActiveAvatar()->weapon->IsInManualAimMode();
        });
    };
    const auto hold = [&] {
        kim.action.fireButton = true;
        return isAiming();
    };
    ASSERT_TRUE(match.RunUntil(hold, 3));
    kim.action.firstAbilityButton = true;
    match.Run(0.1);
    kim.action.crouchButton = kim.action.fireButtonRelease = true;
    match.Run(1);
    EXPECT_FALSE(isAiming());
}

// What is only made ready, or told for the first time, makes no sound.
TEST(SeenOnline, AMatchBeginsQuietly) {
    constexpr int drone = 38;
    OnlineMatch match(Data::LevelId(5), {"Kim"}, WithLoadout(LoadoutOf(1, 7, drone)));
    OnlineMatch::Client& client = match.Join("Kim");
    Ears ears = EarsOf(client);
    int steps = 0; // in the battle
    match.RunUntil(
        [&] {
            Engine::World::Scope scope(client.test.world);
            ears.Listen();
            steps += client.IsPlaying();
            return steps > 20;
        },
        20);
    EXPECT_THAT(ears.heard, testing::Contains(testing::Key("Start")));
    EXPECT_THAT(ears.heard,
                testing::Not(testing::Contains(testing::Key(testing::AnyOf("Scan", "PointTaken", "Small")))));
}

// The oldest mines are used again, and only seem to jump.
TEST(SeenOnline, EachMineIsHeardWhenItIsLaid) {
    using Utils::Analitycs::BattleAnalytics;
    constexpr int uses = 3;
    for (const auto& [ability, minesOfOne] : {std::pair{26, 1}, {23, 4}})
        for (const Role role : {Role::Player, Role::Alone}) {
            EventLog events;
            OnlineMatch match(Data::LevelId(1), {"Kim"}, WithLoadout(LoadoutOf(1, 7, ability)));
            OnlineMatch::Client& client = match.Join("Kim", role);
            Ears ears = EarsOf(client);
            ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
            for (int i = 0; i < uses; ++i) {
                const auto prepare = [](const BattleManager& battle) {
                    StopBots(battle);
                    for (const auto& player : battle.GetPlayers())
                        if (player->isBot)
                            player->ActiveAvatar()->Health()->ForceSetValue(0, {});
                    battle.GetCharacter("Kim")->firstAbility->Ability()->ResetAmmo(*battle.GetCharacter("Kim"));
                };
                if (role == Role::Player)
                    match.server->On([&](BattleManager* battle) { prepare(*battle); });
                else
                    client.On(prepare);
                match.Run(0.3); // his device hears of the new charge
                client.action.firstAbilityButton = true;
                match.RunUntil(
                    [&] {
                        Engine::World::Scope scope(client.test.world);
                        ears.Listen();
                        return false;
                    },
                    2);
            }
            EXPECT_EQ(ears.heard["MineSet"], uses * minesOfOne) << ability;
            client.On([&](const BattleManager&) {
                events.Listen();
                BattleAnalytics::TrackBattleAttributes(0, 0, role == Role::Player);
            });
            EXPECT_EQ(events.Last("InBattleStat")["abilityUseQuantity"].AsInt(), uses) << ability;
        }
}

// By the gravity gun.
TEST(SeenOnline, AMineThatAnEnemyCatchesIsHisUntilItIsLaidAgain) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"}, WithLoadout(LoadoutOf(1, 50, 23)));
    OnlineMatch::Client &kim = match.Join("Kim"), &eve = match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    const auto put = [&](const char* who, float ahead) {
        match.server->On([&](BattleManager* battle) {
            StopBots(*battle);
            Character& character = *battle->GetCharacter(who);
            character.GetTransform().SetPosition({-28 + ahead, 0, -18});
            character.Health()->ForceSetValue(character.Health()->GetMaxValue(), {});
            character.firstAbility->Ability()->ResetAmmo(character);
        });
    };
    const auto owners = [] {
        std::map<int, std::string> all;
        for (const auto* mine : Engine::Scenes::FindObjects<Mine>())
            if (mine->IsActiveInHierarchy())
                all[mine->NetworkIdentity()->objectId] = mine->Owner()->PlayerId();
        return all;
    };
    const auto countOf = [&](const std::string& player) {
        std::map<int, std::string> all;
        match.server->On([&](BattleManager*) { all = owners(); });
        for (const auto& client : match.clients)
            EXPECT_EQ(client->On([&](BattleManager&) { return owners(); }), all) << client->name;
        return std::ranges::count(all, player, &std::pair<const int, std::string>::second);
    };
    const auto lay = [&] {
        put("Eve", 6);
        eve.action.firstAbilityButton = true;
        match.Run(2.5);
        put("Eve", 40);
    };
    kim.input.direction = 90;
    put("Kim", 0);
    lay();
    kim.action.switchWeapon = true;
    match.Run(2);
    for (int i = 0; i < 60; ++i) {
        kim.action.fireButton = true;
        match.Run(0.03);
    }
    EXPECT_EQ(countOf("Kim"), 1);
    kim.action.fireButtonRelease = true;
    match.Run(0.5);
    for (int i = 0; i < 3; ++i) // until it is the oldest
        lay();
    EXPECT_EQ(countOf("Kim"), 0);
}

TEST(SeenOnline, OfAllWhoHitSomebodyAtOnceEachSeesHisHit) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"});
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    int eve = 0;
    match.server->On([&](BattleManager* battle) {
        StopBots(*battle);
        eve = battle->GetCharacter("Eve")->NetworkIdentity()->objectId;
    });
    match.Run(1);
    std::map<std::string, int> dealt, seen;
    kim.On([&](BattleManager&) {
        Vexnet::NetworkEnviroment::World().GetObject<Character>(eve)->Health()->onChangeSeen.Add(
            [&](const Health::ChangeInfo& change) { seen[change.impactDealer.character->PlayerId()] += change.delta; });
    });
    match.server->On([&](BattleManager* battle) {
        Health& health = *battle->GetCharacter("Eve")->Health();
        for (const auto& player : battle->GetPlayers()) {
            health.ForceSetValue(health.GetValue() - 10, {player->ActiveAvatar(), DamageType::Pistol});
            dealt[player->id] = 10;
        }
    });
    match.Run(1);
    EXPECT_EQ(seen, dealt);

    match.server->On([&](BattleManager* battle) { // so does who leaves him nothing but a second breath
        Health& health = *battle->GetCharacter("Eve")->Health();
        health.AddSecondBreath(0.5f, 1, 0.1f);
        dealt["Kim"] += health.GetValue();
        health.ForceSetValue(0, {battle->GetCharacter("Kim"), DamageType::Pistol});
    });
    match.Run(2.5); // it runs out by itself, which nobody takes for hits
    EXPECT_EQ(seen, dealt);
}

TEST(SeenOnline, WhoComesLateSeesNobodyHeal) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"});
    match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.Run(1);
    OnlineMatch::Client& late = match.Join("Eve");
    Seen seen;
    match.RunUntil(
        [&] {
            {
                Engine::World::Scope scope(late.test.world); // there is no battle yet
                Look(seen);
            }
            return late.IsPlaying();
        },
        20);
    EXPECT_THAT(seen, testing::Contains("Head/Castor"));
    EXPECT_THAT(seen, testing::Not(testing::Contains("Character.VisualLogic.Effects/Healing")));
}

TEST(SeenOnline, WhoComesLateSeesSmokeAsThickAsItIs) {
    constexpr int smoke = 2;
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"}, WithLoadout(LoadoutOf(1, 7, smoke)));
    match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.server->On([](BattleManager* battle) {
        StopBots(*battle);
        Engine::Scenes::FindObject<GasCloud>(true)->Enable({}, battle->GetCharacter("Kim"));
    });
    match.Run(3);
    OnlineMatch::Client& late = match.Join("Eve");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 5));
    match.Run(0.2);
    const auto thickness = [](BattleManager&) {
        int particles = 0;
        for (const Engine::ParticleSystem* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (system->GetSceneObject().name == "SmokeScreen")
                system->ForEachParticle([&](const auto&) { ++particles; });
        return particles;
    };
    const int usual = match.clients[0]->On(thickness);
    EXPECT_GT(usual, 50);
    EXPECT_NEAR(late.On(thickness), usual, 10);
}

TEST(SeenOnline, WhoComesLateDoesNotHearAnybodyVanish) {
    constexpr int vanish = 4;
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"}, WithLoadout(LoadoutOf(1, 7, vanish)));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.server->On([](BattleManager* battle) { StopBots(*battle); });
    kim.action.firstAbilityButton = true;
    match.Run(2);
    OnlineMatch::Client& late = match.Join("Eve");
    Ears ears = EarsOf(late);
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 20));
    const auto listen = [&](double seconds) {
        match.RunUntil(
            [&] {
                late.On([&](BattleManager&) { ears.Listen(); });
                return false;
            },
            seconds);
    };
    listen(0.5);
    EXPECT_THAT(ears.heard, testing::Not(testing::Contains(testing::Key("Vanish"))));
    listen(5);
    EXPECT_THAT(ears.heard, testing::Contains(testing::Key("Appear")));
}

TEST(SeenOnline, WhoComesLateHearsACarRunAndNobodyGetInOrWalk) {
    OnlineMatch match(Data::LevelId(7), {"Kim", "Eve"});
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.server->On([](BattleManager* battle) {
        StopBots(*battle);
        const auto entrances = Engine::Scenes::FindObjects<ControllableEntrance>();
        const auto door = std::ranges::find_if(
            entrances, [](const auto* entrance) { return dynamic_cast<DriverSeat*>(entrance->Controllable()); });
        Character& kim = *battle->GetCharacter("Kim")->Player->ActiveAvatar();
        ASSERT_TRUE(kim.controllable->TryToEnterInControllable(**door, true));
    });
    match.Run(3);
    kim.input.speed = 1;
    OnlineMatch::Client& late = match.Join("Eve");
    Ears ears = EarsOf(late);
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 20));
    for (int i = 0; i < 100; ++i) {
        match.Step();
        late.On([&](BattleManager&) { ears.Listen(); });
    }
    EXPECT_THAT(ears.heard, testing::Contains(testing::Key("EngineLoop")));
    EXPECT_THAT(ears.heard, testing::Not(testing::Contains(testing::Key(testing::AnyOf("Door", "Concrete")))));
}

// Somebody fell and came back with another loadout, cars and drones burst and crates broke.
TEST(SeenOnline, WhoComesLateMissesWhatWasBefore) {
    constexpr int drone = 38;
    OnlineMatch match(Data::LevelId(7), {"Kim", "Eve"}, WithLoadout(LoadoutOf(1, 7, drone)));
    match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.server->On([](BattleManager* battle) {
        StopBots(*battle);
        for (const Vehicle* car : Engine::Scenes::FindObjects<Vehicle>())
            car->GetComponent<Health>()->SetValue(0, {});
        for (const DrivenObject* driven : Engine::Scenes::FindObjects<DrivenObject>(true))
            driven->GetComponent<Health>()->SetValue(0, {});
        for (const BreakableObject* crate : Engine::Scenes::FindObjects<BreakableObject>())
            crate->Health()->SetValue(0, {});
        BattleManager::Player& eve = *battle->GetCharacter("Eve")->Player;
        eve.ActiveAvatar()->Health()->SetValue(0, {});
        eve.activePreset = (eve.activeAvatar + 1) % static_cast<int>(eve.avatars.size());
    });
    match.Run(10);
    match.server->On([](BattleManager* battle) {
        Character& kim = *battle->GetCharacter("Kim")->Player->ActiveAvatar();
        kim.weapon->ActiveWeapon()->syncData.ammoAmount = 0; // so he reloads
        for (const auto& player : battle->GetPlayers())
            if (player->id != "Kim" && player->id != "Eve")
                player->ActiveAvatar()->fallLogic->Fall({0, 3, 0}, 3);
    });
    match.Run(0.4);
    OnlineMatch::Client& late = match.Join("Eve");
    Ears ears = EarsOf(late);
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 20));
    Seen seen;
    match.RunUntil(
        [&] {
            late.On([&](BattleManager&) {
                Look(seen);
                ears.Listen();
            });
            return false;
        },
        0.5);
    EXPECT_THAT(ears.heard, testing::Contains(testing::Key("Start")));
    EXPECT_THAT(ears.heard, testing::Not(testing::Contains(testing::Key(
                                testing::AnyOf("Death", "Near", "Splinters", "Fall", "Empty", "MagazineOut")))));
    EXPECT_THAT(seen, testing::Contains(testing::EndsWith("/Broken")));
    EXPECT_THAT(seen, testing::Not(testing::Contains(testing::EndsWith("/Splinters"))));
    EXPECT_THAT(seen, testing::Not(testing::Contains(testing::StartsWith("VehicleBlast"))));
}

TEST(SeenOnline, WhoComesBackReadsNothingOfHitsBefore) {
    OnlineMatch match(Data::LevelId(7), {"Kim", "Eve"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    match.server->On([](BattleManager* battle) {
        for (const auto& player : battle->GetPlayers())
            player->aiControlled = false;
        Character &kim = *battle->GetCharacter("Kim"), &eve = *battle->GetCharacter("Eve");
        Health& crate = *Engine::Scenes::FindObjects<BreakableObject>().front()->Health();
        for (const auto& [hurt, dealer] : {std::pair(eve.Health(), &kim), {kim.Health(), &eve}, {&crate, &kim}})
            hurt->SetValue(hurt->GetValue() - 10, {dealer, DamageType::Pistol});
    });
    const auto told = [&] {
        std::set<std::string> names;
        const auto look = [&](BattleManager&) {
            for (const auto* number : Engine::Scenes::FindObjects<DamageNumber>())
                names.insert(number->GetSceneObject().name);
            for (const auto* mark : Engine::Scenes::FindObjects<Engine::Renderer>())
                if (mark->GetTransform().GetParent())
                    names.insert(mark->GetTransform().GetParent()->GetSceneObject().name);
            for (const auto* bar : Engine::Scenes::FindObjects<Engine::UIImage>())
                names.insert(bar->GetTransform().GetParent()->GetSceneObject().name);
        };
        for (int i = 0; i < 20; ++i) {
            match.Run(0.025);
            client.On(look);
        }
        std::erase_if(names, [](const std::string& name) {
            return name != "DamageNumber" && name != "DamageDirection" && name != "ThingHealth";
        });
        return names;
    };
    EXPECT_THAT(told(), testing::ElementsAre("DamageDirection", "DamageNumber", "ThingHealth"));
    match.network.Cut(client.Port());
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 1));
    ASSERT_TRUE(match.Start());
    EXPECT_THAT(told(), testing::IsEmpty());
}

// His device may hear that the match runs before it hears how he is.
TEST(SeenOnline, WhoComesWhileHeIsOutReadsHowLong) {
    for (const double moment : {1.0, 1.015}) {
        OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"});
        match.Join("Kim");
        ASSERT_TRUE(match.Start());
        match.Run(moment);
        match.server->On([](BattleManager* battle) { battle->GetCharacter("Eve")->Health()->SetValue(0, {}); });
        OnlineMatch::Client& late = match.Join("Eve");
        late.hasScreen = true;
        ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 20));
        match.Run(2);
        late.On([](BattleManager& battle) {
            EXPECT_FALSE(battle.IsLocalPlayerAlive());
            std::vector<std::string> told;
            for (const auto* text :
                 UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
                if (text->IsEnabled() && text->GetText().starts_with("RESPAWN IN"))
                    told.push_back(text->GetText());
            EXPECT_THAT(told, testing::Each(testing::HasSubstr(">4<")));
            EXPECT_THAT(told, testing::Not(testing::IsEmpty()));
        });
    }
}

TEST(SeenOnline, WhoComesBackIsNotToldAgainWhomHePlays) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve", "Ann"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    const auto isTold = [&] {
        return client.IsPlaying() && client.On([](BattleManager&) {
            const auto texts = UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
            return std::ranges::any_of(texts, [](const Engine::UIText* text) {
                return text->GetText().find("is in your team already") != std::string::npos &&
                       Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0;
            });
        });
    };
    ASSERT_TRUE(match.RunUntil(isTold, 15));
    match.server->DropPlayers();
    ASSERT_TRUE(match.RunUntil([&] { return !client.IsPlaying(); }, 5));
    ASSERT_TRUE(match.RunUntil([&] { return client.IsPlaying(); }, 15));
    EXPECT_FALSE(match.RunUntil(isTold, 8));
}

TEST(SeenOnline, OnALineThatIsJustGoodEnoughItsSignDoesNotBlink) {
    OnlineMatch match(Data::LevelId(1));
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start());
    const auto isShown = [&](int latency) {
        client.On([&](BattleManager&) {
            for (int i = 0; i < 29; ++i)
                Vexnet::NetworkEnviroment::Info().Latency().Add(latency);
        });
        match.Run(0.1);
        return client.On([](BattleManager&) {
            const auto& sign = *UI::GameScreen::Instance()->GetTransform().Find("Hud/Corners/BadConnection");
            return sign.GetComponent<UI::CustomCanvasGroup>()->Enabled();
        });
    };
    EXPECT_FALSE(isShown(290));
    for (int i = 0; i < 5; ++i) {
        EXPECT_TRUE(isShown(310));
        EXPECT_TRUE(isShown(290));
    }
    match.Run(3.5);
    EXPECT_FALSE(isShown(290));
}

// Also from somebody who is out of view, and only has a mark at the edge.
TEST(SeenOnline, MatesReadACallWhereverItComesFrom) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Eve", "Ada"});
    OnlineMatch::Client& caller = match.Join("Kim");
    OnlineMatch::Client& mate = match.Join("Ada");
    mate.hasScreen = true;
    ASSERT_TRUE(match.Start());
    const auto isRead = [&] {
        return mate.On([](BattleManager&) {
            const auto texts = UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
            return std::ranges::any_of(texts, [](const Engine::UIText* text) {
                return text->GetText() == "Great!" && Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0;
            });
        });
    };
    for (const float ahead : {4.0f, -8.0f}) {
        match.server->On([&](BattleManager* battle) {
            StopBots(*battle);
            const auto avatarOf = [&](const char* id) -> Character& {
                return *battle->GetCharacter(id)->Player->ActiveAvatar();
            };
            const Engine::Transform& reader = avatarOf("Ada").GetTransform();
            avatarOf("Kim").GetTransform().SetPosition(reader.Position() + reader.Forward() * ahead);
        });
        match.Run(0.5);
        EXPECT_FALSE(isRead());
        caller.On([](BattleManager& battle) { battle.SendHeroEmotionMessage(Data::HeroEmotionId(1)); });
        match.Run(4); // he may be in a fight
        EXPECT_TRUE(isRead()) << ahead;
        match.Run(2);
    }
}

// Mines and the mines of a drone do the same damage.
TEST(SeenOnline, WhoeverWasEliminatedReadsWhichAbilityWasUsedLast) {
    OnlineMatch match(Data::LevelId(1), {"Kim"}, WithLoadout(R"({"_firstAbilityId": 26, "_secondAbilityId": 23})"));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    const auto cause = [&] {
        return kim.On([](BattleManager& battle) {
            Character* character = battle.LocalCharacter();
            return UI::DeathCause::Of({character, character->firstAbility->Ability()->DamageType()}, nullptr).name;
        });
    };
    const std::string first = cause();
    kim.action.secondAbilityButton = true;
    EXPECT_TRUE(match.RunUntil([&] { return cause() != first; }, 5));
}

// A charge goes off long after it was laid, a toy car only while it is driven.
TEST(SeenOnline, WhoeverWasEliminatedByAChargeReadsNothingOfAToyCar) {
    OnlineMatch match(Data::LevelId(1), {"Kim"}, WithLoadout(R"({"_firstAbilityId": 15, "_secondAbilityId": 38})"));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) { StopBots(*battle); });
    const auto cause = [&] {
        return kim.On([](BattleManager& battle) {
            return UI::DeathCause::Of({battle.LocalCharacter(), DamageType::ExplosivePacket}, nullptr).name;
        });
    };
    kim.action.firstAbilityButton = true;
    match.Run(3);
    const std::string charge = cause();
    kim.action.secondAbilityButton = true;
    ASSERT_TRUE(match.RunUntil([&] { return cause() != charge; }, 3));
    match.Run(1);
    kim.action.contextButton = true; // he leaves it
    EXPECT_TRUE(match.RunUntil([&] { return cause() == charge; }, 6));
}

// Its shells do what those of a launcher do.
TEST(SeenOnline, WhoeverWasHitByAMortarReadsSo) {
    for (const auto& [loadout, cause] :
         {std::pair(R"({"_primaryWeaponId": 1})", "A mortar"), {R"({"_primaryWeaponId": 11})", "Grenade launcher"}}) {
        OnlineMatch match(Data::LevelId(7), {"Kim"}, WithLoadout(loadout));
        OnlineMatch::Client& kim = match.Join("Kim");
        ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
        kim.On([&](BattleManager& battle) {
            EXPECT_EQ(UI::DeathCause::Of({battle.LocalCharacter(), DamageType::MGLGrenade}, nullptr).name, cause);
        });
    }
}

TEST(SeenOnline, WhoWatchesSeesWhichSidesMortarsHitWhere) {
    OnlineMatch match(Data::LevelId(1), {"Kim", "Lee"}, WithLoadout(R"({"_primaryWeaponId": 12})"));
    match.Join("Kim");
    match.Join("Lee");
    OnlineMatch::Client& ann = match.Join("Ann", Role::Spectator);
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    ann.On([](BattleManager&) {
        int blue = 0, red = 0;
        for (const MGLTarget* mark : Engine::Scenes::FindObjects<MGLTarget>(true)) {
            const auto* rings = mark->GetSceneObject().GetComponentInChildren<Engine::ParticleSystem>(true);
            const Engine::Color& color = rings->startColor.color;
            ++(color.b > color.r ? blue : red);
        }
        EXPECT_GT(blue, 0);
        EXPECT_EQ(blue, red);
    });
}

// By hand, each a tenth of a second after the one before.
void PressQuickly(OnlineMatch& match, const std::vector<Engine::Key>& keys) {
    OnlineMatch::Client& player = *match.clients.front();
    player.On([](auto&&) { ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance()); });
    match.Run(0.3);
    for (const Engine::Key key : keys)
        for (const bool isDown : {true, false}) {
            player.On([&](auto&&) { Engine::Input::TellKey(key, isDown); });
            match.Run(0.05);
        }
}

TEST(SeenOnline, WhoeverFindsHisFirstMainWeaponCanPutItAway) {
    OnlineMatch match(Data::LevelId(1), {"Kim"});
    OnlineMatch::Client& kim = match.Join("Kim");
    kim.hasScreen = true;
    ASSERT_TRUE(match.Start());
    const auto isSecondarySelected = [&] {
        return kim.On(
            [](BattleManager& battle) { return battle.LocalCharacter()->weapon->sync.isSecondaryWeaponSelected; });
    };
    AbstractWeapon* found = nullptr;
    match.server->On([&](BattleManager* battle) {
        CharacterLogic::WeaponLogic& hands = *battle->GetCharacter("Kim")->weapon;
        found = std::exchange(hands.sync.primaryWeapon, nullptr);
        hands.RemoveWeapon(true);
        hands.sync.isSecondaryWeaponSelected = true;
    });
    ASSERT_TRUE(match.RunUntil(isSecondarySelected, 2));
    match.server->On([&](BattleManager* battle) { battle->GetCharacter("Kim")->weapon->PickUpWeapon(found, true); });
    ASSERT_TRUE(match.RunUntil([&] { return !isSecondarySelected(); }, 2));
    match.Run(1);
    PressQuickly(match, {Engine::Key::Tab});
    EXPECT_TRUE(match.RunUntil(isSecondarySelected, 2));
}

// By the leap that one hero has for a dash, a jetpack or as a ball; or blown away by a shockwave rather than a car.
TEST(SeenOnline, WhoeverWasRunDownReadsHow) {
    for (const auto& [loadout, button, type] :
         {std::tuple(R"({"_heroId": 3})", &PlayerActionInput::dashButton, DamageType::Physics),
          std::tuple(R"({"_firstAbilityId": 18})", &PlayerActionInput::firstAbilityButton, DamageType::Physics),
          std::tuple(R"({"_firstAbilityId": 24})", &PlayerActionInput::firstAbilityButton, DamageType::PureExplosion),
          std::tuple(R"({"_firstAbilityId": 39})", &PlayerActionInput::firstAbilityButton, DamageType::Physics)}) {
        OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"}, WithLoadout(loadout));
        OnlineMatch::Client& kim = match.Join("Kim");
        OnlineMatch::Client& eve = match.Join("Eve");
        ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
        const auto cause = [&] {
            return eve.On([&](BattleManager& battle) {
                return UI::DeathCause::Of({battle.GetCharacter("Kim"), type}, battle.LocalCharacter()).name;
            });
        };
        const std::string thrown = cause();
        kim.action.*button = true;
        EXPECT_TRUE(match.RunUntil([&] { return cause() != thrown; }, 5)) << loadout;
        if (std::string_view(loadout).ends_with("39}"))
            continue; // he rolls on
        match.Run(2);
        EXPECT_NE(cause(), thrown) << "he may land as late as this";
        match.Run(1);
        EXPECT_EQ(cause(), thrown) << "by what he lifts and throws after it";
    }
}

// Also of a match that the meta server has left to his device.
TEST(SeenOnline, WhoeverEarnsABadgeIsToldAtOnce) {
    for (const Role role : {Role::Player, Role::Alone}) {
        OnlineMatch match(Data::LevelId(1), {"Kim", "Eve"});
        OnlineMatch::Client& kim = match.Join("Kim", role);
        ASSERT_TRUE(match.Start());
        std::vector<int> earned;
        const auto eliminate = [](const BattleManager& battle) {
            battle.GetCharacter("Eve")->Player->ActiveAvatar()->Health()->SetValue(
                0, {battle.GetCharacter("Kim")->Player->ActiveAvatar(), DamageType::Pistol});
        };
        kim.On([&](BattleManager&) {
            ClientManager::Instance()->OnPatchRecieved.Add([&](Data::PatchId id) { earned.push_back(id.Value()); });
        });
        if (role == Role::Player)
            match.server->On([&](BattleManager* battle) { eliminate(*battle); });
        else
            kim.On(eliminate);
        match.Run(0.5);
        EXPECT_THAT(earned, testing::Contains(1)) << "the first elimination of the match";
    }
}

TEST(SeenOnline, ThePlatformsRocketsExplode) {
    OnlineMatch match(Data::LevelId(3));
    OnlineMatch::Client& kim = match.Join("Kim");
    ASSERT_TRUE(match.Start());
    match.Run(0.5);
    const auto isSolid = [](auto&&) {
        const Engine::Vector3& place = Engine::Scenes::FindObject<RocketsPlatform::Rocket>()->WorldPosition();
        return Engine::Physics::Linecast(place + Engine::Vector3(0, 4, 0), place + Engine::Vector3(0, 1, 0),
                                         {.triggers = Engine::TriggerQuery::Ignore})
            .has_value();
    };
    EXPECT_TRUE(match.server->On(isSolid)) << "for whoever gets onto the roof";
    match.server->On([](BattleManager*) { Engine::Scenes::FindObject<RocketsPlatform::Rocket>()->Launch(0, 0); });
    Seen seen;
    match.RunUntil(
        [&] {
            kim.On([&](BattleManager&) {
                for (const auto* system : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
                    system->ForEachParticle([&](const auto&) { seen.insert(NameOf(system->GetSceneObject().name)); });
            });
            return seen.contains("Explosion");
        },
        2);
    EXPECT_THAT(seen, testing::Contains("Explosion"));
    EXPECT_FALSE(match.server->On(isSolid));
    EXPECT_TRUE(match.RunUntil([&] { return !kim.On(isSolid); }, 1));
}
