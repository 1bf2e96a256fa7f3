/*
 * Starts a real match, clears a lane in it and gives tests the means to move people, spawn things
 * and let time pass. After the constructor own, friends and enemies are filled, and nothing
 * happens unless Run or the match itself is told to go on. The fixture is also the game's input
 * handler, so the player does what input says. Set and Refer change fields by name, and things
 * that are added take their ids from nextId.
 */
#pragma once

#include "battle/BattleEntity.h"
#include "battle/TestMatch.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "battle_net/sync/WorldState.h"
#include "characters/AnimatorLogic.h"
#include "characters/BattleLogic.h"
#include "characters/InputLogic.h"
#include "characters/ModificatorsLogic.h"
#include "characters/input/IInputHandler.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/weapon/AimLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "content/heroes/TalentTreeData.h"
#include "engine/animation/Animator.h"
#include "engine/json/FieldsJson.h"
#include "engine/scene/SceneObject.h"
#include "weapons/ProjectileWeapon.h"
#include "weapons/damage/ColliderMaterial.h"

#include <gmock/gmock.h>

// The player stands at the end of a free lane and looks along it. All others are far off and do nothing.
struct ShootingRange : testing::Test, Game::IInputHandler {
    ShootingRange() {
        // Comes before the start, so that the match asks this fixture for input from its first
        // step.
        Game::ClientManager::Instance()->SetInputHandler(this);
        match.Start();
        Run(0.1);
        own = match.Battle().LocalCharacter();
        float x = -20;
        for (const auto& player : match.Battle().GetPlayers()) {
            Game::Character& character = *player->ActiveAvatar();
            // Neither the computer nor a leftover input may move anybody, the player included.
            player->aiControlled = false;
            character.input->ApplyInput({});
            if (&character == own)
                continue;
            // Despite its name, true keeps a character from using his weapon by himself.
            character.weapon->SetCanUseWeapon(true);
            // They stand 4 m apart, the first at x = -16, and 37 m across from the lane, which is
            // at z = -18.
            character.GetTransform().SetPosition({x += 4, 0, 19});
            (player->teamId == own->Team() ? friends : enemies).push_back(&character);
        }
        own->GetTransform().SetPosition(Lane(0));
        input.direction = 90;
        Run(2);
    }

    // So many metres ahead of the player, and to his right.
    static Engine::Vector3 Lane(float ahead, float right = 0) { return {-28 + ahead, 0, -18 - right}; }
    static void Put(Game::Character& character, float ahead, float right = 0) {
        character.GetTransform().SetPosition(Lane(ahead, right));
    }
    // It can be hit, but not hurt.
    static void Harden(Game::Character& character) {
        character.GetComponent<Game::ColliderMaterial>()->SetReceiveBulletDamage(false);
    }

    void Run(double seconds) {
        // The condition never holds, so the whole time passes.
        match.RunUntil([] { return false; }, seconds);
    }
    double Now() const { return match.world.clock.time; }

    // A further weapon of the player's.
    template <class Weapon = Game::ProjectileWeapon>
    Weapon& Spawn(int id, Game::Character* owner = nullptr) {
        Game::AbstractWeapon::Order order{.owner = owner, .spawningIdentity = own->NetworkIdentity()};
        order.weapon.id = Data::WeaponId(id);
        // The cast isn't checked, so id has to belong to a weapon of the class asked for.
        return static_cast<Weapon&>(*Game::AbstractWeapon::Spawn(order, nextId));
    }
    // Something that the match then knows, such as a car.
    Engine::SceneObject& Add(std::string_view path, const Engine::Vector3& place) {
        Engine::SceneObject& thing = Engine::Instantiate(*Engine::Assets::LoadTemplate(path), place, {});
        for (auto* identity : thing.GetComponentsInChildren<Vexnet::NetworkIdentity>(true)) {
            identity->objectId = nextId;
            // Leaves room for the ids that the object reserves for its parts. With 4 reserved,
            // 1500 is followed by 1505. All ids have to be set before the world registers the
            // object.
            nextId += 1 + identity->reservedIdsCount;
        }
        Vexnet::NetworkEnviroment::World().RegisterObject(thing);
        thing.SetActive(true);
        return thing;
    }
    // Sets fields as a content file would.
    template <class T>
    static void Set(T& object, std::string_view fields) {
        Engine::FromJson(Engine::Json::Parse(fields), object);
    }

    // The same for a field that refers to something.
    template <class T>
    static void Refer(T& object, std::string_view field, Engine::Object* to) {
        const Engine::Field& found = *T::StaticType.FindField(field);
        // The field must exist in exactly the type T, for the result of the search is used as it
        // is.
        found.type->holder->set(found.In(&object), to);
    }
    // Gives somebody a talent that is in the heroes' trees, maybe in several.
    void Learn(Game::Character& character, std::string_view name) {
        for (const Game::TalentTreeData* tree : Game::TalentTreesDataCollection::Instance().GetItems())
            for (int node = 0; node < tree->NodesCount(); ++node)
                for (const Game::TalentData& talent : tree->GetNode(node)->Talents())
                    if (talent.Name() == name)
                        return talent.ApplyModificators(character, Game::ModificatorApplicability::OnStart, nextId);
        ADD_FAILURE() << "nobody has the talent " << name;
    }
    static int Lost(const Game::Character& character) {
        return character.Health()->GetMaxValue() - character.Health()->GetValue();
    }

    Game::PlayerInput GetPlayerInput() override { return input; }
    // An empty action input, so he presses nothing.
    Game::PlayerActionInput GetPlayerActionInput() override { return {}; }

    TestMatch match{1, false};
    Game::PlayerInput input;
    Game::Character* own = nullptr;
    std::vector<Game::Character*> friends;
    // In the order of the match's players, so enemies[0] is the first of them on the other side.
    std::vector<Game::Character*> enemies;
    int nextId = 1500;
};
