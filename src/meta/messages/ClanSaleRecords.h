/*
 * Describes where a clan stands with its sales: a status that is present at all times, and a
 * running sale that may be absent.
 */
#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"

#include <cstdint>
#include <optional>
#include <string>

namespace Meta {

struct ClanSaleState {
    REFLECTED_RECORD(ClanSaleState)

    struct ClanStatus {
        REFLECTED_RECORD(ClanStatus)

        std::string clanId;
        std::uint8_t finishedSalesCount = 0, requestersCount = 0;
        bool hasRequested = false;
    };
    struct ClanSale {
        REFLECTED_RECORD(ClanSale)

        Data::ClanSaleId clanSaleId;
        // Empty is a legal value even while a sale is present, so test it separately.
        std::optional<Data::PPID> kitId;
        std::uint32_t endTime = 0;
        std::uint8_t participantCount = 0;
        bool isGiftClaimed = false;
    };

    ClanStatus activeClanStatus;
    // Test this before reading the sale; activeClanStatus can be read either way.
    std::optional<ClanSale> activeClanSale;
    std::uint8_t participationCount = 0;
};

} // namespace Meta
