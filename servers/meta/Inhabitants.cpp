#include "servers/meta/Inhabitants.h"

#include "servers/meta/Clans.h"

#include <array>

void AddInhabitants(AccountServer& server) {
    static constexpr const char* names[] = {"Alba",  "Bruno", "Cleo",  "Dimo",  "Edda", "Farid", "Greta", "Hugo",
                                            "Ines",  "Jonas", "Kira",  "Lasse", "Mina", "Nuri",  "Olek",  "Petra",
                                            "Quinn", "Rosa",  "Samir", "Tilda", "Ulf",  "Vera",  "Wim",   "Yara"};
    static constexpr const char* countries[] = {"DE", "FR", "US"};
    struct Founded {
        const char *name, *tag;
        int members;
    };
    static constexpr std::array clans = {Founded{"Night Owls", "OWL", 9}, Founded{"Harbor Watch", "HRB", 5},
                                         Founded{"Lone Stars", "STAR", 2}};
    std::vector<ServedPlayer*> people;
    for (std::uint32_t i = 0; i < std::size(names); ++i) {
        ServedPlayer& player = *people.emplace_back(&server.AddPlayer(names[i]));
        player.isInhabitant = true;
        player.account.countryCode = countries[i % std::size(countries)];
        player.account.rating = 150 + 137 * i;
        player.account.experience = 2'000 * (i + 1);
        player.account.eventCurrency = 40 * i;
    }
    std::size_t next = 0;
    for (const Founded& founded : clans) {
        ServedClan& clan = server.AddClan(*people[next++], founded.name, founded.tag);
        clan.clan.clanInfo.clanPoints = 1'500 * static_cast<std::uint64_t>(founded.members);
        for (int i = 1; i < founded.members; ++i)
            server.JoinClan(*people[next++], clan);
    }
}
