#include "account/Account.h"
#include "engine/graphics/Sprite.h"
#include "engine/scene/Scene.h"
#include "engine/ui/UIImage.h"
#include "engine/ui/UIText.h"
#include "meta/MetaServer.h"
#include "social/Group.h"
#include "ui/framework/UIManager.h"

#include <gmock/gmock.h>

using namespace Game;

TEST(PlayButtonTest, TellsWhatItDoesForASquad) {
    MetaServer server;
    Engine::Scenes::Load("Menu");
    server.world.Run(0.5);
    const Engine::Transform& button = *UIManager::Instance()->GetTransform().Find("Play/PlayButton");
    const auto label = [&] {
        server.Step();
        return button.Find("Main/Label")->GetComponent<Engine::UIText>()->GetText();
    };
    const auto isShown = [&] {
        return button.GetComponent<Engine::Canvas>()->IsEnabled();
    };
    EXPECT_FALSE(isShown()) << "nobody is logged in";
    server.Connect();
    server.LogIn();
    EXPECT_EQ(label(), "PLAY");
    EXPECT_TRUE(isShown());

    Meta::GroupInfo group;
    group.groupId = "a";
    group.leader.accountInfo.playerId = "lead";
    group.leader.isReady = true;
    group.members.emplace_back().accountInfo.playerId = Account::Instance().PlayerId();
    group.members.emplace_back().isReady = true; // before his line broke
    group.members.back().accountInfo.playerStatus = Meta::AccountInfo::PlayerStatus::Offline;
    Group::Instance().UpdateInfo(group, false, true);
    EXPECT_EQ(label(), "READY");
    std::vector<std::string> seats;
    for (const auto* seat : button.Find("Seats")->GetSceneObject().GetComponentsInChildren<Engine::UIImage>())
        seats.push_back((seat->GetColor() == Engine::Color::White() ? "" : "green ") + seat->GetSprite()->name);
    EXPECT_THAT(seats, testing::ElementsAre("green Disc", "Disc", "Disc", "Ring", "Ring"));
    group.members[0].isReady = true;
    Group::Instance().UpdateInfo(group, false, true);
    EXPECT_EQ(label(), "CANCEL");

    group.leader.isReady = false;
    group.members.resize(4);
    for (Meta::GroupMember* mate : {&group.leader, &group.members[1], &group.members[2], &group.members[3]})
        mate->accountInfo.name = "Sandpiperwren";
    Group::Instance().UpdateInfo(group, false, true);
    server.world.Run(0.1);
    const auto& names = *button.Find("Main/Lines/Note")->GetComponent<Engine::UIText>();
    EXPECT_EQ(names.CachedTextGenerator().Lines().size(), 2u) << "all are read";
}
