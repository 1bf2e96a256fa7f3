/*
 * Gives players, a clan and its message texts that begin with a markup tag, then walks through the
 * menus and looks at the texts that are drawn. The tag may appear only in its broken form, with an
 * invisible character inside. The second test also follows rows of the result tables to the card
 * of the right player.
 */
#include "config/ids/IdExtensions.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIText.h"
#include "guide/NavigationNode.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchResults.h"
#include "servers/meta/Inhabitants.h"
#include "servers/meta/data/ServedClan.h"
#include "social/GroupRequests.h"
#include "social/clan/Clan.h"
#include "ui/ServedMenus.h"
#include "ui/battle/results/GameResultTableElement.h"
#include "ui/popups/PopupMessageManager.h"

#include <set>

using namespace Game;

namespace {

// Everybody has tried to write his name larger than all others.
struct NamesTest : ServedMenus {
    // The inhabitants are added through the base's constructor, so they exist when this body looks
    // them up by their plain names. After the loop they have to be looked up with the tag in
    // front.
    NamesTest() : ServedMenus([](AccountServer& server) { AddInhabitants(server); }) {
        std::vector<std::string> ids;
        for (const char* name : {"Alba", "Bruno", "Cleo", "Dimo", "Edda", "Farid", "Greta", "Hugo", "Ines", "Jonas"}) {
            ServedPlayer& other = server.Player(name);
            ids.push_back(other.account.playerId);
            other.account.name = trick + name;
        }
        // Alba and Bruno become friends, Cleo asks to be one, and Alba is also invited into the
        // squad. That puts foreign names on several kinds of pages and messages.
        player->friends = {ids[0], ids[1]};
        player->inviters = {ids[2]};
        ServedClan& clan = server.AddClan(*player, trick + "Owls", "<b>");
        clan.clan.clanInfo.message = trick + "Welcome";
        player->clanInvites.clear();
        Clan::Instance().GetMyClan(true);
        GroupRequests::Instance().SendGroupInvite(ids[0], Meta::GroupType::Default);
        Settle();
    }

    // What would be drawn as he wants it.
    static std::set<std::string> Seen(const std::string& part) {
        // Goes through the texts that are active and collects those containing the part. The
        // object's name is put in front so that a failure tells where the text stands; being a
        // set, it counts equal entries once.
        std::set<std::string> found;
        for (const Engine::UIText* text : Engine::Scenes::FindObjects<Engine::UIText>())
            if (text->IsActiveInHierarchy() && text->GetText().find(part) != std::string::npos)
                found.insert(text->GetSceneObject().name + ": " + text->GetText());
        return found;
    }

    // The zero-width space behind the bracket keeps the tag from being recognised, while a reader
    // sees the same letters.
    static inline const std::string trick = "<size=90>", asText = "<\u200Bsize=90>";
};

TEST_F(NamesTest, WhatOthersWroteIsNeverMarkup) {
    UIManager& manager = *UIManager::Instance();
    // Adds up the harmless forms over the pages. Without it, the check for raw tags would also
    // pass on pages that show no names at all.
    std::size_t readable = 0;
    for (const auto all = NavigationNodesCollection::Instance().GetItems(); const NavigationNode* node : all) {
        const Data::UINavigationNodeId id(node->id);
        // Pages that aren't built or have no button home are left out of the walk.
        if (!manager.IsBuilt(id) || !node->hasHomeButtonTransition)
            continue;
        SCOPED_TRACE(node->name);
        manager.ActivateUINode(id);
        Settle();
        EXPECT_THAT(Seen(trick), testing::IsEmpty());
        readable += Seen(asText).size();
        // Popups opened by one page would otherwise lie over the next one and be searched again.
        manager.PopupMessages().CloseAll(true);
    }
    EXPECT_GT(readable, 10);
    // This screen needs a queue to show, so it is opened separately with a tag in the secret.
    Meta::QueueInfo queue;
    queue.secret = trick; // by whoever leads the squad
    manager.ActivateMatchmakingScreen(queue);
    Settle();
    EXPECT_THAT(Seen(trick), testing::IsEmpty());
    EXPECT_THAT(Seen(asText), testing::Not(testing::IsEmpty()));
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

TEST_F(NamesTest, AMatchLeadsToThosePlayersWhoWereInIt) {
    Meta::MatchDoneEvent match;
    match.matchType = Meta::MatchType::Rating;
    match.account = Served();
    match.ratingMatchResults.levelId = match.battleRoyaleResults.levelId = Data::LevelId(1);
    // Generic because the two results hold their own kinds of rows. The served player goes in
    // first and Jonas last, which the later use of back() relies on.
    const auto fill = [&](auto& results) {
        for (const Meta::Account& account : {Served(), server.Player(trick + "Jonas").account}) {
            auto& row = results.players.emplace_back();
            row.playerId = account.playerId;
            row.name = account.name;
            row.countryCode = "DE";
            row.rating = 1200;
        }
    };
    fill(match.ratingMatchResults);
    fill(match.battleRoyaleResults);
    // Used for both result screens. The card has to show what the row carried, put into readable
    // form: 1200 as "1,200" and DE as "Germany".
    const auto look = [&] {
        Settle();
        if (Popup() == "LanternNightWelcome") // once
            Click("LanternNightWelcome/Close");
        EXPECT_THAT(Seen(trick), testing::IsEmpty());
        Click("Player");
        EXPECT_THAT(Texts("PlayerCard"), testing::AllOf(testing::Contains(asText + "Jonas"), testing::Contains("1,200"),
                                                        testing::Contains("Germany")));
    };
    UIManager::Instance()->ActivateGameResultScreen(match);
    look();
    Click("PlayerCard/Befriend");
    EXPECT_EQ(Dialog(), "Your friend request is on its way.");
    Click("OK");
    UIManager::Instance()->ActivateBattleRoyaleResultScreen(match);
    look();
    Click("PlayerCard/Close");

    match.ratingMatchResults.players.back().tag = match.battleRoyaleResults.players.back().tag = "OWL";
    UIManager::Instance()->ActivateGameResultScreen(match);
    Settle();
    // The tag before the name closes a real colour, so the menu's own markup still works beside
    // the broken one from the player.
    EXPECT_THAT(Texts("Name"), testing::Contains(testing::EndsWith("[OWL]</color>" + asText + "Jonas")));

    match.matchType = Meta::MatchType::Training;
    UIManager::Instance()->ActivateBattleRoyaleResultScreen(match);
    Settle();
    // Counting makes sure that Jonas's row was found. If no row matched, the expectation inside
    // the loop would never be reached and the test would prove nothing.
    int others = 0;
    for (const auto* row : Engine::Scenes::FindObjects<UI::BattleRoyaleResultTableElement>())
        if (const auto& place = row->GetTransform();
            place.Find("Name")->GetComponent<Engine::UIText>()->GetText().ends_with("[OWL]</color>" + asText +
                                                                                    "Jonas")) {
            ++others;
            EXPECT_FALSE(place.Find("Befriend")->IsActiveSelf()) << "nobody befriends bots";
        }
    EXPECT_EQ(others, 1);
    EXPECT_THAT(world.Errors(), testing::IsEmpty());
}

} // namespace
