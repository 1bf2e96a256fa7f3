/*
 * Runs abilities, a passive ability, a drone and aimed throws in a small battle played from one
 * side of a network match, as client or as server. Each test builds an OnlineSide from the made
 * document, takes the first character of its battle and gives it what is to be tried. On the
 * client, state is written or events are raised by hand; on the server, abilities are really used.
 * RunUntil then lets the battle go on until a condition holds or its limit passes.
 */
#include "abilities/concrete/UseWeaponAbility.h"
#include "battle/BattleEntity.h"
#include "battle/OnlineSide.h"
#include "battle_net/sync/NetworkIdentity.h"
#include "characters/AbilityLogic.h"
#include "characters/Character.h"
#include "characters/vehicles/DrivenObject.h"
#include "characters/weapon/WeaponLogic.h"
#include "engine/scene/Scene.h"
#include "weapons/MissilesOf.h"
#include "weapons/WeaponTriggers.h"

#include <gmock/gmock.h>

using namespace Game;
using Vexnet::NetworkType;

namespace {

// Swaps the character's first ability for a newly spawned one. The id counter is taken by
// reference, so repeated calls share it.
void GiveAbility(Character& character, int id, int& nextId) {
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(id);
    character.firstAbility->ReplaceAbility(AbstractAbility::Spawn(character, order, nextId));
}

} // namespace

struct OnlineAbilitiesTest : testing::TestWithParam<NetworkType> {};
INSTANTIATE_TEST_SUITE_P(Sides, OnlineAbilitiesTest, testing::Values(NetworkType::Client, NetworkType::Server));

// A client is told what happens and shows it; a server decides and shows nothing.
TEST_P(OnlineAbilitiesTest, EveryAbilityWorksOnBothSidesOfAMatch) {
    OnlineSide side(GetParam(), OnlineSide::MakeDocument());
    Character& character = *side.Battle().Characters().front();
    side.complaints.clear(); // the player of the document has no skin
    int nextId = 1500;
    // The local copy keeps the list alive for the whole loop.
    for (const auto all = AbilitiesDataCollection::Instance().GetItems(); const AbilityData* data : all) {
        if (!data->asset)
            continue;
        SCOPED_TRACE(data->GetFormatedName());
        CharacterSpawnData::Ability order;
        order.id = data->AbilityId();
        AbstractAbility* ability = AbstractAbility::Spawn(character, order, nextId);
        character.firstAbility->ReplaceAbility(ability);
        character.firstAbility->sync.ability = ability;
        for (const bool isActive : {true, false}) {
            // An earlier ability may have left its owner dead, so each step waits for him to live
            // again; if he doesn't within 10, the whole test stops.
            ASSERT_TRUE(side.RunUntil([&] { return !character.Health()->IsDead; }, 10));
            if (GetParam() == NetworkType::Client) {
                ability->syncData.isActive = isActive;
                // With three logic types the state goes to 3 in the first pass and back to 0 in
                // the second.
                ability->syncData.abilityState = isActive ? ability->LogicTypesCount() : 0;
            } else if (ability->CanUse(character)) {
                ability->Use(character, 1);
            }
            side.RunUntil([] { return false; }, 0.7); // the idle have to leave after a minute
        }
        // The loop doesn't clear the list, so one complaint also fails the abilities after it; the
        // first trace names the culprit.
        EXPECT_THAT(side.complaints, testing::IsEmpty());
    }
}

// The server only tells that he died.
TEST(GasBeltTest, IsHeardOnClients) {
    OnlineSide side(NetworkType::Client, OnlineSide::MakeDocument());
    Character& character = *side.Battle().Characters().front();
    int nextId = 1500;
    character.passiveAbilities->AddAbility(Data::AbilityId(17), nextId);
    const Engine::Transform& belt = character.passiveAbilities->Abilities().back()->GetTransform();
    // Without this distance the last check would hold even if death moved nothing.
    ASSERT_NE(belt.Position(), character.WorldPosition());
    // The battle isn't run afterwards, so the belt has to move within this call.
    character.Health()->ForceSetValue(0, {});
    EXPECT_EQ(belt.Position(), character.WorldPosition());
}

TEST(OnlineDroneTest, ShootsFromWhereItFlies) {
    OnlineSide side(NetworkType::Client, OnlineSide::MakeDocument());
    Character& pilot = *side.Battle().Characters().front();
    int nextId = 1500;
    GiveAbility(pilot, 37, nextId);
    Drone& drone = *Engine::Scenes::FindObject<Drone>(true);
    drone.SetObjectActive(true);
    const auto& gun = *drone.GetSceneObject().GetComponentInChildren<AbstractWeapon>(true);
    TriggerWeaponShotComponent::TriggerMessage shot;
    gun.GetComponent<TriggerWeaponShotComponent>()->OnTrigger.Raise(shot);
    EXPECT_GT(gun.LastShotTiming, GameTime());
    EXPECT_EQ(gun.GetTransform().LocalPosition(), Engine::Vector3()) << "it is in its pilot's hand";
}

// Whether buttons can be dragged is a setting of the player's device.
TEST(AimedThrowTest, GoesWhereThePlayerAimedAlsoOnAServer) {
    OnlineSide side(NetworkType::Server, OnlineSide::MakeDocument());
    Character& character = *side.Battle().Characters().front();
    int nextId = 1500;
    // Multiplying by the direction lets one check serve both: a move of -0.8 with right at -1
    // counts as 0.8.
    for (const float right : {1.0f, -1.0f}) {
        GiveAbility(character, 1, nextId);
        character.firstAbility->Ability()->Use(character, 1, {true, {right, 0}, 1});
        ASSERT_TRUE(side.RunUntil([&] { return !MissilesOf(character).empty(); }, 2));
        const AbstractMissile* thrown = MissilesOf(character)[0];
        const float start = thrown->WorldPosition().x;
        side.RunUntil([] { return false; }, 0.2);
        EXPECT_GT((thrown->WorldPosition().x - start) * right, 0.5f);
        // Waits for the missile to go, so that index 0 in the next pass is the new throw.
        side.RunUntil([&] { return MissilesOf(character).empty(); }, 6);
    }
}

TEST(AimedThrowTest, IsForgottenWhenItsOwnerDiesOverIt) {
    OnlineSide side(NetworkType::Server, OnlineSide::MakeDocument());
    Character& character = *side.Battle().Characters().front();
    int nextId = 1500;
    GiveAbility(character, 1, nextId);
    // Asked anew at each call, since he may face elsewhere after his return.
    const auto forward = [&] {
        return character.GetTransform().Forward();
    };
    character.weapon->SetCanUseWeapon(true); // his hands are busy for a moment
    character.firstAbility->Ability()->Use(character, 1, {true, {-forward().x, -forward().z}, 1});
    // No time runs between use and death, so the throw is still pending.
    character.Health()->SetValue(0, {});
    ASSERT_TRUE(side.RunUntil([&] { return !character.Health()->IsDead; }, 20));
    side.RunUntil([] { return false; }, 0.5);
    // This use carries no aim; a remembered one would send the missile backwards and make the
    // product below negative.
    character.firstAbility->Ability()->Use(character, 1);
    ASSERT_TRUE(side.RunUntil([&] { return !MissilesOf(character).empty(); }, 2));
    const AbstractMissile* thrown = MissilesOf(character)[0];
    const Engine::Vector3 start = thrown->WorldPosition();
    side.RunUntil([] { return false; }, 0.2);
    EXPECT_GT(Engine::Vector3::Dot(thrown->WorldPosition() - start, forward()), 0.5f);
}
