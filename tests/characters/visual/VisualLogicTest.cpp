/*
 * Plays matches on the shooting range and checks how one enemy looks while he fights, falls,
 * hides, dies and returns. The tests change health, buffs, falls or places, let the match run, and
 * then read the result from material properties, drawn pictures, particles or active objects. The
 * character and his fallen body are separate objects with an outfit each, so many checks concern
 * which of the two is shown. Fades need time, hence the runs before a look is read. Where a test
 * feeds UpdateMaterial itself, it first switches off the visual logic, which would otherwise tell
 * its own state in between.
 */
#include "characters/visual/VisualLogic.h"
#include "abilities/AbstractAbility.h"
#include "battle/BattlePlayer.h"
#include "battle/OnlineSide.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/ExplosionLogic.h"
#include "characters/FallLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PhysicsBasedCharacterController.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/CharacterRagdoll.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/HatGeometry.h"
#include "characters/visual/ModelParts.h"
#include "content/buffs/BuffData.h"
#include "content/heroes/TalentTreeData.h"
#include "content/look/UIConfig.h"
#include "core/settings/LocalSettings.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/ParticleSystem.h"
#include "engine/graphics/SceneView.h"
#include "engine/physics/Physics.h"
#include "ui/battle/GameScreen.h"
#include "weapons/ShootingRange.h"

#include <set>

using namespace Game;
using Engine::Vector3;

namespace {

// The references are set in the order of their declaration, each from the one before: the visuals
// from the character, the body from the visuals. Moving them about would read a reference that
// isn't set yet.
struct VisualLogicTest : ShootingRange {
    VisualLogicTest() : other(*enemies[0]), visual(*other.visual), body(*visual.Ragdoll()) {
        Put(other, 10);
        Harden(other);
    }

    bool IsBodyShown() const { return body.IsActiveSelf(); }
    // The property must have been set, as the result is dereferenced unchecked. Tests that expect
    // it to be missing ask the property block themselves.
    float Shown(const char* property) const { return *visual.HeroSkin()->mesh->CurrentProperties().GetFloat(property); }
    // Applies all buffs of the family and not just one, so that a test needn't know which of them
    // has the look.
    void Give(BuffData::Family family) {
        for (const BuffData* buff : BuffsDataCollection::Instance().GetItems())
            if (buff->family == family)
                other.buffLogic->ApplyBuff(buff->BuffId(), {});
    }

    Character& other;
    CharacterLogic::VisualLogic& visual;
    CharacterRagdoll& body;
};

} // namespace

TEST_F(VisualLogicTest, TheDeadFallAndLieUntilTheyComeBack) {
    Engine::Physics::ShowExtras();
    Run(0.5);
    EXPECT_FALSE(IsBodyShown());
    const Vector3 place = other.WorldPosition();
    other.Health()->ForceSetValue(0, {own, DamageType::Pistol});
    // No step lies between the death and this check: the body appears within the call that takes
    // the last health.
    ASSERT_TRUE(IsBodyShown());
    // The body takes over from one who stood, so its head begins high up and has to come down
    // within 0.4 seconds.
    EXPECT_GT(body.Head()->Position().y, 1.4f);
    Run(0.4);
    EXPECT_LT(body.Head()->Position().y, 0.8f) << "nobody takes him for one who stands";
    Run(2.1);
    // 2.5 seconds after the death the character himself is switched off, while his body still lies
    // on the ground near where he died.
    EXPECT_FALSE(other.IsActiveSelf());
    EXPECT_LT(body.Head()->Position().y, 0.7f);
    EXPECT_GT(body.Head()->Position().y, 0);
    EXPECT_LT(Vector3::Distance(body.Hips()->Position(), place), 2);
    EXPECT_TRUE(match.RunUntil(
        [&] {
            // Entries of the list can be null and count as resting.
            return std::ranges::all_of(body.Rigidbodies(),
                                       [](const auto& part) { return !part || part->IsSleeping(); });
        },
        2));
    EXPECT_TRUE(match.RunUntil([&] { return !other.Health()->IsDead; }, 15));
    EXPECT_FALSE(IsBodyShown());
    // The body goes at once when he is back, but his own visuals are given another moment.
    Run(0.1);
    EXPECT_TRUE(visual.IsVisualsActive());
}

// Shots that a client shows go by whose body they meet.
TEST(FallenBodyTest, IsItsCharactersOnAClientUntilHeDies) {
    OnlineSide side(Vexnet::NetworkType::Client, OnlineSide::MakeDocument());
    const Character& character = *side.Battle().Characters().front();
    CharacterRagdoll& body = *character.visual->Ragdoll();
    const auto owners = [&] {
        // The condition never holds, so this simply runs the full 0.1 seconds.
        side.RunUntil([] { return false; }, 0.1);
        // A set keeps each owner once, and null is an owner like the others. One element in it
        // therefore means that all colliders agree.
        std::set<const Character*> found;
        for (const ColliderMaterial* material : body.GetSceneObject().GetComponentsInChildren<ColliderMaterial>(true))
            found.insert(material->character);
        return found;
    };
    body.SetActive(true);
    EXPECT_THAT(owners(), testing::ElementsAre(&character));
    character.Health()->ForceSetValue(0, {});
    EXPECT_THAT(owners(), testing::ElementsAre(nullptr));
}

TEST_F(VisualLogicTest, WhoIsKnockedDownGetsUpWhereHisBodyLies) {
    other.fallLogic->Fall({}, 1);
    ASSERT_TRUE(other.fallLogic->IsFell());
    EXPECT_TRUE(IsBodyShown());
    EXPECT_FALSE(visual.IsVisualsActive());
    // While he is down a request to show him is refused, or he would be seen standing beside his
    // own body.
    visual.SetVisualsActive(true);
    EXPECT_FALSE(visual.IsVisualsActive());
    body.SetBonesVelocity({0, 0, 4}, {});
    Run(0.9);
    // Noted before he rises, since the body is hidden from then on and no longer tells where he
    // lay.
    const Vector3 hips = body.Hips()->Position();
    EXPECT_TRUE(match.RunUntil([&] { return !other.fallLogic->IsFell(); }, 5));
    EXPECT_FALSE(IsBodyShown());
    EXPECT_TRUE(visual.IsVisualsActive());
    EXPECT_LT(std::abs(other.WorldPosition().z - hips.z), 0.5f);
    // The push must really have carried the body more than half a unit. Otherwise the check above
    // would also pass for one who gets up where he fell.
    EXPECT_GT(hips.z - Lane(10).z, 0.5f);
}

TEST_F(VisualLogicTest, WhatAilsHimIsSeenWhereHeLies) {
    other.fallLogic->Fall({}, 3);
    Run(0.1);
    // Thrown ahead, so that the body comes to lie away from the character's own position. Without
    // that distance the test couldn't tell at which of the two the effect plays.
    body.SetBonesVelocity({0, 1, 6}, {});
    Run(1);
    ASSERT_GT(Vector3::Distance(body.Hips()->Position(), other.WorldPosition()), 1.5f);
    Give(BuffData::Family::Stun);
    Run(0.05);
    // Counted because the check within the loop would pass unnoticed if there were no particles at
    // all.
    int count = 0;
    for (const auto* effect : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
        if (effect->GetSceneObject().name.starts_with("Stun"))
            effect->ForEachParticle([&](const auto& particle) {
                ++count;
                EXPECT_LT(Vector3::Distance(particle.position, body.Head()->Position()), 0.8f);
            });
    EXPECT_GT(count, 0);
}

// Nothing else tells it. Drops and sparks that stay within the body tell nobody.
TEST_F(VisualLogicTest, AdrenalineAndItsHangoverAreSeenAlsoOnWhoStandsStill) {
    for (const auto& [family, effectName] :
         {std::pair(BuffData::Family::Hangover, "Slowdown"), std::pair(BuffData::Family::Adrenaline, "Adrenaline")}) {
        Give(family);
        Run(0.5);
        int count = 0;
        for (const auto* effect : Engine::Scenes::FindObjects<Engine::ParticleSystem>())
            if (effect->GetSceneObject().name.starts_with(effectName))
                effect->ForEachParticle([&](const auto& particle) {
                    Vector3 offset = particle.position - other.WorldPosition();
                    // Only the distance to the side counts: a particle straight above or below him
                    // is at 0, and one beyond 0.3 is outside the body.
                    offset.y = 0;
                    count += offset.Magnitude() > 0.3f;
                });
        EXPECT_GT(count, 2) << effectName;
    }
}

// Also when the body lay somewhere else before.
TEST_F(VisualLogicTest, ABlastThrowsWhomItKnocksDown) {
    // A short fall first leaves the body at the old place. After he has risen he is put 8 further
    // along the lane, so a body that kept its old place would be far from where the blast finds
    // him.
    other.fallLogic->Fall({}, 0.2f);
    ASSERT_TRUE(match.RunUntil([&] { return !other.fallLogic->IsFell(); }, 5));
    Put(other, 18);
    Run(1.5);
    const Vector3 place = other.WorldPosition();
    // The blast is centred one unit behind him, which makes forward the direction he has to fly.
    other.explosionLogic->TryFallFromExplosion(2, 9, place - Vector3::Forward(), 4, 0, Engine::ForceMode::Impulse,
                                               true);
    ASSERT_TRUE(other.fallLogic->IsFell());
    Run(0.5);
    EXPECT_GT(body.Hips()->Position().z, place.z + 0.5f);
}

TEST_F(VisualLogicTest, EnemiesStandOutWhileTheyAreAimedAt) {
    // Waits for the aim to settle on him, then a little longer for the highlight to fade in. The
    // enemy beside him stays at 0, so it goes by the target and not by the team.
    EXPECT_TRUE(match.RunUntil([&] { return own->aim->sync.aimTarget == other.BattleEntity(); }, 3));
    Run(0.3);
    EXPECT_GT(Shown("_Amount"), 0);
    EXPECT_GT(Shown("_Sihlouette"), 0);
    EXPECT_EQ(*enemies[1]->visual->HeroSkin()->mesh->CurrentProperties().GetFloat("_Amount"), 0);
    // Turning away ends the aiming, and the outline must fade to exactly 0 within 1.5 seconds.
    input.direction = 270;
    Run(1.5);
    EXPECT_EQ(Shown("_Amount"), 0);
}

TEST_F(VisualLogicTest, FriendFoeAndOneselfAreToldByTheirLines) {
    Character& mate = *friends[0];
    Put(mate, 4);
    Run(0.1);
    // Draws this character's mesh alone into a new picture, so the first outline or rim in it is
    // his. If there is none, at() throws and the test fails.
    const auto drawn = [](const Character& character) {
        Engine::Picture picture;
        character.visual->HeroSkin()->mesh->Draw(picture);
        return picture;
    };
    const UIConfig& colors = UIConfig::Instance();
    EXPECT_EQ(drawn(*enemies[1]).outlines.at(0).color, colors.orangeColor);
    EXPECT_EQ(drawn(mate).outlinesInClouds.at(0).color, colors.lightBlueColor) << "also in smoke";
    EXPECT_EQ(drawn(*own).rims.at(0).color, Engine::Color::White()) << "whatever covers him";
    other.Health()->ForceSetValue(0, {own, DamageType::Pistol});
    Run(0.1);
    // From here on the outfit of the body is what is drawn, as the dead man's own mesh is hidden.
    Engine::Picture picture;
    body.Outfit()->mesh->Draw(picture);
    EXPECT_TRUE(picture.outlines.empty()) << "nobody takes the dead for one who still fights";
    EXPECT_LT(picture.figures.at(0).color.a, 1);
}

TEST_F(VisualLogicTest, WhoeverDiesWhereHeLayIsNoLongerSeenThroughWalls) {
    // Silhouettes and hidden outlines are added up, as either would show him behind a wall.
    const auto countSeen = [&] {
        Run(0.3);
        Engine::Picture picture;
        body.Outfit()->mesh->Draw(picture);
        return picture.silhouettes.size() + picture.hiddenOutlines.size();
    };
    Give(BuffData::Family::MarkTarget);
    other.fallLogic->Fall({}, 5);
    // The mark must be seen on the lying body first, or the zero after his death would prove
    // nothing.
    EXPECT_GT(countSeen(), 0u);
    other.Health()->ForceSetValue(0, {own, DamageType::Pistol});
    EXPECT_EQ(countSeen(), 0u);
}

TEST_F(VisualLogicTest, DustHidesNoEnemysLineButSmokeGrenadesDo) {
    UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // The second in each call gives the line time to fade in or out before the drawing.
    const auto isLineSeen = [&] {
        Run(1);
        Engine::Picture picture;
        visual.HeroSkin()->mesh->Draw(picture);
        return !picture.outlinesInClouds.empty();
    };
    EXPECT_TRUE(isLineSeen());
    // The cover is put right where he stands, so the line has to disappear although he neither
    // moves nor changes.
    Engine::Instantiate(*Engine::Assets::Load<Engine::SceneObject>("effects/SmokeCover"), other.WorldPosition(), {});
    EXPECT_FALSE(isLineSeen());
}

TEST_F(VisualLogicTest, WhoeverWearsTheSameAsThePlayerWearsItInAnotherColour) {
    // Goes through all characters: whoever has the skin of the given player and isn't local must
    // be dyed, and nobody else. A colour that was never set counts as white, which means undyed.
    const auto expectDyed = [this](const Character& player) {
        Run(0.1);
        const auto skinOf = [](const Character& one) {
            return one.battleLogic->spawnData.hero.skinId;
        };
        int dyed = 0;
        for (const Character* one : BattleManager::Instance()->Characters()) {
            const auto color = one->visual->HeroSkin()->mesh->CurrentProperties().GetColor("_Color");
            const bool isDyed = color.value_or(Engine::Color::White()) != Engine::Color::White();
            EXPECT_EQ(isDyed, !one->battleLogic->isLocal && skinOf(*one) == skinOf(player));
            dyed += isDyed;
        }
        // If no character shared the skin, the loop would pass without having seen a dyed one.
        EXPECT_GT(dyed, 0);
    };
    expectDyed(*own);
    const auto& player = *own->Player;
    // The preset takes effect with the next life, so the player has to die and come back as his
    // second avatar. Then the comparison must go by the skin of that one.
    match.Battle().ChangePreset(1);
    own->Health()->SetValue(0, {&other, DamageType::Pistol});
    ASSERT_TRUE(match.RunUntil([&] { return player.activeAvatar == 1; }, 15));
    expectDyed(*player.ActiveAvatar());
}

TEST_F(VisualLogicTest, AMateBeforeThePlayerOpensTheView) {
    UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    Character& mate = *friends[0];
    const auto opacityAt = [&](const Vector3& place) {
        // He is put back before each of the 20 steps, which also give his opacity time to settle.
        for (int i = 0; i < 20; ++i) { // he would walk off
            mate.GetTransform().SetPosition(place);
            match.Step();
        }
        return *mate.visual->HeroSkin()->mesh->CurrentProperties().GetFloat("_AlphaPower");
    };
    Run(0.5);
    const Engine::Transform& eye = GameCamera::Current()->Camera()->GetTransform();
    Vector3 ahead = eye.Forward();
    // Flattened and made one long again, so that the places below are exactly one unit from the
    // player at his own height, however steeply the camera looks.
    ahead.y = 0;
    const Vector3 place = own->WorldPosition();
    // One unit back towards the camera he is in the way and fades below 0.5. The same place
    // shifted 1.5 to the right, or one unit beyond the player, leaves him at 1.
    EXPECT_LT(opacityAt(place - ahead.Normalized()), 0.5f);
    // Asked while he still stands in the way, since the next call moves him elsewhere.
    EXPECT_EQ(mate.visual->HeroSkin()->mesh->CurrentProperties().GetColor("_RimColor"),
              UIConfig::Instance().lightBlueColor)
        << "nobody takes him for one of the dead";
    EXPECT_EQ(opacityAt(place - ahead.Normalized() + eye.Right() * 1.5f), 1);
    EXPECT_EQ(opacityAt(place + ahead.Normalized()), 1) << "he stands behind him";
}

TEST_F(VisualLogicTest, AnInvisibleEnemyIsHiddenUnlessHeIsMarked) {
    CharacterLogic::VisualBehaviour& behaviour = *visual.VisualBehaviour();
    CharacterLogic::VisualBehaviour::UpdateMaterialProperties state{.invisible = true};
    // Tells the state anew before each step, as fades advance with the updates. The state is
    // captured by reference, so changes between the calls count.
    const auto show = [&](double seconds) {
        // Instead of the character's own updates.
        visual.SetEnabled(false);
        for (double left = seconds; left > 0; left -= Engine::World::FixedDeltaTime) {
            behaviour.UpdateMaterial(state);
            match.Step();
        }
    };
    show(0.3);
    EXPECT_TRUE(visual.IsVisualsActive());
    // After 0.3 seconds he is on his way: still drawn, but no longer in full.
    EXPECT_LT(Shown("_Power"), 1);
    // Once begun, it goes on to its end.
    state.invisible = false;
    // Taking the state back for 0.05 seconds doesn't turn the fade around.
    show(0.05);
    EXPECT_TRUE(behaviour.IsInvisible);
    state.invisible = true;
    show(1);
    EXPECT_FALSE(visual.IsVisualsActive());
    // He is still invisible here; the mark alone brings his visuals back, with an outline.
    state.marked = true;
    show(0.5);
    EXPECT_TRUE(visual.IsVisualsActive());
    EXPECT_GT(Shown("_Amount"), 0);

    behaviour.OnRevive();
    EXPECT_FALSE(behaviour.IsInvisible);
    // The property has to be gone altogether and not merely back at some value, which is why the
    // result isn't dereferenced.
    EXPECT_FALSE(visual.HeroSkin()->mesh->CurrentProperties().GetFloat("_Power"));
    EXPECT_EQ(Shown("_Sihlouette"), 0);
}

TEST_F(VisualLogicTest, AMateStandsOutOnlyWhileHeIsInvisibleAndMarked) {
    CharacterLogic::VisualLogic& mate = *friends[0]->visual;
    mate.SetEnabled(false); // the test tells what holds for him
    // 1.5 seconds in a state are enough for a fade to end, so 0 can be expected exactly.
    const auto outline = [&](const CharacterLogic::VisualBehaviour::UpdateMaterialProperties& state) {
        for (double left = 1.5; left > 0; left -= Engine::World::FixedDeltaTime) {
            mate.VisualBehaviour()->UpdateMaterial(state);
            match.Step();
        }
        return *mate.HeroSkin()->mesh->CurrentProperties().GetFloat("_Amount");
    };
    EXPECT_EQ(outline({.marked = true}), 0);
    EXPECT_GT(outline({.marked = true, .invisible = true}), 0);
    // Asked once more after the invisible time, to see that the outline also goes away again.
    EXPECT_EQ(outline({.marked = true}), 0);
}

// The player sees through smoke, and the enemy passes its edge or turns invisible in it.
TEST_F(VisualLogicTest, WhoHidAndComesBackLooksAsBefore) {
    using State = CharacterLogic::VisualBehaviour::UpdateMaterialProperties;
    constexpr State seen, smoke{.visibleInSmoke = true}, invisible{.invisible = true};
    // States with the seconds they last. The short ones of 0.1 break off a fade halfway, the long
    // ones let it finish, and the third and fourth turn him invisible within the smoke or just
    // after it.
    const std::vector<std::pair<State, double>> ways[] = {
        {{smoke, 1}},
        {{smoke, 0.1}, {seen, 0.1}, {smoke, 0.1}},
        {{smoke, 1}, {{.invisible = true, .visibleInSmoke = true}, 2}},
        {{smoke, 1}, {seen, 0.1}, {invisible, 2}},
        {{invisible, 2}, {smoke, 1}}};
    visual.SetEnabled(false); // the test tells what holds for him
    for (std::size_t i = 0; i < std::size(ways); ++i) {
        std::vector<std::pair<State, double>> way = ways[i];
        // Each way ends with 1.5 seconds in plain sight. They all run on the same enemy, so what
        // one leaves behind would also spoil the next.
        way.emplace_back(seen, 1.5);
        for (const auto& [state, seconds] : way)
            for (double left = seconds; left > 0; left -= Engine::World::FixedDeltaTime) {
                visual.VisualBehaviour()->UpdateMaterial(state);
                match.Step();
            }
        const Engine::MaterialPropertyBlock& look = visual.HeroSkin()->mesh->CurrentProperties();
        EXPECT_FALSE(look.GetFloat("_Power")) << i;
        // White has to be set here, as a missing colour wouldn't equal it, whereas the property
        // above has to be missing.
        EXPECT_EQ(look.GetColor("_Color"), Engine::Color::White()) << i;
    }
}

TEST_F(VisualLogicTest, AGunTakenFromWhoFellInvisibleKeepsItsColours) {
    AbstractWeapon* gun = other.weapon->PrimaryWeapon();
    const auto colour = [&] {
        return gun->GetSceneObject().GetComponentInChildren<Engine::Renderer>(true)->CurrentProperties().GetColor(
            "_Color");
    };
    const auto before = colour();
    // Long enough that the buff still holds when he dies a second later. It is the shared record
    // that changes, so this has to come before the buff is given.
    for (BuffData* buff : BuffsDataCollection::Instance().GetItems())
        if (buff->family == BuffData::Family::Invisibility)
            buff->duration = 5;
    Give(BuffData::Family::Invisibility);
    Run(1);
    // The gun must have changed along with its wearer, or there would be nothing to undo.
    ASSERT_NE(colour(), before);
    other.Health()->ForceSetValue(0, {own, DamageType::Pistol});
    // No step follows: the old colour has to be back as soon as the weapon changes hands.
    own->weapon->PickUpWeapon(gun, true);
    EXPECT_EQ(colour(), before);
}

TEST_F(VisualLogicTest, WatchersSeeMarksInTheTeamsColourAlsoOnWhoHidBefore) {
    // Set before the factory is asked. The behaviour made here is a separate one, so it gets the
    // mesh by hand and is updated in place of the one that the visuals already have.
    LocalSettings::Instance().IsSpectator = true;
    visual.SetEnabled(false); // the test tells what holds for him
    const auto behaviour = CharacterLogic::VisualBehaviourFactory::GetVisualBehaviour(visual);
    behaviour->AddRenderers({{.renderer = visual.HeroSkin()->mesh}});
    // Hidden, plain, then marked, for 1.5 seconds each, so that the mark comes after a complete
    // fade out and back.
    for (const CharacterLogic::VisualBehaviour::UpdateMaterialProperties& state :
         std::initializer_list<CharacterLogic::VisualBehaviour::UpdateMaterialProperties>{
             {.invisible = true}, {}, {.marked = true}})
        for (double left = 1.5; left > 0; left -= Engine::World::FixedDeltaTime) {
            behaviour->UpdateMaterial(state);
            match.Step();
        }
    EXPECT_EQ(visual.HeroSkin()->mesh->CurrentProperties().GetColor("_OutlineColor"), behaviour->MarkTargetColor());
    // The team's colour must differ from white, or the check before would accept an outline that
    // nobody coloured.
    EXPECT_NE(behaviour->MarkTargetColor(), Engine::Color::White());
}

TEST_F(VisualLogicTest, TheShadowBelowWhoIsInTheAirGivesNoInvisibleEnemyAway) {
    // Lifts him anew in every call, because he falls meanwhile. From 9 up he is still in the air
    // after 0.8 seconds: at 9.81 a second squared he drops about 3.1.
    const auto isShadowSeen = [&] {
        Put(other, 10);
        other.GetTransform().SetPosition(other.WorldPosition() + Vector3::Up() * 9);
        Run(0.8);
        return other.GetSceneObject().GetComponentInChildren<Engine::Projector>(true)->IsEnabled();
    };
    EXPECT_TRUE(isShadowSeen());
    for (BuffData* buff : BuffsDataCollection::Instance().GetItems())
        if (buff->family == BuffData::Family::Invisibility)
            buff->duration = 5;
    Give(BuffData::Family::Invisibility);
    Run(1);
    EXPECT_FALSE(isShadowSeen());
}

TEST_F(VisualLogicTest, WhoGetsIntoASeatFromTheAirHasNoShadowBelowIt) {
    const auto isFlying = [&] {
        Run(0.1);
        return other.battleLogic->sync.isBlobVisible;
    };
    other.GetTransform().SetPosition(other.WorldPosition() + Vector3::Up() * 3);
    EXPECT_TRUE(isFlying());
    // He is still above the ground, so it is the disabled controller and not a landing that ends
    // it.
    other.PBController()->SetEnabled(false); // as seats do
    EXPECT_FALSE(isFlying());
}

TEST_F(VisualLogicTest, WhatAbilitiesShowOnTheBackGivesNoInvisibleEnemyAway) {
    for (BuffData* buff : BuffsDataCollection::Instance().GetItems())
        if (buff->family == BuffData::Family::Invisibility)
            buff->duration = 3;
    constexpr std::pair<int, const char*> shown[] = {{37, "Lid"}, {14, "StaticSparks"}};
    for (const auto& [id, part] : shown) {
        SCOPED_TRACE(part);
        // Looks for the part by its name within 3 units of him, which leaves out things of the
        // same name elsewhere on the range.
        const auto isSeen = [&, part = part] {
            return std::ranges::any_of(Engine::Scenes::FindObjects<Engine::Transform>(), [&](const auto* thing) {
                return thing->GetSceneObject().name == part &&
                       Vector3::Distance(thing->Position(), other.WorldPosition()) < 3;
            });
        };
        CharacterSpawnData::Ability order;
        order.id = Data::AbilityId(id);
        AbstractAbility* ability = AbstractAbility::Spawn(other, order, nextId);
        other.firstAbility->ReplaceAbility(ability);
        ability->Enable();
        Run(1);
        EXPECT_TRUE(isSeen());
        Give(BuffData::Family::Invisibility);
        // The buff lasts 3 seconds: at 1.5 he is hidden, and after 3 more, at 4.5, it has run out
        // and the part is back. So the next ability starts with a visible enemy.
        Run(1.5);
        EXPECT_FALSE(isSeen());
        Run(3);
        EXPECT_TRUE(isSeen());
    }
}

TEST_F(VisualLogicTest, WhatTalentsPutOnGoesWithWhoWearsIt) {
    const TalentTreeData& talents = *TalentTreesDataCollection::Instance().GetItems().front();
    talents.GetNode(0)->Talents()[0].ApplyModificators(other, ModificatorApplicability::OnStart, nextId);
    const Engine::SceneObject& armband = visual.FindBone("LeftArm")->Find("RedArmband")->GetSceneObject();
    EXPECT_TRUE(armband.IsActiveSelf());
    // Poses the animators first, since the armband hangs on a bone and its height is right only
    // after that. Measured from the character's own position.
    const auto height = [&] {
        Engine::Animator::PoseAll();
        return armband.GetTransform().Position().y - other.WorldPosition().y;
    };
    EXPECT_NEAR(height(), 1.4, 0.05) << "at the arm";
    PlayerActionInput crouch;
    crouch.crouchButton = true;
    // The crouch must take the armband down with the arm, from about 1.4 to below 1.1. One fixed
    // to the character would stay up.
    other.input->ApplyActionInput(crouch);
    Run(1);
    EXPECT_LT(height(), 1.1);
    other.fallLogic->Fall({}, 1);
    Run(0.5);
    EXPECT_FALSE(armband.IsActiveSelf()) << "it floats above who lies";
    // It comes back by itself when he is up again; nothing puts the talent on a second time.
    EXPECT_TRUE(match.RunUntil([&] { return armband.IsActiveSelf(); }, 10));
}

TEST_F(VisualLogicTest, WhoHoldsTheBodyLosesItWhenItJumps) {
    // A count below zero is taken as zero, so one release too many can't cancel a later hold.
    body.SetGravityAffectorsCount(-1);
    EXPECT_EQ(body.GravityAffectorsCount(), 0);
    body.SetGravityAffectorsCount(2);
    int told = 0;
    body.OnTeleport.Add([&](CharacterRagdoll*) { ++told; });
    body.Teleport();
    body.Teleport();
    // The first jump tells the holders and clears their count. The second finds nobody holding and
    // tells nothing.
    EXPECT_EQ(told, 1);
    EXPECT_EQ(body.GravityAffectorsCount(), 0);
}

TEST_F(VisualLogicTest, CarriedThingsTakeThePlaceOfAccessories) {
    CharacterHeroSkin& skin = *visual.HeroSkin();
    // Makes a part with a renderer and enters it in the given list as a Backpack, then hands back
    // its object to be watched.
    const auto add = [](auto& list) -> Engine::SceneObject& {
        auto& part = Engine::SceneObject::Create("Part").AddComponent<Engine::Renderer>();
        list.push_back({PickableItemType::Backpack, &part});
        return part.GetSceneObject();
    };
    const Engine::SceneObject &worn = add(skin.staticAccessories), &carried = add(skin.staticPickableVisuals);
    skin.SwitchPickableVisualState(PickableItemType::MoneyCase, false);
    EXPECT_TRUE(worn.IsActiveSelf());
    EXPECT_FALSE(carried.IsActiveSelf());
    // Both parts are entered as Backpack while the switch names the MoneyCase, and they change
    // places all the same.
    skin.SwitchPickableVisualState(PickableItemType::MoneyCase, true);
    EXPECT_FALSE(worn.IsActiveSelf());
    EXPECT_TRUE(carried.IsActiveSelf());
}

TEST_F(VisualLogicTest, MoneyFliesWheneverTheCarriedCaseScores) {
    const auto* money = own->GetSceneObject().GetComponentInChildren<CharacterMoneyCaseVisualBehaviour>(true);
    ASSERT_TRUE(money);
    const auto count = [&] {
        int found = 0;
        money->GetComponent<Engine::ParticleSystem>()->ForEachParticle([&](const auto&) { ++found; });
        return found;
    };
    // Two rounds show that the burst can be repeated. The 1.5 seconds let the particles die, so
    // the next round begins from 0 again.
    for (int tick = 0; tick < 2; ++tick) {
        EXPECT_EQ(count(), 0);
        own->visual->HeroSkin()->ProcessSceneObjectiveTickScore(PickableItemType::MoneyCase);
        EXPECT_GT(count(), 5);
        Run(1.5);
    }
    // Hidden visuals must suppress the burst, which would otherwise float in the air where he is.
    own->visual->SetVisualsActive(false);
    own->visual->HeroSkin()->ProcessSceneObjectiveTickScore(PickableItemType::MoneyCase);
    EXPECT_EQ(count(), 0) << "nobody sees who carries it";
}

TEST_F(VisualLogicTest, EverybodyAndHisBodyWearTheTeamsColourAsTheViewerSeesIt) {
    const UIConfig& colors = UIConfig::Instance();
    for (const auto& [character, color] :
         {std::pair{own, colors.lightBlueColor}, std::pair{&other, colors.orangeColor}})
        for (const CharacterHeroSkin* outfit :
             {character->visual->HeroSkin(), character->visual->Ragdoll()->Outfit()}) {
            // Asserted, because the next line takes the first element without asking.
            ASSERT_EQ(outfit->skinnedAccessories.size(), 1u);
            EXPECT_EQ(outfit->skinnedAccessories[0].part->CurrentProperties().GetColor("_Color"), color);
        }
}

TEST_F(VisualLogicTest, SkinsWithoutAHatOfTheirOwnPutOnTheDefaultOne) {
    // Builds a bare model with a head for the hat and installs the skin on it. Gives the name of
    // the hat's object, or an empty one when no hat was put on.
    const auto hatOf = [&](int id) {
        Engine::SceneObject& model = Engine::SceneObject::Create("Model");
        Engine::Transform& head = Engine::SceneObject::Create("Head", &model.GetTransform()).GetTransform();
        const CharacterHeroSkin* skin =
            CharacterHeroSkin::Install(Data::HeroSkinId(1), Data::HatId(id), model.GetTransform(), &head, true);
        return skin->hatGeometry ? skin->hatGeometry->GetSceneObject().name : "";
    };
    // Hat 0 stands for no choice and gives the default, 2 is a real one, and an unknown 999 gives
    // none, with a complaint and without falling back to the default.
    EXPECT_EQ(hatOf(0), "Castor");
    EXPECT_EQ(hatOf(2), "Helmet");
    // Cleared so that the complaint found below can only come from the unknown hat.
    match.complaints.clear();
    EXPECT_EQ(hatOf(999), "");
    EXPECT_THAT(match.complaints, testing::Contains("Hat initialization failed: no data found for 999 hat"));
}

// Or he would be invisible to whoever joins a match that began before newer configuration came.
TEST_F(VisualLogicTest, WhoWearsWhatNewerConfigurationLacksIsSeenAllTheSame) {
    Engine::SceneObject& model = Engine::SceneObject::Create("Model");
    // Skin 999 has no record, and no head is given either. Still a skin with a mesh has to come
    // back, never null.
    const CharacterHeroSkin* skin =
        CharacterHeroSkin::Install(Data::HeroSkinId(999), {}, model.GetTransform(), nullptr, true);
    ASSERT_TRUE(skin);
    EXPECT_TRUE(skin->mesh);
}
