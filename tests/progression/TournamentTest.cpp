/*
 * Checks tournament choices from two sides: what a client sends when it makes one, and how the
 * choices of a match are read as bans. The first test plays the server's part by hand: it takes
 * each request, compares its bytes with an expected one and answers it. The second needs no server
 * and asks the helpers directly.
 */
#include "progression/Tournament.h"
#include "config/model/AbstractEnum.h"
#include "meta/MetaServer.h"
#include "meta/messages/MatchMessages.h"

using namespace Game;
using Meta::TournamentMatchChoiceType;

TEST(TournamentTest, EachChoiceFillsItsOwnFieldOfTheRequest) {
    MetaServer server;
    server.Connect();
    server.LogIn();
    const std::pair<Tournament::Choice, void (*)(Meta::MakeTournamentMatchSeriesChoiceRequest&)> cases[] = {
        {Tournament::LevelChoice{Data::LevelId(3)},
         [](auto& request) {
             request.levelId = Data::LevelId(3);
         }},
        {Tournament::SideChoice{Meta::TournamentMatchChoiceSide::Swat},
         [](auto& request) {
             request.side = Meta::TournamentMatchChoiceSide::Swat;
         }},
        {Tournament::OperatorBanChoice{Data::HeroId(4)},
         [](auto& request) {
             request.heroId = Data::HeroId(4);
         }},
        {Tournament::AbilityBanChoice{Data::AbilityId(5)},
         [](auto& request) {
             request.abilityId = Data::AbilityId(5);
         }},
        {Tournament::WeaponClassFilterBanChoice{Data::WeaponClassFilter(2)}, [](auto& request) {
             request.weaponClassFilter = Data::WeaponClassFilter(2);
         }}};
    // Cast to the expected type, so the cases must stand in the order of
    // TournamentMatchChoiceType: the level goes out as 0, the weapon class filter as 4.
    int kind = 0;
    for (const auto& [choice, fill] : cases) {
        int version = 0;
        Tournament::MakeTournamentMatchSeriesChoice(
            "code", choice, [&](const Meta::TournamentMatchSeries& series) { version = series.version; });
        const MetaServer::Frame frame = server.NextRequest();
        Meta::MakeTournamentMatchSeriesChoiceRequest expected;
        expected.secret = "code";
        expected.choice = static_cast<TournamentMatchChoiceType>(kind++);
        fill(expected);
        Engine::ByteWriter bytes;
        Meta::Wire::Write(bytes, expected);
        EXPECT_EQ(frame.body, std::vector<std::uint8_t>(bytes.Bytes().begin(), bytes.Bytes().end())) << kind;

        // The first answer carries version 41, the last 45. The callback writes into a local of
        // this round, so the round may not end before it has run.
        Meta::MakeTournamentMatchSeriesChoiceRequest::Response response;
        response.tournamentMatchSeries.version = static_cast<std::uint16_t>(40 + kind);
        server.Answer(frame, response);
        server.RunUntil([&] { return version == 40 + kind; });
    }
}

TEST(TournamentTest, BansOfAMatchHoldForItsItemsOnly) {
    TestWorld world;
    Meta::TournamentMatch match;
    match.choices.resize(3);
    match.choices[0].heroId = Data::HeroId(1); // not a ban
    match.choices[1].type = TournamentMatchChoiceType::HeroBan;
    match.choices[1].heroId = Data::HeroId(2);
    match.choices[2].type = TournamentMatchChoiceType::WeaponClassFilterBan;
    match.choices[2].weaponClassFilter = Data::WeaponClassFilter(1);
    EXPECT_FALSE(TournamentMatchExtensions::IsHeroBanned(nullptr, Data::HeroId(2)));
    EXPECT_FALSE(TournamentMatchExtensions::IsHeroBanned(&match, Data::HeroId(1)));
    EXPECT_TRUE(TournamentMatchExtensions::IsHeroBanned(&match, Data::HeroId(2)));
    // No choice here bans an ability, so an id that an unset field may hold must not pass for a
    // ban.
    EXPECT_FALSE(TournamentMatchExtensions::IsAbilityBanned(&match, Data::AbilityId(0)));
    const auto& banned = Data::WeaponClassFilterExtensions::GetWeaponClasses(Data::WeaponClassFilter(1));
    // The ban names a filter, not a class, so each class is compared with what the filter itself
    // contains.
    for (int i = 1; i <= 8; ++i)
        EXPECT_EQ(TournamentMatchExtensions::IsWeaponClassBanned(&match, Data::WeaponClass(i)),
                  std::find(banned.begin(), banned.end(), Data::WeaponClass(i)) != banned.end());
}
