#include "account/AccountActions.h"
#include "meta/MetaServer.h"
#include "meta/messages/AccountSnapshot.h"
#include "meta/messages/MatchMessages.h"
#include "meta/messages/SessionMessages.h"

TEST(AccountOnlineTest, TheLoginFillsTheAccountAndChosenRegionsComeBack) {
    MetaServer meta;
    Game::AccountActions& account = Game::AccountActions::Instance();
    Meta::AuthRequest::Response welcome;
    welcome.account->playerId = "1";
    welcome.account->name = "Mara";
    welcome.publicId = "M-1";
    meta.Connect();
    meta.LogIn(welcome);
    ASSERT_TRUE(meta.RunUntil([&] { return account.IsDataInited(); }));
    EXPECT_EQ(account.Name(), "Mara");
    EXPECT_EQ(account.PublicId(), "M-1");

    std::vector<bool> answers;
    for (const bool manual : {false, true}) {
        account.UpdateRegionPriorities({{"eu", 3}, {"us", 65537}}, manual,
                                       [&](bool isDone) { answers.push_back(isDone); });
        Meta::UpdateRegionPrioritiesRequest::Response response;
        response.account->playerId = "1";
        response.account->manualPriorityRegions = {"eu"};
        meta.Answer(meta.NextRequest(), response);
        ASSERT_TRUE(meta.RunUntil([&] { return answers.size() == 1u + manual; }));
        EXPECT_TRUE(answers.back());
        EXPECT_EQ(account.UseManualMatchmakingRegions(), manual);
    }
}
