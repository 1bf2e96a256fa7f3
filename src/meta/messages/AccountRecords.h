#pragma once

#include "config/ids/Ids.h"
#include "engine/reflect/Reflected.h"

#include <cstdint>
#include <vector>

namespace Meta {

// What an account holds and a meta server also keeps beside it.

struct AccountOffer {
    REFLECTED_RECORD(AccountOffer)

    Data::OfferId offerId;
    std::uint8_t modifierBindingIndex = 0;
    std::uint32_t timeout = 0; // seconds until it ends
};

struct ScheduleEntry {
    REFLECTED_RECORD(ScheduleEntry)

    std::uint32_t entryId = 0, startTimestamp = 0;
};

struct PiggyBank {
    REFLECTED_RECORD(PiggyBank)

    Data::PiggyBankId id;
    std::uint16_t progress = 0;
    std::uint32_t timestamp = 0;
};

struct FreeGoods {
    REFLECTED_RECORD(FreeGoods)

    std::uint32_t id = 0;
    std::uint16_t amount = 0;
    std::uint32_t nextUpdateTimestamp = 0;
};

struct GoodsSet {
    REFLECTED_RECORD(GoodsSet)

    Data::PPID id;
    std::vector<FreeGoods> freeGoods;
};

} // namespace Meta
