#pragma once

#include "engine/base/Function.h"
#include "meta/messages/MatchRecords.h"

#include <variant>

namespace Game {

// A series of matches of two teams, whose leaders choose in turn where and with what they play. The meta server runs
// it; a secret opens it.
class Tournament {
public:
    struct LevelChoice {
        Data::LevelId levelId;
    };
    struct SideChoice {
        Meta::TournamentMatchChoiceSide side{};
    };
    struct OperatorBanChoice {
        Data::HeroId operatorId;
    };
    struct AbilityBanChoice {
        Data::AbilityId abilityId;
    };
    struct WeaponClassFilterBanChoice {
        Data::WeaponClassFilter weaponClassFilter;
    };
    using Choice =
        std::variant<LevelChoice, SideChoice, OperatorBanChoice, AbilityBanChoice, WeaponClassFilterBanChoice>;
    using Success = Engine::Function<void(const Meta::TournamentMatchSeries&)>;
    using Failure = Engine::Function<void()>; // no answer came

    static void GetTournamentMatchSeries(const std::string& secret, Success success, Failure failure = {});
    static void MakeTournamentMatchSeriesChoice(const std::string& secret, const Choice& choice, Success success,
                                                Failure failure = {});
};

// What may not be taken into a tournament's match. Without a match, anything may.
struct TournamentMatchExtensions {
    static bool IsHeroBanned(const Meta::TournamentMatch* match, Data::HeroId id);
    static bool IsWeaponClassBanned(const Meta::TournamentMatch* match, Data::WeaponClass weaponClass);
    static bool IsAbilityBanned(const Meta::TournamentMatch* match, Data::AbilityId id);
};

} // namespace Game
