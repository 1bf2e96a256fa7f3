#pragma once

#include "meta/messages/ClanRecords.h"
#include "meta/messages/ClanSaleRecords.h"
#include "servers/meta/data/ServedTown.h"

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// A clan as the server keeps it.
struct ServedClan {
    // Heroes work on a mission since a time, all together for so many points a day.
    struct Work {
        double since = 0, pointsPerDay = 0;
        std::map<std::string, std::vector<Data::HeroId>> heroes; // by player
        std::map<std::string, double> points; // that each has brought; of a finished mission, who is still to be paid
        // As it was before the time went on by a lot. The clock was wrong if it goes back to then.
        struct Earlier {
            double since = 0, pointsPerDay = 0;
            std::uint32_t progress = 0;
        } earlier;
    };
    // Missions that were over. Who has worked on a finished one can still claim its reward; where the clock was wrong,
    // they go on.
    struct PastMissions {
        double until = 0; // Unix seconds
        std::vector<Meta::ClanMission> missions;
        std::map<int, Work> work;
    };
    struct Earnings {
        std::uint64_t progress = 0, points = 0, currency = 0, doublers = 0;
    };
    struct Sale {
        Data::ClanSaleId id;
        std::uint32_t endTime = 0;
        std::map<std::string, Data::PPID> participants; // and the kit that each bought
        std::set<std::string> gifted;
        std::map<std::string, std::string> paid; // participants, once it is over, and the message that each got
    };

    static constexpr double secondsOfDay = 86'400;
    // Of missions. Clients take those for new whose end is more than a day later.
    static constexpr double missionsDuration = secondsOfDay + 600;

    explicit ServedClan(ServedTown& server) : server(server) {}

    // As its members see it now; one of them has his own view of the missions.
    Meta::Clan AsSeen(const ServedPlayer* member = nullptr) const;
    Meta::ClanPreviewInfo Preview() const;
    Meta::ClanSaleState SaleFor(const ServedPlayer& player) const;
    // Null for who isn't in it.
    Meta::ClanMember* Member(std::string_view playerId);
    // Every member but the one who gets it with his answer is told.
    void Changed(const ServedPlayer* but = nullptr);
    // With each level, on top of what it has: newer configuration may give others fewer.
    void AddPlaces();
    // What its shop has today: a few of all, every day others.
    std::vector<Data::ClanShopItemDataId> Offers() const;
    // Also counts it for the member who has brought it.
    void Earn(ServedPlayer& by, const Earnings& earnings);

    // One for each slot, and new ones every day. To be called before and after somebody's work changes.
    void UpdateMissions();
    // A finished one is there for whoever may claim its reward, and last those that have just failed.
    std::vector<Meta::ClanMission> MissionsFor(const ServedPlayer& player) const;
    // Whoever is still to be paid for a finished one.
    static bool IsDue(const Meta::ClanMission& mission, const std::map<int, Work>& work, const std::string& playerId);
    // Whoever goes is paid at once for what is finished, and otherwise when it is.
    void EndWorkOf(ServedPlayer& player);

    bool IsSaleOn() const { return sale && sale->endTime > server.Now(); }
    void TellSale(const ServedPlayer* but = nullptr);
    // Once its time is over: whoever bought gets what the clan has reached together.
    void EndSale();

    ServedTown& server;
    Meta::Clan clan;                               // the players' own data in it are filled when somebody looks
    std::map<int, Work> work;                      // by mission
    double missionsUntil = 0;                      // Unix seconds
    std::map<int, PastMissions> pastMissions;      // the last ones, in their order
    std::vector<Meta::ClanMission> failedMissions; // that the last ones left unfinished, to be seen until the next
    std::map<std::string, std::uint32_t> brought;  // to each mission, by players' rewards; counts at the next look
    std::optional<Sale> sale, lastSale;
    std::set<std::string> saleRequesters;
    std::uint8_t finishedSales = 0;
    ServedRuns runs;                                   // after each, its sales are counted anew
    std::map<std::uint32_t, std::uint8_t> salesOfRuns; // that are over, by their start
};
