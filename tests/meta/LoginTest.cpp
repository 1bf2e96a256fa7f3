/*
 * Plays the meta server's side of a login against the real client connection and checks what the
 * client sends, drops or reports. The tests script the order: connect, let the client in, then
 * take its frames and answer them. The world moves only when it is stepped, so what callbacks
 * gather is checked after a call that steps it.
 */
#include "analytics/AnalyticsManager.h"
#include "engine/device/SystemServices.h"
#include "meta/MetaServer.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SocialMessages.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

TEST(LoginTest, LinksTheAccountToThePlatformsOnce) {
    struct SignedIn : Engine::SystemServices {
        std::string SocialUserId() const override { return "ann"; }
    };
    using Link = Meta::SocialAuthRequest;
    MetaServer meta;
    Engine::SystemServices::Use(std::make_unique<SignedIn>());
    std::vector<std::string> others;
    Meta::ServerConnectionMain::OnAccountsMismatch().Add(
        [&](const Meta::MismatchedAccount& other, Game::LocalSettings::AuthenticationType type) {
            EXPECT_EQ(type, Game::LocalSettings::AuthenticationType::Social);
            others.push_back(other.name);
        });
    meta.Connect();
    meta.LogIn();
    const auto answer = [&](Link::ResponseType result) {
        const MetaServer::Frame frame = meta.NextRequest();
        EXPECT_EQ(frame.type, 22);
        EXPECT_THAT(frame.body, ElementsAre(3, 0, 'a', 'n', 'n'));
        Link::Response response;
        response.result = result;
        response.mismatchedAccount.name = "other";
        meta.Answer(frame, response);
        EXPECT_TRUE(meta.RunUntil([&] { return !meta.connection.IsBusy(); }));
    };
    // The test hasn't called SocialAuth yet: login itself brings this first request. Its id is
    // then remembered although the accounts didn't match, so a plain SocialAuth stays silent until
    // that memory is cleared. After Success even clearing it brings no new request.
    answer(Link::ResponseType::AccountsMismatch);
    EXPECT_TRUE(meta.RunUntil([&] { return !others.empty(); }));
    EXPECT_THAT(others, ElementsAre("other"));
    meta.connection.SocialAuth();
    EXPECT_FALSE(meta.connection.IsBusy()) << "The same player again";
    meta.connection.ForgetLastAuthedSocialId();
    meta.connection.SocialAuth();
    answer(Link::ResponseType::Success);
    meta.connection.ForgetLastAuthedSocialId();
    meta.connection.SocialAuth();
    EXPECT_FALSE(meta.connection.IsBusy()) << "The account is linked";
}

TEST(LoginTest, AGroupThatPlaysZombiesKeepsOnlyWhatWorksInTheBackground) {
    int failures = 0; // counts to the end: what is in flight fails with the world
    MetaServer meta;
    // Has to be in place before LogIn, since the group arrives with the login's answer.
    Meta::ServerConnectionMain::FollowGroup() = [](const Meta::GroupInfo& group) {
        return group.groupType == Meta::GroupType::Zombie;
    };
    meta.connection.Send(Meta::ListFriendsRequest(), {}, [&] { ++failures; });
    meta.connection.Send(Meta::UpdateRegionPrioritiesRequest(), {}, [&] { ++failures; });
    meta.Connect();
    Meta::AuthRequest::Response welcome;
    welcome.group.emplace().groupType = Meta::GroupType::Zombie;
    meta.LogIn(welcome);
    // Both requests waited for the login. With the zombie group followed, one of them fails and
    // the other is the next to reach the server.
    EXPECT_EQ(failures, 1);
    EXPECT_EQ(meta.NextRequest().type, 39);
}

TEST(LoginTest, AnalyticsTellFirstLoginsAndBreaks) {
    struct Events : Utils::IAnalyticsTransport {
        void TrackEvent(std::string_view event, const Engine::Json&) override { names.emplace_back(event); }
        std::vector<std::string> names;
    } events;
    MetaServer meta;
    Utils::AnalyticsManager::Instance()->RegisterExternalAnalytic(events);
    meta.Connect();
    meta.LogIn();
    meta.server.Close(meta.client, 4002);
    EXPECT_TRUE(meta.RunUntil([&] { return !meta.connection.IsAuthed(); }));
    meta.LogIn();
    // The second login isn't a first one any more, and the break stands between the two, as names
    // keep the order of arrival.
    EXPECT_THAT(events.names, ElementsAre("FirstTimeLogin", "Login1", "MetaConnectionReplacementDisconnect", "Login1"));
}
