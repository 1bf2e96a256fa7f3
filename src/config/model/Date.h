#pragma once

#include "engine/reflect/Reflected.h"

#include <cstdint>
#include <string_view>

namespace Data {

// A moment in Unix seconds. Content files may write it as "2027-01-02" or "2027-01-02 18:30", in UTC.
class Date {
public:
    REFLECTED_RECORD(Date)

    Date() = default;
    Date(std::int32_t unixSeconds) : _seconds(unixSeconds) {}
    operator std::int32_t() const { return _seconds; }

    bool ReadText(std::string_view text);

private:
    std::int32_t _seconds = 0;
};

} // namespace Data
