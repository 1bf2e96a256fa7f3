#pragma once

#include "config/ids/Ids.h"
#include "meta/Currency.h"

namespace Game {

// What something costs, in one currency.
class Price {
public:
    REFLECTED_RECORD(Price)

    Price() = default;
    Price(Meta::Currency type, int value) : type(type), _value(value) {}

    int Value() const { return _value; }
    Data::ProductId ProductId() const { return _productId; }

    Meta::Currency type = Meta::Currency::None;

private:
    Data::ProductId _productId; // for real money
    std::int32_t _value = 0;
};

} // namespace Game
