/*
 * Builds a content patch with a hero whom the shipped content lacks, then checks that the game
 * copes with him. PatchWithTilda copies the content folder, adds entries to its lists and makes
 * the patch out of the copy. The first test applies and removes that patch several times and
 * compares loadouts, bots and pictures. The second serves it from a server, lets a client fetch
 * it, plays a whole match with the hero and starts the game a second time.
 */
#include "account/Account.h"
#include "battle/BattlePlayer.h"
#include "battle_net/MemoryNetwork.h"
#include "bots/AIConfig.h"
#include "characters/BattleLogic.h"
#include "characters/Character.h"
#include "config/MovedConfiguration.h"
#include "config/ids/IdExtensions.h"
#include "config/patch/DataUpdateManager.h"
#include "content/TextPatch.h"
#include "content/cosmetics/HeroSkinData.h"
#include "content/heroes/HeroData.h"
#include "engine/assets/Assets.h"
#include "meta/ServerConnection.h"
#include "meta/messages/AccountSnapshot.h"
#include "progression/PresetsConfig.h"
#include "servers/battle/Battles.h"
#include "servers/trial/Trial.h"
#include "session/ClientManager.h"
#include "ui/ServedMenus.h"

#include <filesystem>
#include <fstream>
#include <sstream>

namespace Game {

namespace {

using testing::ElementsAre, testing::HasSubstr, testing::IsEmpty;

const Data::HeroId tilda(70), maren(2);

// The content with a hero whom no build has, as a patch.
std::vector<std::uint8_t> PatchWithTilda(const std::string& body = "models/Maren") {
    namespace Files = std::filesystem;
    const TestWorld designer;
    const Files::path copy = Engine::Storage::Folder() + "/content";
    const Files::path content = Files::absolute(Engine::Assets::Folder());
    Files::create_directories(copy);
    // Files are only linked, which keeps the copy cheap; a folder has to be real, so that single
    // links in it can be replaced. The iterator yields a folder before what is in it, so the place
    // for each link exists by then.
    for (const auto& entry : Files::recursive_directory_iterator(content))
        if (const Files::path place = copy / Files::relative(entry.path(), content); entry.is_directory())
            Files::create_directory(place);
        else
            Files::create_symlink(entry.path(), place);
    // Puts the text right behind the first bracket that follows the list's name, with a comma
    // after it. So the list must exist and already hold an element, or the comma would be left
    // dangling.
    const auto add = [&](const char* file, std::string_view list, const std::string& text) {
        const Files::path path = copy / "resources" / file;
        std::ostringstream read;
        read << std::ifstream(path).rdbuf();
        std::string content = read.str();
        content.insert(content.find('[', content.find(list)) + 1, text + ",");
        // The path is a link to the shipped file. Writing without removing it first would go
        // through the link and change the content itself.
        Files::remove(path);
        std::ofstream(path) << content;
    };
    add("DataCollections/HeroesDataCollection.json", "elements", R"({
        "class": "Game::HeroData", "id": 70, "playableType": "Playable", "rarity": "Rare", "_talentTree": 1,
        "skins": [70], "abilityType": "TwoAbilities", "_battleLogDisplayFlags": 3, "squadSprite": "ui/Signs#Wall",
        "name": "hero_tilda_name", "description": "hero_maren_description", "popupDescription": "hero_maren_story",
        "upgrades": [{ "healthModifier": 900, "healthUiValue": 900, "gearScore": 100, "requiredShards": 10 },
                     { "healthModifier": 50, "healthUiValue": 50, "gearScore": 115, "requiredShards": 20 },
                     { "healthModifier": 50, "healthUiValue": 50, "gearScore": 130, "requiredShards": 30 },
                     { "healthModifier": 50, "healthUiValue": 50, "gearScore": 145, "requiredShards": 40 },
                     { "healthModifier": 50, "healthUiValue": 50, "gearScore": 160, "requiredShards": 50 }] })");
    // The mesh is the parameter of the function: it is the body by which the first test expects
    // him to be matched with another hero, or with none.
    add("DataCollections/HeroSkinsDataCollection.json", "elements", R"({
        "class": "Game::HeroSkinData", "id": 70, "name": "skin_tilda_name", "spriteReference": "ui/Looks#MarenSpecial",
        "asset": { "class": "Game::CharacterHeroSkinData", "material": "materials/Cloth", "headType": "Female",
                   "mesh": ")" + body + R"(" } })");
    add("DataCollections/ProductPlacementCollection.json", "elements", R"({
        "class": "Game::HeroShards", "name": "TildaShards", "id": 7000, "_tabId": "Shards", "heroId": 70,
        "_sets": [{ "quantity": 5, "basePrice": { "type": "Soft", "_value": 1200 } }],
        "nameLocalizationKey": "shop_shards_maren_name", "cardDescriptionParams": { "textString": "shop_shards_description" } })");
    add("Configs/DisplayOrderConfig.json", "heroes", "70");
    add("DataCollections/OvmListsDataCollection.json", "_ovms", R"({ "_heroId": 70, "_value": 155 })");
    // The patch is made from whatever folder is set, so this has to come after the last change to
    // the copy.
    Engine::Assets::SetFolder(copy.string());
    return DataUpdateManager::dataPatch().Create();
}

// In the order of the bots and with repeats, so that comparing two of these lists notices a bot
// added, lost or moved.
std::vector<int> HeroesOfBots() {
    std::vector<int> heroes;
    for (const AIConfig::BotData& bot : AIConfig::Instance().bots)
        heroes.push_back(bot.hero.id.Value());
    return heroes;
}

TEST(NewHeroTest, HasAllThatPatchesLackFromHimWhoseBodyHeHasAndLeavesNothingBehind) {
    // Both patches are made before the world of the test begins, since making them sets the
    // assets' folder.
    const std::vector<std::uint8_t> patch = PatchWithTilda(), stranger = PatchWithTilda("models/MoneyCase");
    TestWorld world;
    const std::vector<std::uint8_t> shipped = DataUpdateManager::dataPatch().Create();
    const std::vector<int> bots = HeroesOfBots();
    const int loadouts = PresetsConfig::Instance().PresetsCount();
    // Twice in a row shows whether a second application adds him again, the third round whether
    // anything of him stays, the fourth whether he can come back.
    for (const bool isThere : {true, true, false, true}) {
        ASSERT_TRUE(DataUpdateManager::dataPatch().ApplyPatch(isThere ? patch : shipped));
        const HeroData *hero = HeroIdExtensions::GetData(tilda), *model = HeroIdExtensions::GetData(maren);
        ASSERT_EQ(hero != nullptr, isThere);
        // The flag counts as 0 or 1: with him there is one loadout more than at the start, also
        // after the second application.
        EXPECT_EQ(PresetsConfig::Instance().PresetsCount(), loadouts + isThere);
        EXPECT_EQ(HeroesOfBots() == bots, !isThere);
        EXPECT_EQ(std::ranges::count(HeroesOfBots(), tilda.Value()), isThere);
        if (!hero)
            continue;
        // Asked first, because two missing portraits would be equal as well.
        EXPECT_TRUE(hero->portraitSprite);
        EXPECT_EQ(hero->portraitSprite, model->portraitSprite);
        EXPECT_EQ(hero->imageSpriteReference, model->imageSpriteReference);
        EXPECT_EQ(hero->perk, model->perk);
        EXPECT_EQ(hero->voicePitch, model->voicePitch);
        EXPECT_EQ(hero->MovesAs(), maren);
        EXPECT_THAT(Trial::FindMistake(), IsEmpty());
    }
    EXPECT_THAT(world.Errors(), IsEmpty());
    // Comes after the check for no errors, as this patch is meant to leave one: nobody else has
    // the body of a money case, so there is nobody to take pictures from.
    DataUpdateManager::dataPatch().ApplyPatch(stranger);
    EXPECT_THAT(world.Errors(), ElementsAre(HasSubstr("Hero 70 (hero_tilda_name) has no pictures")));
}

// A served client, a network in memory and the battles, moved on together by RunUntil.
struct NewHeroOnline : ServedMenus {
    NewHeroOnline() {
        LetConfigurationRest(); // only the patch has him
        network.Use();
    }
    ~NewHeroOnline() override { ClientManager::Instance()->LeaveMatch(true); } // while there is a network

    template <class Condition>
    bool RunUntil(Condition condition, double seconds) {
        // Each round takes one fixed step off the time that is left. The condition is asked once
        // more at the end, so that one fulfilled by the very last step still counts.
        for (double left = seconds; left > 0 && !condition(); left -= Engine::World::FixedDeltaTime) {
            network.Advance(15);
            battles.Step();
            world.Step();
        }
        return condition();
    }
    bool RunUntil(ClientManager::ClientState state) {
        return RunUntil([&] { return ClientManager::Instance()->State() == state; }, 30);
    }

    // Has to stand before the battles, which are built with its choice.
    MemoryNetwork network{7};
    Battles battles{server, network.Choice()};
};

TEST_F(NewHeroOnline, IsInTheMenuAtOnceChosenAndPlayedToTheResult) {
    using State = ClientManager::ClientState;
    ASSERT_TRUE(server.Configure(
        {.sha1 = "tilda", .data = PatchWithTilda()},
        {{Meta::Language::English, TextPatch({{"hero_tilda_name", "Tilda"}, {"skin_tilda_name", "Pilot's Coat"}})}}));
    // Waits for the old session to end before it waits for a new one. Asking only for the second
    // would succeed at once, with the session from before the patch.
    for (const bool isIn : {false, true}) // he logs in anew
        ASSERT_TRUE(RunUntil([&] { return Meta::ServerConnection::Instance()->IsAuthed() == isIn; }, 20));
    Settle();
    Click("Tilda");
    EXPECT_THAT(Texts("Chosen/Name"), ElementsAre("TILDA"));
    EXPECT_GT(Account::Instance().GetHero(tilda).level, 0);

    Click("PlayButton");
    ASSERT_TRUE(RunUntil(State::Playing)) << Dialog() << testing::PrintToString(world.Errors());
    ASSERT_TRUE(RunUntil([] { return BattleManager::Instance()->LocalCharacter() != nullptr; }, 5));
    EXPECT_EQ(BattleManager::Instance()->LocalCharacter()->battleLogic->spawnData.hero.id, tilda);
    // Looks at the battle on the server's side, where the hero must be the same as in the client's
    // own character above.
    battles.Newest().On([this](BattleManager* battle) {
        const auto& players = battle->GetPlayers();
        const auto own = std::ranges::find(players, Served().playerId, [](const auto& one) { return one->id; });
        ASSERT_NE(own, players.end());
        EXPECT_EQ((*own)->ActiveAvatar()->battleLogic->spawnData.hero.id, tilda);
    });
    battles.Newest().On([](BattleManager* battle) { battle->FinishBattle(TeamId::GANG); });
    ASSERT_TRUE(RunUntil(State::WatchingGameResult));
    // A condition that is never met: this only lets two seconds pass before the click.
    RunUntil([] { return false; }, 2);
    Click("Continue");
    EXPECT_EQ(Account::Instance().MatchesCount(), 1);
    {
        server.Disconnect(*player);
        player->goneAt = 1; // long ago, so that it is he who comes back
        const LaterStart later(server, Engine::Storage::Folder());
        EXPECT_THAT(Texts("Chosen/Name"), ElementsAre("TILDA"));
        EXPECT_THAT(later.world.Errors(), IsEmpty());
    }
    EXPECT_THAT(world.Errors(), IsEmpty());
}

} // namespace

} // namespace Game
