/*
 * Sends a tournament's requests to the meta server and reads the bans out of a match. Both
 * requests share one helper, which passes the series in the answer to the caller, so making a
 * choice also brings the series back. The ban checks ask nothing of the server: they search the
 * choices in the match they are given.
 */
#include "progression/Tournament.h"

#include "config/model/AbstractEnum.h"
#include "meta/ServerConnection.h"
#include "meta/messages/MatchMessages.h"

#include <algorithm>

namespace Game {

using Meta::TournamentMatchChoice, Meta::TournamentMatchChoiceType;

namespace {

template <class Request>
void AskForSeries(const Request& request, const Tournament::Success& success, const Tournament::Failure& failure) {
    // The callback is captured by value, so it does not depend on the caller's object still being
    // there when the answer comes.
    Meta::ServerConnection::Ask<Request>(
        request, [success](typename Request::Response& response) { success(response.tournamentMatchSeries); }, failure);
}

template <class Test>
bool HasChoice(const Meta::TournamentMatch* match, TournamentMatchChoiceType type, Test test) {
    return match && std::any_of(match->choices.begin(), match->choices.end(), [&](const TournamentMatchChoice& choice) {
               // The kind is compared first, so an id in a choice of another kind does not count
               // as a ban.
               return choice.type == type && test(choice);
           });
}

} // namespace

void Tournament::GetTournamentMatchSeries(const std::string& secret, Success success, Failure failure) {
    Meta::GetTournamentMatchSeriesRequest request;
    request.secret = secret;
    AskForSeries(request, success, failure);
}

void Tournament::MakeTournamentMatchSeriesChoice(const std::string& secret, const Choice& choice, Success success,
                                                 Failure failure) {
    Meta::MakeTournamentMatchSeriesChoiceRequest request;
    request.secret = secret;
    // The kinds of choices stand in the server's order.
    request.choice = static_cast<TournamentMatchChoiceType>(choice.index());
    // Just the field of the chosen kind is filled. A new kind needs its own branch, or its request
    // would go out without the detail.
    if (const auto* level = std::get_if<LevelChoice>(&choice))
        request.levelId = level->levelId;
    else if (const auto* side = std::get_if<SideChoice>(&choice))
        request.side = side->side;
    else if (const auto* hero = std::get_if<OperatorBanChoice>(&choice))
        request.heroId = hero->operatorId;
    else if (const auto* ability = std::get_if<AbilityBanChoice>(&choice))
        request.abilityId = ability->abilityId;
    else if (const auto* weapons = std::get_if<WeaponClassFilterBanChoice>(&choice))
        request.weaponClassFilter = weapons->weaponClassFilter;
    AskForSeries(request, success, failure);
}

bool TournamentMatchExtensions::IsHeroBanned(const Meta::TournamentMatch* match, Data::HeroId id) {
    return HasChoice(match, TournamentMatchChoiceType::HeroBan,
                     [id](const auto& choice) { return choice.heroId == id; });
}

bool TournamentMatchExtensions::IsAbilityBanned(const Meta::TournamentMatch* match, Data::AbilityId id) {
    return HasChoice(match, TournamentMatchChoiceType::AbilityBan,
                     [id](const auto& choice) { return choice.abilityId == id; });
}

bool TournamentMatchExtensions::IsWeaponClassBanned(const Meta::TournamentMatch* match, Data::WeaponClass weaponClass) {
    return HasChoice(match, TournamentMatchChoiceType::WeaponClassFilterBan, [weaponClass](const auto& choice) {
        // A choice with a zero filter bans nothing, whatever HasWeaponClass would say of it.
        return choice.weaponClassFilter.Value() != 0 &&
               Data::WeaponClassFilterExtensions::HasWeaponClass(choice.weaponClassFilter, weaponClass);
    });
}

} // namespace Game
