/*
 * Plays matches with the battle screen opened over them and checks what a player would read, see
 * and press. The usual path is to start a TestMatch, open the screen alone from its template, let
 * time pass, change the battle or feed Engine::Input, let time pass again and then read texts,
 * places, opacities or missiles. BattleScreenTest does the opening steps in its constructor for a
 * match played by hand; tests that need another level, device or a spectator do them on their own.
 * Nothing moves between two reads unless the match or its world is stepped.
 */
#include "abilities/AbstractAbility.h"
#include "abilities/concrete/MineAbility.h"
#include "battle/BattleEntity.h"
#include "battle/ColliderTags.h"
#include "battle/PlayedByHand.h"
#include "battle/TestMatch.h"
#include "battle/points/ScorebringerControlPoint.h"
#include "battle/rules/ControlGameLogic.h"
#include "battle/rules/DeathmatchGameLogic.h"
#include "battle/rules/FFAGameLogic.h"
#include "battle/rules/PointControlScoringGameLogic.h"
#include "battle/rules/TeamDeathmatchGameLogic.h"
#include "battle/zombies/ZombieModeGameLogic.h"
#include "battle_net/NetworkEnviroment.h"
#include "battle_net/TimeManager.h"
#include "battle_net/sync/components/SyncVarComponents.h"
#include "characters/AbilityLogic.h"
#include "characters/BattleLogic.h"
#include "characters/EmotionsLogic.h"
#include "characters/HealthLogic.h"
#include "characters/PickableItem.h"
#include "characters/controllable/ControllableLogic.h"
#include "characters/input/MappedConstants.h"
#include "characters/input/MappedInputManager.h"
#include "characters/input/PlayerActionInput.h"
#include "characters/visual/CharacterHeroSkin.h"
#include "characters/visual/GameCamera.h"
#include "characters/visual/Landmark.h"
#include "characters/visual/ScreenDistortions.h"
#include "characters/visual/VisualLogic.h"
#include "characters/weapon/ReloadLogic.h"
#include "characters/weapon/WeaponLogic.h"
#include "config/ids/IdExtensions.h"
#include "content/look/UIConfig.h"
#include "core/audio/Ears.h"
#include "core/settings/LocalSettings.h"
#include "core/settings/LocalSwitch.h"
#include "core/text/StringUtils.h"
#include "engine/animation/Animator.h"
#include "engine/assets/Assets.h"
#include "engine/device/Device.h"
#include "engine/graphics/Display.h"
#include "engine/graphics/Picture.h"
#include "engine/graphics/SceneView.h"
#include "engine/graphics/Sprite.h"
#include "engine/input/Input.h"
#include "engine/physics/Collider.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/EventSystem.h"
#include "engine/ui/Layout.h"
#include "engine/ui/RectTransform.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "engine/world/Time.h"
#include "social/Group.h"
#include "social/clan/Clan.h"
#include "social/clan/ClansConfig.h"
#include "ui/battle/GameScreen.h"
#include "ui/battle/HeroEmotionsWheelComponent.h"
#include "ui/battle/HitMarker.h"
#include "ui/battle/KillerView.h"
#include "ui/battle/ScreenJoystick.h"
#include "ui/battle/SignRoom.h"
#include "ui/battle/SmallComponents.h"
#include "ui/battle/Spectator.h"
#include "ui/battle/StandaloneInputManager.h"
#include "ui/battle/buttons/AbilityButton.h"
#include "ui/battle/buttons/ActionButtonKinds.h"
#include "ui/battle/buttons/ActionButtonsComponent.h"
#include "ui/battle/buttons/DraggableActivationPointer.h"
#include "ui/battle/buttons/GamepadSpriteCollection.h"
#include "ui/battle/displays/Compass.h"
#include "ui/battle/displays/InGameInfo.h"
#include "ui/battle/displays/ObjectiveInfo.h"
#include "ui/battle/displays/Score.h"
#include "ui/battle/icons/CharacterStatus.h"
#include "ui/battle/icons/CharactersIcons.h"
#include "ui/battle/log/BattleLog.h"
#include "ui/battle/loot/SelectedLootNotification.h"
#include "ui/loadout/LoadoutPresets.h"
#include "ui/widgets/Widgets.h"
#include "ui/widgets/controls/CustomCanvasGroup.h"
#include "ui/widgets/controls/TapButton.h"
#include "ui/widgets/images/CustomMeshUIElement.h"
#include "ui/widgets/layout/ScreenScalers.h"
#include "weapons/AbstractWeapon.h"
#include "weapons/MissilesOf.h"
#include "weapons/damage/ColliderMaterial.h"
#include "weapons/damage/ImpactDealer.h"

#include <gmock/gmock.h>

#include <algorithm>
#include <set>

using namespace Game;
using testing::Contains;
using testing::Not;

namespace {

// What the player sees of a match that he plays by hand.
struct BattleScreenTest : testing::Test {
    // The input handler is in place before the match starts, so that what tests tell Engine::Input
    // steers the local character from the beginning. The last fifth of a second lets the screen
    // fill itself before a test reads it.
    BattleScreenTest() {
        ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
        match.Start();
        own = match.Battle().LocalCharacter();
        screen = &UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        Run(0.2);
    }
    // The condition is never true, so RunUntil uses up the whole time. Tests without this fixture
    // write the same call out.
    void Run(double seconds) {
        match.RunUntil([] { return false; }, seconds);
    }
    // Gives the first living character on the wanted side. A player has several avatars, of which
    // one is active, so the others are skipped. Since the dead are skipped too, calling it again
    // after a kill gives the next one. It throws when nobody is left, so the reference can be used
    // without a check.
    Character& Other(bool isEnemy) const {
        for (Character* character : match.Battle().Characters())
            if (character != own && character->battleLogic->sync.isActiveAvatar && !character->Health()->IsDead &&
                (character->Team() != own->Team()) == isEnemy)
                return *character;
        throw std::runtime_error("nobody is there");
    }
    // Searches the inactive signs as well, because a character who is out of sight still has one.
    // The result is dereferenced at once, so this is only for characters who have a status on the
    // screen.
    const UI::GameScreenComponents::CharacterStatus& StatusOf(const Character& character) const {
        using UI::GameScreenComponents::CharacterStatus;
        const auto statuses = screen->GetSceneObject().GetComponentsInChildren<CharacterStatus>(true);
        return **std::ranges::find(statuses, &character, &CharacterStatus::Owner);
    }
    const Engine::Transform& UltimateSignOf(const Character& character) const {
        return *StatusOf(character).GetTransform().Find("Ultimate");
    }
    // All that can be read now.
    std::vector<std::string> Texts() const {
        // A text counts as readable only if it passes three tests: its object is active, its own
        // colour isn't fully transparent, and neither is the group of things it stands in. The
        // last one leaves out whole panels that are faded out but still active.
        std::vector<std::string> texts;
        for (const Engine::UIText* text : screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            if (text->IsActiveAndEnabled() && text->GetColor().a > 0 &&
                Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0)
                texts.push_back(text->GetText());
        return texts;
    }
    // An ability, with the pointer on the ground.
    bool IsAiming() const {
        // The arrow is what is shown while an ability is being aimed, so one active arrow among
        // his pointers is enough. Tests use this both to see that aiming has begun and that
        // nothing of it is left.
        const auto pointers = own->GetSceneObject().GetComponentsInChildren<DraggableActivationPointer>();
        return std::ranges::any_of(
            pointers, [](const auto* pointer) { return pointer->GetTransform().Find("Arrow")->IsActiveSelf(); });
    }

    // Mutable, so that the const helpers above can reach the battle through it. It is declared
    // before the pointers below, which own nothing and point into its world.
    mutable TestMatch match{5, false};
    // The hero at the start of the match. Tests that let him come back to life fetch it anew from
    // LocalCharacter, because the next life can be another avatar.
    Character* own = nullptr;
    UI::GameScreen* screen = nullptr;
};

TEST(BattleTouchesTest, MarksKeepOffTheButtonThatLeaves) {
    TestMatch match{5, false};
    Engine::Device::Info().platform = Engine::Platform::Android;
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 1);
    const Engine::Vector3 button = screen.GetTransform().Find("Hud/Corners/Leave")->Position();
    // Positions count from the lower left corner of a picture of 1280 by 720, signs from its
    // middle, hence minus 640 and 360. A button at (1200, 680) would be asked for as (560, 320),
    // with a rectangle of one unit, so just that point is tested.
    EXPECT_TRUE(screen.Signs()->IsPlate({button.x - 640, button.y - 360, 1, 1}));
}

TEST(BattleTouchesTest, NothingHiddenTakesThem) {
    for (const char* level : {"Yard", "IslandRoyale", "Lighthouse"}) {
        SCOPED_TRACE(level);
        TestMatch match{5, false, level};
        Engine::Device::Info().platform = Engine::Platform::Android;
        match.Start();
        UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        match.RunUntil([] { return false; }, 1);
        std::set<std::string> hidden;
        // Touches the screen in a grid of 40 pixels, 32 columns by 18 rows, so 576 points. Only
        // the first hit matters, as that one takes the finger. If its group is fully transparent,
        // the name of its parent goes into the set, which keeps each name once however many points
        // hit it.
        for (float x = 20; x < 1280; x += 40)
            for (float y = 20; y < 720; y += 40)
                if (const auto hits = Engine::EventSystem::RaycastAll({x, y});
                    !hits.empty() && Engine::CanvasGroup::Above(hits.front()->GetTransform()).alpha == 0)
                    hidden.insert(hits.front()->GetTransform().GetParent()->GetSceneObject().name);
        EXPECT_THAT(hidden, testing::IsEmpty());
    }
}

TEST(WatchingTest, AlliesStandInTheMiddleWithTheFirstKeys) {
    TestMatch match{5, true, "Lighthouse"};
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const auto& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject();
    float sum = 0;
    std::vector<std::string> keys;
    // Three cards placed evenly around the middle have offsets that cancel out, such as -100, 0
    // and 100, so a sum of 0 tells that they are centred without knowing their width. The keys are
    // read in the order in which the cards stand in the tree.
    for (const auto* card : screen.GetComponentsInChildren<UI::GameScreenComponents::SpectatorPlayerElement>()) {
        sum += card->GetComponent<Engine::RectTransform>()->AnchoredPosition().x;
        keys.push_back(card->GetTransform().Find("Key")->GetComponent<Engine::UIText>()->GetText());
    }
    EXPECT_EQ(sum, 0);
    EXPECT_THAT(keys, testing::ElementsAre("1", "2", "3"));
    // Corner 0 is the lower left and corner 1 the upper left, so the y of corner 0 is a thing's
    // lower edge and that of corner 1 its upper edge. The checks below compare edges of different
    // things in this way.
    const auto edge = [&](const char* place, int corner) {
        return screen.GetTransform().Find(place)->GetComponent<Engine::RectTransform>()->WorldCorners()[corner].y;
    };
    EXPECT_LE(edge("Hud/Watched/Back", 1), edge("Hud/Spectator/Cards/SpectatorCard/Followed", 0))
        << "the name leaves the line under his card seen";

    const auto* hint = screen.GetTransform().Find("Hud/Spectator/Camera/Key")->GetComponent<Engine::UIText>();
    match.RunUntil([] { return false; }, 0.1);
    EXPECT_EQ(hint->GetText(), "Space: turn");
    Engine::Input::TellGamepad(7, "PS4 Controller");
    Engine::Input::TellButton(Engine::GamepadButton::DpadRight, true);
    match.RunUntil([] { return false; }, 0.1);
    EXPECT_EQ(hint->GetText(), "\uE00C: turn") << "the cross on it";

    // A touch turns the hints for keys and pads off. The name is then expected exactly in the
    // middle of its plate, which is compared by the mean of the lower and the upper edge.
    Engine::Input::TellTouch(1, {10, 10}, Engine::TouchPhase::Began);
    match.RunUntil([] { return false; }, 0.1);
    const auto middle = [&](const char* place) {
        return (edge(place, 0) + edge(place, 1)) / 2;
    };
    EXPECT_FLOAT_EQ(middle("Hud/Watched/Name"), middle("Hud/Watched/Back")) << "no key stands below it";
    for (auto* scaler : screen.GetComponentsInChildren<UI::SafeAreaUIScaler>())
        scaler->Init(0.85f); // beside a phone's camera
    EXPECT_GE(edge("Hud/Spectator/Cards", 0), edge("Hud/Buttons/SecondAbility", 1)) << "all of them can be pressed";
}

TEST(WatchingTest, TheFireButtonOfWhomOneFollowsStandsAboveTheCards) {
    TestMatch match{5, false, "HarborCase"};
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    Character& followed = *match.Battle().SpectatorTarget;
    int nextId = 60000;
    const CharacterSpawnData::Weapon mortar{.id = Data::WeaponId(12)};
    // The weapon is put into the hands of the one who is followed, not of the local player. With
    // this one the spectator's fire button becomes enabled, so the place of that button can be
    // compared with the cards.
    followed.weapon->PickUpWeapon(
        AbstractWeapon::Spawn({.owner = &followed, .spawningIdentity = followed.NetworkIdentity(), .weapon = mortar},
                              nextId),
        true);
    const UI::ActionButton& button = screen.ActionButtons()->FireButton();
    EXPECT_TRUE(match.RunUntil([&] { return button.Enabled(); }, 1));
    const auto* cards = screen.GetTransform().Find("Hud/Spectator/Cards")->GetComponent<Engine::RectTransform>();
    // The lower edge of the button must not be below the upper edge of the cards; touching is
    // allowed.
    EXPECT_GE(button.RectTransform().WorldCorners()[0].y, cards->WorldCorners()[1].y);
}

TEST(WatchingTest, TheCarrierWhomOneFollowsIsSpokenOf) {
    TestMatch match{5, false, "HarborCase"};
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    Character& followed = *match.Battle().SpectatorTarget;
    // Without this the test could pass for the player's own hero, for whom the line about the case
    // would be another matter.
    ASSERT_NE(&followed, match.Battle().LocalCharacter());
    const auto& rules = static_cast<DeathmatchGameLogic&>(*match.Battle().GameLogic());
    // Whoever stands where the case lies picks it up, so moving him there is enough to make him
    // its carrier within the second that follows.
    followed.GetTransform().SetPosition(rules.MoneyCase()->WorldPosition());
    EXPECT_TRUE(match.RunUntil(
        [&] {
            const auto texts = screen.GetSceneObject().GetComponentsInChildren<Engine::UIText>();
            return std::ranges::any_of(
                texts, [](const auto* text) { return text->GetText() == "Protect the one with the money case"; });
        },
        1));
}

TEST(WatchingTest, WhoeverHurtsHimselfIsTold) {
    TestMatch match{5, false, "HarborCase"};
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const auto& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen").GetSceneObject();
    const auto* marker = screen.GetComponentInChildren<HitMarker>()->GetComponent<Engine::CanvasGroup>();
    // These keys pick whom to follow, 7 one of the other side and 1 one of the first, so the check
    // is made for a player of each team. Each key is let go before the next one is pressed.
    for (const Engine::Key key : {Engine::Key::Alpha7, Engine::Key::Alpha1}) {
        Engine::Input::TellKey(key, true);
        match.RunUntil([] { return false; }, 0.2);
        Engine::Input::TellKey(key, false);
        Character& followed = *match.Battle().SpectatorTarget;
        // He is named as the dealer of his own damage, which is what makes this a hit by himself.
        // ForceSetValue brings him to 0 at once, and the marker has to be visible a tenth of a
        // second later.
        followed.Health()->ForceSetValue(0, {&followed, DamageType::Mine});
        match.RunUntil([] { return false; }, 0.1);
        EXPECT_GT(marker->alpha, 0);
    }
}

TEST(WatchingTest, NoAbilitySeemsToBeReadyAgainThatWasSo) {
    TestMatch match{5, false, "HarborCase"};
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const auto* flash =
        screen.ActionButtons()->GetTransform().Find("FirstAbility/Plate/Ready")->GetComponent<Engine::CanvasGroup>();
    // The flash is a group whose opacity rises when an ability becomes ready again, so any opacity
    // above 0 counts as a flash.
    const auto hasFlashed = [flash] {
        return flash->alpha > 0;
    };
    match.RunUntil([] { return false; }, 0.2);
    AbstractAbility& used = *match.Battle().SpectatorTarget->firstAbility->Ability();
    // Stands for a use of the ability: a cooldown of 0.3 seconds, of which 0.1 passes here. The
    // remaining 0.2 run out in what each caller does next.
    const auto use = [&] {
        used.syncData.useCooldown.SetCooldown(0.3f);
        match.RunUntil([] { return false; }, 0.1);
    };
    use();
    // Shows first that the flash comes at all; otherwise its absence further down would prove
    // nothing. The two seconds after it let the flash fade before the second use.
    EXPECT_TRUE(match.RunUntil(hasFlashed, 1));
    match.RunUntil([] { return false; }, 2);
    use();
    // The view changes with about 0.2 seconds of the cooldown left. The button goes from one that
    // is loading to one that may be ready, and the half second that is watched also covers the
    // moment at which the first player's cooldown ends.
    Engine::Input::TellKey(Engine::Key::Alpha7, true);
    EXPECT_FALSE(match.RunUntil(hasFlashed, 0.5)) << "it is another player's";
}

TEST(WatchingTest, WhoTurnsToTheOtherSideHearsNoNews) {
    TestMatch match(5, true, "HarborControl");
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // The points are switched off so that they don't count captures of their own; the test then
    // writes their state by hand, as news from the server would.
    const auto& points = dynamic_cast<ControlGameLogic&>(*match.Battle().GameLogic()).ControlPoints();
    for (ControlPoint* point : points)
        point->SetEnabled(false);
    const auto textsAfter = [&](AbstractActivationPoint::State state) {
        // The whole record is replaced, so fields that aren't named here go back to their
        // defaults. The texts are read with the inactive ones included, since a message may be
        // there before it is shown or after it has gone.
        points.front()->syncData = {.state = state, .activationTime = GameTime::Seconds(33)};
        match.RunUntil([] { return false; }, 0.3);
        std::vector<std::string> texts;
        for (const auto* text : screen.InGameInfo()->GetSceneObject().GetComponentsInChildren<Engine::UIText>(true))
            texts.push_back(text->GetText());
        return texts;
    };
    using enum AbstractActivationPoint::State;
    EXPECT_THAT(textsAfter(CapturedByAttackers), Contains("They have a point. Win it back!"));
    Engine::Input::TellKey(Engine::Key::Alpha7, true);
    // The state is the same as before the view changed, so a message about it could only come from
    // the turn itself. The last check then changes the state for real and shows that such news
    // still gets through.
    EXPECT_THAT(textsAfter(CapturedByAttackers), Not(Contains("The point is ours. Hold it!")));
    EXPECT_THAT(textsAfter(CapturedByDefenders), Contains("The point is ours again"));
}

TEST(WatchingTest, TeamsKeepTheirColoursWhomeverOneFollows) {
    TestMatch match{5, false, "HarborCase"};
    match.Start();
    LocalSettings::Instance().IsSpectator = true;
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    Engine::Input::TellKey(Engine::Key::Alpha7, true);
    match.RunUntil([] { return false; }, 0.2);
    Character& followed = *match.Battle().SpectatorTarget;
    ASSERT_EQ(followed.Team(), TeamId::GANG);
    // Looks for a label by its object's name and its exact text, and takes more red than blue for
    // orange. So the check doesn't depend on the exact shade.
    const auto isOrange = [&](std::string_view name, std::string_view text) {
        const auto labels = screen.GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        return std::ranges::any_of(labels, [&](const Engine::UIText* label) {
            return label->GetSceneObject().name == name && label->GetText() == text &&
                   label->GetColor().r > label->GetColor().b;
        });
    };
    auto& rules = static_cast<DeathmatchGameLogic&>(*match.Battle().GameLogic());
    followed.GetTransform().SetPosition(rules.MoneyCase()->WorldPosition());
    EXPECT_TRUE(match.RunUntil([&] { return isOrange("Text", "The enemies have the money case: stop them"); }, 1));
    // The score is written straight into the synchronised value. A number as unusual as 71 makes
    // it possible to recognise the label of this team by its text after the view has turned to the
    // other side.
    rules.GetComponent<Vexnet::SyncIntVarComponent>()->SetValue(0, 71); // the score of his team
    Engine::Input::TellKey(Engine::Key::Alpha7, false);
    Engine::Input::TellKey(Engine::Key::Alpha1, true);
    match.RunUntil([] { return false; }, 0.2);
    // Makes sure that the view is now with the other team; the colour of the winners' score would
    // otherwise prove nothing.
    ASSERT_EQ(match.Battle().SpectatorTarget->Team(), TeamId::SWAT);
    match.Battle().FinishBattle(TeamId::GANG);
    EXPECT_TRUE(match.RunUntil([&] { return isOrange("Own", "71"); }, 1));
    const auto texts = screen.GetSceneObject().GetComponentsInChildren<Engine::UIText>();
    const auto winners =
        std::ranges::find(texts, "Substring", [](const auto* text) { return text->GetSceneObject().name; });
    ASSERT_NE(winners, texts.end());
    EXPECT_THAT((*winners)->GetText(), testing::HasSubstr(followed.battleLogic->playerName));

    const auto score = std::ranges::find(texts, "Own", [](const auto* text) { return text->GetSceneObject().name; });
    (*winners)->SetText((*winners)->GetText() + "\nTime is up");
    match.RunUntil([] { return false; }, 0.5); // they grow into their place
    // Collects the heights of the lower and upper edge of every letter as drawn. The pieces are
    // measured in pixels of the text, so they are divided by PixelsPerUnit to get units of the
    // object and then turned into places on the screen. The boxes of the texts wouldn't do, as
    // they can be larger than the letters.
    const auto lettersOf = [](const Engine::UIText& text) {
        std::vector<float> edges;
        for (const auto& [letter, uv, color] : text.CachedTextGenerator().Pieces())
            for (const float y : {letter.y, letter.y + letter.height})
                edges.push_back(text.GetTransform().TransformPoint({0, y / text.PixelsPerUnit(), 0}).y);
        return edges;
    };
    // The highest edge of the winners' letters has to be below the lowest edge of the score. The
    // line added above makes the text taller, which is the case in which the two could meet.
    EXPECT_LT(std::ranges::max(lettersOf(**winners)), std::ranges::min(lettersOf(**score))) << "below the score";
}

// One that only stands in the template would never be called.
TEST_F(BattleScreenTest, TheScreenKnowsAllItsParts) {
    using Part = UI::GameScreenComponents::GameScreenComponent;
    // The list is private, so it is found by its name through the type's field table. In gives the
    // bare address of the field, which means that the cast has to name exactly the type with which
    // the list is declared.
    const Engine::Field* list = UI::GameScreen::StaticType.FindField("_components");
    const auto& known = *static_cast<const std::vector<Part*>*>(list->In(screen));
    // Inactive parts are searched, too, because a part can be hidden at the start and still has to
    // be in the list.
    for (const Part* part : screen->GetSceneObject().GetComponentsInChildren<Part>(true))
        EXPECT_THAT(known, Contains(part)) << part->GetSceneObject().name;
}

TEST_F(BattleScreenTest, TellsOfKills) {
    Character& enemy = Other(true);
    const std::string name = enemy.battleLogic->playerName;
    // The name must not be readable beforehand, otherwise finding it after the kill wouldn't show
    // that the log has told of it.
    EXPECT_THAT(Texts(), Not(Contains(name)));
    enemy.Health()->SetValue(0, {own, DamageType::Physics});
    Run(0.6);
    EXPECT_THAT(Texts(), Contains(name));
    EXPECT_THAT(Texts(), Contains(own->battleLogic->playerName));
    EXPECT_THAT(Texts(), Contains("Enemy down"));
    // With the 0.6 seconds before, the news is more than seven seconds old by now and has to be
    // gone.
    Run(7);
    EXPECT_THAT(Texts(), Not(Contains("Enemy down")));
}

// By a mine that he laid.
TEST_F(BattleScreenTest, AKillByTheHeroOfAnEarlierLifeIsHisAlone) {
    const BattleManager::Player& player = *own->Player;
    // Takes the avatar that isn't active: the one at 1 if 0 is active, and otherwise the one at 0.
    // The player therefore needs at least two.
    Character* earlier = player.avatars[player.activeAvatar == 0 ? 1 : 0];
    Character& enemy = Other(true);
    // The hero of now takes one point of health and the earlier one does the rest. As both belong
    // to one player, this has to count as one kill and no help, rather than as help to himself.
    enemy.Health()->SetValue(enemy.Health()->GetValue() - 1, {own, DamageType::Pistol});
    enemy.Health()->SetValue(0, {earlier, DamageType::Mine});
    Run(0.6);
    EXPECT_THAT(Texts(), Contains("Enemy down"));
    EXPECT_EQ(player.stats.back().TotalKills(), 1);
    EXPECT_EQ(player.stats.back().Assists, 0);

    Character& next = Other(true);
    // Each of his two heroes takes one point, and a mate makes the kill. The number of helps goes
    // from 0 to 1 and not to 2, because it is counted for players and not for heroes.
    for (Character* hero : {earlier, own})
        next.Health()->SetValue(next.Health()->GetValue() - 1, {hero, DamageType::Mine});
    next.Health()->SetValue(0, {&Other(false), DamageType::Pistol});
    EXPECT_EQ(player.stats.back().Assists, 1) << "both helped, but they are one";
}

// By what he threw before.
TEST_F(BattleScreenTest, AKillAfterTheOwnEndIsToldAboveTheHeroes) {
    // Gives the lower and the upper edge of a thing in one pair, as heights on the screen. They
    // come from its own rectangle, turned into world places, so the scale of the thing is
    // included.
    const auto edgesOf = [&](const char* name) {
        const auto& rect = *screen->GetTransform().Find(name)->GetComponent<Engine::RectTransform>();
        const Engine::Rect area = rect.GetRect();
        return std::pair(rect.GetTransform().TransformPoint({0, area.Min().y, 0}).y,
                         rect.GetTransform().TransformPoint({0, area.Max().y, 0}).y);
    };
    Character& enemy = Other(true);
    // He falls first and his enemy only 1.5 seconds later, when the countdown and the killer's
    // card already stand there. The news of the kill has to fit between them.
    own->Health()->SetValue(0, {&enemy, DamageType::Physics});
    Run(1.5);
    enemy.Health()->SetValue(0, {own, DamageType::Physics});
    Run(0.8);
    ASSERT_THAT(Texts(), Contains("Enemy down"));
    const auto [bottom, top] = edgesOf("Hud/Streak");
    // The news has to lie above the upper edge of the countdown and below the lower edge of the
    // killer's part, so both comparisons are needed.
    EXPECT_GE(bottom, edgesOf("Hud/Respawn/Countdown").second);
    EXPECT_LE(top, edgesOf("Hud/Respawn/Killer").first);
}

TEST_F(BattleScreenTest, LongNamesSideBySideCanBeRead) {
    std::vector<Character*> mates;
    for (Character* character : match.Battle().Characters())
        if (character != own && character->Team() == own->Team() && character->battleLogic->sync.isActiveAvatar)
            mates.push_back(character);
    ASSERT_GE(mates.size(), 2u);
    // Two are enough for a pair side by side. The size is checked before, as the loop further down
    // uses the places 0 and 1.
    mates.resize(2);
    for (Character* mate : mates)
        mate->battleLogic->playerName = "[OWLS]Hammock Wendy";
    // The names were changed while the screen was open; turning it off and on again makes it take
    // them in.
    screen->HandleDisable();
    screen->HandleEnable({});
    own->GetTransform().SetPosition({0, 0, -20}); // where nothing hides them
    Run(0.5);
    const Engine::Transform& eye = screen->GameCamera()->Camera()->GetTransform();
    const Engine::Vector3 ahead = Engine::Vector3(eye.Forward().x, 0, eye.Forward().z).Normalized();
    // Sets the mates back to their places in each of 40 steps, 0.8 seconds in all, so that their
    // own movement can't part them. The labels have that time to come to rest.
    for (int i = 0; i < 40; ++i) {
        // False and true serve as the places 0 and 1: the first mate stands at -1.1 metres and the
        // second at 1.1. For a level direction (x, 0, z), the vector (z, 0, -x) points to its
        // right, so both are four metres ahead with equal distance to the middle line.
        for (const float side : {-1.1f, 1.1f})
            mates[side > 0]->GetTransform().SetPosition(own->WorldPosition() + ahead * 4 +
                                                        Engine::Vector3(ahead.z, 0, -ahead.x) * side);
        Run(0.02);
    }
    const auto first = screen->CharacterIcons()->FindName(*mates[0]),
               second = screen->CharacterIcons()->FindName(*mates[1]);
    ASSERT_TRUE(first && second);
    constexpr float letters = 148;
    // The names are taken to be 148 wide. A distance between 100 and 148 means that they would
    // overlap at the same height, so only then does the last check, 20 apart in height, say
    // something.
    EXPECT_LT(std::abs(first->x - second->x), letters) << "otherwise this shows nothing";
    EXPECT_GT(std::abs(first->x - second->x), 100) << "nor does this";
    EXPECT_GT(std::abs(first->y - second->y), 20);
}

TEST_F(BattleScreenTest, WhatIsFoundAtOnceCanBeReadOneAboveTheOther) {
    for (const char* find : {"+1", "+2", "+3"})
        screen->CharacterIcons()->ShowFloatingText(find);
    // All three are shown in the same frame, which is the hard case: without being pushed apart
    // they would start in one place.
    Run(0.3);
    std::vector<float> heights;
    for (const auto* text : screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
        if (text->GetText().starts_with("+"))
            heights.push_back(text->GetTransform().Position().y);
    ASSERT_EQ(heights.size(), 3u);
    constexpr float letters = 14;
    // The one shown first stands highest and each later one more than 14 lower, the height taken
    // for a line. With heights of 400, 380 and 360 both checks would pass; with 400, 390 and 380
    // neither would.
    EXPECT_GT(heights[0], heights[1] + letters);
    EXPECT_GT(heights[1], heights[2] + letters);
}

TEST_F(BattleScreenTest, NoNameStandsBehindAText) {
    // All active enemies fall at once, which fills the log in the corner with lines and brings up
    // the line at the top. These are the two areas that names have to keep out of.
    for (Character* character : match.Battle().Characters())
        if (character->Team() != own->Team() && character->battleLogic->sync.isActiveAvatar)
            character->Health()->SetValue(0, {own, DamageType::Physics});
    Run(1);
    const auto* log = screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::BattleLog>();
    Character& mate = Other(false);
    const Engine::Transform& eye = screen->GameCamera()->Camera()->GetTransform();
    const auto* info = screen->InGameInfo();
    ASSERT_TRUE(info->ShownLine());
    // Scales the part of the way that goes to the right: 0 leads straight ahead and 1 equally far
    // ahead and aside, so diagonally.
    for (const float aside : {0.0f, 1.0f}) { // from the middle to the line at the top, and to the upper right corner
        int seen = 0;
        for (int step = 0; step < 240; ++step) {
            const Engine::Vector3 ahead = eye.Forward();
            // Eight steps make a metre, so the 240 steps lead from 0 to almost 30 metres. The mate
            // is set to his place in each of them, whatever he would do by himself.
            const float way = static_cast<float>(step) / 8;
            mate.GetTransform().SetPosition(own->WorldPosition() +
                                            Engine::Vector3(ahead.x, 0, ahead.z).Normalized() * way +
                                            eye.Right() * way * aside);
            match.Step();
            const auto name = screen->CharacterIcons()->FindName(mate);
            const auto statuses =
                screen->GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::CharacterStatus>();
            const auto& status =
                **std::ranges::find(statuses, &mate, &UI::GameScreenComponents::CharacterStatus::Owner);
            // When he is out of view, an arrow at the edge shows where he is. It is checked only
            // while it can be seen.
            if (Engine::CanvasGroup::Above(*status.GetTransform().Find("Pointer")).alpha > 0) {
                const Engine::Vector2 arrow = status.RectTransform().AnchoredPosition();
                // The log fills the corner from its lower left point on to the right and upwards.
                // Something is clear of it if it is to the left of that point or below it; one of
                // the two is enough.
                EXPECT_TRUE(arrow.x < log->LowerLeft()->x || arrow.y < log->LowerLeft()->y) << step;
            }
            seen += name.has_value();
            if (name) {
                EXPECT_TRUE(name->x < log->LowerLeft()->x || name->y < log->LowerLeft()->y) << step;
                // The line at the top comes and goes, so its rectangle is asked for in every step
                // and only used when there is one.
                EXPECT_FALSE(info->ShownLine() && info->ShownLine()->Contains(*name)) << step;
            }
        }
        // Names can be absent, and then the checks in the loop are skipped. This makes sure that a
        // name was there in more than three steps of each way.
        EXPECT_GT(seen, 3);
    }
}

TEST(BattleTextsTest, TheLongestLineBelowTheScoreLeavesRoomForTheLongestNames) {
    TestMatch match{5};
    // The language is set before the match and the screen begin, so that the line is written in it
    // from the start.
    LocalSettings::Instance().SetLanguage(Meta::Language::Ukrainian);
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const auto* log = screen.GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::BattleLog>();
    // A row of the widest letters stands for the longest name a player can have. Every character
    // gets it, so whoever falls first brings such names into the log.
    for (Character* character : match.Battle().Characters())
        character->battleLogic->playerName = "[WWWW]WWWWWWWWWWWWW";
    // Waits until both are there at once, a line in the log and the line below the score, as their
    // places can only be compared then. The half second after it lets them finish moving.
    ASSERT_TRUE(match.RunUntil([&] { return log->LowerLeft() && screen.InGameInfo()->ShownLine(); }, 30));
    match.RunUntil([] { return false; }, 0.5);
    const Engine::Rect line = *screen.InGameInfo()->ShownLine();
    // A short line would leave room in any case, so the line is first shown to be wider than 300.
    // Then its right end, x plus width, has to be left of the log.
    EXPECT_GT(line.width, 300);
    EXPECT_LT(line.x + line.width, log->LowerLeft()->x);
}

TEST_F(BattleScreenTest, ANewLineOfTheLogWaitsForTheOthersToMakeRoom) {
    std::vector<const Engine::UIText*> names;
    // Collects all labels of all lines once, inactive ones as well. The same labels are used again
    // for later kills, so watching their texts and places is enough and no new search is needed.
    for (const auto* line : screen->GetSceneObject().GetComponentsInChildren<UI::BattleLogElement>())
        for (const auto* name : line->GetSceneObject().GetComponentsInChildren<Engine::UIText>(true))
            names.push_back(name);
    // Two labels touch if they overlap from left to right and their lower edges are less than 18
    // apart, the height taken for letters. Corner 0 gives the left and corner 2 the right side, so
    // the overlap runs from the larger left to the smaller right.
    const auto touch = [](const Engine::UIText* one, const Engine::UIText* other) {
        constexpr float letters = 18;
        const auto a = one->GetRectTransform().WorldCorners(), b = other->GetRectTransform().WorldCorners();
        return std::min(a[2].x, b[2].x) > std::max(a[0].x, b[0].x) && std::abs(a[0].y - b[0].y) < letters;
    };
    for (int kills = 0; kills < 3; ++kills) {
        Other(true).Health()->SetValue(0, {own, DamageType::AssaultRifle});
        // Looks at the log thirty times within 0.45 seconds after each kill, because the lines
        // could cross while they move and be apart again at the end. The next kill comes right
        // after that.
        for (int step = 0; step < 30; ++step) {
            Run(0.015);
            // The second label starts one after the first, so each pair is compared once and no
            // label with itself. Empty labels are left out, since nothing of them can be read.
            for (auto one = names.begin(); one != names.end(); ++one)
                for (auto other = one + 1; other != names.end(); ++other)
                    EXPECT_FALSE(!(*one)->GetText().empty() && !(*other)->GetText().empty() && touch(*one, *other))
                        << (*one)->GetText() << " and " << (*other)->GetText() << " after " << step;
        }
    }
}

TEST_F(BattleScreenTest, WhoFallsHasHitHimself) {
    // He is both the one who is hurt and the dealer, so the hit marker appears for him and the
    // line in the log names him on both sides.
    own->Health()->SetValue(0, {own, DamageType::Physics});
    Run(0.1);
    EXPECT_GT(screen->GetSceneObject().GetComponentInChildren<HitMarker>()->GetComponent<Engine::CanvasGroup>()->alpha,
              0);
    std::vector<std::string> names;
    for (const auto* line : screen->GetSceneObject().GetComponentsInChildren<UI::BattleLogElement>())
        if (line->Shown())
            for (const auto* text : line->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
                if (text->IsActiveAndEnabled())
                    names.push_back(text->GetText());
    EXPECT_THAT(names, testing::ElementsAre(own->battleLogic->playerName, own->battleLogic->playerName));
}

TEST_F(BattleScreenTest, TheLastHitIsHeardWhereNoKillIs) {
    for (const auto behaviour : {HealthBehaviour::Injure, HealthBehaviour::Die}) {
        // Made anew in each round, so that the sounds of the round before don't count.
        const Ears ears;
        Health& health = *Other(true).Health();
        // With Injure the last hit only brings the enemy down, with Die it kills him. The marker's
        // sound belongs to the first and the kill's sound to the second.
        health.SetBehaviour(behaviour);
        health.SetValue(0, {own, DamageType::AssaultRifle});
        Run(0.02);
        // Says that exactly one of the two sounds was heard; the next line says which. Together
        // they exclude both silence and the two of them at once.
        EXPECT_NE(ears.Hears("Marker"), ears.Hears("Kill"));
        EXPECT_EQ(ears.Hears("Marker"), behaviour == HealthBehaviour::Injure);
        health.Cure();
    }
}

TEST_F(BattleScreenTest, AMessageThatReplacesAnotherStaysAsLong) {
    const auto* popup = screen->GetSceneObject()
                            .GetComponentInChildren<UI::GameScreenComponents::InGameInfo>(true)
                            ->GetSceneObject()
                            .GetComponentInChildren<Engine::Animator>(true);
    auto& animator = const_cast<Engine::Animator&>(*popup);
    // The second message comes one second after the first. Two seconds later it is still fully
    // there, though three have passed since the first, and 4.5 seconds after its own start it has
    // gone. So the time runs anew for each message.
    animator.SetTrigger("Show");
    Run(1);
    animator.SetTrigger("Show");
    Run(2);
    EXPECT_GT(animator.GetComponent<Engine::CanvasGroup>()->alpha, 0.9f);
    const auto corners = [](const Engine::Transform& place, std::string_view name) {
        return place.Find(name)->GetComponent<Engine::RectTransform>()->WorldCorners();
    };
    const float top = corners(popup->GetTransform(), "Back")[1].y;
    EXPECT_GE(corners(screen->GetTransform(), "Hud/CameraHints/Car")[0].y, top) << "it can be read, too";
    Run(2.5);
    EXPECT_LT(animator.GetComponent<Engine::CanvasGroup>()->alpha, 0.1f);
}

TEST_F(BattleScreenTest, NamesTheOvertime) {
    // The match is made to end at the present second, so no time is left. The clock shows 0:00
    // first and the word for the overtime only some time later, which is why there are two reads.
    SetField(*match.Battle().GameLogic(), "_gameDuration", Vexnet::NetworkEnviroment::Now().InWholeSeconds());
    Run(0.5);
    EXPECT_THAT(Texts(), Contains("0:00"));
    Run(1.5);
    EXPECT_THAT(Texts(), testing::AllOf(Contains("Overtime"), Not(Contains("0:00"))));
}

TEST(MoneyCaseTest, TheWordForTheOvertimeLeavesTheMarkOfTheCaseSeen) {
    TestMatch match(5, false, "HarborCase");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // The clock counts in milliseconds and the remaining time is taken in whole seconds: 90
    // seconds left would add 90,000. The match arrives at its end without being played through.
    Vexnet::NetworkEnviroment::TimeManager().CurrentTime += match.Battle().RemainingTime().InWholeSeconds() * 1000;
    const Engine::SceneObject* word = nullptr;
    ASSERT_TRUE(match.RunUntil(
        [&] {
            // The display can still be missing in the first frames, so it is asked for in each of
            // them. The word is kept outside the lambda, because the comparison below needs it
            // after the wait.
            const auto* info = screen.InGameInfo()->CustomDisplay();
            word = info ? &info->GetTransform().Find("Word")->GetSceneObject() : nullptr;
            return word && word->IsActiveInHierarchy();
        },
        3));
    const auto* mark = screen.Compass()->CustomCompassPointer()->GetTransform().Find("Mark");
    match.RunUntil([] { return false; }, 0.2);
    // Shows that the mark is in the upper quarter of the 720 high picture. Only there can it come
    // near the word and the lines above it.
    ASSERT_GT(mark->Position().y, 540) << "the case lies far ahead";
    EXPECT_LT(word->GetComponent<Engine::RectTransform>()->WorldCorners()[1].y,
              mark->GetComponent<Engine::RectTransform>()->WorldCorners()[0].y);
    const Engine::RectTransform& rules = screen.InGameInfo()->CustomDisplay()->Line().GetRectTransform();
    // The box of the text is taller than what is written in it, and the writing begins at its top.
    // The upper edge minus the preferred height is therefore the lower edge of the written lines,
    // and the arrow has to stay below that.
    EXPECT_LT(mark->Find("Arrow")->GetComponent<Engine::RectTransform>()->WorldCorners()[1].y,
              rules.WorldCorners()[1].y - Engine::LayoutUtility::GetPreferredSize(rules, Engine::Axis::Vertical))
        << "nor does it lie across the lines above";
}

// Nobody does anything by himself any more. Tells a mate of the player.
static Character* LetAllStand(TestMatch& match) {
    const Character* own = match.Battle().LocalCharacter();
    Character* mate = nullptr;
    for (const auto& player : match.Battle().GetPlayers()) {
        // Taking the control away isn't enough, as the last command would go on to hold; the empty
        // input replaces it.
        player->aiControlled = false;
        player->ActiveAvatar()->input->ApplyInput({});
        // The last mate in the list wins. The result is null if the player has nobody on his side,
        // so it is meant for matches with teams.
        if (player->ActiveAvatar() != own && player->teamId == own->Team())
            mate = player->ActiveAvatar();
    }
    return mate;
}

// A mate walks away behind whoever is marked, on his left, where he has a name as soon as they are no knot.
static void ExpectNamesMakeRoom(TestMatch& match, const UI::GameScreen& screen, const Engine::Transform& mark,
                                Character& marked) {
    constexpr float left = 1.8f;
    const Character& own = *match.Battle().LocalCharacter();
    Character* other = nullptr;
    // Needs a second mate besides the marked one, since the test moves the two independently. If
    // the marked one is an enemy, any mate will do.
    for (const auto& player : match.Battle().GetPlayers())
        if (player->teamId == own.Team() && player->ActiveAvatar() != &own && player->ActiveAvatar() != &marked)
            other = player->ActiveAvatar();
    // A condition that is never true but heals the marked one at each step. RunUntil thus runs for
    // its whole time and he can't fall while the other one is placed.
    const auto staysAlive = [&marked] {
        marked.Health()->ForceSetValue(marked.Health()->GetMaxValue(), {});
        return false;
    };
    int named = 0;
    // Tries 26 distances from 7 to 19.5 metres. The marked one stays 6 metres ahead, so the other
    // one goes from just behind him to far away, always 1.8 metres to the left.
    for (float metres = 7; metres < 20; metres += 0.5f) { // at first they are a crowd
        const Engine::Vector3 ahead = own.GetTransform().Forward();
        marked.GetTransform().SetPosition(own.WorldPosition() + ahead * 6);
        other->GetTransform().SetPosition(own.WorldPosition() + ahead * metres - own.GetTransform().Right() * left);
        match.RunUntil(staysAlive, 0.8);
        if (!screen.CharacterIcons()->FindName(*other))
            continue;
        const auto& place = *mark.GetComponent<Engine::RectTransform>();
        // The anchored position is the middle of the mark, so half its size is taken off to get
        // the lower left corner. With (100, 50) and a size of 40 by 40 the corner is (80, 30), in
        // the same measure as the sign's place.
        const Engine::Vector2 corner = place.AnchoredPosition() - place.Size() / 2;
        using UI::GameScreenComponents::CharacterStatus;
        const auto statuses = screen.GetSceneObject().GetComponentsInChildren<CharacterStatus>();
        const CharacterStatus& status = **std::ranges::find(statuses, other, &CharacterStatus::Owner);
        const Engine::Rect both = status.sign.Place().Intersect({corner.x, corner.y, place.Size().x, place.Size().y});
        ++named;
        // The intersection counts only if it has both a width and a height; two rectangles in the
        // same column but at different heights share one of the two at most.
        EXPECT_FALSE(both.width > 0 && both.height > 0) << metres;
    }
    // Places without a name are skipped above, so this makes sure that at least one was really
    // compared.
    EXPECT_GT(named, 0);
}

TEST(MoneyCaseTest, ItsMarkLeavesTheNameOfWhoCarriesItSeen) {
    TestMatch match(5, false, "HarborCase");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const Character& own = *match.Battle().LocalCharacter();
    Character* mate = LetAllStand(match);
    const PickableItem& moneyCase = *Engine::Scenes::FindObjects<PickableItem>(true).at(0);
    // He picks the case up by standing on it. Everything after this depends on his being the
    // carrier, hence the assertion.
    mate->GetTransform().SetPosition(moneyCase.WorldPosition());
    ASSERT_TRUE(match.RunUntil([&] { return moneyCase.Carrier() == mate; }, 3));
    match.RunUntil([] { return false; }, 0.2);
    // The rim around the carrier is that of a friend. The colour is read from what is drawn with,
    // so it includes what was set at run time.
    EXPECT_EQ(mate->visual->HeroSkin()->mesh->CurrentProperties().GetColor("_RimColor"),
              UIConfig::Instance().lightBlueColor)
        << "nobody takes him for an enemy";
    const Engine::Transform& mark = *screen.Compass()->CustomCompassPointer()->GetTransform().Find("Mark");
    int named = 0;
    for (const float metres : {6, 10, 14, 17}) {
        mate->GetTransform().SetPosition(own.WorldPosition() + own.GetTransform().Forward() * metres);
        match.RunUntil([] { return false; }, 0.5);
        const auto name = screen.CharacterIcons()->FindName(*mate);
        if (!name) // hidden, or without room for it
            continue;
        ++named;
        // The distance counts in the direction in which it is larger: the mark has to be outside a
        // square that reaches 24 to each side of the name. (30, 5) is far enough and (20, 20)
        // isn't.
        const Engine::Vector2 way = mark.GetComponent<Engine::RectTransform>()->AnchoredPosition() - *name;
        EXPECT_GT(std::max(std::abs(way.x), std::abs(way.y)), 24) << metres;
    }
    EXPECT_GT(named, 0);
    ExpectNamesMakeRoom(match, screen, mark, *mate);
}

TEST(MoneyCaseTest, WhileItLiesThereItsMarkPointsAtNobodyBesideIt) {
    TestMatch match(5, false, "HarborCase");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const Character& own = *match.Battle().LocalCharacter();
    Character* other = LetAllStand(match);
    const PickableItem& moneyCase = *Engine::Scenes::FindObjects<PickableItem>(true).at(0);
    match.RunUntil([] { return false; }, 0.2);
    const Engine::Transform& mark = *screen.Compass()->CustomCompassPointer()->GetTransform().Find("Mark");
    const Engine::Vector3 ahead = own.GetTransform().Forward();
    int pointing = 0;
    // Ten places from 1.5 to 3.75 metres before the case, on the line from the player to it. The
    // mate's name and body come close to the mark there, but he must not be near enough to pick
    // the case up, which the assertion in the loop watches.
    for (float before = 1.5f; before < 4; before += 0.25f) {
        own.GetTransform().SetPosition(moneyCase.WorldPosition() - ahead * 10);
        other->GetTransform().SetPosition(moneyCase.WorldPosition() - ahead * before);
        match.RunUntil([] { return false; }, 0.5);
        ASSERT_FALSE(moneyCase.Carrier()) << before;
        // Without the arrow the mark points at nothing, so there is no direction to check.
        if (!mark.Find("Arrow")->GetSceneObject().IsActiveSelf())
            continue;
        ++pointing;
        // The mark's own upward direction tells where it is turned. It has to be more upright than
        // sideways, because an arrow to the side would point at the one who stands beside the
        // case.
        EXPECT_GT(std::abs(mark.Up().y), std::abs(mark.Up().x)) << before;
    }
    EXPECT_GT(pointing, 0);
}

TEST(HuntedEnemyTest, HisMarkStaysOnThePictureAsLongAsHisNameIsThere) {
    TestMatch match(5, false, "Yard");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    Character& own = *match.Battle().LocalCharacter();
    const auto& rules = dynamic_cast<const TeamDeathmatchGameLogic&>(*match.Battle().GameLogic());
    Character* hunted = nullptr;
    ASSERT_TRUE(match.RunUntil(
        [&] {
            // Each team hunts somebody else, so the target is chosen by the player's own side. It
            // is null until the rules have picked one, which may take some seconds.
            hunted =
                own.Team() == TeamId::SWAT ? rules.SwatPriorityTargetCharacter() : rules.GangPriorityTargetCharacter();
            return hunted;
        },
        5));
    LetAllStand(match);
    const Engine::Transform& mark = *screen.Compass()->CustomCompassPointer()->GetTransform().Find("Mark");
    own.GetTransform().SetPosition({0, 0, -20}); // there is room on his left
    match.RunUntil([] { return false; }, 0.6);
    int named = 0;
    for (float aside = 4; aside < 8; aside += 0.5f) {
        // The hunted one is healed at each place, since the others could still hurt him.
        hunted->Health()->ForceSetValue(hunted->Health()->GetMaxValue(), {});
        // Eight places from 4 to 7.5 metres to the left, which bring him to the left edge of the
        // picture. The mark has to stay more than 20 from the edge as long as his name can be
        // read, and that has to be the case in at least six of them.
        hunted->GetTransform().SetPosition(own.WorldPosition() - own.GetTransform().Right() * aside);
        match.RunUntil([] { return false; }, 0.05);
        if (!screen.CharacterIcons()->FindName(*hunted))
            continue;
        ++named;
        EXPECT_GT(mark.Position().x, 20) << aside;
    }
    EXPECT_GT(named, 5);
    // Nor does it lag behind his name.
    hunted->GetTransform().SetPosition(own.WorldPosition() + own.GetTransform().Forward() * 7);
    match.RunUntil([] { return false; }, 1);
    // Tells how far the mark is from the name, from left to right. If the name were missing, zero
    // would be taken in its place, and the value would jump by far more than the 3 that are
    // allowed below.
    const auto place = [&] {
        return mark.GetComponent<Engine::RectTransform>()->AnchoredPosition().x -
               screen.CharacterIcons()->FindName(*hunted).value_or(Engine::Vector2()).x;
    };
    const float beside = place();
    for (int frame = 0; frame < 8; ++frame) {
        // Turns by two degrees in each of eight frames, sixteen in all, with a single step between
        // them. A mark that followed one frame late would be off by the way the name has gone in
        // that frame.
        own.input->SetDirection(own.input->Direction() + 2);
        match.Step();
        EXPECT_NEAR(place(), beside, 3) << "while the view turns";
    }

    ExpectNamesMakeRoom(match, screen, mark, *hunted);
    // Behind a wall he has no name, and the mark stands at his body.
    int hidden = 0;
    // Seven places from 9 metres on the left to 9 on the right, 24 metres ahead. Where his name
    // can still be read he isn't behind a wall, and the place is passed over.
    for (float aside = -9; aside < 10; aside += 3) {
        hunted->Health()->ForceSetValue(hunted->Health()->GetMaxValue(), {});
        hunted->GetTransform().SetPosition(own.WorldPosition() + own.GetTransform().Forward() * 24 +
                                           own.GetTransform().Right() * aside);
        match.RunUntil([] { return false; }, 0.6);
        if (screen.CharacterIcons()->FindName(*hunted))
            continue;
        ++hidden;
        const Engine::Vector2 way =
            mark.GetComponent<Engine::RectTransform>()->AnchoredPosition() - screen.Signs()->Outline(*hunted).Center();
        // The mark needn't be in the middle of his outline, but not more than 90 away from it.
        // Without a name, his body is all there is to go by.
        EXPECT_LT(way.Magnitude(), 90) << aside;
    }
    EXPECT_GT(hidden, 0);
}

TEST(ExplosionWaveTest, BendsNoWallBeforeIt) {
    TestMatch match(5, false, "Yard");
    match.Start();
    UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    LetAllStand(match);
    Character& own = *match.Battle().LocalCharacter();
    own.GetTransform().SetPosition({0, 0, -10}); // the house is ahead of him
    // Sets the view in a known direction, so that the two places further down are on this side of
    // the house and behind its front.
    own.input->SetDirection(0);
    match.RunUntil([] { return false; }, 1);
    // Lets something explode at a place and tells whether a wave with any strength came onto the
    // picture within 0.3 seconds. The two seconds after it let the wave run out, so that the next
    // call doesn't see this one.
    const auto isSeen = [&match](Engine::Vector3 place) {
        Engine::SceneObject& explosion = Engine::SceneObject::Create("Explosion");
        explosion.GetTransform().SetPosition(place);
        explosion.AddComponent<ExplosionDistortionEffect>();
        const bool isBent = match.RunUntil(
            [] {
                return std::ranges::any_of(Engine::Display::Current().effects.waves,
                                           [](const auto& wave) { return wave.strength > 0; });
            },
            0.3);
        match.RunUntil([] { return false; }, 2);
        return isBent;
    };
    EXPECT_TRUE(isSeen({-7, 0.2f, -4}));
    EXPECT_FALSE(isSeen({0, 0.2f, 3.2f}));
}

TEST_F(BattleScreenTest, TellsWhatKilled) {
    // Looks for the line in the log that names this victim and gives the picture shown beside the
    // name. It is null if no line has him, and then the comparison with the loaded picture fails.
    const auto causeOf = [&](const Character& victim) -> const Engine::Sprite* {
        for (const auto* line : screen->GetSceneObject().GetComponentsInChildren<UI::BattleLogElement>()) {
            const Engine::Transform& cause = *line->GetTransform().Find("Back/Killer/Cause");
            if (cause.Find("Victim")->GetComponent<Engine::UIText>()->GetText() == victim.battleLogic->playerName)
                return cause.GetComponent<Engine::UIImage>()->GetSprite();
        }
        return nullptr;
    };
    // Smoke hurts nobody, though he carries it as the first.
    int networkId = 5000;
    // The order matters: the first ability is handed to the second place before another one takes
    // the first. The grenade is therefore found only by whoever looks at both places.
    own->secondAbility->ReplaceAbility(own->firstAbility->Ability());
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(2)}, networkId));
    // He holds the other weapon when the rifle's kill is counted, so the sign has to come from the
    // kind of damage and not from what is in his hands.
    own->weapon->SwitchToSecondary(false); // after his last shot
    struct Case {
        ImpactDealer dealer;
        const char* sign;
    };
    // The first case has no dealer at all, so nothing he carries may be taken for the cause. The
    // other two name him, with the kind of damage telling grenade and rifle apart.
    for (const Case& c : {Case{{nullptr, DamageType::Radiation}, "ui/Signs#Ban"},
                          {{own, DamageType::FragGrenade}, "ui/Signs#Grenade"},
                          {{own, DamageType::AssaultRifle}, "ui/Signs#Rifle"}}) {
        Character& enemy = Other(true);
        enemy.Health()->SetValue(0, c.dealer);
        Run(0.1);
        EXPECT_EQ(causeOf(enemy), Engine::Assets::Load<Engine::Sprite>(c.sign)) << c.sign;
    }
    // A car that he shot, and a charge and rockets that whoever came later hasn't seen.
    for (const auto& [ability, type, sign] : {std::tuple(15, DamageType::PureExplosion, "ui/AbilitySigns#Shockwave"),
                                              std::tuple(8, DamageType::CommandoRPG, "ui/AbilitySigns#Hornets")}) {
        // He carries just the ability whose damage is dealt next, since the general kind of damage
        // doesn't say by itself which sign belongs to it. A new enemy is taken each time, as the
        // former one has fallen.
        own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(ability)}, networkId));
        Character& enemy = Other(true);
        enemy.Health()->SetValue(0, {own, type});
        Run(0.1);
        EXPECT_EQ(causeOf(enemy), Engine::Assets::Load<Engine::Sprite>(sign)) << sign;
    }
}

TEST_F(BattleScreenTest, KeysPressTheButtons) {
    AbstractAbility& ability = *own->firstAbility->Ability();
    const int charges = ability.syncData.currentCount;
    ASSERT_GT(charges, 0);
    for (const bool isDown : {true, false}) {
        Engine::Input::TellKey(Engine::Key::Q, isDown);
        Run(0.1);
    }
    EXPECT_EQ(ability.syncData.currentCount, charges - 1);
    EXPECT_THAT(Texts(), Contains("18")) << "seconds until the next one";
    // Both cooldowns are set, as either could be the one that is shown. After 0.05 of the 0.48
    // seconds, 0.43 are left, which is written as 0.4: below a second one decimal is shown.
    for (Cooldown* cooldown : {&ability.syncData.useCooldown, &ability.syncData.stackCooldown})
        cooldown->SetCooldown(0.48f);
    Run(0.05);
    EXPECT_THAT(Texts(), Contains("0.4"));
}

TEST_F(BattleScreenTest, HintsFollowWhatThePlayerHoldsInHisHands) {
    const auto* glyph = Engine::Assets::Load<Engine::Sprite>("ui/Gamepad#R1");
    ASSERT_NE(glyph, nullptr);
    // Gives the opacity of the first active picture with this glyph, or -1 if there is none. So a
    // hidden glyph, which would be 0, can be told from one that isn't there at all.
    const auto alphaOfGlyph = [&] {
        for (const Engine::UIImage* image : screen->GetSceneObject().GetComponentsInChildren<Engine::UIImage>())
            if (image->IsActiveAndEnabled() && image->GetSprite() == glyph)
                return Engine::CanvasGroup::Above(image->GetTransform()).alpha;
        return -1.0f;
    };
    EXPECT_THAT(Texts(), Contains("Q"));
    EXPECT_EQ(alphaOfGlyph(), -1);
    Engine::Input::TellGamepad(7, "PS4 Controller");
    for (const bool isDown : {true, false}) {
        Engine::Input::TellButton(Engine::GamepadButton::DpadRight, isDown);
        Run(0.1);
    }
    EXPECT_THAT(Texts(), Not(Contains("Q")));
    EXPECT_EQ(alphaOfGlyph(), 1);
    LocalSettings::Instance().SetButtonHintsOpacity(0.25f);
    // Read without letting time pass, so the setting has to reach the hints that are already open
    // at once.
    EXPECT_EQ(alphaOfGlyph(), 0.25f);
    LocalSettings::Instance().SetButtonHintsOpacity(1);
    Engine::Input::TellGamepadGone(7);
    Run(0.1);
    EXPECT_THAT(Texts(), Contains("Q")) << "its battery is empty: he plays on by keys";
}

TEST_F(BattleScreenTest, HintsForTheMousesButtonsFitBesideEachOther) {
    MappedInputManager& keys = *MappedInputManager::Instance();
    for (Engine::ControllerMap& map : keys.Player()->Maps()) {
        // Every way to dash is removed from all maps and just one is added for the mouse. The
        // button then has a single name to show.
        std::erase_if(map.elements, [](const Engine::ActionElementMap& each) {
            return each.actionId == MappedConstants::Action::Dash;
        });
        if (map.type == Engine::ControllerType::Mouse && map.category == MappedConstants::Category::Game)
            map.elements.push_back({.actionId = MappedConstants::Action::Dash, .element = "Mouse Button 5"});
    }
    // The maps were changed behind the manager's back, so the change has to be announced; the
    // hints are rewritten when they hear of it.
    keys.controlMappingChange.Raise();
    Run(0.1);
    EXPECT_THAT(Texts(), Contains("Mouse 5")) << "not the long name that the settings have";
}

TEST_F(BattleScreenTest, ButtonsStandWhereThePlayerPutThem) {
    UILayoutDataV2 layout;
    layout.isCustom = true;
    layout.dashButton = {{-300, 200}, 1.5f};
    // At the left edge of a wider screen.
    layout.uiLayoutRect = {0, 0, 1600, 720};
    layout.reloadButton = {{-1500, 200}, 1};
    layout.joystickPosition = {{1400, 150}, 1};
    layout.contextButton = {{-700, 200}, 1};
    layout.secondeAbilityButton = {{-900, 42}, 1.5f}; // at the lower edge
    LocalSettings::Instance().SetUiLayoutDataV2(layout);
    LocalSettings::Instance().SetAlternativeCarControlsPosition({-500, 300});
    // The layout is read when the screen is opened, so the old screen is destroyed and a new one
    // made after a short step. The pointer of the fixture has to be replaced as well, for the old
    // one leads to nothing.
    Engine::Destroy(&screen->GetSceneObject());
    Run(0.1);
    screen = &UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const auto& buttons = *screen->ActionButtons();
    const Engine::Vector2 left = buttons.ControllableSteerButtonLeft().RectTransform().AnchoredPosition();
    // The two buttons lie on both sides of the place that was chosen, so their places add up to
    // twice that place: 2 * (-500, 300) = (-1000, 600). The next line sees to it that they really
    // are apart.
    EXPECT_EQ(left + buttons.ControllableSteerButtonRight().RectTransform().AnchoredPosition(),
              Engine::Vector2(-1000, 600));
    EXPECT_LT(left.x, -550);
    const auto* exit = buttons.GetTransform().Find("Exit")->GetComponent<Engine::RectTransform>();
    EXPECT_EQ(exit->AnchoredPosition(), buttons.ContextButton().RectTransform().AnchoredPosition());
    const auto* key = buttons.GetTransform().Find("SecondAbility/Hint")->GetComponent<Engine::RectTransform>();
    EXPECT_GE(key->WorldCorners()[0].y, 0) << "an E isn't read as an F";
    const Engine::RectTransform& reload = buttons.ReloadButton().RectTransform();
    const auto* stick =
        screen->MovementStick()->GetTransform().Find("Shown/Base")->GetComponent<Engine::RectTransform>();
    for (const int screenWidth : {1280, 1000}) { // the window is made smaller
        Engine::Device::Info().screenWidth = screenWidth;
        Run(0.1);
        const float width = reload.GetTransform().GetParent()->GetComponent<Engine::RectTransform>()->Size().x;
        // Adding the width turns the distance from the right edge into one from the left. At a
        // width of 1280 the button has to be at -1180, at 1000 it has to be at -900; both are 100
        // from the left edge.
        EXPECT_EQ(width + reload.AnchoredPosition().x, 100) << "from the edge";
        // The stick is counted from the left, so here its place is taken from the width: 1080 at
        // 1280, and 800 at 1000.
        EXPECT_EQ(width - stick->AnchoredPosition().x, 200);
    }
    // Ends the test at the first thing called Dash, after checking its place and scale. The
    // failure after the loop is reached only if there is none.
    for (const Engine::RectTransform* place : screen->GetSceneObject().GetComponentsInChildren<Engine::RectTransform>())
        if (place->GetSceneObject().name == "Dash") {
            EXPECT_EQ(place->AnchoredPosition(), Engine::Vector2(-300, 200));
            EXPECT_EQ(place->GetTransform().LocalScale().x, 1.5f);
            return;
        }
    FAIL() << "There is no button to dash";
}

TEST_F(BattleScreenTest, ButtonsAroundTheMiddleStayApartOnAFlatterScreen) {
    UILayoutDataV2 layout;
    layout.isCustom = true;
    // The layout comes from a screen 960 high, on which the two buttons are 240 apart. The screen
    // here is 720 high, so they have to move closer, but more than 100 has to stay between them.
    layout.uiLayoutRect = {0, 0, 1280, 960};
    layout.dashButton = {{-76, 600}, 1};
    layout.reloadButton = {{-76, 360}, 1};
    LocalSettings::Instance().SetUiLayoutDataV2(layout);
    Engine::Destroy(&screen->GetSceneObject());
    Run(0.1);
    screen = &UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const auto& buttons = *screen->ActionButtons();
    EXPECT_GT(buttons.DashButton().RectTransform().AnchoredPosition().y -
                  buttons.ReloadButton().RectTransform().AnchoredPosition().y,
              100);
}

TEST_F(BattleScreenTest, AFingerChangesTheWeapon) {
    // Touches reach the buttons by way of an event system. The screen opened alone has none, so
    // tests that use fingers create one.
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    const auto* button = screen->GetTransform().Find("Hud/Buttons/SwitchWeapon")->GetComponent<UI::ActionButton>();
    Run(0.1);
    EXPECT_FALSE(button->Enabled()) << "at a desk a key does it";
    const auto touch = [&](Engine::TouchPhase phase) {
        // The place is read at each touch, because the button can move once the first finger has
        // switched the screen to touch.
        const Engine::Vector3 place = button->RectTransform().GetTransform().Position();
        Engine::Input::TellTouch(1, {place.x, place.y}, phase);
        Run(0.1);
    };
    for (int i = 0; i < 2; ++i) { // the first one only shows what he plays with
        touch(Engine::TouchPhase::Began);
        touch(Engine::TouchPhase::Ended);
        Run(1);
    }
    // The first tap must not change the weapon and the second has to. Two changes would have led
    // back to the first weapon.
    EXPECT_EQ(own->weapon->ActiveWeapon(), own->weapon->SecondaryWeapon());
    const Engine::Transform* word = screen->GetTransform().Find("Hud/Buttons/Fire/Hold");
    EXPECT_LT(word->GetComponent<Engine::RectTransform>()->WorldCorners()[1].y,
              button->RectTransform().WorldCorners()[0].y)
        << "it lies on what some weapons ask for";
}

TEST_F(BattleScreenTest, AMovedStickTakesFingersWhereverItIsSeen) {
    UILayoutDataV2 layout;
    layout.isCustom = true;
    layout.joystickPosition = {{550, 550}, 1}; // as far as the settings let it
    LocalSettings::Instance().SetUiLayoutDataV2(layout);
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    // Takes the new place from the settings without opening the screen again.
    screen->MovementStick()->ResetJoystick();
    // One finger lands 80 to the right of the middle and the other 80 above it, so at the sides of
    // the stick and not in its centre. Each then moves up by 40, and the stick has to count as
    // pressed.
    for (const Engine::Vector2 finger : {Engine::Vector2(630, 550), Engine::Vector2(550, 630)}) {
        Engine::Input::TellTouch(1, finger, Engine::TouchPhase::Began);
        Run(0.05);
        Engine::Input::TellTouch(1, finger + Engine::Vector2(0, 40), Engine::TouchPhase::Moved);
        Run(0.05);
        EXPECT_TRUE(screen->MovementStick()->IsPressed());
        Engine::Input::TellTouch(1, finger, Engine::TouchPhase::Ended);
        Run(0.05);
    }
}

TEST_F(BattleScreenTest, ThumbsThatWereThereFirstNeedNotBeLifted) {
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    auto &walk = *screen->MovementStick(), &look = *screen->CameraStick();
    const auto touch = [&](int finger, Engine::Vector2 place, Engine::TouchPhase phase) {
        Engine::Input::TellTouch(finger, place, phase);
        Run(0.05);
    };
    // Both orders of the two thumbs are tried: with 1 as the first the other is 3 - 1 = 2, with 2
    // it is 1. Finger 1 is on the left for walking and finger 2 on the right for looking.
    for (const int first : {1, 2}) { // in the menu only that one counts
        for (auto* stick : {&walk, &look})
            stick->SetIsEnabled(false);
        // With a single finger allowed, the second one isn't seen when it comes down. When more
        // are allowed again, that finger has been on the glass for some time, so the stick has to
        // accept it without a beginning.
        Engine::Input::SetMultiTouchEnabled(false);
        for (const int finger : {first, 3 - first})
            touch(finger, {finger == 1 ? 190.0f : 900.0f, 180}, Engine::TouchPhase::Began);
        touch(1, {190, 240}, Engine::TouchPhase::Moved);
        Engine::Input::SetMultiTouchEnabled(true);
        for (auto* stick : {&walk, &look})
            stick->SetIsEnabled(true);
        Run(0.05);
        // Finger 1 was pushed up by 60 while the sticks were off. If it was the one that counted,
        // the walk stick has to pick it up as soon as it is on; otherwise it waits for the next
        // movement.
        EXPECT_EQ(walk.IsPressed(), first == 1) << "he is pushing forward already";
        touch(1, {190, 250}, Engine::TouchPhase::Moved);
        touch(1, {190, 270}, Engine::TouchPhase::Moved);
        touch(2, {910, 180}, Engine::TouchPhase::Moved);
        touch(2, {930, 180}, Engine::TouchPhase::Moved);
        EXPECT_TRUE(walk.IsPressed());
        // A push straight up is 90 degrees; the finger has stayed at 190 from left to right all
        // the time.
        EXPECT_NEAR(walk.Direction, 90, 1);
        EXPECT_TRUE(look.IsPressed());
        // The stick goes off and on again while the finger rests on it, and has to be pressed
        // afterwards without any new touch.
        for (const bool isOn : {false, true}) { // the line broke for a moment
            walk.SetIsEnabled(isOn);
            Run(0.05);
        }
        EXPECT_TRUE(walk.IsPressed());
        for (const int finger : {1, 2})
            touch(finger, {finger == 1 ? 190.0f : 930.0f, 180}, Engine::TouchPhase::Ended);
        EXPECT_FALSE(walk.IsPressed() || look.IsPressed());
    }
}

TEST_F(BattleScreenTest, ASecondFingerOnAStickHasNoPartInItUntilItIsLifted) {
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    auto& walk = *screen->MovementStick();
    const auto touch = [&](int finger, Engine::Vector2 place, Engine::TouchPhase phase) {
        Engine::Input::TellTouch(finger, place, phase);
        Run(0.05);
    };
    // Moves the second finger to the middle of the stick and then up by 60, which is enough of a
    // push for a finger that belongs to the stick.
    const auto push = [&] {
        touch(2, {190, 180}, Engine::TouchPhase::Moved);
        touch(2, {190, 240}, Engine::TouchPhase::Moved);
        return walk.IsPressed();
    };
    Engine::Input::SetMultiTouchEnabled(true);
    walk.SetIsEnabled(true);
    touch(1, {190, 180}, Engine::TouchPhase::Began);
    touch(2, {230, 180}, Engine::TouchPhase::Began);
    // The finger that had the stick goes first. The other one, which came down later on the same
    // stick, must not inherit it, wherever it moves.
    touch(1, {190, 180}, Engine::TouchPhase::Ended);
    touch(2, {900, 180}, Engine::TouchPhase::Moved);
    EXPECT_FALSE(push()) << "not even when it comes back";
    touch(2, {190, 180}, Engine::TouchPhase::Ended);
    // The same finger at the same place counts once it has been lifted and put down again, so it
    // is the new beginning that gives it the stick.
    touch(2, {190, 180}, Engine::TouchPhase::Began);
    EXPECT_TRUE(push());
    touch(2, {190, 240}, Engine::TouchPhase::Ended);
}

TEST_F(BattleScreenTest, TheViewTurnsAsFarAsTheThumbGoesButNotWhileHeIsDead) {
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    // Kept outside the lambda, so each swipe begins where the last one ended, without lifting the
    // thumb. The first goes from 600 to 680, and after the four that follow it is at 1000.
    float place = 600;
    Engine::Input::TellTouch(1, {place, 450}, Engine::TouchPhase::Began);
    Run(0.05);
    const auto turn = [&] { // by a swipe of 80 pixels
        const float before = own->input->Direction();
        for (int i = 0; i < 8; ++i) {
            Engine::Input::TellTouch(1, {place += 10, 450}, Engine::TouchPhase::Moved);
            Run(0.03);
        }
        // DeltaAngle gives the shorter way between two directions, so a turn over the zero point,
        // such as from 350 to 10, counts as 20 and not as -340.
        return Engine::Mathf::DeltaAngle(before, own->input->Direction());
    };
    const float first = turn();
    EXPECT_GT(first, 10);
    // Equal swipes have to turn the view equally, wherever on the glass they begin and however
    // long the thumb has been down.
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(turn(), first, 1) << "from " << place;
    own->Health()->SetValue(0, {});
    Run(0.1);
    // The result doesn't matter here. The swipe is made while he is dead, and what is checked is
    // that nothing of it is left over to turn the view once he lives again.
    turn();
    ASSERT_TRUE(match.RunUntil([&] { return !own->Health()->IsDead; }, 20));
    const float before = own->input->Direction();
    Run(0.1);
    EXPECT_NEAR(own->input->Direction(), before, 1);
}

TEST_F(BattleScreenTest, AMoveOfTheStickIsShownWithItsDirectionAndAPressAsOne) {
    Engine::Input::TellGamepad(7, "Gamepad");
    const auto& signs = *UI::GamepadSpriteCollection::Of("Gamepad");
    using enum Engine::ActionElementMap::AxisRange;
    // Rewrites the way to dash in the pad's maps, both the part of the pad and the half of the
    // axis that counts. The signs are asked right afterwards, so they have to read the maps and
    // not keep an old answer.
    const auto dashBy = [](const char* element, Engine::ActionElementMap::AxisRange range) {
        for (Engine::ControllerMap& map : MappedInputManager::Instance()->Player()->Maps())
            for (Engine::ActionElementMap& each : map.elements)
                if (map.type == Engine::ControllerType::Gamepad && each.actionId == MappedConstants::Action::Dash) {
                    each.element = element;
                    each.axisRange = range;
                }
    };
    dashBy("Right Stick Y", Positive);
    // One half of an axis is a direction, so the sign shows the stick pushed up. Looking around
    // uses the whole stick and keeps the sign without a direction.
    EXPECT_EQ(signs.GlyphFor(MappedConstants::Action::Dash),
              Engine::Assets::Load<Engine::Sprite>("ui/Gamepad#RightStickUp"));
    EXPECT_EQ(signs.GlyphFor(MappedConstants::Action::Direction),
              Engine::Assets::Load<Engine::Sprite>("ui/Gamepad#RightStick"));
    EXPECT_EQ(MappedInputManager::Instance()->NameOfButtonFor(MappedConstants::Action::Dash), "Right Stick Up");
    // A button has no halves, so the full range is set again; otherwise the half from before would
    // stay in the map.
    dashBy("Right Stick Button", Full);
    EXPECT_EQ(signs.GlyphFor(MappedConstants::Action::Dash),
              Engine::Assets::Load<Engine::Sprite>("ui/Gamepad#RightStickPress"));
}

TEST_F(BattleScreenTest, WhatChoosesAQuickMessageOrClosesThemDoesNothingElse) {
    // Without a handler nobody else reads the input of the buttons, so a dash that was asked for
    // is still there when the test polls.
    ClientManager::Instance()->SetInputHandler(nullptr); // the test asks in its place
    Engine::Input::TellGamepad(7, "Gamepad");
    const auto press = [this](Engine::GamepadButton button) {
        for (const bool isDown : {true, false}) {
            Engine::Input::TellButton(button, isDown);
            Run(0.1);
        }
    };
    // The first round dashes by a button and the second by pushing the stick with which messages
    // are also chosen.
    for (const bool isStick : {false, true}) {
        for (Engine::ControllerMap& map : MappedInputManager::Instance()->Player()->Maps())
            for (Engine::ActionElementMap& each : map.elements)
                if (map.type == Engine::ControllerType::Gamepad && each.actionId == MappedConstants::Action::Dash) {
                    each.element = isStick ? "Right Stick Y" : "B";
                    each.axisRange = Engine::ActionElementMap::AxisRange::Positive;
                }
        // Makes the movement that means a dash in this round and tells whether a dash was asked
        // for. In the button's round the axis is told 0 twice, which only lets time pass; in the
        // stick's round it is pushed and then let go, so that the next push is a new one.
        const auto dashes = [&] {
            if (!isStick)
                press(Engine::GamepadButton::East);
            for (const float pushed : {isStick ? 1.0f : 0.0f, 0.0f}) {
                Engine::Input::TellAxis(Engine::GamepadAxis::RightY, pushed);
                Run(0.1);
            }
            return screen->ActionButtons()->PollActionInput().dashButton;
        };
        press(Engine::GamepadButton::DpadUp);
        ASSERT_TRUE(screen->Emotions()->IsPicking());
        // The same movement is made twice. The first time the messages are open, so it is used up
        // by them and closes them; the second time it has to be a dash again.
        EXPECT_FALSE(dashes());
        EXPECT_FALSE(screen->Emotions()->IsPicking());
        EXPECT_TRUE(dashes());
    }
}

TEST_F(BattleScreenTest, AQuickMessageIsSaidWhicheverThumbLetsGoFirst) {
    ClientManager::Instance()->SetInputHandler(nullptr); // the test asks in its place
    Engine::Input::TellGamepad(7, "Gamepad");
    int said = 0;
    // Counts each message that is said in the battle, whoever says it. The counter is set to 0
    // when it is read, so that the two rounds don't add up.
    match.Battle().OnHeroEmotionMessage.Add([&](Data::HeroEmotionId, Character*) { ++said; });
    for (const bool isStickFirst : {false, true}) {
        Engine::Input::TellButton(Engine::GamepadButton::DpadUp, true);
        Engine::Input::TellAxis(Engine::GamepadAxis::RightY, 1);
        Run(0.5);
        // Goes through the stick and the button in the order of this round, so both of them are
        // let go in either case. Whichever comes first has to lead to one message, and the second
        // must not say it again.
        for (const bool isStick : {isStickFirst, !isStickFirst}) {
            if (isStick)
                Engine::Input::TellAxis(Engine::GamepadAxis::RightY, 0);
            else
                Engine::Input::TellButton(Engine::GamepadButton::DpadUp, false);
            Run(0.1);
        }
        Run(0.5);
        EXPECT_EQ(std::exchange(said, 0), 1) << isStickFirst;
        Run(5);
    }
}

TEST_F(BattleScreenTest, QuickMessagesOpenedByAGamepadCloseOnceTheKeyboardIsUsed) {
    Engine::Input::TellGamepad(7, "Gamepad");
    // A short press opens the messages and leaves them open, in contrast to holding the button.
    // The assertion a second later makes sure of that before the key is pressed.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellButton(Engine::GamepadButton::DpadUp, isDown);
        Run(0.1);
    }
    Run(1);
    ASSERT_TRUE(screen->Emotions()->IsPicking());
    Engine::Input::TellKey(Engine::Key::W, true);
    Run(0.1);
    EXPECT_FALSE(screen->Emotions()->IsShown());
}

TEST_F(BattleScreenTest, TheKeyToCrouchStandsWhereThePlayerPutItWhateverIsInHisHands) {
    UILayoutDataV2 layout;
    layout.isCustom = true;
    layout.crounchButton = {{-600, 300}, 1};
    // The other button is moved to a place of its own, so that its being hidden can be checked
    // apart from that of the crouch key.
    layout.reloadButton = {{-76, 178}, 1};
    LocalSettings::Instance().SetUiLayoutDataV2(layout);
    Engine::Destroy(&screen->GetSceneObject());
    Run(0.1);
    screen = &UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    own->battleLogic->spawnData.primaryWeapon = {.id = Data::WeaponId(12)};
    int nextId = 5000;
    // The weapon is changed in the data from which he was created, so his weapons have to be set
    // up once more for it to take effect.
    own->weapon->OnStart(nextId);
    own->weapon->OnRevive();
    Run(0.5);
    const Engine::Transform& buttons = screen->ActionButtons()->GetTransform();
    EXPECT_EQ(Engine::CanvasGroup::Above(*buttons.Find("Reload/Icon")).alpha, 0) << "it reloads by itself";
    const Engine::Transform& sign = *buttons.Find("Crouch/Key/Disc");
    // Needs the opacity to be exactly 1: half faded wouldn't count as seen. The last check uses
    // the opposite, for which any lower opacity is enough.
    const auto isSeen = [&sign] {
        return sign.GetSceneObject().IsActiveInHierarchy() && Engine::CanvasGroup::Above(sign).alpha == 1;
    };
    EXPECT_TRUE(isSeen());
    // The layout counts from the right edge, so -600 is 680 on a picture 1280 wide.
    EXPECT_NEAR(sign.Position().x, 1280 - 600, 1);
    EXPECT_NEAR(sign.Position().y, 300, 5);
    const auto brightness = [&sign] {
        return sign.Find("Sign")->GetComponent<Engine::UIImage>()->GetColor().a;
    };
    EXPECT_EQ(brightness(), 1);
    constexpr Data::BuffId stun(2);
    // Stuns him, which takes the use of the button away. The sign stays where it is but its colour
    // becomes fainter, unlike at his death, when it disappears.
    own->buffLogic->ApplyBuff(stun, {&Other(true), DamageType::Pistol});
    Run(0.1);
    EXPECT_LT(brightness(), 0.5f) << "it can't be used now";
    own->Health()->SetValue(0, {});
    Run(0.1);
    EXPECT_FALSE(isSeen());
}

TEST_F(BattleScreenTest, ButtonsStandWhereAnOlderClientLeftThem) {
    // Only the old form of the layout is written. The new screen has to find it, use it for its
    // buttons and turn it into the new form.
    LocalSettings::Instance().SetUiLayoutData({.isCustom = true,
                                               .abilitiesButton = {-400, 300},
                                               .dashButtonPosition = {-300, 200},
                                               .joystickPosition = {250, 240}});
    Engine::Destroy(&screen->GetSceneObject());
    Run(0.1);
    screen = &UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    Run(0.1);
    const auto placeOf = [&](const char* path) {
        const Engine::Transform* found = screen->ActionButtons()->GetTransform().Find(path);
        return found->GetComponent<Engine::RectTransform>()->AnchoredPosition();
    };
    EXPECT_EQ(placeOf("Dash"), Engine::Vector2(-300, 200));
    EXPECT_EQ(placeOf("SingleAbility"), Engine::Vector2(-400, 300));
    // The old layout had one place for both abilities. The buttons for two of them stand 100
    // apart, so only the difference between them is compared here.
    EXPECT_EQ(placeOf("FirstAbility") - placeOf("SecondAbility"), Engine::Vector2(-100, 0)) << "side by side as ever";
    // The mark of the old layout is taken away once it has been used, so it can't overwrite later
    // changes at the next start.
    EXPECT_FALSE(LocalSettings::Instance().UiLayoutData().isCustom);
}

TEST_F(BattleScreenTest, AnAbilityIsAimedByDraggingItsButton) {
    Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    ClientManager::Instance()->SetInputHandler(nullptr); // the test asks in its place
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    const UI::GameScreenComponents::ActionButtonsComponent& buttons = *screen->ActionButtons();
    const Engine::RectTransform& button = buttons.FirstAbilityButton().RectTransform();
    // The middle of the button's own rectangle is used, since its position is the pivot, which can
    // be at a corner.
    const Engine::Vector2 middle = button.GetRect().Center();
    const Engine::Vector3 place = button.GetTransform().TransformPoint({middle.x, middle.y, 0});
    // The distance counts to the left of the middle: 300 means 300 pixels left of it, and 0 is the
    // middle itself.
    const auto touch = [&](float left, Engine::TouchPhase phase) {
        Engine::Input::TellTouch(1, {place.x - left, place.y}, phase);
        Run(0.05);
    };
    touch(0, Engine::TouchPhase::Began);
    // A finger that only rests isn't aiming yet; it has to move first.
    EXPECT_FALSE(IsAiming());
    touch(300, Engine::TouchPhase::Moved); // beyond the stick's reach, so with full power
    EXPECT_TRUE(IsAiming());
    // Turns his body by 120 degrees while the finger stays where it is. The arrow has to keep its
    // direction on the picture and must not turn with him.
    own->GetTransform().SetRotation(own->GetTransform().Rotation() *
                                    Engine::Quaternion::Euler(0, 120, 0)); // as a dash does
    Run(0.05);
    const Engine::Vector3 right = screen->GameCamera()->Camera()->GetTransform().Right();
    for (const auto* pointer : own->GetSceneObject().GetComponentsInChildren<DraggableActivationPointer>())
        if (const Engine::Transform& arrow = *pointer->GetTransform().Find("Arrow"); arrow.IsActiveSelf()) {
            // The finger is to the left, so the arrow has to point against the camera's right.
            // Below -0.99 the two are less than about 8 degrees from being opposite.
            EXPECT_LT(Engine::Vector3::Dot(arrow.Forward(), right), -0.99f) << "the finger rests";
            Engine::Picture picture;
            // Draws the arrow by itself into an empty picture. What matters is that it leaves a
            // silhouette, which is how it can be seen through cover.
            arrow.GetComponent<Engine::ShapeRenderer>()->Draw(picture);
            EXPECT_FALSE(picture.silhouettes.empty()) << "also within the cover over which he throws";
        }
    touch(300, Engine::TouchPhase::Ended);
    EXPECT_FALSE(IsAiming());
    const PlayerActionInput input = buttons.PollActionInput();
    EXPECT_TRUE(input.firstAbilityButton);
    EXPECT_TRUE(input.firstAbilityParamsInputModifier.isActive);
    EXPECT_NEAR(input.firstAbilityParamsInputModifier.power, 1, 0.01f);
    const Engine::Vector2 aimed = input.firstAbilityParamsInputModifier.direction;
    // The aimed direction is flat: its x belongs to the world's x and its y to the world's z. A
    // negative product with the camera's right means to the left, as the finger was.
    EXPECT_LT(aimed.x * right.x + aimed.y * right.z, -0.5f) << "as the camera sees it";

    // Back in the middle, he has given it up.
    touch(0, Engine::TouchPhase::Began);
    touch(60, Engine::TouchPhase::Moved);
    // The finger goes out far enough to aim and comes back before it is lifted. That has to count
    // neither as a throw nor as a tap.
    touch(0, Engine::TouchPhase::Moved);
    touch(0, Engine::TouchPhase::Ended);
    EXPECT_FALSE(buttons.PollActionInput().firstAbilityButton);
}

TEST_F(BattleScreenTest, AGamepadsStickAims) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    Engine::Input::TellGamepad(7, "Pad");
    // The shoulder button is held for the ability while the right stick gives the direction. The
    // same stick turns the view otherwise, so the next checks see to it that the view stays still.
    Engine::Input::TellButton(Engine::GamepadButton::LeftShoulder, true);
    Engine::Input::TellAxis(Engine::GamepadAxis::RightX, 1);
    Run(0.1);
    EXPECT_TRUE(IsAiming());
    const auto& icon = screen->ActionButtons()->SingleAbilityButton().GetTransform().Find("Icon")->GetSceneObject();
    EXPECT_TRUE(icon.GetComponent<Engine::UIImage>()->IsActiveAndEnabled());
    const float before = own->input->Direction();
    const Engine::Vector3 right = screen->GameCamera()->Camera()->GetTransform().Right();
    Run(0.3);
    EXPECT_EQ(own->input->Direction(), before);
    // Letting the button go is what throws. The missile comes a little later, so it is waited for.
    Engine::Input::TellButton(Engine::GamepadButton::LeftShoulder, false);
    ASSERT_TRUE(match.RunUntil([&] { return !MissilesOf(*own).empty(); }, 2));
    const AbstractMissile* thrown = MissilesOf(*own)[0];
    // The missile's way within 0.2 seconds is measured rather than its first place, which says
    // nothing about the direction. More than 0.5 to the camera's right shows that the stick was
    // followed.
    const Engine::Vector3 start = thrown->WorldPosition();
    Run(0.2);
    EXPECT_GT(Engine::Vector3::Dot(thrown->WorldPosition() - start, right), 0.5f);
}

TEST_F(BattleScreenTest, AtADeskTheMouseAimsWhileTheKeyIsHeld) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    const Engine::DeviceInfo& device = Engine::Device::Info();
    const Engine::Vector2 size(static_cast<float>(device.screenWidth), static_cast<float>(device.screenHeight));
    // The mouse begins in the middle of the picture, so that the later movement alone decides the
    // direction.
    Engine::Input::TellMouse(size / 2);
    Run(0.05);
    Engine::Time::SetTimeScale(0); // as while a lesson waits for the throw
    Engine::Input::TellKey(Engine::Key::Q, true);
    // Steps the test's world directly. The battle's time stands still here, so the time for which
    // the key is held has to be measured by another clock.
    match.test.Run(0.2);
    EXPECT_FALSE(IsAiming()) << "it may be a tap";
    // After 0.2 seconds the key could still be a tap, after 0.5 it is held. Aiming begins between
    // the two.
    match.test.Run(0.3);
    EXPECT_TRUE(IsAiming());
    Engine::Time::SetTimeScale(1);
    EXPECT_TRUE(Engine::Cursor::Visible());
    Engine::Input::TellMouse({size.x, 0}); // to the right
    Run(0.05);
    // Taken before the key is let go, because the view may turn again when aiming ends.
    const Engine::Vector3 right = screen->GameCamera()->Camera()->GetTransform().Right();
    Engine::Input::TellKey(Engine::Key::Q, false);
    ASSERT_TRUE(match.RunUntil([&] { return !MissilesOf(*own).empty(); }, 2));
    const AbstractMissile* thrown = MissilesOf(*own)[0];
    EXPECT_FALSE(IsAiming());
    EXPECT_EQ(Engine::Cursor::LockState(), Engine::CursorLockMode::Locked);
    const Engine::Vector3 start = thrown->WorldPosition();
    Run(0.2);
    EXPECT_GT(Engine::Vector3::Dot(thrown->WorldPosition() - start, right), 0.5f);
}

TEST_F(BattleScreenTest, AimingEndsWhenTheButtonGoes) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    Run(0.1);
    UI::AbilityButton& button = screen->ActionButtons()->FirstAbilityButton();
    const Engine::Transform& plate = button.GetSceneObject().GetComponentInChildren<UI::TapButton>()->GetTransform();
    Engine::Input::TellKey(Engine::Key::Q, true);
    Run(0.5);
    ASSERT_TRUE(IsAiming());
    EXPECT_LT(plate.LocalScale().x, 1) << "it is held";
    // The button is switched off while the key is still down. Aiming has to end in the same call,
    // with the mouse caught again, without waiting for a frame.
    button.SetActive(false, true); // as in a seat from which nothing can be thrown
    EXPECT_FALSE(IsAiming());
    EXPECT_EQ(Engine::Cursor::LockState(), Engine::CursorLockMode::Locked);
    Engine::Input::TellKey(Engine::Key::Q, false);
    Run(0.1);
    // The key is let go after the button went, and this must not throw anything.
    EXPECT_THAT(MissilesOf(*own), testing::IsEmpty());
    EXPECT_FALSE(button.LastDragData().isActive) << "nor is the next one thrown there";
    EXPECT_EQ(plate.LocalScale().x, 1);
}

// As a raised shield does with the other ability.
TEST_F(BattleScreenTest, AimingEndsWhenAnotherAbilityTakesItsPlace) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    int nextId = 60000;
    // The order matters: each round begins by aiming with what the round before left in the place.
    // Ability 1 can be aimed, so the second round can start; 20 can't, so it has to be the last
    // one.
    for (const int id : {1, 20}) { // one that is aimed, too, and one that isn't
        Engine::Input::TellKey(Engine::Key::Q, true);
        Run(0.5);
        ASSERT_TRUE(IsAiming());
        CharacterSpawnData::Ability order;
        order.id = Data::AbilityId(id);
        own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, order, nextId));
        Run(0.1);
        EXPECT_FALSE(IsAiming());
        // Aiming holds his rotation still by a counter. It has to be back at 0, for a count left
        // over would keep him from turning.
        EXPECT_EQ(own->input->RotationFreezes(), 0) << "he can turn again";
        Engine::Input::TellKey(Engine::Key::Q, false);
        Run(0.1);
        EXPECT_THAT(MissilesOf(*own), testing::IsEmpty());
    }
}

TEST_F(BattleScreenTest, AimingEndsWhenThereIsNothingLeftToThrow) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    int nextId = 60000;
    CharacterSpawnData::Ability lifter;
    lifter.id = Data::AbilityId(22);
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, lifter, nextId));
    // A reference into the ability, so the test can tell it that it holds something and later that
    // it doesn't. It is valid as long as this ability stays in its place.
    bool& isHolding = own->firstAbility->Ability()->syncData.isActive;
    isHolding = true;
    Run(0.1);
    Engine::Input::TellKey(Engine::Key::Q, true);
    Run(0.5);
    ASSERT_TRUE(IsAiming());
    // What he holds disappears while the key is still down. Aiming then has nothing to throw and
    // has to end without the key being let go.
    isHolding = false;
    Run(1);
    EXPECT_FALSE(IsAiming());
    EXPECT_EQ(own->input->RotationFreezes(), 0) << "he can turn again";
    Engine::Input::TellKey(Engine::Key::Q, false);
}

TEST_F(BattleScreenTest, ASecondPressBreaksTheHealingOff) {
    int nextId = 60000;
    CharacterSpawnData::Ability kit;
    kit.id = Data::AbilityId(3);
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, kit, nextId));
    // With full health the kit can't be used, so he is hurt first.
    own->Health()->SetValue(10, {});
    // Waits, presses the key for 0.05 seconds and tells whether the ability is active after
    // another 0.05. The first press starts the healing and the second one ends it.
    const auto isHealingAfterPress = [&](double later) {
        Run(later);
        Engine::Input::TellKey(Engine::Key::Q, true);
        Run(0.05);
        Engine::Input::TellKey(Engine::Key::Q, false);
        Run(0.05);
        return own->firstAbility->Ability()->IsActive();
    };
    EXPECT_TRUE(isHealingAfterPress(0.1));
    Run(0.5);
    const auto* progress = screen->ActionButtons()->FirstAbilityButton().GetTransform().Find("Preparation");
    // The ring beside the button shows how far the preparation has come. About half a second after
    // the press it has to be between 0.2 and 0.4, so he hasn't healed yet when the second press
    // breaks it off.
    EXPECT_NEAR(progress->GetComponent<Engine::UIImage>()->FillAmount(), 0.3f, 0.1f);
    EXPECT_FALSE(isHealingAfterPress(0.05));
}

TEST_F(BattleScreenTest, WhoIsInFullHealthSeesItAtHisMedKitAndGoesOnReloading) {
    int nextId = 60000;
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(3)}, nextId));
    const auto* icon =
        screen->ActionButtons()->FirstAbilityButton().GetTransform().Find("Icon")->GetComponent<Engine::UIImage>();
    // One shot is left in the weapon, so that there is something to reload.
    own->weapon->CurrentFireWeapon()->syncData.ammoAmount = 1;
    own->reload->StartReload(true);
    Run(0.1);
    EXPECT_LT(icon->GetColor().a, 1);
    // The key is pressed though the kit can't help him. The press has to be ignored as a whole: it
    // mustn't break off the reloading, as a real use would.
    Engine::Input::TellKey(Engine::Key::Q, true);
    Run(0.1);
    EXPECT_TRUE(own->reload->sync.isReloading);
    // The value of 100 is below his full health, so the kit becomes useful and its icon fully
    // opaque.
    own->Health()->SetValue(100, {});
    Run(0.1);
    EXPECT_EQ(icon->GetColor().a, 1);
}

TEST_F(BattleScreenTest, InABallOrADanceWhatHelpsThereLooksReady) {
    int nextId = 60000;
    const auto give = [&](CharacterLogic::AbilityLogic& slot, int id) {
        slot.ReplaceAbility(AbstractAbility::Spawn(*own, {.id = Data::AbilityId(id)}, nextId));
    };
    give(*own->firstAbility, 39);
    give(*own->secondAbility, 1);
    // The opacity of an icon tells whether its button looks usable. The dash button serves as the
    // measure, so no fixed number is needed.
    const auto alphaOf = [&](const char* button) {
        const Engine::Transform* found = screen->ActionButtons()->GetTransform().Find(button);
        return found->Find("Icon")->GetComponent<Engine::UIImage>()->GetColor().a;
    };
    Run(0.5);
    const float ready = alphaOf("Dash");
    EXPECT_EQ(alphaOf("SecondAbility"), ready);

    give(*own->secondAbility, 3);
    // He has to be hurt, otherwise the kit would look unusable for that reason alone and the dance
    // would prove nothing.
    own->Health()->SetValue(100, {});
    CharacterLogic::EmotionsLogic::TryPlayAnimatedEmotion(Data::HeroEmotionId(4), own);
    Run(1);
    ASSERT_TRUE(own->CurrentControllable());
    EXPECT_EQ(alphaOf("SecondAbility"), ready) << "a press ends the dance and heals";
    // The dance is ended by hand, so that the ball afterwards begins from his normal state.
    own->controllable->LeaveAtOnce();
    give(*own->secondAbility, 1);
    Run(0.5);

    // The ability that made the ball also ends it, so its own button has to look ready while he is
    // inside.
    own->firstAbility->Ability()->Use(*own, 1);
    Run(1.5);
    ASSERT_TRUE(own->InsideControllable());
    EXPECT_EQ(alphaOf("FirstAbility"), ready) << "it ends the ball";
}

TEST_F(BattleScreenTest, AChargeThatWasLaidCanBeSeenToWaitForTheSecondPress) {
    int nextId = 60000;
    CharacterSpawnData::Ability charge;
    charge.id = Data::AbilityId(15);
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, charge, nextId));
    const auto* icon =
        screen->ActionButtons()->FirstAbilityButton().GetTransform().Find("Icon")->GetComponent<Engine::UIImage>();
    // Waits before the press, so that the ability has come to rest, and 1.5 seconds after it,
    // which is enough to lay the charge or to set it off.
    const auto press = [&] {
        Run(0.5);
        Engine::Input::TellKey(Engine::Key::Q, true);
        Run(0.05);
        Engine::Input::TellKey(Engine::Key::Q, false);
        Run(1.5);
    };
    press();
    // The charge counts as a missile of his while it lies there. It is still there after the first
    // press and gone after the second, so the number of missiles tells in which of the two states
    // the ability is.
    EXPECT_EQ(MissilesOf(*own).size(), 1u);
    EXPECT_EQ(icon->GetColor().a, 1);
    press();
    EXPECT_THAT(MissilesOf(*own), testing::IsEmpty());
    EXPECT_LT(icon->GetColor().a, 1) << "the next one takes a while";
}

TEST_F(BattleScreenTest, AChargedWeaponFiresWhenItIsLetGoWhileTheMouseIsElsewhere) {
    int nextId = 60000;
    const CharacterSpawnData::Weapon mortar{.id = Data::WeaponId(12)};
    own->weapon->PickUpWeapon(
        AbstractWeapon::Spawn({.owner = own, .spawningIdentity = own->NetworkIdentity(), .weapon = mortar}, nextId),
        true);
    // While the weapon is being charged it is in the mode in which he aims by hand, so that mode
    // is the sign for it.
    const auto isCharging = [&] {
        return own->weapon->IsInManualAimMode();
    };
    Run(0.5);
    Engine::Input::TellKey(Engine::Key::Space, true);
    ASSERT_TRUE(match.RunUntil(isCharging, 5));
    // Another key is held down during the charging. It must not end it, and letting Space go
    // afterwards has to be noticed all the same.
    Engine::Input::TellKey(Engine::Key::V, true);
    Run(0.1);
    EXPECT_TRUE(isCharging());
    Engine::Input::TellKey(Engine::Key::Space, false);
    EXPECT_TRUE(match.RunUntil(std::not_fn(isCharging), 5));
}

TEST_F(BattleScreenTest, AFoundAbilityIsAimedAsItsKindIs) {
    LocalSwitch::Find("_enableDraggableButtons")->Set(true);
    int nextId = 60000;
    const auto find = [&](int id) {
        CharacterSpawnData::Ability order;
        order.id = Data::AbilityId(id);
        own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, order, nextId));
        Run(0.1);
    };
    // Holds the key long enough to aim and tells whether it came to that. The cursor has to be
    // visible just then and at no other time, so both are compared before the key is let go.
    const auto isAimedByKey = [&] {
        Engine::Input::TellKey(Engine::Key::Q, true);
        Run(0.5);
        const bool isAiming = IsAiming();
        EXPECT_EQ(Engine::Cursor::Visible(), isAiming);
        Engine::Input::TellKey(Engine::Key::Q, false);
        Run(0.1);
        return isAiming;
    };
    // The kind changes twice, from aimed to not aimed and back. A button that kept the way of its
    // first ability would fail one of the two.
    find(20); // rockets, in place of grenades
    EXPECT_FALSE(isAimedByKey());
    find(1);
    EXPECT_TRUE(isAimedByKey());
}

TEST_F(BattleScreenTest, TheOuterWallIsThereForWhoLooksAlongIt) {
    const Border& border = *Engine::Scenes::FindObject<Border>();
    // The border is a cube around its middle, so half its width leads to the wall: at a middle of
    // 0 and a width of 80 the wall is at 40.
    const float wall = border.WorldPosition().x + border.GetTransform().LossyScale().x / 2;
    own->GetTransform().SetPosition({wall - 0.9f, 0, 0});
    const Engine::Camera& camera = *screen->GameCamera()->Camera();
    // With 0 he looks along the wall and the camera is on his side of it. With 270 he looks away
    // from it, so the camera behind him gets beyond the wall, which has to be opened.
    for (const float direction : {0.0f, 270.0f}) {
        own->input->SetDirection(direction);
        Run(1.5);
        EXPECT_EQ(camera.opening.Contains({wall, 2, 5}, camera.WorldPosition()), direction != 0)
            << "the camera is behind it";
    }
    // What stands at it is whole, and opened only for whom it hides.
    Engine::SceneObject& container = Engine::SceneObject::Create("Container");
    container.AddComponent<Engine::BoxCollider>();
    container.GetTransform().SetLocalScale({2.6f, 2.6f, 2.6f});
    // The container stands between him and the wall, first five metres aside and then right behind
    // him. The view still goes away from the wall, so only the second one is between him and the
    // camera.
    for (const float aside : {5.0f, 0.0f}) {
        container.GetTransform().SetPosition({wall - 1.6f, 1.3f, aside});
        own->GetTransform().SetPosition({wall - 3.4f, 0, 0});
        Run(1.5);
        EXPECT_EQ(camera.opening.covers.size(), aside == 0 ? 1 : 0);
    }
}

TEST_F(BattleScreenTest, ACallIsReadBesideTheButtons) {
    Character& mate = Other(false);
    const Engine::Transform& eye = screen->GameCamera()->Camera()->GetTransform();
    const Engine::Transform& reload = *screen->ActionButtons()->GetTransform().Find("Reload");
    int calls = 0;
    // The mate is nine metres to the right and goes back from 0 to 7 metres behind the player, so
    // his sign moves along the edge near the buttons. Each place has a call of its own.
    for (int behind = 0; behind < 8; ++behind) {
        const Engine::Vector3 place =
            own->WorldPosition() + eye.Right() * 9 - eye.Forward() * static_cast<float>(behind);
        mate.GetTransform().SetPosition({place.x, 0, place.z});
        match.Battle().OnHeroEmotionMessage.Raise(Data::HeroEmotionId(3), &mate);
        Run(0.1);
        for (const Engine::UIText* text : screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            if (text->GetText() == "Help!" && Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0) {
                // The distance is measured to the middle of the reload button, in a straight line.
                EXPECT_GT((text->GetTransform().Position() - reload.Position()).Magnitude(), 50) << behind;
                ++calls;
            }
    }
    // Every place has to give exactly one readable text: fewer would mean that a call was hidden,
    // more that an old one was still there.
    EXPECT_EQ(calls, 8);
}

TEST_F(BattleScreenTest, OnlyTheWallThatHidesThePlayerIsOpened) {
    const Engine::Camera& camera = *screen->GameCamera()->Camera();
    Run(1); // it has come to rest
    const Engine::Vector3 eye = camera.WorldPosition(), player = own->WorldPosition();
    // Makes a box three high that hides things only by its collider; there is nothing else in it.
    const auto build = [](const Engine::Vector3& place, float size) -> Engine::SceneObject& {
        Engine::SceneObject& wall = Engine::SceneObject::Create("Wall");
        wall.GetTransform().SetPosition(place);
        wall.AddComponent<Engine::BoxCollider>().SetSize({size, 3, size});
        return wall;
    };
    // At 0.3 of the way from the player to the camera the first wall is right between them. The
    // second one is 2.4 to the side at the same depth, so it hides nothing of him.
    const Engine::Vector3 place = Engine::Vector3::Lerp(player, eye, 0.3f);
    const Engine::Vector3 aside = place + camera.GetTransform().Right() * 2.4f;
    Engine::SceneObject& wall = build(place, 1.5f);
    build(aside, 1);
    // Asked before any frame has passed: the wall is there, but no opening has been made for it
    // yet.
    EXPECT_FALSE(screen->GameCamera()->CanSee(own, 1));
    Run(0.5);
    EXPECT_TRUE(camera.opening.Contains(place, camera.WorldPosition()));
    EXPECT_FALSE(camera.opening.Contains(aside, camera.WorldPosition()));
    EXPECT_FALSE(camera.opening.Contains(player, camera.WorldPosition())) << "the ground stays";
    EXPECT_TRUE(screen->GameCamera()->CanSee(own, 1)) << "as the player does";
    // Sixty metres behind the player, against the direction of the view, the wall hides nothing.
    // After 0.2 seconds its opening is still kept, and after 1.2 it has to be gone.
    wall.GetTransform().SetPosition(player - camera.GetTransform().Forward() * 60);
    Run(0.2);
    EXPECT_THAT(camera.opening.covers, testing::SizeIs(1)) << "it doesn't flicker while he walks along it";
    Run(1);
    EXPECT_THAT(camera.opening.covers, testing::IsEmpty());
}

TEST_F(BattleScreenTest, ALandmarkIsOpenedForWhomItHidesAndMetByNobody) {
    const auto landmarks = Engine::Scenes::FindObjects<Landmark>();
    const auto anchor =
        std::ranges::find(landmarks, "Anchor", [](const Landmark* each) { return each->GetSceneObject().name; });
    ASSERT_NE(anchor, landmarks.end());
    const Engine::Vector3 landmark = (*anchor)->WorldPosition() + Engine::Vector3::Up();
    // Nothing solid is found within 0.3 of the landmark's middle, so it can be seen but not
    // touched.
    EXPECT_FALSE(Engine::Physics::CheckSphere(landmark, 0.3f)) << "shots fly through";
    const Engine::Camera& camera = *screen->GameCamera()->Camera();
    // Keeps him alive while he stands still among the others.
    own->GetComponent<ColliderMaterial>()->SetReceiveBulletDamage(false);
    own->input->SetDirection(90);
    // He looks along x, with the camera behind him. At 2.4 beyond the landmark it is between the
    // camera and him and has to vanish; at 4 before it, it lies ahead of him and stays.
    for (const float ahead : {2.4f, -4.0f}) { // behind it, seen from the camera, and before it
        own->GetTransform().SetPosition({landmark.x + ahead, 0, landmark.z});
        Run(1);
        EXPECT_EQ((*anchor)->Shown(), ahead > 0 ? 0 : 1);
    }
    // Close before the camera it would be larger than he is.
    const float way = own->WorldPosition().x - camera.WorldPosition().x;
    // He is placed as far beyond the landmark as the camera is behind him, which brings the camera
    // to the landmark's own x. The 2.5 metres aside mean that it isn't hidden for standing in
    // front of him.
    own->GetTransform().SetPosition({landmark.x + way, 0, landmark.z + 2.5f});
    Run(1);
    EXPECT_EQ((*anchor)->Shown(), 0);
}

TEST_F(BattleScreenTest, TheViewGlidesToWhoeverFalls) {
    const auto height = [&] {
        return screen->GameCamera()->FollowedPoint().y;
    };
    const float before = height();
    own->Health()->SetValue(0, {});
    Run(0.03);
    // Just after his fall the followed point has hardly moved, and half a second later it is
    // clearly elsewhere. A jump would fail the first check, a view that stays the second.
    EXPECT_NEAR(height(), before, 0.1f);
    Run(0.5);
    EXPECT_GT(height(), before + 0.1f) << "his body";
}

TEST_F(BattleScreenTest, WhatBlindedThePlayerEndsWithTheBattle) {
    // A reference, so each read below tells the value of that moment and not the one at the start.
    const Engine::Display::Effects& effects = Engine::Display::Current().effects;
    own->buffLogic->ApplyBuff(Data::BuffId(23), {&Other(true), DamageType::Pistol});
    Run(0.5);
    EXPECT_GT(effects.distortion, 0);
    Engine::Display::Current().hasPostEffects = false;
    // Without the later effects on the picture, the distortion still has to be among those that
    // are seen; otherwise a low quality would be of advantage to the blinded.
    EXPECT_EQ(Engine::Display::Current().SeenEffects().distortion, effects.distortion) << "at a low quality, too";
    own->buffLogic->Clear();
    screen->HandleDisable();
    EXPECT_EQ(effects.distortion, 0) << "in the menu";
    // Goes through what happens between two battles: the screen is closed, set up anew and opened.
    // The distortion must not come back by what was kept from the battle before.
    screen->Init(nullptr);
    screen->HandleEnable({});
    Run(0.1);
    EXPECT_EQ(effects.distortion, 0) << "in the next battle, whose clock begins anew";
}

TEST_F(BattleScreenTest, WhoeverWantsNoBloodSeesNoneAtTheEdgesEither) {
    const auto* effect = screen->GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::LowHealthEffect>();
    auto& edge = *effect->GetTransform().Find("Edge")->GetComponent<UI::CustomMeshUIElement>();
    // A fifth of his health is little enough for the edges to appear.
    own->Health()->SetValue(own->Health()->GetMaxValue() / 5, {});
    for (const bool isBloody : {true, false}) {
        LocalSettings::Instance().SetShowBlood(isBloody);
        Run(0.1);
        const Engine::Color color = edge.MaterialForRendering()->properties.GetColor("_Color").value();
        // Blood is red, so red has to be more than twice as strong as blue. Without blood the edge
        // is still there but in another colour, and the same comparison has to fail.
        EXPECT_EQ(color.r > 2 * color.b, isBloody);
    }
}

TEST_F(BattleScreenTest, TellsTheClipsThatAreLeft) {
    AbstractWeapon& weapon = *own->weapon->ActiveWeapon();
    weapon.ReloadCountMax = 3;
    weapon.syncData.reloadCount = 1;
    Run(0.05);
    EXPECT_THAT(Texts(), Contains("1/3"));
}

TEST_F(BattleScreenTest, WhoeverCouldUseHisUltimateHasASignInEitherPlace) {
    int nextId = 60000;
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(8);
    Character& mate = Other(false);
    const Engine::Transform& sign = UltimateSignOf(mate);
    // The ultimate can be in either place, so each has its turn. The ability that was there is
    // kept and put back, so that the second round isn't helped by the first.
    for (CharacterLogic::AbilityLogic* place : {mate.firstAbility, mate.secondAbility}) {
        AbstractAbility* const before = place->Ability();
        place->ReplaceAbility(AbstractAbility::Spawn(mate, order, nextId));
        Run(0.1);
        EXPECT_FALSE(sign.IsActiveSelf());
        // The sign depends on the progress and not on having such an ability: it is absent at
        // first and appears when the progress reaches 1.
        place->Ability()->syncData.ultimateProgress = 1;
        Run(0.1);
        EXPECT_TRUE(sign.IsActiveSelf());
        place->ReplaceAbility(before);
    }
}

TEST_F(BattleScreenTest, ARingTellsWhoIsWhoAndGivesNoInvisibleAway) {
    const auto ringOf = [](const Character& character) {
        return character.GetTransform().Find("Ring")->GetComponent<Engine::ShapeRenderer>();
    };
    // Reads the colour that is in force for this ring. The checks compare red with blue, so mates
    // are bluish, enemies reddish and the player himself white.
    const auto colorOf = [&](const Character& character) {
        return ringOf(character)->CurrentProperties().GetColor("_Glow").value();
    };
    Character &mate = Other(false), &enemy = Other(true);
    Run(0.1);
    for (const Character* character : {own, &mate, &enemy})
        EXPECT_TRUE(ringOf(*character)->IsEnabled());
    EXPECT_EQ(colorOf(*own), Engine::Color::White());
    EXPECT_GT(colorOf(mate).b, colorOf(mate).r);
    EXPECT_GT(colorOf(enemy).r, colorOf(enemy).b);
    int nextId = 60000;
    enemy.secondAbility->ReplaceAbility(AbstractAbility::Spawn(enemy, {.id = Data::AbilityId(4)}, nextId));
    // After its use the enemy is invisible, and a ring on the ground would still tell where he is.
    // So his ring has to be switched off as a whole.
    enemy.secondAbility->Ability()->Use(enemy, 1, {});
    Run(0.1);
    EXPECT_FALSE(ringOf(enemy)->IsEnabled());
}

TEST_F(BattleScreenTest, NothingOverHisHeadGivesAnInvisibleEnemyAway) {
    int nextId = 60000;
    Character& enemy = Other(true);
    // He neither moves nor acts by himself, so he stays four metres ahead, where his signs can be
    // seen.
    enemy.Player->aiControlled = false;
    enemy.GetTransform().SetPosition(own->WorldPosition() + own->GetTransform().Forward() * 4);
    enemy.firstAbility->ReplaceAbility(AbstractAbility::Spawn(enemy, {.id = Data::AbilityId(8)}, nextId));
    enemy.secondAbility->ReplaceAbility(AbstractAbility::Spawn(enemy, {.id = Data::AbilityId(4)}, nextId));
    enemy.firstAbility->Ability()->syncData.ultimateProgress = 1;
    match.Battle().OnHeroEmotionMessage.Raise(Data::HeroEmotionId(2), &enemy);
    Run(0.1);
    // Both signs are shown to be there first. Only then does their absence after he has turned
    // invisible say anything.
    EXPECT_TRUE(UltimateSignOf(enemy).IsActiveSelf());
    EXPECT_TRUE(StatusOf(enemy).ShowingChatIcon);
    enemy.secondAbility->Ability()->Use(enemy, 1, {});
    Run(0.1);
    EXPECT_FALSE(UltimateSignOf(enemy).IsActiveSelf());
    EXPECT_FALSE(StatusOf(enemy).ShowingChatIcon);
}

TEST_F(BattleScreenTest, AnUltimateThatIsReadyCanBeToldByItsIcon) {
    int nextId = 60000;
    CharacterSpawnData::Ability order;
    order.id = Data::AbilityId(8);
    own->firstAbility->ReplaceAbility(AbstractAbility::Spawn(*own, order, nextId));
    own->firstAbility->Ability()->syncData.ultimateProgress = 1;
    Run(0.1);
    const auto* charge =
        screen->ActionButtons()->FirstAbilityButton().GetTransform().Find("Ultimate")->GetComponent<Engine::UIImage>();
    // The charge is drawn over the icon, so when it is full it has to be faint enough for the icon
    // to be recognised through it.
    EXPECT_LT(charge->GetColor().a, 0.5f) << "it lies on the icon";
    own->Health()->SetValue(0, {});
    Run(3);
    std::vector<const Engine::Sprite*> seen;
    // Collects the icons of the cards on which the ultimate's sign can be seen. Exactly one is
    // expected, that of the loadout with the ability that was ready when he fell.
    for (const auto* card : screen->GetSceneObject().GetComponentsInChildren<UI::LoadoutPreset>())
        if (const Engine::Transform& sign = *card->GetTransform().Find("Ultimate/Icon");
            Engine::CanvasGroup::Above(sign).alpha > 0)
            seen.push_back(sign.GetComponent<Engine::UIImage>()->GetSprite());
    EXPECT_THAT(seen, testing::ElementsAre(own->firstAbility->Ability()->GetActionButtonIcon()))
        << "also on his card, where he chooses his next life";
}

TEST_F(BattleScreenTest, NamesTellWhoIsInTheSquadNow) {
    const Character& mate = Other(false);
    Meta::GroupInfo squad;
    // Refers to the member inside the squad, so later changes to info change what UpdateInfo is
    // given. No further member may be added, as the vector could then move it.
    Meta::AccountInfo& info = squad.members.emplace_back().accountInfo;
    info.playerId = mate.PlayerId();
    info.playerStatus = Meta::AccountInfo::PlayerStatus::WatchingAd; // or plays, as this one
    // The name of a squad mate is written in capitals and ends with the closing tag of a colour,
    // which is what sets it apart from the other names.
    const auto marked = testing::HasSubstr(Utils::StringUtils::ToUpper(mate.battleLogic->playerName) + "</color>");
    const auto& arrow = *StatusOf(mate).GetTransform().Find("Pointer/Arrow")->GetComponent<Engine::UIImage>();
    const Engine::Color usual = arrow.GetColor();
    Group::Instance().UpdateInfo(squad, false, true);
    EXPECT_THAT(Texts(), Contains(marked));
    EXPECT_NE(arrow.GetColor(), usual) << "he is found from afar, too";
    info.playerStatus = Meta::AccountInfo::PlayerStatus::Offline;
    // The version goes up with every change, so that the new state is taken for a newer one than
    // the last.
    ++squad.version;
    Group::Instance().UpdateInfo(squad, false, true);
    const auto left = Contains(testing::HasSubstr("(BOT)</color>"));
    EXPECT_THAT(Texts(), Not(left)) << "he was one from the start";
    mate.battleLogic->isBot = false;
    ++squad.version;
    Group::Instance().UpdateInfo(squad, false, true);
    EXPECT_THAT(Texts(), left);
    const Character& rival = Other(true); // as where everybody fights for himself
    rival.battleLogic->isBot = false;
    info.playerId = rival.PlayerId();
    ++squad.version;
    Group::Instance().UpdateInfo(squad, false, true);
    const auto labels = screen->GetSceneObject().GetComponentsInChildren<Engine::UIText>(true);
    // Two labels carry the text, the name and its shadow. Inactive ones are counted as well, since
    // the rival needn't be in view.
    EXPECT_EQ(std::ranges::count(labels, Utils::StringUtils::ToUpper(rival.battleLogic->playerName) + " (BOT)",
                                 &Engine::UIText::GetText),
              2)
        << "with its shadow";
    Group::Instance().Clear();
    EXPECT_THAT(Texts(), Not(Contains(marked)));
    // Leaving the squad has to give back the colour of the start, not just some other one.
    EXPECT_EQ(arrow.GetColor(), usual);
}

TEST_F(BattleScreenTest, TheDeadHaveNothingToPress) {
    const UI::ActionButton& dash = screen->ActionButtons()->DashButton();
    EXPECT_TRUE(dash.Enabled());
    own->Health()->SetValue(0, {&Other(true), DamageType::Physics});
    Run(0.3);
    EXPECT_FALSE(dash.Enabled());
    EXPECT_THAT(Texts(), Contains("You were eliminated"));
    Run(1.5);
    // By now 1.8 seconds have passed since his end, and the countdown stands in its last four
    // seconds. Only the beginning is compared, because the number is followed by more markup.
    EXPECT_THAT(Texts(), Contains(testing::StartsWith("RESPAWN IN <color=#FAC752>4")));
    ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsLocalPlayerAlive(); }, 20));
    Run(0.3);
    EXPECT_TRUE(dash.Enabled());
}

TEST_F(BattleScreenTest, WhoChoosesAnotherLanguageWhileHeIsOutReadsAllInIt) {
    own->Health()->SetValue(0, {&Other(true), DamageType::Physics});
    Run(1.5);
    // Makes sure that the card of his killer is already there in English; its texts then have to
    // change while they are open.
    ASSERT_THAT(Texts(), Contains(testing::HasSubstr("Level")));
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    Run(0.1);
    EXPECT_THAT(Texts(), testing::AllOf(Contains(testing::HasSubstr("Stufe")), Contains("Du wurdest ausgeschaltet"),
                                        Not(Contains(testing::HasSubstr("Level")))));
}

TEST_F(BattleScreenTest, WhoDidItHimselfStandsUnderAFlag) {
    Meta::Clan clan;
    clan.clanInfo.clanId = "owls";
    clan.clanInfo.flagId = ClansConfig::Instance().freeClanFlags.at(0);
    const auto isFlagSeen = [&] {
        const auto* view = screen->GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::KillerView>()[0];
        return view->GetTransform().Find("Hero/Clan/Flag")->IsActiveInHierarchy();
    };
    // The same death with and without a clan. The flag has to be there both times, while the tag
    // behind the name appears only with a clan.
    for (const bool hasClan : {true, false}) {
        Clan::Instance().Clear();
        if (hasClan)
            Clan::Instance().Init(clan, 1, false);
        own->battleLogic->Tag = hasClan ? "OWL" : "";
        own->Health()->SetValue(0, {own, DamageType::Physics});
        Run(1.5);
        EXPECT_TRUE(isFlagSeen()) << "without a clan, too";
        // Turns the matcher's result into a plain truth value, so it can be compared with whether
        // he has a clan.
        EXPECT_EQ(testing::Value(Texts(), Contains(testing::EndsWith("[OWL]</color>"))), hasClan);
        ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsLocalPlayerAlive(); }, 20));
        // He is alive again, perhaps as another avatar, so the pointer is fetched anew before the
        // next round.
        own = match.Battle().LocalCharacter();
        Run(4);
    }
}

TEST_F(BattleScreenTest, TheKillersCollectibleWeaponHasOneStar) {
    Character& enemy = Other(true);
    enemy.battleLogic->spawnData.primaryWeapon.collectibleWeaponId = Data::CollectibleWeaponId(1);
    own->Health()->SetValue(0, {&enemy, DamageType::AssaultRifle});
    Run(1.5);
    const auto* view = screen->GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::KillerView>()[0];
    // A star can be a letter in a text or a picture of its own. Both are counted together, so that
    // a card with one of each is found out.
    int stars = 0;
    for (const Engine::UIText* text : view->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
        stars += text->GetText().find("\uE007") != std::string::npos;
    for (const Engine::UIImage* image : view->GetSceneObject().GetComponentsInChildren<Engine::UIImage>())
        stars += image->GetSprite() && image->GetSprite()->name == "Star";
    EXPECT_EQ(stars, 1);
}

TEST_F(BattleScreenTest, TheKillersCardShowsWhatHeSaysAsHisNextHero) {
    Character& killer = Other(true);
    own->Health()->SetValue(0, {&killer, DamageType::AssaultRifle});
    // The killer has changed his hero. The avatar that made the kill isn't active any more, so
    // Other gives another character, who then gets the same player index and stands for the next
    // hero of that player.
    killer.battleLogic->sync.isActiveAvatar = false;
    Character& next = Other(true);
    next.battleLogic->playerIndex = killer.battleLogic->playerIndex;
    Run(1.5);
    match.Battle().OnHeroEmotionMessage.Raise(Data::HeroEmotionId(2), &next);
    const auto* view = screen->GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::KillerView>()[0];
    EXPECT_TRUE(view->GetTransform().Find("Hero/Says")->GetComponent<UI::CustomCanvasGroup>()->Enabled());
}

TEST_F(BattleScreenTest, TheCardTellsWhatStruckThePlayer) {
    Character& enemy = Other(true);
    const CharacterSpawnData& loadout = enemy.battleLogic->spawnData;
    // The names are read from the loadout of this enemy, so the test doesn't depend on which
    // weapons he was given.
    const std::string gun = WeaponIdExtensions::GetData(loadout.primaryWeapon.id)->GetFormattedFirstName(false);
    const std::string pistol = WeaponIdExtensions::GetData(loadout.secondaryWeapon.id)->GetFormattedFirstName(false);
    struct Case {
        ImpactDealer dealer;
        std::string_view title, cause;
    };
    // With another player as the dealer the title ends in BY and his name follows. Without a
    // dealer, or with himself as the dealer, the title is shorter and the cause stands alone.
    for (const Case& one : {Case{{&enemy, DamageType::WeaponButt}, "YOU WERE ELIMINATED BY", "Close combat"},
                            Case{{&enemy, DamageType::Vehicle}, "YOU WERE ELIMINATED BY", "A vehicle"},
                            Case{{&enemy, DamageType::GasEmitter}, "YOU WERE ELIMINATED BY", "Chimney"},
                            Case{{&enemy, DamageType::AssaultRifle}, "YOU WERE ELIMINATED BY", gun},
                            Case{{&enemy, DamageType::Pistol}, "YOU WERE ELIMINATED BY", pistol}, // put away since
                            Case{{nullptr, DamageType::Train}, "YOU WERE ELIMINATED", "Train"},
                            Case{{own, DamageType::Physics}, "YOU WERE ELIMINATED", "A fall"}}) {
        own->Health()->SetValue(0, one.dealer);
        Run(1.5);
        const std::vector<std::string> texts = Texts();
        EXPECT_THAT(texts, Contains(one.title));
        EXPECT_THAT(texts, Contains(testing::StartsWith(std::string(one.cause))));
        // The name of the gun may appear only when it was the gun. A card that always named the
        // weapon in the killer's hands would fail here for the pistol and the vehicle.
        EXPECT_EQ(std::ranges::any_of(texts, [&](const std::string& text) { return text.starts_with(gun); }),
                  one.cause == gun);
        const auto* view = screen->GetSceneObject().GetComponentsInChildren<UI::GameScreenComponents::KillerView>()[0];
        EXPECT_EQ(view->GetTransform().Find("Name")->GetComponent<Engine::UIText>()->GetColor(),
                  one.title.ends_with("BY") ? UIConfig::Instance().orangeColor : UIConfig::Instance().goldColor);
        const auto* hit = screen->GetSceneObject().GetComponentInChildren<HitMarker>();
        // What comes earlier among its siblings is drawn first, so a smaller index lies below. The
        // marker thus stays under the card.
        EXPECT_LT(hit->GetTransform().GetSiblingIndex(), view->GetTransform().GetParent()->GetSiblingIndex())
            << "a late hit isn't shown on it";
        ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsLocalPlayerAlive(); }, 20));
        own = match.Battle().LocalCharacter();
        Run(4);
    }
}

TEST_F(BattleScreenTest, ComesBackWithTheChosenLoadout) {
    const auto& events = Engine::SceneObject::Create("EventSystem").AddComponent<Engine::EventSystem>();
    const Data::HeroId before = own->battleLogic->spawnData.hero.id;
    own->Health()->SetValue(0, {&Other(true), DamageType::Physics});
    Run(2);
    const Engine::Display::Effects& effects = Engine::Display::Current().effects;
    EXPECT_GT(effects.blur, 0);
    const auto& presets = *screen->GetSceneObject().GetComponentsInChildren<UI::LoadoutPresetsGroup>().at(0);
    ASSERT_EQ(presets.Presets().size(), 6u);
    // Presets give the hero they stand for. The last one is taken as the wish, and further down it
    // is checked that he differs from the hero before; otherwise coming back with him would prove
    // nothing.
    const Data::HeroId next = presets.Presets().back()->GetInfo();
    for (const bool isDown : {true, false}) {
        Engine::Input::TellKey(Engine::Key::LeftArrow, isDown);
        Run(0.05);
    }
    EXPECT_FALSE(events.Selected()) << "the key chose already";
    Ears ears;
    // Two choices are made, first the first card and then the last. The later one has to hold.
    for (const auto* preset : {presets.Presets().front(), presets.Presets().back()})
        preset->GetComponent<Engine::Button>()->OnSubmit();
    Run(0.02);
    EXPECT_TRUE(ears.Hears("Click"));
    const Engine::SceneObject& sign = presets.GetTransform().Find("Next")->GetSceneObject();
    EXPECT_FALSE(sign.IsActiveSelf());
    Engine::Input::TellGamepad(7, "Pad");
    // Pressing a button of the pad makes the hint for it appear; until then the keyboard was in
    // use and the hint was hidden.
    for (const bool isDown : {true, false}) {
        Engine::Input::TellButton(Engine::GamepadButton::DpadUp, isDown);
        Run(0.05);
    }
    EXPECT_TRUE(sign.IsActiveSelf());
    EXPECT_EQ(sign.GetComponent<Engine::UIImage>()->GetSprite(),
              Engine::Assets::Load<Engine::Sprite>("ui/Gamepad#Right"));
    Engine::Input::TellGamepadGone(7);
    ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsLocalPlayerAlive(); }, 20));
    Run(1);
    // The blur belongs to the time in which he is out, so it has to have faded a second after he
    // is back.
    EXPECT_EQ(effects.blur, 0);
    EXPECT_NE(next, before);
    EXPECT_EQ(match.Battle().LocalCharacter()->battleLogic->spawnData.hero.id, next);
}

TEST_F(BattleScreenTest, EndsWithTheResult) {
    match.Battle().FinishBattle(own->Team());
    Run(0.4);
    // The result doesn't come at once. After 0.4 seconds it isn't there yet, and after 2.9 nothing
    // else can be read.
    EXPECT_THAT(Texts(), Not(Contains("VICTORY")));
    Run(2.5);
    EXPECT_THAT(Texts(), testing::ElementsAre("VICTORY", "", "0", ":", "0")) << "all else has gone";
    const Engine::Display::Effects& effects = Engine::Display::Current().effects;
    EXPECT_EQ(effects.greyness, 0.5f);
    screen->HandleDisable();
    Run(0.1);
    // The effects belong to the display and not to the screen, so the screen has to set them back
    // when it is closed.
    EXPECT_EQ(effects.greyness, 0) << "the menus keep their colors";
}

TEST(ZombieScreenTest, TellsOnceThatLittleTimeIsLeft) {
    TestMatch match(5, true, "Lighthouse");
    match.Start();
    UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // The end is set 302 seconds from now, so the mark of 5 minutes, 300 seconds, is passed within
    // the three seconds that isTold waits.
    SetField(*match.Battle().GameLogic(), "_gameDuration", Vexnet::NetworkEnviroment::Now().InWholeSeconds() + 302);
    const auto isTold = [&](std::string_view warning) {
        return match.RunUntil(
            [&] {
                return std::ranges::any_of(
                    screen.InGameInfo()->GetSceneObject().GetComponentsInChildren<Engine::UIText>(),
                    [&](const Engine::UIText* text) { return text->GetText().find(warning) != std::string::npos; });
            },
            3);
    };
    EXPECT_TRUE(isTold("5 minutes left"));
    // What a player has found takes the place for a while.
    screen.InGameInfo()->OnScreenDisable();
    screen.InGameInfo()->OnScreenEnable(nullptr);
    // One step lets the display begin anew before it is watched. The warning has been given
    // already and must not be repeated only because the display was away.
    match.Step();
    EXPECT_FALSE(isTold("minutes left"));
    screen.InGameInfo()->OnScreenDisable();
    // While the display is off, the time left jumps to 50 seconds. The moment at which the last
    // minute began is never seen, and the warning has to be given all the same.
    SetField(*match.Battle().GameLogic(), "_gameDuration", Vexnet::NetworkEnviroment::Now().InWholeSeconds() + 50);
    screen.InGameInfo()->OnScreenEnable(nullptr);
    EXPECT_TRUE(isTold("seconds left")) << "also when that minute began meanwhile";
}

TEST(ZombieScreenTest, AFloorsTaskIsReadUntilItIsDoneOrMissed) {
    TestMatch match(5, true, "Lighthouse");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const auto& logic = dynamic_cast<const ZombieModeGameLogic&>(*match.Battle().GameLogic());
    // A task is on while a wave runs, a valid task is set and it hasn't been missed.
    const auto isOn = [&] {
        return logic.WaveActive() && logic.CurrentQuestId().IsValidValue() && !logic.IsQuestFailed();
    };
    ASSERT_TRUE(match.RunUntil(isOn, 60));
    // Here the wait has to run out: the task must stay on for ten seconds, so that its text can be
    // told from a message that vanishes by itself.
    ASSERT_FALSE(match.RunUntil([&] { return !isOn(); }, 10)) << "longer than news stay";
    const auto texts = screen.GetSceneObject().GetComponentsInChildren<Engine::UIText>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Engine::UIText* text) {
        return text->GetText().ends_with("+1 box") && Engine::CanvasGroup::Above(text->GetTransform()).alpha > 0;
    }));
}

TEST(ZombieScreenTest, NoNameStandsBehindWhatWasFound) {
    TestMatch match(5, false, "Lighthouse");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const Character& own = *match.Battle().LocalCharacter();
    Character* mate = nullptr;
    for (const auto& player : match.Battle().GetPlayers()) {
        player->aiControlled = false;
        player->ActiveAvatar()->input->ApplyInput({});
        if (player->ActiveAvatar() != &own)
            mate = player->ActiveAvatar();
    }
    auto& notice =
        *screen.GetSceneObject().GetComponentInChildren<UI::GameScreenComponents::SelectedLootNotification>();
    notice.Show(UniversalLootId(Data::LootId(1)));
    match.RunUntil([] { return false; }, 0.5);
    const auto corners = notice.GetComponent<Engine::RectTransform>()->WorldCorners();
    int seen = 0;
    // Goes from 2 to 13.75 metres in steps of a quarter, 48 places straight ahead, so that the
    // name passes the notice in the middle of the picture.
    for (float metres = 2; metres < 14; metres += 0.25f) {
        mate->GetTransform().SetPosition(own.WorldPosition() + own.GetTransform().Forward() * metres);
        match.Step();
        const auto name = screen.CharacterIcons()->FindName(*mate);
        seen += name.has_value();
        // Names count from the middle of the picture and corners from its lower left, so 360 is
        // added to the height, half of 720. A name is behind the notice if it is less than 210
        // from the middle line and between the notice's lower and upper edge.
        EXPECT_FALSE(name && std::abs(name->x) < 210 && name->y + 360 > corners[0].y && name->y + 360 < corners[2].y)
            << metres;
    }
    EXPECT_GT(seen, 5);
}

TEST(HoldThePointTest, AMarkLeadsToThePoint) {
    TestMatch match(5, true, "HarborPoint");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    const auto* pointer = screen.Compass()->CustomCompassPointer();
    ASSERT_TRUE(pointer);
    const Engine::SceneObject& mark = pointer->GetTransform().Find("Point")->GetSceneObject();
    EXPECT_TRUE(mark.IsActiveInHierarchy());
    const auto letterColor = [&mark] {
        return mark.GetComponentInChildren<Engine::UIText>(true)->GetColor();
    };
    // The colour while nobody can take the point. The test only waits for a different one, so it
    // holds for whichever side gets there first.
    const Engine::Color closed = letterColor();
    EXPECT_TRUE(match.RunUntil([&] { return !(letterColor() == closed); }, 60)) << "it tells who has the point";
    match.Battle().LocalCharacter()->Health()->SetValue(0, {});
    const auto isHidden = [&mark] {
        return Engine::CanvasGroup::Above(mark.GetTransform()).alpha == 0;
    };
    // The mark stays active but its group fades out, so its opacity is asked for and not its
    // activity.
    EXPECT_TRUE(match.RunUntil(isHidden, 3)) << "it lies below what the fallen reads";
}

TEST(HoldThePointTest, ItsMarkLeavesThePlayerTheMessageAndTheCrouchSignSeen) {
    TestMatch match(5, false, "HarborPoint");
    ClientManager::Instance()->SetInputHandler(StandaloneInputManager::Instance());
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    const Engine::Transform& mark = *screen.Compass()->CustomCompassPointer()->GetTransform().Find("Point");
    const auto& logic = dynamic_cast<const PointControlScoringGameLogic&>(*match.Battle().GameLogic());
    const Engine::Vector3 point = logic.ControlPoints().front()->WorldPosition();
    const Engine::Camera& camera = *screen.GameCamera()->Camera();
    Engine::Transform& player = match.Battle().LocalCharacter()->GetTransform();
    // The player stands 8, 10 and 12 metres beyond the point as the camera looks, so the point is
    // behind him and near the camera.
    for (const float passed : {8, 10, 12}) {
        const Engine::Vector3 ahead = camera.GetTransform().Forward();
        player.SetPosition(point + Engine::Vector3(ahead.x, 0, ahead.z).Normalized() * passed);
        match.RunUntil([] { return false; }, 0.5);
        // The place in the view is a share of its height, so it is multiplied by 720 to be
        // comparable with the mark. At a share of 0.3 the feet are at 216, and the mark has to be
        // below that.
        const float feet = camera.WorldToViewportPoint(player.Position(), 1280.0f / 720).y * 720;
        EXPECT_LT(mark.Position().y, feet) << passed << " m behind him";
    }
    ASSERT_TRUE(screen.InGameInfo()->ShownMessage());
    // Both are counted from the middle of the picture, so the mark's place can be tested against
    // the message's rectangle as it is.
    EXPECT_FALSE(
        screen.InGameInfo()->ShownMessage()->Contains(mark.GetComponent<Engine::RectTransform>()->AnchoredPosition()));
    const Engine::Transform& crouchSign = *screen.ActionButtons()->GetTransform().Find("Crouch/Key/Disc");
    const Engine::Vector3 right = camera.GetTransform().Right();
    // The player moves to the left of the point by 0 to 11 metres, so the mark wanders to the
    // right over the picture, towards the buttons. It has to keep more than 45 from the crouch
    // sign all the way.
    for (int aside = 0; aside < 12; ++aside) {
        player.SetPosition(point - right * static_cast<float>(aside));
        match.RunUntil([] { return false; }, 0.05);
        EXPECT_GT((mark.Position() - crouchSign.Position()).Magnitude(), 45) << aside;
    }
}

TEST(HoldThePointTest, WhoStandsInThePointHasHisNameBesideItsMark) {
    TestMatch match(5, false, "HarborPoint");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    const Character& own = *match.Battle().LocalCharacter();
    Character* mate = LetAllStand(match);
    const auto& logic = dynamic_cast<const PointControlScoringGameLogic&>(*match.Battle().GameLogic());
    const Engine::Vector3 point = logic.ControlPoints().front()->WorldPosition();
    match.RunUntil([] { return false; }, 0.2);
    const auto* mark = screen.Compass()->CustomCompassPointer()->GetTransform().Find("Point");
    const Engine::Vector3 ahead = own.GetTransform().Forward();
    // The player stands ten metres before the point and looks at it, so mate and mark are in one
    // line ahead of him.
    own.GetTransform().SetPosition(point - ahead * 10);
    int named = 0;
    // Twelve places from six metres before the point to half a metre before it. The mate stands
    // still for 0.8 seconds at each, so that name and mark can settle.
    for (float metres = -6; metres < 0; metres += 0.5f) {
        mate->GetTransform().SetPosition(point + ahead * metres);
        match.RunUntil([] { return false; }, 0.8);
        const auto name = screen.CharacterIcons()->FindName(*mate);
        if (!name) // hidden, or without room for it
            continue;
        ++named;
        EXPECT_GT((mark->GetComponent<Engine::RectTransform>()->AnchoredPosition() - *name).Magnitude(), 30) << metres;
    }
    EXPECT_GT(named, 3);
}

TEST(HoldThePointTest, ItsMarkLeavesTheMessageSeenOnATablet) {
    TestMatch match(5, false, "HarborPoint");
    // The size is set before the match and the screen begin, so that everything is laid out for
    // it. At 4 to 3 there is less room from side to side than on the other screens.
    Engine::Device::Info().screenWidth = 1024;
    Engine::Device::Info().screenHeight = 768;
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    const auto& logic = dynamic_cast<const PointControlScoringGameLogic&>(*match.Battle().GameLogic());
    const Engine::Vector3 ahead = screen.GameCamera()->Camera()->GetTransform().Forward();
    match.Battle().LocalCharacter()->GetTransform().SetPosition(logic.ControlPoints().front()->WorldPosition() +
                                                                Engine::Vector3(ahead.x, 0, ahead.z).Normalized() * 8);
    match.RunUntil([] { return false; }, 0.5);
    ASSERT_TRUE(screen.InGameInfo()->ShownMessage());
    const auto* mark = screen.Compass()->CustomCompassPointer()->GetTransform().Find("Point");
    EXPECT_FALSE(
        screen.InGameInfo()->ShownMessage()->Contains(mark->GetComponent<Engine::RectTransform>()->AnchoredPosition()));
}

TEST(HoldThePointTest, TellsOfTheZoneInThePlayersLanguage) {
    TestMatch match(5, true, "HarborPoint");
    // Here the language is there before the start, so the test covers the first writing of the
    // text and not a change of it.
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    const auto texts = screen.InGameInfo()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
    EXPECT_TRUE(std::ranges::any_of(
        texts, [](const Engine::UIText* text) { return text->GetText() == "Erobere die Zone in der Mitte"; }));
}

TEST(TakeThePointsTest, TellsWhatToDoInTheLanguageThatIsChosenMeanwhile) {
    TestMatch match(5, false, "HarborControl");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    // Lets a moment pass before it reads, so that a change of language has time to reach the
    // texts.
    const auto tells = [&](std::string_view wanted) {
        match.RunUntil([] { return false; }, 0.2);
        const auto texts = screen.GetSceneObject().GetComponentsInChildren<Engine::UIText>();
        return std::ranges::any_of(texts,
                                   [&](const Engine::UIText* text) { return text->GetText().starts_with(wanted); });
    };
    EXPECT_TRUE(tells("Take a point"));
    LocalSettings::Instance().SetLanguage(Meta::Language::German);
    EXPECT_TRUE(tells("Nimm"));
}

// A client has no count of its own of who is in the zone.
TEST(HoldThePointTest, TellsHowManyChallengeIt) {
    TestMatch match(5, true, "HarborPoint");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    auto& zone = *dynamic_cast<PointControlScoringGameLogic&>(*match.Battle().GameLogic()).ControlPoints().front();
    // Switched off, the zone doesn't work out its state again, and what the test writes stays as
    // if it had come from a server.
    zone.SetEnabled(false);
    const bool isGang = match.Battle().LocalCharacter()->Team() == TeamId::GANG;
    // The side that isn't the player's holds the zone: the defenders if he is with the gang,
    // otherwise the attackers. One of each side is inside, and the display has to show that 1.
    zone.syncData = {.state = isGang ? AbstractActivationPoint::State::CapturedByDefenders
                                     : AbstractActivationPoint::State::CapturedByAttackers,
                     .defendersInside = 1,
                     .attackersInside = 1};
    match.RunUntil([] { return false; }, 0.1);
    const auto texts = screen.Scores()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Engine::UIText* text) { return text->GetText() == "1"; }));
}

// The other point was closed before he came.
TEST(ControlPointsTest, WhoComesBackReadsHowLongOneIsStillToBeHeld) {
    TestMatch match(5, true, "HarborControl");
    match.Start();
    using State = AbstractActivationPoint::State;
    const auto& points = dynamic_cast<ControlGameLogic&>(*match.Battle().GameLogic()).ControlPoints();
    for (ControlPoint* point : points) {
        point->SetEnabled(false);
        // The first point is held by the attackers, the other one is closed. Both get the same
        // time, so only the state decides which one is read out.
        point->syncData = {.state = point == points.front() ? State::CapturedByAttackers : State::Inactive,
                           .activationTime = GameTime::Milliseconds(33'900)};
    }
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    const auto texts = screen.Scores()->GetSceneObject().GetComponentsInChildren<Engine::UIText>();
    // The time of 33,900 milliseconds is shown as 33: whole seconds are cut off, not rounded to
    // 34.
    EXPECT_TRUE(std::ranges::any_of(texts, [](const Engine::UIText* text) { return text->GetText() == "33"; }));
}

// Beside the match's own clock.
TEST(ControlPointsTest, WhoTakesOneReadsHowLongItIsToBeHeld) {
    PlayedByHand play("HarborControl");
    // Nobody else moves, so nobody disputes the point while he takes it.
    for (const auto& player : play.match.Battle().GetPlayers())
        player->aiControlled = false;
    ASSERT_EQ(play.Own().Team(), TeamId::GANG);
    const auto& rules = dynamic_cast<ControlGameLogic&>(*play.match.Battle().GameLogic());
    const ControlPoint& point = *rules.ControlPoints().front();
    play.Own().GetTransform().SetPosition(point.WorldPosition());
    ASSERT_TRUE(play.RunUntil([&] { return point.IsCapturedByAllies(TeamId::GANG); }, 40));
    play.Run(0.2);
    // Only the beginning and the end are compared, as the letter of the point stands between them.
    EXPECT_THAT(play.screen->InGameInfo()
                    ->GetSceneObject()
                    .GetComponentInChildren<UI::GameScreenComponents::ControlInGameInfoDisplay>()
                    ->Line()
                    .GetText(),
                testing::AllOf(testing::StartsWith("Hold point "), testing::EndsWith(" for 45 seconds")));
}

// Reads only what is active below the result, so texts of the rest of the screen can't be taken
// for it.
std::vector<std::string> TextsOfResult(const UI::GameScreen& screen) {
    std::vector<std::string> texts;
    for (const Engine::UIText* text :
         screen.GetTransform().Find("Result")->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
        texts.push_back(text->GetText());
    return texts;
}

TEST(FreeForAllTest, TellsThePlaceAndEndsWithTheWinner) {
    TestMatch match(5, true, "IslandFreeForAll");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    Character* winner = match.Battle().Characters().back();
    // Joins all texts of the score with a blank after each. The end of the string is then the
    // player's kills, the word and his place, such as "0 Place 2 ".
    const auto standing = [&] {
        match.RunUntil([] { return false; }, 0.1);
        std::string texts;
        for (const auto* text : screen.Scores()->GetSceneObject().GetComponentsInChildren<Engine::UIText>())
            texts += text->GetText() + " ";
        return texts;
    };
    EXPECT_THAT(standing(), testing::EndsWith("0 Place 1 "));
    match.Battle().Characters()[2]->Health()->SetValue(0, {winner, DamageType::Pistol});
    EXPECT_THAT(standing(), testing::EndsWith("0 Place 2 "));
    // Both have one kill now. The tie is decided by who had it first, so he stays at place 2
    // though his number has risen from 0 to 1.
    match.Battle().Characters()[7]->Health()->SetValue(0, {match.Battle().LocalCharacter(), DamageType::Pistol});
    EXPECT_THAT(standing(), testing::EndsWith("1 Place 2 ")) << "the other one had it first";
    match.Battle().FinishBattle(winner->Team());
    match.RunUntil([] { return false; }, 1);
    // The text gives his own place and kills, then the winner with his, and because both have one
    // kill it adds the rule for a tie.
    EXPECT_THAT(TextsOfResult(screen), Contains("Place 2 with 1 kill. " + winner->battleLogic->playerName +
                                                " won with 1.\nA tie: whoever had them first wins."));
}

TEST(FreeForAllTest, WithoutAnyKillNobodyWins) {
    TestMatch match(5, false, "IslandFreeForAll");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    // The rules themselves are asked who leads. Without any kill the result has to say that nobody
    // won, whatever team they name.
    match.Battle().FinishBattle(dynamic_cast<const FFAGameLogic&>(*match.Battle().GameLogic()).GetMaxScoreTeam());
    match.RunUntil([] { return false; }, 1);
    EXPECT_THAT(TextsOfResult(screen), Contains("No kills, no winner."));
}

// Who watches is told of a victory only when there is one.
TEST(WatchedEndTest, IsNoVictoryWhenNobodyHasWon) {
    // In each of these levels the given team stands for nobody's victory, so whoever watches has
    // to read of a defeat in both.
    for (const auto& [level, winner] :
         {std::pair("IslandFreeForAll", TeamId::GANG), std::pair("IslandRoyale", TeamId::ZOMBIE)}) {
        SCOPED_TRACE(level);
        TestMatch match(5, true, level);
        match.Start();
        LocalSettings::Instance().IsSpectator = true;
        const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
        match.RunUntil([] { return false; }, 0.2);
        match.Battle().FinishBattle(winner);
        match.RunUntil([] { return false; }, 1);
        EXPECT_THAT(TextsOfResult(screen), Contains("DEFEAT"));
    }
}

TEST(LastOneStandingTest, WhoLookedOnAfterHisEndReadsHowItWentForHimself) {
    TestMatch match(5, false, "IslandRoyale");
    match.Start();
    const UI::GameScreen& screen = UI::GameScreen::OpenAlone("templates/hud/GameScreen");
    match.RunUntil([] { return false; }, 0.2);
    const auto& players = match.Battle().GetPlayers();
    // He is the first to fall and the last player in the list is his killer, whom he follows
    // afterwards.
    match.Battle().LocalCharacter()->Health()->SetValue(0, {players.back()->ActiveAvatar(), DamageType::Pistol});
    match.RunUntil([] { return false; }, 6); // he follows another one by now
    for (const auto& player : players) {
        const Character& fighter = *player->ActiveAvatar();
        // White is the colour of the one who is followed; all others are shown as his enemies. So
        // exactly one of the players may be white.
        EXPECT_EQ(fighter.visual->ColorForViewer() == Engine::Color::White(), player == players.back())
            << "who is told from all whom he fights";
    }
    // Everyone but the last player falls by his hand, which ends the match. The place that is read
    // afterwards is still the one at which the local player went out, not that of the winner he
    // looked at.
    for (const auto& player : players)
        if (player != players.back())
            player->ActiveAvatar()->Health()->SetValue(0, {players.back()->ActiveAvatar(), DamageType::Pistol});
    ASSERT_TRUE(match.RunUntil([&] { return match.Battle().IsGameFinished; }, 1));
    match.RunUntil([] { return false; }, 1);
    EXPECT_THAT(TextsOfResult(screen), Contains("You finished at number 15."));
}

} // namespace
