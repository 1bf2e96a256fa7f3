/*
 * Plays battle royale matches on an island level and checks their rules: places and victory, the
 * shrinking zone, loot boxes, what the fallen leave, bots, the screen and what online clients see.
 * Tests on the still fixture place characters and call the game logic directly; those played by
 * hand press keys and read the widgets; the online ones change the battle on the server and
 * compare what clients hold. Typically a test sets up a state, lets simulated time run and then
 * asserts, so the lengths of the runs matter as much as the calls. Several tests first switch off
 * or kill the bots, because these would open the same boxes.
 */
#include "abilities/AbstractAbility.h"
#include "battle/BattleUIHelper.h"
#include "battle/PlayedByHand.h"
#include "battle/StillMatch.h"
#include "battle/loot/LootItem.h"
#include "battle/royale/BattleRoyaleGameLogic.h"
#include "battle/royale/SafeZone.h"
#include "bots/AIConfig.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/BattleRoyaleCharacterLogic.h"
#include "characters/HealthLogic.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "content/loot/LootData.h"
#include "content/weapons/CollectibleWeaponData.h"
#include "core/audio/Ears.h"
#include "core/text/TextsManager.h"
#include "engine/assets/Assets.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/SceneView.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Application.h"
#include "session/GameMessages.h"
#include "session/OnlineMatch.h"
#include "ui/Menus.h"
#include "ui/battle/HudPerksView.h"
#include "ui/battle/buttons/ButtonHint.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/battle/loot/ChooseLootView.h"
#include "ui/battle/loot/LootUiView.h"
#include "ui/battle/loot/WeaponComparisonView.h"
#include "ui/options/ControlMappingScreenTab.h"
#include "ui/widgets/text/CustomText.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/Explodable.h"
#include "weapons/WeaponTriggers.h"
#include "weapons/missiles/GasCloud.h"

#include <cmath>
#include <map>
#include <set>

using namespace Game;
using ReasonGone = BattleRoyaleGameLogic::Result::ReasonGone;

namespace {

// Shared by the offline fixtures and tests below. The menu and online tests choose their level by
// LevelId 37 instead, so a change of this name does not reach them.
constexpr std::string_view level = "IslandRoyale";

// Gives the tests short ways to the rules, the places and the winner of a running match. The
// characters stand in "others" and are addressed by index, so a test decides who falls by counting
// through that list.
struct BattleRoyaleTest : StillMatch {
    BattleRoyaleTest() : StillMatch(level) {}
    // The cast is unchecked: it holds only as long as the level runs with battle royale rules.
    // With other rules the behaviour would be undefined, and no test would fail cleanly.
    BattleRoyaleGameLogic& Rules() { return static_cast<BattleRoyaleGameLogic&>(*match.Battle().GameLogic()); }
    // The place comes back through an out parameter. For somebody who still stands the tests
    // expect 0, so 0 reads as "no place yet" and real places begin at 1.
    int PlaceOf(const Character& character) {
        BattleRoyaleGameLogic::Result result;
        Rules().TryGetPlayerResult(character.Player->id, result);
        return result.position;
    }
    TeamId Winner() { return Rules().GetWinner(match.Battle().GetPlayers()); }
    void Arm(Character& bot) {
        int id = 0;
        // Walks up the loot ids from 0 and stops at the first primary weapon. The data is
        // dereferenced at each step, so the ids before that weapon must have data without a gap.
        while (UniversalLootId(id).GetData()->Type() != Loot::LootType::PrimaryWeapon)
            ++id;
        Loot::LootItem weapon(*UniversalLootId(id).GetData());
        Run(0.1); // until it is there
        weapon.GiveLoot(bot);
    }
};

} // namespace

// A place is the number of those who stood just before that moment. The first to fall among 15
// gets 15; then two fall out of 14 at the same moment and both get 14; the last loser falls out of
// two and gets 2. The survivor has no place until nobody else is left, and then gets 1.
TEST_F(BattleRoyaleTest, TheLastOneWinsAndWhoFallTogetherShareAPlace) {
    ASSERT_EQ(others.size(), 15u);
    EXPECT_EQ(Rules().PlayersLeft(), 15);
    Kill(*others[14], others[0]);
    // Time has to pass between two falls to make them two moments. Without this step the next ones
    // would fall together with the first and share its place.
    Run(0.05);
    Kill(*others[13], nullptr);
    // Number 12 is his own killer and number 13 had none. No time runs between the two, so they
    // fall together, and neither way of dying changes the place.
    Kill(*others[12], others[12]);
    EXPECT_EQ(PlaceOf(*others[14]), 15);
    EXPECT_EQ(PlaceOf(*others[13]), 14);
    EXPECT_EQ(PlaceOf(*others[12]), 14);
    EXPECT_EQ(PlaceOf(*others[0]), 0);
    for (int i = 11; i > 0; --i) {
        // Asked before the kill of this round. In the last round, with i at 1, two are still
        // standing, so nobody may have won yet.
        EXPECT_EQ(Winner(), TeamId::NONE);
        Run(0.05);
        Kill(*others[i], others[0]);
    }
    EXPECT_EQ(Winner(), others[0]->Team());
    EXPECT_EQ(PlaceOf(*others[0]), 1);
    EXPECT_EQ(PlaceOf(*others[1]), 2);
}

// Start places are checked against the loot boxes as well as against each other: a box must be
// within 12 units and no other character within 40, so that nobody loses the race to his first box
// at the start.
TEST_F(BattleRoyaleTest, EverybodyBeginsAtABoxOfHisOwnFarFromTheOthers) {
    const auto countNear = [this](const Engine::Vector3& place, float distance) {
        return std::ranges::count_if(others, [&](const Character* other) {
            return Engine::Vector3::Distance(other->WorldPosition(), place) < distance;
        });
    };
    for (const Character* own : others) {
        const Engine::Vector3 place = own->WorldPosition();
        // The count includes the character himself, at distance 0, so 1 means that he is alone.
        // The coordinates are printed to find the start place on the level when this fails.
        EXPECT_EQ(countNear(place, 40), 1) << place.x << ", " << place.z;
        EXPECT_TRUE(std::ranges::any_of(
            Rules().LootBoxes(),
            [&](const auto* box) { return Engine::Vector3::Distance(box->WorldPosition(), place) < 12; }))
            << place.x << ", " << place.z;
    }
}

// Twelve fall and three are left when the clock runs out. They count as fallen together, so each
// would hold place 3, which is checked for one of them. ZOMBIE is the winner that stands for
// nobody, unlike NONE, which the rules return while the match is undecided.
TEST_F(BattleRoyaleTest, NobodyWinsWhenTheLastOnesFallTogetherOrTimeRunsOut) {
    for (std::size_t i = 3; i < 15; ++i)
        Kill(*others[i], others[0]);
    // Slightly more than the duration, so that the clock is surely past the end and not just at
    // it.
    SetTime(Rules().GameDuration() + 0.015);
    EXPECT_EQ(Winner(), TeamId::ZOMBIE);
    EXPECT_EQ(PlaceOf(*others[1]), 3);
}

// Ties two settings together: the duration of the match and the sum of the phases. If somebody
// lengthens a phase, the duration has to grow with it, or the clock would end the match before the
// closed zone could decide it.
TEST_F(BattleRoyaleTest, TheClockLeavesTimeToOutliveTheOthersWhenTheZoneHasClosed) {
    const BattleRoyaleData& data = *Rules().Data();
    float closed = 0;
    for (const auto& phase : data.phases)
        closed += phase.duration;
    constexpr float withMedkits = 45; // seconds that somebody lives outside
    EXPECT_GT(static_cast<float>(Rules().GameDuration()), closed + withMedkits);
}

// Everybody starts in a place of his own, inside a zone that shrinks within itself and hurts outside.
TEST_F(BattleRoyaleTest, TheZoneShrinksAndHurts) {
    // Each pair is compared, in both orders. The test for identity comes first because the
    // distance of a character to himself is 0 and would fail.
    for (const Character* one : others)
        for (const Character* other : others)
            EXPECT_TRUE(one == other || Engine::Vector3::Distance(one->WorldPosition(), other->WorldPosition()) > 3);
    // A reference, so the radius is read anew at each check. The settings of the phases below are
    // copied instead, because the current phase moves on while the test still needs the old
    // numbers.
    const BattleRoyale::SafeZone& zone = Rules().SafeZone();
    const float first = zone.CurrentRadius();
    const auto arming = Rules().CurrentPhaseSettings();
    Run(arming.duration / 2);
    // The radius goes evenly from its start to the target, so after half the time it is the mean
    // of both. From 100 to 60, for example, it would be 80 here.
    EXPECT_NEAR(zone.CurrentRadius(), (first + arming.targetZoneRadius) / 2, 0.5f);
    EXPECT_LT(zone.sync.endRadius, first) << "he sees where to go next";
    // The rest of the first phase and a moment more, so that the settings read next are those of
    // the second phase.
    Run(arming.duration / 2 + 0.1);
    const auto phase = Rules().CurrentPhaseSettings();
    for (const Character* one : others)
        EXPECT_TRUE(zone.Contains(one->WorldPosition())) << "he has had time to arm himself";
    Run(phase.duration + 1);
    // The run above went about one second into the third phase, which has index 2 and already
    // shrinks further. The tolerance of 1 leaves room for that.
    EXPECT_NEAR(zone.CurrentRadius(), phase.targetZoneRadius, 1);
    // A circle lies within another if the distance of the centres plus its own radius is no more
    // than the other radius. The first zone is taken to be centred on the origin, so the length of
    // the new centre's position is that distance.
    EXPECT_LE(Engine::Vector3::Distance(zone.sync.startPosition, {}) + phase.targetZoneRadius, first + 0.1f);
    EXPECT_EQ(Rules().CurrentPhaseIndex(), 2);

    Character& outside = *others[3];
    // Points from the zone's centre to the origin of the world. He is put 6 units beyond the edge
    // on that side, where he stands nearer to the middle of the island than on the far side. The
    // centre must not lie exactly on the origin, since a zero vector has no direction.
    const Engine::Vector3 inland = (Engine::Vector3() - zone.WorldPosition()).Normalized();
    outside.GetTransform().SetPosition(zone.WorldPosition() + inland * (zone.CurrentRadius() + 6));
    // Filled up first, because the expected loss below is a share of full health. Earlier damage
    // would otherwise make the numbers disagree.
    outside.Health()->SetValue(outside.Health()->GetMaxValue(), {});
    const int before = outside.Health()->GetValue();
    Run(2);
    EXPECT_FALSE(outside.battleRoyaleLogic->InSafeZone());
    // The damage setting is used as a fraction per second, in spite of its name. With 0.05 and 100
    // points of health, two seconds outside would cost 10.
    EXPECT_NEAR(before - outside.Health()->GetValue(),
                2 * Rules().CurrentPhaseSettings().zoneDamagePercent * static_cast<float>(before), 3);
    // He is still outside when the battle ends in favour of his team. The health is read after
    // that, so that whatever he loses in the next second would show.
    match.Battle().FinishBattle(outside.Team());
    const int left = outside.Health()->GetValue();
    Run(1);
    EXPECT_EQ(outside.Health()->GetValue(), left) << "the winner lives to see his victory";
}

// The match is already in its second phase, index 1, when it gets data with a single phase, whose
// last index is 0. The old index no longer fits, and the rules have to stay on the last phase
// there is, even after three times its duration.
TEST_F(BattleRoyaleTest, ItGoesOnWhenANewConfigurationHasFewerPhases) {
    Run(Rules().CurrentPhaseSettings().duration + 1);
    BattleRoyaleData fewer;
    fewer.phases = {Rules().CurrentPhaseSettings()};
    fewer.phases[0].zoneDamagePercent = 0; // nobody falls meanwhile
    Rules().SetupData(&fewer);
    Run(fewer.phases[0].duration * 3);
    // Addresses are compared, not values: the rules must read the very data that they were given.
    // A copy of the settings with equal numbers would fail here.
    EXPECT_EQ(&Rules().CurrentPhaseSettings(), &fewer.phases[0]);
}

TEST_F(BattleRoyaleTest, WhoeverIsThrownPastABoxOpensItOnTheGroundAndCanBeHitThere) {
    const auto& box = *Rules().LootBoxes()[0];
    Character& thrown = *others[0];
    // In the air, 1.2 units above the box and as far beside it, as if an explosion had thrown him.
    // Entering has to bring him down to the height of the box, or he would hang there while he
    // searches it.
    thrown.GetTransform().SetPosition(box.WorldPosition() + Engine::Vector3(0, 1.2f, 1.2f));
    thrown.controllable->EnterControllable(*box.GetSceneObject().GetComponentInChildren<ControllableEntrance>(), true);
    // He has the box as his current one at once, while being inside is asked only after some time
    // has run. The two are different states: he can be on his way in without being inside.
    ASSERT_EQ(thrown.CurrentControllable(), &box);
    EXPECT_NEAR(thrown.WorldPosition().y, box.WorldPosition().y, 0.1f);
    Run(1);
    Character& rival = *others[1];
    rival.GetTransform().SetPosition(thrown.WorldPosition() + Engine::Vector3(0, 0.1f, 4));
    // The rival stands 4 units further along z, so 180 degrees turn him back towards the box and
    // the one who opens it.
    PlayerInput towardsHim;
    towardsHim.direction = 180;
    rival.input->ApplyInput(towardsHim);
    rival.weapon->SetCanUseWeapon(false);
    EXPECT_TRUE(match.RunUntil([&] { return thrown.Health()->LastImpactDealer.character == &rival; }, 4));
    EXPECT_EQ(thrown.InsideControllable(), &box);
    // The box leaves while somebody is inside. He has to be released from it, since he can't stay
    // bound to a thing that is 9 units away.
    box.GetTransform().SetPosition(box.WorldPosition() + Engine::Vector3(0, 0, 9));
    Run(2);
    EXPECT_FALSE(thrown.CurrentControllable()) << "somebody threw it away";
}

// A player opens the rarest box with his key, takes a weapon with the same one, falls, and a bot takes it out of what
// he left.
TEST(BattleRoyale, ABoxGivesAWeaponThatTheNextOneInherits) {
    PlayedByHand play(level);
    BattleManager& battle = play.match.Battle();
    auto& rules = static_cast<BattleRoyaleGameLogic&>(*battle.GameLogic());
    // Nobody else is to act in this match. A bot could open the box first, or shoot the player
    // while he reads the cards.
    for (const auto& player : battle.GetPlayers())
        player->aiControlled = false;
    Character& own = play.Own();
    BattleRoyale::BattleRoyaleLootBox& box = *rules.LootBoxes().back();
    EXPECT_EQ(own.weapon->PrimaryWeapon(), nullptr);
    // A box is entered from the side opposite to its forward direction; 0.9 units are close enough
    // to reach it. The heir is put there, while the player below comes from the other side on
    // purpose.
    const auto standAt = [](Character& character, const Controllable& target) {
        character.GetTransform().SetPosition(target.WorldPosition() - target.GetTransform().Forward() * 0.9f);
    };
    const auto light = [&] {
        const auto* beam = box.GetTransform().Find("Light")->GetComponent<Engine::Renderer>();
        return beam->CurrentProperties().GetFloat("_AlphaPower");
    };
    EXPECT_EQ(light(), 1);
    // From the forward side, 180 degrees would face the box squarely. With 150 he looks 30 degrees
    // past it, so the check further down can tell his own direction from one that the box gave
    // him.
    const float look = box.GetTransform().Rotation().Yaw() + 150; // he comes from behind it
    own.GetTransform().SetPosition(box.WorldPosition() + box.GetTransform().Forward() * 0.9f);
    play.TurnTo(look);
    // Must come before the box is opened, as the seed decides what is drawn. Whatever else draws
    // from the same generator in between changes the offer, and the assertion on the weapon then
    // fails although the rules are right.
    Engine::Random::Rules().Seed(3); // a rifle is among the three things
    play.Run(0.3);
    play.Press(Engine::Key::F);
    const auto offered = [&] {
        return play.screen->GetSceneObject().GetComponentsInChildren<UI::LootUiView>();
    };
    ASSERT_TRUE(play.RunUntil([&] { return offered().size() == 3; }, 3));
    const auto choices = offered();
    const auto weapon = std::ranges::find_if(choices, [](const UI::LootUiView* view) {
        return view->LootId().GetData()->Type() == Loot::LootType::PrimaryWeapon;
    });
    // A weapon must not just be offered but come first, because the first card is the one that a
    // second press of the key takes.
    ASSERT_EQ(weapon, choices.begin()) << "who has none takes it in haste";
    const auto* comparison = (*weapon)->GetSceneObject().GetComponentInChildren<UI::WeaponComparisonView>();
    const auto arrows = comparison->GetSceneObject().GetComponentsInChildren<Engine::UIImage>();
    EXPECT_TRUE(arrows[0]->IsEnabled()) << "any weapon is better than none";
    const UniversalLootId chosen = (*weapon)->LootId();
    play.Run(0.3); // he looks first
    // Right and left again end on the first card, so the key takes the weapon found above. It is
    // the same key that opened the box.
    for (const auto key : {Engine::Key::RightArrow, Engine::Key::LeftArrow, Engine::Key::F})
        play.Press(key);
    // Two things are awaited: that he has the weapon and that he is out of the box. The weapon
    // alone could arrive while he is still inside, and the checks of hands and view would come too
    // early.
    ASSERT_TRUE(play.RunUntil([&] { return own.weapon->PrimaryWeapon() && !own.InsideControllable(); }, 4));
    const Data::WeaponId taken = own.weapon->PrimaryWeapon()->Id;
    EXPECT_EQ(taken, chosen.GetData()->Weapon().id);
    play.Run(1);
    EXPECT_EQ(own.weapon->ActiveWeapon(), own.weapon->PrimaryWeapon()) << "in his hands";
    EXPECT_EQ(light(), 0) << "nobody needs to find it any more";
    const auto isTold = [&](const std::string& message) {
        return std::ranges::any_of(play.screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>(),
                                   [&](const auto* text) { return text->GetText() == message; });
    };
    EXPECT_TRUE(isTold("Stay in the zone and outlive everybody.\n"
                       "You can reload only a few times. Boxes have ammunition."));
    // Angles wrap, and the sum above may exceed 360. A yaw of 270 gives 420, which is the same
    // direction as 60; DeltaAngle compares them as such, where a plain subtraction would report
    // 360.
    EXPECT_NEAR(Engine::Mathf::DeltaAngle(look, own.input->Direction()), 0, 2) << "he looks where he looked before";
    // A reference into the weapon, so writing to it changes the clip itself. It holds only as long
    // as this weapon exists, which is until the player falls and his things pass on.
    int& rounds = own.weapon->PrimaryWeapon()->syncData.ammoAmount;
    rounds = 1;
    own.weapon->SwitchToSecondary(false);
    play.Run(4);
    EXPECT_EQ(rounds, 1) << "magazines have to be found";
    // Reads from right to left: first no reloads are left, then the clip is emptied through the
    // reference. Both are needed, since one reload would fill the clip again.
    rounds = own.weapon->PrimaryWeapon()->syncData.reloadCount = 0;
    own.weapon->SwitchToPrimary(false);
    play.Run(3);
    // He had switched to the empty gun himself. The game must bring the other weapon back and tell
    // him why.
    EXPECT_EQ(own.weapon->ActiveWeapon(), own.weapon->SecondaryWeapon());
    EXPECT_TRUE(isTold("Your gun is empty. Boxes have ammunition and guns."));

    // The pointer to the member serves as the condition, so this is the first bot in the list. The
    // result is dereferenced unchecked and needs at least one bot in the match.
    Character& heir = *std::ranges::find_if(battle.GetPlayers(), &BattleManager::Player::isBot)->get()->ActiveAvatar();
    own.Health()->SetValue(0, {&heir, DamageType::Pistol});
    play.Run(2);
    const auto left = Engine::Scenes::FindObjects<BattleRoyale::PostMortemBox>();
    ASSERT_EQ(left.size(), 1u);
    EXPECT_NEAR(left[0]->WorldPosition().y, own.WorldPosition().y, 0.1f) << "it lies on the ground";
    standAt(heir, *left[0]);
    play.Run(0.3);
    heir.controllable->EnterControllable(false);
    // Nobody chooses for the heir. That he ends up with the same weapon id shows that the box held
    // what the fallen carried and no new draw.
    ASSERT_TRUE(play.RunUntil([&] { return heir.weapon->PrimaryWeapon() != nullptr; }, 5));
    EXPECT_EQ(heir.weapon->PrimaryWeapon()->Id, taken);
}

TEST(BattleRoyale, ABoxHasTheColourOfTheRarityThatItsTitleNames) {
    PlayedByHand play(level);
    const auto& rules = static_cast<const BattleRoyaleGameLogic&>(*play.match.Battle().GameLogic());
    // The cosine between two colours taken as vectors. It compares the hue and leaves out the
    // brightness: (0.2, 0.4, 0) and (0.4, 0.8, 0) give 1, although one is twice as bright. So a
    // lid may be darker than the colour on the screen and still match.
    const auto likeness = [](Engine::Color one, Engine::Color other) {
        const Engine::Vector3 a(one.r, one.g, one.b), b(other.r, other.g, other.b);
        return Engine::Vector3::Dot(a.Normalized(), b.Normalized());
    };
    for (const AbstractBox* box : rules.LootBoxes()) {
        const int choices = static_cast<const BattleRoyale::BattleRoyaleLootBox*>(box)->PossibleLootCount();
        const auto* lid = box->GetTransform().Find("Lid")->GetComponent<Engine::ShapeRenderer>();
        const std::initializer_list<Meta::ItemRarity> rarities{Meta::ItemRarity::Common, Meta::ItemRarity::Uncommon,
                                                               Meta::ItemRarity::Rare, Meta::ItemRarity::Legendary};
        // Yields the rarity whose colour is most like that of the lid, not a measure of how like
        // it is. A box with three choices has to come out as Rare, one with another count as
        // Uncommon.
        EXPECT_EQ(std::ranges::max(rarities, {},
                                   [&](Meta::ItemRarity rarity) {
                                       return likeness(lid->color,
                                                       UIConfig::Instance().GetRarityColorSet(rarity).color);
                                   }),
                  choices == 3 ? Meta::ItemRarity::Rare : Meta::ItemRarity::Uncommon);
    }
}

// Draws a hundred offers of three for one player. Levels of a weapon are different loot but share
// the weapon's id, so an id that turns up twice within one offer means the same weapon in two
// levels. Between two offers it may repeat.
TEST(BattleRoyale, NoBoxOffersOneWeaponInTwoLevels) {
    PlayedByHand play(level);
    const auto& rules = static_cast<const BattleRoyaleGameLogic&>(*play.match.Battle().GameLogic());
    std::set<int> all;
    for (int box = 0; box < 100; ++box) {
        std::set<int> weapons;
        for (const UniversalLootId& id :
             rules.LootManager()->GetPlayerDropStorage(play.Own().Player->id)->GetPossibleLoot(3, 0))
            if (const Data::WeaponId weapon = id.GetData()->Weapon().id; weapon.IsValidValue())
                EXPECT_TRUE(weapons.insert(weapon.Value()).second) << weapon.Value();
        all.merge(weapons);
    }
    // Guards the check above: if the draws gave no weapons, or the same few each time, it would
    // pass without having tested much.
    EXPECT_GT(all.size(), 5u);
}

TEST(BattleRoyale, NobodyFindsWhatIsOfNoUseToHim) {
    PlayedByHand play(level);
    auto& rules = static_cast<BattleRoyaleGameLogic&>(*play.match.Battle().GameLogic());
    Loot::PlayerDropStorage& storage = *rules.LootManager()->GetPlayerDropStorage(play.Own().Player->id);
    Loot::PlayerDropStorage::Offer lastFound;
    // Asks for an offer 200 times and reports whether the wanted thing was in one of them. For
    // things that should be absent this rests on chance: 200 draws without it are taken as proof.
    // Kinds without an ability are found with the default id, which theirs has to equal.
    const auto isFound = [&](Loot::LootType type, Data::AbilityId ability = {}) {
        int found = 0;
        for (int i = 0; i < 200; ++i) {
            rules.LootManager()->GetPossibleLootForPlayer(play.Own().Player->id, *rules.LootBoxes().front());
            for (Loot::LootDropElement* offered : storage.LastOffer()) {
                const Loot::ILootData& loot = *offered->Item()->LootId().GetData();
                if (loot.Type() == type && loot.Ability().id == ability) {
                    // Overwritten only by a hit. A later search that finds nothing leaves the
                    // earlier offer in place, and the last check on grenades depends on that: it
                    // asks for the old offer again after he has got the ability.
                    lastFound = {offered};
                    ++found;
                }
            }
        }
        return found > 0;
    };
    AbstractAbility& kits = *play.Own().secondAbility->OriginalAbility();
    // One below the full stack there is still use for a medpack, and with the full stack there is
    // none. The two checks stand on either side of that limit.
    kits.syncData.currentCount = kits.StackCount() - 1;
    EXPECT_TRUE(isFound(Loot::LootType::Medpack));
    kits.syncData.currentCount = kits.StackCount();
    EXPECT_FALSE(isFound(Loot::LootType::Medpack));

    const Data::AbilityId grenades(1);
    // An old offer is filtered by what the player has now. While he lacks the grenades, it comes
    // back as it was; once he carries them, nothing of it is left.
    const auto isThereAgain = [&] {
        return !storage.OfferAgain(lastFound, play.Own()).empty();
    };
    EXPECT_TRUE(isFound(Loot::LootType::Ability, grenades));
    EXPECT_TRUE(isThereAgain());
    int networkId = 1500;
    play.Own().firstAbility->ReplaceAbility(AbstractAbility::Spawn(play.Own(), {.id = grenades}, networkId));
    EXPECT_FALSE(isFound(Loot::LootType::Ability, grenades));
    EXPECT_FALSE(isThereAgain()) << "in a box that he has looked into before";

    // Ammunition is reloads, and fills no clip.
    const Loot::LootItem ammo(*LootIdExtensions::GetData(Data::LootId(9)));
    AbstractWeapon& gun = *play.Own().weapon->ActiveWeapon();
    gun.ReloadCountMax = 4;
    gun.syncData.ammoAmount = 1;
    // With 4 of 4 reloads the ammunition is in vain although the clip holds one round. With 3 of 4
    // it is of use. So the reloads decide, not the rounds.
    gun.syncData.reloadCount = gun.ReloadCountMax;
    EXPECT_TRUE(ammo.IsInVainFor(play.Own()));
    --gun.syncData.reloadCount;
    EXPECT_FALSE(ammo.IsInVainFor(play.Own()));
}

// Hands each bot loot until his storage has no more, and looks at both weapons after each time.
// The loop ends only because every request uses up some of the storage.
TEST_F(BattleRoyaleTest, BotsTakeOnlyGunsThatFireByThemselves) {
    int guns = 0;
    for (const auto& player : match.Battle().GetPlayers())
        while (player->isBot && Rules().LootManager()->GetPlayerDropStorage(player->id)->HasLoot()) {
            Character& bot = *player->ActiveAvatar();
            Rules().LootManager()->RequestLootFor(bot, {}, *Rules().LootBoxes().front());
            for (const AbstractWeapon* weapon : {bot.weapon->PrimaryWeapon(), bot.weapon->SecondaryWeapon()})
                EXPECT_FALSE(weapon && weapon->IsManualShooting()) << weapon->name;
            // Counts requests, whatever they gave. The check at the end thus shows that the loop
            // has run for the bots at all and did not pass over empty storages.
            ++guns;
        }
    EXPECT_GT(guns, 14);
}

TEST_F(BattleRoyaleTest, ABotLeavesTheGapBetweenTwoCrates) {
    const Engine::Vector3 gap{6.5f, 0, 47.9f}; // no way begins there, and the nearest one lies behind them
    Character& bot = *others[3];
    bot.GetTransform().SetPosition(gap);
    // The bot is switched on only after he has been put into the gap, so that his first look for a
    // way begins there. More than 3 units away within 20 seconds counts as having got out.
    bot.Player->aiControlled = true;
    EXPECT_TRUE(match.RunUntil([&] { return Engine::Vector3::Distance(bot.WorldPosition(), gap) > 3; }, 20));
}

namespace {

// Nobody disturbs him there.
struct BeforeABox : PlayedByHand {
    // The members below are initialised before this body runs, so the box can be used here
    // already. Bots are switched off first, because going to the box lets time pass in which they
    // would act.
    BeforeABox() : PlayedByHand(level) {
        for (const auto& player : match.Battle().GetPlayers())
            player->aiControlled = false;
        GoBefore(box);
    }
    void GoBefore(const AbstractBox& where) {
        Own().GetTransform().SetPosition(where.WorldPosition() - where.GetTransform().Forward() * 0.9f);
        // Lets the game notice that he stands at the box. The key pressed next would otherwise
        // find nothing to open.
        Run(0.3);
    }
    // With one on which he has put the use of things elsewhere, and perhaps walking, too.
    void TakeGamepad(const char* use, const char* walk = nullptr) {
        // The gamepad has to be known before its bindings are changed, hence the short run between
        // both.
        Engine::Input::TellGamepad(1, "Gamepad");
        Run(0.1);
        namespace Action = MappedConstants::Action;
        // Changes the live map of the gamepad. For the use of things only the element is
        // exchanged; for walking the whole binding is replaced, so that nothing else of the old
        // one remains and a plain button moves him forward.
        for (auto& binding : UI::KeyboardMouseInputMapper::MapOf(Engine::ControllerType::Gamepad)->elements)
            if (binding.actionId == Action::ContextAction)
                binding.element = use;
            else if (walk && binding.actionId == Action::MoveForward)
                binding = {Action::MoveForward, walk};
    }
    // What he has been recorded as taking, in the order primary weapon, secondary weapon, ability.
    // Tests ask whether a thing is among the three, so they need not know its kind.
    std::vector<UniversalLootId> Found() {
        const auto& has = Own().battleRoyaleLogic->syncData;
        return {has.PrimaryWeaponLootId, has.SecondaryWeaponLootId, has.AbilityLootId};
    }
    // The order of these members counts: the boxes are reached through the rules, which must be
    // initialised first. The last and the first box of the list serve as two different ones.
    const BattleRoyaleGameLogic& rules = static_cast<BattleRoyaleGameLogic&>(*match.Battle().GameLogic());
    const AbstractBox &box = *rules.LootBoxes().back(), &other = *rules.LootBoxes().front();
};

} // namespace

// Who came running may stop first.
TEST(BattleRoyale, WhoeverOpenedABoxCanWalkOn) {
    BeforeABox play;
    // The key is held from before the box opens. Held on, it must not lead him out, which is
    // checked after a second; released and pressed anew, it has to. Otherwise whoever arrives
    // running would lose the box at once.
    play.Hold(Engine::Key::S, true);
    play.Press(Engine::Key::F);
    ASSERT_TRUE(play.RunUntil(
        [&] { return !play.screen->GetSceneObject().GetComponentsInChildren<UI::LootUiView>().empty(); }, 3));
    play.Run(1);
    EXPECT_TRUE(play.Own().InsideControllable());
    play.Hold(Engine::Key::S, false);
    play.Run(0.2);
    play.Hold(Engine::Key::S, true);
    play.Run(3);
    EXPECT_FALSE(play.Own().InsideControllable());
    EXPECT_GT(Engine::Vector3::Distance(play.Place(), play.box.WorldPosition()), 2);
}

// Also when he has looked into another one meanwhile.
TEST(BattleRoyale, WhoeverTakesNothingFindsTheSameInTheBoxAgain) {
    BeforeABox play;
    std::vector<UniversalLootId> first, others, again;
    // An assertion that fails in here leaves only the lambda, and the test goes on. That is why
    // the number of things found is asserted again outside.
    const auto open = [&](std::vector<UniversalLootId>& found) {
        play.Press(Engine::Key::F);
        play.Run(2);
        ASSERT_TRUE(play.Own().InsideControllable());
        for (const auto* card : play.screen->GetSceneObject().GetComponentsInChildren<UI::LootUiView>())
            found.push_back(card->LootId());
    };
    play.Press(Engine::Key::F);
    play.Press(Engine::Key::Escape); // he changes his mind at once
    play.Run(3);
    EXPECT_FALSE(play.Own().CurrentControllable());
    open(first);
    ASSERT_EQ(first.size(), 3u);
    Loot::PlayerDropStorage& storage = *play.rules.LootManager()->GetPlayerDropStorage(play.Own().Player->id);
    // Kept for later: the storage knows only its last offer, and opening the second box will
    // replace it.
    const Loot::PlayerDropStorage::Offer offer{storage.LastOffer().front()};
    // Moves the frame to another card before he leaves. Having looked at a card must neither take
    // it nor change the order in which the things are found again.
    const auto leave = [&] {
        play.Press(Engine::Key::D);
        play.Press(Engine::Key::Escape);
        play.Run(3);
    };
    leave();
    play.GoBefore(play.other);
    open(others);
    EXPECT_NE(others, first);
    leave();
    // By now the last offer is that of the other box. The old one has to be made current again
    // before its loot can be looked up and given to him.
    storage.OfferAgain(offer, play.Own());
    storage.GetSelectedLoot(first[0])->GiveLoot(play.Own()); // elsewhere
    // He owns this one now, so the box must leave it out and show the other two in their old
    // order.
    first.erase(first.begin());
    play.GoBefore(play.box);
    open(again);
    EXPECT_EQ(again, first);
    EXPECT_TRUE(std::ranges::any_of(play.screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>(),
                                    [](const auto* text) { return text->GetText() == "Rare box: take one"; }));
    play.Press(Engine::Key::F);
    play.Run(2);
    EXPECT_THAT(play.Found(), testing::Contains(first[0]));
    // One thing may be taken from such a box, so it does not stay unlocked although a second thing
    // was left in it.
    EXPECT_FALSE(play.box.Unlocked());
    // Escape has been pressed three times by now, and each time it led out of a box. Only outside
    // of one does the same key ask to quit, as the next press shows.
    EXPECT_FALSE(Engine::Application::IsAskedToQuit()) << "he has only left boxes";
    play.Press(Engine::Key::Escape);
    EXPECT_TRUE(Engine::Application::IsAskedToQuit()) << "there are no menus here";
}

TEST(BattleRoyale, WhatTheFallenLeftIsTakenByOneKeyWhicheverThingIsFirst) {
    BeforeABox play;
    Character& fallen =
        *std::ranges::find_if(play.match.Battle().GetPlayers(), &BattleManager::Player::isBot)->get()->ActiveAvatar();
    // Recorded as his, which is enough for them to lie in his box after he falls. Together with
    // the med kits this makes the four cards expected below.
    for (const int found : {1, 3810, 5}) // besides his med kits
        fallen.battleRoyaleLogic->UpdateSelectedLoot(UniversalLootId(Data::LootId(found)));
    fallen.Health()->SetValue(0, {&play.Own(), DamageType::Pistol});
    play.Run(2);
    play.GoBefore(*Engine::Scenes::FindObject<BattleRoyale::PostMortemBox>());
    play.Press(Engine::Key::F);
    play.Run(2);
    const auto cards = play.screen->GetSceneObject().GetComponentsInChildren<UI::LootUiView>();
    const std::size_t things = cards.size();
    ASSERT_EQ(things, 4u);
    // The right edge of a widget in the space that all of them share. Local edges could not be
    // compared, since the card and the frame around it have different parents.
    const auto end = [](const Engine::Transform& place) {
        return place.TransformPoint({place.GetComponent<Engine::RectTransform>()->GetRect().Max().x, 0, 0}).x;
    };
    EXPECT_LT(end(cards.back()->GetTransform()), end(*cards.back()->GetTransform().GetParent()->GetParent()))
        << "there is room for them";
    // Three steps to the right lead to the last of four cards. Taking begins there, so after each
    // thing the frame has to find a card that is still left, or the next press would take nothing.
    for (std::size_t i = 1; i < things; ++i)
        play.Press(Engine::Key::RightArrow);
    // He has to be inside before each of the four presses and outside after the last. The box
    // closes by itself once it is empty and not sooner.
    for (std::size_t i = 0; i < things; ++i) {
        EXPECT_TRUE(play.Own().InsideControllable());
        play.Press(Engine::Key::F);
    }
    play.Run(1);
    EXPECT_FALSE(play.Own().InsideControllable()) << "he has all of it";
}

TEST(BattleRoyale, WhoeverRunsOverWhatTheFallenLeftStaysOnTheGround) {
    BeforeABox play;
    Character& fallen =
        *std::ranges::find_if(play.match.Battle().GetPlayers(), &BattleManager::Player::isBot)->get()->ActiveAvatar();
    fallen.Health()->SetValue(0, {&play.Own(), DamageType::Pistol});
    play.Run(2);
    const Engine::Vector3 box = Engine::Scenes::FindObject<BattleRoyale::PostMortemBox>()->WorldPosition();
    // Starts 2.5 units before the box and walks along z straight over it, until he is 1.5 units
    // beyond.
    play.Own().GetTransform().SetPosition(box - Engine::Vector3::Forward() * 2.5f);
    float highest = 0;
    play.Hold(Engine::Key::W, true);
    EXPECT_TRUE(play.RunUntil(
        [&] {
            play.TurnTo(0);
            // The highest point on the way, measured from the box. Its height at the end alone
            // would not show that he had climbed on top and come down again.
            highest = std::max(highest, play.Place().y - box.y);
            return play.Place().z > box.z + 1.5f;
        },
        5));
    EXPECT_LT(highest, 0.2f);
}

TEST_F(BattleRoyaleTest, WhoeverCanCarryNoMoreMedpacksLeavesTheRestToOthers) {
    Character& finder = *others[0];
    Character& fallen = *others[1];
    // Returns a reference, so the same lambda both sets and reads the count.
    const auto medpacks = [](Character& of) -> int& {
        return of.secondAbility->OriginalAbility()->syncData.currentCount;
    };
    // Leaves room for exactly one. Of the three that the fallen had, one is taken and two remain,
    // and because something remains the box must stay unlocked for others.
    medpacks(finder) = AbstractAbility::COUNT_MAX - 1;
    medpacks(fallen) = 3;
    Kill(fallen, &finder);
    Run(2);
    auto& box = *Engine::Scenes::FindObject<BattleRoyale::PostMortemBox>();
    finder.GetTransform().SetPosition(box.WorldPosition() - box.GetTransform().Forward() * 0.9f);
    finder.controllable->EnterControllable(*box.GetSceneObject().GetComponentInChildren<ControllableEntrance>(), true);
    Run(3);
    Rules().LootManager()->OnLootSelected({UniversalLootId(Rules().Data()->medpackLootId)}, *finder.Player);
    Run(2);
    EXPECT_EQ(medpacks(finder), AbstractAbility::COUNT_MAX);
    EXPECT_EQ(medpacks(fallen), 2);
    EXPECT_TRUE(box.Unlocked());
}

// The mouse button gets a second meaning here, the use of things. The first click opens the box
// through it; the second falls beside the cards and must count as a click into nothing, so he is
// still inside after both.
TEST(BattleRoyale, AClickBesideTheCardsOfABoxTakesNothingAlsoWhenItUsesThings) {
    BeforeABox play;
    UI::KeyboardMouseInputMapper::MapOf(Engine::ControllerType::Mouse)
        ->elements.push_back({MappedConstants::Action::ContextAction, "Left Mouse Button"});
    for (int i = 0; i < 2; ++i) { // the first one opens it
        for (const bool isDown : {true, false}) {
            Engine::Input::TellMouseButton(0, isDown);
            play.Run(0.05);
        }
        play.Run(2);
        EXPECT_TRUE(play.Own().InsideControllable());
    }
}

// B closes it, also for who has put the use of things there.
TEST(BattleRoyale, ABoxShowsTheGamepadsButtonThatTakes) {
    BeforeABox play;
    play.TakeGamepad("B");
    // Two presses of 0.05 seconds with 0.7 seconds between them. The button opens the box and also
    // closes an open one, so the second press, coming this early, must not lead him out again.
    for (const bool isDown : {true, false, true, false}) { // in a hurry
        Engine::Input::TellButton(Engine::GamepadButton::East, isDown);
        play.Run(isDown ? 0.05 : 0.7);
    }
    play.Run(2);
    EXPECT_TRUE(play.Own().InsideControllable());
    const auto* hint = play.screen->GetSceneObject()
                           .GetComponentInChildren<UI::LootUiView>()
                           ->GetSceneObject()
                           .GetComponentInChildren<UI::ButtonHint>();
    ASSERT_TRUE(hint);
    // The card shows the sign for Select, not the one for the use of things, which has been moved
    // to another button. The two actions differ outside of a box, and a player would press the
    // wrong one.
    EXPECT_EQ(hint->GetSceneObject().GetComponentInChildren<Engine::UIImage>()->GetSprite(),
              UI::GamepadSpriteCollection::SignOf(MappedConstants::Action::Select));
}

// Both buttons have a meaning outside: right on the D-pad uses things, A walks forward. Inside,
// the first only moves the frame and the second takes the framed card, so neither takes too early
// nor walks him out.
TEST(BattleRoyale, InABoxAButtonMeansOnlyWhatItDoesThere) {
    BeforeABox play;
    play.TakeGamepad("D-Pad Right", "A");
    const auto press = [&](Engine::GamepadButton button) {
        for (const bool isDown : {true, false}) {
            Engine::Input::TellButton(button, isDown);
            play.Run(0.05);
        }
        play.Run(2);
    };
    press(Engine::GamepadButton::DpadRight);
    const auto cards = play.screen->GetSceneObject().GetComponentsInChildren<UI::LootUiView>();
    ASSERT_EQ(cards.size(), 3u);
    const UniversalLootId second = cards[1]->LootId();
    press(Engine::GamepadButton::DpadRight);
    EXPECT_TRUE(play.Own().InsideControllable()) << "it frames the next one";
    press(Engine::GamepadButton::South);
    EXPECT_THAT(play.Found(), testing::Contains(second));
}

// A bot plays for him, so the match goes on.
TEST(BattleRoyale, WhoeverIsOutSeesByWhomAndThenHowTheOthersGoOn) {
    TestMatch match(3, true, level);
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // A text counts as seen only if both its own colour and the groups above it are not fully
    // transparent. Either of them can hide it while it still exists.
    const auto isSeen = [&](std::string_view path) {
        const auto* text = screen.GetTransform().Find(path)->GetComponent<Engine::UIText>();
        return text->GetColor().a > 0 && Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0;
    };
    Ears ears;
    const auto run = [&](double seconds) {
        // The condition is false each time, so the whole span is played. It serves to listen at
        // every step, since a sound that is over between two looks would otherwise be missed.
        match.RunUntil(
            [&] {
                ears.Listen();
                return false;
            },
            seconds);
    };
    Character& killer = *match.Battle().Characters()[5];
    match.Battle().LocalCharacter()->Health()->SetValue(0, {&killer, DamageType::Pistol});
    run(2);
    EXPECT_TRUE(isSeen("Hud/RoyaleKiller/Place"));
    EXPECT_FALSE(isSeen("Hud/Watched/Name"));
    EXPECT_EQ(ears.heard["Defeat"], 1);
    run(6);
    EXPECT_FALSE(isSeen("Hud/RoyaleKiller/Place"));
    EXPECT_TRUE(isSeen("Hud/Watched/Name"));
    const auto* name = screen.GetTransform().Find("Hud/Watched/Name")->GetComponent<Engine::UIText>();
    // After his killer has been shown for some seconds, the view passes on to that killer. When he
    // falls as well, it follows whoever struck him down, which happens within half a second.
    EXPECT_EQ(name->GetText(), killer.battleLogic->playerName);
    killer.Health()->SetValue(0, {match.Battle().Characters()[6], DamageType::Pistol});
    run(0.5);
    const Character& winner = *match.Battle().Characters()[6];
    EXPECT_EQ(name->GetText(), winner.battleLogic->playerName);
    // Goes over those who have fallen already, too. With everybody else at zero the watched one is
    // left alone, and the match ends in his favour.
    for (const Character* other : match.Battle().Characters())
        if (other != &winner)
            other->Health()->SetValue(0, {});
    run(1);
    EXPECT_TRUE(match.Battle().IsGameFinished);
    EXPECT_TRUE(isSeen("Result/MatchScore/Words/Defeat/Substring")) << "his place, once more";
    EXPECT_EQ(ears.heard["Defeat"], 1) << "he knows";
    EXPECT_LT(Engine::Vector3::Distance(screen.GameCamera()->FollowedPoint(), winner.WorldPosition()), 5);
}

TEST(BattleRoyale, WhoeverLeavesTheZoneIsCalledBackUntilHeIsInside) {
    PlayedByHand play(level);
    const auto isCalled = [&] {
        const auto texts = play.screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        return std::ranges::any_of(texts, [](const Engine::UIText* text) {
            // The text stays in the screen while it is hidden, so finding it says nothing yet. It
            // must be active and the groups above it nearly opaque.
            return text->GetText() == "Get back into the zone!" && text->IsActiveAndEnabled() &&
                   Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0.9f;
        });
    };
    // Replaces the zone by one of radius 10 around a point beside the player. With 20 aside he is
    // 10 units out; with 0 he stands in its centre. Shrinking takes 0.1 seconds, so after the run
    // it has its final size.
    const auto moveZone = [&](float aside) {
        const GameTime now = Vexnet::NetworkEnviroment::Now();
        Engine::Scenes::FindObject<BattleRoyale::SafeZone>()->StartShrinking(
            now, now + GameTime::Seconds(0.1f), 10, play.Place() + Engine::Vector3(aside, 0, 0));
        play.Run(1);
    };
    moveZone(20);
    EXPECT_TRUE(isCalled());
    // The call must not fade like a message that is shown once. It lasts as long as he is outside.
    play.Run(4);
    EXPECT_TRUE(isCalled()) << "he is still there";
    moveZone(0);
    EXPECT_FALSE(isCalled());
}

TEST(BattleRoyale, FoundPerksStandAboveTheHealthByTheirKind) {
    PlayedByHand play(level);
    const auto shown = [&](std::string_view row) {
        std::vector<std::string> icons;
        // The name of the parent tells in which row an icon stands, and the name of the sprite
        // tells its kind.
        for (const auto* view : play.screen->GetSceneObject().GetComponentsInChildren<UI::MiniPerkView>())
            if (view->GetTransform().GetParent()->GetSceneObject().name == row)
                icons.push_back(view->GetTransform().Find("Icon")->GetComponent<Engine::UIImage>()->GetSprite()->name);
        return icons;
    };
    EXPECT_THAT(shown("HealthPerks"), testing::IsEmpty());
    for (int loot : {7, 8, 3803, 3805}) // skin, rounds, feet, soup
        play.Own().battleRoyaleLogic->UpdateSelectedLoot(UniversalLootId(Data::LootId(loot)));
    play.Run(0.3);
    // Four things were found and three icons are expected, two for health and one for weapons. The
    // remaining one must appear in neither row.
    EXPECT_THAT(shown("HealthPerks"), testing::ElementsAre("Heart", "Heart"));
    EXPECT_THAT(shown("WeaponPerks"), testing::ElementsAre("Fire"));
}

TEST(BattleRoyale, AFoundVariantIsCalledByItsOwnNameWhenItIsGivenUp) {
    PlayedByHand play(level);
    // Returns the first primary weapon that meets the condition, or the first id without data if
    // there is none. Both calls need a hit, since the data of the id is used afterwards without a
    // check.
    const auto find = [](auto isWanted) {
        for (int i = 0;; ++i)
            if (const Loot::ILootData* loot = UniversalLootId(i).GetData();
                !loot || (loot->Type() == Loot::LootType::PrimaryWeapon && isWanted(loot->Weapon())))
                return UniversalLootId(i);
    };
    const UniversalLootId variant = find([](const auto& weapon) { return weapon.collectibleWeaponId.IsValidValue(); });
    const CharacterSpawnData::Weapon taken = variant.GetData()->Weapon();
    Loot::LootItem item(*variant.GetData());
    play.Run(0.1); // until it is there
    item.GiveLoot(play.Own());
    // Giving puts the weapon into his hands; this records which loot it was. A variant shares the
    // weapon's id with the plain one, so its own name can be told only by the recorded loot.
    play.Own().battleRoyaleLogic->UpdateSelectedLoot(variant);
    // Offers a weapon with another id, so that taking it would replace the one he has. Only then
    // does the line that names the old one have something to say.
    play.match.Battle().BattleUIHelper().HandleOfflineSelectLoot(
        {find([&](const auto& weapon) { return weapon.id != taken.id; })}, {}, {}, "");
    const auto* line = play.screen->GetSceneObject()
                           .GetComponentInChildren<UI::GameScreenComponents::BattleRoyaleChooseLootView>(true)
                           ->GetSceneObject()
                           .GetComponentInChildren<UI::ReplacedGearView>(true);
    EXPECT_EQ(line->GetComponent<Engine::UIText>()->GetText(),
              "Instead of " +
                  TextsManager::GetText(
                      CollectibleWeaponIdExtensions::GetData(taken.collectibleWeaponId)->nameLocalizationKey));
}

TEST(BattleRoyale, EachWeaponInABoxTellsItsLevel) {
    PlayedByHand play(level);
    std::vector<UniversalLootId> guns;
    // Offers the guns of a whole drop list at once, far from what a box would hold, so that one
    // look at the cards covers each gun of the list.
    for (const LootData* loot : Loot::LootHelper::GetLootFromList(Data::LootDropListId(1)))
        if (loot->IsWeapon())
            guns.push_back(loot->UniversalId());
    play.match.Battle().BattleUIHelper().HandleOfflineSelectLoot(guns, {}, {}, "");
    const auto cards = play.screen->GetSceneObject().GetComponentsInChildren<UI::LootUiView>();
    ASSERT_EQ(cards.size(), guns.size());
    for (const UI::LootUiView* card : cards)
        EXPECT_THAT(card->NameLabel().GetText(), testing::HasSubstr("Level 1"));
}

TEST(BattleRoyale, BotsPlayItToAnEnd) {
    TestMatch match(4, true, level);
    ASSERT_TRUE(match.Start());
    std::map<const Character*, std::pair<Engine::Vector3, int>> stays; // where and for how many seconds
    int faceToFace = 0;                                                // seconds, of all together
    const auto hasEnded = [&] {
        return match.result.has_value();
    };
    // Each call plays one second and returns false if the match goes on, so the body runs once a
    // second. The limit on the clock keeps a match that never ends from hanging the test.
    while (!match.RunUntil(hasEnded, 1) && match.world.clock.time < 560)
        for (const auto& player : match.Battle().GetPlayers()) {
            const Character& character = *player->ActiveAvatar();
            const Engine::Vector3& place = character.WorldPosition();
            auto& [last, seconds] = stays[&character];
            const bool isLeftBehind = !character.Health()->IsDead && !character.battleRoyaleLogic->InSafeZone();
            // Counts seconds in a row in which he was alive, outside the zone and moved less than
            // half a unit. One step further, or a moment inside, sets it back to 0; 15 in a row
            // fail. On the first look the last place is the origin, which hardly matters for a
            // count that begins at 0.
            seconds = isLeftBehind && Engine::Vector3::Distance(last, place) < 0.5f ? seconds + 1 : 0;
            last = place;
            EXPECT_LT(seconds, 15) << player->name;
            // Adds one for each character who has another within 2 units, so a pair that stands
            // together for a second adds 2. The limit below is meant in these units.
            faceToFace += !character.Health()->IsDead &&
                          std::ranges::any_of(match.Battle().Characters(), [&](const Character* other) {
                              return other != &character && !other->Health()->IsDead &&
                                     Engine::Vector3::Distance(other->WorldPosition(), place) < 2;
                          });
        }
    ASSERT_TRUE(hasEnded());
    const auto& players = match.result->Rounds.at(0).Players;
    ASSERT_EQ(players.size(), 15u);
    int loot = 0, kills = 0;
    for (const PlayerResultData& player : players) {
        // At the end everybody has a place above 0, the winner as well. A 0 would mean that the
        // rules forgot somebody.
        EXPECT_GT(player.Position, 0);
        for (const PlayerResultData::Life& life : player.Lifes)
            loot += life.LootCount;
        kills += player.Kills();
    }
    EXPECT_GT(loot, 5);
    EXPECT_GT(kills, 5);
    EXPECT_LT(faceToFace, 250) << "they strike each other with the butts of loaded guns";
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}

TEST_F(BattleRoyaleTest, AnExplosionCountsAlthoughEverybodyHasMoreHealth) {
    auto& shell = Engine::Instantiate(*Engine::Assets::LoadTemplate("templates/vehicles/Shell"));
    // Set off right where he stands. He has to lose more than a third of his health, so damage
    // must keep up with the larger health that characters have in this mode.
    shell.GetComponent<Explodable>()->Explode(others[2]->WorldPosition(), {}, others[1]);
    EXPECT_LT(others[2]->Health()->GetValue(), others[2]->Health()->GetMaxValue() * 2 / 3);
}

TEST_F(BattleRoyaleTest, ABotComesForWhoStandsStill) {
    Character &bot = *others[1], &waiting = *others[2];
    Arm(bot);
    // The places lie 28.6 units apart in x and 31 in z, which is about 42. That is above the 40
    // asserted below, so the bot has to look for his enemy and doesn't just meet him.
    waiting.GetTransform().SetPosition({-22.1f, 0, 13});
    bot.GetTransform().SetPosition({6.5f, 0, 44});
    // Two are left, so the match isn't decided and the bot has one possible aim.
    for (Character* other : others)
        if (other != &bot && other != &waiting)
            Kill(*other, nullptr);
    bot.Player->aiControlled = true;
    const auto distance = [&] {
        return Engine::Vector3::Distance(bot.WorldPosition(), waiting.WorldPosition());
    };
    ASSERT_GT(distance(), 40);
    EXPECT_TRUE(match.RunUntil([&] { return distance() < 10; }, 40));
}

TEST_F(BattleRoyaleTest, ABotGoesOnWhoseEnemyHidesNearby) {
    // Both limits are equal, which leaves no room for chance in how bold the bot is. It is set
    // before he is switched on.
    Set(AIConfig::Instance(), R"({"aISettings": {"minAggression": 0.7, "maxAggression": 0.7}})");
    Character &bot = *others[1], &hidden = *others[2];
    Arm(bot);
    bot.GetTransform().SetPosition({-26, 0, 7.5f});
    hidden.GetTransform().SetPosition({-22.1f, 0, 13}); // behind a wall
    bot.Player->aiControlled = true;
    float yaw = 0, turned = 0; // degrees
    for (int look = 0; look < 80; ++look) {
        Run(0.1);
        // Exchange stores the new yaw and hands back the old one. The remainder brings the
        // difference into the range from -180 to 180: from 350 to 10 degrees is -340, which
        // becomes a turn of 20.
        const float last = std::exchange(yaw, bot.GetTransform().Rotation().EulerAngles().y);
        turned += std::abs(std::remainder(yaw - last, 360.0f));
    }
    // A sum of turns in both directions over 8 seconds, so about 100 degrees a second are allowed.
    // Turning left and right adds up and does not cancel out.
    EXPECT_LT(turned, 800) << "he runs in circles";
}

// Enters the match the way the menus do and waits until it has started, so the tests can go on to
// the result and back to the start screen. The wait uses EXPECT, as ASSERT can't be used in a
// function that returns a value.
struct BattleRoyaleMenus : OfflineMenus {
    Character& Enter() {
        UIManager::Instance()->EnterOfflineMatch(Data::LevelId(37), TeamId::A);
        EXPECT_TRUE(RunUntil([] { return BattleManager::Instance() && BattleManager::Instance()->IsGameStarted; }, 20));
        world.Run(2);
        return *BattleManager::Instance()->LocalCharacter();
    }
    // They all fall with no time between, struck by the one who remains. The match is then
    // decided, but the result shows only after the world has run on.
    static void KillOthers(Character& winner) {
        for (Character* other : BattleManager::Instance()->Characters())
            if (other != &winner)
                other->Health()->SetValue(0, {&winner, DamageType::Pistol});
    }
};

// Who falls may look on, and doesn't have to.
TEST_F(BattleRoyaleMenus, LeadsFromLookingOnToTheOwnPlaceAndBack) {
    Enter().Health()->SetValue(0, {nullptr, DamageType::Pistol});
    world.Run(10);
    EXPECT_EQ(Screen(), "GameScreen");
    EXPECT_THAT(Texts("Watched"), testing::Contains("Esc leads back"));
    Press(Engine::Key::Escape);
    ASSERT_TRUE(RunUntil([] { return Screen() == "BattleRoyaleResultScreen"; }, 3)) << Screen() << Popup();
    Settle();
    // He fell first, while the others lived, so his place is 15. Later falls must not change it.
    EXPECT_THAT(Texts("List"), testing::ElementsAre("The others fought on", "15", "Recruit", "0"));
    Click("Continue");
    EXPECT_TRUE(RunUntil([] { return Screen() == "StartScreen"; })) << Screen();
}

TEST_F(BattleRoyaleMenus, TheWinnerReadsNoOlderCountOfWhoIsLeft) {
    Character& winner = Enter();
    // Checked at the start, so that the empty compass at the end shows that the count has gone,
    // not that it was never there.
    EXPECT_THAT(Texts("Compass"), testing::Contains("15"));
    KillOthers(winner);
    world.Run(1);
    EXPECT_THAT(Texts("MatchScore"), testing::Contains("VICTORY"));
    EXPECT_THAT(Texts("Compass"), testing::IsEmpty());
}

TEST_F(BattleRoyaleMenus, WhoeverOutlivesTheLastOneByAMomentHasWonAlone) {
    Character& winner = Enter();
    KillOthers(winner);
    // These 0.2 seconds make him the winner before he falls himself. Had he fallen at the same
    // moment as the others, nobody would have won.
    world.Run(0.2);
    winner.Health()->SetValue(0, {nullptr, DamageType::FragGrenade});
    world.Run(1);
    EXPECT_THAT(Texts("MatchScore"), testing::ElementsAre("VICTORY", "You are the last one standing."));
}

TEST(BattleRoyaleOnline, WhoJoinsLateSeesTheSame) {
    OnlineMatch match(Data::LevelId(37), {"Kim", "Eve"});
    match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    // Asks the server, since the second player has not joined and has no client of her own yet.
    const auto place = [&] {
        return match.server->On([](BattleManager* battle) {
            const auto eve = std::ranges::find(battle->GetPlayers(), "Eve", &BattleManager::Player::id);
            return (*eve)->ActiveAvatar()->WorldPosition();
        });
    };
    const Engine::Vector3 before = place();
    match.Run(15);
    // Her place is kept for her: a character whose human is absent stands still for 15 seconds and
    // is not led by a bot.
    EXPECT_LT(Engine::Vector3::Distance(place(), before), 0.5f) << "No bot plays for a human here";
    OnlineMatch::Client& late = match.Join("Eve");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 10));
    match.server->On([](BattleManager* battle) { // or else some box is just being opened
        for (const auto& player : battle->GetPlayers())
            player->aiControlled = false;
    });
    match.Run(3);
    // Gathers what has to be equal on both sides into one tuple that can be compared at once. The
    // characters on server and client are different objects, so the clips are sorted by network
    // number and not by pointer.
    const auto seen = [](BattleManager& battle) {
        const auto& rules = static_cast<BattleRoyaleGameLogic&>(*battle.GameLogic());
        const auto closed = std::ranges::count_if(rules.LootBoxes(), [](const auto* box) { return box->Unlocked(); });
        std::map<int, int> clips; // of those that have found a weapon, by their numbers
        for (const Character* character : battle.Characters())
            if (const AbstractWeapon* weapon = character->weapon->PrimaryWeapon())
                clips[character->NetworkIdentity()->objectId] = weapon->syncData.reloadCount;
        return std::tuple(rules.PlayersLeft(), closed, rules.CurrentPhaseIndex(), clips);
    };
    const auto radius = [](BattleManager& battle) {
        return static_cast<BattleRoyaleGameLogic&>(*battle.GameLogic()).SafeZone().CurrentRadius();
    };
    // Makes the server's world the current one, so that the battle's Instance below is the
    // server's. Without it the comparison could read another world.
    Engine::World::Scope scope(match.server->world);
    const auto decided = seen(*BattleManager::Instance());
    EXPECT_EQ(late.On(seen), decided);
    // Compared loosely and apart from the rest, because the radius changes continuously and the
    // client is a little behind the server.
    EXPECT_NEAR(late.On(radius), radius(*BattleManager::Instance()), 2) << "it is shrinking";
    EXPECT_LT(std::get<1>(decided), 56); // some were opened meanwhile
}

TEST(BattleRoyaleOnline, WhoseLineBreaksAfterHisEndStillReadsHowItWas) {
    OnlineMatch match(Data::LevelId(37), {"Kim", "Eve"});
    OnlineMatch::Client& client = match.Join("Kim");
    client.hasScreen = true;
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) {
        battle->GetCharacter("Kim")->Health()->SetValue(0, {battle->GetCharacter("Eve"), DamageType::Pistol});
    });
    const auto isTold = [&] {
        return client.On([](BattleManager&) {
            const auto texts = UI::GameScreen::Instance()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
            return std::ranges::any_of(texts, [](const Engine::UIText* text) {
                return text->GetText() == "You finished at number 15." &&
                       Engine::CanvasGroup::Above(text->GetTransform()).alpha == 1;
            });
        });
    };
    // The message must have arrived before the line is cut. The test is about its staying on the
    // screen, not about its delivery.
    ASSERT_TRUE(match.RunUntil(isTold, 3));
    match.network.Cut(client.Port());
    match.Run(2);
    EXPECT_TRUE(isTold());
}

TEST(BattleRoyaleOnline, WhoseLineBreaksWhileHeChoosesTakesSomethingNevertheless) {
    OnlineMatch match(Data::LevelId(37), {"Kim", "Eve"});
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    bool isOffered = false;
    client.On([&](BattleManager& battle) {
        // The handler writes into a local of this test through a reference, so that variable has
        // to outlive the time in which offers can arrive.
        battle.BattleUIHelper().OnSelectLoot.Add([&](const SelectLootMessage::Data&) { isOffered = true; });
    });
    match.server->On([](BattleManager* battle) {
        // Both humans are left alive, so the match does not end with the fall of the bots.
        for (const auto& player : battle->GetPlayers())
            if (player->isBot) // he would open the box first
                player->ActiveAvatar()->Health()->ForceSetValue(0, {});
        const auto& rules = static_cast<BattleRoyaleGameLogic&>(*battle->GameLogic());
        const Engine::Transform& box = rules.LootBoxes().back()->GetTransform();
        battle->GetCharacter("Kim")->GetTransform().SetPosition(box.Position() - box.Forward() * 0.9f);
    });
    match.Run(0.5);
    client.action.contextButton = true;
    ASSERT_TRUE(match.RunUntil([&] { return isOffered; }, 5));
    const auto hasTaken = [&] {
        return match.server->On([](BattleManager* battle) {
            const auto& rules = static_cast<BattleRoyaleGameLogic&>(*battle->GameLogic());
            return rules.LootManager()->GetPlayerDropStorage("Kim")->PercentageOfSelectedLoot() > 0;
        });
    };
    match.Run(6);
    // As long as he is connected, nobody chooses for him, even after 6 seconds. Only when his line
    // breaks does the server see to it that he gets something, which it must do within 8 seconds.
    EXPECT_FALSE(hasTaken()) << "he takes his time";
    match.network.Cut(client.Port());
    EXPECT_TRUE(match.RunUntil(hasTaken, 8));
}

TEST(BattleRoyaleOnline, WhoseLineBreaksOverWhatTheFallenLeftLetsTheNextOneIn) {
    OnlineMatch match(Data::LevelId(37), {"Kim", "Eve"});
    OnlineMatch::Client& client = match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) {
        for (const auto& player : battle->GetPlayers())
            if (player->isBot)
                player->ActiveAvatar()->Health()->ForceSetValue(0, {});
    });
    // Time for the fallen to leave their boxes, one of which is looked up next.
    match.Run(2);
    match.server->On([](BattleManager* battle) {
        const Engine::Transform& box = Engine::Scenes::FindObjects<BattleRoyale::PostMortemBox>().at(0)->GetTransform();
        battle->GetCharacter("Kim")->GetTransform().SetPosition(box.Position() - box.Forward() * 0.9f);
    });
    match.Run(0.5);
    client.action.contextButton = true;
    const auto isInside = [&] {
        return match.server->On(
            [](BattleManager* battle) { return battle->GetCharacter("Kim")->InsideControllable() != nullptr; });
    };
    ASSERT_TRUE(match.RunUntil(isInside, 5));
    match.Run(2);
    // Shows first that he stays inside by himself. Otherwise his being gone later could come from
    // a time limit and not from his leaving the match.
    EXPECT_TRUE(isInside()) << "he takes his time";
    client.On([](BattleManager&) { ClientManager::Instance()->LeaveMatch(); });
    EXPECT_TRUE(match.RunUntil([&] { return !isInside(); }, 8));
}

TEST(BattleRoyaleOnline, AFoundAbilityThatThrowsMinesIsKnownToAllDevices) {
    OnlineMatch match(Data::LevelId(37), {"Kim", "Eve"});
    static constexpr int scatterMines = 23;
    // Replaces every ability that can drop with the one that throws mines. This happens before the
    // server is given the document, so that server and clients know the same list.
    for (PlayerData& player : match.document.Players)
        for (PlayerData::Ability& ability : player.AbilityDrop)
            ability = {.Id = scatterMines};
    match.Serve();
    match.Join("Kim");
    OnlineMatch::Client& other = match.Join("Eve");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    match.server->On([](BattleManager* battle) {
        auto& loot = *battle->GameLogic()->LootManager()->GetPlayerDropStorage("Kim");
        Character& kim = *battle->GetCharacter("Kim");
        // Gives him abilities until he holds the wanted one. The loop relies on the lists having
        // been reduced above; with that ability missing from them it would not end.
        while (!kim.firstAbility->OriginalAbility() ||
               kim.firstAbility->OriginalAbility()->Id().Value() != scatterMines)
            loot.CheatGiveLoot(Loot::LootType::Ability, kim);
    });
    match.Run(3);
    EXPECT_THAT(match.complaints, testing::IsEmpty());
    other.On([](BattleManager& battle) {
        EXPECT_EQ(battle.GetCharacter("Kim")->firstAbility->OriginalAbility()->Id().Value(), scatterMines);
    });
}

// Ada takes a rifle and an ability from the fallen Kim. Who comes only then sees that they are Ada's, too.
TEST(BattleRoyaleOnline, WhatTheFallenHadIsSeenWithWhoeverTookIt) {
    OnlineMatch match(Data::LevelId(37), {"Ada", "Kim", "Max"});
    // One list for both clients: each handler writes its offer here. Opening a box clears it
    // first, so as soon as it has content, a new offer has arrived.
    std::vector<UniversalLootId> offer;
    match.Join("Ada");
    match.Join("Kim");
    ASSERT_TRUE(match.Start()) << testing::PrintToString(match.complaints);
    for (const auto& client : match.clients)
        client->On([&](BattleManager& battle) {
            battle.BattleUIHelper().OnSelectLoot.Add(
                [&](const SelectLootMessage::Data& data) { offer = data.possibleLoot; });
        });
    const auto open = [&](OnlineMatch::Client& client, auto find) {
        offer.clear();
        match.server->On([&](BattleManager* battle) {
            const Engine::Transform& box = find(*battle).GetTransform();
            battle->GetCharacter(client.name)->GetTransform().SetPosition(box.Position() - box.Forward() * 0.9f);
        });
        match.Run(0.5);
        client.action.contextButton = true;
        ASSERT_TRUE(match.RunUntil([&] { return !offer.empty(); }, 5));
    };
    const auto choose = [&](OnlineMatch::Client& client, const std::vector<UniversalLootId>& loot) {
        // An empty choice is allowed and means that he takes nothing. The run afterwards gives him
        // time to get out before the next box.
        client.On([&](BattleManager& battle) { battle.SelectLoot(loot); });
        match.Run(4);
    };
    match.server->On([](BattleManager* battle) { // the others would open the boxes first
        for (const auto& player : battle->GetPlayers())
            if (player->isBot)
                player->ActiveAvatar()->Health()->ForceSetValue(0, {});
    });
    // Shared by both searches and also raised after a hit, so no box is opened twice. If the
    // weapon is in the third box, the search for an ability begins at the fourth, counted from the
    // end of the list.
    std::size_t next = 0;
    for (const Loot::LootType wanted : {Loot::LootType::PrimaryWeapon, Loot::LootType::Ability})
        for (bool isFound = false; !isFound && next < 15; ++next) {
            open(*match.clients[1], [&](BattleManager& battle) -> Controllable& {
                const auto& boxes = static_cast<BattleRoyaleGameLogic&>(*battle.GameLogic()).LootBoxes();
                return *boxes[boxes.size() - 1 - next];
            });
            std::vector<UniversalLootId> chosen;
            match.clients[1]->On([&](BattleManager&) {
                for (const UniversalLootId& id : offer)
                    if (chosen.empty() && id.GetData()->Type() == wanted)
                        chosen = {id};
            });
            isFound = !chosen.empty();
            choose(*match.clients[1], chosen);
        }
    match.server->On([](BattleManager* battle) {
        Character& ada = *battle->GetCharacter("Ada");
        // She has 4 of five and gets more out of the box, so she ends above the usual maximum with
        // 6. The maximum shown has to rise along with it, hence the two equal numbers below.
        ada.secondAbility->OriginalAbility()->syncData.currentCount = 4; // of five
        battle->GetCharacter("Kim")->Health()->ForceSetValue(0, {&ada, DamageType::Pistol});
    });
    match.Run(2);
    open(*match.clients[0], [](BattleManager&) -> Controllable& {
        return *Engine::Scenes::FindObjects<BattleRoyale::PostMortemBox>().at(0);
    });
    EXPECT_EQ(offer.size(), 4u) << "medpacks, two weapons and an ability";
    choose(*match.clients[0], offer);
    match.server->On([](BattleManager* battle) {
        Engine::Transform& ada = battle->GetCharacter("Ada")->GetTransform();
        // She walks 8 units away from the box. A rifle that belongs to her in name but still lies
        // there would now be too far off to pass the check of the shot's distance.
        ada.SetPosition(ada.Position() + Engine::Vector3(0, 0, 8));
    });

    OnlineMatch::Client& late = match.Join("Max");
    ASSERT_TRUE(match.RunUntil([&] { return late.IsPlaying(); }, 10));
    match.Run(1);
    // The one who saw it happen and the one who joined afterwards have to see the same. The first
    // learned it step by step, the second from the state at his arrival.
    for (OnlineMatch::Client* client : {match.clients[0].get(), &late}) {
        // Empty until the shot is seen. An assertion that fails inside the lambda below leaves
        // only that lambda, so no handler is added, and the wait for this value then fails the
        // test.
        std::optional<float> distance; // of the shot from who fires
        client->On([&](BattleManager& battle) {
            const Character& ada = *battle.GetCharacter("Ada");
            const AbstractWeapon* rifle = ada.weapon->PrimaryWeapon();
            ASSERT_NE(rifle, nullptr) << client->name;
            ASSERT_NE(ada.firstAbility->OriginalAbility(), nullptr) << client->name;
            EXPECT_TRUE(ada.firstAbility->OriginalAbility()->IsActiveSelf()) << client->name;
            const AbstractAbility& medpacks = *ada.secondAbility->OriginalAbility();
            EXPECT_EQ(medpacks.AbilityCount(), 6) << client->name;
            EXPECT_EQ(medpacks.AbilityCountMax(), 6) << client->name << " reads no 6/5";
            // The ability has changed hands: the fallen may not still hold the very object that
            // she uses now.
            EXPECT_NE(battle.GetCharacter("Kim")->firstAbility->OriginalAbility(), ada.firstAbility->OriginalAbility())
                << client->name;
            rifle->GetComponent<TriggerWeaponShotComponent>()->OnTrigger.Add([&, rifle](auto&) {
                distance = Engine::Vector3::Distance(rifle->WorldPosition(), ada.WorldPosition());
            });
        });
        // Fired on the server and observed on the client, so the shot has to travel over the
        // network and start at her rifle there.
        match.server->On([](BattleManager* battle) {
            AbstractWeapon* rifle = battle->GetCharacter("Ada")->weapon->PrimaryWeapon();
            rifle->GetComponent<TriggerWeaponShotComponent>()->Trigger();
        });
        ASSERT_TRUE(match.RunUntil([&] { return distance.has_value(); }, 2)) << client->name;
        EXPECT_LT(*distance, 2) << client->name;
    }
    EXPECT_THAT(match.complaints, testing::IsEmpty());
}
